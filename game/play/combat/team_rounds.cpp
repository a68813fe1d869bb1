#include "game/play/combat/team_rounds.h"

#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/match_rules.h"
#include "game/core/session.h"
#include "game/core/teams.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/combat/team_match.h"
#include "game/play/items/pickup_supply.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/play_time.h"
#include "game/play/weapons/glow_stick.h"
#include "game/play/weapons/jam_grenade.h"
#include "game/play/weapons/smoke_grenade.h"
#include "game/play/weapons/socks_barrier.h"
#include "net/spawn_root.h"
#include "scene/tree.h"

void TeamRounds::ready()
{
    if (!is_server())
        return;
    GameWorld& world = world_of(*this);
    PlayTime& play_time = *world.part<PlayTime>();
    play_time.began.connect(*this, &TeamRounds::_begin);
    play_time.ended.connect(*this, [&world] { world.part<TeamMatch>()->server_stop(); });
    world.part<TeamMatch>()->round_restarted.connect(*this, &TeamRounds::_restart);
}

// The realm's open world has no rounds, except where people compete.
void TeamRounds::_begin()
{
    if (!session(*this).realm || map_profile(*this).has_rounds())
        world_of(*this).part<TeamMatch>()->server_start(session(*this).round_minutes * 60);
}

template<class T>
static void remove_all(const Node& node, const Group<T>& group)
{
    for (T& thing : node.all(group))
        thing.remove();
}

void TeamRounds::_restart()
{
    GameWorld& world = world_of(*this);
    world.part<CtfManager>()->server_reset_all(); // first, so that nobody comes back at one of them
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        if (player.realm)
            RealmSession::of(*this).bags.reset(player); // first, since gear may give more health
        else
            player.state.mines = player.state.smoke_grenades = 0;
        player.health.server_respawn();
    }
    world.mines.remove_children();
    world.part<PickupSupply>()->new_round();
    // Interceptors and fireworks fly on.
    remove_all(*this, SMOKE_GRENADES);
    remove_all(*this, JAMMERS);
    remove_all(*this, SOCKS_BARRIERS);
    remove_all(*this, GLOW_STICKS);
}

void TeamRounds::step(double)
{
    if (!is_server() || tree().keep<MatchRules>().death_mode != DeathMode::REVIVE)
        return;
    bool stands[Teams::COUNT] = {};
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        stands[player.team] |= player.is_alive();
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        if (!stands[player.team])
            player.health.server_respawn();
}
