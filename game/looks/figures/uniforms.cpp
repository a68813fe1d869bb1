#include "game/looks/figures/uniforms.h"

#include "files/content.h"
#include "game/looks/figures/classic_models.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/texture.h"

static constexpr const char* NAMES[] = {"Olivgrün", "Schwarz", "Woodland-Tarn"};
static constexpr const char* CAMO_TEXTURE = "characters/rig/tarn_woodland.png";
static constexpr Color OLIVE_COLOR{0.27, 0.31, 0.17}, BLACK_COLOR{0.26, 0.26, 0.29};
static constexpr double DARK_FACTOR = 0.55;

const char* Uniforms::uniform_name(int uniform) { return NAMES[clamp(uniform, 0, COUNT - 1)]; }

Shared<Material> Uniforms::material(int uniform, bool is_dark)
{
    const double factor = is_dark ? DARK_FACTOR : 1;
    auto material = share<Material>();
    material->roughness = 0.9f;
    Color color = uniform == BLACK ? BLACK_COLOR : OLIVE_COLOR;
    if (uniform >= CAMO_WOODLAND && has_content(CAMO_TEXTURE)) {
        material->picture = Texture::load(CAMO_TEXTURE);
        material->mapping = Material::FROM_OWN_AXES;
        material->repeats_per_metre = 1.5f;
        color = WHITE;
    }
    material->albedo = {color.r * factor, color.g * factor, color.b * factor};
    return material;
}

void Uniforms::apply(Node& model, int uniform)
{
    ClassicModels::recolor(model, {{"Uniform", material(uniform, false)}, {"Uniform_dunkel", material(uniform, true)}});
}
