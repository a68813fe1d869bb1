#include "game/maps/bunker/bunker_entrance.h"

#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_exits.h"
#include "game/core/map_object.h"
#include "game/core/map_profile.h"
#include "game/core/quest_families.h"
#include "game/maps/bunker/bunker_materials.h"
#include "game/maps/houses/house_door.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/player/player_character.h"
#include "game/play/session/map_travel.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "physics/physics_body.h"
#include "render/label3d.h"
#include "render/light.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float HALF = 1.5f, WALL = 0.3f, HEIGHT = 2.7f, DOOR_HEIGHT = 2.4f; // of the box and all that follows
constexpr float HALL = 2, BOX_LENGTH = 6.5f;
constexpr float RISE = 0.18f, RUN = 0.3f;
constexpr int STEPS = 167;
constexpr float STAIR_END = HALL + STEPS * RUN, BOTTOM = -STEPS * RISE, LANDING = 5;
constexpr double CLOSES_AFTER = 60;

// From its doors towards people, on the ground.
Vector2 way_out(const Record& object)
{
    const double turn = radians(object.number("rot", 135));
    return {std::sin(turn), -std::cos(turn)};
}

bool is_entrance(const Record& object) { return object.text("type") == "bunker_eingang"; }

} // namespace

void BunkerEntrance::open_ground(GroundHoles& holes, const std::vector<Record>& objects)
{
    for (const Record& object : objects)
        if (is_entrance(object))
            holes.add(point_of(object) - way_out(object) * (BOX_LENGTH / 2), way_out(object),
                {BOX_LENGTH / 2, HALF + WALL / 2});
}

void BunkerEntrance::build_all(Node& town, const std::vector<Record>& objects)
{
    for (const Record& object : objects)
        if (is_entrance(object))
            town.add<BunkerEntrance>(object);
}

BunkerEntrance::BunkerEntrance(const Record& object)
    : Node3D("BunkerEingang")
    , _level_min(object.whole("level_min"))
    , _quest(object.text("quest"))
{
    const Vector2 at = point_of(object), out = way_out(object);
    position = lifted(at, GROUND_Y);
    rotation.y = float(std::atan2(out.x, out.y));
}

void BunkerEntrance::enter_world()
{
    _tell_of_the_way();
    MapParts parts(*this);
    _house(parts);
    _stair(parts);
    _landing(parts);
    parts.place();
    add<StaticBody>(Shape::box({2 * HALF, DOOR_HEIGHT, 0.2f}, {0, DOOR_HEIGHT / 2, -1}), ENEMY_ONLY, "NurFuerMenschen");
    _add_doors();
    if (!has_display())
        return;
    Label3D& name = add<Label3D>("Schrift", "BUNKER");
    name.position = {0, (DOOR_HEIGHT + HEIGHT + WALL) / 2, WALL + 0.01f};
    name.facing = Label3D::FIXED;
    name.is_lit = true;
    name.size = 72;
}

void BunkerEntrance::_box(MapParts& parts, Vector3 low, Vector3 high, const char* material)
{
    parts.solid.add_box(high - low, Transform::at((low + high) * 0.5f));
    parts.seen.add_box(high - low, Transform::at((low + high) * 0.5f), {.material = bunker_material(*this, material)});
}

void BunkerEntrance::_house(MapParts& parts)
{
    constexpr float OUT = HALF + WALL, BACK = -BOX_LENGTH - WALL, ROOF = HEIGHT + WALL;
    _box(parts, {-OUT, -4, BACK}, {-HALF, ROOF, WALL});
    _box(parts, {HALF, -4, BACK}, {OUT, ROOF, WALL});
    _box(parts, {-HALF, HEIGHT, BACK}, {HALF, ROOF, WALL});
    _box(parts, {-HALF, 0, BACK}, {HALF, HEIGHT, -BOX_LENGTH});
    _box(parts, {-HALF, DOOR_HEIGHT, 0}, {HALF, HEIGHT, WALL});
    _box(parts, {-HALF, -0.4f, -HALL}, {HALF, 0, WALL}, "entrance_floor");
    _lamp({0, DOOR_HEIGHT, -HALL});
}

