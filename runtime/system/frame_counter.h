#pragma once

#include "system/display.h"

#include <chrono>

// Tells the display how many frames a second there were over the last half second.
class FrameCounter {
public:
    void count(Display& display)
    {
        ++_frames;
        const std::chrono::duration<double> seconds = Clock::now() - _start;
        if (seconds.count() < 0.5)
            return;
        display.frames_per_second = _frames / seconds.count();
        _frames = 0;
        _start = Clock::now();
    }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point _start = Clock::now();
    int _frames = 0;
};
