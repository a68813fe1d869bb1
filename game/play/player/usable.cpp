#include "game/play/player/usable.h"

Use Uses::here(const PlayerCharacter& player) const
{
    for (const auto& offer : offers)
        if (Use use = offer ? offer(player) : Use{}; *use.touch)
            return use;
    return {};
}
