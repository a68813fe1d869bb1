#pragma once

#include "game/play/weapons/fused_ball.h"
#include "scene/group.h"
#include "scene/node3d.h"

#include <string>

class MeshInstance;
class PointLight;
class Record;

// Lies where it was thrown and blinds one view of the sight goggles around it. The server lets it fly and counts.
class JamGrenade : public Node3D {
public:
    static constexpr float DOME_RADIUS = 25;
    static constexpr double DURATION = 120; // seconds, of those that name none
    static bool is_kind(std::string_view kind);
    static Owned<Node3D> build_model(std::string_view kind); // also for the hand

    explicit JamGrenade(const Record& record);
    bool is_active() const { return _jam.age >= 0; }
    Vector3 glare_point() const { return position + UP * 0.25f; } // where it dazzles

    const int thrower_id;
    const std::string kind;  // the view that it disturbs, as item files name it
    bool shows_dome = false; // of the kind "enemy", to who looks for enemies

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void _build_look();

    struct Jam {
        Vector3 position;
        float age = -1; // seconds since it became active
    } _jam;
    const double _duration;
    FusedBall _thrown;

    Node3D* _model = nullptr; // from here on only with a display
    Node3D* _lamp = nullptr;
    PointLight* _light = nullptr;
    MeshInstance* _dome = nullptr;
    Vector3 _shown_at;
};

inline const Group<JamGrenade> JAMMERS{"jammers"};
