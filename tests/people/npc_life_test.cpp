#include "files/ini.h"
#include "game/core/environment/day_cycle.h"
#include "game/people/npc/npc_placement.h"
#include "game/people/npc/npc_seats.h"
#include "game/people/npc/quest_definition.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/player/player_forces.h"
#include "only_the_map.h"
#include "own_home.h"
#include "play/match.h"

#include <gtest/gtest.h>

#include <cmath>

static QuestNpc& add_npc(Match& match, const std::string& id, const std::string& wishes, Vector3 place)
{
    GameWorld& world = match.world();
    return world.npcs.spawn<QuestNpc>(QuestNpc::spawn_record(id, parse_ini("[npc]\n" + wishes).sections, place, 0));
}

static void set_clock(GameWorld& world, const char* time)
{
    CommandLine line;
    line.game = {std::string("--daylight-time=") + time};
    world.part<DayCycle>()->configure(line);
}

TEST(NpcPlacement, LooksWhereItsFileSays)
{
    Match match;
    constexpr struct {
        const char* facing;
        double degrees; // to the left of north
    } CASES[] = {{"", 0}, {"norden", 0}, {"90", -90}, {"westen", 90}, {"mitte", 90}};
    for (const auto& c : CASES) {
        const Record file = parse_ini(std::string("[npc]\nosten=12\nblickt_zu=\"") + c.facing + '"').sections;
        const NpcPlace place = place_of(match.world(), NpcDefinition::read("ida", file));
        EXPECT_NEAR(wrapped_angle(place.yaw - radians(c.degrees)), 0, 0.001) << c.facing;
    }
}

TEST(NpcWalker, StrollsRoundItsPlaceAndThroughNoWall)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({0.2f, 3, 20}, {2, 1.5f, 0}), WORLD, "Wall");
        world.add<StaticBody>(Shape::box({40, 0.12f, 3}, {0, 0.06f, -4}), WORLD, "Pavement");
    });
    set_clock(match.world(), "12:00");
    PlayerCharacter& anna = match.add(1000, 0, {-30, 0, 0});
    QuestNpc& walker = add_npc(match, "ida", "bewegung=\"schlendert\"\nradius=6", {0, 0, 0});
    float farthest = 0, walked = 0, highest = 0;
    for (int i = 0; i < 600; ++i) {
        const Vector3 before = walker.position;
        match.run(0.2);
        walked += walker.position.flat_distance(before);
        farthest = std::max(farthest, walker.position.flat_distance({}));
        highest = std::max(highest, walker.position.y);
        ASSERT_LT(walker.position.x, 1.65f) << "a shoulder in the wall";
        const QuestNpc& seen = *anna.first(QUEST_NPCS);
        ASSERT_LT(seen.position.distance(walker.position), 0.4f) << i;
    }
    EXPECT_GT(walked, 30);
    EXPECT_LT(farthest, 6.1f);
    EXPECT_NEAR(highest, 0.12f, 0.01f) << "up the kerb";
}

TEST(NpcWalker, StopsForPeople)
{
    Match match;
    set_clock(match.world(), "12:00");
    QuestNpc& walker = add_npc(match, "ida", "bewegung=\"schlendert\"", {0, 0, 0});
    PlayerCharacter& anna = match.add(1000, 0, {0, 0, 2});
    match.run(12);
    EXPECT_LT(walker.position.flat_distance({}), 0.3f);
    EXPECT_NEAR(wrapped_angle(walker.rotation.y - PI), 0, 0.1) << "looks at her";
    anna.position = {0, 0, 0.5f};
    match.run(3);
    EXPECT_GT(walker.position.flat_distance(anna.position), 0.85f) << "steps back";
    for (int i = 0; i < 150; ++i) {
        anna.position = walker.position + Vector3{0, 0, 0.6f};
        match.run(0.1);
    }
    EXPECT_LT(walker.position.flat_distance({}), 10.1f) << "but not for ever";
}

TEST(NpcWalker, StaysWhileOneTalksToIt)
{
    Match match;
    set_clock(match.world(), "12:00");
    QuestNpc& walker = add_npc(match, "ida", "bewegung=\"schlendert\"", {0, 0, 0});
    PlayerCharacter& anna = match.on_server(match.add(1000, 0, {0, 0, 5}));
    match.run(4);
    anna.forces.server_move_to(walker.position + Vector3{0, 0, 2.8f}); // people stop for whoever is nearer anyway
    match.run(0.5);
    walker.server_talk_to(anna);
    match.run(1);
    const Vector3 place = walker.position;
    match.run(20);
    EXPECT_EQ(walker.position, place);
    anna.forces.server_move_to({0, 0, 40});
    float farthest = 0;
    for (int second = 0; second < 25; ++second) {
        match.run(1);
        farthest = std::max(farthest, walker.position.flat_distance(place));
    }
    EXPECT_GT(farthest, 0.5f) << "she has gone";
}

TEST(NpcWalker, SleepsAtNightAndChildrenLieDown)
{
    Match match;
    set_clock(match.world(), "12:00");
    const std::string child = "bewegung=\"spielt\"\ngehoert_zu=\"mutter\"\naussehen=\"sex=w size=2\"";
    const QuestNpc& mother = add_npc(match, "mutter", "bewegung=\"schlendert\"", {0, 0, 0});
    const QuestNpc &ada = add_npc(match, "ada", child, {4, 0, 0}), &ben = add_npc(match, "ben", child, {-4, 0, 3});
    match.run(20);
    set_clock(match.world(), "01:00");
    match.run(60);
    const Vector3 bed = mother.position;
    const Vector3 right{std::cos(mother.rotation.y), 0, -std::sin(mother.rotation.y)};
    EXPECT_LT(ada.position.flat_distance(bed + right * 1.15f), 0.3f);
    EXPECT_LT(ben.position.flat_distance(bed - right * 1.15f), 0.3f);
    match.run(10);
    EXPECT_EQ(mother.position, bed);
    set_clock(match.world(), "12:00");
    match.run(20);
    EXPECT_GT(ada.position.flat_distance(bed + right * 1.15f) + ben.position.flat_distance(bed - right * 1.15f), 0.5f);
}

