#pragma once

#include "base/color.h"
#include "scene/group.h"
#include "scene/node3d.h"

class MeshInstance;
class PointLight;
class Record;

// Lies where it landed and gives light until it is burnt down. Whoever picks it up carries on what is left.
class GlowStick : public Node3D {
public:
    static constexpr double RAMP_TIME = 4; // from taking one out to its full light

    struct Light {
        double glow_time, pause; // seconds, and until the next new one
        float energy, range;
    };
    static const Light& light_on(const Node& anywhere); // dungeons are darker

    explicit GlowStick(const Record& record);
    bool is_pickable() const;
    static GlowStick* within_reach(const Node3D& of); // the nearest to pick up
    double remaining() const { return _left - _age; }

    const int thrower_id, team;

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;

    const Vector3 _origin;
    const double _left, _started;
    double _age = 0;
    MeshInstance* _tube = nullptr; // both only with a display
    PointLight* _light = nullptr;
};

inline const Group<GlowStick> GLOW_STICKS{"glowsticks"};
