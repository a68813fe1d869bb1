#include "render/light_list.h"

#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

float linear(float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); }
Vector3 linear(Color c) { return {linear(c.r), linear(c.g), linear(c.b)}; }

// What an energy of 1 means for all lamps: bright enough to light a road at night beside the exposure of a day.
static constexpr float LAMP_FACTOR = 5;

void LightList::gather(Tree& tree, const OffscreenView* view, Vector3 eye, const Frustum& sight, float farthest)
{
    struct Lamp {
        const PointLight* light;
        Vector3 place;
        float energy, importance;
    };
    std::vector<Lamp> found;
    sun = moon = nullptr;
    for (Light& light : tree.root().all(LIGHTS)) {
        if (light.energy <= 0 || light._view(light) != view || !light.is_shown_in_world())
            continue;
        if (auto* far = dynamic_cast<const DirectionalLight*>(&light)) {
            if (!sun || (far->has_shadow && !sun->has_shadow))
                moon = std::exchange(sun, far);
            else if (!moon)
                moon = far;
            continue;
        }
        auto* lamp = dynamic_cast<const PointLight*>(&light);
        if (!lamp || lamp->range <= 0)
            continue;
        const Vector3 at = lamp->world_position();
        const float distance = at.distance(eye);
        float fade_from = lamp->fade_from, fade = lamp->fade;
        const bool may_fade = !lamp->is_seen_afar && !dynamic_cast<const SpotLight*>(lamp);
        if (may_fade && farthest > 0 && (fade_from <= 0 || fade_from > farthest)) {
            fade_from = farthest;
            fade = 10;
        }
        const float share = fade_from > 0 ? clamp(1 - (distance - fade_from) / std::max(fade, 0.01f), 0.f, 1.f) : 1;
        if (share > 0 && distance < CELL * CELLS / 2 + lamp->range && sight.sees(at, lamp->range))
            found.push_back(
                {lamp, at, lamp->energy * share, lamp->energy * share * lamp->range / (distance + lamp->range)});
    }
    if (found.size() > MOST) {
        std::nth_element(found.begin(), found.begin() + MOST, found.end(),
            [](const Lamp& a, const Lamp& b) { return a.importance > b.importance; });
        found.resize(MOST);
    }

    lamps.clear();
    rooms.clear();
    layers.clear();
    with_shadow.clear();
    std::fill(std::begin(shadow_rows), std::end(shadow_rows), 0u);
    has_spots = has_layers = false;
    std::vector<float> energies;
    for (const Lamp& lamp : found) {
        const Vector3 color = linear(lamp.light->color) * (lamp.energy * LAMP_FACTOR);
        lamps.push_back({lamp.place.x, lamp.place.y, lamp.place.z, lamp.light->range});
        // a negative one shows no highlights
        lamps.push_back(
            {color.x, color.y, color.z, lamp.light->has_highlights ? lamp.light->steepness : -lamp.light->steepness});
        if (auto* spot = dynamic_cast<const SpotLight*>(lamp.light)) {
            const Vector3 ahead = normalized(spot->world().forward());
            lamps.push_back({ahead.x, ahead.y, ahead.z, std::cos(spot->angle)});
            has_spots = true;
        } else {
            lamps.push_back({0, 0, 0, -2});
        }
        if (lamp.light->room.is_empty()) {
            rooms.insert(rooms.end(), {{1, 0, -1e9f, 1e9f}, {-1e9f, 1e9f, -1e9f, 1e9f}});
        } else {
            const Box3& room = lamp.light->room;
            const Vector3 x = lamp.light->world().axis(0);
            rooms.push_back({x.x, x.z, room.low.y, room.high.y});
            rooms.push_back({room.low.x, room.high.x, room.low.z, room.high.z});
            has_spots = true;
        }
        if (lamp.light->has_shadow)
            with_shadow.push_back({lamp.light, lamp.place, lamp.importance, static_cast<int>(energies.size()), -1});
        energies.push_back(lamp.energy);
        layers.push_back(lamp.light->layers);
    }
    layers.resize(MOST, ~0u);
    for (const DirectionalLight* light : {sun, moon})
        layers.push_back(light ? light->layers : ~0u);
    for (unsigned mask : layers)
        has_layers |= mask != ~0u;
    place = {(std::floor(eye.x / CELL) - CELLS / 2) * CELL, (std::floor(eye.z / CELL) - CELLS / 2) * CELL, 1 / CELL, 0};
    _sort_into_cells(energies);
}

void LightList::_sort_into_cells(const std::vector<float>& energies)
{
    grid.assign(std::size_t(CELLS) * CELLS * IN_CELL, 255);
    std::vector<float> strengths(grid.size(), 0.f);
    for (std::size_t i = 0; i < energies.size(); ++i) {
        const float x = lamps[i * 3].x - place.x, z = lamps[i * 3].z - place.y, range = lamps[i * 3].w;
        auto cell = [](float at) { return clamp(static_cast<int>(std::floor(at / CELL)), 0, CELLS - 1); };
        if (x + range < 0 || z + range < 0 || x - range > CELL * CELLS || z - range > CELL * CELLS)
            continue;
        for (int row = cell(z - range); row <= cell(z + range); ++row)
            for (int column = cell(x - range); column <= cell(x + range); ++column) {
                const float near_x = clamp(x, static_cast<float>(column) * CELL, static_cast<float>(column + 1) * CELL);
                const float near_z = clamp(z, static_cast<float>(row) * CELL, static_cast<float>(row + 1) * CELL);
                const float distance = std::hypot(near_x - x, near_z - z);
                const float strength = energies[i] * (1 - distance / range);
                if (strength <= 0)
                    continue;
                // The first free place, else that of the weakest.
                const std::size_t start = (std::size_t(row) * CELLS + std::size_t(column)) * IN_CELL;
                std::size_t best = start;
                for (std::size_t k = start; k < start + IN_CELL; ++k)
                    if (strengths[k] < strengths[best])
                        best = k;
                if (strengths[best] < strength) {
                    place.w = std::max(place.w, static_cast<float>((best - start) / 4 + 1));
                    grid[best] = static_cast<std::uint8_t>(i);
                    strengths[best] = strength;
                }
            }
    }
    for (std::size_t row = 0; row < CELLS; ++row)
        for (std::size_t column = 0; column < CELLS; ++column)
            _lit[row + 1][column + 1] = _lit[row][column + 1] + _lit[row + 1][column] - _lit[row][column]
                + (grid[(row * CELLS + column) * IN_CELL] != 255);
}

bool LightList::reach(const Box3& box) const
{
    auto cell = [](float at) { return static_cast<std::size_t>(clamp(at / CELL, 0.f, float(CELLS))); };
    const std::size_t left = cell(box.low.x - place.x), right = cell(box.high.x - place.x + CELL);
    const std::size_t first = cell(box.low.z - place.y), last = cell(box.high.z - place.y + CELL);
    return _lit[last][right] - _lit[last][left] - _lit[first][right] + _lit[first][left] > 0;
}
