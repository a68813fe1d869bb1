#include "render/outlook.h"

#include "render/matrix4.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

namespace {

// Eight metres high, ten wide, its front ten metres north of the eye.
constexpr Vector3 EYE{0, 1.7f, 0};
constexpr float PIXEL = 0.002f;

Owned<Node> house(Vector3 middle)
{
    const Vector3 corners[] = {{-5, 0, 5}, {-5, 0, -5}, {5, 0, -5}, {5, 0, 5}};
    std::vector<HidingWalls::Wall> walls;
    for (int i = 0; i < 4; ++i)
        walls.push_back({middle + corners[i], middle + corners[(i + 1) % 4], 8});
    return make<HidingWalls>(std::move(walls));
}

Outlook look_from(Tree& tree, Vector3 eye, float pixel = PIXEL)
{
    Outlook outlook;
    outlook.gather(tree, eye, Frustum(), pixel);
    return outlook;
}

Box3 thing(Vector3 foot, Vector3 size)
{
    const Vector3 half{size.x / 2, 0, size.z / 2};
    return {foot - half, foot + half + UP * size.y};
}

} // namespace

TEST(Outlook, HousesHideWhatStandsBehindThem)
{
    // North lies where directions start anew, or doesn't.
    for (Vector3 ahead : {Vector3{0, 0, -1}, Vector3{1, 0, 0}, Vector3{0, 0, 1}, Vector3{-1, 0, 0}}) {
        Tree tree;
        tree.change_scene([ahead] { return house(ahead * 15); });
        tree.advance(Tree::STEP);
        const Vector3 aside = Vector3{-ahead.z, 0, ahead.x};
        const Outlook outlook = look_from(tree, EYE);
        const struct {
            const char* what;
            float away, right;
            Vector3 size;
            bool is_shown;
        } CASES[] = {{"a car behind it", 40, 0, {4, 1.5f, 4}, false}, {"a tower behind it", 40, 0, {4, 40, 4}, true},
            {"a car before it", 7, 0, {4, 1.5f, 4}, true}, {"a car beside it", 40, 30, {4, 1.5f, 4}, true},
            {"a car that looks out behind it", 40, 19, {4, 1.5f, 4}, true}, {"the house", 15, 0, {10, 8, 10}, true},
            {"all that lies round it", 15, 0, {200, 8, 200}, true}, {"a far field", 900, 200, {60, 0.1f, 60}, false},
            {"a near field", 60, 60, {60, 0.1f, 60}, true}};
        for (const auto& c : CASES)
            EXPECT_EQ(outlook.shows(thing(ahead * c.away + aside * c.right, c.size)), c.is_shown)
                << c.what << ", towards " << ahead.x << ' ' << ahead.z;
        const Vector3 noon = UP, behind = normalized(ahead + UP * 0.5f); // where the sun stands
        const Box3 car = thing(ahead * 40, {4, 1.5f, 4}), tower = thing(ahead * 40, {4, 30, 4});
        EXPECT_FALSE(outlook.shows_shadow(car, noon)) << "falls behind the house";
        EXPECT_FALSE(outlook.shows_shadow(car, behind)) << "ends behind the house";
        EXPECT_TRUE(outlook.shows_shadow(tower, behind)) << "falls over the house";
        EXPECT_TRUE(outlook.shows(thing(ahead * 40 + UP * -4, {4, 3, 4}))) << "seen through a hole in the ground";
        EXPECT_TRUE(look_from(tree, ahead * 15 + EYE).shows(thing(ahead * 40, {4, 1.5f, 4}))) << "from inside";
        EXPECT_TRUE(look_from(tree, EYE + UP * 40).shows(thing(ahead * 40, {4, 1.5f, 4}))) << "from high above";
        EXPECT_TRUE(look_from(tree, EYE, PIXEL / 10).shows(car)) << "through a telescope, as gaps may be narrow";
    }
}
