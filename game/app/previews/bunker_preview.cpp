#include "game/app/previews/bunker_preview.h"

#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/maps/bunker/bunker_air.h"
#include "game/maps/bunker/bunker_map.h"
#include "game/maps/town/map_props.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "scene/tree.h"
#include "system/command_line.h"

static constexpr Vector3 HALL_START{0, 0.1f, -12}, ROOM_START{1.25f, 0.1f, 13.75f};

BunkerPreview::BunkerPreview() : MapWalk(MapProfile::BUNKER, {}) {}

void BunkerPreview::begin()
{
    walker().title = "Bunker-Vorschau";
    walker().help
        = "WASD gehen  Shift rennen  Leertaste springen  G fliegen (Q/E)  L Lampe  K Karten-Editor  Esc Maus frei";
    walker().shows = Walker::FLAT_PLACE;
    walker().put(HALL_START, PI);
    add_minimap();
}

BackroomsPreview::BackroomsPreview()
    : MapWalk(MapProfile::BUNKER, {})
    , _room{{"type", "bunker_raum"}, {"x", 0}, {"z", 0}, {"breite", 20}, {"tiefe", 30}, {"hoehe", 3}, {"tueren", ""}}
{
}

void BackroomsPreview::enter_world()
{
    MapWalk::enter_world();
    add<BunkerAir>();
}

void BackroomsPreview::begin()
{
    _room.set("seed", tree().keep<CommandLine>().whole("seed", 1));
    _build();
    walker().help = "WASD gehen  Shift rennen  Leertaste springen  G fliegen (Q/E)  N neue Aufteilung  Esc Maus frei";
    walker().shows = Walker::FLAT_PLACE;
    walker().put(ROOM_START, 0);
    walker().on_key(Keys::N, [this] {
        _room.set("seed", _room.whole("seed") + 1);
        _build();
        walker().put(ROOM_START);
    });
    add_minimap();
}

void BackroomsPreview::_build()
{
    if (_root)
        _root->remove();
    _root = add<Node3D>("Raeume");
    MapParts parts(*_root);
    MapProps::build(_room, parts);
    parts.place();
    BunkerMap({_room}, BunkerMap::ROOM_ALONE).show(tree(), 0);
    walker().title = format("Raum-Muster 20 x 30 m   Aufteilung %d", _room.whole("seed"));
}
