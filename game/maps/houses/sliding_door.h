#pragma once

#include "math/vector2.h"
#include "render/static_batch.h"
#include "scene/group.h"
#include "scene/node3d.h"

#include <string>

class ShopBan;
class StaticBody;

// A glass door of two leaves that opens by itself, on each machine on its own. Its own x runs along the opening from
// the first side; it stands on the floor.
class SlidingDoor : public Node3D {
public:
    struct Look {
        StaticBatch::Look glass, strips;
    };
    SlidingDoor(std::string name, Vector2 size, int inward, const Look& look); // +1: the inside lies towards -z

    Vector3 centre() const; // on the floor
    bool is_open() const { return _share > 0.5f; }
    ShopBan& ban;

private:
    void step(double seconds) override;
    bool _is_anybody_near() const;
    void _slide(float share);

    const float _width;
    struct Leaf {
        Node3D* node;
        StaticBody* body;
    } _leaves[2];
    float _share = 0;
    double _hold = 0, _until_look = 0;
    bool _wants_open = false;
};

inline const Group<SlidingDoor> SLIDING_DOORS{"sliding_doors"};
