#include "files/json.h"
#include "game/core/environment/weather_service.h"
#include "http_double.h"
#include "scene/tree.h"

#include <atomic>
#include <gtest/gtest.h>
#include <unistd.h>

TEST(WeatherService, AnswersBecomeSliders)
{
    auto meteo = [](const char* json) { return WeatherService::parse_open_meteo(parse_json(json).record()); };
    auto sky = [](const char* json) { return WeatherService::parse_bright_sky(parse_json(json).record()); };
    const struct {
        const char* what;
        WeatherService::Reading reading;
        WeatherSliders expected;
    } CASES[] = {
        {"half a mm in 15 minutes", meteo(R"({"current":{"interval":900,"rain":0.5,"weather_code":0}})"),
            {10, 0, 0, 0, 0, 0}},
        {"thunderstorm", meteo(R"({"current":{"weather_code":95,"rain":"viel"}})"), {40, 40, 0, 0, 0, 0}},
        {"wind", sky(R"({"weather":{"condition":null,"wind_speed_10":36,"wind_gust_speed_10":54}})"),
            {0, 0, 0, 0, 40, 33.3333f}},
        {"snow", sky(R"({"weather":{"condition":"snow","precipitation_10":0.05}})"), {0, 0, 0, 15, 0, 0}},
        {"hardly any view", sky(R"({"weather":{"condition":"fog","visibility":200}})"), {0, 0, 80, 0, 0, 0}},
    };
    for (const auto& c : CASES)
        for (std::size_t i = 0; i < c.expected.size(); ++i)
            EXPECT_NEAR(c.reading.sky[i], c.expected[i], 0.01) << c.what << ' ' << SLIDER_KEYS[i];
    EXPECT_FALSE(meteo(R"({"current":[]})"));
    EXPECT_FALSE(sky(R"([1])"));
}

TEST(WeatherService, SettingsByHand)
{
    WeatherService::Settings settings;
    settings.read(
        "Dienst = AUS # Ferien\nquellen = Bright Sky, open-meteo, dwd, quatsch\nort = 95, 200 7\nintervall = 7.5");
    EXPECT_FALSE(settings.is_enabled);
    EXPECT_EQ(settings.sources, (std::vector<std::string>{"dwd", "open-meteo"}));
    EXPECT_EQ(settings.latitude, 85);
    EXPECT_EQ(settings.longitude, 180);
    EXPECT_EQ(settings.minutes, 15);
    settings.read("ort = hier 5\nintervall = 500\ndienst=ja");
    EXPECT_EQ(settings.latitude, 85);
    EXPECT_EQ(settings.minutes, 120);
    EXPECT_TRUE(settings.is_enabled);

    WeatherService::Settings starter;
    starter.latitude = 0;
    starter.read(WeatherService::Settings::template_text());
    EXPECT_TRUE(starter.is_same_place(WeatherService::Settings()));
}

static bool run_until(Tree& tree, auto is_done)
{
    for (int i = 0; i < 1000 && !is_done(); ++i) {
        tree.advance(Tree::STEP);
        usleep(2000);
    }
    return is_done();
}

TEST(WeatherService, OperatorsLearnWhyItFailed)
{
    HttpDouble web([](const HttpDouble::Question&) { return HttpDouble::Reply{503, ""}; });
    Tree tree;
    tree.change_scene([&]() -> Owned<Node> {
        Owned<WeatherService> service = make<WeatherService>();
        service->open_meteo = "nirgends://";
        service->bright_sky = web.url("");
        return service;
    });
    tree.advance(Tree::STEP);
    const WeatherService& service = *tree.scene<WeatherService>();
    ASSERT_TRUE(run_until(tree, [&] { return !service.last_error().empty(); }));
    EXPECT_EQ(service.last_error(), "open-meteo: Anfrage nicht moeglich; dwd: Antwort 503");
    EXPECT_GT(service.last_attempt(), 0);
}

TEST(WeatherService, SwitchedOffItDropsWhatItAsks)
{
    std::atomic<int> asked = 0;
    HttpDouble web([&](const HttpDouble::Question&) {
        ++asked;
        return HttpDouble::Reply{200, R"({"current":{"weather_code":75,"cloud_cover":90}})", 0.1};
    });
    Tree tree;
    tree.change_scene([&]() -> Owned<Node> {
        Owned<WeatherService> service = make<WeatherService>();
        service->open_meteo = service->bright_sky = web.url("");
        return service;
    });
    ASSERT_TRUE(run_until(tree, [&] { return asked == 1; }));
    WeatherService& service = *tree.scene<WeatherService>();
    WeatherService::Settings settings;
    settings.is_enabled = false;
    service.configure(settings);
    for (int i = 0; i < 100; ++i) {
        tree.advance(Tree::STEP);
        usleep(2000);
    }
    EXPECT_EQ(asked, 1) << "no second source either";
    settings.is_enabled = true;
    service.configure(settings);
    EXPECT_FALSE(service.current()) << "the late answer was not kept";
    EXPECT_TRUE(run_until(tree, [&] { return static_cast<bool>(service.current()); }));
    EXPECT_EQ(service.current().clouds, 9);
}
