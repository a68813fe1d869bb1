#pragma once

#include "base/color.h"
#include "base/shared.h"
#include "scene/node3d.h"

class Model;
class PointLight;
class Record;
struct Material;

// A cluster of blue crystals that pulses slowly, brighter by night.
class Vivianit : public Node3D {
public:
    static Owned<Vivianit> from_object(const Record& object, double phase_seed = 0);
    explicit Vivianit(const Record& object, double phase_seed = 0);

    const double size;
    const Color color;
    bool blocks = true; // to be cleared before it enters the world
    double phase;

private:
    void enter_world() override;
    void frame(double seconds) override;
    void _show(const Model& model);

    const double _dimmest, _brightest; // per cent
    const double _period;
    Shared<Material> _crystals;
    PointLight* _light = nullptr;
};
