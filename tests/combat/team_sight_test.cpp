#include "game/combat/team_sight.h"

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
