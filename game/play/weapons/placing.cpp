#include "game/play/weapons/placing.h"

#include "game/core/layers.h"
#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_requests.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"
#include "physics/physics_world.h"

#include <cmath>

constexpr float AHEAD = 1, FIREWORK_AHEAD = 1.2f; // metres

void Placing::update(const HandWish& wish, double)
{
    PlayerRequests& requests = _player.requests;
    const bool is_firework = _player.hands.active_item() == ItemKind::FIREWORK;
    if (!is_firework && _player.state.mines <= 0)
        return _player.hands.select_rifle();
    if (wish.starts_shooting) {
        const float yaw = _player.rotation.y;
        const Vector3 spot = _player.position + Vector3{-std::sin(yaw), 0, -std::cos(yaw)} * (is_firework ? FIREWORK_AHEAD : AHEAD);
        const RayHit ground = physics(_player).ray(spot + UP * 1.5f, spot - UP * 3, WORLD, _player.ignored());
        play(_player, ground ? "mine_place" : "empty_click");
        if (ground && is_firework)
            requests.to_server(&PlayerRequests::request_firework, ground.point);
        else if (ground)
            requests.to_server(&PlayerRequests::request_place_mine, ground.point, yaw);
    } else if (wish.starts_aiming && !is_firework) {
        requests.to_server(&PlayerRequests::request_pickup_mine);
    }
}
