#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Days and clocks. "Unix" is seconds since 1 January 1970, 00:00 UTC.

double unix_time();
double passed_seconds();              // never set back, for measuring
int whole_seconds_until(double unix); // rounded up, as countdowns are shown; 0 when it is over

struct Date {
    int year = 1970, month = 1, day = 1;
    bool operator==(const Date&) const = default;
};

struct Moment : Date {
    int hour = 0, minute = 0, second = 0;
    int weekday = 3; // 0 is Monday
};

// Days since 1 January 1970, also before it. The 31st of a short month counts on into the next.
std::int64_t day_number(const Date& date);
Date date_of(std::int64_t day_number);
int weekday_of(const Date& date);                  // 0 is Monday
bool read_date(std::string_view text, Date& date); // "2026-12-31"; false when there is no such day
int read_clock(std::string_view text);             // "7:05" in seconds of the day; -1 when that is no time

Moment utc_moment(double unix);
Moment local_moment(double unix); // on this machine's clock
double local_offset(double unix); // seconds that this machine's clock is ahead of UTC then
double unix_of(const Moment& utc);

std::string date_time_text(const Moment& moment); // "2026-12-31 14:05:09"
