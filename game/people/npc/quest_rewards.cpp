#include "game/people/npc/quest_rewards.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/people/npc/quest_progress.h"
#include "game/people/npc/quest_texts.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_session.h"

#include <algorithm>

static constexpr int PLAIN_MAGAZINE = 30, ALL = 1'000'000;

int quest_gives(PlayerCharacter& player, const std::string& item, int amount)
{
    const ItemType& type = ItemCatalog::of(player).type(item);
    const int added = amount > 0 ? give_item(player, item, amount) : 0;
    if (added >= amount || !bag_of(player)) // without a bag one carries what one can
        return added;
    const std::string name = ItemCatalog::of(player).item_name(item);
    player.notice(added == 0 && type.max_owned > 0
            ? format("Du hast schon genug: %s (höchstens %d).", name, type.max_owned)
            : format("Tasche voll: %s passt nicht (mehr) hinein (%d von %d).", name, added, amount));
    return added;
}

void quest_takes(PlayerCharacter& player, const std::vector<std::string>& items)
{
    if (PlayerInventory* bag = bag_of(player))
        for (const std::string& item : items)
            bag->server_remove(item, bag->count_item(item));
}

void take_collected(PlayerCharacter& player, const QuestDefinition& quest)
{
    PlayerInventory* bag = bag_of(player);
    if (!bag || quest.goal != QuestGoal::COLLECT)
        return;
    if (!quest.counts_bag)
        return quest_takes(player, quest.items);
    int left = quest.count;
    for (const std::string& item : quest.items) {
        const int amount = std::min(bag->count_item(item), left);
        bag->server_remove(item, amount);
        left -= amount;
    }
}

int missing_things(const PlayerCharacter& player, const QuestDefinition& quest)
{
    const PlayerInventory* bag = bag_of(player);
    if (!bag || quest.goal != QuestGoal::COLLECT || !quest.counts_bag)
        return 0;
    int missing = quest.count;
    for (const std::string& item : quest.items)
        missing -= bag->count_item(item);
    return missing;
}

std::vector<QuestDefinition::Token> reward_without_room(
    const PlayerCharacter& player, const QuestDefinition& quest, int percent)
{
    const PlayerInventory* bag = bag_of(player);
    if (!bag || !map_profile(player).is_home())
        return {};
    ItemBag rest(bag->bag().stored().deep_copy());
    for (const std::string& item : quest.taken)
        rest.take(item, rest.count(item));
    if (quest.goal == QuestGoal::COLLECT) {
        int left = quest.counts_bag ? quest.count : ALL;
        for (const std::string& item : quest.items)
            left -= rest.take(item, left);
    }
    std::vector<QuestDefinition::Token> tokens = QuestDefinition::tokens(quest.reward);
    std::erase_if(tokens, [&](QuestDefinition::Token& token) {
        if (token.is_magazine)
            return true;
        const ItemType& type = ItemCatalog::of(player).type(token.item);
        const int due = rest.allowed(type, token.amount * percent / 100, bag->gear(), false);
        token.amount = due - rest.put(type, due);
        return token.amount <= 0;
    });
    return tokens;
}

static bool may_own_reward(const PlayerInventory& bag, const QuestDefinition& quest)
{
    const std::vector<QuestDefinition::Token> tokens = QuestDefinition::tokens(quest.reward);
    return std::all_of(tokens.begin(), tokens.end(), [&](const QuestDefinition::Token& token) {
        const ItemType& type = ItemCatalog::of(bag).type(token.item);
        return token.is_magazine || bag.bag().allowed(type, token.amount, bag.gear(), false) >= token.amount;
    });
}

bool can_buy(const PlayerCharacter& player, const QuestDefinition& quest)
{
    const PlayerInventory* bag = bag_of(player);
    return bag && quest.is_purchase() && missing_things(player, quest) <= 0 && may_own_reward(*bag, quest)
        && reward_without_room(player, quest).empty();
}

void give_equipment(PlayerCharacter& player, QuestProgress& progress, const QuestDefinition& quest)
{
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.given)) {
        if (token.is_magazine)
            continue;
        const int owed = progress.owed(quest.id, token.item);
        // A lost lamp is replaced: without it the quest could never be finished.
        const bool is_single = ItemCatalog::of(player).type(token.item).max_owned == 1;
        if (const int given = quest_gives(player, token.item, token.amount - (is_single ? 0 : owed)); bag_of(player))
            progress.set_owed(quest.id, token.item, std::min(owed + given, token.amount));
    }
}

void take_equipment(PlayerCharacter& player, QuestProgress& progress, const QuestDefinition& quest)
{
    PlayerInventory* bag = bag_of(player);
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.given))
        if (const int owed = progress.owed(quest.id, token.item); bag && owed > 0)
            progress.set_owed(quest.id, token.item, owed - bag->server_remove(token.item, owed));
}

void take_for_step(PlayerCharacter& player, QuestProgress& progress, const std::string& quest, const StepAction& action)
{
    if (PlayerInventory* bag = bag_of(player))
        for (const std::string& item : action.items) {
            const int taken = bag->server_remove(item, ALL);
            if (const int owed = progress.owed(quest, item); owed > 0)
                progress.set_owed(quest, item, owed - taken);
        }
}

// Into the real bag, also on maps with a bag of their own.
static void pay(PlayerCharacter& player, const std::string& item, int amount)
{
    RealmSession& realm = RealmSession::of(player);
    const ItemCatalog& items = ItemCatalog::of(player);
    const PlayerInventory* bag = bag_of(player);
    const bool is_for_dungeon = items.type(item).dungeon_mode == "nur";
    if (!bag || !(is_for_dungeon || realm.char_of(player.peer_id).has("zr_real"))) {
        quest_gives(player, item, amount);
        return;
    }
    const int before = bag->count_item(item);
    std::string text = realm.bags.give_to_keep(player, item, amount);
    if (text.empty() && bag->count_item(item) == before)
        text
            = format("%s: %s.", is_for_dungeon ? "Liegt im Dungeon für dich bereit" : "Liegt zu Hause in deiner Tasche",
                things_text(items, item, amount));
    if (!text.empty())
        player.notice(text, "");
}

void reward(PlayerCharacter& player, QuestProgress& progress, const QuestDefinition& quest, int percent)
{
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.reward)) {
        const int amount = token.amount * percent / 100;
        if (token.is_magazine)
            progress.record.set("magazin", std::max(progress.record.whole("magazin", PLAIN_MAGAZINE), token.amount));
        else if (amount > 0 && quest.group.empty())
            pay(player, token.item, amount);
        else if (amount > 0) // of things to choose from: lent for this life
            quest_gives(player, token.item, amount);
    }
    use_own_magazine(player, progress);
    player.play_sound("pickup_ammo");
}

void use_own_magazine(PlayerCharacter& player, const QuestProgress& progress)
{
    player.state.magazine_size = progress.record.whole("magazin", PLAIN_MAGAZINE);
}

Record unlocked_clothes(const QuestProgress& progress, const std::vector<const QuestDefinition*>& quests)
{
    Record unlocked;
    for (const QuestDefinition* quest : quests)
        if (progress.state(quest->id) == QuestState::DONE)
            for (const std::string& entry : split_list(quest->wardrobe)) {
                const std::vector<std::string> sides = split(entry, ':');
                if (const int item = sides.size() == 2 ? Value(sides[1]).whole(-1) : -1; item >= 0)
                    unlocked.make_array(trimmed(sides[0])).append(item);
            }
    return unlocked;
}
