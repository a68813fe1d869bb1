#include "game/maps/dungeon/dungeon_arena.h"

#include "game/core/sound/sound.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/dungeon/moving_leaves.h"
#include "game/maps/dungeon/portal_door.h"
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
                STEEL = DungeonKit::STEEL, DARK_STEEL = DungeonKit::DARK_STEEL;
constexpr Paint BEAM{{0.42, 0.45, 0.43}, 0.6f, 0.2f}, DARK{{0.1, 0.11, 0.12}, 0.6f},
    POST{{0.45, 0.48, 0.47}, 0.6f, 0.2f}, RED_PIPE{{0.55, 0.12, 0.1}, 0.6f, 0.25f},
    BLUE_PIPE{{0.18, 0.34, 0.5}, 0.6f, 0.25f};
constexpr float R = DungeonArena::RADIUS, TOP = DungeonArena::WALL_HEIGHT;
constexpr float GALLERY_HEIGHT = 5, GALLERY_INNER = 22, GALLERY_OUTER = 24.95f, GALLERY_THICK = 0.4f, STEP = 3;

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

// How wide the gap is that the hall's wall segments really leave.
constexpr float CUT_WIDTH = 8.13f;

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
    portal = &_chamber(PORTAL_CUT, "PortalKammer", 4.5f, 7).add<PortalDoor>(CUT_WIDTH);
}

// Furniture

void DungeonArena::_pillars(DungeonKit& kit)
{
    for (int k = 0; k < 8; ++k) {
        float degrees = 22.5f + 45 * static_cast<float>(k);
        kit.cylinder(0.8f, TOP, at(degrees, 14, TOP / 2), WALL, SOLID);
        for (int band = 0; band < 4; ++band)
            kit.cylinder(
                0.83f, 0.3f, at(degrees, 14, 0.15f + 0.3f * static_cast<float>(band)), DungeonKit::striped(band));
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
    } CRATES[] = {{118.65f, {{0.72, 0.38, 0.12}, 0.7f, 0.15f}}, {247.08f, {{0.25, 0.33, 0.4}, 0.7f, 0.15f}}};
    for (const auto& crate : CRATES) {
        ring_box(kit, {6, 2.5f, 2.4f}, crate.degrees, 18.5f, 1.25f, crate.paint, SOLID);
        Transform place = Transform::of(at(crate.degrees, 18.5f, 1.25f), {0, rad(crate.degrees), 0}, {1, 1, 1});
        for (int i = 0; i < 9; ++i)
            kit.box({0.08f, 2.3f, 2.5f}, place * Vector3{-2.6f + 0.65f * static_cast<float>(i), 0, 0}, BEAM,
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
    constexpr Paint PARAPET{{0.34, 0.37, 0.36}, 0.7f, 0.15f};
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
            ring_box(kit, {1.2f, 0.012f, 0.3f}, middle, 22.35f, i % 2 ? 5.006f : 5.009f, DungeonKit::striped(i));
            if (i % 4 == 0)
                kit.cylinder(0.17f, 4.6f, at(middle, 22.4f, 2.3f), POST, SOLID);
        } else {
            const Vector3 rail = at(from, 22.1f, low + 1), rail_end = at(to, 22.1f, high + 1);
            kit.frame = slope_between(rail, rail_end, 0);
            kit.box({0.08f, 0.08f, rail.distance(rail_end)}, {}, YELLOW);
            kit.frame = {};
            if (i % 3 == 0)
                ring_box(kit, {0.07f, 1, 0.07f}, middle, 22.1f, (low + high) / 2 + 0.5f, POST);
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
                DungeonKit::glow(i ? Color{0.2, 0.6, 1.0} : Color{0.2, 1.0, 0.5}, 1.4f), DungeonKit::THIN_AIR,
                rad(degrees));
    }
}

void DungeonArena::_wall_vents(DungeonKit& kit)
{
    for (float degrees : {110.0f, 140.0f, 215.0f}) {
        ring_box(kit, {2, 1.2f, 0.1f}, degrees, 24.8f, 2, DARK);
        for (int i = 0; i < 5; ++i)
            ring_box(kit, {1.8f, 0.04f, 0.12f}, degrees, 24.72f, 1.65f + 0.15f * static_cast<float>(i),
                {{0.5, 0.53, 0.52}, 0.6f, 0.15f});
    }
}

