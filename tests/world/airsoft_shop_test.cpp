#include "game/maps/city/shop_front.h"
#include "game/maps/city/shop_mirror.h"
#include "game/people/bots/way_search.h"
#include "only_the_map.h"
#include "play/match.h"

#include <gtest/gtest.h>

// From the street through the door, past whatever stands there, to the mirror.
TEST(AirsoftShop, OneWalksInAndSeesOneselfInTheMirror)
{
    Party party([]() -> Owned<Node> { return make<OnlyTheMap>(); }, {.delay = 0.03},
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
    const ShopFront& shop = *seen.child<ShopFront>("Laden_Airsoft_Kugelhain");
    const ShopMirror& mirror = *shop.child<ShopMirror>("Spiegel");
    const Vector2 before_door = shop.door_fronts(6).front();
    const Vector3 street{float(before_door.x), 0.1f, float(before_door.y)},
        before_mirror = mirror.to_world({0, 0, 1.5f});
    world.players.spawn({{"t", "player"}, {"id", ID}, {"p", street}});
    party.run(0.3);
    PlayerCharacter& player = *seen.find_player(ID);
    EXPECT_FALSE(mirror.is_reflecting());

    WaySearch way(player, player.position, before_mirror);
    while (!way.step(1000)) {}
    ASSERT_TRUE(way.has_found());
    for (Vector3 next : way.points()) {
        Match::press(player, MOVE_FORWARD);
        for (int step = 0; player.position.flat_distance(next) > 0.4f; ++step) {
            ASSERT_LT(step, 60 * 10) << "stuck at " << player.position.x << ", " << player.position.z;
            Match::look_at(player, {next.x, player.eye().y, next.z});
            party.run(Tree::STEP);
        }
    }
    EXPECT_NEAR(player.position.y, ShopRoom::FLOOR, 0.05f);
    Match::press(player, MOVE_FORWARD, false);
    party.run(0.5);
    EXPECT_LT(world.find_player(ID)->position.distance(player.position), 0.1f);
    EXPECT_TRUE(mirror.is_reflecting());
    Match::look_at(player, street);
    Match::press(player, MOVE_FORWARD);
    party.run(4);
    EXPECT_FALSE(mirror.is_reflecting()) << "out of reach";
}
