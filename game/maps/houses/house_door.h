#pragma once

#include "base/function.h"
#include "math/vector2.h"
#include "render/static_batch.h"
#include "scene/group.h"
#include "scene/node3d.h"

class PlayerCharacter;
class RemoteCalls;
class StaticBody;
struct Caller;

// A hinged door that players open and close. Its own x runs from the hinge along the closed leaf; a swing of +1 turns
// the far end towards -z, -1 towards +z.
class HouseDoor : public Node3D {
public:
    struct Look {
        StaticBatch::Look leaf, handle;
        StaticBatch::Look outside; // of a front door, which opens inwards; else both sides are alike
    };
    HouseDoor(std::string name, Vector2 size, int swing, const Look& look);

    bool is_open() const { return _state.is_open; }
    void set_open(bool is_open) { _state.is_open = is_open; } // server
    Function<std::string(const PlayerCharacter&)> refuses;    // why, or nothing; asked by client and server
    Vector3 centre() const;

private:
    struct State {
        bool is_open = false;
    };
    void enter_world() override;
    void step(double seconds) override;
    static HouseDoor* _meant_by(const PlayerCharacter& player);
    void request_toggle(Caller caller);
    void _turn(float angle);
    void _settle();

    static const RemoteCalls CALLS;
    const float _width, _swing;
    State _state;
    Node3D& _leaf;
    StaticBody& _body;
    float _angle = 0;
    double _pause = 0; // until it can be used again
};

inline const Group<HouseDoor> HOUSE_DOORS{"house_doors"};
