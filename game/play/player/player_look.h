#pragma once

#include "base/color.h"
#include "base/function.h"
#include "base/shared.h"
#include "game/looks/figures/character_figure.h"
#include "game/looks/figures/ghost_glow.h"
#include "game/play/player/player_part.h"
#include "math/vector3.h"
#include "render/visual.h"

class HpBar;
class Label3D;
class MeshInstance;
class Node3D;
struct Material;

// How name plates look to this program's player at the moment: kept by the tree, set by his goggles.
struct PlaqueTint {
    Function<Color(Color usual)> through_goggles;
};

// What a player looks like to others: figure, name and shield. Only machines with a display have one.
class PlayerLook : public PlayerPart {
public:
    explicit PlayerLook(PlayerCharacter& player);

    static CharacterFigure::Wish wish_of(const PlayerCharacter& player); // also for portraits

    void fire_shot(); // the motions; the owner shows its own at once
    void throw_item();
    Vector3 muzzle() const;                                           // where the others see shots leave
    const CharacterFigure::Motion& motion() const { return _motion; } // as the figure shows it
    void rebuild() { _is_look_new = true; }
    void refresh_label() { _label_left = 0; } // what it says counts from the next picture on
    void hide_team(bool is_hidden);           // grey armbands and helmets, through goggles that show no colours

private:
    void ready() override;
    void frame(double seconds) override;
    void _dress_changed();
    bool _is_bot() const;
    Owned<CharacterFigure> _make_figure() const;
    void _build_figure();
    void _put_on(Owned<CharacterFigure> figure);
    void _be_classic_meanwhile();
    void _wear_badges();
    void _build_shield();
    void _animate(double seconds);
    void _update_label(double seconds);
    void _hear_steps(double seconds);
    bool _is_body_hidden() const;
    Color _team_color() const;

    Handle<CharacterFigure> _figure;
    Handle<Label3D> _label;
    Handle<HpBar> _bar;
    Handle<MeshInstance> _shield;
    Shared<Material> _shield_material;
    GhostGlow _glow; // of bots without a look of their own
    Vector3 _last_position, _velocity;
    CharacterFigure::Motion _motion;
    double _label_left = 0;
    double _step_distance = 0;
    double _changes_pose = 0; // seconds left
    std::string _worn_look, _worn_badges;
    bool _is_look_new = true;
    bool _was_body_hidden = false;
    bool _is_team_hidden = false;
};
