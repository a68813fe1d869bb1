#include "game/people/npc/npc_placement.h"

#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/map_object.h"
#include "game/core/teams.h"
#include "game/people/npc/npc_seats.h"
#include "game/people/npc/quest_definition.h"
#include "math/scalar.h"

static bool find_anchor(const GameWorld& world, const std::string& name, Vector3& place)
{
    for (int team = 0; team < Teams::COUNT; ++team)
        if (name == std::string("spawn_") + Teams::ARG_NAMES[team]) {
            place = team_spawn(world, team);
            return true;
        }
    const Record& anchors = world.spawn_points.anchors;
    if (anchors.has(name))
        place = anchors.vector(name);
    return anchors.has(name) || name == "mitte";
}

static float yaw_at(const GameWorld& world, const NpcDefinition& npc, Vector3 place)
{
    static constexpr struct {
        const char* name;
        double degrees; // clockwise from north
    } DIRECTIONS[] = {{"norden", 0}, {"osten", 90}, {"sueden", 180}, {"westen", 270}};
    for (const auto& direction : DIRECTIONS)
        if (npc.facing == direction.name)
            return static_cast<float>(-radians(direction.degrees));
    if (npc.facing.find_first_not_of("+-.0123456789") == npc.facing.npos) // also without any text
        return static_cast<float>(-radians(Value(npc.facing).number()));
    Vector3 target; // what isn't known is the middle of the map
    find_anchor(world, npc.facing, target);
    return target.flat_distance(place) > 0.1f ? yaw_of(target - place) : 0;
}

NpcPlace place_of(const GameWorld& world, const NpcDefinition& npc)
{
    Vector3 anchor;
    find_anchor(world, npc.anchor, anchor);
    const Vector3 wanted = anchor + Vector3{static_cast<float>(npc.east), 0, static_cast<float>(-npc.north)};
    const float floor = anchor.y != 0 ? anchor.y : world.ground.height_at(wanted.x, wanted.z);
    // They don't fall: without the lift they stand on the ground itself.
    NpcPlace result{floor_at(world, wanted, floor) + UP * (static_cast<float>(npc.height) - GROUND_LIFT)};

    result.yaw = yaw_at(world, npc, result.place);
    return result;
}

NpcPlace seat_of(const GameWorld& world, const NpcDefinition& npc, NpcSeats& seats, Record& sections)
{
    const NpcPlace beside = place_of(world, npc);
    Record wishes = sections.make_record("npc");
    const std::optional<NpcSeats::Seat> seat = seats.assign(beside.place, npc.id);
    if (!seat) {
        wishes.set("haltung", "steht");
        return beside;
    }
    wishes.set("sitz_hoehe", seat->height);
    const float foot = world.ground.height_at(seat->place.x, seat->place.z) + GROUND_Y; // as the bench's own
    return {seat->place + UP * foot, seat->yaw};
}
