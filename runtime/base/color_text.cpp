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

Color paint_of(std::string_view text, const Color& otherwise)
{
    static constexpr struct {
        std::string_view name;
        unsigned rgb;
    } NAMES[] = {{"black", 0x000000}, {"blue", 0x0000ff}, {"brown", 0xa52a2a}, {"gold", 0xffd700}, {"gray", 0x808080},
        {"green", 0x008000}, {"grey", 0x808080}, {"navy", 0x000080}, {"orange", 0xffa500}, {"pink", 0xffc0cb},
        {"purple", 0x800080}, {"red", 0xff0000}, {"silver", 0xc0c0c0}, {"white", 0xffffff}, {"yellow", 0xffff00}};
    for (const auto& row : NAMES)
        if (row.name == text)
            return hex(row.rgb);
    return color_of(text, otherwise);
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
