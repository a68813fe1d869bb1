#include "game/maps/dungeon/dungeon_arena.h"

#include "game/core/sound/sound.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/dungeon/moving_leaves.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "physics/physics_body.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr auto SOLID = DungeonKit::SOLID;
constexpr Paint WALL = DungeonKit::WALL, FLOOR = DungeonKit::FLOOR, YELLOW = DungeonKit::YELLOW,
                BLACK_PAINT = DungeonKit::BLACK_PAINT;
constexpr Paint STEEL{{0.42, 0.45, 0.43}, 0.55f}, DARK_STEEL{{0.3, 0.32, 0.31}, 0.6f}, DARK{{0.1, 0.11, 0.12}, 0.6f},
    POST{{0.45, 0.48, 0.47}, 0.6f}, RED_PIPE{{0.55, 0.12, 0.1}, 0.6f}, BLUE_PIPE{{0.18, 0.34, 0.5}, 0.6f};
constexpr float R = DungeonArena::RADIUS, TOP = DungeonArena::WALL_HEIGHT;
constexpr float GALLERY_HEIGHT = 5, GALLERY_INNER = 22, GALLERY_OUTER = 24.95f, GALLERY_THICK = 0.4f, STEP = 3;
constexpr float DOOR_HALF = 2.4f; // of the portal's arch

float rad(float degrees) { return degrees * static_cast<float>(PI / 180); }

Vector3 at(float degrees, float radius, float height)
{
    return {std::sin(rad(degrees)) * radius, height, std::cos(rad(degrees)) * radius};
}

// A box of its own frame: x runs along the circle, z along the radius.
void ring_box(DungeonKit& kit, Vector3 size, float degrees, float radius, float height, const Paint& paint,
    DungeonKit::Body body = DungeonKit::THIN_AIR)
{
    kit.box(size, at(degrees, radius, height), paint, body, rad(degrees));
}

bool is_near_cut(float degrees)
{
    for (const DungeonArena::Cut& cut : {DungeonArena::PORTAL_CUT, DungeonArena::BOSS_CUT})
        if (std::abs(wrapped_angle(radians(degrees) - cut.angle)) < cut.half_width + 0.14)
            return true;
    return false;
}

bool is_under_gallery(float degrees) { return (degrees > 195 && degrees < 345) || (degrees > 15 && degrees < 75); }
bool is_doorway(float degrees) { return degrees < 14 || degrees > 346; }

const Paint& striped(int number) { return number % 2 ? BLACK_PAINT : YELLOW; }

constexpr Color CABLE_LIGHT{0.2, 0.55, 1.0}, SPOT_LIGHT{0.6, 0.85, 1.0};

// Heights over the portal's floor, x to the side: the round of its arch between two angles.
void add_arch(std::vector<Vector2>& outline, double from, double to)
{
    constexpr int PIECES = 12;
    for (int i = 0; i <= PIECES; ++i) {
        const double t = radians(mix(from, to, double(i) / PIECES));
        outline.push_back({DOOR_HALF * std::cos(t), 4 + DOOR_HALF * std::sin(t)});
    }
}

// An upright outline as thick as told, its face towards the hall.
void upright(DungeonKit& kit, const std::vector<Vector2>& outline, Vector3 foot, float thickness, const Paint& paint)
{
    const Transform frame = kit.frame;
    kit.frame = frame * Transform::of(foot, {static_cast<float>(-PI / 2), 0, 0});
    kit.add(make_slab(outline, 0, thickness), paint);
    kit.frame = frame;
}

// How wide the gap is that the hall's wall segments really leave.
float cut_width(const DungeonArena::Cut&) { return 8.13f; }

} // namespace

DungeonArena::DungeonArena(Vector3 middle) : Node3D("Kommandozentrale") { position = middle; }

