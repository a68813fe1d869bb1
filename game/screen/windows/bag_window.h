#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

class Button;
class ItemSlot;
class ItemTooltip;
class Label;
class ItemCatalog;
class PlayerInventory;

// The player's bag and action bar. It changes nothing itself: it sends requests and shows what the
// inventory says.
class BagWindow : public Layer {
public:
    BagWindow(PlayerInventory& inventory, bool touch);

    Signal<> closed;

    bool key(const Key&) override;

private:
    class Slot;
    struct Place { // of one slot
        bool bar = false;
        int index = -1;
        bool operator==(const Place&) const = default;
    };

    void _refresh();
    void _refresh_selection();
    void _select(Place place);
    void _press_slot(Place place, const Press& press);
    void _hover_slot(Slot& slot, bool inside);
    void _use(Place place);
    void _lay_on_bar(const std::string& item);
    std::string _item_at(Place place) const;
    bool _is_bound(Place place) const;

    PlayerInventory& _inventory;
    const ItemCatalog& _catalog;
    const double _scale;
    Place _selected;
    std::vector<Slot*> _bag_slots, _bar_slots;
    Label* _info = nullptr;
    Button *_use_button = nullptr, *_to_bar_button = nullptr, *_from_bar_button = nullptr, *_drop_button = nullptr;
    ItemTooltip* _tip = nullptr;
    Slot* _hovered = nullptr;
};
