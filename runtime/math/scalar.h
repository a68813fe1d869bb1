#pragma once

// The little arithmetic that every second file needs, without <algorithm> and <cmath>.

inline constexpr double PI = 3.14159265358979323846;
inline constexpr double TAU = 2 * PI;

template<class T>
constexpr T clamp(T value, T least, T most)
{
    return value < least ? least : most < value ? most : value;
}
constexpr double mix(double from, double to, double share) { return from + (to - from) * share; }
constexpr double radians(double degrees) { return degrees * (PI / 180); }
constexpr double degrees(double radians) { return radians * (180 / PI); }

constexpr double move_toward(double from, double to, double by)
{
    return from < to ? (from + by < to ? from + by : to) : (from - by > to ? from - by : to);
}

double nearest(double value);                           // halves away from zero
double wrapped_angle(double radians);                   // between -pi and pi
double angle_toward(double from, double to, double by); // the short way round
double approach(double rate, double seconds);           // share of the way left behind: 1 - e^(-rate * seconds)
double smooth_step(double from, double to, double value);
