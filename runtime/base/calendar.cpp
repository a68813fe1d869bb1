#include "base/calendar.h"

#include "base/letters.h"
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

static std::chrono::year_month_day calendar_day(const Date& date)
{
    return std::chrono::year(date.year) / date.month / date.day;
}

std::int64_t day_number(const Date& date)
{
    const std::chrono::sys_days first{std::chrono::year(date.year) / date.month / 1};
    return first.time_since_epoch().count() + date.day - 1;
}

Date date_of(std::int64_t day)
{
    const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day))};
    return {static_cast<int>(date.year()), static_cast<int>(unsigned(date.month())),
        static_cast<int>(unsigned(date.day()))};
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
    if (!calendar_day(read).ok())
        return false;
    date = read;
    return true;
}

int read_clock(std::string_view text)
{
    const std::vector<std::string> parts = split(text, ':');
    int hours = 0, minutes = 0;
    const bool is_time = parts.size() == 2 && read_whole(parts[0], hours) && read_whole(parts[1], minutes) && hours >= 0
        && hours < 24 && minutes >= 0 && minutes < 60;
    return is_time ? hours * 3600 + minutes * 60 : -1;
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
