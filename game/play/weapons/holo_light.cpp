#include "game/play/weapons/holo_light.h"

#include "base/letters.h"
#include "game/looks/clothing/holo_generator.h"
#include "game/looks/effects/shock_effects.h"
#include "game/play/items/item_catalog.h"
#include "math/scalar.h"
#include "render/light.h"
#include "render/render_settings.h"
#include "scene/tree.h"

#include <algorithm>

constexpr float BALL_SIZE = 2, BALL_SPEED = 300; // as fast as what it accompanies
constexpr float OWN_BEGINS = 8;                  // metres ahead
constexpr int MOST_LIT_BALLS = 8;

static const Group<PointLight> LIT_BALLS{"hologram_lights"};

bool HoloLight::is_of_shock_kind(const Node& anywhere, const HoloGenerator& generator)
{
    return lower_case(trimmed(ItemCatalog::of(anywhere).type(generator.item).hologram)) == "schock";
}

bool HoloLight::shines(const Node& anywhere, const HoloGenerator& generator)
{
    const ItemCatalog& items = ItemCatalog::of(anywhere);
    return generator.is_on && is_of_shock_kind(anywhere, generator) && items.works_here(items.type(generator.item));
}

void HoloLight::follow_shot(Node& world, Vector3 from, Vector3 to, Color color, bool is_own)
{
    if (is_own) // ten flashes a second before one's own eyes blind and make some people ill, also those on the ground
        from += normalized(to - from) * std::min(OWN_BEGINS, from.distance(to));
    const float distance = from.distance(to);
    if (!world.has_display() || distance <= 0.01f)
        return;
    Node3D& ball = world.adopt(ShockEffects::build_ball(color, false, BALL_SIZE));
    PointLight& light = *ball.find<PointLight>();
    if (!is_own && world.count(LIT_BALLS) < MOST_LIT_BALLS
        && world.tree().keep<RenderSettings>().quality != RenderSettings::LOW) {
        light.join(LIT_BALLS);
        light.energy = 2;
        light.range = 6;
    } else {
        light.remove();
    }
    ball.position = from;
    ball.tween(distance / BALL_SPEED, [&ball, from, to](double share) {
        ball.position = mix(from, to, static_cast<float>(share));
        if (share == 1)
            ball.remove();
    });
}
