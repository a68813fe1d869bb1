#include "files/json.h"
#include "game/play/items/dungeon_carry.h"
#include "game/play/items/item_bag.h"
#include "game/play/items/item_catalog.h"

#include <gtest/gtest.h>

namespace {

ItemCatalog catalog()
{
    auto type = [](const char* art, const char* mode, const char* becomes = "", const char* dungeons = "") {
        return Record{
            {"art", art}, {"max_stapel", 10}, {"dungeon_modus", mode}, {"dungeon_zu", becomes}, {"dungeons", dungeons}};
    };
    ItemCatalog items;
    items.take(Record{{"typen",
        Record{{"granate", type("granate", "ueberall")}, {"feldverband", type("verband", "nur")},
            {"woanders", type("granate", "ueberall", "", "Zeitreise")}, {"muenze", type("quest", "wird_zu", "taler")},
            {"taler", type("quest", "")}, {"waffe", type("gewehr", "")}, {"sling", type("steinschleuder", "")}}}});
    return items;
}

// As the running game does it: enter, spawn, use and find things, leave.
struct Visit {
    ItemCatalog items = catalog();
    Record character;

    explicit Visit(const Record& owned, const Record& hidden = {})
    {
        ItemBag bag;
        for (const auto& [item, count] : owned)
            bag.put(items.type(item), count.whole());
        character.set("bag", bag.stored());
        character.set("bar", Array{"granate", "waffe"});
        character.set("dungeon_items", hidden);
        DungeonCarry::enter(items, character, false);
        DungeonCarry::take_along(items, character, "Dungeon");
        hand_over();
    }
    void hand_over()
    {
        Record pending = character.record("zr_pending");
        character.remove("zr_pending");
        for (const auto& [item, count] : pending)
            live().put(items.type(item), count.whole());
    }
    ItemBag live() const { return ItemBag(character.array("bag")); }
    std::string leave()
    {
        DungeonCarry::leave(items, character);
        return to_json(live().counts()) + to_json(character["dungeon_items"]);
    }
};

} // namespace

TEST(DungeonCarry, CostsWhatWasUsed)
{
    const struct {
        const char* what;
        Record owned, hidden;
        int used, found;
        bool dies;
        const char* left;
    } CASES[] = {
        {"2 of 5 used", {{"granate", 5}}, {}, 2, 0, false, R"({"granate":3}{})"},
        {"2 of 5 used, died", {{"granate", 5}}, {}, 2, 0, true, R"({"granate":3}{})"},
        {"finds make up for it", {{"granate", 5}}, {}, 2, 4, false, R"({"granate":5}{})"},
        {"all used: off the bar too", {{"granate", 1}, {"waffe", 1}}, {}, 1, 0, false, R"({"waffe":1}{})"},
        {"for another dungeon", {{"woanders", 3}}, {}, 0, 0, false, R"({"woanders":3}{})"},
    };
    for (const auto& c : CASES) {
        Visit visit(c.owned, c.hidden);
        visit.live().take("granate", c.used);
        visit.live().put(visit.items.type("granate"), c.found);
        if (c.dies) {
            DungeonCarry::new_life(visit.character);
            visit.character.set("bag", ItemBag().stored());
            visit.hand_over();
        }
        EXPECT_EQ(visit.leave(), c.left) << c.what;
        EXPECT_EQ(visit.character.array("bar")[0].text(), visit.live().count("granate") ? "granate" : "") << c.what;
    }
}

TEST(DungeonCarry, HiddenStoreAndCoins)
{
    Visit visit({}, {{"feldverband", 3}});
    EXPECT_EQ(visit.live().count("feldverband"), 3);
    visit.live().take("feldverband", 1);
    visit.live().put(visit.items.type("muenze"), 12);
    visit.live().put(visit.items.type("waffe"), 1); // found there, stays there
    EXPECT_EQ(visit.leave(), R"({"taler":12}{"feldverband":2})");
    EXPECT_FALSE(visit.character.has("zr_real") || visit.character.has("zr_taken"));

    Visit full({{"granate", 5}});
    full.live().take("granate", 2); // as if two hadn't fitted
    DungeonCarry::not_received(full.character, "granate", 2);
    EXPECT_EQ(full.leave(), R"({"granate":5}{})");
}

TEST(DungeonCarry, WornThingsTakenOffThere)
{
    Visit visit({{"waffe", 1}});
    for (int i = 0; i < ItemBag::SIZE; ++i) // and on again each time
        ASSERT_TRUE(DungeonCarry::keep_taken_off(visit.character, "sling", true)) << i;
    visit.live()[0].put("sling", 1, true);
    DungeonCarry::new_life(visit.character);
    visit.character.set("bag", ItemBag().stored());
    visit.hand_over();
    DungeonCarry::bind_again(visit.character);
    EXPECT_TRUE(visit.live()[0].is_bound());
    EXPECT_EQ(visit.leave(), R"({"waffe":1,"sling":1}{})");
}
