#include "files/file.h"
#include "game/core/teams.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/loot_placement.h"
#include "game/play/items/loot_point.h"
#include "game/play/items/pickup_supply.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/quest_loot.h"
#include "game/play/items/street_pickup.h"
#include "game/play/session/play_time.h"
#include "play/match.h"

#include <gtest/gtest.h>

static StreetPickup& lay(GameWorld& world, PickupKind kind, int amount, int team, Vector3 place)
{
    return world.spawn<StreetPickup>(
        world.pickups, {{"t", "pickup"}, {"kind", kind}, {"amount", amount}, {"team", team}, {"p", place}});
}

static void load_items(Match& match) { ItemCatalog::of(match.world()).load(match.server.keep<CommandLine>()); }

TEST(Pickups, GoToThoseWhoCanUseThem)
{
    Match match;
    GameWorld& world = match.world();
    PlayerCharacter& first = match.on_server(match.add(2, 0, {0, 0, 0}));
    PlayerCharacter& second = match.on_server(match.add(3, 0, {10, 0, 0}));
    PlayerCharacter& other = match.on_server(match.add(4, 1, {20, 0, 0}));
    match.run(0.5);

    first.state.mines = 3;
    Handle<StreetPickup> mines = lay(world, PickupKind::MINES, 5, 0, first.position);
    Handle<StreetPickup> foreign = lay(world, PickupKind::DRONE, 1, 0, other.position);
    match.run(0.5);
    EXPECT_EQ(first.state.mines, 5);
    ASSERT_TRUE(mines);
    EXPECT_EQ(mines->amount(), 3);
    EXPECT_TRUE(foreign);
    EXPECT_FALSE(other.state.has_drone);

    mines->position = second.position;
    match.run(0.5);
    EXPECT_EQ(second.state.mines, 3);
    EXPECT_FALSE(mines);
    EXPECT_EQ(match.world_on(*match.clients[0]).count(PICKUPS), 1); // gone there too

    first.state.health = 50;
    Handle<StreetPickup> health = lay(world, PickupKind::HEALTH, 25, -1, first.position);
    match.run(0.5);
    EXPECT_EQ(first.state.health, 75);
    EXPECT_FALSE(health);
}

TEST(Pickups, WhoThrowsSomethingAwayDoesNotWantItBackAtOnce)
{
    Match match;
    load_items(match);
    PlayerCharacter& player = match.on_server(match.add(2));
    match.run(0.5);
    drop_item(player, "granate", 2);
    StreetPickup& dropped = *match.world().first(PICKUPS);
    EXPECT_NEAR(dropped.position.flat_distance(player.position), 1.5, 0.01);
    Handle<StreetPickup> lying = dropped;
    dropped.position = player.position;
    match.run(7);
    EXPECT_TRUE(lying);
    dropped.position = player.position + Vector3{5, 0, 0};
    match.run(5.5);
    dropped.position = player.position;
    match.run(0.5);
    EXPECT_FALSE(lying);

    match.world().add<StaticBody>(Shape::box({6, 4, 0.2f}, player.position + Vector3{0, 2, -1}), WORLD, "Wand");
    drop_item(player, "granate", 2);
    EXPECT_GT(match.world().first(PICKUPS)->position.z, player.position.z - 0.9f) << "not behind the wall";
}

TEST(Pickups, WhatQuestsLayDownInAHouseIsNotOnItsRoof)
{
    Match match;
    load_items(match);
    match.world().add<StaticBody>(Shape::box({6, 0.3f, 6}, {0, 4, 0}), WORLD, "Dach");
    match.run(0.1);
    spawn_item(match.world(), "granate", 1, {0, 0.05f, 0});
    EXPECT_LT(match.world().first(PICKUPS)->position.y, 1);
}

