#include "game/looks/figures/char_look.h"
#include "game/looks/figures/far_picture.h"
#include "game/looks/figures/look_figure.h"
#include "game/play/player/stance.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/workers.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

// All garments at once, with either kind of goggles, then robes and costumes.
static std::vector<Worn> wardrobe(bool is_male)
{
    const Worn all{.trousers = true,
        .shirt = true,
        .carrier = true,
        .armbands = true,
        .mask = true,
        .gloves = true,
        .cap = true,
        .boots = 0,
        .goggles = 1,
        .hair = 0};
    std::vector<Worn> list{all, all};
    list[1].mask = false;
    list[1].goggles = 0;
    for (int robe : {0, 1, 7, 9})
        list.push_back({.trousers = is_male, .armbands = true, .boots = 0, .hair = 0, .robe = robe});
    for (int outfit : {0, 2})
        list.push_back({.hair = 0, .outfit = outfit});
    return list;
}

// Cloth that is lit from inside, or missing from one side, shows at once in the game and in no other test.
TEST(Clothing, EveryPieceFacesOutwardsOnBothBodies)
{
    for (const char* sex : {"w", "m"})
        for (const Worn& worn : wardrobe(*sex == 'm'))
            for (const Shared<Mesh>& mesh : DressedMeshes::of(*BodyMesh::of(sex), worn).pieces) {
                if (!mesh)
                    continue;
                const Surface& s = mesh->surfaces[0];
                ASSERT_EQ(s.joints.size(), s.places.size() * 4) << mesh->name;
                int triangles = 0, agree = 0;
                for (std::size_t i = 0; i < s.indices.size(); i += 3) {
                    const std::uint32_t a = s.indices[i], b = s.indices[i + 1], c = s.indices[i + 2];
                    const Vector3 front = face_normal(s.places[a], s.places[b], s.places[c]);
                    if (front == Vector3{})
                        continue;
                    ++triangles;
                    agree += dot(front, s.normals[a] + s.normals[b] + s.normals[c]) > 0;
                }
                EXPECT_GT(agree, triangles * 0.97) << worn.key(*sex == 'm') << " " << mesh->name;
            }
}

// Heads differ in size, and anybody may choose any of them.
TEST(Clothing, HairCoversTheHeadOnBothBodies)
{
    for (const char* sex : {"w", "m"})
        for (int hair = 0; hair < CharLook::HAIRS - 1; ++hair) {
            const BodyMesh& body = *BodyMesh::of(sex);
            const Shared<Mesh>& mesh = DressedMeshes::of(body, {.hair = hair}).pieces[DressedMeshes::HAIR];
            EXPECT_GT(mesh->bounds().high.y, body.surface.bounds().high.y) << sex << hair;
        }
}

TEST(Clothing, StaysWithinItsTriangles)
{
    for (const char* sex : {"w", "m"})
        for (const Worn& worn : wardrobe(*sex == 'm')) {
            const DressedMeshes& meshes = DressedMeshes::of(*BodyMesh::of(sex), worn);
            int near = 0, from_three_metres = 0;
            std::string parts = worn.key(*sex == 'm');
            for (const Shared<Mesh>& mesh : meshes.pieces)
                if (mesh) {
                    near += mesh->triangles();
                    from_three_metres += (mesh->far_versions.empty() ? *mesh : *mesh->far_versions[0].mesh).triangles();
                    parts += " " + mesh->name + " " + std::to_string(mesh->triangles());
                }
            EXPECT_LT(near, 15500) << parts;
            EXPECT_LT(from_three_metres, 10000) << parts;
            const bool is_festive = worn.robe >= 0 || worn.outfit >= 0; // few at a time
            EXPECT_LT(meshes.far[0].surface.indices.size() / 3, is_festive ? 3700 : 3300) << parts;
            EXPECT_LT(meshes.far[1].surface.indices.size() / 3, is_festive ? 1500 : 1000) << parts;
            EXPECT_LT(meshes.far[2].surface.indices.size() / 3, is_festive ? 900 : 600) << parts;
        }
}

// Whoever crouches some metres away has two knees, not a board.
TEST(Clothing, BendsAtTheKneesFromAfar)
{
    for (const char* sex : {"w", "m"}) {
        const BodyMesh& body = *BodyMesh::of(sex);
        const float knee = body.rig[body.rig.find("calf_l")].at_rest.place.y;
        const DressedMeshes& meshes = DressedMeshes::of(body, {.trousers = true, .shirt = true, .boots = 0, .hair = 0});
        for (const DressedMeshes::Far& far : {meshes.far[0], meshes.far[1]}) {
            int boards = 0;
            for (std::size_t i = 0; i < far.surface.indices.size(); i += 3) {
                const std::uint32_t* t = &far.surface.indices[i];
                float low = 9, high = 0;
                for (int k : {0, 1, 2}) {
                    low = std::min(low, far.surface.places[t[k]].y);
                    high = std::max(high, far.surface.places[t[k]].y);
                }
                boards += far.pieces[t[0]] == DressedMeshes::TROUSERS && low < knee - 0.12f && high > knee + 0.12f;
            }
            EXPECT_LE(boards, 2) << sex; // inside of the knees
        }
    }
}

