#include "game/core/sound/sfx.h"

#include "audio/audio.h"
#include "game/core/sound/sound_catalogue.h"
#include "scene/tree.h"

#include <gtest/gtest.h>
#include <set>

namespace {

struct Stage {
    Tree tree;
    SFX& sfx;

    explicit Stage(bool has_display = true) : sfx(SFX::of(tree.root()))
    {
        tree.has_display = has_display;
        Audio::of(tree.root()).record();
    }
    int playing() const
    {
        int count = 0;
        for (Node& child : sfx.children())
            count += !child.is_removed();
        return count;
    }
};

} // namespace

TEST(SFX, EveryRowIsFoundAndSounds)
{
    Stage stage;
    std::string_view last;
    for (const CatalogueSound& effect : all_sounds()) {
        EXPECT_LT(last, effect.id) << "the table is searched by alphabet";
        last = effect.id;
        EXPECT_TRUE(stage.sfx.stream_of(effect.id)) << effect.id;
        EXPECT_TRUE(effect.fallback.empty() || SFX::has_sound(effect.fallback)) << effect.id; // one step suffices
    }
}

TEST(SFX, WhatAnIdSoundsLike)
{
    Stage stage;
    SFX& sfx = stage.sfx;
    EXPECT_EQ(sfx.stream_of("security_death").file, sfx.stream_of("enemy_death").file);
    EXPECT_EQ(sfx.stream_of("duzide_penalty").seconds(), sfx.stream_of("cat_penalty").seconds());
    EXPECT_EQ(sfx.stream_of("shoot").seconds(), sfx.stream_of("hpa_shot.ogg").seconds());
    for (const char* nothing :
        {"", "ogg", "no_such_sound", "no_such.ogg", "../data/stimmen.json", "musik/../shoot.ogg"})
        EXPECT_FALSE(sfx.stream_of(nothing)) << nothing;
    EXPECT_TRUE(sfx.looping_stream("drone_fly").loops);
    EXPECT_FALSE(sfx.stream_of("drone_fly").loops);

    std::set<std::string> thunder, reload;
    for (int i = 0; i < 100; ++i) {
        thunder.insert(sfx.pick_variant("wetter_donner_fern"));
        reload.insert(sfx.pick_variant("reload"));
    }
    EXPECT_EQ(thunder, (std::set<std::string>{"wetter_donner_fern", "wetter_donner_fern_2", "wetter_donner_fern_3"}));
    EXPECT_EQ(reload, std::set<std::string>{"reload"});
}

TEST(SFX, EnemiesWarnOnceInThreeSeconds)
{
    Stage stage;
    stage.sfx.play_enemy_near({});
    stage.sfx.play_enemy_near({}, "yellow_enemy_near");
    EXPECT_EQ(stage.playing(), 1);
    for (int i = 0; i < 200; ++i)
        stage.tree.advance(1.0 / 60);
    EXPECT_EQ(stage.playing(), 0) << "single sounds go when they have ended";
    stage.sfx.play_enemy_near({}, "yellow_enemy_near");
    EXPECT_EQ(stage.playing(), 1);
}

TEST(SFX, IsSilentWithoutDisplay)
{
    Stage stage(false);
    stage.sfx.play("shoot");
    stage.sfx.play_at("shoot", {});
    EXPECT_EQ(stage.playing(), 0);
    EXPECT_FALSE(stage.sfx.looping_stream("drone_fly"));
}
