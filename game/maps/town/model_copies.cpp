#include "game/maps/town/model_copies.h"

#include "base/letters.h"
#include "game/core/environment/street_lamps.h"
#include "game/core/graphics_settings.h"
#include "game/looks/figures/ground_shade.h"
#include "game/maps/town/field_cards.h"
#include "game/maps/town/map_materials.h"
#include "game/maps/town/model_boxes.h"
#include "game/maps/town/plant_rule.h"
#include "render/mesh_instance.h"
#include "render/visual_cell.h"

#include <cmath>
#include <map>
#include <optional>
#include <tuple>

struct ModelCopies::Groups {
    using Key = std::tuple<std::string, int, int, double, float>;
    std::map<Key, std::vector<InstancedMesh::Instance>> groups;
};

// Awnings are white or wet, what lies below stays dry; so do the logs of a fire, and animals shake off the snow.
static float dry_below(const std::string& file)
{
    if (file.starts_with("zeitreise/dinge/Lagerfeuer") || file.starts_with("zeitreise/tiere/"))
        return 99; // on hills, too
    for (const char* dry : {"Stadt/kaffeetafel", "Stadt/kraehen", "Stadt/marktstand", "Stadt/pavillon",
             "Stadt/wartehaus", "zeitreise/gebaeude/Stall_Empty"})
        if (file.starts_with(dry))
            return 2;
    // Bags that are white on each layer seem to float; the other is what one sleeps on.
    return file == "Stadt/sandsaecke.glb" ? 0.74f : file == "Stadt/zelt.glb" ? 0.22f : 0;
}

constexpr std::string_view OF_SNOW_ALONE = "Stadt/schnee";

static void weather(const Model& model, const std::string& file)
{
    const float hub = file == "Stadt/windrad.glb" ? 68 : file == "Stadt/muehlenfluegel.glb" ? 12.8f : 0;
    for (const Shared<Material>& material : model.materials)
        if (!material->hook && (material->blend == Material::SOLID || material->blend == Material::CUT_OUT)) {
            material->hook = file.starts_with("Baum/") || file.starts_with("Strauch/Schilf") ? &TREE_WIND
                : hub > 0                                                                    ? &ROTOR
                : file.starts_with(OF_SNOW_ALONE)                                            ? &OF_SNOW
                : material->name == "Wäsche"                                                 ? &WASHING
                                                                                             : &OPEN_AIR;
            material->set("dry", dry_below(file));
            if (material->name == "Rinde")
                material->switches = "ROUND";
            if (hub > 0)
                material->set("hub", hub);
            if (is_one_of(file,
                    {"Stadt/busschrift.glb", "Stadt/kanaldeckel.glb", "Gras/Dreissig.glb", "Gras/Kreide.glb",
                        "Gras/Teernaht.glb"}))
                material->depth_offset = 1; // as the road below has, which would hide it from high above
        }
}

// No two plants are alike: one is yellower or darker.
static Color own_tint(const InstancedMesh::Instance& plant)
{
    const Vector2 at{plant.place.place().x, plant.place.place().z};
    const double light = 0.84 + 0.16 * PlantRule::hash(at, 11), warm = PlantRule::hash(at, 12);
    const Color own = plant.tint;
    return {own.r * light * (0.80 + 0.20 * warm), own.g * light, own.b * light * (1 - 0.20 * warm)};
}

// Lamps of all kinds share one material: the day decides how bright they are together. So do beds, which follow the
// year.
static void join_materials(const Model& model, const Node& where)
{
    static constexpr struct {
        const char *name, *shared;
    } SHARED[] = {{"Fensterlicht", "lit_window"}, {"Laubstreu", "swept_leaves"}, {"Lichtschein", "lamplight"},
        {"Pfütze", "puddle"}, {"Schneeschein", "snowlight"}, {"Schneespur", "wheel_lines"}};
    for (const Shared<Mesh>& mesh : model.meshes)
        for (Surface& surface : mesh->surfaces) {
            const std::string name = surface.material ? surface.material->name : "";
            if (name == "Laternenlicht")
                surface.material = StreetLamps::glow(where.tree());
            else if (name == "Beet")
                surface.material = bed_flowers(where);
            for (const auto& [own, shared] : SHARED)
                if (name == own)
                    surface.material = map_material(where, shared);
        }
}

