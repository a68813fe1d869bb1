#pragma once

#include "game/maps/town/map_parts.h"
#include "game/maps/village/village_land.h"
#include "scene/node3d.h"

class GameWorld;
class PointLight;
class ShootingRange;
class VillageMusic;
class VillageSky;

// The side map "Zeitreise 1862": a village behind a palisade, entered and left by its gate in the north.
class VillageWorld : public Node3D {
public:
    static bool build(GameWorld& world);
    VillageWorld(GameWorld& world, const Record& placement);

    const VillageLand land;
    Vector3 on_ground(double x, double z) const { return {float(x), float(land.height_at(x, z)), float(z)}; }
    Vector3 entry_position(int slot) const; // rows of five inside the gate

private:
    void enter_world() override;
    void frame(double seconds) override;
    void _ground();
    void _show_map();
    void _trees(MapParts& parts);
    void _palisade(MapParts& parts);
    void _gate(MapParts& parts);
    void _thing(const Record& object, MapParts& parts);
    void _lamps(const std::string& file, const Transform& place);
    void _write(const std::string& text, const std::string& kind, const Transform& place);
    void _place_team_spawns();
    void _tell_seats();
    void _enliven();
    void _celebrate(bool is_fest);

    GameWorld& _world;
    ShootingRange& _range;
    const Record _placement;
    std::vector<Node3D*> _night_lights; // and what else only nights show
    VillageMusic* _music = nullptr;     // with a display
};
