#include "base/letters.h"
#include "files/file.h"
#include "files/json.h"
#include "game/play/realm/account_characters.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/verification_banner.h"

#include <chrono>
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

// Two servers of one realm: each with its own store on the same folder.
class Accounts : public testing::Test {
protected:
    std::string folder = testing::TempDir() + "accounts-test-" + std::to_string(getpid());
    const std::string pepper = std::string(32, 'p');
    AccountStore home{{folder, pepper}}, side{{folder, pepper}};

    ~Accounts() override { delete_folder(folder); }

    std::string account(const std::string& name, const std::string& email = "")
    {
        AccountStore::Changed made = AccountLogin::create(home, {name, "geheim1", !email.empty(), email});
        EXPECT_EQ(made.problem, "");
        return made.account.text("id");
    }
    std::string character(const std::string& account_id, const std::string& name)
    {
        AccountStore::Changed made = AccountCharacters::create(home, account_id, {name, "soldier", 1, 0, "w"});
        EXPECT_EQ(made.problem, "");
        return made.account.array("chars")[made.account.array("chars").size() - 1].record().text("id");
    }
};

TEST_F(Accounts, AreFoundByEveryNameOnEveryServer)
{
    std::string anna = account("Anna"), mail = account("Mail", " Post@Beispiel.example ");
    std::string mark = AccountRules::rufmark(home.load(anna));
    // The side server started before they were made.
    for (const std::string& reference : {anna, mark, std::string(" anna "), lower_case(mark)})
        EXPECT_EQ(side.resolve(reference).id, anna) << reference;
    EXPECT_EQ(side.resolve("post@beispiel.example").id, mail);
    for (const char* nobody : {"", "Berta", "anna#1", "fremd@beispiel.example", "../../etc/passwd"})
        EXPECT_EQ(side.resolve(nobody).id, "") << nobody;

    std::string other = account("anna");
    AccountStore::Found both = side.resolve("Anna");
    EXPECT_EQ(both.id, "");
    EXPECT_EQ(both.problem, "Der Name Anna ist mehrfach vergeben. Bitte mit Nummer angeben (Name#1234).");
    EXPECT_EQ(side.resolve(AccountRules::rufmark(home.load(other))).id, other);
}

// A damaged file is no reason to delete the account elsewhere.
TEST_F(Accounts, DamagedFilesAreNamedAndKept)
{
    std::string anna = account("Anna"), berta = account("Berta");
    write_file(home.file_of(anna), "{\"name\": \"An");
    testing::internal::CaptureStderr();
    AccountStore restarted({folder, pepper});
    std::string said = testing::internal::GetCapturedStderr();
    EXPECT_NE(said.find(anna + ".json"), std::string::npos) << said;
    EXPECT_EQ(said.find(berta + ".json"), std::string::npos) << said;
    std::vector<std::string> ids = restarted.all_ids();
    EXPECT_EQ(std::set(ids.begin(), ids.end()), (std::set{anna, berta}));
}

TEST_F(Accounts, PasswordsAndTokens)
{
    std::string anna = account("Anna"), token;
    using State = AccountLogin::Result;
    EXPECT_EQ(AccountLogin::by_password(side, "Anna", "geheim1").state, State::ACCEPTED);
    EXPECT_EQ(AccountLogin::by_password(side, "Anna", "geheim2").state, State::REFUSED);

    home.change(anna, [&](Record record) -> std::string {
        for (int i = 0; i < 6; ++i) // all within one second
            token = AccountLogin::new_token(record, "gerät");
        return "";
    });
    EXPECT_EQ(home.load(anna).array("tokens").size(), 5);
    EXPECT_EQ(AccountLogin::by_token(side, "Anna", token).id, anna);
    EXPECT_EQ(AccountLogin::by_token(side, "Anna", std::string(64, 'a')).state, State::REFUSED);
    EXPECT_EQ(read_file(home.file_of(anna)).find(token), std::string::npos);

    auto set = [&](const Record& keys) {
        home.change(anna, [&](Record record) -> std::string {
            for (const auto& [key, value] : keys)
                record.set(key, value);
            return "";
        });
    };
    set({{"reset_pending", true}, {"reset_until", 1.0}});
    EXPECT_EQ(AccountLogin::by_password(home, "Anna", "geheim1").state, State::EXPIRED);
    EXPECT_EQ(AccountLogin::by_password(home, "Anna", "falsch1").state, State::REFUSED);
    set({{"reset_pending", false}, {"status", "unbestaetigt"}});
    EXPECT_EQ(AccountLogin::by_password(home, "Anna", "geheim1").state, State::LOCKED);
    EXPECT_EQ(AccountLogin::by_token(home, "Anna", token).state, State::REFUSED);

    home.change(anna, [&](Record record) -> std::string {
        AccountLogin::mark_verified(record, std::string(64, 'e'));
        AccountLogin::set_password(record, "neues Passwort");
        return "";
    });
    EXPECT_EQ(AccountLogin::by_password(side, "Anna", "neues Passwort").state, State::ACCEPTED);
    EXPECT_EQ(AccountLogin::by_token(side, "Anna", token).state, State::REFUSED);
}

