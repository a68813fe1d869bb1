#include "game/maps/dungeon/dungeon_path.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float SCALE = 0.3f; // metres a unit of the plan
constexpr float SAMPLE_STEP = DungeonPath::STEP;

// Plan x, plan y, height in metres.
constexpr Vector3 PATH[] = {{610, 1600, 0.0}, {610, 1500, -0.5}, {560, 1485, -1.0}, {450, 1480, -2.0},
    {425, 1440, -3.0}, {435, 1340, -4.0}, {460, 1280, -5.0}, {540, 1272, -5.5}, {660, 1276, -6.0}, {722, 1275, -17.0},
    {725, 1400, -18.0}, {700, 1448, -19.0}, {560, 1452, -20.0}, {478, 1440, -21.0}, {480, 1370, -22.0},
    {520, 1345, -23.0}, {690, 1335, -24.0}, {692, 1280, -25.0}, {680, 1225, -26.0}, {560, 1205, -27.0},
    {460, 1190, -28.0}, {445, 1140, -29.0}, {520, 1118, -30.0}, {660, 1128, -31.0}, {760, 1135, -32.0},
    {790, 1050, -33.0}, {798, 900, -34.0}, {800, 800, -35.0}, {760, 775, -36.0}, {640, 780, -37.0}, {540, 790, -38.0},
    {490, 797, -38.5}, {420, 800, -39.0}, {380, 805, -40.0}, {380, 880, -39.5}, {385, 955, -38.5}, {480, 985, -37.5},
    {620, 992, -36.5}, {735, 995, -35.5}, {756, 950, -34.5}, {752, 830, -33.5}, {700, 815, -32.5}, {636, 822, -31.5},
    {632, 880, -30.5}, {570, 893, -29.5}, {490, 888, -28.5}, {470, 840, -27.5}, {490, 797, -26.5}, {540, 745, -26.0},
    {630, 718, -26.0}, {652, 670, -26.0}, {657, 628, -26.0}, {662, 585, -25.0}, {610, 540, -23.0}, {540, 555, -21.0},
    {512, 600, -19.0}, {560, 625, -17.0}, {700, 620, -16.0}, {800, 608, -15.5}, {860, 570, -15.0}, {868, 520, -15.0},
    {800, 470, -15.0}, {700, 445, -15.0}, {640, 410, -15.0}, {640, 370, -15.0}};

std::vector<Vector3> control_points()
{
    std::vector<Vector3> points;
    for (Vector3 plan : PATH)
        points.push_back({(plan.x - 640) * SCALE, plan.z, (plan.y - 1645) * SCALE});
    return points;
}

Vector3 between(Vector3 a, Vector3 b, float from, float to, float t) { return mix(a, b, (t - from) / (to - from)); }

// A centripetal Catmull-Rom spline: it neither overshoots nor loops, however uneven the points lie.
std::vector<Vector3> spline(std::vector<Vector3> points)
{
    constexpr int STEPS = 20;
    std::vector<Vector3> dense;
    Vector3 last = points.back();
    points.insert(points.begin(), points[0] * 2 - points[1]);
    points.push_back(last * 2 - points[points.size() - 2]);
    for (std::size_t i = 1; i + 2 < points.size(); ++i) {
        const Vector3* p = &points[i - 1];
        float t[4] = {0};
        for (int k = 0; k < 3; ++k)
            t[k + 1] = t[k] + std::max(std::sqrt(p[k].distance(p[k + 1])), 0.0001f);
        for (int k = 0; k < STEPS; ++k) {
            float at = t[1] + (t[2] - t[1]) * static_cast<float>(k) / STEPS;
            Vector3 a1 = between(p[0], p[1], t[0], t[1], at), a2 = between(p[1], p[2], t[1], t[2], at),
                    a3 = between(p[2], p[3], t[2], t[3], at);
            Vector3 b1 = between(a1, a2, t[0], t[2], at), b2 = between(a2, a3, t[1], t[3], at);
            dense.push_back(between(b1, b2, t[1], t[2], at));
        }
    }
    dense.push_back(last);
    return dense;
}

std::vector<Vector3> resampled(const std::vector<Vector3>& dense)
{
    std::vector<Vector3> samples = {dense.front()};
    Vector3 at = dense.front();
    float need = SAMPLE_STEP;
    for (std::size_t i = 1; i < dense.size(); ++i) {
        float left = at.distance(dense[i]);
        while (left >= need) {
            at = at + (dense[i] - at) * (need / left);
            samples.push_back(at);
            need = SAMPLE_STEP;
            left = at.distance(dense[i]);
        }
        need -= left;
        at = dense[i];
    }
    if (samples.back().distance(dense.back()) > 0.05f)
        samples.push_back(dense.back());
    return samples;
}

} // namespace

