#pragma once

#include "math/vector3.h"

#include <optional>

class DungeonGuard;
class DungeonWorld;
class Random;

// How a guard of the dungeon moves: along the corridor past all that stands in it, sideways in a fight, and freely in
// the arena.
class GuardLegs {
public:
    GuardLegs(DungeonGuard& guard, DungeonWorld& dungeon, Random& random);

    double arc = 0; // where it is along the corridor
    double lane;    // where it likes to walk, metres to the left of the middle
    void find_arc();

    void stop();
    void face(Vector3 point, double seconds);
    void turn_to(double yaw, double share);
    void strafe(double seconds);
    void run(Vector3 direction, double speed, double seconds);
    void move(double seconds); // by the guard's velocity
    // `toward`: somebody on whose side of the corridor it shall run
    void walk_along(double goal_arc, double speed, double seconds, const Vector3* toward = nullptr);
    // Past what stands in the way; nothing when there is no way.
    std::optional<Vector3> steered(Vector3 direction, double seconds);

private:
    bool _is_blocked(Vector3 direction, float length) const;
    Vector3 _from_comrades() const; // longer the deeper it stands in one
    float _lane_of(Vector3 place) const;

    DungeonGuard& _guard;
    DungeonWorld& _dungeon;
    Random& _random;
    double _speed = 0, _strafe_way = 0, _avoid_side = 1;
    Vector3 _avoid_direction, _last_place;
    Vector3 _next_place;                                                               // on its way along the corridor
    double _strafe_left = 0, _avoid_left = 0, _plan_left = 0, _stuck_check_left = 1.2; // seconds
};
