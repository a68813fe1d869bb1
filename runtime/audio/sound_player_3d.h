#pragma once

#include "audio/playback.h"
#include "scene/node3d.h"

// Heard from its place, the farther the softer.
class SoundPlayer3D : public Node3D, public Playback {
public:
    explicit SoundPlayer3D(std::string name = "Ton") : Node3D(std::move(name)), Playback(static_cast<Node&>(*this)) {}

    double unit_size = 8;     // metres up to which it is heard at its full level; half at twice that
    double max_distance = 80; // silent beyond

    // The factor at a distance. It fades over the last twentieth, so that nobody hears a border.
    static double gain_at(double distance, double unit_size, double max_distance);

private:
    void enter_world() override { _go_on(); }
    void leave_world() override { stop(); }
    Hearing _hearing(Vector3 ears) const override;
};
