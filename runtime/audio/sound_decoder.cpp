#include "audio/sound_decoder.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <sndfile.h>

namespace {

struct Memory {
    const std::string& data;
    sf_count_t at = 0;
};

SF_VIRTUAL_IO MEMORY_FILE{
    [](void* memory) { return static_cast<sf_count_t>(static_cast<Memory*>(memory)->data.size()); },
    [](sf_count_t offset, int from, void* user) {
        Memory& memory = *static_cast<Memory*>(user);
        const sf_count_t size = static_cast<sf_count_t>(memory.data.size());
        const sf_count_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? memory.at : size;
        memory.at = std::clamp<sf_count_t>(base + offset, 0, size);
        return memory.at;
    },
    [](void* to, sf_count_t count, void* user) {
        Memory& memory = *static_cast<Memory*>(user);
        count = std::min(count, static_cast<sf_count_t>(memory.data.size()) - memory.at);
        std::memcpy(to, memory.data.data() + memory.at, static_cast<std::size_t>(count));
        memory.at += count;
        return count;
    },
    nullptr,
    [](void* memory) { return static_cast<Memory*>(memory)->at; },
};

SNDFILE* open_sound(const SoundFile& file, Memory& memory, SF_INFO& info)
{
    return file.data.empty() ? sf_open(file.path.c_str(), SFM_READ, &info)
                             : sf_open_virtual(&MEMORY_FILE, SFM_READ, &info, &memory);
}

} // namespace

struct SoundDecoder::Inside {
    Sound sound;
    Memory memory;
    SF_INFO info{};
    SNDFILE* file = nullptr;
    sf_count_t next = 0;
};

SoundDecoder::SoundDecoder(Sound sound, double from) : _inside(new Inside{sound, {sound.file->data}})
{
    Inside& in = *_inside;
    in.file = open_sound(*in.sound.file, in.memory, in.info);
    if (in.file && from > 0) {
        in.next = std::min(static_cast<sf_count_t>(std::lround(from * in.info.samplerate)), in.info.frames);
        in.next = std::max<sf_count_t>(sf_seek(in.file, in.next, SEEK_SET), 0);
    }
}

SoundDecoder::~SoundDecoder()
{
    if (_inside->file)
        sf_close(_inside->file);
}

std::vector<short> SoundDecoder::read(int count)
{
    Inside& in = *_inside;
    const int channels = in.sound.file->channels;
    std::vector<short> samples(static_cast<std::size_t>(count * channels));
    sf_count_t got = 0;
    bool starts_over = false;
    while (in.file && got < count) {
        const sf_count_t piece = sf_readf_short(in.file, samples.data() + got * channels, count - got);
        got += std::max<sf_count_t>(piece, 0);
        in.next += std::max<sf_count_t>(piece, 0);
        if (piece > 0) {
            starts_over = false;
            continue;
        }
        if (!in.sound.loops || starts_over) // a loop without a single sample would never end
            break;
        starts_over = true;
        in.next = std::max<sf_count_t>(sf_seek(in.file, 0, SEEK_SET), 0);
    }
    samples.resize(static_cast<std::size_t>(got * channels));
    return samples;
}

double SoundDecoder::position() const
{
    return static_cast<double>(_inside->next) / std::max(_inside->sound.file->rate, 1);
}

bool SoundDecoder::describe(SoundFile& file)
{
    Memory memory{file.data};
    SF_INFO info{};
    SNDFILE* opened = open_sound(file, memory, info);
    if (!opened)
        return false;
    sf_close(opened);
    file.is_ogg = (info.format & SF_FORMAT_TYPEMASK) == SF_FORMAT_OGG;
    file.rate = info.samplerate;
    file.channels = info.channels;
    file.seconds = static_cast<double>(info.frames) / std::max(info.samplerate, 1);
    return info.frames > 0 && info.samplerate > 0 && (info.channels == 1 || info.channels == 2);
}
