#include "game/looks/clothing/holo_generator.h"
#include "game/play/items/bag_of.h"
#include "game/play/weapons/holo_light.h"
#include "game/screen/sight/sight_gear.h"

#include "game/looks/clothing/andenken.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/items/player_inventory.h"
#include "game/play/realm/character_record.h"
#include "game/play/weapons/jam_grenade.h"
#include "play/match.h"
#include "render/camera.h"

#include <gtest/gtest.h>

// Somebody of a realm in a match, with a helmet and what else it needs.
struct Sight : testing::Test {
    PlayerCharacter& add(int id, const char* goggles = "")
    {
        ItemCatalog::of(match.world()).load(CommandLine());
        PlayerCharacter& player = match.add(id, 0, {}, {{"realm", true}, {"lk", "sex=m helm=0"}});
        ItemCatalog::of(player).load(CommandLine());
        match.on_server(player).state.level = 60;
        bag(player).server_attach(CharacterRecord::normalize(
            {{"level", 60}, {"ausruestung", Record{{"brille", Record{{"i", goggles}}}}}}, Andenken::of(player)));
        match.run(0.3);
        return player;
    }
    PlayerInventory& bag(PlayerCharacter& player) { return *bag_of(match.on_server(player)); }
    void jam(const char* kind, Vector3 at, double seconds = 100)
    {
        ThrownThings::server_spawn_jammer(match.world(), at + UP * 0.1f, {0, -1, 0}, 1000, kind, seconds);
    }
    Match match{{}, [](GameWorld& world) {
                    world.add<StaticBody>(Shape::box({4, 4, 0.4f}, {30, 2, -30}), WORLD, "Wall");
                }};
};

TEST_F(Sight, JammersAreThrownFromTheBarAndWorkForAWhile)
{
    PlayerCharacter& player = add(1000);
    bag(player).server_add("stoergranate_waerme", 2);
    match.run(0.3);
    match.look_at(player, {0, 0, -6});
    match.press(player, SHOOT);
    match.run(0.5);
    match.press(player, SHOOT, false);
    EXPECT_EQ(bag(player).count_item("stoergranate_waerme"), 1);
    EXPECT_EQ(match.on_server(player).state.protection_left, 0);
    EXPECT_EQ(player.state.protection_left, 0);
    const JamGrenade* jammer = player.first(JAMMERS);
    ASSERT_TRUE(jammer);
    EXPECT_FALSE(jammer->is_active()) << "its fuse burns";
    match.run(2);
    EXPECT_TRUE(jammer->is_active());
    EXPECT_EQ(jammer->kind, "waerme");

    jam("nacht", {5, 0, 0}, 3);
    match.run(2);
    EXPECT_EQ(player.count(JAMMERS), 2);
    match.run(3);
    EXPECT_EQ(player.count(JAMMERS), 1);
}

TEST_F(Sight, SwitchThroughTheirModesWhileAHelmetCarriesThem)
{
    PlayerCharacter& player = add(1000, "kombisichtgeraet");
    player.head.add<Camera>().make_current();
    SightGear& sight = player.tree().scene()->add<SightGear>();
    sight.run_frames(true);
    match.run(0.1);
    for (SightMode wanted : {SightMode::NIGHT, SightMode::THERMAL, SightMode::OFF, SightMode::NIGHT}) {
        match.press(player, TOGGLE_SIGHT);
        match.press(player, TOGGLE_SIGHT, false);
        match.run(0.1);
        EXPECT_EQ(sight.mode(), wanted);
        const Color team{1, 0, 0};
        const Color name = wanted == SightMode::THERMAL ? SightFilter::NAME : WHITE;
        EXPECT_EQ(sight.plaque_color(team), wanted == SightMode::OFF ? team : name);
    }
    match.on_server(player).look_text = "sex=m helm=-1";
    match.run(0.2);
    EXPECT_EQ(sight.mode(), SightMode::OFF);
    EXPECT_FALSE(sight.is_available());
}

TEST_F(Sight, JammersDazzleTheirOwnViewFromWhereTheyAreSeen)
{
    PlayerCharacter& player = add(1000, "kombisichtgeraet");
    Camera& eye = player.head.add<Camera>();
    eye.make_current();
    SightGear& sight = player.tree().scene()->add<SightGear>();
    sight.next_mode();
    jam("nacht", {0, 0, -10});
    jam("nacht", {2, 0, -2.5f});
    jam("waerme", {3, 0, -10});
    jam("nacht", {0, 0, 10});   // behind
    jam("nacht", {60, 0, -60}); // behind the wall
    jam("nacht", {0, 0, -90});  // too far
    match.run(2);
    const Jamming jamming = sight.jamming(eye);
    ASSERT_EQ(jamming.glares.size(), 2u);
    EXPECT_GT(jamming.glares[0].size, jamming.glares[1].size);
    EXPECT_NEAR(jamming.glares[1].size, SightGear::glare_size(10), 0.01);
    EXPECT_FALSE(jamming.is_in_dome);
}

TEST_F(Sight, HologramsLightUpOnlyWhereTheyAreMeantFor)
{
    PlayerCharacter& player = add(1000);
    std::string& context = ItemCatalog::of(player).context;
    context = gear_context("Wendelmoor", false);
    EXPECT_TRUE(HoloLight::shines(player, HoloGenerator{"hologramm_shock", true}));
    EXPECT_FALSE(HoloLight::shines(player, HoloGenerator{"hologramm_shock", false})) << "the server says it is off";
    EXPECT_FALSE(HoloLight::shines(player, HoloGenerator{"siegelring", true}));
    context = "";
    EXPECT_FALSE(HoloLight::shines(player, HoloGenerator{"hologramm_shock", true}));
}

TEST(SightGear, WhatItemsAndDistancesMean)
{
    using enum SightMode;
    const struct {
        const char* written;
        std::vector<SightMode> modes;
    } CASES[] = {{"waerme, nacht", {OFF, THERMAL, NIGHT}}, {"enemy", {OFF, ENEMY}}, {"nebel,,", {OFF}}};
    for (const auto& c : CASES) {
        ItemType type;
        type.sight = c.written;
        EXPECT_EQ(SightGear::modes_of(type), c.modes) << c.written;
    }
    EXPECT_FLOAT_EQ(SightGear::glare_size(2.5f), 1);
    EXPECT_FLOAT_EQ(SightGear::glare_size(28), 0.09f);
    EXPECT_FLOAT_EQ(SightGear::glare_size(0), 1.7f);
}
