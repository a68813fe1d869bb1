#include "audio/sound_output.h"

#include "audio/sound_unpacker.h"
#include "files/content.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <deque>

namespace {

// OpenAL lets no source be louder than its file, but the listener may be: 18 dB in reserve for sirens and blast doors.
constexpr float RESERVE = 8;

// A mere point at one's side would leave the other ear without anything, which is unpleasant with headphones. As wide
// as it is far away, it keeps 9 dB between the ears.
constexpr float WIDTH = 1;

// A single channel is shared out to both sides. These make each of them as loud as the file, as it is with two
// channels.
constexpr double FLAT = 1.68;
constexpr double PLACED = 1.49;

// Longer sounds are unpacked while they play. Sixteen seconds ahead in the device, so that music goes on while a map
// loads. Hums that many play at once, such as a drone's, are better unpacked only once.
constexpr double WHOLE_UP_TO = 2;
constexpr double WHOLE_LOOP_UP_TO = 10;
constexpr double PIECE = 0.5;
constexpr int PIECES_AHEAD = 32, PIECES_READY = 2;

struct Extensions {
    LPALCLOOPBACKOPENDEVICESOFT open_loopback;
    LPALCRENDERSAMPLESSOFT render;
    LPALGENFILTERS make_filters;
    LPALFILTERI filter_whole;
    LPALFILTERF filter_real;

    Extensions()
    {
        _find(open_loopback, "alcLoopbackOpenDeviceSOFT");
        _find(render, "alcRenderSamplesSOFT");
        _find(make_filters, "alGenFilters");
        _find(filter_whole, "alFilteri");
        _find(filter_real, "alFilterf");
    }

private:
    template<class Call>
    static void _find(Call& call, const char* name)
    {
        call = reinterpret_cast<Call>(alcGetProcAddress(nullptr, name));
    }
};

const Extensions& extensions()
{
    static const Extensions FOUND;
    return FOUND;
}

struct Voice {
    ALuint source = 0;
    Sound sound; // empty while the voice is free
    bool has_place = false;
    std::shared_ptr<SoundUnpacker::Stream> stream; // of a sound that is unpacked while it plays
    double from = 0;                               // where that one began
    std::deque<double> positions;                  // at which its queued pieces begin
    bool is_all_queued = false;
    bool is_waiting = false; // for a sound that is unpacked as a whole
};

struct Unpacked {
    Shared<const SoundFile> file;
    bool mixes_down;
    ALuint buffer = 0;
    std::shared_ptr<SoundUnpacker::Stream> stream; // until then
};

// Only sounds with one channel have a place.
void fill(ALuint buffer, const SoundFile& file, std::vector<short>& samples, bool mixes_down)
{
    int channels = file.channels;
    if (mixes_down && channels == 2) {
        for (std::size_t i = 0; i < samples.size() / 2; ++i)
            samples[i] = static_cast<short>((samples[2 * i] + samples[2 * i + 1]) / 2);
        samples.resize(samples.size() / 2);
        channels = 1;
    }
    alBufferData(buffer, channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
        static_cast<ALsizei>(samples.size() * sizeof(short)), file.rate);
}

} // namespace

struct SoundOutput::Inside {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    ALuint filter = 0;
    std::vector<Voice> voices;
    std::vector<Unpacked> unpacked;
    std::vector<ALuint> spare_buffers;
    SoundUnpacker unpacker;
    bool records = false; // time doesn't wait for the unpacker then

    void use() const // programs side by side in one process have a device each
    {
        if (alcGetCurrentContext() != context)
            alcMakeContextCurrent(context);
    }

    ALuint new_buffer()
    {
        ALuint buffer = 0;
        if (spare_buffers.empty())
            alGenBuffers(1, &buffer);
        else {
            buffer = spare_buffers.back();
            spare_buffers.pop_back();
        }
        return buffer;
    }

    Unpacked& whole(const Sound& sound, bool mixes_down)
    {
        for (Unpacked& one : unpacked)
            if (one.file == sound.file && one.mixes_down == mixes_down)
                return one;
        std::erase_if(unpacked, [this](const Unpacked& one) { // nobody else knows the file any more
            if (one.file.holders() > 1)
                return false;
            spare_buffers.push_back(one.buffer);
            return true;
        });
        const int length = static_cast<int>(std::lround(sound.seconds() * sound.file->rate));
        return unpacked.emplace_back(
            Unpacked{sound.file, mixes_down, 0, unpacker.add({sound.file}, 0, std::max(length, 1), 1)});
    }

