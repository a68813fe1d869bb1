#include "game/people/npc/quest_tracker.h"

#include "base/text.h"
#include "game/core/input/touch_settings.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_texts.h"
#include "game/play/chat/map_marks.h"
#include "gui/gui.h"
#include "scene/tree.h"

#include <algorithm>
#include <utility>
#include <vector>

static constexpr Color PROGRESS{0.95, 0.95, 0.95};
static constexpr double MINIMAP_TOP = 70; // with touch controls

QuestTracker::QuestTracker(QuestManager& quests) : Layer(4, "QuestTracker"), _quests(quests) {}

void QuestTracker::ready()
{
    _list = &add<Column>(2);
    _list->outline(5, BLACK);
    _quests.states_changed.connect(*this, &QuestTracker::_show);
}

void QuestTracker::frame(double)
{
    if (rect().height != _shown_height || tree().keep<TouchSettings>().active() != _shown_touch)
        _show();
}

void QuestTracker::_show()
{
    const bool touch = _shown_touch = tree().keep<TouchSettings>().active();
    const double scale = touch ? 1.3 : 1, width = 340 * scale;
    const double top = touch ? MINIMAP_TOP + MINIMAP_SIDE + 16 : 90;
    const double height = _shown_height = rect().height;
    const double message = rect().width < 1740 ? height / 2 - 52 : 0; // in the middle; there it reaches to the list
    const double room = height - top - std::max(message, touch ? 400 : MINIMAP_SIDE + 96); // buttons, minimap
    _list->width(width).pin(At::TOP_RIGHT, -24, top);
    _list->remove_children();
    struct Entry {
        Column* lines;
        int since;
    };
    std::vector<Entry> shown;
    ++_changes;
    for (const QuestDefinition* quest : _quests.all_in({QuestState::ACTIVE, QuestState::READY})) {
        const bool is_ready = _quests.state_of(quest->id) == QuestState::READY;
        const std::string text
            = is_ready ? "Abgeben bei " + _quests.turn_in_names(*quest) : progress_text(_quests, *quest, true);
        Progress& progress = _progress[quest->id];
        if (std::exchange(progress.text, text) != text)
            progress.since = _changes;
        Column& lines = _list->add<Column>(2);
        lines.add<Label>(quest->title).font(20 * scale).bold().color(QuestColors::TITLE).wrap().across(Align::END);
        lines.add<Label>(text)
            .font(17 * scale)
            .color(is_ready ? QuestColors::DONE : PROGRESS)
            .wrap()
            .across(Align::END);
        shown.push_back({&lines, progress.since});
    }
    const auto fits = [&] { return _list->height_needed(width) <= room; };
    if (shown.size() < 2 || fits())
        return;
    // What the player is busy with stays: it has changed last.
    Label& rest = _list->add<Label>().font(17 * scale).color(QuestColors::DIM).across(Align::END);
    for (int more = 1; shown.size() > 1 && !fits(); ++more) {
        const auto idle = std::ranges::min_element(shown.rbegin(), shown.rend(), {}, &Entry::since);
        idle->lines->remove();
        shown.erase(std::next(idle).base());
        rest.text((more == 1 ? "und eine weitere" : format("und %d weitere", more)) + (touch ? "" : " (L)"));
    }
}
