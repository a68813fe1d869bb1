#include "game/maps/city/house_fence.h"

#include "base/random.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/open_ground.h"
#include "game/maps/town/city_model.h"
#include "game/maps/town/map_materials.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "physics/physics_body.h"
#include "render/static_batch.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float LEAST_HEIGHT = 2, MOST_WIDTH = 150; // of a building
constexpr float HEIGHT = 1, SLAT = 0.07f, PITCH = 0.13f, LEAST_RUN = 0.3f;
constexpr double NEIGHBOUR_MARGIN = 0.3, REMOVE_MARGIN = 15;
constexpr std::size_t MOST_BUILDS = 6;

Vector2 across(Vector2 axis) { return {axis.y, -axis.x}; }
double between(Vector2 a, Vector2 b) { return (a - b).length(); }

} // namespace

struct HouseFence::Plot {
    Vector2 middle;
    double reach; // half the diagonal of its box
    float base;
    Outline hull, blocked; // the hull, and a little more: no other fence runs there
    TurnedRect rect;
    bool has_rect;
};

HouseFence::~HouseFence() = default;

HouseFence::HouseFence(const CityModel& city, Vector2 spawn, double radius, double distance)
    : Node3D("HouseFences")
    , distance(distance)
    , _spawn(spawn)
    , _radius(radius)
{
    for (Node& child : city.children()) {
        const auto& mesh = static_cast<const CityMesh&>(child);
        const Vector3 size = mesh.box().size(), middle = mesh.box().middle();
        if (mesh.is_ground() || !mesh.has_plot() || size.y < LEAST_HEIGHT || size.x > MOST_WIDTH || size.z > MOST_WIDTH)
            continue;
        Plot plot{.middle = {middle.x, middle.z}, .reach = std::hypot(size.x, size.z) / 2, .base = mesh.box().low.y};
        plot.hull = plot.blocked = convex_hull(mesh.outline());
        plot.has_rect = least_rectangle(mesh.outline(), plot.rect);
        for (const Piece& piece : grown({plot.hull}, NEIGHBOUR_MARGIN))
            if (!piece.is_hole)
                plot.blocked = piece.outline;
        _by_place.add(plot.middle, int(_plots.size()));
        _plots.push_back(std::move(plot));
    }
}

void HouseFence::frame(double seconds)
{
    constexpr double UPDATE_INTERVAL = 0.5;
    if (!fence_enabled) {
        if (!_built.empty())
            clear_fences();
        return;
    }
    if ((_update_left -= seconds) > 0)
        return;
    _update_left = UPDATE_INTERVAL;
    std::vector<Vector2> centres;
    for (Node& player : world_of(*this).players.children()) {
        const Vector3 place = static_cast<Node3D&>(player).world_position();
        centres.push_back({place.x, place.z});
    }
    update_fences(centres.empty() ? std::vector<Vector2>{_spawn} : centres);
}

void HouseFence::clear_fences()
{
    auto& passing = world_of(*this).open_ground.passing;
    for (auto& [number, fence] : _built) {
        for (Node& part : fence->children())
            std::erase(passing, dynamic_cast<PhysicsBody*>(&part));
        fence->remove();
    }
    _built.clear();
}

void HouseFence::update_fences(const std::vector<Vector2>& centres)
{
    auto away = [&](int number) {
        double least = 1e9;
        for (Vector2 centre : centres)
            least = std::min(least, between(centre, _plots[std::size_t(number)].middle));
        return least;
    };
    auto& passing = world_of(*this).open_ground.passing;
    for (auto fence = _built.begin(); fence != _built.end();)
        if (away(fence->first) > _radius + REMOVE_MARGIN) {
            for (Node& part : fence->second->children())
                std::erase(passing, dynamic_cast<PhysicsBody*>(&part));
            fence->second->remove();
            fence = _built.erase(fence);
        } else
            ++fence;

    std::vector<std::pair<double, int>> wanted;
    for (Vector2 centre : centres)
        for (int number : _by_place.near(centre, _radius)) {
            const Vector2 middle = _plots[std::size_t(number)].middle;
            const bool is_excluded = std::any_of(
                excluded_areas.begin(), excluded_areas.end(), [&](const Rect& area) { return area.contains(middle); });
            if (!_built.contains(number) && !is_excluded && between(centre, middle) <= _radius)
                wanted.push_back({away(number), number});
        }
    std::sort(wanted.begin(), wanted.end());
    wanted.erase(std::unique(wanted.begin(), wanted.end()), wanted.end());
    for (std::size_t i = 0; i < std::min(wanted.size(), MOST_BUILDS); ++i)
        _build(wanted[i].second);
}

std::vector<std::pair<double, double>> HouseFence::_free_runs(
    Vector2 from, Vector2 to, const std::vector<const Plot*>& obstacles) const
{
    const double length = between(from, to);
    const int count = int(length / double(PITCH));
    const Vector2 along = (to - from) / std::max(length, 1e-6);
    auto is_free = [&](int sample) {
        const Vector2 point = from + along * ((sample + 0.5) * double(PITCH));
        return between(point, _spawn) >= SPAWN_CLEAR_RADIUS
            && std::none_of(
                gaps.begin(), gaps.end(), [&](const Gap& gap) { return between(point, gap.point) < gap.radius; })
            && std::none_of(
                obstacles.begin(), obstacles.end(), [&](const Plot* plot) { return contains(plot->blocked, point); });
    };
    std::vector<std::pair<double, double>> runs;
    for (int i = 0, start = -1; i <= count; ++i) {
        const bool free = i < count && is_free(i);
        if (free && start < 0)
            start = i;
        if (!free && start >= 0) {
            runs.push_back({start * double(PITCH), i == count ? length : i * double(PITCH)});
            start = -1;
        }
    }
    return runs;
}

