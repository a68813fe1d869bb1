#include "game/play/player/remote_smoothing.h"

#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr float SMOOTH_TELEPORT_DISTANCE = 6, FAR_TELEPORT_DISTANCE = 30; // far away much happens between two places
constexpr std::size_t MOST_SNAPSHOTS = 32;
constexpr double PAUSE = 3.5;                          // who says nothing for so many intervals has stood still
constexpr double FAR_PAUSE = 0.5;                      // far away, where places come five times a second
constexpr double CALMS_DOWN = 0.3, CALMS_LEAST = 0.01; // a second, and with each arrival: it forgets a hiccup
constexpr double MOST_JITTER = 0.2;
constexpr double LONGEST_DELAY = 0.6; // however long the line hung
constexpr double CLOCK_SLACK = 0.1;   // what is shown may run that much faster or slower to catch up

int RemoteSmoothing::moment(const Tree& owner) { return static_cast<int>(owner.step_number() % MOMENTS); }

static bool is_same(const RemoteSmoothing::View& a, const RemoteSmoothing::View& b)
{
    return a.position == b.position && std::fabs(wrapped_angle(a.yaw - b.yaw)) <= 0.0001;
}

// The count starts anew every few seconds: of all steps with this number it is the one nearest to what the clock says.
double RemoteSmoothing::_time_of(double now, int moment) const
{
    const double passed = now - _arrived;
    if (moment == _moment) // far away only places are told
        return _snapshots.back().time + passed;
    const int steps = (moment - _moment + MOMENTS) % MOMENTS;
    const double rounds = nearest((passed / Tree::STEP - steps) / MOMENTS);
    const double walked = (steps + std::max(rounds, 0.0) * MOMENTS) * Tree::STEP;
    const bool is_sure = std::fabs(walked - passed) < MOST_JITTER; // else the last number was an old one
    return _snapshots.back().time + (is_sure ? walked : passed);
}

void RemoteSmoothing::add(double now, int moment, const View& arrived)
{
    const float farthest = moment == _moment ? FAR_TELEPORT_DISTANCE : SMOOTH_TELEPORT_DISTANCE;
    if (_snapshots.empty() || arrived.position.distance(_snapshots.back().view.position) > farthest) {
        _snapshots = {{now, arrived}};
        _shown = now;
        _asked = _arrived = now;
        _moment = moment;
        return;
    }
    if (is_same(arrived, _snapshots.back().view))
        return;
    double time = _time_of(now, moment);
    if (const double ahead = time - now; ahead > MOST_JITTER) { // a line that hung brings at once what is long past
        for (Snapshot& snapshot : _snapshots)
            snapshot.time -= ahead;
        _shown -= ahead;
        time = now;
    }
    const Snapshot before = _snapshots.back();
    const double late = std::min(now - before.time, LONGEST_DELAY);
    const double gap = time - before.time;
    const bool is_long = gap > PAUSE * _interval, was_long = std::exchange(_was_gap_long, is_long);
    const bool has_fixed_delay = far_delay > 0 && moment == _moment;
    const bool is_far = has_fixed_delay ? gap < FAR_PAUSE : moment == _moment && was_long; // there all gaps are long
    if (has_fixed_delay)
        _delay = far_delay;
    if (is_long && !is_far) { // it sets off now, instead of creeping through the whole pause
        _snapshots.push_back({time - _interval, before.view});
        _shown = std::max(_shown, now - _delay);
    } else { // until now the last one had to do
        const double calms = moment == _moment ? CALMS_LEAST : clamp(CALMS_DOWN * gap, CALMS_LEAST, 0.1);
        if (!has_fixed_delay)
            _delay += (late - _delay) * (late > _delay ? 1 : calms);
        _interval += (gap - _interval) * (gap > _interval ? 0.5 : 0.05);
    }
    _snapshots.push_back({time, arrived});
    if (_snapshots.size() > MOST_SNAPSHOTS)
        _snapshots.erase(_snapshots.begin());
    _arrived = now;
    _moment = moment;
}

RemoteSmoothing::View RemoteSmoothing::at(double now)
{
    const double passed = now - std::exchange(_asked, now), wanted = now - _delay;
    _shown += passed;
    const double behind = wanted - _shown;
    _shown += std::fabs(behind) > 0.5
        ? behind
        : clamp(behind, -CLOCK_SLACK * passed, std::max(CLOCK_SLACK, 2 * behind) * passed);
    _shown = std::max(_shown, now - LONGEST_DELAY);
    _shown = std::min(_shown, _snapshots.back().time); // when nothing comes it waits, and doesn't leap afterwards
    while (_snapshots.size() > 2 && _snapshots[1].time <= _shown)
        _snapshots.erase(_snapshots.begin());
    const Snapshot& from = _snapshots.front();
    if (_snapshots.size() < 2 || _shown <= from.time)
        return from.view;
    const Snapshot& to = _snapshots[1];
    if (_shown >= to.time)
        return to.view;
    const double share = (_shown - from.time) / (to.time - from.time);
    return {mix(from.view.position, to.view.position, static_cast<float>(share)),
        static_cast<float>(from.view.yaw + wrapped_angle(to.view.yaw - from.view.yaw) * share)};
}
