#pragma once

#include "net/wire_types.h"
#include "scene/group.h"
#include "scene/node3d.h"

class Particles;
class PointLight;
class Record;

// A player's firework canister: a fuse, then minutes of fountain and rockets. A forbidden one is put out before that.
class FireworkShow : public Node3D {
public:
    explicit FireworkShow(const Record& record);

    const bool is_forbidden;
    const double fuse, burn, put_out; // seconds

    struct State {
        RunningTime passed; // seconds since it was lit: whoever comes later sees the right part
    } state;

    // Server: how it draws enemies, in metres and as a factor of their speed
    double lure_radius = 5000, lure_factor = 3, attack_radius = 100;

    bool is_burning() const { return !is_forbidden && state.passed >= fuse && state.passed < fuse + burn; }

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    double _fuse_end() const;
    void _build_canister();
    void _look_whether_near();
    void _be_put_out();
    void _begin();
    void _launch();
    void _glow(double seconds);

    bool _is_near = false, _has_begun = false;
    double _next_look = 0, _next_rocket = 0.5; // seconds
    double _amount = 1;                        // of particles
    double _flash_fading = 0;                  // energy a second
    Particles *_sparks = nullptr, *_fountain = nullptr;
    PointLight *_fuse_light = nullptr, *_glow_light = nullptr, *_flash_light = nullptr;
};

inline const Group<FireworkShow> FIREWORK_SHOWS{"firework_shows"};
