#pragma once

#include "physics/thrown_ball.h"
#include "scene/node3d.h"

class Record;
class StaticBody;

// Explodes at its first contact with the world, an enemy or another grenade. Every machine lets it fly, the server says
// when it explodes.
class ThrownGrenade : public Node3D {
public:
    explicit ThrownGrenade(const Record& record);
    void explode(); // server, once

    const int thrower_id;
    const int thrower_team; // when it was thrown
    const float explosion_radius;

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;

    ThrownBall _ball;
    bool _has_touched = false;
    Handle<StaticBody> _body; // server: pellets and other grenades meet it
    Handle<Node3D> _shell;
};

inline const Group<ThrownGrenade> GRENADES{"grenades"};
