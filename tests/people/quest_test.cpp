#include "game/people/npc/quest_manager.h"

#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/quest_log.h"
#include "game/people/npc/quest_marks.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/quest_tally.h"
#include "game/people/npc/quest_tracker.h"
#include "game/people/npc/quest_window.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/chat/map_marks.h"
#include "game/play/items/item_hooks.h"
#include "game/play/session/map_travel.h"
#include "gui/label.h"
#include "gui/robot.h"
#include "input/keys.h"
#include "net/remote_calls.h"
#include "play/match.h"

#include "base/text.h"
#include "files/ini.h"

#include <SDL2/SDL_events.h>
#include <gtest/gtest.h>

#include <algorithm>

static const char* const GATEKEEPER = R"(
[npc]
name = "Pförtner"
fraktionen = "blau"
[quest.gewehr]
titel = "Anfang"
ziel = "gespraech"
wiederholbar = "einmalig"
[quest.streife]
ziel = "enemy_kill"
anzahl = 2
voraussetzung = "gewehr"
belohnung = "magazin:40"
wiederholbar = "einmalig"
[quest.kaputt]
ziel = "tanzen"
[quest.spaeter]
ziel = "enemy_kill"
level_min = 3
belonung = "item:taler"
)";

TEST(QuestDefinition, ReadsWhatItCanAndSaysWhatNot)
{
    std::vector<std::string> warnings;
    const NpcDefinition npc = NpcDefinition::read("tor", parse_ini(GATEKEEPER).sections, &warnings);
    ASSERT_EQ(npc.quests.size(), 3u);
    ASSERT_EQ(warnings.size(), 2u);
    EXPECT_NE(warnings[0].find("unbekanntes ziel \"tanzen\""), std::string::npos);
    EXPECT_NE(warnings[1].find("\"belonung\""), std::string::npos);
    EXPECT_EQ(npc.quests[1].factions, std::vector<int>{0});
    EXPECT_EQ(npc.quests[1].turn_in_npcs, std::vector<std::string>{"tor"});
    const auto tokens = QuestDefinition::tokens("magazin:40, item:verband, item:taler:3");
    ASSERT_EQ(tokens.size(), 3u);
    EXPECT_EQ(tokens[0].amount, 40);
    EXPECT_EQ(tokens[1].amount, 1);
    EXPECT_EQ(tokens[2].item, "taler");
}

TEST(QuestDefinition, AWrongWordCostsAWarningAndADefault)
{
    const struct {
        const char *npc_line, *quest_line, *warning;
    } CASES[] = {
        {"anker = \"mond\"", "", "Unbekannter anker \"mond\", nehme \"mitte\"."},
        {"fraktionen = \"lila\"", "", "unbekannte Fraktion \"lila\""},
        {"", "modus = \"paar\"", "unbekannter modus \"paar\", nehme single."},
        {"", "wiederholbar = \"zeitplan\"\nzp_modus = \"oft\"", "unbekannter zp_modus \"oft\", nehme intervall."},
        {"", "wiederholbar = \"zeitplan\"\nzp_uhrzeit = \"25:99\"", "keine Uhrzeit (HH:MM), nehme 00:00."},
        {"", "zp_uhrzeit = \"25:99\"", ""},
    };
    for (const auto& c : CASES) {
        const std::string file = std::string("[npc]\n") + c.npc_line + "\n[quest.a]\nziel = \"gespraech\"\n"
            + c.quest_line + "\n[quest.b]\nziel = \"gespraech\"\n";
        std::vector<std::string> warnings;
        const NpcDefinition npc = NpcDefinition::read("tor", parse_ini(file).sections, &warnings);
        EXPECT_EQ(npc.quests.size(), 2u) << c.warning;
        EXPECT_EQ(npc.anchor, "mitte");
        ASSERT_EQ(warnings.size(), *c.warning ? 1u : 0u) << c.warning;
        EXPECT_TRUE(warnings.empty() || warnings[0].find(c.warning) != std::string::npos) << warnings[0];
    }
}

