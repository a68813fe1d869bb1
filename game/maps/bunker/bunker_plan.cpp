#include "game/maps/bunker/bunker_plan.h"

#include "base/letters.h"
#include "base/random.h"
#include "base/value.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>

namespace {

constexpr int NOISE_STEP = 3; // cells between two points of the lattice
constexpr int WALL_LEVEL = 440;
constexpr int DOOR_PERCENT = 20, WINDOW_PERCENT = 10, COVER_PERCENT = 10, PILLAR_PERCENT = 12;

struct SideName {
    const char* name;
    BunkerRoom::Side side;
};
constexpr SideName SIDES[]
    = {{"nord", BunkerRoom::NORTH}, {"sued", BunkerRoom::SOUTH}, {"west", BunkerRoom::WEST}, {"ost", BunkerRoom::EAST}};

int cells_of(double length)
{
    double sound = std::isfinite(length) ? clamp(length, 5.0, 200.0) : 20;
    return std::max(static_cast<int>(nearest(sound / BunkerRoom::CELL)), 2);
}

// Which cells can be walked to from each other.
class Groups {
public:
    explicit Groups(int count) : _above(static_cast<std::size_t>(count)) { std::iota(_above.begin(), _above.end(), 0); }
    int root(int cell)
    {
        while (_at(cell) != cell)
            cell = _at(cell) = _at(_at(cell));
        return cell;
    }
    bool unite(int a, int b)
    {
        a = root(a);
        b = root(b);
        _at(a) = b;
        return a != b;
    }

private:
    int& _at(int cell) { return _above[static_cast<std::size_t>(cell)]; }
    std::vector<int> _above;
};

// Levels that change slowly across the room, so that walls come in groups.
class Levels {
public:
    Levels(const BunkerRoom& room, Random& random)
        : _columns(room.cells_x / NOISE_STEP + 2)
        , _rows(room.cells_z / NOISE_STEP + 2)
    {
        for (std::vector<int>& side : _points)
            for (int i = 0; i < _columns * _rows; ++i)
                side.push_back(random.whole(0, 999));
    }
    int at(int x, int z, int side) const
    {
        auto point = [&](int px, int pz) { return _points[side][static_cast<std::size_t>(px * _rows + pz)]; };
        int lx = x / NOISE_STEP, lz = z / NOISE_STEP, fx = x % NOISE_STEP, fz = z % NOISE_STEP;
        int rx = NOISE_STEP - fx, rz = NOISE_STEP - fz;
        return (rx * rz * point(lx, lz) + fx * rz * point(lx + 1, lz) + rx * fz * point(lx, lz + 1)
                   + fx * fz * point(lx + 1, lz + 1))
            / (NOISE_STEP * NOISE_STEP);
    }

private:
    int _columns, _rows;
    std::vector<int> _points[2];
};

template<class Each>
void for_all_edges(const BunkerRoom& room, Each each)
{
    for (int x = 0; x < room.cells_x; ++x)
        for (int z = 0; z < room.cells_z; ++z) {
            if (x + 1 < room.cells_x)
                each(x, z, 0);
            if (z + 1 < room.cells_z)
                each(x, z, 1);
        }
}

} // namespace

// The room

Vector2 BunkerRoom::direction(Side side)
{
    return side == NORTH ? Vector2{0, -1}
        : side == SOUTH  ? Vector2{0, 1}
        : side == WEST   ? Vector2{-1, 0}
                         : Vector2{1, 0};
}

BunkerRoom::BunkerRoom(const Record& object)
    : cells_x(cells_of(object.number("breite", 20)))
    , cells_z(cells_of(object.number("tiefe", 30)))
    , height(static_cast<float>(clamp(object.number("hoehe", 3), 2.3, 3.8)))
    , stock(clamp(object.whole("stock"), -2, 0))
    , seed(object.whole("seed", 1))
    , light(static_cast<float>(clamp(object.number("licht", 1), 0.0, 1.0)))
    , is_blacklight(object.text("stil") == "schwarzlicht")
    , enemies(std::max(object.whole("gegner"), 0))
    , name(object.text("name"))
    , use(object.text("nutzung"))
{
    rect.width = cells_x * CELL;
    rect.height = cells_z * CELL;
    rect.x = object.number("x") - rect.width / 2;
    rect.y = object.number("z") - rect.height / 2;
    _read_doors(object.text("tueren"));
}

