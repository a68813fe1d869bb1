#pragma once

#include "math/vector3.h"
#include "scene/node.h"

#include <map>

class PlayerCharacter;
struct MapMark;

// What anybody of the own team sees is known to all of it, and for a minute where it was last seen. Each client works
// this out from what it shows; radar and maps draw it.
class TeamSight : public Node {
public:
    TeamSight() : Node("TeamSight") {}

    static constexpr float SIGHT_RANGE = 250, DRONE_SIGHT_RANGE = 1000;
    static constexpr double FORGET_TIME = 60; // seconds

    struct Eye {
        Vector3 place;
        Vector3 forward; // zero: it looks all around
    };
    static bool is_in_view(const Eye& eye, Vector3 point); // walls apart

    void add_marks(std::vector<MapMark>& marks) const;

private:
    enum Kind { PLAYER, ENEMY, DRONE, INTERCEPTOR };
    struct Known {
        Handle<Node> target;
        Vector3 place;
        double time = 0;
        int number = 0; // in the order of their discovery
        int team = -1;
        Kind kind = PLAYER;
        bool is_live = false;
    };

    void ready() override;
    void frame(double seconds) override;
    void _update(const PlayerCharacter& player);
    void _look_at(const Node& target, Vector3 place, Kind kind, int team);

    std::vector<Eye> _eyes;
    std::map<const Node*, Known> _known;
    int _next_number = 0;
    double _until_update = 0;
};
