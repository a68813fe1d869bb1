#include "game/play/weapons/thrown_grenade.h"

#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/looks/clothing/holo_generator.h"
#include "game/looks/figures/classic_models.h"
#include "game/play/combat/explosion.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_character.h"
#include "game/play/session/play_time.h"
#include "game/play/weapons/holo_light.h"
#include "render/mesh_instance.h"

constexpr int EXPLOSION_DAMAGE = 500;
constexpr float RADIUS = 0.13f;              // larger than in the hand: one wants to see it come
constexpr Color DARK_GREEN{0.39, 0.5, 0.53}; // of what is olive in the hand

ThrownGrenade::ThrownGrenade(const Record& record)
    : Node3D(record.text("n"))
    , thrower_id(record.whole("by"))
    , thrower_team(record.whole("tm", -1))
    , explosion_radius(static_cast<float>(record.number("r", 10)))
    , _ball{.velocity = record.vector("v"), .radius = RADIUS, .mask = WORLD | ENEMIES}
{
    join(GRENADES);
}

void ThrownGrenade::ready()
{
    _ball.position = position;
    const Shape shape = Shape::box(Vector3{1.8f, 1.8f, 1.8f} * RADIUS);
    if (thrower_id == ThrownThings::BY_ENEMY) // whose hand lies within its body
        for (const CapsuleBody* thrower : physics(*this).capsules_in(shape, world(), ENEMIES))
            _ball.ignored.push_back(thrower);
    if (is_server()) {
        _body = add<StaticBody>(shape, ENEMIES);
        _ball.ignored.push_back(_body.get());
    }
    if (!has_display())
        return;
    constexpr float LENGTH = 2.66f * RADIUS; // with its fuse
    if (Owned<Node3D> shell = ClassicModels::build_fitted("objects/gegenstaende/granate.glb", LENGTH)) {
        if (auto* ball = shell->find<MeshInstance>())
            ball->tint = DARK_GREEN;
        _shell = adopt(std::move(shell));
    }
}

// It tumbles.
void ThrownGrenade::frame(double seconds)
{
    if (_shell)
        _shell->rotation = _shell->rotation + Vector3{9, 0, 5} * static_cast<float>(seconds);
}

void ThrownGrenade::step(double seconds)
{
    if (_has_touched)
        return;
    const PhysicsBody* touched = _ball.step(physics(*this), seconds);
    position = _ball.position;
    _has_touched = touched;
    if (!is_server())
        return;
    _body->place();
    if (position.y < PlayTime::FALL_LIMIT_Y) // thrown over a map's outermost wall
        return remove();
    if (!touched)
        return;
    if (auto* other = dynamic_cast<ThrownGrenade*>(touched->parent()))
        other->explode();
    explode();
}

void ThrownGrenade::explode()
{
    GameWorld& world = world_of(*this);
    const bool is_by_enemy = thrower_id == ThrownThings::BY_ENEMY;
    PlayerCharacter* thrower = is_by_enemy ? nullptr : world.find_player(thrower_id);
    Explosion{
        .place = position,
        .radius = explosion_radius,
        .damage = EXPLOSION_DAMAGE,
        .player_damage = EXPLOSION_DAMAGE,
        .attacker = thrower,
        .attacker_team = thrower_team,
        .is_by_enemy = is_by_enemy,
    }
        .go_off(world);
    const bool flashes = thrower && HoloLight::shines(world, HoloGenerator::read(thrower->patch_text));
    world.part<WorldEffects>()->server_explosion(position, thrower_team, flashes ? 2 * explosion_radius : 0);
    remove();
}
