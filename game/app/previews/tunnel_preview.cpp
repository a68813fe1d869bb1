#include "game/app/previews/tunnel_preview.h"

#include "base/random.h"
#include "base/text.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/walker.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/render_settings.h"
#include "scene/tree.h"

#include <cmath>

namespace {

// Metres. x runs across the tunnel, which leads towards -z; the house's front stands at 0.
constexpr float HALF = 1.5f, WALL = 0.3f, OUTSIDE = HALF + WALL, CEILING = 2.7f;
constexpr float RISE = 0.18f, RUN = 0.3f, ENTRY = 2, LANDING = 4;
constexpr int STEPS[] = {40, 40, 40, 47};
constexpr struct {
    int side;
    const char* name;
} ROOMS[] = {{-1, "LAGER"}, {1, "ARCHIV"}, {-1, "FUNKRAUM"}};
constexpr float CORRIDOR_END = HALF + 8, CORRIDOR_WIDTH = 2.5f, ROOM = 4.5f;
constexpr float HALL_DEPTH = 8, HALL_HALF = 4, HALL_HEIGHT = 4;
constexpr float HOUSE_LENGTH = 9, HOUSE_HALF = 3.6f;
constexpr float TURNED = float(PI), LEFT = float(PI / 2); // for labels: seen from behind, from -x

constexpr auto SOLID = DungeonKit::SOLID;
constexpr Paint concrete(float tone)
{
    return {.color = {tone, tone, 0.98f * tone}, .roughness = 1, .concrete = DungeonShell::WALL};
}
constexpr Paint CONCRETE = concrete(1), HOUSE = concrete(0.78f), FLOOR = DungeonKit::FLOOR, YELLOW = DungeonKit::YELLOW;
constexpr Paint STEEL{{0.42, 0.45, 0.43}, 0.6f}, DARK_STEEL{{0.3, 0.32, 0.31}, 0.6f}, DADO{{0.27, 0.36, 0.31}, 0.85f};
constexpr Paint GRASS{{0.21, 0.28, 0.16}, 1}, RED{{0.6, 0.08, 0.05}, 0.5f}, BLUE{{0.12, 0.25, 0.5}, 0.5f},
    DUCT{{0.6, 0.62, 0.62}, 0.5f}, WOOD{{0.42, 0.3, 0.18}, 0.8f}, CRATE{{0.33, 0.36, 0.22}, 0.8f};
constexpr Color WARM{1.0, 0.93, 0.78}, COLD{0.85, 0.95, 1.0}, WARNING{1.0, 0.1, 0.05};

struct SunnyKit : DungeonKit {
    explicit SunnyKit(Node3D& parent) : DungeonKit(parent) { shadow = Visual::CASTS; }
};

Surface moved(const Surface& surface, Vector3 way)
{
    Surface there;
    there.add(surface, Transform::at(way));
    return there;
}

Transform level(float x, float y, float z) { return Transform::at({x, y, z}); }

} // namespace

TunnelPreview::TunnelPreview() : Node3D("Tunnel")
{
    float z = -ENTRY, height = 0;
    _entry = {0, z, 0, 0};
    for (int i = 0; i < int(std::size(STEPS)); ++i) {
        const float length = float(STEPS[i]) * RUN, drop = float(STEPS[i]) * RISE;
        _flights.push_back({z, z - length, height, height - drop});
        z -= length;
        height -= drop;
        if (i < int(std::size(ROOMS))) {
            _landings.push_back({{z, z - LANDING, height, height}, ROOMS[i].side, ROOMS[i].name});
            z -= LANDING;
        }
    }
    _bottom = {z, z - HALL_DEPTH, height, height};
}

void TunnelPreview::ready()
{
    _make_air();
    _entrance();
    _landscape();
    _stairs();
    for (const Landing& landing : _landings)
        _side_way(landing);
    _services();
    _hall();
    _add_walker();
}