TEST(Quests, FromTheFirstWordToTheReward)
{
    Match match;
    GameWorld& world = match.world();
    world.npcs.spawn(QuestNpc::spawn_record("tor", parse_ini(GATEKEEPER).sections, {0, 0, -3}, 0));
    world.part<QuestManager>()->server.adopt_npcs();
    PlayerCharacter& anna = match.add(1000);
    PlayerCharacter& far_off = match.add(1001, 0, {40, 0, 0});
    for (int peer : {1000, 1001})
        world.part<Admission>()->player_joined(peer, {});
    auto quests_of
        = [&](PlayerCharacter& player) -> QuestManager& { return *match.world_on(player.tree()).part<QuestManager>(); };
    auto accept = [&](PlayerCharacter& player, const char* id) {
        QuestManager& quests = quests_of(player);
        quests.accept(*player.tree().scene()->first(QUEST_NPCS), *quests.quest(id));
        match.run(0.3);
        return quests.state_of(id);
    };
    EXPECT_EQ(accept(anna, "streife"), QuestState::NONE) << "needs another one first";
    EXPECT_EQ(accept(far_off, "gewehr"), QuestState::NONE) << "too far away";
    EXPECT_EQ(accept(anna, "spaeter"), QuestState::NONE) << "too young";
    const ItemHooks& passes = match.server.keep<ItemHooks>();
    EXPECT_FALSE(passes.has_access(match.on_server(anna), "tor_im_wald"));
    EXPECT_TRUE(passes.give_access(match.on_server(anna), "tor_im_wald"));
    EXPECT_TRUE(passes.has_access(match.on_server(anna), "tor_im_wald"));
    EXPECT_EQ(accept(anna, "gewehr"), QuestState::DONE) << "a word is enough";
    EXPECT_EQ(accept(anna, "streife"), QuestState::ACTIVE);

    QuestServer& server = world.part<QuestManager>()->server;
    server.tally.enemy_killed({1000, 1001});
    match.run(0.3);
    EXPECT_EQ(quests_of(anna).count_of("streife"), 1);
    server.tally.enemy_killed({1000});
    match.run(0.3);
    EXPECT_EQ(quests_of(anna).state_of("streife"), QuestState::READY);
    quests_of(anna).turn_in(*anna.tree().scene()->first(QUEST_NPCS), *quests_of(anna).quest("streife"));
    match.run(0.3);
    EXPECT_EQ(quests_of(anna).state_of("streife"), QuestState::DONE);
    EXPECT_EQ(anna.state.magazine_size, 40);
    EXPECT_EQ(accept(anna, "streife"), QuestState::DONE) << "only once";
}

TEST(Quests, LeadToAnotherMap)
{
    Match match;
    const char* guide = "[npc]\n[quest.reise]\nziel = \"gespraech\"\nkarte = \"Dungeon\"\n";
    match.world().npcs.spawn(QuestNpc::spawn_record("knorr", parse_ini(guide).sections, {0, 0, -3}, 0));
    match.world().part<QuestManager>()->server.adopt_npcs();
    PlayerCharacter& anna = match.add(1000);
    match.world().part<Admission>()->player_joined(1000, {});
    Node& program = anna.tree().root();
    journey(program).home = {.address = "127.0.0.1", .port = 7795}; // that realm has a dungeon
    QuestManager& quests = *match.world_on(anna.tree()).part<QuestManager>();
    quests.accept(*anna.first(QUEST_NPCS), *quests.quest("reise"));
    match.run(0.7);
    EXPECT_EQ(map_profile(program).current, Match::NOWHERE) << "there is time to read the last words";
    match.run(0.5);
    EXPECT_EQ(map_profile(program).current, MapProfile::DUNGEON);
}

