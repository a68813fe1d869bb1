#include "game/maps/town/plant_rule.h"

#include "base/value.h"
#include "game/maps/town/playfield.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Rect BAKED{-299.0, -188.3, 597.7, 378.0}; // the middle of the town was planted by hand
constexpr Rect BAKED_AREAS[] = {{-145, -1459, 80, 80}, {-745, -966, 80, 80}};
constexpr double ROAD_CLEARANCE = 1.5, HEDGE_OFFSET = 2.2, HEDGE_STEP = 3.7, HEDGE_MIN_ROAD = 4.5;
constexpr int MOST_IN_GARDENS = 130; // of a kind, in one cell
constexpr const char* HEDGE_MODEL = "Strauch/Hedge-01.glb";

constexpr const char* FOREST_TREES[] = {"Baum/Tree-01-3.glb", "Baum/Tree-01-4.glb", "Baum/Tree-02-3.glb",
    "Baum/Tree-02-4.glb", "Baum/Tree-03-3.glb", "Baum/Tree-03-4.glb"};
constexpr const char* OTHER_TREES[]
    = {"Baum/Tree-01-1.glb", "Baum/Tree-01-2.glb", "Baum/Tree-02-1.glb", "Baum/Tree-02-2.glb", "Baum/Tree-03-1.glb",
        "Baum/Tree-03-2.glb", "Baum/Tree-01-3.glb", "Baum/Tree-02-3.glb", "Baum/Tree-03-3.glb"};
constexpr const char* BUSHES[]
    = {"Strauch/Bush-01.glb", "Strauch/Bush-02.glb", "Strauch/Bush-03.glb", "Strauch/Bush-04.glb"};

bool is_baked(Vector2 place)
{
    return BAKED.contains(place) || BAKED_AREAS[0].contains(place) || BAKED_AREAS[1].contains(place);
}

bool encloses(const Rect& outer, const Rect& inner)
{
    return outer.x <= inner.x && outer.y <= inner.y && outer.right() >= inner.right()
        && outer.bottom() >= inner.bottom();
}

bool overlap(const Rect& a, const Rect& b)
{
    return a.x < b.right() && b.x < a.right() && a.y < b.bottom() && b.y < a.bottom();
}

Rect rect_of(const Array& corners)
{
    return {corners[0].number(), corners[1].number(), corners[2].number() - corners[0].number(),
        corners[3].number() - corners[1].number()};
}

Outline line_of(const Array& numbers)
{
    Outline points;
    for (int i = 0; i + 1 < numbers.size(); i += 2)
        points.push_back({numbers[i].number(), numbers[i + 1].number()});
    return points;
}

// Places are told apart to the last bit of a 32-bit number, which all machines have alike.
Vector2 exact(Vector2 p) { return {double(float(p.x)), double(float(p.y))}; }

} // namespace

double PlantRule::hash(Vector2 p, double salt)
{
    double s = std::sin(double(float(p.x)) * 12.9898 + double(float(p.y)) * 78.233 + salt * 37.719) * 43758.5453;
    return s - std::floor(s);
}

double PlantRule::noise(Vector2 point, double scale, double salt)
{
    Vector2 q = point / scale, c{std::floor(q.x), std::floor(q.y)}, f = q - c;
    f = {f.x * f.x * (3 - 2 * f.x), f.y * f.y * (3 - 2 * f.y)};
    double top = mix(hash(c, salt), hash(c + Vector2{1, 0}, salt), f.x);
    double bottom = mix(hash(c + Vector2{0, 1}, salt), hash(c + Vector2{1, 1}, salt), f.x);
    return mix(top, bottom, f.y);
}

PlantRule::PlantRule(const Record& file, const std::vector<Vector2>& existing)
{
    for (const Record& zone : file.array("zones").records()) {
        Zone read{_zone_kind(zone.text("m")), rect_of(zone.array("b")), {}};
        for (const Value& ring : zone.array("r"))
            read.rings.push_back(line_of(ring.array()));
        _zones.push_back(std::move(read));
    }
    for (const Record& road : file.array("roads").records()) {
        double width = road.number("w");
        _roads.push_back(
            {width, rect_of(road.array("b")).grown(width / 2 + HEDGE_OFFSET + 2), line_of(road.array("p"))});
    }
    for (const Value& value : file.array("fixed")) {
        const Vector2 place{value.array()[0].number(), value.array()[1].number()};
        _single.add(place, place);
    }
    for (Vector2 place : existing)
        _existing.add(place, place);
}

PlantRule::Kind PlantRule::_zone_kind(const std::string& name)
{
    return name == "wald" ? FOREST : name == "busch" ? SCRUB : name == "park" ? PARK : name == "garten" ? GARDEN : NONE;
}

Plant PlantRule::_plant(Kind kind, Vector2 place)
{
    const bool is_bush = kind == SCRUB || kind == GARDEN_BUSH;
    const char* const* models = is_bush ? BUSHES : kind == FOREST ? FOREST_TREES : OTHER_TREES;
    const int count = is_bush ? 4 : kind == FOREST ? 6 : 9;
    double least = 0.9, span = 0.4;
    switch (kind) {
    case FOREST: span = 0.6; break;
    case GARDEN: least = 0.7, span = 0.8; break;
    case GARDEN_BUSH: least = 0.7, span = 1.1; break;
    case SCRUB: least = 0.8, span = 0.8; break;
    default: break;
    }
    return {place, models[int(hash(place, 3) * count) % count], least + hash(place, 4) * span, hash(place, 5) * 360,
        !is_bush};
}

