#include "math/scalar.h"
#include "physics/capsule_body.h"
#include "physics/thrown_ball.h"
#include "physics/touch_area.h"
#include "scene/tree.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>

namespace {

constexpr float STEP = Tree::STEP;
constexpr int WALLS = 1, PEOPLE = 2;

struct Physics : testing::Test {
    StaticBody& add(Shape shape, Vector3 position = {}, float yaw = 0)
    {
        auto body = make<StaticBody>(std::move(shape), WALLS);
        body->position = position;
        body->rotation.y = yaw;
        return tree.root().adopt(std::move(body));
    }
    StaticBody& add_ground(float y = 0) { return add(Shape::box({200, 1, 200}, {0, y - 0.5f, 0})); }
    CapsuleBody& add_walker(Vector3 position, int mask = WALLS)
    {
        auto body = make<CapsuleBody>("Walker", PEOPLE, mask);
        body->position = position;
        return tree.root().adopt(std::move(body));
    }
    void walk(CapsuleBody& walker, Vector3 speed, double seconds)
    {
        for (int i = 0; i < seconds / STEP; ++i) {
            walker.velocity = {speed.x, walker.is_on_floor() ? 0 : walker.velocity.y - 9.8f * STEP, speed.z};
            walker.move(STEP);
        }
    }

