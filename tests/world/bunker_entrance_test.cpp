#include "game/core/notices.h"
#include "game/core/quest_families.h"
#include "game/maps/bunker/bunker_entrance.h"
#include "game/maps/houses/house_door.h"
#include "game/play/session/map_travel.h"
#include "only_the_map.h"
#include "play/match.h"

#include <gtest/gtest.h>

// Through the doors in the town, down the long stair, and on to the bunker's server.
TEST(BunkerEntrance, LeadsDownToTheBunker)
{
    Party party([]() -> Owned<Node> { return make<OnlyTheMap>(); }, {},
        [](Tree& tree) {
            tree.keep<CommandLine>().game = {"--join", "--enemy-count=0"};
        });
    Tree& client = party.join(1000);
    party.run(0.3);
    GameWorld& world = *party.server.scene<GameWorld>();
    world.part<Admission>()->let_in(1000);
    BunkerEntrance& entrance = *world.find<BunkerEntrance>();
    const Vector3 begin = entrance.to_local(world.exits.begin_for(entrance.to_world({0, -30, -56})));
    EXPECT_GT(begin.z, -52) << "who left the game below begins on the stair, and can go on";
    EXPECT_LT(begin.z, -45);
    world.players.spawn({{"t", "player"}, {"id", 1000}, {"team", 0}, {"p", entrance.to_world({0, 0.1f, 1.5f})}});
    party.run(0.5);
    PlayerCharacter& player = *client.scene<GameWorld>()->find_player(1000);
    journey(player).home = {.address = "127.0.0.1", .port = 7790}; // that realm has a bunker

    Match::look_at(player, entrance.to_world({0, 1, -2}));
    Match::press(player, MOVE_FORWARD);
    party.run(2);
    EXPECT_GT(entrance.to_local(player.position).z, 0) << "the doors are closed";
    const auto use_door = [&] {
        Match::press(player, INTERACT);
        party.run(0.1);
        Match::press(player, INTERACT, false);
        party.run(1);
    };
    std::string told;
    client.keep<NoticeLine>().show = [&](const std::string& text, double) { told = text; };
    use_door();
    EXPECT_GT(entrance.to_local(player.position).z, 0) << "who hasn't got the key stays outside";
    EXPECT_NE(told, "") << "and hears why";
    world.find_player(1000)->state.level = 9;
    for (Tree* tree : {&party.server, &client})
        tree->keep<QuestsDone>().has_done = [](const PlayerCharacter&, const std::string&) { return true; };
    party.run(0.3);
    use_door();
    for (HouseDoor& door : world.all(HOUSE_DOORS))
        EXPECT_EQ(door.is_open(), door.above<BunkerEntrance>() != nullptr) << "one opens both, and no others";

    party.run(8);
    EXPECT_LT(player.position.y, -8);
    const MapProfile& map = map_profile(client.root());
    for (int i = 0; i < 300 && map.current == MapProfile::HOME; ++i)
        party.run(0.1);
    EXPECT_EQ(map.current, MapProfile::BUNKER);
}
