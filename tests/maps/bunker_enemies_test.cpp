#include "game/maps/bunker/bunker_world.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/combat/thrown_things.h"
#include "game/play/player/player_health.h"
#include "game/play/weapons/socks_barrier.h"
#include "math/placing.h"
#include "play/match.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace {

struct BunkerGame : GameWorld {
    void enter_world() override
    {
        map_profile(*this).current = MapProfile::BUNKER;
        GameWorld::enter_world();
    }
};

} // namespace

TEST(BunkerEnemies, FillTheRoomsWhileSomebodyPlays)
{
    Party party([] { return Owned<Node>(make<BunkerGame>()); });
    GameWorld& world = *party.server.scene<GameWorld>();
    party.run(3);
    EXPECT_EQ(world.count(STREET_ENEMIES), 0) << "nobody is here";

    party.join(1000);
    party.run(0.3);
    world.part<Admission>()->let_in(1000);
    world.part<Admission>()->server_add_player(1000, {{"name", "Anna"}, {"team", 0}});
    party.run(3);
    const int first = world.count(STREET_ENEMIES);
    EXPECT_GT(first, 0);
    party.run(31);
    EXPECT_GT(world.count(STREET_ENEMIES), first);
    for (const BunkerRoom& room : world.part<BunkerWorld>()->rooms()) {
        int here = 0;
        for (const StreetEnemy& enemy : world.all(STREET_ENEMIES))
            here += room.holds({enemy.position.x, enemy.position.z}, enemy.position.y);
        EXPECT_LE(here, room.enemies + 2) << "they may walk from room to room";
    }
}

TEST(BunkerEnemies, ComeRoundWallsToWhoEntersTheirRoom)
{
    Party party([] { return Owned<Node>(make<BunkerGame>()); });
    GameWorld& world = *party.server.scene<GameWorld>();
    party.join(1000);
    party.run(0.3);
    world.part<Admission>()->let_in(1000);
    world.part<Admission>()->server_add_player(1000, {{"name", "Anna"}, {"team", 0}});
    party.run(0.3);
    PlayerCharacter& anna = *world.find_player(1000);
    party.run(35);
    std::vector<Vector3> places{{-25.9f, 1, -2.9f}}; // on a box beside a thin wall
    for (const char* name : {"Lager", "Quartier A", "Pumpwerk"}) {
        const auto& rooms = world.part<BunkerWorld>()->rooms();
        const BunkerRoom& room = *std::ranges::find(rooms, name, &BunkerRoom::name);
        places.push_back(lifted(room.rect.centre() + Vector2{1, 1}, room.floor()));
    }
    for (const Vector3 place : places) {
        anna.state.health = PlayerHealth::MAX_HEALTH;
        for (int i = 0; i < 60 * 60 && anna.state.health == PlayerHealth::MAX_HEALTH; ++i) {
            anna.position = place;
            party.server.advance(Tree::STEP);
        }
        EXPECT_LT(anna.state.health, PlayerHealth::MAX_HEALTH) << place.x << ", " << place.z;
    }
}

TEST(BunkerRooms, LeaveTheWayThroughEachDoorFree)
{
    Party party([] { return Owned<Node>(make<BunkerGame>()); });
    party.run(0.1);
    const GameWorld& world = *party.server.scene<GameWorld>();
    int doors = 0;
    for (const BunkerRoom& room : world.part<BunkerWorld>()->rooms()) {
        const auto expect_free = [&](Vector2 door, Vector2 out) {
            ++doors;
            for (double way : {-0.75, 0.75}) {
                const Vector2 at = door + out * way;
                EXPECT_TRUE(BunkerWorld::floor_at(world, {float(at.x), room.floor(), float(at.y)}))
                    << room.name << ": " << at.x << ", " << at.y;
            }
        };
        for (const BunkerRoom::Door& door : room.doors)
            expect_free(door.at, BunkerRoom::direction(door.side));
        for (const BunkerPlan::Wall& wall : BunkerPlan(room).walls)
            if (const auto [from, to] = BunkerPlan::line_of(room, wall); wall.kind == BunkerPlan::DOOR)
                expect_free((from + to) / 2, wall.side == 0 ? Vector2{1, 0} : Vector2{0, 1});
    }
    EXPECT_GT(doors, 100);
}

TEST(BunkerRooms, WhatIsThrownThereLiesOnTheFloor)
{
    Party party([] { return Owned<Node>(make<BunkerGame>()); });
    party.run(0.1);
    GameWorld& world = *party.server.scene<GameWorld>();
    for (const BunkerRoom& room : world.part<BunkerWorld>()->rooms())
        ThrownThings::server_spawn_socks(world, lifted(room.rect.centre(), room.floor() + 1.6f), {0, 0, -1}, 1000);
    for (const SocksBarrier& barrier : world.all(SOCKS_BARRIERS))
        EXPECT_TRUE(physics(world).ray(barrier.position, barrier.position - UP * 0.1f, WORLD)) << barrier.position.y;
    EXPECT_GT(world.count(SOCKS_BARRIERS), 10);
}
