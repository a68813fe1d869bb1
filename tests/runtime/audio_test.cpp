#include "audio/audio.h"
#include "audio/sound_player.h"
#include "audio/sound_player_3d.h"
#include "files/file.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <gtest/gtest.h>

namespace {

// A hum of 441 Hz at a quarter of full scale, as a WAV file in memory.
Sound hum(double seconds, bool loops = false)
{
    const std::uint32_t count = static_cast<std::uint32_t>(seconds * 44100);
    const std::uint32_t head[] = {0x46464952, 36 + 2 * count, 0x45564157, 0x20746d66, 16, 0x00010001, 44100, 88200,
        0x00100002, 0x61746164, 2 * count};
    std::string data(reinterpret_cast<const char*>(head), sizeof(head));
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::int16_t sample = static_cast<std::int16_t>(8192 * std::sin(TAU * i / 100));
        data.append(reinterpret_cast<const char*>(&sample), 2);
    }
    const std::string path = ::testing::TempDir() + "hum" + std::to_string(count) + ".wav";
    write_file(path, data);
    Sound sound = Sound::read(path);
    sound.loops = loops;
    return sound;
}

struct Stage {
    Tree tree;
    Audio* audio;

    Stage()
    {
        tree.has_display = true;
        audio = &Audio::of(tree.root());
        audio->record();
    }
    void run(double seconds)
    {
        for (int i = 0; i < std::lround(seconds * 60); ++i)
            tree.advance(1.0 / 60);
    }
    // What comes out of both sides together during the next tenth of a second, in dB.
    double loudness(int side = -1)
    {
        run(0.1); // changes of level are smoothed
        audio->recording.clear();
        run(0.1);
        double sum = 1e-20;
        for (std::size_t i = 0; i < audio->recording.size(); ++i)
            if (side < 0 || static_cast<int>(i % 2) == side)
                sum += audio->recording[i] * audio->recording[i];
        return 10 * std::log10(sum / (static_cast<double>(audio->recording.size()) / 2));
    }
};

} // namespace

TEST(Audio, LevelsAreHeardAsAsked)
{
    Stage stage;
    SoundPlayer& flat = stage.tree.root().add<SoundPlayer>();
    flat.play(hum(1, true));
    const double full = stage.loudness();
    EXPECT_NEAR(full, 20 * std::log10(0.25), 0.3) << "both sides as loud as the file";
    flat.level = -12;
    EXPECT_NEAR(stage.loudness(), full - 12, 0.2);
    flat.level = 8;
    EXPECT_NEAR(stage.loudness(), full + 8, 0.2);
    flat.level = 0;
    flat.bus = &stage.audio->bus("Wetter");
    flat.bus->level = -9;
    EXPECT_NEAR(stage.loudness(), full - 9, 0.2);
    flat.stop();
    EXPECT_LT(stage.loudness(), -100);

    SoundPlayer3D& placed = stage.tree.root().add<SoundPlayer3D>();
    placed.play(hum(1, true));
    const struct {
        double distance, db;
    } CASES[] = {{0.5, 0}, {8, 0}, {16, -6}, {40, -14}, {81, -200}};
    for (const auto& c : CASES) {
        placed.position = {0, 0, static_cast<float>(-c.distance)};
        EXPECT_NEAR(std::max(stage.loudness(), -200.0), std::max(full + c.db, -200.0), 0.5) << c.distance << " m";
    }
    placed.position = {-6, 0, 0};
    EXPECT_NEAR(stage.loudness(0) - stage.loudness(1), 9, 3)
        << "what is left is heard on the left, but not there alone";
}

TEST(Audio, WhatComesNearerSoundsHigher)
{
    Stage stage;
    SoundPlayer3D& drone = stage.tree.root().add<SoundPlayer3D>();
    drone.is_swift = true;
    for (const double speed : {-34.3, 34.3}) { // a tenth of sound's
        drone.play(hum(4, true));
        for (int i = 0; i < 120; ++i) {
            drone.position.z = static_cast<float>(-40 + speed * (i - 60) / 60);
            stage.run(1.0 / 60);
        }
        EXPECT_NEAR(drone.seconds_played(), 2 / (1 - speed / 343), 0.05);
    }
}

