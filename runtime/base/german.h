#pragma once

#include <string>

// Numbers as Germans write them.

std::string decimal(double value, int digits);   // 1234.5 with one digit: "1234,5"
std::string short_decimal(double value);         // at most one digit, none when it is 0: "12", "12,5"
std::string minutes_and_seconds(double seconds); // "10:00"
std::string time_left(double seconds);           // the same, rounded up, and from an hour on "1:02:03"
