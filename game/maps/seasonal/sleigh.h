#pragma once

#include "game/maps/seasonal/light_chain_settings.h"
#include "game/maps/seasonal/sleigh_route.h"
#include "net/wire_types.h"
#include "scene/node3d.h"

class DayCycle;
class SleighTrain;

// Drives round the town in Advent, at walking pace, with two seats for people from quests.
class Sleigh : public Node3D {
public:
    Sleigh();

    bool is_active() const { return _is_active; }
    double distance_now() const; // metres on its round
    void hold();                 // server: somebody talks to a rider

    // May that person be talked to today? Days as "06.12., 24.12."; none means every day.
    bool day_allowed(const std::string& days) const;

    // On the road at a place of the round: x ahead, y up, z to the right.
    Transform frame_at(double metres) const;

    static constexpr double PAIRS_AHEAD[] = {2.7, 5.0, 7.3, 9.6}; // metres from the sleigh to its reindeer

private:
    void ready() override;
    void leave_world() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void _look();
    void _seat_riders();
    void _push_player();

    struct State {
        RunningTime driven; // seconds of this round
    } _state;
    SleighHold _hold;
    SleighRoute _route;
    Handle<DayCycle> _day;
    LightChainSettings _settings;
    bool _is_active = false;
    SleighTrain* _train = nullptr; // what is seen of it
};
