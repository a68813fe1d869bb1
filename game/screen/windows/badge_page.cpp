#include "game/screen/windows/badge_page.h"

#include "base/text.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/realm/realm_looks.h"
#include "gui/gui.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double CELL = 46;
static constexpr int LEAST_BAG_CELLS = 16;
static constexpr Color HINT{0.7, 0.72, 0.78}, SELECTED{1, 0.92, 0.55};

class BadgePage::Cell : public Kind<Cell> {
public:
    Cell(BadgePage& page, Badge badge) : badge(std::move(badge)), _page(page)
    {
        size(CELL, CELL).mouse(Mouse::TAKES);
        const bool is_selected = !this->badge.id.empty() && this->badge == page._selected;
        look(Look::plain(this->badge.id.empty() ? Color{0.1, 0.11, 0.15, 0.9} : Color{0.16, 0.18, 0.24, 0.95},
            is_selected ? SELECTED : Color{0.32, 0.35, 0.42}, is_selected ? 3 : 1, 5));
        const Andenken::Badge* type = page._catalog.find(this->badge.id);
        if (!type)
            return;
        _name = type->name;
        pointer(Pointer::MOVE);
        if (const std::string icon = Andenken::icon(type->id); !icon.empty())
            add<Picture>(Image::load(icon)).fill(4);
        else
            add<Label>(type->name).font(11).wrap().centre().clip().fill(2);
        std::string text = type->name + "\n" + type->text;
        if (!type->effect.empty())
            text += format("\n\nDoppelklick: Effekt auslösen (%d Min., danach %d Min. Pause).",
                int(std::round(type->effect_seconds / 60)), int(std::round(type->effect_pause / 60)));
        tooltip(text);
    }

    const Badge badge;
    std::string_view says() const override { return _name; }

private:
    bool press(const Press& press) override
    {
        _is_double = press.twice;
        return true;
    }
    void release(const Press&) override { _page._press(*this, _is_double); }
    Owned<Drag> drag_from(Vector2) override
    {
        if (badge.id.empty())
            return nullptr;
        auto preview = make<Picture>(Image::load(Andenken::icon(badge.id)));
        preview->size(CELL, CELL).opacity(0.85);
        return drag(Badge(badge), std::move(preview));
    }

    BadgePage& _page;
    std::string _name;
    bool _is_double = false;
};

BadgePage::BadgePage(RealmLooks& looks) : _looks(looks), _catalog(Andenken::of(looks))
{
    looks.badges_changed.connect(*this, &BadgePage::_refresh);
    _refresh();
}

void BadgePage::_refresh()
{
    remove_children();
    for (const Andenken::Slot& slot : Andenken::SLOTS) {
        const std::vector<std::string> worn = _worn(slot.key);
        Flow& cells = _add_place(slot.key, format("%s  %d / %d", slot.label, int(worn.size()), slot.capacity));
        _add_cells(cells, slot.key, worn, slot.capacity);
    }
    std::vector<std::string> in_bag = _looks.own_badges;
    for (const Andenken::Slot& slot : Andenken::SLOTS)
        for (const std::string& worn : _worn(slot.key))
            std::erase(in_bag, worn);
    _add_cells(_add_place("", "Andenken-Tasche"), "", in_bag, LEAST_BAG_CELLS);
    if (_looks.own_badges.empty())
        add<Label>("Noch keine Andenken. Zorize in Wendelmoor übergibt sie nach Abenteuern in der Zeitreise.").wrap();
    add<Label>(
        "Erinnerungsstücke aus deinen Abenteuern. Sie brauchen keinen Platz in der Tasche. Ziehe ein Symbol auf einen "
        "Platz der Uniform, oder tippe es an und dann den Platz. Rangabzeichen gehören nur auf die Schulter.")
        .wrap()
        .font(15)
        .color(HINT);
}

Flow& BadgePage::_add_place(const std::string& place, const std::string& title)
{
    Column& column = add<Column>(2).mouse(Mouse::SHARES);
    takes_drag<Badge>(
        column, [this, place](const Badge& badge) { return can_move(badge, place); },
        [this, place](const Badge& badge) { move(badge, place); });
    column.add<Label>(title).font(14).color(SELECTED);
    return column.add<Flow>(6);
}

void BadgePage::_add_cells(Flow& cells, const std::string& place, const std::vector<std::string>& ids, int least)
{
    for (const std::string& id : ids)
        cells.add<Cell>(*this, Badge{id, place});
    for (int i = int(ids.size()); i < least; ++i)
        cells.add<Cell>(*this, Badge{"", place});
}

std::vector<std::string> BadgePage::_worn(const std::string& place) const
{
    std::vector<std::string> ids;
    for (const Value& id : _catalog.decode(_looks.own_worn).array(place))
        ids.push_back(id.text());
    return ids;
}

bool BadgePage::can_move(const Badge& badge, const std::string& to) const
{
    if (badge.from == to || !std::ranges::count(_looks.own_badges, badge.id))
        return false;
    if (to.empty())
        return true;
    const Andenken::Badge* type = _catalog.find(badge.id);
    return type && std::ranges::count(type->slots, to) && int(_worn(to).size()) < Andenken::find_slot(to)->capacity;
}

// The server takes the whole list of a place: first it goes from the old one, then it comes to the new one.
void BadgePage::move(Badge badge, const std::string& to)
{
    play(*this, "ui_click");
    _selected = {};
    if (!badge.from.empty()) {
        std::vector<std::string> left = _worn(badge.from);
        left.erase(std::ranges::find(left, badge.id));
        _looks.wear_badges(badge.from, left);
    }
    if (!to.empty()) {
        std::vector<std::string> worn = _worn(to);
        worn.push_back(badge.id);
        _looks.wear_badges(to, worn);
    }
}

void BadgePage::_press(Cell& cell, bool twice)
{
    const Badge pressed = cell.badge;
    play(*this, "ui_click");
    const Andenken::Badge* type = _catalog.find(pressed.id);
    if (twice && type && !type->effect.empty())
        return _looks.use_badge(pressed.id);
    const bool moves = !_selected.id.empty() && (pressed.id.empty() || pressed.from != _selected.from);
    if (moves && can_move(_selected, pressed.from))
        return move(_selected, pressed.from);
    if (moves) {
        const Andenken::Slot* slot = Andenken::find_slot(pressed.from);
        if (slot && int(_worn(slot->key).size()) >= slot->capacity)
            show_notice(tree(), format("%s ist voll (%d Andenken).", slot->label, slot->capacity), 3);
        return;
    }
    if (!pressed.id.empty()) {
        _selected = pressed == _selected ? Badge{} : pressed;
        _refresh();
    }
}
