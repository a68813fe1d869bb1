#include "game/maps/houses/house_layout.h"

#include "files/json.h"
#include "scene/tree.h"

#include <cmath>
#include <gtest/gtest.h>

TEST(HouseLayout, FindsDoorsByTheirRole)
{
    const Record house = parse_json(R"({"size": [10, 8], "floors": [{"doors": [
        {"side": "back", "at": [1, 2]}, {"side": "front", "at": [2, 1], "role": "front"}]}]})")
                             .record();
    EXPECT_NEAR(HouseLayout::door_center_of(house, "front", 12, false), 1.8, 1e-9);
    EXPECT_NEAR(HouseLayout::door_center_of(house, "front", 12, true), 10.2, 1e-9);
    EXPECT_TRUE(std::isnan(HouseLayout::door_center_of(house, "terrace", 12, false)));
}

// Somebody's first template is never right: it may look odd, but nothing crashes or hangs.
TEST(HouseLayout, SurvivesTemplatesWithoutAnySense)
{
    std::string items;
    for (const char* kind :
        {"barrier", "bathtub", "bed", "bench", "boiler", "box", "cabinet", "cart", "chair", "checkout", "counter",
            "desk", "double_bed", "fridge", "fridge_case", "hob", "kitchen_sink", "model", "model_plane",
            "office_chair", "pews", "picture", "pipes", "produce", "ramp", "shelf", "shop_shelf", "sign3d", "sink",
            "sofa", "table", "tv", "wardrobe", "washer", "water_tank", "wc", "workbench", "zauberstab"})
        items += std::string(R"({"type": ")") + kind + R"("}, {"type": ")" + kind
            + R"(", "e": [9, -3], "n": "schief", "at": [1], "w": -4, "bench": 0, "spacing": 0},)";
    const std::string storey = R"({"level": 0, "ceiling": -1, "floors": [{}], "walls": [{}, {"e": [3, 3], "n": [1, 5],
        "doors": [{}, {"at": [9, 2]}]}], "doors": [{}, {"type": "slide"}, {"side": "oben", "at": [5, 5]}],
        "windows": [{}, {"w": -2, "panes": 900, "light_well": {}}], "rooms": [{}], "furniture": [)"
        + items + "{}]}";
    const Record data = parse_json("{\"floors\": [" + storey + "," + storey
        + R"(], "stairs": [{}, {"from": "x", "straight": -5, "winders": 0}], "roof": {"step": -1, "gable_width": 3,
             "gable_ridge": 9}})")
                            .record();
    ASSERT_FALSE(data.is_empty());
    for (bool has_display : {false, true}) {
        Tree tree;
        tree.has_display = has_display;
        tree.change_scene([] { return Owned<Node>(make<Node3D>("Welt")); });
        tree.advance(Tree::STEP);
        Node3D& house = tree.scene()->add<Node3D>("Haus");
        HouseLayout(house, data, {8, 6, 10}, false).build(WHITE);
        tree.advance(Tree::STEP);
        EXPECT_TRUE(house.child("Interior"));
    }
}
