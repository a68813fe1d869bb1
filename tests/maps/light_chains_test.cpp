#include "game/maps/seasonal/light_chain.h"
#include "game/maps/seasonal/light_chain_settings.h"

#include "base/calendar.h"
#include "base/value.h"

#include <gtest/gtest.h>

TEST(LightChains, EachFormHangsBetweenItsLamps)
{
    const struct {
        const char* wanted;
        int variant;
        bool is_side_street;
        float length;
        std::size_t bulbs, cables;
    } CASES[] = {
        {"gemischt", 0, false, 10, 19, 20},
        {"gemischt", 6, false, 1, 3 * 9, 2 + 3 * 3}, // rods, however short
        {"gemischt", 6, true, 10, 19, 20},
        {"staebe", 1, false, 16, 10 * 9, 32 + 10 * 3},
        {"bogen", 3, false, 0.4f, 1, 2},
    };
    for (const auto& c : CASES) {
        const Vector3 from{3, 5, 2}, to{3, 5, 2 + c.length};
        const LightChain chain
            = LightChain::hung(from, to, LightChain::form_for(c.wanted, c.variant, c.is_side_street));
        EXPECT_EQ(chain.bulbs.size(), c.bulbs) << c.wanted << c.variant;
        EXPECT_EQ(chain.cables.size(), c.cables) << c.wanted << c.variant;
        for (const Vector3 bulb : chain.bulbs) {
            EXPECT_LT(bulb.y, 5) << c.wanted;
            EXPECT_GT(bulb.y, 3) << c.wanted; // above people's heads
        }
    }
    for (const char* form : {"zickzack", "dreiecke"})
        EXPECT_GT(LightChain::hung({0, 5, 0}, {11, 5, 0}, form).bulbs.size(), 50u) << form;
}

TEST(LightChains, HangInTheirSeasonAsTheMapSays)
{
    const Record first{{"type", "light_chains"}, {"modus", "auto"}, {"form", "bogen"}};
    const struct {
        const char* what;
        std::vector<Record> objects;
        Date today;
        bool hang;
    } CASES[] = {
        {"nothing said, Christmas", {}, {2026, 12, 25}, true},
        {"nothing said, New Year", {}, {2026, 12, 31}, false},
        {"longer", {first, {{"type", "light_chains"}, {"bis", "06.01."}}}, {2027, 1, 6}, true},
        {"switched off", {first, {{"type", "light_chains"}, {"modus", "aus"}}}, {2026, 12, 25}, false},
        {"always", {{{"type", "light_chains"}, {"modus", "an"}}}, {2026, 7, 1}, true},
        {"another's switch", {{{"type", "silvester"}, {"modus", "an"}}}, {2026, 7, 1}, false},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(LightChainSettings::from_objects(c.objects).hang(c.today), c.hang) << c.what;
}
