#pragma once

#include "base/color.h"

#include <string>
#include <string_view>

// "#f0a23a" as content writes it: 3, 4, 6 or 8 digits, with or without "#". False for anything else.
bool read_color(std::string_view text, Color& color);
Color color_of(std::string_view text, const Color& otherwise);
Color paint_of(std::string_view text, const Color& otherwise); // the same, or a common name: "red", "silver"
std::string color_text(const Color& color);                    // "f0a23a", without alpha
