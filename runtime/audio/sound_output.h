#pragma once

#include "audio/sound.h"
#include "base/owned.h"
#include "math/vector3.h"

#include <vector>

// The device: a number of voices, each with one sound. It knows neither nodes nor buses.
class SoundOutput {
public:
    static constexpr int VOICES = 128;
    static constexpr int RATE = 44100;

    struct Tone {
        double gain = 1;
        double pitch = 1;
        double brightness = 1; // what is left of the high notes, from about 5 kHz
        Vector3 place;         // seen from the ears: -z ahead; nowhere in particular when all 0
    };

    // Nothing when the machine has no device. With `records` it needs none, see render().
    static Owned<SoundOutput> open(bool records);
    ~SoundOutput();
    bool is_lost() const; // unplugged

    int start(const Sound& sound, double from, bool has_place, const Tone& tone); // -1 when all voices are taken
    void stop(int voice);
    void set(int voice, const Tone& tone);
    double position(int voice) const;
    bool has_ended(int voice) const;

    void hold();                                // what is set from here on
    void apply();                               // is heard at once from here on; also takes what is unpacked
    std::vector<float> render(int count) const; // the next samples, left and right by turns

private:
    struct Inside;
    explicit SoundOutput(Inside* inside);
    Owned<Inside> _inside;
};
