#pragma once

#include "base/random.h"
#include "math/vector3.h"
#include "scene/node.h"

#include <unordered_map>

class PlayerCharacter;

// Plays a client by itself, through the same actions as a person at the keyboard: for load, for the line's quality and
// for how smoothly others move. `--bot=dicht` stays near its start, `--bot=weit` runs far.
class TestBot : public Node {
public:
    TestBot(const std::string& mode, std::string name);

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    bool _find_player();
    void _release();
    void _walk(double seconds);
    void _act(double seconds);
    void _turn_by(double angle);
    void _choose_way();
    void _stay_near();
    void _notice_walls(double seconds);
    void _tell();
    void _tell_smoothness();

    const bool _runs_far;
    const std::string _bot;
    Random _random;
    Handle<PlayerCharacter> _player;
    Vector3 _start, _stuck_place;
    float _furthest = 0;

    // Seconds left
    double _turn = 0, _walk_left = 0, _pause = 0, _shoot = 0, _next_shot = 6, _next_jump = 3, _stuck = 2,
           _until_tell = 10;
    double _turn_speed = 0; // radians a second

    std::unordered_map<int, Vector3> _told_places; // by peer

    bool _measures = false;
    double _until_measured = 25;
    std::unordered_map<int, Vector3> _last_places;
    std::vector<double> _steps; // of others, a picture each
};
