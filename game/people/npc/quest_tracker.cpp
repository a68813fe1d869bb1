#include "game/people/npc/quest_tracker.h"

#include "base/german.h"
#include "base/text.h"
#include "game/core/input/touch_settings.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_texts.h"
#include "game/people/npc/readable_sign.h"
#include "game/play/chat/map_marks.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "gui/gui.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr Color PROGRESS{0.95, 0.95, 0.95};
static constexpr double MINIMAP_TOP = 70; // with touch controls

QuestTracker::QuestTracker(QuestManager& quests) : Layer(2, "QuestTracker"), _quests(quests) {}

void QuestTracker::ready()
{
    _list = &add<Column>(10);
    _list->outline(5, BLACK.alpha(0.85));
    _quests.states_changed.connect(*this, &QuestTracker::_show);
}

// Windows in the middle would cut it in half.
bool QuestTracker::_is_in_the_way() const
{
    for (const ReadableSign& sign : _quests.all(READABLE_SIGNS))
        if (sign.is_open())
            return true;
    const PlayerCharacter* player = _quests.first(LOCAL_PLAYER);
    const PlayerControls* controls = player ? player->controls : nullptr;
    return controls && controls->windows.any() && !controls->windows.chat;
}

void QuestTracker::frame(double)
{
    _list->visible(!_is_in_the_way());
    if (rect().height != _shown_height)
        _show();
    _turn_clocks();
}

void QuestTracker::_note_beginnings(const std::vector<const QuestDefinition*>& quests)
{
    const double now = tree().seconds();
    std::map<std::string, Step> steps;
    for (const QuestDefinition* quest : quests)
        if (const QuestStep* step = _quests.current_step(*quest)) {
            const auto time = std::ranges::find(step->wanted, StepCondition::TIME, &StepCondition::kind);
            const double whole = step->time_limit > 0 ? step->time_limit : time != step->wanted.end() ? time->seconds : 0;
            Step known = _steps[quest->id];
            const bool is_over = known.ends_at > 0 && now > known.ends_at - 1; // so it has begun anew
            if (known.number != _quests.step_of(quest->id) || is_over)
                known = {_quests.step_of(quest->id), whole > 0 ? now + whole : 0};
            steps[quest->id] = known;
        }
    _steps = std::move(steps);
}

void QuestTracker::_turn_clocks()
{
    for (const Clock& clock : _clocks)
        if (clock.line)
            clock.line->text(format("%s  –  %s", clock.text,
                minutes_and_seconds(std::ceil(std::max(clock.ends_at - tree().seconds(), 0.0)))));
}

Column& QuestTracker::_add(const QuestDefinition& quest, double scale)
{
    const bool is_ready = _quests.state_of(quest.id) == QuestState::READY;
    const std::string text
        = is_ready ? "Abgeben bei " + _quests.turn_in_names(quest) : progress_text(_quests, quest, true);
    Column& lines = _list->add<Column>(2);
    lines.add<Label>(quest.title).font(20 * scale).bold().color(QuestColors::TITLE).wrap().across(Align::END);
    Label& line = lines.add<Label>(text);
    line.font(17 * scale).color(is_ready ? QuestColors::DONE : PROGRESS).wrap().across(Align::END);
    if (const auto step = _steps.find(quest.id); step != _steps.end() && step->second.ends_at > 0) {
        _clocks.push_back({&line, text, step->second.ends_at});
        _turn_clocks(); // it may need one more line
    }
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
    _clocks.clear();
    const std::vector<const QuestDefinition*> quests = _quests.all_in({QuestState::ACTIVE, QuestState::READY});
    _note_beginnings(quests);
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
