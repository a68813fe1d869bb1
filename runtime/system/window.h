#pragma once

#include "base/owned.h"

#include <string>

struct Display;
union SDL_Event;

// Why the program can't go on, on the console and in a box of its own: who started from a menu sees no console.
void tell_before_end(const std::string& text);

// The window with its GL context. Without a screen it draws all the same, unseen: for pictures and measurements.
class Window {
public:
    // Whether a person could see and use one here.
    static bool is_possible();

    // `is_unseen` asks for no screen even where there is one.
    Window(Display& display, bool is_unseen);
    ~Window();
    explicit operator bool() const { return _context; } // false: no GL; the reason was told

    bool next_event(SDL_Event& event);
    std::string chip() const; // what draws
    bool is_minimized() const;
    void fulfil(Display& display); // mode, title, waiting; then tells the size
    void finish();                 // waits until all is drawn, for measurements
    void show(unsigned frame_buffer, int width, int height);

private:
    void _set_mode(int mode);
    struct SDL_Window* _window = nullptr;
    void* _context = nullptr;
    int _mode = 0;
    bool _waits = false;
};
