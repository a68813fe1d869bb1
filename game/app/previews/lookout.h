#pragma once

#include "render/camera.h"
#include "scene/signal.h"

struct InputEvent;

// Eyes that stay where they are and look where the mouse moves. A click catches the mouse, Esc frees it; or they turn
// only while a button is held.
class Lookout : public Camera {
public:
    struct Manner {
        int held_button = 0;   // 0: a click catches the mouse
        double turn = 0.0022;  // radians a pixel; below 0 one drags the place instead of the eyes
        double steepest = 1.3; // radians
    };
    explicit Lookout(Vector3 place) : Lookout(place, Manner{}) {}
    Lookout(Vector3 place, const Manner& manner);

    double yaw = 0, pitch = 0;
    Signal<int> pressed; // a mouse button, while the mouse is caught
    bool is_held(int button) const { return _held & 1u << button; }

    void face(Vector3 target); // from where it stands
    void set_turn(double new_yaw, double new_pitch);

    static constexpr int LEFT = 1, RIGHT = 3;

private:
    void ready() override;
    bool _takes(const InputEvent& event);
    bool _turns_while_held(const InputEvent& event);
    void _turn_by(const InputEvent& event, double share);

    const Manner _manner;
    unsigned _held = 0;
};
