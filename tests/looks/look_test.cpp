#include "game/core/teams.h"
#include "game/looks/figures/char_look.h"
#include "game/play/realm/char_rules.h"

#include <gtest/gtest.h>

TEST(CharLook, ReadsWhateverItIsGiven)
{
    const struct {
        const char* text;
        const char* key;
        const char* value;
    } CASES[] = {
        {"Unsinn", "sex", "w"},
        {"sex=m", "sex", "m"},
        {"sex=M", "sex", "w"},
        {"pants=7", "pants", "3"},
        {"pants=-5", "pants", "-1"},
        {"pants=abc", "pants", "0"},
        {"pants=1=2", "pants", "0"},
        {"pants=99999999999999999999", "pants", "3"},
        {"pants=1  pants=2", "pants", "2"},
        {"cap=10", "cap", "9"},
        {"boots=5", "boots", "1"},
        {"size=5", "size", "2"},
        {"height=200", "height", "130"},
        {"kopf=10", "kopf", "70"},
        {"hold=-1", "hold", "-1"},
        {"haircol=#aabbcc", "haircol", ""},
        {"haircol=AABBCC", "haircol", "aabbcc"},
        {"fremd=1", "fremd", ""},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(CharLook::decode(c.text).text(c.key), c.value) << c.text;
    EXPECT_TRUE(CharLook::decode(" \t ").is_empty());
}

TEST(CharLook, OneTextForEqualLooks)
{
    const std::string plain = "sex=w pants=0 shirt=0 carrier=0 armband=0 goggles=0 cap=-1 helm=-1 halter=-1 sicht=-1 "
                              "muetze=-1 mask=-1 gloves=-1 boots=0 robe=-1 outfit=-1 hold=0";
    EXPECT_EQ(CharLook::encode(CharLook::default_look()), plain);
    const char* mixed = "legs=90 hair=-1 height=100 haircol=FF0000 pants=2.7 size=1 sex=m";
    const std::string text = CharLook::encode(CharLook::decode(mixed));
    EXPECT_TRUE(text.ends_with("hold=0 size=1 haircol=ff0000 legs=90")) << text;
    EXPECT_EQ(CharLook::encode(CharLook::decode(text)), text);
    EXPECT_EQ(CharLook::summary(CharRules::start_look("w")), "Frau, Augen Vollsicht gelb, Beine Schwarz");
    EXPECT_EQ(CharLook::summary({}), "(Standardfigur)");
}

TEST(CharLook, WhatIsWornHidesOtherThings)
{
    const struct {
        const char* look;
        const char* slot;
        int worn;
    } CASES[] = {
        {"helm=0 cap=2", "cap", -1},
        {"helm=0 cap=4", "cap", 4},
        {"outfit=1", "boots", -1},
        {"outfit=1 robe=3", "robe", -1},
        {"outfit=1 mask=1", "mask", 1},
        {"robe=3", "pants", -1},
        {"robe=3 sex=m", "pants", 0},
        {"robe=3 sex=m", "shirt", -1},
        {"robe=3", "boots", 0},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(CharLook::worn_index(CharLook::decode(c.look), c.slot), c.worn) << c.look << ": " << c.slot;
    EXPECT_FALSE(CharLook::needs_rebuild("boots", CharLook::default_look()));
    EXPECT_TRUE(CharLook::needs_rebuild("boots", CharLook::decode("robe=1")));
    EXPECT_FALSE(CharLook::needs_rebuild("mask", CharLook::decode("robe=1")));
}

TEST(CharRules, PlayersWearWhatTheyHaveEarned)
{
    CharRules rules;
    rules.read({{"start", Record{{"goggles", "0, 1,x"}, {"cap", 2}}}, {"frei", Record{{"frisur", true}}}});
    const Record stored{{"pants", Array{2}}, {"shirt", "kaputt"}};
    const Record effective = rules.decorate(stored);
    EXPECT_EQ(rules.unlocked(stored, "pants"), (std::vector{0, 2}));
    EXPECT_EQ(rules.unlocked(effective, "pants"), (std::vector{2, 0}));
    EXPECT_EQ(stored.array("pants").size(), 1);

    const struct {
        const char* slot;
        int item;
        bool allowed;
    } SLOTS[] = {
        {"pants", 2, true},
        {"pants", 1, false},
        {"pants", -1, true},
        {"goggles", 0, true},
        {"goggles", -1, false},
        {"armband", -1, false},
        {"cap", 2, true},
        {"cap", -1, true},
        {"shirt", 0, true},
        {"robe", 0, false},
        {"robe", -1, false},
        {"sicht", 0, false},
    };
    for (const auto& c : SLOTS)
        EXPECT_EQ(rules.slot_allowed(effective, c.slot, c.item), c.allowed) << c.slot << " " << c.item;

    const struct {
        const char* key;
        const char* value;
        bool allowed;
    } TRAITS[] = {
        {"hair", "5", true},
        {"hair", "-1", true},
        {"hair", "6", false},
        {"hair", "1a", false},
        {"hair", "", true},
        {"haircol", "aabbcc", false},
        {"haircol", "", false},
        {"height", "100", false},
    };
    for (const auto& c : TRAITS)
        EXPECT_EQ(rules.trait_allowed(effective, c.key, c.value), c.allowed) << c.key << " " << c.value;
    EXPECT_TRUE(CharRules().trait_allowed({{"_frei", Record{{"haarfarbe", true}}}}, "haircol", "AAbb00"));
}

TEST(Teams, NamesAndTags)
{
    EXPECT_EQ(Teams::from_arg("GRUEN"), Teams::GREEN);
    EXPECT_EQ(Teams::from_arg("auto"), Teams::AUTO);
    EXPECT_EQ(Teams::bbcode(3, "Ziel"), "[color=#26d933]Ziel[/color]");
    EXPECT_EQ(Teams::bbcode(-1), "[color=#2673ff]Blau[/color]");
}
