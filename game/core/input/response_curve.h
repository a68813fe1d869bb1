#pragma once

#include "math/vector2.h"

#include <vector>

// How far a stick or trigger counts for how far it is pushed: points from (0, 0), which isn't listed, to the last one,
// whose height is 1. Between them the curve is smooth and never falls.
using CurvePoints = std::vector<Vector2>;

constexpr int MAX_POINTS = 8;
constexpr double MIN_GAP = 0.03;

CurvePoints preset(double exponent);
double curve_eval(const CurvePoints& points, double x);
double trigger_threshold(const CurvePoints& points); // where the curve reaches one half
CurvePoints sorted_curve(CurvePoints points);        // what a file says, made into a curve
