/*
 * Chooses what a freshly built world does. Unless it is a server it first gets its menu, if there
 * is a display, and its drivers; then a pending journey comes before serving, and serving before a
 * login from the command line. The journey's flags are used up by std::exchange, so neither the
 * command line nor a journey counts twice.
 */
#include "game/app/frontend/menu_host.h"
#include "game/app/start/driver.h"
#include "game/app/start/server_start.h"
#include "game/app/start/test_bot.h"
#include "game/core/assembly.h"
#include "game/core/game_world.h"
#include "game/core/session.h"
#include "game/play/session/map_travel.h"
#include "game/play/session/realm_join.h"
#include "net/network.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <utility>

void start_session(GameWorld& world)
{
    if (world.network().is_online()) // by whoever built the world, such as a test
        return;
    Journey& travel = journey(world);
    static const CommandLine NOTHING;
    // The return above leaves the command line unused; from here on the first call gets it and
    // each later one the empty NOTHING.
    const CommandLine& args
        = std::exchange(travel.has_used_command_line, true) ? NOTHING : world.tree().keep<CommandLine>();

    const bool is_server = args.has("server");
    if (world.has_display() && !is_server)
        world.add<MenuHost>();
    if (!is_server)
        Driver::start(world);
    // Asked first, so that a world without a display that has a journey to finish doesn't become a
    // server.
    if (std::exchange(travel.is_pending, false)) {
        world.part<RealmJoin>()->start_realm(std::exchange(travel.next, {}));
    } else if (is_server || (!world.has_display() && !args.has("join") && !session(world).return_to_realm)) {
        start_server(world, args);
    } else if (args.has("join") && args.has("user")) {
        world.part<RealmJoin>()->start_realm(LoginSettings::read(args));
    }
    if (args.has("join") && args.has("user") && args.has("bot"))
        world.add<TestBot>(args.text("bot"), args.text("char", args.text("user", "bot")));
}
