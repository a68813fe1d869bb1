#pragma once

#include "math/vector3.h"

#include <string>
#include <vector>

class DungeonLayout;
class DungeonPath;

struct DungeonEnemy {
    std::string role; // "posten", "streife", "sanitaeter" or "boss"
    std::string name;
    Vector3 pos;
    float yaw = 0;
    double arc = 0;
    double from = 0, to = 0; // of a patrol's way
    float lateral = 0;       // how far beside the middle it walks
    std::string look;
    int hold = 0; // 1 rifle, 3 pistol
    double size = 1;
    bool is_thrower = false, has_shock_rifle = false;
};

// Who guards the corridor, by the same number as its layout. Only the server asks. The boss is the last one.
std::vector<DungeonEnemy> plan_dungeon_enemies(const DungeonPath& path, const DungeonLayout& layout, int layout_seed,
    const std::vector<std::string>& looks, Vector3 boss_place);

// What people on two maps wear, for those who wear no robe and are of usual size.
const std::vector<std::string>& dungeon_npc_looks();
