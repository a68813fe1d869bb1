#pragma once

#include "game/looks/figures/character_figure.h"

#include <vector>

class Label;
class OrbitCamera;

// Festive robes on four people, closed and open, through all that a skirt has to swing with:
//
//     wendelmoor --scene robes -- --shot=FOLDER
//
// --page=stand only lets them stand, for their cut and cloth.
class RobesPreview : public Node3D {
public:
    RobesPreview() : Node3D("Festkleider") {}

private:
    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _go_to(int step);

    std::vector<Handle<CharacterFigure>> _figures;
    OrbitCamera* _camera = nullptr;
    Label* _text = nullptr; // only while they move
    int _step = 0;
    double _step_left = 0, _to_shot = 0;
    bool _is_paused = false;
};
