#include "game/ai/street_enemy.h"
#include "game/sidemaps/bunker_world.h"
#include "player/match.h"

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
