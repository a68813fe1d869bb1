#pragma once

#include "base/value.h"
#include "math/vector2.h"
#include "scene/node3d.h"

#include <map>
#include <string>
#include <vector>

class CityMesh;
class CityModel;
class GameWorld;
class GroundHoles;

// A building of the town that one can enter: map objects of the type "house" put one in the place of the mesh they
// name, after a template.
class TemplateHouse : public Node3D {
public:
    // Cellars need their hole before the ground is finished; the houses come afterwards.
    static void dig_cellars(const CityModel& city, GroundHoles& holes, const std::vector<Record>& objects);
    static void build_all(GameWorld& world, CityModel& city, const std::vector<Record>& objects);

    TemplateHouse(const CityMesh& building, const Record& object, const Record& data);

    const Record data;                                       // its template, as it was built
    Vector3 at(double e, double n, double height) const;     // a point of its plan, in the world
    bool contains(Vector3 point, double margin = 0) const;   // at any height
    std::vector<Vector2> door_fronts(double distance) const; // on the ground before its outer doors

private:
    using Templates = std::map<std::string, Record>; // by name
    static Record _prepared_template(const Record& object, Templates& loaded);
    void enter_world() override;

    const Record _object;
    Vector3 _size; // depth, height, width
};
