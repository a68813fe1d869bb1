#include "game/people/ai/steering.h"

#include "base/random.h"
#include "math/scalar.h"
#include "physics/capsule_body.h"

#include <algorithm>
#include <cmath>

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
    const RayHit hit
        = physics(_body).ray(from, from + direction * static_cast<float>(length), _habits.sees, _body.ignored());
    return hit ? 1 - hit.share : 0;
}

void Steering::_evade(Vector3 direction, double seconds)
{
    _evasion = direction;
    _evade_left = seconds;
}

void Steering::forget()
{
    _stuck_place = _body.position;
    stuck_count = 0;
    _evade_left = 0;
}

std::optional<Vector3> Steering::evasion(double seconds)
{
    _side_left = std::max(_side_left - seconds, 0.0);
    if (_evade_left <= 0)
        return {};
    _evade_left -= seconds;
    return _evasion;
}

double Steering::turn_off_walls(Vector3 direction) const
{
    auto side = [&](double way) {
        return std::max(_closeness(1, turned(direction, way * radians(35)), 1.6 * _habits.size),
            _closeness(1, turned(direction, way * radians(80)), _habits.size));
    };
    const double turn = clamp((side(-1) - side(1)) * 0.7, -0.6, 0.6);
    return std::fabs(turn) > _habits.least_turn ? turn : 0;
}

Vector3 Steering::past_obstacle(Vector3 direction, float ahead)
{
    if (_side_left <= 0)
        _side = _random.chance(0.5) ? 1 : -1;
    _side_left = _habits.side; // it holds while one obstacle follows the other
    for (double angle : {40, 80, 120})
        for (int side : {_side, -_side}) {
            const Vector3 way = turned(direction, side * radians(angle));
            if (is_free(way, ahead)) {
                _evade(way, _habits.evade);
                return way;
            }
        }
    _evade(turned(direction, _side * radians(108)), 0.8);
    return _evasion;
}

bool Steering::_leaves_wall(double seconds, Vector3 motion)
{
    Vector3 wall; // in a corner both, else it would be sent from one into the other
    for (const CapsuleBody::Contact& contact : _body.contacts())
        if (std::fabs(contact.normal.y) < 0.35f)
            wall += normalized(contact.normal.flat());
    wall = normalized(wall);
    if (wall == Vector3{} || motion.length() < _habits.minds_walls_from) {
        _wall_time = std::max(_wall_time - 2 * seconds, 0.0);
        return false;
    }
    if ((_wall_time += seconds) < 0.35)
        return false;
    _wall_time = 0;
    _evade(normalized(normalized(motion) + wall * 1.4f), _habits.off_wall);
    return true;
}

Steering::Trouble Steering::after_move(double seconds, Vector3 motion, bool wants_to_get_on, bool follows_path)
{
    const Trouble trouble = _leaves_wall(seconds, motion) ? RUBBED : NONE;
    if ((_stuck_left -= seconds) > 0)
        return trouble;
    _stuck_left = STUCK_INTERVAL;
    const float moved = _body.position.distance(std::exchange(_stuck_place, _body.position));
    if (!wants_to_get_on || moved >= STUCK_DISTANCE) {
        stuck_count = 0;
        return trouble;
    }
    if (++stuck_count < 3 && follows_path)
        return STUCK;
    const double side = _random.chance(0.5) ? 1 : -1;
    _evade(turned(direction_of(_body.rotation.y), side * _random.real(1.2, 2.6)),
        _habits.swerve + _habits.longer * std::min(stuck_count, 4));
    if (stuck_count > _habits.calm_tries && _body.is_on_floor())
        _body.velocity.y = _habits.jump;
    return STUCK;
}
