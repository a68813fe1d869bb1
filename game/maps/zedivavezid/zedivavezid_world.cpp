#include "game/maps/zedivavezid/zedivavezid_world.h"

#include "base/text.h"
#include "files/content.h"
#include "game/core/environment/sky_light.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/teams.h"
#include "game/maps/town/map_builder.h"
#include "game/maps/zedivavezid/worn_ground.h"
#include "game/play/chat/map_marks.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

static constexpr Rect MINIMAP_RECT{-22.5, -183.5, 195, 195};

bool ZedivavezidWorld::build(GameWorld& world)
{
    if (world.has_display())
        add_daylight(world);
    world.add<ZedivavezidWorld>(world);
    return true;
}

ZedivavezidWorld::ZedivavezidWorld(GameWorld& world) : Node3D("Zedivavezid"), _world(world) {}

void ZedivavezidWorld::enter_world()
{
    Node3D& markers = _world.add<Node3D>("TeamSpawns");
    for (const char* name : Teams::SPAWN_NODES)
        markers.add<Node3D>(name);
    if (const Shared<const Model> level = Model::load("objects/operation_zedivavezid/Operation_Zedivavezid.gltf")) {
        if (has_display())
            _show(*level);
        _collide(*level);
        _find_spawns(*level);
    }
    _world.spawn_points.of_map
        = [this](int team, int slot, const Vector3*) { return std::optional<Vector3>(spawn_for(team, slot)); };
    add<MapBuilder>();
}

void ZedivavezidWorld::_show(const Model& level)
{
    for (const Shared<Material>& material : level.materials)
        if (material->name == "Boden")
            *material = *worn_ground(Texture::load("textures/zedivavezid/wege.png"), MINIMAP_RECT, 0.65);
    adopt(build_model(level, "Gelaende"));
    if (constexpr const char* MAP = "textures/zedivavezid/minikarte.png"; has_content(MAP))
        tree().keep<MapPicture>() = {.texture = MAP, .area = MINIMAP_RECT};
}

void ZedivavezidWorld::_collide(const Model& level)
{
    Triangles all;
    for (const Model::Part& part : level.parts)
        if (part.mesh)
            for (const Surface& surface : part.mesh->surfaces)
                all.add({surface.places, {surface.indices.begin(), surface.indices.end()}}, level.place_of(part));
    if (all.faces.empty())
        return warn("Operation Zedivavezid: keine Kollisionsflaechen gefunden (Datei leer oder nicht geladen?).");
    add<StaticBody>(Shape(all, Shape::OPEN), WORLD, "Gelaende_Kollision");
}

void ZedivavezidWorld::_find_spawns(const Model& level)
{
    for (int team = 0; team < Teams::COUNT; ++team) {
        const char* name = Teams::SPAWN_NODES[team];
        std::vector<Vector3>& places = _spawns[std::size_t(team)];
        Vector3 sum;
        for (int i = 1; i <= SPAWNS_PER_TEAM; ++i)
            if (const Model::Part* marker = level.find(format("Spawn_%s_%02d", name, i))) {
                places.push_back(level.place_of(*marker).place());
                sum += places.back();
            }
        if (places.empty())
            warn("Operation Zedivavezid: keine Spawn-Marker fuer %s gefunden.", name);
        else
            _world.child("TeamSpawns")->child<Node3D>(name)->position = sum / float(places.size());
    }
}

Vector3 ZedivavezidWorld::spawn_for(int team, int slot) const
{
    const std::vector<Vector3>& places = _spawns[std::size_t(team)];
    return places.empty() ? team_spawn(_world, team) : places[std::size_t(slot) % places.size()];
}
