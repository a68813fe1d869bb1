#include "game/people/ai/steering.h"

#include "base/random.h"
#include "game/core/layers.h"
#include "math/scalar.h"
#include "physics/capsule_body.h"

#include <algorithm>
#include <cmath>

constexpr float HIGH = 1, LOW = 0.35f;
constexpr double STUCK_INTERVAL = 1.5;
constexpr float STUCK_DISTANCE = 0.5f;

Steering::Steering(CapsuleBody& body, Random& random, const Habits& habits)
    : _body(body)
    , _random(random)
    , _habits(habits)
    , _stuck_place(body.position)
{
}

Vector3 Steering::turned(Vector3 direction, double angle)
{
    const float cosine = static_cast<float>(std::cos(angle)), sine = static_cast<float>(std::sin(angle));
    return {direction.x * cosine + direction.z * sine, 0, direction.z * cosine - direction.x * sine};
}

double Steering::_closeness(float height, Vector3 direction, double length) const
{
    const Vector3 from = _body.position + UP * (height * _habits.size);
    const RayHit hit = physics(_body).ray(from, from + direction * static_cast<float>(length), WORLD, _body.ignored());
    return hit ? 1 - hit.share : 0;
}

bool Steering::is_free(Vector3 direction, float length) const { return _closeness(HIGH, direction, length) == 0; }

void Steering::_avoid(Vector3 direction, double seconds)
{
    _avoid_direction = direction;
    _avoid_left = seconds;
    _turn = 0;
}

Steering::Trouble Steering::trouble() { return std::exchange(_trouble, NONE); }

void Steering::forget()
{
    _stuck_place = _body.position;
    _stuck_count = 0;
    _avoid_left = 0;
}

Vector3 Steering::steered(Vector3 direction, double seconds, float ahead)
{
    _side_left = std::max(_side_left - seconds, 0.0);
    if (_avoid_left > 0) {
        _avoid_left -= seconds;
        return _avoid_direction;
    }
    if ((_probe_left -= seconds) > 0)
        return turned(direction, _turn);
    _probe_left = 0.12 + _random.real(0, 0.05);

    const float size = _habits.size;
    if (!is_free(direction, ahead))
        return _past_obstacle(direction, ahead);
    _turn = 0;
    if (_closeness(LOW, direction, size) > 0) { // low enough to hop over
        if (_habits.runs_at_low_things)
            return direction;
        if (!can_hop(direction))
            return _past_obstacle(direction, ahead);
        if (_body.is_on_floor())
            _body.velocity.y = _habits.jump;
        return direction;
    }
    auto side = [&](double way) {
        return std::max(_closeness(HIGH, turned(direction, way * radians(35)), 1.6 * size),
            _closeness(HIGH, turned(direction, way * radians(80)), size));
    };
    _turn = clamp((side(-1) - side(1)) * 0.7, -0.6, 0.6);
    return turned(direction, _turn);
}

Vector3 Steering::_past_obstacle(Vector3 direction, float ahead)
{
    _trouble = std::max(_trouble, BLOCKED);
    if (_side_left <= 0)
        _side = _random.chance(0.5) ? 1 : -1;
    _side_left = _habits.side; // it holds while one obstacle follows the other
    for (double angle : {40, 80, 120})
        for (int side : {_side, -_side}) {
            const Vector3 way = turned(direction, side * radians(angle));
            if (is_free(way, ahead)) {
                _avoid(way, _habits.evade);
                return way;
            }
        }
    _avoid(turned(direction, _side * radians(108)), 0.8);
    return _avoid_direction;
}

void Steering::_leave_wall(double seconds)
{
    const Vector3 heading = _body.velocity.flat();
    Vector3 wall; // in a corner both, else it would be sent from one into the other
    for (const CapsuleBody::Contact& contact : _body.contacts())
        if (std::fabs(contact.normal.y) < 0.35f)
            wall += normalized(contact.normal.flat());
    wall = normalized(wall);
    if (wall == Vector3{} || heading.length() < 0.5f) {
        _wall_time = std::max(_wall_time - 2 * seconds, 0.0);
    } else if ((_wall_time += seconds) >= 0.35) {
        _wall_time = 0;
        _trouble = std::max(_trouble, RUBBED);
        _avoid(normalized(normalized(heading) + wall * 1.4f), _habits.off_wall);
    }
}

void Steering::after_move(double seconds, bool wants_to_get_on, bool follows_path)
{
    _leave_wall(seconds);
    if ((_stuck_left -= seconds) > 0)
        return;
    _stuck_left = STUCK_INTERVAL;
    const float moved = _body.position.distance(std::exchange(_stuck_place, _body.position));
    if (!wants_to_get_on || moved >= STUCK_DISTANCE) {
        _stuck_count = 0;
        return;
    }
    _trouble = STUCK;
    if (++_stuck_count < 3 && follows_path)
        return;
    const double side = _random.chance(0.5) ? 1 : -1;
    _avoid(turned(direction_of(_body.rotation.y), side * _random.real(1.2, 2.6)), 1 + 0.5 * std::min(_stuck_count, 4));
    _probe_left = 0;
    if (_stuck_count > _habits.calm_tries && _body.is_on_floor())
        _body.velocity.y = _habits.jump;
}

// Room above the obstacle, and ground to land on behind it.
bool Steering::can_hop(Vector3 direction) const
{
    const float reach = 0.6f + 0.32f * _habits.size;
    const Vector3 over = _body.position + UP * 1.3f, beyond = _body.position + direction * (reach + 1);
    auto meets = [this](Vector3 from, Vector3 to) { return physics(_body).ray(from, to, WORLD, _body.ignored()); };
    return !meets(over, over + direction * reach) && meets(beyond + UP * 1.5f, beyond - UP * 1.5f);
}
