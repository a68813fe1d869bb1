#pragma once

#include "scene/node3d.h"

class OrbitCamera;

// A ramp into the underground garage, alone on a patch of ground. Keys 1 to 6, or a picture of each view:
//
//     wendelmoor --scene ramp -- --shot=FOLDER
class RampPreview : public Node3D {
public:
    RampPreview() : Node3D("Rampe") {}

private:
    struct View {
        const char* name;
        double yaw, pitch, distance; // degrees, metres
        Vector3 target;
    };
    static const View VIEWS[];

    void ready() override;
    void _build_ground();
    void _show(const View& view);

    OrbitCamera* _camera = nullptr;
};
