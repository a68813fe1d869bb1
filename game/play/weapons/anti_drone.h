#pragma once

#include "net/wire_types.h"
#include "scene/group.h"
#include "scene/node3d.h"

class AntiDroneModel;
class AntiDroneMonitor;
class Camera;
class PlayerCharacter;
class Record;

// The interceptor: it hunts one player's camera drone, sends that home and returns to whoever launched it. The server
// flies it, through houses and hills; nothing can shoot it.
class AntiDrone : public Node3D {
public:
    explicit AntiDrone(const Record& record);

    const int owner_peer;
    const int target_peer; // whose drone it hunts
    const int team;
    const Camera* camera() const { return _camera.get(); } // on its owner's machine

    // What the item says of it.
    struct Tuning {
        double hold_seconds = 15; // of the lock before it may start
        double cooldown = 3600;
        double range = 1000;
        double speed = 100 / 3.6;
        int min_level = 0;
    };
    static Tuning tuning(const Node& anywhere);

    // Where it heads next on its way home: in a curve, but the nearer its owner the tighter, else it would circle him.
    static Vector3 home_heading(Vector3 heading, Vector3 way, double speed, double seconds);

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void leave_world() override;
    void _fly(double seconds);
    void _hit(PlayerCharacter& owner, PlayerCharacter& target);
    PlayerCharacter* _own_player() const; // its owner, if that is this program's player
    void _update_view(PlayerCharacter& owner);
    void _set_view(PlayerCharacter& owner, bool on);

    struct Flight {
        static const Fields<Flight> FIELDS;
        Place position;
        Angle yaw, pitch;
    } _flight;
    Vector3 _heading; // zero before its first step
    bool _heads_home = false;

    Handle<AntiDroneModel> _model; // these three only with a display
    Handle<Camera> _camera;
    Handle<AntiDroneMonitor> _monitor;
    Transform _eyes; // of the camera, which lags a little behind
};

inline const Group<AntiDrone> ANTI_DRONES{"antidrones"};
