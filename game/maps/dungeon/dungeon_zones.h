#pragma once

#include <vector>

// A stretch of the corridor, on one side or (0) on both.
struct ArcSpan {
    double from, to;
    int side = 0;

    bool contains(double arc) const { return arc > from && arc < to; }
};

// The side rooms and the blast doors behind them.
struct DungeonPair {
    double arc;
    int side;
    const char* name;
    const char* theme;
    double gate; // of its blast door; -1: it has none
};
inline constexpr DungeonPair DUNGEON_PAIRS[] = {
    {252, 1, "LAGER", "lager", 266},
    {633, -1, "TECHNIK", "technik", 642},
    {791, -1, "BÜRO", "buero", 801},
    {1000, 1, "SANITÄT", "sanitaet", 1018},
    {1070, 1, "FUNKRAUM", "funk", 1082},
    {1420, -1, "SCHLAFRAUM", "schlaf", -1},
};
inline constexpr double END_GATE_ARC = 1585;

// What follows for the corridor.
class DungeonZones {
public:
    static bool opening_between(double from, double to, int side); // the wall is left out there
    static bool in_keep_free(double arc, int side = 0);            // no obstacles there
    static bool overlaps_keep_free(const ArcSpan& span);
    static bool in_dark_section(double arc); // without lamps
};