TEST(Quests, AFewPicksForEachLife)
{
    Match match;
    const char* armourer = R"(
[npc]
[quest.rauch]
ziel = "gespraech"
gruppe = "wurf"
wiederholbar = "immer"
[quest.granate]
ziel = "gespraech"
gruppe = "wurf"
wiederholbar = "immer"
[quest.gewehr]
ziel = "gespraech"
gruppe = "waffe"
tausch = true
wiederholbar = "immer"
[quest.pistole]
ziel = "gespraech"
gruppe = "waffe"
tausch = true
wiederholbar = "immer"
)";
    match.world().npcs.spawn(QuestNpc::spawn_record("konrad", parse_ini(armourer).sections, {0, 0, -3}, 0));
    QuestServer& server = match.world().part<QuestManager>()->server;
    server.adopt_npcs();
    PlayerCharacter& anna = match.add(1000);
    match.world().part<Admission>()->player_joined(1000, {});
    QuestManager& quests = *match.world_on(anna.tree()).part<QuestManager>();
    const auto offered = [&] {
        std::string ids;
        for (const QuestDefinition* quest : quests.relevant_at(*anna.first(QUEST_NPCS)))
            ids += quest->id + ' ';
        return ids;
    };
    for (const char* pick : {"rauch", "gewehr"}) {
        quests.accept(*anna.first(QUEST_NPCS), *quests.quest(pick));
        match.run(0.3);
    }
    EXPECT_EQ(offered(), "pistole ");
    quests.accept(*anna.first(QUEST_NPCS), *quests.quest("pistole"));
    match.run(0.3);
    EXPECT_EQ(offered(), "gewehr ") << "one weapon for the other";
    server.new_life(1000);
    match.run(0.3);
    EXPECT_EQ(offered(), "rauch granate gewehr pistole ");
}

TEST(Quests, TheNearestAnswers)
{
    Match match;
    for (const auto& [id, z] : {std::pair("fichte", 1.5f), {"okko", -4.f}})
        match.world().npcs.spawn(QuestNpc::spawn_record(id, parse_ini("[npc]\n").sections, {0, 0, z}, 0));
    PlayerCharacter& anna = match.add(1000); // she looks at the other one
    EXPECT_EQ(match.world_on(anna.tree()).part<QuestManager>()->npc_in_reach()->definition.id, "fichte");
}

TEST(Quests, NewcomersAreLedToTheFirst)
{
    Match match;
    const char* hermit = "[npc]\nversteckt = true\nfraktionen = \"blau\"\n[quest.stille]\nziel = \"enemy_kill\"\n";
    match.world().npcs.spawn(QuestNpc::spawn_record("klause", parse_ini(hermit).sections, {0, 0, -30}, 0));
    match.world().part<QuestManager>()->server.adopt_npcs();
    PlayerCharacter& anna = match.add(1000);
    const auto shows = [&](MapMark::Kind kind) {
        return std::ranges::count(quest_marks(*match.world_on(anna.tree()).part<QuestManager>()), kind, &MapMark::kind);
    };
    EXPECT_EQ(shows(MapMark::TARGET), 0) << "the server hasn't told yet whether she is one";
    match.world().part<Admission>()->player_joined(1000, {});
    match.run(0.3);
    EXPECT_EQ(shows(MapMark::TARGET), 1);
    EXPECT_EQ(shows(MapMark::AVAILABLE), 1) << "maps know hermits, too";
}

