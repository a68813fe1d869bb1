#include "game/play/player/player_forces.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_movement.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

constexpr double SLOW_FACTOR = 0.25, HEARD_AFTER = 1.5;
constexpr float PUSH_LIFT = 0.3f;

PlayerForces::PlayerForces(PlayerCharacter& player) : PlayerPart(player, "Forces")
{
    static const RemoteCalls CALLS = {
        {"_correct_position", &PlayerForces::_correct_position, SERVER},
        {"_push_msg", &PlayerForces::_push_msg, SERVER},
        {"_slow_msg", &PlayerForces::_slow_msg, SERVER},
        {"_teleport", &PlayerForces::_teleport, SERVER},
    };
    answers(CALLS);
}

void PlayerForces::server_move_to(Vector3 place)
{
    if (player.guard)
        player.guard->teleported(place);
    to_owner(&PlayerForces::_teleport, place);
    player.forget_places();
}

void PlayerForces::server_correct_position(Vector3 place) { to_owner(&PlayerForces::_correct_position, place); }

void PlayerForces::server_push(Vector3 direction, double seconds)
{
    const Vector3 flat = direction.flat();
    if (flat.length() < 0.01f)
        return;
    _pushed_until = std::max(_pushed_until, tree().seconds() + seconds);
    to_owner(&PlayerForces::_push_msg, normalized(flat), seconds);
}

void PlayerForces::server_slow(double seconds)
{
    const double now = tree().seconds();
    if (now > _served_slow_until)
        _served_slow_from = now + HEARD_AFTER;
    _served_slow_until = now + seconds;
    to_owner(&PlayerForces::_slow_msg, seconds);
}

double PlayerForces::served_slow_scale() const
{
    const double now = tree().seconds();
    return now > _served_slow_from && now < _served_slow_until ? SLOW_FACTOR : 1;
}

double PlayerForces::slow_scale() const { return tree().seconds() < _slow_until ? SLOW_FACTOR : 1; }

Vector3 PlayerForces::push_step(double seconds)
{
    if (_push_left <= 0)
        return {};
    _push_left -= seconds;
    return _push_dir * PUSH_SPEED;
}

float PlayerForces::push_hover_velocity(const CapsuleBody& body)
{
    const Vector3 feet = body.world_position();
    const RayHit ground = physics(body).ray(feet + UP * 0.6f, feet - UP * 3, WORLD, body.ignored());
    return ground ? clamp((ground.point.y + PUSH_LIFT - feet.y) * 14, -6.f, 6.f) : body.velocity.y;
}

void PlayerForces::look_ahead()
{
    if (const Record& anchors = world_of(player).spawn_points.anchors; anchors.has("ausblick"))
        player.rotation.y = yaw_of(anchors.vector("ausblick") - player.position);
}

void PlayerForces::_put(Vector3 place)
{
    player.position = place;
    player.motion.position = place;
    player.note_moment();
    player.velocity = {};
    player.place();
}

void PlayerForces::_teleport(Place place)
{
    _put(place);
    player.movement.stamina.refill();
    player.hands.refill();
}

void PlayerForces::_correct_position(Place place) { _put(place); }

void PlayerForces::_push_msg(Vector3 direction, float seconds)
{
    _push_dir = direction;
    _push_left = std::max<double>(_push_left, seconds);
}

void PlayerForces::_slow_msg(float seconds) { _slow_until = std::max(_slow_until, tree().seconds() + seconds); }
