#include "base/color_text.h"

#include <charconv>

bool read_color(std::string_view text, Color& color)
{
    if (text.starts_with('#'))
        text.remove_prefix(1);
    std::string digits;
    for (char c : text)
        digits.append(text.size() <= 4 ? 2 : 1, c);
    if (digits.size() == 6)
        digits += "ff";
    std::uint32_t number = 0;
    const char* end = digits.data() + digits.size();
    if (digits.size() != 8 || std::from_chars(digits.data(), end, number, 16).ptr != end)
        return false;
    color = hex(number >> 8, (number & 255) / 255.0);
    return true;
}

Color color_of(std::string_view text, const Color& otherwise)
{
    Color color = otherwise;
    read_color(text, color);
    return color;
}

std::string color_text(const Color& color)
{
    std::string text;
    for (float part : {color.r, color.g, color.b}) {
        int value = static_cast<int>((part < 0 ? 0 : part > 1 ? 1 : part) * 255 + 0.5f);
        for (int digit : {value >> 4, value & 15})
            text += "0123456789abcdef"[digit];
    }
    return text;
}
