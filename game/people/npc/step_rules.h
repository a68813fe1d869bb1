#pragma once

#include "base/function.h"
#include "game/people/npc/quest_steps.h"
#include "game/play/weapons/shine_detector.h"

#include <map>

class MapArea;

// What has happened since the current step of a quest began. It ends with the step, and when the player leaves.
struct StepRun {
    double seconds = 0; // played in this step
    double waited = 0;  // since it began, also while away
    double still = 0;   // crouching without a move
    double quiet = 0;   // without any of the enemies that were sent for it
    std::optional<Vector3> place;
    std::map<int, double> light; // by condition: for how long it was hit
    int kills = 0;
    std::map<std::string, int> picked_up;
    std::map<std::string, bool> talked; // true: at night, too
    std::map<std::string, bool> signs;
    std::map<int, int> hits, series; // by distance in metres
    bool pressed_r = false;
};

// Where the player is, and what it is like there.
struct StepView {
    Vector3 place;
    bool is_alive = true, crouches = false;
    double darkness = 0, wind = 0; // 0 to 1, 0 to 150
    bool is_storm = false;
    std::optional<ShineHit> shine;
    const std::map<std::string, MapArea>* areas = nullptr;
    Function<int(const std::string& item)> count_item; // in the bag

    bool is_in(const std::string& area, Vector3 point) const;
};

// The rules of quests in steps: values in, an answer out.
namespace StepRules {

enum Outcome { GOES_ON, DONE, FAILED };

// Time passes in the step, then it is asked whether it is over. Done wins over failed.
Outcome update(const QuestStep& step, StepRun& run, const StepView& view, double seconds);
bool is_met(const StepCondition& condition, const StepRun& run, const StepView& view, int index);

// What is done one by one in a step, as kills are: nothing when there is no such thing. And how many are done.
const StepCondition* counted(const QuestStep& step);
int count(const StepCondition& condition, const StepRun& run, const StepView& view);

// The step after this one, from 0: the number of steps when all are done, -1 when the quest has failed.
int next(const std::vector<StepAction>& actions, Outcome outcome, int current, int steps);

} // namespace StepRules
