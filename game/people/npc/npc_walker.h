#pragma once

#include "base/random.h"
#include "math/vector3.h"
#include "scene/node.h"

#include <optional>

class DayCycle;
class PlayerCharacter;
class QuestNpc;

// Takes an NPC for walks round its place. It stops for people, keeps out of walls, and at night it rests: children lie
// down beside whom they belong to. Server only.
class NpcWalker : public Node {
public:
    explicit NpcWalker(QuestNpc& npc);
    void listen_to(PlayerCharacter& player); // stays for a while, unless that one leaves

private:
    void ready() override;
    void step(double seconds) override;
    void _wait(double from, double below);
    void _stand(double seconds);
    void _choose_target();
    Vector3 _wish();
    void _walk(double seconds);
    void _go_to_rest();
    void _lie_down(double seconds);

    struct Passer {
        Vector3 way; // to them
        double distance = 1e9;
    };
    Passer _nearest_player() const;
    double _pace(double share) const; // m/s
    void _turn(double yaw, double seconds);
    void _move(Vector3 way);
    Vector3 _on_ground(Vector3 point, float from) const; // looks down from so far above it
    bool _is_clear(Vector3 point) const;

    enum State { WAITS, WALKS, GOES_TO_REST, RESTS };
    QuestNpc& _npc;
    const double _radius;
    Random _random;
    Handle<DayCycle> _day;
    Handle<PlayerCharacter> _partner;
    State _state = WAITS;
    Vector3 _home, _target;
    double _wait_left = 0, _stuck = 0, _speed = 0, _yaw = 0, _bed_yaw = 0, _darkness = 0, _listen_left = 0;
    std::optional<double> _test_darkness; // QOVAR_NPC_NIGHT=1 sends everybody to bed, 0 keeps them up
    bool _lies = false;
};
