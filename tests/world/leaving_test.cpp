#include "base/calendar.h"
#include "files/file.h"
#include "game/core/assembly.h"
#include "game/core/session.h"
#include "game/core/start_settings.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_characters.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_session.h"
#include "net/network.h"
#include "net/udp_transport.h"
#include "real_programs.h"
#include "real_time.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <gtest/gtest.h>
#include <memory>
#include <unistd.h>

namespace {

class QuietWorld : public GameWorld {
    bool has_map() const override { return false; } // a town takes its time
    void enter_world() override { add_world_parts(*this); }
};

// A program that crashes: it says no goodbye.
class LostLine : public Transport {
public:
    explicit LostLine(int port) { _udp.connect("127.0.0.1", port); }
    bool is_server() const override { return false; }
    bool next(Event& event) override { return _udp.next(event); }
    void send(int peer, Lane lane, const std::string& data) override { _udp.send(peer, lane, data); }
    void flush() override { _udp.flush(); }
    void close(int, const std::string&) override {}

private:
    UdpTransport _udp;
};

struct Player {
    void log_in(int port)
    {
        tree = make<Tree>();
        tree->keep<CommandLine>().game = {"--join=hier"};
        tree->change_scene([]() -> Owned<Node> { return make<QuietWorld>(); });
        tree->advance(Tree::STEP);
        GameWorld& world = *tree->scene<GameWorld>();
        RealmSession& realm = RealmSession::of(world);
        LoginSettings login;
        login.user = name;
        login.password = "geheim-" + name;
        tree->network().joined.connect(world, [&realm, login] { realm.login.client_login(login); });
        realm.login.logged_in.connect(world,
            [&realm](std::string, Array characters) { realm.characters.play_char(characters[0].record().text("id")); });
        tree->network().start(make<LostLine>(port));
        since = passed_seconds();
    }
    bool plays() { return tree->scene<GameWorld>()->find_player(tree->network().own_id()); }

