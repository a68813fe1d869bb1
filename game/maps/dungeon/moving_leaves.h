#pragma once

#include "scene/node3d.h"
#include "scene/signal.h"

class CapsuleBody;
class StaticBody;

// Two halves of a gate that slide apart. The same command moves them alike on every machine.
class MovingLeaves : public Node3D {
public:
    // Closed, the halves stand `half` metres beside the middle; open, `way` metres further out.
    MovingLeaves(std::string name, float half, float way, double seconds);

    Node3D& left() { return *_leaves[0]; }
    Node3D& right() { return *_leaves[1]; }
    void set_bodies(StaticBody* left, StaticBody* right);

    void move(bool is_open, double delay);               // from where they are
    void put(double share);                              // at once; 0 closed to 1 open
    double progress() const { return _progress; }        // 0 closed to 1 open
    bool is_moving() const { return _seconds_left > 0; } // or about to
    bool has_started() const { return _seconds_left < _length; }
    Signal<> arrived;

private:
    void frame(double seconds) override;
    void _show();
    void _lead_out(CapsuleBody& walker, double seconds);

    Node3D* _leaves[2];
    StaticBody* _bodies[2] = {};
    const float _half, _way;
    const double _full_time;
    double _progress = 0, _from = 0, _to = 0, _delay = 0, _length = 0, _seconds_left = 0;
};