void TunnelPreview::_make_air()
{
    Environment& air = add<Environment>();
    air.sky_top = {0.08, 0.1, 0.18};
    air.sky_horizon = {0.32, 0.3, 0.34};
    air.ground = {0.2, 0.2, 0.2};
    air.ambient = {0.62, 0.64, 0.7};
    air.ambient_energy = 0.75f;
    air.fog = {0.36, 0.36, 0.42};
    air.fog_density = 0.006f / tree().keep<RenderSettings>().fog_factor; // that is for maps
    air.glow = 0.5f;
    air.glow_above = 1.1f;
    DirectionalLight& sun = add<DirectionalLight>("Sonne");
    sun.rotation = {float(radians(-35)), float(radians(140)), 0};
    sun.color = {1.0, 0.9, 0.75};
    sun.energy = 0.55f;
}

// Outside

void TunnelPreview::_entrance()
{
    SunnyKit kit(add<Node3D>("Eingang"));
    constexpr float DOOR_HALF = 1.5f, DOOR_TOP = 2.4f, FENCE = 8; // a metre behind the second view
    // Grass that leaves the house free.
    for (const float side : {-1.f, 1.f})
        kit.box({80, 0.5f, 160}, {side * (HOUSE_HALF + 40), -0.25f, -15}, GRASS, SOLID);
    kit.box({2 * HOUSE_HALF, 0.5f, 60}, {0, -0.25f, 30.5f}, GRASS, SOLID);
    kit.box({2 * HOUSE_HALF, 0.5f, 80}, {0, -0.25f, -49}, GRASS, SOLID);

    kit.box({2 * HOUSE_HALF, 0.35f, 9.6f}, {0, CEILING + 0.175f, -4.2f}, HOUSE, SOLID);
    kit.box({6.8f, 0.6f, 8.6f}, {0, CEILING + 0.65f, -4.3f}, GRASS);
    for (const float side : {-1.f, 1.f}) {
        kit.box({OUTSIDE, 3.2f, HOUSE_LENGTH}, {side * 1.5f * OUTSIDE, 1.1f, -HOUSE_LENGTH / 2}, HOUSE, SOLID);
        kit.hazard({side * (DOOR_HALF + 0.1f), DOOR_TOP / 2, 0.05f}, {0.2f, DOOR_TOP, 0.08f}, 0.25f);
        // A door's leaf, swung outwards.
        kit.frame = Transform::of({side * DOOR_HALF, 0, 0.1f}, {0, side * float(radians(80)), 0});
        kit.box({1.46f, 2.38f, 0.14f}, {-side * 0.73f, 1.2f, 0}, STEEL, SOLID);
        for (const float height : {0.5f, 1.2f, 1.9f})
            kit.box({1.3f, 0.12f, 0.2f}, {-side * 0.73f, height, 0}, DARK_STEEL);
        kit.frame = {};
        kit.box({0.22f, 0.12f, 0.1f}, {side * (DOOR_HALF + 0.45f), 2.25f, 0.06f}, DungeonKit::glow(WARNING, 3));
    }
    kit.box({2 * OUTSIDE, 0.3f, 0.3f}, {0, DOOR_TOP + 0.15f, -0.15f}, HOUSE, SOLID);
    kit.hazard({0, DOOR_TOP + 0.06f, 0.05f}, {2 * DOOR_HALF, 0.12f, 0.08f}, 0.25f);
    kit.label("SCHUTZBAUWERK", {0, 2.9f, 0.68f}, 0, 0.26f);
    kit.label("Zutritt nur für Befugte", {0, 2.62f, 0.08f}, 0, 0.14f, {0.9, 0.85, 0.5}, false);
    kit.cylinder(0.22f, 1.0f, {2, CEILING + 1.1f, -4}, STEEL);
    kit.box({0.7f, 0.1f, 0.7f}, {2, CEILING + 1.65f, -4}, STEEL);

    // The airlock, its leaf open along the left wall, above the first steps.
    constexpr float LOCK = -1.4f;
    for (const float side : {-1.f, 1.f})
        kit.box({0.18f, 2.4f, 0.4f}, {side * (HALF - 0.09f), 1.2f, LOCK}, YELLOW);
    kit.box({2 * HALF, 0.2f, 0.4f}, {0, 2.3f, LOCK}, YELLOW);
    kit.box({0.14f, 2.2f, 2.6f}, {-HALF + 0.1f, 1.1f, LOCK - 1.5f}, STEEL);
    kit.label("SCHLEUSE", {0, 2.5f, LOCK + 0.24f}, 0, 0.2f);
    kit.hazard({0, 0.012f, LOCK}, {2.8f, 0.02f, 0.35f}, 0.25f);

    kit.box({2.6f, 0.02f, 40}, {0, 0.01f, 21}, {{0.45, 0.43, 0.38}, 1});
    kit.box({5, 0.03f, 3}, {0, 0.015f, 2}, FLOOR);
    for (const float side : {-1.f, 1.f}) {
        const Vector3 head{side * 3.2f, 3.2f, 3.5f};
        kit.cylinder(0.06f, 3.2f, {head.x, 1.6f, head.z}, DARK_STEEL, SOLID);
        kit.box({0.3f, 0.14f, 0.3f}, head, DungeonKit::glow({1.0, 0.85, 0.55}, 2.6f));
        for (int i = 0; i < 6; ++i) {
            const float z = 14 - 2.5f * float(i);
            kit.cylinder(0.04f, 2, {side * FENCE, 1, z}, DARK_STEEL);
            for (int wire = 1; wire < 7 && i < 5; ++wire)
                kit.pipe({side * FENCE, 0.27f * float(wire), z}, {side * FENCE, 0.27f * float(wire), z - 2.5f}, 0.008f,
                    DUCT);
        }
    }
    // Clear of the lamp's post, which would stand before its words.
    kit.cylinder(0.04f, 1.6f, {-4.9f, 0.8f, 2.94f}, DARK_STEEL);
    kit.label("ACHTUNG\nSchutzbauwerk\nKein Durchgang", {-4.9f, 1.6f, 3}, float(radians(20)), 0.22f);
    kit.place();
}