TEST_F(Accounts, ASaveKeepsWhatOthersChanged)
{
    std::string anna = account("Anna"), maria = character(anna, "Maria");
    ASSERT_TRUE(side.take(anna, ""));
    Record playing = CharacterRecord::find(side.load(anna), maria);
    playing.set("xp", 50);

    // Meanwhile at home: the address is confirmed, a second character made.
    home.change(anna, [](Record record) -> std::string {
        AccountLogin::mark_verified(record, std::string(64, 'e'));
        return "";
    });
    character(anna, "Berta");

    EXPECT_EQ(side.save_characters({{anna, playing}}).at(anna), AccountStore::SAVED);
    Record stored = home.load(anna);
    EXPECT_TRUE(AccountRules::has_email(stored));
    EXPECT_EQ(stored.array("chars").size(), 2);
    EXPECT_EQ(CharacterRecord::find(stored, maria).whole("xp"), 50);
}

// A server that dies between two files has said what it meant to write.
TEST_F(Accounts, WhatBelongsTogetherIsWrittenToTheEnd)
{
    AccountStore::Characters swapped;
    std::vector<std::string> ids{account("Anna"), account("Berta")};
    std::sort(ids.begin(), ids.end());
    for (const std::string& id : ids) {
        const std::string character_id = character(id, "Figur " + id.substr(0, 6));
        ASSERT_TRUE(home.take(id, ""));
        swapped[id] = CharacterRecord::find(home.load(id), character_id);
        swapped[id].set("xp", 7);
    }
    const auto xp = [&](const std::string& id) { return side.load(id).array("chars")[0].record().whole("xp"); };
    make_folder(home.file_of(ids[1]) + ".tmp/x"); // the second file can't be written
    EXPECT_EQ(home.save_characters(swapped).at(ids[0]), AccountStore::FAILED);
    EXPECT_EQ(xp(ids[0]) - xp(ids[1]), 7);
    EXPECT_FALSE(side.take(ids[0], "")) << "half of it must not be played with";
    delete_folder(home.file_of(ids[1]) + ".tmp");
    side.take(ids[0], "");
    EXPECT_EQ(xp(ids[0]) + xp(ids[1]), 14);
}

TEST_F(Accounts, OneServerAtATimePlays)
{
    std::string anna = account("Anna"), maria = character(anna, "Maria");
    ASSERT_TRUE(home.take(anna, ""));
    EXPECT_FALSE(side.take(anna, "woanders"));
    ASSERT_EQ(home.wanted().size(), 1u);
    EXPECT_EQ(home.wanted()[0].reason, "woanders");
    home.give_back(anna);
    EXPECT_TRUE(side.take(anna, "woanders"));
    EXPECT_TRUE(side.wanted().empty());
    // What the slow one still wants to write comes too late.
    Record old = CharacterRecord::find(home.load(anna), maria);
    old.set("xp", 99);
    EXPECT_EQ(home.save_characters({{anna, old}}).at(anna), AccountStore::NOT_OURS);
    EXPECT_EQ(CharacterRecord::find(side.load(anna), maria).whole("xp"), 0);

    {
        AccountStore third({folder});
        side.give_back(anna);
        ASSERT_TRUE(third.take(anna, ""));
        EXPECT_FALSE(home.take(anna, ""));
    }
    EXPECT_TRUE(home.take(anna, "")); // a server that ended holds nothing
}

TEST_F(Accounts, KilledServersLeaveNoFilesForEver)
{
    const std::string servers = folder + "/realm/server/";
    write_file(servers + "killed", "");
    for (const std::string& name : files_in(servers, "")) // those of the two that run, too
        std::filesystem::last_write_time(
            servers + name, std::filesystem::file_time_type::clock::now() - std::chrono::minutes(1));
    write_file(servers + "starting", "");
    AccountStore third({folder});
    EXPECT_FALSE(file_exists(servers + "killed"));
    EXPECT_EQ(files_in(servers, "").size(), 4u);
}

