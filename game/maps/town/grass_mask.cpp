#include "game/maps/town/grass_mask.h"

#include "base/value.h"
#include "game/core/map_object.h"

#include <algorithm>
#include <cmath>

constexpr double PATH_MARGIN = 0.12; // metres

static bool is_one_of(std::string_view word, std::initializer_list<std::string_view> words)
{
    return std::find(words.begin(), words.end(), word) != words.end();
}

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

GrassMask::GrassMask(const Record& file, const std::vector<Record>& objects)
    : _x(file.whole("x0"))
    , _z(file.whole("z0"))
    , _width(std::clamp(file.whole("w"), 0, 20000))
    , _height(std::clamp(file.whole("h"), 0, 20000))
{
    _metres.resize(static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height));
    const Array runs = file.array("rle");
    auto next = _metres.begin();
    for (int i = 0; i + 1 < runs.size(); i += 2) {
        const auto left = static_cast<int>(_metres.end() - next);
        next = std::fill_n(next, std::clamp(runs[i + 1].whole(), 0, left), static_cast<std::uint8_t>(runs[i].whole()));
    }
    for (const Record& object : objects) {
        const std::string type = object.text("type");
        if (type == "surface") {
            const Vector2 from = point_of(object), to{object.number("x2", from.x), object.number("z2", from.y)};
            _add({{from, to}, object.number("width", 6) / 2 + PATH_MARGIN, NONE});
        } else if (is_one_of(type, {"surface_area", "grass_area", "grass_block"})) {
            const Kind kind = type != "grass_area" ? NONE : object.text("art") == "wiese" ? MEADOW : PARK;
            if (Outline outline = polygon_points(object); outline.size() >= 3)
                _add({std::move(outline), type == "surface_area" ? PATH_MARGIN : 0, kind});
        } else if (type == "sandbox") {
            const double turn = object.number("rot") * 3.14159265358979 / 180;
            const Vector2 along{std::cos(turn), std::sin(turn)}, across{-along.y, along.x};
            const Vector2 centre = point_of(object), a = along * (object.number("length", 4) / 2 + PATH_MARGIN),
                          b = across * (object.number("width", 4) / 2 + PATH_MARGIN);
            _add({{centre - a - b, centre + a - b, centre + a + b, centre - a + b}, 0, NONE});
        } else if (const double radius = bare_radius(object, type); radius > 0)
            _clear(point_of(object), radius);
    }
}

void GrassMask::_add(Shape shape)
{
    _by_place.add(bounds_of(shape.outline).grown(shape.margin), static_cast<int>(_shapes.size()));
    _shapes.push_back(std::move(shape));
}

void GrassMask::_clear(Vector2 centre, double radius)
{
    for (int z = static_cast<int>(std::floor(centre.y - radius)); z <= centre.y + radius; ++z)
        for (int x = static_cast<int>(std::floor(centre.x - radius)); x <= centre.x + radius; ++x)
            if (on_metre(x, z) != NONE && (Vector2{x + 0.5, z + 0.5} - centre).length() <= radius)
                _metres[static_cast<std::size_t>(z - _z) * static_cast<std::size_t>(_width)
                    + static_cast<std::size_t>(x - _x)]
                    = NONE;
}

GrassMask::Kind GrassMask::on_metre(int x, int z) const
{
    const int column = x - _x, row = z - _z;
    if (column < 0 || row < 0 || column >= _width || row >= _height)
        return NONE;
    return static_cast<Kind>(
        _metres[static_cast<std::size_t>(row) * static_cast<std::size_t>(_width) + static_cast<std::size_t>(column)]);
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
    Kind kind = on_metre(static_cast<int>(std::floor(place.x)), static_cast<int>(std::floor(place.y)));
    for (int number : _by_place.at(place))
        if (const Shape& shape = _shapes[static_cast<std::size_t>(number)]; _holds(shape, place)) {
            if (shape.kind == NONE)
                return NONE;
            kind = shape.kind;
        }
    return kind;
}
