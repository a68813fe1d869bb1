#include "game/maps/town/map_override.h"

#include "base/text.h"
#include "game/core/fear_zones.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/core/pve_zones.h"
#include "net/synchronizer.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

MapOverride::MapOverride() : Node("Kartenbereiche")
{
    static const Fields<State> STATE = {{":is_active", &State::is_active}, {":objects", &State::objects}};
    sync(_state, STATE, {}, [this](const State&) {
        if (!is_server() && _state.is_active)
            map_object_list(*this).set_server_objects(_state.objects.records());
    });
}

void MapOverride::server_start()
{
    MapObjectList& list = map_object_list(*this);
    if (!list.load_server_file(server_content_folder(tree().keep<CommandLine>()), map_profile(*this).current))
        return;
    print("Kartenbereiche: %d aus der Server-Datei map_objects.json", list.server_objects().size());
    _name_silent_areas();
}

// Players hear what belongs to the packaged town: a brook murmurs on every server, and none puts a noise anywhere.
void MapOverride::_name_silent_areas()
{
    MapObjectList& list = map_object_list(*this);
    const std::vector<Record>& packaged = list.program_objects(map_profile(*this).data_path());
    for (const Record& area : list.server_objects())
        if (const std::string sound = area.text("klang"); !sound.empty()
            && std::ranges::none_of(packaged,
                [&](const Record& other) { return other.text("klang") == sound && point_of(other) == point_of(area); }))
            warn("Kartenbereiche: \"klang\": \"%s\" bleibt still, es gehoert nach content/data (content/README.md).",
                sound);
}

void MapOverride::ready()
{
    MapObjectList& list = map_object_list(*this);
    list.changed.connect(*this, &MapOverride::_take);
    if (world_of(*this).has_map())
        _take(); // the map before this one had other places
}

void MapOverride::_take()
{
    const MapObjectList& list = map_object_list(*this);
    pve_zones(*this).load(map_objects(*this));
    tree().keep<FearZones>().load(map_objects(*this));
    if (!is_server())
        return;
    _state = {.is_active = list.has_server_objects()};
    for (const Record& object : list.server_objects())
        _state.objects.append(object);
}

void MapOverride::leave_world() { map_object_list(*this).clear_server_objects(); }
