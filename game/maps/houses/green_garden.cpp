#include "game/maps/houses/green_garden.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/open_ground.h"
#include "game/maps/houses/garden_works.h"
#include "game/maps/houses/house_door.h"
#include "game/maps/houses/house_plan.h"
#include "game/maps/houses/template_house.h"
#include "game/maps/town/leaf_fall.h"
#include "game/maps/town/map_materials.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>

namespace {

// The town keeps exactly this much room, so the garden is measured in metres: e grows to the west, n to the south, both
// from the inner faces of the house's walls.
constexpr float DEPTH = 10.6f, WIDTH = 9, WALL = HousePlan::WALL, FLOOR_Y = 0.32f;
constexpr double WEST = WIDTH - WALL, SOUTH = DEPTH - WALL; // outer faces
constexpr double CANOPY_BACK = 3.05, CANOPY_FRONT = 2.62, CANOPY_DEPTH = 1.95;
constexpr double ROOF_BACK = 2.95, ROOF_FRONT = 2.55, GLASS_DEPTH = 3.8;

using enum GardenWorks::Stuff;
using enum GardenWorks::Body;

struct Block {
    Range e, n, y;
    GardenWorks::Stuff stuff;
    GardenWorks::Body body = THIN_AIR;
};

constexpr Block ENTRANCES[] = {
    // Canopy
    {{-5.6, 2.55}, {-2.28, -2.23}, {2.4, 2.62}, GREY_WOOD},
    {{-5.6, 2.55}, {-1.97, -1.83}, {2.417, 2.597}, GREY_WOOD, SOLID},
    {{2.19, 2.31}, {-1.96, -1.84}, {0, 2.417}, GREY_WOOD, SOLID},
    {{-5.36, -5.24}, {-1.96, -1.84}, {0, 2.417}, GREY_WOOD, SOLID},
    // The pier with the letterbox, between both doors
    {{-0.75, -0.15}, {-0.62, -0.3}, {0, 2.979}, FACADE, SOLID},
    {{-0.63, -0.27}, {-0.74, -0.62}, {1.1, 1.55}, STEEL, SOLID},
    {{-0.61, -0.29}, {-0.745, -0.74}, {1.45, 1.48}, DARK},
    {{-0.74, -0.08}, {-1.44, -0.65}, {1, 1.07}, BIN_LID},
    // Landing
    {{0, 2.19}, {-1.25, -0.3}, {0, FLOOR_Y}, RED_TILES, SOLID},
    {{0, 2.19}, {-1.6, -1.25}, {0, 0.18}, RED_TILES},
    {{0.3, 1.7}, {-1.1, -0.4}, {FLOOR_Y, 0.335}, MAT},
    {{2.235, 2.265}, {-1.84, -0.3}, {0.1, 2.3}, MILK_GLASS, SOLID},
    {{2.22, 2.28}, {-1.84, -0.3}, {2.3, 2.36}, GREY_WOOD},
    {{2.22, 2.28}, {-1.84, -0.3}, {0.06, 0.1}, GREY_WOOD},
    {{0.14, 0.27}, {-0.32, -0.3}, {1.42, 1.62}, STEEL},
    {{0.8, 1.2}, {-0.4, -0.3}, {2.7, 2.78}, DARK},
    // The neighbour's door, and boards over the window that its house has there
    {{-4.9, -0.75}, {-1.35, -0.3}, {0, 0.18}, LIGHT_TILES},
    {{-4.9, -0.75}, {-1.65, -1.35}, {0, 0.1}, LIGHT_TILES},
    {{-4.05, -1.75}, {-0.31, -0.3}, {0.18, 2.49}, GREY_WOOD},
    {{-3.51, -3.45}, {-0.34, -0.3}, {0.18, 2.49}, LACQUER},
    {{-2.35, -2.29}, {-0.34, -0.3}, {0.18, 2.49}, LACQUER},
    {{-3.45, -2.35}, {-0.34, -0.3}, {2.43, 2.49}, LACQUER},
    {{-3.45, -2.35}, {-0.33, -0.3}, {0.18, 2.43}, LACQUER, SOLID},
    {{-2.96, -2.68}, {-0.335, -0.33}, {0.63, 2.13}, FROSTED},
    {{-3.37, -3.33}, {-0.39, -0.33}, {1.08, 1.43}, LACQUER},
};

constexpr Block FRONT_YARD[] = {
    {{-0.1, 2.6}, {-6.1, -1.6}, {0, 0.06}, GRANITE_SLABS},
    {{2.25, 5.5}, {-2.95, -0.3}, {0, 0.06}, GRANITE_SLABS}, // up to the cellar's light
    {{2.6, 5.8}, {-5.4, -2.95}, {0, 0.15}, GRANITE_SLABS},
    {{2.5, 5.8}, {-5.5, -5.4}, {0, 0.17}, GRANITE},
    {{2.5, 2.6}, {-5.5, -2.95}, {0, 0.17}, GRANITE},
    // Rose bed
    {{-1.6, -0.15}, {-6, -5.88}, {0, 0.3}, GRANITE},
    {{-1.6, -0.15}, {-1.92, -1.8}, {0, 0.3}, GRANITE},
    {{-1.6, -1.48}, {-5.88, -1.92}, {0, 0.3}, GRANITE},
    {{-0.27, -0.15}, {-5.88, -1.92}, {0, 0.3}, GRANITE},
    {{-1.48, -0.27}, {-5.88, -1.92}, {0, 0.25}, SOIL},
    {{-3.1, -1.6}, {-6, -1.5}, {0, 0.055}, GRAVEL},
    // Firewood
    {{9, 10.6}, {0, 3.6}, {0, 0.1}, DARK},
    {{9.05, 10.55}, {0.05, 3.55}, {0.1, 1.5}, FIREWOOD, SOLID},
    {{9, 9.08}, {0, 0.08}, {0, 1.8}, DARK_WOOD},
    {{9, 9.08}, {3.52, 3.6}, {0, 1.8}, DARK_WOOD},
    {{10.52, 10.6}, {0, 0.08}, {0, 2}, DARK_WOOD},
    {{10.52, 10.6}, {3.52, 3.6}, {0, 2}, DARK_WOOD},
    {{9.1, 10.4}, {6, 9.8}, {0, 0.1}, DARK},
    {{9.15, 10.35}, {6.05, 9.75}, {0.1, 1.2}, FIREWOOD, SOLID},
};

// Nobody is put down there: the canopy, the winter garden and the pool.
constexpr struct {
    Range e, n;
} TAKEN[] = {{{-5.6, 2.55}, {-2.4, -0.3}}, {{3.9, WEST}, {SOUTH, SOUTH + GLASS_DEPTH}},
    {{7.9, 10.7}, {SOUTH + 5.1, SOUTH + 7.9}}};

// From here on n begins at the back wall.
constexpr Range DOOR{2.4, 3.3};
constexpr Block WINTER_GARDEN[] = {
    {{3.9, WEST}, {0, GLASS_DEPTH}, {0, FLOOR_Y}, LIGHT_TILES, SOLID},
    {{3.9, WEST}, {3.78, 3.8}, {FLOOR_Y, 2.55}, GLASS, SOLID},
    {{3.9, WEST}, {3.76, 3.8}, {FLOOR_Y, 0.4}, LACQUER},
    {{3.9, WEST}, {3.76, 3.8}, {2.49, 2.55}, LACQUER},
    {{WEST - 0.02, WEST}, {0, GLASS_DEPTH}, {FLOOR_Y, 2.55}, GLASS, SOLID},
    {{WEST - 0.03, WEST + 0.01}, {0, GLASS_DEPTH}, {FLOOR_Y, 0.4}, LACQUER},
    {{3.9, 3.92}, {0, DOOR.from}, {FLOOR_Y, 2.55}, GLASS, SOLID},
    {{3.89, 3.93}, {0, DOOR.from}, {FLOOR_Y, 0.4}, LACQUER},
    {{3.9, 3.92}, {DOOR.to, GLASS_DEPTH}, {FLOOR_Y, 2.55}, GLASS, SOLID},
    {{3.89, 3.93}, {DOOR.to, GLASS_DEPTH}, {FLOOR_Y, 0.4}, LACQUER},
    {{3.89, 3.93}, DOOR, {2.43, 2.55}, LACQUER},
    {{5.575, 6.575}, {0.1, 0.7}, {FLOOR_Y, 0.335}, MAT},
    {{3.5, 3.9}, {DOOR.from - 0.1, DOOR.to + 0.1}, {0, 0.18}, GRANITE},
};
constexpr Vector2 GLASS_POSTS[] = {{3.935, 0.035}, {WEST - 0.035, 0.035}, {3.935, 3.765}, {WEST - 0.035, 3.765},
    {3.935, DOOR.from - 0.035}, {3.935, DOOR.to + 0.035}, {(3.9 + WEST) / 2, 3.765}, {WEST - 0.035, 1.9}};

constexpr Block TERRACE[] = {
    {{-0.1, 1.35}, {0, 0.7}, {0, 0.06}, DARK_SLABS}, // round the cellar's light
    {{2.65, 3.9}, {0, 0.7}, {0, 0.06}, DARK_SLABS},
    {{-0.1, 3.9}, {0.7, 3.3}, {0, 0.06}, DARK_SLABS},
    {{0.3, 3.9}, {3.3, 7.9}, {0, 0.06}, PALE_SLABS},
};

} // namespace

