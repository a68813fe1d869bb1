#include "game/maps/city/garage_plan.h"

#include "base/text.h"
#include "game/maps/town/city_model.h"

#include <algorithm>
#include <cmath>

const std::vector<GaragePlan::Ramp> GaragePlan::RAMPS = {
    {{-72.25, -62.13}, {-0.129, -0.992}, 6.4f, 9.8f},
    {{-7.01, -75.44}, {-0.214, -0.977}, 6.4f, 9.9f},
    {{-92.53, -159.47}, {0.172, 0.985}, 6.4f, 9.275f},
};
const std::vector<GaragePlan::Stair> GaragePlan::STAIRS = {
    {{-43.73, -90.57}, {-0.171, -0.985}},
    {{17.93, -95.89}, {0.968, -0.249}},
    {{-75.42, -135.03}, {0.168, 0.986}},
    {{-108.52, -99.68}, {0.994, -0.107}},
};

namespace {

struct Building {
    const char* mesh;
    Vector2 aisle;
    bool is_corner = false; // no bays there
};
constexpr Building BUILDINGS[] = {
    {"Hofhaus_01", {1, 0}},
    {"Hofhaus_02", {1, 0}},
    {"Hofhaus_03", {0, 1}, true},
    {"Hofhaus_04", {0, 1}},
    {"Hofhaus_05", {1, 0}, true},
    {"Hofhaus_06", {1, 0}},
    {"Hofhaus_07", {1, 0}},
    {"Hofhaus_08", {1, 0}},
    {"Hofhaus_09", {1, 0}},
    {"Hofhaus_10", {1, 0}},
};
constexpr double JOINS = 0.4; // neighbours up to twice as far apart share one room

Vector2 across(Vector2 way) { return {way.y, -way.x}; }

// The rectangle's axis becomes that of its two directions which lies nearer to the given one.
TurnedRect turned_to(TurnedRect rectangle, Vector2 way)
{
    if (std::abs(dot(rectangle.axis, way)) < std::abs(dot(across(rectangle.axis), way)))
        rectangle = {rectangle.centre, across(rectangle.axis), {rectangle.half.y, rectangle.half.x}};
    if (dot(rectangle.axis, way) < 0)
        rectangle.axis = rectangle.axis * -1;
    return rectangle;
}

TurnedRect opening_of(const GaragePlan::Ramp& ramp)
{
    return {ramp.start + ramp.way * (ramp.length() / 2), ramp.way, {ramp.length() / 2, ramp.width / 2 + 0.3}};
}

TurnedRect opening_of(const GaragePlan::Stair& stair)
{
    constexpr double WALL = GaragePlan::WALL;
    return {stair.centre(), stair.along(), {GaragePlan::STAIR_LENGTH / 2 + WALL, GaragePlan::STAIR_WIDTH / 2 + WALL}};
}

} // namespace

static Outline outline_of(const TurnedRect& r)
{
    const Vector2 a = r.axis * r.half.x, b = across(r.axis) * r.half.y;
    return {r.centre - a - b, r.centre + a - b, r.centre + a + b, r.centre - a + b};
}

// Its holes don't count.
static Outline largest(const std::vector<Piece>& pieces)
{
    const Outline* found = nullptr;
    for (const Piece& piece : pieces)
        if ((!piece.is_hole || pieces.size() == 1)
            && (!found || std::abs(signed_area(piece.outline)) > std::abs(signed_area(*found))))
            found = &piece.outline;
    return found ? *found : Outline();
}

double chance_at(Vector2 point)
{
    const double value = std::sin(point.x * 12.9898 + point.y * 78.233) * 43758.5453;
    return value - std::floor(value);
}

bool GaragePlan::draw(const CityModel& city)
{
    for (const Building& building : BUILDINGS) {
        const CityMesh* mesh = city.child<CityMesh>(building.mesh);
        TurnedRect found;
        if (!mesh || !least_rectangle(mesh->outline(), found)) {
            warn("Tiefgarage: Gebaeude %s fehlt in der Map.", building.mesh);
            return false;
        }
        buildings.push_back(turned_to(found, building.aisle));
        _parts.push_back(outline_of(buildings.back()));
    }
    for (const Ramp& ramp : RAMPS)
        openings.push_back(outline_of(opening_of(ramp)));
    for (const Stair& stair : STAIRS) {
        openings.push_back(outline_of(opening_of(stair)));
        const Vector2 door = stair.facade - stair.along() * 2.5;
        _kept_clear.push_back(outline_of({door - stair.out * 3, stair.out, {3, 1.6}}));
    }
    _parts.insert(_parts.end(), openings.begin(), openings.end());
    if (!_join())
        return false;
    for (std::size_t i = 0; i < buildings.size(); ++i)
        _furnish(buildings[i], BUILDINGS[i].is_corner);
    _draw_walls();
    return true;
}

void GaragePlan::open_ground(GroundHoles& holes) const
{
    for (const Ramp& ramp : RAMPS)
        holes.add(ramp.start + ramp.way * (ramp.open_length / 2), ramp.way,
            {ramp.open_length / 2 + 0.05, ramp.width / 2 + 0.3});
    for (const Stair& stair : STAIRS) {
        const TurnedRect shaft = opening_of(stair);
        holes.add(shaft.centre, shaft.axis, shaft.half);
    }
}

