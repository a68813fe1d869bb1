#include "game/maps/village/village_land.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static Vector2 place_in(const Record& record) { return {record.number("x"), record.number("z")}; }

static double base_height(double wx, double wz)
{
    constexpr struct {
        double x, y, height, width;
    } BUMPS[] = {{95, 62, 4, 30}, {212, 95, 5, 28}, {60, 178, 3.5, 30}, {228, 190, 4, 25}, {178, 262, 6, 12},
        {150, 255, -1.5, 20}, {150, 120, -0.5, 25}};
    constexpr double SIZE = 2 * VillageLand::HALF, MIDDLE = VillageLand::HALF;
    const double x = wx + MIDDLE, y = wz + MIDDLE;
    double height = 0;
    for (const auto& bump : BUMPS) {
        const double dx = x - bump.x, dy = y - bump.y;
        height += bump.height * std::exp(-(dx * dx + dy * dy) / (2 * bump.width * bump.width));
    }
    const double edge = std::min({x, y, SIZE - x, SIZE - y});
    height += 4 * std::pow(std::clamp((45 - edge) / 45, 0.0, 1.0), 1.5);
    const double flat = std::clamp((70 - std::hypot(x - MIDDLE, y - MIDDLE)) / 25, 0.0, 1.0);
    height = height * (1 - flat) - flat;
    return height * std::clamp(std::hypot(x - MIDDLE, y) / 40, 0.3, 1.0) + 1;
}

VillageLand::VillageLand(const Record& placement)
{
    for (const Record& path : placement.array("wege").records()) {
        const Array points = path.array("punkte");
        for (int i = 0; i + 1 < points.size(); ++i) {
            const Array a = points[i].array(), b = points[i + 1].array();
            _paths.push_back(
                {{a[0].number(), a[1].number()}, {b[0].number(), b[1].number()}, path.number("breite") / 2});
        }
    }
    for (const Record& market : placement.array("maerkte").records())
        _markets.push_back({place_in(market), market.number("radius")});
    for (const Record& site : placement.array("flach").records()) {
        const Vector2 centre = place_in(site);
        _sites.push_back({centre, site.number("innen"), site.number("aussen"), base_height(centre.x, centre.y)});
    }
}

double VillageLand::height_at(double x, double z) const
{
    double height = base_height(x, z);
    for (const Site& site : _sites) {
        const double distance = (Vector2{x, z} - site.centre).length();
        if (distance < site.outer)
            height = mix(height, site.height, 1 - smooth_step(site.inner, site.outer, distance));
    }
    return height;
}

double VillageLand::path_value(Vector2 point) const
{
    double value = 9;
    for (const Path& path : _paths)
        value = std::min(value, (point - nearest_on_line(path.from, path.to, point)).length() / path.half);
    for (const Market& market : _markets)
        value = std::min(value, (point - market.centre).length() / market.radius * 0.92);
    return value;
}
