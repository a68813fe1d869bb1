#pragma once

#include "game/app/previews/map_walk.h"

class DungeonWorld;
class SlowerBeam;

// The dungeon without its people: its doors, gates and portal work by keys, and switches stage what else belongs there.
//
//     wendelmoor --scene dungeon -- --bogen=250 --tore-offen --shot=gang.png
class DungeonPreview : public MapWalk {
public:
    DungeonPreview();

private:
    void begin() override;
    void frame(double seconds) override;
    void _add_keys();
    void _read_switches();

    void _look_into_room(int room);
    void _look_at_door(int door);
    void _stand_in_corridor(double arc, double height, double pitch);
    void _add_heal_circle();
    void _add_light(const std::string& numbers);
    Task<> _test_door();
    Task<> _rain_numbers();

    DungeonWorld* _dungeon = nullptr;
    SlowerBeam* _beam = nullptr;
    int _room = -1, _door = -1; // looked at last
};
