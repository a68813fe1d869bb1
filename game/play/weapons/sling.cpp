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
    _until_ready = std::max(0.0, _until_ready - seconds);
    if (!wish.starts_shooting || _until_ready > 0)
        return;
    _until_ready = SlingFlight::FIRE_INTERVAL;
    _player.hands.guns().delay_next_shot(SlingFlight::FIRE_INTERVAL); // nobody shoots faster by changing weapons
    const int seed = _random.whole(0, SlingFlight::SEEDS - 1);
    const Vector3 origin = _player.eye(), direction = _player.view();
    play(_player, "sling_shot");
    if (_player.look)
        _player.look->fire_shot();
    SlingFlight::show(world_of(_player), {origin, direction, seed}, bb_color(_player.team));
    _player.requests.to_server(&PlayerRequests::request_sling, origin, direction, seed);
}