    Tree tree;
    PhysicsWorld& world = physics(tree.root());
};

Triangles sheet(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
{
    Triangles made;
    made.add_face(a, b, c);
    made.add_face(a, c, d);
    return made;
}

} // namespace

TEST_F(Physics, WhatRaysFind)
{
    StaticBody& closed = add(Shape::box({2, 2, 2}), {}, 0.5f);
    Triangles box;
    box.add_box({2, 2, 2});
    StaticBody& open = add(Shape(box, Shape::OPEN), {10, 0, 0});
    CapsuleBody& person = add_walker({20, 0, 0});
    const float nan = NAN;
    const struct {
        const char* what;
        Vector3 from, to;
        int mask;
        const PhysicsBody* found;
        float share;
        Vector3 normal;
    } CASES[] = {
        {"closed, from above", {0, 5, 0}, {0, -5, 0}, WALLS, &closed, 0.4f, {0, 1, 0}},
        {"closed, from inside", {0, 0, 0}, {5, 0, 0}, WALLS, nullptr, 1, {}},
        {"open, from inside", {10, 0, 0}, {15, 0, 0}, WALLS, &open, 0.2f, {-1, 0, 0}},
        {"open, from outside", {15, 0, 0}, {10, 0, 0}, WALLS, &open, 0.8f, {1, 0, 0}},
        {"person", {20, 1, 5}, {20, 1, -5}, PEOPLE, &person, 0.468f, {0, 0, 1}},
        {"person, other layer", {20, 1, 5}, {20, 1, -5}, WALLS, nullptr, 1, {}},
        {"person, from inside", {20, 1, 0}, {20, 1, -5}, PEOPLE, nullptr, 1, {}},
        {"no length", {0, 5, 0}, {0, 5, 0}, WALLS, nullptr, 1, {}},
        {"not a number", {0, nan, 0}, {0, -5, 0}, WALLS, nullptr, 1, {}},
    };
    for (const auto& c : CASES) {
        RayHit hit = world.ray(c.from, c.to, c.mask);
        EXPECT_EQ(hit.body, c.found) << c.what;
        EXPECT_NEAR(hit.share, c.share, 1e-4) << c.what;
        EXPECT_LT(hit.normal.distance(c.normal), 1e-3) << c.what;
    }
    EXPECT_FALSE(world.ray({0, 5, 0}, {0, -5, 0}, WALLS, {&closed}));

    closed.position = {0, 0, 30};
    closed.place();
    person.position = {25, 0, 0}; // nobody places it: it is found from the next step on
    tree.advance(STEP);
    EXPECT_EQ(physics(tree.root()).ray({0, 5, 30}, {0, -5, 30}, WALLS).body, &closed);
    EXPECT_EQ(physics(tree.root()).ray({25, 5, 0}, {25, -5, 0}, PEOPLE).body, &person);
    closed.remove();
    EXPECT_FALSE(world.ray({0, 5, 30}, {0, -5, 30}, WALLS));
}

TEST_F(Physics, ShapesAreClosedAndLookOutwards)
{
    Triangles field;
    field.add_height_field({0, 0, 0, 1, 1, 1}, 3, 2);
    const struct {
        const char* what;
        Shape shape;
        Vector3 inside, outside;
    } CASES[] = {
        {"box", Shape::box({1, 2, 3}, {0, 1, 0}), {0.4f, 0.1f, 1.4f}, {0.6f, 1, 0}},
        {"cylinder", Shape::cylinder(1, 2), {0.9f, 0.9f, 0}, {0.8f, 0, 0.8f}},
        {"hull", Shape::hull({{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {0, 2, 0}, {0, 1, 0}}), {0, 1.8f, 0},
            {0.8f, 1, 0.8f}},
    };
    for (const auto& c : CASES) {
        StaticBody& body = add(c.shape, {5, 0, 5}, 0.7f);
        auto touches = [&](Vector3 point) {
            return world.touches({body.to_world(point) - UP * 0.01f, 0.01f, 0.02f}, WALLS);
        };
        EXPECT_TRUE(touches(c.inside)) << c.what;
        EXPECT_FALSE(touches(c.outside)) << c.what;
        std::mt19937 random(1);
        std::normal_distribution<float> any;
        for (int i = 0; i < 500; ++i) { // from anywhere outside to a point inside: seen from the front, every time
            const Vector3 from = normalized(Vector3{any(random), any(random), any(random)}) * 8;
            const RayHit hit = world.ray(body.to_world(from), body.to_world(c.inside), WALLS);
            ASSERT_TRUE(hit) << c.what;
            ASSERT_LT(hit.share, 1) << c.what;
        }
        body.remove();
    }
    StaticBody& ground = add(Shape(field, Shape::OPEN));
    RayHit hit = world.ray({1, 5, 1}, {1, -5, 1}, WALLS);
    EXPECT_EQ(hit.body, &ground);
    EXPECT_NEAR(hit.point.y, 0.5f, 1e-4);
}

TEST_F(Physics, SlopesAndStepsThatCanBeWalked)
{
    const struct {
        int degrees;
        bool is_climbed;
    } SLOPES[] = {{30, true}, {44, true}, {47, false}, {60, false}};
    for (const auto& slope : SLOPES) {
        add_ground();
        const float angle = static_cast<float>(radians(slope.degrees));
        const Vector3 up{8 * std::cos(angle), 8 * std::sin(angle), 0};
        StaticBody& ramp
            = add(Shape(sheet({0, 0, -5}, Vector3{0, 0, -5} + up, Vector3{0, 0, 5} + up, {0, 0, 5}), Shape::OPEN));
        CapsuleBody& walker = add_walker({-1, 0.01f, 0.3f});
        float highest = 0, fastest = 0;
        for (int i = 0; i < 150; ++i) {
            const float before = walker.position.y;
            walk(walker, {6, 0, 0}, STEP);
            highest = std::max(highest, walker.position.y);
            fastest = std::max(fastest, (walker.position.y - before) / STEP);
        }
        EXPECT_EQ(highest > 4, slope.is_climbed) << slope.degrees << " degrees, up to " << highest;
        EXPECT_LT(fastest, 6 * std::sin(radians(45)) + 0.3) << "a slope must not give speed";
        ramp.remove();
        walker.remove();
    }
    for (int centimetres : {2, 8, 12, 14, 20}) {
        StaticBody& step = add(Shape::box({4, 1, 4}, {2, centimetres / 100.f - 0.5f, 0}));
        CapsuleBody& walker = add_walker({-1, 0.01f, 0});
        walk(walker, {4, 0, 0.5f}, 0.6);
        EXPECT_EQ(walker.position.x > 0.5f, centimetres < 15) << centimetres << " cm";
        step.remove();
        walker.remove();
    }
}

// In a gap narrower than itself, whose edges are all too steep to stand on.
TEST_F(Physics, WhoIsWedgedStands)
{
    add_ground();
    for (Vector3 side : {Vector3{1, 0, 0}, Vector3{-1, 0, 0}, Vector3{0, 0, 1}, Vector3{0, 0, -1}})
        add(Shape::box({1, 0.9f, 1}, side * 0.79f + UP * 0.45f));
    CapsuleBody& walker = add_walker({0.05f, 1.5f, 0.02f});
    walk(walker, {}, 1);
    ASSERT_LT(walker.position.y, 0.8f);
    for (int i = 0; i < 10; ++i) {
        walk(walker, {}, STEP);
        EXPECT_TRUE(walker.is_on_floor()) << "only who stands can jump";
    }
}

TEST_F(Physics, LeapsReachNoHigherOverAFence)
{
    add_ground();
    add(Shape::box({20, 0.8f, 0.1f}, {0, 0.4f, 0}));
    for (float from = 1; from < 9; from += 0.1f) { // some just reach its top
        CapsuleBody& runner = add_walker({0, 0.01f, from});
        walk(runner, {}, 0.1);
        runner.velocity.y = 4.6f;
        float highest = 0;
        do {
            runner.velocity = {0, runner.velocity.y - 9.8f * STEP, -10.5f};
            runner.move(STEP);
            highest = std::max(highest, runner.position.y);
        } while (!runner.is_on_floor());
        EXPECT_LT(highest, 1.3f) << "from " << from;
        runner.remove();
    }
}

// Behind something that stands askew at a bent wall.
TEST_F(Physics, WhoRunsIntoANarrowingGapComesOutAgain)
{
    add_ground();
    const auto wall = [](float x) { return Vector3{x, 0, x * x / 60}; };
    Triangles bent;
    for (float x = -6; x < 6; x += 1.5f) {
        const Vector3 from = wall(x), to = wall(x + 1.5f);
        bent.add_face(from, to, to + UP * 5);
        bent.add_face(from, to + UP * 5, from + UP * 5);
    }
    add(Shape(bent, Shape::OPEN));
    std::mt19937 random(5);
    std::uniform_real_distribution<float> gap(0.56f, 0.66f), askew(0.02f, 0.12f), aside(-4, 4);
    for (int round = 0; round < 100; ++round) {
        StaticBody& cart = add(Shape::box({2.2f, 2, 1.6f}, {0, 1, 0}), {0, 0, -gap(random) - 0.8f}, -askew(random));
        CapsuleBody& walker = add_walker({-2.5f, 0.01f, -0.4f});
        for (int i = 0; i < 20; ++i)
            walk(walker, {10, 0, aside(random)}, 0.2);
        const float before = walker.position.x;
        for (int i = 0; i < 10; ++i)
            walk(walker, {-5, 0, aside(random)}, 0.1);
        EXPECT_LT(walker.position.x, before - 0.5f) << "round " << round << ", from " << before;
        cart.remove();
        walker.remove();
    }
}

TEST_F(Physics, DoorLeafPushesAndNobodyEndsInTheWall)
{
    std::mt19937 random(7);
    std::uniform_real_distribution<float> along(0.2f, 0.9f), aside(-0.65f, -0.4f);
    for (int round = 0; round < 60; ++round) {
        StaticBody& ground = add_ground();
        StaticBody& wall = add(Shape::box({18, 5, 0.2f}, {0, 2.5f, -1.1f}));
        StaticBody& leaf = add(Shape::box({0.98f, 2, 0.05f}, {0.49f, 1, 0}));
        CapsuleBody& walker = add_walker({along(random), 0.004f, aside(random)});
        for (int i = 0; i < 60; ++i) {
            leaf.rotation.y = std::min(1.57f, i * 3.5f * STEP);
            leaf.place();
            walk(walker, {}, STEP);
        }
        ASSERT_GT(walker.position.z, -1 + 0.31f) << "through the wall";
        ASSERT_FALSE(world.touches({walker.position + UP * 0.01f, 0.31f, 1.7f}, WALLS)) << "stuck";
        for (Node* body : std::initializer_list<Node*>{&ground, &wall, &leaf, &walker})
            body->remove();
    }
}

TEST_F(Physics, SomeBodiesPassEachOther)
{
    StaticBody& ground = add_ground();
    CapsuleBody& one = add_walker({0, 1, 0}, WALLS | PEOPLE);
    CapsuleBody& other = add_walker({0.1f, 1, 0}, WALLS | PEOPLE);
    walk(one, {}, 1);
    walk(other, {}, 1);
    EXPECT_GT(one.position.flat_distance(other.position), 0.63f) << "two in one place part by themselves";
    EXPECT_TRUE(one.is_on_floor());
    StaticBody& wall = add(Shape::box({5, 3, 0.1f}, {0, 1.5f, 0.4f}));
    one.position = {};
    other.position = {0, 0, -0.1f};
    other.place();
    walk(one, {}, STEP);
    EXPECT_LT(one.position.z, 0.35f) << "out of the other, but not through the wall";
    walk(other, {}, 1);
    EXPECT_GT(one.position.flat_distance(other.position), 0.63f);
    wall.remove();
    one.ignore(ground);
    walk(one, {}, 1);
    EXPECT_LT(one.position.y, -3);
    EXPECT_TRUE(other.is_on_floor());
    one.position = {0, 0.01f, 0};
    one.velocity = {};
    one.heed(ground);
    walk(one, {}, 0.5);
    EXPECT_NEAR(one.position.y, 0, 0.01);
}

// Through a rough field of boxes, some of them tilted: nobody may pass a wall, fall out, hang or tremble.
TEST_F(Physics, RandomWalkersStayInTheWorld)
{
    std::mt19937 random(3);
    auto between = [&](float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); };
    constexpr int POINTS = 41;
    std::vector<float> heights(POINTS * POINTS);
    for (float& height : heights)
        height = between(0, 0.8f);
    Triangles ground;
    ground.add_height_field(heights, POINTS, 1.5f);
    add(Shape(ground, Shape::OPEN), {-30, 0, -30});
    for (int i = 0; i < 120; ++i) {
        StaticBody& box = add(Shape::box({between(0.3f, 4), between(0.2f, 4), between(0.3f, 4)}),
            {between(-28, 28), between(0, 2), between(-28, 28)}, between(0, 6));
        if (i % 3 == 0) {
            box.rotation = {between(-0.5f, 0.5f), box.rotation.y, between(-0.5f, 0.5f)};
            box.place();
        }
    }
    for (Vector3 side : {Vector3{1, 0, 0}, Vector3{-1, 0, 0}, Vector3{0, 0, 1}, Vector3{0, 0, -1}})
        add(Shape::box({side.x != 0 ? 1.f : 64, 30, side.z != 0 ? 1.f : 64}), side * 30);

    for (int i = 0; i < 40; ++i) {
        CapsuleBody& walker = add_walker({});
        do
            walker.position = {between(-27, 27), 6, between(-27, 27)};
        while (world.touches(walker.capsule(), WALLS));
        int steps_left = 0, idle_steps = 0;
        Vector3 speed;
        for (int step = 0; step < 1200; ++step) {
            if (--steps_left < 0) {
                const float heading = between(0, 6.3f), pace = random() % 5 ? between(2, 10.5f) : 0;
                speed = {pace * std::cos(heading), 0, pace * std::sin(heading)};
                steps_left = 30 + random() % 90;
                idle_steps = 0;
            }
            if (walker.is_on_floor() && random() % 200 == 0) {
                walker.velocity.y = 4.6f;
                walker.move(STEP);
            }
            const Vector3 before = walker.position;
            const bool stood = walker.is_on_floor();
            walk(walker, speed, STEP);
            const Vector3 middle = UP * (walker.height / 2);
            ASSERT_FALSE(
                walker.position.distance(before) > 1e-5f && world.ray(before + middle, walker.position + middle, WALLS))
                << "through a wall at step " << step << " of walker " << i;
            ASSERT_GT(walker.position.y, -1) << "fell out";
            if (speed == Vector3{} && stood && walker.is_on_floor() && ++idle_steps > 5) {
                ASSERT_LT(walker.position.distance(before), 0.0005f) << "trembles";
            }
        }
        walker.remove();
    }
}

TEST_F(Physics, ThrownBallsHitThinWallsAndComeToRest)
{
    const Triangles wall = sheet({-9, -9, 0}, {9, -9, 0}, {9, 9, 0}, {-9, 9, 0});
    StaticBody& thin = add(Shape(wall, Shape::OPEN));
    for (float speed : {5.f, 25.f, 60.f})
        for (float from : {3.f, -2.f}) {
            ThrownBall ball{
                .position = {0.2f, 0, from}, .velocity = {1, 1, from > 0 ? -speed : speed}, .radius = 0.13f};
            PhysicsBody* hit = nullptr;
            for (int i = 0; i < 60 && !hit; ++i)
                hit = ball.step(world, STEP);
            EXPECT_EQ(hit, &thin) << speed;
            EXPECT_GT(std::fabs(ball.position.z), 0.129f) << speed;
            EXPECT_EQ(ball.position.z > 0, from > 0) << speed;
        }
    add_ground();
    ThrownBall ball{.position = {0, 1.5f, 5}, .velocity = {8, 4, 3}};
    for (int i = 0; i < 480; ++i)
        ball.step(world, STEP);
    EXPECT_LT(ball.velocity.length(), 0.05f);
    EXPECT_NEAR(ball.position.y, ball.radius, 0.01);
}

// As the town's ground has them.
TEST_F(Physics, ThrownBallsStayAboveLongNarrowFaces)
{
    Triangles ground;
    for (float x = -90; x < 90; x += 0.2f)
        ground.add(sheet({x, 0, -300}, {x, 0, 300}, {x + 0.2f, 0, 300}, {x + 0.2f, 0, -300}));
    add(Shape(ground, Shape::OPEN), {}, 0.7f);
    for (int i = 0; i < 100; ++i) {
        const float heading = 0.063f * static_cast<float>(i);
        ThrownBall ball{
            .position = {0, 1.6f, 0}, .velocity = {25 * std::cos(heading), 0, 25 * std::sin(heading)}, .radius = 0.04f};
        for (int step = 0; step < 240; ++step)
            ball.step(world, STEP);
        EXPECT_GT(ball.position.y, 0) << heading;
    }
}

TEST_F(Physics, AreaNoticesWhoComesAndGoes)
{
    auto area = make<TouchArea>(Shape::box({2, 2, 2}, {0, 1, 0}), PEOPLE);
    std::string story;
    TouchArea& placed = tree.root().adopt(std::move(area));
    placed.entered.connect(tree.root(), [&](CapsuleBody&) { story += "in "; });
    placed.left.connect(tree.root(), [&](CapsuleBody&) { story += "out "; });
    CapsuleBody& walker = add_walker({5, 0, 0});
    for (float x : {5.f, 1.4f, 1.2f, 0.f, -3.f, 0.f}) {
        walker.position.x = x;
        tree.advance(STEP);
    }
    EXPECT_EQ(story, "in out in ");
    EXPECT_EQ(placed.inside().size(), 1u);
    walker.remove();
    EXPECT_TRUE(placed.inside().empty());
}
