#include "game/play/items/item_slot.h"

#include "game/play/items/item_texts.h"
#include "gui/gui.h"
#include "gui/painter.h"
#include "gui/screen.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <cmath>
#include <utility>

namespace {

constexpr Color SLOT_BG{0.13, 0.14, 0.17}, SLOT_BORDER{0.4, 0.42, 0.46}, SELECTED_BORDER{1.0, 0.82, 0.35};
constexpr double DOUBLE_PRESS = 0.4;

} // namespace

bool ItemCell::key(const Key& key)
{
    const bool chooses = key.code == Keys::ENTER || key.code == Keys::PAD_ENTER;
    if (chooses && !key.repeat) {
        const double now = tree().seconds(), before = std::exchange(_chosen, now);
        const Press click{.twice = now - before < DOUBLE_PRESS};
        press(click);
        release(click); // may remove this cell
    }
    return chooses;
}

void ItemCell::draw_over(Painter& painter)
{
    if (has_focus() && screen()->shows_focus())
        painter.box({0, 0, rect().width, rect().height}, {.border = theme().accent, .border_width = 3, .radius = 4});
}

ItemSlot::ItemSlot(double s, std::string key)
{
    size(SIDE * s, SIDE * s).mouse(Mouse::SHARES).outline(4, BLACK.alpha(0.9));
    add(_icon).fill(6);
    add(_name).fill({4, 2}).font(std::floor(13 * s)).wrap().centre().clip();
    add(_count).fill({4, 2}).font(std::floor(14 * s)).color({1.0, 0.9, 0.6}).across(Align::END).down(Align::END).clip();
    add<Label>(std::move(key)).fill({4, 2}).font(std::floor(12 * s)).down(Align::START).opacity(0.7);
    _update_border();
}

void ItemSlot::letters(double name, double count)
{
    _name->font(name);
    _count->font(count);
}

void ItemSlot::show(const ItemCatalog& items, const std::string& item, std::string count, bool faded)
{
    if (item != _item) {
        _item = item;
        _title = items.item_name(item);
        _color = ItemTexts::color(items.type(item));
        const std::string icon = ItemTexts::icon(item);
        _icon->image(icon.empty() ? nullptr : Image::load(icon));
        _name->text(icon.empty() ? _title : "").color(_color.lightened(0.35));
        _update_border();
    }
    _count->text(std::move(count));
    _icon->opacity(faded ? 0.4 : 1);
    _name->opacity(faded ? 0.4 : 1);
}

void ItemSlot::select(bool on)
{
    if (_selected != on) {
        _selected = on;
        _update_border();
    }
}

void ItemSlot::_update_border()
{
    if (_selected)
        look(Look::plain(SLOT_BG, SELECTED_BORDER, 3, 5));
    else if (!_item.empty())
        look(Look::plain(SLOT_BG, _color.darkened(0.2), 2, 5));
    else
        look(Look::plain(SLOT_BG, SLOT_BORDER, 1, 5));
}
