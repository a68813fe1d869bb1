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

// Wheels have pressed it flat, and here and there the road looks through.
const SurfaceHook WHEELS{"wheel_tracks", "", R"(
void surface(inout Surface s)
{
    vec4 wide = noise(0.04 * v_place.xz), fine = noise(0.7 * v_place.xz);
    float pixel = fwidth(v_texture.y), across = v_texture.y + 0.9 * (wide.x - 0.46);
    float off = min(abs(across - 1.3), abs(across - 2.8)) + 0.12 * (fine.x - 0.46);
    float rut = clamp((0.17 - off) / (0.09 + pixel) + 0.5, 0.0, 1.0) * min(0.34 / pixel, 1.0);
    s.alpha = rut * v_color.r * smoothstep(0.5, 0.8, weather_snow());
    s.albedo = mix(vec3(0.60, 0.66, 0.77), vec3(0.34, 0.35, 0.38), smoothstep(0.42, 0.62, 0.5 * fine.y + 0.5 * wide.z));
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
    , _wheels(share<Material>())
{
    _snow->name = "Schneewulst";
    _snow->sides = Material::BOTH;
    _snow->hook = &MELTING;
    _wheels->name = "Fahrspuren";
    _wheels->hook = &WHEELS;
    _wheels->blend = Material::MULTIPLY; // as SnowTracks
    _wheels->is_unshaded = true;
    _wheels->depth_offset = 2;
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
    const Transform place = upright_along(along, (from + to) * 0.5f);
    _strips.add(strip(length), place, {.material = _snow, .shadow = Visual::NONE, .to = 200, .fade = 20});
    _add_wheels(length, place);
}

// The road lies to the right of its kerb.
void SnowRidges::_add_wheels(float length, const Transform& place)
{
    constexpr float BLEND = 0.5f, FROM = 0.6f, TO = 3.5f;
    if (length < 4) // round corners each drives as he likes
        return;
    const float ends[] = {-length / 2 - BLEND, -length / 2 + BLEND, length / 2 - BLEND, length / 2 + BLEND};
    Surface tracks;
    for (int i = 0; i < 4; ++i)
        for (float across : {FROM, TO}) {
            tracks.places.push_back({ends[i], 0, across});
            tracks.normals.push_back(UP);
            tracks.texture_places.push_back({ends[i], across});
            tracks.colors.push_back(i % 3 ? WHITE : BLACK);
        }
    for (std::uint32_t i : {0u, 2u, 4u})
        tracks.indices.insert(tracks.indices.end(), {i, i + 2, i + 3, i, i + 3, i + 1});
    _strips.add(tracks, place, {.material = _wheels, .shadow = Visual::NONE, .to = 150, .fade = 20});
}

void SnowRidges::place_in(Node& map)
{
    if (_is_seen)
        _strips.place_in(map.add<Ridges>(), "Schneewulst");
}
