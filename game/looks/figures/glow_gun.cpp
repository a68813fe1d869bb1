#include "game/looks/figures/glow_gun.h"

#include "game/core/item_kinds.h"
#include "game/looks/effects/slower_beam.h"
#include "math/scalar.h"
#include "models/model.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <optional>

namespace {

constexpr Color BLUE{0.2, 0.55, 1.0};
constexpr float GLOW_ENERGY = 3;

// As shares of the gun's size.
constexpr int SEGMENTS = 28;
constexpr float LINE_START = 0.12f, LINE_LENGTH = 0.66f, LINE_WIDTH = 0.01f;

// Metres in the hand.
constexpr float RING_INNER = 0.016f, RING_OUTER = 0.022f, RING_BEHIND_MUZZLE = 0.05f;

struct Look {
    const char* file; // its barrel points to +x
    Color glow;
    float scale;
};

std::optional<Look> look_of(ItemKind kind)
{
    switch (kind) {
    case ItemKind::SHOCK_BLACK: return Look{"objects/airsoftshop/gewehr_m4_schwarz.glb", BLUE, 0.8f};
    case ItemKind::SHOCK_TAN: return Look{"objects/airsoftshop/gewehr_m4_tan.glb", BLUE, 0.8f};
    case ItemKind::PUSHER: return Look{"objects/airsoftshop/gewehr_m4_tan.glb", SlowerBeam::RED, 0.8f};
    case ItemKind::SLOWER: return Look{"objects/airsoftshop/pistole_schwarz.glb", SlowerBeam::GREEN, 1.143f};
    default: return {};
    }
}

// How far the gun reaches to one side (1 or -1, along z) where the line x, y crosses it.
std::optional<float> reach(const Surface& gun, float x, float y, float side)
{
    std::optional<float> farthest;
    for (std::size_t i = 0; i + 2 < gun.indices.size(); i += 3) {
        const Vector3 a = gun.places[gun.indices[i]], b = gun.places[gun.indices[i + 1]] - a,
                      c = gun.places[gun.indices[i + 2]] - a;
        const float area = b.x * c.y - b.y * c.x;
        if (area == 0)
            continue;
        const float u = ((x - a.x) * c.y - (y - a.y) * c.x) / area, v = (b.x * (y - a.y) - b.y * (x - a.x)) / area;
        if (u < 0 || v < 0 || u + v > 1)
            continue;
        const float z = (a.z + u * b.z + v * c.z) * side;
        farthest = std::max(farthest.value_or(z), z);
    }
    return farthest;
}

// It follows the outline on one side; over a gap it goes on as before it.
void add_line(
    Surface& glow, const Surface& thing, const Box3& box, float height, float side, const Transform& turn = {})
{
    const float length = box.size().x, width = LINE_WIDTH * length, step = LINE_LENGTH * length / SEGMENTS;
    const Surface piece = make_box({1.02f * step, width, width});
    std::optional<float> out;
    for (int i = 0; i < SEGMENTS; ++i) {
        const float x = box.low.x + LINE_START * length + (i + 0.5f) * step;
        if (const std::optional<float> here = reach(thing, x, height, side))
            out = here;
        if (out)
            glow.add(piece, turn * Transform::at({x, height, side * (*out + 0.3f * width)}));
    }
}

// With its longest side along x.
Transform laid_along_x(Vector3 size)
{
    constexpr auto QUARTER = float(PI / 2);
    if (size.x >= size.y && size.x >= size.z)
        return {};
    return Transform::of({}, size.y > size.z ? Vector3{0, 0, QUARTER} : Vector3{0, QUARTER, 0});
}

Surface whole_surface(const Model& model, const Transform& along)
{
    Surface whole;
    for (const Model::Part& part : model.parts)
        if (part.mesh)
            for (const Surface& surface : part.mesh->surfaces)
                whole.add(surface, along * model.place_of(part));
    return whole;
}

} // namespace

