/*
 * Builds short-lived electric effects from additive meshes and point lights. beam(), spark() and
 * blast() add their parts below the given parent and start tweens that remove them at the end, so
 * the caller keeps nothing. build_ball() instead hands over a node that lasts as long as its owner
 * wants and fills itself once it enters the tree. Materials and meshes come from EffectKit and
 * ShockKit, which the tree keeps for all effects, so tint, scale and opacity are set on the single
 * part, not on the material.
 */
#include "game/looks/effects/shock_effects.h"

#include "audio/sound_player_3d.h"
#include "game/core/sound/sfx.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/effect_kit.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <cmath>

namespace {

constexpr double BEAM_FADE = 0.35, SPARK_TIME = 0.3, BLAST_TIME = 0.6;
constexpr float GLOW_RADIUS = 0.05f, CORE_RADIUS = 0.018f, BALL_RADIUS = 0.12f, BALL_HALO = 0.5f;
constexpr double BLAST_HEARING = 300, BALL_HEARING = 120;

constexpr Color light_of(Color color) { return color.mixed(WHITE, 0.55); }

// Fetched with keep(), so that one set of materials and one sphere serve the whole tree. The
// sphere has radius 1, which makes a part's scale its radius.
struct ShockKit {
    ShockKit() : shell(share<Material>()), halo(share<Material>()), sphere(share<Mesh>(make_sphere(1, 32, 16)))
    {
        for (Material* material : {shell.get(), halo.get()}) {
            material->blend = Material::ADD;
            material->is_unshaded = true;
        }
        shell->sides = Material::BACK;
        halo->facing = Material::TO_CAMERA;
        halo->picture = Texture::radial(64, {{0, 1}, {0.35f, 0.45f}, {1, 0}});
        // A copy, so the switch below leaves `halo` alone. It has to come after blend, facing and
        // picture are set, or it would lack them.
        flash = share<Material>(*halo);
        flash->switches = "ROUND_PLATE=4.0";
    }
    Shared<Material> shell, halo, flash;
    Shared<Mesh> sphere;
};

Vector3 cube(double size) { return Vector3{1, 1, 1} * static_cast<float>(size); }

MeshInstance& add_part(
    Node& parent, const Shared<Mesh>& mesh, const Shared<Material>& material, Color color, double size)
{
    auto part = make<MeshInstance>("Licht", mesh);
    part->material = material;
    part->tint = color;
    part->shadow = Visual::NONE;
    part->scale = cube(size);
    return parent.adopt(std::move(part));
}

PointLight& add_light(Node& parent, Color color, float energy, float range)
{
    auto light = make<PointLight>("Schein");
    light->color = color;
    light->energy = energy;
    light->range = range;
    return parent.adopt(std::move(light));
}

} // namespace

void ShockEffects::beam(Node& parent, Vector3 from, Vector3 to, Color color)
{
    // Ends that nearly coincide give no usable direction for the tubes.
    const float length = from.distance(to);
    if (!parent.has_display() || length < 0.05f)
        return;
    const EffectKit& kit = parent.tree().keep<EffectKit>();
    const Vector3 way = normalized(to - from);
    const auto add = [&](float radius, const Shared<Material>& material, Color tint) {
        MeshInstance& tube = add_part(parent, kit.tube, material, tint, 1);
        tube.set_local(Transform::looking((from + to) * 0.5f, to));
        // The tube sits at the middle and is stretched along its z axis, so its length is that of
        // the beam. The tween narrows it to half its radius but has to repeat the full length,
        // since it sets the whole scale.
        tube.scale = {radius, radius, length};
        tube.numbers = {way.x, way.y, way.z, length};
        tube.tween(BEAM_FADE, [&tube, radius, length](double share) {
            const float width = radius * static_cast<float>(1 - 0.5 * share);
            tube.scale = {width, width, length};
            tube.opacity = static_cast<float>(1 - share);
            if (share == 1)
                tube.remove();
        });
    };
    add(GLOW_RADIUS, kit.beam_glow, color.alpha(0.8));
    add(CORE_RADIUS, kit.beam, light_of(color).mixed(WHITE, 0.6));
}

