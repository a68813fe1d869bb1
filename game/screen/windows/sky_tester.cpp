#include "game/screen/windows/sky_tester.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather_view.h"
#include "game/core/game_world.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "render/render_settings.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/main_loop.h"

#include <algorithm>
#include <cmath>

static constexpr double MESSAGE_SECONDS = 3;

SkyTester::SkyTester(double top) : Node("SkyTester"), _top(top) {}

void SkyTester::ready()
{
    _day = world_of(*this).part<DayCycle>();
    _weather = world_of(*this).part<Weather>();
    if (!_day || !_weather || !_weather->view())
        return;
    _hour_message.label = &add<Layer>(100).add<Label>().pin({0, 0}, 16, _top).outline(6);
    _weather_message.label = &add<Layer>(90).add<Label>().pin({0, 0}, 16, 110).outline(6);
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        return event.kind == InputEvent::KEY && event.phase == InputEvent::DOWN && !event.repeat && _takes(event.code);
    });
    const CommandLine& line = tree().keep<CommandLine>();
    const int kind = weather_kind_named(lower_case(line.text("weather")));
    if (kind >= 0 || line.has("weather-cover")) {
        Weather::State state = _weather->view()->now();
        if (kind >= 0)
            _choose(state, kind);
        state.cover = static_cast<float>(clamp(line.number("weather-cover", state.cover), 0.0, 1.0));
        _weather->view()->show_at_once(state);
    }
    if (line.has("weather-shot"))
        _take_pictures(line.text("weather-shot"));
}

void SkyTester::Message::show(const std::string& text)
{
    label->text(text);
    left = MESSAGE_SECONDS;
}

void SkyTester::frame(double seconds)
{
    for (Message* message : {&_hour_message, &_weather_message})
        if (message->left > 0 && (message->left -= seconds) <= 0)
            message->label->text("");
}

bool SkyTester::_takes(int key)
{
    const auto say = [this](const std::string& text) { _weather_message.show(text); };
    Weather::State state = _weather->view()->now();
    const int kind = static_cast<int>(kind_of(state.sky));
    switch (key) {
    case Keys::F9:
        _day->set_test_index((_day->test_index() + 1) % static_cast<int>(_day->test_modes.size()));
        _hour_message.show("Tageszeit (Test, F9): " + _day->test_modes[static_cast<std::size_t>(_day->test_index())]);
        return true;
    case Keys::PAGE_DOWN:
    case Keys::PAGE_UP:
        _choose(state, (kind + (key == Keys::PAGE_DOWN ? 1 : WEATHER_KINDS - 1)) % WEATHER_KINDS);
        say(format("Wetter (Test, Bild-ab/Bild-auf): %s", weather_kind(kind_of(state.sky)).name));
        break;
    case Keys::HOME:
    case Keys::END:
        state.cover = clamp(std::round(4 * state.cover + (key == Keys::HOME ? 1 : -1)) / 4, 0.f, 1.f);
        say(format("Schneedecke (Test, Pos1/Ende): %d %%", static_cast<int>(std::round(100 * state.cover))));
        break;
    case Keys::INSERT:
    case Keys::DELETE:
        state.clouds = clamp(std::round(state.clouds + (key == Keys::INSERT ? 1 : -1)), 0.f, 10.f);
        say(format("Wolken (Test, Einfg/Entf): %d von 10", static_cast<int>(std::round(state.clouds))));
        break;
    default: return false;
    }
    _weather->view()->show(state);
    return true;
}

void SkyTester::_choose(Weather::State& state, int kind)
{
    const WeatherKindRow& row = weather_kind(static_cast<WeatherKind>(kind));
    state.sky = row.preset;
    state.clouds = std::max(state.clouds, static_cast<float>(row.least_clouds));
}

Task<> SkyTester::_take_pictures(std::string folder)
{
    co_await after(14); // until everything round the player is there
    tree().keep<RenderSettings>().lacks_nothing = true;
    for (int kind = 0; kind < WEATHER_KINDS; ++kind) {
        Weather::State state{.clouds = 4};
        _choose(state, kind);
        state.cover = state.sky[WeatherSlider::SNOW] > 0;
        state.wet = state.sky[WeatherSlider::RAIN] > 0;
        _weather->view()->show_at_once(state);
        co_await after_frames(8);
        _weather->view()->hold_flash(static_cast<WeatherKind>(kind) == WeatherKind::STORM ? 0.5 : 0);
        const std::string name = lower_case(weather_kind(static_cast<WeatherKind>(kind)).name);
        tree().keep<Display>().save_as = format("%s/spiel_wetter_%d_%s.png", folder, kind, name);
        co_await after_frames(1);
    }
    MainLoop::quit(tree());
}
