#include "game/ai/enemy_steering.h"

#include "base/random.h"
#include "game/ai/street_enemy.h"
#include "game/core/layers.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static Vector3 turned(Vector3 direction, double angle) // positive: to the left
{
    const float cosine = static_cast<float>(std::cos(angle)), sine = static_cast<float>(std::sin(angle));
    return {direction.x * cosine + direction.z * sine, 0, direction.z * cosine - direction.x * sine};
}

double EnemySteering::_closeness(Vector3 from, Vector3 direction, double length) const
{
    const RayHit hit
        = physics(_enemy).ray(from, from + direction * static_cast<float>(length), WORLD, _enemy.ignored());
    return hit ? 1 - hit.share : 0;
}

void EnemySteering::_avoid(Vector3 direction, double seconds)
{
    _avoid_direction = direction;
    _avoid_left = seconds;
    _turn = 0;
}

Vector3 EnemySteering::steered(Vector3 direction, double seconds)
{
    _side_left = std::max(_side_left - seconds, 0.0);
    if (_avoid_left > 0) {
        _avoid_left -= seconds;
        return _avoid_direction;
    }
    if ((_probe_left -= seconds) > 0)
        return turned(direction, _turn);
    _probe_left = 0.12 + _random.real(0, 0.05);

    const float size = _enemy.kind.size;
    const Vector3 high = _enemy.position + UP * size, low = _enemy.position + UP * (0.35f * size);
    const double ahead = 2.4 * std::max(size, 1.0f);
    if (_closeness(high, direction, ahead) > 0)
        return _past_obstacle(high, direction, ahead);
    _turn = 0;
    if (_closeness(low, direction, size) > 0) // low enough to hop over
        return direction;
    auto side = [&](double way) {
        return std::max(_closeness(high, turned(direction, way * radians(35)), 1.6 * size),
            _closeness(high, turned(direction, way * radians(80)), size));
    };
    _turn = clamp((side(-1) - side(1)) * 0.7, -0.6, 0.6);
    return turned(direction, _turn);
}

Vector3 EnemySteering::_past_obstacle(Vector3 high, Vector3 direction, double length)
{
    if (_side_left <= 0)
        _side = _random.chance(0.5) ? 1 : -1;
    _side_left = 4; // the side holds while one obstacle follows the other
    for (double angle : {40, 80, 120})
        for (int side : {_side, -_side}) {
            const Vector3 way = turned(direction, side * radians(angle));
            if (_closeness(high, way, length) == 0) {
                _avoid(way, 0.6);
                return way;
            }
        }
    _avoid(turned(direction, _side * radians(108)), 0.8);
    return _avoid_direction;
}

Vector3 EnemySteering::separation(double seconds, bool is_seldom)
{
    if ((_separation_left -= seconds) > 0)
        return _separation;
    _separation_left = 0.3;
    _separation = {};
    const float spacing = _enemy.kind.spacing * _enemy.kind.size;
    if (is_seldom)
        return {};
    for (const StreetEnemy& other : _enemy.all(STREET_ENEMIES)) {
        if (&other == &_enemy || !other.is_alive())
            continue;
        const Vector3 away = (_enemy.position - other.position).flat();
        const float gap = away.length();
        if (gap < 0.01f)
            _separation += turned({1, 0, 0}, _random.real(0, TAU));
        else if (gap < spacing)
            _separation += away / gap * (1 - gap / spacing);
    }
    if (_separation.length() > 1)
        _separation = normalized(_separation);
    return _separation;
}

void EnemySteering::after_move(double seconds, bool wants_to_get_on)
{
    // Off a wall that it rubs against
    const Vector3 heading = _enemy.velocity.flat();
    Vector3 wall;
    for (const CapsuleBody::Contact& contact : _enemy.contacts())
        if (std::fabs(contact.normal.y) < 0.35f) {
            wall = normalized(contact.normal.flat());
            break;
        }
    if (wall == Vector3{} || heading.length() < 0.5f) {
        _wall_time = std::max(_wall_time - 2 * seconds, 0.0);
    } else if ((_wall_time += seconds) >= 0.35) {
        _wall_time = 0;
        _avoid(normalized(normalized(heading) + wall * 1.4f), 0.7);
    }

    // Away from where it gets nowhere
    if ((_stuck_left -= seconds) > 0)
        return;
    _stuck_left = 1.5;
    const float moved = _enemy.position.distance(std::exchange(_stuck_place, _enemy.position));
    if (!wants_to_get_on || moved >= 0.5f) {
        _stuck_count = 0;
        return;
    }
    ++_stuck_count;
    const double side = _random.chance(0.5) ? 1 : -1;
    _avoid(turned(direction_of(_enemy.rotation.y), side * _random.real(1.2, 2.6)), 1 + 0.5 * std::min(_stuck_count, 4));
    _probe_left = 0;
    if (_stuck_count >= 2 && _enemy.is_on_floor())
        _enemy.velocity.y = 5.4f;
}

bool EnemySteering::can_hop(Vector3 direction) const
{
    const float reach = 0.6f + 0.32f * _enemy.kind.size;
    if (_closeness(_enemy.position + UP * 1.3f, direction, reach) > 0)
        return false;
    const Vector3 beyond = _enemy.position + direction * (reach + 1);
    return static_cast<bool>(physics(_enemy).ray(beyond + UP * 1.5f, beyond - UP * 1.5f, WORLD, _enemy.ignored()));
}