void ShockEffects::spark(Node& parent, Vector3 point, Color color)
{
    if (!parent.has_display())
        return;
    const EffectKit& kit = parent.tree().keep<EffectKit>();
    MeshInstance& halo = add_part(parent, kit.plate, parent.tree().keep<ShockKit>().halo, light_of(color), 0.6);
    halo.position = point;
    // The light hangs below the halo, so it needs no position of its own and goes when the halo is
    // removed.
    PointLight& light = add_light(halo, color, 3, 5);
    halo.tween(SPARK_TIME, [&halo, &light](double share) {
        halo.scale = cube(0.6 * (1 + share));
        light.energy = static_cast<float>(3 * (1 - share));
        if (share == 1)
            halo.remove();
    });
}

Owned<Node3D> ShockEffects::build_ball(Color color, bool hums, float size)
{
    struct Ball : Node3D {
        Ball(Color color, bool hums, float size) : Node3D("Schockball"), color(color), hums(hums), size(size) {}
        // The parts are built here and not in the constructor, because both kits come from the
        // tree, which the ball does not have until somebody adopts it.
        void ready() override
        {
            const EffectKit& kit = tree().keep<EffectKit>();
            const ShockKit& shock = tree().keep<ShockKit>();
            add_part(*this, shock.sphere, kit.hot, light_of(color), BALL_RADIUS * size).numbers = {4};
            add_part(*this, kit.plate, shock.halo, color.alpha(0.9), BALL_HALO * size);
            // A second, paler halo at 0.45 of the size brightens the middle of the first, as both
            // add their light.
            add_part(*this, kit.plate, shock.halo, light_of(color), 0.45 * BALL_HALO * size);
            add_light(*this, color, BALL_LIGHT, 6 * size);
            if (!hums)
                return;
            SoundPlayer3D& hum = add<SoundPlayer3D>("Summen");
            hum.max_distance = BALL_HEARING;
            hum.level = -4;
            hum.play(SFX::of(*this).looping_stream("shock_ball_fly"));
        }
        const Color color;
        const bool hums;
        const float size;
    };
    return make<Ball>(color, hums, size);
}

void ShockEffects::blast(Node& parent, Vector3 point, ShockGun::Blast kind, Color color, float radius)
{
    const ShockGun::BlastNumbers& numbers = ShockGun::NUMBERS[kind];
    if (!parent.has_display())
        return;
    // Without a radius this is the real blast: size and sound come from the table for its kind.
    // The sound is played at the point and not by one of the parts, which are gone after 0.6
    // seconds.
    if (radius <= 0) {
        radius = numbers.radius;
        play_at(parent, numbers.sound, point, BLAST_HEARING, 6);
    }

    const ShockKit& shock = parent.tree().keep<ShockKit>();
    const EffectKit& kit = parent.tree().keep<EffectKit>();
    MeshInstance& shell = add_part(parent, shock.sphere, shock.shell, color, 0.3);
    MeshInstance& flash = add_part(parent, kit.plate, shock.flash, light_of(color), 1);
    PointLight& light = add_light(parent, color, 10, 1.4f * radius);
    shell.position = flash.position = light.position = point;
    // The flash keeps its proportion to the blast: 6 at the table's radius, 3 at half of it.
    const float flash_size = 6 * radius / numbers.radius;
    // The shell shoots out and then slows: at half time it has 0.875 of the radius, plus the 0.3
    // it began with. Shell, flash and light are siblings, and each tween touches only its own
    // part, so it does not matter which one is removed first.
    shell.tween(BLAST_TIME, [&shell, radius](double share) {
        shell.scale = cube(radius * (1 - std::pow(1 - share, 3)) + 0.3);
        shell.opacity = static_cast<float>(0.4 * (1 - share));
        if (share == 1)
            shell.remove();
    });
    flash.tween(BLAST_TIME, [&flash, flash_size](double share) {
        flash.scale = cube(flash_size * (1 + 2 * share));
        if (share == 1)
            flash.remove();
    });
    light.tween(BLAST_TIME, [&light](double share) {
        light.energy = static_cast<float>(10 * (1 - share));
        if (share == 1)
            light.remove();
    });
}
