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
    const char* gear_context = "";            // of what is worn there, see worn_gear.h; empty: nothing works
    std::vector<std::string_view> switches{}; // of its server, when it isn't told otherwise
    bool has_rounds = false, shows_damage = false;
};

// Home, then the others. Their order is that of their servers' ports: a new one comes last.
const Map MAPS[] = {
    {MapProfile::HOME, "Wendelmoor", "data/map_objects.json", "openworld"},
    {MapProfile::ZEITREISE, "Zeitreise 1862", "data/map_objects_zeitreise_editor.json", "zeitreise"},
    {.name = MapProfile::DUNGEON,
        .title = "Operation Zaruvirudive",
        .data = "data/map_objects_dungeon.json",
        .gear_context = "dungeon",
        .shows_damage = true},
    {.name = MapProfile::ZEDIVAVEZID,
        .title = "Operation Zedivavezid",
        .data = "data/map_objects_zedivavezid.json",
        .switches = {"--round-minutes=25", "--daylight-time=19:00"},
        .has_rounds = true},
    {MapProfile::BUNKER, "Bunker", "data/map_objects_bunker.json"},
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
    return !map ? 0 : map == MAPS ? realm.port : realm.maps_port + int(map - MAPS) - 1;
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

void MapProfile::apply_args(CommandLine& line)
{
    for (const std::string& name : line.texts("map"))
        if (is_map(name))
            current = name;
        else
            warn("Die Karte \"%s\" gibt es nicht, es bleibt bei %s.", name, current);
    line.expect(format("--port=%d", port(current, NetConfig::realms().front())));
    for (std::string_view word : find_map(current)->switches)
        line.expect(word);
}

MapProfile& map_profile(const Node& node) { return node.tree().keep<MapProfile>(); }
