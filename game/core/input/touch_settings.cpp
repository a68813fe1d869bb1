#include "game/core/input/touch_settings.h"

#include "files/content.h"
#include "files/ini.h"
#include "files/setting_rows.h"
#include "game/core/input/actions.h"
#include "input/input.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/device.h"
#include "system/display.h"

static constexpr const char* FILE_NAME = "touch.cfg";

// A size of 0 or "nan", written by hand, would leave no window to correct it in.
static const SettingRows<TouchSettings> ROWS = {
    {"mode", &TouchSettings::mode, 0, 2},
    {"look_sensitivity", &TouchSettings::look_sensitivity, 0.3, 3},
    {"gyro_enabled", &TouchSettings::gyro_enabled},
    {"gyro_sensitivity", &TouchSettings::gyro_sensitivity, 0.3, 3},
    {"aim_assist", &TouchSettings::aim_assist, 0, 2},
    {"button_scale", &TouchSettings::button_scale, 0.6, 1.6},
    {"opacity", &TouchSettings::opacity, 0.15, 1},
    {"ui_scale", &TouchSettings::ui_scale, 1, 2.2},
};

TouchSettings::TouchSettings(Tree& tree) : _tree(tree), _forced(tree.keep<CommandLine>().has("touch"))
{
    ROWS.read(read_ini(user_path(FILE_NAME)).sections.record("touch"), *this);
}

void TouchSettings::save_settings() const { write_ini(user_path(FILE_NAME), {{"touch", ROWS.written(*this)}}); }

bool TouchSettings::is_mobile_device() const { return _tree.keep<Device>().is_mobile; }

bool TouchSettings::active() const
{
    return mode == Mode::ON || (mode == Mode::AUTO && (_forced || is_mobile_device()));
}

double TouchSettings::assist_strength() const { return static_cast<int>(aim_assist) * 0.5; }

void TouchSettings::apply()
{
    const bool on = active();
    _tree.keep<Display>().interface_zoom = on ? ui_scale : 0;
    Input& input = _tree.keep<Input>();
    input.mouse_touches(on && !is_mobile_device());
    for (const Action* action : {&SHOOT, &ALT_FIRE}) { // a finger on the picture must not shoot
        std::vector<Binding> bindings = input.bindings(*action);
        std::erase_if(bindings, [](const Binding& binding) { return binding.kind == Binding::MOUSE; });
        if (!on)
            for (const Binding& usual : action->usual())
                if (usual.kind == Binding::MOUSE)
                    bindings.push_back(usual);
        input.bind(*action, std::move(bindings));
    }
}
