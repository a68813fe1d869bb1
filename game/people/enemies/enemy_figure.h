#pragma once

#include "base/random.h"
#include "base/shared.h"
#include "game/core/enemy_kinds.h"
#include "scene/node3d.h"

struct Material;
class StreetEnemy;

// How an enemy looks: a glowing capsule whose pupil follows the nearest player, or a guard with two eyes and a cap.
class EnemyFigure : public Node3D {
public:
    EnemyFigure(StreetEnemy& enemy, const EnemyKind& kind); // which is mostly the enemy's own

protected:
    void ready() override;
    void frame(double seconds) override;

    StreetEnemy& _enemy;
    const EnemyKind _kind;

private:
    void _build_capsule();
    void _build_guard();
    Node3D& _add_eye(Vector3 place, float radius, const Shared<Material>& material);
    void _waddle();
    void _turn_pupil(double seconds);

    Node3D* _eye = nullptr;
    Node3D* _pupil = nullptr;
    Node3D* _model = nullptr; // of a quest's own enemies, instead of all that
    float _walked = 0;
    Vector3 _place_before;
    float _eye_radius = 0;
    Vector3 _looks{0, 0, -1}; // in the eye's axes
    double _wander_left = 0, _wander_yaw = 0, _wander_pitch = 0;
    double _fallen = 0;
    Random _random;
};
