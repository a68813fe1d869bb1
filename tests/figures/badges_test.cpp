#include "game/clothing/worn_badges.h"
#include "game/figures/character_figure.h"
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
