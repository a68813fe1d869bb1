#include "game/play/items/bag_of.h"

#include "game/play/items/item_catalog.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_supplies.h"

PlayerInventory* bag_of(const PlayerCharacter& player)
{
    return player.realm ? player.child<PlayerInventory>("Inventory") : nullptr;
}

static int pack_into(PlayerInventory& bag, std::string_view art, int amount)
{
    return bag.is_active() ? bag.server_add(ItemCatalog::of(bag).first_of_art(art).id, amount) : 0;
}

int give_supplies(PlayerCharacter& player, std::string_view art, int amount)
{
    PlayerStateRecord& state = player.state;
    if ((art == "drohne" && state.has_drone)
        || (art == "rauch" && state.smoke_grenades >= PlayerSupplies::MAX_SMOKE_GRENADES))
        return 0;
    if (PlayerInventory* bag = bag_of(player))
        return pack_into(*bag, art, amount);
    if (art == "mine")
        return player.supplies.take_mines(amount);
    if (art == "drohne")
        player.supplies.give_drone();
    else if (art == "rauch")
        ++state.smoke_grenades;
    else if (art == "granate")
        player.supplies.add_grenades(amount);
    else
        return 0;
    return amount;
}

int give_item(PlayerCharacter& player, std::string_view item, int amount)
{
    if (PlayerInventory* bag = bag_of(player))
        return bag->server_add(std::string(item), amount);
    return give_supplies(player, ItemCatalog::of(player).type(item).art, amount);
}
