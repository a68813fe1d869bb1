#include "game/screen/windows/badge_page.h"

#include "base/text.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/items/item_slot.h"
#include "game/play/realm/realm_looks.h"
#include "gui/gui.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double BAG_CELL = 48, PLACE_CELL = 40;
static constexpr int LEAST_BAG_CELLS = 64;
static constexpr Color HINT{0.7, 0.72, 0.78}, SELECTED{1, 0.92, 0.55};

// Where the places of the uniform lie beside the figure, as one looks at it.
struct PlaceInView {
    const char* slot;
    const char* title;
    Vector2 point; // of the figure's picture
    double x, y;   // from there
    int columns;
};
static constexpr PlaceInView PLACES[] = {
    {"schulter_l", "L. Schulter", At::TOP_RIGHT, -6, 28, 1},
    {"schulter_r", "R. Schulter", At::TOP_LEFT, 6, 28, 1},
    {"arm_l", "L. Arm", At::TOP_RIGHT, -6, 120, 2},
    {"arm_r", "R. Arm", At::TOP_LEFT, 6, 120, 2},
    {"brust", "Brust", At::TOP, 0, 378, 4},
};

class BadgePage::Cell : public Kind<Cell, ItemCell> {
public:
    Cell(BadgePage& page, Badge badge, double side) : badge(std::move(badge)), _page(page)
    {
        size(side, side).mouse(Mouse::TAKES);
        show_selection();
        const Andenken::Badge* type = page._catalog.find(this->badge.id);
        if (!type)
            return;
        _name = type->name;
        pointer(Pointer::MOVE);
        if (const std::string icon = Andenken::icon(type->id); !icon.empty())
            add<Picture>(Image::load(icon)).fill(4);
        else
            add<Label>(type->name).font(11).wrap().centre().clip().fill(2);
        _text = type->name + "\n" + type->text;
        if (!type->effect.empty())
            _text += format("\n\nDoppelklick: Effekt auslösen (%d Min., danach %d Min. Pause).",
                int(std::round(type->effect_seconds / 60)), int(std::round(type->effect_pause / 60)));
    }

    void show_selection()
    {
        const bool is_selected = !badge.id.empty() && badge == _page._selected;
        look(Look::plain(badge.id.empty() ? Color{0.1, 0.11, 0.15, 0.9} : Color{0.16, 0.18, 0.24, 0.95},
            is_selected ? SELECTED : Color{0.32, 0.35, 0.42}, is_selected ? 3 : 1, 5));
    }

    const Badge badge;
    std::string_view says() const override { return _name; }

private:
    bool press(const Press& press) override
    {
        _is_double = press.twice;
        return true;
    }
    void release(const Press& press) override
    {
        if (press.button == MouseButton::LEFT)
            _page._press(badge, _is_double);
    }
    Owned<Control> make_tooltip() override
    {
        if (_text.empty())
            return nullptr;
        auto tip = make<Panel>();
        tip->look(Look::plain({0.08, 0.09, 0.12, 0.96}, {0.45, 0.48, 0.58}, 1, 4, 10)).mouse(Mouse::IGNORES).font(16);
        tip->add<Label>(_text).wrap().width(320);
        return tip;
    }
    Owned<Drag> drag_from(Vector2) override
    {
        if (badge.id.empty())
            return nullptr;
        _page._select(badge);
        auto preview = make<Picture>(Image::load(Andenken::icon(badge.id)));
        preview->size(rect().width - 8, rect().height - 8).opacity(0.85);
        return drag(Badge(badge), std::move(preview));
    }

    BadgePage& _page;
    std::string _name, _text;
    bool _is_double = false;
};

// Takes what falls or is meant for it, also between its cells.
class BadgePage::Place : public Kind<Place, Column> {
public:
    Place(BadgePage& page, std::string slot) : Kind(4), _page(page), _slot(std::move(slot)) { mouse(Mouse::TAKES); }

private:
    bool press(const Press&) override { return true; }
    void release(const Press& press) override
    {
        if (press.button == MouseButton::LEFT)
            _page._press_place(_slot);
    }
    bool accepts(const Drag& dragged, Vector2) override
    {
        const auto* badge = dragged.as<Badge>();
        return badge && _page.can_move(*badge, _slot);
    }
    void drop(const Drag& dragged, Vector2) override { _page.move_badge(*dragged.as<Badge>(), _slot); }

    BadgePage& _page;
    const std::string _slot;
};

