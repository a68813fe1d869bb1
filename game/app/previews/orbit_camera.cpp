#include "game/app/previews/orbit_camera.h"

#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <cmath>

void OrbitCamera::ready()
{
    make_current();
    tree().keep<Input>().listen(
        *this, Input::AFTER_INTERFACE, [this](const InputEvent& event) { return _takes(event); });
    frame(0);
}

bool OrbitCamera::_takes(const InputEvent& event)
{
    const bool is_down = event.phase == InputEvent::DOWN;
    if (event.kind == InputEvent::KEY && event.code == Keys::SPACE && is_down && turns_by_key > 0)
        turning = turning == 0 ? turns_by_key : 0;
    else if (event.kind == InputEvent::MOUSE && event.code == 1)
        _drags = is_down;
    else if (event.kind == InputEvent::WHEEL)
        distance = clamp(
            reach.share > 0 ? distance * (1 - reach.share * event.strength) : distance - reach.step * event.strength,
            reach.nearest, reach.farthest);
    else if (event.kind == InputEvent::MOTION && _drags) {
        yaw -= drag_yaw * event.by.x;
        pitch = clamp(pitch + drag_pitch * event.by.y, reach.lowest, reach.highest);
    } else {
        return false;
    }
    return true;
}

void OrbitCamera::show(const View& view)
{
    turning = 0;
    target = view.target;
    yaw = view.yaw;
    pitch = view.pitch;
    distance = view.distance;
    frame(0);
}

void OrbitCamera::frame(double seconds)
{
    if (!_drags)
        yaw += turning * seconds;
    const double flat = std::cos(pitch) * distance;
    position
        = target + Vector3{float(std::sin(yaw) * flat), float(std::sin(pitch) * distance), float(std::cos(yaw) * flat)};
    look_at(target);
}
