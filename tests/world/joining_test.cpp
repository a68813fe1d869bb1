#include "files/file.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_store.h"
#include "net/spawn_root.h"
#include "real_programs.h"
#include "real_time.h"

#include <gtest/gtest.h>

namespace {

constexpr double SOON = 20; // seconds on a busy machine; who leaves without a word is missed after thirty

std::vector<std::string> person(const std::string& name, int port, std::vector<std::string> more = {})
{
    std::vector<std::string> switches = {"--join=127.0.0.1", "--port=" + std::to_string(port), "--user=" + name,
        "--password=geheim-" + name, "--register", "--char=" + name, "--accept-legal"};
    switches.insert(switches.end(), more.begin(), more.end());
    return switches;
}

const PlayerCharacter* find(GameWorld& world, const std::string& name)
{
    for (const Node& node : world.players.children())
        if (auto* player = dynamic_cast<const PlayerCharacter*>(&node); player && player->player_name == name)
            return player;
    return nullptr;
}

} // namespace

// Three real programs and one here, on a line that loses datagrams.
TEST(Joining, PeopleMeetMoveAndLeave)
{
    int port = free_port();
    RealProgram server({"--server", "--realm", "--port=" + std::to_string(port), "--bad-line=loss=0.05,delay=0.02"});
    ASSERT_TRUE(server.wait_for("Server laeuft auf Port"));
    RealProgram early(person("Anna", port, {"--team=rot"}));
    ASSERT_TRUE(server.wait_for("Spieler beigetreten: Anna"));

    ClientHere here(person("Berta", port));
    ASSERT_TRUE(here.run_until([&] { return here.figure(); }));
    EXPECT_EQ(here.figure()->player_name, "Berta");
    const PlayerCharacter* anna = find(here.world(), "Anna");
    ASSERT_TRUE(anna) << "who was there before is seen at once";
    EXPECT_EQ(anna->team, 1);

    RealProgram late(person("Carla", port));
    EXPECT_TRUE(here.run_until([&] { return find(here.world(), "Carla"); }));
    early.process.ask_to_end();
    EXPECT_TRUE(here.run_until([&] { return !find(here.world(), "Anna"); }, SOON));
    EXPECT_TRUE(server.wait_for("Spieler verlassen: Anna"));

    server.process.ask_to_end();
    EXPECT_EQ(late.wait_for_end(SOON), 1) << "a client without a server and without a menu has nothing to do";
    EXPECT_NE(late.output().find("Verbindung zum Server verloren."), std::string::npos);
}

// Each map has its own server; all of them share the accounts.
TEST(Joining, TravelsToAnotherMapAndBack)
{
    int home_port = free_port(), bunker_port = free_port();
    std::string data = "--data-dir=" + testing::TempDir() + "wendelmoor-reise-" + std::to_string(home_port);
    RealProgram home({"--server", "--realm", data, "--port=" + std::to_string(home_port)});
    RealProgram bunker({"--server", "--realm", data, "--port=" + std::to_string(bunker_port), "--map=Bunker"});
    ASSERT_TRUE(home.wait_for("Server laeuft auf Port"));
    ASSERT_TRUE(bunker.wait_for("Server laeuft auf Port"));

    ClientHere here(person("Dora", home_port, {"--remember"}));
    ASSERT_TRUE(here.run_until([&] { return here.figure(); }));
    journey(here.world()).bunker_port_override = bunker_port;
    change_map(here.world(), MapProfile::DUNGEON);
    EXPECT_EQ(map_profile(here.world()).current, MapProfile::HOME) << "this realm has no server for the dungeon";
    for (const char* map : {MapProfile::BUNKER, MapProfile::HOME}) {
        SCOPED_TRACE(map);
        Handle<Node> old_world = here.world();
        change_map(here.world(), map);
        ASSERT_TRUE(here.run_until([&] { return !old_world && here.figure(); }));
        EXPECT_EQ(map_profile(here.world()).current, map);
        EXPECT_EQ(here.figure()->player_name, "Dora");
    }
    EXPECT_TRUE(bunker.wait_for("Spieler verlassen: Dora", SOON));
    AccountStore accounts({data.substr(data.find('=') + 1)});
    EXPECT_EQ(accounts.load(accounts.resolve("Dora").id).array("tokens").size(), 1)
        << "else each journey would log out another of her devices";

    ClientHere stranger(person("Emil", bunker_port, {"--bot=dicht"}));
    ASSERT_TRUE(stranger.run_until([&] { return stranger.figure(); }));
    EXPECT_EQ(map_profile(stranger.world()).current, MapProfile::BUNKER) << "whatever map he was told to build";
    EXPECT_TRUE(stranger.world().child("TestBot")) << "who plays for him comes along";
}

// Who has a character already when new texts come accepts them and plays.
TEST(Joining, NewLegalTextsKeepNobodyOut)
{
    const std::string folder = testing::TempDir() + "wendelmoor-texte-" + std::to_string(own_process_id());
    write_file(folder + "/texte.json", R"({"texte": {"eula": {"titel": "Nutzung", "text": "Seid nett."}}})");
    for (bool has_texts : {false, true}) {
        const int port = free_port();
        std::vector<std::string> switches
            = {"--server", "--realm", "--map=Zeitreise", "--data-dir=" + folder, "--port=" + std::to_string(port)};
        std::vector<std::string> frieda = person("Frieda", port, {"--map=Zeitreise"});
        if (has_texts) {
            switches.push_back("--legal-file=" + folder + "/texte.json");
            std::erase(frieda, "--register");
        }
        RealProgram server(switches);
        ASSERT_TRUE(server.wait_for("Server laeuft auf Port", 60));
        RealProgram client(frieda);
        EXPECT_TRUE(server.wait_for("Spieler beigetreten: Frieda", 60)) << client.output();
    }
    delete_folder(folder);
}
