#include "game/core/environment/day_cycle.h"
#include "party.h"
#include "system/command_line.h"

#include <gtest/gtest.h>

static CommandLine line(std::initializer_list<const char*> words)
{
    CommandLine line;
    for (const char* word : words)
        line.game.push_back(word);
    return line;
}

TEST(DayClock, SwitchesOfTheServer)
{
    const double unix = 1767225600 + 10 * 3600, offset = 3600; // 11:00 on the server's clock
    const struct {
        const char* what;
        CommandLine line;
        double expected; // 100 s after the start
    } CASES[] = {
        {"nothing", line({}), 39600 + 100},
        {"unknown mode", line({"--daylight=mittag"}), 39600 + 100},
        {"night", line({"--daylight=night"}), 0},
        {"a time wins over the mode", line({"--daylight=dawn", "--daylight-time=22:15"}), 80100},
        {"a refused time leaves the mode", line({"--daylight=dawn", "--daylight-time=24:00"}), 20700},
        {"a minute an hour", line({"--daylight-speed=60"}), 39600 + 6000},
        {"backwards is standing", line({"--daylight-speed=-3"}), 39600},
        {"bare switch", line({"--daylight-speed"}), 39600},
    };
    for (const auto& c : CASES) {
        ServerClock clock;
        clock.configure(c.line, 50);
        EXPECT_NEAR(clock.seconds(unix + 100, offset, 150), c.expected, 1e-6) << c.what;
    }
}

TEST(DayClock, ClientsLiveInTheServersDay)
{
    ClientClock clock(1000, 0);
    EXPECT_EQ(clock.seconds(500), 70200); // stands until told
    clock.receive({86390, 1, 86400, 0}, 500);
    EXPECT_NEAR(clock.seconds(520), 10, 1e-9);
    EXPECT_NEAR(clock.unix_now(520), 86400 + 86410, 1e-9); // past midnight, not a day early
    clock.receive({86390, 60, 86400, 0}, 500);
    EXPECT_NEAR(clock.unix_now(501), 86400 + 50, 1e-9); // sped up: the real date, the shown time
}

TEST(DayCycle, TellsEveryClientWhatTimeItIs)
{
    Party party([]() -> Owned<Node> {
        Owned<Node> world = make<Node>("World");
        world->add<DayCycle>();
        return world;
    });
    DayCycle& server = *party.server.scene()->child<DayCycle>("DayCycle");
    server.configure(line({"--daylight=night"}));
    DayCycle& client = *party.join(1000).scene()->child<DayCycle>("DayCycle");
    party.run(0.1);
    server.server_sync(0); // as for whoever joins
    party.run(0.1);
    EXPECT_NEAR(client.seconds_of_day(), 0, 1e-6);
    EXPECT_EQ(server.darkness_by_clock(), 1);
    server.set_season(150);
    server.configure(line({"--daylight=day"}));
    party.run(31);
    EXPECT_NEAR(client.seconds_of_day(), 43200, 1e-6);
    EXPECT_LT(server.darkness_by_clock(), 0.2);
    client.freeze_at(46800);
    EXPECT_EQ(client.seconds_of_day(), 46800);
}
