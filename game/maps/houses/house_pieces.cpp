#include "game/maps/houses/house_pieces.h"

#include "base/text.h"
#include "files/content.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/model_boxes.h"
#include "math/placing.h"
#include "models/model.h"
#include "models/shapes.h"
#include "physics/physics_body.h"
#include "render/visual_cell.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr float ONE_CELL = 1000; // a house isn't cut into pieces
constexpr float INWARD = 0.12f;  // corners lie in walls: a little further in is the light of the room

HousePieces::HousePieces(Node3D& house, const HousePlan& plan, HouseMaterials::Lamps lamps)
    : house(house)
    , plan(plan)
    , is_seen(house.has_display())
    , materials(house, lamps)
    , seen(is_seen, ONE_CELL)
{
    seen.set_hook(OPEN_AIR);
}

void HousePieces::add(Surface surface, const Transform& place, StaticBatch::Look look)
{
    if (!is_seen || surface.places.empty())
        return;
    if (look.material->blend == Material::SOLID) {
        if (!plan.is_inside(place * surface.bounds().middle()))
            return add_outside(surface, place,
                {.tint = look.tint, .shadow = Visual::NONE, .to = HouseMaterials::OUTSIDE_TO, .fade = 15});
        surface.colors.resize(surface.places.size());
        const Box3 own = surface.bounds(), box = place * own;
        const Vector3 size = box.size(), middle = own.middle();
        const bool is_small = std::max({size.x, size.y, size.z}) < 0.7f;
        // Small things cast no shadow and are lit as one, others at the eight corners of their box.
        if (is_small)
            look.shadow = Visual::NONE;
        HouseDaylight::Light lights[8];
        for (int i = 0; i < (is_small ? 1 : 8); ++i) {
            const Vector3 corner{
                i & 1 ? own.high.x : own.low.x, i & 2 ? own.high.y : own.low.y, i & 4 ? own.high.z : own.low.z};
            lights[i] = daylight.at(place * (is_small ? middle : corner + (middle - corner) * INWARD));
        }
        for (std::size_t i = 0; i < surface.places.size(); ++i) {
            const Vector3 at = surface.places[i];
            const int number = is_small ? 0 : (at.x > middle.x) + 2 * (at.y > middle.y) + 4 * (at.z > middle.z);
            surface.colors[i].a = std::uint8_t(255 * lights[number].on(normalized(place.turned(surface.normals[i]))));
        }
    }
    look.to = inside_to;
    look.fade = HouseMaterials::INSIDE_FADE;
    look.shadow_to = HouseMaterials::SHADOWS_TO;
    seen.add(surface, place, look);
}

HousePieces::Placed HousePieces::_box(Range e, Range n, Range height) const
{
    const Vector3 a = plan.point(e.from, n.from, height.from), b = plan.point(e.to, n.to, height.to);
    return {highest(a, b) - lowest(a, b), (a + b) * 0.5f};
}

void HousePieces::add_box(Range e, Range n, Range height, std::string_view material, Body body)
{
    const Placed box = _box(e, n, height);
    if (body == SOLID)
        solid.add_box(box.size, Transform::at(box.middle));
    if (is_seen)
        add(make_box(box.size), Transform::at(box.middle), materials.find(material));
}

void HousePieces::add_box(Range e, Range n, Range height, const StaticBatch::Look& look)
{
    const Placed box = _box(e, n, height);
    if (is_seen)
        add(make_box(box.size), Transform::at(box.middle), look);
}

void HousePieces::add_floor(Range e, Range n, double level, std::string_view material)
{
    const Placed box = _box(e, n, {level, level + 0.01});
    if (is_seen)
        add(make_box(box.size), Transform::at(box.middle), materials.floor(material));
}

void HousePieces::add_solid(Range e, Range n, Range height)
{
    const Placed box = _box(e, n, height);
    solid.add_box(box.size, Transform::at(box.middle));
}

void HousePieces::add(const Box3& box, const StaticBatch::Look& look)
{
    if (is_seen)
        add(make_box(box.size()), Transform::at(box.middle()), look);
}

void HousePieces::add_shell(
    const HouseShell& shell, const std::vector<StaticBatch::Look>& finishes, const StaticBatch::Look& outside)
{
    constexpr float LONGEST = 1.6f; // so that the light of the windows has corners to lie in
    for (const HouseShell::Face& face : shell.faces(LONGEST)) {
        const std::vector<Vector3>& border = face.border;
        for (std::size_t i = 2; i < border.size(); ++i)
            solid.add_face(border[0], border[i - 1], border[i]);
        if (!is_seen)
            continue;
        const bool is_outside = face.finish == HouseShell::OUTSIDE;
        Surface fan;
        auto add_corner = [&](Vector3 place) {
            const Vector3 asked = place + (face.middle - place) * 0.1f + face.normal * 0.05f;
            fan.places.push_back(place);
            fan.normals.push_back(face.normal);
            fan.colors.push_back(Color{1, 1, 1, is_outside ? 1 : daylight.at(asked).on(face.normal)});
        };
        add_corner(face.middle);
        for (Vector3 place : border)
            add_corner(place);
        const auto count = std::uint32_t(border.size());
        for (std::uint32_t i = 0; i < count; ++i)
            fan.indices.insert(fan.indices.end(), {0, 1 + i, 1 + (i + 1) % count});
        const StaticBatch::Look& look = is_outside ? outside : finishes[std::size_t(face.finish)];
        add_outside(fan, {}, is_outside || look.to > 0 ? look : of_room(look));
    }
}

