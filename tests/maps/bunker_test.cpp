#include "game/maps/bunker/bunker_entrance.h"
#include "game/maps/bunker/bunker_plan.h"

#include "base/value.h"

#include <map>
#include <set>

#include <gtest/gtest.h>

namespace {

// Cells that can be walked to from the first one.
int reachable_cells(const BunkerRoom& room, const BunkerPlan& plan)
{
    std::map<std::array<int, 3>, BunkerPlan::Kind> walls;
    for (const BunkerPlan::Wall& wall : plan.walls)
        walls[{wall.x, wall.z, wall.side}] = wall.kind;
    auto is_open = [&](int x, int z, int side) {
        auto wall = walls.find({x, z, side});
        return wall == walls.end() || wall->second == BunkerPlan::DOOR;
    };
    std::set<std::pair<int, int>> seen = {{0, 0}};
    std::vector<std::pair<int, int>> next = {{0, 0}};
    auto go = [&](int x, int z, bool may) {
        if (may && seen.insert({x, z}).second)
            next.push_back({x, z});
    };
    while (!next.empty()) {
        auto [x, z] = next.back();
        next.pop_back();
        go(x + 1, z, x + 1 < room.cells_x && is_open(x, z, 0));
        go(x - 1, z, x > 0 && is_open(x - 1, z, 0));
        go(x, z + 1, z + 1 < room.cells_z && is_open(x, z, 1));
        go(x, z - 1, z > 0 && is_open(x, z - 1, 1));
    }
    return static_cast<int>(seen.size());
}

} // namespace

TEST(BunkerPlan, LeavesNoCellClosed)
{
    for (int seed = 0; seed < 200; ++seed) {
        BunkerRoom room({{"x", 0}, {"z", 0}, {"breite", 10 + seed % 30}, {"tiefe", 10 + seed % 17}, {"seed", seed}});
        BunkerPlan plan(room);
        EXPECT_EQ(reachable_cells(room, plan), room.cells_x * room.cells_z) << seed;
    }
}

TEST(BunkerPlan, FollowsFromSeedAndSizeAlone)
{
    Record object = {{"x", 5}, {"z", 5}, {"breite", 25}, {"tiefe", 30}, {"seed", 4}};
    BunkerPlan plan{BunkerRoom(object)};
    object.set("licht", 0.2);
    object.set("stil", "schwarzlicht");
    object.set("tueren", "nord,ost:3");
    EXPECT_EQ(BunkerPlan(BunkerRoom(object)).walls, plan.walls);
    object.set("seed", 5);
    EXPECT_NE(BunkerPlan(BunkerRoom(object)).walls, plan.walls);
}

TEST(BunkerRoom, ReadsDoorsIntoTheMiddleOfCells)
{
    BunkerRoom room({{"x", 0}, {"z", 0}, {"breite", 20}, {"tiefe", 20}, {"tueren", "NORD:-100, ost, oben, ost:1,"}});
    ASSERT_EQ(room.doors.size(), 2u) << "one door a cell, and no unknown sides";
    EXPECT_EQ(room.doors[0].at, (Vector2{-8.75, -10}));
    EXPECT_EQ(room.doors[1].at, (Vector2{10, 1.25}));
}

TEST(BunkerRoom, TakesOnlySizesThatCanBeBuilt)
{
    BunkerRoom huge({{"x", 0}, {"z", 0}, {"breite", 1e8}, {"tiefe", 3}, {"hoehe", 100}, {"stock", -7}});
    EXPECT_EQ(huge.cells_x, 80);
    EXPECT_EQ(huge.cells_z, 2);
    EXPECT_LT(huge.height, 4);
    EXPECT_EQ(huge.stock, -2);
}

TEST(BunkerEntrance, OpensToThoseWhomAQuestHasLedThere)
{
    const struct {
        const char* who;
        bool is_inside;
        int level;
        const char* quest;
        bool is_done, opens;
    } CASES[] = {{"inside, without anything", true, 1, "klopfen", false, true},
        {"quest done", false, 3, "klopfen", true, true}, {"too young", false, 2, "klopfen", true, false},
        {"not asked yet", false, 9, "klopfen", false, false}, {"a door without a quest", false, 9, "", true, false}};
    for (const auto& c : CASES)
        EXPECT_EQ(BunkerEntrance::may_open(c.is_inside, c.level, 3, c.quest, c.is_done), c.opens) << c.who;
}
