#pragma once

#include "game/core/bb_numbers.h"
#include "net/wire_types.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"
#include "scene/node.h"

class PlayerCharacter;
class ShotTarget;
struct Shot;

// The server's pellets: they fly, meet something and hurt it. Clients only ask for shots and see them.
class ShotServer : public Node {
public:
    ShotServer();

    // `seen_ago`: the shooter aimed at what its screen showed, which is that much older than the server's world.
    void server_fire( // the direction is one metre long
        PlayerCharacter& shooter, Vector3 origin, Vector3 direction, const BbGun& gun = RIFLE, double seen_ago = 0);

    static const int MASK;                                // what stops shots; players are tested by themselves
    static void hit(PhysicsBody& body, const Shot& shot); // tells whom it belongs to
    static ShotTarget* target_of(PhysicsBody& body);      // may be nobody

private:
    struct Pellet {
        Vector3 position, start, direction;
        float left; // metres still to fly
        Handle<PlayerCharacter> shooter;
        int team;
        bool is_pistol;
        double seen_ago;
    };
    void step(double seconds) override;
    bool _fly(Pellet& pellet, double seconds); // false: it is over
    void fx_shot(int shooter, Place from, Place to, bool did_hit, bool is_pistol);

    std::vector<Pellet> _pellets;
};

// How much older than the server's world that is what the shooter's screen shows: seconds, 0 for bots.
double seen_ago(const PlayerCharacter& shooter);

// What a shot meets. Enemies are where the shooter saw them.
RayHit ray_as_seen(const Node& world, Vector3 from, Vector3 to, const PlayerCharacter& shooter, double seen_ago);

// The first living player on the way, but for the shooter.
struct PlayerOnRay {
    PlayerCharacter* player = nullptr;
    float distance = 0;
    Vector3 point;
    explicit operator bool() const { return player; }
};
PlayerOnRay player_on_ray(const Node& world, Vector3 origin, Vector3 direction, float reach,
    const PlayerCharacter* shooter, double seen_ago = 0, float radius = 0.45f);
