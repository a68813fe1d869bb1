#include "game/core/layers.h"
#include "game/maps/dungeon/dungeon_enemy_plan.h"
#include "game/maps/dungeon/dungeon_layout.h"
#include "game/maps/dungeon/dungeon_path.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_rules.h"
#include "game/play/realm/realm_experience.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

namespace {

const DungeonPath& path()
{
    static const DungeonPath made;
    return made;
}

DungeonLayout layout(int seed)
{
    static const Box3 BOX{{-0.4f, 0, -0.6f}, {0.4f, 1, 0.6f}};
    return {path(), seed, [](const char*) { return &BOX; }};
}

} // namespace

TEST(DungeonPath, AnswersByArc)
{
    EXPECT_NEAR(path().length(), 1589.8, 0.5);
    EXPECT_EQ(path().arc_point(1e6), path().samples().back());
    // Where the corridor crosses itself, the height says which of the two is meant.
    Vector3 crossing{-45, 0, -254.4f};
    double low = path().nearest_arc(crossing, -38.5f), high = path().nearest_arc(crossing, -26.5f);
    EXPECT_GT(high, low + 100);
    EXPECT_NEAR(path().floor_y_at(crossing, -38), -38.5, 0.3);
    EXPECT_NEAR(path().floor_y_at(crossing, -27), -26.5, 0.3);
    EXPECT_EQ(path().nearest_arc({500, 0, 500}, 0), -1);
    EXPECT_TRUE(std::isinf(path().floor_y_at({500, 0, 500}, 0)));
}

TEST(DungeonRooms, LeaveTheCorridorFree)
{
    Tree tree;
    DungeonRooms& rooms = tree.root().add<DungeonRooms>(path());
    const auto is_free = [&](Vector3 from, Vector3 to) { return !physics(rooms).ray(from, to, WORLD); };
    int number = 0;
    for (const DungeonPair& pair : DUNGEON_PAIRS) {
        const auto along_wall = [&](int sample, float height) {
            const Vector3 side = path().side(sample) * static_cast<float>(pair.side);
            return path().samples()[static_cast<std::size_t>(sample)] + side * 4.97f + UP * height;
        };
        for (int i = path().index_at(pair.arc - 7); path().arc(i + 1) < pair.arc + 7; ++i)
            for (float height : {0.03f, 2.0f, 4.9f})
                EXPECT_TRUE(is_free(along_wall(i, height), along_wall(i + 1, height))) << pair.name << " " << i;
        const Vector3 door = rooms.entrance_position(number++), in = path().side_at(pair.arc) * float(pair.side);
        EXPECT_TRUE(is_free(door - in * 2 + UP * 0.2f, door + in + UP * 0.2f)) << pair.name;
        for (float step = 0.03f; step < 1; step += 0.05f)
            EXPECT_FALSE(is_free(door + in * step + UP, door + in * step - UP * 0.1f)) << pair.name;
    }
}

TEST(DungeonLayout, FollowsFromItsSeed)
{
    std::vector<std::size_t> covers;
    for (int seed : {0, 1, 20261119, 2000000000}) {
        DungeonLayout one = layout(seed), again = layout(seed);
        ASSERT_EQ(one.props.size(), again.props.size());
        for (std::size_t i = 0; i < one.props.size(); ++i)
            EXPECT_EQ(one.props[i].place, again.props[i].place);
        covers.push_back(one.cover_points.size());
        EXPECT_GT(one.props.size(), 60u);
        for (const ArcSpan& gallery : one.galleries)
            EXPECT_FALSE(seed != 0 && DungeonZones::overlaps_keep_free(gallery));
        for (const DungeonProp& prop : one.props) {
            double arc = path().nearest_arc(prop.place, prop.place.y);
            EXPECT_FALSE(one.in_gallery(arc) && DungeonZones::in_keep_free(arc)) << arc;
        }
    }
    EXPECT_EQ(covers[0], 71u);
    EXPECT_GT(covers[1], covers[0]);
    EXPECT_GT(covers[2], covers[0]) << "the fixed layout has no extra walls, whatever its generator is seeded with";
}

TEST(DungeonEnemyPlan, HasPostsPatrolsAndOneBoss)
{
    std::vector<DungeonEnemy> plan = plan_dungeon_enemies(path(), layout(5), 5, {"sex=m"}, {1, 2, 3});
    auto count = [&](std::string_view role) {
        return std::count_if(plan.begin(), plan.end(), [&](const DungeonEnemy& enemy) { return enemy.role == role; });
    };
    EXPECT_EQ(count("boss"), 1);
    EXPECT_EQ(plan.back().role, "boss");
    EXPECT_EQ(count("sanitaeter"), 4);
    EXPECT_GE(count("streife"), 18);
    EXPECT_GT(count("posten"), 20);
    for (const DungeonEnemy& enemy : plan)
        if (enemy.role == "sanitaeter")
            EXPECT_FALSE(enemy.is_thrower || enemy.has_shock_rifle);
}

TEST(DungeonRules, HealthAndRewards)
{
    const struct {
        const char* role;
        bool shock, thrower;
        int health;
    } ROLES[] = {{"sanitaeter", true, false, 150}, {"sanitaeter", false, false, 50}, {"posten", false, true, 50},
        {"streife", false, false, 100}};
    for (const auto& c : ROLES)
        EXPECT_EQ(DungeonRules::role_hp(c.role, c.shock, c.thrower), c.health) << c.role;
    const int BOSS[][2] = {{0, 270}, {1, 270}, {2, 540}, {5, 1350}, {9, 1350}};
    for (auto [players, health] : BOSS)
        EXPECT_EQ(DungeonRules::boss_hp(players), health);
    const int DAMAGE[][2] = {{0, 1}, {1, 1}, {10, 1}, {20, 1}, {30, 2}, {40, 2}, {60, 3}};
    for (auto [amount, loss] : DAMAGE)
        EXPECT_EQ(DungeonRules::enemy_damage(amount), loss) << amount;
    const int GROUP[] = {1, 3, 6, 8, 10};
    for (int players = 1; players <= 5; ++players)
        EXPECT_EQ(DungeonRules::enemy_hp(players), GROUP[players - 1]);
    double thursday = 1767225600 - 1767225600 % 604800;
    EXPECT_EQ(RealmExperience::week_number(thursday), RealmExperience::week_number(thursday - 1) + 1);
}
