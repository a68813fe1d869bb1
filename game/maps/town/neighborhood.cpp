#include "game/maps/town/neighborhood.h"

#include "game/core/map_object.h"
#include "game/core/sound/sound.h"
#include "game/maps/town/map_builder.h"
#include "game/maps/town/terrain.h"
#include "game/play/player/player_character.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double SWOOSH_INTERVAL = 0.7, SWOOSH_MIN_SPEED = 1, SWOOSH_MAX_SPEED = 40, SWOOSH_HEAR_DISTANCE = 20;
constexpr double REACH = 0.3; // of a body beyond its middle

Rect box_of(const BrushArea& area)
{
    if (area.radius <= 0)
        return area.rect.grown(REACH);
    const double x = std::abs(area.half.x) + area.radius + REACH, y = std::abs(area.half.y) + area.radius + REACH;
    return {area.centre.x - x, area.centre.y - y, 2 * x, 2 * y};
}

double distance_to(const BrushArea& area, Vector2 point) // from the middle of the nearest circle
{
    const Vector2 way = point - area.centre, half = area.half;
    if (area.steps == 0)
        return way.length();
    const double along = std::clamp(dot(way, half) / dot(half, half), -1.0, 1.0); // -1 to 1
    return (way - half * (2 * std::round((along + 1) / 2 * area.steps) / area.steps - 1)).length();
}

} // namespace

void Neighborhood::enter_world()
{
    MapBuilder& objects = add<MapBuilder>();
    add_brush(std::exchange(objects.brush, {}));
    _sand = objects.sand_areas;
}

void Neighborhood::add_brush(const std::vector<BrushArea>& areas)
{
    _brush.insert(_brush.end(), areas.begin(), areas.end());
    _by_place.clear();
}

bool Neighborhood::_is_in_brush(Vector3 place)
{
    if (_by_place.empty())
        for (std::size_t i = 0; i < _brush.size(); ++i)
            _by_place.add(box_of(_brush[i]), int(i));
    const Vector2 point{place.x, place.z};
    const std::vector<int>& near = _by_place.at(point);
    if (near.empty())
        return false;
    const double height = place.y - GROUND_Y - terrain(*this).height_at(point);
    return std::any_of(near.begin(), near.end(), [&](int number) {
        const BrushArea& area = _brush[std::size_t(number)];
        if (height > area.height)
            return false;
        return area.radius > 0 ? distance_to(area, point) < area.radius + REACH
                               : area.rect.grown(REACH).contains(point);
    });
}

void Neighborhood::step(double seconds)
{
    if (!has_display())
        return run_steps(false);
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        const Vector3 place = player.world_position();
        auto [entry, is_new] = _walkers.try_emplace(player.peer_id, Walker{place});
        Walker& walker = entry->second;
        const double speed = is_new ? 0 : walker.place.flat_distance(place) / std::max(seconds, 0.001);
        walker.place = place;
        walker.pause = std::max(walker.pause - seconds, 0.0);
        if (walker.pause > 0 || speed < SWOOSH_MIN_SPEED || speed >= SWOOSH_MAX_SPEED || !_is_in_brush(place))
            continue;
        walker.pause = SWOOSH_INTERVAL;
        if (player.is_mine())
            play(*this, "hedge_swoosh");
        else
            play_at(*this, "hedge_swoosh", place, SWOOSH_HEAR_DISTANCE);
    }
}

const char* Neighborhood::footstep_effect(Vector3 place) const
{
    for (const SandArea& area : _sand) {
        const Vector3 inside = area.box_from_world * place;
        if (std::abs(inside.x) < area.half.x && std::abs(inside.z) < area.half.y && inside.y < 1)
            return "footstep_sand";
    }
    return "footstep";
}
