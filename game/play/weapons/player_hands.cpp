#include "game/play/weapons/player_hands.h"

#include "base/german.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/sound/sound.h"
#include "game/looks/clothing/holo_generator.h"
#include "game/looks/effects/effects.h"
#include "game/looks/effects/snow_tracks.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/using_items.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_lamps.h"
#include "game/play/player/player_look.h"
#include "game/play/player/player_movement.h"
#include "game/play/weapons/anti_drone.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/drone_launcher.h"
#include "game/play/weapons/hand_models.h"
#include "game/play/weapons/held_bb_guns.h"
#include "game/play/weapons/held_beams.h"
#include "game/play/weapons/holo_light.h"
#include "game/play/weapons/placing.h"
#include "game/play/weapons/shock_rifle.h"
#include "game/play/weapons/sling.h"
#include "game/play/weapons/throwing.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "physics/physics_world.h"

#include <cmath>

namespace {

constexpr float BASE_FOV = 65, ZOOM_FOV = 28; // degrees
constexpr double ZOOM_SPEED = 12;

constexpr ItemKind SLOT_ITEMS[SLOT_COUNT] = {ItemKind::RIFLE, ItemKind::GRENADE, ItemKind::LASER, ItemKind::FLASHLIGHT,
    ItemKind::DRONE, ItemKind::MINE, ItemKind::SMOKE, ItemKind::NONE, ItemKind::NONE, ItemKind::NONE};

} // namespace

PlayerHands::PlayerHands(PlayerCharacter& player)
    : Node3D("Hands")
    , _player(player)
    , _muzzle(add<Node3D>("Muzzle"))
    , _guns(new HeldBbGuns(player))
    , _shock_rifle(new ShockRifle(player))
    , _beam_guns(new HeldBeams(player))
    , _throwing(new Throwing(player))
    , _placing(new Placing(player))
    , _sling(new Sling(player))
    , _launcher(new DroneLauncher(player))
{
    position = {0.22f, -0.2f, -0.42f};
    rotation = {static_cast<float>(radians(2.5)), static_cast<float>(radians(1.5)), 0};
    _muzzle.position = HandModels::muzzle(ItemKind::RIFLE);
    static const RemoteCalls CALLS = {{"_receive_ammo", &PlayerHands::_receive_ammo, SERVER}};
    answers(CALLS);
}

PlayerHands::~PlayerHands() = default;

void PlayerHands::ready()
{
    if (_player.is_local() && has_display())
        _models = add<HandModels>(_player);
}

void PlayerHands::frame(double)
{
    const ItemKind kind = active_item();
    const bool is_before_eye = (kind == ItemKind::RIFLE || kind == ItemKind::ANTIDRONE) && _zoom >= 0.3;
    _muzzle.position = HandModels::muzzle(kind);
    if (!_models)
        return;
    const bool has_left = kind == ItemKind::GRENADE && _player.state.grenades <= 0;
    const bool is_seen = !has_left && !is_before_eye && !_player.controls->antidrone_view;
    _models->show(is_seen ? kind : ItemKind::NONE);
}

// --- The bar -----------------------------------------------------------------------------------

ItemKind PlayerHands::slot_item(int slot) const
{
    if (slot < 0 || slot >= SLOT_COUNT)
        return ItemKind::NONE;
    if (_player.items().is_active())
        return _player.items().in_bar(slot);
    const std::vector<int>& items = _player.state.slot_items;
    if (items.size() == SLOT_COUNT)
        return item_kind(items[slot]);
    return _player.realm ? ItemKind::NONE : SLOT_ITEMS[slot];
}

bool PlayerHands::slot_filled(int slot) const
{
    if (_player.realm)
        return slot_item(slot) != ItemKind::NONE && _player.items().is_bar_slot_filled(slot);
    switch (slot_item(slot)) {
    case ItemKind::NONE: return false;
    case ItemKind::DRONE: return _player.state.has_drone;
    case ItemKind::MINE: return _player.state.mines > 0;
    case ItemKind::SMOKE: return _player.state.smoke_grenades > 0;
    default: return true;
    }
}