    // As soon as it is unpacked: at once but for the first time.
    void play_whole(Voice& voice)
    {
        Unpacked& sound = whole(voice.sound, voice.has_place);
        SoundUnpacker::Piece all;
        if (!sound.buffer && !unpacker.take(*sound.stream, all, records))
            return;
        if (!sound.buffer) {
            sound.buffer = new_buffer();
            fill(sound.buffer, *sound.file, all.samples, sound.mixes_down);
            sound.stream = nullptr;
        }
        voice.is_waiting = false;
        alSourcei(voice.source, AL_BUFFER, static_cast<ALint>(sound.buffer));
        alSourcei(voice.source, AL_LOOPING, voice.sound.loops);
        if (voice.from > 0)
            alSourcef(voice.source, AL_SEC_OFFSET, static_cast<float>(voice.from));
        alSourcePlay(voice.source);
    }

    bool queue_piece(Voice& voice)
    {
        SoundUnpacker::Piece piece;
        if (voice.is_all_queued || !unpacker.take(*voice.stream, piece, records))
            return false;
        voice.is_all_queued = piece.is_last;
        if (piece.samples.empty())
            return false;
        const ALuint buffer = new_buffer();
        fill(buffer, *voice.sound.file, piece.samples, voice.has_place);
        alSourceQueueBuffers(voice.source, 1, &buffer);
        voice.positions.push_back(piece.position);
        return true;
    }

    void drop_played_pieces(Voice& voice)
    {
        ALint played = 0;
        alGetSourcei(voice.source, AL_BUFFERS_PROCESSED, &played);
        for (; played > 0; --played) {
            ALuint buffer = 0;
            alSourceUnqueueBuffers(voice.source, 1, &buffer);
            spare_buffers.push_back(buffer);
            voice.positions.pop_front();
        }
    }

    void feed_voices()
    {
        for (Voice& voice : voices) {
            if (voice.is_waiting)
                play_whole(voice);
            if (!voice.stream)
                continue;
            drop_played_pieces(voice);
            const bool was_empty = voice.positions.empty();
            while (voice.positions.size() < PIECES_AHEAD && queue_piece(voice)) {}
            if (was_empty
                && !voice.positions.empty()) // it begins, or the program stood still for longer than was ahead
                alSourcePlay(voice.source);
        }
    }
};

SoundOutput::SoundOutput(Inside* inside) : _inside(inside) {}

