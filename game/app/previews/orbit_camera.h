#pragma once

#include "render/camera.h"

struct InputEvent;

// Looks at something from all sides: drag to turn, wheel to come nearer.
class OrbitCamera : public Camera {
public:
    struct Reach {
        double nearest = 1.5, farthest = 12; // metres
        double lowest = -0.3, highest = 1.3; // radians above the horizon
        double step = 0.3;                   // of the wheel, in metres
        double share = 0;                    // or of the distance, when the thing may be small or large
    };
    OrbitCamera(Vector3 target, Reach reach) : Camera("Rundblick"), target(target), reach(reach) {}

    struct View { // for a series of pictures
        const char* name;
        Vector3 target;
        double yaw, pitch, distance;
    };
    void show(const View& view);

    Vector3 target;
    double yaw = 0, pitch = 0.1, distance = 4;    // yaw 0: it stands on the +z side
    double turning = 0;                           // by itself, radians a second
    double turns_by_key = 0;                      // as fast, once the space bar was pressed; 0: it does nothing
    double drag_yaw = 0.007, drag_pitch = 0.0052; // radians a pixel
    Reach reach;

private:
    void ready() override;
    void frame(double seconds) override;
    bool _takes(const InputEvent& event);

    bool _drags = false;
};
