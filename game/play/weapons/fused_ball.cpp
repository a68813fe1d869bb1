#include "game/play/weapons/fused_ball.h"

#include <algorithm>
#include <utility>

constexpr double FUSE_TIME = 1;

bool FusedBall::fly(PhysicsWorld& world, double seconds)
{
    if (ball.step(world, seconds) && !std::exchange(is_lit, true))
        left = std::min(left, FUSE_TIME);
    if (left <= 0 || (left -= seconds) > 0)
        return false;
    ball.damping = 4;
    return true;
}
