#include "game/core/environment/precipitation.h"

#include "base/random.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"
#include "scene/tree.h"
#include "system/device.h"

#include <algorithm>
#include <cmath>

struct Precipitation::Kind {
    const char* name;
    WeatherSlider::Index amount;
    bool is_flake, is_far; // round, else a streak
    float width, height;
    Color color;
    int count;
    double speed;        // metres a second
    double above, depth; // the camera: where it starts, how far it falls
    double blown;        // share of the wind's push
};

// A quad's corner lies in `local`; a_extra0 holds three random places and the order in which drops come into use.
static const SurfaceHook DROPS{"drops", R"(
uniform vec4 volume;  // half width, top above the camera, height, hole in the middle
uniform vec4 fallen;  // of all drops together; w: share in use
uniform vec4 shape;   // width, height, 1 for snow, 1 for far ones
uniform vec4 roofs;   // cell, cells a side; share in use among the lowest, which set out when it fell otherwise
uniform sampler2D roof_map;
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec3 size = vec3(volume.x * 2.0, volume.z, volume.x * 2.0);
    vec3 low = camera.xyz + vec3(-volume.x, volume.y - volume.z, -volume.x);
    vec3 own = 2.0 * fract(a_extra0.xyz * 37.0) - 1.0; // each has its speed and direction, flakes more so
    vec3 way = fallen.xyz * (1.0 + mix(0.08, 0.25, shape.z) * own.y);
    way.xz += way.y * mix(0.017, 0.17, shape.z) * own.xz;
    vec3 p = a_extra0.xyz * size + way;
    p = low + mod(p - low, size);
    ivec2 cell = ivec2(floor(p.xz / roofs.x)), cells = ivec2(int(roofs.y));
    cell = ((cell % cells) + cells) % cells;
    float aside = length(p.xz - camera.xz), scale = 1.0;
    if (shape.w > 0.5)
        scale = clamp(distance(p, camera.xyz) / 60.0, 0.15, 1.0);
    float width = shape.x, pixel = distance(p, camera.xyz) * 2.0 * lens.x * picture.z;
    if (shape.z < 0.5) // streaks mustn't fall between the pixels
        width = max(width, 0.9 * pixel / scale);
    if (a_extra0.w > mix(roofs.z, fallen.w, (p.y - low.y) / size.y) || p.y < texelFetch(roof_map, cell, 0).r || aside < volume.w
        || (shape.w > 0.5 && aside > volume.x))
        scale = 0.0;
    vec3 up = shape.z > 0.5 ? camera_up.xyz : vec3(0.0, 1.0, 0.0);
    vec3 right = shape.z > 0.5 ? camera_right.xyz : normalize(cross(p - camera.xyz, up));
    world = p + (right * local.x * width + up * local.y * shape.y) * scale;
})",
    R"(
uniform vec4 shape;
void surface(inout Surface s)
{
    float away = length(v_away), width = shape.x * (shape.w > 0.5 ? clamp(away / 60.0, 0.15, 1.0) : 1.0);
    if (shape.z < 0.5) // as much of a pixel as a thin streak covers; its ends are blurred, as it moves
        s.alpha *= min(width / (1.8 * away * lens.x * picture.z), 1.0) * (1.0 - smoothstep(0.2, 0.5, abs(v_local.y))) * smoothstep(0.8, 4.0, away);
}
)"};

Precipitation::Precipitation() : Node("Niederschlag") {}

void Precipitation::_add(const Kind& kind, double reach, double share, const RoofGrid& roofs)
{
    // Far ones fall in a ring; those in the square's corners and in the middle aren't drawn.
    const double ring = kind.is_far ? 4 * reach * reach / (PI * (reach * reach - 14 * 14)) : 1;
    const int count
        = static_cast<int>(kind.count * share * ring) / (tree().keep<Device>().is_mobile && !kind.is_far ? 2 : 1);
    Random random(7);
    Surface quads;
    for (int i = 0; i < count; ++i) {
        quads.add_quad({-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0});
        const FourFloats seed{static_cast<float>(random.share()), static_cast<float>(random.share()),
            static_cast<float>(random.share()), static_cast<float>((i + 0.5) / count)};
        quads.extra[0].insert(quads.extra[0].end(), 4, seed);
    }
    auto material = ::share<Material>();
    material->hook = &DROPS;
    material->blend = Material::ALPHA;
    material->sides = Material::BOTH;
    material->is_unshaded = true;
    material->has_fog = false;
    material->albedo = kind.color;
    static const Shared<Texture> FLAKE = Texture::radial(32, {{0, 1}, {0.55f, 0.9f}, {1, 0}});
    if (kind.is_flake)
        material->picture = FLAKE;
    material->set("shape", kind.width, kind.height, kind.is_flake, kind.is_far);
    material->set("volume", static_cast<float>(reach), static_cast<float>(kind.above), static_cast<float>(kind.depth),
        kind.is_far         ? 14
            : kind.is_flake ? 3
                            : 0.8f);
    material->set("roofs", static_cast<float>(roofs.cell()), static_cast<float>(roofs.size()));
    material->set("roof_map", roofs.picture());

    MeshInstance& drops = add<MeshInstance>(kind.name, ::share<Mesh>(std::move(quads)));
    drops.material = material;
    drops.shadow = Visual::NONE;
    drops.is_shown = false;
    drops.extent = Box3{{-1e4f, -1e4f, -1e4f}, {1e4f, 1e4f, 1e4f}};
    _layers.push_back({&kind, &drops, material, {}});
}

