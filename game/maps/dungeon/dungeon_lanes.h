#pragma once

#include "math/vector3.h"

#include <vector>

class DungeonPath;
class Node;

// Where in the corridor a walker fits between covers, galleries and all that stands about. Guards plan by it: with
// feelers alone they end in corners that no way out can be seen from.
class DungeonLanes {
public:
    DungeonLanes(const Node& dungeon, const DungeonPath& path);

    // The next point of the best way along the corridor, which keeps near the wished lane. `way`: 1 towards the arena.
    Vector3 next(Vector3 from, double arc, int way, float wished_lane);
    Vector3 free_place(Vector3 wished, double arc); // the nearest where a walker isn't inside of anything or anybody
    void forget();                                  // something was built or taken away

private:
    static constexpr int LANES = 13;
    static float _offset(int lane) { return 0.7f * static_cast<float>(lane - LANES / 2); }

    Vector3 _place(int row, int lane) const;
    bool _is_free(int row, int lane);
    bool _is_clear_between(Vector3 from, Vector3 to) const;

    const Node& _dungeon;
    const DungeonPath& _path;
    std::vector<unsigned> _rows; // one a metre, a bit for each free lane; 0 also where nobody has asked yet
};
