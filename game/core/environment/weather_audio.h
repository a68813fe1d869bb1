#pragma once

#include "base/random.h"
#include "scene/node.h"

class SoundPlayer;

// Rain, wind and thunder, muffled under a roof.
class WeatherAudio : public Node {
public:
    WeatherAudio();

    // rain 0 to 1, wind 0 to 1.5, gust and shelter 0 to 1
    void update(double seconds, double rain, double wind, double gust, double shelter);
    void thunder(double distance); // of the bolt, 40 to 160 m

private:
    void ready() override;
    void _set_loop(int loop, double level);
    void _play_once(const std::string& id, double level);

    enum Loop { LIGHT_RAIN, MIDDLE_RAIN, HEAVY_RAIN, BREEZE, STORM_WIND, GUSTS, LOOP_COUNT };
    SoundPlayer* _loops[LOOP_COUNT] = {};
    double _creak_left = 30;
    Random _random;
};
