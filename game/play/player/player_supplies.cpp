#include "game/play/player/player_supplies.h"

#include "game/play/player/player_character.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_items.h"
#include "game/play/weapons/player_hands.h"

#include <algorithm>

PlayerSupplies::PlayerSupplies(PlayerCharacter& player) : PlayerPart(player, "Supplies") {}

void PlayerSupplies::add_grenades(int amount)
{
    player.state.grenades = std::min(player.state.grenades + amount, MAX_GRENADES);
}

int PlayerSupplies::take_mines(int offered)
{
    const int taken = std::clamp(MAX_MINES - player.state.mines, 0, offered);
    player.state.mines += taken;
    return taken;
}

void PlayerSupplies::give_drone()
{
    player.state.has_drone = true;
    player.state.drone_cooldown = 0;
    player.state.drone_flight_left = 600;
    player.state.drone_recall = false;
}

void PlayerSupplies::give_ammo(int amount)
{
    if (player.ghost)
        return;
    if (player.guard)
        player.guard->add_ammo(amount);
    player.hands.server_give_ammo(amount);
}

int PlayerSupplies::left(int slot) const
{
    const PlayerStateRecord& state = player.state;
    switch (player.hands.slot_item(slot)) {
    case ItemKind::GRENADE: return state.grenades;
    case ItemKind::SMOKE: return state.smoke_grenades;
    case ItemKind::SOCKS: return state.socks_cooldown <= 0 && player.hands.slot_filled(slot);
    case ItemKind::GLOWSTICK: return state.glow_left > 0 || state.glow_cooldown <= 0;
    default: return player.hands.slot_filled(slot);
    }
}

void PlayerSupplies::consume(ItemKind kind, std::string_view id)
{
    if (player.items().is_active()) {
        player.items().take(kind, id);
        return;
    }
    PlayerStateRecord& state = player.state;
    int* count = kind == ItemKind::GRENADE ? &state.grenades
        : kind == ItemKind::MINE           ? &state.mines
        : kind == ItemKind::SMOKE          ? &state.smoke_grenades
                                           : nullptr;
    if (count && *count > 0)
        --*count;
}

void PlayerSupplies::reset_for_new_life()
{
    if (player.realm)
        return;
    player.state.grenades = PlayerHands::STARTING_GRENADES;
    player.state.smoke_grenades = 0;
}

void PlayerSupplies::server_inventory_changed()
{
    PlayerStateRecord& state = player.state;
    const PlayerItems& items = player.items();
    state.health = std::min(state.health, player.health.max_health());
    state.grenades = items.count(ItemKind::GRENADE);
    state.mines = items.count(ItemKind::MINE);
    state.smoke_grenades = items.count(ItemKind::SMOKE);
    const bool owns_drone = items.count(ItemKind::DRONE) > 0;
    if (owns_drone && !state.has_drone)
        give_drone();
    if (!owns_drone)
        player.recall_drone();
    state.has_drone = owns_drone;
    std::vector<int> bar(SLOT_COUNT);
    for (int slot = 0; slot < SLOT_COUNT; ++slot)
        bar[slot] = static_cast<int>(items.is_bar_slot_filled(slot) ? items.in_bar(slot) : ItemKind::NONE);
    state.slot_items = std::move(bar);
}
