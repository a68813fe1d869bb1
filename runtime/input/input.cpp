#include "input/input.h"

#include "input/keys.h"
#include "scene/handle.h"
#include "scene/node.h"
#include "scene/tree.h"

#include <SDL2/SDL.h>
#include <algorithm>

static_assert(int(Keys::F12) == SDL_SCANCODE_F12 && int(Keys::UP) == SDL_SCANCODE_UP
    && int(Keys::ALT) == SDL_SCANCODE_LALT && int(Keys::BACK) == SDL_SCANCODE_AC_BACK);
static_assert(int(PadButton::RIGHT) == SDL_CONTROLLER_BUTTON_DPAD_RIGHT
    && int(PadAxis::RIGHT_TRIGGER) == SDL_CONTROLLER_AXIS_TRIGGERRIGHT);

// Who holds an action down: a part of a device, or a node that feeds it.
struct Input::Source {
    Binding::Kind kind = Binding::KEY;
    int device = -1, code = 0;
    Handle<Node> node;
    bool is_node = false;
    double strength = 0;

    bool is(const Source& o) const
    {
        return is_node == o.is_node
            && (is_node ? node == o.node.get() : kind == o.kind && device == o.device && code == o.code);
    }
};

struct Input::State {
    struct Held {
        std::vector<Source> sources;
        std::vector<Binding> bindings;
        std::int64_t pressed_after = -2; // the last step before the press
    };
    struct Listener {
        Handle<Node> node;
        Turn turn;
        Function<bool(const InputEvent&)> takes;
    };
    struct PadListener {
        Handle<Node> node;
        Function<void(const Pad&, bool)> call;
    };
    struct Device {
        SDL_GameController* controller = nullptr;
        SDL_Joystick* joystick = nullptr; // of one that SDL doesn't know
    };

    std::vector<Held> actions;
    std::vector<Owned<Listener>> listeners;
    std::vector<Owned<PadListener>> pad_listeners;
    std::vector<Pad> pads;
    std::vector<Device> devices; // one for each of the pads
    Vector2 rotation_rate;
    int telling = 0; // events under way: the list of listeners only grows
    bool is_captured = false, mouse_touches = false;

    Held& held(const Action& action)
    {
        while (actions.size() <= std::size_t(action.number()))
            actions.push_back({{}, Action::all()[actions.size()]->usual(), -2});
        return actions[std::size_t(action.number())];
    }
    const Device* device(int pad) const
    {
        for (std::size_t i = 0; i < pads.size(); ++i)
            if (pads[i].id == pad)
                return &devices[i];
        return nullptr;
    }
};

Input::Input(Tree& tree) : _tree(tree), _state(make<State>()) {}

Input::~Input()
{
    if (!SDL_WasInit(SDL_INIT_JOYSTICK))
        return; // closed with everything else
    for (State::Device& device : _state->devices) {
        if (device.controller)
            SDL_GameControllerClose(device.controller);
        if (device.joystick)
            SDL_JoystickClose(device.joystick);
    }
}

// Actions

double Input::strength(const Action& action) const
{
    double strongest = 0;
    for (const Source& source : _state->held(action).sources)
        if (!source.is_node || source.node)
            strongest = std::max(strongest, source.strength);
    return strongest;
}

// Events come between two rounds, so the step after the press is the one that hears of it.
bool Input::pressed(const Action& action) const
{
    return _tree.step_number() == _state->held(action).pressed_after + 1;
}

bool Input::held(const Action& action) const { return strength(action) > 0 || pressed(action); }

Vector2 Input::direction(const Action& left, const Action& right, const Action& up, const Action& down) const
{
    const Vector2 way{strength(right) - strength(left), strength(down) - strength(up)};
    return way.length() > 1 ? way / way.length() : way;
}

void Input::_set(const Action& action, const Source& source, double strength, InputEvent& event)
{
    State::Held& held = _state->held(action);
    const bool before = this->strength(action) > 0;
    std::erase_if(held.sources, [&](const Source& s) { return s.is(source) || (s.is_node && !s.node); });
    if (strength > 0) {
        held.sources.push_back(source);
        held.sources.back().strength = std::min(strength, 1.0);
    }
    const bool after = !held.sources.empty();
    if (after && !before) {
        held.pressed_after = _tree.step_number();
        event._pressed |= std::uint64_t(1) << action.number();
    } else if (before && !after) {
        event._released |= std::uint64_t(1) << action.number();
    }
}

