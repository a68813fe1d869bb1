#include "audio/audio.h"
#include "audio/sound_player.h"
#include "game/core/map_profile.h"
#include "game/core/session.h"
#include "game/screen/sound/game_music.h"
#include "game/screen/sound/menu_music.h"
#include "game/screen/sound/music_settings.h"
#include "scene/tree.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

struct Stage {
    Tree tree;
    GameMusic* music;
    bool is_enemy_seen = false, is_in_shop = false;

    Stage()
    {
        tree.has_display = true;
        tree.keep<MusicSettings>() = {};
        tree.keep<MusicSettings>().loop_volume = tree.keep<MusicSettings>().fight_volume = 1;
        Audio::of(tree.root()).record();
        music = &tree.root().add<GameMusic>();
        music->player = tree.root().add<Node3D>("Spieler");
        music->sees_enemy = [this] { return is_enemy_seen; };
        music->is_in_shop = [this](Vector3) { return is_in_shop; };
    }
    void run(double seconds)
    {
        for (int i = 0; i < std::lround(seconds * 20); ++i)
            tree.advance(1.0 / 20);
    }
    enum Deck { CALM, FIGHT, SHOP };
    // What both players of a deck make together, in dB; -100 when none is heard.
    double level(Deck deck) const
    {
        double power = 1e-10;
        int number = 0;
        for (Node& child : music->children())
            if (const SoundPlayer& player = dynamic_cast<SoundPlayer&>(child); number++ / 2 == deck)
                if (player.is_playing() && !player.is_paused())
                    power += std::pow(10, player.level / 10);
        return 10 * std::log10(power);
    }
    void expect(double calm, double fight, double shop, const char* when)
    {
        EXPECT_NEAR(level(CALM), calm, 0.5) << when;
        EXPECT_NEAR(level(FIGHT), fight, 0.5) << when;
        EXPECT_NEAR(level(SHOP), shop, 0.5) << when;
    }
};

constexpr double NONE = -100;

} // namespace

TEST(GameMusic, FollowsWhatHappens)
{
    Stage stage;
    stage.run(4.5);
    stage.expect(-10, NONE, NONE, "at peace");
    stage.is_enemy_seen = true;
    stage.run(0.1);
    stage.is_enemy_seen = false;
    stage.run(2);
    stage.expect(NONE, -6, NONE, "one look at an enemy");
    stage.run(7.5);
    stage.expect(NONE, -6, NONE, "held for ten seconds");
    stage.run(5);
    stage.expect(-10, NONE, NONE, "then peace again");
    stage.is_enemy_seen = true;
    stage.run(3);
    stage.is_in_shop = true;
    stage.run(3);
    stage.expect(NONE, NONE, -10, "no fight in the shop");
    stage.run(120);
    stage.expect(NONE, NONE, -10, "a deck with one track plays it again");
    stage.is_enemy_seen = stage.is_in_shop = false;
    stage.tree.keep<MusicSettings>().loop_volume = 0.5;
    stage.run(15);
    stage.expect(-22.04, NONE, NONE, "the slider counts squared");
    stage.music->player->remove();
    stage.run(4);
    stage.expect(NONE, NONE, NONE, "nobody is here");
}

TEST(GameMusic, TracksFlowIntoEachOther)
{
    Stage stage;
    stage.run(5);
    double softest = 0;
    for (int i = 0; i < 130 * 4; ++i) { // longer than any track
        stage.run(0.25);
        softest = std::min(softest, stage.level(Stage::CALM));
    }
    EXPECT_NEAR(softest, -10, 0.5);
}

TEST(GameMusic, MapsHaveTheirTracks)
{
    const struct {
        const char* map;
        bool is_battleground;
        std::size_t calm, fight, shop;
    } CASES[] = {
        {MapProfile::HOME, false, 2, 3, 1},
        {MapProfile::HOME, true, 2, 4, 1},
        {MapProfile::ZEITREISE, false, 0, 0, 0},
        {MapProfile::BUNKER, false, 0, 0, 0},
        {MapProfile::BUNKER, true, 2, 4, 0},
        {MapProfile::DUNGEON, false, 2, 4, 0},
        {MapProfile::ZEDIVAVEZID, false, 2, 4, 0},
    };
    for (const auto& c : CASES) {
        const MusicChoice choice = MusicChoice::of(c.map, c.is_battleground);
        EXPECT_EQ(choice.calm.size(), c.calm) << c.map;
        EXPECT_EQ(choice.fight.size(), c.fight) << c.map;
        EXPECT_EQ(choice.shop.size(), c.shop) << c.map;
    }
}

TEST(GameMusic, HearsOfABattlegroundAtTheLogin)
{
    Stage stage;
    const Handle<Node3D> player = std::exchange(stage.music->player, {});
    stage.run(1);
    session(stage.tree.root()).battleground = true;
    stage.music->player = player;
    stage.run(1);
    std::string track;
    for (Node& child : stage.music->children())
        if (const SoundPlayer& deck = dynamic_cast<SoundPlayer&>(child); deck.is_playing())
            track = deck.sound().file->path;
    EXPECT_TRUE(track.ends_with("loop_13.ogg") || track.ends_with("loop_14.ogg")) << track;
}

TEST(MenuMusic, FadesOutAndComesBack)
{
    Stage stage;
    MenuMusic& music = MenuMusic::of(stage.tree.root());
    music.fade_out(); // nothing plays yet
    music.play_menu();
    const SoundPlayer& player = *music.find<SoundPlayer>();
    stage.run(2);
    music.fade_out();
    stage.run(1);
    EXPECT_NEAR(player.level, -30, 4);
    music.play_menu();
    EXPECT_EQ(player.level, 0);
    EXPECT_NEAR(player.seconds_played(), 3, 0.2) << "it went on";
    music.fade_out();
    stage.run(2.5);
    EXPECT_FALSE(player.is_playing());
}
