#include "game/looks/clothing/holo_generator.h"
#include "game/looks/clothing/worn_badges.h"
#include "game/looks/figures/character_figure.h"
#include "render/mesh_instance.h"

#include <gtest/gtest.h>

TEST(Badges, EveryFigureWearsTheLastOnesOnlyAndTheirFrontsLookOutwards)
{
    const Andenken catalog;
    for (const char* look : {"", "sex=w", "sex=m carrier=0"}) {
        Owned<CharacterFigure> figure = CharacterFigure::make({.look = look});
        figure->wear_badges(catalog, "arm_l=stein_fuhrwerk brust=schweifstern_taler,schuetzenschnur");
        figure->wear_badges(catalog, "arm_r=vivianit_splitter");
        auto* worn = figure->find<WornBadges>();
        ASSERT_TRUE(worn) << look;
        EXPECT_EQ(worn->name(), "Andenken_arm_r");
        const Vector3 front = worn->find<MeshInstance>()->world().axis(2);
        EXPECT_GT(front.x, 0.05f) << look; // figures look along -z
        figure->wear_badges(catalog, "");
        EXPECT_FALSE(figure->find<WornBadges>()) << look;
    }
}

TEST(HoloGenerator, TravelsAsAWordBehindTheBadges)
{
    const struct {
        const char* text;
        const char* item;
        bool is_on;
    } CASES[] = {
        {"arm_l= brust=stern holo=box:1", "box", true},
        {"holo=box:0", "box", false},
        {"holo=:1 holo=x holo=y:1", "y", true},
        {"arm_l= brust=", "", false},
    };
    for (const auto& c : CASES) {
        const HoloGenerator holo = HoloGenerator::read(c.text);
        EXPECT_EQ(holo.item, c.item) << c.text;
        EXPECT_EQ(holo.is_on, c.is_on) << c.text;
        EXPECT_EQ(HoloGenerator::read(holo.written()).item, c.item);
    }
}
