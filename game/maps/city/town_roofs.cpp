#include "game/maps/city/town_roofs.h"

#include "math/scalar.h"
#include "math/squares.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

constexpr double ROW_GAP = 0.6, ROW_ANGLE = 8, ROW_DEPTH = 0.15, ROW_OFFSET = 1, ROW_FIT = 0.15, CELL = 40;
constexpr double ROW_STEP = 0.3; // a roof would float over a lower neighbour
constexpr double PITCH = 0.42, LEAST_HEIGHT = 1.5, MOST_HEIGHT = 4.5;

enum { GRAU, WEISS, PUTZ, ROSA, REIHE, HOCHHAUS, GEWERBE, GARAGE };

const FacadeStyle STYLES[] = {
    {"grau", {0.9, 0.9, 0.88}, 2.6, 0.14, 3.2, {1.2, 1.3}, false, FacadeStyle::GABLE, {{0.55, 0.57, 0.6}},
        {{0.36, 0.22, 0.17}}},
    {"weiss", {0.95, 0.95, 0.95}, 0, 0.14, 3, {1.3, 1.3}, false, FacadeStyle::GABLE, {{0.9, 0.91, 0.92}},
        {{0.7, 0.36, 0.24}}},
    {"putz", {0.94, 0.93, 0.9}, 0, 0, 3.4, {1.1, 1.2}, false, FacadeStyle::GABLE,
        {{0.95, 0.94, 0.9}, {0.96, 0.9, 0.76}, {0.93, 0.9, 0.84}, {0.9, 0.88, 0.86}},
        {{0.38, 0.24, 0.18}, {0.62, 0.3, 0.22}, {0.27, 0.27, 0.29}}},
    {"rosa", {0.95, 0.93, 0.9}, 0.6, 0, 2.8, {1.4, 1.4}, false, FacadeStyle::GABLE,
        {{0.93, 0.76, 0.7}, {0.95, 0.9, 0.78}, {0.9, 0.9, 0.88}, {0.86, 0.88, 0.8}},
        {{0.6, 0.32, 0.25}, {0.45, 0.26, 0.2}}},
    {"reihe", {0.9, 0.9, 0.88}, 2.6, 0.14, 3.2, {1.2, 1.3}, false, FacadeStyle::GABLE,
        {{0.55, 0.57, 0.6}, {0.9, 0.91, 0.92}, {0.62, 0.6, 0.56}}, {{0.36, 0.22, 0.17}, {0.7, 0.36, 0.24}}},
    {"hochhaus", {0.75, 0.75, 0.73}, 3, 0, 2.6, {1.5, 1.5}, true, FacadeStyle::FLAT,
        {{0.9, 0.89, 0.85}, {0.94, 0.9, 0.8}, {0.88, 0.82, 0.8}}, {{0.45, 0.45, 0.45}}},
    {"gewerbe", {0.5, 0.52, 0.55}, 0.8, 0.6, 6, {4, 1}, false, FacadeStyle::FLAT, {{0.78, 0.79, 0.8}},
        {{0.5, 0.5, 0.5}}},
    {"garage", {0.82, 0.81, 0.78}, 0, 0, 3, {0, 0}, false, FacadeStyle::FLAT, {{0.82, 0.81, 0.78}}, {{0.4, 0.4, 0.4}}},
};

// Quarters that were built as one. The first that holds the middle counts.
const struct {
    Rect quarter;
    int style;
} ZONES[] = {
    {{-130, -34, 131, 32}, GRAU},
    {{-92, 10, 22, 56}, GRAU},
    {{-58, 22, 95, 26}, WEISS},
    {{-78, 82, 26, 24}, PUTZ},
    {{-140, -115, 175, 52}, ROSA},
};

Vector2 across(Vector2 axis) { return {axis.y, -axis.x}; }

bool are_row_neighbours(const TurnedRect& a, const TurnedRect& b)
{
    double turn = std::fmod(degrees(std::atan2(b.axis.y, b.axis.x) - std::atan2(a.axis.y, a.axis.x)) + 720, 90);
    if (std::min(turn, 90 - turn) > ROW_ANGLE)
        return false;
    Vector2 half = b.half;
    if (std::abs(dot(a.axis, b.axis)) < 0.7)
        std::swap(half.x, half.y);
    Vector2 offset = b.centre - a.centre;
    double along = dot(offset, a.axis), aside = dot(offset, across(a.axis));
    const bool is_along = std::abs(along) >= std::abs(aside);
    double width_a = is_along ? a.half.x : a.half.y, depth_a = is_along ? a.half.y : a.half.x;
    double width_b = is_along ? half.x : half.y, depth_b = is_along ? half.y : half.x;
    if (width_a > 1.05 * depth_a || width_b > 1.05 * depth_b)
        return false;
    return std::abs(depth_a - depth_b) <= ROW_DEPTH * std::max(depth_a, depth_b)
        && std::abs(is_along ? aside : along) <= ROW_OFFSET;
}