void Input::feed(const Action& action, Node& source, double strength)
{
    Source from;
    from.is_node = true;
    from.node = source;
    InputEvent event;
    event.kind = InputEvent::FED;
    event.phase = strength > 0 ? InputEvent::DOWN : InputEvent::UP;
    event.strength = strength;
    _set(action, from, strength, event);
    if (event._pressed || event._released)
        _tell(AFTER_INTERFACE, event);
}

void Input::release_all()
{
    for (State::Held& held : _state->actions)
        held.sources.clear();
}

// Lets a device's part do what it is bound to. What the interface took presses nothing, but releases always count.
void Input::_apply(InputEvent& event, bool presses)
{
    Source source;
    source.device = event.device;
    source.code = event.code;
    switch (event.kind) {
    case InputEvent::KEY: source.kind = Binding::KEY; break;
    case InputEvent::MOUSE: source.kind = Binding::MOUSE; break;
    case InputEvent::WHEEL: source.kind = Binding::WHEEL; break;
    case InputEvent::PAD_BUTTON: source.kind = Binding::PAD_BUTTON; break;
    case InputEvent::PAD_AXIS: source.kind = Binding::PAD_AXIS; break;
    default: return;
    }
    if (event.repeat)
        return;
    for (const Action* action : Action::all()) {
        double strongest = -1; // not bound
        for (const Binding& binding : _state->held(*action).bindings) {
            if (binding.kind != source.kind || binding.code != source.code
                || (binding.device >= 0 && binding.device != source.device))
                continue;
            double strength = event.strength;
            if (binding.kind == Binding::WHEEL || binding.kind == Binding::PAD_AXIS)
                strength *= binding.direction;
            if (binding.kind == Binding::PAD_AXIS && strength < binding.from)
                strength = 0;
            strongest = std::max({strongest, strength, 0.0});
        }
        if (strongest < 0 || (strongest > 0 && !presses))
            continue;
        _set(*action, source, strongest, event);
        if (source.kind == Binding::WHEEL) { // nobody lets go of a wheel
            InputEvent release;
            _set(*action, source, 0, release);
        }
    }
}

const std::vector<Binding>& Input::bindings(const Action& action) const { return _state->held(action).bindings; }

void Input::bind(const Action& action, std::vector<Binding> bindings)
{
    State::Held& held = _state->held(action);
    if (held.bindings == bindings)
        return;
    held.bindings = std::move(bindings);
    std::erase_if(held.sources, [](const Source& s) { return !s.is_node; }); // its release might not be heard any more
}

// Events

void Input::listen(Node& listener, Turn turn, Function<bool(const InputEvent&)> takes)
{
    if (_state->telling == 0)
        std::erase_if(_state->listeners, [](const auto& l) { return !l->node; });
    _state->listeners.push_back(Owned<State::Listener>(new State::Listener{listener, turn, std::move(takes)}));
}

bool Input::_tell(Turn turn, const InputEvent& event)
{
    bool taken = false;
    ++_state->telling;
    for (std::size_t i = _state->listeners.size(); i-- > 0 && !taken;) {
        State::Listener& listener = *_state->listeners[i];
        taken = listener.node && listener.turn == turn && listener.takes(event);
    }
    --_state->telling;
    return taken;
}

// The sensor speaks of the phone held upright.
static Vector2 on_screen(float x, float y)
{
    switch (SDL_GetDisplayOrientation(0)) {
    case SDL_ORIENTATION_LANDSCAPE: return {-y, x};
    case SDL_ORIENTATION_LANDSCAPE_FLIPPED: return {y, -x};
    case SDL_ORIENTATION_PORTRAIT_FLIPPED: return {-x, -y};
    default: return {x, y};
    }
}

Vector2 Input::rotation_rate() const { return _state->rotation_rate; }

