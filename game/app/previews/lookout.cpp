#include "game/app/previews/lookout.h"

#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"

static constexpr double TURN = 0.0022, STEEPEST = 1.3, USUAL_VIEW = 75; // radians a pixel; radians; degrees

Lookout::Lookout(Vector3 place) : Camera("Auge")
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
    pitch = clamp(new_pitch, -STEEPEST, STEEPEST);
    rotation = {float(pitch), float(yaw), 0};
}

void Lookout::face(Vector3 target)
{
    const Vector3 way = target - position;
    set_turn(yaw_of(way), pitch_of(way));
}

bool Lookout::_takes(const InputEvent& event)
{
    Input& input = tree().keep<Input>();
    if (event.is_key(Keys::ESCAPE) && input.is_mouse_captured()) {
        input.capture_mouse(false);
        _held = 0;
        return true;
    }
    if (event.kind == InputEvent::MOTION && input.is_mouse_captured()) {
        const double share = field_of_view / USUAL_VIEW;
        set_turn(yaw - TURN * share * event.by.x, pitch - TURN * share * event.by.y);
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
