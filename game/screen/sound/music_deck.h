#pragma once

#include "base/random.h"

#include <string>
#include <vector>

class Node;
class SoundPlayer;

// Plays some tracks in turn, never one twice running, and fades as a whole. Each track's last seconds are the next
// one's first.
class MusicDeck {
public:
    // `resumes`: goes on where it was when it comes back, instead of with another track.
    MusicDeck(Node& parent, std::vector<std::string> tracks, bool resumes);

    void step(double seconds, bool is_wanted, double fade_in, double fade_out, double volume); // a factor

private:
    void _start_track(double cross);

    std::vector<std::string> _tracks; // none: a silent deck
    bool _resumes;
    SoundPlayer* _active;
    SoundPlayer* _other;
    double _level = 0; // 0 to 1: of the deck
    double _cross = 1; // 0 to 1: from the other player to the active one
    std::string _last;
    Random _random;
};
