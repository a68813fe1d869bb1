#include "input/device_event.h"

#include <SDL2/SDL.h>
#include <algorithm>

static void read_key(const SDL_KeyboardEvent& key, InputEvent& event)
{
    const unsigned mod = key.keysym.mod;
    event.kind = InputEvent::KEY;
    event.code = key.keysym.scancode;
    event.letter = key.keysym.sym < 0x40000000 ? char32_t(key.keysym.sym) : 0;
    event.repeat = key.repeat != 0;
    event.shift = mod & KMOD_SHIFT;
    event.control = mod & KMOD_CTRL;
    event.alt = mod & KMOD_ALT;
    event.strength = key.type == SDL_KEYDOWN;
}

static void read_finger(const SDL_TouchFingerEvent& finger, InputEvent& event)
{
    event.kind = InputEvent::FINGER;
    event.code = int(finger.fingerId);
    event.at = {finger.x, finger.y};
    event.by = {finger.dx, finger.dy};
    event.strength = finger.type != SDL_FINGERUP;
}

static void read_pad(InputEvent::Kind kind, int pad, int part, double strength, InputEvent& event)
{
    event.kind = kind;
    event.device = short(pad);
    event.code = part;
    event.strength = std::max(strength, -1.0);
}

std::optional<InputEvent> device_event(const SDL_Event& e)
{
    InputEvent event;
    switch (e.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: read_key(e.key, event); break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        event.kind = InputEvent::MOUSE;
        event.code = e.button.button;
        event.strength = e.type == SDL_MOUSEBUTTONDOWN;
        break;
    case SDL_MOUSEMOTION:
        event.kind = InputEvent::MOTION;
        event.by = {double(e.motion.xrel), double(e.motion.yrel)};
        break;
    case SDL_MOUSEWHEEL:
        event.kind = InputEvent::WHEEL;
        event.strength = e.wheel.y; // whole notches: fine wheels and touchpads report many parts of one
        event.by = {e.wheel.preciseX, e.wheel.preciseY};
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: read_finger(e.tfinger, event); break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        read_pad(InputEvent::PAD_BUTTON, e.cbutton.which, e.cbutton.button, e.type == SDL_CONTROLLERBUTTONDOWN, event);
        break;
    case SDL_CONTROLLERAXISMOTION:
        read_pad(InputEvent::PAD_AXIS, e.caxis.which, e.caxis.axis, e.caxis.value / 32767.0, event);
        break;
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
        read_pad(InputEvent::PAD_BUTTON, e.jbutton.which, e.jbutton.button, e.type == SDL_JOYBUTTONDOWN, event);
        break;
    case SDL_JOYAXISMOTION:
        read_pad(InputEvent::PAD_AXIS, e.jaxis.which, e.jaxis.axis, e.jaxis.value / 32767.0, event);
        break;
    default: return {};
    }
    const bool moves = e.type == SDL_FINGERMOTION || e.type == SDL_MOUSEMOTION;
    event.phase = moves ? InputEvent::MOVED : event.strength != 0 ? InputEvent::DOWN : InputEvent::UP;
    return event;
}
