#include "base/german.h"

#include "base/text.h"

#include <cmath>

std::string decimal(double value, int digits)
{
    std::string text = fill("%." + std::to_string(digits) + "f", {value});
    if (std::size_t point = text.find('.'); point != std::string::npos)
        text[point] = ',';
    return text;
}

std::string short_decimal(double value)
{
    std::string text = decimal(value, 1);
    return text.ends_with(",0") ? text.substr(0, text.size() - 2) : text;
}

std::string minutes_and_seconds(double seconds)
{
    auto whole = static_cast<long long>(seconds > 0 ? seconds : 0);
    return format("%d:%02d", whole / 60, whole % 60);
}

std::string time_left(double seconds)
{
    const double whole = std::ceil(seconds);
    return whole < 3600
        ? minutes_and_seconds(whole)
        : format("%d:%02d:%02d", int(whole / 3600), int(whole / 60) % 60, static_cast<long long>(whole) % 60);
}
