// What bots cost the server in the real town.

#include "benchmark.h"
#include "town_guest.h"

#include "base/random.h"
#include "game/people/ai/path_queue.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/way_search.h"
#include "play/match.h"

namespace {

struct TownServer : Party {
    TownServer()
        : Party([]() -> Owned<Node> { return make<Town>(); }, {},
            [](Tree& tree) {
                tree.keep<CommandLine>().game = {"--join", "--enemy-count=0"};
            })
    {
    }
    GameWorld& world() { return *server.scene<GameWorld>(); }
};

const Benchmark GHOSTS{
    "ghosts", [] {
        TownServer town;
        GhostManager& ghosts = *town.world().part<GhostManager>();
        auto step = [&](double seconds) {
            std::vector<double> times;
            for (int i = 0; i < seconds / Tree::STEP; ++i) {
                const double start = thread_milliseconds();
                town.server.advance(Tree::STEP);
                times.push_back(thread_milliseconds() - start);
            }
            std::sort(times.begin(), times.end());
            return times;
        };
        const double empty = median(step(5));
        for (int team = 0; team < 4; ++team)
            ghosts.spawn_many(team, team < 2 ? 3 : 2, 1, "", 0.4);
        const std::vector<double> times = step(180);
        report("server step, ten bots in the town", median(times) - empty, "ms",
            "99 % below " + std::to_string(times[times.size() * 99 / 100]).substr(0, 5) + ", budget 1");
    }};

const Benchmark PATHS{"paths", [] {
                          TownServer town;
                          auto& walker = town.world().add<CapsuleBody>("Walker", 0, WORLD);
                          Random random(5);
                          auto place = [&] {
                              return ground_at(
                                  town.world(), {float(random.real(-230, 230)), 0, float(random.real(-180, 180))}, 80)
                                  .value_or(Vector3{});
                          };
                          double worst = 0, all = 0;
                          constexpr int SEARCHES = 200;
                          for (int i = 0; i < SEARCHES; ++i) {
                              const Vector3 from = place(), to = place();
                              std::vector<double> steps; // the quietest of three tries: others use the machine, too
                              for (int round = 0; round < 3; ++round) {
                                  WaySearch path(walker, from, to);
                                  for (std::size_t step = 0; !path.is_done(); ++step) {
                                      const double start = thread_milliseconds();
                                      path.step(PathQueue::budget(5));
                                      const double spent = thread_milliseconds() - start;
                                      if (round == 0)
                                          steps.push_back(spent);
                                      steps[step] = std::min(steps[step], spent);
                                  }
                              }
                              for (double spent : steps) {
                                  all += spent;
                                  worst = std::max(worst, spent);
                              }
                          }
                          report("way through the town, worst step of its search", worst, "ms",
                              "budget 1; " + std::to_string(all / SEARCHES).substr(0, 4) + " in all");
                      }};

} // namespace