Surface glow_lines(const Model& model, float height, bool has_top)
{
    const Transform along = laid_along_x(model.bounds().size()), back = along.inverse();
    const Transform on_side = Transform::of({}, {float(PI / 2), 0, 0}); // its top looks to +z
    Surface thing = whole_surface(model, along), tipped, glow;
    const Box3 box = thing.bounds();
    for (float side : {1.f, -1.f})
        add_line(glow, thing, box, box.low.y + height * box.size().y, side, back);
    if (has_top) {
        tipped.add(thing, on_side);
        const Box3 tipped_box = tipped.bounds();
        add_line(glow, tipped, tipped_box, tipped_box.middle().y, 1, back * on_side.inverse());
    }
    return glow;
}

Surface barrel_glow_lines(const Model& model)
{
    constexpr int PIECES = 14;
    constexpr float START = 0.15f, LENGTH = 0.6f, STOCK_END = -0.02f;
    const Transform along = laid_along_x(model.bounds().size()), back = along.inverse();
    const Surface thing = whole_surface(model, along);
    const Box3 box = thing.bounds();
    const Vector3 size = box.size(), middle = box.middle();
    const float step = LENGTH * size.x / PIECES, width = LINE_WIDTH * size.x,
                band = std::max(0.12f * size.y, 0.004f * size.x);
    Surface glow;
    for (const float side : {1.f, -1.f}) {
        std::optional<float> out;
        for (int i = 0; i < PIECES; ++i) {
            const float x = box.low.x + START * size.x + (float(i) + 0.5f) * step;
            std::optional<float> here;
            for (const Vector3& corner : thing.places)
                if (std::abs(corner.x - x) <= step / 2 && std::abs(corner.y - middle.y) <= band)
                    here = std::max(here.value_or(corner.z * side), corner.z * side);
            if (here)
                out = here;
            if (out && x >= STOCK_END)
                glow.add(make_box({0.92f * step, width, width}),
                    back * Transform::at({x, middle.y, side * (*out + 0.3f * width)}));
        }
    }
    return glow;
}

Owned<Node3D> build_glow_gun(ItemKind kind)
{
    const std::optional<Look> look = look_of(kind);
    const Shared<const Model> file = look ? Model::load(look->file) : nullptr;
    if (!file)
        return nullptr;
    const Box3& box = file->bounds();
    const Model::Part* muzzle = file->find("Muendung");
    const float barrel = muzzle ? file->place_of(*muzzle).place().y : box.middle().y;

    Surface glow = glow_lines(*file);
    glow.add(make_torus(RING_INNER / look->scale, RING_OUTER / look->scale),
        Transform::of({box.high.x - RING_BEHIND_MUZZLE / look->scale, barrel, 0}, {0, 0, float(PI / 2)}));
    glow.material = share<Material>();
    glow.material->is_unshaded = true;
    glow.material->albedo = glow.material->emission = look->glow;
    glow.material->emission_energy = GLOW_ENERGY;

    auto holder = make<Node3D>(traits_of(kind).label);
    Node3D& model = holder->adopt(build_model(*file));
    model.adopt(make<MeshInstance>("Leuchten", share<Mesh>(std::move(glow)))).shadow = Visual::NONE;
    model.rotation.y = static_cast<float>(PI / 2);
    model.scale = Vector3{1, 1, 1} * look->scale;
    model.position = -model.local().turned(box.middle());
    return holder;
}

bool is_glow_gun(ItemKind kind) { return look_of(kind).has_value(); }

constexpr Vector3 RIFLE_IN_HAND{0, 0.02f, -0.18f}, PISTOL_IN_HAND{0, 0.035f, -0.07f};

Owned<Node3D> build_glow_gun_prop(ItemKind kind)
{
    Owned<Node3D> gun = build_glow_gun(kind);
    if (!gun)
        return make<Node3D>("");
    gun->position = kind == ItemKind::SLOWER ? PISTOL_IN_HAND : RIFLE_IN_HAND;
    return gun;
}

Vector3 glow_gun_muzzle(ItemKind kind)
{
    return kind == ItemKind::SLOWER ? PISTOL_IN_HAND + Vector3{0, 0.07f, -0.12f}
                                    : RIFLE_IN_HAND + Vector3{0, 0.06f, -0.33f};
}
