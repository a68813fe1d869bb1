#include "math/polygon.h"

#include <polyclipping/clipper.hpp>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>

namespace {

double turn(Vector2 a, Vector2 b, Vector2 c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }
bool is_finite(const std::vector<Vector2>& points)
{
    return std::all_of(points.begin(), points.end(), [](Vector2 p) { return std::isfinite(p.x + p.y); });
}

constexpr double GRID = 1e5; // the clipping library counts in whole numbers: a hundredth of a millimetre

ClipperLib::Paths paths(const std::vector<Outline>& outlines)
{
    ClipperLib::Paths result;
    for (const Outline& outline : outlines) {
        if (!is_finite(outline))
            continue;
        ClipperLib::Path path;
        for (Vector2 p : outline)
            path.emplace_back(std::llround(p.x * GRID), std::llround(p.y * GRID));
        if (!ClipperLib::Orientation(path))
            ClipperLib::ReversePath(path);
        result.push_back(std::move(path));
    }
    return result;
}

std::vector<Piece> pieces(const ClipperLib::Paths& paths)
{
    std::vector<Piece> result;
    for (const ClipperLib::Path& path : paths) {
        Piece piece;
        for (const ClipperLib::IntPoint& p : path)
            piece.outline.push_back({static_cast<double>(p.X) / GRID, static_cast<double>(p.Y) / GRID});
        piece.is_hole = !ClipperLib::Orientation(path);
        result.push_back(std::move(piece));
    }
    return result;
}

std::vector<Piece> clip(ClipperLib::ClipType type, const std::vector<Outline>& a, const std::vector<Outline>& b)
{
    ClipperLib::Clipper clipper;
    clipper.AddPaths(paths(a), ClipperLib::ptSubject, true);
    clipper.AddPaths(paths(b), ClipperLib::ptClip, true);
    ClipperLib::Paths result;
    clipper.Execute(type, result, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
    return pieces(result);
}

} // namespace

double signed_area(const Outline& outline)
{
    double sum = 0;
    for (std::size_t i = 0, last = outline.size() - 1; i < outline.size(); last = i++)
        sum += outline[last].x * outline[i].y - outline[i].x * outline[last].y;
    return sum / 2;
}

bool contains(const Outline& outline, Vector2 p)
{
    bool inside = false;
    for (std::size_t i = 0, last = outline.size() - 1; i < outline.size(); last = i++) {
        Vector2 a = outline[i], b = outline[last];
        if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x)
            inside = !inside;
    }
    return inside;
}

Vector2 nearest_on_line(Vector2 a, Vector2 b, Vector2 point)
{
    Vector2 way = b - a;
    double square = dot(way, way);
    return square > 0 ? a + way * std::clamp(dot(point - a, way) / square, 0.0, 1.0) : a;
}

double distance_to_outline(const Outline& outline, Vector2 point)
{
    double least = std::numeric_limits<double>::infinity();
    for (std::size_t i = 0, last = outline.size() - 1; i < outline.size(); last = i++)
        least = std::min(least, (nearest_on_line(outline[last], outline[i], point) - point).length());
    return least;
}

