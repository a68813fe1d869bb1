#include "game/core/item_kinds.h"
#include "game/looks/figures/classic_figure.h"
#include "game/looks/figures/classic_models.h"
#include "models/skeleton.h"
#include "render/mesh_instance.h"

#include <cmath>
#include <gtest/gtest.h>

struct ClassicSoldier : testing::Test {
    Owned<Node3D> figure = ClassicModels::build({.color = WHITE, .team_color = WHITE});
    Skeleton* skeleton = figure->find<Skeleton>();
    SoldierAnimator animator;

    void SetUp() override
    {
        ASSERT_TRUE(skeleton);
        ASSERT_TRUE(animator.setup(skeleton->pose));
    }
    const BonePlace& bone(const char* name) { return skeleton->pose[skeleton->pose.rig().find(name)]; }
    Vector3 carried(Vector3 at_rest) // by the right hand
    {
        const int hand = skeleton->pose.rig().find("RightHand");
        return skeleton->pose[hand] * (skeleton->pose.rig()[hand].at_rest.inverse() * at_rest);
    }
};

TEST_F(ClassicSoldier, AimsOverItsSightsWithBothHandsOnTheRifle)
{
    for (double pitch : {0.0, 0.6, -0.6}) {
        for (int i = 0; i < 120; ++i)
            animator.update(skeleton->pose, 1.0 / 60, {.hold = HOLD_RIFLE_AIM, .look_pitch = pitch});
        const Vector3 rear = carried(SoldierAnimator::SIGHT_REAR_REST);
        const Vector3 front = carried(SoldierAnimator::SIGHT_REAR_REST + Vector3{0, -0.046f, -0.62f});
        EXPECT_NEAR(std::asin(normalized(front - rear).y), pitch, 0.02) << pitch;
        EXPECT_LT(bone("LeftHand").place.distance(carried(SoldierAnimator::FORE_GRIP_REST)), 0.06f) << pitch;
    }
}

TEST_F(ClassicSoldier, AShotLiftsTheWeaponForAMoment)
{
    auto height = [this](double seconds) {
        for (int i = 0; i < seconds * 60; ++i)
            animator.update(skeleton->pose, 1.0 / 60, {.hold = HOLD_RIFLE});
        return bone("RightHand").place.y;
    };
    const float low = height(1);
    animator.fire_shot();
    EXPECT_GT(height(0.5), low + 0.15f);
    EXPECT_NEAR(height(1), low, 0.02f);
}

TEST_F(ClassicSoldier, StepsWhicheverWayHeWalks)
{
    const struct {
        double speed, side_speed;
        bool goes_back;
    } CASES[]
        = {{3, 0, false}, {0, 3, false}, {0, -3, false}, {2, 2, false}, {-1, 3, false}, {-3, 0, true}, {-2, 2, true}};
    for (const auto& c : CASES) {
        int ahead = 0, steps = 0; // frames in which the foot on the ground moves
        for (int i = 0; i < 240; ++i) {
            const Vector3 before = bone("LeftFoot").place;
            animator.update(skeleton->pose, 1.0 / 60, {.speed = c.speed, .side_speed = c.side_speed});
            const Vector3 moved = bone("LeftFoot").place - before;
            if (i < 60 || std::fabs(moved.z) < 0.01f || bone("LeftFoot").place.y > bone("RightFoot").place.y)
                continue;
            ++steps;
            ahead += moved.z < 0;
        }
        EXPECT_GT(steps, 40) << c.speed << ", " << c.side_speed;
        EXPECT_EQ(ahead > steps / 2, c.goes_back) << c.speed << ", " << c.side_speed;
    }
}

// What has no knees gets flatter.
TEST(ClassicFigure, StiffOnesDuckToo)
{
    ClassicFigure bin({.figure = "abfalleimer"}), soldier({});
    for (ClassicFigure* figure : {&bin, &soldier}) {
        const Node3D& body = *figure->find<Node3D>();
        for (int i = 0; i < 60; ++i)
            figure->update(1.0 / 60, {.crouches = true});
        EXPECT_NEAR(body.scale.y, figure == &bin ? 0.66 : 1, 1e-5);
        for (int i = 0; i < 60; ++i)
            figure->update(1.0 / 60, {});
        EXPECT_NEAR(body.scale.y, 1, 1e-5);
    }
}

