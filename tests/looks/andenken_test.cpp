#include "game/looks/clothing/andenken.h"

#include <gtest/gtest.h>

static Andenken catalog()
{
    Record ini;
    for (int i = 0; i < 9; ++i)
        ini.set("b" + std::to_string(i), Record{{"plaetze", "koerper"}, {"standard", "brust"}});
    ini.set("rang", Record{{"plaetze", " Schulter"}});
    ini.set("schatz", Record{{"name", "Schatz"}});
    return Andenken(ini);
}

TEST(Andenken, StoredRecordsBecomeSound)
{
    Andenken badges = catalog();
    Record empty = badges.normalize(Value());
    EXPECT_EQ(Andenken::encode(empty), "arm_l= arm_r= brust= schulter_l= schulter_r=");

    Record record = badges.normalize(Record{
        {"besitz", Array{"b1", "b1", "unbekannt", "b2", "rang"}},
        {"slots",
            Record{{"brust", Array{"b1", "rang", "b3"}}, {"arm_r", Array{"b1"}}, {"schulter_l", Array{"rang", "b2"}}}},
    });
    EXPECT_EQ(record.array("besitz"), (Array{"b1", "b2", "rang"}));
    EXPECT_EQ(Andenken::encode(record), "arm_l= arm_r=b1 brust= schulter_l=rang schulter_r=");
}

TEST(Andenken, GrantedAndMoved)
{
    Andenken badges = catalog();
    Record record = badges.normalize(Value());
    for (const char* id : {"b0", "b1", "b2", "b3", "b4", "b5", "b6", "b7", "b8", "schatz"})
        EXPECT_TRUE(badges.grant(record, id)) << id;
    EXPECT_FALSE(badges.grant(record, "b0"));
    EXPECT_EQ(record.record("slots").array("brust").size(), 8); // the ninth is owned, not worn

    const struct {
        const char* what;
        std::string slot;
        std::vector<std::string> ids;
        bool is_accepted;
    } CASES[] = {
        {"worn elsewhere", "arm_l", {"b1"}, false},
        {"twice", "arm_l", {"b8", "b8"}, false},
        {"not owned", "schulter_l", {"rang"}, false},
        {"nowhere allowed", "arm_l", {"schatz"}, false},
        {"free", "arm_l", {"b8"}, true},
        {"taken off", "brust", {}, true},
        {"unknown slot", "knie", {}, false},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(badges.set_slot(record, c.slot, c.ids), c.is_accepted) << c.what;
    EXPECT_EQ(Andenken::encode(record), "arm_l=b8 arm_r= brust= schulter_l= schulter_r=");
    EXPECT_EQ(badges.decode("brust=b0,b1,b2,b3,b4,b5,b6,b7,b8 holo=x:1").array("brust").size(), 8);
}
