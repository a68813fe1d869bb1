#include "game/core/map_geo.h"

#include "math/scalar.h"

#include <cmath>

static constexpr double EARTH_RADIUS = 6378137;
// The middle of the map lies at 53.05° north, 8.62° east, where its sun rises too.
static constexpr double OFFSET_X = 959574.0, OFFSET_Z = 6992251.9;

Vector2 MapGeo::to_game(GeoPlace place)
{
    double east = radians(place.longitude) * EARTH_RADIUS;
    double north = EARTH_RADIUS * std::log(std::tan(PI / 4 + radians(place.latitude) / 2));
    return {east - OFFSET_X, OFFSET_Z - north};
}

GeoPlace MapGeo::to_gps(Vector2 point)
{
    double east = point.x + OFFSET_X, north = OFFSET_Z - point.y;
    return {degrees(2 * std::atan(std::exp(north / EARTH_RADIUS)) - PI / 2), degrees(east / EARTH_RADIUS)};
}
