#include "base/letters.h"
#include "game/play/realm/account_edits.h"
#include "realm_party.h"

class Admin : public testing::Test {
protected:
    std::string logs = RealmParty::folder() + "/logs";
    RealmParty party{{"--log-dir=" + logs}};

    // As a tool does it: append lines, wait for the answers.
    std::string run(const std::string& lines, int answers)
    {
        write_file(logs + "/accounts.res", "");
        append_file(logs + "/accounts.cmd", lines);
        party.run(
            [&] { return static_cast<int>(split(read_file(logs + "/accounts.res"), '\n').size()) > answers; }, 30);
        return read_file(logs + "/accounts.res");
    }
    Record character(const std::string& account)
    {
        AccountStore store({RealmParty::folder()});
        return store.load(store.resolve(account).id).array("chars")[0].record();
    }
};

TEST_F(Admin, EditsWaitUntilThePlayerIsGone)
{
    RealmParty::Client& anna = party.play("Anna");
    party.server().char_of(anna.tree.network().own_id()).set("xp", 33);
    EXPECT_EQ(run("17\tset_level\tAnna\tanna\t9\t5\r\n18\tgive_item\tAnna\tanna\tgranate\t12\n\nunsinn\n", 2),
        "17\tok\t\n18\tok\t\n");
    EXPECT_EQ(anna.refusal(), "Dein Konto wird vom Admin bearbeitet. Bitte melde dich gleich neu an.");
    Record stored = character("Anna");
    EXPECT_EQ(stored.whole("level"), 9);
    EXPECT_EQ(stored.array("bag")[1].record().whole("n"), 2);
    EXPECT_NE(
        read_file(logs + "/accounts_items.txt").find("granate\tKugelgranate\tgranate\t10\t0\n"), std::string::npos);
}

TEST_F(Admin, EveryCommandSaysWhatIsWrong)
{
    party.play("Anna");
    EXPECT_EQ(run("0\tkick\tAnna\n", 1), "0\tok\t\n");
    const std::pair<const char*, const char*> CASES[] = {
        {"delete_account", "Befehl unvollstaendig."},
        {"fliegen\tAnna", "Unbekannter Befehl fliegen."},
        {"kick\tBerta", "Konto Berta gibt es nicht."},
        {"set_gm\tBerta\tgm", "Konto Berta gibt es nicht."},
        {"set_gm\tAnna\tkaiser", "Stufe ungueltig (aus, tester oder gm)."},
        {"set_gm\tAnna\t GM", ""},
        {"set_level\tAnna\tAnna\tneun\t0", "Level oder XP fehlt."},
        {"set_faction\tAnna\tAnna\trot", "Fraktion fehlt."},
        {"set_faction\tAnna\tAnna\t7", "Fraktion ungueltig (0 Blau, 1 Rot, 2 Gelb, 3 Gruen)."},
        {"give_item\tAnna\tKarl\tgranate\t1", "Charakter Karl gibt es im Konto Anna nicht."},
        {"give_item\tAnna\tAnna\tgranate\t641", "Nur 640 von 641 passen in die Tasche."},
        {"give_item\tAnna\tAnna\tslowergun\t5", ""},
        {"give_item\tAnna\tAnna\tslowergun\t1", "SlowerGun gibt es nur einmal pro Spieler und er hat es schon."},
        {"set_bar\tAnna\tAnna\t11\t-", "Schacht 1 bis 10."},
        {"set_bar\tAnna\tAnna\t3\tslowergun", ""},
        {"remove_item\tAnna\tAnna\t2\t1", "Auf Platz 2 liegt nichts."},
        {"remove_item\tAnna\tAnna\t1\t0", ""},
        {"set_bar\tAnna\tAnna\t3\tslowergun", "SlowerGun liegt nicht in der Tasche."},
        {"rename_char\tAnna\tAnna\tBerta Zwei", ""},
        {"rename_account\tAnna\tAdmin", ""},
        {"delete_account\tAdmin", ""},
        {"delete_account\tAdmin", "Konto Admin gibt es nicht."},
    };
    std::string lines, answers;
    int number = 0;
    for (const auto& [command, problem] : CASES) {
        lines += std::to_string(++number) + "\t" + command + "\n";
        answers += std::to_string(number) + (*problem ? "\tfehler\t" : "\tok\t") + problem + "\n";
    }
    EXPECT_EQ(run(lines, number), answers);
}
