#pragma once

#include "game/core/input/gamepad.h"
#include "gui/layer.h"
#include "scene/signal.h"

class Bar;
class Label;

// Learns in three steps where a controller rests and how far it goes.
class GamepadCalibration : public Layer {
public:
    GamepadCalibration();

    Signal<> finished;

    bool key(const Key&) override;

    // What the steps have seen of one axis.
    struct Seen {
        double sum = 0, least = 0, most = 0;
        int count = 0;
        bool has_range = false;
    };
    static PadCalibration::Extents extents_of(const Seen& seen, bool is_trigger);

private:
    void ready() override;
    void frame(double seconds) override;
    void _next_step();

    int _step = 0;
    double _left = 0;
    std::array<Seen, Gamepad::AXES> _seen;
    Label *_title = nullptr, *_text = nullptr, *_values = nullptr;
    Bar* _progress = nullptr;
};
