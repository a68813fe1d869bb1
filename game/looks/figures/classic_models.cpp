#include "game/looks/figures/classic_models.h"

#include "base/text.h"
#include "files/content.h"
#include "game/looks/figures/uniforms.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"

#include <algorithm>

static constexpr const char* BIN_FIGURE = "characters/abfalleimer.glb";
static constexpr const char* KNEELING_FIGURE = "characters/posen/soldat_kniend_uniform.glb";

static Color times(Color c, double factor) { return {c.r * factor, c.g * factor, c.b * factor}; }
static Color darkened(Color c) { return times(c, 0.45); }

static Shared<Material> plain(Color color, double roughness = 0.8)
{
    auto material = share<Material>();
    material->albedo = color;
    material->roughness = static_cast<float>(roughness);
    return material;
}

Shared<Material> ClassicModels::team_material(Color team_color)
{
    Shared<Material> material = plain(team_color, 0.5);
    material->name = TEAM_COLOR; // helmets made here can be painted again, too
    material->emission = team_color;
    material->emission_energy = 0.35f;
    return material;
}

void ClassicModels::recolor(Node& model, const std::vector<Paint>& paints)
{
    if (auto* part = dynamic_cast<MeshInstance*>(&model); part && part->mesh) {
        part->materials.resize(part->mesh->surfaces.size());
        for (std::size_t i = 0; i < part->materials.size(); ++i) {
            const Shared<Material>& own = part->mesh->surfaces[i].material;
            auto paint = std::find_if(
                paints.begin(), paints.end(), [&own](const Paint& p) { return own && own->name == p.name; });
            if (paint != paints.end())
                part->materials[i] = paint->material;
        }
    }
    for (Node& child : model.children())
        recolor(child, paints);
}

static Owned<Node3D> load(const std::string& path, const char* root_name, Box3& bounds)
{
    Shared<const Model> model = has_content(path) ? Model::load(path) : nullptr;
    if (!model)
        return nullptr;
    bounds = model->bounds();
    auto root = make<Node3D>(root_name);
    root->adopt(build_model(*model));
    return root;
}

Owned<Node3D> ClassicModels::load_colored(const std::string& path, const char* root_name, Color color, Color team_color)
{
    Box3 bounds;
    Owned<Node3D> root = load(path, root_name, bounds);
    if (root)
        recolor(*root,
            {{"Spielerfarbe", plain(color)}, {"Spielerfarbe_dunkel", plain(darkened(color))},
                {TEAM_COLOR, team_material(team_color)}});
    return root;
}

// A model file as a figure. What is about as tall as a person keeps its size where that is wanted.
static Owned<Node3D> load_figure(const std::string& path, bool keeps_size)
{
    Box3 bounds;
    Owned<Node3D> root = load(path, "Custom", bounds);
    if (!root)
        return nullptr;
    Node3D& model = *root->find<Node3D>();
    const float height = bounds.size().y;
    if (keeps_size && height >= 1.4f && height <= 2.2f) {
        model.position = {0, -bounds.low.y, 0};
    } else if (height > 0.001f) {
        const float size = static_cast<float>(ClassicModels::FIGURE_HEIGHT) / height;
        const Vector3 middle = bounds.middle();
        model.scale = {size, size, size};
        model.position = Vector3{-middle.x, -bounds.low.y, -middle.z} * size;
    }
    return root;
}

Owned<Node3D> ClassicModels::build_plain(const std::string& path) { return load_figure(path, false); }

Owned<Node3D> ClassicModels::build_fitted(const std::string& path, double length)
{
    Box3 bounds;
    Owned<Node3D> root = load(path, "", bounds);
    if (!root)
        return nullptr;
    const Vector3 size = bounds.size();
    const float longest = std::max({size.x, size.y, size.z});
    if (longest > 0.001f) {
        Node3D& model = *root->find<Node3D>();
        const float scale = static_cast<float>(length) / longest;
        model.scale = {scale, scale, scale};
        model.position = bounds.middle() * -scale;
    }
    return root;
}

// ---- Figures without a file: rows of shapes, each in its material ----

