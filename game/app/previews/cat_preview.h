#pragma once

#include "scene/node3d.h"

class CatFigure;
class OrbitCamera;

// The street cats in their gaits. The keys stand on the screen; a picture each of walking and running paws:
//
//     wendelmoor --scene cat -- --view=rechts --gait=2 --shot=cat.png --wait=40 --shots=4 --every=3
class CatPreview : public Node3D {
public:
    CatPreview() : Node3D("Katzenvorschau") {}

private:
    struct View {
        const char* name;
        double yaw, pitch; // degrees
        bool is_of_tail = false;
    };
    static const View VIEWS[];

    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _look(const View& view);

    Handle<CatFigure> _cat;
    OrbitCamera* _camera = nullptr;
    int _gait = 1;
};
