#pragma once

#include "base/value.h"
#include "game/maps/houses/house_pieces.h"
#include "game/maps/houses/house_shell.h"

// Builds a house from its template: outer walls with their openings, floors, inner walls, doors, windows, lamps,
// furniture, stairs and a roof. Everything goes below the house's node, the same on every machine.
class HouseLayout {
public:
    static Record load_template(const std::string& name); // "data/houses/NAME.json"; empty when it can't be read
    static Vector2 plan_size(const Record& data);
    // Metres from the end where e is 0 to the middle of the first outer door of that role; not a number without one.
    static double door_center_of(const Record& data, std::string_view role, double inner_width, bool is_mirrored);

    HouseLayout(Node3D& house, const Record& data, Vector3 outer_size, bool is_mirrored); // depth, height, width
    void build(Color plaster, double plaster_top = 1000);

private:
    struct Storey {
        std::string name;
        double level = 0, ceiling = 2.5;
    };
    // One of the four outer walls: which axis runs along it, and where its inner face lies.
    struct Side {
        bool runs_along_e;
        double inner_face, out; // +1: away from it the other axis grows
    };
    Side _side(std::string_view name) const;
    std::pair<Range, Range> _box_of(const Side& side, Range along, Range across) const; // e, n
    Storey _storey_of(const Record& floor) const;
    Storey _storey_named(const std::string& name) const;

    void _build_shell(Color plaster, double plaster_top);
    void _measure_daylight();
    void _measure_gable_light(const Record& roof);
    void _build_storey(const Record& floor);
    void _build_inner_wall(const Record& wall, const Storey& storey);
    void _build_outer_door(const Record& door, const Storey& storey);
    void _build_window(const Record& window, const Storey& storey);
    void _build_light_well(const Record& well, const Side& side, Range along, double bottom);
    void _build_lamps(const Record& floor, const Storey& storey);
    static std::vector<Vector2> _lamp_spots(const Record& room); // on the plan
    void _add_light(Vector2 spot, const Record& room, const Storey& storey);
    void _build_entrance_steps();
    void _build_stair(const Record& stair);
    void _build_roof(const Record& roof);
    static double _wall_top(const Record& roof);
    static std::vector<Range> _doors_of(const Record& inner_wall); // in order

    // Where a door hangs: from its hinge along the opening. A swing of +1 opens it towards its own -z.
    struct Opening {
        Vector3 hinge;
        float yaw, width;
        int swing;
    };
    Opening _opening(bool runs_along_e, Range at, double line, double floor, Vector2 swing) const;
    template<class Door>
    Door& _add_door(const std::string& name, const Opening& opening, double height, const typename Door::Look& look);
    void _add_frame(bool runs_along_e, Range at, Range across, double floor, double height,
        const StaticBatch::Look* outdoors = nullptr);

    Node3D& _house;
    const Record _data;
    const Vector3 _outer;
    const double _wall, _inner_wall, _door_height;
    std::vector<Record> _floors;
    HousePieces _pieces;
};
