
#include "audio/audio.h"
#include "audio/sound_player_3d.h"
#include "game/core/map_profile.h"
#include "game/looks/figures/npc_voice.h"
#include "scene/tree.h"

#include <cmath>
#include <gtest/gtest.h>

TEST(NpcVoice, WhoSpeaksHow)
{
    const struct {
        Record definition;
        const char* npc_id;
        const char* voice;
    } CASES[] = {
        {{}, "a", "mann"},
        {{}, "b", "mann2"},
        {{{"aussehen", "sex=w"}}, "a", "frau"},
        {{{"aussehen", "sex=w size=2"}}, "a", "kind"},
        {{{"stimme", "koenig"}, {"aussehen", "sex=w"}}, "a", "koenig"},
        {{{"stimme", "koenig"}, {"versteckt", true}}, "a", "stumm"},
        {{{"objekt", "kiste"}}, "a", "stumm"},
        {{{"stimme", " Alter "}}, "a", "alter"},
        {{{"stimme", "papagei"}}, "a", "mann"},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(NpcVoice::voice_of(c.definition, c.npc_id), c.voice);

    EXPECT_EQ(NpcVoice::voice_of_player("", 2), "");
    EXPECT_EQ(NpcVoice::voice_of_player("sex=m", 4), "mann");
    EXPECT_EQ(NpcVoice::voice_of_player("sex=w", 3), "frau2");
    EXPECT_EQ(NpcVoice::voice_of_player("sex=w size=2", -3), "frau");
}

TEST(NpcVoice, PausesAndVaries)
{
    Tree tree;
    tree.has_display = true;
    Audio::of(tree.root()).record();
    NpcVoice& voice = NpcVoice::of(tree.root());
    Node3D& npc = tree.root().add<Node3D>("Konrad");
    const auto wait = [&](double seconds) {
        for (int i = 0; i < std::lround(seconds * 20); ++i)
            tree.advance(1.0 / 20);
    };
    const auto said = [&] {
        const SoundPlayer3D* player = npc.child<SoundPlayer3D>("Stimme");
        return player ? player->sound().file : nullptr;
    };
    wait(1);
    voice.play(npc, "konrad", {}, NpcVoice::GREETING);
    const Shared<const SoundFile> greeting = said();
    ASSERT_TRUE(greeting);
    voice.play(npc, "konrad", {}, NpcVoice::FAREWELL);
    const Shared<const SoundFile> farewell = said();
    EXPECT_NE(farewell, greeting) << "cuts the greeting off";
    wait(3.8);
    voice.play(npc, "konrad", {}, NpcVoice::FAREWELL);
    EXPECT_FALSE(said()) << "too soon";
    Shared<const SoundFile> last = farewell;
    for (int i = 0; i < 20; ++i) {
        wait(4.1);
        voice.play(npc, "konrad", {}, NpcVoice::FAREWELL);
        EXPECT_NE(said(), last);
        last = said();
    }
    map_profile(tree.root()).current = MapProfile::ZEITREISE;
    wait(8);
    voice.play(npc, "konrad", {}, NpcVoice::HIT);
    EXPECT_TRUE(said());
    Node3D& player = tree.root().add<Node3D>("Spieler");
    voice.play_player(player, 2, "", NpcVoice::HIT);
    EXPECT_FALSE(player.child("Stimme")) << "classic figures are silent";
}