Owned<SoundOutput> SoundOutput::open(bool records)
{
    setenv("ALSOFT_CONF", content_path("sounds/openal.conf").c_str(), 0); // read when the first device opens
    Owned<SoundOutput> output(new SoundOutput(new Inside));
    Inside& in = *output->_inside;
    std::vector<ALCint> wishes{ALC_FREQUENCY, RATE, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE};
    in.records = records;
    if (records) {
        wishes = {ALC_FREQUENCY, RATE, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT};
        in.device = extensions().open_loopback(nullptr);
    } else
        in.device = alcOpenDevice(nullptr);
    wishes.push_back(0);
    if (!in.device)
        return nullptr;
    in.context = alcCreateContext(in.device, wishes.data());
    if (!in.context)
        return nullptr;
    in.use();
    alDistanceModel(AL_NONE); // players reckon with distances themselves
    alListenerf(AL_GAIN, RESERVE);
    extensions().make_filters(1, &in.filter);
    extensions().filter_whole(in.filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    in.voices.resize(VOICES);
    for (Voice& voice : in.voices)
        alGenSources(1, &voice.source);
    return output;
}

SoundOutput::~SoundOutput()
{
    Inside& in = *_inside;
    if (in.context) {
        in.use();
        for (Voice& voice : in.voices)
            alDeleteSources(1, &voice.source);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(in.context); // with filter and buffers
    }
    if (in.device)
        alcCloseDevice(in.device);
}

bool SoundOutput::is_lost() const
{
    ALCint is_connected = ALC_TRUE;
    if (alcIsExtensionPresent(_inside->device, "ALC_EXT_disconnect"))
        alcGetIntegerv(_inside->device, ALC_CONNECTED, 1, &is_connected);
    return !is_connected;
}

int SoundOutput::start(const Sound& sound, double from, bool has_place, const Tone& tone)
{
    Inside& in = *_inside;
    auto free = std::find_if(in.voices.begin(), in.voices.end(), [](const Voice& voice) { return !voice.sound; });
    if (free == in.voices.end())
        return -1;
    in.use();
    Voice& voice = *free;
    const int number = static_cast<int>(free - in.voices.begin());
    voice.sound = sound;
    voice.has_place = has_place;
    voice.from = from;
    voice.is_all_queued = false;
    voice.is_waiting = sound.seconds() <= (sound.loops ? WHOLE_LOOP_UP_TO : WHOLE_UP_TO);
    if (!voice.is_waiting) // feed_voices() has it played
        voice.stream = in.unpacker.add(sound, from, static_cast<int>(PIECE * sound.file->rate), PIECES_READY);
    set(number, tone);
    if (voice.is_waiting)
        in.play_whole(voice);
    return number;
}

void SoundOutput::stop(int number)
{
    Inside& in = *_inside;
    in.use();
    Voice& voice = in.voices[static_cast<std::size_t>(number)];
    alSourceStop(voice.source);
    if (voice.stream) {
        std::vector<ALuint> buffers(voice.positions.size());
        alSourceUnqueueBuffers(voice.source, static_cast<ALsizei>(buffers.size()), buffers.data());
        in.spare_buffers.insert(in.spare_buffers.end(), buffers.begin(), buffers.end());
        voice.positions.clear();
        voice.stream = nullptr;
    }
    alSourcei(voice.source, AL_BUFFER, 0);
    alSourcei(voice.source, AL_LOOPING, AL_FALSE);
    alSourcef(voice.source, AL_SEC_OFFSET, 0);
    voice.is_waiting = false;
    voice.sound = {};
}

void SoundOutput::set(int number, const Tone& tone)
{
    Inside& in = *_inside;
    in.use();
    const Voice& voice = in.voices[static_cast<std::size_t>(number)];
    const ALuint source = voice.source;
    const double shared_out = voice.has_place ? PLACED : voice.sound.file->channels == 1 ? FLAT : 1;
    alSourcef(source, AL_GAIN, static_cast<float>(tone.gain * shared_out / RESERVE));
    alSourcef(source, AL_PITCH, static_cast<float>(std::max(tone.pitch, 0.01)));
    alSource3f(source, AL_POSITION, tone.place.x, tone.place.y, tone.place.z);
    alSourcef(source, AL_SOURCE_RADIUS, WIDTH * tone.place.length());
    extensions().filter_real(in.filter, AL_LOWPASS_GAINHF, static_cast<float>(std::clamp(tone.brightness, 0.0, 1.0)));
    alSourcei(source, AL_DIRECT_FILTER, static_cast<ALint>(in.filter)); // copies it
}

double SoundOutput::position(int number) const
{
    _inside->use();
    const Voice& voice = _inside->voices[static_cast<std::size_t>(number)];
    ALfloat seconds = 0;
    alGetSourcef(voice.source, AL_SEC_OFFSET, &seconds);
    if (voice.is_waiting)
        return voice.from;
    if (!voice.stream)
        return seconds;
    const double begun = !voice.positions.empty() ? voice.positions.front()
        : voice.is_all_queued                     ? voice.sound.seconds()
                                                  : voice.from;
    return voice.sound.loops ? std::fmod(begun + seconds, voice.sound.seconds()) : begun + seconds;
}

bool SoundOutput::has_ended(int number) const
{
    _inside->use();
    const Voice& voice = _inside->voices[static_cast<std::size_t>(number)];
    ALint state = 0;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
    return state != AL_PLAYING && !voice.is_waiting && (!voice.stream || voice.is_all_queued);
}

void SoundOutput::hold()
{
    _inside->use();
    alcSuspendContext(_inside->context);
}

void SoundOutput::apply()
{
    _inside->use();
    _inside->feed_voices();
    alcProcessContext(_inside->context);
}

std::vector<float> SoundOutput::render(int count) const
{
    std::vector<float> samples(static_cast<std::size_t>(2 * count));
    extensions().render(_inside->device, samples.data(), count);
    return samples;
}
