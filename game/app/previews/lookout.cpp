#include "game/app/previews/lookout.h"

#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"

static constexpr double USUAL_VIEW = 75; // degrees

Lookout::Lookout(Vector3 place, const Manner& manner) : Camera("Auge"), _manner(manner)
{
    position = place;
    nearest = 0.02f;
}

void Lookout::ready()
{
    make_current();
    tree().keep<Input>().listen(
        *this, Input::AFTER_INTERFACE, [this](const InputEvent& event) { return _takes(event); });
}

void Lookout::set_turn(double new_yaw, double new_pitch)
{
    yaw = new_yaw;
    pitch = clamp(new_pitch, -_manner.steepest, _manner.steepest);
    rotation = {float(pitch), float(yaw), 0};
}

void Lookout::face(Vector3 target)
{
    const Vector3 way = target - position;
    set_turn(yaw_of(way), pitch_of(way));
}

void Lookout::_turn_by(const InputEvent& event, double share)
{
    set_turn(yaw - _manner.turn * share * event.by.x, pitch - _manner.turn * share * event.by.y);
}

bool Lookout::_turns_while_held(const InputEvent& event)
{
    if (event.kind == InputEvent::MOTION && _held != 0) {
        _turn_by(event, 1);
        return true;
    }
    if (event.kind != InputEvent::MOUSE || event.code != _manner.held_button)
        return false;
    _held = event.phase == InputEvent::UP ? 0 : 1u << event.code;
    tree().keep<Input>().capture_mouse(_held != 0);
    return true;
}

bool Lookout::_takes(const InputEvent& event)
{
    if (_manner.held_button > 0)
        return _turns_while_held(event);
    Input& input = tree().keep<Input>();
    if (event.is_key(Keys::ESCAPE) && input.is_mouse_captured()) {
        input.capture_mouse(false);
        _held = 0;
        return true;
    }
    if (event.kind == InputEvent::MOTION && input.is_mouse_captured()) {
        _turn_by(event, field_of_view / USUAL_VIEW); // finer when it is zoomed
        return true;
    }
    if (event.kind != InputEvent::MOUSE)
        return false;
    if (event.phase == InputEvent::UP) {
        _held &= ~(1u << event.code);
    } else if (!input.is_mouse_captured()) {
        input.capture_mouse(true); // the first click does nothing else
    } else {
        _held |= 1u << event.code;
        pressed(event.code);
    }
    return true;
}
