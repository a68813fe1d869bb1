#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

// Waits for a button, a trigger or a stick of any controller.
class GamepadCapture : public Layer {
public:
    enum Mode { BUTTONS, STICKS };
    explicit GamepadCapture(std::string title, Mode mode = BUTTONS, std::vector<int> ignored_axes = {});

    Signal<std::string, bool> chosen; // the binding, empty for none; and whether it was cancelled

    bool key(const Key&) override;

private:
    void ready() override;
    void _finish(const std::string& binding, bool cancelled);

    Mode _mode;
    std::vector<int> _ignored_axes;
};
