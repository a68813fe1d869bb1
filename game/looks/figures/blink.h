#pragma once

#include "base/random.h"

// When eyes close: blinks, now and then a double one, and longer spells of thinking with closed eyes.
class Blink {
public:
    explicit Blink(Random random = {});

    double advance(double seconds);               // how far the lids are down, 0 to 1
    double thinking() const { return _thinking; } // the same, but 0 for mere blinks

private:
    double _spell(double seconds);

    Random _random;
    double _to_blink, _to_spell;
    double _shut = 0;        // seconds left of a blink
    double _spell_time = -1; // within a spell; below 0: none
    double _hold = 0, _thinking = 0;
    bool _is_second = false; // of a double blink
};
