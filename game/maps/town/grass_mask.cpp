#include "game/maps/town/grass_mask.h"

#include "base/letters.h"
#include "base/value.h"
#include "game/core/map_object.h"

#include <algorithm>
#include <cmath>

constexpr double PATH_MARGIN = 0.12; // metres

// How far round a thing no grass grows; 0: right up to it.
static double bare_radius(const Record& object, std::string_view type)
{
    if (type == "tree_bed")
        return 1;
    if (type == "bus_shelter")
        return object.number("length", 4) / 2;
    if (is_one_of(type, {"bin", "waste_bin", "utility_box", "bench", "concrete_post", "parasol_stand", "car"}))
        return 0.8;
    if (type != "model")
        return 0;
    const std::string file = object.text("model"), folder = file.substr(0, file.find('/'));
    const double size = object.number("size", 1);
    if (is_one_of(folder, {"Gras", "Baum", "Strauch"}))
        return 0;
    return folder == "Blumen" ? 0.4 + 0.2 * size : std::max(0.5, 0.5 * size);
}

// Pairs of a value and how many squares have it; what they don't reach stays as it was.
std::vector<std::uint8_t> GrassMask::_unpacked(const Record& file, const char* key, std::vector<std::uint8_t> squares)
{
    const Array runs = file.array(key);
    auto next = squares.begin();
    for (int i = 0; i + 1 < runs.size(); i += 2) {
        const auto left = static_cast<int>(squares.end() - next);
        next = std::fill_n(next, std::clamp(runs[i + 1].whole(), 0, left), static_cast<std::uint8_t>(runs[i].whole()));
    }
    return squares;
}

GrassMask::GrassMask(const Record& file, const std::vector<Record>& objects)
    : _x(file.whole("x0"))
    , _z(file.whole("z0"))
    , _width(std::clamp(file.whole("w"), 0, 20000))
    , _height(std::clamp(file.whole("h"), 0, 20000))
{
    const std::size_t count = static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height);
    _metres = _unpacked(file, "rle", std::vector<std::uint8_t>(count));
    _earth = _unpacked(file, "rle_ground", _metres);
    std::vector<int> areas;
    std::vector<Shape> bare; // whole square metres whose middles lie in them
    for (const Record& object : objects) {
        const std::string type = object.text("type");
        if (const double radius = bare_radius(object, type); radius > 0)
            bare.push_back({{point_of(object), point_of(object)}, radius, NONE});
        if (type == "surface") {
            const Vector2 from = point_of(object), to{object.number("x2", from.x), object.number("z2", from.y)};
            const double half = object.number("width", 6) / 2;
            bare.push_back({{from, to}, half, NONE});
            _add({{from, to}, half + PATH_MARGIN, NONE});
        } else if (is_one_of(type, {"surface_area", "grass_area", "grass_block"})) {
            const Kind kind = type != "grass_area" ? NONE : object.text("art") == "wiese" ? MEADOW : PARK;
            Outline outline = polygon_points(object);
            if (outline.size() < 3)
                continue;
            if (type == "surface_area")
                bare.push_back({outline, 0, NONE});
            const int number = _add({std::move(outline), type == "surface_area" ? PATH_MARGIN : 0, kind});
            if (kind != NONE)
                areas.push_back(number);
        } else if (type == "sandbox") {
            const double turn = object.number("rot") * 3.14159265358979 / 180;
            const Vector2 along{std::cos(turn), std::sin(turn)}, across{-along.y, along.x};
            const Vector2 centre = point_of(object), a = along * (object.number("length", 4) / 2 + PATH_MARGIN),
                          b = across * (object.number("width", 4) / 2 + PATH_MARGIN);
            bare.push_back({{centre - a - b, centre + a - b, centre + a + b, centre - a + b}, 0, NONE});
            _add(bare.back());
        }
    }
    if (!areas.empty())
        _sow(areas, _unpacked(file, "rle_full", _metres));
    for (const Shape& shape : bare)
        _clear(shape);
}

