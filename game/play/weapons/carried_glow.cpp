#include "game/play/weapons/carried_glow.h"

#include "game/core/bb_numbers.h"
#include "game/looks/effects/carried_light.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/glow_stick.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <algorithm>

CarriedGlow::CarriedGlow(PlayerCharacter& player) : Node3D("Knicklicht"), _player(player) {}

void CarriedGlow::ready()
{
    position = {0, 1.3f, -0.22f}; // at the chest
    _tube = &add<MeshInstance>("Stab", share<Mesh>(make_cylinder(0.014f, 0.014f, 0.16f, 8)));
    _tube->material = share<Material>();
    _tube->shadow = Visual::NONE;
    _light = &add<PointLight>("Licht");
    _light->position.y = 0.15f;
}

CarriedGlow::Shine CarriedGlow::of(const PlayerCharacter& player)
{
    const PlayerStateRecord& state = player.state;
    if (state.glow_left <= 0 || !player.is_alive())
        return {WHITE, 0};
    const double burnt = GlowStick::light_on(player).glow_time - state.glow_left;
    return {bb_color(state.glow_team >= 0 ? state.glow_team : player.team),
        static_cast<float>(std::clamp(burnt / GlowStick::RAMP_TIME, 0.0, 1.0))};
}

void CarriedGlow::frame(double)
{
    const Shine shine = of(_player);
    is_shown = shine.strength > 0;
    if (!is_shown)
        return;
    const GlowStick::Light& light = GlowStick::light_on(*this);
    _tube->is_shown = !_player.is_local();
    const bool is_in_hand = _tube->is_shown && _player.look && _player.hands.active_item() == ItemKind::GLOWSTICK;
    _tube->position = is_in_hand ? to_local(_player.look->muzzle()) : Vector3{};
    _tube->rotation.z = static_cast<float>(is_in_hand ? PI / 2 : radians(25));
    _tube->material->albedo = shine.color.darkened(0.3);
    _tube->material->emission = shine.color;
    _tube->material->emission_energy = 10 * shine.strength;
    _light->color = shine.color;
    _light->range = light.range;
    shine_softly(*_light, light.energy, shine.strength);
}
