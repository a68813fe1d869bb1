#include "base/calendar.h"
#include "files/json.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "http_double.h"
#include "realm_party.h"
#include "system/crypto.h"

#include <map>
#include <mutex>

// The web panel as the servers see it: it refuses what isn't signed, notes what it was told and answers as prepared.
class WebPanelDouble {
public:
    std::string answer_to(const std::string& action) // the last message with it
    {
        std::lock_guard guard(_mutex);
        return _told.count(action) ? _told[action] : "";
    }
    void forget()
    {
        std::lock_guard guard(_mutex);
        _told.clear();
    }
    void prepare(const std::string& action, const std::string& answer)
    {
        std::lock_guard guard(_mutex);
        _answers[action] = answer;
    }
    std::string settings() const
    {
        return "[web]\nurl=\"" + _web.url("/api") + "\"\nkey=\"" + KEY + "\"\npepper=\"" + PEPPER + "\"\nadmin=true\n";
    }
    inline static const std::string KEY = std::string(32, 'k'), PEPPER = std::string(32, 'p');

private:
    HttpDouble::Reply _answer(const HttpDouble::Question& question)
    {
        std::lock_guard guard(_mutex);
        std::string time = question.header("X-MWW-Zeit");
        if (question.header("X-MWW-Signatur") != hmac_sha256(KEY, time + "\n" + question.body)
            || std::abs(std::stod("0" + time) - unix_time()) > 60)
            return {403, R"({"ok":false,"fehler":"signatur"})"};
        std::string action = parse_json(question.body).record().text("aktion");
        _told[action] = question.body;
        auto answer = _answers.find(action);
        return {200, answer == _answers.end() ? R"({"ok":true})" : answer->second};
    }

    std::mutex _mutex;
    std::map<std::string, std::string> _answers, _told;
    HttpDouble _web{[this](const HttpDouble::Question& question) { return _answer(question); }};
};

class PanelOrders : public testing::Test {
protected:
    WebPanelDouble web;

    PanelOrders() { write_file(RealmParty::folder() + "/realm/web.cfg", web.settings()); }
    static void with_email(LoginSettings& settings)
    {
        settings.register_account = true;
        settings.email = "Anna@beispiel.example";
    }
};

TEST_F(PanelOrders, ConfirmsAddressesAndCarriesOutOrders)
{
    RealmParty party;
    web.prepare("registrieren", R"({"ok":false,"fehler":"email_vergeben"})");
    EXPECT_EQ(party.join("Anna", "geheim1", with_email).refusal(),
        "Diese E-Mail-Adresse gehört schon zu einem anderen Konto.");
    EXPECT_EQ(party.join("Anna", "geheim1").account, ""); // nothing is left of it

    web.prepare("registrieren", R"({"ok":true})");
    RealmParty::Client& anna = party.join("Anna", "geheim1", with_email);
    ASSERT_NE(anna.account, "");
    Record told = parse_json(web.answer_to("registrieren")).record();
    EXPECT_EQ(told.text("email"), "Anna@beispiel.example");
    std::string id = told.text("konto_id"), file = RealmParty::folder() + "/realm/konten/" + id + ".json";
    ASSERT_TRUE(party.run([&] { return !anna.realm().mail.is_verified; }));
    EXPECT_EQ(read_file(file).find("beispiel"), std::string::npos); // the address lives at the panel alone

    std::string hash = hmac_sha256(WebPanelDouble::PEPPER, "anna@beispiel.example"), salt(32, 'a');
    constexpr std::int64_t FIRST = 1'767'434'828'000; // some panels count milliseconds
    Record order{{"id", FIRST}, {"konto_id", id}, {"art", "bestaetigt"}, {"daten", Record{{"email_hash", hash}}}};
    Record password{{"id", FIRST + 1}, {"konto_id", id}, {"art", "passwort"},
        {"daten",
            Record{{"email_hash", hash}, {"salt", salt}, {"hash", slow_hash("vom Panel", salt, 20000)},
                {"rounds", 20000}}}};
    Record foreign = password.deep_copy();
    foreign.set("id", FIRST + 2);
    foreign.record("daten").set("email_hash", std::string(64, 'f'));
    foreign.record("daten").set("hash", std::string(64, 'f'));
    web.prepare("abholen", to_json(Record{{"ok", true}, {"auftraege", Array{order, password, foreign, "unsinn"}}}));
    web.prepare("admin_abholen",
        to_json(Record{
            {"ok", true}, {"befehle", Array{Record{{"id", FIRST + 3}, {"befehl", Array{"set_gm", id, "tester"}}}}}}));
    ASSERT_TRUE(party.run([&] { return !web.answer_to("admin_ergebnis").empty(); }, 60));
    EXPECT_EQ(parse_json(web.answer_to("quittieren")).record().array("ids"), (Array{FIRST, FIRST + 1, FIRST + 2}));
    EXPECT_EQ(party.join("ANNA@beispiel.example", "vom Panel").account, anna.account);

    Record state = parse_json(web.answer_to("konten_stand")).record();
    EXPECT_EQ(state.array("konten")[0].record().text("rufmark"), anna.account);
    EXPECT_EQ(parse_json(web.answer_to("admin_ergebnis")).record().array("ergebnisse"),
        (Array{Record{{"id", FIRST + 3}, {"status", "ok"}, {"meldung", ""}}}));
}

