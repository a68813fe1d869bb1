#pragma once

#include "base/shared.h"
#include "scene/node3d.h"

#include <array>

class GameWorld;
class Model;
class Texture;

// The side map "Operation Zedivavezid", where the factions fight in rounds: one ready-made level, and what stands in
// it.
class ZedivavezidWorld : public Node3D {
public:
    static bool build(GameWorld& world);
    explicit ZedivavezidWorld(GameWorld& world);

    static constexpr int SPAWNS_PER_TEAM = 8;
    // Where that faction's slot comes to life; its marker under "TeamSpawns" when the level names no place.
    Vector3 spawn_for(int team, int slot) const;

private:
    void enter_world() override;
    void _show(const Model& level);
    void _find_roofs();
    void _collide(const Model& level);
    void _find_spawns(const Model& level);
    void _fit_out_bases();

    GameWorld& _world;
    Shared<Texture> _roofs;
    std::array<std::vector<Vector3>, 4> _spawns; // by team
};