void TunnelPreview::_landscape()
{
    constexpr int TREES = 90, ROCKS = 16;
    constexpr Color NEEDLES[] = {{0.1, 0.2, 0.11}, {0.13, 0.24, 0.12}, {0.09, 0.17, 0.12}};
    SunnyKit kit(add<Node3D>("Landschaft"));
    Random random(1862);
    for (int tree = 0; tree < TREES;) {
        const float x = float(random.real(-45, 45)), z = float(random.real(-60, 45)), aside = std::abs(x);
        if ((aside < 5.5f && z > -20) || (aside < 14 && z > 0 && z < 28) || (aside < 9 && z > -20 && z < 6))
            continue; // the path, and what one sees of the house
        const float height = float(random.real(4, 9));
        kit.frame = level(x, 0, z);
        kit.add(moved(make_cylinder(0.2f, 0.12f, height / 2, 8), {0, height / 4, 0}), WOOD);
        for (int tier = 0; tier < 3; ++tier)
            kit.add(moved(make_cylinder((1.9f - 0.45f * float(tier)) * height / 7, 0, 0.42f * height, 8),
                        {0, height * (0.38f + 0.2f * float(tier)), 0}),
                {NEEDLES[tree % 3], 1});
        ++tree;
    }
    for (int i = 0; i < ROCKS; ++i) {
        const float radius = float(random.real(0.5, 1.6));
        float x = float(random.real(-25, 25));
        const float z = float(random.real(-35, 30));
        if (std::abs(x) < 4.5f && z > -12)
            x += 6;
        const Vector3 turn{float(random.real(0, 1)), float(random.real(0, 6)), float(random.real(0, 1))};
        kit.frame = Transform::of({x, 0.2f * radius, z}, turn);
        kit.add(make_ball({radius, 0.7f * radius, radius}, 7, 4), concrete(0.55f), SOLID);
    }
    kit.place();
}

