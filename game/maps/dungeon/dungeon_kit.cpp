#include "game/maps/dungeon/dungeon_kit.h"

#include "game/core/layers.h"
#include "game/maps/glowing_surface.h"
#include "math/placing.h"
#include "models/material.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "render/label3d.h"
#include "render/light.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

struct Paints {
    Shared<Material> glow, concrete[DungeonShell::KINDS];
    std::map<std::pair<float, float>, Shared<Material>> of; // each roughness and metalness; colours are merged
};

constexpr float BRIGHTEST = 4;

Paints& paints(const Node& node)
{
    Paints& paints = node.tree().keep<Paints>();
    if (paints.glow)
        return paints;
    paints.glow = share<Material>();
    paints.glow->hook = &GLOWS;
    paints.glow->emission = WHITE;
    paints.glow->emission_energy = BRIGHTEST;
    DungeonShell::Concrete concrete(node.has_display());
    for (int kind = 0; kind < DungeonShell::KINDS; ++kind) {
        paints.concrete[kind] = concrete.of[kind];
        paints.concrete[kind]->mapping = Material::FROM_WORLD_AXES;
        paints.concrete[kind]->repeats_per_metre = 1 / DungeonShell::TILE;
    }
    return paints;
}

Transform turned(Vector3 at, float yaw) { return Transform::of(at, {0, yaw, 0}, {1, 1, 1}); }

} // namespace

DungeonKit::DungeonKit(Node3D& parent) : _parent(parent), _seen(parent.has_display()) {}
DungeonKit::~DungeonKit() = default;

StaticBatch::Look DungeonKit::_look(const Paint& paint) const
{
    Paints& all = paints(_parent);
    StaticBatch::Look look{.tint = paint.color, .shadow = shadow, .layers = layers};
    if (paint.concrete >= 0) {
        look.material = all.concrete[paint.concrete];
    } else if (paint.glow > 0) {
        look.material = all.glow;
        look.tint = paint.color.alpha(paint.glow / BRIGHTEST);
    } else {
        Shared<Material>& known = all.of[{paint.roughness, paint.metal}];
        if (!known)
            known = share<Material>(Material{.roughness = paint.roughness, .metallic = paint.metal});
        look.material = known;
    }
    return look;
}

void DungeonKit::add(const Surface& surface, const Paint& paint, Body body)
{
    if (body == SOLID) {
        Triangles triangles;
        triangles.corners = surface.places;
        triangles.faces.assign(surface.indices.begin(), surface.indices.end());
        _solid.add(triangles, frame);
    }
    if (_parent.has_display())
        _seen.add(surface, frame, _look(paint));
}

void DungeonKit::box(Vector3 size, Vector3 middle, const Paint& paint, Body body, float yaw)
{
    Transform place = frame * turned(middle, yaw);
    if (body == SOLID)
        _solid.add_box(size, place);
    if (_parent.has_display())
        _seen.add_box(size, place, _look(paint));
}

void DungeonKit::solid_box(Vector3 size, Vector3 middle) { _solid.add_box(size, frame * Transform::at(middle)); }

void DungeonKit::cylinder(float radius, float height, Vector3 middle, const Paint& paint, Body body, int sides)
{
    Transform place = frame * Transform::at(middle);
    if (body == SOLID)
        _solid.add_cylinder(radius, height, place);
    if (_parent.has_display())
        _seen.add(make_cylinder(radius, radius, height, sides), place, _look(paint));
}

void DungeonKit::pipe(Vector3 from, Vector3 to, float radius, const Paint& paint)
{
    const float length = from.distance(to);
    if (_parent.has_display() && length > 0.001f)
        _seen.add(make_cylinder(radius, radius, length, 8), frame * rod_between(from, to), _look(paint));
}

void DungeonKit::hazard(Vector3 middle, Vector3 size, float stripe, float yaw)
{
    int axis = size.y >= size.x && size.y >= size.z ? 1 : size.x >= size.z ? 0 : 2;
    int count = std::max(static_cast<int>(size[axis] / stripe), 1);
    Transform place = turned(middle, yaw);
    for (int i = 0; i < count; ++i) {
        Vector3 piece = size, offset;
        piece[axis] /= static_cast<float>(count);
        offset[axis] = ((static_cast<float>(i) + 0.5f) / static_cast<float>(count) - 0.5f) * size[axis];
        box(piece, place * offset, striped(i), THIN_AIR, yaw);
    }
}

Label3D* DungeonKit::label(const std::string& text, Vector3 at, float yaw, float size, Color color, bool has_plate)
{
    if (!_parent.has_display())
        return nullptr;
    Transform place = frame * turned(at, yaw);
    Label3D& label = _parent.add<Label3D>("", text);
    label.set_local(place);
    label.size = 64;
    label.metres_per_pixel = size / 64;
    label.color = color;
    label.outline = 10;
    label.outline_color = {0.04, 0.04, 0.04};
    label.facing = Label3D::FIXED;
    label.to = 70;
    if (has_plate) {
        const auto lines = static_cast<float>(std::ranges::count(text, '\n') + 1);
        const Vector3 plate{std::max(text_width(label) + 0.25f, 0.5f), size * 1.25f * lines + 0.1f, 0.04f};
        box(plate, turned(at, yaw) * Vector3{0, 0, -0.03f}, {{0.1, 0.13, 0.15}, 0.7f}, THIN_AIR, yaw);
    }
    return &label;
}

PointLight* DungeonKit::light(Vector3 at, Color color, float energy, float range, float steepness)
{
    if (!_parent.has_display())
        return nullptr;
    PointLight& light = _parent.add<PointLight>("Licht");
    light.position = frame * at;
    light.color = color;
    light.energy = energy;
    light.range = range;
    light.steepness = steepness;
    light.fade_from = 50;
    return &light;
}

StaticBody* DungeonKit::place()
{
    StaticBody* body = nullptr;
    if (!_solid.faces.empty())
        body = &_parent.add<StaticBody>(Shape(_solid), WORLD, "Kollision");
    if (_parent.has_display())
        _seen.place_in(_parent, "Netz");
    _solid = {};
    return body;
}