// Houses have ground of their own, and what is flat or hangs throws none.
static std::optional<ShadeOf> shade_of(const Box3& box, bool is_plant, bool is_tree)
{
    const Vector3 size = box.size();
    if (size.y < 0.4f || std::max(size.x, size.z) > 14 || box.low.y > 0.3f)
        return {};
    ShadeOf shade{box};
    if (is_plant)
        shade.to = 0.9f * size.y;
    if (is_tree) {
        shade.from = 0.4f * size.y;
        shade.reach = 0.2f;
    }
    return shade;
}

// A mesh of its own: others of the model stand in the street.
static Shared<Mesh> lit_like(const Material& surroundings, const Mesh& mesh)
{
    auto lit = share<Mesh>(mesh);
    for (Surface& surface : lit->surfaces) {
        surface.material = share<Material>(*surface.material);
        surface.material->hook = surroundings.hook;
        surface.material->values = surroundings.values;
    }
    for (Mesh::Far& far : lit->far_versions)
        far.mesh = lit_like(surroundings, *far.mesh);
    return lit;
}

ModelCopies::ModelCopies(bool is_seen, float cell) : _is_seen(is_seen), _cell(cell), _groups(make<Groups>()) {}
ModelCopies::~ModelCopies() = default;

void ModelCopies::add(const std::string& file, const Transform& place, const Look& look)
{
    if (!_is_seen)
        return;
    Vector3 at = place.place();
    int x = static_cast<int>(std::floor(at.x / _cell)), z = static_cast<int>(std::floor(at.z / _cell));
    auto& group = _groups->groups[{file, x, z, look.vegetation, look.to}];
    group.push_back({.place = place, .tint = look.tint});
    if (file.starts_with("Strauch/Bush") || file.starts_with("Baum/"))
        group.back().tint = own_tint(group.back());
}

void ModelCopies::place_in(Node& parent)
{
    std::map<double, VisualCells> cells; // by vegetation
    std::map<VisualCell*, std::vector<InstancedMesh::Instance>> shades;
    std::map<const Mesh*, Shared<Mesh>> below_roofs;
    for (auto& [key, instances] : _groups->groups) {
        auto& [file, x, z, vegetation, to] = key;
        Shared<const Model> model = Model::load("objects/" + file);
        if (!model)
            continue;
        if (file.find("_Innen_") == std::string::npos) // there it stays dry
            weather(*model, file);
        join_materials(*model, parent);
        const bool has_paint = model->find("Lack") != nullptr; // then glass and tyres keep their colour
        for (const Model::Part& part : model->parts) {
            if (!part.mesh)
                continue;
            Transform inside = model->place_of(part);
            std::vector<InstancedMesh::Instance> placed = instances;
            for (InstancedMesh::Instance& instance : placed)
                instance.place = instance.place * inside;
            if (has_paint && part.name != "Lack")
                for (InstancedMesh::Instance& instance : placed)
                    instance.tint = WHITE;
            Shared<Mesh> mesh = part.mesh;
            if (below_roof) {
                Shared<Mesh>& lit = below_roofs[part.mesh.get()];
                if (!lit)
                    lit = lit_like(*below_roof, *part.mesh);
                mesh = lit;
            }
            Owned<InstancedMesh> copies = make<InstancedMesh>("", mesh);
            copies->set(std::move(placed));
            copies->to = to;
            copies->layers = layers;
            copies->shadow_to = to * 0.4f; // from further off nobody sees it
            Owned<VisualCell>& cell = cells[vegetation][{x, z}];
            if (!cell)
                cell = make<VisualCell>("Modelle");
            cell->add(std::move(copies));
        }
        const Box3* box = model_box(parent, file); // without what its lamp lights of the ground
        if (const auto shade = shade_of(
                box && !file.starts_with(OF_SNOW_ALONE) ? *box : Box3(), vegetation > 0, file.starts_with("Baum/")))
            for (const InstancedMesh::Instance& instance : instances)
                shades[cells[vegetation][{x, z}].get()].push_back(ground_shade(*shade, instance.place));
    }
    for (auto& [cell, below] : shades) {
        below.shrink_to_fit();
        cell->add(ground_shades(std::move(below)));
    }
    for (auto& [vegetation, kept] : cells)
        if (vegetation > 0) // seen up to a distance of its own
            for (auto& [place, cell] : kept)
                GraphicsSettings::mark_vegetation(parent.adopt(std::move(cell)), vegetation);
        else
            place_quarters(parent, std::move(kept), "Modelle");
    _groups->groups.clear();
}
