// What the mixer costs, and how a fight sounds as a whole: nothing may drown a shot beside one, and forty things at
// once may not clip. With WENDELMOOR_RECORD=file.wav the fight is also written down, for ears.

#include "benchmark.h"

#include "audio/audio.h"
#include "audio/sound_player.h"
#include "audio/sound_player_3d.h"
#include "base/random.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/sound/sfx.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>

namespace {

struct Ear {
    Tree tree;
    Audio* audio;

    Ear()
    {
        tree.has_display = true;
        audio = &Audio::of(tree.root());
        audio->record();
    }
    void frame() { tree.advance(1.0 / 60); }
};

Vector3 somewhere(Random& random, double nearest, double farthest)
{
    const double angle = random.real(0, 6.283), distance = random.real(nearest, farthest);
    return {static_cast<float>(std::sin(angle) * distance), 0, static_cast<float>(std::cos(angle) * distance)};
}

// Five seconds each of: a calm walk; the same with shots near by; forty people fighting all around.
void fight(Ear& ear)
{
    Random random(1);
    SFX& sfx = SFX::of(ear.tree.root());
    const auto loop = [&](Sound sound, double level) {
        SoundPlayer& player = ear.tree.root().add<SoundPlayer>();
        player.level = level;
        sound.loops = true;
        player.play(sound);
    };
    loop(Sound::read(content_path("sounds/musik/loop_10.ogg")), -18.9);
    loop(sfx.stream_of("wetter_wind"), -4);
    for (int i = 0; i < 15 * 60; ++i) {
        const int part = i / 300;
        if (i % 27 == 0)
            sfx.play_at("footstep", {0, -1.6f, 0}, 25);
        if (part == 1 && i % 40 == 0)
            sfx.play_at("shoot", {0.2f, -0.2f, -0.5f}, 150);
        if (part == 2) {
            for (int k = 0; k < 4; ++k)
                if (random.chance(0.3))
                    sfx.play_at("shoot", somewhere(random, 5, 60), 150);
            if (random.chance(0.1))
                sfx.play_at(sfx.pick_variant("enemy_attack"), somewhere(random, 2, 30));
            if (random.chance(0.02))
                sfx.play_at("grenade_explosion", somewhere(random, 6, 50), 200);
            if (random.chance(0.3))
                sfx.play_at("footstep", somewhere(random, 2, 20), 25);
        }
        ear.frame();
    }
}

double decibels(double factor) { return 20 * std::log10(std::max(factor, 1e-6)); }

double loudness(const std::vector<float>& samples, std::size_t from, std::size_t count)
{
    double sum = 0;
    for (std::size_t i = from; i < from + count; ++i)
        sum += samples[i] * samples[i];
    return 10 * std::log10(sum / static_cast<double>(count) + 1e-12);
}

void write_wav(const std::string& path, const std::vector<float>& samples)
{
    const std::uint32_t size = static_cast<std::uint32_t>(samples.size() * 2);
    const std::uint32_t head[]
        = {0x46464952, 36 + size, 0x45564157, 0x20746d66, 16, 0x00020001, 44100, 176400, 0x00100004, 0x61746164, size};
    std::string data(reinterpret_cast<const char*>(head), sizeof(head));
    for (float sample : samples) {
        const std::int16_t whole = static_cast<std::int16_t>(std::clamp(sample, -1.0f, 1.0f) * 32767);
        data.append(reinterpret_cast<const char*>(&whole), 2);
    }
    write_file(path, data);
}

void measure()
{
    {
        Ear ear;
        Random random(2);
        const Sound hum = SFX::of(ear.tree.root()).looping_stream("drone_fly");
        for (int i = 0; i < 128; ++i) {
            SoundPlayer3D& player = ear.tree.root().add<SoundPlayer3D>();
            player.position = somewhere(random, 1, 60);
            player.play(hum);
        }
        for (int i = 0; i < 60; ++i)
            ear.frame();
        const double start = processor_milliseconds();
        for (int i = 0; i < 300; ++i)
            ear.frame();
        report("128 voices, a frame with its mixing", (processor_milliseconds() - start) / 300, "ms");
    }
    {
        Ear ear;
        SFX::of(ear.tree.root()).play("ui_click"); // opens the device
        ear.frame();
        double worst = 0;
        std::string slowest;
        for (const std::string& file : content_files("sounds", ".ogg")) {
            const double start = processor_milliseconds();
            SFX::of(ear.tree.root()).play(file);
            ear.frame();
            if (const double took = processor_milliseconds() - start; took > worst) {
                worst = took;
                slowest = file;
            }
        }
        report("an effect's first time, at worst", worst, "ms", slowest);
        SFX::of(ear.tree.root()).remove_children();
        const double start = processor_milliseconds();
        ear.tree.root().add<SoundPlayer>().play(Sound::read(content_path("sounds/musik/loop_10.ogg")));
        ear.frame();
        report("a piece of music begins", processor_milliseconds() - start, "ms");
    }
    Ear ear;
    const double start = processor_milliseconds();
    fight(ear);
    report("a fight of forty, a frame with its mixing", (processor_milliseconds() - start) / 900, "ms");

    const std::vector<float>& heard = ear.audio->recording;
    const std::size_t part = heard.size() / 3;
    const char* const PARTS[] = {"a walk", "shots beside one", "forty fighting"};
    for (std::size_t i = 0; i < 3; ++i) {
        std::size_t clipped = 0;
        float peak = 0;
        double loudest = -100;
        for (std::size_t k = i * part; k < (i + 1) * part; ++k) {
            peak = std::max(peak, std::abs(heard[k]));
            clipped += std::abs(heard[k]) > 1;
        }
        for (std::size_t k = i * part; k + 8820 < (i + 1) * part; k += 4410)
            loudest = std::max(loudest, loudness(heard, k, 8820));
        report(std::string(PARTS[i]) + ": mean level", loudness(heard, i * part, part), "dB",
            "loudest 0.1 s " + std::to_string(std::lround(loudest)) + " dB, peak "
                + std::to_string(std::lround(decibels(peak))) + " dB, over full scale "
                + std::to_string(100.0 * static_cast<double>(clipped) / static_cast<double>(part)).substr(0, 5) + " %");
    }
    if (const char* path = std::getenv("WENDELMOOR_RECORD"))
        write_wav(path, heard);
}

const Benchmark SOUND("sound", measure);

} // namespace
