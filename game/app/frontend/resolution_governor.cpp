#include "game/app/frontend/resolution_governor.h"

#include "game/core/graphics_settings.h"
#include "render/render_settings.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double WINDOW = 3, STEP = 0.05, MIN_SCALE = 0.35;
static constexpr double LOW_SHARE = 0.9, GOOD_SHARE = 0.97; // of the wanted frame rate
static constexpr double GOOD_SECONDS = 12, COOLDOWN = 20;   // before it is raised
static constexpr double NEARLY = 1e-9;

void ResolutionGovernor::frame(double seconds)
{
    const GraphicsSettings& settings = tree().keep<GraphicsSettings>();
    if (!settings.auto_scale || !has_display()) {
        if (_scale >= 0) {
            tree().keep<RenderSettings>().scale = float(std::clamp(settings.effective_render_scale(), 0.3, 1.0));
            _base = _scale = -1;
        }
        return;
    }
    if (_base < 0)
        _base = _scale = settings.effective_render_scale();
    _window_seconds += seconds;
    _since_change += seconds;
    ++_window_frames;
    if (_window_seconds < WINDOW - NEARLY)
        return;
    const double rate = _window_frames / _window_seconds;
    _window_seconds = 0;
    _window_frames = 0;
    const int limit = settings.effective_fps_limit();
    const double wanted = limit > 0 ? limit : 30;
    if (rate < LOW_SHARE * wanted && _scale > MIN_SCALE + NEARLY) {
        _set_scale(std::max(_scale - STEP, MIN_SCALE));
    } else if (rate >= GOOD_SHARE * wanted) {
        _good_seconds += WINDOW;
        if (_good_seconds >= GOOD_SECONDS && _since_change >= COOLDOWN && _scale < _base - NEARLY)
            _set_scale(std::min(_scale + STEP, _base));
    } else {
        _good_seconds = 0;
    }
}

void ResolutionGovernor::_set_scale(double scale)
{
    _scale = scale;
    _good_seconds = _since_change = 0;
    tree().keep<RenderSettings>().scale = float(scale);
}