StaticBatch::Look HousePieces::of_room(StaticBatch::Look look) const
{
    look.to = panes_from() + 2;
    look.shadow_to = HouseMaterials::SHADOWS_TO;
    return look;
}

float HousePieces::daylight_on(Vector3 leaf, Vector3 ahead) const
{
    const Vector3 off = ahead * 0.3f;
    return (daylight.at(leaf + off).on(ahead) + daylight.at(leaf - off).on(-ahead)) / 2;
}

void HousePieces::add_outside(const Surface& surface, const Transform& place, const StaticBatch::Look& look)
{
    seen.add(surface, place, look);
}

void HousePieces::add_outside_box(Range e, Range n, Range height, const StaticBatch::Look& look, Body body)
{
    const Placed box = _box(e, n, height);
    if (body == SOLID)
        solid.add_box(box.size, Transform::at(box.middle));
    seen.add_box(box.size, Transform::at(box.middle), look);
}

void HousePieces::add_turned_box(
    Vector3 middle, Vector3 ahead, Vector3 size, std::string_view material, Body body, float rounding)
{
    const Transform place = upright_facing(ahead, middle);
    if (body == SOLID)
        solid.add_box(size, place);
    if (is_seen)
        add(rounding > 0 ? make_cushion(size, rounding) : make_box(size), place, materials.find(material));
}

void HousePieces::add_turned_solid(Vector3 middle, Vector3 ahead, Vector3 size)
{
    solid.add_box(size, upright_facing(ahead, middle));
}

void HousePieces::add_cylinder(
    Vector3 middle, Vector3 axis, double radius, double length, std::string_view material, Body body)
{
    const Vector3 x = axis.y == 0 ? UP : Vector3{1, 0, 0};
    const Transform place = Transform::from_axes(x, axis, cross(x, axis), middle);
    if (body == SOLID)
        solid.add_cylinder(float(radius), float(length), place);
    if (is_seen)
        add(make_cylinder(float(radius), float(radius), float(length), radius < 0.1 ? 12 : 20), place,
            materials.find(material));
}

void HousePieces::add_prism(
    const std::vector<Vector2>& outline, double bottom, double top, std::string_view material, Body body)
{
    std::vector<Vector2> flat;
    std::vector<Vector3> corners;
    for (Vector2 p : outline) {
        const Vector3 at = plan.point(p.x, p.y);
        flat.push_back({at.x, at.z});
        corners.push_back({at.x, float(bottom), at.z});
        corners.push_back({at.x, float(top), at.z});
    }
    if (body == SOLID)
        solid.add_hull(corners);
    if (is_seen)
        add(make_slab(flat, float(bottom), float(top)), {}, materials.find(material));
}

// A plainer version for weak devices, where there is one: "kiste_lowres.glb" beside "kiste.glb".
static std::string as_drawn(const Node& node, const std::string& file)
{
    std::string plain = file;
    plain.insert(std::min(file.rfind('.'), file.size()), "_lowres");
    const bool is_low = node.tree().keep<GraphicsSettings>().effective_quality() == GraphicsSettings::LOW;
    return is_low && has_content("objects/" + plain) ? plain : file;
}

void HousePieces::add_model(const std::string& file, const Transform& place, Body body)
{
    const Box3* box = model_box(house, file);
    if (!box)
        return warn("Haus-Moebel: Modell %s nicht gefunden.", "objects/" + file);
    if (body == SOLID)
        solid.add_box(box->size(), place * Transform::at(box->middle()));
    if (!is_seen)
        return;
    const Shared<const Model> model = Model::load("objects/" + as_drawn(house, file));
    if (!model)
        return;
    for (const Model::Part& part : model->parts)
        if (part.mesh) {
            Copies& copies = _copies[part.mesh.get()];
            copies.mesh = materials.indoors(part.mesh);
            copies.places.push_back({place * model->place_of(part)});
        }
}

void HousePieces::add_ramp(Vector3 from, Vector3 to, double width)
{
    constexpr float THICKNESS = 0.1f;
    solid.add_box({float(width), THICKNESS, from.distance(to)}, slope_between(from, to, THICKNESS));
}

void HousePieces::place()
{
    house.add<StaticBody>(Shape(solid), WORLD, "Interior");
    seen.place_in(house);
    if (_copies.empty())
        return;
    VisualCell& furniture = house.add<VisualCell>("Moebel");
    for (auto& [of_model, copies] : _copies) {
        Owned<InstancedMesh> seen_copies = make<InstancedMesh>("", copies.mesh);
        seen_copies->set(std::move(copies.places));
        seen_copies->shadow = Visual::NONE;
        seen_copies->to = std::max(inside_to, plan.longest_side()); // each counts by itself
        seen_copies->fade = HouseMaterials::INSIDE_FADE;
        furniture.add(std::move(seen_copies));
    }
    _copies.clear();
}
