#pragma once

#include "audio/sound.h"

#include <memory>
#include <vector>

// Unpacks sounds piece by piece in a thread of its own; who has least ahead comes first.
class SoundUnpacker {
public:
    struct Piece {
        double position = 0; // at which it begins, in seconds
        std::vector<short> samples;
        bool is_last = false;
    };
    class Stream;

    SoundUnpacker();
    ~SoundUnpacker();

    // Pieces of `length` samples, never more than `ahead` at once. Whoever lets go of it has had enough.
    std::shared_ptr<Stream> add(const Sound& sound, double from, int length, int ahead);
    // The next one; false while it isn't ready. With `waits` it is, unless the last one has been taken.
    bool take(Stream& stream, Piece& piece, bool waits);

private:
    void _work();

    struct Inside;
    std::unique_ptr<Inside> _inside;
};
