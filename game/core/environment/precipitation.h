#pragma once

#include "base/shared.h"
#include "game/core/environment/roof_grid.h"
#include "game/core/environment/weather_kinds.h"

class MeshInstance;
struct Material;

// What falls round the camera. Each drop's place follows from its number and the time, so nothing is simulated;
// under a roof it isn't drawn.
class Precipitation : public Node {
public:
    Precipitation();
    void update(const WeatherSliders& sky, double wind_push);
    void restart(); // what is in the air is gone

private:
    struct Kind;
    struct Layer {
        const Kind* kind;
        MeshInstance* drops;
        Shared<Material> material;
        Vector3 fallen;    // by all together, in metres
        double lowest = 0; // share of drops in use near the ground
    };
    void _add(const Kind& kind, double reach, double share, const RoofGrid& roofs);
    void _build(int quality);
    void frame(double seconds) override { _seconds = seconds; }

    Owned<RoofGrid> _near_roofs, _far_roofs;
    std::vector<Layer> _layers;
    int _quality = -1;
    double _seconds = 0;
};
