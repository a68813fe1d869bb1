#pragma once

#include "scene/node3d.h"

class CatFigure;
class OrbitCamera;

// The street cats in their gaits. The keys stand on the screen; pictures from all sides and of every phase of a
// step:
//
//     wendelmoor --scene cat -- --shot=FOLDER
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
    void _show_picture(int number);

    Handle<CatFigure> _cat;
    OrbitCamera* _camera = nullptr;
    int _gait = 1;
    double _phase = -1; // of a step that is held, 0 to 1
};
