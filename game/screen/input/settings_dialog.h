#pragma once

#include "base/function.h"
#include "gui/layer.h"
#include "scene/signal.h"

class DropDown;
class Form;
class GamepadPage;
class Tabs;

// The settings dialog "EINSTELLUNGEN". Every change acts at once; closing saves everything.
class SettingsDialog : public Layer {
public:
    SettingsDialog();

    Signal<> closed;                   // after everything was saved
    Function<bool()> test_performance; // where that can be done; false: not now

    bool key(const Key&) override;

private:
    void enter_world() override;
    void frame(double seconds) override;
    void _add_controls_page(Form& page);
    void _add_display_page(Form& page);
    void _add_graphics_page(Form& page);
    void _add_sound_page(Form& page);
    void _close();

    Tabs* _tabs = nullptr;
    DropDown* _display_mode = nullptr;
};
