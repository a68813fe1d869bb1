#include "game/looks/figures/char_look.h"
#include "game/looks/figures/ghost_figures.h"
#include "game/looks/figures/look_figure.h"

#include <gtest/gtest.h>
#include <set>

TEST(GhostFigures, ACrowdOfBotsIsACrowdOfDifferentPeople)
{
    std::set<std::string> looks;
    for (const GhostFigures::Entry& entry : GhostFigures::list())
        looks.insert(CharLook::encode(CharLook::decode(entry.look)));
    EXPECT_GE(looks.size(), 15u);
    std::set<const GhostFigures::Entry*> seen;
    for (int peer = -20; peer < 0; ++peer) {
        seen.insert(GhostFigures::figure_for(peer));
        EXPECT_EQ(GhostFigures::figure_for(peer), GhostFigures::figure_for(peer));
    }
    EXPECT_GE(seen.size(), 8u);
}

// One aims at all of them alike.
TEST(GhostFigures, AreOfCommonBuildWhateverTheListSays)
{
    int peer = -1;
    while (GhostFigures::figure_for(peer)->look.find("height=") == std::string::npos)
        --peer;
    const Owned<CharacterFigure> bot = GhostFigures::make(peer, WHITE);
    EXPECT_FALSE(dynamic_cast<LookFigure&>(*bot).look().has("height"));
}
