#pragma once

#include "game/maps/dungeon/dungeon_mind.h"

// The end boss: changes its weapon again and again, keeps away from whoever comes close, and hits the harder the
// farther its target is.
class BossMind : public DungeonMind {
public:
    BossMind(DungeonGuard& guard, DungeonWorld& dungeon);

    void step(double seconds) override;
    int steps_between() const override;
    void reset();

    static double hit_chance(double distance);
    static int damage(int base, double distance);

    static constexpr double SLOW_TIME = 4; // after a pistol's hit

private:
    enum Weapon { RIFLE, PISTOL, SHOCK, BEAM, BALLS, GRENADE, WEAPONS };
    void _announce_health();
    void _choose_weapon(double seconds);
    void _choose_target(double seconds);
    void _keep_away(double seconds);
    void _hunt(double seconds);
    void _attack(double seconds);
    void _fire(int base_damage, int kind);
    void _throw_ball();
    Vector3 _best_hiding_spot();

    int _weapon = RIFLE, _focus = 0, _pulses = 0;
    bool _is_weapon_forced = false; // by a developer, for all fights
    bool _is_target_seen = false, _has_told_half = false, _has_told_critical = false;
    std::optional<Vector3> _hiding_spot;
    double _weapon_left = 0, _target_left = 0, _look_left = 0, _flee_left = 0, _blast_left = 3, _grenade_left = 1.5,
           _pulse_left = 0;
};