static void build(GardenWorks& works, const Block& block, double south = 0)
{
    const Vector3 a = GreenGarden::at(block.e.from, block.n.from + south, block.y.from),
                  b = GreenGarden::at(block.e.to, block.n.to + south, block.y.to), size = highest(a, b) - lowest(a, b);
    works.add_box(size, Transform::at((a + b) * 0.5f), block.stuff, block.body);
}

GreenGarden* GreenGarden::add_to(GameWorld& world)
{
    auto* house = world.child<TemplateHouse>(HOUSE);
    if (!house) {
        warn("Gruenes Haus %s nicht in der Map gefunden.", MESH_NAME);
        return nullptr;
    }
    GreenGarden& garden = house->add<GreenGarden>();
    world.open_ground.enclosed.push_back([garden = Handle<GreenGarden>(garden)](Vector3 point, double margin) {
        return garden && garden->_is_taken(point, margin);
    });
    return &garden;
}

bool GreenGarden::_is_taken(Vector3 point, double margin) const
{
    const Vector3 own = to_local(point);
    return std::any_of(std::begin(TAKEN), std::end(TAKEN), [&](const auto& area) {
        const Vector3 a = at(area.e.to, area.n.to), b = at(area.e.from, area.n.from); // the lowest and the highest
        return own.x > a.x - margin && own.x < b.x + margin && own.z > a.z - margin && own.z < b.z + margin;
    });
}

