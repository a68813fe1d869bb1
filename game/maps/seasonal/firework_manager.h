#pragma once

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

    static constexpr float PLACE_REACH = 4; // metres

    void server_ignite(PlayerCharacter& player, Vector3 point);
    void gm_clear_cooldown();

    struct Lure {
        Vector3 place;
        bool holds;    // near enough to stay
        double factor; // of the speed on the way
        double attack; // metres round the firework within which people are attacked
    };
    static constexpr float HOLD_RADIUS = 18;
    // What draws an enemy that stands there.
    static std::optional<Lure> lure_for(const Node& world, Vector3 place);

private:
    void _punish(PlayerCharacter& player, double until_put_out);
};
