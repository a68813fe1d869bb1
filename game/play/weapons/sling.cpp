#include "game/play/weapons/sling.h"

#include "game/core/bb_numbers.h"
#include "game/core/game_world.h"
#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "game/play/player/player_requests.h"
#include "game/play/weapons/held_bb_guns.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/sling_flight.h"
#include "net/remote_calls.h"

#include <algorithm>

void Sling::update(const HandWish& wish, double seconds)
{
    double& pause = _player.hands.guns().until_shot;
    pause = std::max(0.0, pause - seconds);
    if (!wish.starts_shooting || pause > 0)
        return;
    pause = SlingFlight::FIRE_INTERVAL;
    const int seed = _random.whole(0, SlingFlight::SEEDS - 1);
    const Vector3 origin = _player.eye(), direction = _player.view();
    play(_player, "sling_shot");
    if (_player.look)
        _player.look->fire_shot();
    SlingFlight::show(world_of(_player), {origin, direction, seed}, bb_color(_player.team));
    _player.requests.to_server(&PlayerRequests::request_sling, origin, direction, seed);
}
