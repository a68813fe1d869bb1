#include "game/app/frontend/main_menu.h"
#include "game/play/player/player_character.h"
#include "own_home.h"
#include "real_programs.h"
#include "real_time.h"

#include <gtest/gtest.h>

// Without a realm: one plays and is the server, another joins him.
TEST(LocalGame, OneHostsAndAnotherJoins)
{
    struct Home {
        Home()
        {
            tree.has_display = true;
            tree.keep<MapProfile>().current = MapProfile::ZEDIVAVEZID; // quickly built
            tree.change_scene([] { return Owned<Node>(make<GameWorld>()); });
            for (int i = 0; i < 10; ++i)
                tree.advance(Tree::STEP);
        }
        MainMenu& menu() { return *tree.scene()->find<MainMenu>(); }
        PlayerCharacter* figure() { return tree.scene<GameWorld>()->find_player(tree.network().own_id()); }
        Tree tree;
    };
    OwnHome folder;
    Home host, guest;
    MenuSettings settings;
    settings.host_port = settings.port = free_port();
    settings.address = "127.0.0.1";
    settings.name = "Anna";
    host.menu().host_requested(settings);
    settings.name = "Berta";
    guest.menu().join_requested(settings);
    const auto plays = [](Home& home) { return home.figure() && !home.tree.scene()->find<MainMenu>(); };
    for (int i = 0; i < 3000 && !(plays(guest) && plays(host)); ++i) {
        host.tree.advance(Tree::STEP);
        guest.tree.advance(Tree::STEP);
        usleep(2000);
    }
    ASSERT_TRUE(host.figure());
    ASSERT_TRUE(guest.figure());
    EXPECT_EQ(host.figure()->player_name, "Anna");
    EXPECT_TRUE(host.tree.scene<GameWorld>()->find_player(guest.tree.network().own_id()));
    EXPECT_FALSE(host.tree.scene()->find<MainMenu>()) << "it goes when the player stands in the world";
}