// Most people are met at ten metres and more: there a face must have eyes, and cloth its pattern.
TEST(Clothing, HasEyesAndPatternsFromAfar)
{
    const BodyMesh& body = *BodyMesh::of("w");
    const DressedMeshes& meshes = DressedMeshes::of(body, {.trousers = true, .shirt = true, .hair = 0});
    DressedMeshes::Far versions[DressedMeshes::FARS];
    std::copy(std::begin(meshes.far), std::end(meshes.far), versions);
    FarPicture wanted;
    wanted.iris = {0, 0, 1};
    wanted.stuffs[DressedMeshes::SHIRT] = wanted.stuffs[DressedMeshes::TROUSERS] = {WHITE, 2};
    const Pixels picture = wanted.paint(body, versions);
    int blue = 0;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            blue += picture.at(x, y) == Color{0, 0, 1};
    EXPECT_GT(blue, 15);
    for (const DressedMeshes::Far& version : versions) {
        double least = 1, most = 0;
        for (std::size_t i = 0; i < version.pieces.size(); ++i) {
            const TexturePlace at = version.surface.texture_places[i];
            ASSERT_TRUE(at.u >= 0 && at.u <= 1 && at.v >= 0 && at.v <= 1);
            const Color color = picture.at(int(at.u * float(picture.width)), int(at.v * float(picture.height)));
            ASSERT_EQ(color.a, 1) << "nothing is painted there";
            if (version.pieces[i] == DressedMeshes::SHIRT) {
                least = std::min(least, double(color.g));
                most = std::max(most, double(color.g));
            } else if (version.pieces[i] == DressedMeshes::HAIR) {
                ASSERT_EQ(color, WHITE) << "its colours are those of the corners";
            }
        }
        EXPECT_GT(most - least, 0.2);
    }
}

// Who looks out of somebody's eyes and then over their shoulder must find them as they were.
TEST(LookFigure, IsTheSameAfterItWasHidden)
{
    Tree tree;
    tree.has_display = true;
    tree.change_scene([] { return Owned<Node>(make<Node>("Platz")); });
    tree.advance(Tree::STEP);
    LookFigure& figure = tree.scene()->adopt(LookFigure::build(CharLook::decode("sex=w"), {}));
    tree.advance(Tree::STEP);
    Workers::of(figure).finish(); // it is painted for afar
    auto seen = [&figure] {
        std::vector<std::string> names;
        int casting = 0;
        for (Node& node : figure.skeleton().children())
            if (auto* part = dynamic_cast<MeshInstance*>(&node)) {
                if (part->is_shown && part->shadow != Visual::ONLY)
                    names.push_back(part->name());
                casting += part->is_shown && part->shadow != Visual::NONE;
            }
        EXPECT_EQ(casting, 2); // one near by, one from afar
        return names;
    };
    const std::vector<std::string> before = seen();
    EXPECT_GT(before.size(), 5);
    figure.hide_body(true);
    EXPECT_TRUE(seen().empty());
    figure.hide_body(false);
    EXPECT_EQ(seen(), before);
}

TEST(LookFigure, LooksAtWhoIsNearAlsoWhileLying)
{
    const struct {
        Vector3 camera; // seen from the body, which faces +z
        bool lies, is_noticed;
    } CASES[] = {
        {{5, 1.6f, 5}, false, true}, {{6, 1.6f, 6}, false, false}, {{3, 2, 3}, true, true},
        {{3, 20, 3}, true, false}, // far beyond the head's end
    };
    for (const auto& c : CASES) {
        Tree tree;
        tree.has_display = true;
        tree.change_scene([] { return Owned<Node>(make<Node>("Platz")); });
        tree.advance(Tree::STEP);
        auto& camera = tree.scene()->add<Camera>();
        camera.make_current();
        LookFigure& figure = tree.scene()->adopt(LookFigure::build(CharLook::decode("sex=w"), {.looks_around = true}));
        figure.rotation.z = c.lies ? static_cast<float>(PI / 2) : 0;
        camera.position = figure.skeleton().to_world(c.camera);
        for (int i = 0; i < 60 * 3; ++i)
            figure.skeleton().update(1.0 / 60);
        const Pose& pose = figure.skeleton().pose;
        const Vector3 looks = pose.turned_from_rest(pose.rig().find("Head")) * Vector3{0, 0, 1};
        EXPECT_EQ(looks.x > 0.5f, c.is_noticed) << c.camera.x << ", " << c.camera.y;
        Workers::of(figure).finish();
    }
}

