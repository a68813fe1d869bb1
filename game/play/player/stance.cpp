#include "game/play/player/stance.h"

#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <utility>

constexpr float CROUCH_BLEND_SPEED = 8;
constexpr float CEILING_RADIUS = 0.28f;

Stance::Stance(PlayerCharacter& player) : PlayerPart(player, "Stance") {}

void Stance::set(bool crouches)
{
    _is_crouching = crouches;
    player.height = crouches ? CROUCH_HEIGHT : STAND_HEIGHT;
    player.head.position.y = eye_height();
}

void Stance::want(bool crouches)
{
    if (crouches == _is_crouching)
        return;
    if (!crouches && is_ceiling_low())
        return _report_ceiling();
    _kept_down = 0;
    set(crouches);
    if (crouches && player.controls)
        play(player, "crouch");
}

bool Stance::is_ceiling_low() const
{
    if (!_is_crouching)
        return false;
    // From the top of the crouched body to a little above standing height. Bodies that the player passes, such as the
    // ground above a cellar, are no ceiling.
    const float low = CROUCH_HEIGHT - CEILING_RADIUS, high = STAND_HEIGHT + 0.05f;
    return physics(player).touches(
        {player.world_position() + UP * low, CEILING_RADIUS, high - low}, player.mask, player.ignored());
}

// For who builds maps: what is in the way where there should be room?
void Stance::_report_ceiling()
{
    const double before = std::exchange(_kept_down, _kept_down + Tree::STEP);
    if (before >= 1 || _kept_down < 1 || !player.controls || !developer_mode(player))
        return;
    const Vector3 place = player.world_position();
    const SweepHit hit = physics(player).sweep({place, CEILING_RADIUS, CROUCH_HEIGHT},
        UP * (STAND_HEIGHT - CROUCH_HEIGHT + 0.05f), player.mask, player.ignored());
    std::string path = hit ? "" : "?";
    for (const Node* node = hit.body; node; node = node->parent())
        path = "/" + node->name() + path;
    const auto text = [](Vector3 at) { return format("(%.2f, %.2f, %.2f)", at.x, at.y, at.z); };
    print("Aufstehen blockiert bei %s durch %s an %s", text(place), path, text(hit.point));
}

void Stance::update(double seconds)
{
    const bool is_low = _is_crouching && player.is_alive();
    _blend = static_cast<float>(move_toward(_blend, is_low ? 1 : 0, CROUCH_BLEND_SPEED * seconds));
}
