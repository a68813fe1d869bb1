#include "game/looks/clothing/outfit.h"

#include "game/looks/clothing/robe.h"
#include "game/looks/clothing/robe_shape.h"
#include "game/looks/clothing/robe_styles.h"
#include "math/scalar.h"
#include "models/simplify.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Color LINEN{0.86, 0.82, 0.72}, CREAM{0.9, 0.87, 0.78}, BRASS{0.62, 0.48, 0.2};

struct Style {
    Color shirt, vest, legs; // legs: trousers or skirt
    Color over;              // men: the coat, clear when they have none; women: the apron
};
constexpr Style MEN[] = {
    {LINEN, {0.3, 0.19, 0.11}, {0.2, 0.23, 0.14}, CLEAR},
    {{0.74, 0.7, 0.62}, {0.24, 0.28, 0.33}, {0.34, 0.25, 0.17}, CLEAR},
    {CREAM, {0.72, 0.66, 0.5}, {0.13, 0.16, 0.24}, {0.1, 0.17, 0.34}},
    {CREAM, {0.6, 0.55, 0.45}, {0.2, 0.17, 0.16}, {0.34, 0.07, 0.1}},
    {CREAM, {0.66, 0.58, 0.38}, {0.18, 0.19, 0.15}, {0.1, 0.24, 0.15}},
};
constexpr Style WOMEN[] = {
    {LINEN, {0.17, 0.24, 0.16}, {0.42, 0.2, 0.13}, CREAM},
    {LINEN, {0.45, 0.22, 0.12}, {0.3, 0.32, 0.2}, {0.62, 0.7, 0.74}},
    {CREAM, {0.1, 0.17, 0.34}, {0.14, 0.22, 0.42}, CREAM},
    {CREAM, {0.34, 0.07, 0.1}, {0.42, 0.1, 0.14}, CREAM},
    {CREAM, {0.1, 0.24, 0.15}, {0.13, 0.31, 0.2}, CREAM},
};
constexpr BootColors LEATHER{{0.23, 0.14, 0.08}, {0.27, 0.17, 0.1}, {0.1, 0.07, 0.05}, {0.12, 0.08, 0.05}};

Garment colored(Garment cloth, Color color)
{
    std::fill(cloth.surface.colors.begin(), cloth.surface.colors.end(), ByteColor(color));
    return cloth;
}

Garment cut_vest(const BodyMesh& body, float bottom)
{
    return cut_from(body,
        {[bottom](const BodyMesh&, Vector3 p, BodyPart part) { // behind, it reaches up to the collar
             if (p.z < -0.03f && std::fabs(p.x) < 0.1f)
                 return is_vest({0.07f, p.y, p.z}, part == BodyPart::NECK ? BodyPart::SPINE : part) && p.y >= bottom;
             return is_vest(p, part) && p.y >= bottom;
         },
            [](const BodyMesh&, Vector3, BodyPart) { return 0.016f; }, BodyMesh::SHIRT, 0.006f});
}

// Buttons, or the laces of a bodice, lying on the cloth.
Surface make_fastening(const Surface& vest, bool is_laced, Color color)
{
    auto on_cloth = [&vest](float x, float y) {
        float nearest = 1e9f, z = 0;
        for (Vector3 p : vest.places)
            if (const float away = (p.x - x) * (p.x - x) + (p.y - y) * (p.y - y); p.z > 0 && away < nearest) {
                nearest = away;
                z = p.z;
            }
        return Vector3{x, y, z + 0.004f};
    };
    constexpr float HALF = 0.022f;
    Surface made;
    for (float y = 1.12f; y < 1.4f; y += is_laced ? 0.035f : 0.052f) {
        const Vector3 middle = on_cloth(0, y);
        if (is_laced)
            for (float side : {-HALF, HALF})
                for (float end : {-1.f, 1.f})
                    add_box(made, middle, on_cloth(side * end, y + 0.015f * end), 0.0025f, 0.002f, vest, true);
        else
            add_box(made, middle - Vector3{0, 0.007f, 0}, middle + Vector3{0, 0.007f, 0}, 0.007f, 0.003f, vest, true);
    }
    made.colors.resize(made.places.size(), ByteColor(color));
    return made;
}

} // namespace

Outfit make_outfit(const BodyMesh& body, int outfit)
{
    outfit = clamp(outfit, 0, int(std::size(MEN)) - 1);
    const Style& style = (body.is_male ? MEN : WOMEN)[outfit];
    Outfit made;
    made.boots = LEATHER;
    if (body.is_male && style.over != CLEAR) {
        Robe coat = make_robe(body,
            {.is_open = true,
                .base = style.over,
                .trim = style.over.darkened(0.25),
                .collar = style.over.darkened(0.25),
                .belt = CLEAR,
                .inner = style.vest,
                .hem = 0.55f,
                .radius = 0.25f,
                .strides = true,
                .has_collar = false});
        for (int i : {0, 1}) {
            made.far_loose[i] = std::move(coat.far_skirts[i]);
            made.far_loose[i].add(simplified(coat.trims, 20, i ? 0.018f : 0.009f, nullptr, true), {});
        }
        made.loose = std::move(coat.trims);
        made.loose.add(coat.skirt, {});
        made.layers.push_back(std::move(coat.coat));
    }
    Garment vest = colored(cut_vest(body, body.is_male ? 0.86f : 1.0199f), style.vest);
    made.loose.add(make_fastening(vest.surface, !body.is_male, body.is_male ? BRASS : CREAM), {});
    if (body.is_male && style.over != CLEAR) // its back is below the coat, also where coarse cloth lets it through
        for (std::size_t i = 0; i < vest.surface.places.size(); ++i)
            if (vest.surface.places[i].z < 0.02f)
                vest.surface.colors[i] = style.over;
    made.layers.push_back(std::move(vest));
    made.layers.push_back(colored(cut_shirt(body, true), style.shirt));
    if (body.is_male) {
        made.layers.push_back(colored(cut_trousers(body, false), style.legs));
        return made;
    }
    made.hem = 0.13f;
    const SkirtShape skirt(body, 1.08f, made.hem, 0.36f, 0.035f, false, true);
    auto closed = [](float) { return 0.f; };
    made.loose.add(skirt.cloth(closed, style.legs), {});
    made.loose.add(skirt.apron(0.17f, 1, 16, style.over), {});
    for (int i : {0, 1}) {
        made.far_loose[i] = skirt.cloth(closed, style.legs, FAR_SKIRTS[i]);
        made.far_loose[i].add(skirt.apron(0.17f, 1, 16, style.over, FAR_SKIRTS[i]), {});
    }
    return made;
}
