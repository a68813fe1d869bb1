#include "game/play/player/player_guard.h"
#include "only_the_map.h"
#include "play/match.h"

#include <gtest/gtest.h>
#include <random>

class Walking : public testing::TestWithParam<const char*> {};

// People who wander through the real maps, on an ordinary line.
TEST_P(Walking, NobodyIsTakenForACheat)
{
    static std::string map;
    map = GetParam();
    Party party([]() -> Owned<Node> { return make<OnlyTheMap>(); }, {.delay = 0.05, .jitter = 0.02, .loss = 0.02},
        [](Tree& tree) {
            tree.keep<MapProfile>().current = map;
            tree.keep<CommandLine>().game = {"--join"};
        });
    auto world_on = [](Tree& tree) -> GameWorld& { return *tree.scene<GameWorld>(); };
    GameWorld& world = world_on(party.server);
    std::vector<PlayerCharacter*> players;
    for (int i = 0; i < 4; ++i) {
        const int id = 1000 + i;
        Tree& client = party.join(id);
        party.run(0.3);
        world.part<Admission>()->let_in(id);
        world.players.spawn({{"t", "player"}, {"id", id}, {"team", i}, {"p", player_spawn_position(world, i, 0)}});
        party.run(0.3);
        players.push_back(world_on(client).find_player(id));
        Match::press(*players.back(), MOVE_FORWARD);
    }
    std::mt19937 random(3);
    double walked = 0;
    for (int step = 0; step < 60 * 120; ++step) {
        for (PlayerCharacter* player : players) {
            walked += player->velocity.flat().length() * Tree::STEP;
            if (random() % 150 == 0)
                player->turn(static_cast<float>(random() % 628) / 100, 0);
            for (const Action* action : {&SPRINT, &JUMP, &CROUCH})
                if (random() % 400 == 0)
                    Match::press(*player, *action, random() % 2);
            world.find_player(player->peer_id)->state.protection_left = 5; // the streets are full of enemies
        }
        party.run(Tree::STEP);
    }
    for (PlayerCharacter* player : players)
        EXPECT_EQ(world.find_player(player->peer_id)->guard->strikes(), 0) << map;
    EXPECT_GT(walked, 4 * 120 * 1.0) << "they are stuck on " << map;
}

INSTANTIATE_TEST_SUITE_P(Maps, Walking,
    testing::Values(
        MapProfile::HOME, MapProfile::BUNKER, MapProfile::DUNGEON, MapProfile::ZEITREISE, MapProfile::ZEDIVAVEZID));