// The tunnel

// Floor to stand on, walls and ceiling. The frame leans with the stairs, its upright edges don't, so that all pieces
// meet. `open_side` is left to a corridor.
void TunnelPreview::_hollow(DungeonKit& kit, const Stretch& stretch, int open_side)
{
    const float length = stretch.length(), drop = stretch.top - stretch.bottom;
    const float lowered = drop > 0 ? RISE / 2 : 0; // to the middle of each step
    kit.frame = Transform::from_axes(
        {1, 0, 0}, UP, {0, drop / length, 1}, {0, (stretch.top + stretch.bottom) / 2 - lowered, stretch.middle()});
    if (drop > 0)
        kit.solid_box({2 * OUTSIDE, 0.4f, length}, {0, -0.2f, 0});
    else
        kit.box({2 * OUTSIDE, 0.4f, length}, {0, -0.2f, 0}, FLOOR, SOLID);
    kit.box({2 * OUTSIDE, WALL, length}, {0, CEILING + WALL / 2, 0}, CONCRETE, SOLID);
    for (const int side : {-1, 1}) {
        if (side == open_side)
            continue;
        const float out = float(side);
        kit.box({WALL, CEILING + 0.7f, length}, {out * (HALF + WALL / 2), CEILING / 2 - 0.05f, 0}, CONCRETE, SOLID);
        kit.box({0.02f, 1.1f, length}, {out * (HALF - 0.01f), 0.55f + lowered, 0}, DADO);
        if (drop > 0)
            kit.box({0.12f, 0.02f, length}, {out * (HALF - 0.36f), 0.1f, 0}, YELLOW);
    }
    kit.frame = {};
}

void TunnelPreview::_stairs()
{
    SunnyKit kit(add<Node3D>("Treppen"));
    _hollow(kit, _entry);
    for (const Stretch& flight : _flights) {
        _hollow(kit, flight);
        const int steps = int(std::lround(flight.length() / RUN));
        for (int i = 0; i < steps; ++i) {
            const float top = flight.top - float(i + 1) * RISE, z = flight.from - (float(i) + 0.5f) * RUN;
            kit.box({2 * HALF, 0.5f, RUN}, {0, top - 0.25f, z}, concrete(0.62f));
            kit.box(
                {2 * HALF, 0.03f, 0.05f}, {0, top - 0.01f, z - RUN / 2 + 0.02f}, DARK_STEEL); // or one sees no steps
        }
    }
    kit.place();
}

void TunnelPreview::_services()
{
    constexpr float EVERY = 4.5f, FIRST = 1.5f;
    SunnyKit kit(add<Node3D>("Leitungen"));
    std::vector<Vector3> course{{0, 0, 0}, {0, 0, -ENTRY}};
    for (std::size_t i = 0; i < _flights.size(); ++i) {
        course.push_back({0, _flights[i].bottom, _flights[i].to});
        if (i < _landings.size())
            course.push_back({0, _landings[i].bottom, _landings[i].to});
    }
    float due = FIRST, passed = 0;
    for (std::size_t i = 0; i + 1 < course.size(); ++i) {
        const Vector3 from = course[i] + UP * CEILING, to = course[i + 1] + UP * CEILING, way = normalized(to - from);
        const auto lay = [&](float x, float below, float radius, const Paint& paint) {
            kit.pipe(from + Vector3{x, -below, 0}, to + Vector3{x, -below, 0}, radius, paint);
        };
        lay(-1.0f, 0.12f, 0.05f, RED);
        lay(-0.78f, 0.1f, 0.035f, BLUE);
        lay(1.0f, 0.18f, 0.13f, DUCT);
        const float length = from.distance(to), pitch = std::atan2(way.y, -way.z);
        kit.frame = Transform::of((from + to) * 0.5f, {pitch, 0, 0});
        kit.box({0.28f, 0.05f, length}, {0.62f, -0.08f, 0}, DARK_STEEL);
        for (; due <= passed + length; due += EVERY) {
            const Vector3 lamp = from + way * (due - passed);
            kit.frame = Transform::of(lamp, {pitch, 0, 0});
            kit.box({0.32f, 0.06f, 1.1f}, {0, -0.05f, 0}, DungeonKit::glow(WARM, 2.2f));
        }
        passed += length;
        kit.frame = {};
    }
    kit.place();
}

