#include "game/maps/zedivavezid/zedivavezid_world.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_exits.h"
#include "game/core/map_profile.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/player/player_character.h"
#include "net/spawn_root.h"
#include "only_the_map.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <array>
#include <cmath>
#include <set>

#include <gtest/gtest.h>

TEST(Zedivavezid, EveryFactionCanWalkToEveryFlag)
{
    Tree tree;
    tree.keep<MapProfile>().current = MapProfile::ZEDIVAVEZID;
    tree.change_scene([]() -> Owned<Node> { return make<OnlyTheMap>(); });
    for (int i = 0; i < 4; ++i)
        tree.advance(Tree::STEP);
    const GameWorld& world = world_of(*tree.scene());
    world.part<CtfManager>()->server_start();
    const auto* level = world.part<ZedivavezidWorld>();
    const auto is_free = [&](Vector3 foot) { return !physics(world).touches({foot, 0.35f, 1.8f}, WORLD); };

    using Cell = std::array<int, 2>;
    const auto cell_of = [](Vector3 place) { return Cell{int(std::lround(place.x)), int(std::lround(place.z))}; };
    std::set<Cell> reached{cell_of(level->spawn_for(0, 0))};
    std::vector<Cell> next{*reached.begin()};
    while (!next.empty()) {
        const auto [x, z] = next.back();
        next.pop_back();
        for (const Cell& beside : {Cell{x + 1, z}, Cell{x - 1, z}, Cell{x, z + 1}, Cell{x, z - 1}})
            if (!reached.contains(beside) && is_free({float(beside[0]), 0.1f, float(beside[1])})) {
                reached.insert(beside);
                next.push_back(beside);
            }
    }
    EXPECT_LT(reached.size(), 188u * 188) << "the wall holds";
    for (int team = 0; team < 4; ++team)
        for (int slot = 0; slot < ZedivavezidWorld::SPAWNS_PER_TEAM; ++slot) {
            const Vector3 place = level->spawn_for(team, slot);
            EXPECT_TRUE(is_free(place) && reached.contains(cell_of(place))) << team << ", " << slot;
            EXPECT_FALSE(world_of(*tree.scene()).exits.is_exit(place));
        }
    const MapExits& exits = world_of(*tree.scene()).exits;
    int ways_home = 0;
    for (const Cell& cell : reached)
        ways_home += exits.is_exit({float(cell[0]), 0.1f, float(cell[1])});
    EXPECT_GE(ways_home, 4) << "a door behind each base";
    EXPECT_EQ(tree.scene()->count(CTF_POINTS), 5);
    for (const CtfPoint& point : tree.scene()->all(CTF_POINTS))
        EXPECT_TRUE(reached.contains(cell_of({float(point.site.place.x), 0, float(point.site.place.y)})))
            << point.site.name;
}

TEST(Zedivavezid, BotsComeWhenTheyAreCalled)
{
    Tree tree;
    tree.keep<MapProfile>().current = MapProfile::ZEDIVAVEZID;
    tree.change_scene([]() -> Owned<Node> { return make<OnlyTheMap>(); });
    const auto wait = [&tree] {
        for (int i = 0; i < 5 / Tree::STEP; ++i)
            tree.advance(Tree::STEP);
    };
    wait();
    GameWorld& world = world_of(*tree.scene());
    world.players.spawn({{"t", "player"}, {"id", 1000}, {"team", 1}, {"p", Vector3{75, 0.1f, -160}}});
    wait();
    EXPECT_EQ(tree.scene()->count(ALL_PLAYERS), 1);
    EXPECT_EQ(world.part<GhostManager>()->spawn_many(2, 3, GhostSight::MODE_ALL, "", 0.4), 3);
    for (const PlayerCharacter& player : tree.scene()->all(ALL_PLAYERS))
        if (player.ghost)
            EXPECT_LT(player.position.distance(team_spawn(world, 2)), 12) << "in their base";
    wait();
    EXPECT_EQ(tree.scene()->count(ALL_PLAYERS), 4);
}