// Once unpacked as a whole, once while it plays.
TEST(Audio, SoundsEndPauseAndLoopInTime)
{
    for (double length : {1.8, 12.0}) {
        Stage stage;
        Node& scene = stage.tree.root().add<Node>("Szene");
        SoundPlayer& once = scene.add<SoundPlayer>("einmal");
        SoundPlayer& loop = scene.add<SoundPlayer>("immer");
        const Handle<SoundPlayer> remembered = once;
        int ended = 0;
        once.finished.connect(scene, [&ended] { ++ended; });
        once.remove_when_finished();
        once.play(hum(length), length - 1);
        loop.play(hum(length, true), length - 0.5);
        stage.run(0.5);
        EXPECT_NEAR(once.seconds_left(), 0.5, 0.1);
        once.pause();
        stage.run(3);
        EXPECT_NEAR(once.seconds_left(), 0.5, 0.1);
        EXPECT_TRUE(once.is_playing());
        EXPECT_NEAR(loop.seconds_played(), std::fmod(length + 3, length), 0.1);
        once.pause(false);
        stage.run(0.3);
        EXPECT_EQ(ended, 0);
        stage.run(0.4);
        EXPECT_EQ(ended, 1);
        EXPECT_FALSE(remembered);
        EXPECT_TRUE(loop.is_playing());
        scene.remove();
        EXPECT_LT(stage.loudness(), -100) << "sounds end with their parents";
    }
}

TEST(Audio, ALoopHasNoSeam)
{
    for (double length : {1.0, 11.0}) {
        Stage stage;
        stage.tree.root().add<SoundPlayer>().play(hum(length, true));
        stage.run(0.2);
        stage.audio->recording.clear();
        stage.run(length + 1);
        const std::vector<float>& heard = stage.audio->recording;
        float greatest = 0;
        for (std::size_t i = 2; i < heard.size(); ++i)
            greatest = std::max(greatest, std::abs(heard[i] - heard[i - 2]));
        EXPECT_LT(greatest, 0.25 * TAU / 100 * 1.2);
    }
}

// The quiet ones give way when too many sound at once, and come back in time.
TEST(Audio, TheLoudestAreHeardAmongHundreds)
{
    Stage stage;
    const Sound murmur = hum(1.5);
    std::vector<SoundPlayer3D*> crowd;
    for (int i = 0; i < 300; ++i) {
        crowd.push_back(&stage.tree.root().add<SoundPlayer3D>());
        crowd.back()->position = {0, 0, -70};
        crowd.back()->level = -40;
        crowd.back()->play(murmur);
    }
    stage.run(0.5);
    SoundPlayer3D& shot = stage.tree.root().add<SoundPlayer3D>();
    shot.play(hum(1));
    EXPECT_GT(stage.loudness(), -18);
    stage.run(1.2);
    for (SoundPlayer3D* one : crowd)
        EXPECT_FALSE(one->is_playing());
}

TEST(Audio, AHangSwallowsNoSound)
{
    Stage stage;
    SoundPlayer& player = stage.tree.root().add<SoundPlayer>();
    player.play(hum(0.5));
    stage.tree.advance(3); // a map was loaded
    EXPECT_TRUE(player.is_playing());
    const std::vector<float>& heard = stage.audio->recording;
    ASSERT_FALSE(heard.empty());
    EXPECT_GT(*std::max_element(heard.begin(), heard.end()), 0.2f);
}

TEST(Audio, WhatIsNoSoundIsNothing)
{
    const std::string path = ::testing::TempDir() + "text.ogg";
    write_file(path, "OggS, but only by name");
    EXPECT_FALSE(Sound::read(path));
    EXPECT_FALSE(Sound::read(path + ".missing"));
    Stage stage;
    SoundPlayer& player = stage.tree.root().add<SoundPlayer>();
    player.play({});
    EXPECT_FALSE(player.is_playing());
}
