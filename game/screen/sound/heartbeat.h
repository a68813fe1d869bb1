#pragma once

#include "scene/node.h"

class PlayerCharacter;
class SoundPlayer;

// When the heart beats, and how loud. Values in, values out: no world, no sound.
class HeartRhythm {
public:
    // A second has passed in which an enemy was in sight or not, and the player moved at that speed.
    void pass(double seconds, bool sees_enemy, double speed);

    bool beats_once = false; // now, on a fresh sight
    bool loops = false;
    double level = -60; // of the loop, dB

private:
    double _quiet = 20;   // seconds since an enemy was in sight; the very first one may startle
    double _hold = 0;     // seconds for which the loop goes on
    double _delay = 0;    // of the loop, behind the single beat
    double _fade = 0;     // 0 to 1
    double _effort = -14; // dB, follows the movement
    bool _saw = false;
};

// The own player hears the heart while an enemy is in sight, the louder the faster he moves.
class Heartbeat : public Node {
public:
    Heartbeat();

    bool is_seeing() const { return _is_seeing; } // an enemy; the music asks

private:
    void ready() override;
    void frame(double seconds) override;
    bool _sees_enemy(const PlayerCharacter& player) const;

    HeartRhythm _rhythm;
    SoundPlayer* _loop = nullptr;
    bool _is_seeing = false;
    double _next_look = 0; // seconds
};
