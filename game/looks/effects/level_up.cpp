/*
 * Celebrates a new level with a column of light, rising sparks, a spreading ring and a lamp. They
 * all hang below one glow node on the figure, so they follow it and vanish together. A single
 * tween of 3.8 seconds animates column, ring and lamp and finally removes the glow.
 */
#include "game/looks/effects/effect_kit.h"
#include "game/looks/effects/effects.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/particles.h"
#include "scene/tree.h"

// Up and down again: `full` from the first time to the second.
static double swell(double t, double risen, double sinks, double gone)
{
    // With 0.25, 0.9 and 3.3, a `t` of 2.1 gives 1 - 1.2 / 2.4 = 0.5. Past `gone` it stays at 0.
    return t < risen ? t / risen : t < sinks ? 1 : std::max(0.0, 1 - (t - sinks) / (gone - sinks));
}

void Effects::level_up(Node& figure, Color color, bool is_own)
{
    if (!figure.has_display() || !figure.is_in_world())
        return;
    EffectKit& kit = figure.tree().keep<EffectKit>();
    const Color gold = color.mixed({1.0, 0.88, 0.4}, 0.55);
    Node3D& glow = figure.add<Node3D>("LevelUpGlow");

    MeshInstance& column = glow.add<MeshInstance>("Saeule", share<Mesh>(make_cylinder(0.75f, 0.55f, 9, 24, false)));
    column.position.y = 4.5f;
    column.material = kit.column;
    column.tint = gold;
    column.opacity = 0;
    column.shadow = Visual::NONE;
    // The player's own figure gets no column, and a weaker lamp further down.
    column.is_shown = !is_own;

    auto sparks = make<Particles>("Funken", 70, 2.2);
    sparks->is_one_shot = true;
    sparks->explosiveness = 0.25f;
    sparks->space = Particles::WITH_NODE;
    sparks->from = {.shape = Particles::RING, .radius = 0.9f, .inner = 0.2f, .height = 0.1f};
    sparks->spread = static_cast<float>(radians(8));
    sparks->speed = {2.0f, 4.2f};
    sparks->size = {0.5f, 1.0f};
    sparks->plate = {0.18, 0.18};
    sparks->material = kit.glow;
    sparks->tint = gold;
    glow.adopt(std::move(sparks));

    MeshInstance& ring = glow.add<MeshInstance>("Ring", share<Mesh>(make_torus(0.85f, 1, 32, 4)));
    ring.position.y = 0.08f;
    ring.material = kit.light;
    ring.tint = gold;
    ring.shadow = Visual::NONE;

    PointLight& light = glow.add<PointLight>("Licht");
    light.position.y = 1.2f;
    light.color = gold;
    light.range = 9;

    constexpr double LENGTH = 3.8;
    glow.tween(LENGTH, [=, &glow, &column, &ring, &light](double share) {
        // The ring is done after 1.4 seconds and starts fast: at 0.7, `wide` is 0.5 but `eased` is
        // 0.75, so its size is already 1.9 of 2.4.
        const double t = share * LENGTH, wide = std::min(t / 1.4, 1.0), eased = 1 - (1 - wide) * (1 - wide);
        column.opacity = static_cast<float>(swell(t, 0.25, 0.9, 3.3));
        const float size = static_cast<float>(mix(0.4, 2.4, eased));
        ring.scale = {size, 0.04f, size};
        ring.opacity = static_cast<float>(0.9 * (1 - wide));
        light.energy = static_cast<float>((is_own ? 1.2 : 3.5) * swell(t, 0.25, 0.9, 2.9));
        // Column and lamp are dark by 3.3 and 2.9 seconds, so nothing visible is cut off here.
        if (share == 1)
            glow.remove();
    });
}
