#include "game/maps/town/line_frame.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/map_props.h"
#include "game/maps/town/plant_rule.h"
#include "math/scalar.h"

#include <cmath>

// Hedges, fences, walls and gates: whatever runs from one point to another.

namespace {

constexpr float BOARDS_TO = 22; // single boards of fences are seen up to there

Vector2 flat(Vector3 v) { return {v.x, v.z}; }

// People who brush along it rustle.
void add_brush(const LineFrame& line, double half_width, double beyond_ends, double height, MapParts& parts)
{
    Vector2 a = flat(line.a), b = flat(line.b);
    const auto are_equal = [](double p, double q) { return std::abs(p - q) < 1e-5 * std::max(std::abs(p), 1.0); };
    bool along_x = are_equal(a.y, b.y), along_z = are_equal(a.x, b.x);
    if (along_x || along_z) {
        Vector2 grown = along_x ? Vector2{beyond_ends, half_width} : Vector2{half_width, beyond_ends};
        Rect r{std::min(a.x, b.x) - grown.x, std::min(a.y, b.y) - grown.y, std::abs(a.x - b.x) + 2 * grown.x,
            std::abs(a.y - b.y) + 2 * grown.y};
        parts.brush.push_back({.rect = r, .height = height});
        return;
    }
    const int steps = static_cast<int>(line.length / std::max(2 * half_width, 0.3)) + 1;
    parts.brush.push_back(
        {.centre = (a + b) / 2, .radius = half_width, .half = (b - a) / 2, .steps = steps, .height = height});
}

void block(const LineFrame& line, float height, float thick, Triangles& body)
{
    body.add_box({line.length, height, thick}, line.at({0, height / 2, 0}));
}

// One quad in metres, seen from both sides; the hook cuts wires or boards out of it.
void add_screen(const LineFrame& line, float bottom, float height, const char* material, MapParts& parts)
{
    Surface quad;
    Color tall{height / 4, 0, 0};
    float half = line.length / 2;
    quad.add_quad({-half, bottom, 0}, {-half, bottom + height, 0}, {half, bottom + height, 0}, {half, bottom, 0}, tall);
    quad.texture_places = {{0, 0}, {0, height}, {line.length, height}, {line.length, 0}};
    parts.seen.add(quad, line.middle, {.material = map_material(parts.map, material), .to = 170, .fade = 30});
}

// Some streets let their hedges flower: bushes side by side, which together are as large as the hedge.
void add_loose_hedge(const LineFrame& line, float width, float height, MapParts& parts)
{
    constexpr struct {
        const char* file;
        Vector3 size;
    } BUSHES[] = {{"Strauch/Bush-01.glb", {2.71f, 1.63f, 2.55f}}, {"Strauch/Bush-02.glb", {2.62f, 1.82f, 2.06f}},
        {"Strauch/Bush-03.glb", {2.61f, 1.69f, 2.60f}}};
    const int count = std::max(int(nearest(line.length / 1.4f)), 1);
    const float long_one = line.length / (1 + 0.7f * float(count - 1)); // they grow into each other
    for (int i = 0; i < count; ++i) {
        const Transform place = line.along((0.5f + 0.7f * float(i)) * long_one, 0);
        const auto& [file, size] = BUSHES[int(3 * PlantRule::hash(flat(place.place()), 62))];
        parts.copies.add(file, place * Transform::of({}, {}, {long_one / size.x, height / size.y, width / size.z}),
            {.vegetation = 1});
    }
}

void hedge(const Record& object, MapParts& parts, float lift)
{
    LineFrame line(object, lift);
    if (line.length < 0.05f)
        return;
    float width = float(object.number("width", 1)), height = float(object.number("height", 2));
    add_brush(line, width / 2, 0, height, parts);
    if (!object.flag("begehbar", true))
        block(line, height, width, parts.solid);
    if (parts.is_seen && height < 1.7f && PlantRule::noise(flat(line.middle.place()), 40, 60) > 0.66) {
        add_loose_hedge(line, width, height, parts);
        return;
    }
    constexpr Vector3 PIECE{3.7f, 1.25f, 0.62f}; // of the model
    int count = std::max(int(nearest(line.length / PIECE.x)), 1);
    Color tint = object.text("art") == "kirschlorbeer" ? Color{0.8, 1, 0.85} : WHITE;
    for (int i = 0; i < count && parts.is_seen; ++i) {
        float piece = line.length / float(count);
        Vector3 scale{piece / PIECE.x * (i % 2 ? -1.0f : 1.0f), height / PIECE.y, width / PIECE.z};
        scale.z *= scale.x < 0 ? -1.0f : 1.0f; // turned half round: neighbours then don't look alike
        parts.copies.add("Strauch/Hedge-01.glb",
            line.along((float(i) + 0.5f) * piece, 0) * Transform::of({}, {}, scale), {.tint = tint, .vegetation = 1});
    }
}

void thuja_row(const Record& object, MapParts& parts, float lift)
{
    LineFrame line(object, lift);
    if (line.length < 0.05f)
        return;
    double spacing = std::max(object.number("spacing", 0.7), 0.2);
    float height = float(object.number("height", 2.3));
    int count = int(line.length / spacing) + 1;
    for (int i = 0; i < count; ++i) {
        float tall = height * float(0.9 + 0.15 * std::sin(2.3 * i));
        Vector3 place = mix(line.a, line.b, float(i) / float(std::max(count - 1, 1)));
        parts.brush.push_back({.centre = flat(place), .radius = 0.38, .height = tall});
        parts.copies.add("Strauch/Thuja-01.glb", Transform::of(place, {0, float(i) * 2.1f, 0}, {1, tall / 2.3f, 1}),
            {.vegetation = 1});
    }
    if (!object.flag("begehbar", true))
        block(line, height, 0.76f, parts.solid);
}

void picket_fence(const Record& object, MapParts& parts, float lift)
{
    LineFrame line(object, lift);
    if (line.length < 0.05f)
        return;
    float height = float(object.number("height", 1));
    add_brush(line, 0.15, 0.15, height, parts);
    block(line, height, 0.12f, parts.walk);
    if (!parts.is_seen)
        return;
    add_screen(line, 0, height, "pickets", parts);
    const StaticBatch::Look near{.material = map_material(parts.map, "old_wood"), .to = BOARDS_TO, .fade = 3};
    for (float y : {0.25f, height - 0.2f})
        parts.details.add_box({line.length, 0.06f, 0.04f}, line.at({0, y, 0}), near);
    for (float t = 0.05f; t < line.length; t += 0.13f) {
        float tall = height + 0.04f * std::sin(17 * t);
        parts.details.add_box({0.08f, tall, 0.02f}, line.along(t, tall / 2, 0.03f), near);
    }
}

void metal_fence(const Record& object, MapParts& parts, float lift)
{
    LineFrame line(object, lift);
    if (line.length < 0.05f)
        return;
    float height = float(object.number("height", 1.03));
    block(line, height, 0.12f, parts.walk);
    if (!parts.is_seen)
        return;
    add_screen(line, 0.04f, height, "wire_fence", parts);
    StaticBatch::Look post{.material = map_material(parts.map, "fence_post"), .to = BOARDS_TO * 2, .fade = 4};
    int count = std::max(int(std::ceil(line.length / 2.5f)), 1);
    for (int i = 0; i <= count; ++i)
        parts.details.add_box({0.06f, height + 0.1f, 0.06f},
            line.along(line.length * float(i) / float(count), (height + 0.1f) / 2), post);
}

void wall(const Record& object, MapParts& parts, float lift)
{
    LineFrame line(object, lift);
    if (line.length < 0.05f)
        return;
    float width = float(object.number("width", 0.25)), height = float(object.number("height", 1.2));
    block(line, height + 0.05f, width, parts.solid);
    if (!parts.is_seen)
        return;
    parts.seen.add_box(
        {line.length, height, width}, line.at({0, height / 2, 0}), {.material = map_material(parts.map, "wall_stone")});
    parts.seen.add_box({line.length + 0.04f, 0.05f, width + 0.06f}, line.at({0, height + 0.025f, 0}),
        {.material = map_material(parts.map, "concrete")});
}

void metal_gate(const Record& object, MapParts& parts, float lift)
{
    LineFrame line(object, lift);
    if (!parts.is_seen || line.length < 0.05f)
        return;
    StaticBatch::Look metal{.material = map_material(parts.map, "metal"), .to = 80, .fade = 5};
    for (float end : {0.0f, line.length})
        parts.details.add_box({0.06f, 1.1f, 0.06f}, line.along(end, 0.55f), metal);
    for (float y : {0.3f, 0.6f, 0.9f})
        parts.details.add_box({line.length, 0.04f, 0.04f}, line.at({0, y, 0}), metal);
    for (float t = 0.25f; t < line.length; t += 0.25f)
        parts.details.add_box({0.025f, 0.6f, 0.025f}, line.along(t, 0.6f), metal);
}

void garden_gate(const Record& object, MapParts& parts, float lift)
{
    LineFrame line(object, lift);
    if (!parts.is_seen || line.length < 0.05f)
        return;
    StaticBatch::Look wood{.material = map_material(parts.map, "old_wood"), .to = 80, .fade = 5};
    for (float t = 0.05f; t < line.length; t += 0.11f) {
        float tall = 1.2f + 0.15f * float(std::sin(PI * t / line.length)); // an arched top
        parts.details.add_box({0.09f, tall, 0.03f}, line.along(t, tall / 2), wood);
    }
    for (float y : {0.3f, 0.95f})
        parts.details.add_box({line.length, 0.08f, 0.03f}, line.at({0, y, -0.03f}), wood);
}

} // namespace

const std::initializer_list<PropKind> LINE_PROPS = {
    {"garden_gate", garden_gate},
    {"hedge", hedge},
    {"metal_fence", metal_fence},
    {"metal_gate", metal_gate},
    {"picket_fence", picket_fence},
    {"thuja_row", thuja_row},
    {"wall", wall},
};
