#pragma once

#include "game/looks/effects/effects.h"
#include "scene/node3d.h"

class MeshInstance;

// One pellet as everybody sees it: a ball with a streak and a glow that leaves the muzzle, and what becomes of it where
// nothing was hit.
class BbFlight : public Node3D {
public:
    explicit BbFlight(const Effects::BbShot& shot);

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;
    void _fly_to(double distance);
    void _fall(double seconds_beyond);
    void _fit_to_screen();

    const Effects::BbShot _shot;
    Vector3 _direction;
    double _distance, _ramp, _ramp_time, _flight_time;
    double _time = 0, _flown = 0;
    bool _falls = false;
    Handle<MeshInstance> _ball, _streak, _glow;
    double _glow_opacity = 0.28;
    float _streak_length = 0.4f;
};
