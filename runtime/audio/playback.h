#pragma once

#include "audio/sound.h"
#include "math/vector3.h"
#include "scene/signal.h"

class Audio;
struct AudioBus;

// How a sound reaches the ears.
struct Hearing {
    double gain = 1;     // a factor
    double distance = 0; // metres through the air, which swallows the high notes
    bool has_place = false;
    Vector3 place;
};

// What SoundPlayer and SoundPlayer3D have in common: one sound at a time, until it ends or the node goes.
class Playback {
public:
    double level = 0;        // dB, may change while it plays
    double pitch = 1;        // also the speed
    AudioBus* bus = nullptr; // see Audio::bus()
    bool is_swift = false;   // sounds higher as it comes nearer, lower as it flies away

    Signal<> finished; // after the last note; neither after stop() nor by a loop

    void play(
        Sound sound, double from = 0); // instead of what played before; a node outside the world plays on entering
    void stop();
    void pause(bool wanted = true) { _is_paused = wanted; } // keeps its place
    void remove_when_finished() { _goes_when_finished = true; }

    const Sound& sound() const { return _sound; }
    bool is_playing() const { return _is_playing; } // also while paused
    bool is_paused() const { return _is_paused; }
    double seconds_played() const { return _position; }
    double seconds_left() const { return _sound.seconds() - _position; }

protected:
    explicit Playback(Node& node) : _node(node) {}
    ~Playback();
    void _go_on();
    void _fall_silent();

private:
    friend Audio;
    virtual Hearing _hearing(Vector3 ears) const = 0;

    Node& _node;
    Sound _sound;
    double _position = 0;
    double _distance = 0, _approach = 0; // metres, and metres a second
    Audio* _audio = nullptr;             // while it plays
    int _voice = -1;                     // in the device, while it is heard
    bool _is_playing = false, _is_paused = false, _goes_when_finished = false;
    bool _begins = false; // since the last frame, whose length doesn't count for it
};
