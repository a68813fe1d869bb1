#include "math/scalar.h"
#include "math/transform.h"
#include "scene/node3d.h"
#include "scene/tree.h"

#include <gtest/gtest.h>

static void expect_near(Vector3 a, Vector3 b, const char* what)
{
    EXPECT_LT(a.distance(b), 1e-5f) << what << ": " << a.x << ' ' << a.y << ' ' << a.z;
}

TEST(Transform, TurnsLooksAndComesBack)
{
    expect_near(Transform::of({}, {0, float(PI / 2), 0}).forward(), {-1, 0, 0}, "yaw turns left");
    expect_near(Transform::of({}, {float(PI / 2), 0, 0}).forward(), {0, 1, 0}, "pitch looks up");
    expect_near(direction_of(0.7f, 0.3f), Transform::of({}, {0.3f, 0.7f, 0}).forward(), "the same direction");

    Transform turned = Transform::of({1, 2, 3}, {0.4f, -2.5f, 0.9f}, {2, 1, 0.5f});
    expect_near(turned.rotation(), {0.4f, -2.5f, 0.9f}, "rotation");
    expect_near(turned.scale(), {2, 1, 0.5f}, "scale");
    expect_near(turned.inverse() * (turned * Vector3{4, 5, 6}), {4, 5, 6}, "inverse");
    expect_near(Transform::looking({0, 1, 0}, {5, 1, 0}).forward(), {1, 0, 0}, "looking");
    EXPECT_NEAR(wrapped_angle(3 * PI + 0.25), -PI + 0.25, 1e-12);
}

TEST(Node3D, PlaceInTheWorld)
{
    Tree tree;
    Node3D& outer = tree.root().add<Node3D>("outer");
    outer.position = {10, 0, 0};
    outer.rotation.y = float(PI / 2);
    Node3D& inner = outer.add<Node>("between").add<Node3D>("inner"); // a node without a place changes nothing
    inner.position = {0, 0, -2};
    expect_near(inner.world_position(), {8, 0, 0}, "world");
    inner.look_at({8, 0, 5});
    expect_near(inner.world().forward(), {0, 0, 1}, "look_at");
    expect_near(inner.to_local({8, 0, 5}), {0, 0, -5}, "to_local");
}
