#pragma once

#include "base/color.h"
#include "game/play/combat/blast_target.h"
#include "game/play/combat/shot_target.h"
#include "scene/node3d.h"

class MeshInstance;
class PointLight;
class Record;
class StaticBody;

// Waits for somebody of another faction, warns for two seconds and explodes. Whoever shoots it first is rid of it.
class ClusterMine : public Node3D, public ShotTarget, public BlastTarget {
public:
    static constexpr Vector3 BODY_SIZE{0.25f, 0.15f, 0.05f};
    static constexpr Color HOUSING{0.12, 0.2, 0.1}, GLOW{0.2, 0.45, 1.0};

    enum class State { ARMING, ACTIVE, TRIGGERED, GONE, LAST = GONE };

    explicit ClusterMine(const Record& record);
    bool is_live() const { return _mine.state != State::GONE; }
    bool is_waiting() const { return _mine.state == State::ARMING || _mine.state == State::ACTIVE; }
    void destroy();   // server; without an explosion
    void take_away(); // server; back into somebody's bag

    const int owner_peer, team;

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void take_shot(const Shot&) override { destroy(); }
    void take_blast(const Blast&) override { destroy(); }
    Vector3 blast_place() const override { return position; }
    float blast_height() const override { return 0.2f; }

    PlayerCharacter* _find_target() const;
    bool _sees(const PlayerCharacter& player, double reach) const;
    void _explode();
    void _build_look();

    struct Mine {
        static const Fields<Mine> FIELDS;
        State state = State::ARMING;
        float yaw = 0;
    } _mine;
    double _trigger_range = 17, _damage_range = 25, _damage = 100, _arm_time = 2, _fuse_time = 2;
    double _timer = 0, _until_search = 0;
    StaticBody* _body = nullptr;    // for shots
    MeshInstance* _strip = nullptr; // both only with a display
    PointLight* _light = nullptr;
};

inline const Group<ClusterMine> MINES_LAID{"mines"};