TEST(Pickups, QuestLootWaitsForEverybodyElse)
{
    Match match;
    load_items(match);
    GameWorld& world = match.world();
    PlayerCharacter& player = match.on_server(match.add(2, 0, {}, {{"realm", true}}));
    auto& bag = *bag_of(player);
    Record character;
    character.set("bag", ItemBag().stored());
    character.make_array("bar").resize(PlayerInventory::BAR_SIZE, "");
    bag.server_attach(character);
    std::string found;
    world.tree().keep<QuestLoot>().found
        = [&](int, const std::string& quests, const std::string& loot, const std::string&) {
              const bool is_new = found.empty();
              found = quests + "/" + loot;
              return is_new;
          };
    LootPoint point{.id = "katze", .item = "katzenhalsband", .quest = "katzen"};
    Handle<Node> loot = spawn_loot(world, point);
    ASSERT_TRUE(loot);
    match.run(1);
    EXPECT_EQ(found, "katzen/katze");
    EXPECT_EQ(bag.count_item("katzenhalsband"), 1);
    EXPECT_TRUE(loot);

    // A hurt bot, which has no bag, would put a bandage on.
    match.on_server(match.add(3, 0, {5, 0, 0})).state.health = 50;
    loot = spawn_loot(world, {.id = "mull", .item = "verband", .east = 5, .quest = "lazarett"});
    match.run(1);
    EXPECT_TRUE(loot);

    // A stack that doesn't fit leaves the rest behind.
    bag.server_add("granate", 15);
    point = {.id = "kiste", .item = "granate", .count = 8};
    auto* grenades = static_cast<StreetPickup*>(spawn_loot(world, point));
    match.run(1);
    EXPECT_EQ(bag.count_item("granate"), 20);
    EXPECT_EQ(grenades->amount(), 3);
}

TEST(Pickups, AnEncounterStartsWithSupplies)
{
    Match match({}, [](GameWorld& world) {
        Node& spawns = world.add<Node>("TeamSpawns");
        for (int team = 0; team < Teams::COUNT; ++team)
            spawns.add<Node3D>(Teams::SPAWN_NODES[team]).position = {team * 50.0f, 0, -50};
    });
    match.add(2, 0, {0, 0, 150}); // too far off to take any
    GameWorld& world = match.world();
    world.part<PlayTime>()->begin();
    auto count = [&](PickupKind kind) {
        int sum = 0;
        for (const StreetPickup& pickup : world.all(PICKUPS))
            sum += pickup.kind == kind;
        return sum;
    };
    EXPECT_EQ(count(PickupKind::HEALTH), 40);
    EXPECT_EQ(count(PickupKind::GRENADE), 12);
    match.run(0.1);
    EXPECT_EQ(count(PickupKind::DRONE), 4);
    EXPECT_EQ(count(PickupKind::MINES), 20);
    for (StreetPickup& pickup : world.all(PICKUPS))
        if (pickup.kind == PickupKind::DRONE)
            pickup.remove();
    match.run(4);
    EXPECT_EQ(count(PickupKind::DRONE), 0); // not at once
}

// Else whoever plays alone leaves and comes back for more.
TEST(Pickups, WhatWasTakenStaysAwayThoughEverybodyLeaves)
{
    Match match;
    const std::string folder = testing::TempDir() + "fundstelle";
    write_file(folder + "/" + Match::NOWHERE + "/items/riegel.cfg", "[loot]\nitem = \"energieriegel\"\n");
    match.server.keep<CommandLine>().game = {"--content-dir=" + folder};
    load_items(match);
    match.add(2, 0, {0, 0, 150});
    GameWorld& world = match.world();
    const auto lying = [&world]() -> StreetPickup* {
        for (StreetPickup& pickup : world.all(PICKUPS))
            if (pickup.item == "energieriegel")
                return &pickup;
        return nullptr;
    };
    world.part<PlayTime>()->begin();
    match.run(0.1);
    ASSERT_TRUE(lying());
    world.part<PickupSupply>()->collected(*lying());
    world.part<PlayTime>()->reset();
    world.part<PlayTime>()->begin();
    match.run(0.1);
    EXPECT_FALSE(lying());
}
