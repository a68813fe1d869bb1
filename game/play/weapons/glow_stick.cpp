#include "game/play/weapons/glow_stick.h"

#include "base/value.h"
#include "game/core/bb_numbers.h"
#include "game/core/map_profile.h"
#include "game/looks/effects/carried_light.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <cmath>

constexpr double FLIGHT_TIME = 0.5, PICKUP_DELAY = 1, FADE_TIME = 60;
constexpr float PICKUP_RANGE = 2.5f;

const GlowStick::Light& GlowStick::light_on(const Node& anywhere)
{
    static constexpr Light OUTSIDE{1800, 300, 6, 25}, DUNGEON{7200, 1800, 9, 32};
    return map_profile(anywhere).is_dungeon() ? DUNGEON : OUTSIDE;
}

GlowStick::GlowStick(const Record& record)
    : Node3D(record.text("n"))
    , thrower_id(record.whole("by"))
    , team(record.whole("tm"))
    , _origin(record.vector("o", record.vector("p")))
    , _left(record.number("left", 1800))
    , _started(record.number("st"))
{
    join(GLOW_STICKS);
}

bool GlowStick::is_pickable() const { return _age >= PICKUP_DELAY && _age < _left; }

GlowStick* GlowStick::within_reach(const Node3D& of)
{
    GlowStick* nearest = nullptr;
    float reach = PICKUP_RANGE;
    for (GlowStick& stick : of.all(GLOW_STICKS)) {
        const Vector3 way = stick.position - of.position;
        if (!stick.is_pickable() || std::abs(way.y) > 2 || way.flat().length() >= reach)
            continue;
        reach = way.flat().length();
        nearest = &stick;
    }
    return nearest;
}

void GlowStick::ready()
{
    if (!has_display())
        return;
    const Color color = bb_color(team);
    auto material = share<Material>();
    material->albedo = color.darkened(0.3);
    material->emission = color;
    _tube = &add<MeshInstance>("Stab", share<Mesh>(make_cylinder(0.012f, 0.012f, 0.15f, 8)));
    _tube->material = material;
    _tube->shadow = Visual::NONE;
    _light = &add<PointLight>("Licht");
    _light->color = color;
    _light->range = light_on(*this).range;
    _light->energy = 0;
}

void GlowStick::step(double seconds)
{
    if ((_age += seconds) >= _left)
        remove();
}

void GlowStick::frame(double)
{
    if (!_tube)
        return;
    const float flown = static_cast<float>(std::min(_age / FLIGHT_TIME, 1.0));
    const Vector3 from = _origin - position, to = UP * 0.03f;
    _tube->position = from + (to - from) * flown + UP * (0.8f * std::sin(static_cast<float>(PI) * flown));
    _tube->rotation = {0, 7 * flown, static_cast<float>(PI / 2) + 3 * flown};

    const double ramp = std::min((_started + _age) / RAMP_TIME, 1.0);
    const float strength = static_cast<float>(ramp * std::clamp(remaining() / FADE_TIME, 0.0, 1.0));
    _tube->material->emission_energy = 0.2f + 10 * strength;
    const float energy = light_on(*this).energy;
    shine_softly(*_light, energy, strength, energy); // no face is near
    _light->position = _tube->position + UP * 0.4f;
}
