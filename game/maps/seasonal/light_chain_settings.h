#pragma once

#include <string>
#include <vector>

class Node;
class Record;
struct Date;

// How the home town is dressed for Christmas, as its map or its server's operator says.
struct LightChainSettings {
    std::string mode = "auto"; // "an": always; "auto": in its season; else never
    std::string from = "advent", to = "28.12.";
    bool only_by_night = true;
    bool twinkles = false;
    std::string form = "gemischt";
    bool has_side_streets = true, has_chains = true, has_trees = true, has_wound_trees = true, has_sleigh = true;

    static LightChainSettings of(const Node& node);                                 // as its map says
    static LightChainSettings from_objects(const std::vector<Record>& map_objects); // of the type "light_chains"
    bool hang(const Date& today) const;
    bool operator==(const LightChainSettings&) const = default;
};
