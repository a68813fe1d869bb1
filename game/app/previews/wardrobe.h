#pragma once

#include "game/looks/figures/character_figure.h"

#include <vector>

class Label;
class OrbitCamera;
class Treadmill;
struct InputEvent;

// Dress a figure and move it by hand, on a floor that runs under it. The keys stand on the screen.
class Wardrobe : public Node3D {
public:
    Wardrobe();

private:
    void ready() override;
    void frame(double seconds) override;
    bool _takes(const InputEvent& event);
    bool _press(int key);
    void _dress();
    void _put_on_socks();
    Color _team_color() const;
    std::string _help() const;

    std::vector<std::string> _looks;
    std::vector<Handle<CharacterFigure>> _figures;
    Handle<Treadmill> _floor;
    Handle<OrbitCamera> _camera;
    Handle<Label> _text;

    int _move = 0, _hold = 0, _team = -1, _socks = -1;
    bool _aims = false, _aims_held = false, _fires = false, _goes_back = false, _kneels = false;
    int _sidewards = 0; // 1 to its left
    double _jump = 0, _look_pitch = 0;
};