struct WalkingPerson : testing::TestWithParam<const char*> {
    Owned<LookFigure> figure = LookFigure::build(CharLook::decode(GetParam()), {});
    void run(double seconds, const CharacterFigure::Motion& motion)
    {
        for (int i = 0; i < seconds * 60; ++i) {
            figure->update(1.0 / 60, motion);
            figure->skeleton().update(1.0 / 60);
        }
    }
    const BonePlace& bone(const char* name)
    {
        const Pose& pose = figure->skeleton().pose;
        return pose[pose.rig().find(name)];
    }
};

TEST_P(WalkingPerson, ChoosesTheClipBySpeed)
{
    const struct {
        CharacterFigure::Motion motion;
        const char* clip;
        double rate;
    } CASES[] = {
        {{.speed = 0.29}, "Idle", 1},
        {{.speed = 0.3}, "Walk", 0.5},
        {{.speed = -1.5}, "Walk", -1},
        {{.side_speed = 2}, "Walk", 2 / 1.5},
        {{.speed = 2.4}, "Jog_Fwd", 2.4 / 3.5},
        {{.speed = 12}, "Sprint", 1.8},
        {{.speed = 1.2, .crouches = true}, "Crouch_Fwd", 1},
        {{.flies = true}, "Jump", 1},
        {{.speed = 3, .is_down = true}, "Fixing_Kneeling", 1},
    };
    for (const auto& c : CASES) {
        figure->update(1.0 / 60, c.motion);
        EXPECT_EQ(figure->skeleton().clips.current()->name, c.clip);
        EXPECT_NEAR(figure->skeleton().clips.speed, c.rate, 0.001) << c.clip;
    }
}

TEST_P(WalkingPerson, FeetStandStillWhileTheGroundPasses)
{
    for (double speed : {1.5, -1.5, 3.5}) {
        run(1, {.speed = speed});
        double least = 9;
        int still = 0;
        for (int i = 0; i < 120; ++i) {
            const Vector3 before = bone("ball_l").place;
            run(1.0 / 60, {.speed = speed});
            const Vector3 now = bone("ball_l").place;
            still += std::fabs((now.z - before.z) * 60 + speed) < 0.25 * std::fabs(speed); // it looks along +z
            least = std::min<double>(least, now.y);
        }
        EXPECT_GT(still, speed > 3 ? 25 : 50) << speed; // as long as one foot stands in two seconds
        EXPECT_NEAR(least, 0.022 + 0.035, 0.03) << speed;
    }
}

TEST_P(WalkingPerson, OnStairsNoFootSinksIntoAStep)
{
    constexpr float RISE = 0.6f;
    figure->animator().ground.slope = {0, 0, RISE};
    run(1, {.speed = 1.5});
    double least = 9;
    for (int i = 0; i < 120; ++i) {
        run(1.0 / 60, {.speed = 1.5});
        for (const char* ankle : {"foot_l", "foot_r"})
            least = std::min<double>(least, bone(ankle).place.y - RISE * bone(ankle).place.z);
    }
    EXPECT_NEAR(least, 0.12, 0.04); // as high above the step as above a floor
}

TEST_P(WalkingPerson, StandsWithOneFootOnAStep)
{
    auto heights = [this] {
        run(1, {});
        return std::pair{bone("foot_l").place.y, bone("foot_r").place.y};
    };
    const auto [left, right] = heights();
    figure->animator().ground.steps[0] = 0.17f;
    const auto [left_above, right_below] = heights();
    EXPECT_NEAR(left_above, left + 0.17, 0.01);
    EXPECT_NEAR(right_below, right, 0.01);
}

TEST_P(WalkingPerson, AimsWhereItLooks)
{
    for (double pitch : {0.0, 0.5, -0.5}) {
        run(1, {.hold = HOLD_RIFLE_AIM, .look_pitch = pitch});
        const Vector3 barrel = figure->animator().muzzle() - figure->animator().eye();
        EXPECT_NEAR(std::atan2(barrel.y, barrel.z), pitch, 0.15) << pitch;
    }
}

// Else others aim at a head that can't be hit, and see it above the wall that hides its owner's view.
TEST_P(WalkingPerson, CrouchesAsLowAsItsOwnerDoes)
{
    for (double speed : {0.0, 2.0}) {
        run(1, {.speed = speed, .crouches = true});
        const Vector3 eye = figure->animator().eye();
        EXPECT_NEAR(eye.y, Stance::CROUCH_EYE, 0.05) << speed;
        EXPECT_LT(eye.flat().length(), 0.25f) << speed;
    }
}

TEST_P(WalkingPerson, AGestureOnlyWhileItStandsIdle)
{
    PersonAnimator& animator = figure->animator();
    run(0.5, {.hold = HOLD_PISTOL});
    EXPECT_FALSE(animator.play_gesture("Jump"));
    run(0.5, {});
    EXPECT_TRUE(animator.play_gesture("Jump"));
    run(0.1, {});
    EXPECT_TRUE(animator.is_gesture_running());
    run(0.1, {.speed = 1});
    EXPECT_FALSE(animator.is_gesture_running());
}

INSTANTIATE_TEST_SUITE_P(Both, WalkingPerson, testing::Values("sex=w", "sex=m"));
