#include "game/core/teams.h"

#include "math/scalar.h"

#include <cstdio>

Color Teams::color(int team) { return COLORS[clamp(team, 0, COUNT - 1)]; }

const char* Teams::team_name(int team) { return NAMES[clamp(team, 0, COUNT - 1)]; }

std::string Teams::bbcode(int team, std::string_view text)
{
    const Color c = color(team);
    char digits[8];
    std::snprintf(digits, sizeof digits, "%02x%02x%02x", int(nearest(c.r * 255)), int(nearest(c.g * 255)),
        int(nearest(c.b * 255)));
    return "[color=#" + std::string(digits) + "]" + std::string(text.empty() ? team_name(team) : text) + "[/color]";
}

int Teams::from_arg(std::string_view value)
{
    std::string lower(value);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    for (int team = 0; team < COUNT; ++team)
        if (lower == ARG_NAMES[team])
            return team;
    return AUTO;
}
