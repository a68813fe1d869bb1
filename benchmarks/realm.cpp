// What accounts cost a server that is played on.

#include "benchmark.h"

#include "base/owned.h"
#include "base/random.h"
#include "files/file.h"
#include "files/json.h"
#include "game/core/assembly.h"
#include "game/core/game_world.h"
#include "game/core/session.h"
#include "game/core/start_settings.h"
#include "game/play/items/item_catalog.h"
#include "game/play/realm/account_characters.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_session.h"
#include "net/network.h"
#include "net/simulated_line.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/crypto.h"
#include "system/process.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr int ACCOUNTS = 10'000, LOGINS = 20;

// As people own it after some weeks: two characters, a half full bag, sixty quests.
Record account_of(int number, const ItemCatalog& items)
{
    Random random(static_cast<std::uint64_t>(number));
    Array characters;
    for (int i = 0; i < 2; ++i) {
        Record character{{"id", random_hex(6)}, {"name", "Held " + std::to_string(number * 2 + i)}, {"sex", "w"},
            {"level", random.whole(1, 60)}, {"created", "2026-05-01 12:00:00"}};
        Array bag = character.make_array("bag");
        for (const auto& [id, type] : items.types())
            if (bag.size() < 32)
                bag.append(Record{{"i", id}, {"n", 1}});
        Record quests = character.make_record("quests");
        for (int quest = 0; quest < 60; ++quest) {
            std::string key = "q_aufgabe_" + std::to_string(quest);
            quests.set(key, "abgegeben");
            quests.set(key + "_abgegeben_at", 1'790'000'000 + quest);
        }
        characters.append(CharacterRecord::normalize(character, Andenken(Record())));
    }
    return {{"id", random_hex(16)}, {"name", "Konto" + std::to_string(number)}, {"tag", 1000 + number % 9000},
        {"salt", random_hex(16)}, {"hash", random_hex(32)}, {"rounds", 20000}, {"chars", characters}};
}

class QuietWorld : public GameWorld {
    void enter_world() override { add_world_parts(*this); }
};

// A server tells its console everything; here only the figures count.
class Silence {
public:
    Silence() : _output(dup(1))
    {
        std::fflush(stdout);
        int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, 1);
        close(nowhere);
    }
    ~Silence()
    {
        std::fflush(stdout);
        dup2(_output, 1);
        close(_output);
    }

private:
    int _output;
};

Owned<Node> quiet_world() { return make<QuietWorld>(); }

void measure()
{
    std::string folder = "/tmp/realm-benchmark-" + std::to_string(own_process_id());
    setenv("WENDELMOOR_HOME", (folder + "/home").c_str(), 1);
    ItemCatalog items;
    {
        Silence silence;
        items.load(CommandLine());
    }
    make_folder(folder + "/realm/konten");
    std::size_t bytes = 0;
    std::string id;
    for (int i = 0; i < ACCOUNTS; ++i) {
        Record account = account_of(i, items);
        id = account.text("id");
        std::string text = to_json(account, JsonStyle::INDENTED);
        bytes += text.size();
        // Not write_file(): flushing each of them takes longer than all that is measured here.
        append_file(folder + "/realm/konten/" + id + ".json", text);
    }
    auto silence = make<Silence>();
    double start = milliseconds();
    AccountStore store({folder});
    double took = milliseconds() - start;
    silence = nullptr;
    report("start with 10,000 accounts", took, "ms", std::to_string(bytes / ACCOUNTS / 1000) + " kB each");

    start = milliseconds();
    store.resolve("niemand");
    report("looking for what other servers changed", milliseconds() - start, "ms", "beside the main loop");
    store.take(id, "");
    Record character = store.load(id).array("chars")[0].record();
    start = milliseconds();
    for (int i = 0; i < 50; ++i)
        store.save_characters({{id, character}});
    report("saving a character", (milliseconds() - start) / 50, "ms", "beside the main loop");
    start = milliseconds();
    for (int i = 0; i < 50; ++i)
        character.deep_copy();
    report("its part on the main loop", (milliseconds() - start) / 50, "ms");
    start = milliseconds();
    slow_hash("geheim", "salz", AccountLogin::HASH_ROUNDS);
    report("checking a password", milliseconds() - start, "ms", "beside the main loop");

    for (int i = 0; i < LOGINS; ++i)
        AccountLogin::create(store, {"Gast" + std::to_string(i), "geheim"});
    silence = make<Silence>();
    SimulatedLine line{{}};
    Tree server;
    server.keep<CommandLine>().game = {"--data-dir=" + folder, "--log-dir=" + folder + "/logs"};
    server.keep<Session>().realm = true;
    server.change_scene(quiet_world);
    server.advance(Tree::STEP);
    ItemCatalog::of(*server.scene()).load(server.keep<CommandLine>());
    RealmSession::of(*server.scene()).server_start();
    server.network().start(line.server());
    std::vector<Owned<Tree>> clients;
    int logged_in = 0;
    for (int i = 0; i < LOGINS; ++i) {
        clients.push_back(make<Tree>());
        Tree& client = *clients.back();
        client.change_scene(quiet_world);
        client.advance(Tree::STEP);
        client.network().start(line.client(1000 + i));
        RealmSession::of(*client.scene()).login.logged_in.connect(*client.scene(), [&](std::string, Array) {
            ++logged_in;
        });
    }
    std::vector<double> steps;
    start = milliseconds();
    for (int round = 0; logged_in < LOGINS && round < 2000; ++round) {
        line.advance(Tree::STEP);
        double before = milliseconds();
        server.advance(Tree::STEP);
        steps.push_back(milliseconds() - before);
        for (int i = 0; i < LOGINS; ++i) {
            Tree& client = *clients[static_cast<std::size_t>(i)];
            client.advance(Tree::STEP);
            if (round == 10) {
                LoginSettings login;
                login.user = "Gast" + std::to_string(i);
                login.password = "geheim";
                RealmSession::of(*client.scene()).login.client_login(login);
                start = milliseconds();
            }
        }
        usleep(2000);
    }
    took = milliseconds() - start;
    silence = nullptr;
    report("20 logins at once: until the last is in", took, "ms");
    report("20 logins at once: the server's longest step", *std::max_element(steps.begin() + 5, steps.end()), "ms");
    silence = make<Silence>();
    clients.clear();
    delete_folder(folder);
}

const Benchmark REALM("realm", measure);

} // namespace
