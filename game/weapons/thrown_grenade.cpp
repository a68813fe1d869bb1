#include "game/weapons/thrown_grenade.h"

#include "base/value.h"
#include "game/combat/blast_target.h"
#include "game/combat/damage.h"
#include "game/combat/thrown_gear.h"
#include "game/combat/world_effects.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/player/player_character.h"
#include "net/synchronizer.h"

constexpr int EXPLOSION_DAMAGE = 500;
constexpr float RADIUS = 0.13f;

ThrownGrenade::ThrownGrenade(const Record& record)
    : Node3D(record.text("n"))
    , thrower_id(record.whole("by"))
    , thrower_team(record.whole("tm", -1))
    , explosion_radius(static_cast<float>(record.number("r", 10)))
    , _ball{.velocity = record.vector("v"), .radius = RADIUS, .mask = WORLD | ENEMIES}
{
    join(GRENADES);
    static const Fields<Motion> MOTION = {{":position", &Motion::position}};
    sync(_motion, MOTION, {.mode = ALWAYS}, [this](const Motion&) {
        if (!is_server())
            position = _motion.position;
    });
}

void ThrownGrenade::ready() { _ball.position = _motion.position = position; }

void ThrownGrenade::step(double seconds)
{
    if (!is_server())
        return;
    const PhysicsBody* touched = _ball.step(physics(*this), seconds);
    position = _motion.position = _ball.position;
    if (touched)
        explode();
}

void ThrownGrenade::explode()
{
    GameWorld& world = world_of(*this);
    const bool is_by_enemy = thrower_id == ThrownGear::BY_ENEMY;
    PlayerCharacter* thrower = is_by_enemy ? nullptr : world.find_player(thrower_id);
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        const Damage damage{.amount = EXPLOSION_DAMAGE, .attacker = thrower, .attacker_team = thrower_team};
        if (_reaches(player.position, {1.2f, 1.6f, 0.5f}))
            damage_player(player, damage);
        if (player.motion.drone_deployed && _reaches(player.motion.drone_position, {0}))
            damage_drone(&player, thrower, thrower_team);
    }
    for (Node& node : all(BLAST_TARGETS))
        if (auto* target = dynamic_cast<BlastTarget*>(&node);
            target && _reaches(target->blast_place(), {target->blast_height()}))
            target->take_blast({EXPLOSION_DAMAGE, thrower, is_by_enemy});
    world.part<WorldEffects>()->server_explosion(position, thrower_team);
    remove();
}

// From a little above the ground, or it would hide behind every kerb.
bool ThrownGrenade::_reaches(Vector3 target, std::initializer_list<float> heights) const
{
    if (target.distance(position) > explosion_radius)
        return false;
    for (float height : heights)
        if (!physics(*this).ray(position + UP * 0.3f, target + UP * height, WORLD))
            return true;
    return false;
}
