#include "game/people/bots/ghost_brain.h"

#include "game/core/game_world.h"
#include "game/core/match_rules.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"
#include "scene/tree.h"

constexpr double THINK_INTERVAL = 0.4, THINK_SPREAD = 0.15; // so that not all think in the same step

GhostBrain::GhostBrain(PlayerCharacter& player, GhostManager& ghosts, double accuracy)
    : self{player, ghosts}
    , hands(self, plans, sight, accuracy)
    , _think_left(self.draw(0, THINK_INTERVAL))
    , _respawn_after(self.draw(15, 40))
{
}

void GhostBrain::update(PlayerCharacter& player, double seconds)
{
    seconds *= player.forces.slow_scale();
    self.now += seconds;
    scout.update(seconds);
    if (!player.is_alive())
        return _lie_down(seconds);
    if (std::exchange(_was_down, false)) {
        sight.forget();
        plans.new_life();
        legs.new_life();
        hands.reload();
    }
    if ((_think_left -= seconds) <= 0)
        _think();
    legs.walk(_gait.order(seconds, legs.speed()), seconds);
    if (legs.is_lost())
        plans.give_up();
    hands.update(seconds);
}

void GhostBrain::_think()
{
    _think_left = THINK_INTERVAL + self.draw(0, THINK_SPREAD);
    sight.think();
    plans.think();
    const std::optional<GhostPlans::Goal>& goal = plans.goal();
    legs.find_way(goal ? std::optional(goal->place) : std::nullopt, goal ? goal->stop : 0);
}

void GhostBrain::_lie_down(double seconds)
{
    PlayerCharacter& player = self.player;
    _was_down = true;
    hands.drop();
    player.movement.drive({}, seconds / player.forces.slow_scale()); // a push takes it along
    if (player.tree().keep<MatchRules>().death_mode != DeathMode::REVIVE && player.state.down_time >= _respawn_after) {
        _respawn_after = self.draw(15, 40);
        player.health.server_respawn();
    }
}
