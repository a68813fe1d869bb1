#include "game/screen/windows/gear_cells.h"

#include "game/core/sound/sound.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/item_slot.h"
#include "game/play/items/item_texts.h"
#include "game/play/items/item_tooltip.h"
#include "game/play/items/using_items.h"
#include "gui/gui.h"
#include "net/remote_calls.h"

#include <algorithm>

static constexpr double CELL = 56, CHEST_CELL = 38, BAG_CELL = 48;
static constexpr int LEAST_BAG_CELLS = 12;
static constexpr Color HINT{0.7, 0.72, 0.78};

namespace {

struct GearDrag {
    std::string slot; // where it is worn, or
    int bag = -1;     // its place in the bag
    std::string item;
};

class GearCell : public ItemSlot {
public:
    GearCell(PlayerInventory& inventory, ItemTooltip& tip, std::string slot, int bag, double side)
        : ItemSlot(side / SIDE)
        , _inventory(inventory)
        , _tip(tip)
        , _place{std::move(slot), bag, {}}
    {
        mouse(Mouse::TAKES);
        letters(11, 14);
        if (!_place.slot.empty())
            inventory.changed.connect(*this, &GearCell::refresh);
        refresh();
    }

    void refresh()
    {
        const BagEntry entry = _entry();
        show(ItemCatalog::of(_inventory), entry.item(), entry.count() > 1 ? std::to_string(entry.count()) : "");
        _place.item = entry.item();
        pointer(_place.item.empty() ? Pointer::ARROW : Pointer::MOVE);
        focusable(!_place.item.empty());
        const bool names_place = _place.item.empty() && !_place.slot.empty();
        tooltip(names_place ? std::ranges::find(GEAR_SLOTS, _place.slot, &GearSlot::key)->label : "");
    }

private:
    BagEntry _entry() const
    {
        if (_place.bag >= 0)
            return _inventory.bag()[_place.bag];
        return BagEntry(_inventory.gear().record(_place.slot));
    }

    // The first click has done it: by the second one another thing may have moved up.
    bool press(const Press& press) override
    {
        _is_second = press.twice;
        return true;
    }
    void release(const Press& press) override // so that a pull takes nothing off
    {
        if (_place.item.empty() || press.button == MouseButton::MIDDLE || _is_second)
            return;
        _tip.hide_tip();
        play(*this, "ui_click");
        if (_place.bag >= 0)
            use_item(_inventory, PlayerInventory::Source::BAG, _place.bag);
        else
            _inventory.to_server(&PlayerInventory::request_unequip, _place.slot);
    }

    void hover(bool inside) override
    {
        if (!inside || _place.item.empty())
            return _tip.hide_tip();
        _tip.show_for(_place.item, *this, _entry().is_bound(),
            _place.bag >= 0 ? "Klick: anlegen. Ziehen auf einen Platz: dorthin."
                            : "Klick: ablegen (zurück in den Rucksack). Ziehen: auf einen anderen Platz oder in die "
                              "Tasche.");
    }

    Owned<Drag> drag_from(Vector2) override
    {
        if (_place.item.empty())
            return nullptr;
        _tip.hide_tip();
        const ItemType& type = ItemCatalog::of(_inventory).type(_place.item);
        auto preview = make<Label>(type.name);
        preview->font(18).color(ItemTexts::name_color(type)).outline(5);
        return drag(GearDrag(_place), std::move(preview));
    }

    bool accepts(const Drag& drag, Vector2) override
    {
        const auto* from = drag.as<GearDrag>();
        if (!from || _place.slot.empty() || !_place.item.empty())
            return false; // the bag takes what falls on its cells
        const GearPlace* place = gear_place(ItemCatalog::of(_inventory).type(from->item).place);
        return place && std::ranges::count(place->slots, _place.slot);
    }

