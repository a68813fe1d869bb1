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

// Where cars have driven, an arm's length from the kerb: whoever follows draws the first one's lines a little broader.
constexpr float LANE_FROM = 0.8f, LANE_TO = 3.0f;
const SurfaceHook DRIVEN{"driven_snow", "", R"(
float rut(float across, float at, float wide, float pixel)
{
    return clamp((wide - abs(across - at)) / (0.04 + pixel) + 0.5, 0.0, 1.0);
}
void surface(inout Surface s)
{
    vec2 p = v_place.xz;
    float pixel = fwidth(v_texture.y), sway = 0.22 * (noise(p * 0.023).x - 0.5);
    float across = v_texture.y + sway, second = across + 0.30 * noise(p * 0.017).z;
    float deep = max(rut(across, 1.15, 0.11, pixel), rut(across, 2.55, 0.11, pixel));
    float tread = 1.0 - 0.35 * step(0.5, fract(7.0 * v_texture.x + 2.0 * abs(across - (across < 1.8 ? 1.15 : 2.55)))) * clamp(1.5 - 25.0 * pixel, 0.0, 1.0);
    float also = 0.5 * max(rut(second, 1.35, 0.12, pixel), rut(second, 2.75, 0.12, pixel));
    s.alpha = max(deep * tread, also) * smoothstep(0.3, 0.6, weather_snow()) * (0.45 + 0.4 * noise(p * 0.31).y);
    s.albedo = vec3(0.45, 0.52, 0.68);
})"};

class Ridges : public Node3D {
public:
    Ridges() : Node3D("Schneewülste") {}

private:
    void frame(double) override { is_shown = tree().keep<SurfaceWeather>().snow > LEAST_SNOW; }
};

} // namespace

SnowRidges::SnowRidges(bool is_seen)
    : _is_seen(is_seen)
    , _strips(is_seen, 96)
    , _snow(share<Material>())
    , _ruts(share<Material>())
{
    _snow->name = "Schneewulst";
    _snow->sides = Material::BOTH;
    _snow->hook = &MELTING;
    _ruts->name = "Fahrspur im Schnee";
    _ruts->hook = &DRIVEN;
    _ruts->blend = Material::MULTIPLY;
    _ruts->is_unshaded = true;
    _ruts->has_fog = false;
    _ruts->sides = Material::BOTH;
    _ruts->depth_offset = 1;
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
    Surface lane;
    for (float x : {-length / 2, length / 2})
        for (float z : {LANE_FROM, LANE_TO}) { // the road lies to the right
            lane.places.push_back({x, 0.01f, z});
            lane.normals.push_back(UP);
            lane.texture_places.push_back({x + length / 2, z});
        }
    lane.indices = {0, 2, 3, 0, 3, 1};
    _strips.add(lane, upright_along(along, (from + to) * 0.5f), {.material = _ruts, .shadow = Visual::NONE, .to = 70});
}

void SnowRidges::place_in(Node& map)
{
    if (_is_seen)
        _strips.place_in(map.add<Ridges>(), "Schneewulst");
}
