#include "game/play/player/player_powers.h"

#include "base/calendar.h"
#include "base/random.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/sound/sound.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_session.h"
#include "game/play/weapons/halo.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr double DRONE_FLIGHT_TIME = 600, DRONE_COOLDOWN = 60;
constexpr double HALO_TIME = 600, HALO_PAUSE = 1800;
constexpr double CLOAK_TIME = 60, CLOAK_PAUSE = 600, CLOAK_SHOT_SECONDS = 5;
constexpr double MEDKIT_PAUSE = 300, MEDKIT_TIME = 30;
constexpr int CLOAK_BUSHES = 4;
constexpr double BREAK_INTERVAL = 0.4;

static double or_default(double value, double otherwise) { return value > 0 ? value : otherwise; }

PlayerPowers::PlayerPowers(PlayerCharacter& player) : PlayerPart(player, "Gear")
{
    static const RemoteCalls CALLS = {
        {"_apply_energy_bar", &PlayerPowers::_apply_energy_bar, SERVER},
        {"_cloak_break_request", &PlayerPowers::_cloak_break_request, OWNER},
        {"_drone_docked", &PlayerPowers::_drone_docked, OWNER},
    };
    answers(CALLS);
}

void PlayerPowers::ready()
{
    if (!is_server())
        return;
    player.health.was_hit.connect(*this, [this] { server_cloak_end("Du wurdest getroffen: die Tarnung ist weg."); });
    if (player.realm)
        _cloak_until = RealmSession::of(*this).char_of(player.peer_id).number(RealmBags::CLOAK);
}

bool PlayerPowers::server_use(const ItemType& item)
{
    switch (item.kind) {
    case ItemKind::BANDAGE: return server_bandage(item);
    case ItemKind::ENERGYBAR: return server_energy_bar(item);
    case ItemKind::HALO: return server_halo(item);
    case ItemKind::CLOAK: return server_cloak_start(item);
    case ItemKind::MEDKIT: return server_use_medkit(item);
    default: return false;
    }
}

bool PlayerPowers::_may_use() const
{
    return is_server() && !player.ghost && player.realm && !player.battleground && player.is_alive();
}

void PlayerPowers::update(double seconds)
{
    PlayerStateRecord& state = player.state;
    for (RunningTime* time : {&state.socks_cooldown, &state.glow_left, &state.glow_cooldown})
        *time = std::max(0.0, *time - seconds);
    _update_drone(seconds);
    _update_halo(seconds);
    _update_cloak(seconds);
}

// --- Drone -------------------------------------------------------------------------------------

void PlayerPowers::_update_drone(double seconds)
{
    PlayerStateRecord& state = player.state;
    state.drone_cooldown = std::max(0.0, state.drone_cooldown - seconds);
    if (state.drone_recall && !player.motion.drone_deployed)
        _finish_dock();
    if (!player.motion.drone_deployed || state.drone_recall)
        return;
    state.drone_flight_left = std::max(0.0, state.drone_flight_left - seconds);
    if (state.drone_flight_left == 0 || !player.is_alive())
        player.recall_drone();
}

void PlayerPowers::drone_docked() { to_server(&PlayerPowers::_drone_docked); }

void PlayerPowers::_drone_docked()
{
    if (player.state.drone_recall)
        _finish_dock();
}

void PlayerPowers::_finish_dock()
{
    player.state.drone_recall = false;
    player.state.drone_cooldown = DRONE_COOLDOWN;
    player.state.drone_flight_left = DRONE_FLIGHT_TIME;
}

// --- Food and bandages -------------------------------------------------------------------------

bool PlayerPowers::server_bandage(const ItemType& item)
{
    if (player.state.health >= player.health.max_health())
        return false;
    player.health.heal(item.heal_amount);
    return true;
}

bool PlayerPowers::server_energy_bar(const ItemType&)
{
    if (player.guard)
        player.guard->rested();
    to_owner(&PlayerPowers::_apply_energy_bar);
    return true;
}

void PlayerPowers::_apply_energy_bar()
{
    player.movement.stamina.refill();
    play(player, "heal");
}

// --- Halo --------------------------------------------------------------------------------------

bool PlayerPowers::server_halo(const ItemType& item)
{
    double& pause = tree().keep<GearPauses>().halo[player.player_name];
    if (unix_time() < pause)
        return false;
    player.state.halo_left = or_default(item.duration, HALO_TIME);
    pause = unix_time() + or_default(item.cooldown, HALO_PAUSE);
    player.play_sound("heal");
    return true;
}

