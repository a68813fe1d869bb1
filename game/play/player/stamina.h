#pragma once

// Breath for sprinting: a full bar lasts a minute and is back half a minute after a short rest. Who has run dry must
// first gather a quarter.
struct Stamina {
    double level = 1; // 0 to 1
    bool is_exhausted = false;

    void update(double seconds, bool sprints, double gear_bonus = 0); // a bonus of 0.5 makes it last half as long again
    void refill() { *this = {}; }

private:
    double _rest_left = 0;
};
