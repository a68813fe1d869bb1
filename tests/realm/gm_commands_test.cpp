#include "game/realm/gm_commands.h"

#include "game/items/player_inventory.h"
#include "game/player/player_health.h"
#include "realm/realm_party.h"

TEST(GmCommands, TheServerKnowsWhoMayDoWhat)
{
    struct Folder {
        ~Folder() { delete_folder(RealmParty::folder()); }
    } goes_last;
    RealmParty party;
    RealmParty::Client& client = party.play("Anna");
    PlayerCharacter& figure = *party.figure(client);
    GmCommands& own = *client.figure()->child<GmCommands>("Gm");
    const auto bandages = [&] { return figure.child<PlayerInventory>("Inventory")->count_item("verband"); };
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
        party.server().player(figure.peer_id)->account.set("gm", c.level);
        own.ask("give_item", c.item);
        own.ask("god", {true});
        own.ask("no such command");
        party.run(0.2);
        EXPECT_EQ(bandages() - before, c.gets) << c.level;
        EXPECT_EQ(figure.health.is_invulnerable, c.becomes_god) << c.level;
        EXPECT_EQ(client.figure()->health.is_invulnerable, c.becomes_god) << "the screen says what the server says";
        own.ask("god", {false});
        party.run(0.2);
        EXPECT_FALSE(figure.health.is_invulnerable);
    }

    own.ask("teleport", {30, -20});
    party.run(0.5);
    EXPECT_LT(client.figure()->position.flat_distance({30, 0, -20}), 1);
    EXPECT_LT(figure.position.flat_distance({30, 0, -20}), 1) << "the guard lets it be";
}
