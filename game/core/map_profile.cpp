#include "game/core/map_profile.h"

#include "base/text.h"
#include "scene/node.h"
#include "scene/tree.h"
#include "system/command_line.h"

namespace {

struct Map {
    const char* name;
    const char* data;
    const char* title;
};

constexpr Map MAPS[] = {
    {MapProfile::HOME, "data/map_objects.json", "Wendelmoor"},
    {MapProfile::BUNKER, "data/map_objects_bunker.json", "Bunker"},
    {MapProfile::ZEITREISE, "data/map_objects_zeitreise_editor.json", "Zeitreise 1862"},
    {MapProfile::DUNGEON, "data/map_objects_dungeon.json", "Operation Zaruvirudive"},
    {MapProfile::ZEDIVAVEZID, "data/map_objects_zedivavezid.json", "Operation Zedivavezid"},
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

std::string MapProfile::data_path() const
{
    const Map* map = find_map(current);
    return map ? map->data : MAPS[0].data;
}

void MapProfile::apply_args(const CommandLine& line)
{
    constexpr std::string_view SWITCH = "--map=";
    for (std::string_view word : line.game) {
        if (!word.starts_with(SWITCH))
            continue;
        const std::string_view name = word.substr(SWITCH.size());
        if (is_map(name))
            current = name;
        else
            warn("Die Karte \"%s\" gibt es nicht, es bleibt bei %s.", name, current);
    }
}

MapProfile& map_profile(const Node& node) { return node.tree().keep<MapProfile>(); }
