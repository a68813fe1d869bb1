#pragma once

#include "game/maps/seasonal/silvester_plan.h"
#include "scene/node3d.h"

class DayCycle;

// The fireworks of the whole town round New Year. Every client works out the same launches by itself and shows those
// that are near enough and that its graphics can carry.
class Silvester : public Node3D {
public:
    Silvester();

private:
    void ready() override;
    void frame(double seconds) override;
    void _read_places();
    void _read_test_phase();
    bool _is_active();
    double _now() const;               // seconds of the calendar here
    Moment _moment(double time) const; // when that counts as
    bool _is_night() const;
    void _reckon_ranges();
    void _start(const SilvesterPlan::Launch& launch);

    Handle<DayCycle> _day;
    std::vector<Vector2> _places;
    SilvesterPlan::Settings _settings;
    bool _active = false;
    double _next_check = 0;         // seconds
    std::int64_t _next_second = -1; // to be worked out
    std::vector<SilvesterPlan::Launch> _pending;
    std::vector<Handle<FireworkPiece>> _running[3]; // by size
    double _ranges[3] = {};                         // up to which they are shown, metres
    int _quality = 0;
    double _test_clock = -1;
};
