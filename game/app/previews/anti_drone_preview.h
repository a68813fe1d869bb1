#pragma once

#include "game/play/weapons/anti_drone_sight.h"
#include "scene/node3d.h"
#include "scene/task.h"

#include <vector>

class AntiDroneModel;
class Label;
class Lookout;
class Painter;

// The drone catcher on a field of its own: aim, hold a target for fifteen seconds, launch, and it comes back.
//
//     wendelmoor --scene antidrone -- --shot=FOLDER
class AntiDronePreview : public Node3D {
public:
    AntiDronePreview() : Node3D("Anti-Drohne") {}

private:
    enum Flight { IDLE, OUT, BACK };
    struct Target {
        AntiDroneModel* model;
        Vector3 centre;
        float radius, speed;
    };
    class Overlay;

    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _build_field();
    void _zoom(double seconds);
    void _follow_orbits();
    void _hold_lock(double seconds);
    void _fly(double seconds);
    void _launch(int target);
    void _seat_drone();
    void _draw(Painter& painter, Vector2 picture) const;
    std::string _state() const;
    Task<> _take_pictures();

    std::vector<Target> _targets;
    std::vector<int> _seen; // targets in view
    Lookout* _eye = nullptr;
    Node3D* _device = nullptr;
    AntiDroneModel* _drone = nullptr;
    Label* _info = nullptr;

    Flight _flight = IDLE;
    int _hunted = 0, _candidate = -1;
    DroneLock _lock;
    double _time = 0, _zoomed = 0, _cooldown = 0, _hit_left = 0;
    bool _is_zoom_forced = false, _stands_still = false; // for pictures
};
