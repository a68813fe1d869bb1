#include "game/looks/effects/snow_tracks.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "math/scalar.h"
#include "models/material.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float RANGE = 70, LEAST_SNOW = 0.35f, JUMP = 4, SHELTER = 13, LIFT = 0.02f;
constexpr float GROOVE_GAP = 0.5f; // of a walker of size 1
constexpr double GROOVE_KEEPS = 60;
constexpr int MOST_AT_ONCE = 3;
constexpr int GROUND = WORLD | WALK_ONLY;

// Of an instance: when it was made, its type, its strength, a seed. The front is at -z.
const SurfaceHook MARKS{"snow_tracks", "", R"(
uniform vec4 lifetime; // w: 1 for bare ground
float box(vec2 p, vec2 size, float corner)
{
    vec2 q = abs(p) - size + corner;
    return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - corner;
}
void surface(inout Surface s)
{
    vec2 p = v_local.xz;
    float type = v_numbers.y, angle = atan(p.y, p.x), d;
    if (type < 0.5)
        d = min(box(p + vec2(0.0, 0.17), vec2(0.42, 0.27), 0.22), box(p - vec2(0.0, 0.29), vec2(0.3, 0.13), 0.13));
    else if (type < 1.5)
        d = box(p, vec2(0.36, 0.4), 0.3);
    else if (type < 2.5)
        d = length(p) - 0.4;
    else if (type < 3.5)
        d = length(p) - 0.42 - 0.05 * sin(5.0 * angle + v_numbers.w) - 0.03 * sin(9.0 * angle + 2.3 * v_numbers.w);
    else
        d = abs(p.x) - 0.38;
    float age = (track_time() - v_numbers.x) / lifetime.x, deep = 1.0 - smoothstep(-0.14, -0.01, d);
    float bare = lifetime.w, strength = mix(0.55 + 0.35 * deep, (0.8 + 0.18 * deep) * v_numbers.z, bare);
    s.alpha = (1.0 - smoothstep(-0.03, 0.012, d)) * strength * (1.0 - smoothstep(mix(0.5, 0.6, bare), 1.0, age))
        * smoothstep(0.3, 0.6, weather_snow());
    s.albedo = mix(vec3(0.4, 0.48, 0.68), vec3(0.3, 0.26, 0.22), bare);
})"};

struct Stride {
    float step, aside, width, length;
};
constexpr Stride STRIDES[] = {{0.75f, 0.1f, 0.2f, 0.44f}, {0.8f, 0, 0.6f, 1.3f}, {0.3f, 0.04f, 0.1f, 0.1f}};

} // namespace

SnowTracks::SnowTracks()
    : Node3D("SnowTracks")
    , _prints(_layer("Spuren", 1500, 100))
    , _bare(_layer("Einschlaege", 3000, 300))
{
}

SnowTracks::Layer SnowTracks::_layer(const char* name, std::size_t most, float lifetime)
{
    static const Shared<Mesh> SQUARE = [] {
        Surface square;
        square.add_quad({-0.5f, 0, -0.5f}, {0.5f, 0, -0.5f}, {0.5f, 0, 0.5f}, {-0.5f, 0, 0.5f});
        return share<Mesh>(std::move(square));
    }();
    auto material = share<Material>();
    material->hook = &MARKS;
    material->blend = Material::MULTIPLY; // snow only gets darker, whatever light is on it
    material->is_unshaded = true;
    material->has_fog = false;
    material->sides = Material::BOTH;
    material->set("lifetime", lifetime, 0, 0, most > 2000);
    InstancedMesh& marks = add<InstancedMesh>(name, SQUARE);
    marks.material = material;
    marks.shadow = Visual::NONE;
    return {&marks, most};
}

bool SnowTracks::holds() const { return tree().keep<SurfaceWeather>().snow >= LEAST_SNOW; }

void SnowTracks::frame(double) { tree().keep<SurfaceWeather>().track_time = static_cast<float>(tree().seconds()); }

void SnowTracks::follow(const Node3D& body, Gait gait, float size)
{
    std::erase_if(_walkers, [](const Walker& walker) { return !walker.body; });
    auto walker = std::find_if(
        _walkers.begin(), _walkers.end(), [&](const Walker& known) { return known.body.get() == &body; });
    const Camera* camera = current_camera(tree());
    const Vector3 now = body.world_position();
    if (!camera || !body.is_shown_in_world())
        return;
    if ((now - camera->world_position()).flat().length() > RANGE) {
        if (walker != _walkers.end())
            _walkers.erase(walker);
        return;
    }
    if (walker == _walkers.end()) {
        _walkers.push_back({&body, now});
        return;
    }
    const Vector3 move = (now - walker->last).flat();
    const float way = move.length(), step = STRIDES[gait].step * size;
    if (way > JUMP) {
        walker->last = now;
        return;
    }
    const int count = std::min(static_cast<int>(way / step), MOST_AT_ONCE);
    for (int i = 0; i < count; ++i) {
        walker->last += move * (step / way);
        _print({walker->last.x, now.y, walker->last.z}, move / way, gait, size, walker->is_left_next);
        walker->is_left_next = !walker->is_left_next;
    }
}

