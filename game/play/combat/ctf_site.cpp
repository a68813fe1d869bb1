#include "game/play/combat/ctf_site.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/map_object.h"
#include "game/core/quest_schedule.h"
#include "math/scalar.h"

#include <algorithm>
#include <set>

using QuestSchedule::DAY;

// "18:30", or a whole hour alone.
static int read_time(std::string_view text)
{
    return read_clock(text.find(':') == text.npos ? std::string(text) + ":00" : std::string(text));
}

static std::vector<int> read_reset_times(const Record& object)
{
    const std::string mode = object.text("reset_modus");
    std::set<int> times;
    if (mode == "zeiten")
        for (const std::string& text : split_list(object.text("reset_zeiten")))
            times.insert(read_time(text));
    if (mode == "stunden") {
        const int step = int(nearest(std::max(object.number("reset_stunden", 1), 0.25) * 3600));
        for (int time = 0; time < DAY; time += step)
            times.insert(time);
    }
    times.erase(-1);
    return {times.begin(), times.end()};
}

CtfSite::CtfSite(const Record& object)
    : id(object.text("id"))
    , name(object.text("name", id))
    , place{object.number("x"), object.number("z")}
    , spawn(place + Vector2{object.number("spawn_dx"), -object.number("spawn_dz")})
    , radius(std::max(object.number("radius", 5), 0.5))
    , capture_seconds(std::max(object.number("fang_sekunden", 300), 1.0))
    , lowest(object.number("hoehe_von", -10))
    , highest(object.number("hoehe_bis", 100))
    , spawn_spread(object.number("spawn_streuung", 2))
    , floor(stock_y(object))
    , level_min(object.whole("level_min"))
    , quest(object.text("quest"))
    , is_one_enough(object.text("zugang") == "oder")
    , reset_times(read_reset_times(object))
{
}

bool CtfSite::contains(Vector3 point) const
{
    return (Vector2{point.x, point.z} - place).length() <= radius && point.y >= lowest && point.y <= highest;
}

bool CtfSite::access_ok(int level, bool is_quest_done) const
{
    const bool is_grown = level >= level_min;
    if (quest.empty() || level_min <= 0)
        return quest.empty() ? is_grown : is_quest_done;
    return is_one_enough ? is_grown || is_quest_done : is_grown && is_quest_done;
}

static std::int64_t midnight(std::int64_t local) { return local - (local % DAY + DAY) % DAY; }

std::int64_t CtfSite::next_reset(std::int64_t now, std::int64_t offset) const
{
    if (reset_times.empty())
        return -1;
    const std::int64_t today = midnight(now + offset);
    const auto next = std::upper_bound(reset_times.begin(), reset_times.end(), now + offset - today);
    return (next == reset_times.end() ? today + DAY + reset_times.front() : today + *next) - offset;
}

std::int64_t CtfSite::last_reset(std::int64_t now, std::int64_t offset) const
{
    if (reset_times.empty())
        return -1;
    const std::int64_t today = midnight(now + offset);
    const auto next = std::upper_bound(reset_times.begin(), reset_times.end(), now + offset - today);
    return (next == reset_times.begin() ? today - DAY + reset_times.back() : today + next[-1]) - offset;
}
