#include "game/looks/clothing/collar.h"

#include "game/looks/clothing/garment.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int WAYS = 31; // down over the shirt, from one point of the collar round the neck to the other
struct Row {
    float share; // of its length, from the row before
    float off;   // the shirt
    float shade;
};
constexpr Row ROWS[] = {{0, 0, 0}, {0.3f, 0.007f, 0}, {0.3f, 0.007f, 0}, {0.32f, 0.007f, 0}, {0.06f, 0.006f, 0.3f},
    {0.02f, -0.002f, 0.55f}}; // its edge ends in the shirt
constexpr std::uint32_t STEPS = std::size(ROWS);

struct Place {
    Vector3 point, normal;
    std::size_t nearest = 0;
};

// Where the shirt lies below, as flat as its next corners are.
Place place_below(const std::vector<std::size_t>& shoulders, const Surface& shirt, Vector3 from)
{
    constexpr float REACH = 0.03f;
    Place found;
    float sum = 0, best = 1e9f;
    for (std::size_t i : shoulders) {
        const float away = (shirt.places[i] - from).length_squared();
        if (away < best) {
            best = away;
            found.nearest = i;
        }
        const float weight = std::max(1 - away / (REACH * REACH), 0.f);
        found.point += shirt.places[i] * (weight * weight);
        found.normal += shirt.normals[i] * (weight * weight);
        sum += weight * weight;
    }
    if (sum < 1e-4f)
        return {shirt.places[found.nearest], shirt.normals[found.nearest], found.nearest};
    found.point *= 1 / sum;
    found.normal = normalized(found.normal);
    return found;
}

} // namespace

Surface make_collar(const Surface& shirt)
{
    constexpr float OPENING = 0.12f, SHORTEST = 0.044f, POINTS = 0.03f;
    std::vector<std::size_t> shoulders;
    float top = 0;
    for (std::size_t i = 0; i < shirt.places.size(); ++i)
        if (shirt.places[i].y > 1.2f && std::fabs(shirt.places[i].x) < 0.17f) {
            shoulders.push_back(i);
            top = std::max(top, shirt.places[i].y);
        }
    const Ring edge(shirt.places, top);
    Surface collar;
    const std::size_t influences = std::size_t(shirt.influences);
    collar.influences = shirt.influences;
    const Vector3 back{0, 1.25f, -0.1f}; // nothing is drawn on the cloth there
    const TexturePlace plain = shirt.texture_places[place_below(shoulders, shirt, back).nearest];
    for (int way = 0; way < WAYS; ++way) {
        const float share = 2.f * float(way) / (WAYS - 1) - 1; // -1 and 1: its points
        const float angle = float(PI) - share * (float(PI) - OPENING);
        const Vector3 out{std::sin(angle), 0, std::cos(angle)};
        Vector3 at = edge.towards(edge.middle() + out);
        const float point = float(smooth_step(0.7, 1, std::fabs(share)));
        const float length = SHORTEST + POINTS * point;
        const Vector3 aside{out.x < 0 ? -0.6f * point : 0.6f * point, 0, 0};
        Vector3 down = normalized(out * 0.6f - UP + aside);
        for (const Row& row : ROWS) {
            Place below = place_below(shoulders, shirt, at);
            if (row.share > 0) {
                const Vector3 wanted = at + down * (length * row.share);
                below = place_below(shoulders, shirt, wanted);
                const Vector3 next = wanted + below.normal * (row.off - dot(wanted - below.point, below.normal));
                down = normalized(next - at);
                at = next;
            }
            collar.places.push_back(at);
            collar.colors.push_back(WHITE.darkened(row.shade));
            collar.texture_places.push_back({plain.u + at.x * 0.5f, plain.v + (at.z - at.y + top) * 0.4f});
            for (std::size_t i = 0; i < influences; ++i) {
                collar.joints.push_back(shirt.joints[below.nearest * influences + i]);
                collar.weights.push_back(shirt.weights[below.nearest * influences + i]);
            }
        }
    }
    for (std::uint32_t way = 0; way + 1 < WAYS; ++way)
        for (std::uint32_t step = 0; step + 1 < STEPS; ++step) {
            const std::uint32_t a = way * STEPS + step, b = a + STEPS;
            for (std::uint32_t corner : {a, a + 1, b, b, a + 1, b + 1})
                collar.indices.push_back(corner);
        }
    collar.make_normals();
    return collar;
}
