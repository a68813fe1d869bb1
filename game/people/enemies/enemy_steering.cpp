#include "game/people/enemies/enemy_steering.h"

#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/people/ai/path_queue.h"
#include "game/people/enemies/street_enemy.h"
#include "math/scalar.h"

#include <algorithm>

constexpr double PATH_PAUSE = 3, PATH_MAX_AGE = 25, CLEAR_WAY_INTERVAL = 0.5;
constexpr float TURN_REACHED = 0.67f; // cells
constexpr float CLEAR_WAY_RANGE = 8, TARGET_MOVED = 40;
constexpr int PATH_MAX_QUEUE = 6; // the others get along without

EnemySteering::EnemySteering(StreetEnemy& enemy, Random& random)
    : _enemy(enemy)
    , _random(random)
    , _steering(enemy, random, {.size = enemy.kind.size, .runs_at_low_things = true})
    , _path(enemy, PATH_PAUSE)
{
}

Vector3 EnemySteering::steered(Vector3 straight, const Goal& goal, double seconds)
{
    _path.update(seconds);
    const Vector3 on_path = goal ? _path_direction(*goal, seconds) : Vector3{};
    _follows_path = on_path != Vector3{};
    const float ahead = 2.4f * std::max(_enemy.kind.size, 1.0f); // but not beyond the next turn, where walls may stand
    const Vector3 way = _steering.steered(_follows_path ? normalized(on_path) : straight, seconds,
        _follows_path ? std::min(ahead, on_path.length()) : ahead);
    if (_steering.trouble() != Steering::NONE)
        _ask_path(goal);
    return way;
}

void EnemySteering::_ask_path(const Goal& goal)
{
    const PathQueue* paths = world_of(_enemy).part<PathQueue>();
    if (goal && paths && paths->length() < PATH_MAX_QUEUE)
        _path.ask(*goal);
}

Vector3 EnemySteering::_path_direction(Vector3 goal, double seconds)
{
    if (_path.is_over())
        return {};
    const bool is_old = _path.age() > PATH_MAX_AGE || goal.flat_distance(*_path.goal()) > TARGET_MOVED;
    const bool looks = (_clear_way_left -= seconds) <= 0;
    if (looks)
        _clear_way_left = CLEAR_WAY_INTERVAL;
    if (is_old || (looks && _sees_clear_way(goal)))
        _path.drop();
    const std::optional<Vector3> turn = _path.next(TURN_REACHED * world_of(_enemy).part<PathQueue>()->cell);
    return turn ? (*turn - _enemy.position).flat() : Vector3{};
}

bool EnemySteering::_sees_clear_way(Vector3 goal) const
{
    const Vector3 way = (goal - _enemy.position).flat();
    if (way.length() >= CLEAR_WAY_RANGE)
        return false;
    for (float height : {1.0f, 0.35f}) {
        const Vector3 from = _enemy.position + UP * (height * _enemy.kind.size);
        if (physics(_enemy).ray(from, from + way, WORLD, _enemy.ignored()))
            return false;
    }
    return true;
}

void EnemySteering::after_move(double seconds, bool wants_to_get_on, const Goal& goal)
{
    _steering.after_move(seconds, wants_to_get_on, !_path.is_over());
    if (_steering.trouble() == Steering::STUCK)
        _ask_path(goal);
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
            _separation += Steering::turned({1, 0, 0}, _random.real(0, TAU));
        else if (gap < spacing)
            _separation += away / gap * (1 - gap / spacing);
    }
    if (_separation.length() > 1)
        _separation = normalized(_separation);
    return _separation;
}
