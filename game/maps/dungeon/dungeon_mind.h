#pragma once

#include "base/random.h"
#include "game/maps/dungeon/guard_arms.h"
#include "game/maps/dungeon/guard_legs.h"
#include "game/people/enemies/street_enemy.h"
#include "math/vector3.h"
#include "scene/handle.h"

#include <optional>
#include <string>
#include <vector>

class DungeonGuard;
class DungeonWorld;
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
    virtual int steps_between() const; // fewer decisions for those whom nobody sees

protected:
    bool _can_see(const PlayerCharacter& player) const;
    std::vector<PlayerCharacter*> _hostile_players() const; // alive, and not hidden or safe

    DungeonGuard& _guard;
    DungeonWorld& _dungeon;
    Random _random;
    GuardLegs _legs{_guard, _dungeon, _random};
    GuardArms _arms{_guard, _dungeon, _random};
    Handle<PlayerCharacter> _target;
    double _alert_left = 0, _sight_scale = 1;

private:
    static bool _is_prey(const PlayerCharacter& player);
    void _look_for_players();
    void _pursue(double seconds);
    void _post(double seconds);
    void _patrol(double seconds);
    double _round(double arc);
    void _medic(double seconds);
    bool _can_heal(const StreetEnemy& comrade) const; // near, and nothing in between
    void _look_around(double seconds);
    void _find_cover();

    std::string _role;
    bool _is_active = false;
    std::optional<Vector3> _last_seen;
    Handle<PlayerCharacter> _pursued;

    // A post's place, and how it looks round its cover
    std::optional<Vector3> _home;
    Vector3 _peek;
    bool _is_cover_tall = false, _is_peeking = false, _was_scanning = false;

    double _from, _to, _home_yaw; // a patrol's beat
    int _way = 1;
    double _look_yaw = 0;

    // Seconds left
    double _active_left = 0, _perceive_left = 0, _stand_left = 0, _hide_left = 0, _scan_left = 0, _engaged = 0,
           _pause = 0, _walk_left = 5, _look_left = 0, _heal_left = 0;
};