// People walk on a ramp; the steps are for the eye.
void BunkerEntrance::_stair(MapParts& parts)
{
    const float run = STEPS * RUN, length = std::hypot(run, BOTTOM), angle = std::atan2(BOTTOM, run);
    // Along the slope, up from it, and across; "from" and "to" count from the upper end.
    auto slab = [&](float x, float width, float from, float to, float low, float high, bool is_seen) {
        const Transform slope = Transform::of({0, 0, -HALL}, {angle, 0, 0});
        const Transform place = slope * Transform::at({x, (low + high) / 2, -(from + to) / 2});
        const Vector3 size{width, high - low, to - from};
        parts.solid.add_box(size, place);
        if (is_seen)
            parts.seen.add_box(size, place, {.material = bunker_material(*this, "entrance")});
    };
    const float room = HEIGHT * std::cos(angle), shift = HEIGHT * -std::sin(angle);
    slab(0, 2 * HALF, 0, length, -0.2f, 0, false);
    for (float side : {-1.0f, 1.0f})
        slab(side * (HALF + WALL / 2), WALL, 0, length, -0.3f, room + WALL, true);
    // It begins in the back wall, where it comes out of the ground.
    const float start = (BOX_LENGTH - HALL) / std::cos(angle) - shift - WALL;
    slab(0, 2 * (HALF + WALL), start, length - shift, room, room + WALL, true);
    for (int i = 0; i < STEPS; ++i)
        parts.seen.add_box({2 * HALF, RISE + 0.2f, RUN},
            Transform::at({0, -(float(i) + 0.5f) * RISE - 0.1f, -HALL - (float(i) + 0.5f) * RUN}),
            {.material = bunker_material(*this, "entrance_floor")});
    for (float way = 8; way < run; way += 10)
        _lamp({0, way * BOTTOM / run + HEIGHT - 0.4f, -HALL - way});
}

void BunkerEntrance::_landing(MapParts& parts)
{
    constexpr float OUT = HALF + WALL, NEAR = -STAIR_END + 0.3f, FAR = -STAIR_END - LANDING, TOP = BOTTOM + HEIGHT;
    _box(parts, {-OUT, BOTTOM - 0.4f, FAR - WALL}, {OUT, BOTTOM, -STAIR_END}, "entrance_floor");
    _box(parts, {-OUT, TOP, FAR - WALL}, {OUT, TOP + WALL, NEAR});
    _box(parts, {-OUT, BOTTOM, FAR - WALL}, {-HALF, TOP, NEAR});
    _box(parts, {HALF, BOTTOM, FAR - WALL}, {OUT, TOP, NEAR});
    _box(parts, {-HALF, BOTTOM, FAR - WALL}, {HALF, TOP, FAR});
    _lamp({0, BOTTOM + 2.3f, -STAIR_END - LANDING / 2});
    if (!has_display())
        return;
    // For those who wake up down here: see _check_portal().
    Label3D& hint = add<Label3D>("Hinweis",
        "Der Bunker nimmt nur Laufkundschaft.\nNichts passiert? Ein paar Stufen hinauf\nund noch einmal herunter.");
    hint.position = {0, BOTTOM + 1.7f, FAR + 0.02f};
    hint.facing = Label3D::FIXED;
    hint.is_lit = true;
    hint.size = 28;
    hint.color = {0.2, 0.22, 0.2};
}

void BunkerEntrance::_lamp(Vector3 at)
{
    if (!has_display())
        return;
    PointLight& light = add<PointLight>("Lampe");
    light.position = at;
    light.color = {1.0, 0.93, 0.8};
    light.energy = 1.1f;
    light.range = 12;
    light.fade_from = 60;
}

