#pragma once

#include "base/shared.h"
#include "math/vector2.h"
#include "math/vector3.h"
#include "models/pixels.h"
#include "scene/node.h"
#include "scene/task.h"

class Environment;

// Tells the renderer how much sky the ground round the camera sees, and where houses and trees keep sun or moon from
// it: at every step of quality, and as far as one sees.
class LandShade : public Node {
public:
    LandShade(Environment& air, const Rect& land);

    struct Land {                              // from above
        int wide = 0;                          // metres
        std::vector<unsigned char> open, high; // share of the sky, a metre a pixel; metres x 5, two metres a pixel
    };
    static constexpr int WIDE = 512; // metres that are known at a time

    // Red is the share of the sky, green that of the light from `to_light`. It begins at pixel (x, z) of the land.
    static Pixels around(const Land& land, int x, int z, Vector3 to_light);

private:
    void enter_world() override;
    void frame(double) override;
    Task<> _read();
    Task<> _renew(int x, int z, Vector3 to_light);
    Vector3 _to_light();

    Environment& _air;
    const Rect _area;
    Shared<Land> _land;
    int _x = 0, _z = 0;
    Vector3 _lit_from;
    bool _is_busy = false;
};
