#include "game/looks/figures/look_colors.h"

#include "base/hsv.h"
#include "game/looks/clothing/body_mesh.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/texture.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <tuple>

Color written_color(const std::string& digits)
{
    return hex(static_cast<unsigned>(std::strtoul(digits.c_str(), nullptr, 16)));
}

Color skin_base(bool is_male)
{
    static Color means[2];
    static bool is_known[2];
    const BodyMesh* body = BodyMesh::of(is_male ? "m" : "w");
    if (is_known[is_male] || !body)
        return body ? means[is_male] : Color{0.8, 0.58, 0.45};
    double sum[3] = {}, count = 0;
    for (const Color c : body->surface.colors) {
        const double high = std::max({c.r, c.g, c.b}), low = std::min({c.r, c.g, c.b});
        const bool is_skin = high > 0.35 && (high - low) / high > 0.2 && (high - low) / high < 0.7 && c.r == high;
        if (!is_skin)
            continue;
        sum[0] += c.r, sum[1] += c.g, sum[2] += c.b;
        ++count;
    }
    means[is_male] = count > 20 ? Color{sum[0] / count, sum[1] / count, sum[2] / count} : Color{0.8, 0.58, 0.45};
    is_known[is_male] = true;
    return means[is_male];
}

Color skin_tint(const Record& look, bool is_male)
{
    const std::string wanted = look.text("skincol");
    if (wanted.empty())
        return WHITE;
    const Color from = skin_base(is_male), to = written_color(wanted);
    auto channel = [](float a, float b) { return clamp(a / std::max(b, 0.05f), 0.f, 3.f); };
    return {channel(to.r, from.r), channel(to.g, from.g), channel(to.b, from.b)};
}

// Hair shines in a band across its strands, which run down over the head, and not in spots.
static const SurfaceHook STRANDS{"hair", "", R"(
uniform vec4 m_gloss;
void surface(inout Surface s)
{
    vec3 along = normalize(s.normal * s.normal.y - vec3(0.0, 1.0, 0.0) + vec3(0.001, 0.0, 0.0));
    vec3 half_way = normalize(normalize(camera.xyz - v_place) + normalize(sun_direction.xyz + vec3(0.0, 0.6, 0.0)));
    float strand = texture(t_albedo, v_texture * vec2(2.7, 1.0)).g - 0.75;
    float across = dot(along, half_way) + strand * 1.1;
    float shine = exp(-across * across * 22.0);
    float glance = shine * m_gloss.x;
    s.albedo = s.albedo * (0.82 + 0.75 * glance) + 0.018 * glance;
    s.albedo *= 1.0 + 3.2 * (1.0 - v_color.g); // not as dark there as from afar
    // The hairline: corners are darker towards it. Single strands end there, no edge.
    s.alpha = (v_color.g - m_gloss.y) * 1.9 + 0.5 + strand * 2.2;
    s.alpha = min(s.alpha, (v_local.y - m_gloss.z) * 22.0 + 0.35 + strand * 2.5); // nor are tips cut straight
})"};

Shared<Material> hair_material(const Shared<Material>& own, Color color, bool is_shaved, float tips)
{
    static std::map<std::tuple<const Material*, bool, float>, Shared<Material>> materials;
    const Shared<Material> dyed = tinted(own, color, true);
    Shared<Material>& material = materials[{dyed.get(), is_shaved, tips}];
    if (!material) {
        material = share<Material>(*dyed);
        material->hook = &STRANDS;
        material->blend = Material::CUT_OUT;
        material->set("m_gloss", is_shaved ? 0.15f : 1, is_shaved ? 0.8f : 0.57f, tips);
    }
    return material;
}

Shared<Material> tinted(const Shared<Material>& own, Color tint, bool by_corner)
{
    static std::map<std::string, Shared<Material>> materials;
    char key[80];
    std::snprintf(
        key, sizeof key, "%p %.3f %.3f %.3f %d", static_cast<void*>(own.get()), tint.r, tint.g, tint.b, int(by_corner));
    Shared<Material>& material = materials[key];
    if (!material) {
        material = own ? share<Material>(*own) : share<Material>();
        material->albedo = tint;
        material->uses_vertex_colors = by_corner; // the skin's are for far away
    }
    return material;
}

Shared<Material> eyes_of(const Shared<Material>& own, const std::string& wanted)
{
    static std::map<std::pair<const Material*, std::string>, Shared<Material>> materials;
    Shared<Material>& material = materials[{own.get(), wanted}];
    if (material)
        return material;
    material = share<Material>(*own);
    if (!own->picture || wanted.empty())
        return material;
    const Hsv iris = Hsv::of(written_color(wanted));
    Pixels pixels = own->picture->pixels();
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            const Color before = pixels.at(x, y);
            const Hsv old = Hsv::of(before);
            if (old.saturation <= 0.25)
                continue;
            const Hsv renewed{iris.hue, clamp(std::max(iris.saturation, 0.15) * old.saturation / 0.6, 0.0, 1.0),
                clamp(old.value * (0.5 + iris.value), 0.0, 1.0)};
            pixels.set(x, y, renewed.color().alpha(before.a));
        }
    material->picture = share<Texture>(std::move(pixels));
    material->picture->is_only_shown = material->picture->is_rich = true;
    return material;
}