// Neighbours of neighbours belong to the same row, too.
std::vector<std::vector<int>> rows_of(const std::vector<RoofWish>& wishes)
{
    std::vector<int> up(wishes.size());
    for (std::size_t i = 0; i < up.size(); ++i)
        up[i] = int(i);
    auto root = [&](int i) {
        while (up[i] != i)
            i = up[i] = up[up[i]];
        return i;
    };
    std::map<Square, std::vector<int>> squares;
    for (std::size_t i = 0; i < wishes.size(); ++i)
        for (Square square : squares_in(wishes[i].bounds, CELL))
            squares[square].push_back(int(i));
    auto touch = [](const Rect& a, const Rect& b) {
        return a.x < b.right() + ROW_GAP && b.x < a.right() + ROW_GAP && a.y < b.bottom() + ROW_GAP
            && b.y < a.bottom() + ROW_GAP;
    };
    for (auto& [place, members] : squares)
        for (std::size_t i = 0; i < members.size(); ++i)
            for (std::size_t k = i + 1; k < members.size(); ++k) {
                const RoofWish &a = wishes[members[i]], &b = wishes[members[k]];
                if (a.style == b.style && a.shape == b.shape && a.may_share && b.may_share
                    && std::abs(a.top - b.top) <= ROW_STEP && touch(a.bounds, b.bounds)
                    && are_row_neighbours(a.footprint, b.footprint)) {
                    int first = root(members[i]), second = root(members[k]);
                    up[std::max(first, second)] = std::min(first, second);
                }
            }
    std::map<int, std::vector<int>> rows;
    for (std::size_t i = 0; i < wishes.size(); ++i)
        rows[root(int(i))].push_back(int(i));
    std::vector<std::vector<int>> found;
    for (auto& [first, members] : rows)
        found.push_back(std::move(members));
    return found;
}

TownRoof roof_over(const TurnedRect& rect, double top, const RoofWish& first)
{
    const bool is_long = (rect.half.x >= rect.half.y) != first.is_crosswise;
    TownRoof roof{.centre = rect.centre, .along = is_long ? rect.axis : across(rect.axis)};
    roof.length = 2 * (is_long ? rect.half.x : rect.half.y) + 2 * ROOF_OVERHANG;
    roof.span = 2 * (is_long ? rect.half.y : rect.half.x) + 2 * ROOF_OVERHANG;
    roof.bottom = top - 0.05;
    roof.height = first.height > 0 ? first.height : clamp(roof.span * PITCH, LEAST_HEIGHT, MOST_HEIGHT);
    roof.color = first.color;
    roof.shape = first.shape;
    return roof;
}

} // namespace

std::span<const FacadeStyle> all_facade_styles() { return STYLES; }

const FacadeStyle& facade_style(Vector2 middle, const TurnedRect& footprint, double height)
{
    for (const auto& zone : ZONES)
        if (zone.quarter.contains(middle))
            return STYLES[zone.style];
    double length = 2 * std::max(footprint.half.x, footprint.half.y),
           width = 2 * std::min(footprint.half.x, footprint.half.y);
    double area = length * width;
    if (height >= 14)
        return STYLES[HOCHHAUS];
    if (height <= 4 || area < 40)
        return STYLES[GARAGE];
    if (area > 1500)
        return STYLES[GEWERBE];
    if (length >= 18 && length / std::max(width, 0.1) >= 2.2)
        return STYLES[REIHE];
    return STYLES[area >= 300 ? ROSA : PUTZ];
}

int FacadeStyle::columns(double length) const
{
    if (window.x <= 0)
        return 0;
    const int columns = int((length - 0.7) / spacing);
    return columns < 1 && length > window.x + 1.3 ? 1 : columns;
}

BuildingLook BuildingLook::of(Vector2 middle, const TurnedRect& footprint, double height)
{
    BuildingLook look{.style = &facade_style(middle, footprint, height)};
    long long seed
        = (static_cast<long long>(middle.x * 73) * 19349663) ^ (static_cast<long long>(middle.y * 91) * 83492791);
    auto number = static_cast<std::size_t>(std::llabs(seed));
    look.wall = look.style->walls.begin()[number % look.style->walls.size()];
    look.roof = look.style->roofs.begin()[number / 7 % look.style->roofs.size()];
    return look;
}

std::vector<TownRoof> town_roofs(const std::vector<RoofWish>& wishes)
{
    std::vector<TownRoof> roofs;
    for (const std::vector<int>& row : rows_of(wishes)) {
        const RoofWish& first = wishes[row[0]];
        if (row.size() > 1) {
            std::vector<Vector2> points;
            double top = 0, area = 0;
            for (int member : row) {
                const RoofWish& wish = wishes[member];
                points.insert(points.end(), wish.points.begin(), wish.points.end());
                top = std::max(top, wish.top);
                area += 4 * wish.footprint.half.x * wish.footprint.half.y;
            }
            TurnedRect rect;
            RoofWish shared = first;
            shared.is_crosswise = false;
            if (least_rectangle(points, rect)
                && std::abs(4 * rect.half.x * rect.half.y / std::max(area, 0.01) - 1) <= ROW_FIT) {
                roofs.push_back(roof_over(rect, top, shared));
                for (int member : row)
                    roofs.back().buildings.push_back(wishes[member].building);
                continue;
            }
        }
        for (int member : row) {
            roofs.push_back(roof_over(wishes[member].footprint, wishes[member].top, wishes[member]));
            roofs.back().buildings.push_back(wishes[member].building);
        }
    }
    return roofs;
}
