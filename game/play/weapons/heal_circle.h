#pragma once

#include "base/shared.h"
#include "scene/node3d.h"

#include <map>
#include <vector>

class MeshInstance;
class Particles;
class PointLight;
class Record;
struct Material;

// Laid by a medkit: heals whoever stands in it and brings back who lies in it.
class HealCircle : public Node3D {
public:
    explicit HealCircle(const Record& record);

    const int owner_peer;
    const float radius;

private:
    void ready() override;
    void step(double seconds) override;
    void _heal(double seconds);
    void _build_look();
    void _show();

    const double _rate; // health a second
    double _left, _time = 0;
    std::map<int, double> _carry; // by player: what is left below a whole point

    struct Shaft {
        MeshInstance* mesh;
        float height, phase;
    };
    std::vector<Shaft> _shafts; // from here on only with a display
    MeshInstance *_disc = nullptr, *_rim = nullptr, *_core = nullptr;
    Particles* _sparks = nullptr;
    PointLight* _light = nullptr;
};
