#include "game/play/realm/gm_mode.h"

#include "base/letters.h"

int GmMode::level_of(std::string_view name)
{
    for (int level = GM; level > OFF; --level)
        if (lower_case(trimmed(name)) == NAMES[level])
            return level;
    return OFF;
}
