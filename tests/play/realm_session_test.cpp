#include "game/play/items/bag_of.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_looks.h"
#include "realm_party.h"

#include "files/json.h"
#include "game/core/map_profile.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_health.h"
#include "game/play/session/admission.h"
#include "game/play/session/map_travel.h"
#include "game/play/session/server_hooks.h"
#include "net/spawn_root.h"

class Realm : public testing::Test {};

TEST_F(Realm, RegisterCreatePlayAndComeBack)
{
    std::string rufmark, id;
    {
        RealmParty party;
        RealmParty::Client& anna = party.join("Anna", "geheim1", RealmParty::registers);
        rufmark = anna.account;
        EXPECT_EQ(rufmark.substr(0, 5), "Anna#");
        anna.realm().characters.create_char({"Maria", "soldier", 2, 1, "w"});
        ASSERT_TRUE(party.run([&] { return anna.characters.size() == 1; }));
        id = anna.characters[0].record().text("id");
        anna.realm().characters.play_char(id);
        int peer = anna.tree.network().own_id();
        ASSERT_TRUE(party.run([&] { return !party.server().char_of(peer).is_empty(); }));
        party.server().char_of(peer).set("xp", 42); // the server ends before the next save
    }
    RealmParty party;
    RealmParty::Client& anna = party.join(rufmark, "geheim1");
    EXPECT_EQ(anna.account, rufmark);
    ASSERT_EQ(anna.characters.size(), 1);
    EXPECT_EQ(anna.characters[0].record().text("name"), "Maria");
    anna.realm().characters.play_char(id);
    int peer = anna.tree.network().own_id();
    ASSERT_TRUE(party.run([&] { return !party.server().char_of(peer).is_empty(); }));
    EXPECT_EQ(party.server().char_of(peer).whole("xp"), 42);
}

