#include "game/core/input/response_curve.h"

#include <algorithm>
#include <cmath>

static double rounded(double value) { return std::round(value * 100) / 100; }

CurvePoints preset(double exponent)
{
    CurvePoints points;
    for (double x : {0.2, 0.4, 0.6, 0.8})
        points.push_back({x, rounded(std::pow(x, exponent))});
    points.push_back({1, 1});
    return points;
}

double curve_eval(const CurvePoints& points, double x)
{
    x = std::min(std::abs(x), 1.0);
    if (points.empty() || x >= points.back().x)
        return 1;
    CurvePoints p{{0, 0}};
    p.insert(p.end(), points.begin(), points.end());
    const std::size_t pieces = p.size() - 1;

    std::vector<double> rise(pieces), slope(pieces + 1);
    for (std::size_t i = 0; i < pieces; ++i)
        rise[i] = (p[i + 1].y - p[i].y) / std::max(p[i + 1].x - p[i].x, 0.0001);
    slope[0] = rise[0];
    slope[pieces] = rise[pieces - 1];
    for (std::size_t i = 1; i < pieces; ++i)
        slope[i] = rise[i - 1] * rise[i] <= 0 ? 0 : (rise[i - 1] + rise[i]) / 2;
    for (std::size_t i = 0; i < pieces; ++i) { // flat enough at both ends that no piece swings over its points
        if (rise[i] == 0) {
            slope[i] = slope[i + 1] = 0;
            continue;
        }
        const double a = slope[i] / rise[i], b = slope[i + 1] / rise[i], size = a * a + b * b;
        if (size > 9) {
            slope[i] = 3 / std::sqrt(size) * a * rise[i];
            slope[i + 1] = 3 / std::sqrt(size) * b * rise[i];
        }
    }

    std::size_t i = 0;
    while (p[i + 1].x <= x)
        ++i;
    const double width = std::max(p[i + 1].x - p[i].x, 0.0001), u = (x - p[i].x) / width;
    const double u2 = u * u, u3 = u2 * u;
    const double y = (2 * u3 - 3 * u2 + 1) * p[i].y + (u3 - 2 * u2 + u) * width * slope[i]
        + (3 * u2 - 2 * u3) * p[i + 1].y + (u3 - u2) * width * slope[i + 1];
    return std::clamp(y, 0.0, 1.0);
}

double trigger_threshold(const CurvePoints& points)
{
    double low = 0, high = 1;
    for (int i = 0; i < 18; ++i) {
        const double middle = (low + high) / 2;
        (curve_eval(points, middle) >= 0.5 ? high : low) = middle;
    }
    return std::clamp(high, 0.05, 0.95);
}

CurvePoints sorted_curve(CurvePoints points)
{
    if (points.empty())
        return preset(1);
    points.resize(std::min(points.size(), std::size_t(MAX_POINTS)));
    Vector2 last{0, 0};
    for (Vector2& point : points) {
        point = {rounded(std::clamp(point.x, std::min(last.x + MIN_GAP, 1.0), 1.0)),
            rounded(std::clamp(point.y, last.y, 1.0))};
        last = point;
    }
    points.back().y = 1;
    return points;
}
