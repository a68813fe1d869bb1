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
void surface(inout Surface s)
{
    vec2 at = v_texture;
    bool is_inside = at.x > 0.03 && at.x < 0.97 && at.y > 0.18 && at.y < 0.82;
    bool is_full = (at.x - 0.03) / 0.94 <= share.x;
    s.albedo = !is_inside ? vec3(0.0) : is_full ? fill_color.rgb : vec3(0.014, 0.0, 0.0);
    s.alpha = is_inside && is_full ? 1.0 : 0.75;
})"};

HpBar::HpBar(float width, float height) : MeshInstance("HpBar", share<Mesh>(make_plate(width, height)))
{
    material = share<Material>();
    material->is_unshaded = true;
    material->blend = Material::ALPHA;
    material->facing = Material::TO_CAMERA;
    material->hook = &BAR;
    shadow = NONE;
    set_share(1);
}

bool HpBar::enabled(const Node& node) { return map_profile(node).shows_damage() && node.has_display(); }

void HpBar::set_share(double share) { set_share(share, share > 0.5 ? GREEN : share > 0.25 ? YELLOW : RED); }

void HpBar::set_share(double share, Color color)
{
    share = clamp(share, 0.0, 1.0);
    if (std::fabs(share - _share) < 1e-5 && color == _color)
        return;
    _share = share;
    _color = color;
    material->set("share", static_cast<float>(share));
    material->set("fill_color", color);
}
