#include "game/looks/effects/christmas_lights.h"

#include "models/model.h"
#include "play/match.h"
#include "render/mesh_instance.h"

#include <gtest/gtest.h>

TEST(ChristmasLights, EachGroupOfTheTreesCandlesGlowsOnItsTwigs)
{
    Match match;
    const Shared<const Model> model = Model::load("objects/Weihnachten/christbaum.glb");
    Node3D& tree = match.world().adopt(build_model(*model));
    ASSERT_TRUE(ChristmasLights::fits(tree));
    const ChristmasLights& lights = tree.add<ChristmasLights>(ChristmasLights::Habit());
    int groups = 0;
    for (const Node& child : lights.children())
        if (const auto* garland = dynamic_cast<const Garland*>(&child)) {
            const Box3& glow = garland->child<MeshInstance>("Schein")->mesh->bounds();
            EXPECT_GT(glow.size().y, 1.5f) << "group " << groups;
            EXPECT_TRUE(model->bounds().contains(glow)) << "group " << groups;
            ++groups;
        }
    EXPECT_EQ(groups, ChristmasLights::GROUPS);
}