void Precipitation::_build(int quality)
{
    static const Kind KINDS[] = {
        {"Regen", WeatherSlider::RAIN, false, false, 0.008f, 0.4f, {0.82, 0.87, 0.95, 0.35}, 6000, 16.5, 5, 15, 1},
        {"Schnee", WeatherSlider::SNOW, true, false, 0.065f, 0.065f, {1, 1, 1, 0.92}, 3500, 1.6, 5, 13, 0.4},
        {"Regen in der Ferne", WeatherSlider::RAIN, false, true, 0.07f, 3, {0.82, 0.87, 0.95, 0.16}, 6000, 26, 28, 31,
            1},
        {"Schnee in der Ferne", WeatherSlider::SNOW, true, true, 0.28f, 0.28f, {1, 1, 1, 0.6}, 5000, 1.6, 18, 20, 0.4},
    };
    for (Layer& layer : _layers)
        layer.drops->remove();
    _layers.clear();
    if (!_near_roofs)
        _near_roofs = make<RoofGrid>(16, tree().keep<Device>().is_mobile ? 1 : 0.5, 128);
    _far_roofs = nullptr;
    _quality = quality;
    const double reach = quality == RenderSettings::HIGH ? 100 : 60;
    if (quality != RenderSettings::LOW)
        _far_roofs = make<RoofGrid>(reach + 8, 4, 64);
    for (const Kind& kind : KINDS)
        if (!kind.is_far)
            _add(kind, 14, 1, *_near_roofs);
        else if (_far_roofs)
            _add(kind, reach, quality == RenderSettings::HIGH ? 1 : 0.5, *_far_roofs);
}

void Precipitation::restart()
{
    for (Layer& layer : _layers)
        layer.drops->is_shown = false;
}

void Precipitation::update(const WeatherSliders& sky, double wind_push)
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    if (int quality = tree().keep<RenderSettings>().quality; quality != _quality)
        _build(quality);
    const Vector3 eye = camera->world_position();
    const auto amount_of = [&sky](const Layer& layer) { return std::pow(sky[layer.kind->amount] / 100, 0.6); };
    const auto is_falling = [&](const Layer& layer) { return amount_of(layer) > 0.02; };
    if (std::ranges::any_of(_layers, [&](const Layer& layer) { return layer.drops->is_shown || is_falling(layer); })) {
        _near_roofs->update(*this, eye);
        if (_far_roofs)
            _far_roofs->update(*this, eye);
    }
    for (Layer& layer : _layers) {
        const Kind& kind = *layer.kind;
        const double share = is_falling(layer) ? clamp(amount_of(layer), 0.01, 1.0) : 0;
        if (!layer.drops->is_shown) // it starts full
            layer.lowest = share;
        layer.lowest = move_toward(layer.lowest, share, _seconds * kind.speed / kind.depth);
        layer.drops->is_shown = share > 0 || layer.lowest > 0; // what is in the air falls to the ground
        if (!layer.drops->is_shown)
            continue;
        // Pushed all the way down, a drop moves at half of its last speed on average.
        const double blown = wind_push * kind.blown * kind.depth / kind.speed / 2;
        const Vector3 speed{
            static_cast<float>(blown), static_cast<float>(-kind.speed), static_cast<float>(0.3 * blown)};
        layer.fallen += speed * static_cast<float>(_seconds);
        if (layer.fallen.y < -20000)
            layer.fallen = {};
        layer.material->set("fallen", layer.fallen.x, layer.fallen.y, layer.fallen.z, static_cast<float>(share));
        const RoofGrid& roofs = kind.is_far ? *_far_roofs : *_near_roofs;
        layer.material->set("roofs", static_cast<float>(roofs.cell()), static_cast<float>(roofs.size()),
            static_cast<float>(layer.lowest));
    }
}
