#include "game/play/combat/explosion.h"

#include "game/core/layers.h"
#include "game/play/combat/blast_target.h"
#include "game/play/combat/damage.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/drone.h"

void Explosion::go_off(const Node& world) const
{
    // Enemies first: who fells the boss and himself with one grenade has won.
    for (Node& node : world.all(BLAST_TARGETS))
        if (auto* target = dynamic_cast<BlastTarget*>(&node);
            target && _reaches(world, target->blast_place(), {target->blast_height()}))
            target->take_blast({damage, attacker, is_by_enemy});
    for (PlayerCharacter& player : world.all(ALL_PLAYERS)) {
        if (_reaches(world, player.position, {1.2f, 1.6f, 0.5f}))
            damage_player(player,
                {.amount = player_damage, .attacker = attacker, .attacker_team = attacker_team, .forced = forced});
        if (player.motion.drone_deployed && _reaches(world, player.drone->centre(), {0}))
            damage_drone(&player, attacker, attacker_team);
    }
}

// From a little above the ground, or it would hide behind every kerb.
bool Explosion::_reaches(const Node& world, Vector3 target, std::initializer_list<float> heights) const
{
    if (target.distance(place) > radius)
        return false;
    for (float height : heights)
        if (!physics(world).ray(place + UP * 0.3f, target + UP * height, WORLD))
            return true;
    return false;
}
