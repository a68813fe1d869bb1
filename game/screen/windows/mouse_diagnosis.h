#pragma once

#include "scene/task.h"

class PlayerControls;
class Layer;

// For developers, when a window doesn't hear the mouse: Backspace tells who gets it, in the log and as notices.
class MouseDiagnosis : public Node {
public:
    MouseDiagnosis(const PlayerControls& controls, Layer& hud);

private:
    void ready() override;
    Task<> _run();

    const PlayerControls& _controls;
    Layer& _hud;
};