void PlayerPowers::_update_halo(double seconds)
{
    PlayerStateRecord& state = player.state;
    state.halo_left = player.is_alive() ? std::max(0.0, state.halo_left - seconds) : 0.0;
    _is_under_halo = Halo::protects(player);
    if (!player.realm)
        return;
    const GearPauses& pauses = tree().keep<GearPauses>();
    const auto left = [&](const std::map<std::string, double>& until) {
        const auto found = until.find(player.player_name);
        return found == until.end() ? 0.0 : std::max(0.0, found->second - unix_time());
    };
    state.halo_cooldown = left(pauses.halo);
    state.medkit_wait = left(pauses.medkit);
}

// --- Cloak -------------------------------------------------------------------------------------

bool PlayerPowers::server_cloak_start(const ItemType& item)
{
    PlayerStateRecord& state = player.state;
    if (!_may_use() || state.cloaked || unix_time() < _cloak_until)
        return false;
    const double duration = or_default(item.duration, CLOAK_TIME);
    _cloak_pause = or_default(item.cooldown, CLOAK_PAUSE);
    _cloak_end = unix_time() + duration;
    _cloak_shot_left = 0;
    state.cloaked = true;
    state.cloak_left = static_cast<int>(std::ceil(duration));
    state.cloak_wait = 0;
    state.cloak_mark = player.position;
    state.cloak_bush = Random().whole(0, CLOAK_BUSHES - 1);
    state.cloak_shot = false;
    _store_cloak_pause(_cloak_end + _cloak_pause);
    player.play_sound("heal");
    player.notice(format("Du bist %d Min. getarnt. Rennen oder ein Treffer auf dich beendet die Tarnung.",
                      static_cast<int>(std::ceil(duration / 60))),
        "pickup_ammo");
    print("Tarnumhang: %s ist getarnt (%s, %.0f s, Pause danach %.0f s).", player.player_name, item.id, duration,
        _cloak_pause);
    return true;
}

void PlayerPowers::server_cloak_end(const std::string& reason)
{
    PlayerStateRecord& state = player.state;
    if (!is_server() || !state.cloaked)
        return;
    state.cloaked = state.cloak_shot = false;
    state.cloak_bush = -1;
    state.cloak_left = 0;
    _store_cloak_pause(unix_time() + _cloak_pause); // the whole pause, however early it ended
    state.cloak_wait = static_cast<int>(std::ceil(_cloak_pause));
    if (!reason.empty())
        player.notice(reason);
    print("Tarnumhang: %s ist nicht mehr getarnt.", player.player_name);
}

void PlayerPowers::_store_cloak_pause(double until)
{
    _cloak_until = until;
    RealmSession::of(*this).bags.store_pause(player.peer_id, RealmBags::CLOAK, until);
}

void PlayerPowers::end_cloak_pause()
{
    _store_cloak_pause(0);
    player.notice("Tarnumhang-Pause aufgehoben.", "pickup_ammo");
}

void PlayerPowers::uncover()
{
    if (!player.state.cloaked)
        return;
    player.state.cloak_shot = true;
    _cloak_shot_left = CLOAK_SHOT_SECONDS;
}

void PlayerPowers::_update_cloak(double seconds)
{
    PlayerStateRecord& state = player.state;
    if (!state.cloaked) {
        state.cloak_wait = whole_seconds_until(_cloak_until);
        return;
    }
    state.cloak_left = whole_seconds_until(_cloak_end);
    if (state.cloak_left == 0)
        server_cloak_end("Die Tarnung ist abgelaufen.");
    else if (!player.is_alive())
        server_cloak_end();
    else if (state.cloak_shot && (_cloak_shot_left -= seconds) <= 0) {
        state.cloak_shot = false;
        state.cloak_mark = player.position;
    }
}

void PlayerPowers::break_cloak()
{
    if (!player.state.cloaked || tree().seconds() < _last_break + BREAK_INTERVAL)
        return;
    _last_break = tree().seconds();
    to_server(&PlayerPowers::_cloak_break_request);
}

void PlayerPowers::_cloak_break_request() { server_cloak_end("Du bist gerannt: die Tarnung ist weg."); }

Vector3 PlayerPowers::map_point() const
{
    return player.state.cloaked && !player.state.cloak_shot ? player.state.cloak_mark : player.position;
}

// --- Medkit ------------------------------------------------------------------------------------

bool PlayerPowers::server_use_medkit(const ItemType& item)
{
    if (!_may_use())
        return false;
    double& pause = tree().keep<GearPauses>().medkit[player.player_name];
    if (unix_time() < pause)
        return false;
    pause = unix_time() + or_default(item.cooldown, MEDKIT_PAUSE);
    const double seconds = or_default(item.duration, MEDKIT_TIME);
    ThrownThings::server_spawn_heal_circle(
        world_of(*this), player.position, player.peer_id, item.heal_radius, item.heal_per_second, seconds);
    print("Sanitaetsset: %s legt einen Heilkreis (%.0f m, %.0f s).", player.player_name, item.heal_radius, seconds);
    return true;
}
