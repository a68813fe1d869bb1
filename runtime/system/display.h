#pragma once

#include <algorithm>
#include <string>

// The window, as it is and as the game wishes it: tree().keep<Display>(). Wishes come true before the next picture.
struct Display {
    int width = 1280, height = 720; // in pixels
    double frames_per_second = 0;   // lately
    bool has_focus = false;         // the keyboard speaks to it

    enum Mode { WINDOWED, FULLSCREEN, EXCLUSIVE }; // FULLSCREEN is a window without borders
    Mode mode = WINDOWED;
    std::string title;
    int most_frames = 0;          // a second; 0 is without limit
    bool waits_for_screen = true; // no picture is torn in two
    std::string save_as;          // a PNG file for the next picture; empty again when it is written
    float saved_share = 1;        // of its height, round the middle; the rest is left out
    int rounds_before_shot = 2;   // for --shot=FILE without --wait; scenes that load slowly ask for more
    bool names_shot = false;      // when that is saved, its name is told instead of the frame rate

    // 0: the interface is as large as it was designed, and smaller only in windows below 1280 x 720, for which nothing
    // is laid out. Else it is fitted to a screen of 1920 x 1080 and then enlarged so much, for fingers.
    double interface_zoom = 0;
    double interface_scale() const
    {
        const double fitted = std::min(width / 1920.0, height / 1080.0);
        if (interface_zoom > 0)
            return fitted * interface_zoom;
        return std::min(1.5 * fitted, 1.0);
    }
};
