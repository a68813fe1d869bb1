#include "game/maps/town/snow_ridges.h"

#include "math/placing.h"
#include "render/environment.h"
#include "scene/node3d.h"
#include "scene/tree.h"

#include <cmath>

namespace {

constexpr float FOOT = 0.05f, HEIGHT = 0.2f, LEAST_SNOW = 0.05f;

struct Row {
    float across, height, slope; // in shares of HEIGHT
};
constexpr Row PROFILE[] = {{-0.5f, 0, 2.33f}, {-0.2f, 0.7f, 1.9f}, {0, 1, 0}, {0.2f, 0.7f, -1.9f}, {0.5f, 0, -2.33f}};
constexpr int ROWS = std::size(PROFILE);

// The mesh stands at its full height and is pressed flat, here more, there less.
const SurfaceHook MELTING{"snow_ridge", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    float uneven = 0.775 + 0.225 * sin(0.9 * world.x + 2.0 * sin(0.7 * world.z)) * sin(1.1 * world.z + 0.4 * world.x);
    float left = smoothstep(0.05, 0.85, weather_snow()) * uneven;
    world.y = 0.05 + (world.y - 0.05) * left;
    normal = normalize(vec3(normal.x * left, normal.y, normal.z * left));
})",
    "void surface(inout Surface s) { lay_snow(s, 1.0); }"}; // the same snow as beside it

class Ridges : public Node3D {
public:
    Ridges() : Node3D("Schneewülste") {}

private:
    void frame(double) override { is_shown = tree().keep<SurfaceWeather>().snow > LEAST_SNOW; }
};

} // namespace

SnowRidges::SnowRidges(bool is_seen) : _is_seen(is_seen), _strips(is_seen, 96), _snow(share<Material>())
{
    _snow->name = "Schneewulst";
    _snow->sides = Material::BOTH;
    _snow->hook = &MELTING;
}

Surface SnowRidges::strip(float length)
{
    constexpr float STEP = 1.5f;
    const int steps = std::max(static_cast<int>(std::ceil(length / STEP)), 1);
    Surface strip;
    for (int i = 0; i <= steps; ++i)
        for (const Row& row : PROFILE) {
            strip.places.push_back({length * (float(i) / float(steps) - 0.5f), row.height * HEIGHT, row.across});
            strip.normals.push_back(normalized(Vector3{0, 1, -row.slope * HEIGHT}));
        }
    for (int i = 0; i < steps; ++i)
        for (int j = 0; j + 1 < ROWS; ++j) {
            const auto here = static_cast<std::uint32_t>(i * ROWS + j), next = here + ROWS;
            strip.indices.insert(strip.indices.end(), {here, next, next + 1, here, next + 1, here + 1});
        }
    return strip;
}

void SnowRidges::add(Vector3 from, Vector3 to)
{
    from.y = to.y = FOOT;
    const float length = from.distance(to);
    if (!_is_seen || length <= 0)
        return;
    const Vector3 along = (to - from) / length;
    _strips.add(strip(length), upright_along(along, (from + to) * 0.5f),
        {.material = _snow, .shadow = Visual::NONE, .to = 200, .fade = 20});
}

void SnowRidges::place_in(Node& map)
{
    if (_is_seen)
        _strips.place_in(map.add<Ridges>(), "Schneewulst");
}
