#include "game/core/environment/sternbilder.h"

#include "game/core/environment/astronomy.h"
#include "game/core/environment/constellation_data.h"
#include "game/core/environment/darkness.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/notices.h"
#include "math/scalar.h"
#include "models/mesh.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SPHERE = 180;
constexpr Color COLOR{0.88, 0.94, 1.0};

struct SkyTurn {
    double sidereal;
    explicit SkyTurn(const DayCycle& day) : sidereal(Astronomy::sidereal_time(Astronomy::julian_date(day.unix_now())))
    {
    }
    Vector3 operator()(const Constellation::Star& star) const
    {
        return Astronomy::to_world(star.right_ascension, star.declination, sidereal);
    }
};

// Along the sphere.
double arc(Vector3 a, Vector3 b) { return SPHERE * std::acos(clamp(dot(normalized(a), normalized(b)), -1.0f, 1.0f)); }

double altitude(Vector3 direction) { return degrees(std::asin(clamp(direction.y, -1.0f, 1.0f))); }

void add_ribbon(Surface& surface, Vector3 a, Vector3 b, double width, double alpha_a, double alpha_b)
{
    const Vector3 side = normalized(cross(b - a, normalized(a + b))) * static_cast<float>(width / 2);
    if (side == Vector3{}) // both ends are one star
        return;
    const Vector3 narrow = side * (alpha_b < alpha_a ? 0.6f : 1.0f);
    const std::uint32_t first = static_cast<std::uint32_t>(surface.places.size());
    for (Vector3 corner : {a - side, a + side, b + narrow, b - narrow})
        surface.places.push_back(corner);
    for (double alpha : {alpha_a, alpha_a, alpha_b, alpha_b})
        surface.colors.push_back(COLOR.alpha(alpha));
    for (std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
        surface.indices.push_back(first + corner);
}

void add_dot(Surface& surface, Vector3 place, float size)
{
    const Vector3 n = normalized(place), up = std::fabs(n.y) < 0.95f ? UP : Vector3{1, 0, 0};
    const Vector3 right = normalized(cross(n, up)) * (size / 2), above = normalized(cross(n, right)) * (size / 2);
    surface.add_quad(
        place - right - above, place - right + above, place + right + above, place + right - above, COLOR.alpha(0.55));
}

} // namespace

ConstellationFigure::ConstellationFigure(const DayCycle& day, const Constellation& figure, double hold)
    : Node3D(figure.code)
    , _day(day)
    , _figure(figure)
    , _hold(hold)
{
}

Vector3 ConstellationFigure::center_direction(const DayCycle& day, const Constellation& figure)
{
    const SkyTurn turn(day);
    Vector3 sum;
    for (const auto& line : figure.lines)
        for (const Constellation::Star& star : line)
            sum += turn(star);
    return normalized(sum);
}

void ConstellationFigure::ready()
{
    _material = share<Material>();
    _material->blend = Material::ADD;
    _material->sides = Material::BOTH;
    _material->is_unshaded = true;
    _material->has_fog = _material->tests_depth = false;
    _lines = share<Mesh>();
    _glints = share<Mesh>();
    for (const Shared<Mesh>& mesh : {_lines, _glints}) {
        MeshInstance& drawn = add<MeshInstance>("", mesh);
        drawn.material = _material;
        drawn.shadow = Visual::NONE;
        drawn.extent = Box3{{-SPHERE, -SPHERE, -SPHERE}, {SPHERE, SPHERE, SPHERE}};
    }
    _label = &add<Label3D>("Name", _figure.name);
    _label->size = 80;
    _label->metres_per_pixel = 0.05f;
    _label->tests_depth = false;
    _label->color = COLOR.alpha(0); // until it has its place
}

void ConstellationFigure::frame(double seconds)
{
    if (const Camera* camera = current_camera(tree()))
        set_world(Transform::at(camera->world_position()));
    _time += seconds;
    const double total = FADE_IN + _hold + FADE_OUT;
    if (_time >= total)
        return remove();
    const double opacity = smooth_step(0, FADE_IN, _time) * (1 - smooth_step(FADE_IN + _hold, total, _time));
    _material->albedo.a = static_cast<float>(opacity);
    _label->color = COLOR.alpha(0.9 * opacity);
    if ((_until_lines -= seconds) <= 0) { // it turns with the sky
        _until_lines = 1.5;
        _draw_lines();
    }
    _draw_glints();
}

void ConstellationFigure::_draw_lines()
{
    const SkyTurn turn(_day);
    const Vector3 centre = center_direction(_day, _figure);
    Surface lines;
    std::vector<Vector3> dots;
    double extent = 0;
    _paths.resize(_figure.lines.size());
    for (std::size_t i = 0; i < _paths.size(); ++i) {
        Path& path = _paths[i];
        if (path.phase < 0)
            path.phase = _random.real(0, 40);
        path.points.clear();
        path.length = 0;
        for (const Constellation::Star& star : _figure.lines[i]) {
            const Vector3 direction = turn(star), place = direction * SPHERE;
            extent = std::max(extent, degrees(std::acos(clamp(dot(direction, centre), -1.0f, 1.0f))));
            if (!path.points.empty()) {
                add_ribbon(lines, path.points.back(), place, 0.22, 0.13, 0.13);
                path.length += arc(path.points.back(), place);
            }
            path.points.push_back(place);
            if (std::none_of(dots.begin(), dots.end(), [&](Vector3 dot) { return dot.distance(place) < 0.25f; }))
                dots.push_back(place);
        }
    }
    for (Vector3 dot : dots)
        add_dot(lines, dot, 1.3f);
    _lines->surfaces.assign(1, std::move(lines));
    _lines->changed();
    _place_label(centre, extent);
}

