#include "game/maps/town/field_seasons.h"

#include <gtest/gtest.h>

// One mistake in the order of a field's seasons, and it skips one.
TEST(FieldSeasons, FollowTheCalendar)
{
    const struct {
        FieldKind kind;
        int date;
        FieldCard card;
    } CASES[] = {{FieldKind::CORN, 101, FieldCard::STUBBLE}, {FieldKind::CORN, 630, FieldCard::GREEN_CORN},
        {FieldKind::CORN, 701, FieldCard::RIPE_CORN}, {FieldKind::CORN, 1001, FieldCard::STUBBLE},
        {FieldKind::CORN, 1231, FieldCard::STUBBLE}, {FieldKind::FLOWERS, 415, FieldCard::TULIPS},
        {FieldKind::RAPE, 510, FieldCard::RAPE}, {FieldKind::BEET, 1015, FieldCard::PUMPKINS},
        {FieldKind::WOOD, 1110, FieldCard::DRY_FERN}};
    for (const auto& [kind, date, card] : CASES)
        EXPECT_EQ(field_season(kind, date).card, card) << date;
}
