#include "game/play/player/player_requests.h"

#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/sling_server.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_hooks.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/using_items.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_powers.h"
#include "game/play/player/player_supplies.h"
#include "game/play/weapons/cluster_mine.h"
#include "game/play/weapons/glow_stick.h"
#include "game/play/weapons/player_hands.h"
#include "net/network.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

enum Need { ALIVE = 1, TRUSTED = 2 };
constexpr float MAX_PLACE_DISTANCE = 3, MINE_PICKUP_DISTANCE = 2.5f;
constexpr float FIREWORK_REACH = 4;
// A line that stalls delivers several shots at once. They are fired one after the other instead of being lost.
constexpr std::size_t MOST_WAITING_SHOTS = 4;
constexpr double LONGEST_WAIT = 0.5;

PlayerRequests::PlayerRequests(PlayerCharacter& player)
    : PlayerPart(player, "Requests")
    , _stones(SlingFlight::FIRE_INTERVAL)
{
    static const RemoteCalls CALLS = {
        {"request_fire", &PlayerRequests::request_fire, OWNER, {.needs = ALIVE | TRUSTED}},
        {"request_firework", &PlayerRequests::request_firework, OWNER, {.needs = ALIVE}},
        {"request_glowstick", &PlayerRequests::request_glowstick, OWNER, {.needs = ALIVE}},
        {"request_pickup_glowstick", &PlayerRequests::request_pickup_glowstick, OWNER, {.needs = ALIVE}},
        {"request_pickup_mine", &PlayerRequests::request_pickup_mine, OWNER, {.needs = ALIVE}},
        {"request_place_mine", &PlayerRequests::request_place_mine, OWNER, {.needs = ALIVE | TRUSTED}},
        {"request_reload", &PlayerRequests::request_reload, OWNER},
        {"request_respawn", &PlayerRequests::request_respawn, OWNER},
        {"request_sling", &PlayerRequests::request_sling, OWNER, {.needs = ALIVE | TRUSTED}},
        {"request_stop_reload", &PlayerRequests::request_stop_reload, OWNER},
        {"request_throw", &PlayerRequests::request_throw, OWNER, {.needs = ALIVE | TRUSTED}},
    };
    answers(CALLS, [this](int needs) { return _may_run(needs); });
}

bool PlayerRequests::_may_run(int needs)
{
    return (!(needs & ALIVE) || player.is_alive()) && (!(needs & TRUSTED) || player.server_trusts_position());
}

void PlayerRequests::request_fire(Vector3 origin, Direction direction, int, bool pistol)
{
    const std::optional<Vector3> start = player.hands.start_of(origin);
    if (!start)
        return;
    const WaitingShot shot{*start, direction, pistol, LONGEST_WAIT};
    if (!_waiting.empty() || !_fire(shot))
        if (_waiting.size() < MOST_WAITING_SHOTS)
            _waiting.push_back(shot);
}

void PlayerRequests::update(double seconds)
{
    while (!_waiting.empty() && player.is_alive() && _fire(_waiting.front()))
        _waiting.erase(_waiting.begin());
    for (WaitingShot& shot : _waiting)
        shot.left -= seconds;
    std::erase_if(_waiting, [](const WaitingShot& shot) { return shot.left <= 0; });
}

bool PlayerRequests::_fire(const WaitingShot& shot)
{
    if (player.guard && !player.guard->allow_shot(shot.pistol))
        return false;
    if (player.items().is_active() && !player.items().has_usable(shot.pistol ? ItemKind::PISTOL : ItemKind::RIFLE))
        return true; // fired, into nothing
    player.health.end_protection();
    player.state.shot_serial += 1;
    player.powers.uncover();
    tell({.name = "shot", .player = player});
    world_of(player).part<ShotServer>()->server_fire(
        player, shot.origin, shot.direction, shot.pistol ? PISTOL : RIFLE, seen_ago(player));
    return true;
}

void PlayerRequests::request_reload(bool pistol)
{
    if (player.guard)
        player.guard->start_reload(pistol);
}

void PlayerRequests::request_stop_reload()
{
    if (player.guard)
        player.guard->stop_rifle_reload();
}

void PlayerRequests::request_sling(Vector3 origin, Direction direction, int seed)
{
    const std::optional<Vector3> start = player.hands.start_of(origin);
    if (seed < 0 || seed >= SlingFlight::SEEDS || !start
        || (player.items().is_active() && !player.items().has_usable(ItemKind::SLING))
        || !_stones.take(tree().seconds()) || (player.guard && !player.guard->has_free_hands()))
        return;
    player.health.end_protection();
    player.state.shot_serial += 1;
    player.powers.uncover();
    world_of(player).part<SlingServer>()->server_sling(player, {*start, direction, seed}, direction);
}