Vector3 ConstellationFigure::Path::at(double metres) const
{
    for (std::size_t i = 1; i < points.size(); ++i) {
        const double piece = arc(points[i - 1], points[i]);
        if (metres <= piece || i + 1 == points.size())
            return normalized(mix(
                       points[i - 1], points[i], static_cast<float>(piece > 0 ? clamp(metres / piece, 0.0, 1.0) : 0)))
                * SPHERE;
        metres -= piece;
    }
    return points.empty() ? Vector3{} : points[0];
}

// They run to and fro, each with a trail behind it.
void ConstellationFigure::_draw_glints()
{
    constexpr int STEPS = 7;
    const double speed = radians(5.5) * SPHERE, piece = radians(3.2) * SPHERE / STEPS;
    Surface glints;
    for (const Path& path : _paths) {
        if (path.length < 0.01)
            continue;
        const double travel = std::fmod(_time * speed + path.phase, 2 * path.length);
        const bool is_forward = travel <= path.length;
        const double head = is_forward ? travel : 2 * path.length - travel, back = is_forward ? -piece : piece;
        for (int k = 0; k < STEPS; ++k) {
            const double share = 1 - static_cast<double>(k) / STEPS;
            const double from = clamp(head + k * back, 0.0, path.length), to = clamp(from + back, 0.0, path.length);
            add_ribbon(glints, path.at(from), path.at(to), 0.7 * (0.25 + 0.75 * share), share, share - 1.0 / STEPS);
        }
    }
    _glints->surfaces.assign(1, std::move(glints));
    _glints->changed();
}

void ConstellationFigure::_place_label(Vector3 centre, double extent)
{
    const double height = altitude(centre), azimuth = std::atan2(centre.x, -centre.z), offset = extent + 5;
    const double label = radians(height - offset > 6 ? height - offset : height + offset);
    _label->position
        = Vector3{static_cast<float>(std::cos(label) * std::sin(azimuth)), static_cast<float>(std::sin(label)),
              static_cast<float>(-std::cos(label) * std::cos(azimuth))}
        * (0.97f * SPHERE);
}

// --- One after another --------------------------------------------------------------------------

Sternbilder::Sternbilder(const DayCycle& day) : Node3D("Sternbilder"), _day(day) { join(STERNBILDER); }

void Sternbilder::start_for(Node& world, double seconds, bool quiet)
{
    Sternbilder* running = world.first(STERNBILDER);
    if (const DayCycle* day = world.child<DayCycle>("DayCycle"); !running && day && world.has_display())
        running = &world.add<Sternbilder>(*day);
    if (running)
        running->start_auto(seconds, quiet);
}

void Sternbilder::start_auto(double seconds, bool quiet)
{
    _left = seconds;
    _until_next = 1.5;
    if (!quiet)
        show_notice(tree(), "Die Sternbilder erscheinen vor deinem geistigen Auge. Nur du siehst sie.", 6);
}

// Large enough, and most of it above the horizon.
std::vector<const Constellation*> Sternbilder::_eligible() const
{
    std::vector<const Constellation*> found;
    const SkyTurn turn(_day);
    for (const Constellation& figure : Constellation::all()) {
        if (figure.radius < 7 || altitude(ConstellationFigure::center_direction(_day, figure)) < 12)
            continue;
        int above = 0, all = 0;
        for (const auto& line : figure.lines)
            for (const Constellation::Star& star : line) {
                ++all;
                above += altitude(turn(star)) >= 4;
            }
        if (all > 0 && above >= 0.7 * all)
            found.push_back(&figure);
    }
    return found;
}

void Sternbilder::frame(double seconds)
{
    if (_left <= 0)
        return;
    if ((_left -= seconds) <= 0) {
        show_notice(tree(), "Die Sternbilder verblassen vor deinem geistigen Auge.", 6);
        return;
    }
    if ((_until_next -= seconds) > 0 || _day.darkness_now() < Darkness::NIGHT)
        return;
    const std::vector<const Constellation*> eligible = _eligible();
    std::vector<const Constellation*> fresh;
    for (int round = 0; round < 2 && fresh.empty(); ++round) {
        for (const Constellation* figure : eligible)
            if (std::find(_shown.begin(), _shown.end(), figure) == _shown.end())
                fresh.push_back(figure);
        if (fresh.empty())
            _shown.clear(); // all have been here
    }
    if (fresh.empty()) {
        _until_next = 5;
        return;
    }
    constexpr double HOLD = 8, OVERLAP = 1.5;
    _shown.push_back(_random.one_of(fresh));
    add<ConstellationFigure>(_day, *_shown.back(), HOLD);
    _until_next = ConstellationFigure::FADE_IN + HOLD - OVERLAP;
}
