#include "game/screen/sight/team_sight.h"

#include "game/core/teams.h"
#include "game/play/chat/map_marks.h"
#include "game/play/player/player_forces.h"
#include "play/match.h"

#include <gtest/gtest.h>

TEST(TeamSight, SeesWhatIsAheadAndNear)
{
    const TeamSight::Eye person{{0, 1.6f, 0}, {0, 0, -1}}, drone{{0, 30, 0}, {}};
    const struct {
        const char* what;
        const TeamSight::Eye& eye;
        Vector3 point;
        bool is_seen;
    } CASES[] = {
        {"ahead", person, {0, 1.2f, -249}, true},
        {"too far", person, {0, 1.2f, -251}, false},
        {"at the edge of the view", person, {19, 1.6f, -20}, true},
        {"beside it", person, {21, 1.6f, -20}, false},
        {"behind", person, {0, 1.2f, 5}, false},
        {"a drone looks all around", drone, {0, 1.2f, 900}, true},
        {"but not for ever", drone, {0, 1.2f, 1100}, false},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(TeamSight::is_in_view(c.eye, c.point), c.is_seen) << c.what;
}

// What maps show of the only opponent; a clear colour: nothing.
static MapMark seen_by(const TeamSight& sight)
{
    std::vector<MapMark> marks;
    sight.add_marks(marks);
    return marks.empty() ? MapMark{.color = CLEAR} : marks.front();
}

TEST(TeamSight, KnowsForAMinuteWhatAnyMateHasSeen)
{
    Match match;
    PlayerCharacter& own = match.add(1000);
    PlayerCharacter& mate = match.add(1001, 0, {0, 0, -20});
    PlayerCharacter& foe = match.on_server(match.add(1002, 1, {0, 0, -60}));
    TeamSight& sight = own.tree().scene()->add<TeamSight>();
    match.look_at(own, {0, 1, 50});
    match.look_at(mate, {0, 1, -60});
    match.run(0.5);
    EXPECT_EQ(seen_by(sight).color, Teams::color(1)) << "through the mate's eyes";

    match.look_at(mate, {0, 1, 50});
    match.run(0.5);
    foe.forces.server_move_to({10, 0, -60});
    match.run(1);
    EXPECT_NEAR(seen_by(sight).place.x, 0, 0.1) << "where it was seen last";
    EXPECT_NE(seen_by(sight).color, Teams::color(1));
    match.run(55);
    EXPECT_NE(seen_by(sight).color, CLEAR);
    match.run(6);
    EXPECT_EQ(seen_by(sight).color, CLEAR);
}
