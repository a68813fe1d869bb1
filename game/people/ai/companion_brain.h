#pragma once

#include "game/people/bots/ghost_habits.h"
#include "game/people/bots/ghost_legs.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/player/player_character.h"

// The mind of Zorize, whom a player has called: she stays near, shoots at whoever is after them, looks her friend in
// the eyes now and then, and says goodbye when her time is up. Nothing hurts her for long.
class CompanionBrain : public PlayerBrain {
public:
    CompanionBrain(PlayerCharacter& player, PlayerCharacter& owner, GhostManager& ghosts, double stay);

    double time_left() const;                 // nothing while she leaves
    bool is_done() const { return _is_done; } // she wants to vanish

    static constexpr float APPEAR_DISTANCE = 1.8f, VOICE_DISTANCE = 40;

private:
    enum Mode { FOLLOW, EYE_GO, EYE_LOOK, LEAVE };
    void update(PlayerCharacter& player, double seconds) override;
    void was_hit() override;
    bool is_protected() const override { return _pain_left > 0 || _grace_left > 0; }

    void _think();
    void _look_for_target();
    bool _catch_up(double distance);
    void _follow(double distance);
    void _choose_fight_goal(double distance);
    void _choose_follow_goal(double distance);
    void _meet_eyes(double distance);
    void _go(Vector3 place, float stop);
    void _begin_leave();
    void _walk(double seconds);
    void _use_pistol(double seconds);
    void _shoot(Vector3 chest);
    Vector3 _behind_owner() const; // a direction

    GhostSelf _self;
    GhostSight _sight{_self};
    GhostLegs _legs{_self};
    Sidestep _sidestep;
    Glances _glances;
    Spurts _spurts;
    Handle<PlayerCharacter> _owner;

    Mode _mode = FOLLOW;
    const double _stay;
    double _age = 0, _think_left = 0;
    bool _is_done = false;
    Handle<CapsuleBody> _target; // in sight
    std::optional<Vector3> _goal;
    float _stop = 1;
    bool _is_chasing = false, _was_fighting = false;
    double _glance_left = 0;
    double _eye_wait, _mode_left = 0;
    int _eye_side = 1;
    double _pain_left = 0, _grace_left = 0;
    int _magazine;
    double _shot_left = 0, _reload_left = 0;
};
