#include "game/maps/city/shop_mirror.h"
#include "player/match.h"

#include <gtest/gtest.h>

// From the street through the door, past the racks and the counter to the mirror.
TEST(AirsoftShop, OneWalksInAndSeesOneselfInTheMirror)
{
    struct World : GameWorld {
        bool starts_session() const override { return false; }
    };
    Party party([]() -> Owned<Node> { return make<World>(); }, {.delay = 0.03},
        [](Tree& tree) {
            tree.has_display = true;
            tree.keep<MapProfile>().current = MapProfile::HOME;
            tree.keep<CommandLine>().game = {"--join"};
        });
    constexpr int ID = 1000;
    Tree& client = party.join(ID);
    party.run(0.3);
    GameWorld &world = *party.server.scene<GameWorld>(), &seen = *client.scene<GameWorld>();
    world.part<Admission>()->let_in(ID);
    constexpr Vector3 STREET{-740.5f, 0.1f, -1126};
    world.players.spawn({{"t", "player"}, {"id", ID}, {"p", STREET}});
    party.run(0.3);
    PlayerCharacter& player = *seen.find_player(ID);
    const ShopMirror& mirror = *seen.child("Laden_Airsoft_Kugelhain")->child<ShopMirror>("Spiegel");
    EXPECT_FALSE(mirror.is_reflecting());

    for (Vector3 next : {Vector3{-740.5f, 0.12f, -1138}, {-740.9f, 0.12f, -1148}, {-744.6f, 0.12f, -1154.5f},
             {-750.8f, 0.12f, -1159.8f}}) {
        Match::press(player, MOVE_FORWARD);
        for (int step = 0; player.position.flat_distance(next) > 0.4f; ++step) {
            ASSERT_LT(step, 60 * 10) << "stuck at " << player.position.x << ", " << player.position.z;
            Match::look_at(player, {next.x, player.eye().y, next.z});
            party.run(Tree::STEP);
        }
        EXPECT_NEAR(player.position.y, next.y, 0.05f);
    }
    Match::press(player, MOVE_FORWARD, false);
    party.run(0.5);
    EXPECT_LT(world.find_player(ID)->position.distance(player.position), 0.1f);
    EXPECT_TRUE(mirror.is_reflecting());
    Match::look_at(player, STREET);
    Match::press(player, MOVE_FORWARD);
    party.run(4);
    EXPECT_FALSE(mirror.is_reflecting()) << "out of reach";
}
