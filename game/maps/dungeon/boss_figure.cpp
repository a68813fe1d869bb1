#include "game/maps/dungeon/boss_figure.h"

#include "game/maps/dungeon/dungeon_kit.h"
#include "game/people/enemies/street_enemy.h"
#include "math/scalar.h"
#include "models/shapes.h"

#include <cmath>

BossFigure::BossFigure(StreetEnemy& enemy, const EnemyKind& kind)
    : EnemyFigure(enemy, kind)
    , _cells(add<Node3D>("Zellen"))
{
}

void BossFigure::ready()
{
    EnemyFigure::ready();
    _build_armour();
}

// Told for a body of size 1, as wide as it is.
void BossFigure::_build_armour()
{
    constexpr Paint PLATE{{0.13, 0.12, 0.13}, 0.4f}, EDGE{{0.34, 0.33, 0.33}, 0.35f};
    const Paint hot = DungeonKit::glow(_kind.visor);
    const float size = _kind.size, wide = _kind.girth;
    const Transform fitted = Transform::of({}, {}, Vector3{size * wide, size, size * wide});

    DungeonKit kit(*this);
    kit.frame = fitted;
    kit.cylinder(0.345f, 0.1f, {0, 1.1f, 0}, PLATE, DungeonKit::THIN_AIR, 24);
    kit.cylinder(0.355f, 0.02f, {0, 1.16f, 0}, EDGE, DungeonKit::THIN_AIR, 24);
    kit.cylinder(0.335f, 0.16f, {0, 0.6f, 0}, PLATE, DungeonKit::THIN_AIR, 24);
    for (int i = 0; i < 5; ++i) { // a crown
        const float turn = (float(i) - 2) * 0.55f, height = i == 2 ? 0.3f : 0.22f;
        kit.frame = fitted * Transform::of({std::sin(turn) * 0.17f, 1.7f, std::cos(turn) * 0.17f}, {0.3f, turn, 0});
        kit.add(make_cylinder(0.035f, 0.004f, height, 6), PLATE);
        kit.frame = kit.frame * Transform::at({0, height / 2, 0});
        kit.add(make_sphere(0.014f, 8, 6), hot);
    }
    for (float side : {-1.0f, 1.0f}) {
        kit.frame = fitted * Transform::of({side * 0.4f, 1.12f, 0}, {0, 0, side * -0.35f});
        kit.add(make_ball({0.17f, 0.12f, 0.22f}), PLATE);
        kit.frame = fitted;
        const Vector3 shoulder{side * 0.42f, 1.06f, 0}, elbow{side * 0.5f, 0.8f, 0.08f},
            hand{side * 0.42f, 0.78f, -0.3f};
        kit.pipe(shoulder, elbow, 0.06f, PLATE);
        kit.pipe(elbow, hand, 0.055f, EDGE);
        kit.frame = fitted * Transform::at({side * 0.16f, 0.05f, -0.05f});
        kit.add(make_ball({0.15f, 0.08f, 0.24f}), PLATE); // a boot
        kit.frame = fitted;
    }
    // Six barrels to the right, a coil that throws lightning to the left.
    for (int i = 0; i < 6; ++i) {
        const float turn = float(TAU) * float(i) / 6;
        const Vector3 off{0.42f + std::cos(turn) * 0.045f, 0.78f + std::sin(turn) * 0.045f, 0};
        kit.pipe(off + Vector3{0, 0, -0.3f}, off + Vector3{0, 0, -0.72f}, 0.016f, EDGE);
    }
    kit.pipe({0.42f, 0.78f, -0.24f}, {0.42f, 0.78f, -0.42f}, 0.08f, PLATE);
    kit.pipe({-0.42f, 0.78f, -0.28f}, {-0.42f, 0.78f, -0.66f}, 0.03f, EDGE);
    for (int i = 0; i < 4; ++i) {
        const float z = -0.38f - 0.08f * float(i);
        kit.pipe({-0.42f, 0.78f, z}, {-0.42f, 0.78f, z - 0.03f}, 0.075f, i % 2 ? hot : PLATE);
    }
    kit.place();

    DungeonKit cells(_cells);
    for (int i = 0; i < 8; ++i) {
        cells.frame = fitted * Transform::of({}, {0, float(TAU) * float(i) / 8, 0});
        cells.box({0.07f, 0.09f, 0.03f}, {0, 0.6f, -0.345f}, hot);
    }
    cells.place();
}

void BossFigure::frame(double seconds)
{
    EnemyFigure::frame(seconds);
    if (!_enemy.is_alive())
        return;
    _time += seconds;
    position.y = 0.04f * float(std::sin(2.2 * _time)); // it breathes
    _cells.rotation.y = float(std::fmod(0.9 * _time, TAU));
}
