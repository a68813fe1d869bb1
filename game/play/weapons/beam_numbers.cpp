#include "game/play/weapons/beam_numbers.h"

#include "game/play/items/item_type.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/player_hands.h"

#include <algorithm>

BeamGun BeamGun::held_by(const PlayerCharacter& player)
{
    const ItemType& item = player.hands.active_type();
    const auto or_else = [](double said, double usual) { return said > 0 ? said : usual; };
    const BeamGun usual;
    return {or_else(item.duration, usual.duration), or_else(item.cooldown, usual.recharge),
        or_else(item.range, usual.reach), or_else(item.damage_per_second, usual.damage_per_second)};
}

bool BeamCharge::drain(double seconds, const BeamGun& gun)
{
    if (is_locked)
        return false;
    level = std::max(level - seconds / gun.duration, 0.0);
    is_locked = level <= 0;
    return true;
}

void BeamCharge::refill(double seconds, const BeamGun& gun)
{
    level = std::min(level + seconds / gun.recharge, 1.0);
    is_locked = is_locked && level < unlocks_at;
}
