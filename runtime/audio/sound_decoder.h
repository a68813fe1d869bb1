#pragma once

#include "audio/sound.h"
#include "base/owned.h"

#include <vector>

// Unpacks a sound piece by piece.
class SoundDecoder {
public:
    explicit SoundDecoder(Sound sound, double from = 0);
    ~SoundDecoder();

    // The next samples, channels side by side; a loop starts over within them. Fewer than asked for: that was the end.
    std::vector<short> read(int count);
    double position() const; // of what comes next, in seconds

    static bool describe(SoundFile& file); // fills in length, rate and channels; false when it is no sound

private:
    struct Inside;
    Owned<Inside> _inside;
};
