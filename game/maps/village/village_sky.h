#pragma once

#include "base/shared.h"
#include "scene/node3d.h"
#include "scene/signal.h"

struct Material;

// The comet festival of 1862: on 10 August after dark, or for a while when a quest asks for it; with shooting stars.
// Each machine with a display has its own.
class VillageSky : public Node3D {
public:
    VillageSky();

    void start_fest(double seconds); // never shortens one that runs
    bool fest_active() const { return _is_on; }
    Signal<bool> fest_changed;

private:
    void frame(double seconds) override;
    void _launch(Vector3 eye, double darkness);

    Shared<Material> _streak;
    double _fest_left = 0, _until_star = 0, _until_date = 0;
    bool _is_date = false, _is_on = false;
};
