#pragma once

#include "game/play/weapons/fused_ball.h"
#include "scene/group.h"
#include "scene/node3d.h"

class MeshInstance;
class Particles;
class Record;
class Tint;

// How a cloud grows and thins out; age in seconds, below 0 before it begins.
struct SmokeCloud {
    double smoke_time = 60, full_radius = 12, spread_time = 10, fade_time = 10;

    double radius(double age) const;
    double density(double age) const;
    bool blocks(double age, Vector3 centre, Vector3 from, Vector3 to) const;
};

// A canister that rolls out, then a cloud that nobody sees through. The server lets it fly and counts the smoke's age.
class SmokeGrenade : public Node3D {
public:
    explicit SmokeGrenade(const Record& record);

    static bool blocks_sight(const Node& anywhere, Vector3 from, Vector3 to); // any of them

    const int thrower_id;
    const int team;               // -1: of no faction
    bool is_seen_through = false; // by heat; it goes on hiding people from everything else

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void _build_look();

    struct Smoke {
        static const Fields<Smoke> FIELDS;
        Vector3 position;
        float age = -1;
    } _smoke;
    SmokeCloud _cloud;
    FusedBall _thrown;

    void _tumble(double seconds);
    Vector3 _spin, _was_at; // radians a metre

    MeshInstance* _can = nullptr; // these four only with a display
    Particles* _puffs = nullptr;
    MeshInstance* _core = nullptr;
    Tint* _tint = nullptr;
};

inline const Group<SmokeGrenade> SMOKE_GRENADES{"smoke_grenades"};
