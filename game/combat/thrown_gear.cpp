#include "game/combat/thrown_gear.h"

#include "game/core/game_world.h"
#include "game/player/player_character.h"

static int team_of(GameWorld& world, int thrower)
{
    const PlayerCharacter* player = thrower == ThrownGear::BY_ENEMY ? nullptr : world.find_player(thrower);
    return player ? player->team : -1;
}

void ThrownGear::server_spawn_grenade(GameWorld& world, Vector3 origin, Vector3 velocity, float radius, int thrower)
{
    world.spawn(world.projectiles,
        {{"t", "grenade"}, {"p", origin}, {"v", velocity}, {"r", radius}, {"by", thrower},
            {"tm", team_of(world, thrower)}});
}
