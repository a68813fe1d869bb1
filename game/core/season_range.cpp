#include "game/core/season_range.h"

#include "base/letters.h"

#include <algorithm>

namespace {

int code(const Date& date) { return date.month * 100 + date.day; }

} // namespace

int SeasonRange::parse(std::string_view text, int year)
{
    const std::string day = lower_case(trimmed(text));
    if (day == "advent") // begins with December at the latest
        return std::min(first_advent(year), 1201);
    std::vector<std::string> parts = split(day, '.');
    std::erase(parts, "");
    if (parts.size() < 2)
        return 0;
    Date date{year};
    const bool is_day = read_whole(parts[1], date.month) && read_whole(parts[0], date.day) && date.month >= 1
        && date.month <= 12 && date.day >= 1 && date.day <= 31;
    return is_day ? code(date) : 0;
}

int SeasonRange::first_advent(int year)
{
    const Date christmas{year, 12, 25};
    const int from_sunday = weekday_of(christmas) + 1; // the fourth one lies before Christmas, never on it
    return code(date_of(day_number(christmas) - from_sunday - 21));
}

bool SeasonRange::active(std::string_view from, std::string_view to, const Date& date)
{
    const int first = parse(from, date.year), last = parse(to, date.year), today = code(date);
    const int begin = first ? first : 101, end = last ? last : 1231;
    return begin <= end ? begin <= today && today <= end : today >= begin || today <= end;
}

bool SeasonRange::is_among(std::string_view days, const Date& date)
{
    const std::vector<std::string> all = split(days, ',');
    return trimmed(days).empty() || std::any_of(all.begin(), all.end(), [&date](const std::string& day) {
        return parse(day, date.year) == code(date);
    });
}