// Beside the landings

void TunnelPreview::_side_way(const Landing& landing)
{
    SunnyKit kit(add<Node3D>(landing.name));
    _hollow(kit, landing, landing.side);
    kit.frame = level(0, landing.top, landing.middle());
    kit.hazard({0, 0.012f, LANDING / 2 - 0.3f}, {2.6f, 0.02f, 0.18f}, 0.25f);
    const float away = float(-landing.side);
    kit.label(format("%d m", int(std::lround(landing.top))), {away * (HALF - 0.04f), 1.9f, 0}, -away * LEFT, 0.34f);
    kit.label(landing.side < 0 ? "→" : "←", {-away * (HALF - 0.04f), 1.9f, LANDING / 2 - 0.4f}, away * LEFT, 0.4f,
        YELLOW.color, false);

    // From here on x leads out of the tunnel.
    kit.frame = Transform::of({0, landing.top, landing.middle()}, {0, landing.side < 0 ? TURNED : 0, 0});
    _side_door(kit);
    _side_corridor(kit, landing.name);
    _side_room(kit, landing.name);
    kit.place();
}

void TunnelPreview::_side_door(DungeonKit& kit)
{
    constexpr float OPEN_HALF = CORRIDOR_WIDTH / 2, TOP = 2.4f, PIECE = LANDING / 2 - OPEN_HALF;
    for (const float side : {-1.f, 1.f}) {
        const float z = side * (OPEN_HALF + PIECE / 2);
        kit.box({WALL, CEILING + 0.7f, PIECE}, {HALF + WALL / 2, CEILING / 2 - 0.05f, z}, CONCRETE, SOLID);
        kit.box({0.02f, 1.1f, PIECE}, {HALF - 0.01f, 0.55f, z}, DADO);
        kit.box({0.4f, TOP, 0.12f}, {HALF + WALL / 2, TOP / 2, side * (OPEN_HALF - 0.06f)}, YELLOW);
    }
    kit.box({WALL, CEILING - TOP, CORRIDOR_WIDTH}, {HALF + WALL / 2, (CEILING + TOP) / 2, 0}, CONCRETE, SOLID);
    kit.box({0.4f, 0.12f, CORRIDOR_WIDTH}, {HALF + WALL / 2, TOP - 0.06f, 0}, YELLOW);
    const Transform before = kit.frame; // the leaf, swung into the corridor
    kit.frame = before * Transform::of({OUTSIDE + 0.05f, 0, -OPEN_HALF + 0.1f}, {0, float(radians(70)), 0});
    kit.box({0.12f, 2.22f, 2.1f}, {0, 1.12f, 1.05f}, STEEL, SOLID);
    kit.frame = before;
}

