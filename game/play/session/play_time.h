#pragma once

#include "scene/signal.h"

// The game on a server: runs from the first player's arrival until the last one has left.
class PlayTime : public Node {
public:
    PlayTime() : Node("PlayTime") {}

    static constexpr float FALL_LIMIT_Y = -150; // who is below it has fallen out of the world

    bool is_running() const { return _is_running; }
    void begin();
    Signal<> began;
    void reset(); // back to an empty map
    Signal<> ended;

private:
    void step(double seconds) override;
    void _rescue_fallen_players();

    bool _is_running = false;
    double _fall_check = 0;
};