bool GaragePlan::_join()
{
    std::vector<Outline> wider;
    for (const Outline& part : _parts)
        wider.push_back(largest(grown({part}, JOINS)));
    const Outline whole = largest(join(wider));
    outline = largest(grown({whole}, -JOINS));
    if (outline.size() < 3) {
        warn("Tiefgarage: Grundriss liess sich nicht zusammensetzen.");
        return false;
    }
    const long apart = std::count_if(
        _parts.begin(), _parts.end(), [&](const Outline& part) { return !contains(whole, part.front()); });
    if (apart)
        warn("Tiefgarage: %d Teile haengen nicht am Rest.", int(apart));
    return true;
}

bool GaragePlan::_is_free(Vector2 point, double margin)
{
    auto room = std::find_if(_rooms.begin(), _rooms.end(), [&](const Room& r) { return r.margin == margin; });
    if (room == _rooms.end()) {
        Room made{margin, largest(grown({outline}, -margin)), {}};
        for (const Outline& opening : openings)
            made.openings.push_back(largest(grown({opening}, margin)));
        room = _rooms.insert(_rooms.end(), std::move(made));
    }
    auto holds = [&](const Outline& area) { return contains(area, point); };
    return holds(room->outline) && std::none_of(room->openings.begin(), room->openings.end(), holds)
        && std::none_of(_kept_clear.begin(), _kept_clear.end(), holds);
}

void GaragePlan::_furnish(const TurnedRect& building, bool is_corner)
{
    const Vector2 way = building.axis, side = across(way);
    std::vector<double> rows = {-AISLE_HALF - PILLAR / 2, AISLE_HALF + PILLAR / 2};
    if (is_corner)
        rows = building.half.y > 9 ? std::vector<double>{-PILLAR_SPACING, 0, PILLAR_SPACING} : std::vector<double>{0};
    const double reach = building.half.x - 1.5;
    const int steps = int(reach / PILLAR_SPACING);
    for (int k = -steps; k <= steps; ++k)
        for (double row : rows)
            if (const Vector2 at = building.centre + way * (PILLAR_SPACING * k) + side * row; _is_free(at, 2.2))
                pillars.push_back({at, way});
    if (!is_corner)
        _add_bays(building);
    int number = 0;
    for (double t = (0.5 - steps) * PILLAR_SPACING; t <= reach; t += PILLAR_SPACING, ++number)
        if (const Vector2 at = building.centre + way * t; contains(outline, at))
            lamps.push_back({at, way, number % 2 == 0});
}

void GaragePlan::_add_bays(const TurnedRect& building)
{
    constexpr double NEAR = AISLE_HALF, FAR = AISLE_HALF + SPACE_DEPTH, MIDDLE = (NEAR + FAR) / 2;
    if (FAR > building.half.y - 0.3)
        return;
    const Vector2 way = building.axis;
    const double reach = building.half.x - 1;
    for (double row : {-1, 1}) {
        const Vector2 side = across(way) * row;
        for (int i = -int(reach / SPACE_WIDTH); (i + 1) * SPACE_WIDTH <= reach; ++i) {
            const Vector2 ends[2]
                = {building.centre + way * (SPACE_WIDTH * i), building.centre + way * (SPACE_WIDTH * (i + 1))};
            bool is_free = true;
            for (const Vector2& end : ends)
                for (double out : {NEAR, MIDDLE, FAR}) // the way from a stair may run across the row
                    is_free = is_free && _is_free(end + side * out, 0.6);
            if (is_free)
                bays.push_back({(ends[0] + ends[1]) * 0.5 + side * MIDDLE, side,
                    {ends[0] + side * MIDDLE, ends[1] + side * MIDDLE}});
        }
    }
}

// Where the way from a to b lies inside of a convex outline, as shares of it; false when it doesn't.
static bool crosses(const Outline& area, Vector2 a, Vector2 b, double& from, double& to)
{
    from = 0;
    to = 1;
    const double turn = signed_area(area) > 0 ? 1 : -1;
    for (std::size_t i = 0; i < area.size(); ++i) {
        const Vector2 corner = area[i], edge = area[(i + 1) % area.size()] - corner;
        auto depth = [&](Vector2 p) { return turn * (edge.x * (p.y - corner.y) - edge.y * (p.x - corner.x)); };
        const double at_a = depth(a), at_b = depth(b);
        if (at_a < 0 && at_b < 0)
            return false;
        if (at_a < 0)
            from = std::max(from, at_a / (at_a - at_b));
        else if (at_b < 0)
            to = std::min(to, at_a / (at_a - at_b));
    }
    return from < to;
}

void GaragePlan::_draw_walls()
{
    const Outline line = largest(grown({outline}, -WALL / 2));
    for (std::size_t i = 0; i < line.size(); ++i) {
        std::vector<std::pair<Vector2, Vector2>> pieces = {{line[i], line[(i + 1) % line.size()]}};
        for (const Outline& opening : openings) {
            const Outline wider = largest(grown({opening}, 0.05));
            std::vector<std::pair<Vector2, Vector2>> rest;
            for (const auto& [a, b] : pieces) {
                double from, to;
                if (!crosses(wider, a, b, from, to)) {
                    rest.push_back({a, b});
                    continue;
                }
                rest.push_back({a, a + (b - a) * from});
                rest.push_back({a + (b - a) * to, b});
            }
            pieces = std::move(rest);
        }
        for (const auto& piece : pieces)
            if ((piece.second - piece.first).length() > 0.05)
                walls.push_back(piece);
    }
}
