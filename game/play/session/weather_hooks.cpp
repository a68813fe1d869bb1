#include "game/play/session/weather_hooks.h"

#include "base/calendar.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather.h"
#include "game/core/environment/weather_plan.h"
#include "game/core/environment/weather_service.h"
#include "game/core/game_world.h"
#include "script/lua_script.h"

namespace {

Record by_key(const WeatherSliders& sliders) // a slider below 0 isn't set and stays out
{
    Record record;
    for (std::size_t i = 0; i < sliders.size(); ++i)
        if (sliders[i] >= 0)
            record.set(SLIDER_KEYS[i], sliders[i]);
    return record;
}

WeatherSliders from_keys(const Record& record)
{
    WeatherSliders sliders{};
    for (std::size_t i = 0; i < sliders.size(); ++i)
        sliders[i] = static_cast<float>(record.number(SLIDER_KEYS[i]));
    return sliders;
}

Value planned(const std::string& text, double unix)
{
    const WeatherPlan plan = WeatherPlan::parse(text);
    const WeatherPlan::Result result = plan.evaluate(local_moment(unix));
    Record answer{{"wetter", result.kind}, {"wolken", result.clouds}, {"boden", result.ground},
        {"menge", result.amount}, {"regler", by_key(result.sliders)}, {"bewoelkung", result.cloud_percent},
        {"nass", result.wet_percent}, {"decke", result.cover_percent}, {"quelle_wetter", result.kind_source},
        {"quelle_wolken", result.clouds_source}, {"quelle_boden", result.ground_source}};
    Array errors;
    for (const std::string& error : plan.errors)
        errors.append(error);
    answer.set("fehler", errors);
    return answer;
}

Value reading(const WeatherService& service)
{
    Record answer{{"fehler", service.last_error()}, {"gefragt", service.last_attempt()}};
    if (const WeatherService::Reading now = service.current()) {
        answer.set("regler", by_key(now.sky));
        answer.set("wolken", now.clouds);
        answer.set("text", now.text);
        answer.set("quelle", now.source);
    }
    return answer;
}

} // namespace

void offer_weather(LuaScript& script, Node& owner)
{
    auto weather = [&owner]() -> Weather& { return *world_of(owner).part<Weather>(); };
    auto pin = [](const Value& value) { return value.is(Value::NOTHING) ? -1 : value.number(); };

    script.offer("weather", [weather](const Array&) -> Value {
        const Weather::State& state = weather().state();
        const GroundWeather& ground = weather().ground();
        return Record{{"art", static_cast<int>(kind_of(state.sky))}, {"regler", by_key(state.sky)},
            {"wolken", state.clouds}, {"decke", ground.cover}, {"nass", ground.wet}};
    });
    script.offer("set_weather", [weather, pin](const Array& a) {
        weather().server_apply(from_keys(a[0].record()), a[1].number(), pin(a[2]), pin(a[3]));
        return Value();
    });
    script.offer("set_ground", [weather](const Array& a) {
        weather().set_server_state(a[0].number(), a[1].number());
        return Value();
    });
    script.offer("set_weather_tempo", [weather](const Array& a) {
        weather().set_server_tempo(a[0].number());
        return Value();
    });
    script.offer("set_season", [&owner](const Array& a) {
        world_of(owner).part<DayCycle>()->set_season(a[0].number());
        return Value();
    });

    script.offer("weather_kind", [](const Array& a) -> Value {
        const WeatherKindRow& row = weather_kind(static_cast<WeatherKind>(a[0].whole()));
        return Record{{"name", row.name}, {"regler", by_key(row.preset)}, {"wolken", row.least_clouds}};
    });
    script.offer("least_clouds", [](const Array& a) -> Value { return least_clouds(from_keys(a[0].record())); });
    script.offer("weather_plan",
        [](const Array& a) { return planned(a[0].text(), a[1].is(Value::NOTHING) ? unix_time() : a[1].number()); });
    script.offer("weather_plan_template", [](const Array&) -> Value { return WeatherPlan::template_text(); });

    script.offer("weather_service", [&owner](const Array& a) {
        WeatherService* service = owner.child<WeatherService>("WeatherService");
        if (a.size() > 0) {
            WeatherService::Settings settings;
            settings.read(a[0].text());
            (service ? *service : *(service = &owner.add<WeatherService>())).configure(settings);
        }
        return service ? reading(*service) : Value();
    });
    script.offer(
        "weather_service_template", [](const Array&) -> Value { return WeatherService::Settings::template_text(); });
}