// In the open only: what lies below a roof has no snow.
bool SnowTracks::_ground(Vector3 near, float above, float below, Vector3& place) const
{
    const RayHit hit = physics(*this).ray(near + UP * above, near - UP * below, GROUND);
    if (!hit || hit.normal.y < 0.7f || physics(*this).ray(hit.point + UP * 0.3f, hit.point + UP * SHELTER, GROUND))
        return false;
    place = hit.point;
    return true;
}

void SnowTracks::_mark(
    Layer& layer, Vector3 place, Vector3 along, float width, float length, Type type, double strength)
{
    const Vector3 back = -along * length, right = cross(along, UP) * width;
    layer.marks->set(layer.next,
        {Transform::from_axes(right, UP, back, place + UP * LIFT), WHITE,
            {static_cast<float>(tree().seconds()), static_cast<float>(type), static_cast<float>(strength),
                static_cast<float>(_random.real(0, TAU))}});
    layer.next = (layer.next + 1) % layer.most;
}

void SnowTracks::_print(Vector3 near, Vector3 direction, Gait gait, float size, bool is_left)
{
    const Stride& stride = STRIDES[gait];
    Vector3 place;
    if (_ground(near, 1.2f, 1.8f, place) && (gait != ENEMY || _is_new_groove(place, size)))
        _mark(_prints, place + cross(direction, UP) * (is_left ? -stride.aside : stride.aside), direction,
            stride.width * size, stride.length * size, static_cast<Type>(gait), 0);
}

// Marks darken what lies below them, so a path that many enemies take would turn black.
bool SnowTracks::_is_new_groove(Vector3 place, float size)
{
    const double now = tree().seconds();
    std::erase_if(_grooves, [&](const Groove& groove) { return now - groove.made > GROOVE_KEEPS; });
    if (std::any_of(_grooves.begin(), _grooves.end(),
            [&](const Groove& groove) { return groove.place.distance(place) < GROOVE_GAP * size; }))
        return false;
    _grooves.push_back({place, now});
    return true;
}

void SnowTracks::_spot(Vector3 near, float diameter, float window)
{
    Vector3 place;
    if (!_ground(near, window, window, place))
        return;
    const double angle = _random.real(0, TAU);
    const float size = diameter / 0.84f; // the disc fills that much of its square
    _mark(_bare, place, {static_cast<float>(std::cos(angle)), 0, static_cast<float>(std::sin(angle))}, size, size, SPOT,
        1);
}

void SnowTracks::shot(const Node& near, Vector3 from, Vector3 to)
{
    auto* tracks = world_of(near).part<SnowTracks>();
    if (!tracks || !tracks->holds())
        return;
    const Vector3 ahead = normalized(to - from) * 0.3f;
    if (const RayHit hit = physics(near).ray(to - ahead, to + ahead, GROUND); hit && hit.normal.y > 0.7f)
        tracks->_spot(hit.point, 0.03f, 0.25f);
}

void SnowTracks::grenade(const Node& near, Vector3 point)
{
    if (auto* tracks = world_of(near).part<SnowTracks>(); tracks && tracks->holds())
        tracks->_blast(point);
}

// A bare middle and broken lines that run outwards from it, shorter where something stands in their way.
void SnowTracks::_blast(Vector3 point)
{
    constexpr int LINES = 42;
    auto between = [this](double from, double to) { return static_cast<float>(_random.real(from, to)); };
    Vector3 middle;
    if (!_ground(point, 0.5f, 1.5f, middle))
        return;
    _spot(middle, 0.4f, 0.2f);
    for (int i = 0; i < LINES; ++i) {
        const double angle = (i + _random.real(-0.5, 0.5)) * TAU / LINES;
        const Vector3 out{static_cast<float>(std::cos(angle)), 0, static_cast<float>(std::sin(angle))};
        float reach = 1.2f + 2.8f * static_cast<float>(std::pow(_random.share(), 1.6));
        const Vector3 start = middle + UP * 0.3f;
        if (const RayHit wall = physics(*this).ray(start, start + out * reach, GROUND))
            reach = std::max(reach * wall.share - 0.1f, 0.0f);
        for (float at = 0.22f + between(0, 0.2); at < reach;) {
            const float piece = std::min(between(0.12, 0.5), reach - at), centre = at + piece / 2;
            Vector3 place;
            const Vector3 aside = cross(out, UP) * between(-0.006, 0.006);
            if (piece >= 0.05f && _ground(middle + out * centre + aside, 0.8f, 1.2f, place)) {
                const Vector3 along = normalized(out + cross(out, UP) * between(-0.014, 0.014));
                _mark(_bare, place, along, 0.03f / 0.76f * between(0.7, 1.15), piece, CUT,
                    (1 - 0.65 * centre / reach) * _random.real(0.65, 1));
            }
            at += piece + (_random.chance(0.25) ? between(0.4, 0.8) : between(0.03, 0.25));
        }
    }
}
