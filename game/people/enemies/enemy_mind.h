#pragma once

#include "base/function.h"
#include "base/random.h"
#include "game/core/map_area.h"
#include "game/people/enemies/enemy_steering.h"
#include "game/people/enemies/street_enemy.h"
#include "scene/handle.h"

#include <optional>

// What draws a whole town's enemies, such as a firework.
struct EnemyLure {
    Vector3 place;
    bool holds;    // near enough to stay
    double factor; // of the speed on the way
    double attack; // metres round it within which people are attacked

    static constexpr float HOLD_RADIUS = 18;
};

// Asked for each enemy in every step; set by who makes the noise. Kept by the tree.
struct EnemyLures {
    Function<std::optional<EnemyLure>(Vector3 place)> find;
};

// What an enemy wants, on the server: whom it chases, when it sprints, when it strikes. The farther its target, the
// fewer steps it takes, each standing for several.
class EnemyMind : public EnemyBrain {
public:
    explicit EnemyMind(StreetEnemy& enemy);

    void step(double seconds) override;
    PlayerCharacter* target() const { return _target.get(); }
    void forget_target(); // and choose anew

    static bool is_ignored(const PlayerCharacter& player); // hidden, or in a safe place: not even guards touch him
    static bool may_hunt(const PlayerCharacter& player);   // alive and not ignored, and no halo keeps enemies off

protected:
    // Kinds with a way of their own replace these.
    virtual std::optional<Vector3> _waypoint() { return {}; } // to walk to, instead of chasing
    virtual double _speed() const;
    virtual bool _can_hop(Vector3 direction) const { return _steering.can_hop(direction); }
    virtual bool _avoids_obstacles() const;
    virtual PlayerCharacter* _pick_target();

    StreetEnemy& _enemy;
    Random _random;

private:
    bool _hunts(const PlayerCharacter& player) const;
    int _step_count() const;
    std::optional<Vector3> _way_to(const EnemyLure& lure);
    void _keep_target(double seconds);
    bool _guard_leaves(double seconds, int steps);
    bool _gives_up(double seconds);
    bool _flees(double seconds, int steps);
    void _choose_flight();
    void _walk(double seconds, int steps, Vector3 offset, const std::optional<Vector3>& waypoint);
    bool _sprints(double seconds, Vector3 offset, double distance);
    void _attack();
    void _move(int steps);
    void _face(Vector3 direction);

    EnemySteering _steering;
    const std::string _attack_sound;
    Handle<PlayerCharacter> _target;
    bool _is_locked = false;
    int _counter;
    double _retarget_left = 0, _attack_left = 0;
    double _sprint_left = 0, _sprint_pause;
    double _haste = 1;                   // a factor, on the way to fireworks
    Vector3 _last_place;                 // from which it has got on
    double _held_up = 0;                 // seconds
    double _detour_left = 0;             // in which it looks for a way as if it were near
    double _life = 120, _leave_left = 0; // a guard's
    Vector3 _leave_direction;
    MapArea _feared; // from which it runs
    double _flight_left = 0, _until_fear = 0, _flight_stuck = 0;
    Vector3 _flight;
};
