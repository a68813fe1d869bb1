// What people cost the server, and how they look to others on bad lines.

#include "benchmark.h"

#include "play/match.h"

#include <cmath>
#include <random>

static void wander(std::vector<PlayerCharacter*>& players, std::mt19937& random)
{
    for (PlayerCharacter* player : players)
        if (random() % 100 == 0)
            player->turn(static_cast<float>(random() % 628) / 100, 0);
}

// Only the server's part of a step counts; the clients run between.
static double server_step(Match& match, double seconds, std::vector<PlayerCharacter*>& players)
{
    std::mt19937 random(1);
    double spent = 0;
    const int steps = static_cast<int>(seconds / Tree::STEP);
    for (int i = 0; i < steps; ++i) {
        wander(players, random);
        match.line.advance(Tree::STEP);
        const double start = milliseconds();
        match.server.advance(Tree::STEP);
        spent += milliseconds() - start;
        for (Owned<Tree>& client : match.clients)
            client->advance(Tree::STEP);
    }
    return spent / steps;
}

static const Benchmark COST{"players", [] {
                                Match match;
                                const double empty = [&] {
                                    std::vector<PlayerCharacter*> nobody;
                                    return server_step(match, 2, nobody);
                                }();
                                std::vector<PlayerCharacter*> players;
                                for (int i = 0; i < 20; ++i) {
                                    players.push_back(&match.add(1000 + i, i % 4, {-20.f + 2 * i, 0, 0}));
                                    match.press(*players.back(), MOVE_FORWARD);
                                    match.press(*players.back(), SPRINT);
                                }
                                const double walking = server_step(match, 10, players);
                                report("server step, each of 20 runners", (walking - empty) / 20 * 1000, "us");
                                for (PlayerCharacter* player : players)
                                    match.press(*player, SHOOT);
                                report("server step, 20 runners who all shoot", server_step(match, 10, players), "ms");
                            }};

static const Benchmark SMOOTHNESS{
    "smoothness", [] {
        const struct {
            const char* line;
            SimulatedLine::Quality quality;
        } LINES[] = {
            {"20 ms", {.delay = 0.02}},
            {"50 ms +- 10, 1 % lost", {.delay = 0.05, .jitter = 0.01, .loss = 0.01}},
            {"100 ms +- 20, 3 % lost", {.delay = 0.1, .jitter = 0.02, .loss = 0.03}},
            {"100 ms +- 50, 3 % lost", {.delay = 0.1, .jitter = 0.05, .loss = 0.03}},
        };
        for (const auto& line : LINES) {
            Match match(line.quality);
            PlayerCharacter& runner = match.add(1000, 0, {0, 0, 60});
            PlayerCharacter& seen = match.seen_by(match.add(1001, 1), runner);
            match.press(runner, MOVE_FORWARD);
            match.press(runner, SPRINT);
            match.run(2);
            double errors = 0, late = 0;
            constexpr int FRAMES = 600;
            for (int i = 0; i < FRAMES; ++i) {
                const Vector3 before = seen.position;
                match.run(Tree::STEP);
                const double speed = seen.position.distance(before) / Tree::STEP;
                errors += (speed - 10.5) * (speed - 10.5);
                late += runner.position.distance(seen.position) / 10.5 / FRAMES;
            }
            report(std::string("runner at 10.5 m/s, ") + line.line, std::sqrt(errors / FRAMES), "m/s",
                "uneven, shown " + std::to_string(static_cast<int>(late * 1000)) + " ms late");
        }
    }};

static const Benchmark COLLISION{
    "collision", [] {
        {
            const double start = milliseconds();
            std::vector<Shape> town;
            std::size_t faces = 0;
            for (int square = 0; square < 1000; ++square) {
                Triangles walls;
                for (int i = 0; i < 84; ++i)
                    walls.add_box({8, 5, 0.3f}, Transform::at({float(i % 9) * 10, 2.5f, float(i) * 3}));
                faces += walls.faces.size() / 3;
                town.emplace_back(walls, Shape::OPEN);
            }
            report("shapes of a town made", milliseconds() - start, "ms",
                std::to_string(faces) + " triangles in one thread, budget 500");
        }
        Match match({}, [](GameWorld& world) {
            std::mt19937 random(4);
            for (int i = 0; i < 3000; ++i)
                world.add<StaticBody>(
                    Shape::box({float(random() % 8 + 1), float(random() % 9 + 1), float(random() % 8 + 1)},
                        {float(random() % 380) - 190, 2, float(random() % 380) - 190}),
                    WORLD, "Haus");
        });
        PhysicsWorld& world = physics(match.world());
        std::mt19937 random(5);
        for (float length : {2.4f, 40.f, 200.f}) {
            constexpr int RAYS = 100000;
            const double start = milliseconds();
            for (int i = 0; i < RAYS; ++i) {
                const Vector3 from{float(random() % 380) - 190, 1.5f, float(random() % 380) - 190};
                world.ray(from, from + direction_of(static_cast<float>(random() % 628) / 100) * length, WORLD);
            }
            report("ray of " + std::to_string(length).substr(0, 5) + " m among 3000 houses",
                (milliseconds() - start) * 1000 / RAYS, "us");
        }
    }};
