#pragma once

#include "scene/node3d.h"

#include <vector>

class DungeonKit;

// A draft of a deeper way into the bunker: a house under grass, four flights of stairs, three side rooms, a hall 30 m
// below. Keys 1 to 7 lead along it, --shots=FOLDER takes ten pictures.
class TunnelPreview : public Node3D {
public:
    TunnelPreview();

private:
    struct Stretch { // of the tunnel's floor, towards -z
        float from, to, top, bottom;
        float middle() const { return (from + to) / 2; }
        float length() const { return from - to; }
    };
    struct Landing : Stretch {
        int side; // of its corridor: -1 is -x
        const char* name;
    };

    void ready() override;
    void _make_air();
    void _entrance();
    void _landscape();
    void _hollow(DungeonKit& kit, const Stretch& stretch, int open_side = 0);
    void _stairs();
    void _services();
    void _side_way(const Landing& landing);
    void _side_door(DungeonKit& kit);
    void _side_corridor(DungeonKit& kit, const char* name);
    void _side_room(DungeonKit& kit, const char* name);
    void _hall();
    void _add_walker();

    std::vector<Stretch> _flights;
    std::vector<Landing> _landings;
    Stretch _entry, _bottom; // level ones
};