static int parts_in(const Color& color, Node& node)
{
    int count = 0;
    if (auto* part = dynamic_cast<MeshInstance*>(&node); part && part->mesh)
        for (std::size_t i = 0; i < part->mesh->surfaces.size(); ++i)
            count += part->shown_material(i) && part->shown_material(i)->albedo == color;
    for (Node& child : node.children())
        count += parts_in(color, child);
    return count;
}

// Goggles that show no colours hide whose side somebody is on.
TEST(ClassicFigure, HelmetsAndHatsLoseTheTeamsColorToo)
{
    const Color team{1, 0, 0.9}, grey{0.5, 0.5, 0.5};
    const struct {
        const char* figure;
        bool has_hat;
        int parts; // standing and kneeling
    } CASES[] = {{"soldier", false, 2}, {"soldier", true, 4}, {"characters/pfifferling.glb", false, 2}};
    for (const auto& c : CASES) {
        ClassicFigure figure({.figure = c.figure, .team_color = team, .has_team_hat = c.has_hat});
        EXPECT_EQ(parts_in(team, figure), c.parts) << c.figure;
        figure.set_team_color(grey);
        EXPECT_EQ(parts_in(team, figure), 0) << c.figure;
        EXPECT_EQ(parts_in(grey, figure), c.parts) << c.figure;
    }
}

TEST(ClassicModels, BuildsSomethingOutOfEveryWish)
{
    const struct {
        const char* figure;
        const char* root;
        bool is_soldier;
    } CASES[] = {
        {"soldier", "Soldier", true},
        {"", "Soldier", true},
        {"unbekannt", "Soldier", true},
        {"abfalleimer", "Bin", false},
        {"characters/fehlt.glb", "Soldier", false},
    };
    for (const auto& c : CASES) {
        EXPECT_EQ(ClassicModels::build({.figure = c.figure})->name(), c.root) << c.figure;
        EXPECT_EQ(ClassicModels::is_soldier(c.figure), c.is_soldier) << c.figure;
    }
    EXPECT_EQ(ClassicModels::build({.figure = "voxel"})->find<InstancedMesh>("Voxel")->count(), 270u);
}

TEST(ClassicModels, CanBePaintedAgain)
{
    Owned<Node3D> figure = ClassicModels::build({.team_color = {1, 0, 0}});
    ClassicModels::recolor(*figure, {{"Teamfarbe", ClassicModels::team_material({0, 1, 0})}});
    auto* body = figure->find<MeshInstance>("Soldat");
    int painted = 0;
    for (std::size_t i = 0; i < body->mesh->surfaces.size(); ++i)
        if (body->mesh->surfaces[i].material->name == "Teamfarbe")
            painted += body->shown_material(i)->albedo == Color{0, 1, 0};
    EXPECT_EQ(painted, 1);
}

TEST(Hold, DependsOnTheItemAndOnAiming)
{
    const struct {
        ItemKind item;
        int hold, aimed;
    } CASES[] = {
        {ItemKind::ANTIDRONE, HOLD_RIFLE, HOLD_RIFLE_AIM},
        {ItemKind::SLOWER, HOLD_PISTOL, HOLD_PISTOL_AIM},
        {ItemKind::SHOCK_BLACK, HOLD_ITEM, HOLD_ITEM},
        {ItemKind::FLASHLIGHT, HOLD_TOOL, HOLD_TOOL},
        {ItemKind::DRONE, HOLD_DEVICE, HOLD_DEVICE},
        {ItemKind::NONE, HOLD_NONE, HOLD_NONE},
    };
    for (const auto& c : CASES) {
        EXPECT_EQ(hold_for_item(c.item, false), c.hold);
        EXPECT_EQ(hold_for_item(c.item, true), c.aimed);
    }
}
