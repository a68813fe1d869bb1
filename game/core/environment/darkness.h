#pragma once

// What DayCycle's darkness means, from 0 by day to 1 in deep night: dusk and night begin there, for everything that
// quests, people, lamps and stars do by the clock.
namespace Darkness {
inline constexpr double DUSK = 0.15, NIGHT = 0.65;
}
