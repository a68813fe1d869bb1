#pragma once

#include "base/shared.h"
#include "math/vector3.h"
#include "models/texture.h"

#include <vector>

// The side of the moon that one sees, lit by the sun. Drawn when its phase changes: a sky that worked it out for each
// pixel would take a fifth of a night's picture.
class MoonDisc {
public:
    static constexpr int SIZE = 256;
    static constexpr float DISC = 0.8f; // of its picture's width, so that smaller ones end clear, too

    struct Spot {
        Vector3 ball, ground, albedo; // normals of the smooth moon and of its mountains
        float opacity = 0;            // 0 beyond the rim
    };
    static std::vector<Spot> read(); // takes longer than a picture may: for a worker
    std::vector<Spot> spots;

    // The sun as seen from the moon: x towards us, y to its east, z to its north. Colours are roots of half the light.
    const Shared<Texture>& lit_from(Vector3 sun);

private:
    Vector3 _sun;
    Shared<Texture> _picture;
};