Vector3 GreenGarden::at(double e, double n, double y)
{
    return {float(DEPTH / 2 - WALL - n), float(y), float(WIDTH / 2 - WALL - e)};
}

void GreenGarden::enter_world()
{
    GardenWorks works(*this);
    _build_front_yard(works);
    _build_terrace(works);
    works.has_roof = true;
    _build_entrances(works);
    _build_winter_garden(works);
    works.place();
}

void GreenGarden::_build_entrances(GardenWorks& works)
{
    for (const Block& block : ENTRANCES)
        build(works, block);
    constexpr double MIDDLE = (-5.6 + 2.55) / 2, LENGTH = 5.6 + 2.55, FRONT = -WALL - CANOPY_DEPTH;
    works.add_slope(at(MIDDLE, -WALL, CANOPY_BACK), at(MIDDLE, FRONT, CANOPY_FRONT), LENGTH, 0.08f, ROOF_TILES, SOLID);
    works.add_slope(
        at(MIDDLE, -WALL, CANOPY_BACK - 0.14), at(MIDDLE, FRONT + 0.05, CANOPY_FRONT - 0.14), LENGTH, 0.03f, GREY_WOOD);
    works.add_pipe(at(-5.6, -2.33, 2.5), at(2.55, -2.33, 2.5), 0.07f, METAL);
    works.add_pipe(at(-0.93, -2.33, 2.5), at(-0.93, -0.4, 2.3), 0.05f, METAL);
    works.add_pipe(at(-0.93, -0.4, 2.3), at(-0.93, -0.4), 0.05f, METAL);
    works.add_ramp(at(1.095, -1.95, 0.03), at(1.095, -1.2, FLOOR_Y), 2.19f);

    works.parts.copies.add("Stadt/tonne.glb", Transform::of(at(-0.41, -1.03, 0.03), {0, float(PI / 2), 0}),
        {.tint = {0.07, 0.07, 0.08}, .to = 90});
    works.parts.solid.add_box({0.74f, 0.96f, 0.62f}, Transform::at(at(-0.41, -1.03, 0.52)));

    const Vector3 scooter = at(2, -0.5, FLOOR_Y), bar = scooter + Vector3{0.24f, 0.88f, 0};
    works.add_box({0.55f, 0.03f, 0.12f}, Transform::at(scooter + UP * 0.08f), PINK);
    works.add_pipe(scooter + Vector3{0.24f, 0.08f, 0}, bar, 0.015f, PINK);
    works.add_pipe(bar - Vector3{0, 0, 0.2f}, bar + Vector3{0, 0, 0.2f}, 0.015f, DARK);
    for (float x : {-0.25f, 0.25f})
        works.add(make_sphere(0.05f, 12, 6), Transform::at(scooter + Vector3{x, 0.04f, 0}), DARK);

    const Vector3 heart = at(-2.82, -0.345, 1.73);
    for (float side : {-0.045f, 0.045f})
        works.add(make_sphere(0.055f, 12, 6), Transform::at(heart + Vector3{0, 0.03f, side}), BRICK);
    works.add_box({0.02f, 0.1f, 0.1f},
        Transform::from_axes({1, 0, 0}, {0, 0.7071f, 0.7071f}, {0, -0.7071f, 0.7071f}, heart - UP * 0.025f), BRICK);
    if (!works.parts.is_seen)
        return;
    Label3D& number = add<Label3D>("Hausnummer", "13");
    number.size = 96;
    number.metres_per_pixel = 0.0026f;
    number.color = {0.1, 0.17, 0.55};
    number.facing = Label3D::FIXED;
    number.is_lit = true;
    number.to = 60;
    number.position = at(0.2, -0.312, FLOOR_Y + 1.75);
    number.rotation.y = float(PI / 2);
}

