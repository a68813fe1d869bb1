#pragma once

#include "base/calendar.h"
#include "base/value.h"
#include "game/maps/seasonal/firework_piece.h"
#include "math/vector2.h"

#include <vector>

// What goes up round New Year, and when. From the second of the calendar alone, so that all who look see the same.
namespace SilvesterPlan {
struct Settings {
    std::string mode = "auto"; // "an" or "aus"
    std::string from = "29.12.", to = "01.01.";
    double strength = 1;

    static Settings from_objects(const std::vector<Record>& map_objects); // of the type "silvester"
};

double rate_per_minute(const Moment& moment);

struct SizeMix {
    double small, medium, large; // add up to 1
};
SizeMix size_mix(const Moment& moment, bool is_night);

struct Launch {
    double time; // seconds of the calendar
    Vector2 place;
    FireworkKind kind;
    std::uint32_t seed;
    bool operator==(const Launch&) const = default;
};
// All launches of one second. `moment`: when it counts as, for a show at any season.
std::vector<Launch> launches(
    std::int64_t second, const Moment& moment, double strength, bool is_night, const std::vector<Vector2>& places);
} // namespace SilvesterPlan
