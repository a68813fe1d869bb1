#include "town_guest.h"

#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"

void TownGuest::update(PlayerCharacter& player, double seconds)
{
    _self.now += seconds;
    downs += _was_alive && !player.is_alive();
    _was_alive = player.is_alive();
    if (_was_alive)
        return live(player, seconds);
    player.movement.fall(seconds);
    if (player.state.down_time < 5)
        return;
    player.health.server_respawn();
    _legs.new_life();
    begin_anew();
}

std::unique_ptr<Party> open_town()
{
    return std::make_unique<Party>([]() -> Owned<Node> { return make<Town>(); }, SimulatedLine::Quality{},
        [](Tree& tree) { tree.keep<CommandLine>().game = {"--join"}; });
}
