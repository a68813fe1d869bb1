#pragma once

#include "game/app/previews/map_walk.h"

// Any map, first seen from a place: --map=Dungeon --at=0,2,0 --look=10,2,5. In the dungeon --arc=250 stands in the
// corridor and looks along it.
class MapView : public MapWalk {
public:
    MapView();

private:
    void begin() override;
};
