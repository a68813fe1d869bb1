#include "game/looks/figures/gaze.h"

#include "math/scalar.h"

static constexpr double NOTICE_MIN = 0.6, NOTICE_MAX = 1.5, WATCH_MIN = 6, WATCH_MAX = 16, AWAY_MIN = 1.2,
                        AWAY_MAX = 2.8;
static constexpr double AWAY_YAW = 35, AWAY_PITCH = 12, THINK_TILT = 12; // degrees
static constexpr double TURN_TIME = 0.6, AWAY_TURN_TIME = 0.35;

Gaze::Gaze(Random random)
    : _random(random)
    , _notice(_random.real(NOTICE_MIN, NOTICE_MAX))
    , _watch(_random.real(WATCH_MIN, WATCH_MAX))
{
}

ViewAngles Gaze::advance(double seconds, const ViewAngles* target, double tilt)
{
    if (target) {
        _last = *target;
        _seen += seconds;
    } else {
        _seen = 0;
        _notice = _random.real(NOTICE_MIN, NOTICE_MAX);
    }
    _is_attentive = target && _seen >= _notice;
    if (!_is_attentive) {
        _away_left = 0;
    } else if (_away_left > 0) {
        if ((_away_left -= seconds) <= 0)
            _watch = _random.real(WATCH_MIN, WATCH_MAX);
    } else if ((_watch -= seconds) <= 0) {
        _away_left = _random.real(AWAY_MIN, AWAY_MAX);
        _side = _random.chance(0.5) ? 1 : -1;
    }
    _weight = move_toward(_weight, _is_attentive, seconds / TURN_TIME);
    _away = move_toward(_away, _away_left > 0, seconds / AWAY_TURN_TIME);
    return {(_last.yaw + radians(AWAY_YAW) * _side * _away) * _weight,
        (_last.pitch - radians(AWAY_PITCH) * _away) * _weight + radians(THINK_TILT) * tilt};
}
