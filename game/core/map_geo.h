#pragma once

#include "math/vector2.h"

// Between places on the globe and on the home map (spherical Web Mercator; z grows to the south).
struct GeoPlace {
    double latitude = 0, longitude = 0; // degrees
};

class MapGeo {
public:
    static Vector2 to_game(GeoPlace place);
    static GeoPlace to_gps(Vector2 point);
};
