#pragma once

#include "game/looks/figures/character_figure.h"

class Column;
class Label;
class OrbitCamera;
class Treadmill;

// The classic soldier on a treadmill, at any speed and with everything it holds. Keys and panel do the same.
class SoldierPreview : public Node3D {
public:
    SoldierPreview() : Node3D("Soldat") {}

private:
    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _move(double speed, bool crouches);
    void _dress();
    void _throw();
    void _show_panel();
    int _hold() const;

    Handle<CharacterFigure> _figure;
    OrbitCamera* _camera = nullptr;
    Treadmill* _floor = nullptr;
    Column* _panel = nullptr;
    Label* _status = nullptr;

    double _speed = 0, _look = 0; // m/s; degrees up
    int _held = 1, _uniform = 0, _team = 0;
    bool _crouches = false, _aims = false, _aims_held = false, _goes_back = false, _turns = false, _fires = false;
    double _jump = 0, _to_shot = 0; // seconds left
};
