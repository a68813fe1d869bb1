#include "game/play/session/look_round.h"

#include "math/scalar.h"
#include "render/render_settings.h"
#include "scene/tree.h"

bool LookRound::is_done(Tree& tree)
{
    constexpr int SIDES = 4;
    const bool is_done = _pictures == SIDES;
    tree.keep<RenderSettings>().aside = is_done ? 0 : static_cast<float>(++_pictures * TAU / SIDES);
    return is_done;
}
