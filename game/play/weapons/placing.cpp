#include "game/play/weapons/placing.h"

#include "game/core/layers.h"
#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_requests.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

constexpr float AHEAD = 1, FIREWORK_AHEAD = 1.2f; // metres
constexpr double CLICK_PAUSE = 0.5;               // the click that used one in the bag lights no second

void Placing::update(const HandWish& wish, double)
{
    if (_player.hands.active_item() == ItemKind::FIREWORK) {
        if (wish.starts_shooting && _player.tree().seconds() >= _next_firework)
            _light_firework();
    } else if (wish.starts_shooting) {
        if (const RayHit ground = _ground_ahead(AHEAD))
            _player.requests.to_server(&PlayerRequests::request_place_mine, ground.point, _player.rotation.y);
    } else if (wish.starts_aiming) {
        _player.requests.to_server(&PlayerRequests::request_pickup_mine);
    }
}

void Placing::place_firework()
{
    _next_firework = _player.tree().seconds() + CLICK_PAUSE;
    if (_player.is_alive())
        _light_firework();
}

void Placing::_light_firework()
{
    if (const RayHit ground = _ground_ahead(FIREWORK_AHEAD))
        _player.requests.to_server(&PlayerRequests::request_firework, ground.point);
}

RayHit Placing::_ground_ahead(float distance) const
{
    const Vector3 spot = _player.hands.place_ahead(distance);
    const RayHit ground = physics(_player).ray(spot + UP * 1.5f, spot - UP * 3, WORLD, _player.ignored());
    play(_player, ground ? "mine_place" : "empty_click");
    return ground;
}
