#include "game/play/session/play_time.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/match_rules.h"
#include "game/core/session.h"
#include "game/core/teams.h"
#include "game/play/combat/team_match.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "net/spawn_root.h"
#include "scene/tree.h"

#include <algorithm>

constexpr float FALL_LIMIT_Y = -150;
constexpr double FALL_CHECK = 0.5;

void PlayTime::ready() { world_of(*this).part<TeamMatch>()->round_restarted.connect(*this, &PlayTime::_new_round); }

void PlayTime::begin()
{
    _is_running = true;
    // The realm's open world has no rounds, except where people compete.
    if (!session(*this).realm || map_profile(*this).is_zedivavezid())
        world_of(*this).part<TeamMatch>()->server_start(session(*this).round_minutes * 60);
    began();
}

void PlayTime::reset()
{
    _is_running = false;
    ended();
    GameWorld& world = world_of(*this);
    world.part<TeamMatch>()->server_stop();
    for (SpawnRoot* root : {&world.enemies, &world.pickups, &world.projectiles, &world.animals, &world.mines})
        root->remove_children();
    print("Keine Spieler mehr, Encounter zurueckgesetzt.");
}

void PlayTime::step(double seconds)
{
    if (!is_server() || !_is_running)
        return;
    _fall_check += seconds;
    if (_fall_check >= FALL_CHECK) {
        _fall_check = 0;
        _rescue_fallen_players();
    }
}

void PlayTime::frame(double)
{
    if (is_server() && _is_running)
        _check_all_down();
}

void PlayTime::_rescue_fallen_players()
{
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        if (player.ghost || !player.is_alive() || player.position.y >= FALL_LIMIT_Y)
            continue;
        Vector3 spawn = player_spawn_position(world_of(*this), player.team, player.team_slot);
        print("Gefallen: %s bei y %.0f, zurueck an den Spawn (%.1f, %.1f, %.1f)", player.player_name, player.position.y,
            spawn.x, spawn.y, spawn.z);
        player.forces.server_move_to(spawn);
    }
}

// Where only mates can help, a faction that lies down as a whole stands up as a whole.
void PlayTime::_check_all_down()
{
    if (tree().keep<MatchRules>().death_mode != DeathMode::REVIVE)
        return;
    for (int team = 0; team < Teams::COUNT; ++team) {
        std::vector<PlayerCharacter*> members;
        for (PlayerCharacter& player : all(ALL_PLAYERS))
            if (player.team == team)
                members.push_back(&player);
        if (std::none_of(
                members.begin(), members.end(), [](const PlayerCharacter* player) { return player->is_alive(); }))
            for (PlayerCharacter* player : members)
                player->health.server_respawn();
    }
}

void PlayTime::_new_round()
{
    GameWorld& world = world_of(*this);
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        player.health.server_respawn();
        if (!player.realm)
            player.state.mines = player.state.smoke_grenades = 0;
    }
    world.mines.remove_children();
    world.projectiles.remove_children();
    for (StreetPickup& pickup : all(PICKUPS))
        if (pickup.team >= 0 && (pickup.kind == PickupKind::MINES || pickup.kind == PickupKind::SMOKE))
            pickup.remove();
}
