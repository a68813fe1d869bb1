#include "game/looks/effects/bouncing_bbs.h"

#include "game/looks/effects/effect_kit.h"
#include "game/looks/effects/lying_bbs.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>

constexpr double FADE = 2;
constexpr double LONGEST_STEP = 0.05; // a slow picture must not shoot them through a wall
constexpr float RADIUS = 0.025f;
constexpr float LARGEST = 0.05f; // as a share of its distance: one that jumps into the shooter's face fills no view

InstancedMesh::Instance BouncingBbs::_shown(const FallingBb& pellet) const
{
    const Camera* camera = current_camera(tree());
    const float away = camera ? camera->world_position().distance(pellet.place) : 1;
    const float radius = pellet.rests ? 0 : std::min(RADIUS, LARGEST * away);
    return {Transform::of(pellet.place, {}, {radius, radius, radius}), _color, {is_burst() ? 3.f : 4.f}}; // its glow
}

BouncingBbs::BouncingBbs(std::vector<FallingBb> pellets, Color color, double seconds)
    : InstancedMesh("Abpraller")
    , _pellets(std::move(pellets))
    , _color(color)
    , _left(seconds)
{
    shadow = NONE;
}

void BouncingBbs::ready()
{
    EffectKit& kit = tree().keep<EffectKit>();
    mesh = kit.ball;
    material = kit.hot;
    std::vector<Instance> all;
    for (const FallingBb& pellet : _pellets)
        all.push_back(_shown(pellet));
    set(std::move(all));
}

void BouncingBbs::frame(double seconds)
{
    _left -= seconds;
    opacity = static_cast<float>(std::clamp(_left / FADE, 0.0, 1.0));
    bool moves = false;
    for (std::size_t i = 0; i < _pellets.size(); ++i) {
        FallingBb& pellet = _pellets[i];
        if (pellet.rests)
            continue;
        if (_left > FADE) // then it fades where it is
            pellet.step(physics(*this), std::min(seconds, LONGEST_STEP));
        if (pellet.rests)
            LyingBBs::fall_from(*this, pellet.place, _color);
        set(i, _shown(pellet));
        moves = moves || !pellet.rests;
    }
    if (!moves || _left <= 0)
        remove();
}