ItemKind PlayerHands::active_item() const
{
    const int slot = _player.motion.active_slot;
    return _player.items().is_active() && !slot_filled(slot) ? ItemKind::NONE : slot_item(slot);
}

const ItemType& PlayerHands::type_in(int slot) const
{
    const auto* inventory = bag_of(_player);
    return ItemCatalog::of(*this).type(inventory ? inventory->bar_item(slot) : "");
}

const ItemType& PlayerHands::active_type() const { return type_in(_player.motion.active_slot); }

std::string PlayerHands::slot_info(int slot) const
{
    const ItemKind kind = slot_item(slot);
    const PlayerStateRecord& state = _player.state;
    auto time = [](double seconds) { return seconds > 0 ? minutes_and_seconds(std::ceil(seconds)) : ""; };
    auto pause = [&](double seconds) { return seconds > 0 ? "Pause " + time(seconds) : ""; };
    auto long_pause = [](double seconds) { return seconds > 0 ? "Pause " + time_left(seconds) : ""; };
    switch (kind) {
    case ItemKind::RIFLE:
    case ItemKind::PISTOL: return _guns->slot_info(kind);
    case ItemKind::SHOCK_BLACK:
    case ItemKind::SHOCK_TAN: return "∞";
    case ItemKind::SLOWER:
    case ItemKind::PUSHER: return format("%d %%", static_cast<int>(nearest(_beam_guns->charge().level * 100)));
    case ItemKind::FLASHLIGHT:
        return !_player.lamps.has_helmet_lamp() ? PlayerLamps::LEVEL_NAMES[_player.lamps.level()]
            : _player.lamps.is_helmet_lamp_on() ? "AN"
                                                : "AUS";
    case ItemKind::DRONE:
        return !state.has_drone        ? ""
            : state.drone_recall       ? "zurueck"
            : state.drone_cooldown > 0 ? format("Akku %d s", static_cast<int>(std::ceil(state.drone_cooldown)))
                                       : time_left(state.drone_flight_left) + (_player.drone->follows() ? " F" : "");
    default: break;
    }
    if (_player.realm) {
        switch (kind) {
        case ItemKind::GLOWSTICK: return time(state.glow_left > 0 ? state.glow_left : state.glow_cooldown);
        case ItemKind::SOCKS: return pause(state.socks_cooldown);
        case ItemKind::HALO: return pause(state.halo_cooldown);
        case ItemKind::NOTE: return long_pause(state.note_wait);
        case ItemKind::MEDKIT: return pause(state.medkit_wait);
        case ItemKind::CLOAK:
            return state.cloaked ? "Getarnt " + minutes_and_seconds(state.cloak_left) : long_pause(state.cloak_wait);
        case ItemKind::ANTIDRONE: {
            const int min_level = AntiDrone::tuning(*this).min_level;
            return state.antidrone_out    ? "Flug"
                : state.antidrone_wait    ? time_left(state.antidrone_wait)
                : state.level < min_level ? format("Lvl %d", min_level)
                                          : "";
        }
        default: break;
        }
        const auto* inventory = bag_of(_player);
        const int count = inventory ? inventory->count_item(inventory->bar_item(slot)) : 0;
        return traits_of(kind).is_counted && count > 0 ? std::to_string(count) : "";
    }
    switch (kind) {
    case ItemKind::GRENADE: return std::to_string(state.grenades);
    case ItemKind::MINE: return state.mines > 0 ? std::to_string(state.mines) : "";
    case ItemKind::SMOKE: return state.smoke_grenades > 0 ? std::to_string(state.smoke_grenades) : "";
    default: return "";
    }
}

