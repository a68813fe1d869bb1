#include "game/map/city_model.h"
#include "game/map/home_town.h"
#include "game/map/map_border.h"
#include "game/map/map_object_list.h"
#include "game/map/map_objects.h"
#include "game/map/terrain.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

#include <chrono>

namespace {

struct Town : testing::Test {
    static void SetUpTestSuite()
    {
        tree = new Tree;
        auto start = std::chrono::steady_clock::now();
        tree->change_scene([] {
            Owned<Node> world = make<Node3D>("World");
            return world;
        });
        tree->advance(Tree::STEP);
        built = build_home_town(*tree->scene<Node3D>());
        tree->advance(Tree::STEP);
        printf("built in %.0f ms\n", std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    static void TearDownTestSuite() { delete tree; }

    RayHit down(float x, float z) { return physics(*tree->scene()).ray({x, 80, z}, {x, -20, z}, 1); }

    static inline Tree* tree = nullptr;
    static inline bool built = false;
};

} // namespace

TEST_F(Town, StandsOnItsGround)
{
    ASSERT_TRUE(built);
    EXPECT_NEAR(down(12, 86).point.y, 0.1, 0.01); // the paved place before the meeting house
    EXPECT_GT(down(112, 46).point.y, 4.9);        // the church
}
