#pragma once

#include "gui/layer.h"
#include "math/vector3.h"

class AntiDrone;
class PlayerCharacter;

// What lies over the picture of the interceptor's camera.
class AntiDroneMonitor : public Layer {
public:
    AntiDroneMonitor(const AntiDrone& drone, const PlayerCharacter& owner);

private:
    void frame(double seconds) override;
    void draw(Painter& painter) override;
    const PlayerCharacter* _target() const; // while it is hunted
    void _draw_target(Painter& painter) const;

    const AntiDrone& _drone;
    const PlayerCharacter& _owner;
    Vector3 _last_place;
    double _speed = 0; // km/h
    double _time = 0;
    double _distance = 0; // to the target, or to its owner on the way home
    double _hit_left = 0; // for so long it still shows the hit
    bool _hunts = false;
};
