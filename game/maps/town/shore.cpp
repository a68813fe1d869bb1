#include "game/maps/town/shore.h"

#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/maps/town/map_materials.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "physics/physics_body.h"
#include "render/static_batch.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

struct Row {    // of corners along the water
    double out; // from its edge, metres
    float height;
    Color color; // its alpha: how much it is the ground behind
};
constexpr Row ROWS[] = {
    {-0.35, -0.05f, {0.16, 0.14, 0.09, 0}},
    {0.1, 0.10f, {0.24, 0.20, 0.12, 0}},
    {0.5, 0.27f, {0.34, 0.37, 0.16, 0.2}},
    {1.1, 0.33f, {0.38, 0.47, 0.20, 0.6}},
    {1.7, 0.20f, {0.38, 0.48, 0.20}},
    {2.5, -0.02f, {0.36, 0.46, 0.19}},
};
constexpr int COUNT = std::size(ROWS);
constexpr double RUN_OUT = 2.2, LONGEST = 40; // metres; a piece lies in one cell of the map

struct Step {
    Vector2 point, out; // from the water
    double along = 0;
};

std::vector<Step> steps_of(const Array& numbers)
{
    std::vector<Step> steps;
    for (int i = 0; i + 1 < numbers.size(); i += 2) {
        const Vector2 point{numbers[i].number(), numbers[i + 1].number()};
        const double way = steps.empty() ? 0 : (point - steps.back().point).length();
        if (steps.empty() || way > 0.01)
            steps.push_back({point, {}, steps.empty() ? 0 : steps.back().along + way});
    }
    const bool is_closed = steps.size() > 3 && (steps.front().point - steps.back().point).length() < 0.1;
    const int last = int(steps.size()) - 1;
    for (int i = 0; i <= last; ++i) {
        const auto at = [&](int k) { return steps[std::size_t(k)].point; };
        const Vector2 before = i > 0 ? at(i - 1)
            : is_closed              ? at(last - 1)
                                     : at(0),
                      after = i < last ? at(i + 1)
            : is_closed                ? at(1)
                                       : at(last),
                      way = after - before;
        const double length = std::max(way.length(), 1e-6);
        steps[std::size_t(i)].out = {way.y / length, -way.x / length};
    }
    return steps;
}

} // namespace

void add_shores(Node& world, const Array& lines, const Rect& land)
{
    StaticBatch seen(world.has_display(), 128);
    const StaticBatch::Look look{
        .material = world.has_display() ? map_material(world, "shore") : nullptr, .shadow = Visual::NONE};
    if (look.material)
        look.material->set("land_area", float(land.x), float(land.y), float(land.width), float(land.height));
    for (const Value& line : lines) {
        const std::vector<Step> steps = steps_of(line.array());
        if (steps.size() < 2)
            continue;
        const double length = steps.back().along;
        const bool is_closed = (steps.front().point - steps.back().point).length() < 0.1;
        Surface piece;
        std::vector<ByteColor> colors;
        double from = 0;
        auto corner = [&](const Step& step, int row) {
            const double end = std::min(step.along, length - step.along);
            const float flat = is_closed ? 1 : float(smooth_step(0.0, RUN_OUT, end));
            const Vector2 at = step.point + step.out * ROWS[row].out;
            return lifted(at, GROUND_Y + ROWS[row].height * flat - 0.03f * (1 - flat));
        };
        for (std::size_t i = 1; i < steps.size(); ++i) {
            for (int row = 0; row + 1 < COUNT; ++row) {
                const Vector3 a = corner(steps[i - 1], row), b = corner(steps[i], row), c = corner(steps[i], row + 1),
                              d = corner(steps[i - 1], row + 1);
                const Color low = ROWS[row].color, high = ROWS[row + 1].color;
                piece.add_triangle(a, c, b);
                piece.add_triangle(a, d, c);
                for (const Color& color : {low, high, low, low, high, high})
                    colors.push_back(color);
            }
            if (steps[i].along - from > LONGEST || i + 1 == steps.size()) {
                piece.colors = std::exchange(colors, {});
                piece.make_normals();
                seen.add(piece, {}, look, StaticBatch::SOLID);
                piece = {};
                from = steps[i].along;
            }
        }
    }
    if (seen.solid().faces.empty())
        return;
    world.add<StaticBody>(Shape(seen.solid(), Shape::OPEN), WORLD, "Ufer");
    seen.place_in(world, "Ufer");
}
