#include "game/maps/town/map_override.h"

#include "game/core/map_profile.h"
#include "game/core/pve_zones.h"
#include "only_the_map.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

// Whoever travels leaves the safe places behind.
TEST(MapOverride, EachMapHasItsOwnSafePlaces)
{
    constexpr Vector3 CORRIDOR{-3, 0, -31}, ENTRANCE{-1.5f, 0, -3.5f};
    Tree tree;
    const PveZones& zones = pve_zones(tree.root());
    pve_zones(tree.root()).load({{{"type", "area"}, {"form", "kreis"}, {"z", -31}, {"radius", 9}, {"sicher", true}}});
    EXPECT_TRUE(zones.safe_at(CORRIDOR));
    tree.keep<MapProfile>().current = MapProfile::DUNGEON;
    tree.change_scene([] { return Owned<Node>(make<OnlyTheMap>()); });
    tree.advance(Tree::STEP);
    EXPECT_FALSE(zones.safe_at(CORRIDOR));
    EXPECT_TRUE(zones.safe_at(ENTRANCE));
}
