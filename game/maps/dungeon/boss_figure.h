#pragma once

#include "game/people/enemies/enemy_figure.h"

// The end boss: a dark giant with one eye, armour and a gun in each hand. "boss/endboss.cfg" says its colours and size.
class BossFigure : public EnemyFigure {
public:
    BossFigure(StreetEnemy& enemy, const EnemyKind& kind);

private:
    void ready() override;
    void frame(double seconds) override;
    void _build_armour();

    Node3D& _cells; // glowing, they circle round its middle
    double _time = 0;
};