TEST_F(PanelOrders, PlayersAskForMailsAndChangeTheirAddress)
{
    RealmParty party;
    web.prepare("registrieren", R"({"ok":false,"fehler":"gerade_nicht"})"); // so it never got the address
    RealmParty::Client& anna = party.join("Anna", "geheim1", with_email);
    RealmMail& mail = anna.realm().mail;
    const int peer = anna.tree.network().own_id();
    const struct {
        const char *kind, *address, *panel, *asked, *notice;
    } CASES[] = {
        {"erneut", "", R"({"ok":false,"fehler":"email_gesperrt"})", "registrieren",
            "Diese E-Mail-Adresse ist nicht erlaubt (Wegwerf-Adressen gehen nicht)."},
        {"erneut", "", R"({"ok":true})", "",
            "Es ist keine Adresse hinterlegt. Gib sie mit /mail aendern name@beispiel.example an."},
        {"aendern", "nirgends", R"({"ok":true})", "", "Die E-Mail-Adresse sieht nicht richtig aus."},
        {"aendern", "eins@beispiel.example", R"({"ok":true})", "registrieren",
            "Neue Adresse gespeichert. Bestätigungsmail ist unterwegs (kann ein paar Minuten dauern, auch im Spam "
            "nachsehen)."},
        {"aendern", "zwei@beispiel.example", R"({"ok":false,"fehler":"zu_oft_geaendert"})", "mail_aendern",
            "Die E-Mail-Adresse wurde schon zu oft geändert."},
        {"erneut", "", R"({"ok":true})", "mail_erneut",
            "Bestätigungsmail ist unterwegs (kann ein paar Minuten dauern, auch im Spam nachsehen)."},
    };
    for (const auto& c : CASES) {
        web.forget();
        for (const char* action : {"registrieren", "mail_aendern", "mail_erneut"})
            web.prepare(action, c.panel);
        party.server().player(peer)->mail_time = 0;
        mail.notice.clear();
        party.run(1.1); // not more often than the server listens
        mail.client_mail_action(c.kind, c.address);
        ASSERT_TRUE(party.run([&] { return !mail.notice.empty(); })) << c.notice;
        EXPECT_EQ(mail.notice, c.notice);
        for (const std::string action : {"registrieren", "mail_aendern", "mail_erneut"})
            EXPECT_EQ(!web.answer_to(action).empty(), action == c.asked) << c.notice;
    }
    party.run(1.1);
    mail.client_mail_action("erneut", "");
    party.run([&] { return mail.notice == "Bitte warte einen Moment."; }, 3);
    EXPECT_EQ(mail.notice, "Bitte warte einen Moment.");
    EXPECT_EQ(party.join("eins@beispiel.example", "geheim1").account, anna.account);
}

TEST_F(PanelOrders, AnAccountConfirmedAtTheLastMomentStays)
{
    AccountStore other({RealmParty::folder()}); // another server, where somebody uses it
    const auto ripe = [&other](const char* name) {
        const std::string id = AccountLogin::create(other, {name, "geheim1"}).account.text("id");
        other.change(id, [](Record account) -> std::string {
            for (const char* field : {"verify_lock", "verify_delete"})
                account.set(field, 1);
            account.set("status", "unbestaetigt");
            return "";
        });
        return id;
    };
    const std::string late = ripe("Anna"), never = ripe("Berta");
    ASSERT_TRUE(other.take(late, ""));
    RealmParty party;
    party.party.run(601);
    party.run(1);
    other.change(late, [](Record account) -> std::string {
        account.set("status", "aktiv");
        return "";
    });
    ASSERT_TRUE(other.give_back(late));
    EXPECT_TRUE(party.run([&] { return other.load(never).is_empty(); }));
    party.run(2);
    EXPECT_FALSE(other.load(late).is_empty());
}

TEST_F(PanelOrders, SeesPlayersAsTheyAreNow)
{
    RealmParty party;
    RealmParty::Client& anna = party.join("Anna", "geheim1", with_email);
    anna.realm().characters.create_char({"Anna", "soldier", 0, 0, "w"});
    party.run([&] { return anna.characters.size() == 1; });
    anna.realm().characters.play_char(anna.characters[0].record().text("id"));
    ASSERT_TRUE(party.run([&] { return anna.figure(); }));
    party.server().player(anna.tree.network().own_id())->character.set("xp", 7); // not in the file yet
    ASSERT_TRUE(party.run([&] { return !web.answer_to("konten_stand").empty(); }, 60));
    const Record told = parse_json(web.answer_to("konten_stand")).record().array("konten")[0].record();
    EXPECT_EQ(told.array("chars")[0].record().whole("xp"), 7);
}

TEST_F(PanelOrders, ACommandRunsOnceEvenAcrossARestart)
{
    std::string id;
    web.prepare("admin_ergebnis", R"({"ok":false,"fehler":"voll"})"); // it never hears of the result
    for (int start = 0; start < 2; ++start) {
        RealmParty party;
        if (start == 0) {
            RealmParty::Client& anna = party.join("Anna", "geheim1", with_email);
            id = parse_json(web.answer_to("registrieren")).record().text("konto_id");
            anna.realm().characters.create_char({"Anna", "soldier", 0, 0, "w"});
            party.run([&] { return anna.characters.size() == 1; });
            web.prepare("admin_abholen",
                to_json(Record{{"ok", true},
                    {"befehle",
                        Array{Record{{"id", 9}, {"befehl", Array{"give_item", id, "Anna", "granate", "3"}}}}}}));
        }
        web.forget();
        ASSERT_TRUE(party.run([&] { return !web.answer_to("realm_info").empty(); }, 60)); // its last message
        party.run(2);
    }
    AccountStore store({RealmParty::folder()});
    EXPECT_EQ(store.load(id).array("chars")[0].record().array("bag")[0].record().whole("n"), 3);
}
