#pragma once

#include "game/people/enemies/street_enemy.h"

class CharacterFigure;
class DungeonMind;
class Skeleton;

// Who guards the dungeon: people with looks of their own, and the end boss. What they want lies in their mind.
class DungeonGuard : public StreetEnemy {
public:
    explicit DungeonGuard(const Record& record);
    ~DungeonGuard() override;

    const std::string role; // "posten", "streife", "sanitaeter" or "boss"
    const std::string display_name;
    const std::string look;
    const int hold;
    const float girth;
    const Color body, visor; // the boss's
    const double patrol_from, patrol_to;
    const float lateral, home_yaw;
    const bool has_shock_rifle, is_thrower;

    bool is_boss() const { return role == "boss"; }
    DungeonMind* dungeon_mind() const { return _own_mind; } // server
    double pistol_slow_left = 0;                            // a pistol's hit slows the boss
    void show_shot();                                       // on machines with a display

private:
    void ready() override;
    void frame(double seconds) override;
    void build_figure() override; // of the boss; the others' is built when it is its turn
    void _dress();
    void act(double seconds) override;
    Owned<EnemyBrain> make_mind() override;
    void push(Vector3 direction, double speed, double seconds) override;
    int damage_taken(int amount) const override;
    void was_killed(const std::vector<int>& hitters) override;
    void take_shot(const Shot& shot) override;
    void was_hurt() override;
    void end(PlayerCharacter* killer) override;
    bool growls() const override { return false; }
    std::string title() const override { return display_name.empty() ? StreetEnemy::title() : display_name; }
    bool _is_its_turn() const; // to get a figure
    bool _may_be_seen() const;
    const char* _voice() const;

    DungeonMind* _own_mind = nullptr;
    Handle<CharacterFigure> _figure;
    Handle<Skeleton> _skeleton; // its own
    const Record _clothes;
    Vector3 _last_place, _way; // metres a second, as its legs show it
    int _step_count;
    double _waited = 0, _dressed_for = 0;
    double _last_cry = -100, _until_sight = 0;
    double _aim_left = 0; // after a shot
};
