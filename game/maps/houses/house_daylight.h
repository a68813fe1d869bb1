#pragma once

#include "math/vector2.h"
#include "math/vector3.h"

#include <vector>

// How bright the windows make the rooms of a house: found once for each corner of what stands there. In the house's
// own axes.
class HouseDaylight {
public:
    struct Storey {
        float floor, ceiling;
    };
    struct Window {
        Vector3 middle, out;
        float area;
    };
    void add(const Storey& storey) { _storeys.push_back({storey, {}, {}}); }
    void add_window(const Window& window);   // to the last storey
    void add_wall(Vector2 from, Vector2 to); // x and z; likewise

    struct Light {
        Vector3 flow; // where it comes from
        float sum = 1;
        float on(Vector3 normal) const; // 0 to 1
    };
    Light at(Vector3 place) const;

private:
    struct Lit {
        Storey storey;
        std::vector<Window> windows;
        struct Wall {
            Vector2 from, to;
        };
        std::vector<Wall> walls;
    };
    std::vector<Lit> _storeys;
};
