#include "base/color_text.h"
#include "game/core/map_object.h"
#include "game/maps/town/line_frame.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/map_props.h"
#include "math/placing.h"

#include <algorithm>

// Everything that lies flat on the ground: paving, painted lines, kerbs.

namespace {

constexpr float ASPHALT_Y = 0.045f, SIDEWALK_Y = 0.1f, PAINT_Y = ASPHALT_Y + 0.006f;
constexpr float LAYER = 0.002f; // each "ebene" lies that much higher

struct Art {
    const char* name;
    float y;
};
constexpr Art ARTS[] = {{"asphalt", ASPHALT_Y}, {"gehweg", SIDEWALK_Y}, {"granit", SIDEWALK_Y}, {"laufbahn", ASPHALT_Y},
    {"pflaster", SIDEWALK_Y}};

const Art& art_of(const Record& object)
{
    std::string name = object.text("art", "asphalt");
    for (const Art& art : ARTS)
        if (art.name == name)
            return art;
    return ARTS[0];
}

enum Walkable { FOR_THE_EYE, WALKABLE };

// Paving carries feet at its own height; the flat ground below it is some centimetres lower.
void flat_polygon(
    const Outline& outline, float y, const char* material, MapParts& parts, Walkable walkable, Color tint = WHITE)
{
    std::vector<int> corners;
    if (!triangulate(outline, corners))
        return;
    const bool turns = signed_area(outline) < 0;
    Surface flat;
    for (Vector2 point : outline) {
        flat.places.push_back(lifted(point, y));
        flat.normals.push_back(UP);
        flat.texture_places.push_back({float(point.x), float(point.y)});
    }
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
        for (int k : {0, turns ? 2 : 1, turns ? 1 : 2})
            flat.indices.push_back(static_cast<std::uint32_t>(corners[i + k]));
    if (walkable == WALKABLE) {
        Triangles sheet;
        sheet.corners = flat.places;
        sheet.faces.assign(flat.indices.begin(), flat.indices.end());
        parts.paving.add(sheet);
    }
    if (parts.is_seen)
        parts.seen.add(flat, {}, {.material = map_material(parts.map, material), .tint = tint, .shadow = Visual::NONE});
}

Outline strip(const Record& line, double width)
{
    Vector2 a = point_of(line), b = end_of(line), along = b - a;
    if (along.length() < 0.05)
        return {};
    Vector2 side = Vector2{-along.y, along.x} * (std::max(width, 0.05) / 2 / along.length());
    return {a + side, b + side, b - side, a - side};
}

float level(const Record& object) { return LAYER * static_cast<float>(object.whole("ebene")); }

void surface(const Record& object, MapParts& parts, float)
{
    const Art& art = art_of(object);
    flat_polygon(
        strip(object, object.number("width", 6)), art.y + level(object) + stock_y(object), art.name, parts, WALKABLE);
}

void surface_area(const Record& object, MapParts& parts, float)
{
    const Art& art = art_of(object);
    flat_polygon(polygon_points(object), art.y + level(object) + stock_y(object), art.name, parts, WALKABLE,
        color_of(object.text("color"), WHITE));
}

void paint(const Record& object, MapParts& parts, float)
{
    if (parts.is_seen)
        flat_polygon(strip(object, object.number("width", 0.15)), PAINT_Y + level(object), "paint", parts, FOR_THE_EYE);
}

void curb(const Record& object, MapParts& parts, float lift)
{
    constexpr Vector3 ACROSS{0, 0.12f, 0.15f};
    LineFrame line(object, lift);
    if (!parts.is_seen || line.length < 0.05f)
        return;
    parts.seen.add_box(ACROSS + Vector3{line.length, 0, 0}, line.at({0, ACROSS.y / 2, 0}),
        {.material = map_material(parts.map, "granite"), .shadow = Visual::NONE, .to = 160, .fade = 10});
    parts.ridges.add(line.a, line.b);
}

void manhole(const Record& object, MapParts& parts, float)
{
    if (!parts.is_seen)
        return;
    Vector2 place = point_of(object);
    parts.copies.add("Stadt/kanaldeckel.glb", Transform::at(lifted(place, ASPHALT_Y)), {.to = 60});
}

void nothing(const Record&, MapParts&, float) {} // others read these

} // namespace

const std::initializer_list<PropKind> GROUND_PROPS = {
    {"border_hard", nothing},
    {"border_trigger", nothing},
    {"curb", curb},
    {"grass_area", nothing},
    {"grass_block", nothing},
    {"manhole", manhole},
    {"paint", paint},
    {"surface", surface},
    {"surface_area", surface_area},
};
