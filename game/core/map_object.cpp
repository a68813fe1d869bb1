#include "game/core/map_object.h"

#include "base/letters.h"
#include "math/scalar.h"

static constexpr std::string_view LINE_TYPES[] = {"bunker_neon", "curb", "garden_gate", "hedge", "metal_fence",
    "metal_gate", "paint", "picket_fence", "surface", "thuja_row", "wall"};
static constexpr std::string_view POLYGON_TYPES[]
    = {"border_hard", "border_trigger", "grass_area", "grass_block", "hill", "surface_area"};

Vector2 point_of(const Record& object) { return {object.number("x"), object.number("z")}; }

Vector2 end_of(const Record& line)
{
    Vector2 start = point_of(line);
    return {line.number("x2", start.x + 1), line.number("z2", start.y)};
}

Outline polygon_points(const Record& object)
{
    Array numbers = object.array("pts");
    Outline points;
    for (int i = 0; i + 1 < numbers.size(); i += 2)
        points.push_back({numbers[i].number(), numbers[i + 1].number()});
    return points;
}

float yaw_of(const Record& object) { return static_cast<float>(-radians(object.number("rot"))); }

float stock_y(const Record& object) { return static_cast<float>(object.number("stock")) * STOREY; }

bool is_line(const Record& object) { return is_one_of(object.text("type"), LINE_TYPES); }

bool is_polygon(const Record& object)
{
    std::string type = object.text("type");
    if (type == "area") // quest areas are mostly circles and rectangles
        return object.text("form") == "vieleck" && object["pts"].is(Value::ARRAY);
    return is_one_of(type, POLYGON_TYPES);
}
