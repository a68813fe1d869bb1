#pragma once

#include "gui/layer.h"

class Camera;
class Drone;
class SoundPlayer;

// How long one drone has been held in the sight, and how fast it blinks and beeps by now.
struct DroneLock {
    double held = 0;  // seconds
    double phase = 0; // in beeps

    void hold(double seconds, double needed);
    bool is_lit() const; // the first half of each beep
};

// Lies over the view while the launcher is aimed. It marks all camera drones in view, friend or foe, and locks on the
// one that stays nearest to the middle.
class AntiDroneSight : public Layer {
public:
    AntiDroneSight();

    int locked_peer() const; // whose drone it is locked on; 0: none yet

    static constexpr double EDGE_MARGIN = 0.1; // of the picture: nothing is locked there
    static int nearest_to_middle(const std::vector<Vector2>& points, Vector2 picture); // -1: none

    // What it draws, `at` the drone: the one it holds, another one (`own` keeps them out of step), the middle.
    static void draw_locked(
        Painter& painter, Vector2 at, Vector2 picture, const DroneLock& lock, double needed, double distance);
    static void draw_found(Painter& painter, Vector2 at, Vector2 picture, double time, int own);
    static void draw_cross(Painter& painter, Vector2 picture);

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void draw(Painter& painter) override;
    void _look_for_drones(const Camera& camera);

    std::vector<Handle<Drone>> _seen;
    Handle<Drone> _candidate;
    DroneLock _lock;
    double _needed = 15; // seconds
    double _until_look = 0;
    bool _was_lit = false;
    SoundPlayer &_tone, &_beep;
};