Rect bounds_of(const Outline& outline)
{
    if (outline.empty())
        return {};
    Vector2 low = outline[0], high = low;
    for (Vector2 p : outline) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Outline convex_hull(std::vector<Vector2> points)
{
    auto order = [](Vector2 a, Vector2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; };
    std::sort(points.begin(), points.end(), order);
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (points.size() < 3 || !is_finite(points))
        return {};
    Outline hull;
    for (int side = 0; side < 2; ++side) {
        std::size_t start = hull.size();
        for (Vector2 p : points) {
            while (hull.size() >= start + 2 && turn(hull[hull.size() - 2], hull.back(), p) <= 0)
                hull.pop_back();
            hull.push_back(p);
        }
        hull.pop_back(); // the other side starts with it
        std::reverse(points.begin(), points.end());
    }
    return hull.size() < 3 ? Outline{} : hull;
}

bool least_rectangle(const std::vector<Vector2>& points, TurnedRect& found)
{
    const Outline hull = convex_hull(points);
    double least = std::numeric_limits<double>::infinity();
    for (std::size_t i = 0; i < hull.size(); ++i) {
        Vector2 edge = hull[(i + 1) % hull.size()] - hull[i];
        if (dot(edge, edge) < 0.0001)
            continue;
        const Vector2 axis = edge / edge.length(), normal{axis.y, -axis.x};
        double low = INFINITY, high = -INFINITY, near = INFINITY, far = -INFINITY;
        for (Vector2 corner : hull) {
            const double a = dot(corner, axis), n = dot(corner, normal);
            low = std::min(low, a), high = std::max(high, a);
            near = std::min(near, n), far = std::max(far, n);
        }
        const double area = (high - low) * (far - near);
        if (area < least) {
            least = area;
            found
                = {axis * ((low + high) / 2) + normal * ((near + far) / 2), axis, {(high - low) / 2, (far - near) / 2}};
        }
    }
    return std::isfinite(least);
}

std::vector<Piece> join(const std::vector<Outline>& outlines) { return clip(ClipperLib::ctUnion, outlines, {}); }
std::vector<Piece> cut_out(const std::vector<Outline>& from, const std::vector<Outline>& holes)
{
    return clip(ClipperLib::ctDifference, from, holes);
}
std::vector<Piece> common_part(const std::vector<Outline>& a, const std::vector<Outline>& b)
{
    return clip(ClipperLib::ctIntersection, a, b);
}

std::vector<Piece> grown(const std::vector<Outline>& outlines, double by)
{
    ClipperLib::ClipperOffset offset;
    offset.AddPaths(paths(outlines), ClipperLib::jtMiter, ClipperLib::etClosedPolygon);
    ClipperLib::Paths result;
    offset.Execute(result, by * GRID);
    return pieces(result);
}

// Ear by ear. The next ear is looked for behind the last one, so that a round outline gives no fan of splinters.
bool triangulate(const Outline& outline, std::vector<int>& corners)
{
    corners.clear();
    if (outline.size() < 3 || !is_finite(outline))
        return false;
    const double area = signed_area(outline);
    if (std::fabs(area) < 1e-9)
        return false;
    const double side = area > 0 ? 1 : -1;
    std::vector<int> left(outline.size());
    std::iota(left.begin(), left.end(), 0);
    std::size_t at = 0, misses = 0;
    while (left.size() > 2) {
        if (misses > left.size())
            return corners.clear(), false;
        const std::size_t count = left.size();
        at %= count;
        const int ia = left[(at + count - 1) % count], ib = left[at], ic = left[(at + 1) % count];
        const Vector2 a = outline[ia], b = outline[ib], c = outline[ic];
        const double size = turn(a, b, c) * side;
        const bool is_flat = std::fabs(size) < 1e-12;
        bool is_ear = is_flat || size > 0;
        for (std::size_t k = 0; is_ear && !is_flat && k < count; ++k) {
            const Vector2 p = outline[left[k]];
            if (p == a || p == b || p == c)
                continue;
            is_ear = !(turn(a, b, p) * side >= 0 && turn(b, c, p) * side >= 0 && turn(c, a, p) * side >= 0);
        }
        if (!is_ear) {
            ++at, ++misses;
            continue;
        }
        if (!is_flat)
            corners.insert(corners.end(), {ia, ib, ic});
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(at));
        ++at, misses = 0;
    }
    // An outline that crosses itself can still be eaten up; the areas then don't add up.
    double sum = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3)
        sum += turn(outline[corners[i]], outline[corners[i + 1]], outline[corners[i + 2]]) / 2;
    if (std::fabs(sum - area) > 1e-6 * std::fabs(area) + 1e-9)
        corners.clear();
    return !corners.empty();
}

// Point by point into a triangle around everything; whatever circle holds the new point is opened and closed anew.
std::vector<int> delaunay(const std::vector<Vector2>& all)
{
    if (all.size() < 3 || !is_finite(all))
        return {};
    const Rect box = bounds_of(all);
    const double reach = std::max({box.width, box.height, 1.0}) * 1000;
    const Vector2 middle = box.centre();
    std::vector<Vector2> points = all;
    const int count = static_cast<int>(all.size());
    points.push_back({middle.x - reach, middle.y - reach});
    points.push_back({middle.x + reach, middle.y - reach});
    points.push_back({middle.x, middle.y + reach});

    struct Triangle {
        int a, b, c;
        Vector2 centre;
        double square;
    };
    auto triangle = [&](int ia, int ib, int ic) -> Triangle {
        const Vector2 a = points[ia], b = points[ib] - a, c = points[ic] - a;
        const double d = 2 * (b.x * c.y - b.y * c.x), bb = dot(b, b), cc = dot(c, c);
        const Vector2 centre{(c.y * bb - b.y * cc) / d, (b.x * cc - c.x * bb) / d};
        return {ia, ib, ic, centre + a, dot(centre, centre)};
    };
    std::vector<int> order(all.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return all[a].x < all[b].x; });

    // Sorted by x: a circle that lies wholly to the left is never opened again.
    std::vector<Triangle> open{triangle(count, count + 1, count + 2)}, closed;
    const Vector2* last = nullptr;
    for (int number : order) {
        const Vector2 p = points[number];
        if (last && p == *last)
            continue;
        last = &points[number];
        std::map<std::pair<int, int>, int> edges;
        std::size_t kept = 0;
        for (const Triangle& t : open) {
            const double dx = p.x - t.centre.x, dy = p.y - t.centre.y;
            if (dx > 0 && dx * dx > t.square) {
                closed.push_back(t);
            } else if (dx * dx + dy * dy < t.square * (1 + 1e-12)) {
                for (auto [a, b] : {std::pair(t.a, t.b), std::pair(t.b, t.c), std::pair(t.c, t.a)})
                    if (!edges.erase({b, a}))
                        edges[{a, b}] = 1;
            } else {
                open[kept++] = t;
            }
        }
        open.erase(open.begin() + static_cast<std::ptrdiff_t>(kept), open.end());
        for (const auto& [edge, unused] : edges)
            if (std::fabs(turn(points[edge.first], points[edge.second], p)) > 1e-12)
                open.push_back(triangle(edge.first, edge.second, number));
    }
    closed.insert(closed.end(), open.begin(), open.end());
    std::vector<int> corners;
    for (const Triangle& t : closed)
        if (t.a < count && t.b < count && t.c < count) {
            const bool is_positive = turn(points[t.a], points[t.b], points[t.c]) > 0;
            corners.insert(corners.end(), {t.a, is_positive ? t.b : t.c, is_positive ? t.c : t.b});
        }
    return corners;
}
