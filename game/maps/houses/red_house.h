#pragma once

#include "base/value.h"
#include "math/vector2.h"
#include "models/material.h"
#include "scene/handle.h"
#include "scene/node3d.h"

#include <optional>

class CityModel;
class GameWorld;
class HousePieces;
class PointLight;

// The empty house whose lamps burn once somebody has shone inside for long enough. Who lights its upper floor wakes
// what lives there (brown_enemy.h). Its own x points out of the front, to the east.
class RedHouse : public Node3D {
public:
    static constexpr const char* MESH_NAME = "RotesHaus";
    static RedHouse* add_to(
        CityModel& city, GameWorld& world, const std::vector<Record>& objects); // nothing without its building

    RedHouse(const Transform& place, Vector3 size, Color paint); // depth, height, width

    enum Floor { GROUND, UPPER, FLOORS };
    bool is_lit(Floor floor) const { return floor == GROUND ? _state.is_ground_lit : _state.is_upper_lit; }

    Vector2 door_front(double distance) const; // on the ground before the door
    Vector3 door_point(double out) const;      // in its middle; below 0 inside
    bool in_doorway(Vector3 point) const;
    bool is_in_room(Vector3 point, double margin = 0) const; // at any height, walls too
    Vector3 brown_enemy_spawn_point() const;
    static std::optional<Floor> shone_on(Vector3 point, Vector3 size); // in its own axes

private:
    struct State {
        bool is_ground_lit = false, is_upper_lit = false;
    };
    void enter_world() override;
    void step(double seconds) override;
    void _build_shell(HousePieces& pieces);
    void _build_window(HousePieces& pieces);
    void _build_stairs(HousePieces& pieces);
    void _build_lamps(HousePieces& pieces);
    void _show_light(Floor floor);
    double _door_z() const;

    const Vector3 _size;
    const Color _paint;
    State _state;
    struct Storey {
        double progress = 0, left = 0; // until it is lit, and until it goes dark
        Shared<Material> walls, panels;
        std::vector<Handle<PointLight>> lamps;
    } _storeys[FLOORS];
    Shared<Material> _wood;
};
