#include "models/shapes.h"
#include "render/draw_list.h"
#include "render/mesh_instance.h"
#include "render/visual_cell.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

namespace {

Owned<MeshInstance> box_at(float x)
{
    Owned<MeshInstance> box = make<MeshInstance>("", share<Mesh>(make_box({1, 1, 1})));
    box->position.x = x;
    return box;
}

} // namespace

TEST(SceneList, SeesWhatBecomesOfStillThings)
{
    Tree tree;
    SceneList things;
    auto reach = [&] { // of all that is shown
        Box3 all;
        things.gather(tree, nullptr);
        things.find([](const Box3&) { return true; }, [&all](const Placed& thing) { all.add(thing.box); });
        return all;
    };
    Node3D& leaf = tree.root().add<Node3D>("Tür").add<Node>("ohne Ort").add<Node3D>("Flügel");
    VisualCell& cell = leaf.add<VisualCell>("Bretter");
    cell.add(box_at(0));
    EXPECT_FLOAT_EQ(reach().high.x, 0.5f);
    leaf.position.x = 10;
    EXPECT_FLOAT_EQ(reach().high.x, 10.5f) << "the door moves";
    cell.add(box_at(3));
    EXPECT_FLOAT_EQ(reach().high.x, 13.5f) << "one more board";
    leaf.is_shown = false;
    EXPECT_TRUE(reach().is_empty());
    leaf.is_shown = true;
    leaf.move_to(tree.root().add<Node3D>("Lager"));
    EXPECT_FLOAT_EQ(reach().high.x, 13.5f);
    static_cast<Node3D*>(leaf.parent())->position.x = 5;
    EXPECT_FLOAT_EQ(reach().high.x, 18.5f) << "where it has been moved to";
    cell.remove();
    EXPECT_TRUE(reach().is_empty());
}
