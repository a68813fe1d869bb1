#include "game/play/session/leaving.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/session.h"
#include "game/play/session/loading_cover.h"
#include "game/play/session/map_travel.h"
#include "game/play/session/realm_join.h"
#include "net/network.h"
#include "scene/tree.h"
#include "system/main_loop.h"

#include <utility>

void leave_game(const Node& node)
{
    Session& now = session(node);
    now.last_message.clear();
    now.return_to_realm = now.has_accounts();
    return_to_menu(node);
}

void return_to_menu(const Node& node)
{
    Tree& tree = node.tree();
    Session& now = session(node);
    bool is_pending = journey(node).is_pending;
    if (!is_pending) {
        if (!now.last_message.empty()) // also for who started it from a console
            error_line(now.last_message);
        // Also when the journey to another map's server failed: the player was logged in and is to stay so.
        if (const RealmJoin* join = world_of(node).part<RealmJoin>();
            now.battleground || (join && join->login().is_handover))
            now.return_to_realm = true;
        if (!node.has_display()) // nobody could read a menu
            return MainLoop::quit(tree, 1);
        map_profile(node).current = MapProfile::HOME;
    }
    now.realm = now.battleground = false;
    // Not at once: who asks for it may be a call that has just arrived over this connection.
    tree.root().call_at_frame_end([&tree] {
        tree.network().stop();
        if (!tree.has_display)
            return tree.change_scene([] { return Owned<Node>(make<GameWorld>()); });
        const std::string text = std::exchange(journey(tree.root()).cover_text, "");
        tree.root().add<LoadingCover>(tree, text, !text.empty());
        tree.change_scene([] { return make<Node>("Zwischen den Karten"); });
    });
}

void fail(const Node& node, const std::string& message, bool ends_program)
{
    if (ends_program) {
        error_line(message);
        return MainLoop::quit(node.tree(), 1);
    }
    session(node).last_message = message;
    return_to_menu(node);
}
