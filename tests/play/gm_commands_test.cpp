#include "game/play/items/bag_of.h"
#include "game/play/realm/gm_commands.h"

#include "game/people/npc/quest_npc.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_health.h"
#include "game/screen/windows/gm_menu.h"
#include "game/screen/windows/gm_travel.h"
#include "gui/gui.h"
#include "play/realm_party.h"

class GmTest : public testing::Test {
protected:
    RealmParty party;
    RealmParty::Client& client = party.play("Anna");
    PlayerCharacter& figure = *party.figure(client);
    GmCommands& own = *client.figure()->child<GmCommands>("Gm");
    // As an administrator does it, in the file; the server learns of it at once and not only some seconds later.
    void set_level(const char* level)
    {
        Record known = party.server().player(figure.peer_id)->account;
        AccountStore files({party.server().data_folder()});
        files.change(known.text("id"), [level](Record account) {
            account.set("gm", level);
            return std::string();
        });
        known.set("gm", level);
    }
};

TEST_F(GmTest, TheServerKnowsWhoMayDoWhat)
{
    const auto bandages = [&] { return bag_of(figure)->count_item("verband"); };
    const struct {
        const char* level;
        Array item; // of "give_item"
        int gets;
        bool becomes_god;
    } CASES[] = {
        {"aus", {"verband", 1}, 0, false},
        {"tester", {"verband", 1}, 0, true},
        {"gm", {"verband", 0}, 1, true},
        {"gm", {"verband"}, 0, true},
        {"gm", {"gibt es nicht", 1}, 0, true},
        {"gm", {Array{1}, Record{}}, 0, true},
    };
    for (const auto& c : CASES) {
        const int before = bandages();
        set_level(c.level);
        own.ask("give_item", c.item);
        own.ask("god", {true});
        own.ask("no such command");
        party.run(0.5);
        EXPECT_EQ(bandages() - before, c.gets) << c.level;
        EXPECT_EQ(figure.health.is_invulnerable, c.becomes_god) << c.level;
        EXPECT_EQ(client.figure()->health.is_invulnerable, c.becomes_god) << "the screen says what the server says";
        own.ask("god", {false});
        party.run(0.5);
        EXPECT_FALSE(figure.health.is_invulnerable);
    }

    own.ask("teleport", {1e300, 0}); // nowhere
    own.ask("teleport", {30, -20});
    party.run(0.5);
    EXPECT_LT(client.figure()->position.flat_distance({30, 0, -20}), 1);
    EXPECT_LT(figure.position.flat_distance({30, 0, -20}), 1) << "the guard lets it be";
}

TEST_F(GmTest, EveryButtonOfTheMenuMayBePressed)
{
    set_level("gm");
    own.ask("info");
    party.run(0.2);
    GmMenu& menu = client.figure()->add<GmMenu>(*client.figure(), own);
    party.run(0.1);
    std::vector<Button*> buttons;
    menu.each_below<Button>([&](Button& button) { buttons.push_back(&button); });
    for (Button* button : buttons) {
        button->pressed();
        party.run(0.1);
    }
    EXPECT_GT(buttons.size(), 25u);
    EXPECT_EQ(figure.state.level, 2);
    EXPECT_TRUE(figure.is_in_world());
}

TEST_F(GmTest, WhoChoosesAPersonGetsToThemAndNotOntoTheirRoof)
{
    set_level("tester");
    const Vector3 inside{20, 0, 20};
    for (const PlayerCharacter* copy : {&figure, client.figure()})
        world_of(*copy).add<StaticBody>(Shape::box({8, 0.2f, 8}, inside + UP * 4), WORLD, "Roof");
    GameWorld& world = world_of(figure);
    world.spawn(world.npcs, QuestNpc::spawn_record("hilde", {{"npc", Record{{"name", "Hilde"}}}}, inside, 0));
    party.run(0.5);
    GmTravel& travel = client.figure()->add<GmTravel>(*client.figure(), own);
    party.run(0.1);
    std::vector<DropDown*> choices;
    travel.each_below<DropDown>([&](DropDown& choice) { choices.push_back(&choice); });
    choices.front()->select(1);
    travel.each_below<Button>([](Button& button) {
        if (button.says() == "Hin")
            button.pressed();
    });
    party.run(1);
    EXPECT_LT(figure.position.distance(inside), 2);
}
