#pragma once

#include "game/looks/figures/character_figure.h"
#include "game/looks/figures/ground_below.h"
#include "models/skeleton.h"

class BodyMesh;
class FigureHands;
enum class ItemKind;

// Moves a dressed person: clips chosen by what it does, then, on top of the clip's pose, feet on the ground, hips
// turned into a sideways walk, the look up and down, both hands on what is held. The body faces +z, its left is +x.
class PersonAnimator {
public:
    static bool available(); // are there clips?

    PersonAnimator(Skeleton& skeleton, const BodyMesh& body);
    ~PersonAnimator();

    double sole_extra = 0;    // soles below the bare feet
    double idle_scale = 1;    // how fast it breathes while it stands
    bool down_hand_up = true; // who is down raises a hand
    GroundBelow::Lie ground;
    double down_time = 1; // the moment of the kneeling clip that is held

    void update(double seconds, const CharacterFigure::Motion& motion); // before the skeleton's turn in the same frame
    void fire_shot() { _fire_left = 0.6; }
    void show_item(ItemKind item, bool is_there = true); // instead of what one usually holds like this

    // A clip played once, only while it stands idle with empty hands.
    bool play_gesture(std::string_view clip);
    bool is_gesture_running() const { return !_gesture.empty(); }
    Shared<const Clip> clip(std::string_view name) const;
    void add_clip(Shared<const Clip> clip) { _own_clips.push_back(std::move(clip)); }

    double ground_shift() const { return _raise; }
    Vector3 hand() const; // in the skeleton's axes
    Vector3 muzzle() const;
    Vector3 eye() const;

private:
    void _choose_clip();
    void _play(std::string_view name, double rate);
    bool _stands_idle() const;
    void _overlay(double seconds);
    void _stand_on_ground(double seconds);
    void _turn_into_walk();
    void _step_on_ground();
    void _look_up(double pitch);

    Skeleton& _skeleton;
    const BodyMesh& _body;
    Owned<FigureHands> _hands;
    std::vector<Shared<const Clip>> _own_clips;
    std::string _gesture;

    double _speed = 0, _look_pitch = 0, _fire_left = 0;
    bool _crouches = false, _flies = false, _is_down = false, _down_starts = false;
    double _down_share = 0; // of the raised hand
    double _strafe = 0;     // how far the hips turn
    double _raise = 0;      // of the whole body, so that the feet stand on the ground
    bool _was_raised = false;
};
