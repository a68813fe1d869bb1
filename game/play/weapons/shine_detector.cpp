#include "game/play/weapons/shine_detector.h"

#include "game/core/layers.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_lamps.h"
#include "game/play/weapons/lamp_light.h"
#include "game/play/weapons/player_hands.h"
#include "physics/physics_world.h"

std::optional<ShineHit> ShineDetector::detect(const PlayerCharacter& player)
{
    const bool is_laser = player.motion.tool_on && player.hands.slot_item(player.motion.active_slot) == ItemKind::LASER;
    const bool is_lamp = player.lamps.is_shining();
    if (!player.is_alive() || (!is_laser && !is_lamp))
        return {};
    const int level = player.lamps.level();
    const float reach = is_laser ? LampLight::RANGE : LampLight::LEVELS[level].range;
    const Vector3 eye = player.eye();
    const RayHit hit
        = physics(player).ray(eye, eye + player.view() * reach, WORLD | PLAYERS | ENEMIES, player.ignored());
    if (!hit)
        return {};
    return ShineHit{hit.point, 1 / (is_laser ? LASER_TIME : FLASHLIGHT_TIME[level]), is_laser, is_lamp};
}
