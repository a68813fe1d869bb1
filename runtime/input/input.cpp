#include "input/input.h"

#include "input/device_event.h"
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
    bool is_bound(const Binding& b) const
    {
        return b.kind == kind && b.code == code && (b.device < 0 || b.device == device);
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

    std::vector<Held> actions;
    std::vector<Owned<Listener>> listeners;
    std::vector<Owned<PadListener>> pad_listeners;
    Controllers controllers;
    Vector2 rotation_rate;
    int telling = 0; // events under way: the list of listeners only grows
    bool is_captured = false, mouse_touches = false;

    Held& held(const Action& action)
    {
        while (actions.size() <= std::size_t(action.number()))
            actions.push_back({{}, Action::all()[actions.size()]->usual(), -2});
        return actions[std::size_t(action.number())];
    }
};

Input::Input(Tree& tree) : _tree(tree), _state(make<State>()) {}

Input::~Input() = default;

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
            if (!source.is_bound(binding))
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
    std::erase_if(held.sources, [&](const Source& s) { // whose release nobody would hear any more
        return !s.is_node
            && std::ranges::none_of(held.bindings, [&](const Binding& binding) { return s.is_bound(binding); });
    });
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

// Fingers also move SDL's mouse, and the controllers it knows are joysticks, too: each would count twice.
static bool is_echo(const SDL_Event& e, const std::vector<Pad>& pads)
{
    switch (e.type) {
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: return e.button.which == SDL_TOUCH_MOUSEID;
    case SDL_MOUSEMOTION: return e.motion.which == SDL_TOUCH_MOUSEID;
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
    case SDL_JOYHATMOTION:
    case SDL_JOYAXISMOTION: {
        const int id = e.jdevice.which; // all three name it there
        return std::none_of(pads.begin(), pads.end(), [&](const Pad& pad) { return pad.id == id && !pad.is_known; });
    }
    default: return false;
    }
}

bool Input::handle(const SDL_Event& e, const Function<bool(const SDL_Event&)>& interface)
{
    if (e.type == SDL_SENSORUPDATE) // of the gyroscope, no other is opened
        _state->rotation_rate = on_screen(e.sensor.data[0], e.sensor.data[1]);
    else if (e.type == SDL_JOYDEVICEADDED)
        _pad_came(e.jdevice.which);
    else if (e.type == SDL_JOYDEVICEREMOVED)
        _pad_went(e.jdevice.which);
    else if (e.type == SDL_WINDOWEVENT && e.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
        release_all(); // releases go to other windows now
    if (is_echo(e, pads()))
        return true;
    std::optional<InputEvent> event = device_event(e);
    if (!event)
        return interface && interface(e);
    if (e.type == SDL_JOYAXISMOTION)
        event->strength = pad_axis(event->device, event->code);

    const bool of_mouse
        = event->kind == InputEvent::MOUSE || event->kind == InputEvent::MOTION || event->kind == InputEvent::WHEEL;
    const bool taken
        = _tell(BEFORE_INTERFACE, *event) || (!(of_mouse && _state->is_captured) && interface && interface(e));
    if (of_mouse && event->kind != InputEvent::WHEEL && _state->mouse_touches && (taken || !_become_finger(*event, e)))
        return taken;
    _apply(*event, !taken);
    return taken || _tell(AFTER_INTERFACE, *event);
}

// What the left button does while it is down.
bool Input::_become_finger(InputEvent& event, const SDL_Event& e)
{
    const bool moved = event.kind == InputEvent::MOTION;
    if (moved ? !(e.motion.state & SDL_BUTTON_LMASK) : e.button.button != SDL_BUTTON_LEFT)
        return false;
    int width = 0, height = 0;
    if (SDL_Window* window = SDL_GetWindowFromID(e.button.windowID))
        SDL_GetWindowSize(window, &width, &height);
    const Vector2 size{double(std::max(width, 1)), double(std::max(height, 1))};
    event.at = {double(moved ? e.motion.x : e.button.x) / size.x, double(moved ? e.motion.y : e.button.y) / size.y};
    event.by = {event.by.x / size.x, event.by.y / size.y};
    event.kind = InputEvent::FINGER;
    event.code = 0;
    return true;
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
    if (_state->controllers.open(index))
        _tell_of_pad(Pad(pads().back()), true);
}

void Input::_pad_went(int id)
{
    for (const Pad& pad : pads()) {
        if (pad.id != id)
            continue;
        const Pad gone = pad;
        _state->controllers.close(id);
        for (State::Held& held : _state->actions)
            std::erase_if(held.sources, [&](const Source& s) { return !s.is_node && s.device == id; });
        return _tell_of_pad(gone, false);
    }
}

void Input::_tell_of_pad(const Pad& pad, bool came)
{
    for (std::size_t i = 0; i < _state->pad_listeners.size(); ++i)
        if (_state->pad_listeners[i]->node)
            _state->pad_listeners[i]->call(pad, came);
}

const std::vector<Pad>& Input::pads() const { return _state->controllers.pads(); }
double Input::pad_axis(int pad, int axis) const { return _state->controllers.axis(pad, axis); }
void Input::add_pad_mapping(const std::string& line)
{
    if (SDL_GameControllerAddMapping(line.c_str()) >= 0)
        _state->controllers.look_again();
}

void Input::on_pads_change(Node& listener, Function<void(const Pad&, bool)> call)
{
    _state->pad_listeners.push_back(Owned<State::PadListener>(new State::PadListener{listener, std::move(call)}));
}