// Its leaves have a colour of their own from spring to autumn.
void GreenGarden::_add_colored(const char* file, Vector3 foot, Vector3 scale, Color color)
{
    const Shared<const Model> model = has_display() ? Model::load(file) : nullptr;
    if (!model)
        return;
    Node3D& plant = adopt(build_model(*model));
    plant.position = foot;
    plant.scale = scale;
    for (Node& child : plant.children())
        if (auto* part = dynamic_cast<MeshInstance*>(&child); part && part->mesh)
            for (const Surface& surface : part->mesh->surfaces) {
                part->materials.push_back(nullptr);
                if (!surface.material || !surface.material->is_leaf)
                    continue;
                const Shared<Material> common = surface.material, own = share<Material>(*common);
                own->hook = &TREE_WIND;
                part->materials.back() = own;
                const auto follow_season = [this, common, own, color] {
                    const LeafFall* seasons = world_of(*this).part<LeafFall>();
                    own->picture = common->picture;
                    own->albedo = seasons && seasons->is_bare() ? WHITE : color;
                };
                follow_season();
                call_every(1, follow_season);
            }
}

void GreenGarden::_add_shrub(GardenWorks& works, Vector2 place, float radius, bool is_golden)
{
    const Vector3 foot = at(place.x, place.y), there = to_world(foot),
                  size{radius / 1.6f, radius * 0.7f, radius / 1.6f};
    if (is_golden)
        _add_colored("objects/Strauch/Bush-02.glb", foot, size, {1.9, 1.1, 0.4});
    else
        works.add_plant("Strauch/Bush-02.glb", foot, size);
    brush.push_back({.centre = {there.x, there.z}, .radius = radius, .height = 1.5 * radius});
}

