#include "game/maps/city/building_footprint.h"

#include "game/maps/town/city_model.h"
#include "math/placing.h"

#include <algorithm>

BuildingFootprint BuildingFootprint::fit(const CityMesh& building, Vector2 facing)
{
    std::vector<Vector2> points;
    for (Vector3 place : building.surface().places)
        points.push_back({place.x, place.z});
    Outline hull = convex_hull(std::move(points));
    BuildingFootprint found;
    const Box3& box = building.box();
    found.height = box.high.y - box.low.y;
    if (hull.size() < 3) {
        found.transform = Transform::at({box.middle().x, box.low.y, box.middle().z});
        return found;
    }
    Vector2 middle;
    for (Vector2 corner : hull)
        middle = middle + corner / double(hull.size());

    Vector2 front;
    double best = -1e9, least = 1e9, most = -1e9;
    for (std::size_t i = 0; i < hull.size(); ++i) {
        Vector2 a = hull[i], b = hull[(i + 1) % hull.size()], along = b - a;
        Vector2 normal = Vector2{along.y, -along.x} / along.length();
        if (dot(normal, (a + b) * 0.5 - middle) < 0)
            normal = normal * -1;
        if (double score = dot(normal, facing); score > best) {
            best = score;
            front = normal;
            found.width = float(along.length());
        }
    }
    for (Vector2 corner : hull) {
        least = std::min(least, dot(corner, front));
        most = std::max(most, dot(corner, front));
    }
    found.depth = float(most - least);
    middle = middle + front * ((least + most) / 2 - dot(middle, front)); // only in depth
    found.transform = upright_along(lifted(front, 0), lifted(middle, box.low.y));
    return found;
}
