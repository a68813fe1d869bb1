#pragma once

#include <string>

// The window, as it is and as the game wishes it: tree().keep<Display>(). Wishes come true before the next picture.
struct Display {
    int width = 1280, height = 720; // in pixels
    double frames_per_second = 0;   // lately

    enum Mode { WINDOWED, FULLSCREEN, EXCLUSIVE }; // FULLSCREEN is a window without borders
    Mode mode = WINDOWED;
    std::string title;
    int most_frames = 0; // a second; 0 is without limit
    bool waits_for_screen = true; // no picture is torn in two
};
