#include "system/window.h"

#include "base/text.h"
#include "system/display.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cstdlib>
#include <epoxy/gl.h>
#include <string_view>

static bool has_screen() { return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"); }

bool Window::is_possible()
{
#ifdef __linux__
    return has_screen() || std::getenv("SDL_VIDEODRIVER");
#else
    return true;
#endif
}

void tell_before_end(const std::string& text)
{
    error_line(text);
    const char* driver = SDL_GetCurrentVideoDriver();
    if (has_screen() && (!driver || driver != std::string_view("offscreen")))
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Wendelmoor", text.c_str(), nullptr);
}

// Phones have one. It closes with SDL.
static void open_gyroscope()
{
    if (SDL_InitSubSystem(SDL_INIT_SENSOR))
        return;
    for (int i = 0; i < SDL_NumSensors(); ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_GYRO) {
            SDL_SensorOpen(i);
            return;
        }
}

// A window larger than the screen would hide its own edges. Pictures without a screen may have any size.
static void fit_to_screen(Display& display)
{
    SDL_Rect room;
    if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen") || SDL_GetDisplayUsableBounds(0, &room))
        return;
    display.width = std::min(display.width, room.w);
    display.height = std::min(display.height, room.h);
}

Window::Window(Display& display, bool is_unseen)
{
#ifdef __linux__
    // Software renderers then read one size of a picture instead of two, but where one passes into the next.
    setenv("GALLIVM_PERF", "brilinear", 0);
#endif
    if (is_unseen || !is_possible())
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // the main loop ends the world in order
    SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
    SDL_SetHint(SDL_HINT_ACCELEROMETER_AS_JOYSTICK, "0"); // else who tilts his phone walks
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // it closes a window, not the program
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER)) {
        const std::string reason = SDL_GetError();
        if (is_unseen)
            warn("Kein Fenster möglich: %s", reason);
        else
            tell_before_end(format("Es lässt sich kein Fenster öffnen.\n%s", reason));
        return;
    }
    open_gyroscope();
    fit_to_screen(display);
    // Desktops have the full GL, boards and phones the embedded one; the picture is the same.
    for (bool is_es : {std::getenv("WENDELMOOR_GLES") != nullptr, true}) {
        SDL_GL_SetAttribute(
            SDL_GL_CONTEXT_PROFILE_MASK, is_es ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, is_es ? 0 : 3);
        _window = SDL_CreateWindow(display.title.empty() ? "Wendelmoor" : display.title.c_str(), SDL_WINDOWPOS_CENTERED,
            SDL_WINDOWPOS_CENTERED, display.width, display.height,
            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN);
        _context = _window ? SDL_GL_CreateContext(_window) : nullptr;
        if (_context)
            break;
        if (_window)
            SDL_DestroyWindow(_window);
        _window = nullptr;
    }
    if (!_context) {
        tell_before_end(format("Kein OpenGL möglich. Das Spiel braucht OpenGL 3.3 oder OpenGL ES 3.0 und einen "
                               "Treiber für die Grafikkarte.\n%s",
            std::string(SDL_GetError())));
        return;
    }
    SDL_GL_SetSwapInterval(0);
    fulfil(display);
}

Window::~Window()
{
    if (_context)
        SDL_GL_DeleteContext(_context);
    if (_window)
        SDL_DestroyWindow(_window);
    SDL_Quit();
}

std::string Window::chip() const
{
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name ? name : "";
}

bool Window::is_minimized() const { return SDL_GetWindowFlags(_window) & SDL_WINDOW_MINIMIZED; }
bool Window::next_event(SDL_Event& event) { return SDL_PollEvent(&event); }

void Window::_set_mode(int mode)
{
    _mode = mode;
    SDL_SetWindowFullscreen(_window,
        mode == Display::FULLSCREEN      ? SDL_WINDOW_FULLSCREEN_DESKTOP
            : mode == Display::EXCLUSIVE ? SDL_WINDOW_FULLSCREEN
                                         : 0);
}

void Window::fulfil(Display& display)
{
    if (display.mode != _mode)
        _set_mode(display.mode);
    if (display.waits_for_screen != _waits) {
        _waits = display.waits_for_screen;
        SDL_GL_SetSwapInterval(_waits);
    }
    if (!display.title.empty() && display.title != SDL_GetWindowTitle(_window))
        SDL_SetWindowTitle(_window, display.title.c_str());
    SDL_GL_GetDrawableSize(_window, &display.width, &display.height);
    display.has_focus = SDL_GetWindowFlags(_window) & SDL_WINDOW_INPUT_FOCUS;
}

void Window::finish() { glFinish(); }

void Window::show(unsigned frame_buffer, int width, int height)
{
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame_buffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    if (SDL_GetWindowFlags(_window) & SDL_WINDOW_HIDDEN) // until there is something to see, in the size that is wanted
        SDL_ShowWindow(_window);
    SDL_GL_SwapWindow(_window);
}
