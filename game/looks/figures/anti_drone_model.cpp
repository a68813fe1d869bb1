#include "game/looks/figures/anti_drone_model.h"

#include "game/looks/effects/carried_light.h"
#include "game/looks/effects/effect_kit.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

const AntiDroneModel::Flight AntiDroneModel::IN_GAME{.size = 2, .light_range = 14, .light_energy = 6, .glow = 1.4f};

AntiDroneModel::AntiDroneModel() : Node3D("Drohne")
{
    const Shared<const Model> file = Model::load("objects/anti_drohne.glb");
    if (!file)
        return;
    const Node3D& model = adopt(build_model(*file));
    int number = 0;
    for (Handle<Node3D>& rotor : _rotors)
        rotor = model.find<Node3D>("Prop_" + std::to_string(++number));
    _lamp = model.find<Node3D>("Heck_Licht");
    if (_lamp)
        _lamp->is_shown = false;
}

void AntiDroneModel::turn_rotors(double radians)
{
    for (Handle<Node3D>& rotor : _rotors)
        if (rotor)
            rotor->rotation.z = static_cast<float>(wrapped_angle(rotor->rotation.z + radians));
}

void AntiDroneModel::take_off(const Flight& flight)
{
    scale = Vector3{1, 1, 1} * flight.size;
    if (!_lamp)
        return;
    _lamp->is_shown = true;
    PointLight& light = _lamp->add<PointLight>("Licht");
    light.range = flight.light_range;
    shine_softly(light, flight.light_energy, 1, 2);
    const EffectKit& kit = tree().keep<EffectKit>();
    MeshInstance& glow = _lamp->add<MeshInstance>("Schein", kit.plate);
    glow.material = share<Material>(*kit.halo);
    glow.material->picture = Texture::radial(64, {{0, 1}, {0.3f, 0.65f}, {1, 0}});
    glow.material->tests_depth = !flight.glows_through_walls;
    glow.shadow = Visual::NONE;
    glow.scale = Vector3{1, 1, 1} * (flight.glow / flight.size);
}
