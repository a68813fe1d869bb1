#include "game/play/player/player_interceptor.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_items.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_session.h"
#include "game/play/weapons/anti_drone.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/smoke_grenade.h"
#include "net/remote_calls.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

// The client's clock and the way there cost a little.
constexpr double SHARE_OF_HOLD = 0.8, SHARE_OF_RANGE = 1.05;

PlayerInterceptor::PlayerInterceptor(PlayerCharacter& player) : PlayerPart(player, "Interceptor")
{
    static const RemoteCalls CALLS = {
        {"request_antidrone_arm", &PlayerInterceptor::request_antidrone_arm, OWNER},
        {"request_antidrone_launch", &PlayerInterceptor::request_antidrone_launch, OWNER, {.most_per_second = 2}},
    };
    answers(CALLS);
}

void PlayerInterceptor::ready()
{
    if (is_server() && player.realm)
        _pause_end = RealmSession::of(*this).char_of(player.peer_id).number(RealmBags::ANTIDRONE);
}

void PlayerInterceptor::update()
{
    PlayerStateRecord& state = player.state;
    state.antidrone_wait = whole_seconds_until(_pause_end);
    if (!player.is_alive())
        _aimed_since = -1;
    state.antidrone_out = false;
    for (const AntiDrone& drone : all(ANTI_DRONES))
        state.antidrone_out = state.antidrone_out || drone.owner_peer == player.peer_id;
}

void PlayerInterceptor::has_returned() { player.state.antidrone_out = false; }

void PlayerInterceptor::end_pause() { _set_pause(0); }

void PlayerInterceptor::_set_pause(double until)
{
    _pause_end = until;
    player.state.antidrone_wait = whole_seconds_until(until);
    RealmSession::of(*this).bags.store_pause(player.peer_id, RealmBags::ANTIDRONE, until);
}

void PlayerInterceptor::request_antidrone_arm(bool on) { _aimed_since = on ? tree().seconds() : -1; }

std::string PlayerInterceptor::_refusal(int target_peer) const
{
    const AntiDrone::Tuning device = AntiDrone::tuning(*this);
    const PlayerStateRecord& state = player.state;
    if (!player.realm || !player.server_trusts_position() || player.items().count(ItemKind::ANTIDRONE) == 0
        || player.hands.active_item() != ItemKind::ANTIDRONE)
        return "kein Geraet in der Hand oder Position nicht vertrauenswuerdig";
    if (state.level < device.min_level || state.antidrone_wait > 0 || state.antidrone_out)
        return "Level, Pause oder Abfangdrohne unterwegs";
    const double aimed = _aimed_since < 0 ? 0 : tree().seconds() - _aimed_since;
    if (aimed < SHARE_OF_HOLD * device.hold_seconds)
        return format("Aufschaltzeit nicht erreicht (angelegt seit %.1f s)", aimed);
    const PlayerCharacter* target = world_of(*this).find_player(target_peer);
    if (!target || !target->is_drone_active() || target->state.drone_recall)
        return "Ziel hat keine Drohne in der Luft";
    const Vector3 eye = player.eye(), drone = target->drone->centre();
    if (eye.distance(drone) > SHARE_OF_RANGE * device.range || SmokeGrenade::blocks_sight(*this, eye, drone))
        return "Ziel ausser Reichweite oder verdeckt";
    if (physics(*this).ray(eye, drone, WORLD, player.ignored()))
        return "keine freie Sicht";
    return "";
}

void PlayerInterceptor::request_antidrone_launch(int target_peer)
{
    if (!player.is_alive())
        return;
    if (const std::string refusal = _refusal(target_peer); !refusal.empty()) {
        print("Anti-Drohne ABGELEHNT: %s (%s)", player.player_name, refusal);
        return;
    }
    player.health.end_protection();
    _set_pause(unix_time() + AntiDrone::tuning(*this).cooldown);
    player.state.antidrone_out = true;
    ThrownThings::server_launch_antidrone(world_of(*this), player, target_peer);
    print("Anti-Drohne: %s startet auf die Drohne von %s", player.player_name,
        world_of(*this).find_player(target_peer)->player_name);
}
