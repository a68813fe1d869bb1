#pragma once

#include "base/random.h"

// Radians: to the left and up.
struct ViewAngles {
    double yaw = 0, pitch = 0;
};

// Whom a head follows: it notices somebody after a moment, watches for a while, looks away and back.
class Gaze {
public:
    explicit Gaze(Random random = {});

    // target: where somebody near is, seen from the head; nothing when there is nobody or something else is going on.
    // tilt: of a thinking head, 0 to 1. Answers how neck and head turn together.
    ViewAngles advance(double seconds, const ViewAngles* target, double tilt = 0);
    bool is_attentive() const { return _is_attentive; }
    double away() const { return _away; } // 0 to 1
    int away_side() const { return _side; }

    static constexpr double MAX_YAW = 70, MAX_PITCH = 30; // degrees: further aside nobody is noticed
    static constexpr double NECK_SHARE = 0.35;

private:
    Random _random;
    bool _is_attentive = false;
    double _weight = 0, _away = 0, _seen = 0, _notice, _watch, _away_left = 0;
    int _side = 1;
    ViewAngles _last;
};
