#include "game/maps/town/map_override.h"

#include "game/core/map_profile.h"
#include "game/core/pve_zones.h"
#include "only_the_map.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

namespace {

struct WithoutGround : OnlyTheMap {
    bool has_map() const override { return false; }
};

} // namespace

// Whoever travels leaves the safe places behind.
TEST(MapOverride, EachMapHasItsOwnSafePlaces)
{
    constexpr Vector3 GARAGES{-3, 0, -29}, ENTRANCE{-1.5f, 0, -3.5f};
    Tree tree;
    const auto is_safe = [&](const char* map, Vector3 place) {
        tree.keep<MapProfile>().current = map;
        tree.change_scene([] { return Owned<Node>(make<WithoutGround>()); });
        tree.advance(Tree::STEP);
        return pve_zones(tree.root()).safe_at(place);
    };
    EXPECT_TRUE(is_safe(MapProfile::HOME, GARAGES));
    EXPECT_FALSE(is_safe(MapProfile::DUNGEON, GARAGES));
    EXPECT_TRUE(is_safe(MapProfile::DUNGEON, ENTRANCE));
}
