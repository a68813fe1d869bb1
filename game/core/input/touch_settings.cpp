#include "game/core/input/touch_settings.h"

#include "files/content.h"
#include "files/ini.h"
#include "game/core/input/actions.h"
#include "input/input.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/device.h"
#include "system/display.h"

#include <algorithm>
#include <cmath>

static constexpr const char* FILE_NAME = "touch.cfg";

// A size of 0 or "nan", written by hand, would leave no window to correct it in.
static double sane(double value, double least, double most, double otherwise)
{
    return std::isfinite(value) ? std::clamp(value, least, most) : otherwise;
}

TouchSettings::TouchSettings(Tree& tree) : _tree(tree), _forced(tree.keep<CommandLine>().has("touch"))
{
    const Record touch = read_ini(user_path(FILE_NAME)).sections.record("touch");
    mode = static_cast<Mode>(std::clamp(touch.whole("mode"), 0, 2));
    aim_assist = static_cast<Assist>(std::clamp(touch.whole("aim_assist", 1), 0, 2));
    look_sensitivity = sane(touch.number("look_sensitivity", 1), 0.3, 3, 1);
    gyro_enabled = touch.flag("gyro_enabled", true);
    gyro_sensitivity = sane(touch.number("gyro_sensitivity", 1), 0.3, 3, 1);
    button_scale = sane(touch.number("button_scale", 1), 0.6, 1.6, 1);
    opacity = sane(touch.number("opacity", 0.6), 0.15, 1, 0.6);
    ui_scale = sane(touch.number("ui_scale", 1.5), 1, 2.2, 1.5);
}

void TouchSettings::save_settings() const
{
    write_ini(user_path(FILE_NAME),
        {{"touch",
            Record{{"mode", mode}, {"look_sensitivity", look_sensitivity}, {"gyro_enabled", gyro_enabled},
                {"gyro_sensitivity", gyro_sensitivity}, {"aim_assist", aim_assist}, {"button_scale", button_scale},
                {"opacity", opacity}, {"ui_scale", ui_scale}}}});
}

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
