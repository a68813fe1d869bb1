#include "game/looks/effects/bb_flight.h"

#include "game/core/bb_numbers.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/looks/effects/carried_light.h"
#include "game/looks/effects/effect_kit.h"
#include "game/looks/effects/lying_bbs.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/display.h"

#include <algorithm>
#include <cmath>

// Metres, seconds.
constexpr float BALL_RADIUS = 0.02f, TRAIL_RADIUS = 0.012f;
constexpr double BB_TRAIL_MIN = 0.4, BB_TRAIL_MAX = 2.5, BB_TRAIL_STEP_MAX = 5, BB_TRAIL_OVERLAP = 1.15;
constexpr double TRAIL_MIN_PIXELS = 0.8, TRAIL_ALPHA = 0.26, TRAIL_BRIGHTNESS = 0.7;
constexpr double GLOW_DIAMETER = 0.2, GLOW_MAX_DIAMETER = 3, GLOW_PIXELS = 7;
constexpr double GLOW_ALPHA_DAY = 0.28, GLOW_ALPHA_NIGHT = 0.6, GLOW_WHITE = 0.45;
constexpr double GLOW_LOW_SCALE = 0.6, GLOW_LOW_ALPHA = 0.7;
constexpr double BB_RAMP_LENGTH = 6, BB_RAMP_START = 0.1;
constexpr double BB_FALL_TIME = 3, BB_GRAVITY = 9.81;
constexpr double BB_BRAKE_TIME = 1, BB_BRAKE_SPEED = 0.5;
constexpr double BB_RIFLE_FLY_SPEED = 35, BB_RIFLE_DECAY = 0.35;
constexpr int BB_FALL_ACTIVE_MAX = 20;

static bool is_low(Node& node)
{
    return node.tree().keep<GraphicsSettings>().effective_quality() == GraphicsSettings::LOW;
}

BbFlight::BbFlight(const Effects::BbShot& shot)
    : Node3D("BB")
    , _shot(shot)
    , _direction(normalized(shot.to - shot.from))
    , _distance(shot.from.distance(shot.to))
    , _ramp(std::min(BB_RAMP_LENGTH, _distance))
    , _ramp_time(2 * _ramp / (BB_SPEED * (1 + BB_RAMP_START)))
    , _flight_time(_ramp_time + (_distance - _ramp) / BB_SPEED)
{
}

void BbFlight::ready()
{
    EffectKit& kit = tree().keep<EffectKit>();
    auto add_part = [&](const char* name, const Shared<Mesh>& mesh, const Shared<Material>& material, Color color) {
        MeshInstance& part = add<MeshInstance>(name, mesh);
        part.material = material;
        part.tint = color;
        part.shadow = Visual::NONE;
        return Handle<MeshInstance>(part);
    };
    _ball = add_part("Kugel", kit.ball, kit.hot, _shot.color);
    _ball->numbers = {5};
    _streak = add_part("Schweif", kit.cone, kit.streak, _shot.color.darkened(1 - TRAIL_BRIGHTNESS));
    _glow = add_part("Schein", kit.plate, kit.glow, _shot.color.lightened(GLOW_WHITE));

    _glow_opacity = mix(GLOW_ALPHA_DAY, GLOW_ALPHA_NIGHT, darkness_around(*this));
    _falls = !_shot.did_hit && (_shot.is_ballistic || kit.falling_bbs < BB_FALL_ACTIVE_MAX);
    if (_falls && !_shot.is_ballistic)
        ++kit.falling_bbs;
    set_local(Transform::looking(_shot.from, _shot.to));
    _fly_to(0);
}

void BbFlight::leave_world()
{
    if (_falls && !_shot.is_ballistic)
        --tree().keep<EffectKit>().falling_bbs;
}

void BbFlight::frame(double seconds)
{
    _time += _time > 0 ? seconds : std::min(seconds, Tree::STEP); // else slow machines never show one from nearby
    if (_time < _flight_time) {
        const double start = BB_SPEED * BB_RAMP_START, gain = (BB_SPEED - start) / _ramp_time;
        _fly_to(
            _time < _ramp_time ? start * _time + gain * _time * _time / 2 : _ramp + BB_SPEED * (_time - _ramp_time));
        return;
    }
    if (_falls) {
        _fall(_time - _flight_time);
        return;
    }
    if (_shot.did_hit)
        Effects::land_bb(*parent(), _shot.to, _direction, _shot.color);
    remove();
}

