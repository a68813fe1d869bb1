#include "game/core/map_object_list.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/combat/team_match.h"
#include "game/play/player/player_forces.h"
#include "only_the_map.h"
#include "physics/physics_world.h"
#include "play/match.h"

#include <gtest/gtest.h>

#include <algorithm>

static constexpr std::int64_t HOUR = 3600, NOON = 20000 * 24 * HOUR + 12 * HOUR;

TEST(CtfSite, WhoIsInsideAndWhoMayTakeIt)
{
    const CtfSite plain({{"id", "a"}, {"x", 10}, {"z", -4}, {"radius", 0.2}, {"fang_sekunden", 0}, {"spawn_dz", -8}});
    EXPECT_EQ(plain.name, "a");
    EXPECT_EQ(plain.capture_seconds, 1);
    EXPECT_EQ(plain.spawn, (Vector2{10, 4}));
    EXPECT_TRUE(plain.contains({10.5f, 100, -4}));
    EXPECT_FALSE(plain.contains({10.51f, 0, -4}));
    EXPECT_FALSE(plain.contains({10, 100.01f, -4}));
    EXPECT_TRUE(plain.access_ok(0, false));

    const struct {
        const char *quest, *how;
        int least, level;
        bool is_done, may;
    } CASES[] = {
        {"", "und", 10, 9, true, false},
        {"", "und", 10, 10, false, true},
        {"q", "und", 0, 1, false, false},
        {"q", "oder", 0, 50, false, false}, // no level is asked for
        {"q", "oder", 10, 12, false, true},
        {"q", "oder", 10, 5, true, true},
        {"q", "oder", 10, 5, false, false},
        {"q", "", 10, 12, false, false},
        {"q", "", 10, 12, true, true},
    };
    for (const auto& c : CASES) {
        const CtfSite site({{"id", "a"}, {"quest", c.quest}, {"zugang", c.how}, {"level_min", c.least}});
        EXPECT_EQ(site.access_ok(c.level, c.is_done), c.may) << c.quest << c.how << c.level << c.is_done;
    }
}

TEST(CtfSite, ResetsFollowTheServersClock)
{
    const auto times = [](const char* mode, const char* list, double hours) {
        return CtfSite({{"id", "a"}, {"reset_modus", mode}, {"reset_zeiten", list}, {"reset_stunden", hours}});
    };
    const CtfSite daily = times("zeiten", "18:30, 6 ,, 6,25, x, 7.5, 7:60, 7:30:00", 0);
    EXPECT_EQ(daily.reset_times, (std::vector<int>{6 * HOUR, 18 * HOUR + 1800}));
    EXPECT_EQ(times("stunden", "", 5).reset_times.size(), 5u);
    EXPECT_EQ(times("stunden", "", 0.1).reset_times.size(), 96u);
    EXPECT_EQ(times("stunden", "", 30).reset_times, std::vector<int>{0});
    EXPECT_EQ(times("zeiten", "25", 1).next_reset(NOON, 0), -1);
    EXPECT_EQ(times("aus", "6", 1).last_reset(NOON, 0), -1);

    const std::int64_t offset = 2 * HOUR, evening = NOON + 4 * HOUR + 1800; // 18:30 there
    EXPECT_EQ(daily.next_reset(evening - 1, offset), evening);
    EXPECT_EQ(daily.next_reset(evening, offset), evening + 11 * HOUR + 1800) << "the following one";
    EXPECT_EQ(daily.last_reset(evening, offset), evening);
    EXPECT_EQ(daily.last_reset(evening - 13 * HOUR, offset), evening - 24 * HOUR);
}

// A match of two factions round one point, which takes ten seconds.
struct CtfMatch : Match {
    CtfMatch()
    {
        server.keep<MapObjectList>().set_server_objects({
            {{"type", "ctf"}, {"id", "hof"}, {"name", "Innenhof"}, {"x", 0}, {"z", 0}, {"fang_sekunden", 10},
                {"spawn_dx", 20}},
            {{"type", "ctf"}, {"id", ""}, {"x", 0}, {"z", 0}},
            {{"type", "area"}, {"id", "a"}, {"x", 0}, {"z", 0}},
        });
        world().part<CtfManager>()->server_start();
        run(0.5);
    }
    CtfPoint& point(Tree& tree) { return *tree.scene()->first(CTF_POINTS); }
    int owner() { return point(server).state.owner; }
    void go(PlayerCharacter& player, float x)
    {
        on_server(player).forces.server_move_to({x, 0, 0});
        run(0.6);
    }
};

