#include "game/app/frontend/fps_overlay.h"

#include "base/text.h"
#include "game/core/graphics_settings.h"
#include "gui/label.h"
#include "input/input.h"
#include "input/keys.h"
#include "render/render_settings.h"
#include "scene/tree.h"
#include "system/display.h"

#include <algorithm>

FpsOverlay::FpsOverlay() : Layer(98, "FpsAnzeige")
{
    add(_figures).font(18).color({0.7, 1, 0.7}).outline(5, BLACK).pin(At::TOP_RIGHT, -12, 8);
}

void FpsOverlay::ready()
{
    tree().keep<Input>().listen(*this, Input::BEFORE_INTERFACE, [this](const InputEvent& event) {
        if (!event.is_key(Keys::F3))
            return false;
        GraphicsSettings& settings = tree().keep<GraphicsSettings>();
        settings.show_fps = !settings.show_fps;
        settings.save_settings();
        return true;
    });
}

void FpsOverlay::frame(double seconds)
{
    visible(tree().keep<GraphicsSettings>().show_fps);
    if (!is_visible() || (_until_next -= seconds) > 0)
        return;
    _until_next = 0.25;
    const Display& display = tree().keep<Display>();
    const double scale = tree().keep<RenderSettings>().scale, rate = display.frames_per_second;
    _figures->text(format("%.0f FPS  %.1f ms  3D %dx%d (%.2f)", rate, 1000 / std::max(rate, 1.0),
        int(display.width * scale), int(display.height * scale), scale));
}