bool Input::handle(const SDL_Event& e, const Function<bool(const SDL_Event&)>& interface)
{
    InputEvent event;
    switch (e.type) {
    case SDL_SENSORUPDATE: // of the gyroscope, no other is opened
        _state->rotation_rate = on_screen(e.sensor.data[0], e.sensor.data[1]);
        return true;
    case SDL_KEYDOWN:
    case SDL_KEYUP: {
        const unsigned mod = e.key.keysym.mod;
        event.kind = InputEvent::KEY;
        event.code = e.key.keysym.scancode;
        event.letter = e.key.keysym.sym < 0x40000000 ? char32_t(e.key.keysym.sym) : 0;
        event.repeat = e.key.repeat != 0;
        event.shift = mod & KMOD_SHIFT;
        event.control = mod & KMOD_CTRL;
        event.alt = mod & KMOD_ALT;
        event.strength = e.type == SDL_KEYDOWN;
        break;
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (e.button.which == SDL_TOUCH_MOUSEID)
            return true; // the finger itself reports too
        event.kind = InputEvent::MOUSE;
        event.code = e.button.button;
        event.strength = e.type == SDL_MOUSEBUTTONDOWN;
        break;
    case SDL_MOUSEMOTION:
        if (e.motion.which == SDL_TOUCH_MOUSEID)
            return true;
        event.kind = InputEvent::MOTION;
        event.phase = InputEvent::MOVED;
        event.by = {double(e.motion.xrel), double(e.motion.yrel)};
        break;
    case SDL_MOUSEWHEEL:
        event.kind = InputEvent::WHEEL;
        event.strength = e.wheel.preciseY;
        event.by = {e.wheel.preciseX, e.wheel.preciseY};
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        event.kind = InputEvent::FINGER;
        event.code = int(e.tfinger.fingerId);
        event.at = {e.tfinger.x, e.tfinger.y};
        event.by = {e.tfinger.dx, e.tfinger.dy};
        event.strength = e.type != SDL_FINGERUP;
        break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        event.kind = InputEvent::PAD_BUTTON;
        event.device = short(e.cbutton.which);
        event.code = e.cbutton.button;
        event.strength = e.type == SDL_CONTROLLERBUTTONDOWN;
        break;
    case SDL_CONTROLLERAXISMOTION:
        event.kind = InputEvent::PAD_AXIS;
        event.device = short(e.caxis.which);
        event.code = e.caxis.axis;
        event.strength = std::max(e.caxis.value / 32767.0, -1.0);
        break;
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
    case SDL_JOYAXISMOTION: {
        const int pad = e.type == SDL_JOYAXISMOTION ? e.jaxis.which : e.jbutton.which;
        const State::Device* device = _state->device(pad);
        if (!device || !device->joystick)
            return false; // a known controller reports by its own events
        event.kind = e.type == SDL_JOYAXISMOTION ? InputEvent::PAD_AXIS : InputEvent::PAD_BUTTON;
        event.device = short(pad);
        event.code = e.type == SDL_JOYAXISMOTION ? e.jaxis.axis : e.jbutton.button;
        event.strength = e.type == SDL_JOYAXISMOTION ? std::max(e.jaxis.value / 32767.0, -1.0)
                                                     : double(e.type == SDL_JOYBUTTONDOWN);
        break;
    }
    case SDL_JOYDEVICEADDED: _pad_came(e.jdevice.which); return true;
    case SDL_JOYDEVICEREMOVED: _pad_went(e.jdevice.which); return true;
    case SDL_WINDOWEVENT:
        if (e.window.event == SDL_WINDOWEVENT_FOCUS_LOST) // releases go to other windows now
            release_all();
        return interface && interface(e);
    default: return interface && interface(e);
    }
    if (event.phase != InputEvent::MOVED)
        event.phase = e.type == SDL_FINGERMOTION ? InputEvent::MOVED
            : event.strength != 0                ? InputEvent::DOWN
                                                 : InputEvent::UP;

    const bool of_mouse
        = event.kind == InputEvent::MOUSE || event.kind == InputEvent::MOTION || event.kind == InputEvent::WHEEL;
    const bool taken
        = _tell(BEFORE_INTERFACE, event) || (!(of_mouse && _state->is_captured) && interface && interface(e));
    if (of_mouse && event.kind != InputEvent::WHEEL && _state->mouse_touches) {
        int width = 0, height = 0;
        SDL_Window* window = SDL_GetWindowFromID(e.button.windowID);
        if (window)
            SDL_GetWindowSize(window, &width, &height);
        const Vector2 size{double(std::max(width, 1)), double(std::max(height, 1))};
        const bool moved = event.kind == InputEvent::MOTION;
        if (taken || (moved ? !(e.motion.state & SDL_BUTTON_LMASK) : e.button.button != SDL_BUTTON_LEFT))
            return taken;
        event.at = Vector2{double(moved ? e.motion.x : e.button.x), double(moved ? e.motion.y : e.button.y)};
        event.at = {event.at.x / size.x, event.at.y / size.y};
        event.by = {event.by.x / size.x, event.by.y / size.y};
        event.kind = InputEvent::FINGER;
        event.code = 0;
    }
    _apply(event, !taken);
    return taken || _tell(AFTER_INTERFACE, event);
}

// Mouse

void Input::capture_mouse(bool on)
{
    _state->is_captured = on;
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_SetRelativeMouseMode(on ? SDL_TRUE : SDL_FALSE);
}

bool Input::is_mouse_captured() const { return _state->is_captured; }
void Input::mouse_touches(bool on) { _state->mouse_touches = on; }

// Controllers

void Input::_pad_came(int index)
{
    State::Device device;
    if (SDL_IsGameController(index))
        device.controller = SDL_GameControllerOpen(index);
    else
        device.joystick = SDL_JoystickOpen(index);
    SDL_Joystick* joystick = device.controller ? SDL_GameControllerGetJoystick(device.controller) : device.joystick;
    if (!joystick || _state->device(SDL_JoystickInstanceID(joystick)))
        return;
    Pad pad;
    pad.id = SDL_JoystickInstanceID(joystick);
    char guid[33] = {};
    SDL_JoystickGetGUIDString(SDL_JoystickGetGUID(joystick), guid, sizeof guid);
    pad.guid = guid;
    const char* name = device.controller ? SDL_GameControllerName(device.controller) : SDL_JoystickName(joystick);
    pad.name = name ? name : "Controller";
    pad.is_known = device.controller;
    _state->pads.push_back(pad);
    _state->devices.push_back(device);
    for (std::size_t i = 0; i < _state->pad_listeners.size(); ++i)
        if (_state->pad_listeners[i]->node)
            _state->pad_listeners[i]->call(pad, true);
}

void Input::_pad_went(int id)
{
    for (std::size_t i = 0; i < _state->pads.size(); ++i) {
        if (_state->pads[i].id != id)
            continue;
        const Pad pad = _state->pads[i];
        const State::Device device = _state->devices[i];
        _state->pads.erase(_state->pads.begin() + long(i));
        _state->devices.erase(_state->devices.begin() + long(i));
        if (device.controller)
            SDL_GameControllerClose(device.controller);
        else
            SDL_JoystickClose(device.joystick);
        for (State::Held& held : _state->actions)
            std::erase_if(held.sources, [&](const Source& s) { return !s.is_node && s.device == id; });
        for (std::size_t k = 0; k < _state->pad_listeners.size(); ++k)
            if (_state->pad_listeners[k]->node)
                _state->pad_listeners[k]->call(pad, false);
        return;
    }
}

const std::vector<Pad>& Input::pads() const { return _state->pads; }

double Input::pad_axis(int pad, int axis) const
{
    const State::Device* device = _state->device(pad);
    if (!device)
        return 0;
    const int value = device->controller
        ? SDL_GameControllerGetAxis(device->controller, static_cast<SDL_GameControllerAxis>(axis))
        : SDL_JoystickGetAxis(device->joystick, axis);
    return std::max(value / 32767.0, -1.0);
}

bool Input::pad_button(int pad, int button) const
{
    const State::Device* device = _state->device(pad);
    return device
        && (device->controller
                ? SDL_GameControllerGetButton(device->controller, static_cast<SDL_GameControllerButton>(button))
                : SDL_JoystickGetButton(device->joystick, button));
}

void Input::add_pad_mapping(const std::string& line) { SDL_GameControllerAddMapping(line.c_str()); }

void Input::on_pads_change(Node& listener, Function<void(const Pad&, bool)> call)
{
    _state->pad_listeners.push_back(Owned<State::PadListener>(new State::PadListener{listener, std::move(call)}));
}
