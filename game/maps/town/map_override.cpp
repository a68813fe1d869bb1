#include "game/maps/town/map_override.h"

#include "base/text.h"
#include "game/core/fear_zones.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/core/pve_zones.h"
#include "net/synchronizer.h"
#include "scene/tree.h"
#include "system/command_line.h"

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
    if (list.load_server_file(server_content_folder(tree().keep<CommandLine>()), map_profile(*this).current))
        print("Kartenbereiche: %d aus der Server-Datei map_objects.json", list.server_objects().size());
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
