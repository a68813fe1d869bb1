#include "game/play/weapons/anti_drone_sight.h"

#include "audio/sound_player.h"
#include "base/text.h"
#include "game/core/layers.h"
#include "game/core/sound/sfx.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/anti_drone.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/smoke_grenade.h"
#include "gui/painter.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr Color ORANGE{1.0, 0.55, 0.05}, YELLOW{1.0, 0.9, 0.1}, RED{1.0, 0.1, 0.08}, GRAY{0.6, 0.6, 0.6};
constexpr Vector2 MARKER_SIZE{0.12, 0.05}; // of the picture
constexpr double SLOW_BEEPS = 1.5, FAST_BEEPS = 16;
constexpr double CROSS_GAP = 0.018, CROSS_LENGTH = 0.04; // of the picture's height
constexpr double LOOK_INTERVAL = 0.05;
constexpr double BEEP_LEVEL = -8, TONE_LEVEL = -12;
constexpr Vector2 FOUR_WAYS[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};

static double fraction(double value) { return value - std::floor(value); }

void DroneLock::hold(double seconds, double needed)
{
    held += seconds;
    const double progress = std::min(held / needed, 1.0);
    phase += seconds * mix(SLOW_BEEPS, FAST_BEEPS, progress * progress);
}

bool DroneLock::is_lit() const { return fraction(phase) < 0.5; }

AntiDroneSight::AntiDroneSight()
    : Layer(0, "Visier")
    , _tone(Node::add<SoundPlayer>("Ton"))
    , _beep(Node::add<SoundPlayer>("Piep"))
{
    _tone.level = TONE_LEVEL;
    _beep.level = BEEP_LEVEL;
}

void AntiDroneSight::ready() { _needed = AntiDrone::tuning(*this).hold_seconds; }

int AntiDroneSight::locked_peer() const { return _candidate && _lock.held >= _needed ? _candidate->owner_peer() : 0; }

int AntiDroneSight::nearest_to_middle(const std::vector<Vector2>& points, Vector2 picture)
{
    const Vector2 margin = picture * EDGE_MARGIN, room = picture - margin * 2;
    const Rect centre{margin.x, margin.y, room.x, room.y};
    int best = -1;
    double least = 0;
    for (int i = 0; i < static_cast<int>(points.size()); ++i) {
        const double away = (points[i] - picture / 2).length();
        if (centre.contains(points[i]) && (best < 0 || away < least)) {
            best = i;
            least = away;
        }
    }
    return best;
}

void AntiDroneSight::step(double seconds)
{
    _until_look -= seconds;
    const Camera* camera = current_camera(tree());
    if (_until_look > 0 || !camera)
        return;
    _until_look = LOOK_INTERVAL;
    _look_for_drones(*camera);
}

void AntiDroneSight::_look_for_drones(const Camera& camera)
{
    const Vector3 eye = camera.world_position();
    const double range = AntiDrone::tuning(*this).range;
    _seen.clear();
    for (PlayerCharacter& pilot : all(ALL_PLAYERS)) {
        if (!pilot.motion.drone_deployed || !pilot.drone || !pilot.drone->is_shown_in_world())
            continue;
        const Vector3 place = pilot.drone->centre();
        if (place.distance(eye) <= range && !camera.is_behind(place) && !physics(*this).ray(eye, place, WORLD)
            && !SmokeGrenade::blocks_sight(*this, eye, place))
            _seen.push_back(pilot.drone);
    }
}

void AntiDroneSight::frame(double seconds)
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    std::erase_if(_seen, [&](const Handle<Drone>& drone) { return !drone || camera->is_behind(drone->centre()); });
    std::vector<Vector2> points;
    for (const Handle<Drone>& drone : _seen)
        points.push_back(camera->project(drone->centre(), rect().size()));
    const int best = nearest_to_middle(points, rect().size());
    if (const Handle<Drone> drone = best < 0 ? Handle<Drone>() : _seen[best]; drone.get() != _candidate.get()) {
        _candidate = drone;
        _lock = {};
        _was_lit = false;
    } else if (drone) {
        _lock.hold(seconds, _needed);
    }

    const bool is_locked = locked_peer() != 0;
    if (is_locked && !_tone.is_playing())
        _tone.play(SFX::of(*this).looping_stream("antidrone_lock"));
    else if (!is_locked)
        _tone.stop();
    const bool is_lit = _candidate && !is_locked && _lock.is_lit();
    if (is_lit && !_was_lit)
        _beep.play(SFX::of(*this).stream_of("antidrone_beep"));
    _was_lit = is_lit;
}

// --- What it draws -----------------------------------------------------------------------------

void AntiDroneSight::draw(Painter& p)
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    const Vector2 picture = rect().size();
    for (const Handle<Drone>& drone : _seen) {
        if (!drone || camera->is_behind(drone->centre()))
            continue;
        const Vector2 at = camera->project(drone->centre(), picture);
        if (drone.get() == _candidate.get())
            draw_locked(p, at, picture, _lock, _needed, camera->world_position().distance(drone->centre()));
        else
            draw_found(p, at, picture, tree().seconds(), std::abs(drone->owner_peer()));
    }
    draw_cross(p, picture);
}

void AntiDroneSight::draw_cross(Painter& p, Vector2 picture)
{
    const double from = CROSS_GAP * picture.y, to = from + CROSS_LENGTH * picture.y;
    for (const auto& [color, width] : {std::pair{BLACK.alpha(0.7), 4.0}, {WHITE.alpha(0.95), 2.0}})
        for (const Vector2 way : FOUR_WAYS)
            p.line(picture / 2 + way * from, picture / 2 + way * to, color, width);
}

static Rect marker_at(Vector2 at, Vector2 picture)
{
    const Vector2 size = picture * MARKER_SIZE, corner = at - size / 2;
    return {corner.x, corner.y, size.x, size.y};
}

void AntiDroneSight::draw_found(Painter& p, Vector2 at, Vector2 picture, double time, int own)
{
    const double strength = fraction(9 * time + own % 5) > 0.25 ? 1 : 0.3;
    p.frame(
        marker_at(at, picture), ORANGE.alpha(0.35 + 0.65 * std::abs(std::sin(17 * time + own % 7)) * strength), 2.5);
}

void AntiDroneSight::draw_locked(
    Painter& p, Vector2 drone, Vector2 picture, const DroneLock& lock, double needed, double distance)
{
    const Rect box = marker_at(drone, picture);
    const Color color = lock.held >= needed ? RED : lock.is_lit() ? YELLOW : GRAY;
    if (color != GRAY)
        p.fill(box, color.alpha(0.12));
    p.frame(box, color, 3);
    const double height = box.height;
    for (const Vector2 way : FOUR_WAYS) {
        const bool is_flat = way.y == 0;
        const double from = (is_flat ? 0.3 : 0.18) * height, length = is_flat ? 0.27 * box.width : 0.24 * height;
        const Vector2 across{way.y, way.x};
        p.line(box.centre() + way * from, box.centre() + way * (from + length), color, 2);
        for (int tick = 1; tick <= 3; ++tick) {
            const Vector2 at = box.centre() + way * (from + length * tick / 3);
            const Vector2 half = across * ((tick == 3 ? 0.14 : 0.08) * height);
            p.line(at - half, at + half, color, 1.5);
        }
    }
    const double letters = std::max(12.0, std::floor(0.3 * height));
    p.text({box.right() - 6, box.y + 0.8 * letters + 2}, format("%d m", static_cast<int>(nearest(distance))),
        {.size = letters, .color = color, .outline = 4, .outline_color = BLACK.alpha(0.8)}, Align::END);
}
