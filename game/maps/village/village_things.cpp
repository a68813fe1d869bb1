#include "game/maps/village/village_things.h"

#include "base/text.h"
#include "files/content.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/looks/effects/fire.h"
#include "game/people/npc/quest_manager.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "physics/physics_body.h"
#include "render/mesh_instance.h"

#include <algorithm>

static Triangles solid_parts(const Model& model, const Transform& place)
{
    Triangles solid;
    for (const Model::Part& part : model.parts) {
        if (!part.mesh || part.name.starts_with("Roof") || part.name.starts_with("Window_Roof"))
            continue;
        for (const Surface& surface : part.mesh->surfaces)
            solid.add({surface.places, {surface.indices.begin(), surface.indices.end()}}, place * model.place_of(part));
    }
    return solid;
}

void VillageThings::model(const std::string& file, const Transform& place, bool is_solid, MapParts& parts)
{
    if (const std::string path = "objects/" + file; !has_content(path))
        return warn("Zeitreise: Datei fehlt: %s", path);
    parts.copies.add(file, place);
    if (const Shared<const Model> model = is_solid ? Model::load("objects/" + file) : nullptr)
        parts.solid.add(solid_parts(*model, place));
}

namespace {

struct Burning {
    double size, energy, range;
};

void burn(const Record& object, const Burning& usual, Vector3 place, MapParts& parts)
{
    if (!parts.is_seen)
        return;
    const double strength = clamp(object.number("staerke", 100), 1.0, 500.0) / 100;
    Fire& fire = parts.map.add<Fire>(usual.size * strength);
    fire.position = place;
    fire.light_energy = usual.energy * strength;
    fire.light_range = object.number("reichweite", usual.range);
    fire.flicker = clamp(object.number("flackern", 100), 0.0, 400.0) / 100;
}

} // namespace

void VillageThings::fire(const Record& object, const Transform& place, MapParts& parts)
{
    model("zeitreise/dinge/Lagerfeuer.gltf", place, false, parts);
    burn(object, {1, 2.4, 40}, place.place() + UP * 0.15f, parts);
}

void VillageThings::torch(const Record& object, const Transform& place, MapParts& parts)
{
    static constexpr const char* FILE = "zeitreise/gebaeude/Torch_Metal.gltf";
    model(FILE, place, true, parts);
    if (const Shared<const Model> torch = Model::load(std::string("objects/") + FILE))
        burn(object, {0.45, 1.4, 24}, place.place() + UP * (torch->bounds().high.y - 0.05f), parts);
}

namespace {

// Stands there only for those who have finished a quest.
class QuestCover : public Node3D {
public:
    QuestCover(std::string file, std::string quest, const Transform& place)
        : Node3D("Deckung")
        , _file(std::move(file))
        , _quest(std::move(quest))
    {
        set_local(place);
        is_shown = false;
    }

private:
    void enter_world() override
    {
        const Shared<const Model> model = Model::load("objects/" + _file);
        if (!model)
            return;
        _body = &add<StaticBody>(Shape(solid_parts(*model, {})), 0, "Kollision");
        if (has_display())
            adopt(build_model(*model));
        call_every(1, [this] {
            const QuestManager* quests = world_of(*this).part<QuestManager>();
            is_shown = quests && quests->client_quest_done(_quest);
            _body->layers = is_shown ? WORLD : 0;
        });
    }

    const std::string _file, _quest;
    StaticBody* _body = nullptr;
};

Transform place_of(const Record& object, float lift)
{
    const Vector2 at = point_of(object);
    return Transform::of(lifted(at, GROUND_Y + lift), {0, yaw_of(object), 0});
}

void build_bench(const Record& object, MapParts& parts, float lift)
{
    VillageThings::model("zeitreise/gebaeude/Bench.gltf", place_of(object, lift), true, parts);
}

void build_stall(const Record& object, MapParts& parts, float lift)
{
    VillageThings::model("zeitreise/gebaeude/Stall_Empty.gltf", place_of(object, lift), true, parts);
}

void build_fire(const Record& object, MapParts& parts, float lift)
{
    VillageThings::fire(object, place_of(object, lift), parts);
}

void build_torch(const Record& object, MapParts& parts, float lift)
{
    VillageThings::torch(object, place_of(object, lift), parts);
}

void build_cover(const Record& object, MapParts& parts, float lift)
{
    static constexpr struct {
        const char *kind, *file;
    } COVERS[] = {{"kiste", "gebaeude/Crate_Wooden.gltf"}, {"dunkelzelt", "dinge/zr_dunkelzelt.glb"},
        {"fass", "gebaeude/Barrel.gltf"}, {"heu_eckig", "dinge/Heuballen_eckig.gltf"},
        {"heu_rund", "dinge/Heuballen_rund.gltf"}, {"karren", "gebaeude/Prop_Wagon.gltf"},
        {"stativ", "dinge/zr_stativ.glb"}, {"zaun", "gebaeude/Prop_WoodenFence_Single.gltf"}};
    std::string file = COVERS[0].file;
    for (const auto& row : COVERS)
        if (object.text("art") == row.kind)
            file = row.file;
    file = "zeitreise/" + file;
    const Transform place = place_of(object, lift);
    if (const std::string quest = object.text("erscheint_nach"); !quest.empty())
        parts.map.add<QuestCover>(file, quest, place);
    else
        VillageThings::model(file, place, true, parts);
}

void build_wall(const Record& object, MapParts& parts, float lift)
{
    static constexpr float THICK = 0.2f;
    static constexpr struct {
        const char *kind, *file;
        float height;
    } WALLS[] = {{"innen", "wand_modul", 2.4f}, {"aussen", "wand_modul", 3}, {"halb", "wand_modul", 1.2f},
        {"osb", "wand_osb", 2.4f}, {"fenster", "wand_fenster", 2.4f}};
    auto wall = WALLS[0];
    for (const auto& row : WALLS)
        if (object.text("art") == row.kind)
            wall = row;
    const std::string file = std::string("zeitreise/cqb/") + wall.file + ".glb";
    const Transform place = place_of(object, lift);
    const auto stop = [&](Vector3 size, Vector3 middle) { parts.solid.add_box(size, place * Transform::at(middle)); };

    if (object.text("art") == "fenster") { // two metres long; one looks and shoots through the middle
        parts.copies.add(file, place);
        stop({2, 1.2f, THICK}, {0, 0.6f, 0});
        stop({2, 0.7f, THICK}, {0, 2.05f, 0});
        for (float side : {-0.65f, 0.65f})
            stop({0.7f, 0.5f, THICK}, {side, 1.45f, 0});
        return;
    }
    const auto length = float(std::max(object.number("laenge", 4), 0.5));
    const int count = std::max(int(nearest(length / 2)), 1);
    const float piece = length / float(count);
    for (int i = 0; i < count; ++i) // they overlap a little, so that no light falls between them
        parts.copies.add(file,
            place
                * Transform::of(
                    {(float(i) + 0.5f) * piece - length / 2, 0, 0}, {}, {piece / 2 * 1.006f, wall.height, 1}));
    stop({length, wall.height, THICK}, {0, wall.height / 2, 0});
}

} // namespace

const std::initializer_list<PropKind> VILLAGE_PROPS = {
    {"zr_bank", build_bench},
    {"zr_deckung", build_cover},
    {"zr_fackel", build_torch},
    {"zr_feuer", build_fire},
    {"zr_stand", build_stall},
    {"zr_wand", build_wall},
};