void DungeonArena::_floor_details(DungeonKit& kit)
{
    kit.cylinder(4.4f, 0.02f, {0, 0.012f, 0}, {{0.38, 0.4, 0.4}, 0.5f, 0.2f});
    kit.box({8.8f, 0.024f, 0.14f}, {0, 0.012f, 0}, {{0.12, 0.12, 0.13}, 0.7f});
    for (int i = 0; i < 36; ++i)
        ring_box(kit, {0.9f, 0.016f, 0.5f}, 5 + 10 * static_cast<float>(i), 4.75f, i % 2 ? 0.01f : 0.013f,
            DungeonKit::striped(i)); // each second one lies over its neighbours' ends
    for (float radius : {10.0f, 20.5f})
        for (int i = 0; i < 60; ++i)
            ring_box(kit, {0.7f, 0.012f, 0.16f}, 1.5f + 6 * static_cast<float>(i), radius, 0.01f, YELLOW);
    for (int line = 0; line < 8; ++line) {
        float degrees = 45 * static_cast<float>(line);
        ring_box(kit, {0.7f, 0.02f, 0.35f}, degrees, 3.6f, 0.02f, DungeonKit::glow({1.0, 0.25, 0.1}, 2));
        for (int i = 0; i < 8; ++i)
            ring_box(
                kit, {0.12f, 0.012f, 0.9f}, degrees, 7 + 1.6f * static_cast<float>(i), 0.01f, DungeonKit::striped(i));
    }
    for (int i = 0; i < 6; ++i)
        ring_box(kit, {0.12f, 0.014f, 0.5f}, 0, 6 + 2.2f * static_cast<float>(i), 0.014f,
            DungeonKit::glow({0.2, 0.8, 1.0}, 1.4f));
}

void DungeonArena::_ceiling(DungeonKit& kit)
{
    for (int i = 0; i < 12; ++i)
        ring_box(kit, {0.7f, 0.5f, 21}, 30 * static_cast<float>(i), 13, 11.7f, BEAM);
    for (float radius : {10.0f, 19.0f})
        for (int i = 0; i < 36; ++i)
            ring_box(kit, {radius * rad(10) + 0.1f, 0.5f, 0.6f}, 5 + 10 * static_cast<float>(i), radius, 11.7f, BEAM);
    for (int i = 0; i < 24; ++i)
        ring_box(kit, {0.5f, 0.06f, 1.8f}, 7.5f + 15 * static_cast<float>(i), 16, 11.38f,
            DungeonKit::glow({1.0, 0.95, 0.85}, 2.2f));
}

// Chambers behind the wall

Node3D& DungeonArena::_chamber(const Cut& cut, const char* name, float depth, float height)
{
    const auto angle = static_cast<float>(cut.angle), width = CUT_WIDTH;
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
    const float width = CUT_WIDTH, leaf = width / 2 - 0.05f;
    Node3D& chamber = _chamber(BOSS_CUT, "BossKammer", 10, 6);
    DungeonKit kit(chamber);
    for (float side : {-1.0f, 1.0f}) {
        kit.box({0.7f, 6.4f, 1.2f}, {side * (width / 2 - 0.1f), 3, 0}, WALL, SOLID);
        kit.hazard({side * (width / 2 - 0.5f), 3, -0.62f}, {0.45f, 5.6f, 0.04f});
    }
    kit.box({width, 1, 1.2f}, {0, 5.9f, 0}, WALL, SOLID);
    kit.hazard({0, 5.25f, -0.62f}, {width - 1.4f, 0.18f, 0.04f});
    kit.label("BOSS-ZUGANG", {0, 6.5f, -0.64f}, static_cast<float>(PI), 0.5f, {1.0, 0.85, 0.2});
    for (float z : {2.5f, 5.5f, 8.5f})
        kit.box({0.4f, 0.06f, 2}, {0, 5.8f, z}, DungeonKit::glow({1.0, 0.3, 0.2}, 1.6f));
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
        half.hazard({0, 0.3f, -0.31f}, {leaf - 0.7f, 0.4f, 0.05f}); // behind the upright one
        bodies[i] = half.place();
    }
    _gate->set_bodies(bodies[0], bodies[1]);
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