void BbFlight::_fly_to(double distance)
{
    distance = std::min(distance, _distance);
    position = _shot.from + _direction * static_cast<float>(distance);
    // As long as the way of this picture, so that the streaks of two pictures touch.
    const double length = clamp((distance - _flown) * BB_TRAIL_OVERLAP, BB_TRAIL_MAX, BB_TRAIL_STEP_MAX);
    _flown = distance;
    _streak_length = static_cast<float>(clamp(length, BB_TRAIL_MIN, std::max(distance, BB_TRAIL_MIN)));
    _fit_to_screen();
}

// Beyond the end of its reach: a rifle's pellet soon loses its speed, a pistol's keeps half of it.
void BbFlight::_fall(double t)
{
    if (t > BB_FALL_TIME) {
        remove();
        return;
    }
    if (!_shot.is_ballistic)
        _streak->is_shown = _glow->is_shown = false;
    double ahead, speed;
    if (_shot.is_ballistic) {
        const double braked = std::min(t, BB_BRAKE_TIME);
        ahead = BB_SPEED * (braked - (1 - BB_BRAKE_SPEED) / 2 * braked * braked + BB_BRAKE_SPEED * (t - braked));
        speed = BB_SPEED * (1 - (1 - BB_BRAKE_SPEED) * braked);
    } else {
        const double left = std::exp(-t / BB_RIFLE_DECAY), extra = BB_SPEED - BB_RIFLE_FLY_SPEED;
        ahead = BB_RIFLE_FLY_SPEED * t + extra * BB_RIFLE_DECAY * (1 - left);
        speed = BB_RIFLE_FLY_SPEED + extra * left;
    }
    const Vector3 place
        = _shot.to + _direction * static_cast<float>(ahead) - UP * static_cast<float>(BB_GRAVITY * t * t / 2);
    if (const RayHit hit = physics(*this).ray(position, place, WORLD)) {
        LyingBBs::fall_from(*this, hit.point + hit.normal * 0.05f, _shot.color);
        remove();
        return;
    }
    const Vector3 velocity = _direction * static_cast<float>(speed) - UP * static_cast<float>(BB_GRAVITY * t);
    set_local(Transform::looking(place, place + velocity));
    _fit_to_screen();
}

// However far away, it stays at least a pixel wide.
void BbFlight::_fit_to_screen()
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    const bool low = is_low(*this);
    const double scale = tree().keep<GraphicsSettings>().effective_render_scale();
    const double rows = std::max(tree().keep<Display>().height * scale, 1.0);
    const double pixel
        = 2 * camera->world_position().distance(position) * std::tan(radians(camera->field_of_view) / 2) / rows;

    const double radius = std::max<double>(TRAIL_RADIUS, pixel * TRAIL_MIN_PIXELS * (low ? 1.4 : 1));
    _streak->scale = {static_cast<float>(radius), static_cast<float>(radius), _streak_length};
    _streak->opacity = static_cast<float>(TRAIL_ALPHA * clamp(1 / std::sqrt(radius / TRAIL_RADIUS), 0.35, 1.0));
    const float ball = static_cast<float>(std::max<double>(BALL_RADIUS, pixel * TRAIL_MIN_PIXELS));
    _ball->scale = {ball, ball, ball};
    const double diameter = clamp(pixel * GLOW_PIXELS, GLOW_DIAMETER, GLOW_MAX_DIAMETER) * (low ? GLOW_LOW_SCALE : 1);
    _glow->scale = Vector3{1, 1, 1} * static_cast<float>(diameter);
    _glow->opacity = static_cast<float>(
        _glow_opacity * (low ? GLOW_LOW_ALPHA : 1) * clamp(std::sqrt(GLOW_DIAMETER / diameter), 0.3, 1.0));
}
