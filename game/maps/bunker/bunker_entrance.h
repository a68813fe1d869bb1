#pragma once

#include "game/maps/town/ground_holes.h"
#include "game/maps/town/map_parts.h"
#include "scene/node3d.h"

class HouseDoor;
class PlayerCharacter;

// The way down into the bunker: a concrete box on the home map, a pair of doors, a long stair, and a landing from whose
// far end one travels. It stands on flat land. Its own -z leads in.
class BunkerEntrance : public Node3D {
public:
    explicit BunkerEntrance(const Record& object); // "bunker_eingang": x, z, rot, level_min, quest

    // Tells of all entrances before the ground is made, and builds them afterwards.
    static void open_ground(GroundHoles& holes, const std::vector<Record>& objects);
    static void build_all(Node& town, const std::vector<Record>& objects);

    // Everybody gets out. In get those whom a quest has led here.
    static bool may_open(bool is_inside, int level, int level_min, const std::string& quest, bool is_quest_done);

private:
    void enter_world() override;
    void step(double seconds) override;
    void _box(MapParts& parts, Vector3 low, Vector3 high, const char* material = "entrance");
    void _house(MapParts& parts);
    void _stair(MapParts& parts);
    void _landing(MapParts& parts);
    void _lamp(Vector3 at);
    void _add_doors();
    bool _contains(Vector3 at) const; // in its own axes, like the others
    static float _floor(float z);
    void _join_doors(double seconds);
    void _check_portal();
    void _tell_of_the_way();
    std::string _refusal(const PlayerCharacter& player) const;

    const int _level_min;
    const std::string _quest;
    HouseDoor* _doors[2] = {};
    bool _were_open = false;
    double _open_time = 0;
    bool _is_portal_armed = false;
};