void DungeonArena::ready()
{
    DungeonKit kit(*this);
    _pillars(kit);
    _cover(kit);
    _gallery(kit, 342, 300, 198);
    _gallery(kit, 18, 60, 72);
    if (has_display()) {
        _wall_details(kit);
        _wall_vents(kit);
        _floor_details(kit);
        _ceiling(kit);
        kit.label("SEKTOR 0\nKOMMANDOZENTRALE", at(180, 24.5f, 9.6f), 0, 0.55f);
        kit.label("ZUTRITT NUR\nFÜR BEFUGTE", at(-12, 24.7f, 9), rad(168), 0.4f, {1.0, 0.85, 0.2});
    }
    kit.place();
    _boss_gate();
    _portal_door();
}

// Furniture

void DungeonArena::_pillars(DungeonKit& kit)
{
    for (int k = 0; k < 8; ++k) {
        float degrees = 22.5f + 45 * static_cast<float>(k);
        kit.cylinder(0.8f, TOP, at(degrees, 14, TOP / 2), WALL, SOLID);
        for (int band = 0; band < 4; ++band)
            kit.cylinder(0.83f, 0.3f, at(degrees, 14, 0.15f + 0.3f * static_cast<float>(band)), striped(band));
        kit.cylinder(1.15f, 0.2f, at(degrees, 14, 0.1f), FLOOR);
        kit.cylinder(1.1f, 0.6f, at(degrees, 14, 11.7f), WALL);
    }
}

void DungeonArena::_cover(DungeonKit& kit)
{
    for (float degrees : {45.0f, 135.0f, 225.0f, 315.0f}) {
        ring_box(kit, {4, 1.2f, 0.4f}, degrees, 8, 0.6f, WALL, SOLID);
        kit.hazard(at(degrees, 8, 1.22f), {4, 0.04f, 0.42f}, 0.3f, rad(degrees));
    }
    const struct {
        float degrees;
        Paint paint;
    } CRATES[] = {{118.6f, {{0.72, 0.38, 0.12}, 0.7f}}, {247.1f, {{0.25, 0.33, 0.4}, 0.7f}}};
    for (const auto& crate : CRATES) {
        ring_box(kit, {6, 2.5f, 2.4f}, crate.degrees, 18.5f, 1.25f, crate.paint, SOLID);
        Transform place = Transform::of(at(crate.degrees, 18.5f, 1.25f), {0, rad(crate.degrees), 0}, {1, 1, 1});
        for (int i = 0; i < 9; ++i)
            kit.box({0.08f, 2.3f, 2.5f}, place * Vector3{-2.6f + 0.65f * static_cast<float>(i), 0, 0}, STEEL,
                DungeonKit::THIN_AIR, rad(crate.degrees));
    }
}

void DungeonArena::_gallery_slab(DungeonKit& kit, float from, float to, float low, float high)
{
    Vector3 corners[8];
    for (int i = 0; i < 8; ++i) {
        bool is_end = i & 1, is_outer = i & 2, is_bottom = i & 4;
        corners[i] = at(is_end ? to : from, is_outer ? GALLERY_OUTER : GALLERY_INNER,
            (is_end ? high : low) - (is_bottom ? GALLERY_THICK : 0));
    }
    Surface slab;
    Vector3 middle = (corners[0] + corners[7]) * 0.5f;
    constexpr int SIDES[6][4] = {{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}};
    for (const auto& side : SIDES) {
        Vector3 a = corners[side[0]], b = corners[side[1]], c = corners[side[2]], d = corners[side[3]];
        bool is_outward = dot(face_normal(a, b, c), (a + c) * 0.5f - middle) > 0;
        is_outward ? slab.add_quad(a, b, c, d) : slab.add_quad(d, c, b, a);
    }
    kit.add(slab, FLOOR, SOLID);
}

