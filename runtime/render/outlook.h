#pragma once

#include "math/box3.h"
#include "render/matrix4.h"
#include "scene/group.h"
#include "scene/node.h"

class Tree;

// Upright walls that nothing is seen through. They stand on the ground; who looks at one's front has `from` on the
// right.
class HidingWalls : public Node {
public:
    struct Wall {
        Vector3 from, to; // at its foot
        float height;
    };
    explicit HidingWalls(std::vector<Wall> walls);

    const std::vector<Wall>& walls() const { return _walls; }
    const Box3& box() const { return _box; }

private:
    std::vector<Wall> _walls;
    Box3 _box;
};

inline const Group<HidingWalls> HIDING_WALLS{"hiding_walls"};

// What there is to see from one place. Houses hide most of a town from who walks in it, and what lies flat on the
// ground is soon lower than a pixel; so three of four draws needn't be made.
class Outlook {
public:
    void gather(Tree& tree, Vector3 eye, const Frustum& sight, float pixel); // the size of one, a metre away
    bool shows(const Box3& box) const;
    bool shows_shadow(
        const Box3& box, Vector3 to_sun) const; // also some frames later, when the eye has turned a little

private:
    void _add(const HidingWalls::Wall& wall);

    Vector3 _eye;
    Frustum _sight;
    float _pixel = 0;
    float _foot = 0; // of the highest wall; what lies deeper may be seen through a hole in the ground
    // How steeply one must look up to see over the walls, for each direction in rings round the eye.
    std::vector<float> _rises;
};