namespace {

struct Piece {
    Surface shape;
    Vector3 place;
    Vector3 turn; // degrees
    Shared<Material> material;
};

Owned<Node3D> assemble(const char* name, std::vector<Piece> pieces)
{
    auto mesh = share<Mesh>();
    for (Piece& piece : pieces) {
        auto same = std::find_if(mesh->surfaces.begin(), mesh->surfaces.end(),
            [&piece](const Surface& surface) { return surface.material == piece.material; });
        if (same == mesh->surfaces.end()) {
            same = mesh->surfaces.insert(mesh->surfaces.end(), Surface());
            same->material = piece.material;
        }
        same->add(piece.shape, Transform::of(piece.place, piece.turn * static_cast<float>(radians(1))));
    }
    auto root = make<Node3D>(name);
    root->add<MeshInstance>("Teile", mesh);
    return root;
}

Surface dome(float radius) { return make_sphere(radius, 24, 12, true); }

Owned<MeshInstance> helmet(float radius, float base, Color team_color)
{
    Surface shape;
    shape.add(dome(radius), Transform::of({}, {}, {1, 1.2f, 1}));
    shape.material = ClassicModels::team_material(team_color);
    auto node = make<MeshInstance>("Helmet", share<Mesh>(std::move(shape)));
    node->position = {0, base, 0};
    return node;
}

Owned<Node3D> build_soldier(Color color, Color team_color)
{
    const Shared<Material> cloth = plain(color), dark = plain(darkened(color)), skin = plain(ClassicModels::SKIN);
    const Shared<Material> trousers = plain({0.2, 0.22, 0.2}), boots = plain({0.07, 0.07, 0.07});
    const Shared<Material> metal = plain({0.12, 0.13, 0.14}, 0.4), visor = plain({0.05, 0.05, 0.05}, 0.2);
    std::vector<Piece> pieces = {
        {make_box({0.44f, 0.1f, 0.24f}), {0, 0.9f, 0}, {}, dark}, // belt
        {make_box({0.46f, 0.55f, 0.26f}), {0, 1.2f, 0}, {}, cloth},
        {make_box({0.48f, 0.36f, 0.3f}), {0, 1.22f, 0}, {}, dark}, // vest
        {make_box({0.12f, 0.1f, 0.05f}), {-0.12f, 1.12f, -0.17f}, {}, cloth},
        {make_box({0.12f, 0.1f, 0.05f}), {0.12f, 1.12f, -0.17f}, {}, cloth},
        {make_box({0.14f, 0.1f, 0.16f}), {0, 1.52f, 0}, {}, skin},
        {make_ball({0.14f, 0.15f, 0.14f}), {0, 1.64f, 0}, {}, skin},
        {make_box({0.2f, 0.04f, 0.03f}), {0, 1.66f, -0.13f}, {}, visor},
        {make_box({0.12f, 0.12f, 0.42f}), {0.27f, 1.3f, -0.16f}, {-15, -12, 0}, cloth},
        {make_box({0.12f, 0.12f, 0.42f}), {-0.2f, 1.3f, -0.22f}, {-15, 25, 0}, cloth},
        {make_box({0.07f, 0.1f, 0.75f}), {0.08f, 1.3f, -0.45f}, {}, metal}, // rifle
        {make_box({0.04f, 0.12f, 0.08f}), {0.08f, 1.2f, -0.35f}, {}, metal},
    };
    for (float side : {-1.f, 1.f}) {
        pieces.push_back({make_box({0.17f, 0.78f, 0.2f}), {0.11f * side, 0.47f, 0}, {}, trousers});
        pieces.push_back({make_box({0.19f, 0.12f, 0.28f}), {0.11f * side, 0.06f, -0.04f}, {}, boots});
    }
    Owned<Node3D> root = assemble("Soldier", std::move(pieces));
    root->adopt(helmet(0.17f, 1.68f, team_color));
    return root;
}

Owned<Node3D> build_bin()
{
    const Shared<Material> metal = plain({0.2, 0.22, 0.25}, 0.6), green = plain({0.1, 0.4, 0.2}, 0.7);
    const Shared<Material> white = plain({0.95, 0.95, 0.95}, 0.6), black = plain({0.02, 0.02, 0.03}, 1);
    const Surface bar = make_box({0.15f, 0.028f, 0.02f});
    return assemble("Bin",
        {
            {make_box({0.08f, 1.55f, 0.08f}), {-0.4f, 0.775f, 0}, {}, metal},
            {make_box({0.08f, 1.55f, 0.08f}), {0.4f, 0.775f, 0}, {}, metal},
            {make_cylinder(0.3f, 0.3f, 0.8f, 28), {0, 0.8f, 0}, {}, green},
            {make_cylinder(0.32f, 0.32f, 0.05f, 28), {0, 1.2f, 0}, {}, metal},
            {make_cylinder(0.2f, 0.2f, 0.02f, 28), {0, 1.215f, 0}, {}, black},
            {make_box({1, 0.04f, 0.85f}), {0, 1.57f, 0}, {-6, 0, 0}, metal}, // roof
            {make_box({0.3f, 0.3f, 0.02f}), {0, 0.82f, -0.305f}, {}, white}, // sign
            {make_box({0.26f, 0.26f, 0.02f}), {0, 0.82f, -0.31f}, {}, green},
            {bar, {0, 0.777f, -0.318f}, {}, white},
            {bar, {-0.037f, 0.842f, -0.318f}, {0, 0, 60}, white},
            {bar, {0.037f, 0.842f, -0.318f}, {0, 0, -60}, white},
        });
}

// Rows from the top; a letter names the colour, a blank is empty.
constexpr const char* VOXEL_ROWS[] = {
    "  HHHHH  ",
    " HHHHHHH ",
    " HSSSSSH ",
    "  SESES  ",
    "  SSSSS  ",
    "   SSS   ",
    " BBBBBBB ",
    "BBBBBBBBB",
    "BB BBB BB",
    "BB BBB BB",
    "SS DDD SS",
    "  PPPPP  ",
    "  PP PP  ",
    "  PP PP  ",
    "  PP PP  ",
    "  KK KK  ",
};
constexpr int VOXEL_DEPTH = 3;

Owned<Node3D> build_voxel(Color color, Color team_color)
{
    constexpr int ROWS = std::size(VOXEL_ROWS);
    const float edge = static_cast<float>(ClassicModels::FIGURE_HEIGHT) / ROWS;
    std::vector<InstancedMesh::Instance> cubes;
    for (int row = 0; row < ROWS; ++row)
        for (int column = 0; VOXEL_ROWS[row][column]; ++column)
            for (int layer = 0; layer < VOXEL_DEPTH; ++layer) {
                Color tint;
                switch (VOXEL_ROWS[row][column]) {
                case 'H': tint = team_color; break;
                case 'E': tint = layer == 0 ? Color{0.05, 0.05, 0.08} : ClassicModels::SKIN; break;
                case 'S': tint = ClassicModels::SKIN; break;
                case 'B': tint = color; break;
                case 'D': tint = {0.25, 0.17, 0.1}; break;
                case 'P': tint = {0.18, 0.2, 0.3}; break;
                case 'K': tint = {0.08, 0.08, 0.08}; break;
                default: continue;
                }
                const Vector3 place{(column - 4) * edge, (ROWS - row - 0.5f) * edge, (layer - 1) * edge};
                cubes.push_back({Transform::at(place), tint, {}});
            }
    Surface cube = make_box(Vector3{1, 1, 1} * (0.98f * edge));
    cube.material = plain(WHITE, 0.9);
    auto root = make<Node3D>("");
    root->add<InstancedMesh>("Voxel", share<Mesh>(std::move(cube))).set(std::move(cubes));
    return root;
}

} // namespace

