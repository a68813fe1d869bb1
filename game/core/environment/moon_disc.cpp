#include "game/core/environment/moon_disc.h"

#include "files/content.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

std::vector<MoonDisc::Spot> MoonDisc::read()
{
    std::vector<Spot> spots;
    const auto map_named = [](const char* name) {
        const Shared<Texture> map = Texture::load(content_path(name));
        return map ? map->read() : Pixels();
    };
    const Pixels colors = map_named("textures/sky/moon_color_2k.jpg");
    const Pixels relief = map_named("textures/sky/moon_relief_2k.png");
    const auto found = [](const Pixels& map, double across, double down) {
        return map.is_empty() ? Color{0.5, 0.5, 0.5} // the file is missing
                              : map.at(static_cast<int>(across * map.width), static_cast<int>(down * map.height));
    };
    for (int i = 0; i < SIZE * SIZE; ++i) {
        const double east = ((i % SIZE + 0.5) * 2 / SIZE - 1) / DISC, north = (1 - (i / SIZE + 0.5) * 2 / SIZE) / DISC;
        const double radius = std::hypot(east, north), ahead = std::sqrt(std::max(1 - radius * radius, 0.0));
        Spot& spot = spots.emplace_back();
        if (radius >= 1)
            continue;
        const double across = std::atan2(east, ahead) / TAU + 0.5, down = 0.5 - std::asin(north) / PI;
        const Color color = found(colors, across, down), slope = found(relief, across, down);
        const double to_east = 2.5 * (slope.r - 0.5), to_north = 2.5 * (slope.g - 0.5);
        const double k = std::max(std::hypot(ahead, east), 0.02);
        auto vector = [](double x, double y, double z) {
            return Vector3{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
        };
        spot.ball = vector(ahead, east, north);
        spot.ground = normalized(spot.ball - vector(-east / k, ahead / k, 0) * static_cast<float>(to_east)
            - vector(-north * ahead / k, -north * east / k, k) * static_cast<float>(to_north));
        spot.albedo = {color.r, color.g, color.b};
        spot.opacity = static_cast<float>(1 - smooth_step(0.9, 1, radius));
    }
    return spots;
}

const Shared<Texture>& MoonDisc::lit_from(Vector3 sun)
{
    if (_picture && dot(sun, _sun) > 0.9999f)
        return _picture;
    _sun = sun;
    Pixels disc(SIZE, SIZE);
    for (int i = 0; i < SIZE * SIZE; ++i) {
        const Spot& spot = spots[static_cast<std::size_t>(i)];
        // Without the shading of a ball: its dust throws the light back to where it came from. The earth lights the
        // rest.
        const double straight = std::max(dot(spot.ground, sun), 0.0f) * smooth_step(-0.02, 0.05, dot(spot.ball, sun));
        const double light = 2.6 * straight / (straight + std::max(spot.ground.x, 0.05f));
        const double earth = 0.035 * (1 - sun.x) / 2;
        auto root = [](double x) { return std::sqrt(clamp(x / 2, 0.0, 1.0)); };
        disc.set(i % SIZE, i / SIZE,
            {root(spot.albedo.x * (light + 0.6 * earth)), root(spot.albedo.y * (light + 0.7 * earth)),
                root(spot.albedo.z * (light + earth)), spot.opacity});
    }
    _picture = share<Texture>(std::move(disc));
    _picture->repeats = false;
    return _picture;
}
