#include "game/core/map_profile.h"

#include "base/text.h"
#include "game/core/net_config.h"
#include "scene/node.h"
#include "scene/tree.h"
#include "system/command_line.h"

namespace {

struct Map {
    const char* name;
    const char* title;
    const char* data;
    int RealmEntry::*port;
    const char* gear_context = ""; // of what is worn there, see worn_gear.h; empty: nothing works
    bool has_rounds = false, shows_damage = false;
};

// Home, then the others.
const Map MAPS[] = {
    {MapProfile::HOME, "Wendelmoor", "data/map_objects.json", &RealmEntry::port, "openworld"},
    {MapProfile::ZEITREISE, "Zeitreise 1862", "data/map_objects_zeitreise_editor.json", &RealmEntry::zeitreise_port,
        "zeitreise"},
    {.name = MapProfile::DUNGEON,
        .title = "Operation Zaruvirudive",
        .data = "data/map_objects_dungeon.json",
        .port = &RealmEntry::dungeon_port,
        .gear_context = "dungeon",
        .shows_damage = true},
    {.name = MapProfile::ZEDIVAVEZID,
        .title = "Operation Zedivavezid",
        .data = "data/map_objects_zedivavezid.json",
        .port = &RealmEntry::zedivavezid_port,
        .has_rounds = true},
    {MapProfile::BUNKER, "Bunker", "data/map_objects_bunker.json", &RealmEntry::bunker_port},
};

const Map* find_map(std::string_view name)
{
    for (const Map& map : MAPS)
        if (map.name == name)
            return &map;
    return nullptr;
}

} // namespace

bool MapProfile::is_map(std::string_view name) { return find_map(name); }

std::string MapProfile::title(std::string_view name)
{
    const Map* map = find_map(name);
    return map ? map->title : std::string(name);
}

std::vector<std::string> MapProfile::names()
{
    std::vector<std::string> names;
    for (const Map& map : MAPS)
        names.push_back(map.name);
    return names;
}

int MapProfile::port(std::string_view name, const RealmEntry& realm)
{
    const Map* map = find_map(name);
    return map ? realm.*map->port : 0;
}

std::string MapProfile::gear_context(std::string_view name)
{
    const Map* map = find_map(name);
    return map ? map->gear_context : "";
}

std::string MapProfile::data_path() const
{
    const Map* map = find_map(current);
    return map ? map->data : MAPS[0].data;
}

bool MapProfile::has_rounds() const
{
    const Map* map = find_map(current);
    return map && map->has_rounds;
}

bool MapProfile::shows_damage() const
{
    const Map* map = find_map(current);
    return map && map->shows_damage;
}

void MapProfile::apply_args(const CommandLine& line)
{
    for (const std::string& name : line.texts("map"))
        if (is_map(name))
            current = name;
        else
            warn("Die Karte \"%s\" gibt es nicht, es bleibt bei %s.", name, current);
}

MapProfile& map_profile(const Node& node) { return node.tree().keep<MapProfile>(); }
