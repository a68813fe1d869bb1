#pragma once

#include "net/wire_types.h"
#include "scene/node.h"

class RemoteCalls;

// Shows everybody what the dungeon's guards and their boss do. The damage is decided elsewhere.
class DungeonEffects : public Node {
public:
    DungeonEffects();

    enum Shot { RIFLE, BOSS_RIFLE, BOSS_PISTOL, BEAM };
    // Server
    void show_enemy_shot(Vector3 from, Vector3 to, bool did_hit, int kind);
    void show_ball(Vector3 from, Vector3 to, double seconds);
    void show_blast(Vector3 at, float radius, double delay);

private:
    void fx_enemy_shot(Place from, Place to, bool did_hit, Whole<0, 3> kind);
    void fx_boss_ball(Place from, Place to, float seconds);
    void fx_boss_blast(Place at, float radius, float delay);
    static const RemoteCalls CALLS;
};
