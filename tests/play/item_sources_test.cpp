#include "files/ini.h"
#include "game/core/map_content.h"
#include "game/core/map_profile.h"
#include "game/looks/clothing/andenken.h"
#include "game/people/npc/quest_definition.h"
#include "game/play/items/boss_loot.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/loot_point.h"
#include "system/command_line.h"

#include <gtest/gtest.h>
#include <set>

// What nobody can get might as well not exist, and what comes too early is dead weight in the bag.
TEST(ItemSources, EverythingCanBeHadAndUsed)
{
    const CommandLine line;
    ItemCatalog items;
    items.load(line);
    const Andenken badges;
    std::set<std::string> found{"steinschleuder"}; // lent to everybody in 1862
    std::set<std::string> found_badges;
    bool buys_something = false;

    const auto gain = [&](const QuestDefinition& quest, const std::string& item) {
        found.insert(item);
        EXPECT_LE(items.type(item).min_level, quest.least_level) << quest.id << " gives " << item << " too early";
    };
    for (const char* map :
        {MapProfile::HOME, MapProfile::BUNKER, MapProfile::ZEITREISE, MapProfile::DUNGEON, MapProfile::ZEDIVAVEZID}) {
        for (const LootPoint& point : load_loot(line, items, map))
            found.insert(point.item);
        for (const MapFile& file : map_files(line, "npc", map))
            for (const QuestDefinition& quest : NpcDefinition::read(file.id, read_ini(file.path).sections).quests) {
                found_badges.insert(quest.badge);
                buys_something |= quest.counts_bag && quest.wants("taler") && !quest.reward.empty();
                for (const std::string& tokens : {quest.reward, quest.given})
                    for (const QuestDefinition::Token& token : QuestDefinition::tokens(tokens))
                        if (!token.is_magazine)
                            gain(quest, token.item);
                for (const QuestStep& step : quest.steps)
                    for (const StepAction& action : step.then)
                        if (action.kind == StepAction::GIVE_ITEM || action.kind == StepAction::SPAWN_ITEM)
                            gain(quest, action.item);
            }
    }
    BossLoot boss;
    boss.load(line);
    for (const BossLoot::Entry& entry : boss.entries)
        for (const BossLoot::Option& option : entry.options) {
            found.insert(option.item);
            found_badges.insert(BossLoot::Drop{option.item, 1}.badge());
        }

    for (const auto& [id, type] : items.types())
        EXPECT_TRUE(found.count(id)) << "nobody can get " << id;
    for (const Andenken::Badge& badge : badges.badges())
        EXPECT_TRUE(found_badges.count(badge.id)) << "nobody can get the badge " << badge.id;
    EXPECT_TRUE(buys_something) << "Taler are worth nothing";
}
