#include "game/looks/effects/vivianit.h"

#include "base/color_text.h"
#include "base/text.h"
#include "base/value.h"
#include "files/content.h"
#include "game/core/layers.h"
#include "game/looks/effects/carried_light.h"
#include "math/scalar.h"
#include "physics/physics_body.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr const char* MODEL = "objects/zeitreise/Vivianit.glb";
constexpr double FULL_EMISSION = 1.3, DAY_EMISSION = 0.35, FULL_LIGHT = 6, DAY_LIGHT = 0.2;

static double phase_of(const Record& object, double seed)
{
    const double turns = object.number("x") * 0.37 + object.number("z") * 0.61 + seed;
    return turns - std::floor(turns);
}

Owned<Vivianit> Vivianit::from_object(const Record& object, double phase_seed)
{
    return make<Vivianit>(object, phase_seed);
}

Vivianit::Vivianit(const Record& object, double phase_seed)
    : Node3D("Vivianit")
    , size(std::max(object.number("groesse", 0.4), 0.05))
    , color(color_of(object.text(object.has("farbe") ? "farbe" : "color"), hex(0x4db3ff)))
    , phase(phase_of(object, phase_seed))
    , _dimmest(clamp(object.number("hell_min", 0), 0.0, 100.0))
    , _brightest(clamp(object.number("hell_max", 100), 0.0, 100.0))
    , _period(std::max(object.number("periode", 6), 0.1))
{
}

void Vivianit::enter_world()
{
    if (child("Modell") || child("Kollision")) // it was only moved
        return;
    const Shared<const Model> model = has_content(MODEL) ? Model::load(MODEL) : nullptr;
    if (!model)
        return warn("Vivianit: Datei fehlt: %s", MODEL);
    if (blocks) {
        Triangles body;
        for (const Model::Part& part : model->parts)
            if (part.mesh)
                for (const Surface& surface : part.mesh->surfaces)
                    body.add({surface.places, {surface.indices.begin(), surface.indices.end()}},
                        Transform::of({}, {}, Vector3{1, 1, 1} * static_cast<float>(size)) * model->place_of(part));
        add<StaticBody>(Shape(body, Shape::OPEN), WORLD, "Kollision");
    }
    if (has_display())
        _show(*model);
}

void Vivianit::_show(const Model& model)
{
    const auto scale = static_cast<float>(size);
    Node3D& shown = adopt(build_model(model));
    shown.scale = {scale, scale, scale};
    if (auto* crystals = shown.find<MeshInstance>("Kristalle"); crystals && crystals->mesh) {
        const Shared<Material>& own = crystals->shown_material(0);
        _crystals = own ? share<Material>(*own) : share<Material>();
        _crystals->emission = color;
        crystals->material = _crystals;
    }
    _light = &add<PointLight>("Licht");
    _light->color = color;
    _light->range = 25;
    _light->position.y = 1.2f * scale;
}

void Vivianit::frame(double)
{
    if (!_crystals)
        return;
    const double wave = 0.5 - 0.5 * std::cos(TAU * (tree().seconds() / _period + phase));
    const double level = mix(_dimmest, _brightest, wave) / 100;
    const double darkness = darkness_around(*this);
    _crystals->emission_energy = static_cast<float>(FULL_EMISSION * level * mix(DAY_EMISSION, 1, darkness));
    _light->energy = static_cast<float>(FULL_LIGHT * level * mix(DAY_LIGHT, 1, darkness));
    _light->is_shown = level > 0.01;
}
