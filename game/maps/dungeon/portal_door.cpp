#include "game/maps/dungeon/portal_door.h"

#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/dungeon/moving_leaves.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr auto SOLID = DungeonKit::SOLID;
constexpr Paint WALL = DungeonKit::WALL, STEEL = DungeonKit::STEEL, DARK_STEEL = DungeonKit::DARK_STEEL,
                POST{{0.45, 0.48, 0.47}, 0.55f, 0.2f};
constexpr float DOOR_HALF = 2.4f; // of the arch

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

} // namespace

PortalDoor::PortalDoor(float width) : Node3D("Portal"), _width(width) {}

void PortalDoor::ready()
{
    DungeonKit kit(*this);
    const float beside = (_width - 2 * DOOR_HALF) / 2;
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
        constexpr float AROUND = DOOR_HALF + 0.14f;
        const auto t = static_cast<float>(PI * (i + 0.5) / PIECES);
        kit.frame = Transform::of({AROUND * std::cos(t), 4 + AROUND * std::sin(t), -0.35f}, {0, 0, t}, {1, 1, 1});
        kit.box({0.28f, AROUND * static_cast<float>(PI) / PIECES + 0.02f, 0.14f}, {}, DungeonKit::striped(i));
        kit.frame = {};
    }
    for (float side : {-1.0f, 1.0f})
        for (int i = 0; i < 10; ++i)
            kit.box({0.28f, 0.4f, 0.14f}, {side * 2.54f, 0.2f + 0.4f * static_cast<float>(i), -0.35f},
                DungeonKit::striped(i));
    kit.label("PORTAL", {0, 6.9f, -0.4f}, static_cast<float>(PI), 0.5f, {0.7, 0.9, 1.0});
    _light = kit.light({0, 3, 2}, {0.3, 0.65, 1.0}, 0, 18);
    kit.place();
    _build_leaves();
    _build_machines();
}

void PortalDoor::_build_leaves()
{
    _leaves = &add<MovingLeaves>("Tor", DOOR_HALF / 2, DOOR_HALF + 0.3f, DungeonArena::GATE_TIME);
    _leaves->position.z = 0.1f;
    StaticBody* bodies[2];
    for (int i : {0, 1}) {
        DungeonKit half(i ? _leaves->right() : _leaves->left());
        const float side = i ? 1.0f : -1.0f, middle = side * DOOR_HALF / 2;
        std::vector<Vector2> leaf{{0, 0}, {side * DOOR_HALF, 0}};
        add_arch(leaf, i ? 0 : 180, 90);
        half.frame = Transform::at({-middle, 0, 0});
        upright(half, leaf, {0, 0, 0.3f}, 0.6f, STEEL);
        half.frame = {};
        half.solid_box({DOOR_HALF, 5.68f, 0.6f}, {0, 2.84f, 0});
        for (float height : {0.9f, 2.1f, 3.3f})
            half.box({2.1f, 0.18f, 0.1f}, {side * 1.25f - middle, height, -0.34f}, DARK_STEEL);
        half.hazard({0.25f * side - middle, 2, -0.32f}, {0.5f, 3.6f, 0.05f});
        bodies[i] = half.place();
    }
    _leaves->set_bodies(bodies[0], bodies[1]);
}

