#pragma once

#include "models/skeleton.h"

// Bends a standing pose into a lying, sitting or waving one. Bones that a figure lacks are left out.
class CharLying {
public:
    explicit CharLying(Skeleton& skeleton);

    // 0 to 1, at any time.
    double amount = 0;      // lying on the side
    double sit = 0;         // wins over lying
    double wave = 0;        // only while sitting
    double sit_down = 0.25; // how steeply the thighs fall
    float lap = 0.1f;       // from the bones of the thighs up to where the hands lie
    bool wave_left = true;
    bool sleeps = false; // once it lies

private:
    void _change(double seconds);
    void _sit(double seconds);
    void _rest_hand(bool is_left);
    void _aim(const char* bone, const char* child, Vector3 direction, double weight);

    Skeleton& _skeleton;
    double _clock = 0; // of the wave
};
