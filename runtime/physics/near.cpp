#include "physics/near.h"

#include <algorithm>
#include <cmath>

// In doubles: the ground has faces of many metres that are narrow, where floats are wrong by centimetres.
static double exact_dot(Vector3 a, Vector3 b) { return double(a.x) * b.x + double(a.y) * b.y + double(a.z) * b.z; }

Vector3 nearest_on(const Triangle& t, Vector3 point)
{
    const auto share = [](double part, double whole) { return static_cast<float>(part / whole); };
    const Vector3 ab = t.b - t.a, ac = t.c - t.a;
    const Vector3 from_a = point - t.a;
    const double d1 = exact_dot(ab, from_a), d2 = exact_dot(ac, from_a);
    if (d1 <= 0 && d2 <= 0)
        return t.a;
    const Vector3 from_b = point - t.b;
    const double d3 = exact_dot(ab, from_b), d4 = exact_dot(ac, from_b);
    if (d3 >= 0 && d4 <= d3)
        return t.b;
    const double beyond_ab = d1 * d4 - d3 * d2;
    if (beyond_ab <= 0 && d1 >= 0 && d3 <= 0)
        return t.a + ab * share(d1, d1 - d3);
    const Vector3 from_c = point - t.c;
    const double d5 = exact_dot(ab, from_c), d6 = exact_dot(ac, from_c);
    if (d6 >= 0 && d5 <= d6)
        return t.c;
    const double beyond_ac = d5 * d2 - d1 * d6;
    if (beyond_ac <= 0 && d2 >= 0 && d6 <= 0)
        return t.a + ac * share(d2, d2 - d6);
    const double beyond_bc = d3 * d6 - d5 * d4;
    if (beyond_bc <= 0 && d4 >= d3 && d5 >= d6)
        return t.b + (t.c - t.b) * share(d4 - d3, d4 - d3 + d5 - d6);
    const double all = beyond_bc + beyond_ac + beyond_ab;
    return t.a + ab * share(beyond_ac, all) + ac * share(beyond_ab, all);
}

namespace {

struct Line {
    Vector3 from, way;
    Vector3 at(float share) const { return from + way * share; }
};

// Where two lines come nearest to each other, as shares of their ways.
void nearest_shares(const Line& one, const Line& other, float& s, float& t)
{
    const Vector3 between = one.from - other.from;
    const float length_one = one.way.length_squared(), length_other = other.way.length_squared();
    const float along_one = dot(one.way, between), along_other = dot(other.way, between);
    auto share = [](float value) { return std::clamp(value, 0.f, 1.f); };
    constexpr float POINT = 1e-12f;
    if (length_one <= POINT) {
        s = 0;
        t = length_other <= POINT ? 0 : share(along_other / length_other);
        return;
    }
    if (length_other <= POINT) {
        t = 0;
        s = share(-along_one / length_one);
        return;
    }
    const float common = dot(one.way, other.way);
    const float cross = length_one * length_other - common * common;
    s = cross > 1e-9f * length_one * length_other
        ? share((common * along_other - along_one * length_other) / cross)
        : 0.5f; // parallel: the middle keeps a standing capsule from tipping to one end
    t = (common * s + along_other) / length_other;
    if (t < 0)
        t = 0, s = share(-along_one / length_one);
    else if (t > 1)
        t = 1, s = share((common - along_one) / length_one);
}

} // namespace

Obstacle Obstacle::face(const Triangle& triangle, PhysicsBody* body)
{
    Obstacle made;
    made.triangle = triangle;
    made.normal = face_normal(triangle.a, triangle.b, triangle.c);
    made.plane = dot(made.normal, triangle.a);
    made.body = body;
    return made;
}

Obstacle Obstacle::capsule(Vector3 low_end, Vector3 high_end, float radius, PhysicsBody* body)
{
    Obstacle made;
    made.triangle = {low_end, high_end, low_end};
    made.radius = radius;
    made.body = body;
    return made;
}

Nearest Obstacle::nearest(Vector3 low_end, Vector3 high_end) const
{
    const Line axis{low_end, high_end - low_end};
    float s, t;
    if (radius > 0) {
        const Line other{triangle.a, triangle.b - triangle.a};
        nearest_shares(axis, other, s, t);
        const Vector3 between = axis.at(s) - other.at(t);
        const float distance = between.length();
        const Vector3 normal = distance > 1e-6f ? between / distance : Vector3{1, 0, 0};
        return {distance - radius, normal, other.at(t) + normal * radius};
    }

    const float low_height = dot(normal, low_end) - plane, high_height = dot(normal, high_end) - plane;
    if (low_height * high_height < 0) { // the axis goes through the plane, perhaps through the face
        const Vector3 through = axis.at(low_height / (low_height - high_height));
        if ((through - nearest_on(triangle, through)).length_squared() < 1e-10f) {
            const float depth = std::min(std::fabs(low_height), std::fabs(high_height));
            return {-depth, low_height + high_height > 0 ? normal : -normal, through};
        }
    }
    Vector3 best_axis = low_end, best_face = nearest_on(triangle, low_end);
    float least = (best_axis - best_face).length_squared();
    auto compare = [&](Vector3 on_axis, Vector3 on_face) {
        const float distance = (on_axis - on_face).length_squared();
        if (distance < least)
            least = distance, best_axis = on_axis, best_face = on_face;
    };
    compare(high_end, nearest_on(triangle, high_end));
    const Vector3 corners[] = {triangle.a, triangle.b, triangle.c, triangle.a};
    for (int i = 0; i < 3; ++i) {
        const Line edge{corners[i], corners[i + 1] - corners[i]};
        nearest_shares(axis, edge, s, t);
        compare(axis.at(s), edge.at(t));
    }
    const float distance = std::sqrt(least);
    return {distance, distance > 1e-6f ? (best_axis - best_face) / distance : normal, best_face};
}

bool Obstacle::stays_beyond(float distance, Vector3 low_end, Vector3 high_end, Vector3 way) const
{
    if (radius > 0)
        return false;
    const float low = dot(normal, low_end) - plane, high = dot(normal, high_end) - plane, more = dot(normal, way);
    return std::min(low, high) + std::min(0.f, more) > distance
        || std::max(low, high) + std::max(0.f, more) < -distance;
}
