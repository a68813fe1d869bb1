#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

class SettingsDialog;

// Resume, settings, leave. The game goes on meanwhile.
class PauseMenu : public Layer {
public:
    PauseMenu();

    Signal<> resume_requested, leave_requested, settings_changed;

    bool key(const Key&) override;

private:
    void enter_world() override;
    void _open_settings();

    Handle<SettingsDialog> _settings;
    bool _is_built = false;
};
