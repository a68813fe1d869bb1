#include "game/maps/town/far_woods.h"

#include "game/core/map_object.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/plant_rule.h"
#include "math/placing.h"
#include "math/polygon.h"
#include "math/scalar.h"
#include "math/squares.h"
#include "models/material.h"
#include "models/texture.h"
#include "render/mesh_instance.h"
#include "render/visual_cell.h"

#include <map>

namespace {

constexpr double SPACING = 9.5, CELL = 32; // metres
constexpr float FROM = 125, FADE = 25;     // a little inside of where the last real trees stand

// One of four trees in the picture, in the lower row as winter leaves it.
const SurfaceHook TREES{"far_woods", "", R"(
uniform sampler2D trees;
uniform vec4 flowers; // 0 in winter; how far autumn has come
void surface(inout Surface s)
{
#ifndef DEPTH_ONLY
    vec2 at = vec2((v_texture.x + v_numbers.x) * 0.25, (v_texture.y + 1.0 - flowers.x) * 0.5);
    vec4 tree = texture(trees, at);
    s.albedo *= 3.0 * to_linear(tree.rgb);
    if (v_numbers.x < 2.5) // all but the spruce
        s.albedo *= mix(vec3(1.0), vec3(2.6, 1.3 - 0.25 * v_numbers.x, 0.3), flowers.x * flowers.y);
    s.alpha = tree.a;
    s.normal = normalize(vec3(0.0, 1.0, 0.0) - 0.6 * camera_forward.xyz);
    s.rough = 1.0;
    if (weather_snow() > 0.0)
        lay_snow(s, 0.7 * weather_snow() * smoothstep(0.25, 0.6, dot(tree.rgb, vec3(0.7, 1.0, 0.4)) + 0.3 - 0.3 * v_texture.y));
#endif
})"};

// A card that always faces the camera.
Shared<Mesh> tree(const Shared<Material>& leaves)
{
    constexpr float EDGE = 0.01f;
    Surface card;
    card.places = {{-0.5f, 0, 0}, {-0.5f, 1, 0}, {0.5f, 1, 0}, {0.5f, 0, 0}};
    card.texture_places = {{EDGE, 1 - EDGE}, {EDGE, EDGE}, {1 - EDGE, EDGE}, {1 - EDGE, 1 - EDGE}};
    card.normals.assign(4, UP);
    card.indices = {0, 1, 2, 0, 2, 3};
    card.material = leaves;
    return share<Mesh>(std::move(card));
}

} // namespace

void add_far_woods(Node& world, const Array& outlines)
{
    if (!world.has_display())
        return;
    const Shared<Material>& leaves = map_material(world, "far_woods");
    leaves->hook = &TREES;
    leaves->blend = Material::CUT_OUT;
    leaves->is_leaf = true;
    leaves->facing = Material::UPRIGHT_TO_CAMERA;
    const Shared<Texture> picture = Texture::load("textures/wald_fern.png");
    if (picture)
        picture->is_cut_out = true;
    leaves->set("trees", picture);
    leaves->set("flowers", 1);
    const Shared<Mesh> mesh = tree(leaves);
    std::map<Square, std::vector<InstancedMesh::Instance>> cells;
    for (const Value& value : outlines) {
        const Array numbers = value.array();
        Outline outline;
        for (int i = 0; i + 1 < numbers.size(); i += 2)
            outline.push_back({numbers[i].number(), numbers[i + 1].number()});
        for (auto [i, k] : squares_in(bounds_of(outline), SPACING)) {
            const Vector2 grid{double(i), double(k)};
            const Vector2 at = (grid + Vector2{PlantRule::hash(grid, 1), PlantRule::hash(grid, 2)} * 0.8) * SPACING;
            if (!contains(outline, at))
                continue;
            const double roll = PlantRule::hash(grid, 3), stand = PlantRule::noise(at, 70, 4);
            const int kind = roll < 0.5 * stand ? 3 : int(PlantRule::hash(grid, 6) * 3); // the last one is a spruce
            const float tall = float((kind == 3 ? 13.5 : 11.5) + 4 * PlantRule::hash(grid, 5));
            cells[square_at(at, CELL)].push_back(
                {.place = Transform::of(lifted(at, GROUND_Y), {}, {tall * float(0.7 + 0.2 * roll), tall, 1}),
                    .tint = WHITE.darkened(0.3 * PlantRule::hash(grid, 7)),
                    .numbers = {float(kind), 0, 0, 0}});
        }
    }
    VisualCells woods;
    for (auto& [square, trees] : cells) {
        Owned<InstancedMesh> copies = make<InstancedMesh>("", mesh);
        copies->set(std::move(trees));
        copies->from = FROM;
        copies->fade = FADE;
        copies->shadow = Visual::NONE;
        Owned<VisualCell>& cell = woods[square];
        cell = make<VisualCell>("Waldrand");
        cell->add(std::move(copies));
    }
    place_quarters(world, std::move(woods), "Waldrand");
}
