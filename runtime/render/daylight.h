#pragma once

#include "base/color.h"
#include "math/vector3.h"

class DirectionalLight;
class Environment;

// How much light the picture shows as that much of each colour.
Vector3 light_behind(Vector3 seen, float exposure);

// Under the open sky light changes a thousandfold within a day. Eyes get used to it, and so does the picture: sun,
// moon, ambient light and sky are given as what there is, and this is what one sees of it.
class Daylight {
public:
    explicit Daylight(const Environment& air);

    struct Lights {
        Vector3 sun;   // throws shadows
        Vector3 night; // of the moon, or of the horizon where the sun went down
        Vector3 to_night{0, 1, 0};
        Vector3 ambient;
    };
    Lights lights(const DirectionalLight* sun, const DirectionalLight* moon, float snow) const;

    // The sky itself; as developed() in frame.glsl.
    Vector3 developed(Color light) const;
    Vector3 exposure;
    float contrast = 1;

private:
    const Environment& _air;
    double _height; // of the sun, degrees
};
