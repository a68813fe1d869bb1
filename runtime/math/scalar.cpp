#include "math/scalar.h"

#include <cmath>

double nearest(double value) { return std::round(value); }

double wrapped_angle(double radians)
{
    double angle = std::fmod(radians + PI, TAU);
    return angle < 0 ? angle + PI : angle - PI;
}

double angle_toward(double from, double to, double by)
{
    return wrapped_angle(from + clamp(wrapped_angle(to - from), -by, by));
}

double approach(double rate, double seconds) { return 1 - std::exp(-rate * seconds); }

double smooth_step(double from, double to, double value)
{
    double share = clamp((value - from) / (to - from), 0.0, 1.0);
    return share * share * (3 - 2 * share);
}
