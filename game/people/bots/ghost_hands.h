#pragma once

#include "math/vector3.h"
#include "scene/handle.h"

class CapsuleBody;
class GhostPlans;
class GhostSight;
class PlayerCharacter;
struct BbGun;
struct GhostSelf;

// A bot's aim, its bursts, and the help it gives to mates who are down.
class GhostHands {
public:
    GhostHands(GhostSelf& self, const GhostPlans& plans, const GhostSight& sight, double accuracy);

    void update(double seconds);
    void drop(); // it went down
    void reload();

    const double accuracy; // 0 to 1
    // Half angle in radians of the cone in which shots fall.
    static double spread(double accuracy, bool is_target_lit, double darkness);

    // What any bot's hands can do
    static void aim(PlayerCharacter& player, Vector3 way, double seconds); // turns towards it
    static void relax(PlayerCharacter& player, double seconds);
    static bool is_aimed(const PlayerCharacter& player, Vector3 way);
    static bool is_mate_in_line(const PlayerCharacter& player, Vector3 way);
    static void fire(PlayerCharacter& player, Vector3 direction, const BbGun& gun);

private:
    void _fight(double seconds);
    bool _is_ready(double seconds);
    void _shoot();
    void _help_mate(double seconds);

    GhostSelf& _self;
    const GhostPlans& _plans;
    const GhostSight& _sight;
    int _magazine, _burst = 0;
    double _shot_left = 0, _pause_left = 0, _reload_left = 0;
};
