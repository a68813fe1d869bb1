#include "game/screen/windows/bag_window.h"

#include "game/core/sound/sound.h"
#include "game/core/themes.h"
#include "game/play/items/item_slot.h"
#include "game/play/items/item_texts.h"
#include "game/play/items/item_tooltip.h"
#include "game/play/items/using_items.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "net/remote_calls.h"

#include <cmath>

namespace {

constexpr int COLUMNS = 8;
constexpr double GAP = 4, LONG_PRESS = 0.45;
constexpr Color BACKGROUND{0.07, 0.08, 0.1, 0.94}, BORDER{0.5, 0.42, 0.25}, TITLE_COLOR{1.0, 0.84, 0.1};
constexpr const char* HELP
    = "Item antippen oder ziehen. Doppelklick = benutzen. Auf einen Schacht der Leiste tippen = dorthin legen.";

struct ItemDrag {
    bool from_bar;
    int index;
    std::string item;
};

} // namespace

class BagWindow::Slot : public ItemSlot {
public:
    Slot(BagWindow& window, Place place)
        : ItemSlot(window._scale, place.bar ? std::to_string((place.index + 1) % 10) : "")
        , place(place)
        , _window(window)
    {
    }

    const Place place;

    bool press(const Press& press) override
    {
        if (press.touch) {
            _window._tip->hide_tip();
            call_after(LONG_PRESS, [this, press = ++_presses] {
                if (press == _presses)
                    _window._hover_slot(*this, true);
            });
        }
        _window._press_slot(place, press);
        return true;
    }
    void release(const Press&) override { _presses++; }
    void hover(bool inside) override { _window._hover_slot(*this, inside); }

    Owned<Drag> drag_from(Vector2) override
    {
        if (item().empty())
            return nullptr;
        _presses++;
        _window._hover_slot(*this, false);
        const double s = _window._scale;
        Owned<Control> preview;
        if (const std::string icon = ItemTexts::icon(item()); !icon.empty()) {
            preview = make<Picture>(Image::load(icon));
            preview->size(56 * s, 56 * s).opacity(0.9);
        } else {
            preview = make<Label>(_window._catalog.item_name(item()));
            const Color color = ItemTexts::color(_window._catalog.type(item()));
            preview->font(std::floor(18 * s)).color(color.lightened(0.4)).outline(5);
        }
        return ::drag(ItemDrag{place.bar, place.index, item()}, std::move(preview));
    }
    bool accepts(const Drag& drag, Vector2) override
    {
        const auto* dragged = drag.as<ItemDrag>();
        return dragged && (!place.bar || _window._catalog.type(dragged->item).belongs_on_bar());
    }
    void drop(const Drag& drag, Vector2) override
    {
        const ItemDrag& from = *drag.as<ItemDrag>();
        PlayerInventory& inventory = _window._inventory;
        if (place.bar && from.from_bar)
            inventory.to_server(&PlayerInventory::request_bar_swap, from.index, place.index);
        else if (place.bar)
            inventory.to_server(&PlayerInventory::request_bar_set, place.index, from.item);
        else if (from.from_bar)
            inventory.to_server(&PlayerInventory::request_bar_clear, from.index);
        else
            inventory.to_server(&PlayerInventory::request_move, from.index, place.index);
        _window._select({});
        play(*this, "ui_click");
    }

private:
    BagWindow& _window;
    int _presses = 0; // and releases
};

BagWindow::BagWindow(PlayerInventory& inventory, bool touch)
    : Layer(16)
    , _inventory(inventory)
    , _catalog(ItemCatalog::of(inventory))
    , _scale(touch ? 1.2 : 1.0)
{
    steered_by_keys();
    const double s = _scale;
    theme(game_theme(false)); // it has a scale of its own
    if (touch)
        add<Shade>(0.4).on_press(closed);

    Panel& panel
        = add<Panel>(std::floor((touch ? 4 : 8) * s)).font(std::floor(16 * s)).shrink_to_fit({0.96, 1}, {0, 10});
    panel.pin(touch ? At::TOP : At::CENTRE, 0, touch ? 5 : 0);
    panel.look(Look::plain(BACKGROUND, BORDER, 2, 8, std::floor(16 * s)));

    Row& head = panel.add<Row>();
    head.add<Label>("TASCHE").font(std::floor(24 * s)).color(TITLE_COLOR).bold().grow().down(Align::END);
    head.add<Button>("  X  ").look(Theme::QUIET).font(20 * s * (touch ? 1.5 : 1)).on_press(closed);

    Grid& bag = panel.add<Grid>(COLUMNS, GAP).align(Align::CENTRE);
    takes_drag<ItemDrag>(
        bag, [](const ItemDrag& drag) { return drag.from_bar; }, // between the slots
        [this](const ItemDrag& drag) {
            _inventory.to_server(&PlayerInventory::request_bar_clear, drag.index);
            _select({});
        });
    for (int i = 0; i < PlayerInventory::BAG_SIZE; i++)
        _bag_slots.push_back(&bag.add<Slot>(*this, Place{false, i}));

    panel.add<Label>("Aktionsleiste (Tasten 1-0)");
    Row& bar = panel.add<Row>(GAP);
    for (int k = 0; k < PlayerInventory::BAR_SIZE; k++)
        _bar_slots.push_back(&bar.add<Slot>(*this, Place{true, k}));

    panel.add(_info).wrap().size((ItemSlot::SIDE + GAP) * COLUMNS * s, 40 * s);

    Row& buttons = panel.add<Row>(std::floor(8 * s)).equal().font(std::floor(17 * s));
    const auto action = [&](const char* text, Function<void()> then) {
        return &buttons.add<Button>(text).height(40 * s).on_press(std::move(then));
    };
    _use_button = action("Benutzen", [this] { _use(_selected); });
    _to_bar_button = action("Auf Leiste", [this] {
        _lay_on_bar(_item_at(_selected));
        _select({});
    });
    _from_bar_button = action("Von Leiste", [this] {
        _inventory.to_server(&PlayerInventory::request_bar_clear, _selected.index);
        _select({});
    });
    _drop_button = action("Wegwerfen", [this] {
        _inventory.to_server(&PlayerInventory::request_drop, _selected.index);
        _select({});
    });

    add(_tip, s);
    _bag_slots[0]->grab_focus();
    _inventory.changed.connect(*this, [this] { _refresh(); });
    _refresh();
}

