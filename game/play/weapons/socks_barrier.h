#pragma once

#include "base/shared.h"
#include "scene/group.h"
#include "scene/node3d.h"

#include <vector>

class MeshInstance;
class Particles;
class PhysicsBody;
class Record;
class StaticBody;

// A cloud of stink that nobody walks into. Whoever stood there when it grew may leave.
class SocksBarrier : public Node3D {
public:
    explicit SocksBarrier(const Record& record);
    bool is_solid() const;

    const int thrower_id;

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void leave_world() override;
    void _let_out(PhysicsBody& body);
    void _build_look();

    const Vector3 _origin;
    double _age = 0;
    StaticBody* _wall = nullptr;
    std::vector<Handle<PhysicsBody>> _leaving;
    std::vector<MeshInstance*> _socks; // both only with a display
    Particles* _cloud = nullptr;
};

inline const Group<SocksBarrier> SOCKS_BARRIERS{"socks_barriers"};
