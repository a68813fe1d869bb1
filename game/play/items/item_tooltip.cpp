#include "game/play/items/item_tooltip.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/play/items/item_texts.h"
#include "game/play/player/player_character.h"
#include "gui/gui.h"
#include "gui/screen.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double GAP = 6, EDGE = 6, WIDTH = 280;
constexpr Color DESC_COLOR{0.92, 0.93, 0.95}, ART_COLOR{0.62, 0.64, 0.68}, VALUE_COLOR{0.45, 1.0, 0.45},
    EXTRA_COLOR{0.75, 0.88, 1.0}, HINT_COLOR{1.0, 0.82, 0.2}, TOO_LOW{1.0, 0.25, 0.2}, CONTEXT_COLOR{1.0, 0.6, 0.2};

} // namespace

ItemTooltip::ItemTooltip(double scale) : Kind(std::floor(3 * scale)), _scale(scale)
{
    Look box = Theme::standard()[Theme::TOOLTIP];
    box.padding = 10 * scale;
    look(box).width((WIDTH + 20) * scale).mouse(Mouse::IGNORES).visible(false);
    run_frames(true);
}

bool ItemTooltip::_write(const std::string& id, bool bound, const std::string& action_hint)
{
    remove_children();
    const ItemType& item = ItemCatalog::of(*this).type(id);
    if (!item.is_known())
        return false;
    const PlayerCharacter* player = tree().root().first(LOCAL_PLAYER);
    const bool is_able = !player || player->state.level >= item.min_level;
    const Color name_color = ItemTexts::name_color(item);
    const auto line = [this](const std::string& text, double size, Color color, bool wraps = false) {
        if (!text.empty())
            add<Label>(text).font(std::floor(size * _scale)).color(color).wrap(wraps);
    };
    line(item.name, 20, name_color);
    line(item.class_name, 14, name_color);
    line(ItemCatalog::art_label(item.art), 14, ART_COLOR);
    if (item.is_unique)
        line("Einmalig im Besitz", 14, ART_COLOR);
    if (const GearPlace* place = gear_place(item.place))
        line(format("Platz: %s", place->label), 14, ART_COLOR);
    if (bound)
        line("Auf dich geprägt", 14, ART_COLOR);
    else if (item.binds_on_use)
        line(item.art == "tarnung" ? "Prägt sich beim ersten Benutzen auf dich" : "Prägt sich beim Anlegen auf dich",
            14, ART_COLOR);
    if (item.min_level > 0)
        line(format("Benötigt Stufe %d", item.min_level), 14, is_able ? HINT_COLOR : TOO_LOW);
    if (item.contexts != std::vector<std::string>{"openworld", "dungeon"}) {
        std::vector<std::string> names;
        for (const std::string& key : item.contexts)
            for (const GearContext& context : GEAR_CONTEXTS)
                if (key == context.key)
                    names.push_back(context.label);
        if (!names.empty())
            line("Gilt nur: " + joined(names, ", "), 14, CONTEXT_COLOR);
    }
    if (item.heal_amount > 0)
        line(format("Heilt %d HP", item.heal_amount), 15, VALUE_COLOR);
    if (item.max_stack > 1)
        line(format("Stapel bis %d", item.max_stack), 15, DESC_COLOR);
    line(item.text, 15, DESC_COLOR, true);
    for (const std::string& bonus : ItemTexts::bonus_lines(item))
        line(bonus, 15, VALUE_COLOR);
    for (const std::string& extra : ItemTexts::extra_lines(item))
        line(extra, 15, EXTRA_COLOR);
    line(item.hint, 15, HINT_COLOR, true);
    line(action_hint, 13, ART_COLOR, true);
    return true;
}

void ItemTooltip::show_for(const std::string& item, Control& target, bool bound, const std::string& action_hint)
{
    _target = _write(item, bound, action_hint) ? &target : nullptr;
    visible(bool(_target));
    if (screen())
        frame(0); // beside it from its first picture on
}

void ItemTooltip::hide_tip()
{
    _target = {};
    visible(false);
}

void ItemTooltip::frame(double)
{
    if (!is_visible())
        return;
    if (!_target || !_target->is_shown())
        return hide_tip();
    const double width = width_needed();
    const Vector2 at = place_beside(_target->on_screen(), {width, height_needed(width)}, screen()->size());
    pin(At::TOP_LEFT, at.x, at.y);
}

Vector2 place_beside(const Rect& target, Vector2 size, Vector2 screen)
{
    const double x = std::clamp(target.x, EDGE, std::max(screen.x - size.x - EDGE, EDGE));
    const double y = std::clamp(target.y, EDGE, std::max(screen.y - size.y - EDGE, EDGE));
    if (target.right() + GAP + size.x <= screen.x - EDGE)
        return {target.right() + GAP, y};
    if (target.x - GAP - size.x >= EDGE)
        return {target.x - GAP - size.x, y};
    if (target.bottom() + GAP + size.y <= screen.y - EDGE)
        return {x, target.bottom() + GAP};
    if (target.y - GAP - size.y >= EDGE)
        return {x, target.y - GAP - size.y};
    return {x, y};
}
