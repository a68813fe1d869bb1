#include "game/maps/houses/house_daylight.h"

#include "math/scalar.h"

#include <algorithm>

constexpr float BOUNCED = 0.10f; // what reaches every corner

void HouseDaylight::add_window(const Window& window) { _storeys.back().windows.push_back(window); }
void HouseDaylight::add_wall(Vector2 from, Vector2 to) { _storeys.back().walls.push_back({from, to}); }

static double side(Vector2 a, Vector2 b, Vector2 p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x); }

static bool cross_each_other(Vector2 a, Vector2 b, Vector2 c, Vector2 d)
{
    return side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;
}

HouseDaylight::Light HouseDaylight::at(Vector3 place) const
{
    Light light{{}, 0};
    for (const Lit& lit : _storeys) {
        if (place.y < lit.storey.floor - 0.2f || place.y > lit.storey.ceiling + 0.2f)
            continue;
        for (const Window& window : lit.windows) {
            const Vector3 way = window.middle - place;
            const float squared = way.length_squared(), distance = std::max(way.length(), 0.01f);
            const float facing = dot(way, window.out) / distance;
            if (facing <= 0.02f)
                continue;
            const Vector2 from{place.x, place.z}, to{window.middle.x, window.middle.z};
            if (std::any_of(lit.walls.begin(), lit.walls.end(),
                    [&](const Lit::Wall& wall) { return cross_each_other(from, to, wall.from, wall.to); }))
                continue;
            const float share = window.area * facing / (squared + 0.8f);
            light.sum += share;
            light.flow += way * (share / distance);
        }
    }
    return light;
}

float HouseDaylight::Light::on(Vector3 normal) const
{
    const float direct = std::max(dot(flow, normal), 0.f);
    return clamp(BOUNCED + 0.30f * sum + 0.75f * direct, 0.f, 0.98f);
}
