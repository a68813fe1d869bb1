#include "game/maps/town/leaf_fall.h"

#include "base/calendar.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/server_calendar.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/maps/town/map_materials.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/model.h"
#include "models/texture.h"
#include "render/environment.h"
#include "scene/tree.h"

#include <cmath>
#include <string>
#include <utility>

constexpr const char* SHEDDING[]
    = {"Baum/Kopfweide", "Baum/Tree-01-1", "Baum/Tree-01-2", "Baum/Tree-01-3", "Baum/Tree-01-4", "Baum/Tree-02-1",
        "Baum/Tree-02-2", "Baum/Tree-02-3", "Baum/Tree-02-4", "Baum/Tree-04-1", "Strauch/Bush-01", "Strauch/Bush-02",
        "Strauch/Bush-03"};

LeafFall::LeafFall() : Node("Laubfall") {}

bool LeafFall::is_winter(double unix_local)
{
    const Moment now = utc_moment(unix_local);
    const int day = now.month * 100 + now.day;
    return day >= 1110 || day < 405;
}

float LeafFall::fallen(double unix_local)
{
    constexpr float FIRST = 5, LAST = 45; // of September, as if it went on
    const Moment now = utc_moment(unix_local);
    const auto day = float(now.day) + 30.4f * float(now.month - 9);
    return is_winter(unix_local) ? 0.5f : clamp((day - FIRST) / (LAST - FIRST), 0.0f, 1.0f); // later they rot
}

void LeafFall::ready()
{
    if (map_profile(*this).is_underground())
        return;
    _look();
    call_every(0.25, [this] { _look(); });
}

void LeafFall::leave_world() // another map may have another season, and the same models
{
    if (std::exchange(_is_bare, false))
        _change();
}

void LeafFall::_look()
{
    const DayCycle* day = world_of(*this).part<DayCycle>();
    const float snow = tree().keep<SurfaceWeather>().snow;
    const bool has_seasons = day && day->season() > 0.5;
    const bool is_bare = snow > (_is_bare ? 0.1f : 0.3f) || (has_seasons && is_winter(server_calendar(*day)));
    const float fallen = has_seasons ? LeafFall::fallen(server_calendar(*day)) : 0;
    if (std::abs(fallen - _fallen) > 0.01f) {
        _fallen = fallen;
        _color_ground();
    }
    if (is_bare == _is_bare)
        return;
    _is_bare = is_bare;
    _change();
}

void LeafFall::_change()
{
    _plants.clear();
    const auto each = [this](const std::string& plant, auto&& change) {
        const Shared<const Model> model = Model::load("objects/" + plant + ".glb");
        if (!model)
            return;
        _plants.push_back(model);
        for (const Shared<Material>& material : model->materials)
            change(*material);
    };
    const Shared<Texture> leaves = Texture::load(_is_bare ? "textures/laub_winter.png" : "textures/laub.png");
    if (leaves)
        leaves->is_cut_out = true;
    for (const char* plant : SHEDDING)
        each(plant, [&](Material& material) {
            if (!material.is_leaf)
                return;
            material.picture = leaves;
            if (std::string_view(plant) == "Baum/Tree-04-1") // a copper beech has dark red leaves, not twigs
                material.uses_vertex_colors = !_is_bare;
        });
    for (const char* flowers : {"Blumen/Lavendel", "Blumen/Ringelblumen", "Blumen/Rosen", "Blumen/Tulpen"})
        each(flowers, [&](Material& material) { // gone
            material.blend = _is_bare || material.is_leaf ? Material::CUT_OUT : Material::SOLID;
            material.albedo.a = !_is_bare;
        });
    each("Stadt/bohnenbeet", [&](Material& material) { material.albedo.a = !(_is_bare && material.is_leaf); }); // the poles stay
    each("Strauch/Schilf", [&](Material& reeds) { // straw
        reeds.uses_vertex_colors = !_is_bare;
        reeds.albedo = _is_bare ? Color{0.60, 0.50, 0.33} : WHITE;
    });
    _color_ground();
}

void LeafFall::_color_ground()
{
    if (!map_profile(*this).is_home())
        return;
    for (const char* ground : {"ground_area", "ground_detail", "shore", "sward", "far_woods"})
        map_material(*this, ground)->set("flowers", !_is_bare, _fallen);
}
