#include "game/core/input/actions.h"
#include "game/core/map_profile.h"
#include "game/core/notices.h"
#include "game/looks/figures/char_look.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_hooks.h"
#include "game/play/items/using_items.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/player_requests.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/weapons/heal_circle.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/socks_barrier.h"
#include "input/input.h"
#include "net/remote_calls.h"
#include "net/spawn_root.h"
#include "play/realm_party.h"

class Inventory : public testing::Test {
protected:
    RealmParty party;
    RealmParty::Client& client = party.play("Anna");
    Record character = party.server().char_of(client.tree.network().own_id());

    PlayerInventory& server() { return *bag_of(*party.figure(client)); }
    PlayerInventory& own() { return *bag_of(*client.figure()); }
    template<class Method, class... Args>
    void ask(Method request, const Args&... args)
    {
        own().to_server(request, args...);
        party.run(0.1);
    }
    static std::string bag(const PlayerInventory& inventory)
    {
        std::string text;
        for (int slot = 0; slot < PlayerInventory::BAG_SIZE; ++slot)
            if (BagEntry entry = inventory.bag()[slot]; !entry.is_empty())
                text += std::to_string(slot) + ":" + entry.item() + "*" + std::to_string(entry.count())
                    + (entry.is_bound() ? "b " : " ");
        return text;
    }
};

TEST_F(Inventory, IsTheStoredCharacterItself)
{
    std::string news;
    own().gained.connect(*client.figure(), [&](std::string item, int count) { news += item + std::to_string(count); });
    server().bag()[3].put("granate", 7);
    EXPECT_EQ(server().server_add("granate", 15), 13); // at most twenty
    EXPECT_EQ(bag(server()), "0:granate*10 3:granate*10 ");
    EXPECT_EQ(character.array("bag")[0].record().whole("n"), 10);
    EXPECT_EQ(server().bar_item(0), "granate");
    EXPECT_EQ(party.figure(client)->state.grenades, 20);
    EXPECT_EQ(server().server_add("siegelring", 1) + server().server_add("gibt es nicht", 1), 1);
    party.run(0.2);
    EXPECT_EQ(bag(own()), bag(server()));
    EXPECT_EQ(news, "granate20siegelring1");
}

TEST_F(Inventory, BoundThingsStayWithTheirOwner)
{
    server().server_add("taler", 5);
    server().bag()[9].put("taler", 3, true);
    server().bag()[10].put("verband", 3, true);
    ask(&PlayerInventory::request_move, 9, 0); // would make them free
    EXPECT_EQ(bag(server()), "0:taler*3b 9:taler*5 10:verband*3b ");
    bool has_dropped = false;
    party.party.server.keep<ItemHooks>().drop
        = [&](PlayerCharacter&, const std::string&, int) { return has_dropped = true; };
    ask(&PlayerInventory::request_drop, 10);
    EXPECT_FALSE(has_dropped);
    EXPECT_EQ(server().server_unbind_all(), 2);
    ask(&PlayerInventory::request_drop, 10);
    EXPECT_TRUE(has_dropped);
    EXPECT_EQ(server().count_item("verband"), 0);
}

