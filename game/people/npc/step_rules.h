#pragma once

#include "game/people/npc/quest_steps.h"

// The rules of quests in steps: values in, an answer out.
namespace StepRules {

enum Outcome { GOES_ON, DONE, FAILED };

// Time passes in the step, then it is asked whether it is over. Done wins over failed.
Outcome update(const QuestStep& step, StepRun& run, const StepView& view, double seconds);

// The step after this one, from 0: the number of steps when all are done, -1 when the quest has failed.
int next(const std::vector<StepAction>& actions, Outcome outcome, int current, int steps);

} // namespace StepRules
