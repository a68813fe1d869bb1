#include "files/ini.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/session/admission.h"
#include "net/spawn_root.h"
#include "play/realm_party.h"

static const char* const NURSE = R"(
[npc]
[quest.hausbesuche]
ziel = "schritte"
gibt = "item:verband:3, item:postpaket:2"
nimmt = "postpaket"
schritte = [{"titel": "Das erste Paket", "wenn": [{"ereignis": "npc_gesprochen", "npc": "jule"}],
    "dann": [{"aktion": "item_nehmen", "items": "postpaket", "anzahl": 1}]},
    {"titel": "Ein anderer", "wenn": [{"ereignis": "npc_gesprochen", "npc": "willem"}]}]
)";

// Nobody loses his own things by it, and nobody gets more each time.
TEST(QuestThings, GivingUpReturnsWhatWasGivenAndNoMore)
{
    RealmParty realm;
    RealmParty::Client& client = realm.play("Quirin");
    GameWorld& world = *realm.party.server.scene<GameWorld>();
    PlayerCharacter& figure = *realm.figure(client);
    world.spawn(world.npcs, QuestNpc::spawn_record("jule", parse_ini(NURSE).sections, figure.position, 0));
    world.part<QuestManager>()->server.adopt_npcs();
    world.part<Admission>()->player_joined(figure.peer_id, {});
    realm.run(0.3);

    PlayerInventory& bag = *bag_of(figure);
    QuestManager& quests = *client.tree.scene<GameWorld>()->part<QuestManager>();
    const QuestNpc& jule = *client.tree.scene()->first(QUEST_NPCS);
    const auto things = [&] { return std::pair(bag.count_item("verband"), bag.count_item("postpaket")); };
    const auto accept = [&] {
        quests.accept(jule, jule.definition.quests.front());
        realm.run(0.3);
        return things();
    };
    const auto give_up = [&] {
        quests.abandon(jule.definition.quests.front());
        realm.run(0.3);
        return things();
    };
    bag.server_clear_all();
    bag.server_add("verband", 19); // there is room for one more
    EXPECT_EQ(accept(), std::pair(20, 2));
    EXPECT_EQ(give_up(), std::pair(19, 0));
    bag.server_remove("verband", 12);
    EXPECT_EQ(accept(), std::pair(10, 2));
    EXPECT_EQ(give_up(), std::pair(7, 0)) << "his own stay his";

    accept();
    quests.talk_to("jule");
    realm.run(0.3);
    EXPECT_EQ(things(), std::pair(10, 1)) << "one of the parcels has arrived";
    bag.server_remove("verband", 8); // lies somewhere, for a friend
    EXPECT_EQ(give_up(), std::pair(0, 0));
    EXPECT_EQ(accept(), std::pair(2, 2)) << "one is still missing, and all parcels have come back";
}
