#pragma once

#include "physics/box_tree.h"
#include "physics/near.h"
#include "physics/shape.h"

// Inside of the physics: the triangles of a shape, four together, where the tree finds them.
struct Shape::Data {
    struct Block { // corner a, and from there to b and c
        Four a[3], to_b[3], to_c[3];
    };

    Triangle triangle(int number) const;
    // The nearest triangle on the line, or -1. `facing` is -1 where a mirrored body turns faces inside out.
    int hit(const RayLine& line, float& most, float facing) const;
    bool holds(Vector3 point) const; // only closed shapes do
    template<class Visit>
    void near(const Box3& box, Visit visit) const; // visit(const Triangle&)

    BoxTree tree;
    std::vector<Block> blocks;
    Box3 bounds;
    Kind kind = CLOSED;
};

template<class Visit>
void Shape::Data::near(const Box3& box, Visit visit) const
{
    tree.inside(box, [&](int block, int count) {
        for (int i = 0; i < count; ++i) {
            const Triangle face = triangle(block * 4 + i);
            Box3 around;
            around.add(face.a);
            around.add(face.b);
            around.add(face.c);
            if (around.touches(box))
                visit(face);
        }
    });
}
