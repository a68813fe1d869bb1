#include "game/player/remote_smoothing.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>

constexpr double SMOOTH_INTERVAL_FACTOR = 2;
constexpr double SMOOTH_MIN_DELAY = 0.066, SMOOTH_MAX_DELAY = 0.6;
constexpr float SMOOTH_TELEPORT_DISTANCE = 6;
constexpr std::size_t MOST_SNAPSHOTS = 16;
constexpr double PAUSE = 0.5; // longer gaps say nothing about the pace of arrivals

static bool is_same(const RemoteSmoothing::View& a, const RemoteSmoothing::View& b)
{
    return a.position == b.position && std::fabs(wrapped_angle(a.yaw - b.yaw)) <= 0.0001;
}

double RemoteSmoothing::delay() const
{
    return clamp(_interval * SMOOTH_INTERVAL_FACTOR, SMOOTH_MIN_DELAY, SMOOTH_MAX_DELAY);
}

void RemoteSmoothing::add(double now, const View& arrived)
{
    if (!_snapshots.empty()) {
        const Snapshot& newest = _snapshots.back();
        if (is_same(arrived, newest.view))
            return;
        const double gap = now - newest.time;
        if (arrived.position.distance(newest.view.position) > SMOOTH_TELEPORT_DISTANCE)
            _snapshots.clear();
        else if (gap < PAUSE) // longer gaps are believed quickly, shorter ones slowly
            _interval += (std::max(gap, 0.01) - _interval) * (gap > _interval ? 0.5 : 0.05);
        else if (gap > 3 * _interval) // it stood still and sets off now, instead of creeping through the whole pause
            _snapshots.push_back({now - _interval, newest.view});
    }
    _snapshots.push_back({now, arrived});
    if (_snapshots.size() > MOST_SNAPSHOTS)
        _snapshots.erase(_snapshots.begin(), _snapshots.end() - MOST_SNAPSHOTS);
}

RemoteSmoothing::View RemoteSmoothing::at(double now)
{
    const double time = now - delay();
    while (_snapshots.size() > 2 && _snapshots[1].time <= time)
        _snapshots.erase(_snapshots.begin());
    const Snapshot& from = _snapshots.front();
    if (_snapshots.size() < 2 || time <= from.time)
        return from.view;
    const Snapshot& to = _snapshots[1];
    if (time >= to.time)
        return to.view;
    const double share = (time - from.time) / (to.time - from.time);
    return {mix(from.view.position, to.view.position, static_cast<float>(share)),
        static_cast<float>(from.view.yaw + wrapped_angle(to.view.yaw - from.view.yaw) * share)};
}
