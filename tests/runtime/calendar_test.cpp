#include "base/calendar.h"
#include "base/german.h"
#include "base/random.h"

#include <gtest/gtest.h>

TEST(Calendar, KnowsDaysBeforeAndAfter1970)
{
    const struct {
        double unix;
        const char* text;
        int weekday;
    } CASES[] = {
        {0, "1970-01-01 00:00:00", 3},
        {951782400, "2000-02-29 00:00:00", 1},
        {1798725909, "2026-12-31 14:05:09", 3},
        {-1, "1969-12-31 23:59:59", 2},
        {-3400000000, "1862-04-05 03:33:20", 5},
    };
    for (const auto& c : CASES) {
        EXPECT_EQ(date_time_text(utc_moment(c.unix)), c.text);
        EXPECT_EQ(utc_moment(c.unix).weekday, c.weekday) << c.text;
        EXPECT_EQ(unix_of(utc_moment(c.unix)), c.unix);
    }
    Date date;
    EXPECT_TRUE(read_date("2028-02-29", date));
    EXPECT_FALSE(read_date("2027-02-29", date));
    EXPECT_EQ(date.year, 2028);
}

TEST(German, Numbers)
{
    EXPECT_EQ(decimal(1234.56, 1), "1234,6");
    EXPECT_EQ(short_decimal(12), "12");
    EXPECT_EQ(minutes_and_seconds(600), "10:00");
    EXPECT_EQ(time_left(59.1), "1:00");
    EXPECT_EQ(time_left(3722.5), "1:02:03");
}

// These numbers may never change: towns, trees and shots are made from them on every machine.
TEST(Random, IsTheSameEverywhere)
{
    Random random(42);
    std::vector<std::uint32_t> first{random.bits(), random.bits(), random.bits()};
    EXPECT_EQ(first, (std::vector<std::uint32_t>{3270867926, 1795671209, 1924641435}));
    int seen[3] = {};
    for (int i = 0; i < 3000; ++i)
        ++seen[random.whole(-1, 1) + 1];
    for (int count : seen)
        EXPECT_NEAR(count, 1000, 150);
}
