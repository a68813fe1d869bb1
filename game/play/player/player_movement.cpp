#include "game/play/player/player_movement.h"

#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_items.h"
#include "game/play/player/stance.h"
#include "math/placing.h"
#include "math/scalar.h"

#include <algorithm>

// Metres and seconds.
constexpr double GROUND_ACCEL = 45, GROUND_BRAKE = 35, AIR_ACCEL = 12;
constexpr float STAIR_MAX_STEP = 0.3f, STAIR_PROBE_DIST = 0.4f;
constexpr double STAIR_CLIMB_SPEED = 2.5;

PlayerMovement::PlayerMovement(PlayerCharacter& player) : PlayerPart(player, "Movement") {}

void PlayerMovement::fall(double seconds)
{
    stamina.update(seconds, false);
    player.velocity.x = player.velocity.z = 0;
    _speed = 0;
    player.forces.push_step(seconds); // passes by
    _fall(seconds);
    const Vector3 before = player.position;
    player.move(seconds);
    if (!player.is_alive() && player.is_on_floor()) // whoever walks by doesn't shove him along
        player.position = {before.x, player.position.y, before.z};
}

void PlayerMovement::drive(Vector3 velocity, double seconds)
{
    _lift = 0;
    const Vector3 direction = normalized(velocity.flat());
    _speed = _climb_step(direction, velocity.flat().length());
    player.velocity = direction * static_cast<float>(_speed) + UP * player.velocity.y;
    _move(seconds);
}

void PlayerMovement::update(const Wish& wish, double seconds)
{
    _lift = 0;
    player.stance.want(wish.crouches);
    if (wish.jumps && player.is_on_floor() && !player.stance.is_crouching()) {
        player.velocity.y = JUMP_VELOCITY;
        play(player, "jump");
    }
    const Vector3 way = Transform::of({}, {0, player.rotation.y, 0}).turned(lifted(wish.way, 0));
    const Vector3 direction = normalized(way);
    const bool moves = direction != Vector3{};

    _is_sprinting = wish.sprints && moves && wish.way.y < 0.1 && !player.stance.is_crouching() && !stamina.is_exhausted;
    _speed = player.stance.is_crouching() ? CROUCH_SPEED : _is_sprinting ? SPRINT_SPEED : WALK_SPEED;
    const bool is_master = player.admin_level > 0; // he may have lost that since he chose his pace
    _speed *= player.forces.slow_scale() * (is_master ? admin_speed : 1) * player.items().factor(BonusStat::SPEED);
    if (is_master && has_endless_stamina)
        stamina.refill();
    else
        stamina.update(seconds, _is_sprinting, player.items().bonus(BonusStat::STAMINA).percent / 100);
    if (!_is_sprinting)
        _speed *= wish.pace;
    _speed = _climb_step(direction, _speed);
    _change_velocity(direction * static_cast<float>(_speed), moves, seconds);
    _move(seconds);
}

// Steps that the round foot doesn't roll over are taken in one go, at a climbing pace.
double PlayerMovement::_climb_step(Vector3 direction, double speed)
{
    if (!player.is_on_floor() || player.velocity.y > 0 || direction == Vector3{}) // who jumps is no longer there
        return speed;
    const Vector3 probe = direction * STAIR_PROBE_DIST;
    const SweepHit wall = player.test_move(probe);
    if (!wall || wall.normal.y > 0.55f) // a slope
        return speed;
    // Measured from the feet, not from the ground below the body's middle: on narrow treads that is still the one
    // before.
    const Vector3 feet = player.position, ahead = feet + probe;
    const RayHit tread = physics(player).ray({ahead.x, feet.y + STAIR_MAX_STEP + 0.2f, ahead.z},
        {ahead.x, feet.y - 0.3f, ahead.z}, player.mask, player.ignored());
    const float climb = tread ? tread.point.y - feet.y : 0;
    if (climb < 0.02f || climb > STAIR_MAX_STEP + 0.01f)
        return speed;
    _lift = std::min(climb, STAIR_MAX_STEP);
    player.position.y += _lift;
    player.velocity.y = 0;
    return std::min(speed, STAIR_CLIMB_SPEED);
}

void PlayerMovement::_change_velocity(Vector3 aim, bool moves, double seconds)
{
    Vector3& velocity = player.velocity;
    if (!has_inertia) {
        const auto change
            = [&](float now, float wanted) { return moves ? wanted : static_cast<float>(move_toward(now, 0, _speed)); };
        velocity = {change(velocity.x, aim.x), velocity.y, change(velocity.z, aim.z)};
        return;
    }
    const double rate = !player.is_on_floor() ? AIR_ACCEL : moves ? GROUND_ACCEL : GROUND_BRAKE;
    const Vector3 change = aim - velocity.flat();
    const float most = static_cast<float>(rate * seconds), length = change.length();
    velocity += length > most ? change * (most / length) : change;
}

void PlayerMovement::_fall(double seconds)
{
    if (!player.is_on_floor())
        player.velocity.y -= static_cast<float>(GRAVITY * seconds);
    _fall_speed = -player.velocity.y;
}

void PlayerMovement::_move(double seconds)
{
    _fall(seconds);
    const Vector3 push = player.forces.push_step(seconds);
    if (push == Vector3{}) {
        player.move(seconds);
        return;
    }
    const Vector3 own = player.velocity.flat();
    player.velocity = own + push + UP * PlayerForces::push_hover_velocity(player);
    player.move(seconds);
    player.velocity = own + UP * player.velocity.y; // the push ends at once, also against a wall
}