TEST_F(Accounts, CharacterNamesAreUniqueInTheRealm)
{
    std::string anna = account("Anna"), berta = account("Berta");
    character(anna, "Maria");
    const struct {
        AccountCharacters::Wanted wanted;
        const char* problem;
    } CASES[] = {
        {{"maria", "soldier", 0, 0, "m"}, "Den Namen maria gibt es schon."},
        {{"Ma  ria", "soldier", 0, 0, "m"}, "Im Namen dürfen keine zwei Leerzeichen hintereinander stehen."},
        {{"Karl", "soldier", 4, 0, "m"}, "Bitte eine Fraktion wählen."},
        {{"Karl", "soldier", 0, 0, "x"}, "Bitte Mann oder Frau wählen."},
        {{"Karl", "soldier", 0, 0, "m"}, ""},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(AccountCharacters::create(side, berta, c.wanted).problem, c.problem);
    for (int i = 0; i < 6; ++i)
        character(anna, "Nummer " + std::to_string(i));
    EXPECT_EQ(AccountCharacters::create(side, anna, {"Achte", "", 0, 0, "w"}).problem, "Du hast schon 7 Charaktere.");
}

TEST_F(Accounts, ChangingSidesTakesTheQuestsAlong)
{
    std::string anna = account("Anna"), maria = character(anna, "Maria");
    home.take(anna, "");
    Record playing = CharacterRecord::find(home.load(anna), maria);
    playing.record("quests").set("q_x_rt", "fertig");
    ASSERT_EQ(home.save_characters({{anna, playing}}).at(anna), AccountStore::SAVED);
    Record changed = AccountCharacters::update(home, anna, maria, {"", "", 2, 1, ""},
        QuestFamilies{{"x", "x_rt",
            "x_gb"}}).account;
    EXPECT_EQ(CharacterRecord::find(changed, maria).record("quests").text("q_x_gb"), "fertig");
    EXPECT_EQ(AccountCharacters::update(home, anna, maria, {"", "", 2, 1, "m"}, {}).problem,
        "Das Geschlecht ist fest und kann nicht mehr geändert werden.");
}

TEST_F(Accounts, OldFilesGetIdsAndCopiesHarmNobody)
{
    std::string anna = account("Anna");
    std::string konten = AccountStore::folder(folder);
    write_file(konten + "/Karl.json", R"({"hash": "x", "chars": [{"name": "Karlchen", "level": 3}]})");
    copy_file(home.file_of(anna), konten + "/Anna (Kopie).json");
    AccountStore fresh({folder});
    Record karl = fresh.load(fresh.resolve("karl").id);
    EXPECT_GE(karl.whole("tag"), 1000);
    EXPECT_EQ(karl.array("chars")[0].record().whole("level"), 3);
    EXPECT_FALSE(file_exists(konten + "/Karl.json"));
    EXPECT_TRUE(file_exists(folder + "/realm/konten_vor_umbau/Karl.json"));
    EXPECT_EQ(fresh.resolve("Anna").id, anna);
    EXPECT_EQ(fresh.all_ids().size(), 2u);
}

TEST(CharacterRecord, BecomesSound)
{
    Array bag(
        std::initializer_list<Value>{Record{{"i", "mine"}, {"n", 0}}, Record{{"i", "mine"}, {"n", 2.0}, {"b", false}}});
    Record character = CharacterRecord::normalize(
        Record{{"faction", 7}, {"level", 0}, {"xp", -3}, {"bag", bag}, {"bar", Array{5}}, {"sex", "w"}, {"geheim", 1},
            {"dg_woche", 2900.0}, {"pos", Array{1, "x", 3}}, {"tarn_until", -5}, {"quests", 7},
            {"ausruestung", Record{{"knie", Record{{"i", "x"}}}, {"kopf", Record{{"i", "helm"}}}}}},
        Andenken(Record()));
    EXPECT_EQ(character.whole("faction"), 3);
    EXPECT_EQ(character.whole("level"), 1);
    EXPECT_EQ(character.whole("xp"), 0);
    EXPECT_EQ(character.array("bag").size(), 64);
    EXPECT_EQ(to_json(character.array("bag")[1]), R"({"i":"mine","n":2})");
    EXPECT_TRUE(character.array("bag")[0].record().is_empty());
    EXPECT_EQ(character.array("bar")[0].text(), "5");
    EXPECT_EQ(character.array("bar").size(), 10);
    EXPECT_NE(character.text("look"), "");
    EXPECT_FALSE(character.has("geheim"));
    EXPECT_EQ(character.whole("dg_woche"), 2900);
    EXPECT_TRUE(character["pos"].is(Value::NOTHING));
    EXPECT_EQ(to_json(character["ausruestung"]), R"({"kopf":{"i":"helm","b":false}})");
    character.record("quests").set("q_x", "fertig"); // a list of its own, ready to be written to
    EXPECT_EQ(character.record("quests").size(), 1);
}

TEST(VerificationBanner, SaysHowLongThereIs)
{
    const std::pair<double, const char*> CASES[]
        = {{25 * 3600, "1 Tag 1 Std."}, {2 * 86400, "2 Tage 0 Std."}, {3700, "1 Std. 1 Min."}, {0, "wenige Minuten"}};
    for (const auto& [seconds, text] : CASES)
        EXPECT_EQ(VerificationBanner::remaining_text(seconds), text);
}
