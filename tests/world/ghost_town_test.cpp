#include "base/repeated_random.h"
#include "game/people/bots/ghost_manager.h"
#include "game/play/player/player_events.h"
#include "only_the_map.h"
#include "play/match.h"

#include <gtest/gtest.h>
#include <map>

// Bots who play in the real town: whoever changes its streets must not lock them in.
TEST(GhostTown, BotsGetAboutFightAndHelpEachOther)
{
    repeat_random(1);
    Party party([]() -> Owned<Node> { return make<OnlyTheMap>(); }, {},
        [](Tree& tree) {
            tree.keep<CommandLine>().game = {"--join", "--enemy-count=0"};
        });
    GameWorld& town = *party.server.scene<GameWorld>();
    std::map<std::string, int> events;
    party.server.keep<PlayerEvents>().happened.connect(town, [&](const PlayerEvent& event) { ++events[event.name]; });
    for (int team = 0; team < 4; ++team)
        town.part<GhostManager>()->spawn_many(team, 3, 1, "", 0.3);

    struct Walker {
        Vector3 place;
        int stay = 0, longest_stay = 0; // seconds
    };
    std::map<int, Walker> walkers;
    for (int second = 0; second < 300; ++second) {
        party.run(1);
        for (const PlayerCharacter& player : town.all(ALL_PLAYERS)) {
            Walker& walker = walkers[player.peer_id];
            const bool stays = player.is_alive() && player.position.distance(walker.place) < 5;
            walker.stay = stays ? walker.stay + 1 : 0;
            walker.longest_stay = std::max(walker.longest_stay, walker.stay);
            if (!stays)
                walker.place = player.position;
        }
    }
    for (const auto& [id, walker] : walkers)
        EXPECT_LT(walker.longest_stay, 90) << "bot " << id << " at " << walker.place.x << ", " << walker.place.z;
    EXPECT_GT(events["hit"], 10);
    EXPECT_GT(events["revive"], 0);
}
