#pragma once

#include "base/calendar.h"
#include "game/core/environment/weather_kinds.h"

#include <string>
#include <string_view>
#include <vector>

// The weather that an operator plans in a text: dated rules, and for all other times a profile for each season, from
// which the weather is drawn in blocks of two hours. The same text and time always give the same weather.
class WeatherPlan {
public:
    struct SeasonProfile {
        std::array<double, WEATHER_KINDS> weights; // by kind
        double clouds_min, clouds_max;             // tenths of the sky
        double hours;                              // how long one weather lasts on average
        bool sticks;                               // fallen snow stays
        bool operator==(const SeasonProfile&) const = default;
    };
    enum Season { SPRING, SUMMER, AUTUMN, WINTER };
    static const std::array<SeasonProfile, 4>& default_profiles();
    static Season season_of(int month);

    // Values that a rule sets; below 0 it leaves them alone.
    struct Wishes {
        static WeatherSliders free();
        int kind = -1;
        double clouds = -1;
        std::string ground; // "trocken", "nass", "schnee"
        double amount = 1;
        WeatherSliders sliders = free();
        double cloud_percent = -1, wet_percent = -1, cover_percent = -1;
    };
    struct Rule {
        int from = 0, to = 0; // minutes of the year, the last one excluded; across New Year from > to
        Wishes wishes;
        std::string text;
        bool holds(int minute) const;
    };

    static WeatherPlan parse(std::string_view text);
    static std::string template_text();
    static int minute_of_year(int month, int day, int hour, int minute); // without leap days

    struct Result : Wishes {
        std::string kind_source = "profil", clouds_source = "profil", ground_source = "profil";
    };
    Result evaluate(const Moment& moment) const;

    std::array<SeasonProfile, 4> profiles = default_profiles();
    std::vector<Rule> rules;
    std::vector<std::string> errors;

private:
    void _read_rule(int line, std::string_view text);
    void _read_wish(int line, const std::string& setting, Rule& rule, bool& has_any);
    void _read_profile(int line, const std::string& season, std::string_view text);
};
