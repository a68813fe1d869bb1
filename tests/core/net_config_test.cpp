#include "game/core/net_config.h"

#include "game/core/map_profile.h"
#include "system/command_line.h"

#include <gtest/gtest.h>

TEST(NetConfig, ComparesVersionsAsNumbers)
{
    const struct {
        const char *a, *b;
        int order;
    } CASES[] = {{"1.12.0", "1.9.0", 1}, {"1.4.02", "1.4.2", 0}, {"1.4", "1.4.0", 0}, {"1.4.2", "1.4.2.9", -1}};
    for (const auto& c : CASES) {
        EXPECT_EQ(NetConfig::compare_versions(c.a, c.b), c.order) << c.a;
        EXPECT_EQ(NetConfig::compare_versions(c.b, c.a), -c.order) << c.a;
    }
    EXPECT_EQ(NetConfig::release_version("1.2"), "1.2.0");
    EXPECT_EQ(NetConfig::release_version("1.2.3.4"), "1.2.3");
    EXPECT_EQ(NetConfig::release_version(""), "");
}

TEST(NetConfig, SaysWhyAClientMayNotJoin)
{
    std::string own = NetConfig::game_version();
    EXPECT_EQ(NetConfig::version_problem(own + ".9"), "");
    EXPECT_NE(NetConfig::version_problem("").find("eine alte Version"), std::string::npos);
    EXPECT_NE(NetConfig::version_problem("999.0").find("noch nicht aktualisiert"), std::string::npos);
}

TEST(NetConfig, OffersOnlyPublicRealmsToPlayers)
{
    EXPECT_EQ(NetConfig::realm_count(false), 2);
    EXPECT_EQ(NetConfig::realm_count(true), 4);
}

TEST(MapProfile, TakesTheLastMapThatExists)
{
    MapProfile profile;
    CommandLine line;
    line.game = {"--map=Dungeon", "--map=dungeon", "--map=Mond"};
    profile.apply_args(line);
    EXPECT_TRUE(profile.is_dungeon());
    EXPECT_EQ(profile.data_path(), "data/map_objects_dungeon.json");
    profile.current = "Mond";
    EXPECT_EQ(profile.data_path(), "data/map_objects.json");
    EXPECT_EQ(MapProfile::title("Mond"), "Mond");
}
