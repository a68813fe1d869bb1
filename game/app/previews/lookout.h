#pragma once

#include "render/camera.h"
#include "scene/signal.h"

struct InputEvent;

// Eyes that stay where they are and look where the mouse moves. A click catches the mouse, Esc frees it.
class Lookout : public Camera {
public:
    explicit Lookout(Vector3 place);

    double yaw = 0, pitch = 0;
    Signal<int> pressed; // a mouse button, while the mouse is caught
    bool is_held(int button) const { return _held & 1u << button; }

    void face(Vector3 target); // from where it stands
    void set_turn(double new_yaw, double new_pitch);

    static constexpr int LEFT = 1, RIGHT = 3;

private:
    void ready() override;
    bool _takes(const InputEvent& event);
    unsigned _held = 0;
};
