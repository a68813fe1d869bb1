#include "game/play/chat/chat_manager.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_controls.h"
#include "game/play/realm/realm_looks.h"
#include "game/screen/windows/char_sheet.h"
#include "game/screen/windows/chat_box.h"
#include "game/screen/windows/figure_studio.h"
#include "game/screen/windows/player_windows.h"
#include "input/keys.h"
#include "play/match.h"
#include "play/realm_party.h"
#include "render/camera.h"
#include "runtime/gui_stage.h"

namespace {

// Everything goes through the server and comes back.
TEST(CharSheet, WearsGearAndBadges)
{
    RealmParty party;
    RealmParty::Client& client = party.play("Anna");
    const int peer = client.tree.network().own_id();
    PlayerCharacter& anna = *client.figure();
    auto& own = *bag_of(anna);
    auto& stored = *bag_of(*party.figure(client));
    RealmLooks& looks = client.realm().looks;
    party.figure(client)->state.level = 12; // what the bag asks for
    stored.server_add("sanitaetertasche", 1);
    party.server().looks.server_add_andenken(peer, "vivianit_splitter");
    party.run(0.2);

    Screen screen(client.tree.root());
    screen.resize(1280, 720);
    Robot robot(client.tree, screen, [&](double seconds) {
        party.party.run(seconds);
        screen.update(seconds);
    });
    CharSheet& sheet = anna.add<CharSheet>(anna);
    robot.wait(0.1);
    const ItemCatalog& catalog = ItemCatalog::of(anna);
    const std::string bag = catalog.item_name("sanitaetertasche");

    sheet.open(CharSheet::GEAR);
    robot.wait(0.1);
    robot.find(bag)->grab_focus(); // keys and controllers do it, too
    robot.press_key(Keys::ENTER);
    robot.wait(0.2);
    EXPECT_EQ(own.gear_item("brust"), "sanitaetertasche");
    robot.find(bag)->grab_focus();
    robot.press_key(Keys::ENTER);
    robot.wait(0.2);
    EXPECT_EQ(own.gear_item("brust"), "");
    robot.click(bag);
    robot.wait(0.2);
    EXPECT_EQ(own.gear_item("brust"), "sanitaetertasche");
    EXPECT_EQ(own.count_item("sanitaetertasche"), 0);
    const Vector2 worn = robot.find(bag)->on_screen().centre();
    robot.drag(worn, worn + Vector2{40, 0}); // the chest has four places
    robot.wait(0.2);
    EXPECT_EQ(own.gear_item("brust_2"), "sanitaetertasche");
    robot.drag(
        robot.find(bag)->on_screen().centre(), robot.find("Nichts zum Anlegen im Rucksack.")->on_screen().centre());
    robot.wait(0.2);
    EXPECT_EQ(own.count_item("sanitaetertasche"), 1);
    stored.server_add("halstuch", 1);
    robot.wait(0.2);
    const Vector2 in_bag = robot.find(bag)->on_screen().centre();
    for (int tap = 0; tap < 2; ++tap) {
        robot.touch(in_bag);
        robot.wait(0.1);
    }
    EXPECT_EQ(own.gear_item("brust"), "sanitaetertasche");
    EXPECT_EQ(own.count_item("halstuch"), 1) << "what moves up isn't meant by the second click";

    sheet.open(CharSheet::BADGES);
    robot.wait(0.1);
    const std::string before = looks.own_worn;
    robot.point(robot.find("Vivianit-Splitter")->on_screen().centre());
    robot.click(3); // takes nothing up
    robot.click("Vivianit-Splitter");
    robot.wait(0.1);
    ASSERT_TRUE(robot.find("Brust  0 / 8")) << before;
    robot.click("Brust  0 / 8");
    robot.wait(0.2);
    EXPECT_NE(looks.own_worn.find("brust=vivianit_splitter"), std::string::npos) << looks.own_worn;
    robot.drag(robot.find("Vivianit-Splitter")->on_screen().centre(),
        robot.find("Andenken-Tasche")->on_screen().centre() + Vector2{0, 200}); // among the empty cells
    robot.wait(0.2);
    EXPECT_EQ(looks.own_worn.find("vivianit_splitter"), std::string::npos) << looks.own_worn;
    robot.drag(robot.find("Vivianit-Splitter")->on_screen().centre(), {411, 290}); // the figure's chest
    robot.wait(0.2);
    EXPECT_NE(looks.own_worn.find("brust=vivianit_splitter"), std::string::npos) << looks.own_worn;
}

TEST(CharSheet, OpensAboveThePauseMenu)
{
    Match match;
    PlayerCharacter& anna = match.add(10);
    Screen screen(anna.tree().root());
    screen.resize(1280, 720);
    Robot robot(anna.tree(), screen);
    anna.add<PlayerWindows>(anna);
    robot.wait(0.1);
    const PlayerControls::Windows& open = anna.controls->windows;
    robot.press_key(Keys::ESCAPE);
    EXPECT_TRUE(open.pause);
    robot.press_key(Keys::B);
    EXPECT_FALSE(open.other) << "the bag doesn't";
    robot.press_key(Keys::C);
    EXPECT_TRUE(open.pause && open.other);
    robot.press_key(Keys::ESCAPE);
    EXPECT_TRUE(open.pause && !open.other);
    robot.press_key(Keys::ESCAPE);
    EXPECT_FALSE(open.pause);
    ChatManager& manager = anna.tree().root().add<ChatManager>();
    ChatBox& chat = manager.add<ChatBox>(manager);
    chat.open(anna);
    robot.wait(0.1);
    robot.type("hal");
    robot.press_key(Keys::C);
    EXPECT_FALSE(open.other) << "somebody writes";
    robot.point({76, 76}); // the portrait
    robot.click();
    EXPECT_TRUE(open.other);
    robot.press_key(Keys::ESCAPE);
    robot.point({900, 300}); // nothing but the world
    robot.click();
    robot.wait(0.1);
    robot.type("lo");
    chat.each_below<TextField>([](TextField& line) { EXPECT_EQ(line.text(), "hallo"); });
}

TEST(CharSheet, ComesNearerWhereverItsOwnerStands)
{
    Tree tree;
    Node3D& owner = tree.root().add<Node3D>();
    owner.position = {30, 0, -20};
    FigureStudio& studio = owner.add<FigureStudio>(FigureStudio::WHOLE, 360, 520);
    studio.come_nearer(0.2);
    const Vector3 middle = owner.position + UP;
    EXPECT_FALSE(studio.camera->is_behind(middle));
    EXPECT_NEAR(studio.camera->project(middle, {360, 520}).x, 180, 1);
}

} // namespace
