#include "game/looks/figures/blink.h"

#include "math/scalar.h"

#include <algorithm>

static constexpr double BLINK_TIME = 0.12, PAUSE_MIN = 2.5, PAUSE_MAX = 6;
static constexpr double DOUBLE_CHANCE = 0.15, DOUBLE_GAP = 0.22;
static constexpr double THINK_MIN = 10, THINK_MAX = 30, THINK_MOVE = 1; // length of a spell, of closing and opening

Blink::Blink(Random random)
    : _random(random)
    , _to_blink(_random.real(PAUSE_MIN, PAUSE_MAX))
    , _to_spell(_random.real(THINK_MIN, THINK_MAX))
{
}

double Blink::advance(double seconds)
{
    if (_spell_time >= 0)
        return _spell(seconds);
    if (_shut > 0) {
        _shut -= seconds;
        return _shut > 0;
    }
    if ((_to_spell -= seconds) <= 0) {
        _spell_time = 0;
        _hold = std::max(_random.real(THINK_MIN, THINK_MAX) - 2 * THINK_MOVE, 0.0);
        _is_second = false;
        return 0;
    }
    if ((_to_blink -= seconds) > 0)
        return 0;
    _shut = BLINK_TIME;
    _is_second = !_is_second && _random.chance(DOUBLE_CHANCE);
    _to_blink = _is_second ? DOUBLE_GAP : _random.real(PAUSE_MIN, PAUSE_MAX);
    return 1;
}

double Blink::_spell(double seconds)
{
    _spell_time += seconds;
    const double opens = THINK_MOVE + _hold;
    _thinking
        = std::min(smooth_step(0, THINK_MOVE, _spell_time), 1 - smooth_step(opens, opens + THINK_MOVE, _spell_time));
    if (_spell_time >= opens + THINK_MOVE) {
        _spell_time = -1;
        _thinking = 0;
        _to_spell = _random.real(THINK_MIN, THINK_MAX);
        _to_blink = _random.real(PAUSE_MIN, PAUSE_MAX);
    }
    return _thinking;
}