DungeonPath::DungeonPath() : _samples(resampled(spline(control_points())))
{
    for (std::size_t i = 0; i < _samples.size(); ++i) {
        Vector3 before = _samples[i == 0 ? 0 : i - 1], after = _samples[std::min(i + 1, _samples.size() - 1)];
        Vector3 tangent = normalized(after - before), side{tangent.z, 0, -tangent.x};
        _tangents.push_back(tangent);
        _sides.push_back(side.length() > 0.001f ? normalized(side) : Vector3{1, 0, 0});
        _arcs.push_back(i == 0 ? 0 : _arcs.back() + static_cast<double>(_samples[i].distance(_samples[i - 1])));
    }
    _left = _edge(1);
    _right = _edge(-1);
}

// In bends tighter than the corridor is wide the inner edge would run backwards and the floor fold over itself; on a
// slope it would fall like a cliff. So the edge stands still there, and its height follows more gently than the middle.
std::vector<Vector3> DungeonPath::_edge(float side) const
{
    constexpr int MOST_PASSES = 2000;
    constexpr float STEEPEST = 0.6f, GOOD_ENOUGH = 0.001f;
    std::vector<Vector3> edge;
    for (std::size_t i = 0; i < _samples.size(); ++i)
        edge.push_back(_samples[i] + _sides[i] * (side * WIDTH / 2));
    const auto relax = [&](auto correct) { // each pair of neighbours, until all agree
        for (int pass = 0; pass < MOST_PASSES; ++pass) {
            float most = 0;
            for (std::size_t i = 0; i + 1 < edge.size(); ++i)
                most = std::max(most, correct(edge[i], edge[i + 1], (_samples[i + 1] - _samples[i]).flat()));
            if (most < GOOD_ENOUGH)
                return;
        }
    };
    relax([](Vector3& a, Vector3& b, Vector3 way) {
        const float back = -dot(b - a, way);
        if (back > 0) {
            const Vector3 half = (b - a).flat() * 0.5f;
            a += half;
            b -= half;
        }
        return back;
    });
    relax([](Vector3& a, Vector3& b, Vector3) {
        const float rise = b.y - a.y, too_much = std::abs(rise) - STEEPEST * a.flat_distance(b);
        if (too_much > 0) {
            a.y += std::copysign(too_much / 2, rise);
            b.y -= std::copysign(too_much / 2, rise);
        }
        return too_much;
    });
    return edge;
}

Vector3 DungeonPath::beside(int sample, float left) const
{
    const auto i = static_cast<std::size_t>(sample);
    return mix(_samples[i], left > 0 ? _left[i] : _right[i], std::abs(left) / (WIDTH / 2));
}

Vector3 DungeonPath::beside(double arc, float left) const
{
    const int next = std::max(index_at(arc), 1);
    const double from = this->arc(next - 1), share = (arc - from) / std::max(this->arc(next) - from, 0.001);
    return mix(beside(next - 1, left), beside(next, left), static_cast<float>(clamp(share, 0.0, 1.0)));
}

int DungeonPath::index_at(double arc) const
{
    auto found = std::lower_bound(_arcs.begin(), _arcs.end(), arc);
    return static_cast<int>(std::min(found - _arcs.begin(), static_cast<std::ptrdiff_t>(_arcs.size()) - 1));
}

Vector3 DungeonPath::arc_point(double arc) const
{
    if (arc >= length())
        return _samples.back();
    auto i = static_cast<std::size_t>(std::max(index_at(arc), 1));
    double share = (arc - _arcs[i - 1]) / std::max(_arcs[i] - _arcs[i - 1], 0.001);
    return mix(_samples[i - 1], _samples[i], static_cast<float>(share));
}

float DungeonPath::slope_at(int sample) const
{
    Vector3 a = _samples[static_cast<std::size_t>(std::max(sample - 4, 0))];
    Vector3 b = _samples[static_cast<std::size_t>(std::min(sample + 4, count() - 1))];
    return std::abs(b.y - a.y) / std::max(a.flat_distance(b), 0.01f);
}

double DungeonPath::nearest_arc(Vector3 point, float height) const
{
    double arc = -1;
    float nearest = 36;
    for (std::size_t i = 0; i < _samples.size(); ++i) {
        float distance = (_samples[i] - point).flat().length_squared();
        if (std::abs(_samples[i].y - height) <= 3.5f && distance < nearest) {
            nearest = distance;
            arc = _arcs[i];
        }
    }
    return arc;
}

float DungeonPath::floor_y_at(Vector3 point, float height) const
{
    constexpr float REACH = WIDTH / 2 + 0.5f;
    float floor = std::numeric_limits<float>::infinity();
    for (Vector3 sample : _samples)
        if ((sample - point).flat().length_squared() <= REACH * REACH
            && std::abs(sample.y - height) < std::abs(floor - height))
            floor = sample.y;
    return floor;
}

float yaw_facing(Vector3 direction) { return std::atan2(-direction.x, -direction.z); }