TEST_F(Inventory, WornGearWorksAndNeedsRoom)
{
    character.set("level", 60);
    party.figure(client)->state.level = 60;
    for (int i = 0; i < 3; ++i)
        server().server_add("siegelring", 1);
    for (int slot = 0; slot < 3; ++slot)
        ask(&PlayerInventory::request_use, PlayerInventory::Source::BAG, slot);
    EXPECT_EQ(bag(server()), "2:siegelring*1 "); // two fingers only
    ask(&PlayerInventory::request_unequip, std::string("finger_2"));
    party.figure(client)->state.protection_left = 0;
    party.figure(client)->health.take_damage(1000, nullptr);
    EXPECT_FALSE(party.figure(client)->is_alive());
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAG, 0); // also who is down
    party.run(0.2);
    EXPECT_EQ(own().gear_item("finger_1") + own().gear_item("finger_2"), "siegelringsiegelring");
    EXPECT_EQ(own().bonus(BonusStat::HEALTH).flat, 10);

    server().server_add("nachtsichtgeraet", 1);
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAG, 0); // only on a helmet
    EXPECT_EQ(server().count_item("nachtsichtgeraet"), 1);
    client.realm().looks.choose_slot("helm", 0);
    party.run(0.2);
    EXPECT_EQ(CharLook::decode(party.figure(client)->look_text).whole("helm"), -1); // not unlocked
    server().server_add("paket_helm", 1);
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAG, 1);
    client.realm().looks.choose_slot("helm", 0);
    party.run(0.2);
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAG, 0);
    party.run(0.2);
    EXPECT_EQ(server().gear_item("brille"), "nachtsichtgeraet");
    EXPECT_EQ(CharLook::decode(client.figure()->look_text).whole("sicht"), 0); // everybody sees it

    for (int slot = 0; slot < PlayerInventory::BAG_SIZE; ++slot)
        server().bag()[slot].put("taler", 1);
    ask(&PlayerInventory::request_unequip, std::string("brille"));
    EXPECT_EQ(server().gear_item("brille"), "nachtsichtgeraet");
}

TEST_F(Inventory, UsedUpIsGone)
{
    server().server_add("verband", 2);
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAG, 0);
    EXPECT_EQ(server().count_item("verband"), 2); // nobody wastes one on full health
    party.figure(client)->state.health = 20;
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAR, 0);
    EXPECT_EQ(party.figure(client)->state.health, 60);
    EXPECT_EQ(server().count_item("verband"), 1);

    server().server_add("heiligenschein", 1);
    character.set("level", 30);
    party.figure(client)->state.level = 30;
    party.party.server.keep<ItemHooks>().at_once[ItemKind::HALO]
        = [](PlayerCharacter&, const ItemType&) { return false; };
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAR, 1);
    EXPECT_EQ(server().count_item("heiligenschein"), 1);
    int lit = 0;
    party.party.server.keep<ItemHooks>().at_once[ItemKind::HALO]
        = [&](PlayerCharacter&, const ItemType&) { return ++lit > 0; };
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAR, 1);
    ask(&PlayerInventory::request_use, PlayerInventory::Source::BAR, 1); // the bar still names it
    EXPECT_EQ(lit, 1);
}

