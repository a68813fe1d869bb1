#pragma once

#include "base/color.h"

#include <string>
#include <string_view>

// The four factions. A team is a whole number everywhere; -1: none, or choose for me.
class Teams {
public:
    enum { BLUE, RED, YELLOW, GREEN };
    static constexpr int COUNT = 4;
    static constexpr int MAX_PLAYERS_PER_TEAM = 5;
    static constexpr int AUTO = -1;

    static constexpr const char* NAMES[COUNT] = {"Blau", "Rot", "Gelb", "Grün"};
    static constexpr const char* DIRECTIONS[COUNT] = {"Süd", "Nord", "Ost", "West"};
    static constexpr const char* SPAWN_NODES[COUNT] = {"Blau", "Rot", "Gelb", "Gruen"};
    static constexpr const char* ARG_NAMES[COUNT] = {"blau", "rot", "gelb", "gruen"};
    static constexpr Color COLORS[COUNT] = {{0.15, 0.45, 1.0}, {0.95, 0.12, 0.1}, {1.0, 0.85, 0.1}, {0.15, 0.85, 0.2}};

    // Numbers outside of the table count as its nearest row.
    static Color color(int team);
    static const char* team_name(int team);
    static std::string bbcode(int team, std::string_view text = ""); // in the team's colour; empty: its name
    static int from_arg(std::string_view value);                     // "auto" and unknown words: AUTO
};
