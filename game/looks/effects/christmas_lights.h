#pragma once

#include "game/looks/effects/bulbs.h"

class DayCycle;
class PointLight;

// Candles of a decorated tree that belongs to somebody: they twinkle in four groups and can be put out. Any model will
// do whose parts bear the names.
class ChristmasLights : public Node3D {
public:
    struct Habit {
        bool twinkles = true;
        double speed = 1;
    };
    static bool fits(const Node& model);
    explicit ChristmasLights(Habit habit) : Node3D("Kerzenlicht"), _habit(habit) {} // as a child of the model

    bool is_on() const { return _is_on; }
    void set_on(bool wanted) { _is_on = wanted; }

    static constexpr int GROUPS = 4;
    static double level(int group, double time); // of brightness, around 0.7

private:
    void ready() override;
    void frame(double seconds) override;
    void _take_over(const std::string& part, const Shared<Material>& material);

    const Habit _habit;
    bool _is_on = true;
    double _time = 0;
    Handle<DayCycle> _day;
    struct Group {
        Shared<Material> flames = share<Material>();
        Bulbs bulbs{Bulbs::BLACK_CABLE, {.color = {1, 0.74, 0.4}, .by_day = 0.12f, .by_night = 0.67f}};
    } _groups[GROUPS];
    Shared<Material> _star = share<Material>(), _shafts = share<Material>();
    std::vector<PointLight*> _lamps;
};
