#include "game/screen/windows/action_bar.h"

#include "base/letters.h"
#include "base/text.h"
#include "gui/gui.h"

namespace {

constexpr Color BORDER{0.6, 0.62, 0.64, 0.5};
const Look FILLED = Look::plain({0.05, 0.06, 0.07, 0.55}, BORDER, 1, 5);
const Look ACTIVE = Look::plain({0.12, 0.16, 0.2, 0.8}, {1.0, 0.82, 0.35}, 3, 5);
const Look EMPTY = Look::plain({0.05, 0.06, 0.07, 0.25}, BORDER.alpha(0.2), 1, 5);

template<class T>
T item(const std::vector<T>& list, int i)
{
    return i < int(list.size()) ? list[size_t(i)] : T{};
}

} // namespace

ActionBar::ActionBar() : Kind(GAP)
{
    outline(4, BLACK.alpha(0.8));
    for (int i = 0; i < SLOTS; i++) {
        Slot slot;
        slot.box = &add<Control>().size(84, HEIGHT).look(EMPTY);
        slot.box->add(slot.icon).fill({8, 5});
        slot.box->add<Label>(std::to_string((i + 1) % 10)).fill({6, 2}).font(14).down(Align::START).opacity(0.8);
        slot.box->add(slot.name).fill({6, 2}).font(17).wrap().centre();
        slot.box->add(slot.info).fill({6, 2}).font(13).color({1.0, 0.88, 0.6, 0.9}).across(Align::END).down(Align::END);
        _slots.push_back(slot);
    }
}

void ActionBar::update(int active, const std::vector<std::string>& infos, const std::vector<bool>& available,
    const std::vector<std::string>& names, const std::vector<const Image*>& icons)
{
    for (int i = 0; i < SLOTS; i++)
        _slots[size_t(i)].info->text(item(infos, i));
    if (active == _active && available == _available && names == _names && icons == _icons)
        return;
    _active = active;
    _available = available;
    _names = names;
    _icons = icons;
    for (int i = 0; i < SLOTS; i++)
        _restyle(i);
}

void ActionBar::_restyle(int i)
{
    const Slot& slot = _slots[size_t(i)];
    const bool filled = item(_available, i), active = filled && i == _active;
    const std::string name = item(_names, i);
    const Image* icon = item(_icons, i);
    slot.box->look(active ? ACTIVE : filled ? FILLED : EMPTY);
    slot.icon->image(icon).opacity(active ? 1 : filled ? 0.85 : 0.35);
    slot.name->text(icon ? "" : name).font(letter_count(name) <= 7 ? 17 : 13).opacity(active ? 1 : filled ? 0.7 : 0.35);
}

int ActionBar::slot_at(Vector2 point) const
{
    for (int i = 0; i < SLOTS; i++)
        if (_slots[size_t(i)].box->on_screen().grown(4).contains(point))
            return item(_available, i) ? i : -1;
    return -1;
}
