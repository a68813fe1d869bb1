#pragma once

#include <algorithm>
#include <utility>

// Server: how often a player may do something. A fifth of the pause is forgiven, since messages don't come evenly.
class Allowance {
public:
    explicit Allowance(double interval, double most_saved = 1) : _interval(interval * 0.8), _most(most_saved) {}

    bool take(double now)
    {
        _saved = std::min(_most, _saved + (now - std::exchange(_asked, now)) / _interval);
        const bool has_one = _saved >= 1;
        _saved -= has_one;
        return has_one;
    }

private:
    double _interval, _most; // seconds, times
    double _saved = 1, _asked = 0;
};
