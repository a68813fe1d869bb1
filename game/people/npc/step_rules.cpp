#include "game/people/npc/step_rules.h"

#include "game/core/map_area.h"

#include <algorithm>
#include <numeric>

static constexpr double STILL = 1.8; // metres a second that trembling hands may make

bool StepView::is_in(const std::string& area, Vector3 point) const
{
    if (!areas)
        return false;
    const auto found = areas->find(area);
    return found != areas->end() && found->second.contains(point);
}

namespace StepRules {

static bool is_lit(const StepCondition& condition, const StepView& view)
{
    if (!view.shine || !view.is_in(condition.area, view.shine->point))
        return false;
    return condition.tool == "laser" ? view.shine->is_laser : condition.tool == "lampe" ? view.shine->is_lamp : true;
}

template<class Key>
static int number_of(const std::map<Key, int>& counts, const Key& key)
{
    const auto found = counts.find(key);
    return found == counts.end() ? 0 : found->second;
}

static int hits(const std::map<int, int>& by_distance, int distance)
{
    if (distance > 0)
        return number_of(by_distance, distance);
    return std::accumulate(by_distance.begin(), by_distance.end(), 0,
        [](int sum, const std::pair<const int, int>& hits) { return sum + hits.second; });
}

int count(const StepCondition& c, const StepRun& run, const StepView& view)
{
    switch (c.kind) {
    case StepCondition::KILLS: return run.kills;
    case StepCondition::PICKED_UP: return number_of(run.picked_up, c.item);
    case StepCondition::TARGET_HITS: return hits(run.hits, c.distance);
    case StepCondition::IN_BAG: return view.count_item ? view.count_item(c.item) : 0;
    default: return -1; // nothing to count
    }
}

const StepCondition* counted(const QuestStep& step)
{
    const auto found = std::find_if(step.wanted.begin(), step.wanted.end(),
        [](const StepCondition& c) { return c.count > 1 && count(c, {}, {}) >= 0; });
    return found == step.wanted.end() ? nullptr : &*found;
}

bool is_met(const StepCondition& c, const StepRun& run, const StepView& view, int index)
{
    const bool has_waited = c.seconds > 0 && run.seconds >= c.seconds;
    switch (c.kind) {
    case StepCondition::IN_AREA: return view.is_in(c.area, view.place);
    case StepCondition::OUTSIDE_AREA:
        return view.areas && view.areas->count(c.area) && !view.is_in(c.area, view.place)
            && (c.items.empty() || std::any_of(c.items.begin(), c.items.end(), [&](const std::string& item) {
                   return view.count_item && view.count_item(item) > 0;
               }));
    case StepCondition::LIGHT_IN_AREA: {
        const auto time = run.light.find(index);
        return time != run.light.end() && time->second >= c.seconds;
    }
    case StepCondition::KILLS:
    case StepCondition::PICKED_UP:
    case StepCondition::TARGET_HITS:
    case StepCondition::IN_BAG: return count(c, run, view) >= c.count;
    case StepCondition::TALKED: return run.talked.count(c.npc) > 0;
    case StepCondition::TALKED_AT_NIGHT: return run.talked.count(c.npc) && run.talked.at(c.npc);
    case StepCondition::NIGHT: return view.darkness >= Darkness::NIGHT;
    case StepCondition::DUSK: return view.darkness >= Darkness::DUSK && view.darkness < Darkness::NIGHT;
    case StepCondition::NOT_NIGHT: return view.darkness < Darkness::NIGHT;
    case StepCondition::TARGET_SERIES: return number_of(run.series, c.distance) >= c.count;
    case StepCondition::KEY_R: return run.pressed_r && view.is_in(c.area, view.place);
    case StepCondition::STORM: return view.is_storm || has_waited;
    case StepCondition::LIES_STILL: return run.still >= c.seconds;
    case StepCondition::WIND: return view.wind >= c.strength || has_waited;
    case StepCondition::SIGN_READ: return run.signs.count(c.sign) > 0;
    case StepCondition::TIME: return run.seconds >= c.seconds;
    case StepCondition::WAITING: return run.waited >= c.seconds;
    case StepCondition::IS_DOWN: return !view.is_alive;
    case StepCondition::NEVER: break;
    }
    return false;
}

static void let_time_pass(const QuestStep& step, StepRun& run, const StepView& view, double seconds)
{
    run.seconds += seconds;
    const double moved = view.place.distance(run.place.value_or(view.place));
    run.still = view.crouches && moved < STILL * seconds ? run.still + seconds : 0;
    run.place = view.place;
    for (std::size_t i = 0; i < step.wanted.size(); ++i)
        if (step.wanted[i].kind == StepCondition::LIGHT_IN_AREA && is_lit(step.wanted[i], view))
            run.light[static_cast<int>(i)] += seconds;
}

Outcome update(const QuestStep& step, StepRun& run, const StepView& view, double seconds)
{
    let_time_pass(step, run, view, seconds);
    const int wanted = static_cast<int>(step.wanted.size());
    int met = 0;
    for (int i = 0; i < wanted; ++i)
        met += is_met(step.wanted[i], run, view, i);
    if (wanted > 0 && (step.any_is_enough ? met > 0 : met == wanted))
        return DONE;
    // Whoever must keep his light away from somewhere fails at once.
    const bool has_failed = std::any_of(step.failing.begin(), step.failing.end(), [&](const StepCondition& c) {
        return c.kind == StepCondition::LIGHT_IN_AREA ? is_lit(c, view) : is_met(c, run, view, -1);
    });
    return has_failed || (step.time_limit > 0 && run.seconds >= step.time_limit) ? FAILED : GOES_ON;
}

int next(const std::vector<StepAction>& actions, Outcome outcome, int current, int steps)
{
    const auto flow = std::find_if(actions.begin(), actions.end(), [](const StepAction& a) { return a.is_flow(); });
    const StepAction::Kind kind = flow != actions.end() ? flow->kind
        : outcome == DONE                               ? StepAction::NEXT
                                                        : StepAction::BACK;
    switch (kind) {
    case StepAction::BACK: return 0;
    case StepAction::GO_TO: return std::min(flow->count, steps) - 1;
    case StepAction::READY: return steps;
    case StepAction::FAIL: return -1;
    default: return std::min(current + 1, steps);
    }
}

} // namespace StepRules
