#include "game/maps/town/sward.h"

#include "game/core/game_world.h"
#include "game/core/map_object.h"
#include "game/core/open_ground.h"
#include "game/maps/town/city_model.h"
#include "game/maps/town/field_plants.h"
#include "game/maps/town/grass_mask.h"
#include "game/maps/town/plant_rule.h"
#include "game/maps/town/terrain.h"
#include "math/placing.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

Sward::Sward(GameWorld& world, const GrassMask& mask, const std::vector<Record>& objects)
    : _world(world)
    , _mask(mask)
    , _fields(world.child<FieldPlants>(FieldPlants::NAME))
{
    constexpr struct {
        std::string_view type;
        double out;
    } KINDS[] = {{"garden_tree", 0.25}, {"hedge", 0.4}, {"metal_fence", 0.03}, {"picket_fence", 0.03},
        {"street_lamp", 0.1}, {"thuja_row", 0.45}, {"wall", 0.12}};
    const auto add = [this](Vector2 from, Vector2 to, double out) {
        _by_place.add(bounds_of({from, to}), static_cast<int>(_feet.size()));
        _feet.push_back({from, to, out});
    };
    for (const Record& object : objects) {
        const std::string type = object.text("type");
        const Vector2 from = point_of(object);
        if (type == "model" && object.text("model").starts_with("Baum/"))
            add(from, from, 0.25 * object.number("size", 1));
        for (const auto& kind : KINDS)
            if (type == kind.type)
                add(from, {object.number("x2", from.x), object.number("z2", from.y)},
                    std::max(object.number("width") / 2, kind.out));
    }
    if (const CityModel* city = city_model(world))
        for (const Node& child : city->children()) {
            const Outline& walls = static_cast<const CityMesh&>(child).outline();
            for (std::size_t i = 0; i < walls.size(); ++i)
                add(walls[i], walls[(i + 1) % walls.size()], 0);
        }
}

bool Sward::_is_lawn(int x, int z) const
{
    return _mask.on_metre(x, z) != GrassMask::NONE && !(_fields && _fields->holds({x + 0.5, z + 0.5}));
}

void Sward::_put(Copies& copies, Vector2 at, float height) const
{
    const double ground = GROUND_Y - 0.01 + terrain(_world).height_at(at);
    copies.push_back(
        {.place = Transform::of(lifted(at, ground), {0, float(TAU * PlantRule::hash(at, 42)), 0}, {1, height, 1}),
            .numbers = {height, 0, 0, 0}});
}

void Sward::grow(int x, int z, Copies& lawn, Copies& long_tufts) const
{
    int green = 0;
    for (int i = 0; i < 16; ++i)
        green += _is_lawn(x - 1 + i % 4, z - 1 + i / 4);
    const float height = float(0.7 + 0.6 * PlantRule::noise({double(x), double(z)}, 5, 41));
    bool is_whole = green == 16;
    for (int i = 0; is_whole && i < 9; ++i) // a path may be narrower than the raster
        is_whole = _mask.at({double(x + i % 3), double(z + i / 3)}) != GrassMask::NONE;
    if (is_whole)
        return _put(lawn, {x + TILE / 2, z + TILE / 2}, height);
    for (int i = 0; i < 8 && green > 0; ++i) {
        const Vector2 corner{double(x), double(z)};
        const Vector2 at = corner + Vector2{PlantRule::hash(corner, 43 + i), PlantRule::hash(corner, 53 + i)} * TILE;
        if (_mask.at(at) != GrassMask::NONE && is_clear_of_buildings(_world, lifted(at, GROUND_Y), 0.1))
            _put(long_tufts, at, 0.6f * height);
    }
}

void Sward::grow_at_feet(const Rect& area, Copies& long_tufts) const
{
    constexpr double APART = 0.55, AWAY = 0.13;
    for (const int number : _by_place.at(area.centre())) {
        const Foot& foot = _feet[static_cast<std::size_t>(number)];
        const double length = (foot.to - foot.from).length();
        const Vector2 along = length > 0 ? (foot.to - foot.from) / length : Vector2{1, 0}, aside{-along.y, along.x};
        const int count = length > 0 ? static_cast<int>(length / APART) : 3;
        for (int i = 0; i < 2 * count; ++i) {
            const double side = (i % 2 ? 1 : -1) * (foot.out + AWAY), turn = i * TAU / 6;
            const Vector2 at = length > 0 ? foot.from + along * ((i / 2 + 0.5) * APART) + aside * side
                                          : foot.from + Vector2{std::cos(turn), std::sin(turn)} * (foot.out + AWAY);
            if (area.contains(at) && _mask.at(at) != GrassMask::NONE && !is_enclosed_area(_world, lifted(at, GROUND_Y)))
                _put(long_tufts, at, float(0.6 + 0.8 * PlantRule::hash(at, 44)));
        }
    }
}
