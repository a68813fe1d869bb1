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

    // 0: the interface is as large as it was designed. Else it is fitted to a screen of 1920 x 1080 and then enlarged
    // so much, for fingers and far away sofas.
    double interface_zoom = 0;
    double interface_scale() const
    {
        const double wide = width / 1920.0, high = height / 1080.0;
        return interface_zoom <= 0 ? 1 : (wide < high ? wide : high) * interface_zoom;
    }
};