// --- Throws ------------------------------------------------------------------------------------

void PlayerRequests::request_throw(Whole<0, SLOT_COUNT - 1> slot, Vector3 origin, Direction direction)
{
    const ItemKind kind = player.hands.slot_item(slot);
    const Throwable* thing = Throwable::find(kind);
    const std::optional<Vector3> start = player.hands.start_of(origin);
    if (!thing || !start || player.supplies.left(slot) <= 0)
        return;
    const ItemType& type = player.hands.type_in(slot);
    if (const std::string refusal = why_not(player, type); !refusal.empty())
        return player.notice(refusal);
    if (!thing->spawn({world_of(player), *start, direction, player.peer_id, type}))
        return;
    if (thing->pause > 0)
        player.state.socks_cooldown = thing->pause;
    else
        player.supplies.consume(kind, type.id);
    player.health.end_protection();
    player.state.throw_serial += 1;
    if (*thing->event)
        tell({.name = thing->event, .player = player, .place = *start});
}

// Lit in the hand first; thrown, it burns on for what is left.
void PlayerRequests::request_glowstick(bool throws, Vector3 origin, Direction direction)
{
    PlayerStateRecord& state = player.state;
    if (!player.items().has_usable(ItemKind::GLOWSTICK))
        return;
    const GlowStick::Light& light = GlowStick::light_on(*this);
    if (state.glow_left <= 0) {
        if (state.glow_cooldown > 0)
            return;
        state.glow_left = light.glow_time;
        state.glow_cooldown = light.pause;
        state.glow_team = player.team;
        if (map_profile(*this).is_dungeon()) // there each lights only one
            for (GlowStick& stick : all(GLOW_STICKS))
                if (stick.thrower_id == player.peer_id)
                    stick.remove();
        tell({.name = "glowstick", .player = player, .place = origin});
    }
    const std::optional<Vector3> start = player.hands.start_of(origin);
    if (!throws || !player.server_trusts_position() || !start)
        return;
    ThrownThings::server_spawn_glowstick(world_of(player), *start, direction, player.peer_id, state.glow_left,
        light.glow_time - state.glow_left, state.glow_team);
    player.health.end_protection();
    state.glow_left = 0;
}

void PlayerRequests::request_pickup_glowstick()
{
    PlayerStateRecord& state = player.state;
    if (state.glow_left > 0 || !player.items().has_usable(ItemKind::GLOWSTICK))
        return;
    GlowStick* stick = GlowStick::within_reach(player);
    if (!stick)
        return;
    state.glow_left = stick->remaining();
    state.glow_team = stick->team;
    stick->remove();
    player.play_sound("collect");
}

void PlayerRequests::request_place_mine(Vector3 point, float yaw)
{
    if (player.state.mines <= 0 || !point.is_finite() || !std::isfinite(yaw)
        || point.distance(player.position) > MAX_PLACE_DISTANCE)
        return;
    ThrownThings::server_place_mine(world_of(player), player, point, yaw);
    player.supplies.consume(ItemKind::MINE);
    player.health.end_protection();
    tell({.name = "mine", .player = player, .place = point});
}

void PlayerRequests::request_firework(Vector3 point)
{
    if (player.realm && player.battleground)
        return player.notice("Im Battleground gibt es kein Feuerwerk.", "");
    const auto& ignite = tree().keep<ItemHooks>().firework;
    if (!ignite || !player.realm || !player.items().has_usable(ItemKind::FIREWORK) || !player.server_trusts_position()
        || !point.is_finite() || point.distance(player.position) > FIREWORK_REACH)
        return;
    player.health.end_protection();
    ignite(player, point);
}

// Anybody of the faction may take a mine back, as long as it hasn't gone off.
void PlayerRequests::request_pickup_mine()
{
    ClusterMine* nearest = nullptr;
    float reach = MINE_PICKUP_DISTANCE;
    for (ClusterMine& mine : all(MINES_LAID))
        if (const float away = mine.position.distance(player.position);
            mine.team == player.team && mine.is_waiting() && away < reach) {
            nearest = &mine;
            reach = away;
        }
    if (!nearest)
        return;
    PlayerInventory* bag = bag_of(player);
    const bool has_room = bag && bag->is_active()
        ? bag->server_add(ItemCatalog::of(*this).first_of_art("mine").id, 1) == 1
        : player.supplies.take_mines(1) == 1;
    if (!has_room)
        return;
    nearest->take_away();
    player.play_sound("pickup_mines");
}

void PlayerRequests::request_respawn()
{
    if (player.health.can_request_respawn())
        player.health.server_respawn();
}
