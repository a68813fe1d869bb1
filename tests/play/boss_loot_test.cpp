#include "base/random.h"
#include "files/ini.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/items/boss_loot.h"
#include "game/play/items/item_catalog.h"

#include <gtest/gtest.h>

TEST(BossLoot, DropsByItsTable)
{
    ItemCatalog items;
    items.take(
        Record{{"typen", Record{{"a", Record{{"art", "quest"}, {"name", "Apfel"}}}, {"b", Record{{"art", "quest"}}}}}});
    Andenken badges(Record{{"kern", Record{{"name", "Kern"}}}});
    BossLoot loot
        = BossLoot::read(parse_ini("[eintrag10]\nitem=\"a\"\nmin=2\n"
                                   "[eintrag2]\nart=\"oder\"\nauswahl=\"andenken:kern:30;b:30:5:2;a:30:3;;x\"\n"
                                   "[eintragX]\nitem=\"b\"\n[eintrag11]\nitem=\"unbekannt\"\nmax=5000\n"
                                   "[aussehen]\ngroesse=9\nkoerper=\"rot\"\n")
                             .sections);
    EXPECT_EQ(loot.size, 4);
    EXPECT_EQ(loot.entries.back().options[0].most, 5000);
    EXPECT_EQ(loot.body, BossLoot().body);
    Random random(1);
    std::map<std::string, int> seen;
    for (int i = 0; i < 10'000; ++i)
        ++seen[BossLoot::describe(loot.roll(items, badges, random), items, badges)];
    EXPECT_EQ(seen.size(), 4u);
    EXPECT_NEAR(seen["Abzeichen: Kern, 2× Apfel"], 3000, 200);
    EXPECT_NEAR(seen["5× b, 2× Apfel"], 3000, 200);
    EXPECT_NEAR(seen["5× Apfel"], 3000, 200); // three and two of the same
    EXPECT_NEAR(seen["2× Apfel"], 1000, 150);
    EXPECT_EQ(BossLoot::describe({}, items, badges), "nichts");
}
