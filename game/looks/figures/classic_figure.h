#pragma once

#include "game/looks/figures/character_figure.h"
#include "game/looks/figures/figure_props.h"
#include "game/looks/figures/soldier_animator.h"

class GroundShade;
class Skeleton;

// A figure without a look: the soldier with its animation and what it holds, or something that only stands there.
class ClassicFigure : public CharacterFigure {
public:
    explicit ClassicFigure(const Wish& wish);

    void update(double seconds, const Motion& motion) override;
    void fire_shot() override { _animator.fire_shot(); }
    void throw_item() override { _animator.throw_item(); }
    double throw_progress() const override { return _animator.throw_progress(); }
    void show_item(ItemKind item, bool is_there) override { _props.show_for(item, is_there); }
    void show_mounted_drone(bool is_there) override { _props.show_mounted_drone(is_there); }
    void set_team_color(Color color) override;
    Vector3 hand() const override;
    Vector3 muzzle() const override;
    Vector3 eye() const override;

private:
    Node3D& _standing;
    Node3D* _kneeling = nullptr; // shown while down
    GroundShade* _ground_shade = nullptr;
    Skeleton* _skeleton = nullptr;
    SoldierAnimator _animator;
    FigureProps _props;
    bool _is_stiff = false; // can't move its limbs
    double _crouch = 0;
};