void PlayerHands::select_slot(int slot)
{
    if (!slot_filled(slot)) {
        if (_player.controls && _player.controls->drone_view
            && slot_item(slot) == ItemKind::NONE) // back from there, with empty hands
            _player.motion.active_slot = slot;
        return;
    }
    const ItemKind kind = slot_item(slot);
    auto* inventory = bag_of(_player);
    if (_player.realm && inventory) {
        if (traits_of(kind).is_used_at_once())
            return use_item(*inventory, PlayerInventory::Source::BAR, slot);
        if (is_refused(*inventory, ItemCatalog::of(*this).type(inventory->bar_item(slot))))
            return;
    }
    if (kind == ItemKind::FLASHLIGHT && _player.lamps.has_helmet_lamp()) {
        _player.lamps.toggle_helmet_lamp();
        return;
    }
    const bool starts_drone = kind == ItemKind::DRONE && !_player.motion.drone_deployed;
    if (!traits_of(kind).is_held() || (slot == _player.motion.active_slot && !starts_drone))
        return;
    if (kind == ItemKind::ANTIDRONE && !_launcher->has_level())
        return _launcher->say_why_not();
    if (kind == ItemKind::DRONE && !_player.drone->can_fly()) {
        play(_player, "empty_click");
        return;
    }
    if (starts_drone)
        _player.drone->launch();
    _player.motion.active_slot = slot;
    _player.motion.tool_on = false;
    _guns->put_away();
    play(_player, "weapon_switch");
}

void PlayerHands::cycle_slot(int step)
{
    for (int i = 1; i <= SLOT_COUNT; ++i) {
        const int slot = (_player.motion.active_slot + step * i + SLOT_COUNT * SLOT_COUNT) % SLOT_COUNT;
        const ItemKind kind = slot_item(slot);
        const bool is_elsewhere = (kind == ItemKind::FLASHLIGHT && _player.lamps.has_helmet_lamp())
            || (kind == ItemKind::DRONE && !_player.drone->can_fly());
        if (traits_of(kind).is_held() && slot_filled(slot) && !is_elsewhere) {
            return select_slot(slot);
        }
    }
}

void PlayerHands::select_rifle()
{
    for (int slot = 0; slot < SLOT_COUNT; ++slot)
        if (slot_item(slot) == ItemKind::RIFLE && slot_filled(slot)) {
            select_slot(slot);
            return;
        }
}

// --- In the hand -------------------------------------------------------------------------------

HandItem* PlayerHands::_handler(ItemKind kind) const
{
    switch (kind) {
    case ItemKind::RIFLE:
    case ItemKind::PISTOL: return _guns.get();
    case ItemKind::GLOWSTICK: return _throwing.get();
    case ItemKind::FIREWORK:
    case ItemKind::MINE: return _placing.get();
    case ItemKind::SLING: return _sling.get();
    case ItemKind::ANTIDRONE: return _launcher.get();
    case ItemKind::SHOCK_BLACK:
    case ItemKind::SHOCK_TAN: return _shock_rifle.get();
    case ItemKind::SLOWER:
    case ItemKind::PUSHER: return _beam_guns.get();
    default: return Throwable::find(kind) ? _throwing.get() : nullptr;
    }
}

void PlayerHands::update(const HandWish& wanted, double seconds)
{
    HandWish wish = wanted;
    const int slot = _player.motion.active_slot;
    const ItemKind chosen = slot_item(slot);
    const bool is_empty = chosen != ItemKind::NONE && !slot_filled(slot);
    if (is_empty && chosen == ItemKind::GRENADE && wish.starts_shooting) // the hand waits for the next ones
        play(_player, "no_grenades");
    if (is_empty && (chosen == ItemKind::SMOKE || chosen == ItemKind::MINE)) {
        select_rifle();
        _is_trigger_spent = true;
    }
    _is_trigger_spent = _is_trigger_spent && wish.shoots; // what threw it fires nothing else
    wish.shoots = wish.shoots && !_is_trigger_spent;
    if (const ItemType& type = active_type();
        _player.state.level < type.min_level && type.kind != ItemKind::ANTIDRONE) { // which says so itself
        if (wish.starts_shooting || wish.starts_aiming)
            is_refused(*bag_of(_player), type);
        wish = {};
    }
    _update_zoom(wish, seconds);
    const ItemKind kind = active_item();
    HandItem* held = _handler(kind);
    const bool is_still_charging = held == _shock_rifle.get(); // from one shock gun to the other
    if (HandItem* before = _handler(_held); before && kind != _held && !(before == held && is_still_charging))
        before->put_away();
    _held = kind;
    if (!_player.is_alive()) {
        _player.motion.tool_on = false;
        if (held && held != _guns.get()) // a reload goes on when he stands again
            held->put_away();
        return;
    }
    _player.motion.tool_on = (kind == ItemKind::LASER || kind == ItemKind::FLASHLIGHT) && wish.shoots;
    if (kind == ItemKind::FLASHLIGHT && wish.starts_aiming)
        _player.lamps.next_level();
    if (held == _beam_guns.get())
        held->update(wish, seconds); // their charge runs on as ever
    else if (held)
        held->update(wish, seconds * _player.forces.slow_scale());
}

