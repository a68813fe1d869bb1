#include "benchmark.h"
#include "game/app/start/test_bot.h"
#include "game/core/game_world.h"
#include "game/play/player/player_character.h"
#include "game/play/session/admission.h"
#include "net/network.h"
#include "net/simulated_line.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Clients know the map, too: else their bots walk through its houses, and the server puts them out as cheats.
struct Town : GameWorld {
    bool starts_session() const override { return false; }
};

// The home map with its enemies, and 20 bots as clients, in one process. Only the server's rounds are timed.
void measure()
{
    constexpr int PEOPLE = 20;
    setenv("WENDELMOOR_HOME", "/tmp/wendelmoor-messung", 1);
    SimulatedLine line({0.03, 0.005, 0.01});
    Tree server;
    server.keep<CommandLine>().game = {"--enemy-count=150"}; // the most that the town has
    double start = milliseconds(), built = 0;
    server.change_scene([] { return Owned<Node>(make<GameWorld>()); });
    server.advance(Tree::STEP);
    built = milliseconds() - start;
    server.network().admits_everybody = false;
    server.network().start(line.server());

    std::vector<Owned<Tree>> clients;
    for (int id = 1000; id < 1000 + PEOPLE; ++id) {
        clients.push_back(make<Tree>());
        Tree& client = *clients.back();
        client.change_scene([] { return Owned<Node>(make<Town>()); });
        client.advance(Tree::STEP);
        client.network().start(line.client(id));
    }
    std::vector<double> rounds;
    auto run = [&](double seconds) {
        for (int i = 0; i < seconds / Tree::STEP; ++i) {
            line.advance(Tree::STEP);
            double before = thread_milliseconds();
            server.advance(Tree::STEP);
            rounds.push_back(thread_milliseconds() - before);
            for (Owned<Tree>& client : clients)
                client->advance(Tree::STEP);
        }
    };
    run(0.5);
    for (Owned<Tree>& client : clients) {
        client->scene<GameWorld>()->part<Admission>()->join_open_server({{"name", "Bot"}});
        client->scene()->add<TestBot>("dicht", "Messung");
    }
    run(20);
    rounds.clear();
    server.network().counts = {};
    constexpr double SECONDS = 20;
    run(SECONDS);
    std::sort(rounds.begin(), rounds.end());
    report("home map of a server built", built, "ms");
    int enemies = 0;
    for ([[maybe_unused]] Node& enemy : server.scene<GameWorld>()->child("Enemies")->children())
        ++enemies;
    report("server's round, median", rounds[rounds.size() / 2], "ms",
        std::to_string(server.scene()->count(ALL_PLAYERS)) + " players, " + std::to_string(enemies) + " enemies");
    report("server's round, 99 of 100 below", rounds[rounds.size() * 99 / 100], "ms", "budget 4");
    const Network::Counts& counts = server.network().counts;
    report("sent to each client",
        static_cast<double>(counts.ordered_bytes + counts.motion_bytes) / 1000 / SECONDS / PEOPLE, "kB/s", "budget 30");
}

const Benchmark WORLD{"world", measure};

} // namespace
