#pragma once

#include "game/maps/town/model_copies.h"
#include "game/maps/town/snow_ridges.h"
#include "math/polygon.h"
#include "physics/shape.h"
#include "render/static_batch.h"

class Node;
class Record;

// Where a moving player rustles: a circle, or a rectangle along the axes when the radius is 0.
struct BrushArea {
    Vector2 centre;
    double radius = 0;
    Vector2 half;      // to the last one of a row of equal circles through the centre
    int steps = 0;     // from the first circle of that row to the last one
    Rect rect;         // without a radius
    double height = 0; // above the ground
};

// Where steps sound of sand.
struct SandArea {
    Transform box_from_world;
    Vector2 half; // across the box
};

// What is collected while a map is built from its objects: merged pieces and copies to see, triangles that stop people,
// and areas that others ask for.
struct MapParts {
    explicit MapParts(Node& map);

    Node& map;          // lights and texts hang below it
    const bool is_seen; // else nobody needs what is only for the eye

    StaticBatch seen;
    StaticBatch details; // what is seen only from near: in small cells
    ModelCopies copies;
    SnowRidges ridges;
    Triangles solid;  // for people and shots
    Triangles walk;   // carries and stops people, lets shots pass
    Triangles paving; // thin sheets to walk on
    std::vector<BrushArea> brush;
    std::vector<SandArea> sand;

    void place(); // adds all of it to the map
};

// One kind of map object, and who builds it. `lift` is the height of its foot above GROUND_Y.
struct PropKind {
    const char* type;
    void (*build)(const Record& object, MapParts& parts, float lift);
};
