#include "game/play/session/admission.h"

#include "game/core/load_timer.h"
#include "game/core/player_identity.h"
#include "game/core/start_settings.h"
#include "game/play/session/server_connection.h"
#include "play/match.h"
#include "system/command_line.h"

#include <gtest/gtest.h>

TEST(Admission, ChoosesTheFactionWithFewestPeople)
{
    const struct {
        int wanted;
        std::array<int, 4> people;
        int team;
    } CASES[] = {
        {-1, {3, 2, 2, 4}, 1},
        {7, {3, 2, 2, 4}, 1},
        {0, {4, 0, 0, 0}, 0},
        {0, {5, 0, 0, 0}, -1},
        {-1, {5, 5, 5, 5}, -1},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(Admission::choose_team(c.wanted, c.people), c.team) << c.wanted;
    EXPECT_EQ(Admission::lowest_free({0, 2, 1, 4}, 0), 3);
    EXPECT_EQ(Admission::lowest_free({0, 8, 9}, 8), 10);
}

TEST(Admission, CleansNames)
{
    EXPECT_EQ(Admission::clean_name("  Anna\t\x7f der \xc2\x85"
                                    "Waldgeist von Wendelmoor"),
        "Anna der Waldgeist v");
    EXPECT_EQ(Admission::clean_name("   "), "");
}

TEST(Admission, ClosesToWhoNeverLogsIn)
{
    Match match;
    match.server.network().admits_everybody = false;
    match.join(1000);
    match.join(1001);
    match.run(10);
    match.world().part<Admission>()->let_in(1001);
    EXPECT_EQ(match.server.network().peers(), (std::vector<int>{1000, 1001}));
    match.run(21);
    EXPECT_EQ(match.server.network().peers(), std::vector<int>{1001});
}

TEST(StartSettings, FromSwitches)
{
    const struct {
        std::vector<std::string> switches;
        int port;
        bool friendly_fire;
        int penalty;
        DeathMode mode;
    } CASES[] = {
        {{}, 7777, false, 1, DeathMode::BOTH},
        {{"--port=1", "--port=8000", "--death-mode=revive"}, 8000, false, 1, DeathMode::REVIVE},
        {{"--port=x", "--death-mode=REVIVE", "--ff-penalty=-2"}, 0, false, 0, DeathMode::BOTH},
        {{"--battleground"}, 7777, true, 1, DeathMode::BOTH},
        {{"--battleground", "--friendly-fire"}, 7777, false, 1, DeathMode::BOTH},
        {{"--friendly-fire=on", "--death-mode=respawn"}, 7777, true, 1, DeathMode::RESPAWN},
    };
    for (const auto& c : CASES) {
        CommandLine line;
        line.game = c.switches;
        StartSettings settings(line);
        SCOPED_TRACE(c.switches.empty() ? "" : c.switches.front());
        EXPECT_EQ(settings.port, c.port);
        EXPECT_EQ(settings.rules.friendly_fire, c.friendly_fire);
        EXPECT_EQ(settings.rules.friendly_fire_penalty, c.penalty);
        EXPECT_EQ(settings.rules.death_mode, c.mode);
    }
}

TEST(ServerConnection, TriesIpv6First)
{
    using Targets = std::vector<std::string>;
    const Targets BOTH = {"10.0.0.1", "fd00::1", "10.0.0.2", "fd00::2"};
    EXPECT_EQ(ServerConnection::choose_targets(BOTH, "", false), (Targets{"fd00::1", "10.0.0.1"}));
    EXPECT_EQ(ServerConnection::choose_targets(BOTH, "fd00::9", false), (Targets{"fd00::9", "10.0.0.1"}));
    EXPECT_EQ(ServerConnection::choose_targets(BOTH, "", true), (Targets{"10.0.0.1"}));
    EXPECT_EQ(ServerConnection::choose_targets({"fd00::1"}, "", true), (Targets{"fd00::1"}));
}

TEST(PlayerIdentity, ShortFormsNameAnInstallation)
{
    std::string key(32, 'a'), device(64, 'b');
    EXPECT_EQ(PlayerIdentity::fingerprint(key).size(), 12u);
    EXPECT_EQ(PlayerIdentity::fingerprint(std::string(32, 'A')), "");
    EXPECT_EQ(PlayerIdentity::progress_key({{"device", device}}), "fp-dev:-bbbbbbbbbbbb");
    EXPECT_EQ(PlayerIdentity::progress_key({{"key", "zu kurz"}}), "");
}

TEST(LoadTimer, KeepsWholeRuns)
{
    std::string run = "\n=== heute ===\n" + std::string(5000, 'x');
    std::string log = std::string(20000, 'a') + run + run;
    EXPECT_EQ(LoadTimer::trimmed(log), run + run);
    EXPECT_EQ(LoadTimer::trimmed(std::string(30000, 'a')), "");
    EXPECT_EQ(LoadTimer::trimmed("kurz"), "kurz");
}
