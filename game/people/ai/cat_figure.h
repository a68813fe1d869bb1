#pragma once

#include "models/pose.h"
#include "scene/node3d.h"

class Skeleton;

// A cat as one sees it. It stands on its origin and looks along -z.
class CatFigure : public Node3D {
public:
    enum Coat { BLACK, DUZIDE }; // white, with a "W" on her flank
    explicit CatFigure(Coat coat);

    void update(double seconds, double speed); // m/s over the ground: the paws keep up with it
    void hold(double speed, double step);      // one moment of its gait, for pictures; step: 0 to 1

private:
    struct Leg {
        Limb limb;
        Vector3 paw; // at rest
        bool is_front, is_left;
    };
    struct Gait {
        double stride, ground, lift, bob; // metres; ground: the share of a step that a paw stands
    };
    void ready() override;
    void _pose();
    void _step(const Leg& leg, const Gait& gait, double run);
    void _carry_tail(double run);

    const Coat _coat;
    Skeleton* _skeleton = nullptr;
    std::vector<Leg> _legs;
    double _speed = 0, _steps = 0, _clock = 0;
};
