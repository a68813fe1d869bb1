#include "game/play/session/server_hooks.h"

#include "files/content.h"
#include "files/file.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_health.h"
#include "play/match.h"
#include "system/command_line.h"

#include <gtest/gtest.h>

TEST(ServerHooks, SampleGreetsRefusesAndCounts)
{
    Match match;
    ServerHooks& hooks = *match.world().part<ServerHooks>();
    EXPECT_EQ(hooks.check_join(5, {{"name", "Troll"}}, "::1"), "") << "nobody refuses without a script";
    CommandLine line;
    line.game = {"--port=7"};
    hooks.load_extension(content_path("server/beispiel.lua"), line);
    ASSERT_TRUE(hooks.is_loaded());
    EXPECT_EQ(hooks.check_join(5, {{"name", "Der Troll"}}, "::1"), "Dieser Name ist hier gesperrt.");
    EXPECT_EQ(hooks.check_join(5, {{"name", "Anna"}}, "::1"), "");

    PlayerCharacter& victim = match.add(1000, 0);
    PlayerCharacter& shooter = match.add(1001, 1, {20, 0, 0});
    testing::internal::CaptureStdout();
    hooks.notify("join", {1000, "Anna", 0, "::1", "", "", ""});
    hooks.notify("down", {ServerHooks::describe(&victim), ServerHooks::describe(&shooter)});
    const auto& foe
        = match.world().spawn<StreetEnemy>(match.world().enemies, {{"t", "enemy"}, {"p", Vector3{60, 0, 0}}});
    PlayerCharacter& target = match.on_server(victim);
    target.state.protection_left = 0;
    target.health.take_damage(1000, nullptr, &foe);
    std::string output = testing::internal::GetCapturedStdout();
    EXPECT_EQ(output, "P1001 hat 1 getroffen.\nWachposten hat 1 getroffen.\n") << "the greeting goes to Anna alone";
}

TEST(ServerHooks, AllScriptsOfTheListAreAsked)
{
    Match match;
    const std::string folder = testing::TempDir() + "skripte";
    make_folder(folder);
    std::string list = read_file(content_path("server/extension.lua"));
    const std::string names = "{\"wetter\"}";
    ASSERT_NE(list.find(names), std::string::npos);
    write_file(folder + "/extension.lua", list.replace(list.find(names), names.size(), "{'eins', 'zwei', 'drei'}"));
    write_file(folder + "/eins.lua", "function check_join(id, info) return info.name == 'Troll' and 'Nein.' or '' end");
    write_file(folder + "/zwei.lua", "function check_join() return nichts.da end");
    write_file(folder + "/drei.lua", "function check_join(id) return id == 5 and 'Voll.' or '' end");
    ServerHooks& hooks = *match.world().part<ServerHooks>();
    hooks.load_extension(folder + "/extension.lua", {});
    EXPECT_EQ(hooks.check_join(4, {{"name", "Troll"}}, ""), "Nein.");
    EXPECT_EQ(hooks.check_join(5, {{"name", "Anna"}}, ""), "Voll.");
    EXPECT_EQ(hooks.check_join(4, {{"name", "Anna"}}, ""), "");
    delete_folder(folder);
}

TEST(ServerHooks, OutlivesBadScripts)
{
    const struct {
        const char* text;
        bool is_loaded;
    } CASES[] = {
        {"function on_event( fehlt", false},
        {"error('gleich')", false},
        {"function on_event() nichts.da = 1 end function check_join() return {} .. 1 end", true},
        {"function on_event() while true do end end", true},
    };
    for (const auto& c : CASES) {
        Match match;
        std::string path = testing::TempDir() + "erweiterung.lua";
        write_file(path, c.text);
        ServerHooks& hooks = *match.world().part<ServerHooks>();
        hooks.load_extension(path, {});
        EXPECT_EQ(hooks.is_loaded(), c.is_loaded) << c.text;
        hooks.notify("chat", {"hallo"});
        EXPECT_EQ(hooks.check_join(1, {}, ""), "") << c.text;
    }
}
