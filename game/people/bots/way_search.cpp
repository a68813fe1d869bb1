#include "game/people/bots/way_search.h"

#include "game/core/layers.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <unordered_map>

namespace {

constexpr float STEP_UP = 0.9f;
constexpr float HEURISTIC_WEIGHT = 1.4f;
constexpr float FOOT_RAY = 0.45f, CHEST_RAY = 1.2f, HEAD_ROOM = 1.9f;
constexpr float PROBE_UP = 1.6f, PROBE_DOWN = 3;
// Walls stand at round numbers. Rays in the very plane of one would pass it.
constexpr float RASTER_SHIFT = 0.01f;
constexpr float SHOULDER = 0.35f, SQUEEZE = 3;
constexpr float CLOSED = 10; // to enemies alone, as the garage is: they go round it
constexpr float LEVEL = 1.2f;
constexpr int MOST_SKIPPED = 10;
constexpr int MAX_EXPANSIONS = 2500;

struct Column { // of the map
    int x, z;
    int level = 0; // only small cells tell floors apart that lie above each other: stairs wind below themselves
    bool operator==(const Column&) const = default;
};
struct ColumnHash {
    std::size_t operator()(Column column) const
    {
        return static_cast<std::uint32_t>(column.x) * 0x9E3779B1u ^ static_cast<std::uint32_t>(column.z) * 0x85EBCA77u
            ^ static_cast<std::uint32_t>(column.level) * 0xC2B2AE3Du;
    }
};
// Straight ones first: they win ties.
constexpr Column NEIGHBORS[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};

} // namespace

struct WaySearch::Search {
    struct Cell {
        Vector3 ground;
        bool is_known = false, is_usable = true, is_closed = false;
        float cost = std::numeric_limits<float>::infinity();
        Column from{};
    };
    // The cheapest comes first. Among equals libraries differ, and ways shall not.
    struct Heap {
        struct Row {
            float estimate;
            Column column;
        };
        std::vector<Row> rows;

        void push(Row row)
        {
            rows.push_back(row);
            for (std::size_t at = rows.size() - 1; at > 0 && rows[(at - 1) / 2].estimate > rows[at].estimate;
                 at = (at - 1) / 2)
                std::swap(rows[at], rows[(at - 1) / 2]);
        }
        Column pop()
        {
            const Column first = rows.front().column;
            rows.front() = rows.back();
            rows.pop_back();
            for (std::size_t at = 0, below = 1; below < rows.size(); at = below, below = 2 * at + 1) {
                if (below + 1 < rows.size() && rows[below + 1].estimate < rows[below].estimate)
                    ++below;
                if (rows[below].estimate >= rows[at].estimate)
                    break;
                std::swap(rows[at], rows[below]);
            }
            return first;
        }
    };

    const PhysicsBody& walker;
    Vector3 start, goal;
    float size;      // of a cell
    bool goes_round; // what stops enemies alone
    struct Block {   // many cells at once: a map of single ones takes its time to grow and to go
        static constexpr int SIZE = 16;
        Cell cells[SIZE * SIZE];
    };
    std::unordered_map<Column, Block, ColumnHash> blocks{};
    Heap open{};
    int expansions = 0;
    Column first = column_at(start), best = first;
    float best_distance = start.flat_distance(goal);

    std::vector<Vector3> rough{}; // once found: from cell to cell
    std::size_t next = 0;

    Column column_at(Vector3 point) const
    {
        return {static_cast<int>(std::floor((point.x - RASTER_SHIFT) / size)),
            static_cast<int>(std::floor((point.z - RASTER_SHIFT) / size))};
    }
    bool is_free(Vector3 from, Vector3 to, int mask = WORLD) const
    {
        return !physics(walker).ray(from, to, mask, walker.ignored());
    }
    bool can_walk(Vector3 from, Vector3 to) const
    {
        const float height = std::max(from.y, to.y);
        const Vector3 begin{from.x, height, from.z}, end{to.x, height, to.z};
        const Vector3 foot = UP * FOOT_RAY, chest = UP * CHEST_RAY;
        // Among small cells it follows stairs: else a bench would lead out through the window above it.
        const bool is_foot_free
            = size > DOOR_CELL ? is_free(begin + foot, end + foot) : is_free(from + foot, to + foot);
        return is_foot_free && is_free(begin + chest, end + chest, WORLD | WALK_ONLY); // one hops over low fences
    }
    bool sees_goal_from(Vector3 ground) const
    {
        const Vector3 eye = ground + UP * CHEST_RAY;
        return is_free(eye, {goal.x, eye.y, goal.z});
    }
    // How much longer the way seems than it is. One may still get past a thing, with luck, but never between two.
    float effort(Vector3 from, Vector3 to) const
    {
        const Vector3 up = UP * (std::max(from.y, to.y) + FOOT_RAY),
                      aside = normalized(cross(to - from, UP)) * SHOULDER;
        const Vector3 begin = from.flat() + up, end = to.flat() + up;
        if (goes_round && !is_free(begin, end, ENEMY_ONLY))
            return CLOSED;
        const bool left = is_free(begin - aside, end - aside), right = is_free(begin + aside, end + aside);
        return left && right ? 1 : left || right ? SQUEEZE : std::numeric_limits<float>::infinity();
    }
    Cell& cell(Column column)
    {
        constexpr int SIZE = Block::SIZE; // a power of two: so negative columns fit in
        Block& block = blocks[{column.x & -SIZE, column.z & -SIZE, column.level}];
        return block.cells[(column.z & (SIZE - 1)) * SIZE + (column.x & (SIZE - 1))];
    }
    // Looked at once: where two ways lie above each other, the one that was reached first counts.
    Cell& explored(Column column, float height)
    {
        Cell& cell = this->cell(column);
        if (std::exchange(cell.is_known, true))
            return cell;
        const Vector3 middle{(column.x + 0.5f) * size + RASTER_SHIFT, height, (column.z + 0.5f) * size + RASTER_SHIFT};
        const RayHit ground
            = physics(walker).ray(middle + UP * PROBE_UP, middle - UP * PROBE_DOWN, WORLD, walker.ignored());
        cell.ground = ground.point;
        cell.is_usable = ground && is_free(ground.point + UP * 0.15f, ground.point + UP * HEAD_ROOM);
        return cell;
    }
    void finish()
    {
        for (Column column = best; column != first; column = cell(column).from)
            rough.push_back(cell(column).ground);
        std::reverse(rough.begin(), rough.end());
        blocks.clear();
    }
};

