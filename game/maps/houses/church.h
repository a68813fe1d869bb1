#pragma once

#include "game/maps/city/building_footprint.h"
#include "game/maps/houses/roof_form.h"
#include "scene/node3d.h"

class CityModel;
class GameWorld;

// The walk-in church, in the place of the town's building of that name: a hall with pews and an altar under a hip roof
// with a glass gable. Its own x points out of the front, z along it.
class Church : public Node3D {
public:
    static constexpr const char* MESH_NAME = "Kirche";
    static constexpr const char* SIGN_TEXT = "MOORKIRCHE";

    static Church* add_to(CityModel& city, GameWorld& world); // nothing, and a warning, when there is no such building

    bool contains(Vector3 point, double margin = 0) const;
    Vector2 door_front(double distance) const; // on the ground before the door
    Vector3 altar_point() const;

private:
    explicit Church(const BuildingFootprint& place);

    struct Works;
    void _build();
    void _build_walls(Works& works);
    void _build_roof(Works& works);
    void _build_entrance(Works& works);
    void _build_altar(Works& works);
    void _hang_pictures();
    void _build_pews(Works& works);
    void _hang_sculpture(Works& works);
    void _hang_lamps(Works& works);
    void _build_surroundings(Works& works);
    float _ceiling(float x, float z) const;

    const float _depth, _width;
    const RoofForm _roof;
};
