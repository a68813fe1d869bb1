#pragma once

#include "base/color.h"
#include "base/random.h"
#include "scene/node3d.h"

class InstancedMesh;
class MeshInstance;
class PointLight;
class SoundPlayer3D;

// The beam of a slower (green, with lightning) or a pusher (red, with rings that run along it). It stays in the world
// between two uses: whoever knows its ends tells them as often as he can, and without news it hides by itself.
class SlowerBeam : public Node3D {
public:
    explicit SlowerBeam(bool pushes, bool is_own = false);

    void update_beam(Vector3 from, Vector3 to); // in the world
    void move(Vector3 from, Vector3 to);        // between two such news
    bool is_active() const { return _is_active; }
    const bool pushes;

    static constexpr Color GREEN{0.25, 1.0, 0.2}, RED{1.0, 0.12, 0.4};
    static constexpr double HIDE_AFTER = 0.3;

private:
    struct Course { // this picture's
        Vector3 axis, side, other;
        float length;
    };
    void ready() override;
    void frame(double seconds) override;
    float _near_size(double way) const;
    void _lay_tubes(const Course& course);
    void _turn_spiral(const Course& course);
    void _strike(const Course& course);
    void _run_rings(const Course& course, double seconds);

    const bool _is_own;
    Vector3 _from, _to;
    double _age = 0, _time = 0; // since the last news; since the beginning
    bool _is_active = false;
    Random _random;

    static constexpr int RINGS = 10;
    double _next_bolt = 0, _next_ring = 0;
    double _ring_ages[RINGS]; // below 0: free

    MeshInstance *_glow = nullptr, *_core = nullptr, *_muzzle = nullptr, *_end = nullptr;
    InstancedMesh *_sparks = nullptr, *_bolt = nullptr, *_rings = nullptr;
    PointLight* _light = nullptr;
    SoundPlayer3D* _hum = nullptr;
};