// A walkway along the wall: up a ramp, then level.
void DungeonArena::_gallery(DungeonKit& kit, float start, float ramp_end, float end)
{
    const float way = end < start ? -1.0f : 1.0f;
    const int count = static_cast<int>(std::abs(end - start) / STEP);
    constexpr Paint PARAPET{{0.34, 0.37, 0.36}, 0.7f};
    auto height_at = [&](float degrees) {
        return std::min(GALLERY_HEIGHT * std::abs(degrees - start) / std::abs(ramp_end - start), GALLERY_HEIGHT);
    };
    for (int i = 0; i < count; ++i) {
        float from = start + way * STEP * static_cast<float>(i), to = from + way * STEP, middle = (from + to) / 2;
        float low = height_at(from), high = height_at(to);
        _gallery_slab(kit, from, to, low, high);
        if (low > GALLERY_HEIGHT - 0.001f) {
            ring_box(kit, {1.22f, 1, 0.12f}, middle, 22.08f, 5.5f, PARAPET, SOLID);
            ring_box(kit, {1.22f, 0.06f, 0.16f}, middle, 22.08f, 6.03f, YELLOW);
            ring_box(kit, {1.2f, 0.012f, 0.3f}, middle, 22.35f, 5.006f, striped(i));
            if (i % 4 == 0)
                kit.cylinder(0.17f, 4.6f, at(middle, 22.4f, 2.3f), POST, SOLID);
        } else {
            kit.pipe(at(from, 22.1f, low + 1), at(to, 22.1f, high + 1), 0.05f, YELLOW);
            if (i % 3 == 0) {
                float foot = (low + high) / 2;
                kit.pipe(at(middle, 22.1f, foot), at(middle, 22.1f, foot + 1), 0.04f, POST);
            }
        }
    }
}

void DungeonArena::_wall_details(DungeonKit& kit)
{
    for (int k = 0; k < 24; ++k) {
        float degrees = 7.5f + 15 * static_cast<float>(k);
        if (is_near_cut(degrees) || is_doorway(degrees))
            continue;
        ring_box(kit, {1.2f, 6.5f, 0.8f}, degrees, 24.6f, 8.5f, WALL);
        if (!is_under_gallery(degrees))
            ring_box(kit, {1.2f, 4.5f, 0.8f}, degrees, 24.6f, 2.25f, WALL);
    }
    const struct {
        float height, radius;
        Paint paint;
        bool is_low;
    } PIPES[] = {{8, 0.11f, RED_PIPE, false}, {8.5f, 0.07f, DARK, false}, {10.2f, 0.14f, BLUE_PIPE, false},
        {2.4f, 0.1f, RED_PIPE, true}, {3.1f, 0.06f, DARK, true}};
    for (const auto& pipe : PIPES)
        for (int i = 0; i < 72; ++i) {
            float from = 5 * static_cast<float>(i), to = from + 5;
            bool is_free = !is_near_cut(from) && !is_near_cut(to) && from > 17 && to < 343;
            if (is_free && !(pipe.is_low && is_under_gallery(from)))
                kit.pipe(at(from, 24.75f, pipe.height), at(to, 24.75f, pipe.height), pipe.radius, pipe.paint);
        }
    for (float degrees : {-80.0f, -108.0f, -136.0f}) {
        ring_box(kit, {4.2f, 2.4f, 0.12f}, degrees, 24.8f, 8, DARK);
        Transform wall = Transform::of(at(degrees, 24.72f, 8), {0, rad(degrees), 0}, {1, 1, 1});
        for (int i = -1; i <= 1; ++i)
            kit.box({1.25f, 1.9f, 0.06f}, wall * Vector3{1.4f * static_cast<float>(i), 0, 0},
                DungeonKit::glow(i ? Color{0.1, 0.3, 0.5} : Color{0.1, 0.5, 0.25}), DungeonKit::THIN_AIR, rad(degrees));
    }
}

void DungeonArena::_wall_vents(DungeonKit& kit)
{
    for (float degrees : {110.0f, 140.0f, 215.0f}) {
        ring_box(kit, {2, 1.2f, 0.1f}, degrees, 24.8f, 2, DARK);
        for (int i = 0; i < 5; ++i)
            ring_box(kit, {1.8f, 0.04f, 0.12f}, degrees, 24.72f, 1.65f + 0.15f * static_cast<float>(i), STEEL);
    }
}