// Anything with a folder or an ending is a file of the packaged content.
static bool is_model_path(std::string_view figure) { return figure.find_first_of("/.") != figure.npos; }

bool ClassicModels::is_soldier(std::string_view figure)
{
    return figure != NetConfig::FIGURE_BIN && figure != NetConfig::FIGURE_VOXEL && !is_model_path(figure);
}

Owned<Node3D> ClassicModels::build(const Order& order)
{
    Owned<Node3D> root;
    if (order.figure == NetConfig::FIGURE_BIN) {
        root = load_colored(BIN_FIGURE, "Bin", order.color, order.team_color);
        return root ? std::move(root) : build_bin();
    }
    if (order.figure == NetConfig::FIGURE_VOXEL)
        return build_voxel(order.color, order.team_color);
    if (is_model_path(order.figure)) {
        root = load_figure(order.figure, true);
        if (root && order.with_helmet)
            root->adopt(helmet(0.2f, float(FIGURE_HEIGHT) - 0.1f, order.team_color));
        if (root)
            return root;
        warn("Figur %s nicht gefunden, nehme Soldat.", order.figure);
    }
    root = load_colored(RIG_FIGURE, "Soldier", order.color, order.team_color);
    if (!root)
        return build_soldier(order.color, order.team_color);
    Uniforms::apply(*root, order.uniform);
    return root;
}

Owned<Node3D> ClassicModels::build_kneeling(Color color, Color team_color, int uniform)
{
    Owned<Node3D> root = load_colored(KNEELING_FIGURE, "Kneeling", color, team_color);
    if (root && uniform >= 0)
        Uniforms::apply(*root, uniform);
    return root;
}
