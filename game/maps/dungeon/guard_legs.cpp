#include "game/maps/dungeon/guard_legs.h"

#include "base/random.h"
#include "game/core/layers.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/ai/steering.h"
#include "math/scalar.h"
#include "physics/physics_world.h"

#include <cmath>

constexpr double ACCEL = 9, DECEL = 12, STRAFE_SPEED = 2;

GuardLegs::GuardLegs(DungeonGuard& guard, DungeonWorld& dungeon, Random& random)
    : lane(guard.lateral)
    , _guard(guard)
    , _dungeon(dungeon)
    , _random(random)
{
}

void GuardLegs::find_arc()
{
    if (const double here = _dungeon.path.nearest_arc(_guard.position, _guard.position.y); here >= 0)
        arc = here;
}

void GuardLegs::turn_to(double yaw, double share)
{
    const double way = wrapped_angle(yaw - _guard.rotation.y);
    _guard.rotation.y += static_cast<float>(way * clamp(share, 0.0, 1.0));
}

void GuardLegs::stop()
{
    _guard.velocity.x = _guard.velocity.z = 0;
    _speed = 0;
}

void GuardLegs::move(double seconds)
{
    Vector3& velocity = _guard.velocity;
    velocity.y = _guard.is_on_floor() ? 0 : velocity.y - static_cast<float>(9.8 * seconds);
    _guard.move(seconds);
}

void GuardLegs::face(Vector3 point, double seconds)
{
    Vector3 way = (point - _guard.position).flat();
    if (way.length() > 0.2f)
        turn_to(std::atan2(-way.x, -way.z), seconds * 8);
}

void GuardLegs::run(Vector3 direction, double speed, double seconds)
{
    _speed = move_toward(_speed, speed, (_speed < speed ? ACCEL : DECEL) * seconds);
    direction = normalized(direction + _from_comrades());
    _guard.velocity.x = direction.x * static_cast<float>(_speed);
    _guard.velocity.z = direction.z * static_cast<float>(_speed);
    move(seconds);
}

void GuardLegs::walk_along(double goal_arc, double speed, double seconds, const Vector3* toward)
{
    const int way_along = goal_arc > arc ? 1 : -1;
    const double next = arc + 2.5 * way_along;
    const Vector3 middle = _dungeon.path.arc_point(next), side = _dungeon.path.side_at(next);
    const float wished = toward ? clamp(dot(*toward - middle, side), -3.5f, 3.5f) : static_cast<float>(lane);
    _plan_left -= seconds;
    if (_plan_left <= 0 || _next_place.flat_distance(_guard.position) < 0.5f) {
        _plan_left = 0.4;
        const bool is_on_gallery = _guard.position.y > _dungeon.path.arc_point(arc).y + 0.8f;
        _next_place = is_on_gallery ? _dungeon.path.beside(next, _lane_of(_guard.position))
                                    : _dungeon.lanes.next(_guard.position, arc, way_along, wished);
    }
    const Vector3 way = (_next_place - _guard.position).flat();
    if (way.length() <= 0.05f)
        return stop();
    const Vector3 direction = normalized(way);
    turn_to(std::atan2(-direction.x, -direction.z), seconds * 8);
    run(direction, speed, seconds);
    find_arc();
}

float GuardLegs::_lane_of(Vector3 place) const
{
    return clamp(dot(place - _dungeon.path.arc_point(arc), _dungeon.path.side_at(arc)), -4.0f, 4.0f);
}

Vector3 GuardLegs::_from_comrades() const
{
    constexpr float SPACING = 0.9f;
    Vector3 away;
    for (const StreetEnemy& other : _guard.all(STREET_ENEMIES)) {
        const Vector3 way = (_guard.position - other.position).flat();
        const float gap = way.length();
        if (&other != &_guard && other.is_alive() && gap < SPACING) // of two in one place each goes its own way
            away += (gap > 0.01f ? way / gap : direction_of(_guard.rotation.y + _guard.home_yaw)) * (1 - gap / SPACING);
    }
    return away.length() > 1 ? normalized(away) : away;
}

void GuardLegs::strafe(double seconds)
{
    if (const Vector3 away = _from_comrades(); away.length() > 0.3f && !_is_blocked(normalized(away), 1))
        return run(normalized(away), STRAFE_SPEED, seconds);
    _strafe_left -= seconds;
    if (_strafe_left <= 0) {
        _strafe_left = _random.real(0.8, 2.2);
        _strafe_way = _random.chance(0.5) ? 0 : _random.chance(0.5) ? 1 : -1;
    }
    Vector3 right{std::cos(_guard.rotation.y), 0, -std::sin(_guard.rotation.y)};
    std::optional<Vector3> direction;
    if (_strafe_way != 0)
        direction = steered(right * static_cast<float>(_strafe_way), seconds);
    if (!direction) {
        _strafe_way = 0;
        return stop();
    }
    _speed = STRAFE_SPEED; // at once
    run(*direction, STRAFE_SPEED, seconds);
}

bool GuardLegs::_is_blocked(Vector3 direction, float length) const
{
    for (float height : {0.4f, 1.0f}) {
        Vector3 from = _guard.position + UP * (height * _guard.kind.size);
        const RayHit hit = physics(_guard).ray(from, from + direction * length, WORLD, {&_guard});
        if (hit && hit.normal.y < 0.7f) // else it is the floor, which rises
            return true;
    }
    return false;
}

std::optional<Vector3> GuardLegs::steered(Vector3 direction, double seconds)
{
    bool is_stuck = false; // on a corner that no ray meets, say; it then tries the other side
    _stuck_check_left -= seconds;
    if (_stuck_check_left <= 0) {
        _stuck_check_left = 1.2;
        is_stuck = std::exchange(_last_place, _guard.position).distance(_guard.position) < 0.3f;
    }
    if (is_stuck) {
        _avoid_side = -_avoid_side;
        _avoid_left = 0;
    }
    _avoid_left -= seconds;
    if (_avoid_left > 0)
        return _avoid_direction;
    const float ahead = 1.8f * _guard.kind.size;
    if (!is_stuck && !_is_blocked(direction, ahead))
        return direction;
    for (double degrees : {40.0, 80.0, 120.0})
        for (double side : {_avoid_side, -_avoid_side}) {
            const Vector3 turned = Steering::turned(direction, radians(degrees) * side);
            if (_is_blocked(turned, ahead))
                continue;
            _avoid_side = side;
            _avoid_direction = turned;
            _avoid_left = 0.5;
            return turned;
        }
    return {};
}