TEST(Ctf, IsTakenContestedAndLost)
{
    CtfMatch match;
    ASSERT_EQ(match.server.scene()->count(CTF_POINTS), 1);
    PlayerCharacter &blue = match.add(1000, Teams::BLUE, {1, 0, 0}), &red = match.add(1001, Teams::RED, {30, 0, 0});
    match.run(8);
    EXPECT_EQ(match.owner(), CtfPoint::NEUTRAL);
    match.go(red, -3);
    match.run(10);
    EXPECT_EQ(match.owner(), CtfPoint::NEUTRAL) << "contested";
    match.go(red, 30);
    match.run(2.5);
    EXPECT_EQ(match.owner(), Teams::BLUE) << "went on from where it stood";

    PlayerCharacter& late = match.add(1002, Teams::RED, {1, 0, 1});
    EXPECT_EQ(match.point(late.tree()).state.owner, Teams::BLUE);
    EXPECT_EQ(match.point(late.tree()).site.name, "Innenhof");
    EXPECT_EQ(late.tree().keep<MapObjectList>().server_objects().size(), 3u) << "the operator's areas, too";
    const CtfManager& manager = *match.world().part<CtfManager>();
    EXPECT_TRUE(manager.spawn_for(Teams::BLUE, {30, 0, 0}, {41, 0, 0}));
    EXPECT_FALSE(manager.spawn_for(Teams::BLUE, {30, 0, 0}, {40, 0, 0})) << "as near as the team's own";
    EXPECT_FALSE(manager.spawn_for(Teams::RED, {30, 0, 0}, {90, 0, 0}));
    match.go(blue, 40);
    match.run(6);
    match.on_server(late).state.health -= 10;
    match.run(12);
    EXPECT_EQ(match.owner(), Teams::BLUE) << "who is hit must leave before he counts again";
    match.go(late, 10);
    match.go(late, 1);
    match.run(11);
    EXPECT_EQ(match.owner(), Teams::RED);
    EXPECT_EQ(match.point(blue.tree()).state.owner, Teams::RED);

    match.world().part<CtfManager>()->server_reset_all();
    match.run(0.2);
    EXPECT_EQ(match.point(blue.tree()).state.owner, CtfPoint::NEUTRAL);
}

TEST(Ctf, EnemiesWalkRoundThePole)
{
    CtfMatch match;
    PlayerCharacter& anna = match.on_server(match.add(1000, Teams::BLUE, {0, 0, 12}));
    Node& node = match.world().spawn(match.world().enemies, {{"t", "enemy"}, {"p", Vector3{0, 0, -8}}});
    const StreetEnemy& enemy = static_cast<StreetEnemy&>(node);
    float nearest = 100;
    for (int i = 0; i < 200 && enemy.position.flat_distance(anna.position) > 2.5f; ++i) {
        match.run(0.1);
        nearest = std::min(nearest, enemy.position.flat_distance({}));
    }
    EXPECT_LT(enemy.position.flat_distance(anna.position), 2.5f);
    EXPECT_GT(nearest, enemy.radius + 0.1f);
}

TEST(Ctf, InTheTownTheFallenComeBackOnOpenGround)
{
    Tree tree;
    tree.change_scene([]() -> Owned<Node> { return make<OnlyTheMap>(); });
    tree.advance(Tree::STEP);
    GameWorld& world = world_of(*tree.scene());
    world.part<CtfManager>()->server_start();
    ASSERT_GT(tree.scene()->count(CTF_POINTS), 0);
    for (CtfPoint& point : tree.scene()->all(CTF_POINTS)) {
        point.state.owner = Teams::GREEN;
        const Vector3 fallen{float(point.site.place.x), 0, float(point.site.place.y)};
        for (int slot = 0; slot < Teams::MAX_PLAYERS_PER_TEAM; ++slot) {
            const Vector3 place = player_spawn_position(world, Teams::GREEN, slot, &fallen);
            EXPECT_LT(place.distance(fallen), 12) << point.site.name;
            EXPECT_FALSE(physics(world).touches({place + UP * 0.1f, 0.35f, 1.8f}, WORLD)) << point.site.name << slot;
        }
        point.state.owner = CtfPoint::NEUTRAL;
    }
}
