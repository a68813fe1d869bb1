#include "game/maps/village/village_sky.h"

#include "base/calendar.h"
#include "base/random.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/server_calendar.h"
#include "game/core/game_world.h"
#include "game/looks/effects/effect_kit.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double COMET_FROM = 0.35; // darkness
static constexpr float SKY_DISTANCE = 200;

VillageSky::VillageSky() : Node3D("Himmel") {}

void VillageSky::start_fest(double seconds) { _fest_left = std::max(_fest_left, seconds); }

void VillageSky::frame(double seconds)
{
    const DayCycle* day = world_of(*this).part<DayCycle>();
    const Camera* camera = current_camera(tree());
    if (!day || !camera)
        return;
    const double darkness = day->darkness_now();
    if ((_until_date -= seconds) <= 0) {
        _until_date = 30;
        const Moment today = utc_moment(server_calendar(*day));
        _is_date = today.month == 8 && today.day == 10;
    }
    _fest_left = std::max(_fest_left - seconds, 0.0);
    const bool is_on = _fest_left > 0 || (_is_date && darkness >= COMET_FROM);
    if (is_on != _is_on) {
        _is_on = is_on;
        fest_changed(is_on);
    }
    if (!is_on || darkness < COMET_FROM || (_until_star -= seconds) > 0)
        return;
    _until_star = Random().real(0.25, 1.1);
    _launch(camera->world_position(), darkness);
}

void VillageSky::_launch(Vector3 eye, double darkness)
{
    Random random;
    const auto real = [&](double from, double below) { return float(random.real(from, below)); };
    const float length = real(8, 18), azimuth = real(radians(-40), radians(140)),
                altitude = real(radians(30), radians(70));
    const Vector3 away{
        std::sin(azimuth) * std::cos(altitude), std::sin(altitude), -std::cos(azimuth) * std::cos(altitude)};
    const Vector3 aside = normalized(cross(away, UP)) * (random.chance(0.5) ? 1.0f : -1.0f);
    const Vector3 fall = normalized(aside - UP * real(0.4, 1));

    MeshInstance& star = add<MeshInstance>("", tree().keep<EffectKit>().plate);
    if (!_streak) {
        _streak = share<Material>(*tree().keep<EffectKit>().streak); // bright at its upper end
        _streak->has_fog = false;
    }
    star.material = _streak;
    star.shadow = Visual::NONE;
    star.opacity = 0;
    const Vector3 start = eye + away * SKY_DISTANCE, across = normalized(cross(away, fall));
    star.set_local(
        Transform::from_axes(across * (length * 1.5f / 16), fall * length, -away, start)); // its bright end leads
    const float peak = float(clamp(darkness, 0.3, 1.0));
    star.tween(random.real(0.5, 1), [=, &star](double share) {
        star.position = start + fall * (length * 2.5f * float(share));
        star.opacity = peak * float(std::min({share / 0.25, (1 - share) / 0.45, 1.0}));
        if (share == 1)
            star.remove();
    });
}
