#include "game/people/npc/quest_server.h"

#include "files/file.h"
#include "files/ini.h"
#include "game/core/map_object_list.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/readable_sign.h"
#include "play/match.h"

#include <gtest/gtest.h>

static const char* const POSTWOMAN = R"(
[npc]
[quest.post]
titel = "Post"
ziel = "schritte"
wiederholbar = "einmalig"
belohnung = "magazin:40"
schritte = [
    {"titel": "Zum Markt", "wenn": [{"ereignis": "im_bereich", "bereich": "markt"}]},
    {"titel": "Lesen", "wenn": [{"ereignis": "tafel_gelesen", "tafel": "brunnen"}]},
    {"titel": "Zu Theo, aber schnell", "zeitlimit": 8,
     "wenn": [{"ereignis": "npc_gesprochen", "npc": "theo"}],
     "dann": [{"aktion": "npc_weg", "npc": "theo"}],
     "sonst": [{"aktion": "schritt", "nummer": 2}]}
]
)";

struct PostRound : Match {
    PostRound()
        : Match({}, [](GameWorld& world) {
            world.add<ReadableSign>("brunnen", "Brunnen", "Nicht trinken.").position = {10, 0, 0};
        })
    {
        server.keep<MapObjectList>().set_server_objects(
            {{{"type", "area"}, {"id", "markt"}, {"x", 10}, {"z", 0}, {"form", "kreis"}, {"radius", 3}}});
        world().npcs.spawn(QuestNpc::spawn_record("swantje", parse_ini(POSTWOMAN).sections, {0, 0, -3}, 0));
        world().npcs.spawn(QuestNpc::spawn_record("theo", parse_ini("[npc]").sections, {22, 0, 0}, 0));
        server.keep<CommandLine>().game = {"--data-dir=" + testing::TempDir() + "/post", "--quest-progress=dauerhaft"};
        world().part<QuestManager>()->server.start();
    }
    PlayerCharacter& join_game(int peer, const std::string& key = "")
    {
        PlayerCharacter& player = add(peer);
        world().part<Admission>()->player_joined(peer, {{"key", key}});
        run(0.3);
        return player;
    }
    QuestManager& quests_of(PlayerCharacter& player) { return *world_on(player.tree()).part<QuestManager>(); }
    void walk_to(PlayerCharacter& player, Vector3 place)
    {
        look_at(player, place + UP * 1.6f);
        press(player, MOVE_FORWARD);
        for (int i = 0; i < 200 && player.position.flat_distance(place) > 1; ++i)
            run(0.1);
        press(player, MOVE_FORWARD, false);
        run(0.3);
    }
    void talk(PlayerCharacter& player)
    {
        press(player, INTERACT);
        run(0.2);
        press(player, INTERACT, false);
        run(0.3);
    }
};

TEST(QuestSteps, APlayerDeliversThePost)
{
    PostRound round;
    PlayerCharacter& anna = round.join_game(1000);
    QuestManager& quests = round.quests_of(anna);
    const QuestDefinition& post = *quests.quest("post");
    const auto step = [&] { return quests.current_step(post) ? quests.current_step(post)->title : "-"; };
    quests.accept(*anna.tree().scene()->first(QUEST_NPCS), post);
    round.run(0.3);
    EXPECT_EQ(step(), "Zum Markt");
    quests.sign_read("brunnen");
    round.run(0.3);
    round.walk_to(anna, {9, 0, 0});
    EXPECT_EQ(step(), "Lesen") << "what was read too early, and from afar, doesn't count";
    quests.sign_read("brunnen");
    round.run(0.3);
    EXPECT_EQ(step(), "Zu Theo, aber schnell");
    round.run(9);
    EXPECT_EQ(step(), "Lesen") << "too slow";
    quests.sign_read("brunnen");
    round.walk_to(anna, {20, 0, 0});
    round.talk(anna);
    EXPECT_EQ(quests.state_of("post"), QuestState::READY);
    EXPECT_EQ(quests.npc_in_reach(), nullptr) << "Theo has gone home";
    round.walk_to(anna, {0, 0, 0});
    quests.turn_in(*anna.tree().scene()->first(QUEST_NPCS), post);
    round.run(0.3);
    EXPECT_EQ(quests.state_of("post"), QuestState::DONE);
    EXPECT_EQ(anna.state.magazine_size, 40);
}

TEST(QuestSteps, GuestsGoOnWhereTheyLeft)
{
    const std::string installation(32, 'a');
    for (int visit = 0; visit < 2; ++visit) { // to a server that was started anew
        PostRound round;
        PlayerCharacter& anna = round.join_game(1000 + visit, installation);
        PlayerCharacter& second_window = round.join_game(1010 + visit, installation);
        QuestManager& quests = round.quests_of(anna);
        if (visit == 0) {
            quests.accept(*anna.tree().scene()->first(QUEST_NPCS), *quests.quest("post"));
            round.run(0.3);
            round.walk_to(anna, {9, 0, 0});
            round.world().part<Admission>()->player_left(1000);
        }
        EXPECT_EQ(quests.state_of("post"), QuestState::ACTIVE);
        EXPECT_EQ(quests.step_of("post"), 1);
        EXPECT_EQ(round.quests_of(second_window).step_of("post"), 1);
    }
}
