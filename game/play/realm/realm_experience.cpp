#include "game/play/realm/realm_experience.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/session.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/realm/realm_session.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "scene/tree.h"
#include "system/command_line.h"

// For the dungeon's end boss
constexpr double BONUS_XP_SHARE = 0.5; // of the experience to the next level
constexpr int BONUS_PER_WEEK = 2;
constexpr int BONUS_MAX_LEVEL = 0; // 0 is without limit

const RemoteCalls RealmExperience::CALLS = {{"_xp_gained", &RealmExperience::_xp_gained, SERVER}};

RealmExperience::RealmExperience(RealmSession& realm) : Node("Experience"), _realm(realm) { answers(CALLS); }

void RealmExperience::_xp_gained(int amount, int new_level) { gained(amount, new_level); }

void RealmExperience::server_start()
{
    _levels.load(tree().keep<CommandLine>());
    print("Realm: XP je Enemy %d, blau %d, braun %d, gelb %d; %d Level.", _levels.kill_value("enemy", false),
        _levels.kill_value("blue_enemy", false), _levels.kill_value("brown_enemy", false),
        _levels.kill_value("yellow_enemy", false), _levels.top_level());
}

void RealmExperience::show(PlayerCharacter& figure) const
{
    Record character = _realm.char_of(figure.peer_id);
    figure.state.level = character.whole("level", 1);
    figure.state.xp = character.whole("xp");
    figure.state.xp_next = session(*this).battleground ? 0 : _levels.needed(figure.state.level); // nobody rises there
}

void RealmExperience::server_add_xp(int peer, int amount)
{
    Record character = _realm.char_of(peer);
    PlayerCharacter* figure = world_of(*this).find_player(peer);
    if (character.is_empty() || !figure || amount <= 0 || session(*this).battleground)
        return;
    const int level = character.whole("level", 1), xp = character.whole("xp");
    const LevelTable::Standing now = _levels.after(level, xp, amount);
    if (now.level != level || now.xp != xp) { // else it is at the top
        character.set("level", now.level);
        character.set("xp", now.xp);
        _realm.mark_dirty(peer);
        show(*figure);
    }
    to_peer(peer, &RealmExperience::_xp_gained, amount, now.gained > 0 ? now.level : 0);
    if (now.gained > 0)
        _celebrate(*figure, now.level);
}

void RealmExperience::_celebrate(PlayerCharacter& figure, int level)
{
    tell({.name = "level", .player = figure, .number = static_cast<double>(level)});
    GameWorld& world = world_of(*this);
    world.part<WorldEffects>()->server_level_up(figure);
    world.part<ChatManager>()->server_announce(
        ChatKind::LEVEL, figure.team, format("%s hat Level %d erreicht!", figure.player_name, level), figure.team);
}

void RealmExperience::server_enemy_killed(const std::string& kind, int killer, const std::vector<int>& hitters)
{
    for (int peer : hitters)
        server_add_xp(peer, _levels.kill_value(kind, peer != killer));
}

int RealmExperience::week_number(double unix_time)
{
    constexpr double WEEK = 604800;
    return static_cast<int>(unix_time / WEEK);
}

void RealmExperience::server_dungeon_bonus(int peer)
{
    Record character = _realm.char_of(peer);
    PlayerCharacter* figure = world_of(*this).find_player(peer);
    if (character.is_empty() || !figure || session(*this).battleground)
        return;
    std::string name = character.text("name");
    if (BONUS_MAX_LEVEL > 0 && character.whole("level", 1) > BONUS_MAX_LEVEL)
        return print("Dungeon-Belohnung: %s ueber Level %d, keine Belohnung.", name, BONUS_MAX_LEVEL);
    const int week = week_number(unix_time());
    if (character.whole("dg_woche", -1) != week) {
        character.set("dg_woche", week);
        character.set("dg_anzahl", 0);
    }
    int count = character.whole("dg_anzahl"), level = character.whole("level", 1);
    if (count >= BONUS_PER_WEEK) {
        print("Dungeon-Belohnung: %s hat die Wochenbelohnung schon %dx.", name, BONUS_PER_WEEK);
        return figure->notice(format("Belohnung diese Woche schon %dx erhalten.", BONUS_PER_WEEK));
    }
    int amount = static_cast<int>(_levels.needed(level) * BONUS_XP_SHARE);
    if (amount == 0)
        return;
    character.set("dg_anzahl", ++count);
    print("Dungeon-Belohnung: %s Level %d bekommt %d XP (%d von %d diese Woche).", name, level, amount, count,
        BONUS_PER_WEEK);
    server_add_xp(peer, amount);
    constexpr double LEVEL_TIME = 1.25; // seconds to read which one he has reached
    figure->call_after(character.whole("level", 1) > level ? LEVEL_TIME : 0, [figure, amount, count] {
        figure->notice(
            format("Belohnung: +%d XP (%d von %d diese Woche)", amount, count, BONUS_PER_WEEK), "pickup_ammo");
    });
}

void RealmExperience::set_level(int peer, int level)
{
    Record character = _realm.char_of(peer);
    PlayerCharacter* figure = world_of(*this).find_player(peer);
    if (character.is_empty() || !figure || session(*this).battleground)
        return;
    character.set("level", clamp(level, 1, _levels.top_level()));
    character.set("xp", 0);
    _realm.mark_dirty(peer);
    show(*figure);
}