void DungeonArena::_floor_details(DungeonKit& kit)
{
    kit.cylinder(4.4f, 0.02f, {0, 0.012f, 0}, {{0.38, 0.4, 0.4}, 0.5f}, DungeonKit::THIN_AIR, 48);
    kit.box({8.8f, 0.024f, 0.14f}, {0, 0.012f, 0}, {{0.12, 0.12, 0.13}, 0.7f});
    for (int i = 0; i < 36; ++i)
        ring_box(kit, {0.9f, 0.016f, 0.5f}, 5 + 10 * static_cast<float>(i), 4.75f, 0.01f, striped(i));
    for (float radius : {10.0f, 20.5f})
        for (int i = 0; i < 60; ++i)
            ring_box(kit, {0.7f, 0.012f, 0.16f}, 1.5f + 6 * static_cast<float>(i), radius, 0.01f, YELLOW);
    for (int line = 0; line < 8; ++line) {
        float degrees = 45 * static_cast<float>(line);
        ring_box(kit, {0.7f, 0.02f, 0.35f}, degrees, 3.6f, 0.02f, DungeonKit::glow({1.0, 0.25, 0.1}));
        for (int i = 0; i < 8; ++i)
            ring_box(kit, {0.12f, 0.012f, 0.9f}, degrees, 7 + 1.6f * static_cast<float>(i), 0.01f, striped(i));
    }
    for (int i = 0; i < 6; ++i)
        ring_box(
            kit, {0.12f, 0.014f, 0.5f}, 0, 6 + 2.2f * static_cast<float>(i), 0.014f, DungeonKit::glow({0.2, 0.8, 1.0}));
}

void DungeonArena::_ceiling(DungeonKit& kit)
{
    for (int i = 0; i < 12; ++i)
        ring_box(kit, {0.7f, 0.5f, 21}, 30 * static_cast<float>(i), 13, 11.7f, STEEL);
    for (float radius : {10.0f, 19.0f})
        for (int i = 0; i < 36; ++i)
            ring_box(kit, {radius * rad(10) + 0.1f, 0.5f, 0.6f}, 5 + 10 * static_cast<float>(i), radius, 11.7f, STEEL);
    for (int i = 0; i < 24; ++i)
        ring_box(kit, {0.5f, 0.06f, 1.8f}, 7.5f + 15 * static_cast<float>(i), 16, 11.38f,
            DungeonKit::glow({1.0, 0.95, 0.85}));
}

// Chambers behind the wall

Node3D& DungeonArena::_chamber(const Cut& cut, const char* name, float depth, float height)
{
    const auto angle = static_cast<float>(cut.angle), width = cut_width(cut);
    Node3D& chamber = add<Node3D>(name);
    chamber.position = {std::sin(angle) * R, 0, std::cos(angle) * R};
    chamber.rotation.y = angle; // z leads away from the hall
    DungeonKit kit(chamber);
    kit.box({width + 1, 0.4f, depth + 0.5f}, {0, -0.2f, depth / 2}, FLOOR, SOLID);
    kit.box({width + 1, 0.4f, depth + 0.5f}, {0, height + 0.2f, depth / 2}, WALL, SOLID);
    for (float side : {-1.0f, 1.0f})
        kit.box({0.5f, height + 0.8f, depth + 0.5f}, {side * (width / 2 + 0.25f), height / 2, depth / 2}, WALL, SOLID);
    kit.box({width + 1, height + 0.8f, 0.5f}, {0, height / 2, depth + 0.25f}, WALL, SOLID);
    float lintel = TOP - height - 0.2f;
    kit.box({width + 1, lintel, 0.6f}, {0, height + 0.2f + lintel / 2, 0}, WALL, SOLID);
    kit.place();
    return chamber;
}

