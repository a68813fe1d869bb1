#pragma once

#include "input/action.h"
#include "math/vector2.h"

// What a device said, for those who want more than actions.
struct InputEvent {
    enum Kind : unsigned char {
        KEY,
        MOUSE, // a button
        WHEEL,
        MOTION, // of the mouse
        FINGER,
        PAD_BUTTON,
        PAD_AXIS,
        FED // by touch controls and the like, see Input::feed()
    };
    enum Phase : unsigned char { DOWN, MOVED, UP };

    Kind kind = KEY;
    Phase phase = DOWN;
    bool repeat = false; // of a held key
    bool shift = false, control = false, alt = false;
    short device = -1;   // controller
    int code = 0;        // Keys::…, button, axis, number of the finger
    char32_t letter = 0; // that this keyboard has printed on the key
    double strength = 0;
    Vector2 at; // finger: in shares of the window
    Vector2 by; // mouse: in pixels; finger: in shares of the window

    bool presses(const Action& action) const { return _pressed >> action.number() & 1; }
    bool releases(const Action& action) const { return _released >> action.number() & 1; }
    bool is_key(int place) const { return kind == KEY && phase == DOWN && !repeat && code == place; }

private:
    friend class Input;
    std::uint64_t _pressed = 0, _released = 0;
};
