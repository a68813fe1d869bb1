#include "game/weapons/weapon.h"

#include "game/core/game_world.h"
#include "game/core/sound.h"
#include "game/effects/effects.h"
#include "game/player/player_character.h"
#include "game/player/player_forces.h"
#include "game/player/player_items.h"
#include "game/weapons/bb_guns.h"
#include "game/weapons/hand_models.h"
#include "game/weapons/throwing.h"
#include "math/scalar.h"
#include "net/remote_calls.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float BASE_FOV = 65, ZOOM_FOV = 28; // degrees
constexpr double ZOOM_SPEED = 12;

constexpr ItemKind SLOT_ITEMS[SLOT_COUNT] = {ItemKind::RIFLE, ItemKind::GRENADE, ItemKind::LASER, ItemKind::FLASHLIGHT,
    ItemKind::DRONE, ItemKind::MINE, ItemKind::SMOKE, ItemKind::NONE, ItemKind::NONE, ItemKind::NONE};

} // namespace

Weapon::Weapon(PlayerCharacter& player)
    : Node3D("Weapon")
    , _player(player)
    , _muzzle(add<Node3D>("Muzzle"))
    , _guns(new BbGuns(player))
    , _handlers(static_cast<std::size_t>(ItemKind::LAST) + 1)
{
    position = {0.22f, -0.2f, -0.42f};
    rotation = {static_cast<float>(radians(2.5)), static_cast<float>(radians(1.5)), 0};
    _muzzle.position = HandModels::muzzle(ItemKind::RIFLE);
    static const RemoteCalls CALLS = {{"_receive_ammo", &Weapon::_receive_ammo, SERVER}};
    answers(CALLS);
}

Weapon::~Weapon() = default;

void Weapon::ready()
{
    if (_player.is_local() && has_display())
        _models = add<HandModels>(_player);
}

void Weapon::frame(double)
{
    const ItemKind kind = active_item();
    _muzzle.position = HandModels::muzzle(kind);
    if (!_models)
        return;
    const bool has_left = kind == ItemKind::GRENADE && _player.state.grenades <= 0;
    const bool is_before_eye = kind == ItemKind::RIFLE && _zoom >= 0.3;
    _models->show(has_left || is_before_eye || !_player.is_alive() ? ItemKind::NONE : kind);
}

// --- The bar -----------------------------------------------------------------------------------

ItemKind Weapon::slot_item(int slot) const
{
    if (slot < 0 || slot >= SLOT_COUNT)
        return ItemKind::NONE;
    const std::vector<int>& items = _player.state.slot_items;
    if (items.size() == SLOT_COUNT)
        return item_kind(items[slot]);
    return _player.realm ? ItemKind::NONE : SLOT_ITEMS[slot];
}

bool Weapon::slot_filled(int slot) const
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

ItemKind Weapon::active_item() const
{
    const int slot = _player.motion.active_slot;
    return _player.realm && _player.is_local() && !slot_filled(slot) ? ItemKind::NONE : slot_item(slot);
}

std::string Weapon::slot_info(int slot) const
{
    const ItemKind kind = slot_item(slot);
    const PlayerStateRecord& state = _player.state;
    auto count = [](int number) { return number > 0 ? std::to_string(number) : ""; };
    switch (kind) {
    case ItemKind::RIFLE:
    case ItemKind::PISTOL: return _guns->slot_info(kind);
    case ItemKind::GRENADE: return _player.realm ? count(state.grenades) : std::to_string(state.grenades);
    case ItemKind::MINE: return count(state.mines);
    case ItemKind::SMOKE: return count(state.smoke_grenades);
    default: return "";
    }
}

void Weapon::select_slot(int slot)
{
    if (!slot_filled(slot))
        return;
    const ItemKind kind = slot_item(slot);
    if (item_use(kind) != ItemUse::HELD || slot == _player.motion.active_slot)
        return;
    if (HandItem* held = _handler(active_item()))
        held->put_away();
    _player.motion.active_slot = slot;
    _player.motion.tool_on = false;
    play(_player, "weapon_switch");
}

void Weapon::cycle_slot(int step)
{
    for (int i = 1; i <= SLOT_COUNT; ++i) {
        const int slot = (_player.motion.active_slot + step * i + SLOT_COUNT * SLOT_COUNT) % SLOT_COUNT;
        if (item_use(slot_item(slot)) == ItemUse::HELD && slot_filled(slot)) {
            select_slot(slot);
            return;
        }
    }
}

void Weapon::select_rifle()
{
    for (int slot = 0; slot < SLOT_COUNT; ++slot)
        if (slot_item(slot) == ItemKind::RIFLE && slot_filled(slot)) {
            select_slot(slot);
            return;
        }
}

// --- In the hand -------------------------------------------------------------------------------

HandItem* Weapon::_handler(ItemKind kind) const
{
    switch (kind) {
    case ItemKind::RIFLE:
    case ItemKind::PISTOL: return _guns.get();
    default: return kind == ItemKind::NONE ? nullptr : _handlers[static_cast<std::size_t>(kind)].get();
    }
}

void Weapon::update(const HandWish& wish, double seconds)
{
    _update_zoom(wish, seconds);
    const ItemKind kind = active_item();
    if (kind == ItemKind::GRENADE && !_handler(kind))
        _handlers[static_cast<std::size_t>(kind)] = make<Throwing>(_player);
    _player.motion.tool_on = (kind == ItemKind::LASER || kind == ItemKind::FLASHLIGHT) && wish.shoots;
    if (HandItem* held = _handler(kind))
        held->update(wish, seconds * _player.forces.slow_scale());
}

void Weapon::_update_zoom(const HandWish& wish, double seconds)
{
    const bool can_zoom = _player.is_alive() && active_item() == ItemKind::RIFLE;
    const double aim = !can_zoom ? 0 : wish.aim_pull > 0 ? wish.aim_pull : wish.aims ? 1 : 0;
    _zoom = move_toward(_zoom, aim, ZOOM_SPEED * seconds);
}

float Weapon::field_of_view() const { return static_cast<float>(mix(BASE_FOV, ZOOM_FOV, smooth_step(0, 1, _zoom))); }

double Weapon::look_scale() const { return field_of_view() / BASE_FOV; }

void Weapon::refill() { _guns->refill(); }

void Weapon::server_give_ammo(int amount) { to_owner(&Weapon::_receive_ammo, amount); }

void Weapon::_receive_ammo(int amount) { _guns->add_ammo(amount); }

// --- What is seen ------------------------------------------------------------------------------

Vector3 Weapon::muzzle_position() const { return _muzzle.world_position(); }

void Weapon::show_shot(Vector3 from, Vector3 to, bool did_hit, bool is_pistol)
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
}
