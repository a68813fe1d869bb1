#include "game/core/graphics_settings.h"

#include "files/content.h"
#include "files/ini.h"
#include "files/setting_rows.h"
#include "render/render_settings.h"
#include "render/visual.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/device.h"
#include "system/display.h"

#include <algorithm>

namespace {

constexpr const char* FILE_NAME = "graphics.cfg";

// Of the small boards
constexpr int PI_RENDER_HEIGHT = 540;
constexpr float PI_FAR = 250, PI_LIGHT_FADE = 15;
constexpr double PI_VEGETATION = 60, PI_CLOUDS = 0.15;

const SettingRows<GraphicsSettings> ROWS = {
    {"quality", &GraphicsSettings::quality, 0, 3},
    {"show_fps", &GraphicsSettings::show_fps},
    {"auto_scale", &GraphicsSettings::auto_scale},
    {"test_state", &GraphicsSettings::test_state, 0, 3},
    {"render_scale", &GraphicsSettings::render_scale, -1, 1},
    {"fps_limit", &GraphicsSettings::fps_limit},
    {"vegetation_distance", &GraphicsSettings::vegetation_distance, GraphicsSettings::VEGETATION_MIN,
        GraphicsSettings::VEGETATION_MAX},
    {"detailed_vegetation", &GraphicsSettings::detailed_vegetation},
    {"display_mode", &GraphicsSettings::display_mode, 0, 2},
    {"cloud_amount", &GraphicsSettings::cloud_amount, 0, 1},
    {"head_bob", &GraphicsSettings::head_bob, -1, 1},
    {"move_inertia", &GraphicsSettings::move_inertia},
};

} // namespace

const GraphicsSettings::Step GraphicsSettings::STEPS[7] = {
    {"Sparsam", LOW, 450, 40, 0.0},
    {"Niedrig", LOW, 540, 60, 0.15},
    {"Niedrig+", LOW, 720, 80, 0.3},
    {"Mittel", MEDIUM, 720, 100, 0.5},
    {"Mittel+", MEDIUM, 1080, 150, 0.5},
    {"Hoch", HIGH, 1080, 200, 0.5},
    {"Maximal", HIGH, 0, 300, 0.5},
};

GraphicsSettings::GraphicsSettings(Tree& tree) : _tree(tree)
{
    if (const IniFile file = read_ini(user_path(FILE_NAME))) {
        ROWS.read(file.sections.record("graphics"), *this);
    } else if (is_pi()) {
        vegetation_distance = PI_VEGETATION;
        cloud_amount = PI_CLOUDS;
    }
    const std::string wanted = tree.keep<CommandLine>().text("quality"); // for pictures
    quality = wanted == "low" ? LOW : wanted == "medium" ? MEDIUM : wanted == "high" ? HIGH : quality;
}

void GraphicsSettings::save_settings() const { write_ini(user_path(FILE_NAME), {{"graphics", ROWS.written(*this)}}); }

// What the device can bear

bool GraphicsSettings::is_pi() const
{
    if (_tree.keep<Device>().is_mobile)
        return false;
#if defined(__aarch64__) && defined(__linux__)
    return true;
#else
    return _tree.keep<CommandLine>().has("pi");
#endif
}

bool GraphicsSettings::is_weak_device() const { return _tree.keep<Device>().is_mobile || is_pi(); }

GraphicsSettings::Quality GraphicsSettings::effective_quality() const
{
    return quality != AUTO ? quality : is_weak_device() ? LOW : HIGH;
}

double GraphicsSettings::effective_render_scale() const
{
    if (render_scale > 0)
        return render_scale;
    if (is_pi())
        return std::clamp(double(PI_RENDER_HEIGHT) / std::max(_tree.keep<Display>().height, 1), 0.25, 1.0);
    return _tree.keep<Device>().is_mobile ? 0.7 : 1;
}

int GraphicsSettings::effective_fps_limit() const { return fps_limit >= 0 ? fps_limit : is_weak_device() ? 30 : 0; }

double GraphicsSettings::effective_head_bob() const
{
    return head_bob >= 0 ? head_bob : _tree.keep<Device>().is_mobile ? 0 : 1;
}

// Taking effect

void GraphicsSettings::apply()
{
    const Quality level = effective_quality();
    RenderSettings& picture = _tree.keep<RenderSettings>();
    picture.quality = static_cast<RenderSettings::Quality>(level - LOW);
    picture.scale = float(std::clamp(effective_render_scale(), 0.3, 1.0));
    picture.farthest = level == HIGH ? 0 : is_pi() ? PI_FAR : level == LOW ? 350 : 800;
    picture.light_distance = level == HIGH ? 0 : is_pi() ? PI_LIGHT_FADE : level == LOW ? 20 : 45;
    picture.fog_factor = is_weak_device() ? 0.1f : 0.05f;
    _tree.keep<Display>().most_frames = effective_fps_limit();
}

static void show_vegetation(Visual& visual, double distance)
{
    const double factor = visual.marks().number("veg_factor", 1);
    visual.to = float(distance * factor);
    visual.fade = factor < 0.5 ? 0 : visual.to * 0.1f; // else trees and flower beds leap up before who runs
}

void GraphicsSettings::apply_vegetation()
{
    for (Visual& visual : _tree.root().all(VEGETATION_VIEW))
        show_vegetation(visual, vegetation_distance);
}

void GraphicsSettings::mark_vegetation(Visual& visual, double factor)
{
    visual.marks().set("veg_factor", factor);
    visual.join(VEGETATION_VIEW);
    if (visual.is_in_world())
        show_vegetation(visual, visual.tree().keep<GraphicsSettings>().vegetation_distance);
}

void GraphicsSettings::apply_step(int index)
{
    const Step& step = STEPS[std::clamp(index, 0, int(std::size(STEPS)) - 1)];
    quality = step.quality;
    const int lines = std::max(_tree.keep<Display>().height, 1);
    render_scale = step.height <= 0 ? 1 : std::clamp(double(step.height) / lines, 0.25, 1.0);
    vegetation_distance = step.vegetation;
    cloud_amount = step.clouds;
    apply();
    apply_vegetation();
}

Record GraphicsSettings::snapshot() const
{
    return {{"quality", quality}, {"render_scale", render_scale}, {"fps_limit", fps_limit},
        {"vegetation", vegetation_distance}, {"clouds", cloud_amount}};
}

void GraphicsSettings::restore(const Record& values)
{
    quality = static_cast<Quality>(values.whole("quality"));
    render_scale = values.number("render_scale");
    fps_limit = values.whole("fps_limit");
    vegetation_distance = values.number("vegetation");
    cloud_amount = values.number("clouds");
}

// Window

void GraphicsSettings::apply_display()
{
    const CommandLine& line = _tree.keep<CommandLine>();
    const bool has_own_size = line.has("windowed") || line.has("resolution") || line.has("size") || line.has("shot")
        || line.has("shots") || line.has("developer");
    if (!_tree.keep<Device>().is_mobile && !has_own_size)
        _tree.keep<Display>().mode = static_cast<Display::Mode>(display_mode);
}

void GraphicsSettings::toggle_display()
{
    display_mode = display_mode == WINDOWED ? FULLSCREEN : WINDOWED;
    apply_display();
    save_settings();
}
