#pragma once

#include "math/vector3.h"

class Skeleton;

// What somebody stands on: stairs and ramps, for those whom one sees from near by.
class GroundBelow {
public:
    struct Lie {
        Vector3 slope;       // how far it rises a metre to the figure's own x and z
        float steps[2] = {}; // below the left and the right foot, over the figure's own place
    };
    // `seen_to`: metres from the camera, beyond it is flat. Who stands still feels with both feet.
    const Lie& feel(const Skeleton& figure, float seen_to, bool stands_still, double seconds);

private:
    Lie _felt, _lie; // at the last look; smooth
    double _until_look = 0;
};
