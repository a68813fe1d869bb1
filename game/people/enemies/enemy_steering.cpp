#include "game/people/enemies/enemy_steering.h"

#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/people/ai/path_queue.h"
#include "game/people/enemies/street_enemy.h"
#include "math/scalar.h"

#include <algorithm>

constexpr double PATH_PAUSE = 3, PATH_MAX_AGE = 25, CLEAR_WAY_INTERVAL = 0.5;
constexpr double SEPARATION_INTERVAL = 0.3;
constexpr float TURN_REACHED = 0.67f; // cells
constexpr float CLEAR_WAY_RANGE = 8, TARGET_MOVED = 40;
constexpr int PATH_MAX_QUEUE = 6; // the others get along without

EnemySteering::EnemySteering(StreetEnemy& enemy, Random& random)
    : _enemy(enemy)
    , _random(random)
    , _steering(enemy, random, {.size = enemy.kind.size})
    , _path(enemy, PATH_PAUSE, true)
    , _separation_left(random.real(0, SEPARATION_INTERVAL))
{
}

Vector3 EnemySteering::steered(Vector3 straight, const Goal& goal, double seconds)
{
    _path.update(seconds);
    const Vector3 on_path = goal ? _path_direction(*goal, seconds) : Vector3{};
    _follows_path = on_path != Vector3{};
    if (const std::optional<Vector3> evasion = _steering.evasion(seconds))
        return *evasion;
    const Vector3 way = _follows_path ? normalized(on_path) : straight;
    if ((_probe_left -= seconds) > 0)
        return Steering::turned(way, _turn);
    _probe_left = 0.12 + _random.real(0, 0.05);
    _turn = 0;
    const float size = _enemy.kind.size;
    float ahead = 2.4f * std::max(size, 1.0f);
    if (_follows_path)
        ahead = std::min(ahead, on_path.length()); // beyond the next turn walls may stand
    if (!_steering.is_free(way, ahead)) {
        _ask_path(goal);
        return _steering.past_obstacle(way, ahead);
    }
    if (_steering.is_free(way, size, 0.35f)) // else it runs at what is so low, and hops when it touches it
        _turn = _steering.turn_off_walls(way);
    return Steering::turned(way, _turn);
}

// Room above the obstacle, and ground to land on behind it.
bool EnemySteering::can_hop(Vector3 direction) const
{
    const float reach = 0.6f + 0.32f * _enemy.kind.size;
    const Vector3 over = _enemy.position + UP * 1.3f, beyond = _enemy.position + direction * (reach + 1);
    auto meets
        = [this](Vector3 from, Vector3 to, int mask) { return physics(_enemy).ray(from, to, mask, _enemy.ignored()); };
    return !meets(over, over + direction * reach, WORLD | WALK_ONLY) // deep water is higher than anybody hops
        && meets(beyond + UP * 1.5f, beyond - UP * 1.5f, WORLD);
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
    if (_steering.after_move(seconds, _enemy.velocity.flat(), wants_to_get_on, !_path.is_over()) != Steering::STUCK)
        return;
    _ask_path(goal);
    _probe_left = 0;
}

Vector3 EnemySteering::separation(double seconds, bool is_seldom)
{
    if ((_separation_left -= seconds) > 0)
        return _separation;
    _separation_left = SEPARATION_INTERVAL;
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
