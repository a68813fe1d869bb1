#include "game/looks/effects/effect_kit.h"

#include "game/core/layers.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "physics/physics_world.h"
#include "render/particles.h"
#include "scene/tree.h"

#include <algorithm>

// Brighter towards the viewer, too; bands run upwards.
static const SurfaceHook COLUMN{"column", "", R"(
void surface(inout Surface s)
{
    float height = 1.0 - v_texture.y;
    float rim = pow(abs(dot(normalize(v_normal), normalize(camera.xyz - v_place))), 1.2);
    float bands = 0.85 + 0.15 * sin(40.0 * height - 9.0 * seconds());
    s.albedo *= 1.8;
    s.alpha = clamp(pow(1.0 - height, 1.1) * (0.25 + 0.75 * rim) * bands, 0.0, 1.0);
})"};

// Far away it keeps the width of a pixel. Seen along its length, as by its shooter, it shines as from the side. At its
// beginning it fades in, or one would see a pipe.
static const SurfaceHook BEAM{"beam", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec4 middle = vec4(0.0, 0.0, local.z, 1.0);
    vec3 axis = vec3(dot(i_row0, middle), dot(i_row1, middle), dot(i_row2, middle));
    world = axis + (world - axis) * max(1.0, 1.5 * lens.y / picture.y * distance(axis, camera.xyz) / distance(world, axis));
})",
    R"(
void surface(inout Surface s)
{
    vec3 to_eye = camera.xyz - v_place;
    vec3 across = normalize(to_eye - v_numbers.xyz * dot(to_eye, v_numbers.xyz));
    float facing = clamp(dot(normalize(v_normal), across), 0.0, 1.0);
    s.emission = 0.4 * s.albedo;
    s.alpha *= facing * facing * smoothstep(0.0, 0.35, (0.5 - v_local.z) * v_numbers.w);
})"};

// Ragged and round: each puff is turned by its own angle, boils a little while it grows, and is lit as a ball.
static constexpr const char* PUFF = R"(
float puff(float boil, out vec2 place)
{
    float turn = 6.28 * v_numbers.y + boil * v_numbers.x * (v_numbers.y - 0.5);
    place = v_texture - 0.5;
    vec2 p = mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * place;
    vec2 own = vec2(v_numbers.y * 7.0, v_numbers.z * 0.37);
    float rags = 0.6 * noise(p * 0.45 + own).x + 0.4 * noise(p * 1.1 - own).z;
    return 1.0 - 2.0 * length(place) - 0.9 * (rags - 0.35);
}
)";

static const std::string SMOKE_TEXT = std::string(PUFF) + R"(
void surface(inout Surface s)
{
    vec2 p;
    s.alpha *= smoothstep(0.0, 0.45, puff(2.0, p));
    float ahead = sqrt(max(1.0 - 4.0 * dot(p, p), 0.05));
    vec3 round = camera_right.xyz * (2.0 * p.x) - camera_up.xyz * (2.0 * p.y) - camera_forward.xyz * ahead;
    s.normal = normalize(round + vec3(0.0, 0.9, 0.0));
})";
static const SurfaceHook SMOKE{"smoke_puff", "", SMOKE_TEXT.c_str()};

// Shines in its own colour, so many times brighter than the screen's as its first number says.
static const SurfaceHook HOT{"hot", "", R"(
void surface(inout Surface s)
{
    s.emission = v_numbers.x * s.albedo;
})"};

static Shared<Material> additive(const Shared<Texture>& picture)
{
    auto material = share<Material>();
    material->picture = picture;
    material->blend = Material::ADD;
    material->sides = Material::BOTH;
    material->is_unshaded = true;
    material->receives_shadows = false;
    return material;
}

// White, more and more opaque from the bottom to the top.
static Shared<Texture> streak()
{
    Pixels pixels(4, 64);
    for (int y = 0; y < pixels.height; ++y) {
        const double height = 1 - y / 63.0;
        const double alpha = height < 0.7 ? 0.55 * height / 0.7 : 0.55 + 0.45 * (height - 0.7) / 0.3;
        pixels.fill(0, y, pixels.width, 1, WHITE.alpha(alpha));
    }
    return share<Texture>(std::move(pixels));
}

EffectKit::EffectKit()
    : glow_picture(Texture::radial(64, {{0, 1}, {0.22f, 0.3f}, {1, 0}}))
    , streak_picture(::streak())
    , glow(additive(glow_picture))
    , halo(additive(Texture::radial(64, {{0, 1}, {0.3f, 0.5f}, {1, 0}})))
    , streak(additive(streak_picture))
    , column(additive(nullptr))
    , light(additive(nullptr))
    , plain(share<Material>())
    , see_through(share<Material>())
    , beam(share<Material>())
    , beam_glow(share<Material>())
    , hot(share<Material>())
    , smoke(share<Material>())
    , plate(share<Mesh>(make_plate(1, 1)))
    , ball(share<Mesh>(make_sphere(1, 8, 6)))
{
    glow->facing = halo->facing = Material::TO_CAMERA;
    column->hook = &COLUMN;
    plain->is_unshaded = true;
    see_through->is_unshaded = true;
    see_through->blend = Material::ALPHA;
    beam->is_unshaded = true;
    beam->blend = Material::ALPHA;
    beam->hook = &BEAM;
    *beam_glow = *beam;
    beam_glow->blend = Material::ADD;
    streak->hook = &HOT;
    hot->is_unshaded = true;
    hot->hook = &HOT;
    smoke->blend = Material::ALPHA;
    smoke->facing = Material::TO_CAMERA;
    smoke->receives_shadows = false;
    smoke->roughness = 1;
    smoke->hook = &SMOKE;
    smoke->switches = "ROUND_PLATE=2.5";
    Surface lying;
    lying.add(make_cylinder(1, 0.17f, 1, 6, false), Transform::of({0, 0, 0.5f}, {1.5707964f, 0, 0}));
    cone = share<Mesh>(std::move(lying));
    Surface round;
    round.add(make_cylinder(1, 1, 1, 12, false), Transform::of({}, {1.5707964f, 0, 0}));
    tube = share<Mesh>(std::move(round));
}

void EffectKit::smoke_from(const Node3D& source, Particles& puffs)
{
    constexpr float ABOVE = 1.5f, REACH = 12; // below the ceiling, and down from a roof
    puffs.material = source.tree().keep<EffectKit>().smoke;
    puffs.ground = [&source](Vector3 place) {
        place.y = std::max(place.y, source.world_position().y + ABOVE);
        return place.y - REACH * physics(source).ray(place, place - UP * REACH, WORLD).share;
    };
}
