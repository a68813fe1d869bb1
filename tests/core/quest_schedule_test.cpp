#include "base/calendar.h"
#include "game/core/quest_families.h"
#include "game/core/quest_schedule.h"

#include <gtest/gtest.h>

static std::int64_t at(int day, int hour, int minute = 0) // January 2026, which begins on a Thursday
{
    return static_cast<std::int64_t>(unix_of({{2026, 1, day}, hour, minute}));
}

TEST(QuestSchedule, OpensAgainWhenItsPlanSaysSo)
{
    const Record weekdays{{"zp_modus", "wochentage"}, {"zp_wochentage", "Mo, fr, x"}, {"zp_uhrzeit", "18:00"}};
    const Record third_day{{"zp_tage", 3}, {"zp_start", "2026-01-01"}, {"zp_uhrzeit", "06:00"}};
    const Record daily{{"zp_uhrzeit", "06:00"}};
    const struct {
        const char* what;
        const Record& quest;
        std::int64_t done, next;
    } CASES[] = {
        {"Friday evening: Monday", weekdays, at(2, 19), at(5, 18)},
        {"Friday afternoon: the same day", weekdays, at(2, 17), at(2, 18)},
        {"every third day", third_day, at(4, 7), at(7, 6)},
        {"before the start date", third_day, at(-1, 7), at(1, 6)},
        {"a minute before", daily, at(8, 5, 59), at(8, 6)},
        {"on time is too early", daily, at(8, 6), at(9, 6)},
    };
    for (const auto& c : CASES) {
        EXPECT_FALSE(QuestSchedule::is_open(c.quest, c.done, c.next - 1, 0)) << c.what;
        EXPECT_TRUE(QuestSchedule::is_open(c.quest, c.done, c.next, 0)) << c.what;
        EXPECT_EQ(QuestSchedule::seconds_left(c.quest, c.done, 0), c.next - c.done) << c.what;
    }
    EXPECT_EQ(QuestSchedule::next_midnight(at(8, 22, 30), 3600), at(8, 23));
    const std::pair<const char*, int> TIMES[]
        = {{" 08:30 ", 30600}, {"7:05", 25500}, {"24:00", -1}, {"12:60", -1}, {"12", -1}, {"12:30:00", -1}};
    for (const auto& [text, seconds] : TIMES)
        EXPECT_EQ(read_clock(text), seconds) << text;
}

TEST(QuestFamilies, ProgressChangesSidesWithItsOwner)
{
    QuestFamilies families{{"x", "x_rt", "x_gb", "y_rt"}};
    Record progress{
        {"q_x_rt", "fertig"}, {"q_x_rt_kills", 3}, {"q_x_rt_gibt", Record{{"lampe", 1}}}, {"q_y_rt", "fertig"}};
    EXPECT_EQ(families.migrate(progress, 1, 2), 1);
    EXPECT_EQ(progress,
        (Record{
            {"q_x_gb", "fertig"}, {"q_x_gb_kills", 3}, {"q_x_gb_gibt", Record{{"lampe", 1}}}, {"q_y_rt", "fertig"}}));
    EXPECT_EQ(families.migrate(progress, 2, 0), 1);
    EXPECT_EQ(progress.text("q_x"), "fertig");

    Record further{{"q_x_rt", "fertig"}, {"q_x_gb", "abgegeben"}};
    families.migrate(further, 1, 2);
    EXPECT_EQ(further, (Record{{"q_x_gb", "abgegeben"}}));
}
