#pragma once

#include "base/function.h"
#include "game/core/item_kinds.h"
#include "math/vector3.h"

#include <map>
#include <string>

class PlayerCharacter;
struct ItemType;

// What items do beyond the bag and the player himself (PlayerPowers), on the server. Each is set by the part of the
// game that does it; as long as nobody has, nothing is used up. Kept by the tree.
struct ItemHooks {
    using Use = Function<bool(PlayerCharacter& player, const ItemType& item)>; // false: it didn't happen
    std::map<ItemKind, Use> at_once;

    Function<void(PlayerCharacter& player, Vector3 point)> firework;                  // sets it off there
    Function<bool(PlayerCharacter& player, const std::string& item, int count)> drop; // lays it before his feet

    // Access passes unlock a quest, or a flag that quests know.
    Function<bool(PlayerCharacter& player, const std::string& id)> has_access;
    Function<bool(PlayerCharacter& player, const std::string& id)> give_access;
};