// From bar, bag and server alike.
TEST_F(Inventory, SaysWhyAnItemCantBeUsed)
{
    const auto state = [](auto&& change) {
        PlayerStateRecord record;
        record.level = 30;
        change(record);
        return record;
    };
    const PlayerStateRecord rested = state([](PlayerStateRecord&) {});
    const struct {
        const char* item;
        PlayerStateRecord state;
        double stamina;
        const char* answer;
    } CASES[] = {
        {"energieriegel", rested, 0.3, "Noch zu viel Energie: der Riegel hilft erst unter 25 %."},
        {"energieriegel", rested, 0.2, ""},
        {"heiligenschein", rested, 1, ""},
        {"heiligenschein", state([](auto& s) { s.halo_cooldown = 64.2; }), 1,
            "Der Heiligenschein braucht noch 1:05 Pause."},
        {"heiligenschein", state([](auto& s) { s.level = 3; }), 1, "Heiligenschein benötigt Stufe 15."},
        {"tarnumhang_10", state([](auto& s) { s.cloaked = true; }), 1, "Du bist schon getarnt."},
        {"notizzettel", state([](auto& s) { s.note_wait = 3600; }), 1, "Zorizes Nummer ist besetzt: noch 60:00 Pause."},
        {"sanitaetsset", rested, 1, "Das Sanitätsset wirkt in dieser Welt nicht."},
        {"waffe", rested, 1, ""},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(why_not(ItemCatalog::of(own()).type(c.item), c.state, "Wendelmoor", c.stamina), c.answer) << c.item;

    server().server_add("energieriegel", 2);
    party.run(0.2);
    use_item(own(), PlayerInventory::Source::BAG, 0);
    party.run(0.2);
    EXPECT_EQ(server().count_item("energieriegel"), 2); // he is rested
    client.figure()->movement.stamina.level = 0.1;
    use_item(own(), PlayerInventory::Source::BAG, 0);
    party.run(0.2);
    EXPECT_EQ(server().count_item("energieriegel"), 1);
    EXPECT_GT(client.figure()->movement.stamina.level, 0.9);
}

// Each works once, then waits; the item stays.
TEST_F(Inventory, PowersOnTheBarNeedTheirPause)
{
    PlayerCharacter& there = *party.figure(client);
    there.state.level = 100;
    for (Tree* tree : {&party.party.server, &client.tree})
        tree->keep<MapProfile>().current = MapProfile::DUNGEON; // where a medkit works
    party.run(0.2);
    const auto select = [&](const char* item) {
        for (int slot = 0; slot < PlayerInventory::BAR_SIZE; ++slot)
            if (own().bar_item(slot) == item)
                client.figure()->hands.select_slot(slot);
        party.run(0.3);
    };
    std::string told;
    client.tree.keep<NoticeLine>().show = [&told](const std::string& text, double) { told = text; };
    const struct {
        const char *item, *says;
    } POWERS[] = {{"sanitaetsset", ""},
        {"tarnumhang_10", "Du bist 1 Min. getarnt. Rennen oder ein Treffer auf dich beendet die Tarnung."}};
    for (const auto& [item, says] : POWERS) {
        EXPECT_EQ(server().server_add(item, 1), 1);
        party.run(0.2);
        select(item);
        EXPECT_EQ(told, says) << "and nothing covers it at once";
        select(item);
        EXPECT_EQ(server().count_item(item), 1);
    }
    int circles = 0;
    for (Node& thing : world_of(there).projectiles.children())
        circles += dynamic_cast<HealCircle*>(&thing) != nullptr;
    EXPECT_EQ(circles, 1);
    EXPECT_GT(client.figure()->state.medkit_wait, 0) << "its owner is told";
    EXPECT_TRUE(there.state.cloaked);
    there.state.protection_left = 0;
    there.health.take_damage(1, nullptr);
    EXPECT_FALSE(there.state.cloaked) << "a hit ends it";
    select("tarnumhang_10");
    EXPECT_FALSE(there.state.cloaked);
    EXPECT_GT(there.state.cloak_wait, 0);
}

TEST_F(Inventory, ADroneAloneOnTheBarTakesNobodyPrisoner)
{
    PlayerCharacter& pilot = *client.figure();
    party.figure(client)->state.level = 30;
    party.figure(client)->forces.server_move_to({30, 0, 0});
    server().server_add("drohne", 1);
    party.run(0.5);
    EXPECT_FALSE(pilot.motion.drone_deployed); // nobody asked for it
    pilot.hands.select_slot(0);
    client.tree.advance(0.001); // a picture without a step: the server hears of it before the drone has moved
    party.run(0.5);
    EXPECT_TRUE(pilot.controls->drone_view);
    party.figure(client)->state.drone_flight_left = 0.1;
    party.run(3);
    EXPECT_FALSE(pilot.motion.drone_deployed);
    EXPECT_FALSE(pilot.controls->drone_view);
    party.figure(client)->state.drone_cooldown = 0;
    party.run(0.2);
    pilot.hands.select_slot(0);
    party.run(0.2);
    EXPECT_TRUE(pilot.controls->drone_view); // and up again
    pilot.hands.select_slot(3);
    party.run(0.2);
    EXPECT_FALSE(pilot.controls->drone_view) << "an empty slot leads back, too";
    EXPECT_TRUE(pilot.motion.drone_deployed) << "it waits where it is";
}

TEST_F(Inventory, WhoThrewTheLastOneTakesTheRifle)
{
    for (const char* item : {"rauch", "waffe"})
        server().server_add(item, 1);
    party.run(0.2);
    PlayerCharacter& player = *client.figure();
    player.hands.select_slot(0);
    EXPECT_EQ(player.hands.active_item(), ItemKind::SMOKE);
    server().server_remove("rauch", 1);
    party.run(0.2);
    EXPECT_EQ(player.hands.active_item(), ItemKind::RIFLE);

    server().server_add("granate", 1);
    party.run(0.2);
    int slot = 0;
    while (player.hands.slot_item(slot) != ItemKind::GRENADE && slot < SLOT_COUNT - 1)
        ++slot;
    player.hands.select_slot(slot);
    server().server_remove("granate", 1);
    party.run(0.2);
    EXPECT_EQ(player.hands.active_item(), ItemKind::NONE);
    server().server_add("granate", 1);
    party.run(0.2);
    EXPECT_EQ(player.hands.active_item(), ItemKind::GRENADE) << "the hand waits for more";
}

TEST_F(Inventory, TheHandKeepsWhatItHolds)
{
    for (const char* item : {"lampe", "waffe"}) {
        server().server_add(item, 1);
        party.run(0.2);
    }
    PlayerHands& hands = client.figure()->hands;
    EXPECT_EQ(hands.active_item(), ItemKind::FLASHLIGHT) << "the gun lies on the bar beside it";
    hands.select_slot(1);
    EXPECT_EQ(hands.active_item(), ItemKind::RIFLE);
}

TEST_F(Inventory, OthersSeeWhatIsReallyInTheHand)
{
    server().server_add("waffe", 1);
    RealmParty::Client& viewer = party.play("Ben");
    const PlayerHands& seen
        = static_cast<GameWorld*>(viewer.tree.scene())->find_player(client.tree.network().own_id())->hands;
    EXPECT_EQ(seen.active_item(), ItemKind::RIFLE);
    ask(&PlayerInventory::request_drop, 0);
    party.run(0.2);
    EXPECT_EQ(seen.active_item(), ItemKind::NONE);
}

TEST_F(Inventory, AGunForOthersSaysSoAndStaysSilent)
{
    server().server_add("shock_m4_schwarz", 1); // into the hand, since there is nothing else
    party.run(0.2);
    std::string answer;
    client.tree.keep<NoticeLine>().show = [&](const std::string& text, double) { answer = text; };
    client.tree.keep<Input>().feed(SHOOT, *client.figure(), 1);
    party.run(0.5);
    EXPECT_EQ(answer, "Shock M4 benötigt Stufe 12.");
    EXPECT_EQ(party.figure(client)->state.shot_serial, 0);
}

TEST_F(Inventory, SocksRestBetweenTwoThrows)
{
    server().server_add("socken", 1);
    party.run(0.2);
    const auto barriers = [&] {
        int count = 0;
        for (Node& thing : world_of(*party.figure(client)).projectiles.children())
            count += dynamic_cast<SocksBarrier*>(&thing) != nullptr;
        return count;
    };
    const auto throw_them = [&] {
        PlayerCharacter& figure = *client.figure();
        figure.requests.to_server(&PlayerRequests::request_throw, 0, figure.eye(), figure.view());
        party.run(0.2);
    };
    throw_them();
    throw_them();
    EXPECT_EQ(barriers(), 1);
    party.figure(client)->state.socks_cooldown = 0.1;
    party.run(0.2);
    throw_them();
    EXPECT_EQ(barriers(), 2);
}

TEST_F(Inventory, ExperienceRaisesLevels)
{
    int level = 0;
    client.realm().experience.gained.connect(*client.figure(), [&](int, int reached) { level = reached; });
    std::string told;
    world_of(*client.figure())
        .part<ChatManager>()
        ->heard.connect(*client.figure(),
            [&](const std::string& kind, const std::string&, int, const std::string& text) { told += kind + text; });
    int peer = client.tree.network().own_id();
    party.server().experience.server_enemy_killed("blue_enemy", peer, {peer, 77});
    party.server().experience.server_add_xp(peer, 60);
    party.run(0.2);
    EXPECT_EQ(level, 2);
    EXPECT_EQ(character.whole("xp"), 5);
    EXPECT_EQ(client.figure()->state.level, 2);
    EXPECT_EQ(told, "l" + client.figure()->player_name + " hat Level 2 erreicht!");
}
