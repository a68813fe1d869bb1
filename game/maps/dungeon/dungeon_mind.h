#pragma once

#include "base/random.h"
#include "game/people/enemies/street_enemy.h"
#include "math/vector3.h"
#include "scene/handle.h"

#include <optional>
#include <string>
#include <vector>

class DungeonGuard;
class DungeonWorld;
class GameWorld;
class PlayerCharacter;
class StreetEnemy;
struct DungeonCoverPoint;

// What a guard of the dungeon wants, on the server: posts watch from behind their cover, patrols walk their beat and
// pursue, medics heal. Who sees somebody alarms his comrades.
class DungeonMind : public EnemyBrain {
public:
    DungeonMind(DungeonGuard& guard, DungeonWorld& dungeon);

    void step(double seconds) override;
    void was_hit(PlayerCharacter* attacker) override;
    void raise_alarm(Vector3 at);
    int steps_between() const; // fewer decisions for those whom nobody sees
    bool can_heal(const StreetEnemy& comrade) const; // near, and nothing in between

protected:
    bool _can_see(const PlayerCharacter& player) const;
    std::vector<PlayerCharacter*> _hostile_players() const; // alive, and not hidden or safe

    void _stop();
    void _face(Vector3 point, double seconds);
    void _strafe(double seconds);
    // Past what stands in the way; nothing when there is no way.
    std::optional<Vector3> _steered(Vector3 direction, double seconds);
    void _run(Vector3 direction, double speed, double seconds);
    void _move(double seconds);
    void _lay_blast(Vector3 at, float radius, int damage);
    void _throw_grenade(Vector3 hand, Vector3 at, float radius); // one sees where it will land
    static Vector3 _lob(Vector3 from, Vector3 to); // at 45 degrees

    DungeonGuard& _guard;
    DungeonWorld& _dungeon;
    GameWorld& _world;
    Random _random;
    Handle<PlayerCharacter> _target;
    double _alert_left = 0, _fire_left = 0, _sight_scale = 1;

private:
    void _look_for_players();
    void _pursue(double seconds);
    void _post(double seconds);
    void _patrol(double seconds);
    void _medic(double seconds);
    void _throw_things(double seconds);
    void _shoot(PlayerCharacter& player);
    void _look_around(double seconds);
    void _walk_along(double goal_arc, double speed, double seconds, const Vector3* toward = nullptr);
    bool _is_blocked(Vector3 direction, float length) const;
    float _lane_of(Vector3 place) const;
    void _find_cover();

    std::string _role;
    double _arc = 0;
    bool _is_active = false;
    std::optional<Vector3> _last_seen;
    Handle<PlayerCharacter> _pursued;

    // A post's place, and how it looks round its cover
    std::optional<Vector3> _home;
    Vector3 _peek;
    bool _is_cover_tall = false, _is_peeking = false, _was_scanning = false;

    double _from, _to, _lateral, _home_yaw; // a patrol's beat
    int _way = 1;
    double _speed = 0, _strafe_way = 0, _look_yaw = 0, _avoid_side = 1;
    Vector3 _avoid_direction, _last_place;
    Vector3 _next_place; // on its way along the corridor

    // Seconds left
    double _active_left = 0, _perceive_left = 0, _stand_left = 0, _hide_left = 0, _scan_left = 0, _engaged = 0,
           _pause = 0, _walk_left = 5, _strafe_left = 0, _look_left = 0, _avoid_left = 0, _plan_left = 0,
           _stuck_check_left = 1.2, _heal_left = 0, _grenade_left = 6, _smoke_left = 14, _shock_left = 5;
};