void PlayerHands::_update_zoom(const HandWish& wish, double seconds)
{
    const ItemKind kind = active_item();
    const bool can_zoom
        = _player.is_alive() && (kind == ItemKind::RIFLE || (kind == ItemKind::ANTIDRONE && _launcher->is_ready()));
    const double aim = !can_zoom ? 0 : wish.aim_pull > 0 ? wish.aim_pull : wish.aims ? 1 : 0;
    _zoom = move_toward(_zoom, aim, ZOOM_SPEED * seconds);
}

float PlayerHands::field_of_view() const
{
    return static_cast<float>(mix(BASE_FOV, ZOOM_FOV, smooth_step(0, 1, _zoom)));
}

double PlayerHands::look_scale() const { return field_of_view() / BASE_FOV; }

void PlayerHands::place_firework() { _placing->place_firework(); }

void PlayerHands::refill() { _guns->refill(); }

void PlayerHands::change_magazine() { _guns->change_magazine(); }

void PlayerHands::server_give_ammo(int amount) { to_owner(&PlayerHands::_receive_ammo, amount); }

void PlayerHands::_receive_ammo(int amount) { _guns->add_ammo(amount); }

// --- What is seen ------------------------------------------------------------------------------

Vector3 PlayerHands::muzzle_position() const { return before_walls(_muzzle.world_position()); }

float PlayerHands::glare() const
{
    const Vector3 eye = _player.eye();
    const float near = eye.distance(muzzle_position()) / eye.distance(_muzzle.world_position());
    return near * near;
}

// Arms reach farther than the body is thick, and walls are thin.
Vector3 PlayerHands::before_walls(Vector3 point, int walls) const
{
    const Vector3 eye = _player.eye();
    const RayHit wall = physics(*this).ray(eye, point, walls, _player.ignored());
    return wall ? mix(eye, wall.point, 0.5f) : point;
}

std::optional<Vector3> PlayerHands::start_of(Vector3 told) const
{
    constexpr float FARTHEST = 4; // a late message finds a runner elsewhere
    if (told.distance(_player.position) > FARTHEST)
        return {};
    return before_walls(told);
}

Vector3 PlayerHands::place_ahead(float distance) const
{
    const Vector3 feet = _player.position;
    const Vector3 place = before_walls(feet + direction_of(_player.rotation.y) * distance + UP, WORLD | WALK_ONLY);
    return {place.x, feet.y, place.z};
}

Vector3 PlayerHands::lamp_position() const
{
    if (!_player.is_local() && _player.look)
        return _player.look->muzzle() + _player.view() * 0.1f;
    return before_walls(to_world(HandModels::lamp_tip(active_item())));
}

void PlayerHands::show_shot(Vector3 from, Vector3 to, bool did_hit, bool is_pistol)
{
    if (_models)
        _models->fire();
    Effects::bb(world_of(*this),
        {
            .from = from,
            .to = to,
            .color = bb_color(_player.team),
            .did_hit = did_hit,
            .is_ballistic = is_pistol,
            .is_own = _player.is_local(),
        });
    if (did_hit)
        SnowTracks::shot(*this, from, to);
    if (HoloLight::shines(*this, HoloGenerator::read(_player.patch_text)))
        HoloLight::follow_shot(world_of(*this), from, to, bb_color(_player.team), _player.is_local());
}
