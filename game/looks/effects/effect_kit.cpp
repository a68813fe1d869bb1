#include "game/looks/effects/effect_kit.h"

#include "models/shapes.h"
#include "models/texture.h"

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
// beginning it fades in, or one would see a pipe. It covers what is behind it: added to it, it would drown in daylight.
static const SurfaceHook BEAM{"beam", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec4 middle = vec4(0.0, 0.0, local.z, 1.0);
    vec3 axis = vec3(dot(i_row0, middle), dot(i_row1, middle), dot(i_row2, middle));
    world = axis + (world - axis) * max(1.0, 0.0009 * distance(axis, camera.xyz) / distance(world, axis));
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
    , streak(additive(streak_picture))
    , column(additive(nullptr))
    , plain(share<Material>())
    , see_through(share<Material>())
    , beam(share<Material>())
    , plate(share<Mesh>(make_plate(1, 1)))
    , ball(share<Mesh>(make_sphere(1, 8, 6)))
{
    glow->facing = Material::TO_CAMERA;
    column->hook = &COLUMN;
    plain->is_unshaded = true;
    see_through->is_unshaded = true;
    see_through->blend = Material::ALPHA;
    beam->is_unshaded = true;
    beam->blend = Material::ALPHA;
    beam->hook = &BEAM;
    Surface lying;
    lying.add(make_cylinder(1, 0.17f, 1, 6, false), Transform::of({0, 0, 0.5f}, {1.5707964f, 0, 0}));
    cone = share<Mesh>(std::move(lying));
    Surface round;
    round.add(make_cylinder(1, 1, 1, 12, false), Transform::of({}, {1.5707964f, 0, 0}));
    tube = share<Mesh>(std::move(round));
}