TEST(NpcWalker, ChildrenComeOutOfTheTentInWhichTheySlept)
{
    Match match({}, [](GameWorld& world) {
        world.add<StaticBody>(Shape::box({3, 1.4f, 3}, {1, 0.7f, 0}), WORLD, "Tent");
    });
    set_clock(match.world(), "01:00");
    add_npc(match, "zelt", "unsichtbar=true", {0, 0, 0});
    const std::string child = "bewegung=\"spielt\"\nradius=5\ngehoert_zu=\"zelt\"\naussehen=\"sex=w size=2\"";
    const QuestNpc& ada = add_npc(match, "ada", child, {0, 0, 12});
    match.run(20);
    EXPECT_LT(ada.position.distance({1.15f, 0, 0}), 0.3f) << "in it, not on it";
    set_clock(match.world(), "12:00");
    match.run(20);
    EXPECT_LT(ada.position.distance({0, 0, 12}), 5.1f) << "plays again";
}

TEST(NpcSeats, NobodySitsOnAnothersLap)
{
    NpcSeats seats({{{"type", "zr_bank"}, {"x", 10}, {"z", 0}, {"rot", 90}}, {{"type", "tree_bed"}, {"x", 1}, {"z", 0}},
        {{"type", "zr_stand"}, {"x", 10}, {"z", 9}}});
    const struct {
        Vector3 from, seat;
    } CASES[] = {
        {{10, 0, 1}, {9.97f, 0, 0.9f}}, // the nearest one first
        {{10, 0, 1}, {9.97f, 0, 0}}, {{12, 0, -3}, {9.97f, 0, -0.9f}},
        {{10, 0, 1.5f}, {9.55f, 0, 9.26f}}, // the stall, 7.5 m away
    };
    for (const auto& c : CASES) {
        const auto seat = seats.assign(c.from, "anna");
        ASSERT_TRUE(seat);
        EXPECT_LT(seat->place.distance(c.seat), 0.01f) << c.seat.z;
    }
    EXPECT_FALSE(seats.assign({10, 0, 0}, "berta")) << "too far to the last free one";
}

TEST(QuestNpc, DiesOnceAndComesBack)
{
    Match match;
    QuestNpc& npc = add_npc(match, "klaus", "verwundbar=true\nhp=30\nrespawn_sek=4", {0, 0, -3});
    QuestNpc& other = add_npc(match, "fee", "", {0, 0, -5});
    PlayerCharacter& anna = match.add(1000);
    const PlayerCharacter& attacker = match.on_server(anna);
    npc.take_damage(20, nullptr); // nobody's
    npc.take_damage(20, &attacker);
    other.take_damage(2000, &attacker);
    EXPECT_TRUE(npc.is_here() && other.is_here());
    npc.take_damage(20, &attacker);
    match.run(0.3);
    EXPECT_LT(anna.first(QUEST_NPCS)->reach(), 0);
    match.run(4);
    EXPECT_EQ(npc.health(), 30);
    EXPECT_GT(anna.first(QUEST_NPCS)->reach(), 0);
}

// The places in the maps' own files: a new hedge or house may stand in somebody's way.
struct InhabitedMap : testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(All, InhabitedMap, testing::Values(MapProfile::HOME, MapProfile::ZEITREISE));

TEST_P(InhabitedMap, NobodyWalksIntoAnything)
{
    const OwnHome home;
    Tree tree;
    tree.keep<MapProfile>().current = GetParam();
    tree.change_scene([] { return Owned<Node>(make<OnlyTheMap>()); });
    tree.advance(Tree::STEP);
    GameWorld& world = *tree.scene<GameWorld>();
    set_clock(world, "12:00");
    world.part<QuestManager>()->server.start();
    struct Walker {
        QuestNpc& npc;
        Vector3 last;
        float walked = 0;
    };
    std::vector<Walker> walkers;
    std::vector<const QuestNpc*> newcomers_ask;
    for (QuestNpc& npc : world.all(QUEST_NPCS)) {
        if (npc.definition.id.starts_with("zeugwart_"))
            newcomers_ask.push_back(&npc);
        EXPECT_TRUE(npc.definition.pose != NpcPose::STANDS || npc.definition.section.text("haltung").empty())
            << npc.definition.id << " finds no bench";
        if (npc.definition.movement != NpcMovement::NONE)
            walkers.push_back({npc, npc.position});
    }
    EXPECT_GT(walkers.size(), 3u);
    for (int step = 0; step < 120 * 60; ++step) {
        tree.advance(Tree::STEP);
        for (auto& [npc, last, walked] : walkers) {
            walked += npc.position.flat_distance(std::exchange(last, npc.position));
            const Capsule body{npc.position + UP * 0.3f, npc.radius * 0.8f, npc.height - 0.4f};
            if (step % 6 == 0)
                ASSERT_FALSE(physics(world).touches(body, WORLD | WALK_ONLY, npc.ignored())) << npc.definition.id;
            for (const QuestNpc* first : newcomers_ask)
                ASSERT_GT(npc.position.flat_distance(first->position), 8) << npc.definition.id << " answers instead";
        }
    }
    for (const auto& [npc, last, walked] : walkers)
        EXPECT_GT(walked, 20) << npc.definition.id << " is shut in";
}
