#include "game/core/environment/weather_audio.h"

#include "audio/audio.h"
#include "audio/sound_player.h"
#include "game/core/sound/sfx.h"
#include "math/scalar.h"

#include <cmath>

static double db(double amount) { return 20 * std::log10(std::max(amount, 0.0001)); }

static AudioBus& weather_bus(const Node& node) { return Audio::of(node).bus("WeatherAmbience"); }

WeatherAudio::WeatherAudio() : Node("WeatherAudio") {}

void WeatherAudio::ready()
{
    static constexpr const char* NAMES[] = {"wetter_regen_leicht", "wetter_regen_mittel", "wetter_regen_stark",
        "wetter_wind", "wetter_wind_stark", "wetter_boe"};
    for (int i = 0; i < LOOP_COUNT; ++i) {
        _loops[i] = &add<SoundPlayer>(NAMES[i]);
        _loops[i]->bus = &weather_bus(*this);
    }
}

void WeatherAudio::_set_loop(int loop, double level)
{
    SoundPlayer& player = *_loops[loop];
    if (level < -55) {
        player.stop();
        return;
    }
    player.level = std::min(level, 6.0);
    if (player.is_playing())
        return;
    const Sound sound = SFX::of(*this).looping_stream(player.name());
    if (sound)
        player.play(sound, _random.real(0, sound.seconds())); // the beds never start in step
}

void WeatherAudio::update(double seconds, double rain, double wind, double gust, double shelter)
{
    const bool rains = rain > 0.02, blows = wind > 0.03;
    const double louder = db(0.3 + 0.7 * rain), strong = smooth_step(0.5, 1, wind);
    _set_loop(LIGHT_RAIN, rains ? -7 + louder + db(1 - smooth_step(0.25, 0.6, rain)) : -80);
    _set_loop(MIDDLE_RAIN, rains ? -15.5 + louder + db(1 - std::fabs(rain - 0.5) / 0.3) : -80);
    _set_loop(HEAVY_RAIN, rains ? -18.5 + louder + db(smooth_step(0.5, 0.9, rain)) : -80);
    _set_loop(BREEZE, blows ? 2 + db(wind) + db(1 - 0.6 * strong) : -80);
    _set_loop(STORM_WIND, blows && strong > 0.01 ? -1 + db(wind) + db(strong) : -80);
    _set_loop(GUSTS, gust > 0.03 ? -8 + db(gust) : -80);

    AudioBus& bus = weather_bus(*this);
    bus.level = -9 * shelter;
    bus.cutoff = mix(20000, 1400, shelter);

    if (wind < 0.55) {
        _creak_left = std::max(_creak_left, 20.0);
    } else if ((_creak_left -= seconds) <= 0) {
        _creak_left = _random.real(25, 60);
        _play_once("wetter_baum", -10);
    }
}

void WeatherAudio::_play_once(const std::string& id, double level)
{
    const Sound sound = SFX::of(*this).stream_of(id);
    if (!sound)
        return;
    SoundPlayer& player = add<SoundPlayer>(id);
    player.bus = &weather_bus(*this);
    player.level = level;
    player.remove_when_finished();
    player.play(sound);
}

void WeatherAudio::thunder(double distance)
{
    struct Thunder {
        const char* id;
        double level;
    };
    static const std::vector<Thunder> NEAR = {{"wetter_donner_nah", -6}, {"wetter_donner_nah_2", -7}};
    static const std::vector<Thunder> FAR = {{"wetter_donner_fern", -10}, {"wetter_donner_fern_2", -17},
        {"wetter_donner_fern_3", -18}, {"wetter_donner_fern_4", -17}};
    const Thunder crack = _random.one_of(NEAR), rumble = _random.one_of(FAR);
    const double far = clamp((distance - 40) / 120, 0.0, 1.0);
    const double delay = std::max(distance / 343, 0.1) + _random.real(0.05, 0.25);
    call_after(delay, [this, crack, far] { _play_once(crack.id, crack.level - 8 * far); });
    call_after(delay + _random.real(1.2, 2.6), [this, rumble, far] { _play_once(rumble.id, rumble.level - 4 * far); });
}
