#include "game/looks/figures/classic_figure.h"

#include "game/core/item_kinds.h"
#include "game/looks/clothing/clothing_fest.h"
#include "game/looks/figures/classic_models.h"
#include "game/looks/figures/glow_gun.h"
#include "game/looks/figures/ground_shade.h"
#include "math/scalar.h"
#include "models/skeleton.h"

// Ends of the barrels, seen from the hand at rest: the rifle as it lies in the model's hand, the pistol as a prop.
static constexpr Vector3 RIFLE_MUZZLE{0, 0.085f, -0.62f}, PISTOL_MUZZLE{0, 0.05f, -0.17f};

static constexpr Vector3 DUCKED{1.12f, 0.66f, 1.12f}; // the size of what has no knees

ClassicFigure::ClassicFigure(const Wish& wish)
    : CharacterFigure("Figur")
    , _standing(
          adopt(ClassicModels::build({wish.figure, wish.player_color, wish.team_color, wish.has_helmet, wish.uniform})))
{
    const bool is_soldier = ClassicModels::is_soldier(wish.figure);
    if (Owned<Node3D> kneeling
        = ClassicModels::build_kneeling(wish.player_color, wish.team_color, is_soldier ? wish.uniform : -1)) {
        _kneeling = &adopt(std::move(kneeling));
        _kneeling->is_shown = false;
    }
    _ground_shade = &add<GroundShade>();
    _skeleton = _standing.find<Skeleton>();
    _is_stiff = !_skeleton || !_animator.setup(_skeleton->pose);
    if (!_is_stiff)
        _props.setup(_standing, *_skeleton);
    if (!wish.has_team_hat)
        return;
    if (_skeleton)
        ClothingFest::put_hat(*_skeleton, wish.team_color, false);
    if (_kneeling)
        ClothingFest::put_hat_on_kneeling(*_kneeling, wish.team_color);
}

void ClassicFigure::update(double seconds, const Motion& motion)
{
    const bool kneels = motion.is_down && _kneeling;
    _standing.is_shown = !kneels;
    _ground_shade->is_shown = !motion.flies;
    if (_kneeling)
        _kneeling->is_shown = kneels;
    if (_is_stiff) {
        _crouch = move_toward(_crouch, motion.crouches && !motion.is_down, 8 * seconds);
        _standing.scale = mix(Vector3{1, 1, 1}, DUCKED, float(_crouch));
    } else if (!kneels) {
        _animator.update(_skeleton->pose, seconds, motion);
    }
}

void ClassicFigure::set_team_color(Color color)
{
    ClassicModels::recolor(*this, {{ClassicModels::TEAM_COLOR, ClassicModels::team_material(color)}});
    for (Node3D* body : {&_standing, _kneeling})
        if (body)
            ClothingFest::dye_hat(*body, color);
}

Vector3 ClassicFigure::hand() const
{
    const int hand = _skeleton ? _skeleton->pose.rig().find("RightHand") : -1;
    return hand < 0 ? to_world({0.3f, 1.1f, -0.2f}) : _skeleton->to_world(_skeleton->pose[hand].place);
}

Vector3 ClassicFigure::muzzle() const
{
    const int hand = _skeleton ? _skeleton->pose.rig().find("RightHand") : -1;
    if (hand < 0)
        return to_world({0.1f, 1.3f, -0.6f});
    const Vector3 end = _props.shown() == "rifle" ? RIFLE_MUZZLE
        : _props.shown() == "pistol"              ? PISTOL_MUZZLE
        : _props.shown() == "slower"              ? glow_gun_muzzle(ItemKind::SLOWER)
        : _props.shown() == "pusher"              ? glow_gun_muzzle(ItemKind::PUSHER)
                                                  : Vector3{};
    return _skeleton->to_world(_skeleton->pose[hand].place + _skeleton->pose.turned_from_rest(hand) * end);
}

Vector3 ClassicFigure::eye() const
{
    const int head = _skeleton ? _skeleton->pose.rig().find("Head") : -1;
    return head < 0 ? to_world({0, 1.64f, -0.1f})
                    : _skeleton->to_world(_skeleton->pose[head] * Vector3{0, 0.1f, -0.1f});
}
