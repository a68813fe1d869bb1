#include "base/color_text.h"
#include "base/letters.h"
#include "game/looks/clothing/andenken.h"
#include "game/looks/figures/char_look.h"
#include "game/play/items/boss_loot.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/item_texts.h"
#include "game/play/realm/char_rules.h"
#include "system/command_line.h"

#include <gtest/gtest.h>
#include <set>

// What is packaged with the game: a slip in one file shows here and not to a player.
TEST(PackagedItems, AreWhole)
{
    ItemCatalog catalog;
    catalog.load(CommandLine());
    std::set<std::string> arts, places;
    for (const auto& [id, type] : catalog.types()) {
        Color color;
        arts.insert(type.art);
        places.insert(type.place);
        EXPECT_TRUE(!type.class_name.empty() && read_color(type.class_color, color)) << id;
        EXPECT_TRUE(read_color(type.color, color)) << id;
        EXPECT_NE(ItemTexts::main_category(type), "Sonstiges") << id;
        EXPECT_GT(letter_count(type.text), 20) << id;
        EXPECT_NE(ItemTexts::icon(id), "") << id;
        EXPECT_TRUE(type.place.empty() || gear_place(type.place)) << id;
        EXPECT_EQ(type.art == "ausruestung" || type.art == "hologramm", !type.place.empty()) << id;
        EXPECT_EQ(type.dungeon_mode == "wird_zu", catalog.has_type(type.turns_into)) << id;
        EXPECT_TRUE(type.max_owned == 0 || type.max_owned >= type.max_stack) << id;
        // No single piece may reach a cap alone.
        for (int stat = 0; stat < BONUS_STATS; ++stat) {
            const GearBonus& bonus = type.bonuses[static_cast<BonusStat>(stat)];
            EXPECT_LE(bonus.percent, 25) << id;
            EXPECT_LE(bonus.flat, static_cast<BonusStat>(stat) == BonusStat::REGENERATION ? 2 : 30) << id;
        }
        for (const std::string& unlock : split_list(type.wardrobe_unlocks)) {
            std::vector<std::string> sides = split(unlock, ':');
            ASSERT_EQ(sides.size(), 2u) << id;
            EXPECT_TRUE(CharRules::is_player_slot(sides[0])) << id;
            EXPECT_LT(std::stoul(sides[1]), CharLook::item_names(sides[0]).size()) << id << " " << unlock;
        }
    }
    EXPECT_EQ(arts.size(), 30u);
    BossLoot loot;
    loot.load(CommandLine());
    EXPECT_FALSE(loot.entries.empty());
    for (const BossLoot::Entry& entry : loot.entries)
        for (const BossLoot::Option& option : entry.options) {
            BossLoot::Drop drop{option.item, 1};
            EXPECT_TRUE(catalog.has_type(drop.item) || Andenken().find(drop.badge())) << drop.item;
        }
    EXPECT_EQ(places.size(), gear_places().size() + 1);
}

TEST(PackagedBadges, AreWhole)
{
    Andenken badges;
    EXPECT_GE(badges.badges().size(), 10u);
    for (const Andenken::Badge& badge : badges.badges()) {
        EXPECT_FALSE(badge.first_slot.empty()) << badge.id;
        EXPECT_FALSE(badge.text.empty()) << badge.id;
        EXPECT_NE(Andenken::icon(badge.id), "") << badge.id;
        EXPECT_EQ(badge.id.find_first_of(" =,:"), std::string::npos) << badge.id;
    }
}
