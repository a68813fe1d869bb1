#pragma once

#include "base/calendar.h"

#include <string_view>

// Seasons as people write them: from "advent" to "06.01.", whatever the year. Days count as month * 100 + day.
namespace SeasonRange {
int parse(std::string_view text, int year); // 0 when it is no day
int first_advent(int year);
bool active(std::string_view from, std::string_view to, const Date& date); // both days included
bool is_among(std::string_view days, const Date& date);                    // "06.12., 24.12."; none means every day
} // namespace SeasonRange