TEST(Quests, NoneIsLeftOutOfTheListWithoutAWord)
{
    Match match;
    std::string file = "[npc]\n";
    for (const char* id : {"eins", "zwei", "drei", "vier"})
        file += format("[quest.%s]\ntitel = \"%s\"\nziel = \"enemy_kill\"\n", id, id);
    match.world().npcs.spawn(QuestNpc::spawn_record("tor", parse_ini(file).sections, {0, 0, -3}, 0));
    QuestServer& server = match.world().part<QuestManager>()->server;
    server.adopt_npcs();
    PlayerCharacter& anna = match.add(1000);
    match.world().part<Admission>()->player_joined(1000, {});
    QuestPlayer& player = *server.player_of(1000);
    for (const char* id : {"vier", "drei", "zwei", "eins"})
        player.progress.set_state(id, QuestState::ACTIVE);
    server.tell(player);
    match.run(0.3);

    Screen screen{anna.tree().root()};
    screen.resize(1280, 490); // with room for two of them
    QuestManager& quests = *match.world_on(anna.tree()).part<QuestManager>();
    quests.add<QuestTracker>(quests);
    Robot robot{anna.tree(), screen};
    robot.wait(0.2);
    EXPECT_TRUE(robot.find("eins") && robot.find("zwei") && !robot.find("drei"));
    EXPECT_TRUE(robot.find("und 2 weitere (L)"));

    player.progress.set_count("drei", 2);
    server.tell(player);
    match.run(0.3);
    robot.wait(0.2);
    EXPECT_TRUE(robot.find("drei")) << "has changed last";

    quests.add<QuestLog>(quests);
    robot.wait();
    robot.press_key(Keys::DOWN);
    robot.find("zwei")->grab_focus();
    robot.press_key(Keys::ENTER);
    ASSERT_TRUE(screen.focused()) << "keys go on from the quest that they chose";
    EXPECT_EQ(screen.focused()->says(), "zwei");
}

// Anna stands before a guard who has one quest, "wache".
struct Gate : Match {
    explicit Gate(const std::string& quest)
    {
        const std::string guard = "[npc]\n[quest.wache]\n" + quest;
        world().npcs.spawn(QuestNpc::spawn_record("tor", parse_ini(guard).sections, {0, 0, -3}, 0));
        quest_server.adopt_npcs();
        anna = &add(1000);
        world().part<Admission>()->player_joined(1000, {});
        quests = world_on(anna->tree()).part<QuestManager>();
    }
    void accept()
    {
        quests->accept(*anna->first(QUEST_NPCS), *quests->quest("wache"));
        run(0.5);
    }
    QuestWindow& open_window() { return quests->add<QuestWindow>(*quests, *anna->first(QUEST_NPCS)); }

    QuestServer& quest_server = world().part<QuestManager>()->server;
    PlayerCharacter* anna = nullptr; // on her own machine
    QuestManager* quests = nullptr;
};

TEST(Quests, TheKeyThatTalksAcceptsAndDoesNothingElse)
{
    Gate gate("ziel = \"enemy_kill\"\n");
    Screen screen{gate.anna->tree().root()};
    screen.resize(1280, 720);
    Robot robot{gate.anna->tree(), screen};
    for (const QuestState then : {QuestState::NONE, QuestState::ACTIVE, QuestState::ACTIVE}) {
        if (!gate.quests->find<QuestWindow>())
            gate.open_window();
        robot.press_key(Keys::E); // first while the window has just come, at last with nothing to accept
        gate.run(0.5);
        EXPECT_EQ(gate.quests->state_of("wache"), then);
    }
}

TEST(Quests, WhoMayAskAgainIsAnsweredFirst)
{
    Gate gate("ziel = \"gespraech\"\nabgabe_text = \"Rübensaft!\"\nwiederholbar = \"immer\"\n");
    Screen screen{gate.anna->tree().root()};
    screen.resize(1280, 720);
    Robot robot{gate.anna->tree(), screen};
    for (int time = 0; time < 2; ++time) {
        QuestWindow& window = gate.open_window();
        gate.run(0.5);
        robot.press_key(Keys::E);
        gate.run(0.5);
        robot.wait();
        EXPECT_TRUE(robot.find("Rübensaft!") && !robot.find("Danke!  [E]"));
        window.remove();
    }
    gate.open_window();
    gate.run(0.5);
    QuestPlayer& player = *gate.quest_server.player_of(1000);
    player.progress.set_gone("tor", true); // refuses without a word
    robot.press_key(Keys::E);
    gate.run(0.5);
    player.progress.set_gone("tor", false);
    gate.quest_server.tell(player);
    gate.run(0.5);
    robot.wait();
    EXPECT_TRUE(robot.find("Danke!  [E]")) << "nobody has thanked for this one";
}
