#include "game/maps/zedivavezid/zedivavezid_world.h"

#include "base/text.h"
#include "files/content.h"
#include "game/core/environment/sky_light.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/teams.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/town/map_builder.h"
#include "game/maps/zedivavezid/worn_ground.h"
#include "game/play/chat/map_marks.h"
#include "game/play/session/admission.h"
#include "game/play/session/map_exit.h"
#include "math/placing.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr Rect MINIMAP_RECT{-22.5, -183.5, 195, 195};

bool ZedivavezidWorld::build(GameWorld& world)
{
    if (world.has_display()) {
        add_daylight(world, 0.0016f);
        world.child<DirectionalLight>("Sun")->shadow_distance = 150;
    }
    world.add<ZedivavezidWorld>(world);
    return true;
}

ZedivavezidWorld::ZedivavezidWorld(GameWorld& world) : Node3D("Zedivavezid"), _world(world), _roofs(share<Texture>()) {}

void ZedivavezidWorld::enter_world()
{
    Node3D& markers = _world.add<Node3D>("TeamSpawns");
    for (const char* name : Teams::SPAWN_NODES)
        markers.add<Node3D>(name);
    Shared<const Model> level = Model::load("objects/operation_zedivavezid/Operation_Zedivavezid.gltf");
    if (!level)
        level = share<Model>(); // the log then tells what the map lacks
    if (has_display())
        _show(*level);
    _collide(*level);
    if (has_display())
        _find_roofs();
    _find_spawns(*level);
    _fit_out_bases();
    _world.spawn_points.anchors.set("ausblick", lifted(MINIMAP_RECT.centre(), 0));
    _world.spawn_points.of_map = [this](int team, int slot, const Vector3*) {
        const bool is_bot = slot >= Admission::FIRST_GHOST_SLOT; // begins at the row's other end, not inside somebody
        return std::optional(spawn_for(team, is_bot ? SPAWNS_PER_TEAM - 1 - slot % SPAWNS_PER_TEAM : slot));
    };
    add<MapBuilder>();
}

void ZedivavezidWorld::_show(const Model& level)
{
    for (const Shared<Material>& material : level.materials)
        if (material->name == "Boden")
            *material = *worn_ground(Texture::load("textures/zedivavezid/wege.png"), MINIMAP_RECT, 0.65, _roofs);
    adopt(build_model(level, "Gelaende"));
    add_far_land(*this);
    if (constexpr const char* MAP = "textures/zedivavezid/minikarte.png"; has_content(MAP))
        tree().keep<MapPicture>() = {.texture = MAP, .area = MINIMAP_RECT};
}

// Under the halls' roofs lies no snow.
void ZedivavezidWorld::_find_roofs()
{
    constexpr int CELLS = 130;
    Texture::Table table{CELLS, CELLS, {}};
    for (int row = 0; row < CELLS; ++row)
        for (int column = 0; column < CELLS; ++column) {
            const Vector3 floor{float(MINIMAP_RECT.x + (column + 0.5) / CELLS * MINIMAP_RECT.width), 0.3f,
                float(MINIMAP_RECT.y + (row + 0.5) / CELLS * MINIMAP_RECT.height)};
            table.values.push_back(physics(*this).ray(floor, floor + UP * 30, WORLD) ? 1 : 0);
        }
    _roofs->set_table(std::move(table));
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

// Each lies at an end of the yard, before the outer wall: light under its roof, and a green door through which one goes
// home.
void ZedivavezidWorld::_fit_out_bases()
{
    constexpr Vector3 MIDDLE{75, 0, -86};
    constexpr float WALL = -93.83f, DOOR = 4, ROOF = 3.6f; // with the base to the north of the middle
    constexpr Paint STEEL{{0.30, 0.33, 0.32}, 0.5f};
    constexpr Paint GREEN = DungeonKit::glow({0.12, 0.75, 0.3}), LAMP = DungeonKit::glow({1.0, 0.86, 0.62});
    DungeonKit kit(*this);
    std::vector<Transform> bases;
    for (int team = 0; team < Teams::COUNT; ++team) {
        const Vector3 back = normalized((MIDDLE - team_spawn(_world, team)).flat());
        kit.frame = upright_facing(back, MIDDLE);
        bases.push_back(kit.frame.inverse());
        for (float x : {-5.0f, 5.0f}) {
            kit.box({1.4f, 0.08f, 0.2f}, {x, ROOF - 0.05f, -85.5f}, LAMP);
            kit.light({x, ROOF - 0.5f, -85.5f}, {1.0, 0.86, 0.62}, 1.5f, 13);
        }
        kit.box({2.2f, 2.3f, 0.04f}, {DOOR, 1.15f, WALL}, GREEN);
        for (float side : {-1.0f, 1.0f})
            kit.box({0.16f, 2.5f, 0.3f}, {DOOR + side * 1.16f, 1.25f, WALL}, STEEL, DungeonKit::SOLID);
        kit.box({2.5f, 0.16f, 0.3f}, {DOOR, 2.42f, WALL}, STEEL);
        kit.light({DOOR, 1.6f, WALL + 1}, {0.3, 1.0, 0.5}, 1.1f, 6);
        kit.label("HEIMWEG", {DOOR, 2.85f, WALL + 0.1f}, 0, 0.42f, {0.3, 1.0, 0.45});
    }
    kit.frame = Transform::at(MIDDLE);
    for (const Vector3 lamp : {Vector3{-12, 6.4f, 2}, Vector3{12, 6.4f, 2}, Vector3{0, 5.2f, -9}}) { // in the hall
        kit.pipe(lamp, {lamp.x, 7.4f, lamp.z}, 0.02f, STEEL);
        kit.cylinder(0.28f, 0.12f, lamp, LAMP, DungeonKit::THIN_AIR, 12);
        kit.light(lamp - UP * 0.4f, {1.0, 0.86, 0.62}, 1.7f, 17);
    }
    kit.place();
    add<MapExit>([bases](Vector3 place) {
        return std::any_of(bases.begin(), bases.end(), [place](const Transform& base) {
            const Vector3 at = base * place;
            return at.z < WALL + 0.9f && std::abs(at.x - DOOR) < 1.1f;
        });
    });
}

Vector3 ZedivavezidWorld::spawn_for(int team, int slot) const
{
    const std::vector<Vector3>& places = _spawns[std::size_t(team)];
    return places.empty() ? team_spawn(_world, team) : places[std::size_t(slot) % places.size()];
}
