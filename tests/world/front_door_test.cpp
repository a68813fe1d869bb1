#include "game/app/frontend/login_screen.h"
#include "game/app/frontend/main_menu.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_store.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/leaving.h"
#include "gui/gui.h"
#include "own_home.h"
#include "real_programs.h"
#include "real_time.h"

namespace {

constexpr int LOCAL_REALM = 2; // "Lokal (Test)", with a server of its own for the bunker

struct Program {
    Program()
    {
        tree.has_display = true;
        tree.keep<CommandLine>().game = {"--developer"};
        tree.change_scene([] { return Owned<Node>(make<GameWorld>()); });
        run_until([&] { return menu(); });
        menu()->login_screen().realm_option->select(LOCAL_REALM);
    }
    template<class Condition>
    bool run_until(Condition is_done, double seconds = 60)
    {
        for (double start = passed_seconds(); !is_done() && passed_seconds() - start < seconds; usleep(2000))
            tree.advance(Tree::STEP);
        return is_done();
    }
    MainMenu* menu() { return tree.scene() ? tree.scene()->find<MainMenu>() : nullptr; }
    bool shows(const char* page) { return menu() && !menu()->is_busy() && menu()->is_page_shown(page); }
    std::string status() { return menu() ? menu()->login_screen().status_label->text() : ""; }
    PlayerCharacter* figure()
    {
        auto* world = dynamic_cast<GameWorld*>(tree.scene());
        return world ? world->find_player(tree.network().own_id()) : nullptr;
    }

    Tree tree;
};

} // namespace

// Whatever has become of the password: who leaves the game stands among his characters. Who is put out stays out.
TEST(FrontDoor, LeadsBackToTheCharacters)
{
    OwnHome folder;
    const std::string data = "--data-dir=" + folder.folder + "/realm";
    // The menu knows only two ports. Another checkout that is tested, too, has them while it holds the one between.
    UdpSocket turn;
    for (int i = 0; i < 1000 && !turn.open(7791); ++i)
        usleep(100'000);
    RealProgram home({"--server", "--realm", data, "--port=7790"});
    RealProgram bunker({"--server", "--realm", data, "--port=7792", "--map=Bunker"});
    ASSERT_TRUE(home.wait_for("Server laeuft auf Port", 60)) << home.output();
    ASSERT_TRUE(bunker.wait_for("Server laeuft auf Port", 60)) << bunker.output();

    Program first;
    first.menu()->login_screen().user_edit->text("Anna");
    first.menu()->login_screen().password_edit->text("geheim1");
    first.menu()->log_in(true);
    ASSERT_TRUE(first.run_until([&] { return first.shows("create"); })) << first.status();
    std::string id;
    RealmSession::of(*first.tree.scene()).characters.chars_changed.connect(*first.menu(), [&](const Array& characters) {
        id = characters[0].record().text("id");
    });
    first.menu()->char_create_requested({"Anna", "soldier", 0, 0, "w"});
    ASSERT_TRUE(first.run_until([&] { return first.shows("chars"); }));
    first.menu()->set_busy(true);
    first.menu()->password_change_requested("geheim1", "geheim2");
    ASSERT_TRUE(first.run_until([&] { return first.shows("chars"); }));
    EXPECT_TRUE(first.status().starts_with("Passwort geändert.")) << first.status();

    first.menu()->char_play_requested(id);
    ASSERT_TRUE(first.run_until([&] { return first.figure(); }));
    leave_game(*first.tree.scene());
    ASSERT_TRUE(first.run_until([&] { return first.shows("chars"); })) << first.status();

    first.menu()->char_play_requested(id);
    ASSERT_TRUE(first.run_until([&] { return first.figure(); }));
    AccountStore accounts({folder.folder + "/realm"});
    accounts.change(accounts.resolve("Anna").id, [](Record account) -> std::string {
        account.set("gm", "tester"); // others must be led to the bunker
        return "";
    });
    const Handle<Node> old_world = *first.tree.scene();
    change_map(*first.tree.scene(), MapProfile::BUNKER);
    ASSERT_TRUE(first.run_until([&] { return !old_world && first.figure() && !first.menu(); }));

    RealProgram second({"--join=127.0.0.1", "--port=7790", "--user=Anna", "--password=geheim2", "--char=Anna"});
    ASSERT_TRUE(first.run_until([&] { return first.menu(); }));
    first.run_until([] { return false; }, 2);
    EXPECT_EQ(first.status(), "Dein Konto wurde an einem anderen Gerät angemeldet.");
    EXPECT_TRUE(first.shows("login"));
    EXPECT_EQ(second.wait_for_end(0), -1) << second.output();
}