void TunnelPreview::_side_corridor(DungeonKit& kit, const char* name)
{
    constexpr float LENGTH = CORRIDOR_END - OUTSIDE, MIDDLE = (CORRIDOR_END + OUTSIDE) / 2, SIDE = CORRIDOR_WIDTH / 2;
    kit.box({LENGTH, WALL, CORRIDOR_WIDTH + 0.6f}, {MIDDLE, -WALL / 2, 0}, concrete(0.5f), SOLID);
    kit.box({LENGTH, WALL, CORRIDOR_WIDTH + 0.6f}, {MIDDLE, CEILING + WALL / 2, 0}, CONCRETE, SOLID);
    for (const float side : {-1.f, 1.f}) {
        kit.box({LENGTH, CEILING, WALL}, {MIDDLE, CEILING / 2, side * (SIDE + WALL / 2)}, CONCRETE, SOLID);
        kit.box({LENGTH, 1.1f, 0.02f}, {MIDDLE, 0.55f, side * (SIDE - 0.01f)}, DADO);
        kit.box({LENGTH, 0.01f, 0.1f}, {MIDDLE, 0.006f, side * (SIDE - 0.2f)}, YELLOW);
    }
    kit.pipe({OUTSIDE, CEILING - 0.15f, -0.7f}, {CORRIDOR_END, CEILING - 0.15f, -0.7f}, 0.05f, RED);
    kit.pipe({OUTSIDE, CEILING - 0.18f, 0.8f}, {CORRIDOR_END, CEILING - 0.18f, 0.8f}, 0.11f, DUCT);
    for (const float x : {1.5f, 4.5f}) {
        kit.box({1, 0.06f, 0.28f}, {OUTSIDE + x, CEILING - 0.04f, 0}, DungeonKit::glow(WARM, 2));
    }
    kit.label(name, {OUTSIDE + 1.4f, 1.7f, SIDE - 0.04f}, TURNED, 0.28f);
}

void TunnelPreview::_side_room(DungeonKit& kit, const char* name)
{
    constexpr float FROM = CORRIDOR_END, TO = FROM + ROOM, MIDDLE = (FROM + TO) / 2, SIDE = ROOM / 2;
    kit.box({ROOM, WALL, ROOM}, {MIDDLE, -WALL / 2, 0}, FLOOR, SOLID);
    kit.box({ROOM, WALL, ROOM}, {MIDDLE, CEILING + WALL / 2, 0}, CONCRETE, SOLID);
    kit.box({WALL, CEILING, ROOM + 0.6f}, {TO + WALL / 2, CEILING / 2, 0}, CONCRETE, SOLID);
    for (const float side : {-1.f, 1.f}) {
        kit.box({ROOM, CEILING, WALL}, {MIDDLE, CEILING / 2, side * (SIDE + WALL / 2)}, CONCRETE, SOLID);
        const float gap = SIDE - CORRIDOR_WIDTH / 2;
        kit.box({WALL, CEILING, gap}, {FROM - WALL / 2, CEILING / 2, side * (SIDE - gap / 2)}, CONCRETE, SOLID);
    }
    // A desk with its lamp, a shelf, crates, a board.
    kit.box({1.6f, 0.05f, 0.75f}, {TO - 1.1f, 0.78f, -SIDE + 0.5f}, WOOD, SOLID);
    for (const float x : {-0.72f, 0.72f})
        kit.box({0.05f, 0.76f, 0.7f}, {TO - 1.1f + x, 0.38f, -SIDE + 0.5f}, STEEL);
    kit.cylinder(0.02f, 0.34f, {TO - 0.6f, 0.97f, -SIDE + 0.35f}, DARK_STEEL);
    kit.box({0.26f, 0.07f, 0.12f}, {TO - 0.66f, 1.15f, -SIDE + 0.38f}, DungeonKit::glow({0.7, 0.85, 1.0}, 2.6f));
    kit.box({0.21f, 0.004f, 0.3f}, {TO - 1.2f, 0.808f, -SIDE + 0.45f}, {{0.9, 0.89, 0.84}, 0.9f});
    for (const float height : {0.15f, 0.85f, 1.55f})
        kit.box({2.4f, 0.04f, 0.4f}, {MIDDLE, height, SIDE - 0.22f}, STEEL, SOLID);
    for (const float x : {-1.18f, 1.18f})
        kit.box({0.04f, 1.8f, 0.4f}, {MIDDLE + x, 0.9f, SIDE - 0.22f}, STEEL);
    constexpr Vector3 CRATES[] = {{-0.8f, 0.32f, 0}, {0.1f, 1.02f, 0}, {0.75f, 1.02f, 0}, {-0.4f, 1.72f, 0}};
    for (const Vector3& crate : CRATES)
        kit.box({0.5f, 0.3f, 0.32f}, Vector3{MIDDLE, 0, SIDE - 0.22f} + crate, CRATE);
    kit.box({0.9f, 0.7f, 0.7f}, {TO - 0.5f, 0.35f, SIDE - 0.4f}, CRATE, SOLID);
    kit.box({0.5f, 0.4f, 0.45f}, {TO - 0.55f, 0.9f, SIDE - 0.4f}, WOOD);
    kit.box({0.03f, 0.9f, 1.5f}, {TO - 0.02f, 1.45f, 0.9f}, {{0.12, 0.3, 0.2}, 0.9f});
    kit.label(name, {TO - 0.05f, 2.3f, 0}, -LEFT, 0.3f);

    // Whoever will give a quest here.
    const Vector3 place{TO - 1.5f, 0, 0.6f};
    kit.add(moved(make_capsule(0.26f, 1.6f), place + UP * 0.8f), {{0.25, 0.4, 0.25}, 0.9f}, SOLID);
    kit.add(moved(make_sphere(0.14f), place + UP * 1.7f), {{0.85, 0.65, 0.5}, 0.8f});
    kit.label("!", place + UP * 2.35f, -LEFT, 0.5f, YELLOW.color, false);
    kit.label("Questgeber (später)", place + UP * 2.05f, -LEFT, 0.18f, {0.95, 0.95, 0.9}, false);

    kit.box({1.2f, 0.06f, 0.4f}, {MIDDLE, CEILING - 0.04f, 0}, DungeonKit::glow(COLD, 2.4f));
}

