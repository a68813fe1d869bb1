#include "game/play/items/using_items.h"

#include "base/german.h"
#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_movement.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"

#include <cmath>

constexpr double ENERGY_BAR_LIMIT = 0.25;

std::string why_not(const ItemType& type, const PlayerStateRecord& state, std::string_view map, double stamina)
{
    if (state.level < type.min_level)
        return format("%s benötigt Stufe %d.", type.name, type.min_level);
    switch (type.kind) {
    case ItemKind::ENERGYBAR:
        return stamina >= ENERGY_BAR_LIMIT ? "Noch zu viel Energie: der Riegel hilft erst unter 25 %." : "";
    case ItemKind::HALO:
        return state.halo_cooldown <= 0
            ? ""
            : format("Der Heiligenschein braucht noch %s Pause.", minutes_and_seconds(std::ceil(state.halo_cooldown)));
    case ItemKind::CLOAK:
        return state.cloaked ? "Du bist schon getarnt."
            : state.cloak_wait <= 0
            ? ""
            : format("Der Tarnumhang ist noch nicht wieder bereit: %s Pause.", minutes_and_seconds(state.cloak_wait));
    case ItemKind::NOTE:
        return state.note_wait <= 0
            ? ""
            : format("Zorizes Nummer ist besetzt: noch %s Pause.", minutes_and_seconds(std::ceil(state.note_wait)));
    case ItemKind::MEDKIT:
        return !type.works_on_map(map) ? "Das Sanitätsset wirkt in dieser Welt nicht."
            : state.medkit_wait <= 0   ? ""
                                       : format("Das Sanitätsset ist noch nicht wieder bereit: %s Pause.",
                                           minutes_and_seconds(std::ceil(state.medkit_wait)));
    default: return "";
    }
}

std::string why_not(const PlayerCharacter& player, const ItemType& type, double stamina)
{
    return why_not(type, player.state, map_profile(player).current, stamina);
}

bool is_refused(const PlayerInventory& inventory, const ItemType& type)
{
    PlayerCharacter& player = inventory.player();
    const std::string refusal = why_not(player, type, player.movement.stamina.level);
    if (refusal.empty())
        return false;
    show_notice(player.tree(), refusal, type.kind == ItemKind::CLOAK && player.state.cloaked ? 2.5 : 3);
    play(player, "empty_click");
    return true;
}

void use_item(PlayerInventory& inventory, PlayerInventory::Source source, int index)
{
    PlayerCharacter& player = inventory.player();
    const bool in_bar = source == PlayerInventory::Source::BAR;
    const ItemType& type
        = ItemCatalog::of(player).type(in_bar ? inventory.bar_item(index) : inventory.bag()[index].item());
    if (is_refused(inventory, type))
        return;
    if (traits_of(type.kind).use == ItemUse::PLACED)
        player.hands.place_firework();
    else
        inventory.to_server(&PlayerInventory::request_use, source, index);
}