void DungeonArena::_boss_gate()
{
    const float width = cut_width(BOSS_CUT), leaf = width / 2 - 0.05f;
    Node3D& chamber = _chamber(BOSS_CUT, "BossKammer", 10, 6);
    DungeonKit kit(chamber);
    for (float side : {-1.0f, 1.0f}) {
        kit.box({0.7f, 6.4f, 1.2f}, {side * (width / 2 - 0.1f), 3, 0}, WALL, SOLID);
        kit.hazard({side * (width / 2 - 0.5f), 3, -0.62f}, {0.45f, 5.6f, 0.04f});
    }
    kit.box({width, 1, 1.2f}, {0, 5.9f, 0}, WALL, SOLID);
    kit.hazard({0, 5.25f, -0.62f}, {width - 1.4f, 0.18f, 0.04f});
    kit.label("BOSS-ZUGANG", {0, 6.5f, -0.66f}, static_cast<float>(PI), 0.5f, {1.0, 0.85, 0.2});
    for (float z : {2.5f, 5.5f, 8.5f})
        kit.box({0.4f, 0.06f, 2}, {0, 5.8f, z}, DungeonKit::glow({0.8, 0.2, 0.15}));
    kit.light({0, 4.8f, 4}, {1.0, 0.3, 0.2}, 1.3f, 13);
    kit.place();

    _gate = &chamber.add<MovingLeaves>("Tor", leaf / 2, leaf + 0.1f, GATE_TIME);
    _gate->position.z = 0.1f;
    StaticBody* bodies[2];
    for (int i : {0, 1}) {
        float side = i ? 1.0f : -1.0f;
        DungeonKit half(i ? _gate->right() : _gate->left());
        half.box({leaf, 5.2f, 0.6f}, {0, 2.6f, 0}, STEEL, SOLID);
        for (float height : {1.0f, 2.5f, 4.0f})
            half.box({leaf - 0.5f, 0.2f, 0.1f}, {0, height, -0.34f}, DARK_STEEL);
        half.hazard({-side * (leaf / 2 - 0.3f), 2.6f, -0.32f}, {0.5f, 4.8f, 0.05f});
        half.hazard({0, 0.3f, -0.32f}, {leaf - 0.7f, 0.4f, 0.05f});
        bodies[i] = half.place();
    }
    _gate->set_bodies(bodies[0], bodies[1]);
}

void DungeonArena::_portal_door()
{
    const float width = cut_width(PORTAL_CUT);
    Node3D& chamber = _chamber(PORTAL_CUT, "PortalKammer", 4.5f, 7);
    DungeonKit kit(chamber);
    float beside = (width - 2 * DOOR_HALF) / 2;
    for (float side : {-1.0f, 1.0f})
        kit.box({beside, 7, 0.6f}, {side * (DOOR_HALF + beside / 2), 3.5f, 0}, WALL, SOLID);
    kit.box({2 * DOOR_HALF, 0.6f, 0.6f}, {0, 6.7f, 0}, WALL, SOLID);
    for (double side : {-1.0, 1.0}) { // beside the round of the arch
        std::vector<Vector2> corner;
        add_arch(corner, side < 0 ? 180 : 0, 90);
        corner.push_back({side * DOOR_HALF, 4 + DOOR_HALF});
        upright(kit, corner, {0, 0, 0.3f}, 0.6f, WALL);
    }
    constexpr int PIECES = 12;
    for (int i = 0; i < PIECES; ++i) {
        float t = rad(180 * (static_cast<float>(i) + 0.5f) / PIECES);
        float x = DOOR_HALF * std::cos(t), y = 4 + DOOR_HALF * std::sin(t);
        kit.frame = Transform::of({x * 1.06f, 4 + (y - 4) * 1.06f, -0.35f}, {0, 0, t}, {1, 1, 1});
        kit.box({0.28f, DOOR_HALF * static_cast<float>(PI) / PIECES + 0.06f, 0.14f}, {}, striped(i));
        kit.frame = {};
    }
    for (float side : {-1.0f, 1.0f})
        for (int i = 0; i < 10; ++i)
            kit.box({0.28f, 0.4f, 0.14f}, {side * 2.54f, 0.2f + 0.4f * static_cast<float>(i), -0.35f}, striped(i));
    kit.label("PORTAL", {0, 6.9f, -0.42f}, static_cast<float>(PI), 0.5f, {0.7, 0.9, 1.0});
    _portal_light = kit.light({0, 3, 2}, {0.3, 0.65, 1.0}, 0, 18);
    kit.place();

    _portal = &chamber.add<MovingLeaves>("Tor", DOOR_HALF / 2, DOOR_HALF + 0.3f, GATE_TIME);
    _portal->position.z = 0.1f;
    StaticBody* bodies[2];
    for (int i : {0, 1}) {
        DungeonKit half(i ? _portal->right() : _portal->left());
        const float side = i ? 1.0f : -1.0f, middle = side * DOOR_HALF / 2;
        std::vector<Vector2> leaf{{0, 0}, {side * DOOR_HALF, 0}};
        add_arch(leaf, i ? 0 : 180, 90);
        half.frame = Transform::at({-middle, 0, 0});
        upright(half, leaf, {0, 0, 0.3f}, 0.4f, STEEL);
        half.frame = {};
        half.solid_box({DOOR_HALF, 5.68f, 0.4f}, {0, 2.84f, 0.1f});
        for (float height : {0.9f, 2.1f, 3.3f})
            half.box({2.1f, 0.18f, 0.1f}, {0, height, -0.14f}, DARK_STEEL);
        half.hazard({0.25f * side - middle, 2, -0.14f}, {0.5f, 3.6f, 0.1f});
        bodies[i] = half.place();
    }
    _portal->set_bodies(bodies[0], bodies[1]);
    _portal_machines(chamber);
}

