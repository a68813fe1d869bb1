#pragma once

#include "audio/playback.h"
#include "scene/node3d.h"

#include <string>
#include <string_view>
#include <vector>

class SoundOutput;

// A group of players that is turned down and muffled as one.
struct AudioBus {
    std::string name;
    double level = 0;      // dB
    double cutoff = 20000; // Hz; what lies above is swallowed
};

// This program's loudspeakers. Players find them by themselves; the device opens with the first sound.
//
// A player's time runs whether or not it is heard: without a device, out of hearing, or while more sound at once than
// the device has voices and others are louder. So music comes back where it would be, and single sounds always end.
class Audio : public Node {
public:
    static Audio& of(const Node& node);
    Audio();
    ~Audio() override;

    AudioBus& bus(std::string_view name); // made when first asked for, lasts as long as the program

    Handle<Node3D> ears; // instead of the camera's place

    // For tests and measurements, before the first sound: no device is used, what would be heard is kept here instead,
    // 44,100 pairs of left and right a second.
    void record() { _records = true; }
    std::vector<float> recording;

private:
    friend Playback;
    void frame(double seconds) override;
    void leave_world() override;
    void _add(Playback& playback) { _playing.push_back(&playback); }
    void _drop(Playback& playback);
    void _silence(Playback& playback);
    void _open_output(double seconds);
    bool _is_over(Playback& playback, double seconds);
    void _play_loudest(double seconds);
    static double _pitch_on_the_way(Playback& playback, double distance, double seconds);

    Owned<SoundOutput> _output;
    double _next_try = 0; // seconds until a device is looked for
    std::vector<Playback*> _playing;
    std::vector<Owned<AudioBus>> _buses;
    bool _records = false, _had_output = false;
};