// At the bottom

void TunnelPreview::_hall()
{
    SunnyKit kit(add<Node3D>("Zentralhalle"));
    kit.frame = level(0, _bottom.top, _bottom.middle());
    constexpr float FRONT = HALL_DEPTH / 2, OUT = HALL_HALF + WALL / 2, WIDE = 2 * HALL_HALF;
    kit.box({WIDE, 0.4f, HALL_DEPTH}, {0, -0.2f, 0}, FLOOR, SOLID);
    kit.box({WIDE, WALL, HALL_DEPTH}, {0, HALL_HEIGHT + WALL / 2, 0}, CONCRETE, SOLID);
    for (const float side : {-1.f, 1.f}) {
        kit.box({WALL, HALL_HEIGHT, HALL_DEPTH}, {side * OUT, HALL_HEIGHT / 2, 0}, CONCRETE, SOLID);
        kit.box({0.02f, 1.1f, HALL_DEPTH}, {side * (HALL_HALF - 0.01f), 0.55f, 0}, DADO);
        kit.box({HALL_HALF - OUTSIDE, HALL_HEIGHT, WALL},
            {side * (HALL_HALF + OUTSIDE) / 2, HALL_HEIGHT / 2, FRONT - WALL / 2}, CONCRETE, SOLID);
    }
    kit.box({2 * OUTSIDE, HALL_HEIGHT - CEILING, WALL}, {0, (HALL_HEIGHT + CEILING) / 2, FRONT - WALL / 2}, CONCRETE,
        SOLID);
    kit.box({WIDE, HALL_HEIGHT, WALL}, {0, HALL_HEIGHT / 2, -FRONT - WALL / 2}, CONCRETE, SOLID);

    const float gate = -FRONT + 0.08f;
    kit.box({3.4f, 3, 0.16f}, {0, 1.5f, gate}, STEEL, SOLID);
    for (const float height : {0.6f, 1.5f, 2.4f})
        kit.box({3.2f, 0.16f, 0.1f}, {0, height, gate + 0.12f}, DARK_STEEL);
    for (const float side : {-1.f, 1.f})
        kit.hazard({side * 1.8f, 1.5f, gate}, {0.2f, 3, 0.2f}, 0.25f);
    kit.hazard({0, 3.1f, gate}, {3.8f, 0.2f, 0.2f}, 0.25f);
    kit.box({0.5f, 0.1f, 0.12f}, {0.9f, 1.1f, gate + 0.2f}, RED);
    kit.label("ZENTRALHALLE", {0, 3.5f, -FRONT + 0.05f}, 0, 0.3f);
    kit.label("EBENE -30 m", {-HALL_HALF + 0.05f, 2.2f, 0}, LEFT, 0.3f);
    for (const float x : {-2.5f, 0.f, 2.5f}) {
        kit.box({0.4f, 0.06f, 1.4f}, {x, HALL_HEIGHT - 0.04f, 0}, DungeonKit::glow(WARM));
    }
    kit.box({2.4f, 0.02f, 2.4f}, {0, 0.011f, gate + 2}, DungeonKit::glow({0.1, 0.36, 0.16}, 0.9f));
    kit.place();
}

