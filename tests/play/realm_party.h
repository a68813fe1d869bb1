#pragma once

#include "files/file.h"
#include "game/core/assembly.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/session.h"
#include "game/core/start_settings.h"
#include "game/core/teams.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_mail.h"
#include "game/play/realm/realm_session.h"
#include "game/play/realm/realm_terms.h"
#include "party.h"
#include "physics/physics_body.h"
#include "system/command_line.h"
#include "system/workers.h"

#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <unistd.h>

// A world with its managers, but without a town and without a server of its own.
class QuietWorld : public GameWorld {
    void enter_world() override
    {
        add<StaticBody>(Shape::box({400, 1, 400}, {0, -0.5f, 0}), WORLD, "Floor");
        Node3D& spawns = add<Node3D>("TeamSpawns");
        for (const char* team : Teams::SPAWN_NODES)
            spawns.add<Node3D>(team);
        add_world_parts(*this);
    }
};

// A realm server and clients in one process, with a data folder of their own.
class RealmParty {
public:
    explicit RealmParty(std::vector<std::string> switches = {}, bool is_battleground = false)
        : party([]() -> Owned<Node> { return make<QuietWorld>(); })
    {
        setenv("WENDELMOOR_HOME", (folder() + "/home").c_str(), 1);
        switches.push_back("--data-dir=" + folder());
        party.server.keep<CommandLine>().game = switches;
        Session& mode = party.server.keep<Session>();
        mode.realm = !is_battleground;
        mode.battleground = is_battleground;
        ItemCatalog::of(server()).load(party.server.keep<CommandLine>());
        server().server_start();
    }

    static std::string folder() { return testing::TempDir() + "realm-test-" + std::to_string(getpid()); }
    RealmSession& server() { return RealmSession::of(*party.server.scene()); }

    // What a client's menu sees.
    struct Client {
        explicit Client(Tree& tree) : tree(tree)
        {
            Node& node = *tree.scene();
            realm().login.logged_in.connect(node, [this](std::string name, Array list) {
                account = name;
                characters = list;
            });
            realm().login.password_reset_required.connect(node, [this](std::string) { said += "[neues Passwort]"; });
            realm().login.password_result.connect(node, [this](bool, std::string text) { said += text; });
            realm().terms.required.connect(node, [this](Array texts) { legal = texts; });
            realm().terms.accepted.connect(node, [this] { said += "[Texte bestätigt]"; });
            realm().characters.chars_changed.connect(node, [this](Array list) { characters = list; });
            realm().characters.message.connect(node, [this](std::string text) { said += text; });
        }
        RealmSession& realm() { return RealmSession::of(*tree.scene()); }
        PlayerCharacter* figure()
        {
            return static_cast<GameWorld*>(tree.scene())->find_player(tree.network().own_id());
        }
        std::string refusal() { return session(*tree.scene()).last_message; }

        Tree& tree;
        std::string account, said;
        Array characters, legal;
    };

    Client& join(
        const std::string& user, const std::string& password, const std::function<void(LoginSettings&)>& more = {})
    {
        Tree& tree = party.join(1000 + static_cast<int>(clients.size()));
        tree.keep<CommandLine>().game = {"--join=hier"}; // such a program ends when it is refused
        clients.push_back(make<Client>(tree));
        Client& client = *clients.back();
        run([&] { return client.tree.network().own_id() != 0; });
        LoginSettings settings;
        settings.label = "Test";
        settings.user = user;
        settings.password = password;
        if (more)
            more(settings);
        client.realm().login.client_login(settings);
        run([&] { return !client.account.empty() || !client.said.empty() || !client.refusal().empty(); });
        return client;
    }
    static void registers(LoginSettings& settings) { settings.register_account = true; }

    // A new account with a character that stands in the world.
    Client& play(const std::string& name)
    {
        Client& client = join(name, "geheim1", registers);
        client.realm().characters.create_char({name, "soldier", static_cast<int>(clients.size()) % 4, 0, "w"});
        EXPECT_TRUE(run([&] { return client.characters.size() == 1; }));
        client.realm().characters.play_char(client.characters[0].record().text("id"));
        EXPECT_TRUE(run([&] { return client.figure() && figure(client); }));
        run(0.2);
        return client;
    }
    PlayerCharacter* figure(Client& client)
    {
        return static_cast<GameWorld*>(party.server.scene())->find_player(client.tree.network().own_id());
    }

    // Disks need real time, and no frame gets ahead of them: a slow machine sees the same as a quick one.
    bool run(const std::function<bool()>& until, double seconds = 10)
    {
        for (int i = 0; i < seconds * 60 && !until(); ++i) {
            party.run(Tree::STEP);
            if (Workers* files = server().find<Workers>())
                files->finish();
            Workers::of(server()).finish();
            usleep(1000);
        }
        return until();
    }
    void run(double seconds)
    {
        run([] { return false; }, seconds);
    }

    Party party;
    std::vector<Owned<Client>> clients;
};

// Each test finds the folder empty, also where many run in one process. A server still saves when it ends, so the
// folder goes after it.
inline const bool FOLDER_GOES_WITH_ITS_TEST = [] {
    struct Cleaner : testing::EmptyTestEventListener {
        void OnTestEnd(const testing::TestInfo&) override { delete_folder(RealmParty::folder()); }
    };
    testing::UnitTest::GetInstance()->listeners().Append(new Cleaner);
    return true;
}();
