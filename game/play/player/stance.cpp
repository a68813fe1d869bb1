#include "game/play/player/stance.h"

#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"

constexpr float CROUCH_BLEND_SPEED = 8;
constexpr float CEILING_RADIUS = 0.28f;

Stance::Stance(PlayerCharacter& player) : PlayerPart(player, "Stance") {}

void Stance::set(bool crouches)
{
    _is_crouching = crouches;
    player.height = crouches ? CROUCH_HEIGHT : STAND_HEIGHT;
    player.head.position.y = eye_height();
}

void Stance::want(bool crouches)
{
    if (crouches == _is_crouching || (!crouches && is_ceiling_low()))
        return;
    set(crouches);
    if (crouches && player.controls)
        play(player, "crouch");
}

bool Stance::is_ceiling_low() const
{
    if (!_is_crouching)
        return false;
    // From the top of the crouched body to a little above standing height. Bodies that the player passes, such as the
    // ground above a cellar, are no ceiling.
    const float low = CROUCH_HEIGHT - CEILING_RADIUS, high = STAND_HEIGHT + 0.05f;
    return physics(player).touches(
        {player.world_position() + UP * low, CEILING_RADIUS, high - low}, player.mask, player.ignored());
}

void Stance::update(double seconds)
{
    const bool is_low = _is_crouching && player.is_alive();
    _blend = static_cast<float>(move_toward(_blend, is_low ? 1 : 0, CROUCH_BLEND_SPEED * seconds));
}
