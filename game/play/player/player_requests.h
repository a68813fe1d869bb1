#pragma once

#include "game/core/item_kinds.h"
#include "game/play/player/allowance.h"
#include "game/play/player/player_part.h"
#include "net/wire_types.h"

#include <vector>

// What a player asks of the server with its hands: shots, throws, a new life. The server decides; what it refuses it
// drops without an answer.
class PlayerRequests : public PlayerPart {
public:
    explicit PlayerRequests(PlayerCharacter& player);

    void request_fire(Vector3 origin, Direction direction, int claimed_peer, bool pistol);
    void request_sling(Vector3 origin, Direction direction, int seed);
    void request_reload(bool pistol);
    void request_stop_reload(); // the rifle was put away
    void request_throw(Whole<0, SLOT_COUNT - 1> slot, Vector3 origin, Direction direction);
    void request_glowstick(bool throws, Vector3 origin, Direction direction);
    void request_pickup_glowstick();
    void request_place_mine(Vector3 point, float yaw);
    void request_firework(Vector3 point);
    void request_pickup_mine();
    void request_respawn();

    void update(double seconds); // server, each step

private:
    struct WaitingShot {
        Vector3 origin, direction;
        bool pistol;
        double left; // until it is forgotten
    };
    bool _may_run(int needs);
    bool _fire(const WaitingShot& shot);

    std::vector<WaitingShot> _waiting;
    Allowance _stones;
};
