#include "game/screen/windows/loot_toasts.h"

#include "base/text.h"
#include "game/play/items/item_texts.h"
#include "gui/gui.h"

namespace {

constexpr double LOOT_SECONDS = 4, LOOT_FADE = 0.8;
constexpr size_t LOOT_MAX_ROWS = 4;
const Look BACK = Look::plain({0.03, 0.04, 0.06, 0.5}, CLEAR, 0, 5, {10, 3});

} // namespace

LootToasts::LootToasts() : Kind(4) { size(440, 160).pack(Align::END).font(19).outline(5, BLACK.alpha(0.85)); }

void LootToasts::show_loot(const std::string& item, int amount)
{
    if (amount <= 0)
        return;
    const ItemCatalog& catalog = ItemCatalog::of(*this);
    Toast& toast = _toasts[item];
    if (!toast.row) {
        Row& row = add<Row>(8).look(BACK).align(Align::CENTRE);
        if (const std::string icon = ItemTexts::icon(item); !icon.empty())
            row.add<Picture>(Image::load(icon)).size(28, 28);
        row.add(toast.label).color(ItemTexts::color(catalog.type(item)).lightened(0.25));
        toast.row = &row;
        if (controls().size() > LOOT_MAX_ROWS) {
            Control* oldest = controls().front();
            std::erase_if(_toasts, [oldest](const auto& t) { return t.second.row == oldest; });
            oldest->remove();
        }
    }
    toast.amount += amount;
    toast.label->text(format("+%d  %s", toast.amount, catalog.item_name(item)));
    toast.row->show_for(LOOT_SECONDS, LOOT_FADE, [this, item, row = toast.row] {
        _toasts.erase(item);
        row->remove();
    });
}
