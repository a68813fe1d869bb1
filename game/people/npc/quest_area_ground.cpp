#include "game/people/npc/quest_area_ground.h"

#include "game/core/game_world.h"
#include "game/core/pve_zones.h"
#include "game/people/npc/quest_areas.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "models/material.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>

static constexpr double SHOW_DISTANCE = 100, RING_WIDTH = 0.5, STEP = 1.5, REFRESH = 0.3;
static constexpr int MOST_CELLS = 4000;
static constexpr float LIFT_FILL = 0.14f, LIFT_RING = 0.2f;
static constexpr Color QUEST{1.0, 0.84, 0.1};

QuestAreaGround::QuestAreaGround(const QuestManager& quests) : Node3D("QuestAreaGround"), _quests(quests) {}

void QuestAreaGround::ready()
{
    call_every(REFRESH, [this] { _refresh(); });
}

void QuestAreaGround::frame(double seconds)
{
    _time += seconds;
    const double pulse = 0.5 + 0.5 * std::sin(2.2 * _time);
    for (auto& [id, mark] : _marks) {
        mark.fill->opacity = static_cast<float>(((mark.is_inside ? 0.26 : 0.14) + 0.1 * pulse) * mark.strength);
        mark.ring->opacity = mark.is_inside ? 1 : 0.75f;
    }
}

void QuestAreaGround::_refresh()
{
    for (auto& [id, mark] : _marks)
        mark.fill->is_shown = mark.ring->is_shown = false;
    if (!first(LOCAL_PLAYER))
        return;
    const QuestAreas& areas = quest_areas(*this);
    for (const std::string& id : wanted_areas(_quests))
        _show(id, areas.at(id), QUEST, 1);
    int number = 0;
    for (const MapArea& zone : pve_zones(*this).cqb_zones())
        _show("cqb:" + std::to_string(number++), zone, CLOSE_QUARTERS, 0.35);
}

void QuestAreaGround::_show(const std::string& id, const MapArea& area, Color color, double strength)
{
    const Vector3 place = first(LOCAL_PLAYER)->position;
    const double distance = area.distance_to({place.x, place.z});
    if (distance > SHOW_DISTANCE)
        return;
    auto found = _marks.find(id);
    if (found == _marks.end())
        found = _marks.emplace(id, _build(area, color, strength)).first;
    Mark& mark = found->second;
    mark.is_inside = distance == 0;
    mark.fill->is_shown = mark.ring->is_shown = true;
}

static Surface make_ring(const Outline& border, const Function<Vector3(Vector2)>& on_ground)
{
    Surface ring;
    for (std::size_t i = 0; i < border.size(); ++i) {
        const Vector2 a = border[i], b = border[(i + 1) % border.size()], way = b - a;
        if (way.length() == 0)
            continue;
        const Vector2 side = Vector2{-way.y, way.x} * (RING_WIDTH / 2 / way.length());
        ring.add_quad(on_ground(a - side), on_ground(b - side), on_ground(b + side), on_ground(a + side));
    }
    return ring;
}

static Surface make_fill(const MapArea& area, const Outline& border, const Function<Vector3(Vector2)>& on_ground)
{
    const Rect bounds = bounds_of(border);
    double cell = STEP;
    while (bounds.width / cell * (bounds.height / cell) > MOST_CELLS)
        cell *= 1.5;
    Surface fill;
    for (double x = bounds.x; x < bounds.right(); x += cell)
        for (double z = bounds.y; z < bounds.bottom(); z += cell)
            if (area.contains(Vector2{x + cell / 2, z + cell / 2}))
                fill.add_quad(on_ground({x, z}), on_ground({x + cell, z}), on_ground({x + cell, z + cell}),
                    on_ground({x, z + cell}));
    return fill;
}

QuestAreaGround::Mark QuestAreaGround::_build(const MapArea& area, Color color, double strength)
{
    const GameWorld& world = world_of(*this);
    const auto on_ground = [&world](float lift) {
        return [&world, lift](Vector2 point) {
            const auto x = static_cast<float>(point.x), z = static_cast<float>(point.y);
            return Vector3{x, std::max(world.ground.height_at(x, z), 0.0f) + lift, z};
        };
    };
    auto material = share<Material>();
    material->albedo = color;
    material->blend = Material::ALPHA;
    material->sides = Material::BOTH;
    material->is_unshaded = true;
    material->has_fog = false;
    const auto add_part = [&](const char* name, Surface surface) {
        MeshInstance& part = add<MeshInstance>(name, share<Mesh>(std::move(surface)));
        part.material = material;
        part.shadow = Visual::NONE;
        return &part;
    };
    const Outline border = area.border(STEP);
    // Floors of houses may lie higher than the fill: it still has to lie on them, below the ring.
    const Vector3 middle = on_ground(0)(area.middle());
    const float fill = std::clamp(floor_at(world, middle, middle.y).y - middle.y, LIFT_FILL, LIFT_RING - 0.01f);
    return {add_part("Flaeche", make_fill(area, border, on_ground(fill))),
        add_part("Ring", make_ring(border, on_ground(LIFT_RING))), strength};
}
