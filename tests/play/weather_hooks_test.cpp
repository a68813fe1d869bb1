#include "game/play/session/weather_hooks.h"

#include "base/calendar.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/environment/weather.h"
#include "game/core/environment/weather_service.h"
#include "http_double.h"
#include "play/match.h"
#include "script/lua_script.h"

#include <gtest/gtest.h>
#include <unistd.h>

// The packaged director, as every server runs it.
class WeatherDirector : public testing::Test {
protected:
    WeatherDirector()
    {
        delete_folder(folder);
        make_folder(folder);
        script.set("data_folder", folder);
        script.set("args", Record{{"port", "7"}});
        offer_weather(script, match.world());
        EXPECT_TRUE(script.load(content_path("server/extension.lua")));
    }

    Weather::State at(int month, int day, int hour)
    {
        Moment moment{{2026, month, day}, hour};
        const double unix = unix_of(moment) - local_offset(unix_of(moment));
        for (int i = 0; i < 60; ++i) // it draws up within two minutes
            script.call("on_time", {unix});
        return match.world().part<Weather>()->state();
    }

    const std::string folder = testing::TempDir() + "wetter";
    Match match;
    LuaScript script;
};

TEST_F(WeatherDirector, NoEveningIsLikeTheOneBefore)
{
    Weather::State before;
    int snow = 0;
    for (int day = 1; day <= 31; ++day) {
        const Weather::State evening = at(1, day, 20);
        EXPECT_FALSE(evening.sky == before.sky && evening.clouds == before.clouds) << day;
        snow += kind_of(evening.sky) == WeatherKind::SNOW;
        before = evening;
    }
    EXPECT_GE(snow, 3) << "in January";
    EXPECT_EQ(kind_of(at(12, 31, 23).sky), WeatherKind::CLEAR) << "for the fireworks";
}

TEST_F(WeatherDirector, WhatIsWrittenByHandComesFirst)
{
    EXPECT_EQ(at(6, 21, 20).sky[WeatherSlider::SNOW], 0);
    write_file(folder + "/wetter.txt", "schnee = 100 # heute\ndecke=80 wind=5\n");
    const Weather::State now = at(6, 21, 20);
    EXPECT_EQ(now.sky[WeatherSlider::SNOW], 100);
    EXPECT_EQ(now.sky[WeatherSlider::WIND], 5);
    EXPECT_NEAR(now.cover, 0.8, 0.01);
    delete_file(folder + "/wetter.txt");
    EXPECT_EQ(at(6, 21, 20).sky[WeatherSlider::SNOW], 0);
    EXPECT_EQ(match.world().part<Weather>()->ground().cover, 0);
    write_file(folder + "/wetterplan.txt", "termin = 21.06. 00:00-24:00 nebel=70 bewoelkung=90");
    EXPECT_EQ(at(6, 21, 20).sky[WeatherSlider::FOG], 70);
    EXPECT_NEAR(at(6, 21, 20).clouds, 9, 0.01);
}

TEST_F(WeatherDirector, SnowFallsFromAClosedSkyOnly)
{
    const std::string clear = "schnee=0 regen=0 nebel=0 blitze=0 bewoelkung=10";
    write_file(folder + "/wetterplan.txt",
        "termin = 10.01. 13:00-14:00 " + clear + "\ntermin = 10.01. 14:00-15:00 schnee=100 bewoelkung=80\n"
            + "termin = 10.01. 15:00-16:00 " + clear);
    EXPECT_NEAR(at(1, 10, 13).clouds, 1, 0.01);
    const Weather::State& now = match.world().part<Weather>()->state();
    for (int hour : {14, 15}) {
        const double unix = unix_of({{2026, 1, 10}, hour}) - local_offset(unix_of({{2026, 1, 10}, hour}));
        for (int i = 0; i < 90; ++i) {
            script.call("on_time", {unix});
            EXPECT_TRUE(kind_of(now.sky) != WeatherKind::SNOW || now.clouds > 7) << hour << " h, " << i;
        }
        EXPECT_NEAR(now.clouds, hour == 14 ? 8 : 1, 0.01);
    }
}

TEST_F(WeatherDirector, ServersStartWithTheRealWeather)
{
    HttpDouble web([](const HttpDouble::Question&) {
        return HttpDouble::Reply{200, R"({"current":{"weather_code":0,"cloud_cover":20}})"};
    });
    WeatherService& service = match.world().add<WeatherService>();
    service.open_meteo = web.url("");
    write_file(folder + "/wetterplan.txt", "profil winter = klar:0 regnet:0 nebel:0 schneit:1");
    const double noon = unix_of({{2026, 1, 10}, 12});
    for (int i = 0; i < 1000 && !service.current(); ++i) {
        if (i % 120 == 0)
            script.call("on_time", {noon});
        match.run(Tree::STEP);
        usleep(2000);
    }
    script.call("on_time", {noon});
    const Weather& weather = *match.world().part<Weather>();
    EXPECT_NEAR(weather.state().clouds, 2, 0.01);
    EXPECT_EQ(weather.state().sky[WeatherSlider::SNOW], 0);
    EXPECT_EQ(weather.ground().cover, 0) << "no snow that never fell";
}
