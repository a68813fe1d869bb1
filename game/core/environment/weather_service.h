#pragma once

#include "base/value.h"
#include "game/core/environment/weather_kinds.h"
#include "scene/task.h"

#include <string>
#include <vector>

// The real weather of a place, from public services: the next one stands in when the first fails.
class WeatherService : public Node {
public:
    struct Settings {
        bool is_enabled = true;
        std::vector<std::string> sources{"open-meteo", "dwd"};
        double latitude, longitude;
        int minutes = 15;

        Settings(); // the home town
        // What an operator wrote: "dienst", "quellen", "ort", "intervall". What it leaves out stays.
        void read(std::string_view text);
        bool is_same_place(const Settings& other) const;
        static std::string template_text();
    };

    struct Reading {
        WeatherSliders sky{};
        double clouds = 0;
        std::string text;   // for operators
        std::string source; // empty: there is none
        double time = 0;    // unix
        explicit operator bool() const { return !source.empty(); }
    };

    WeatherService() : Node("WeatherService") {}

    void configure(const Settings& settings);
    Reading current() const; // nothing when off, or older than 90 minutes
    const std::string& last_error() const { return _last_error; }
    double last_attempt() const { return _last_attempt; } // unix; 0: never

    static Reading parse_open_meteo(const Record& answer); // nothing when it is not of that form
    static Reading parse_bright_sky(const Record& answer);

    // Where the services are asked; tests have their own.
    std::string open_meteo = "https://api.open-meteo.com", bright_sky = "https://api.brightsky.dev";

private:
    void frame(double seconds) override;
    Task<> _ask_all(Settings settings);

    Settings _settings;
    Reading _reading;
    std::string _last_error;
    double _left = 0, _last_attempt = 0;
    bool _is_asking = false;
    int _round = 0;
};