void BunkerEntrance::_add_doors()
{
    const Shared<Material> leaf = share<Material>(
        Material{.name = "Bunkertuer", .albedo = {0.25, 0.3, 0.28}, .roughness = 0.6f, .metallic = 0.5f});
    const Shared<Material> handle
        = share<Material>(Material{.name = "Griff", .albedo = {0.7, 0.7, 0.68}, .roughness = 0.4f, .metallic = 0.8f});
    constexpr float LEAF = HALF + 0.02f; // no crack between them through which one would look past both
    for (int i = 0; i < 2; ++i) {
        Owned<HouseDoor> door = make<HouseDoor>(i == 0 ? "TuerLinks" : "TuerRechts", Vector2{LEAF, DOOR_HEIGHT},
            i == 0 ? -1 : 1, HouseDoor::Look{{leaf}, {handle}});
        door->position = {i == 0 ? -HALF : HALF, 0, WALL / 2};
        door->rotation.y = i == 0 ? 0 : float(PI);
        door->refuses = [this](const PlayerCharacter& player) { return _refusal(player); };
        _doors[i] = &adopt(std::move(door));
    }
}

bool BunkerEntrance::may_open(bool is_inside, int level, int level_min, const std::string& quest, bool is_quest_done)
{
    return is_inside || (!quest.empty() && level >= level_min && is_quest_done);
}

std::string BunkerEntrance::_refusal(const PlayerCharacter& player) const
{
    const auto& has_done = tree().keep<QuestsDone>().has_done;
    const bool is_done = has_done && has_done(player, _quest), is_inside = to_local(player.position).z < 0;
    if (developer_mode(*this) || may_open(is_inside, player.state.level, _level_min, _quest, is_done))
        return "";
    const QuestManager* quests = world_of(*this).part<QuestManager>();
    const QuestDefinition* quest = quests ? quests->quest(_quest) : nullptr;
    if (is_done || !quest)
        return format("Die Tür rührt sich nicht. Ab Level %d hast du genug Kraft.", _level_min);
    const auto* npc = dynamic_cast<const QuestNpc*>(world_of(*this).find_npc(quest->npc));
    return format("Abgeschlossen. %s hat den Schlüssel.", npc ? npc->definition.name : "Jemand");
}

float BunkerEntrance::_floor(float z)
{
    const float along = (-HALL - z) / (STAIR_END - HALL);
    return BOTTOM * std::clamp(along, 0.f, 1.f);
}

bool BunkerEntrance::_contains(Vector3 at) const
{
    return at.z < -0.1f && at.z > -STAIR_END - LANDING - 0.5f && std::abs(at.x) < HALF + 0.2f
        && at.y < _floor(at.z) + HEIGHT + 0.5f;
}

void BunkerEntrance::_tell_of_the_way()
{
    MapExits& exits = world_of(*this).exits;
    exits.places.push_back([this](Vector3 point) {
        const Vector3 at = to_local(point);
        return _contains(at) && at.z < -STAIR_END - 1;
    });
    exits.tunnels.push_back({[this](Vector3 point) { return _contains(to_local(point)); },
        [this](Vector3 leader) {
            const float z = std::min(to_local(leader).z + 2, -0.8f);
            return to_world({0, _floor(z) + 0.1f, z});
        }});
}

void BunkerEntrance::step(double seconds)
{
    if (is_server())
        _join_doors(seconds);
    _check_portal();
}

// Whoever uses one leaf moves both.
void BunkerEntrance::_join_doors(double seconds)
{
    if (_doors[0]->is_open() != _were_open || _doors[1]->is_open() != _were_open) {
        _were_open = !_were_open;
        _open_time = 0;
    } else if (_were_open && (_open_time += seconds) >= CLOSES_AFTER)
        _were_open = false;
    for (HouseDoor* door : _doors)
        door->set_open(_were_open);
}

// Only who has come down the stair travels: not who arrives at its foot.
void BunkerEntrance::_check_portal()
{
    PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!player || !player->is_alive())
        return;
    const Vector3 at = to_local(player->position);
    const bool is_inside = std::abs(at.x) < 2 * HALF;
    if (is_inside && at.y < 0 && at.z < -HALL && at.z > -STAIR_END)
        _is_portal_armed = true;
    if (!is_inside || !_is_portal_armed || at.y > BOTTOM + 3 || at.z > -STAIR_END - 3.5f)
        return;
    _is_portal_armed = false;
    change_map(*this, MapProfile::BUNKER);
}
