#pragma once

#include "base/function.h"
#include "math/vector3.h"

#include <vector>

// Where one walks out of a map, and the tunnels that lead there. Their builders tell of them, for whoever goes along
// with somebody: world.exits.places.push_back([...](Vector3 point) { ... });
struct MapExits {
    struct Tunnel {
        Function<bool(Vector3 point)> contains;
        Function<Vector3(Vector3 leader)> behind; // where somebody goes who follows him
    };
    std::vector<Function<bool(Vector3 point)>> places;
    std::vector<Tunnel> tunnels;

    bool is_exit(Vector3 point) const;
    const Tunnel* tunnel_at(Vector3 point) const; // or nothing
    // Where somebody begins who was last seen at `point`: a tunnel's end leads on only those who come down to it.
    Vector3 begin_for(Vector3 point) const;
};
