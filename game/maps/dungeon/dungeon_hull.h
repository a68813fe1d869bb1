#pragma once

#include "scene/handle.h"
#include "scene/node3d.h"

class DungeonPath;
class DungeonWorld;
class PointLight;

// The bare dungeon: the corridor, the start room and the arena's hall, with their lamps.
class DungeonHull : public Node3D {
public:
    explicit DungeonHull(const DungeonWorld& dungeon);

    static constexpr float START_LENGTH = 30,
                           START_WIDTH = 20; // of the start room, from west to east and north to south

private:
    void ready() override;
    void frame(double seconds) override;
    void _build_corridor();
    void _build_lamps();
    void _build_start_room();
    void _build_arena();
    Node3D* _add_lamp(Node3D& parent, Vector3 place, float yaw, bool flickers = false);

    const DungeonWorld& _dungeon;
    const DungeonPath& _path;
    Handle<PointLight> _flickering;
};