void DungeonArena::_portal_machines(Node3D& chamber)
{
    Node3D& machines = chamber.add<Node3D>("PortalGimmicks");
    DungeonKit kit(machines);
    constexpr Paint CERAMIC{{0.75, 0.7, 0.62}, 0.45f}, COIL{{0.7, 0.4, 0.15}, 0.4f};
    Surface cables, spots; // dark until the portal opens
    const auto add_cable = [&](Vector3 from, Vector3 to, float radius) {
        cables.add(make_cylinder(radius, radius, from.distance(to), 8), rod_between(from, to));
    };
    const auto add_spot = [&](float radius, float height, Vector3 middle) {
        spots.add(make_cylinder(radius, radius, height, 12), Transform::at(middle));
    };
    for (float side : {-1.0f, 1.0f}) {
        float x = 4.3f * side;
        kit.box({2.2f, 2, 1.4f}, {x, 1, -1.2f}, POST, SOLID);
        for (int i = 0; i < 3; ++i) {
            float foot = x - 0.6f + 0.6f * static_cast<float>(i);
            for (int ring = 0; ring < 5; ++ring)
                kit.cylinder(ring % 2 ? 0.18f : 0.2f, 0.16f, {foot, 2.15f + 0.2f * static_cast<float>(ring), -1.2f},
                    CERAMIC, DungeonKit::THIN_AIR, 12);
            const float aside = 0.18f * static_cast<float>(i);
            add_spot(0.09f, 0.2f, {foot, 3.2f, -1.2f});
            add_cable({side * (2 + aside), 7, -0.35f}, {foot, 3.3f, -1.2f}, 0.07f);
            add_cable({foot, 3.3f, -1.2f}, {side * (2.6f + aside), 3.9f + aside, -0.4f}, 0.05f);
        }
        kit.cylinder(0.12f, 4.4f, {3.15f * side, 2.2f, -0.6f}, POST);
        for (int ring = 0; ring < 9; ++ring)
            kit.cylinder(0.28f, 0.1f, {3.15f * side, 1.2f + 0.28f * static_cast<float>(ring), -0.6f}, COIL);
        add_spot(0.2f, 0.25f, {3.15f * side, 4.55f, -0.6f});
        for (int fin = 0; fin < 8; ++fin)
            kit.box({0.06f, 1.7f, 1.5f}, {x - 0.95f + 0.27f * static_cast<float>(fin), 1, -1.2f}, DARK_STEEL);
    }
    kit.place();
    if (!has_display())
        return;
    auto material = share<Material>();
    material->albedo = Color{0.25, 0.6, 1.0}.alpha(0.55);
    material->blend = Material::ADD;
    material->sides = Material::BOTH;
    material->is_unshaded = true;
    std::vector<Vector2> arch{{-DOOR_HALF, 0}, {DOOR_HALF, 0}};
    add_arch(arch, 0, 180);
    _field = &chamber.add<MeshInstance>("Feld", share<Mesh>(make_slab(arch, 0, 0.02f)));
    _field->position = {0, 0, 2.8f};
    _field->rotation.x = static_cast<float>(-PI / 2);
    for (int i : {0, 1}) {
        _pulsing[i] = &chamber.add<MeshInstance>("Leitung", share<Mesh>(std::move(i ? spots : cables)));
        _pulsing[i]->material = share<Material>();
        _pulsing[i]->shadow = Visual::NONE;
    }
    _field->material = material;
    _field->is_shown = false;
    auto flash = share<Material>();
    flash->albedo = {0.75, 0.9, 1.0};
    flash->is_unshaded = true;
    Shared<Mesh> piece = share<Mesh>(make_box({0.05f, 0.05f, 1}));
    for (int i = 0; i < 20; ++i) {
        MeshInstance& segment = chamber.add<MeshInstance>("Blitz", piece);
        segment.material = flash;
        segment.shadow = Visual::NONE;
        segment.is_shown = false;
        _arcs.push_back(&segment);
    }
}