void HouseFence::_build(int number)
{
    Node3D& fence = add<Node3D>("Fence" + std::to_string(number));
    _built[number] = &fence;
    const Plot& plot = _plots[std::size_t(number)];
    if (plot.hull.size() < 3 || !plot.has_rect)
        return;
    const Vector2 x = plot.rect.axis, z = across(x), half = plot.rect.half + Vector2{distance, distance};
    std::vector<const Plot*> obstacles;
    for (int other : _by_place.near(plot.rect.centre, half.length() + MOST_WIDTH / 2)) {
        const Plot& near = _plots[std::size_t(other)];
        if (other != number && near.blocked.size() >= 3
            && between(near.middle, plot.rect.centre) <= half.length() + near.reach + 1)
            obstacles.push_back(&near);
    }
    const Vector2 corners[] = {plot.rect.centre + x * half.x + z * half.y, plot.rect.centre - x * half.x + z * half.y,
        plot.rect.centre - x * half.x - z * half.y, plot.rect.centre + x * half.x - z * half.y};
    StaticBatch boards(has_display(), 200);
    boards.set_hook(OPEN_AIR);
    const auto wood = share<Material>();
    wood->roughness = 0.95f;
    Triangles body;
    Random random(std::uint64_t(number) + 1); // a fence keeps its colours
    for (int side = 0; side < 4; ++side) {
        const Vector2 from = corners[side], to = corners[(side + 1) % 4],
                      along = (to - from) / std::max(between(from, to), 1e-6);
        const Transform frame = upright_along(lifted(along, 0), lifted(from, plot.base));
        for (auto [start, end] : _free_runs(from, to, obstacles)) {
            const float run = float(end - start), first = float(start);
            if (run < LEAST_RUN)
                continue;
            body.add_box({run, HEIGHT, 0.1f}, frame * Transform::at({first + run / 2, HEIGHT / 2, 0}));
            if (!has_display())
                continue;
            auto board = [&](Vector3 size, Vector3 middle) {
                boards.add_box(size, frame * Transform::at(middle + Vector3{first, 0, 0}),
                    {.material = wood, .tint = Color{0.4, 0.25, 0.13}.darkened(random.real(-0.12, 0.15))});
            };
            for (float level : {0.25f, 0.8f})
                board({run, 0.07f, 0.04f}, {run / 2, level, 0});
            for (float t = SLAT / 2; t <= run - SLAT / 2; t += PITCH)
                board({SLAT, HEIGHT, 0.03f}, {t, HEIGHT / 2, 0.035f});
            const int posts = std::max(int(std::ceil(run / 2)), 1);
            for (int i = 0; i <= posts; ++i)
                board({0.05f, 1.05f, 0.05f}, {run * float(i) / float(posts), 0.525f, 0});
        }
    }
    if (!body.faces.empty())
        world_of(*this).open_ground.passing.push_back(&fence.add<StaticBody>(Shape(body), WORLD, "Zaun"));
    boards.place_in(fence);
}

std::optional<Vector2> HouseFence::push_outside(Vector2 point, double extra_margin) const
{
    const double margin = distance + extra_margin;
    auto inside = [&](const Plot& plot, Vector2 p, Vector2& gap, Vector2& local) {
        const Vector2 away = p - plot.rect.centre;
        local = {dot(away, plot.rect.axis), dot(away, across(plot.rect.axis))};
        gap = {plot.rect.half.x + margin - std::abs(local.x), plot.rect.half.y + margin - std::abs(local.y)};
        return plot.has_rect && gap.x > 0 && gap.y > 0;
    };
    Vector2 gap, local, moved = point;
    for (int pass = 0; pass < 6; ++pass) {
        bool was_moved = false;
        for (int number : _by_place.near(moved, MOST_WIDTH / 2 + margin)) {
            const Plot& plot = _plots[std::size_t(number)];
            if (!inside(plot, moved, gap, local))
                continue;
            const Vector2 axis = plot.rect.axis;
            moved = gap.x < gap.y ? moved + axis * ((local.x < 0 ? -1 : 1) * (gap.x + 0.1))
                                  : moved + across(axis) * ((local.y < 0 ? -1 : 1) * (gap.y + 0.1));
            was_moved = true;
        }
        if (!was_moved)
            return moved;
    }
    for (int ring = 1; ring <= 15; ++ring)
        for (int step = 0; step < 12; ++step) {
            const double angle = step * TAU / 12 + ring * 0.3;
            const Vector2 candidate = point + Vector2{std::cos(angle), std::sin(angle)} * (2.0 * ring);
            const std::vector<int> near = _by_place.near(candidate, MOST_WIDTH / 2 + margin);
            if (std::none_of(near.begin(), near.end(),
                    [&](int number) { return inside(_plots[std::size_t(number)], candidate, gap, local); }))
                return candidate;
        }
    return {};
}