void BunkerRoom::_read_doors(const std::string& text)
{
    for (const std::string& entry : split_list(text)) {
        std::vector<std::string> parts = split(lower_case(entry), ':');
        const SideName* found = std::find_if(
            std::begin(SIDES), std::end(SIDES), [&](const SideName& side) { return trimmed(parts[0]) == side.name; });
        if (found == std::end(SIDES))
            continue;
        double offset = parts.size() > 1 ? std::atof(parts[1].c_str()) : 0;
        bool is_along_x = found->side == NORTH || found->side == SOUTH;
        double length = is_along_x ? rect.width : rect.height;
        // Always the middle of a cell.
        double cell = clamp(std::floor((offset + length / 2) / CELL), 0.0, length / CELL - 1);
        double along = (cell + 0.5) * CELL - length / 2;
        Vector2 at = rect.centre() + direction(found->side) * (rect.size() / 2)
            + (is_along_x ? Vector2{along, 0} : Vector2{0, along});
        Door door{found->side, at};
        if (std::none_of(doors.begin(), doors.end(), [&](const Door& other) { return other.at == door.at; }))
            doors.push_back(door);
    }
    std::stable_sort(doors.begin(), doors.end(), [](const Door& a, const Door& b) {
        return a.side != b.side ? a.side < b.side : a.at.x + a.at.y < b.at.x + b.at.y;
    });
}

bool BunkerRoom::holds(Vector2 point, float at_height) const
{
    return rect.contains(point) && std::abs(at_height - floor()) < 0.6f * STOREY;
}

unsigned BunkerRoom::room_layer(Vector2 point, int stock)
{
    const bool is_beside = std::abs(point.x) > std::abs(point.y);
    const int side = is_beside ? (point.x > 0 ? EAST : WEST) : (point.y > 0 ? SOUTH : NORTH);
    return 16u << (side - 4 * stock);
}

const BunkerRoom::Door& BunkerRoom::way_out() const
{
    return *std::min_element(
        doors.begin(), doors.end(), [](const Door& a, const Door& b) { return a.at.length() < b.at.length(); });
}

// The plan

BunkerPlan::BunkerPlan(const BunkerRoom& room)
{
    Random random(static_cast<std::uint64_t>(static_cast<std::uint32_t>(room.seed)));
    Levels levels(room, random);
    for_all_edges(room, [&](int x, int z, int side) {
        if (levels.at(x, z, side) < WALL_LEVEL)
            return;
        int roll = random.whole(0, 99);
        Kind kind = roll < DOOR_PERCENT                            ? DOOR
            : roll < DOOR_PERCENT + WINDOW_PERCENT                 ? WINDOW
            : roll < DOOR_PERCENT + WINDOW_PERCENT + COVER_PERCENT ? COVER
                                                                   : SOLID;
        walls.push_back({x, z, side, kind});
    });
    _connect(room, random);

    Random pillar_random(static_cast<std::uint64_t>(static_cast<std::uint32_t>(room.seed + 7)));
    for (int x = 1; x < room.cells_x; ++x)
        for (int z = 1; z < room.cells_z; ++z) {
            bool is_wanted = pillar_random.whole(0, 99) < PILLAR_PERCENT;
            bool is_free = !has_wall(x - 1, z - 1, 0) && !has_wall(x - 1, z, 0) && !has_wall(x - 1, z - 1, 1)
                && !has_wall(x, z - 1, 1);
            if (is_wanted && is_free)
                pillars.push_back(room.rect.position() + Vector2{x * BunkerRoom::CELL, z * BunkerRoom::CELL});
        }
}

// Opens doors until every cell can be reached from every other.
void BunkerPlan::_connect(const BunkerRoom& room, Random& random)
{
    Groups groups(room.cells_x * room.cells_z);
    auto cell = [&](int x, int z) { return z * room.cells_x + x; };
    auto unite
        = [&](int x, int z, int side) { return groups.unite(cell(x, z), side == 0 ? cell(x + 1, z) : cell(x, z + 1)); };
    std::vector<Wall*> closed;
    auto next = walls.begin(); // walls stand in the order of the edges
    for_all_edges(room, [&](int x, int z, int side) {
        bool has_one = next != walls.end() && next->x == x && next->z == z && next->side == side;
        if (has_one && next->kind != DOOR)
            closed.push_back(&*next);
        else
            unite(x, z, side);
        next += has_one;
    });
    random.shuffle(closed);
    for (Wall* wall : closed)
        if (unite(wall->x, wall->z, wall->side))
            wall->kind = DOOR;
}

bool BunkerPlan::has_wall(int x, int z, int side) const
{
    return std::any_of(
        walls.begin(), walls.end(), [&](const Wall& wall) { return wall.x == x && wall.z == z && wall.side == side; });
}

BunkerPlan::Line BunkerPlan::line_of(const BunkerRoom& room, const Wall& wall)
{
    Vector2 corner = room.rect.position() + Vector2{(wall.x + 1) * BunkerRoom::CELL, (wall.z + 1) * BunkerRoom::CELL};
    Vector2 along = wall.side == 0 ? Vector2{0, BunkerRoom::CELL} : Vector2{BunkerRoom::CELL, 0};
    return {corner - along, corner};
}
