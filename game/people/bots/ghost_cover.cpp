#include "game/people/bots/ghost_cover.h"

#include "game/core/layers.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"

constexpr float HEIGHT = 1.1f, HALF_WIDTH = 0.3f; // of somebody who crouches
constexpr float STEP = 0.3f;                      // up or down on the way there

std::optional<Vector3> find_cover(const PlayerCharacter& player, Vector3 enemy)
{
    auto is_free = [&](Vector3 from, Vector3 to) { return !physics(player).ray(from, to, WORLD, player.ignored()); };
    const Vector3 here = player.position;
    for (float distance : {2.f, 4.f, 7.f})
        for (int i = 0; i < 12; ++i) {
            const Vector3 there = here + direction_of(static_cast<float>(i * TAU / 12)) * distance;
            const Vector3 aside = normalized(cross(there - enemy, UP)) * HALF_WIDTH;
            const bool is_hidden
                = !is_free(enemy, there + aside + UP * HEIGHT) && !is_free(enemy, there - aside + UP * HEIGHT);
            if (is_hidden && !player.test_move(there - here + UP * STEP)
                && !is_free(there + UP * STEP, there - UP * STEP))
                return there;
        }
    return {};
}
