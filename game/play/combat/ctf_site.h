#pragma once

#include "base/value.h"
#include "math/vector2.h"
#include "math/vector3.h"

#include <cstdint>

// A capture point as the map describes it: where it lies, who may take it, how long that takes, when it is given back.
struct CtfSite {
    static constexpr const char* TYPE = "ctf";
    explicit CtfSite(const Record& object);

    std::string id, name;
    Vector2 place, spawn; // x and z; who holds it may come back to life at `spawn`
    double radius, capture_seconds, lowest, highest, spawn_spread;
    float floor; // of its storey, underground

    bool contains(Vector3 point) const;

    int level_min; // 0: any
    std::string quest;
    bool is_one_enough; // level or quest, not both
    bool access_ok(int level, bool is_quest_done) const;

    std::vector<int> reset_times; // seconds of the day, ascending
    // Unix time of the first reset after then, and of the latest one at or before it; -1: never.
    std::int64_t next_reset(std::int64_t now, std::int64_t offset) const;
    std::int64_t last_reset(std::int64_t now, std::int64_t offset) const;
};
