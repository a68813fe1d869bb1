#pragma once

#include "game/play/combat/ctf_point.h"

#include <map>

class Label;
class SpawnRoot;
struct CtfMarks;

// The game of the capture points: the server looks four times a second who stands where, gives the points of a round
// back, and lets people come back to life at those of their faction. Whoever takes one sees how long it still lasts.
class CtfManager : public Node {
public:
    CtfManager();

    void server_start();
    void server_reset_all();
    // Where somebody of that faction comes back who fell at `from`: nothing when its own marker is nearer.
    const CtfPoint* spawn_for(int team, Vector3 from, Vector3 team_spawn) const;

private:
    void ready() override;
    void frame(double seconds) override;
    void _place_points();
    void _tick();
    void _announce(const CtfPoint& point);
    void _show_progress(const std::vector<CtfPoint::Visitor>& visitors);
    void _client_progress(std::string point, double left, bool is_contested);

    SpawnRoot& _points;
    bool _is_started = false;

    struct Known { // of a player
        int health;
        bool sees_progress = false;
    };
    std::map<int, Known> _players;
    double _until_tick = 0, _until_progress = 0;

    Label* _progress = nullptr; // with a display
};
