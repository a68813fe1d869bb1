#pragma once

#include "scene/node3d.h"

class Label;
class OrbitCamera;
class PointLight;

// The shop's guns and what belongs to them on a turntable, plain or with glowing lines:
//
//     wendelmoor --scene weapons -- --shot=FOLDER --oben
class WeaponGallery : public Node3D {
public:
    WeaponGallery() : Node3D("Waffengalerie") {}

private:
    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _show(int number);
    void _reset_view();
    void _light_up();

    Handle<Node3D> _exhibit, _glow, _shine;
    Node3D* _floor = nullptr;
    OrbitCamera* _camera = nullptr;
    Label* _text = nullptr;
    int _number = 0, _color = 0;
    float _size = 1;
    bool _glows = false, _spins = true;
};