    std::string name;
    Owned<Tree> tree;
    int logins = 0;
    double since = 0;
};

int count(const std::string& text, const std::string& word)
{
    int found = 0;
    for (std::size_t at = text.find(word); at != std::string::npos; at = text.find(word, at + 1))
        ++found;
    return found;
}

std::vector<std::string> person(const std::string& name, int port)
{
    return {"--join=127.0.0.1", "--port=" + std::to_string(port), "--map=Zeitreise", "--user=" + name, "--register",
        "--password=geheim-" + name, "--char=" + name, "--accept-legal"};
}

const PlayerCharacter* find(ClientHere& client, const std::string& name)
{
    for (const PlayerCharacter& player : client.world().all(ALL_PLAYERS))
        if (player.player_name == name)
            return &player;
    return nullptr;
}

// Kilobytes that a program holds.
int memory_of(int process)
{
    const std::string status = read_file("/proc/" + std::to_string(process) + "/status");
    return std::atoi(status.substr(status.find("VmRSS:") + 6).c_str());
}

// One turns on the spot, the other looks at her: the longest time in which she seemed to stand still.
template<class Condition>
double longest_pause(ClientHere& turns, ClientHere& looks, const std::string& name, Condition is_over)
{
    float seen = 0;
    double longest = 0;
    for (double last = passed_seconds(), now = last, before = last; !is_over(); before = now) {
        usleep(5'000);
        now = passed_seconds();
        turns.figure()->turn(0.05f, 0);
        for (ClientHere* client : {&turns, &looks})
            client->tree.advance(now - before);
        const PlayerCharacter* her = find(looks, name);
        if (her && her->rotation.y != seen) {
            seen = her->rotation.y;
            last = now;
        }
        longest = std::max(longest, now - last);
    }
    return longest;
}

} // namespace

// Five players of one faction, which has no more places, crash again and again and come back at once.
TEST(Leaving, ManyCrashesLeaveNobodyStanding)
{
    const int most_crashes = std::getenv("LONG") ? 200 : 50;
    const std::string folder = testing::TempDir() + "leaving-" + std::to_string(own_process_id());
    std::vector<Player> players(5);
    {
        AccountStore store({folder});
        for (std::size_t i = 0; i < players.size(); ++i) {
            players[i].name = "Pechvogel" + std::string(1, static_cast<char>('a' + i));
            std::string id
                = AccountLogin::create(store, {players[i].name, "geheim-" + players[i].name}).account.text("id");
            AccountCharacters::create(store, id, {players[i].name, "soldier", 2, 0, "w"});
        }
    }
    const int port = free_port();
    auto server = std::make_unique<RealProgram>(std::vector<std::string>{"--server", "--realm", "--map=Zeitreise",
        "--port=" + std::to_string(port), "--data-dir=" + folder, "--log-dir=" + folder + "/logs"});
    ASSERT_TRUE(server->wait_for("Server laeuft auf Port", 60));
    int crashes = 0, refusals = 0;
    for (Player& player : players)
        player.log_in(port);
    for (double start = passed_seconds(); crashes < most_crashes && passed_seconds() - start < 200; usleep(2000))
        for (Player& player : players) {
            player.tree->advance(Tree::STEP);
            const std::string refusal = player.tree->keep<Session>().last_message;
            if (!refusal.empty() || passed_seconds() - player.since > 20) {
                std::printf("%s: %s\n", player.name.c_str(), refusal.c_str());
                ++refusals;
                player.log_in(port);
            } else if (player.plays()) {
                ++crashes;
                player.log_in(port);
            }
        }
    EXPECT_GE(crashes, most_crashes); // several may crash in the last round
    EXPECT_EQ(refusals, 0);
    auto standing
        = [&] { return count(server->output(), "Spieler beigetreten") - count(server->output(), "Spieler verlassen"); };
    for (double start = passed_seconds(); passed_seconds() - start < 10 && standing() != 5; usleep(2000))
        for (Player& player : players)
            if (!player.plays())
                player.tree->advance(Tree::STEP);
    EXPECT_EQ(standing(), 5);
    std::printf("%d Abstuerze, %d Abweisungen, %d Figuren stehen\n", crashes, refusals, standing());
    server = nullptr;
    players.clear();
    delete_folder(folder);
}

// Strangers come and come and never log in. Who plays notices nothing, and they leave nothing behind.
TEST(Leaving, StrangersTakeNothingFromPlayers)
{
    constexpr int WAVE = 40;
    const int all = std::getenv("LONG") ? 1000 : 3 * WAVE;
    const int port = free_port();
    // Its clock runs ahead: each stranger may stay for half a minute.
    RealProgram server({"--server", "--realm", "--map=Zeitreise", "--port=" + std::to_string(port), "--pace=6"});
    ASSERT_TRUE(server.wait_for("Server laeuft auf Port", 60));
    ClientHere anna(person("Anna", port)), berta(person("Berta", port));
    ASSERT_TRUE(anna.run_until([&] { return anna.figure(); }, 60));
    ASSERT_TRUE(berta.run_until([&] { return berta.figure() && find(berta, "Anna"); }, 60));

    std::vector<Owned<UdpTransport>> strangers;
    int connected = 0, before = 0;
    const double start = passed_seconds();
    double last = 0;
    const double pause = longest_pause(anna, berta, "Anna", [&] {
        if (!before && connected >= 2 * WAVE) // from now on only what the server doesn't give back needs more
            before = memory_of(server.process.id());
        if (!strangers.empty())
            last = passed_seconds();
        while (passed_seconds() - last > 0.5 && strangers.size() < WAVE) { // when the server has forgotten the others
            strangers.push_back(make<UdpTransport>());
            strangers.back()->connect("127.0.0.1", port);
        }
        std::erase_if(strangers, [&](Owned<UdpTransport>& stranger) {
            bool is_over = false;
            for (Transport::Event event{}; stranger->next(event);) {
                connected += event.kind == Transport::Event::CONNECTED;
                is_over = is_over || event.kind == Transport::Event::DISCONNECTED;
            }
            stranger->flush();
            return is_over || stranger->silence(1) > 2; // others took its place
        });
        return connected >= all || passed_seconds() - start > 400;
    });
    EXPECT_GE(connected, all);
    EXPECT_LT(pause, 1);
    strangers.clear();

    ClientHere carla(person("Carla", port));
    ASSERT_TRUE(carla.run_until([&] { return carla.figure() && find(carla, "Anna"); }, 60));
    double end = passed_seconds() + 2;
    const double pause_of_late = longest_pause(anna, carla, "Anna", [&] { return passed_seconds() > end; });
    EXPECT_LT(pause_of_late, 1);
    const int after = memory_of(server.process.id());
    std::printf("%d Fremde in %.0f s, laengster Stillstand %.2f s, danach %.2f s, Speicher %d -> %d kB\n", connected,
        passed_seconds() - start, pause, pause_of_late, before, after);
    EXPECT_LT(after - before, 1000); // a quarter of what a wave needs
}