void GreenGarden::_build_front_yard(GardenWorks& works)
{
    for (const Block& block : FRONT_YARD)
        build(works, block);
    works.add_slope(at(10.8, 1.8, 2), at(8.8, 1.8, 1.8), 4, 0.05f, SHED_ROOF);

    works.add_chair(at(3.05, -0.95, 0.06), float(-PI / 2 + 0.15));
    works.add_chair(at(4.25, -0.9, 0.06), float(-PI / 2 - 0.1));

    const Vector3 a = to_world(at(-1.6, -6)), b = to_world(at(-0.15, -1.8));
    brush.push_back(
        {.rect = {std::min(a.x, b.x), std::min(a.z, b.z), std::abs(a.x - b.x), std::abs(a.z - b.z)}, .height = 1.4});
    constexpr struct {
        float e, n, radius;
    } ROSES[] = {{-0.875f, -2.6f, 0.4f}, {-0.675f, -3.5f, 0.42f}, {-1.025f, -4.4f, 0.36f}, {-0.775f, -5.3f, 0.32f}};
    for (const auto& rose : ROSES)
        works.add_plant("Blumen/Rosen.glb", at(rose.e, rose.n, 0.25), Vector3{1, 1.3f, 1} * (rose.radius * 1.3f));
    constexpr struct {
        float e, n, height;
    } CANES[] = {{-1.175f, -2.4f, 2.4f}, {-0.575f, -3.1f, 2}, {-0.875f, -4, 1.6f}};
    for (const auto& cane : CANES) {
        const Vector3 foot = at(cane.e, cane.n, 0.3), top = at(cane.e + 0.1f, cane.n - 0.2f, 0.3f + cane.height);
        works.add_pipe(foot, top, 0.015f, LEAF);
        for (int i = 0; i < 5; ++i) {
            const Vector3 place = mix(foot, top, 0.35f + 0.15f * float(i));
            const float side = i % 2 ? -0.1f : 0.1f;
            works.add_plant("Strauch/Bush-04.glb", place + Vector3{0, -0.12f, side}, {0.1f, 0.17f, 0.1f});
            if (i > 1)
                works.add(make_ball({0.06f, 0.055f, 0.06f}, 8, 6),
                    Transform::at(place + Vector3{0.05f, 0.08f, 1.6f * side}), ROSE);
        }
    }
    for (Vector2 place : {Vector2{-1.25, -5.6}, {-0.5, -5.5}, {-1.2, -2.2}})
        works.add_plant("Blumen/Lavendel.glb", at(place.x, place.y, 0.25), {0.3f, 0.5f, 0.45f});
    works.add_plant("Blumen/Ringelblumen.glb", at(-0.5, -4.9, 0.25), {0.25f, 0.45f, 0.35f}, {1, 0.6, 0.75});
    const Vector3 frog = at(-0.775, -5, 0.25);
    works.add(make_ball({0.13f, 0.13f, 0.13f}, 12, 8), Transform::at(frog + UP * 0.14f), FROG);
    works.add(make_ball({0.1f, 0.08f, 0.1f}, 12, 8), Transform::at(frog + UP * 0.33f), FROG);
    for (float side : {-0.05f, 0.05f})
        works.add(make_ball({0.03f, 0.025f, 0.03f}, 8, 6), Transform::at(frog + Vector3{0.06f, 0.4f, side}), FROG);

    constexpr Vector2 POTS[] = {{3.3, -3.4}, {3.7, -3.2}, {3.5, -3.8}, {4.1, -3.5}, {3.1, -4.1}};
    for (int i = 0; i < 5; ++i) {
        const float radius = 0.14f + 0.03f * float(i % 3);
        works.add_pot(at(POTS[i].x, POTS[i].y, 0.15), radius, 1.6f * radius, {1.1 * radius, 1.4 * radius});
    }
    works.add(make_torus(0.28f, 0.34f, 24, 6), Transform::at(at(4.8, -4.4, 0.18)), HOSE);

    const Vector3 maple = at(7.05, -6.2);
    works.add_round(maple, 0.07f, 1.1f, 1.1f, SOIL, 32);
    for (int i = 0; i < 16; ++i) {
        const float turn = float(i * TAU / 16);
        works.add_box({0.1f, 0.12f, 0.412f},
            Transform::of(maple + Vector3{std::cos(turn) * 1.1f, 0.06f, -std::sin(turn) * 1.1f}, {0, turn, 0}), BRICK);
    }
    works.parts.solid.add_cylinder(0.12f, 1.6f, Transform::at(maple + UP * 0.8f));
    _add_colored("objects/Baum/Tree-01-3.glb", maple, {0.31f, 0.34f, 0.31f}, {2.3, 0.8, 0.4});

    _add_shrub(works, {10.2, -8}, 0.9f, true);
    _add_shrub(works, {8.6, -7.4}, 0.7f);
    _add_shrub(works, {5.2, -6.6}, 0.65f);
    _add_shrub(works, {10.6, -3.5}, 0.8f, true);
    const Vector3 cypress = at(9.4, -1.2), there = to_world(cypress);
    works.add_plant("Strauch/Thuja-01.glb", cypress, {0.65f, 1.27f, 0.65f});
    brush.push_back({.centre = {there.x, there.z}, .radius = 0.42, .height = 2.8});
}