// Moving

void DungeonArena::set_boss_gate(bool is_open, bool at_once)
{
    _is_boss_gate_open = is_open;
    if (at_once)
        return _gate->put(is_open);
    play_at(*this, "tor_rumpeln", world_position() + Vector3{0, 2, -R}, 120, 6);
    _gate->move(is_open, 0);
}

void DungeonArena::set_portal(bool is_active, bool at_once)
{
    _is_portal_active = is_active;
    if (at_once)
        _portal->put(is_active);
    else
        _portal->move(is_active, is_active ? 1.2 : 0);
}

void DungeonArena::frame(double seconds)
{
    if (!_field)
        return;
    const double progress = _portal->progress(), time = tree().seconds();
    _field->is_shown = _is_portal_active && progress > 0.35;
    _field->opacity = static_cast<float>(0.4 + 0.2 * std::sin(5 * time));
    for (int i : {0, 1}) {
        constexpr Color OFF{0.1, 0.11, 0.13};
        const double glow = 0.7 + 0.3 * std::sin(7 * time + 1.7 * i);
        Material& material = *_pulsing[i]->material;
        material.albedo = _is_portal_active ? OFF.mixed(i ? SPOT_LIGHT : CABLE_LIGHT, glow) : OFF;
        material.is_unshaded = _is_portal_active;
    }
    _portal_light->energy = _is_portal_active ? 3 * static_cast<float>(progress) : 0;
    _until_arcs -= seconds;
    if (_until_arcs > 0)
        return;
    _until_arcs = 0.09;
    _redraw_arcs();
}

void DungeonArena::_redraw_arcs()
{
    constexpr Vector3 ANCHORS[]
        = {{-3.15f, 4.55f, -0.6f}, {3.15f, 4.55f, -0.6f}, {0, 6.7f, -0.45f}, {-4.3f, 3.2f, -1.2f}, {4.3f, 3.2f, -1.2f}};
    constexpr int ARCS[][2] = {{0, 2}, {1, 2}, {0, 3}, {1, 4}, {0, 1}};
    std::size_t next = 0;
    for (const auto& arc : ARCS) {
        const Vector3 from = ANCHORS[arc[0]], to = ANCHORS[arc[1]];
        const bool is_live = _is_portal_active && _random.chance(0.45);
        Vector3 last = from;
        for (int i = 1; i <= 4; ++i) {
            Node3D& segment = *_arcs[next++];
            segment.is_shown = is_live;
            Vector3 point = mix(from, to, static_cast<float>(i) / 4);
            if (i < 4)
                for (int axis = 0; axis < 3; ++axis)
                    point[axis] += static_cast<float>(_random.real(-0.35, 0.35));
            Vector3 way = point - last;
            segment.position = (point + last) * 0.5f;
            segment.rotation
                = {std::asin(clamp(way.y / std::max(way.length(), 0.01f), -1.0f, 1.0f)), std::atan2(-way.x, -way.z), 0};
            segment.scale = {1, 1, way.length()};
            last = point;
        }
    }
}
