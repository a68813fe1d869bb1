#include "game/screen/sound/ambient_zones.h"

#include "audio/audio.h"
#include "audio/sound_player.h"
#include "scene/tree.h"

#include <cmath>
#include <gtest/gtest.h>

// Two neighbours with different sounds, a third with the second one's, and one that can't be heard.
TEST(AmbientZones, OneFadesOutBeforeTheNextBegins)
{
    Tree tree;
    tree.has_display = true;
    Audio::of(tree.root()).record();
    const Handle<Node3D> walker = tree.root().add<Node3D>("Spieler");
    AmbientZones& zones = tree.root().add<AmbientZones>(std::vector<Record>{
        {{"type", "area"}, {"x", 0}, {"z", 0}, {"klang", "wetter_wind"}, {"klang_lautstaerke", 0.5}},
        {{"type", "area"}, {"x", 10}, {"z", 0}, {"klang", "kirchensound"}},
        {{"type", "area"}, {"x", 20}, {"z", 0}, {"klang", "kirchensound"}, {"klang_lautstaerke", 0}},
        {{"type", "area"}, {"x", 30}, {"z", 0}, {"klang", "no_such_sound"}},
        {{"type", "area"}, {"x", 40}, {"z", 0}},
    });
    zones.listener = walker;
    const auto run = [&](double seconds) {
        for (int i = 0; i < std::lround(seconds * 60); ++i)
            tree.advance(1.0 / 60);
    };
    run(2.5);
    const SoundPlayer& player = *zones.find<SoundPlayer>();
    EXPECT_NEAR(player.level, -6.02, 0.05);
    const Shared<const SoundFile> wind = player.sound().file;
    walker->position.x = 10;
    run(2);
    EXPECT_EQ(player.sound().file, wind);
    EXPECT_LT(player.level, -15);
    run(3.2);
    EXPECT_NE(player.sound().file, wind);
    EXPECT_NEAR(player.level, 0, 0.05);
    const double played = player.seconds_played();
    walker->position.x = 20;
    run(0.5);
    EXPECT_EQ(player.level, -60);
    EXPECT_GT(player.seconds_played(), played) << "the same sound goes on";
    for (float silent : {30.0f, 40.0f}) {
        walker->position.x = silent;
        run(3);
        EXPECT_FALSE(player.is_playing()) << silent;
    }
}
