#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/screen/windows/bag_window.h"
#include "gui/robot.h"
#include "gui/screen.h"
#include "input/keys.h"
#include "play/realm_party.h"

namespace {

// Clothes and passes are used by two presses, for which no button stands in.
TEST(BagWindow, UsesThingsByKeysAndByQuickClicks)
{
    RealmParty party;
    RealmParty::Client& client = party.play("Anna");
    PlayerInventory &own = *bag_of(*client.figure()), &stored = *bag_of(*party.figure(client));
    party.figure(client)->state.level = 60;
    stored.server_add("paket_helm", 1);
    party.run(0.2);

    Screen screen(client.tree.root());
    screen.resize(1280, 720);
    Robot robot(client.tree, screen, [&](double seconds) {
        party.party.run(seconds);
        screen.update(seconds);
    });
    client.figure()->add<BagWindow>(own, false);
    robot.wait(0.1);
    robot.press_key(Keys::ENTER);
    robot.wait(0.6);
    robot.press_key(Keys::ENTER); // chooses it no more
    robot.wait(0.6);
    EXPECT_EQ(own.count_item("paket_helm"), 1);
    robot.press_key(Keys::ENTER);
    robot.press_key(Keys::ENTER);
    robot.wait(0.2);
    EXPECT_EQ(own.count_item("paket_helm"), 0);

    party.figure(client)->state.health = 1;
    stored.server_add("verband", 5);
    robot.wait(0.2);
    robot.point(screen.focused()->on_screen().centre());
    robot.click(1, 4);
    robot.wait(0.2);
    EXPECT_EQ(own.count_item("verband"), 3) << "two double clicks";

    // The server's owner has taken it out of his content.
    stored.bag()[0].put("tannenzapfen", 7);
    stored.server_changed();
    robot.wait(0.2);
    robot.click("tannenzapfen");
    robot.click("Wegwerfen");
    robot.wait(0.2);
    EXPECT_EQ(own.count_item("tannenzapfen"), 0);
}

} // namespace
