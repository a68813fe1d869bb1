#pragma once

#include "game/play/weapons/sling_flight.h"
#include "net/wire_types.h"
#include "scene/node.h"

#include <vector>

class PlayerCharacter;

// The server's sling stones, each on the way that all see.
class SlingServer : public Node {
public:
    SlingServer();
    void server_sling(PlayerCharacter& shooter, const SlingFlight& flight, Vector3 direction);

private:
    struct Stone {
        SlingFlight flight;
        Vector3 last;
        Handle<PlayerCharacter> shooter;
        int team;
        double seen_ago; // as for pellets
        double time = 0;
    };
    void step(double seconds) override;
    bool _fly(Stone& stone, double seconds); // false: it is over
    void fx_sling(int shooter, Vector3 origin, Vector3 direction, Whole<0, SlingFlight::SEEDS - 1> seed);

    std::vector<Stone> _stones;
};
