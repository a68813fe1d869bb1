#include "game/maps/village/range_scores.h"

#include "files/ini.h"
#include "game/maps/town/map_parts.h"
#include "game/maps/village/shooting_range.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "play/match.h"
#include "render/label3d.h"

#include <gtest/gtest.h>

TEST(RangeScores, Rings)
{
    const struct {
        double from_centre;
        int ring;
    } CASES[] = {{0, 10}, {0.059, 10}, {0.061, 9}, {0.539, 2}, {0.599, 1}, {0.6, 0}, {3, 0}};
    for (const auto& c : CASES)
        EXPECT_EQ(RangeScores::ring_at(c.from_centre), c.ring) << c.from_centre;
}

TEST(RangeScores, AnHonestSeriesCounts)
{
    RangeScores scores;
    EXPECT_EQ(scores.board(), "Noch keine Serie\n(10 Schuss)");
    const RangeScores::Shot first = scores.shoot("Anna", 7, {30, 3}, false);
    EXPECT_EQ(first.points, 10);
    RangeScores::Shot last;
    for (int i = 0; i < 9; ++i)
        last = scores.shoot("Anna", 5, {10, 0}, false);
    EXPECT_TRUE(last.is_last && last.is_best && !last.is_dishonest);
    EXPECT_EQ(last.result, 55);
    EXPECT_EQ(last.distance, 0) << "at two distances";
    for (const char* name : {"Bo", "Cem", "Dora", "Edda", "Finn"})
        for (int i = 0; i < 10; ++i)
            scores.shoot(name, 6, {20, 2}, false);
    EXPECT_EQ(scores.rank("Anna"), 6);
    EXPECT_EQ(scores.board().find("Anna"), std::string::npos) << "five lines";
    EXPECT_EQ(scores.shoot("Anna", 0, {30, 3}, false).bonus, 0) << "beside the rings";
}

TEST(RangeScores, WhoShootsBeforeTheLineLosesHisHonour)
{
    RangeScores scores;
    scores.shoot("Anna", 5, {}, false);
    const RangeScores::Shot cheat = scores.shoot("Anna", 8, {}, true);
    EXPECT_TRUE(cheat.is_first_cheat);
    EXPECT_EQ(cheat.penalty, 5);
    EXPECT_EQ(cheat.points, 0);
    const RangeScores::Shot again = scores.shoot("Anna", 8, {}, true);
    EXPECT_FALSE(again.is_first_cheat);
    EXPECT_EQ(again.penalty, 0);
    EXPECT_EQ(again.points, 8) << "nothing is left to lose";
    for (int i = 0; i < 16; ++i) // the rest of it, and a clean one
        scores.shoot("Anna", 9, {}, false);
    const RangeScores::Shot last = scores.shoot("Anna", 9, {}, false);
    EXPECT_TRUE(last.is_last && last.is_dishonest);
    EXPECT_FALSE(last.has_cheated) << "his way to an apology goes on";
    EXPECT_EQ(last.result, 0);
    EXPECT_EQ(scores.rank("Anna"), 0);
    EXPECT_EQ(scores.dishonest(), "Anna");
    scores.forgive("Anna");
    EXPECT_EQ(scores.dishonest(), "");
}

TEST(ShootingRange, WhoHasApologizedHasHisHonourBack)
{
    Match match;
    GameWorld& world = match.world();
    const char* marksman = "[npc]\n[quest.zr_schiess_entschuldigung]\nziel = \"gespraech\"\nwiederholbar = \"immer\"\n";
    world.npcs.spawn(QuestNpc::spawn_record("kaspar", parse_ini(marksman).sections, {0, 0, -3}, 0));
    ShootingRange& range = world.add<ShootingRange>();
    MapParts parts(world);
    range.build({{"typ", "tafel"}}, Transform(), parts);
    range.build({{"typ", "scheibe"}, {"name", "Scheibe"}}, Transform(), parts);
    world.part<QuestManager>()->server.adopt_npcs();
    PlayerCharacter& anna = match.add(1000);
    world.part<Admission>()->player_joined(1000, {});
    const std::string& shame = range.child<Label3D>("Ehrlos")->text;

    for (int i = 0; i < RangeScores::SERIES; ++i)
        range.hit(*range.find<RangeTarget>(), {match.on_server(anna), {0, 1.1f, 0}, {ShootingRange::LINE_X - 1, 0, 0}});
    match.run(0.3);
    EXPECT_NE(shame, "");
    QuestManager& quests = *match.world_on(anna.tree()).part<QuestManager>();
    quests.turn_in(*anna.first(QUEST_NPCS), *quests.quest("zr_schiess_entschuldigung"));
    match.run(0.3);
    EXPECT_EQ(shame, "");
}

TEST(ShootingRange, WhoComesLaterReadsTheBoard)
{
    Match match({}, [](GameWorld& world) { world.add<ShootingRange>(); });
    const auto build = [](GameWorld& world, const char* kind) -> ShootingRange& {
        MapParts parts(world);
        ShootingRange& range = *world.find<ShootingRange>();
        range.build({{"typ", kind}}, Transform(), parts);
        return range;
    };
    PlayerCharacter& anna = match.on_server(match.add(1000));
    ShootingRange& range = build(match.world(), "scheibe");
    for (int i = 0; i < RangeScores::SERIES; ++i)
        range.hit(*range.find<RangeTarget>(), {anna, {0, 1.1f, 0}, {ShootingRange::LINE_X, 0, 0}});
    const PlayerCharacter& ben = match.add(1001);
    const Label3D& board = *build(match.world_on(ben.tree()), "tafel").child<Label3D>("Anzeige");
    match.run(4);
    EXPECT_EQ(board.text, "1.  P1000   100");
}
