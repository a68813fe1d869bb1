#pragma once

#include "base/value.h"
#include "math/vector3.h"

#include <optional>
#include <vector>

// Who sits on which bench. One for each start of a map's server: nobody has two seats, and no seat two people.
class NpcSeats {
public:
    explicit NpcSeats(const std::vector<Record>& map_objects);

    struct Seat {
        Vector3 place; // on the ground below it
        float yaw = 0;
        double height = 0;
    };
    // The free seat for somebody who was put down there; nothing when all near ones are taken.
    std::optional<Seat> assign(Vector3 place, const std::string& npc_id);

    // How far a standing figure is lowered so that its hips rest on a seat.
    static double drop(double size, double seat_height);

private:
    struct Bench {
        Vector3 middle;
        std::vector<Seat> free;
    };
    std::vector<Bench> _benches;
};
