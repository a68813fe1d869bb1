#include "game/play/weapons/cluster_mine.h"

#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/looks/effects/carried_light.h"
#include "game/play/combat/damage.h"
#include "game/play/combat/world_effects.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "net/synchronizer.h"
#include "physics/physics_world.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <cmath>

constexpr double SEARCH_INTERVAL = 0.2;
constexpr Vector3 EYE{0, 0.175f, 0}; // the middle of the housing

const Fields<ClusterMine::Mine> ClusterMine::Mine::FIELDS{COMPARED, {{":state", &Mine::state}, {":yaw", &Mine::yaw}}};

ClusterMine::ClusterMine(const Record& record)
    : Node3D(record.text("n"))
    , owner_peer(record.whole("by"))
    , team(record.whole("team", -1))
{
    join(MINES_LAID);
    join(BLAST_TARGETS);
    _mine.yaw = static_cast<float>(record.number("yaw"));
    sync(_mine, Mine::FIELDS, {}, [this](const Mine&) {
        rotation.y = _mine.yaw;
        if (_body)
            _body->place();
    });
}

void ClusterMine::ready()
{
    const ItemCatalog& items = ItemCatalog::of(*this);
    const auto tune = [&items](double& value, double ItemType::*field) { value = items.tuned("mine", field, value); };
    tune(_trigger_range, &ItemType::trigger_radius);
    tune(_damage_range, &ItemType::damage_radius);
    tune(_damage, &ItemType::damage);
    tune(_arm_time, &ItemType::arming_time);
    tune(_fuse_time, &ItemType::fuse);
    _timer = _arm_time;
    rotation.y = _mine.yaw;
    _body = &add<StaticBody>(Shape::box({0.3f, 0.25f, 0.12f}, {0, 0.125f, 0}), MINES, "Body");
    if (has_display())
        _build_look();
}

void ClusterMine::step(double seconds)
{
    if (!is_server() || !is_live())
        return;
    WorldEffects& effects = *world_of(*this).part<WorldEffects>();
    if (_mine.state == State::ACTIVE) {
        if ((_until_search -= seconds) > 0)
            return;
        _until_search = SEARCH_INTERVAL;
        const PlayerCharacter* target = _find_target();
        if (!target)
            return;
        const Vector3 way = (target->position - position).flat();
        if (way.length() > 0.1f)
            _mine.yaw = yaw_of(way);
        _mine.state = State::TRIGGERED;
        _timer = _fuse_time;
        effects.server_sound("mine_trigger", position, 40);
    } else if ((_timer -= seconds) <= 0) {
        if (_mine.state == State::TRIGGERED)
            return _explode();
        _mine.state = State::ACTIVE;
        effects.server_sound("mine_armed", position, 10);
    }
}

PlayerCharacter* ClusterMine::_find_target() const
{
    PlayerCharacter* nearest = nullptr;
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        if (player.team != team && _sees(player, _trigger_range)
            && (!nearest || player.position.distance(position) < nearest->position.distance(position)))
            nearest = &player;
    return nearest;
}

bool ClusterMine::_sees(const PlayerCharacter& player, double reach) const
{
    if (!player.is_alive() || player.position.distance(position) > reach)
        return false;
    for (const float height : {1.2f, 1.6f, 0.5f})
        if (!physics(*this).ray(position + EYE, player.position + UP * height, WORLD))
            return true;
    return false;
}

void ClusterMine::_explode()
{
    GameWorld& world = world_of(*this);
    _mine.state = State::GONE;
    PlayerCharacter* owner = world.find_player(owner_peer);
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        if (player.team != team && _sees(player, _damage_range))
            damage_player(player, {.amount = static_cast<int>(_damage), .attacker = owner, .attacker_team = team});
    world.part<WorldEffects>()->server_mine_explosion(position + UP * 0.2f);
    remove();
}

void ClusterMine::destroy()
{
    if (!is_server() || !is_live())
        return;
    world_of(*this).part<WorldEffects>()->server_sound("mine_destroyed", position, 40);
    take_away();
}

void ClusterMine::take_away()
{
    _mine.state = State::GONE;
    remove();
}

// --- What one sees ------------------------------------------------------------------------------

void ClusterMine::_build_look()
{
    const auto part = [this](Surface shape, Color color, float metallic, float roughness) -> MeshInstance& {
        MeshInstance& mesh = add<MeshInstance>("Mine", share<Mesh>(std::move(shape)));
        mesh.material = share<Material>();
        mesh.material->albedo = color;
        mesh.material->metallic = metallic;
        mesh.material->roughness = roughness;
        return mesh;
    };
    part(make_box(BODY_SIZE), HOUSING, 0, 0.7f).position = EYE;
    Surface legs;
    for (const Vector3 foot : {Vector3{-0.12f, 0, -0.08f}, Vector3{0.12f, 0, -0.08f}, Vector3{0, 0, 0.14f}}) {
        const Vector3 top{0, 0.11f, 0};
        legs.add(make_cylinder(0.006f, 0.006f, foot.distance(top), 6), rod_between(foot, top));
    }
    part(std::move(legs), {0.18, 0.18, 0.18}, 0.6f, 0.4f);

    for (const float side : {1.f, -1.f}) {
        Label3D& print = add<Label3D>("Aufdruck", "Mit Gruß");
        print.position = EYE + Vector3{0, 0, side * (BODY_SIZE.z / 2 + 0.002f)};
        print.rotation.y = side > 0 ? 0 : static_cast<float>(PI);
        print.facing = Label3D::FIXED;
        print.size = 48;
        print.metres_per_pixel = 0.0012f;
        print.color = {0.95, 0.9, 0.55};
        print.is_lit = true;
    }

    _strip = &add<MeshInstance>("Leuchtstreifen", share<Mesh>(make_box({0.2f, 0.012f, 0.02f})));
    _strip->position = EYE + UP * 0.081f;
    _strip->material = share<Material>();
    _strip->material->albedo = _strip->material->emission = GLOW;
    _light = &add<PointLight>("Licht");
    _light->position = EYE + UP * 0.2f;
    _light->color = GLOW;
    _light->range = 2.5f;
}

// All blink in step.
void ClusterMine::frame(double)
{
    if (!_strip)
        return;
    const double now = tree().seconds();
    const double strength = _mine.state == State::ARMING ? (std::fmod(now, 0.5) < 0.25 ? 1.5 : 0.1)
        : _mine.state == State::TRIGGERED                ? (std::fmod(now, 0.16) < 0.08 ? 3.0 : 0.2)
                                                         : 1.2;
    _strip->material->emission_energy = static_cast<float>(strength);
    shine_softly(*_light, 0.6 * strength, 1);
}