// A drawn area takes the place of the raster's grass, with a bare strip around it. Where that grass fills its square
// to the edges, the area only closes gaps.
void GrassMask::_sow(const std::vector<int>& areas, const std::vector<std::uint8_t>& full)
{
    constexpr double HALF_DIAGONAL = 0.71, STRIP = 1.5 + HALF_DIAGONAL;
    _is_crossed.resize(_metres.size());
    std::unordered_map<int, Kind> changed;
    for (const int number : areas) {
        const Shape& area = _shapes[static_cast<std::size_t>(number)];
        const Rect box = bounds_of(area.outline).grown(STRIP);
        for (int z = static_cast<int>(std::floor(box.y)); z <= box.bottom(); ++z)
            for (int x = static_cast<int>(std::floor(box.x)); x <= box.right(); ++x) {
                const int index = _index(x, z);
                if (index < 0)
                    continue;
                const auto at = static_cast<std::size_t>(index);
                const Vector2 centre{x + 0.5, z + 0.5};
                const bool is_inside = contains(area.outline, centre);
                const double edge = distance_to_outline(area.outline, centre);
                if (!is_inside && edge > STRIP)
                    continue;
                if (full[at]) {
                    if (is_inside && _metres[at] == NONE)
                        _metres[at] = _earth[at] = area.kind;
                    continue;
                }
                const bool is_crossed = edge <= HALF_DIAGONAL;
                _is_crossed[at] = _is_crossed[at] || is_crossed;
                if (is_inside || is_crossed)
                    changed[index] = area.kind;
                else
                    changed.try_emplace(index, NONE);
            }
    }
    for (auto [index, kind] : changed)
        _metres[static_cast<std::size_t>(index)] = _earth[static_cast<std::size_t>(index)] = kind;
}

int GrassMask::_add(Shape shape)
{
    _by_place.add(bounds_of(shape.outline).grown(shape.margin), static_cast<int>(_shapes.size()));
    _shapes.push_back(std::move(shape));
    return static_cast<int>(_shapes.size()) - 1;
}

void GrassMask::_clear(const Shape& shape)
{
    const Rect box = bounds_of(shape.outline).grown(shape.margin);
    for (int z = static_cast<int>(std::floor(box.y)); z <= box.bottom(); ++z)
        for (int x = static_cast<int>(std::floor(box.x)); x <= box.right(); ++x)
            if (on_metre(x, z) != NONE && _holds(shape, {x + 0.5, z + 0.5}))
                _metres[static_cast<std::size_t>(_index(x, z))] = NONE;
}

int GrassMask::_index(int x, int z) const
{
    const int column = x - _x, row = z - _z;
    return column < 0 || row < 0 || column >= _width || row >= _height ? -1 : row * _width + column;
}

GrassMask::Kind GrassMask::on_metre(int x, int z) const
{
    const int index = _index(x, z);
    return index < 0 ? NONE : static_cast<Kind>(_metres[static_cast<std::size_t>(index)]);
}

bool GrassMask::is_earth(int x, int z) const
{
    const int index = _index(x, z);
    return index >= 0 && _earth[static_cast<std::size_t>(index)] != NONE;
}

bool GrassMask::is_crossed(int x, int z) const
{
    const int index = _index(x, z);
    return index >= 0 && !_is_crossed.empty() && _is_crossed[static_cast<std::size_t>(index)];
}

bool GrassMask::_holds(const Shape& shape, Vector2 place)
{
    if (shape.outline.size() == 2)
        return (nearest_on_line(shape.outline[0], shape.outline[1], place) - place).length() <= shape.margin;
    return contains(shape.outline, place)
        || (shape.margin > 0 && distance_to_outline(shape.outline, place) <= shape.margin);
}

GrassMask::Kind GrassMask::at(Vector2 place) const
{
    const int x = static_cast<int>(std::floor(place.x)), z = static_cast<int>(std::floor(place.y));
    const Kind of_metre = on_metre(x, z);
    if (of_metre == NONE)
        return NONE;
    // Where a drawn area's outline runs through the square, the outline decides.
    const bool has_outline = is_crossed(x, z);
    Kind kind = has_outline ? NONE : of_metre;
    for (const int number : _by_place.at(place)) {
        const Shape& shape = _shapes[static_cast<std::size_t>(number)];
        if (shape.kind == NONE && _holds(shape, place))
            return NONE;
        if (has_outline && kind == NONE && shape.kind != NONE && _holds(shape, place))
            kind = shape.kind;
    }
    return kind;
}

std::vector<Piece> GrassMask::cut(int x, int z) const
{
    if (!is_crossed(x, z))
        return {};
    const double left = x, top = z;
    const Outline square{{left, top}, {left + 1, top}, {left + 1, top + 1}, {left, top + 1}};
    std::vector<Outline> areas;
    for (const int number : _by_place.at({left + 0.5, top + 0.5}))
        if (const Shape& shape = _shapes[static_cast<std::size_t>(number)]; shape.kind != NONE)
            areas.push_back(shape.outline);
    return common_part(areas, {square});
}
