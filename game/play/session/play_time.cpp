#include "game/play/session/play_time.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "net/spawn_root.h"

constexpr double FALL_CHECK = 0.5;
constexpr float BOT_FALL_LIMIT = -80;

void PlayTime::begin()
{
    _is_running = true;
    began();
}

void PlayTime::reset()
{
    _is_running = false;
    ended();
    GameWorld& world = world_of(*this);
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

void PlayTime::_rescue_fallen_players()
{
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        const bool has_fallen = player.ghost ? player.position.y < BOT_FALL_LIMIT // also who is down
                                             : player.is_alive() && player.position.y < FALL_LIMIT_Y;
        if (!has_fallen)
            continue;
        Vector3 spawn = player_spawn_position(world_of(*this), player.team, player.team_slot);
        if (!player.ghost)
            print("Gefallen: %s bei y %.0f, zurueck an den Spawn (%.1f, %.1f, %.1f)", player.player_name,
                player.position.y, spawn.x, spawn.y, spawn.z);
        player.forces.server_move_to(spawn);
    }
}
