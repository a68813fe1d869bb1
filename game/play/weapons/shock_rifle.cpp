#include "game/play/weapons/shock_rifle.h"

#include "game/core/bb_numbers.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/carried_light.h"
#include "game/looks/effects/shock_effects.h"
#include "game/play/combat/shock_server.h"
#include "game/play/combat/shot_server.h"
#include "game/play/player/player_beams.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/hand_models.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"
#include "render/light.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr double SMALLEST_BALL = 0.08, BALL_GROWTH = 0.47; // of a flying one's size
constexpr float AIM_DISTANCE = 30;                         // where the ball crosses the line of sight

void ShockRifle::update(const HandWish& wish, double seconds)
{
    _until_beam = std::max(_until_beam - seconds, wish.shoots && !wish.starts_shooting ? -seconds : 0.0);
    if (!_player.controls->input_active())
        return put_away();
    if (!ShockGun::allowed_here(_player)) {
        put_away();
        if (wish.starts_shooting || wish.starts_aiming) {
            show_notice(_player.tree(), "Die Shock-Waffe funktioniert in dieser Welt nicht.", 3);
            play(_player, "empty_click");
        }
        return;
    }
    if (wish.shoots && _until_beam <= 0)
        _fire_beam();
    if (wish.aims) {
        _charge_up(seconds);
    } else if (_charged > 0) {
        const bool is_full = charge() >= 1;
        put_away();
        if (is_full)
            _launch_ball();
        else
            play(_player, "empty_click");
    }
}

double ShockRifle::charge() const { return std::min(_charged / (ShockGun::BALL_CHARGE_TIME - 0.001), 1.0); }

void ShockRifle::put_away()
{
    _charged = 0;
    if (_ball)
        _ball->remove();
}

void ShockRifle::_charge_up(double seconds)
{
    _charged += seconds;
    if (!_player.has_display())
        return;
    if (!_ball)
        _ball = _player.hands.muzzle().adopt(ShockEffects::build_ball(bb_color(_player.team)));
    const double pulse = charge() < 1 ? 1 : 1 + 0.1 * std::sin(20 * _player.tree().seconds());
    const float size = HandModels::NEARER * static_cast<float>((SMALLEST_BALL + BALL_GROWTH * charge()) * pulse);
    _ball->scale = Vector3{1, 1, 1} * size;
    _ball->position = _player.hands.muzzle().to_local(_player.eye()) * (1 - HandModels::NEARER);
    if (auto* light = _ball->find<PointLight>()) { // where the gun seems to end
        light->position = _ball->to_local(_player.hands.muzzle_position());
        shine_softly(*light, ShockEffects::BALL_LIGHT, _player.hands.glare());
    }
}

void ShockRifle::_fired(const char* sound)
{
    play(_player, sound);
    if (_player.look)
        _player.look->fire_shot();
}

void ShockRifle::_fire_beam()
{
    _until_beam += ShockGun::BEAM_INTERVAL;
    const Vector3 eye = _player.eye(), view = _player.view(), muzzle = _player.hands.muzzle_position();
    const RayHit wall
        = physics(_player).ray(eye, eye + view * ShockGun::BEAM_RANGE, WORLD | ENEMIES, _player.ignored());
    const float free = wall.share * ShockGun::BEAM_RANGE;
    const PlayerOnRay victim = player_on_ray(_player, eye, view, free, &_player);
    _fired("shock_beam");
    ShockEffects::beam(
        world_of(_player), muzzle, eye + view * (victim ? victim.distance : free), bb_color(_player.team));
    _player.beams.to_server(&PlayerBeams::request_shock_beam, eye, view, muzzle);
}

void ShockRifle::_launch_ball()
{
    const Vector3 start = _player.hands.muzzle_position();
    const Vector3 direction = normalized(_player.eye() + _player.view() * AIM_DISTANCE - start);
    const int id = _random.whole(1, ShockServer::HIGHEST_BALL);
    _fired("shock_ball_launch");
    world_of(_player).part<ShockServer>()->show_ball(id, start, direction, bb_color(_player.team));
    _player.beams.to_server(&PlayerBeams::request_shock_ball, start, direction, id);
}