WaySearch::WaySearch(const PhysicsBody& walker, Vector3 from, Vector3 to, float cell, bool hunts) : _hunts(hunts)
{
    _begin(walker, from, to, cell);
}

void WaySearch::_begin(const PhysicsBody& walker, Vector3 from, Vector3 to, float cell)
{
    const bool waits_outside = to.y < from.y - LEVEL; // until who is down there comes up
    _search = make<Search>(walker, from, to, cell, _hunts && !waits_outside);
    Search::Cell& first = _search->cell(_search->best);
    first.is_known = true;
    first.ground = from;
    first.cost = 0;
    _search->open.push({HEURISTIC_WEIGHT * _search->best_distance, _search->best});
}

WaySearch::~WaySearch() = default;

bool WaySearch::step(int budget)
{
    for (; budget > 0 && _search; --budget)
        if (_search->blocks.empty())
            _straighten();
        else
            _expand();
    return is_done();
}

void WaySearch::_expand()
{
    Search& search = *_search;
    if (search.open.rows.empty() && search.size > DOOR_CELL) // closed in, as in a room: there may be a door
        return _begin(search.walker, search.start, search.goal, DOOR_CELL);
    if (search.open.rows.empty() || search.expansions >= MAX_EXPANSIONS)
        return search.finish();
    const Column column = search.open.pop();
    Search::Cell& here = search.cell(column); // stays in place while others are added
    if (std::exchange(here.is_closed, true))
        return;
    ++search.expansions;
    const float distance = here.ground.flat_distance(search.goal);
    _has_found
        = distance <= 1.2f * search.size && (!_hunts || search.size > DOOR_CELL || search.sees_goal_from(here.ground));
    if (distance < search.best_distance || _has_found) {
        search.best = column;
        search.best_distance = distance;
    }
    if (_has_found)
        return search.finish();
    const int level = search.size > DOOR_CELL ? 0 : static_cast<int>(std::floor(here.ground.y / LEVEL));
    for (const Column& offset : NEIGHBORS) {
        const Column other{column.x + offset.x, column.z + offset.z, level};
        Search::Cell& there = search.explored(other, here.ground.y);
        const float length = here.ground.distance(there.ground);
        if (there.is_closed || !there.is_usable || here.cost + length >= there.cost
            || std::fabs(there.ground.y - here.ground.y) > STEP_UP || !search.can_walk(here.ground, there.ground))
            continue;
        const float cost = here.cost + length * search.effort(here.ground, there.ground);
        if (cost >= there.cost)
            continue;
        there.cost = cost;
        there.from = column;
        search.open.push({cost + HEURISTIC_WEIGHT * there.ground.flat_distance(search.goal), other});
    }
}

// Leaves out what isn't needed to get round the corners.
void WaySearch::_straighten()
{
    Search& search = *_search;
    if (search.next >= search.rough.size()) {
        _search = {};
        return;
    }
    const Vector3 here = _points.empty() ? search.start : _points.back();
    std::size_t chosen = std::min(search.next + MOST_SKIPPED, search.rough.size() - 1);
    const float rise = search.size > DOOR_CELL ? 2 * STEP_UP : 0.3f; // no turn of a stair is left out
    for (; chosen > search.next; --chosen) {
        const Vector3 there = search.rough[chosen];
        if (std::fabs(there.y - here.y) <= rise && search.can_walk(here, there) && search.effort(here, there) == 1)
            break;
    }
    _points.push_back(search.rough[chosen]);
    search.next = chosen + 1;
}
