#include "game/people/npc/step_rules.h"

#include <algorithm>
#include <set>

static constexpr double STILL = 1.8; // metres a second that trembling hands may make

namespace StepRules {

static void let_time_pass(const QuestStep& step, StepRun& run, const StepView& view, double seconds)
{
    run.seconds += seconds;
    const double moved = view.place.distance(run.place.value_or(view.place));
    run.still = view.crouches && moved < STILL * seconds ? run.still + seconds : 0;
    run.place = view.place;
    std::set<std::string> lit; // two conditions may ask for the same light
    for (const StepCondition& condition : step.wanted)
        if (condition.is_lit(view))
            lit.insert(condition.area + condition.tool);
    for (const std::string& light : lit)
        run.light[light] += seconds;
}

Outcome update(const QuestStep& step, StepRun& run, const StepView& view, double seconds)
{
    let_time_pass(step, run, view, seconds);
    const auto is_met = [&](const StepCondition& condition) { return condition.is_met(run, view); };
    if (step.any_is_enough ? std::ranges::any_of(step.wanted, is_met)
                           : !step.wanted.empty() && std::ranges::all_of(step.wanted, is_met))
        return DONE;
    // Whoever must keep his light away from somewhere fails at once.
    const bool has_failed = std::ranges::any_of(
        step.failing, [&](const StepCondition& condition) { return condition.is_lit(view) || is_met(condition); });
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
