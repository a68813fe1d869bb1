#pragma once

#include "game/core/environment/weather.h"
#include "scene/task.h"

class DayCycle;
class Label;

// For developers: another hour by F9, other weather by Page Up and Down, snow by Home and End, clouds by Insert and
// Delete. This machine alone sees it. --weather=Schneit begins with it, --weather-shot=FOLDER photographs every kind.
class SkyTester : public Node {
public:
    explicit SkyTester(double top = 16); // of the hour's name

private:
    void ready() override;
    void frame(double seconds) override;
    bool _takes(int key);
    static void _choose(Weather::State& state, int kind);
    Task<> _take_pictures(std::string folder);

    struct Message {
        void show(const std::string& text);
        Label* label = nullptr;
        double left = 0; // seconds
    } _hour_message, _weather_message;
    const double _top;
    DayCycle* _day = nullptr;
    Weather* _weather = nullptr;
};
