#pragma once

#include "game/people/bots/ghost_gait.h"
#include "game/people/bots/ghost_hands.h"
#include "game/people/bots/ghost_plans.h"
#include "game/people/bots/ghost_scout.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/player/player_character.h"

// The mind of a bot that plays as people do. A few times a second it looks round and makes plans; its legs and hands
// follow them in each step.
class GhostBrain : public PlayerBrain {
public:
    GhostBrain(PlayerCharacter& player, GhostManager& ghosts, double accuracy);

    GhostSelf self; // the others share it
    GhostSight sight{self};
    GhostPlans plans{self, sight};
    GhostLegs legs{self};
    GhostHands hands;
    GhostScout scout{self, sight};

private:
    void update(PlayerCharacter& player, double seconds) override;
    void _lie_down(double seconds);
    void _think();

    GhostGait _gait{self, plans, sight};
    double _think_left;
    bool _was_down = false;
    double _respawn_after;
};