void PortalDoor::_build_machines()
{
    _machines = &add<Node3D>("PortalGimmicks");
    _machines->position.z = -0.5f;
    _machines->is_shown = false;
    DungeonKit kit(*_machines), solid(*this); // what one bumps into is always seen
    solid.frame = Transform::at(_machines->position);
    constexpr Paint CERAMIC{{0.75, 0.7, 0.62}, 0.45f}, COIL{{0.7, 0.4, 0.15}, 0.4f, 0.6f},
        FIN{{0.3, 0.33, 0.33}, 0.6f, 0.2f};
    Surface cables, spots;
    const auto add_cable = [&](Vector3 from, Vector3 to, float radius) {
        cables.add(make_cylinder(radius, radius, from.distance(to), 8), rod_between(from, to));
    };
    const auto add_spot = [&](float radius, float height, Vector3 middle) {
        spots.add(make_cylinder(radius, radius, height, 12), Transform::at(middle));
    };
    for (float side : {-1.0f, 1.0f}) {
        float x = 4.3f * side;
        solid.box({2.2f, 2, 1.4f}, {x, 1, -1.2f}, POST, SOLID);
        for (int i = 0; i < 3; ++i) {
            float foot = x - 0.6f + 0.6f * static_cast<float>(i);
            for (int ring = 0; ring < 5; ++ring)
                kit.cylinder(ring % 2 ? 0.18f : 0.2f, 0.16f, {foot, 2.15f + 0.2f * static_cast<float>(ring), -1.2f},
                    CERAMIC, DungeonKit::THIN_AIR, 12);
            const float aside = 0.18f * static_cast<float>(i);
            add_spot(0.09f, 0.2f, {foot, 3.2f, -1.2f});
            add_cable({side * (2 + aside), 7, 0}, {foot, 3.3f, -1.2f}, 0.07f);
            add_cable({foot, 3.3f, -1.2f}, {side * (2.6f + aside), 3.9f + aside, -0.4f}, 0.05f);
        }
        kit.cylinder(0.12f, 4.4f, {3.15f * side, 2.2f, -0.6f}, POST);
        for (int ring = 0; ring < 9; ++ring)
            kit.cylinder(0.28f, 0.1f, {3.15f * side, 1.2f + 0.28f * static_cast<float>(ring), -0.6f}, COIL);
        add_spot(0.2f, 0.25f, {3.15f * side, 4.55f, -0.6f});
        for (int fin = 0; fin < 8; ++fin)
            solid.box({0.06f, 1.7f, 1.5f}, {x - 0.95f + 0.27f * static_cast<float>(fin), 1, -1.2f}, FIN);
    }
    kit.place();
    solid.place();
    if (!has_display())
        return;
    for (int i : {0, 1}) {
        _pulsing[i] = &_machines->add<MeshInstance>("Leitung", share<Mesh>(std::move(i ? spots : cables)));
        const Color light = i ? SPOT_LIGHT : CABLE_LIGHT;
        _pulsing[i]->material = share<Material>(Material{.albedo = light, .emission = light, .is_unshaded = true});
        _pulsing[i]->shadow = Visual::NONE;
    }
    _build_arcs();
    _build_field();
}

void PortalDoor::_build_field()
{
    auto material = share<Material>();
    material->albedo = {0.25, 0.6, 1.0};
    material->blend = Material::ADD;
    material->sides = Material::BOTH;
    material->is_unshaded = true;
    std::vector<Vector2> arch{{-DOOR_HALF, 0}, {DOOR_HALF, 0}};
    add_arch(arch, 0, 180);
    _field = &add<MeshInstance>("Feld", share<Mesh>(make_slab(arch, 0, 0.02f)));
    _field->position = {0, 0, 2.8f};
    _field->rotation.x = static_cast<float>(-PI / 2);
    _field->material = material;
    _field->is_shown = false;
}

void PortalDoor::_build_arcs()
{
    Shared<Mesh> piece = share<Mesh>(make_box({0.05f, 0.05f, 1}));
    for (int i = 0; i < 20; ++i) {
        MeshInstance& segment = _machines->add<MeshInstance>("Blitz", piece);
        segment.material = _pulsing[1]->material;
        segment.shadow = Visual::NONE;
        segment.is_shown = false;
        _arcs.push_back(&segment);
    }
}

void PortalDoor::open(bool is_active, bool at_once)
{
    _is_active = is_active;
    if (at_once)
        _leaves->put(is_active);
    else
        _leaves->move(is_active, is_active ? 1.2 : 0);
}

void PortalDoor::frame(double seconds)
{
    if (!_field)
        return;
    const double progress = _leaves->progress(), time = tree().seconds();
    _field->is_shown = _is_active && progress > 0.35;
    _field->opacity = static_cast<float>(0.4 + 0.2 * std::sin(5 * time));
    _machines->is_shown = _is_active;
    for (int i : {0, 1})
        _pulsing[i]->material->emission_energy = static_cast<float>(2.2 + 1.8 * std::sin(7 * time + 1.7 * i));
    _light->energy = _is_active ? 3 * static_cast<float>(progress) : 0;
    _until_arcs -= seconds;
    if (_until_arcs > 0 || !_is_active)
        return;
    _until_arcs = 0.09;
    _redraw_arcs();
}

void PortalDoor::_redraw_arcs()
{
    constexpr Vector3 ANCHORS[]
        = {{-3.15f, 4.55f, -0.6f}, {3.15f, 4.55f, -0.6f}, {0, 6.7f, -0.45f}, {-4.3f, 3.2f, -1.2f}, {4.3f, 3.2f, -1.2f}};
    constexpr int ARCS[][2] = {{0, 2}, {1, 2}, {0, 3}, {1, 4}, {0, 1}};
    std::size_t next = 0;
    for (const auto& arc : ARCS) {
        const Vector3 from = ANCHORS[arc[0]], to = ANCHORS[arc[1]];
        const bool is_live = _random.chance(0.45);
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
