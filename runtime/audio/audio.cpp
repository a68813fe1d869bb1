#include "audio/audio.h"

#include "audio/sound_output.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double UNHEARD = 0.0003; // -70 dB
constexpr double LOOK_FOR_DEVICE = 5.0;

double factor(double db) { return std::pow(10.0, db / 20); }

// The device's filter is a slope round 5 kHz; this much of it takes away there what a low-pass at `cutoff` would.
double brightness(double cutoff, double distance)
{
    const double above = 5000 / std::max(cutoff, 20.0);
    const double air = factor(-0.05 * distance);
    return air / (1 + above * above * above * above);
}

} // namespace

Audio::Audio() : Node("Audio") { set_late(1000); } // hears where everything is in this picture

Audio::~Audio() = default;

Audio& Audio::of(const Node& node) { return node.tree().keep_node<Audio>(); }

AudioBus& Audio::bus(std::string_view name)
{
    for (const Owned<AudioBus>& bus : _buses)
        if (bus->name == name)
            return *bus;
    _buses.push_back(Owned<AudioBus>(new AudioBus{std::string(name)}));
    return *_buses.back();
}

void Audio::leave_world()
{
    std::erase(_playing, nullptr);
    for (Playback* playback : _playing)
        playback->_audio = nullptr;
    _playing.clear();
    _output = nullptr;
}

void Audio::_drop(Playback& playback)
{
    _silence(playback);
    std::replace(_playing.begin(), _playing.end(), &playback, static_cast<Playback*>(nullptr));
}

void Audio::_silence(Playback& playback)
{
    if (playback._voice >= 0 && _output)
        _output->stop(playback._voice);
    playback._voice = -1;
}

void Audio::frame(double seconds)
{
    std::erase(_playing, nullptr);
    _open_output(seconds);
    if (_output)
        _output->hold();

    std::vector<Playback*> ended;
    for (Playback* playback : _playing)
        if (_is_over(*playback, seconds))
            ended.push_back(playback);
    if (_output) {
        _play_loudest(seconds);
        _output->apply();
        if (_records) {
            const std::vector<float> heard
                = _output->render(static_cast<int>(std::lround(seconds * SoundOutput::RATE)));
            recording.insert(recording.end(), heard.begin(), heard.end());
        }
    }

    for (Playback* playback : ended) {
        if (std::find(_playing.begin(), _playing.end(), playback) == _playing.end())
            continue; // a listener of another one has removed or stopped it
        const Handle<Node> node = playback->_node;
        playback->stop();
        playback->finished();
        if (node && playback->_goes_when_finished && !playback->_is_playing)
            node->remove();
    }
}

void Audio::_open_output(double seconds)
{
    if (_output && _output->is_lost()) {
        for (Playback* playback : _playing)
            playback->_voice = -1;
        _output = nullptr;
    }
    _next_try -= seconds;
    if (_output || _next_try > 0 || _playing.empty() || !has_display())
        return;
    _output = SoundOutput::open(_records);
    _next_try = _output || _had_output ? LOOK_FOR_DEVICE : 1e9; // a machine that never had one isn't asked again
    _had_output = _had_output || _output;
}

bool Audio::_is_over(Playback& playback, double seconds)
{
    if (playback._is_paused || std::exchange(playback._begins, false))
        return false;
    if (playback._voice >= 0) {
        if (_output->has_ended(playback._voice))
            return true;
        playback._position = _output->position(playback._voice);
        return false;
    }
    playback._position += seconds * playback.pitch;
    const double length = playback._sound.seconds();
    if (playback._position < length)
        return false;
    if (playback._sound.loops)
        playback._position = std::fmod(playback._position, length);
    return !playback._sound.loops;
}

double Audio::_pitch_on_the_way(Playback& playback, double distance, double seconds)
{
    constexpr double SOUND = 343, NEAR = 2; // metres a second, metres
    const double nearer = std::exchange(playback._distance, distance) - distance;
    if (distance < NEAR || std::abs(nearer) > NEAR) // it carries the ears, or these have leapt
        playback._approach = 0;
    else // what moves in steps is between two of them in many a picture
        playback._approach = mix(
            playback._approach, clamp(nearer / std::max(seconds, 0.001), -SOUND / 2, SOUND / 2), approach(10, seconds));
    return SOUND / (SOUND - playback._approach);
}

void Audio::_play_loudest(double seconds)
{
    const Node3D* listener = ears ? ears.get() : current_camera(tree());
    const Transform here = listener ? listener->world() : Transform{};
    const Transform to_ears = here.inverse();

    struct Candidate {
        Playback* playback;
        SoundOutput::Tone tone;
        bool has_place;
        double weight;
    };
    std::vector<Candidate> heard;
    for (Playback* playback : _playing) {
        const Hearing hearing = playback->_hearing(here * Vector3{});
        const AudioBus* bus = playback->bus;
        const double gain = factor(playback->level + (bus ? bus->level : 0)) * hearing.gain;
        if (playback->_is_paused || gain < UNHEARD) {
            _silence(*playback);
            continue;
        }
        // Music and the interface first; who already sounds isn't cut off for one just as loud.
        const double weight = gain * (playback->_voice >= 0 ? 1.5 : 1) + (hearing.has_place ? 0 : 100);
        SoundOutput::Tone tone{gain, playback->pitch, brightness(bus ? bus->cutoff : 20000, hearing.distance)};
        if (hearing.has_place)
            tone.place = to_ears * hearing.place;
        if (playback->is_swift)
            tone.pitch *= _pitch_on_the_way(*playback, hearing.distance, seconds);
        heard.push_back({playback, tone, hearing.has_place, weight});
    }
    if (heard.size() > SoundOutput::VOICES) {
        std::nth_element(heard.begin(), heard.begin() + SoundOutput::VOICES, heard.end(),
            [](const Candidate& a, const Candidate& b) { return a.weight > b.weight; });
        for (std::size_t i = SoundOutput::VOICES; i < heard.size(); ++i)
            _silence(*heard[i].playback);
        heard.resize(SoundOutput::VOICES);
    }
    for (const Candidate& one : heard) {
        if (one.playback->_voice >= 0)
            _output->set(one.playback->_voice, one.tone);
        else
            one.playback->_voice
                = _output->start(one.playback->_sound, one.playback->_position, one.has_place, one.tone);
    }
}
