#pragma once

#include "scene/signal.h"

// The game on a server: runs from the first player's arrival until the last one has left.
class Encounter : public Node {
public:
    Encounter() : Node("Encounter") {}

    bool is_running() const { return _is_running; }
    void begin();
    Signal<> began;
    void reset(); // back to an empty map

private:
    bool _is_running = false;
};
