#pragma once

#include "game/maps/dungeon/dungeon_lanes.h"
#include "game/maps/dungeon/dungeon_layout.h"
#include "game/maps/dungeon/dungeon_path.h"
#include "game/maps/dungeon/dungeon_shell.h"
#include "scene/node3d.h"

class DungeonArena;
class DungeonEffects;
class DungeonRooms;
class DungeonRun;
class DungeonSight;
class Environment;
class GameWorld;

// The map "Operation Zaruvirudive": a tunnel of 1.6 km that winds down from a start room to the boss's arena. Built in
// code, and equal on every machine.
class DungeonWorld : public Node3D {
public:
    static bool build(GameWorld& world);
    explicit DungeonWorld(GameWorld& world);
    ~DungeonWorld() override;

    const DungeonPath path;
    DungeonLanes lanes{*this, path}; // for those who walk it
    const DungeonShell::Concrete concrete;
    Owned<DungeonSight> sight;         // with a display
    Vector3 start_center, boss_center; // on the floor
    Vector3 portal_position, entrance_portal_position;
    Vector3 boss_spawn_position() const;
    DungeonRooms* rooms = nullptr; // and the blast doors
    DungeonArena* arena = nullptr;
    DungeonRun* run = nullptr; // how far its people are
    DungeonEffects* effects = nullptr;

    // What stands in the way follows from this number; 0 is the layout that everybody begins with.
    void rebuild_obstacles(int layout_seed);
    int layout_seed() const { return _layout_seed; }
    const DungeonLayout& layout() const { return *_layout; }

    float floor_y_at(Vector3 point, float height) const; // infinite: outside
    void set_portal_open(bool is_open, bool at_once = false);
    bool is_portal_open() const { return _is_portal_open; }
    bool at_portal(Vector3 point) const;

private:
    void ready() override;
    void frame(double seconds) override;
    void _build_environment();
    void _place_team_spawns();
    void _add_portal(const char* name, Vector3 floor);
    void _update_darkness(double seconds);
    void _hide_what_is_behind_walls();

    GameWorld& _world;
    int _layout_seed = 0;
    Owned<DungeonLayout> _layout;
    Handle<Environment> _environment;
    float _ambient = 0, _dark_check = 0;
    bool _is_dark = false, _is_portal_open = false;
};
