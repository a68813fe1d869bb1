#include "game/play/weapons/sling_flight.h"

#include "base/random.h"
#include "game/core/layers.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/effect_kit.h"
#include "game/looks/effects/effects.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double SPEED = 35, FALL = 9.81, DRAG = 0.12;
constexpr double ZERO_DISTANCE = 28; // there a level shot is as high as it began
constexpr double SPREAD = 2.5;       // degrees
constexpr double WOBBLE = 0.025, WOBBLE_HZ = 2.2, WOBBLE_RAMP = 3;

double along(double angle, double time) { return SPEED * std::cos(angle) * (1 - std::exp(-DRAG * time)) / DRAG; }

double rise(double angle, double time)
{
    return (SPEED * std::sin(angle) + FALL / DRAG) * (1 - std::exp(-DRAG * time)) / DRAG - FALL * time / DRAG;
}

// Shots go a little higher than aimed, so that they come down where one looks.
double lift_angle()
{
    static const double ANGLE = [] {
        double low = 0, high = 0.25;
        for (int i = 0; i < 40; ++i) {
            const double middle = (low + high) / 2, share = ZERO_DISTANCE * DRAG / (SPEED * std::cos(middle));
            const bool is_too_high = share >= 1 || rise(middle, -std::log(1 - share) / DRAG) > 0;
            (is_too_high ? high : low) = middle;
        }
        return (low + high) / 2;
    }();
    return ANGLE;
}

double launch_angle(Vector3 aim) { return std::asin(std::clamp(double(aim.y), -1.0, 1.0)) + lift_angle(); }

Vector3 or_else(Vector3 direction, Vector3 otherwise)
{
    return direction.length() < 0.001f ? otherwise : normalized(direction);
}

} // namespace

SlingFlight::SlingFlight(Vector3 from, Vector3 direction, int shot_seed) : origin(from), seed(shot_seed)
{
    direction = normalized(direction);
    Random random(static_cast<std::uint64_t>(seed));
    const double away = std::tan(radians(SPREAD)) * std::sqrt(random.real(0, 1)), angle = random.real(0, TAU);
    const Vector3 right = or_else(cross(direction, UP), {1, 0, 0}), up = normalized(cross(right, direction));
    aim = normalized(direction + right * static_cast<float>(away * std::cos(angle))
        + up * static_cast<float>(away * std::sin(angle)));
}

Vector3 SlingFlight::position_at(double time) const
{
    const Vector3 ahead = or_else(aim.flat(), {0, 0, -1}), side = normalized(cross(ahead, UP));
    const double angle = launch_angle(aim), shaken = WOBBLE * (1 - std::exp(-WOBBLE_RAMP * time));
    const double turn = TAU * WOBBLE_HZ * time;
    const double sideways = shaken * std::sin(turn + seed % 1000 * 0.0063);
    const double upwards = shaken * 0.6 * std::sin(1.3 * turn + seed / 1000 % 1000 * 0.0063);
    return origin + ahead * static_cast<float>(along(angle, time)) + side * static_cast<float>(sideways)
        + UP * static_cast<float>(rise(angle, time) + upwards);
}

double SlingFlight::range_at(double time) const { return along(launch_angle(aim), time); }

// --- What one sees ------------------------------------------------------------------------------

namespace {

class SlingStone : public Node3D {
public:
    SlingStone(const SlingFlight& flight, Color color) : Node3D("Stein"), _flight(flight), _color(color) {}

private:
    void ready() override
    {
        const EffectKit& kit = tree().keep<EffectKit>();
        const auto show
            = [&](const char* name, const Shared<Mesh>& mesh, const Shared<Material>& material, Color tint) {
                  MeshInstance& part = add<MeshInstance>(name, mesh);
                  part.material = material;
                  part.tint = tint;
                  part.shadow = Visual::NONE;
                  return &part;
              };
        MeshInstance* core = show("Kern", kit.ball, kit.hot, _color);
        core->scale = Vector3{1, 1, 1} * 0.03f;
        core->numbers = {5};
        show("Schein", kit.plate, kit.glow, _color.mixed(WHITE, 0.3).alpha(0.6))->scale = Vector3{1, 1, 1} * 0.4f;
        _trail = show("Spur", kit.cone, kit.streak, _color.alpha(0.8));
        _trail->numbers = {3.8f};                    // twice its colour to the eye
        _trail->rotation.y = static_cast<float>(PI); // its thin end at the stone
        position = _flight.origin;
    }

    void frame(double seconds) override
    {
        _time += seconds;
        const Vector3 next = _flight.position_at(_time), way = next - position;
        const RayHit hit = physics(*this).ray(position, next, WORLD | ENEMIES | CATS | DRONES | MINES);
        if (hit) {
            play_at(*this, "sling_hit", hit.point, 80, hit.normal.y > 0.7f ? -6 : 0);
            Effects::land_bb(*parent(), hit.point, normalized(way), _color);
        } else if (_time > SlingFlight::MAX_TIME) {
            Effects::land_bb(*parent(), next, normalized(way), _color, false);
        } else {
            if (way.length() > 0.001f) {
                const float length = std::clamp(1.15f * way.length(), 0.25f, 1.6f);
                look_at(position + way * 2);
                _trail->scale = {0.012f, 0.012f, length};
                _trail->position.z = length;
                _trail->is_shown = position != _flight.origin; // the first would begin behind the shooter's eyes
            }
            position = next;
            return;
        }
        remove();
    }

    const SlingFlight _flight;
    const Color _color;
    double _time = 0;
    MeshInstance* _trail = nullptr;
};

} // namespace

void SlingFlight::show(Node& parent, const SlingFlight& flight, Color color)
{
    if (parent.has_display())
        parent.add<SlingStone>(flight, color);
}
