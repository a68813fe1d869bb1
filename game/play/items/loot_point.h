#pragma once

#include "game/play/items/item_type.h"

#include <optional>

class CommandLine;
class ItemCatalog;

// A place on a map where an item lies and comes back some time after it was taken: one file in the map's folder
// "items".
struct LootPoint {
    std::string id;
    std::string item;
    int count = 1;
    std::string anchor = "mitte";      // or "spawn_blau", "spawn_rot", "spawn_gelb", "spawn_gruen"
    double east = 0, north = 0;        // metres from there
    double spread = 0;                 // radius of the disc it may lie in
    double ring_from = 0, ring_to = 0; // instead of the disc, when ring_to is above 0
    double building_distance = 0;
    double respawn = 300; // seconds
    std::string quest;    // not empty: only for those who run it
    bool is_always_visible = false;
    bool is_for_team = false;
    std::string glows, spins;       // "ja" or "nein" instead of what the item says
    std::string model;              // "standard": the plain look
    std::optional<double> height{}; // of a floor above or below the ground
};

std::vector<LootPoint> load_loot(const CommandLine& line, const ItemCatalog& items, const std::string& map);

// How a pickup looks, in the short keys of its spawn record: "gl", "sp", "md", "pl", "fb", "vi", "sh".
Record pickup_look(const ItemCatalog& items, const std::string& item, const LootPoint* point = nullptr);
