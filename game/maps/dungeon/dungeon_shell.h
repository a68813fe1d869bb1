#pragma once

#include "models/mesh.h"
#include "physics/shape.h"

class Node;

// Concrete surfaces of one piece of the dungeon, all of them solid from both sides. Textures repeat every 3 m.
class DungeonShell {
public:
    enum Kind { FLOOR, WALL, KINDS };
    static constexpr float TILE = 3;

    struct Concrete {
        explicit Concrete(bool has_display); // a server never reads pictures
        Shared<Material> of[KINDS];
    };
    explicit DungeonShell(const Concrete& concrete) : _concrete(concrete) {}

    struct Corner {
        Vector3 at;
        float u = 0, v = 0; // in repeats
    };
    // Corners in any direction of turning: the normal says which side is seen.
    void quad(Kind kind, Corner a, Corner b, Corner c, Corner d, Vector3 normal);
    void tri(Kind kind, Corner a, Corner b, Corner c, Vector3 normal);
    void wall_box(Vector3 floor_middle, Vector3 size, float yaw); // upright, without a bottom

    bool is_empty() const { return _solid.faces.empty(); }
    void finish(Node& parent, const std::string& name); // makes a node of what was collected and begins anew

private:
    const Concrete& _concrete;
    Surface _seen[KINDS];
    Triangles _solid;
};
