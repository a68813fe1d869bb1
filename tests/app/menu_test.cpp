#include "game/app/frontend/legal_text.h"
#include "game/app/frontend/login_screen.h"
#include "game/app/frontend/main_menu.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/play/realm/saved_logins.h"
#include "game/play/session/map_travel.h"
#include "input/keys.h"
#include "own_home.h"
#include "runtime/gui_stage.h"

#include <gtest/gtest.h>

namespace {

// The menu with somebody who notes what it asks for.
struct MenuStage : OwnHome, GuiStage {
    explicit MenuStage(const std::string& message = "") { open(message); }

    void open(const std::string& message = "")
    {
        if (menu)
            menu->remove();
        session(tree.root()).last_message = message;
        menu = &tree.root().add<MainMenu>();
        menu->login_requested.connect(*menu, [this](const LoginSettings& l) {
            asked += (l.register_account ? "register " : "login ") + l.user + "/" + l.password + "/" + l.email + " ";
        });
        menu->char_play_requested.connect(*menu, [this](const std::string& id) { asked += "play " + id + " "; });
        menu->char_update_requested.connect(
            *menu, [this](const std::string& id, int faction, int uniform, const std::string& sex) {
                asked += "update " + id + std::to_string(faction) + std::to_string(uniform) + sex + " ";
            });
        menu->char_create_requested.connect(*menu, [this](const AccountCharacters::Wanted& wanted) {
            asked += "create " + wanted.name + std::to_string(wanted.faction) + wanted.sex + " ";
        });
        menu->legal_confirmed.connect(*menu, [this](const Array& texts, bool is_old_enough) {
            asked += "legal " + std::to_string(texts.size()) + (is_old_enough ? "+ " : "- ");
        });
        menu->logout_requested.connect(*menu, [this] { asked += "logout "; });
        robot.wait(0.05);
    }
    std::string take() { return std::exchange(asked, ""); }
    std::string status() const { return menu->login_screen().status_label->text(); }

