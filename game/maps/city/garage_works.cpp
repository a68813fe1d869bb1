#include "game/maps/city/garage_works.h"

#include "game/core/layers.h"
#include "game/maps/city/finish.h"
#include "math/placing.h"
#include "physics/physics_body.h"
#include "render/label3d.h"

#include <cmath>

namespace {

constexpr float BELOW = 0.15f, BELOW_SEEN = 90, LENGTH = 160; // open to the sky; metres
constexpr Vector3 LAMPS{0.205f, 0.233f, 0.25f};
constexpr Finish ROWS[GarageWorks::STUFFS] = {
    [GarageWorks::FLOOR] = {{0.49, 0.50, 0.52}, 0.95f, "textures/beton.jpg", 0.2f, 0, BELOW, LAMPS},
    [GarageWorks::CEILING] = {{0.72, 0.72, 0.72}, 0.95f, "textures/beton.jpg", 0.25f, 0, BELOW, LAMPS},
    [GarageWorks::WALLS] = {{0.95, 0.95, 0.93}, 0.95f, "textures/beton.jpg", 0.3f, 0, BELOW, LAMPS},
    [GarageWorks::WALLS_OUTSIDE] = {{0.95, 0.95, 0.93}, 0.95f, "textures/beton.jpg", 0.3f},
    [GarageWorks::PILLARS] = {{0.93, 0.93, 0.93}, 0.9f, "textures/beton.jpg", 0.5f, 0, BELOW, LAMPS},
    [GarageWorks::RAMP] = {{0.96, 0.95, 0.93}, 0.95f, "textures/asphalt.jpg", 0.3f},
    [GarageWorks::STAIRS] = {{0.85, 0.85, 0.85}, 0.9f, "textures/beton.jpg", 0.5f, 0, BELOW, LAMPS},
    [GarageWorks::ROOF] = {{0.3, 0.31, 0.33}, 0.8f},
    [GarageWorks::PLASTER] = {{1, 1.02, 1.02}, 0.95f, "textures/putz.jpg", 0.4f},
    [GarageWorks::GRASS] = {{0.57, 0.79, 0.49}, 1, "textures/rasen.jpg", 0.55f},
    [GarageWorks::METAL] = {{0.55, 0.57, 0.6}, 0.4f, nullptr, 0, 0.6f},
    [GarageWorks::PAINT] = {{0.9, 0.9, 0.86}, 0.6f, nullptr, 0, 0, BELOW, LAMPS},
    [GarageWorks::HAZARD] = {{0.95, 0.75, 0.05}, 0.7f, nullptr, 0, 0, BELOW, LAMPS},
};

const SurfaceHook STRIPES{"garage_stripes", "", R"(
void surface(inout Surface s)
{
    s.sky = 0.15;
    s.emission += 0.2 * s.albedo;
    float way = fract((v_place.x + v_place.y + v_place.z) * 3.0);
    s.albedo = mix(vec3(0.005), s.albedo, step(0.5, way));
})"};

} // namespace

GarageWorks::GarageWorks(Node3D& garage)
    : garage(garage)
    , is_seen(garage.has_display())
    , seen(is_seen, 24)
    , copies(is_seen, 24)
{
    copies.layers = BELOW_THE_STREET;
    copies.below_roof = look(FLOOR).material;
}

StaticBatch::Look GarageWorks::look(Stuff stuff)
{
    if (!is_seen)
        return {};
    Shared<Material>& material = _materials[stuff];
    if (!material) {
        material = material_of(ROWS[stuff]);
        if (stuff == HAZARD)
            material->hook = &STRIPES;
        if (stuff == CEILING) // a sheet: the sun would shine through it from above
            material->sides = Material::BOTH;
    }
    const bool is_below = ROWS[stuff].open < 1;
    StaticBatch::Look look
        = {.material = material, .layers = is_below ? BELOW_THE_STREET : 1, .to = is_below ? BELOW_SEEN : 0};
    if (stuff == FLOOR || stuff == CEILING || stuff == WALLS) // without them one sees the sky at its far end
        look.to = LENGTH;
    return look;
}

void GarageWorks::box(Vector2 at, Vector2 axis, Vector3 size, float middle, Stuff stuff, StaticBatch::Body body)
{
    const Transform place = upright_along(lifted(axis, 0), lifted(at, middle));
    seen.add_box(size, place, look(stuff));
    if (body == StaticBatch::SOLID)
        solid.add_box(size, place);
}

void GarageWorks::wall(Vector2 from, Vector2 to, float thickness, float bottom, float top, Stuff stuff)
{
    const Vector2 way = to - from;
    if (way.length() >= 0.01 && top > bottom)
        box((from + to) * 0.5, way / way.length(), {float(way.length()), top - bottom, thickness}, (bottom + top) / 2,
            stuff);
}

void GarageWorks::slab(Vector3 from, Vector3 to, float width, float thickness, Stuff stuff)
{
    const Transform place = slope_between(from, to, thickness);
    const Vector3 size{width, thickness, from.distance(to)};
    seen.add_box(size, place, look(stuff));
    solid.add_box(size, place);
}

void GarageWorks::slope(Vector3 from, Vector3 to, float width)
{
    solid.add_box({width, 0.1f, from.distance(to)}, slope_between(from, to, 0.1f));
}

void GarageWorks::keep_enemies_out(Vector2 at, Vector2 across, float width)
{
    auto wall = make<StaticBody>(Shape::box({width, 4, 0.3f}), ENEMY_ONLY, "EnemyBlock");
    wall->position = lifted(at, 1);
    wall->rotation.y = float(std::atan2(-across.y, across.x));
    garage.adopt(std::move(wall));
}

void GarageWorks::label(const char* text, Vector3 at, Vector2 facing, Color color)
{
    if (!is_seen)
        return;
    Label3D& label = garage.add<Label3D>("Schrift", text);
    label.size = 64;
    label.metres_per_pixel = 0.004f;
    label.outline = 6;
    label.color = color;
    label.facing = Label3D::FIXED;
    label.position = at;
    label.rotation.y = float(std::atan2(facing.x, facing.y));
    label.to = 60;
}

void GarageWorks::sign(const char* text, Vector2 at, Vector2 facing, Color color, float pole)
{
    box(at, facing, {0.06f, pole, 0.06f}, pole / 2, METAL);
    const Vector3 along = lifted(facing, 0), middle = lifted(at, pole + 0.2f);
    seen.add_box({0.04f, 0.6f, 0.6f}, upright_along(along, middle), {.tint = color});
    label(text, middle - along * 0.03f, facing * -1, WHITE);
}

void GarageWorks::place()
{
    seen.place_in(garage);
    copies.place_in(garage);
    garage.add<StaticBody>(Shape(solid), WORLD, "Solid");
}
