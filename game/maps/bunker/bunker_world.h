#pragma once

#include "game/maps/bunker/bunker_plan.h"
#include "game/maps/town/map_parts.h"
#include "scene/node3d.h"

#include <optional>

class BunkerAir;
class BunkerMap;
class GameWorld;

// The shell of the bunker: three storeys round a pit, stairs, an exit to the north. The rooms around it are map
// objects.
class BunkerWorld : public Node3D {
public:
    static bool build(GameWorld& world);
    explicit BunkerWorld(GameWorld& world);
    ~BunkerWorld() override;

    const std::vector<BunkerRoom>& rooms() const { return _rooms; }
    // Where somebody can stand: nothing without floor or head room.
    static std::optional<Vector3> floor_at(const GameWorld& world, Vector3 point);

private:
    struct Frame { // a floor round a square hole
        float outside, hole, top;
    };

    void enter_world() override;
    void frame(double seconds) override;
    void _box(MapParts& parts, Vector3 low, Vector3 high, const char* material = "concrete");
    void _floor(MapParts& parts, const Frame& frame);
    void _top_storey(MapParts& parts);
    void _lower_storeys(MapParts& parts);
    void _stair(MapParts& parts, float x, float top, float start, float way);
    void _walls(MapParts& parts, int stock);
    void _wall(MapParts& parts, int stock, BunkerRoom::Side side);
    void _lamps(MapParts& parts);
    void _safe_zones(MapParts& parts);
    void _place_team_spawns();
    double _light_at(Vector3 point) const; // of the room there

    GameWorld& _world;
    std::vector<BunkerRoom> _rooms;
    Owned<BunkerMap> _map; // with a display, as the next
    BunkerAir* _air = nullptr;
    unsigned _layer = 1; // of what is being built
};
