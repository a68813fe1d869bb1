#include "game/maps/dungeon/dungeon_lanes.h"

#include "game/core/layers.h"
#include "game/maps/dungeon/dungeon_path.h"
#include "physics/physics_world.h"

#include <algorithm>
#include <cmath>
#include <queue>

constexpr int STOPS_GUARDS = WORLD | WALK_ONLY | ENEMY_ONLY;

// Wider than the widest guard, and higher than galleries, whose hollow inside has no way out. It stands above the
// floor, so that slopes don't count.
static Capsule walker_at(Vector3 place) { return {place + UP * 0.3f, 0.45f, 2.6f}; }

DungeonLanes::DungeonLanes(const Node& dungeon, const DungeonPath& path)
    : _dungeon(dungeon)
    , _path(path)
    , _rows(static_cast<std::size_t>(path.length()) + 1)
{
}

void DungeonLanes::forget() { std::fill(_rows.begin(), _rows.end(), 0); }

Vector3 DungeonLanes::_place(int row, int lane) const { return _path.beside(static_cast<double>(row), _offset(lane)); }

bool DungeonLanes::_is_free(int row, int lane)
{
    unsigned& free = _rows[static_cast<std::size_t>(row)];
    if (free == 0) // also behind a shut door, which may open
        for (int other = 0; other < LANES; ++other)
            if (!physics(_dungeon).touches(walker_at(_place(row, other)), STOPS_GUARDS))
                free |= 1u << other;
    return free >> lane & 1;
}

bool DungeonLanes::_is_clear_between(Vector3 from, Vector3 to) const
{
    return !physics(_dungeon).sweep(walker_at(from), to - from, STOPS_GUARDS);
}

Vector3 DungeonLanes::free_place(Vector3 wished, double arc)
{
    constexpr int REACH = 4; // metres both ways
    const auto is_taken
        = [&](Vector3 place) { return physics(_dungeon).touches(walker_at(place), STOPS_GUARDS | ENEMIES); };
    if (!is_taken(wished))
        return wished;
    Vector3 nearest = wished;
    float distance = 1e9f;
    const int here = static_cast<int>(arc), last_row = static_cast<int>(_rows.size()) - 1;
    for (int row = std::max(here - REACH, 0); row <= std::min(here + REACH, last_row); ++row)
        for (int lane = 0; lane < LANES; ++lane)
            if (const Vector3 place = _place(row, lane); place.flat_distance(wished) < distance && !is_taken(place)) {
                distance = place.flat_distance(wished);
                nearest = place;
            }
    return nearest;
}

Vector3 DungeonLanes::next(Vector3 from, double arc, int way, float wished_lane)
{
    constexpr int BACK = 5, AHEAD = 9, CELLS = (BACK + 1 + AHEAD) * LANES, FARTHEST = 6;
    constexpr float THROUGH_THINGS = 30, OFF_LANE = 0.15f;
    const int last_row = static_cast<int>(_rows.size()) - 1, here = static_cast<int>(arc);
    const auto row_of = [&](int cell) { return std::clamp(here + (cell / LANES - BACK) * way, 0, last_row); };
    const auto place_of = [&](int cell) { return _place(row_of(cell), cell % LANES); };

    // Who leans on a wall has its inside nearest, from where the way would lead out on either side.
    constexpr float INSIDE = 100;
    const auto distance = [&](int cell) {
        return place_of(cell).flat_distance(from) + (_is_free(row_of(cell), cell % LANES) ? 0 : INSIDE);
    };
    int start = BACK * LANES;
    float nearest = distance(start);
    for (int cell = (BACK - 2) * LANES; cell < (BACK + 3) * LANES; ++cell)
        if (const float far = distance(cell); far < nearest) {
            nearest = far;
            start = cell;
        }

    struct Reached {
        float cost;
        int cell;
        bool operator<(const Reached& other) const { return cost > other.cost; }
    };
    std::priority_queue<Reached> open;
    float costs[CELLS];
    int before[CELLS];
    std::fill(std::begin(costs), std::end(costs), 1e9f);
    costs[start] = 0;
    before[start] = start;
    open.push({0, start});
    int cell = start;
    while (!open.empty()) {
        const Reached now = open.top();
        open.pop();
        cell = now.cell;
        if (cell / LANES == BACK + AHEAD)
            break;
        if (now.cost > costs[cell])
            continue;
        for (int ahead = -1; ahead <= 1; ++ahead)
            for (int aside = -1; aside <= 1; ++aside) {
                const int row = cell / LANES + ahead, lane = cell % LANES + aside, other = row * LANES + lane;
                if (row < 0 || lane < 0 || lane >= LANES)
                    continue;
                const bool is_free = _is_free(row_of(other), lane) && _is_free(row_of(other), lane - aside)
                    && _is_free(row_of(cell), lane);
                const float cost = now.cost + std::hypot(static_cast<float>(ahead), 0.7f * static_cast<float>(aside))
                    + OFF_LANE * std::abs(_offset(lane) - wished_lane) + (is_free ? 0 : THROUGH_THINGS);
                if (cost < costs[other]) {
                    costs[other] = cost;
                    before[other] = cell;
                    open.push({cost, other});
                }
            }
    }
    std::vector<int> steps;
    for (; cell != start; cell = before[cell])
        steps.push_back(cell);
    if (steps.empty())
        return from;
    for (std::size_t i = steps.size() > FARTHEST ? steps.size() - FARTHEST : 0; i + 1 < steps.size(); ++i)
        if (_is_clear_between(from, place_of(steps[i])))
            return place_of(steps[i]);
    return place_of(steps.back());
}