PlantRule::Kind PlantRule::_kind_at(Vector2 place, const std::vector<const Zone*>& zones)
{
    for (std::size_t i = zones.size(); i-- > 0;) // the last one in the file counts
        if (zones[i]->box.contains(place))
            for (const Outline& ring : zones[i]->rings)
                if (contains(ring, place))
                    return zones[i]->kind;
    return NONE;
}

bool PlantRule::_is_on_road(Vector2 place, const std::vector<const Road*>& roads, const Road* but)
{
    for (const Road* road : roads) {
        if (road == but || !road->box.contains(place))
            continue;
        for (std::size_t i = 0; i + 1 < road->line.size(); ++i)
            if ((nearest_on_line(road->line[i], road->line[i + 1], place) - place).length()
                < road->width / 2 + ROAD_CLEARANCE)
                return true;
    }
    return false;
}

bool PlantRule::_is_near_existing(Vector2 place) const
{
    const double least = PLAYFIELD.contains(place) ? 8 : 4;
    const std::vector<Vector2> near = _existing.near(place, least);
    return std::any_of(near.begin(), near.end(), [&](Vector2 other) { return (other - place).length() < least; });
}

struct PlantRule::Growth {
    const Rect cell;
    const Function<bool(Vector2, double)>& is_clear;
    std::vector<const Zone*> zones{}; // that reach into the square
    std::vector<const Road*> roads{};
    std::vector<Plant> plants{};
};

std::vector<Plant> PlantRule::grow(int cell_x, int cell_z, const Function<bool(Vector2, double)>& is_clear) const
{
    Growth growth{{cell_x * CELL, cell_z * CELL, CELL, CELL}, is_clear};
    const Rect& cell = growth.cell;
    if (encloses(BAKED, cell) || encloses(BAKED_AREAS[0], cell) || encloses(BAKED_AREAS[1], cell))
        return {};
    for (const Zone& zone : _zones)
        if (overlap(zone.box, cell))
            growth.zones.push_back(&zone);
    for (const Road& road : _roads)
        if (overlap(road.box, cell))
            growth.roads.push_back(&road);
    if (!growth.zones.empty()) {
        _sow_zones(growth);
        _line_roads(growth);
    }
    for (Vector2 single : _single.at(cell.centre()))
        if (Vector2 place = exact(single); !is_baked(place) && !_is_near_existing(place))
            growth.plants.push_back(_plant(SINGLE, place));
    return std::move(growth.plants);
}

void PlantRule::_sow_zones(Growth& growth) const
{
    struct Grid {
        Kind zone, plant;
        double spacing;
        double radius; // in gardens: the room it needs
    };
    constexpr Grid GRIDS[] = {{FOREST, FOREST, 10, 0}, {SCRUB, SCRUB, 4.5, 0}, {PARK, PARK, 16, 0},
        {GARDEN, GARDEN, 18, 1.4}, {GARDEN, GARDEN_BUSH, 6, 0.9}};
    const Rect& cell = growth.cell;
    for (const Grid& grid : GRIDS) {
        const bool is_garden = grid.zone == GARDEN;
        const int steps = int(std::ceil(CELL / grid.spacing));
        int count = 0;
        for (int i = 0; i < steps; ++i)
            for (int j = 0; j < steps; ++j) {
                Vector2 base = exact({cell.x + i * grid.spacing, cell.y + j * grid.spacing});
                Vector2 place = exact(base + Vector2{hash(base, 1), hash(base, 2)} * (grid.spacing * 0.9));
                if (!cell.contains(place) || is_baked(place) || _kind_at(place, growth.zones) != grid.zone
                    || (is_garden && hash(place, 6) >= 0.2 + 0.8 * noise(place, 45, 8))
                    || _is_on_road(place, growth.roads) || _is_near_existing(place)
                    || (is_garden && (count >= MOST_IN_GARDENS || !growth.is_clear(place, grid.radius))))
                    continue;
                growth.plants.push_back(_plant(grid.plant, place));
                ++count;
            }
    }
}

// Hedges between gardens and the street.
void PlantRule::_line_roads(Growth& growth) const
{
    int hedges = 0;
    for (const Road* road : growth.roads) {
        if (road->width < HEDGE_MIN_ROAD)
            continue;
        for (std::size_t i = 0; i + 1 < road->line.size(); ++i) {
            Vector2 from = road->line[i], way = road->line[i + 1] - from;
            const double length = way.length();
            if (length < 1)
                continue;
            Vector2 along = way / length, side = {-along.y, along.x};
            for (int step = 0; step < int(length / HEDGE_STEP); ++step)
                for (int hand : {-1, 1}) {
                    Vector2 middle = from + along * ((step + 0.5) * HEDGE_STEP);
                    Vector2 place = exact(middle + side * (hand * (road->width / 2 + HEDGE_OFFSET)));
                    if (!growth.cell.contains(place) || is_baked(place) || _kind_at(place, growth.zones) != GARDEN
                        || hash(place, 7) >= 0.05 + 0.8 * noise(place, 70, 9) || hedges >= MOST_IN_GARDENS
                        || _is_on_road(place, growth.roads, road) || _is_near_existing(place)
                        || !growth.is_clear(place, 1.7))
                        continue;
                    ++hedges;
                    growth.plants.push_back(
                        {place, HEDGE_MODEL, 0.7 + 0.8 * hash(place, 8), degrees(std::atan2(along.y, along.x)), false});
                }
        }
    }
}