// Who walks through

void TunnelPreview::_add_walker()
{
    Walker& walker = add<Walker>(Walker::Manner{.farthest = 400});
    walker.title = "Bunker-Tunnel (Vorschau)";
    walker.help
        = "WASD gehen  Shift rennen  Leertaste springen  G fliegen (Q/E)  1 Außen  2 Schleuse  3 Podest 1  4 Gang 1 "
          "(Sackgasse)  5 Podest 2  6 Gang 2  7 unten  Esc Maus frei";
    const auto spot = [&](int key, Vector3 place, double yaw) {
        walker.on_key(key, [&walker, place, yaw] { walker.put(place + UP * 0.1f, radians(yaw)); });
    };
    spot(Keys::DIGIT_1, {0, 0, 9}, 0);
    spot(Keys::DIGIT_2, {0, 0, -1}, 0);
    for (int i : {0, 1}) {
        const Landing& landing = _landings[std::size_t(i)];
        const float out = float(landing.side);
        spot(Keys::DIGIT_3 + 2 * i, {0, landing.top, landing.from - 0.4f}, -90 * out);
        spot(Keys::DIGIT_4 + 2 * i, {out * 8.5f, landing.top, landing.middle()}, -90 * out);
    }
    spot(Keys::DIGIT_7, {0, _bottom.top, _bottom.from - 2}, 0);
    walker.put({0, 0.1f, 9}, 0);
    walker.read_switches();

    const Landing &first = _landings[0], &second = _landings[1];
    const float out = float(first.side);
    const double aside = -90 * out;
    struct View {
        std::string name;
        Vector3 place;
        double yaw, pitch; // degrees, radians
    };
    const std::vector<View> views = {
        {"01_aussen", {1.5f, 0, 8}, 8, 0.05},
        {"02_aussen_schraeg", {-7, 0, 7}, -40, 0.12},
        {"03_schleuse", {0, 0, 0.6f}, 0, 0},
        {"04_treppe_oben", {0, 0, -2.5f}, 0, -0.3},
        {"05_treppe_mitte", {0, _flights[0].top - 4, _flights[0].from - 7}, 0, -0.3},
        {"06_podest1_gang", {0, first.top, first.middle() + 1}, aside, 0},
        {"07_gang1_blick_nische", {out * 3, first.top, first.middle()}, aside, 0},
        {"08_nische1", {out * 10.1f, first.top, first.middle() + 1.4f}, aside, -0.05},
        {"09_podest2_blick_hinab", {0, second.top, second.from - 0.5f}, 0, -0.25},
        {"10_unten_vorraum", {0, _bottom.top, _bottom.from - 1}, 0, 0},
    };
    std::vector<std::string> names;
    for (const View& view : views)
        names.push_back("tunnel_" + view.name);
    add<PictureSeries>(names, [&walker, views](int i) {
        const View& view = views[std::size_t(i)];
        walker.put(view.place + UP * 0.1f, radians(view.yaw), view.pitch);
    });
}
