/*
 * Draws a health bar on one plate, with fill, background and rim worked out in a surface hook. The
 * constructor gives each bar its own material, so that colours and share can differ from bar to
 * bar. set_share() clamps the value, picks a colour if none is given, and touches the material
 * only when something changed.
 */
#include "game/looks/effects/hp_bar.h"

#include "game/core/map_profile.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"

#include <cmath>

constexpr Color GREEN{0.25, 0.85, 0.3}, YELLOW{0.95, 0.8, 0.2}, RED{0.95, 0.25, 0.2};

static const SurfaceHook BAR{"hp_bar", "", R"(
uniform vec4 share;
uniform vec4 fill_color;
uniform vec4 back_color;
uniform vec4 rim; // as shares of width and height
void surface(inout Surface s)
{
    vec2 at = (v_texture - rim.xy) / (1.0 - 2.0 * rim.xy);
    bool is_inside = at == clamp(at, 0.0, 1.0);
    float fill = is_inside && at.x <= share.x ? fill_color.a : 0.0;
    s.albedo = is_inside ? mix(back_color.rgb, fill_color.rgb, fill) : vec3(0.0);
    s.alpha = mix(back_color.a, 1.0, fill);
})"};

HpBar::HpBar(float width, float height) : MeshInstance("HpBar", share<Mesh>(make_plate(width, height)))
{
    material = share<Material>();
    material->is_unshaded = true;
    material->blend = Material::ALPHA;
    material->facing = Material::TO_CAMERA;
    material->hook = &BAR;
    shadow = NONE;
    material->set("back_color", Color{0.12, 0, 0, 0.75});
    // The plate is much wider than high, so the shares differ to give a rim of similar thickness:
    // at the default size 0.033 at the sides and about 0.025 above and below.
    material->set("rim", 0.03f, 0.18f);
    set_share(1);
}

void HpBar::make_plain()
{
    material->set("back_color", Color{0.05, 0.05, 0.05, 0.85});
    material->set("rim", 0);
}

bool HpBar::enabled(const Node& node) { return map_profile(node).shows_damage() && node.has_display(); }

void HpBar::set_share(double share) { set_share(share, share > 0.5 ? GREEN : share > 0.25 ? YELLOW : RED); }

void HpBar::set_share(double share, Color color)
{
    share = clamp(share, 0.0, 1.0);
    // `_share` starts at -1, so the constructor's first call gets past this.
    if (std::fabs(share - _share) < 1e-5 && color == _color)
        return;
    _share = share;
    _color = color;
    material->set("share", static_cast<float>(share));
    material->set("fill_color", color);
}