    MainMenu* menu = nullptr;
    std::string asked;
};

Record character(const char* id, const char* name, int faction = 0, const char* sex = "w")
{
    return {{"id", id}, {"name", name}, {"faction", faction}, {"level", 3}, {"uniform", 1}, {"sex", sex},
        {"figure", "soldier"}};
}

TEST(MainMenu, LogsIn)
{
    MenuStage stage;
    stage.robot.press_key(Keys::ENTER); // from the name to the password
    stage.robot.press_key(Keys::ENTER);
    EXPECT_EQ(stage.status(), "Bitte Rufmark (Name#1234) oder E-Mail eingeben.");
    stage.menu->login_screen().user_edit->text(" Max#4821 ");
    stage.robot.click("Login");
    EXPECT_EQ(stage.take(), "") << "no password and no saved login";
    stage.menu->login_screen().password_edit->text("abc");
    stage.robot.click("Login");
    EXPECT_EQ(stage.take(), "login Max#4821/abc/ ") << "a short old password may be right";
    stage.robot.click("Login");
    EXPECT_EQ(stage.take(), "") << "busy";
    stage.menu->set_busy(false);

    SavedLogins::save(NetConfig::realms()[0].name, "Max#4821", "t0ken");
    stage.menu->login_screen().user_edit->text("max#4821");
    stage.menu->login_screen().password_edit->text("");
    stage.robot.click("Login");
    EXPECT_EQ(stage.take(), "login max#4821// ");
}

TEST(MainMenu, RegistersOnlyWhatTheRealmWouldTake)
{
    MenuStage stage;
    stage.robot.click("Registrieren");
    stage.robot.type("Max");
    for (const char* text : {"geheim1", "geheim2", "max@example.org"}) {
        stage.robot.press_key(Keys::TAB);
        stage.robot.type(text);
    }
    stage.robot.press_key(Keys::ENTER);
    EXPECT_EQ(stage.status(), "Die beiden Passwörter sind nicht gleich.");
    stage.robot.press_key(Keys::TAB, 1);
    stage.robot.press_key(Keys::BACKSPACE);
    stage.robot.type("1");
    stage.robot.click("Registrieren");
    EXPECT_EQ(stage.status(), "Bitte bestätige, dass du mindestens 16 Jahre alt bist.");
    stage.robot.click("Ich bin mindestens 16 Jahre alt");
    stage.robot.click("Registrieren");
    EXPECT_EQ(stage.take(), "register Max/geheim1/max@example.org ");
}

TEST(MainMenu, LogsInAgainAfterAGame)
{
    MenuStage stage;
    SavedLogins::save(NetConfig::realms()[0].name, "Otto#1111", "t0ken");
    stage.open();
    EXPECT_EQ(stage.take(), "") << "only the first menu of a run uses a saved login";
    stage.menu->allow_auto_login_again();
    stage.open("Abgemeldet.");
    EXPECT_EQ(stage.take(), "") << "a message must be read";
    EXPECT_EQ(stage.status(), "Abgemeldet.");
    stage.menu->allow_auto_login_again();
    stage.open();
    EXPECT_EQ(stage.take(), "login Otto#1111// ");

    journey(*stage.menu).home = {.label = NetConfig::realms()[0].name, .user = "Max#4821", .password = "geheim"};
    session(*stage.menu).return_to_realm = session(*stage.menu).show_radar = true;
    stage.open("Verbindung zum Server verloren.");
    EXPECT_TRUE(session(*stage.menu).show_radar) << "switched on in the game";
    EXPECT_EQ(stage.take(), "login Max#4821/geheim/ ");
    stage.menu->show_chars("Max#4821", {character("a", "Anna")});
    EXPECT_TRUE(stage.robot.find("Verbindung zum Server verloren.")) << "shown with the characters";

    session(*stage.menu).return_to_realm = true;
    stage.open("Verbindung zum Server verloren.");
    stage.open("Server Wendelmoor antwortet nicht."); // its home map was restarted, too
    stage.menu->show_chars("Max#4821", {character("a", "Anna")});
    EXPECT_EQ(stage.status(), "") << "old news after a later login";
}

TEST(MainMenu, ChoosesCharacters)
{
    MenuStage stage;
    stage.menu->show_chars("Max#4821", {});
    EXPECT_TRUE(stage.menu->is_page_shown("create"));
    stage.robot.wait();
    stage.robot.type(" Anna");
    stage.robot.click("Erstellen");
    EXPECT_EQ(stage.take(), "") << "a name doesn't begin with a blank";
    stage.robot.press_key(Keys::HOME);
    stage.robot.click("Zurück");
    EXPECT_EQ(stage.take(), "logout ");

    stage.menu->update_chars({character("a", "Anna"), character("b", "Ben", 2, "")});
    stage.robot.wait();
    stage.robot.click("Spielen");
    EXPECT_EQ(stage.take(), "play a ");
    stage.menu->update_chars({character("a", "Anna"), character("b", "Ben", 2, ""), character("c", "Cleo")});
    stage.robot.wait();
    stage.robot.click("Spielen");
    EXPECT_EQ(stage.take(), "play c ") << "the new one is chosen";
    stage.menu->set_busy(false);

    const Control* ben = stage.robot.find("Ben     Level 3     Gelb     Soldat, Schwarz");
    ASSERT_TRUE(ben);
    stage.robot.point(*ben);
    stage.robot.click(1, 2);
    EXPECT_EQ(stage.take(), "play b ") << "a double click plays";
    stage.menu->set_busy(false);
    stage.robot.click("Ändern");
    stage.robot.click("Soldat (bisherige Figur)");
    stage.robot.click("Frau");
    stage.robot.click("Speichern");
    EXPECT_EQ(stage.take(), "") << "this can't be undone, so it asks";
    stage.robot.click("Abbrechen");
    EXPECT_EQ(stage.take(), "");
    stage.robot.click("Ändern");
    stage.robot.click("Speichern");
    EXPECT_EQ(stage.take(), "update b21 ");
    stage.menu->update_chars({character("b", "Ben", 2, "")});
    EXPECT_EQ(stage.status(), "") << "it is saved";
    stage.menu->set_status("Fraktion Gelb ist gerade voll (5 Spieler). Wechsel nicht möglich.");
    stage.menu->update_chars({character("b", "Ben", 2, "")});
    EXPECT_NE(stage.status(), "") << "a refusal comes before the list, and stays";

    stage.menu->update_chars({});
    EXPECT_FALSE(stage.robot.find("Spielen")->is_enabled());
}

TEST(MainMenu, LegalTextsAreReadToTheirEnd)
{
    MenuStage stage;
    std::string lines;
    for (int i = 0; i < 100; ++i)
        lines += "Zeile\n";
    const Array texts = {Record{{"key", "eula"}, {"titel", "EULA"}, {"text", lines}, {"version", "2"}},
        Record{{"key", "datenschutz"}, {"titel", "Datenschutz"}, {"text", lines}, {"version", "1"}}};
    stage.menu->show_legal(texts);
    stage.robot.wait(0.2);
    EXPECT_FALSE(stage.robot.find("Weiter")->is_enabled());
    stage.robot.point({640, 360});
    stage.robot.wheel(-500);
    stage.robot.wait(0.1);
    EXPECT_FALSE(stage.robot.find("Weiter")->is_enabled());
    stage.robot.click("Ich bin mindestens 16 Jahre alt.");
    stage.robot.click("Weiter");
    stage.robot.wait(0.2);
    EXPECT_TRUE(stage.robot.find("Datenschutz"));
    stage.robot.click("Weiter");
    EXPECT_EQ(stage.take(), "") << "the second text starts at its top";
    stage.robot.point({640, 360});
    stage.robot.wheel(-500);
    stage.robot.wait(0.1);
    stage.robot.click("Weiter");
    EXPECT_EQ(stage.take(), "legal 2+ ");

    stage.menu->set_busy(false); // the server refuses, says why and sends the texts again
    stage.menu->set_status("Bitte noch einmal lesen.");
    stage.menu->show_legal(texts);
    EXPECT_TRUE(stage.robot.find("EULA"));
    EXPECT_EQ(stage.status(), "Bitte noch einmal lesen.");
}

TEST(MainMenu, LegalTextToRichText)
{
    const std::string sixty(60, 'x');
    const struct {
        std::string text, wanted;
    } CASES[] = {
        {"=====\nEULA\n=====\n\nErstens", "Erstens"},
        {"-----\nTitel\n-----\nText", "Text"}, // the first block is the title, whatever its lines are made of
        {"A\n\n-----\nTitel\n-----\nText", "A\n\n[b][color=#ffd64d]Titel[/color][/b]\n\nText"},
        {"kurz\nweiter", "kurz\nweiter"},
        {sixty + "\nweiter", sixty + " weiter"},
        {"Text\n  2.1 Punkt\n- Strich\n1999 war", "Text\n\n2.1 Punkt\n\n- Strich\n1999 war"},
        {"[b]fett\r\n", "[lb]b]fett"},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(legal_bbcode(c.text), c.wanted) << c.text;
}

} // namespace
