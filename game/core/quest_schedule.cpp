#include "game/core/quest_schedule.h"

#include "base/calendar.h"
#include "base/letters.h"

#include <algorithm>

namespace {

constexpr int SEARCH_DAYS = 800;
constexpr Date DEFAULT_START{2026, 1, 1};
constexpr std::string_view WEEKDAYS[] = {"mo", "di", "mi", "do", "fr", "sa", "so"};

std::int64_t day_of(std::int64_t local)
{
    return (local >= 0 ? local : local - QuestSchedule::DAY + 1) / QuestSchedule::DAY;
}

// The days on which a quest opens, and the second of the day.
class Plan {
public:
    explicit Plan(const Record& quest) : second(std::max(read_clock(quest.text("zp_uhrzeit")), 0))
    {
        if (quest.text("zp_modus") == "wochentage") {
            for (const std::string& name : split_list(lower_case(quest.text("zp_wochentage"))))
                for (int day = 0; day < 7; ++day)
                    _weekdays |= name == WEEKDAYS[day] ? 1 << day : 0;
            _weekdays = _weekdays ? _weekdays : 127;
            return;
        }
        Date start = DEFAULT_START;
        read_date(trimmed(quest.text("zp_start")), start);
        _start = day_number(start);
        _every = std::max(quest.whole("zp_tage", 1), 1);
    }

    bool has(std::int64_t day) const
    {
        if (_weekdays)
            return _weekdays >> ((day + 3) % 7 + 7) % 7 & 1;
        return (day - _start) % _every == 0;
    }

    std::int64_t second;

private:
    int _weekdays = 0; // one bit each, Monday first; 0: every so many days
    std::int64_t _start = 0, _every = 1;
};

} // namespace

std::int64_t QuestSchedule::now_unix() { return static_cast<std::int64_t>(unix_time()); }

std::int64_t QuestSchedule::last_reset(const Record& quest, std::int64_t local)
{
    Plan plan(quest);
    for (std::int64_t day = day_of(local), back = 0; back < SEARCH_DAYS; ++back)
        if (std::int64_t reset = (day - back) * DAY + plan.second; plan.has(day - back) && reset <= local)
            return reset;
    return -1;
}

std::int64_t QuestSchedule::next_reset(const Record& quest, std::int64_t local)
{
    Plan plan(quest);
    for (std::int64_t day = day_of(local), ahead = 0; ahead < SEARCH_DAYS; ++ahead)
        if (std::int64_t reset = (day + ahead) * DAY + plan.second; plan.has(day + ahead) && reset > local)
            return reset;
    return -1;
}

bool QuestSchedule::is_open(const Record& quest, std::int64_t done_at, std::int64_t now, std::int64_t offset)
{
    std::int64_t reset = last_reset(quest, now + offset);
    // It may have been done before the clocks were changed.
    const double change = local_offset(static_cast<double>(done_at)) - local_offset(static_cast<double>(now));
    return reset >= 0 && done_at + offset + static_cast<std::int64_t>(change) < reset;
}

std::int64_t QuestSchedule::seconds_left(const Record& quest, std::int64_t now, std::int64_t offset)
{
    std::int64_t reset = next_reset(quest, now + offset);
    return reset < 0 ? -1 : reset - now - offset;
}

std::int64_t QuestSchedule::next_midnight(std::int64_t now, std::int64_t offset)
{
    return (day_of(now + offset) + 1) * DAY - offset;
}
