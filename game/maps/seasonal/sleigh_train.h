#pragma once

#include "game/looks/effects/bulbs.h"
#include "scene/node3d.h"

#include <vector>

class Model;
class PointLight;
class Sleigh;
class SoundPlayer3D;

// The sleigh as one sees and hears it: eight reindeer, their reins full of bulbs, a lantern and bells.
class SleighTrain : public Node3D {
public:
    explicit SleighTrain(const Sleigh& sleigh) : Node3D("Zug"), _sleigh(sleigh) {}

    void drive(double seconds, double darkness); // to where it is now

private:
    struct Leg {
        Node3D *upper = nullptr, *lower = nullptr;
        float offset, bend;
    };
    struct Reindeer {
        Node3D* root = nullptr;
        Node3D *body = nullptr, *head = nullptr, *bells = nullptr;
        float body_height = 0, head_height = 0;
        double phase = 0;
        std::vector<Leg> legs;
    };
    void ready() override;
    Reindeer _add_reindeer(const Model& model);
    void _walk(const Reindeer& reindeer, float pace) const;
    void _hang_reins(double place);
    void _ring(float pace, float distance);

    const Sleigh& _sleigh;
    Node3D* _body = nullptr;
    std::vector<Reindeer> _reindeer; // in pairs, the nearest first
    PointLight* _lamp = nullptr;
    SoundPlayer3D* _bells = nullptr;
    Bulbs _bulbs{{1, 0.72, 0.38}, {}, 0.022f};
    Garland* _reins = nullptr;
    double _last_place = 0, _speed = 0, _steps = 0;
};
