#pragma once

#include "base/function.h"
#include "models/mesh.h"

#include <array>

class BodyMesh;

// Distances from the head's upright middle, one for every five degrees. Angle 0 is straight ahead (+z) and grows
// towards +x, the figure's left.
class AngleBins {
public:
    static constexpr int COUNT = 72;
    static float angle(int bin); // of its middle

    void widen(Vector3 point, float center_z); // to hold the point
    void fill();                               // what no point reached takes its neighbours' distance
    float at(float angle) const;
    // Drawn tight round, as a strap would lie, then softened; nowhere closer than measured, and `margin` further out.
    AngleBins smoothed(float margin) const;

    bool is_empty() const { return _radii[0] < 0; } // once filled
    float operator[](int bin) const { return _radii[bin]; }

private:
    static constexpr std::array<float, COUNT> _none();
    std::array<float, COUNT> _radii = _none();
};

constexpr std::array<float, AngleBins::COUNT> AngleBins::_none()
{
    std::array<float, COUNT> none{};
    for (float& radius : none)
        radius = -1;
    return none;
}

// How far the head reaches at the height of the eyes, hair not counted.
struct HeadProfile {
    float center_z = 0;
    AngleBins face;
    AngleBins lens_skin; // where the lens of goggles lies
    AngleBins work_skin; // where the lens of work glasses lies

    static const HeadProfile& of(const BodyMesh& body);
};

// A closed band round the head's middle: its distances and heights change with the angle.
struct Band {
    float from, to;
    int segments;
    Function<float(float)> inner, outer, low, high;
};
void add_band(Surface& to, float center_z, const Band& band);
