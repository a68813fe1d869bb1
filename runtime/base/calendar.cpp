#include "base/calendar.h"

#include "base/text.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cmath>
#include <ctime>

namespace {
constexpr std::int64_t DAY = 86400;
}

double unix_time()
{
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

double passed_seconds()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

int whole_seconds_until(double unix) { return std::max(0, static_cast<int>(std::ceil(unix - unix_time()))); }

// Years that begin in March have their leap day at the end, which makes both ways plain arithmetic.
std::int64_t day_number(const Date& date)
{
    std::int64_t year = date.year - (date.month <= 2);
    std::int64_t era = (year >= 0 ? year : year - 399) / 400;
    std::int64_t year_of_era = year - era * 400;
    std::int64_t day_of_year = (153 * (date.month + (date.month > 2 ? -3 : 9)) + 2) / 5 + date.day - 1;
    return era * 146097 + year_of_era * 365 + year_of_era / 4 - year_of_era / 100 + day_of_year - 719468;
}

Date date_of(std::int64_t day)
{
    day += 719468;
    std::int64_t era = (day >= 0 ? day : day - 146096) / 146097;
    std::int64_t day_of_era = day - era * 146097;
    std::int64_t year = (day_of_era - day_of_era / 1460 + day_of_era / 36524 - day_of_era / 146096) / 365;
    std::int64_t day_of_year = day_of_era - (365 * year + year / 4 - year / 100);
    std::int64_t month = (5 * day_of_year + 2) / 153;
    Date date;
    date.day = static_cast<int>(day_of_year - (153 * month + 2) / 5 + 1);
    date.month = static_cast<int>(month < 10 ? month + 3 : month - 9);
    date.year = static_cast<int>(year + era * 400 + (date.month <= 2));
    return date;
}

int weekday_of(const Date& date) { return static_cast<int>(((day_number(date) + 3) % 7 + 7) % 7); }

bool read_date(std::string_view text, Date& date)
{
    Date read;
    const char* next = text.data();
    const char* end = next + text.size();
    for (int* part : {&read.year, &read.month, &read.day}) {
        auto result = std::from_chars(next, end, *part);
        bool is_last = part == &read.day;
        if (result.ec != std::errc() || (is_last ? result.ptr != end : result.ptr == end || *result.ptr != '-'))
            return false;
        next = result.ptr + 1;
    }
    if (read.month < 1 || read.month > 12 || read.day < 1 || !(date_of(day_number(read)) == read))
        return false;
    date = read;
    return true;
}

Moment utc_moment(double unix)
{
    auto seconds = static_cast<std::int64_t>(std::floor(unix));
    std::int64_t day = (seconds >= 0 ? seconds : seconds - DAY + 1) / DAY;
    auto rest = static_cast<int>(seconds - day * DAY);
    Date date = date_of(day);
    return {date, rest / 3600, rest / 60 % 60, rest % 60, weekday_of(date)};
}

Moment local_moment(double unix) { return utc_moment(unix + local_offset(unix)); }

double local_offset(double unix)
{
    auto seconds = static_cast<std::time_t>(std::floor(unix));
    std::tm local{};
    return localtime_r(&seconds, &local) ? static_cast<double>(local.tm_gmtoff) : 0;
}

double unix_of(const Moment& utc)
{
    return static_cast<double>(day_number(utc) * DAY + utc.hour * 3600 + utc.minute * 60 + utc.second);
}

std::string date_time_text(const Moment& m)
{
    return format("%04d-%02d-%02d %02d:%02d:%02d", m.year, m.month, m.day, m.hour, m.minute, m.second);
}
