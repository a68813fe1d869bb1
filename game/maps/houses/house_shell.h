#pragma once

#include "math/box3.h"

#include <vector>

// What boxes leave of a solid block when they are cut out of it: the outer walls of a house with its rooms and
// openings. All in the axes of the block.
class HouseShell {
public:
    explicit HouseShell(const Box3& block) : _block(block) {}

    static constexpr int OUTSIDE = -1;
    struct Hole {
        Box3 box;
        int finish;
    };
    void cut(const Box3& hole, int finish); // of the faces that it opens; later holes win

    // A rectangle of wall. Its border names every corner that neighbours have there, so that no light comes through
    // the seams.
    struct Face {
        std::vector<Vector3> border; // clockwise, seen from the front
        Vector3 middle, normal;
        int finish;
    };
    std::vector<Face> faces(float longest) const; // indoors no side is longer than that, or only a little

private:
    Box3 _block;
    std::vector<Hole> _holes;
};
