#pragma once

#include "base/shared.h"
#include "math/transform.h"
#include "math/vector2.h"
#include "render/label3d.h"

#include <map>
#include <string>

class Node;
class Record;
class StaticBatch;
struct Material;

// What burns above doors and hangs beside them; all share these.
struct DoorFittings {
    Shared<Material> lamp, signs, pane;
    explicit DoorFittings(const Node& node);
};

// Where a building is entered, and what one sees there: step, frame, leaf and canopy.
struct FrontDoor {
    Vector2 place, out; // on the wall, and away from it
    int number = 1;     // of the house
    bool is_shop = false;

    void add_to(StaticBatch& details, double seed, Color paint, const DoorFittings& fittings) const;
    Owned<Label3D> hours(double seed) const; // what the card at a shop's door says

private:
    Transform _wall() const;
    void _add_signs(StaticBatch& details, double seed, const DoorFittings& fittings) const;
};

class FrontDoors {
public:
    explicit FrontDoors(const Record& town); // "data/town.json"
    const FrontDoor* of(const std::string& building) const;

private:
    std::map<std::string, FrontDoor> _doors;
};