    void drop(const Drag& drag, Vector2) override
    {
        const GearDrag& from = *drag.as<GearDrag>();
        play(*this, "ui_click");
        if (from.bag >= 0)
            _inventory.to_server(&PlayerInventory::request_equip_to, from.bag, _place.slot);
        else
            _inventory.to_server(&PlayerInventory::request_gear_move, from.slot, _place.slot);
    }

    PlayerInventory& _inventory;
    ItemTooltip& _tip;
    GearDrag _place;
    bool _is_second = false;
};

} // namespace

WornGear::WornGear(PlayerInventory& inventory, ItemTooltip& tip)
{
    constexpr const char* COLUMNS[2][5]
        = {{"kopf", "hals", "brust", "haende", "finger_1"}, {"brille", "umhang", "hose", "stiefel", "finger_2"}};
    constexpr double WIDTH = 76, EDGE = 8, TOP = 14, STEP = 96;
    fill();
    for (int side = 0; side < 2; ++side)
        for (int row = 0; row < 5; ++row) {
            const std::string slot = COLUMNS[side][row];
            Column& holder = add<Column>(2).width(WIDTH);
            holder.pin(side == 0 ? At::TOP_LEFT : At::TOP_RIGHT, side == 0 ? EDGE : -EDGE, (TOP + STEP * row));
            std::string caption = "Brust 1-4";
            if (slot == "brust") {
                Grid& chest = holder.add<Grid>(2, 2).align(Align::CENTRE);
                for (const char* place : {"brust", "brust_2", "brust_3", "brust_4"})
                    chest.add<GearCell>(inventory, tip, place, -1, CHEST_CELL);
            } else {
                holder.add<GearCell>(inventory, tip, slot, -1, CELL).align(Align::CENTRE);
                caption = std::ranges::find(GEAR_SLOTS, slot, &GearSlot::key)->label;
            }
            holder.add<Label>(caption.substr(0, caption.find(" ("))).centre().font(13).color(HINT).outline(3);
        }
}

GearBag::GearBag(PlayerInventory& inventory, ItemTooltip& tip) : _inventory(inventory), _tip(tip)
{
    add<Label>("Ausrüstungsteile").font(19).color(theme().heading);
    add<Label>("Die Plätze liegen links und rechts an der Figur.").wrap().font(15).color(HINT);
    Column& bag = add<Column>().look(Theme::CARD).mouse(Mouse::SHARES);
    bag.add<Label>("Im Rucksack (zum Anlegen anklicken oder auf einen Platz ziehen, ein angelegtes Teil hierher ziehen "
                   "= ablegen)")
        .wrap()
        .font(15)
        .color(theme().heading);
    bag.add(_cells, 8);
    _nothing = &bag.add<Label>("Nichts zum Anlegen im Rucksack.").font(15).color(HINT);
    add<Label>(
        "Teile aus dem Rucksack legst du mit Rechtsklick oder Doppelklick an oder ziehst sie auf einen Platz. Ist der "
        "Platz belegt, bleibt das Teil im Rucksack: lege erst das andere ab. Ein geprägtes Teil gehört dir allein und "
        "lässt sich nicht wegwerfen.")
        .wrap()
        .font(15)
        .color(HINT);
    takes_drag<GearDrag>(
        bag, [](const GearDrag& from) { return !from.slot.empty(); },
        [this](const GearDrag& from) {
            play(*this, "ui_click");
            _inventory.to_server(&PlayerInventory::request_unequip, from.slot);
        });
    inventory.changed.connect(*this, &GearBag::_refresh);
    _refresh();
}

void GearBag::_refresh()
{
    _cells->remove_children();
    int shown = 0;
    for (int i = 0; i < PlayerInventory::BAG_SIZE; ++i)
        if (!ItemCatalog::of(_inventory).type(_inventory.bag()[i].item()).place.empty()) {
            _cells->add<GearCell>(_inventory, _tip, "", i, BAG_CELL);
            ++shown;
        }
    _nothing->visible(shown == 0);
    for (; shown < LEAST_BAG_CELLS; ++shown)
        _cells->add<ItemSlot>(BAG_CELL / ItemSlot::SIDE).focusable(false);
}
