#include "game/people/npc/quest_tracker.h"

#include "base/text.h"
#include "game/core/input/touch_settings.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_texts.h"
#include "game/play/items/item_catalog.h"
#include "gui/gui.h"
#include "scene/tree.h"

static constexpr Color PROGRESS{0.95, 0.95, 0.95};

QuestTracker::QuestTracker(QuestManager& quests) : Layer(2, "QuestTracker"), _quests(quests) {}

void QuestTracker::ready()
{
    _list = &add<Column>(10).pin(At::RIGHT, -24, -60);
    _list->outline(5, BLACK.alpha(0.85));
    _quests.states_changed.connect(*this, [this] { _show(); });
}

void QuestTracker::_show()
{
    const double scale = tree().keep<TouchSettings>().active() ? 1.3 : 1;
    _list->width(340 * scale);
    _list->remove_children();
    for (const QuestDefinition* quest : _quests.all_in({QuestState::ACTIVE, QuestState::READY})) {
        const bool is_ready = _quests.state_of(quest->id) == QuestState::READY;
        Column& lines = _list->add<Column>(2);
        lines.add<Label>(quest->title).font(20 * scale).bold().color(QuestColors::TITLE).wrap().across(Align::END);
        lines
            .add<Label>(
                is_ready ? "Abgeben bei " + _quests.turn_in_names(*quest) : progress_text(_quests, *quest, true))
            .font(17 * scale)
            .color(is_ready ? QuestColors::DONE : PROGRESS)
            .wrap()
            .across(Align::END);
    }
}
