#pragma once

#include "audio/playback.h"
#include "scene/node.h"

// Heard alike everywhere: music, weather, the interface.
class SoundPlayer : public Node, public Playback {
public:
    explicit SoundPlayer(std::string name = "Ton") : Node(std::move(name)), Playback(static_cast<Node&>(*this)) {}

private:
    void enter_world() override { _go_on(); }
    void leave_world() override { stop(); }
    Hearing _hearing(Vector3) const override { return {}; }
};
