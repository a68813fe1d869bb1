#pragma once

#include "math/polygon.h"
#include "math/vector3.h"
#include "models/mesh.h"

class Node;
class Record;

// The hills of the home town, on otherwise flat land: terrain(node). Before a map is built all is flat.
class Terrain {
public:
    Terrain();
    ~Terrain();

    void set_objects(const std::vector<Record>& objects); // replaces the hills

    double height_at(Vector2 point) const; // above the flat land; overlapping hills add up
    Vector3 normal_at(Vector2 point) const;
    bool has_hills() const { return !_hills.empty(); }
    bool touches(const Rect& rect) const;

    // The ground of each hill, with places on the detailed ground picture. `picture` is the part of the map it shows.
    std::vector<Surface> build_meshes(const Rect& picture) const;

private:
    struct Hill;
    Surface _build(const Hill& hill, const Rect& picture) const;

    std::vector<Hill> _hills;
};

Terrain& terrain(const Node& node);