void GreenGarden::_build_winter_garden(GardenWorks& works)
{
    for (const Block& block : WINTER_GARDEN)
        build(works, block, SOUTH);
    auto roof = [](double n) { return ROOF_BACK + (ROOF_FRONT - ROOF_BACK) * n / GLASS_DEPTH; };
    for (Vector2 post : GLASS_POSTS)
        build(works,
            {Range::around(post.x, 0.035), Range::around(post.y, 0.035), {FLOOR_Y, roof(post.y)}, LACQUER, SOLID},
            SOUTH);
    constexpr double PANE = GLASS_DEPTH / 4;
    for (double e : {3.91, WEST - 0.01}) // gables, lower from pane to pane
        for (int i = 0; i < 3; ++i)
            build(works, {Range::around(e, 0.01), {i * PANE, (i + 1) * PANE}, {2.55, roof((i + 1) * PANE)}, GLASS},
                SOUTH);
    constexpr double MIDDLE = (3.9 + WEST) / 2, BEYOND = SOUTH + GLASS_DEPTH + 0.1;
    works.add_slope(at(MIDDLE, SOUTH, 2.97), at(MIDDLE, BEYOND, 2.54), float(WEST - 3.9 + 0.1), 0.02f, GLASS, SOLID);
    for (int i = 0; i < 4; ++i) {
        const double e = 3.965 + (WEST - 3.9 - 0.13) * i / 3;
        works.add_slope(at(e, SOUTH, 3.01), at(e, BEYOND, 2.58), 0.07f, 0.08f, LACQUER);
    }

    const HouseDoor::Look glass
        = works.parts.is_seen ? HouseDoor::Look{works.look(GLASS_DOOR), works.look(METAL)} : HouseDoor::Look();
    auto door = make<HouseDoor>("Wintergartentuer", Vector2{DOOR.length(), 2.11}, -1, glass);
    door->position = at(3.91, SOUTH + DOOR.to, FLOOR_Y);
    adopt(std::move(door)); // its body is placed where it stands now
    works.add_ramp(at(3.1, SOUTH + DOOR.middle(), 0.03), at(3.95, SOUTH + DOOR.middle(), FLOOR_Y), 0.9f);

    for (Vector2 pot : {Vector2{WEST - 0.4, 3.4}, {4.3, 3.4}, {WEST - 0.4, 1.9}})
        works.add_pot(at(pot.x, SOUTH + pot.y, FLOOR_Y), 0.2f, 0.35f, {0.35, 0.8});
    const Vector3 table = at(MIDDLE, SOUTH + 2.4, FLOOR_Y);
    works.add_round(table, 0.7f, 0.04f, 0.04f, METAL);
    works.add_round(table + UP * 0.7f, 0.03f, 0.4f, 0.4f, LACQUER, 24);
}

void GreenGarden::_build_terrace(GardenWorks& works)
{
    for (const Block& block : TERRACE)
        build(works, block, SOUTH);
    const Vector3 parasol = at(1.8, SOUTH + 1.8);
    works.add_round(parasol, 0.08f, 0.25f, 0.25f, DARK);
    works.add_round(parasol, 2.4f, 0.025f, 0.025f, METAL, 8);
    works.add(make_cylinder(1.5f, 0.06f, 0.45f, 8, false), Transform::at(parasol + UP * 2.2f), UMBRELLA);

    const Vector3 table = at(1.9, SOUTH + 1.75);
    works.add_round(table, 0.72f, 0.04f, 0.04f, METAL);
    works.add_round(table + UP * 0.72f, 0.03f, 0.55f, 0.55f, LACQUER, 24);
    works.parts.walk.add_cylinder(0.55f, 0.75f, Transform::at(table + UP * 0.375f));
    works.add_chair(at(2.75, SOUTH + 1.75, 0.06), float(PI));
    works.add_chair(at(1.05, SOUTH + 1.95, 0.06), 0);

    const Vector3 grill = at(1.2, SOUTH + 6, 0.06);
    works.parts.copies.add("Stadt/grill.glb", Transform::at(grill), {.to = 90});
    works.parts.solid.add_cylinder(0.3f, 0.5f, Transform::at(grill + UP * 0.75f));

    constexpr float RADIUS = 1.3f, HEIGHT = 0.76f;
    const Vector3 pool = at(9.3, SOUTH + 6.5);
    for (int i = 0; i < 20; ++i) {
        const float turn = float(i * TAU / 20);
        works.add_box({0.05f, HEIGHT, 0.4284f},
            Transform::of(pool + Vector3{std::cos(turn) * RADIUS, HEIGHT / 2, -std::sin(turn) * RADIUS}, {0, turn, 0}),
            POOL_WALL, SOLID);
    }
    works.add(make_torus(RADIUS - 0.04f, RADIUS + 0.05f, 32, 8), Transform::at(pool + UP * HEIGHT), POOL_RIM);
    works.add_round(pool, 0.61f, RADIUS - 0.02f, RADIUS - 0.02f, WATER, 32);

    _add_shrub(works, {4.6, SOUTH + 7.6}, 0.6f);
    _add_shrub(works, {6.8, SOUTH + 7.7}, 0.55f);
    _add_shrub(works, {10.6, SOUTH + 1.5}, 0.7f);
}
