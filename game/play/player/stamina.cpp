#include "game/play/player/stamina.h"

#include <algorithm>

constexpr double SPRINT_STAMINA_TIME = 60;
constexpr double STAMINA_RECOVER_TIME = 30;
constexpr double STAMINA_RECOVER_DELAY = 1;
constexpr double STAMINA_RESPRINT = 0.25;

void Stamina::update(double seconds, bool sprints, double gear_bonus)
{
    if (sprints) {
        _rest_left = STAMINA_RECOVER_DELAY;
        level = std::max(0.0, level - seconds / (SPRINT_STAMINA_TIME * (1 + gear_bonus)));
        is_exhausted = is_exhausted || level == 0;
        return;
    }
    _rest_left = std::max(0.0, _rest_left - seconds);
    if (_rest_left > 0)
        return;
    level = std::min(1.0, level + seconds / STAMINA_RECOVER_TIME);
    is_exhausted = is_exhausted && level < STAMINA_RESPRINT;
}
