#include "game/play/weapons/launcher_model.h"

#include "audio/sound_player.h"
#include "game/core/sound/sfx.h"
#include "game/looks/figures/anti_drone_model.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/player_hands.h"
#include "render/mesh_instance.h"

constexpr Vector3 SEAT{0, 0.103f, -0.12f};
constexpr double ROTOR_SPEED = 9; // radians a second
constexpr double HUM_PITCH = 0.55, HUM_LEVEL = -13;

LauncherModel::LauncherModel(const PlayerCharacter& player)
    : Node3D("Startgeraet")
    , _player(player)
    , _drone(add<AntiDroneModel>())
    , _hum(add<SoundPlayer>("Ton"))
{
    if (const Shared<const Model> device = Model::load("objects/anti_drohnen_geraet.glb"))
        adopt(build_model(*device));
    _drone.position = SEAT;
    _hum.pitch = HUM_PITCH;
    _hum.level = HUM_LEVEL;
}

void LauncherModel::frame(double seconds)
{
    const PlayerHands& weapon = _player.hands;
    _drone.is_shown = !_player.state.antidrone_out;
    const bool spins = _drone.is_shown && weapon.active_item() == ItemKind::ANTIDRONE && weapon.zoom() > 0.05;
    if (spins)
        _drone.turn_rotors(ROTOR_SPEED * seconds);
    if (spins && !_hum.is_playing())
        _hum.play(SFX::of(*this).looping_stream("antidrone_fly"));
    else if (!spins)
        _hum.stop();
}
