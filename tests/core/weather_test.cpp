#include "game/core/environment/weather.h"
#include "game/core/environment/weather_plan.h"
#include "party.h"

#include <gtest/gtest.h>

TEST(Weather, KindsOfSliders)
{
    const struct {
        WeatherSliders sky;
        WeatherKind kind;
    } CASES[] = {
        {{30, 10, 0, 0, 0, 0}, WeatherKind::STORM},
        {{29, 10, 0, 0, 0, 0}, WeatherKind::RAIN},
        {{50, 0, 0, 20, 0, 0}, WeatherKind::SNOW},
        {{0, 0, 40, 0, 0, 0}, WeatherKind::FOG},
        {{7, 0, 39, 19, 100, 100}, WeatherKind::CLEAR},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(kind_of(c.sky), c.kind);
}

TEST(Weather, NothingFallsFromABlueSky)
{
    EXPECT_EQ(least_clouds({}), 0);
    for (WeatherKind kind : {WeatherKind::RAIN, WeatherKind::STORM, WeatherKind::SNOW})
        EXPECT_GE(least_clouds(weather_kind(kind).preset), 6);
}

TEST(Weather, GroundGrowsWetAndWhite)
{
    auto after = [](GroundWeather ground, double seconds, WeatherSliders sky, double hour) {
        for (int i = 0; i < 100; ++i)
            ground.pass(seconds / 100, sky, hour);
        return ground;
    };
    const WeatherSliders clear{}, rain{50, 0, 0, 0, 0, 0}, snow{0, 0, 0, 100, 0, 0};
    EXPECT_NEAR(after({}, 1200, snow, 12).cover, 1, 1e-9);
    EXPECT_NEAR(after({}, 120, rain, 12).wet, 1, 1e-9);
    EXPECT_NEAR(after({.cover = 1}, 5400, clear, 12).cover, 0.5, 1e-9);
    EXPECT_NEAR(after({.cover = 1}, 5400, clear, 12).wet, 0.5, 1e-2); // it melts
    EXPECT_GT(after({.cover = 1}, 10800, clear, 2).cover, 0.94);      // hardly by night
    EXPECT_NEAR(after({.wet = 1}, 1800, clear, 12).wet, 0, 1e-9);
    EXPECT_NEAR(after({.cover = 0.5, .cover_pin = 0}, 60, snow, 12).cover, 0.4, 1e-9); // although it snows
}

TEST(Weather, ServerTellsNewcomersAndFollowers)
{
    Party party([]() -> Owned<Node> {
        Owned<Node> world = make<Node>("World");
        world->add<Weather>();
        return world;
    });
    Weather& server = *party.server.scene()->child<Weather>("Weather");
    server.set_server_state(0.25, 2);
    server.server_apply({150, 1, 0, 0, 40, 20}, 7);
    Weather& client = *party.join(1000).scene()->child<Weather>("Weather");
    party.run(0.2);
    EXPECT_EQ(client.state(), server.state());
    EXPECT_EQ(client.state().sky[WeatherSlider::RAIN], 100);
    EXPECT_EQ(client.state().wet, 1);
    EXPECT_EQ(server.state().wind_setting(), 50);
    client.server_apply({}, 0); // only the server's word counts
    party.run(11);
    EXPECT_EQ(client.state(), server.state());
    EXPECT_LT(client.state().cover, 0.25); // rain melts it
}

TEST(WeatherPlan, RulesOfTheYear)
{
    const WeatherPlan plan = WeatherPlan::parse(R"(
# Kommentar
termin = 31.12. 22:00 - 01.01. 02:00 Böen=150 wolken=3
termin = 24.12. 00:00-24:00 nass=0 decke=100
termin = 24.12. 12:00-13:00 boden=schnee:40 wetter=klar
termin = 5.5. 10:00-10:00 wind=5
termin = 5.5. 10:00-11:00
profil frühling = klar:0 regen:0 nebel:0 gewitter:0 schnee:1 wolken:4-4 dauer:1)");
    EXPECT_TRUE(plan.errors.empty()) << plan.errors.front();
    EXPECT_EQ(plan.rules.size(), 4u);
    auto at = [&](int month, int day, int hour) {
        Moment moment;
        moment.year = 2026, moment.month = month, moment.day = day, moment.hour = hour;
        return plan.evaluate(moment);
    };
    EXPECT_EQ(at(1, 1, 1).sliders[WeatherSlider::GUST], 100);
    EXPECT_EQ(at(12, 31, 23).clouds, 3);
    EXPECT_EQ(at(1, 1, 2).sliders[WeatherSlider::GUST], -1);
    EXPECT_EQ(at(12, 24, 12).cover_percent, 100);
    EXPECT_EQ(at(12, 24, 12).amount, 0.4);
    EXPECT_EQ(at(12, 24, 13).ground, "");
    EXPECT_EQ(at(4, 9, 5).kind, static_cast<int>(WeatherKind::SNOW));
    EXPECT_EQ(at(4, 9, 5).ground_source, "profil (haftet=0)");
    EXPECT_EQ(at(4, 9, 5).clouds, 4);
}

TEST(WeatherPlan, SaysWhatItCantRead)
{
    const struct {
        const char* line;
        const char* error;
    } CASES[] = {
        {"hallo", "Zeile 1: '=' fehlt."},
        {"Wetter = gut", "Zeile 1: unbekannt 'wetter'."},
        {"termin = 24.12. 9:5-12:00 wind=1",
            "Zeile 1: Zeitraum nicht lesbar (Beispiel: 24.12. 00:00-12:00 oder "
            "23.12. 18:00 - 25.12. 24:00)."},
        {"termin = 24.13. 9:00-12:00 wind=1", "Zeile 1: Datum oder Uhrzeit ungueltig."},
        {"termin = 24.12. 9:00-24:30 wind=1", "Zeile 1: Datum oder Uhrzeit ungueltig."},
        {"termin = 24.12. 9:00-12:00 wind=1,5", "Zeile 1: wind braucht eine Zahl 0 bis 100."},
        {"termin = 24.12. 9:00-12:00 Hitze=1", "Zeile 1: 'Hitze' unbekannt."},
        {"profil lenz = klar:1", "Zeile 1: Jahreszeit 'lenz' unbekannt (fruehling, sommer, herbst, winter)."},
        {"profil winter = wolken:5", "Zeile 1: 'wolken:5' unbekannt."},
    };
    for (const auto& c : CASES) {
        const WeatherPlan plan = WeatherPlan::parse(c.line);
        ASSERT_EQ(plan.errors.size(), 1u) << c.line;
        EXPECT_EQ(plan.errors[0], c.error);
    }
    const WeatherPlan starter = WeatherPlan::parse(WeatherPlan::template_text());
    EXPECT_TRUE(starter.errors.empty());
    EXPECT_EQ(starter.rules.size(), 4u);
    EXPECT_EQ(starter.profiles, WeatherPlan::default_profiles());
}
