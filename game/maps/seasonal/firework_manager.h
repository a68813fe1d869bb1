#pragma once

#include "game/people/enemies/enemy_mind.h"
#include "math/vector3.h"
#include "scene/node.h"

#include <optional>

class FireworkShow;
class PlayerCharacter;

// Server: who may set off a firework, and what comes of it. One an hour for each faction; whoever lights a second one
// loses all of his, and the police come. A proper one draws enemies from far around.
class FireworkManager : public Node {
public:
    FireworkManager();

    void server_ignite(PlayerCharacter& player, Vector3 point);
    void gm_clear_cooldown();

    // What draws an enemy that stands there.
    std::optional<EnemyLure> lure_for(Vector3 place) const;

private:
    void ready() override;
    void leave_world() override;
    void _punish(PlayerCharacter& player, double until_put_out);
};
