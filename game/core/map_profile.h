#pragma once

#include <string>
#include <string_view>
#include <vector>

class CommandLine;
class Node;
struct RealmEntry;

// The maps, and which of them this program is on. It outlives scenes: map_profile(node).
class MapProfile {
public:
    // These keys are also folder names in the content, and what quests, items and the web panel call the maps.
    static constexpr const char* HOME = "Wendelmoor";
    static constexpr const char* BUNKER = "Bunker";
    static constexpr const char* ZEITREISE = "Zeitreise";
    static constexpr const char* DUNGEON = "Dungeon";
    static constexpr const char* ZEDIVAVEZID = "Operation_Zedivavezid";

    static bool is_map(std::string_view name);
    static std::string title(std::string_view name);                 // of an unknown name: itself
    static std::vector<std::string> names();                         // home first
    static int port(std::string_view name, const RealmEntry& realm); // 0: that realm has no server for it
    static std::string gear_context(std::string_view name);

    std::string current = HOME;

    bool is_home() const { return current == HOME; }
    bool is_bunker() const { return current == BUNKER; }
    bool is_zeitreise() const { return current == ZEITREISE; }
    bool is_dungeon() const { return current == DUNGEON; }
    bool is_zedivavezid() const { return current == ZEDIVAVEZID; }
    bool is_underground() const { return is_bunker() || is_dungeon(); }
    std::string data_path() const; // of its map objects, in the content
    bool has_rounds() const;       // people compete there, in a realm, too
    bool shows_damage() const;     // as numbers and bars
    void apply_args(const CommandLine& line);
};

MapProfile& map_profile(const Node& node);
