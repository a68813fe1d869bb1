#pragma once

#include "game/core/quest_families.h"
#include "game/play/realm/account_store.h"

// The characters of an account: made, changed and deleted in its file. Each answers the account as it is then, and an
// empty problem or the text for the player.
namespace AccountCharacters {
struct Wanted {
    std::string name, figure;
    int faction = -1, uniform = 0;
    std::string sex;
};
AccountStore::Changed create(AccountStore& store, const std::string& account_id, const Wanted& wanted);
// Faction and uniform; the sex only once, for a character without one.
AccountStore::Changed update(AccountStore& store, const std::string& account_id, const std::string& id,
    const Wanted& wanted, const QuestFamilies& families);
AccountStore::Changed remove(AccountStore& store, const std::string& account_id, const std::string& id);
} // namespace AccountCharacters
