#include "game/core/environment/street_lamps.h"

#include "math/scalar.h"
#include "models/material.h"
#include "models/mesh.h"
#include "models/texture.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/device.h"

#include <algorithm>
#include <cmath>

StreetLampLight::StreetLampLight(std::string name, double full_energy)
    : PointLight(std::move(name))
    , full_energy(full_energy)
{
    join(STREET_LAMPS);
    energy = 0; // each fades in
    is_shown = false;
}

static bool is_indoors(const Node& where, Vector3 eye)
{
    constexpr int WORLD_LAYER = 1;
    return static_cast<bool>(physics(where).ray(eye, eye + UP * 8, WORLD_LAYER));
}

void StreetLamps::_aim(StreetLampLight& lamp, double target)
{
    lamp._target = target;
    if (!std::exchange(lamp._is_fading, true))
        _fading.push_back(lamp);
}

void StreetLamps::select(const Node& where, double sun_energy)
{
    const double dark = 1 - smooth_step(0.15, 0.6, sun_energy);
    const Camera* camera = current_camera(where.tree());
    const Vector3 eye = camera ? camera->world_position() : Vector3{};
    const bool indoors = camera && is_indoors(where, eye);
    const double reach = indoors ? 30 : 70;
    const std::size_t most = indoors ? 6 : where.tree().keep<Device>().is_mobile ? 20 : 32;

    struct Candidate {
        double square;
        StreetLampLight* lamp;
    };
    std::vector<Candidate> candidates;
    for (StreetLampLight& lamp : where.all(STREET_LAMPS)) {
        const double square = camera ? (lamp.world_position() - eye).length_squared() : 0;
        if (dark > 0.02 && !camera)
            _aim(lamp, lamp.full_energy * dark);
        else if (dark > 0.02 && square <= reach * reach)
            candidates.push_back({square, &lamp});
        else if (lamp.is_shown)
            _aim(lamp, 0);
    }
    std::sort(candidates.begin(), candidates.end(),
        [](const Candidate& a, const Candidate& b) { return a.square < b.square; });
    for (std::size_t i = 0; i < candidates.size(); ++i)
        if (i < most)
            _aim(*candidates[i].lamp, candidates[i].lamp->full_energy * dark);
        else if (candidates[i].lamp->is_shown)
            _aim(*candidates[i].lamp, 0);
    glow(where.tree())->emission_energy = static_cast<float>(mix(0.15, 3, dark));
}

void StreetLamps::fade(double seconds)
{
    constexpr double IN = 2.5, OUT = 1.5; // between dark and full
    std::erase_if(_fading, [&](const Handle<StreetLampLight>& handle) {
        StreetLampLight* lamp = handle.get();
        if (!lamp)
            return true;
        const double rate = lamp->full_energy / (lamp->_target > lamp->energy ? IN : OUT);
        lamp->energy = static_cast<float>(move_toward(lamp->energy, lamp->_target, rate * seconds));
        if (const bool burns = lamp->energy > 0.01f; burns != lamp->is_shown) {
            lamp->is_shown = burns;
            if (!burns)
                lamp->remove_children(); // a town has thousands
            else if (lamp->has_halo)
                _add_halo(*lamp);
        }
        if (std::fabs(lamp->energy - lamp->_target) > 1e-4)
            return false;
        lamp->_is_fading = false;
        return true;
    });
}

static const SurfaceHook HALO{"lamp_halo", "", R"(
void surface(inout Surface s)
{
    float away = length(v_away);
    float mist = max(45.0 * fog.w, 0.45 * max(weather_wet(), weather_snow()));
    s.alpha *= night() * min(mist, 0.7) * (1.0 - smoothstep(90.0, 130.0, away)) * smoothstep(1.0, 5.0, away);
})"};

void StreetLamps::_add_halo(StreetLampLight& lamp)
{
    constexpr float HALF = 2.4f;
    struct Halo {
        Shared<Mesh> plate;
        Shared<Material> material;
    };
    Halo& halo = lamp.tree().keep<Halo>();
    if (!halo.plate) {
        Surface plate;
        plate.add_quad({-HALF, -HALF, 0}, {-HALF, HALF, 0}, {HALF, HALF, 0}, {HALF, -HALF, 0});
        halo.plate = share<Mesh>(std::move(plate));
        halo.material = share<Material>();
        halo.material->hook = &HALO;
        halo.material->picture
            = Texture::radial(64, {{0, 1}, {0.08f, 0.5f}, {0.2f, 0.24f}, {0.4f, 0.09f}, {0.65f, 0.025f}, {1, 0}});
        halo.material->albedo = lamp.color;
        halo.material->blend = Material::ADD;
        halo.material->facing = Material::TO_CAMERA;
        halo.material->is_unshaded = true;
        halo.material->has_fog = false;
    }
    MeshInstance& light = lamp.add<MeshInstance>("Schein", halo.plate);
    light.material = halo.material;
    light.shadow = Visual::NONE;
}

Shared<Material> StreetLamps::glow(Tree& tree)
{
    struct Glow {
        Shared<Material> material;
    };
    Shared<Material>& material = tree.keep<Glow>().material;
    if (!material) {
        material = share<Material>();
        material->name = "Lampenglas";
        material->albedo = material->emission = {1, 0.85, 0.6};
        material->roughness = 0.3f;
        material->emission_energy = 0.15f;
    }
    return material;
}