TEST_F(Realm, RefusalsSayWhy)
{
    RealmParty party;
    party.join("Anna", "geheim1", RealmParty::registers);
    const struct {
        const char* user;
        const char* password;
        bool is_new;
        const char* refusal;
    } CASES[] = {
        {"Anna", "falsch1", false,
            "Anmeldung fehlgeschlagen. Bitte Rufmark (Name#1234) oder E-Mail und Passwort prüfen."},
        {"Gm", "geheim1", true, "Der Benutzername muss 3 bis 16 Zeichen lang sein."},
        {"Admin", "geheim1", true, "Diesen Namen kannst du nicht wählen."},
        {"Berta", "kurz", true, "Das Passwort muss 6 bis 64 Zeichen lang sein."},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(party.join(c.user, c.password, [&](LoginSettings& s) { s.register_account = c.is_new; }).refusal(),
            c.refusal);
}

// The menu leaves the page for new characters when a list comes.
TEST_F(Realm, WhoseNewCharacterIsRefusedMayTryAnotherName)
{
    RealmParty party;
    party.play("Anna");
    RealmParty::Client& berta = party.join("Berta", "geheim1", RealmParty::registers);
    int lists = 0;
    berta.realm().characters.chars_changed.connect(*berta.tree.scene(), [&](const Array&) { ++lists; });
    berta.realm().characters.create_char({"ANNA", "soldier", 0, 0, "w"});
    party.run([&] { return !berta.said.empty(); });
    party.run(0.3);
    EXPECT_EQ(berta.said, "Den Namen ANNA gibt es schon.");
    EXPECT_EQ(lists, 0);
}

TEST_F(Realm, TheSecondDeviceGoesOnWhereTheFirstStopped)
{
    RealmParty party;
    RealmParty::Client& first = party.join("Anna", "geheim1", RealmParty::registers);
    first.realm().characters.create_char({"Maria", "soldier", 0, 0, "w"});
    ASSERT_TRUE(party.run([&] { return first.characters.size() == 1; }));
    std::string id = first.characters[0].record().text("id");
    first.realm().characters.play_char(id);
    int peer = first.tree.network().own_id();
    ASSERT_TRUE(party.run([&] { return !party.server().char_of(peer).is_empty(); }));
    party.server().char_of(peer).set("xp", 7);

    Handle<PlayerInventory> old_bag = bag_of(*party.figure(first));
    old_bag->server_add("taler", 9);
    RealmParty::Client& second = party.join(first.account, "geheim1");
    if (old_bag) // he may still stand there
        EXPECT_EQ(old_bag->server_remove("taler", 1) + old_bag->server_add("taler", 1), 0);
    second.realm().characters.play_char(id);
    ASSERT_TRUE(party.run([&] { return !party.server().char_of(second.tree.network().own_id()).is_empty(); }));
    EXPECT_EQ(party.server().char_of(second.tree.network().own_id()).whole("xp"), 7);
    EXPECT_EQ(first.refusal(), "Dein Konto wurde an einem anderen Gerät angemeldet.");
    EXPECT_EQ(party.server().online_list().size(), 1u);
}

TEST_F(Realm, TokensAndPasswords)
{
    RealmParty party;
    std::string anna = party
                           .join("Anna", "geheim1",
                               [](LoginSettings& settings) { settings.register_account = settings.remember = true; })
                           .account;
    RealmParty::Client& again = party.join(anna, "");
    EXPECT_EQ(again.account, anna); // by the saved token
    again.realm().login.client_set_password("geheim1", "geheim1");
    party.run([&] { return !again.said.empty(); });
    EXPECT_EQ(again.said, "Das neue Passwort muss sich vom bisherigen unterscheiden.");
    again.said.clear();
    party.run(0.6);
    again.realm().login.client_set_password("geheim1", "geheim2");
    party.run([&] { return !again.said.empty(); });
    EXPECT_TRUE(again.said.starts_with("Passwort geändert.")) << again.said;
    EXPECT_NE(party.join(anna, "").refusal(), ""); // tokens ended with the old password
    EXPECT_EQ(party.join(anna, "geheim2").account, anna);
}

TEST_F(Realm, LegalTextsComeBeforePlaying)
{
    std::string texts = RealmParty::folder() + "/texte.json";
    write_file(texts,
        to_json(Record{{"texte",
            Record{{"eula", Record{{"titel", "Nutzung"}, {"text", std::string(100'000, 'x')}}},
                {"datenschutz", Record{{"text", "Hinweis fuer den Betreiber: ersetzen"}}}}}}));
    RealmParty party({"--legal-file=" + texts});
    RealmParty::Client& anna = party.join("Anna", "geheim1", RealmParty::registers);
    ASSERT_TRUE(party.run([&] { return anna.legal.size() == 1; }));
    EXPECT_EQ(anna.legal[0].record().text("text").size(), 100'000u);
    anna.realm().characters.create_char({"Maria", "soldier", 0, 0, "w"});
    ASSERT_TRUE(party.run([&] { return anna.characters.size() == 1; }));
    anna.realm().characters.play_char(anna.characters[0].record().text("id"));
    party.run(0.5);
    EXPECT_TRUE(party.server().char_of(anna.tree.network().own_id()).is_empty());
    anna.realm().terms.accept(anna.legal, false);
    party.run([&] { return !anna.said.empty(); });
    EXPECT_EQ(anna.said, "Bitte bestätige, dass du mindestens 16 Jahre alt bist.");
    anna.said.clear();
    party.run(0.6);
    anna.realm().terms.accept(anna.legal, true);
    party.run([&] { return !anna.said.empty(); });
    EXPECT_EQ(anna.said, "[Texte bestätigt]");
    anna.realm().characters.play_char(anna.characters[0].record().text("id"));
    EXPECT_TRUE(party.run([&] { return !party.server().char_of(anna.tree.network().own_id()).is_empty(); }));
}

TEST_F(Realm, NewLegalTextsAreAcceptedOnceForAllServers)
{
    const auto publish = [](const char* text) {
        write_file(RealmParty::folder() + "/realm/rechtstexte.json",
            to_json(Record{{"texte", Record{{"eula", Record{{"text", text}}}}}}));
    };
    publish("Seid nett.");
    RealmParty battleground({"--update-url="}, true); // looks for new ones every ten minutes only
    publish("Seid netter.");
    std::string account;
    {
        RealmParty home({"--update-url="});
        RealmParty::Client& anna = home.join("Anna", "geheim1", RealmParty::registers);
        ASSERT_TRUE(home.run([&] { return anna.legal.size() == 1; }));
        anna.realm().terms.accept(anna.legal, true);
        home.run([&] { return !anna.said.empty(); });
        anna.realm().characters.create_char({"Maria", "soldier", 0, 0, "w"});
        ASSERT_TRUE(home.run([&] { return anna.characters.size() == 1; }));
        account = anna.account;
    }
    RealmParty::Client& anna = battleground.join(account, "geheim1");
    anna.realm().characters.play_char(anna.characters[0].record().text("id"));
    EXPECT_TRUE(battleground.run([&] { return anna.figure(); })) << anna.said;
}

TEST_F(Realm, SeesWhatWasChangedElsewhere)
{
    RealmParty party;
    RealmParty::Client& anna = party.play("Anna");
    int peer = anna.tree.network().own_id();
    Record character = party.server().char_of(peer);
    AccountStore home({RealmParty::folder()});
    home.change(home.resolve("Anna").id, [](Record account) -> std::string {
        account.set("gm", "gm");
        return "";
    });
    EXPECT_TRUE(party.run([&] { return party.server().gm_level(peer) == 2; }));
    EXPECT_TRUE(party.server().char_of(peer).is_same(character)); // the one that bag and quests write to
}

// Logging in with an account of one's own wipes out the slips in its name, not the guesses at others.
TEST_F(Realm, NobodyGuessesPasswordsWithoutEnd)
{
    RealmParty party;
    std::string anna = party.join("Anna", "geheim1", RealmParty::registers).account;
    std::string troll = party.join("Troll", "geheim1", RealmParty::registers).account;
    const std::string wrong = "Anmeldung fehlgeschlagen. Bitte Rufmark (Name#1234) oder E-Mail und Passwort prüfen.";
    EXPECT_EQ(party.join(troll, "vertippt").refusal(), wrong);
    for (int i = 0; i < 7; ++i) {
        EXPECT_EQ(party.join("Trol", "geheim1").refusal(), wrong);
        EXPECT_EQ(party.join(troll, "geheim1").account, troll);
        EXPECT_EQ(party.join(anna, "versuch" + std::to_string(i)).refusal(), wrong);
    }
    EXPECT_EQ(party.join("Anna", "versuch8").refusal(), wrong);
    EXPECT_EQ(party.join(anna, "geheim1").refusal(), "Zu viele Fehlversuche. Bitte in ein paar Minuten nochmal.");
}

TEST_F(Realm, WrongRegistrationsTakeNothingFromOthers)
{
    RealmParty party;
    for (int i = 0; i < 105; ++i)
        party.server().mail.register_account(0, i % 2 ? "x" : "Anna", i % 2 ? "geheim1" : "kurz", "");
    EXPECT_NE(party.join("Anna", "geheim1", RealmParty::registers).account, "");
}

// Whoever registers late in a busy hour waits half a minute, which isn't idling.
TEST_F(Realm, ManyFromOneHouseRegisterSlowly)
{
    RealmParty party;
    for (int i = 0; i < 30; ++i)
        party.server().mail.register_account(0, "Nachbar" + std::to_string(i), "geheim1", "");
    RealmParty::Client& last = party.join("Anna", "geheim1", RealmParty::registers);
    EXPECT_TRUE(party.run([&] { return !last.account.empty(); }, 35)) << last.refusal();
}

// Five players of a faction lose their line and come back at once, while their figures still stand there.
TEST_F(Realm, AFullFactionLetsItsOwnPlayersBackIn)
{
    RealmParty party;
    std::vector<std::string> accounts, characters;
    for (int i = 0; i < 5; ++i) {
        RealmParty::Client& client = party.join("Spieler" + std::to_string(i), "geheim1", RealmParty::registers);
        client.realm().characters.create_char(
            {"Figur" + std::string(1, static_cast<char>('a' + i)), "soldier", 1, 0, "w"});
        ASSERT_TRUE(party.run([&] { return client.characters.size() == 1; })) << client.said;
        accounts.push_back(client.account);
        characters.push_back(client.characters[0].record().text("id"));
        client.realm().characters.play_char(characters.back());
        ASSERT_TRUE(party.run([&] { return party.figure(client); }));
    }
    std::vector<Owned<Tree>> silent = std::exchange(party.party.clients, {});
    std::vector<RealmParty::Client*> again;
    for (std::size_t i = 0; i < accounts.size(); ++i) {
        again.push_back(&party.join(accounts[i], "geheim1"));
        again.back()->realm().characters.play_char(characters[i]);
    }
    EXPECT_TRUE(party.run([&] {
        return std::all_of(
            again.begin(), again.end(), [&](RealmParty::Client* client) { return party.figure(*client); });
    }));
    party.run(1);
    EXPECT_EQ(party.server().admission().real_player_count(), 5);
}

TEST_F(Realm, TellsAServersScriptNoSecrets)
{
    RealmParty party;
    std::string script = RealmParty::folder() + "/erweiterung.lua";
    write_file(script, R"(
        function check_join(id, info)
            local keys = {}
            for key in pairs(info) do table.insert(keys, key) end
            table.sort(keys)
            return info.name == "Troll" and table.concat(keys, " ") or ""
        end)");
    world_of(party.server()).part<ServerHooks>()->load_extension(script, {});
    EXPECT_EQ(party.join("Troll", "geheim1", RealmParty::registers).refusal(), "device key name sync version");
    EXPECT_NE(party.join("Anna", "geheim1", RealmParty::registers).account, "");
}

// What is used up there is back with the next round, and nothing of it reaches the realm.
TEST_F(Realm, ABattlegroundLendsACopyOfTheBag)
{
    const auto comes_in = [](RealmParty& party, const std::string& account) -> PlayerInventory& {
        RealmParty::Client& client = party.join(account, "geheim1");
        client.realm().characters.play_char(client.characters[0].record().text("id"));
        EXPECT_TRUE(party.run([&] { return party.figure(client); }));
        return *bag_of(*party.figure(client));
    };
    const auto put_on = [](PlayerInventory& bag, const std::string& item) {
        for (int slot = 0; slot < int(bag.bag().entries().size()); ++slot)
            if (bag.bag()[slot].item() == item)
                return bag.request_equip_to(slot, "");
    };
    std::string account;
    {
        RealmParty realm;
        RealmParty::Client& anna = realm.play("Anna");
        account = anna.account;
        PlayerInventory& bag = *bag_of(*realm.figure(anna));
        EXPECT_EQ(bag.server_add("halstuch", 1) + bag.server_add("kniehose", 1) + bag.server_add("granate", 5), 7);
        put_on(bag, "halstuch");
    }
    {
        RealmParty battleground({}, true);
        PlayerInventory& bag = comes_in(battleground, account);
        EXPECT_EQ(bag.count_item("granate"), 5);
        EXPECT_EQ(bag.server_remove("granate", 4) + bag.server_add("taler", 9), 13);
        bag.request_unequip("hals");
        put_on(bag, "kniehose");
        battleground.server().bags.reset(bag.player());
        EXPECT_EQ(bag.count_item("granate"), 5);
        EXPECT_EQ(bag.count_item("taler"), 0);
        EXPECT_EQ(bag.gear_item("hals") + bag.gear_item("hose"), "halstuch") << "worn as when she came";
        EXPECT_EQ(bag.count_item("halstuch"), 0);
        EXPECT_EQ(bag.count_item("kniehose"), 1);
        bag.server_remove("granate", 5);
    }
    RealmParty realm;
    EXPECT_EQ(comes_in(realm, account).count_item("granate"), 5);
}

TEST_F(Realm, QuestsUnlockClothesOnce)
{
    RealmParty party;
    const int anna = party.play("Anna").tree.network().own_id();
    const struct {
        const char* unlocks;
        int count;
    } CASES[] = {{"cap:2, cap:2", 1}, {"cap:2", 0}, {"pants:0", 0}, {"cap:-1,hut:1,cap:x,cap:1.5,cap:3:4,cap:", 0},
        {"cap:1,boots:3", 2}};
    for (const auto& c : CASES)
        EXPECT_EQ(party.server().looks.server_unlock_wardrobe(anna, c.unlocks), c.count) << c.unlocks;
}

TEST_F(Realm, WhereOneComesBack)
{
    const Vector3 left_at{30, 1, 40}, zorize_at{-60, 0, 10};
    const struct {
        const char* what;
        const char* from_map;
        bool is_down;
        bool asks_for_zorize; // a changed client would always
        Vector3 place;
    } CASES[] = {
        {"where he left", MapProfile::HOME, false, false, left_at},
        {"whoever is down: where he was last saved", MapProfile::HOME, true, false, left_at},
        {"from another map", MapProfile::BUNKER, false, true, zorize_at},
        {"no journey, no lift", MapProfile::HOME, false, true, left_at},
        {"his line broke on another map", MapProfile::BUNKER, false, false, left_at},
    };
    std::string account;
    for (const auto& c : CASES) {
        SCOPED_TRACE(c.what);
        const auto stand = [](RealmParty& party, const std::string& name) -> RealmParty::Client& {
            if (name.empty())
                return party.play("Anna");
            RealmParty::Client& client = party.join(name, "geheim1");
            client.realm().characters.play_char(client.characters[0].record().text("id"));
            EXPECT_TRUE(party.run([&] { return party.figure(client); }));
            return client;
        };
        {
            RealmParty party;
            RealmParty::Client& anna = stand(party, account);
            party.party.server.keep<MapProfile>().current = c.from_map; // whoever may go there
            account = anna.account;
            PlayerCharacter& figure = *party.figure(anna);
            figure.position = left_at;
            figure.health.end_protection();
            if (c.is_down)
                figure.health.take_damage(1000, nullptr);
            EXPECT_EQ(figure.is_alive(), !c.is_down);
        }
        RealmParty party;
        Node3D& zorize = static_cast<GameWorld&>(*party.party.server.scene()).npcs.add<Node3D>("NPC_zorize_001");
        zorize.position = zorize_at;
        RealmParty::Client& anna = stand(party, account);
        if (c.asks_for_zorize)
            journey(*anna.tree.scene()).return_from_map = MapProfile::BUNKER;
        party.run(0.5);
        const Vector3 way = party.figure(anna)->position - c.place;
        EXPECT_LT(Vector2(way.x, way.z).length(), 3);
    }
}
