#include "game/play/items/using_items.h"

#include "net/remote_calls.h"

void use_item(PlayerInventory& inventory, PlayerInventory::Source source, int index)
{
    const bool in_bar = source == PlayerInventory::Source::BAR;
    const std::string id = in_bar ? inventory.bar_item(index) : inventory.bag()[index].item();
    switch (ItemCatalog::of(inventory).type(id).kind) {
    case ItemKind::ENERGYBAR: return inventory.to_server(&PlayerInventory::request_use_energy, source, index);
    case ItemKind::HALO: return inventory.to_server(&PlayerInventory::request_use_halo, source, index);
    case ItemKind::NOTE: return inventory.to_server(&PlayerInventory::request_use_note, source, index);
    case ItemKind::MEDKIT: return inventory.to_server(&PlayerInventory::request_use_medkit, source, index);
    case ItemKind::CLOAK: return inventory.to_server(&PlayerInventory::request_use_cloak, source, index);
    case ItemKind::BANDAGE:
        if (in_bar)
            return inventory.to_server(&PlayerInventory::request_use_bar, index);
        [[fallthrough]];
    default:
        if (!in_bar) // worn, or laid onto the bar
            inventory.to_server(&PlayerInventory::request_use, index);
    }
}