std::string BagWindow::_item_at(Place place) const
{
    if (place.index < 0)
        return {};
    return place.bar ? _inventory.bar_item(place.index) : _inventory.bag()[place.index].item();
}

bool BagWindow::_is_bound(Place place) const
{
    return !place.bar && place.index >= 0 && _inventory.bag()[place.index].is_bound();
}

void BagWindow::_refresh()
{
    for (Slot* slot : _bag_slots) {
        const BagEntry entry = _inventory.bag()[slot->place.index];
        slot->show(_catalog, entry.item(), entry.count() > 1 ? std::to_string(entry.count()) : "");
    }
    for (Slot* slot : _bar_slots) {
        const std::string item = _item_at(slot->place);
        const int count = _inventory.count_item(item);
        slot->show(_catalog, item, _catalog.type(item).max_stack > 1 ? std::to_string(count) : "", count == 0);
    }
    if (_hovered)
        _hover_slot(*_hovered, true);
    _refresh_selection();
}

void BagWindow::_refresh_selection()
{
    for (const auto* slots : {&_bag_slots, &_bar_slots})
        for (Slot* slot : *slots)
            slot->select(slot->place == _selected);

    const std::string item = _item_at(_selected);
    const ItemType& type = _catalog.type(item);
    std::string info = item.empty() ? HELP : _catalog.item_name(item);
    if (!type.text.empty())
        info += "  " + type.text;
    if (type.art == "quest")
        info += "  Quest-Gegenstand";
    else if (type.is_unique)
        info += "  Nur einmal im Besitz";
    _info->text(info);

    const bool in_bag = !item.empty() && !_selected.bar;
    _use_button->enabled(in_bag && (type.is_used_in_bag()));
    _to_bar_button->enabled(in_bag && type.belongs_on_bar());
    _from_bar_button->enabled(!item.empty() && _selected.bar);
    _drop_button->enabled(in_bag && type.can_drop() && !_is_bound(_selected));
}

void BagWindow::_select(Place place)
{
    _selected = place;
    _refresh_selection();
}

void BagWindow::_press_slot(Place place, const Press& press)
{
    if (press.button == MouseButton::RIGHT || press.twice) {
        _use(place);
        play(*this, "ui_click");
    } else if (press.button == MouseButton::LEFT) {
        const std::string chosen = _item_at(_selected);
        if (place.bar && !_selected.bar && _catalog.type(chosen).belongs_on_bar()) {
            _inventory.to_server(&PlayerInventory::request_bar_set, place.index, chosen);
            play(*this, "ui_click");
            _select({});
        } else {
            _select(place == _selected ? Place{} : place);
        }
    }
}

void BagWindow::_hover_slot(Slot& slot, bool inside)
{
    _hovered = inside ? &slot : nullptr;
    if (inside)
        _tip->show_for(slot.item(), slot, _is_bound(slot.place));
    else
        _tip->hide_tip();
}

void BagWindow::_use(Place place)
{
    const ItemTraits& traits = traits_of(_catalog.type(_item_at(place)).kind);
    if (traits.use == ItemUse::PLACED)
        closed(); // it burns before one's feet
    else if (place.bar && !traits.is_used_at_once())
        return;
    use_item(_inventory, place.bar ? PlayerInventory::Source::BAR : PlayerInventory::Source::BAG, place.index);
}

void BagWindow::_lay_on_bar(const std::string& item)
{
    int free = -1;
    for (int slot = PlayerInventory::BAR_SIZE - 1; slot >= 0; --slot) {
        if (_inventory.bar_item(slot) == item)
            return;
        if (_inventory.bar_item(slot).empty())
            free = slot;
    }
    if (free >= 0)
        _inventory.to_server(&PlayerInventory::request_bar_set, free, item);
}

bool BagWindow::key(const Key& key)
{
    if (key.code != Keys::ESCAPE)
        return false;
    closed();
    return true;
}
