#pragma once

#include "base/function.h"
#include "base/value.h"
#include "game/core/environment/weather.h"
#include "game/play/weapons/shine_detector.h"

#include <map>
#include <string>
#include <vector>

class MapArea;

// What has happened since the current step of a quest began. It ends with the step, and when the player leaves.
struct StepRun {
    double seconds = 0; // played in this step
    double waited = 0;  // since it began, also while away
    double still = 0;   // crouching without a move
    std::optional<Vector3> place;
    std::map<std::string, double> light; // by area and tool: for how long it was hit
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
    double darkness = 0; // 0 to 1
    Weather::State weather;
    std::optional<ShineHit> shine;
    const std::map<std::string, MapArea>* areas = nullptr;
    Function<int(const std::string& item)> count_item; // in the bag

    bool is_in(const std::string& area, Vector3 point) const;
};

// What a step of a quest waits for, as its file tells it. What is missing there has its default here.
struct StepCondition {
    enum Kind { // those that concern others, too
        OTHER,
        IN_AREA,
        OUTSIDE_AREA, // perhaps only with certain items in the bag
        LIGHT_IN_AREA,
        KILLS,
        PICKED_UP,
        TALKED,
        TALKED_AT_NIGHT,
        TARGET_HITS, // at the shooting range
        TARGET_SERIES,
        KEY_R,
        SIGN_READ,
        TIME,
    };
    struct Row;
    const Row* row = nullptr; // none: an unknown word, which never comes true
    std::string area, item, npc, sign;
    std::vector<std::string> items; // one of them must be in the bag
    std::string tool;               // "laser", "lampe"; else every light counts
    double seconds = 0;
    int count = 1;    // kills, items, hits, points
    int distance = 0; // metres, at the shooting range
    double strength = 0;

    static StepCondition read(const Record& record);
    Kind kind() const;
    std::string_view word() const;
    bool is_met(const StepRun& run, const StepView& view) const;
    bool is_lit(const StepView& view) const;                                 // by its tool, at this moment
    std::optional<int> done(const StepRun& run, const StepView& view) const; // of what is done one by one, as kills are
};
