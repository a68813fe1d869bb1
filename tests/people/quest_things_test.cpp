#include "files/ini.h"
#include "game/core/quest_families.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/quest_rewards.h"
#include "game/people/npc/quest_server.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/player_inventory.h"
#include "game/play/session/admission.h"
#include "net/spawn_root.h"
#include "play/realm_party.h"

static const char* const NURSE = R"(
[npc]
[quest.hausbesuche]
ziel = "schritte"
gibt = "item:verband:3, item:postpaket:2, item:lampe"
nimmt = "postpaket"
schritte = [{"titel": "Das erste Paket", "wenn": [{"ereignis": "npc_gesprochen", "npc": "jule"}],
    "dann": [{"aktion": "item_nehmen", "items": "postpaket"}]},
    {"titel": "Ein anderer", "wenn": [{"ereignis": "npc_gesprochen", "npc": "willem"}]}]
)";

static const char* const DEALER = R"(
[npc]
[quest.riegel]
ziel = "sammeln"
item = "taler"
tasche = true
anzahl = 2
belohnung = "item:energieriegel:4"
wiederholbar = "immer"
)";

namespace {

// Somebody who stands before somebody with quests.
struct Visit {
    Visit(const char* name, const char* npc) : client(realm.play(name)), figure(*realm.figure(client))
    {
        GameWorld& world = *realm.party.server.scene<GameWorld>();
        world.spawn(world.npcs, QuestNpc::spawn_record("jule", parse_ini(npc).sections, figure.position, 0));
        world.part<QuestManager>()->server.adopt_npcs();
        world.part<Admission>()->player_joined(figure.peer_id, {});
        bag.server_clear_all();
        realm.run(0.3);
    }
    void accept()
    {
        quests.accept(jule(), jule().definition.quests.front());
        realm.run(0.3);
    }
    void give_up()
    {
        quests.abandon(jule().definition.quests.front());
        realm.run(0.3);
    }
    const QuestNpc& jule() { return *client.tree.scene()->first(QUEST_NPCS); }

    RealmParty realm;
    RealmParty::Client& client;
    PlayerCharacter& figure;
    PlayerInventory& bag = *bag_of(figure);
    QuestManager& quests = *client.tree.scene<GameWorld>()->part<QuestManager>();
};

} // namespace

// Nobody loses his own things by it, and nobody gets more each time.
TEST(QuestThings, GivingUpReturnsWhatWasGivenAndNoMore)
{
    Visit visit("Quirin", NURSE);
    PlayerInventory& bag = visit.bag;
    const auto things = [&] { return std::pair(bag.count_item("verband"), bag.count_item("postpaket")); };
    bag.server_add("verband", 19); // there is room for one more
    visit.accept();
    EXPECT_EQ(things(), std::pair(20, 2));
    visit.give_up();
    EXPECT_EQ(things(), std::pair(19, 0)) << "his own stay his";

    bag.server_remove("verband", 12);
    visit.accept();
    visit.quests.talk_to("jule");
    visit.realm.run(0.3);
    EXPECT_EQ(things(), std::pair(10, 0)) << "the parcels have arrived";
    bag.server_remove("verband", 8); // lies somewhere, for a friend
    bag.server_remove("lampe", 1);
    visit.give_up();
    EXPECT_EQ(things(), std::pair(0, 0));
    visit.accept();
    EXPECT_EQ(things(), std::pair(2, 2)) << "one is still missing, and all parcels have come back";
    EXPECT_EQ(bag.count_item("lampe"), 1) << "nobody could go on without it";
}

TEST(QuestThings, NobodyPaysForNothing)
{
    Visit visit("Ruprecht", DEALER);
    const auto things = [&] { return std::pair(visit.bag.count_item("taler"), visit.bag.count_item("energieriegel")); };
    visit.bag.server_add("taler", 5);
    const auto buy = [&] {
        visit.accept();
        visit.quests.turn_in(visit.jule(), visit.jule().definition.quests.front());
        visit.realm.run(0.3);
    };
    buy();
    EXPECT_EQ(things(), std::pair(3, 4));
    visit.bag.server_add("energieriegel", 14); // no room for four more
    buy();
    EXPECT_EQ(things(), std::pair(3, 18));
}

TEST(QuestBook, WhoChangesSidesHasDoneEachQuestOnce)
{
    Visit visit("Severin", "[npc]\n[quest.eid]\nziel=\"gespraech\"\n[quest.eid_rt]\nziel=\"gespraech\"\n");
    visit.accept();
    GameWorld& world = *visit.realm.party.server.scene<GameWorld>();
    QuestServer& quests = world.part<QuestManager>()->server;
    world.tree().keep<QuestFamilies>().migrate(quests.player_of(visit.figure.peer_id)->progress.record, 0, 1);
    world.part<Admission>()->player_joined(visit.figure.peer_id, {});
    visit.realm.run(0.3);
    EXPECT_EQ(visit.quests.state_of("eid_rt"), QuestState::DONE);
    EXPECT_EQ(visit.quests.memories.own.size(), 1);
}

// Whoever is to lose a part of his reward is told before.
TEST(QuestThings, AFullBagIsSeenInTime)
{
    Visit visit("Romy", DEALER);
    const QuestDefinition& quest = *visit.quests.quest("riegel");
    const auto lost = [&] {
        const auto tokens = reward_without_room(*visit.client.figure(), quest);
        return tokens.empty() ? 0 : tokens.front().amount;
    };
    const ItemType& bar = ItemCatalog::of(visit.figure).type("energieriegel");
    visit.bag.server_add("energieriegel", bar.max_stack - 1);
    visit.bag.server_add("taler", 2);
    for (int slot = 2; slot < ItemBag::SIZE; ++slot)
        visit.bag.bag()[slot].put("lampe", 1);
    visit.bag.server_changed();
    visit.realm.run(0.3);
    EXPECT_EQ(lost(), 0) << "the coins make room";
    visit.bag.server_add("taler", 1);
    visit.realm.run(0.3);
    EXPECT_EQ(lost(), 3) << "one bar goes onto the others";
}