BadgePage::BadgePage(RealmLooks& looks, Control& over_figure)
    : _looks(looks)
    , _catalog(Andenken::of(looks))
    , _places(over_figure)
{
    looks.badges_changed.connect(*this, &BadgePage::_refresh);
    _refresh();
}

void BadgePage::_refresh()
{
    remove_children();
    _places.remove_children();
    std::vector<std::string> in_bag = _looks.own_badges;
    for (const PlaceInView& view : PLACES) {
        const std::vector<std::string> worn = _worn(view.slot);
        const Andenken::Slot& slot = *Andenken::find_slot(view.slot);
        Place& place = _places.add<Place>(*this, view.slot);
        place.look(Look::plain({0.08, 0.09, 0.12, 0.8}, {0.32, 0.35, 0.42}, 1, 5, 6)).pin(view.point, view.x, view.y);
        place.add<Label>(format("%s  %d / %d", view.title, int(worn.size()), slot.capacity))
            .font(13)
            .mouse(Mouse::SHARES)
            .tooltip(slot.label);
        _add_cells(place.add<Grid>(view.columns, 6), view.slot, worn, slot.capacity, PLACE_CELL);
        for (const std::string& id : worn)
            std::erase(in_bag, id);
    }

    add<Label>("Andenken-Tasche").font(19).color(theme().heading);
    add<Label>(
        "Erinnerungsstücke aus deinen Abenteuern. Sie brauchen keinen Platz in der Tasche und bleiben bei dir. "
        "Ziehe ein Symbol auf einen Platz neben der Figur oder auf die Figur selbst, um es als Abzeichen an die "
        "Uniform zu hängen. Zurück in die Tasche ziehen nimmt es ab. Rangabzeichen gehören nur auf die Schulter. "
        "Auf dem Handy: Symbol antippen, dann den Platz antippen.")
        .wrap()
        .font(16)
        .color(HINT);
    _add_cells(add<Place>(*this, "").add<Flow>(8), "", in_bag, LEAST_BAG_CELLS, BAG_CELL);
    if (_looks.own_badges.empty())
        add<Label>("Noch keine Andenken. Zorize in Wendelmoor übergibt sie nach Abenteuern in der Zeitreise.")
            .wrap()
            .font(18)
            .color(HINT);
}

void BadgePage::_add_cells(
    Control& cells, const std::string& place, const std::vector<std::string>& ids, int least, double side)
{
    for (const std::string& id : ids)
        cells.add<Cell>(*this, Badge{id, place}, side);
    for (int i = int(ids.size()); i < least; ++i)
        cells.add<Cell>(*this, Badge{"", place}, side);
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
    if (!badge.from.empty() && !std::ranges::count(_worn(badge.from), badge.id))
        return false; // it went away while it was held
    if (to.empty())
        return true;
    const Andenken::Badge* type = _catalog.find(badge.id);
    return type && std::ranges::count(type->slots, to) && int(_worn(to).size()) < Andenken::find_slot(to)->capacity;
}

// The server takes the whole list of a place: first it goes from the old one, then it comes to the new one.
void BadgePage::move_badge(Badge badge, const std::string& to)
{
    play(*this, "ui_click");
    _select({});
    if (!badge.from.empty()) {
        std::vector<std::string> left = _worn(badge.from);
        std::erase(left, badge.id);
        _looks.wear_badges(badge.from, left);
    }
    if (!to.empty()) {
        std::vector<std::string> worn = _worn(to);
        worn.push_back(badge.id);
        _looks.wear_badges(to, worn);
    }
}

void BadgePage::_select(Badge badge)
{
    _selected = std::move(badge);
    for (Control* area : {static_cast<Control*>(this), &_places})
        area->each_below<Cell>([](Cell& cell) { cell.show_selection(); });
}

void BadgePage::_press(const Badge& pressed, bool twice)
{
    const Andenken::Badge* type = _catalog.find(pressed.id);
    if (twice && type && !type->effect.empty())
        return _looks.use_badge(pressed.id);
    play(*this, "ui_click");
    if (!_selected.id.empty() && (pressed.id.empty() || pressed.from != _selected.from))
        _press_place(pressed.from);
    else if (!pressed.id.empty())
        _select(pressed == _selected ? Badge{} : pressed);
}

void BadgePage::_press_place(const std::string& place)
{
    if (_selected.id.empty())
        return;
    if (can_move(_selected, place))
        return move_badge(_selected, place);
    const Andenken::Slot* slot = Andenken::find_slot(place);
    if (slot && place != _selected.from && int(_worn(place).size()) >= slot->capacity)
        show_notice(tree(), format("%s ist voll (%d Andenken).", slot->label, slot->capacity), 3);
}
