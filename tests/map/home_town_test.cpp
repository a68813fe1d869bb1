#include "game/core/game_world.h"
#include "game/map/city_model.h"
#include "game/map/map_border.h"
#include "game/map/map_object_list.h"
#include "game/map/map_objects.h"
#include "game/map/terrain.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

namespace {

struct OnlyTheMap : GameWorld {
    bool starts_session() const override { return false; }
};

struct Town : testing::Test {
    static void SetUpTestSuite()
    {
        tree = new Tree;
        tree->change_scene([] { return Owned<Node>(make<OnlyTheMap>()); });
        tree->advance(Tree::STEP);
    }
    static void TearDownTestSuite() { delete tree; }

    RayHit down(float x, float z) { return physics(*tree->scene()).ray({x, 80, z}, {x, -20, z}, 1); }

    static inline Tree* tree = nullptr;
};

} // namespace

TEST_F(Town, StandsOnItsGround)
{
    EXPECT_NEAR(down(12, 86).point.y, 0.1, 0.01); // the paved place before the meeting house
    EXPECT_GT(down(112, 46).point.y, 4.9);        // the church
}
