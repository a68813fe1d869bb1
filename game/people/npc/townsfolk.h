#pragma once

#include "base/value.h"
#include "math/vector3.h"
#include "scene/node.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

class GameWorld;
class QuestNpc;

// The people without a place of their own: on benches, at garden tables, beside flower beds and parked cars, wherever
// somebody comes by. Each likes the same places every time. Nobody is where nobody looks, so a whole town of them costs
// no more than those round the players. Server only.
class Townsfolk : public Node {
public:
    struct Person {
        std::string id;
        Record sections;                 // of the file
        std::vector<std::string> habits; // what they do all day, as the table of places calls it
        Handle<QuestNpc> body;           // while somebody is near
    };
    Townsfolk(GameWorld& world, std::vector<Person> people);

    static bool knows(std::string_view habit);

private:
    void frame(double seconds) override;

    struct Habit;
    struct Spot {
        const Habit& habit;
        Vector3 place; // of the person
        float yaw = 0;
        Handle<QuestNpc> who;
        bool is_spoilt = false; // something else stands there
        int unseen = 0;         // looks in a row
    };
    struct Eye {
        Vector3 place, ahead;
        bool is_new = false; // hasn't seen the place before, and won't notice who comes
    };
    static const std::vector<Habit>& _habits();

    void _find_spots();
    std::vector<Eye> _eyes();
    enum View { HIDDEN, IN_VIEW, NOTICED }; // NOTICED: so near that nobody may appear or vanish
    View _view_of(const Spot& spot) const;
    void _look_at(Spot& spot);
    double _distance(const Spot& spot) const; // to the nearest eye
    static bool _likes(const Person& person, const Spot& spot);
    Person* _somebody_for(const Spot& spot);
    void _send(Person& person, Spot& spot);

    GameWorld& _world;
    std::vector<Person> _people;
    std::vector<Spot> _spots;
    std::vector<Eye> _looking;
    std::map<int, Vector3> _seen_from; // by peer, the last time
    std::size_t _next = 0;             // to be looked at
    int _now = 0;                      // time and weather, as habits have them
};
