#include "game/people/npc/quest_tracker.h"

#include "base/text.h"
#include "game/core/input/touch_settings.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_texts.h"
#include "game/play/chat/map_marks.h"
#include "gui/gui.h"
#include "scene/tree.h"

static constexpr Color PROGRESS{0.95, 0.95, 0.95};
static constexpr double MINIMAP_TOP = 70; // with touch controls

QuestTracker::QuestTracker(QuestManager& quests) : Layer(2, "QuestTracker"), _quests(quests) {}

void QuestTracker::ready()
{
    _list = &add<Column>(10);
    _list->outline(5, BLACK.alpha(0.85));
    _quests.states_changed.connect(*this, &QuestTracker::_show);
}

void QuestTracker::frame(double)
{
    if (rect().height != _shown_height)
        _show();
}

Column& QuestTracker::_add(const QuestDefinition& quest, double scale)
{
    const bool is_ready = _quests.state_of(quest.id) == QuestState::READY;
    const std::string text
        = is_ready ? "Abgeben bei " + _quests.turn_in_names(quest) : progress_text(_quests, quest, true);
    Column& lines = _list->add<Column>(2);
    lines.add<Label>(quest.title).font(20 * scale).bold().color(QuestColors::TITLE).wrap().across(Align::END);
    lines.add<Label>(text).font(17 * scale).color(is_ready ? QuestColors::DONE : PROGRESS).wrap().across(Align::END);
    return lines;
}

void QuestTracker::_show()
{
    const bool touch = tree().keep<TouchSettings>().active();
    const double scale = touch ? 1.3 : 1, width = 340 * scale;
    const double top = touch ? MINIMAP_TOP + MINIMAP_SIDE + 16 : 90;
    const double room = (_shown_height = rect().height) - top - (touch ? 400 : MINIMAP_SIDE + 96); // buttons, minimap
    _list->width(width).pin(At::TOP_RIGHT, -24, top);
    _list->remove_children();
    const std::vector<const QuestDefinition*> quests = _quests.all_in({QuestState::ACTIVE, QuestState::READY});
    const auto fits = [&] { return _list->height_needed(width) <= room; };
    std::vector<Column*> shown;
    while (shown.size() < quests.size() && fits())
        shown.push_back(&_add(*quests[shown.size()], scale));
    if (fits())
        return;
    Label& rest = _list->add<Label>().font(17 * scale).color(QuestColors::DIM).across(Align::END);
    while (!shown.empty() && !fits()) {
        shown.back()->remove();
        shown.pop_back();
        const std::size_t more = quests.size() - shown.size();
        rest.text((more == 1 ? "und eine weitere" : format("und %d weitere", more)) + (touch ? "" : " (L)"));
    }
}
