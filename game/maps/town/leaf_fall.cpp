#include "game/maps/town/leaf_fall.h"

#include "base/calendar.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/server_calendar.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/maps/town/field_cards.h"
#include "game/maps/town/map_materials.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/model.h"
#include "models/texture.h"
#include "render/environment.h"
#include "scene/tree.h"

#include <cmath>
#include <string>

struct Shedding {
    const char* plant;
    Color autumn; // what makes its green leaves yellow, red or brown
};
constexpr Shedding SHEDDING[] = {
    {"Baum/Kopfweide", {1.45, 1.10, 0.60}},
    {"Baum/Pappel", {1.80, 1.18, 0.45}},
    {"Baum/Tree-01-1", {1.75, 1.08, 0.50}},
    {"Baum/Tree-01-2", {1.50, 0.92, 0.55}},
    {"Baum/Tree-01-3", {1.85, 1.20, 0.45}},
    {"Baum/Tree-01-4", {1.50, 0.82, 0.50}},
    {"Baum/Tree-02-1", {1.80, 1.14, 0.45}},
    {"Baum/Tree-02-2", {1.90, 1.22, 0.45}},
    {"Baum/Tree-02-3", {1.65, 1.04, 0.45}},
    {"Baum/Tree-02-4", {1.75, 0.78, 0.45}},
    {"Baum/Tree-04-1", {1.25, 0.95, 0.50}},
    {"Strauch/Bush-01", {1.55, 1.00, 0.50}},
    {"Strauch/Bush-02", {1.15, 0.98, 0.70}},
    {"Strauch/Bush-03", {1.65, 0.72, 0.50}},
};

LeafFall::LeafFall() : Node("Laubfall") {}

bool LeafFall::is_winter(double unix_local)
{
    const Moment now = utc_moment(unix_local);
    const int day = now.month * 100 + now.day;
    return day >= 1110 || day < 405;
}

bool LeafFall::is_in_bloom(double unix_local)
{
    const Moment now = utc_moment(unix_local);
    return !is_winter(unix_local) && now.month * 100 + now.day < 605;
}

bool LeafFall::has_crocuses(double unix_local)
{
    const Moment now = utc_moment(unix_local);
    const int day = now.month * 100 + now.day;
    return day >= 215 && day < 412;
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
    _is_bare = _is_in_bloom = _has_crocuses = false;
    _fallen = 0;
    if (!_plants.empty())
        _change();
}

void LeafFall::_look()
{
    const DayCycle* day = world_of(*this).part<DayCycle>();
    const float snow = tree().keep<SurfaceWeather>().snow;
    const double date = day ? server_calendar(*day) : 0;
    const bool is_bare = snow > (_is_bare ? 0.1f : 0.3f) || (day && is_winter(date));
    const bool is_in_bloom = day && LeafFall::is_in_bloom(date);
    const bool has_crocuses = day && LeafFall::has_crocuses(date);
    const float fallen = day ? LeafFall::fallen(date) : 0;
    if (is_bare == _is_bare && is_in_bloom == _is_in_bloom && has_crocuses == _has_crocuses
        && std::abs(fallen - _fallen) < 0.01f)
        return;
    _is_bare = is_bare;
    _is_in_bloom = is_in_bloom;
    _has_crocuses = has_crocuses;
    _fallen = fallen;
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
    const auto picture = [](const char* name) {
        const Shared<Texture> leaves = Texture::load(std::string("textures/") + name + ".png");
        if (leaves)
            leaves->is_cut_out = true;
        return leaves;
    };
    const Shared<Texture> green = picture(_is_in_bloom ? "laub_bluete" : "laub");
    const Shared<Texture> leaves = _is_bare ? picture("laub_winter") : green;
    const float turned = _is_bare ? 0 : smooth_step(0, 1, _fallen);
    for (const auto& [plant, autumn] : SHEDDING)
        each(plant, [&](Material& material) {
            if (!material.is_leaf)
                return;
            material.picture = leaves;
            material.albedo = WHITE.mixed(autumn, turned);
            if (_is_in_bloom && !_is_bare && std::string_view(plant) == "Baum/Tree-01-2")
                material.albedo = {1.30, 1.15, 1.17};          // apple blossoms shine
            if (std::string_view(plant) == "Baum/Tree-04-1") { // a copper beech has dark red leaves, not twigs
                material.uses_vertex_colors = !_is_bare;
                material.albedo = _is_bare ? Color{0.7, 0.7, 0.7} : material.albedo;
            }
        });
    each(
        "Strauch/Bush-04", [&](Material& material) { material.picture = material.is_leaf ? green : material.picture; });
    for (const char* evergreen :
        {"Baum/Tree-03-1", "Baum/Tree-03-2", "Baum/Tree-03-3", "Baum/Tree-03-4", "Strauch/Bush-04", "Strauch/Thuja-01"})
        each(evergreen, [&](Material& material) { // among bare trees they would shine
            if (material.is_leaf)
                material.albedo = _is_bare ? Color{0.80, 0.77, 0.70} : WHITE;
        });
    each("Strauch/Hedge-01", [&](Material& material) { // keeps its leaves, but they grow dull
        material.picture = green;
        material.albedo = _is_bare ? Color{0.71, 0.75, 0.68} : WHITE;
    });
    each("Blumen/Rosenbogen", [&](Material& material) { // without blossoms
        if (material.is_leaf) {
            material.picture = leaves;
            material.albedo = _is_bare ? Color{1.05, 1.15, 0.70} : WHITE.mixed({1.15, 0.78, 0.55}, 0.4f * turned);
            return;
        }
        material.blend = _is_bare ? Material::CUT_OUT : Material::SOLID;
        material.albedo.a = !_is_bare;
    });
    const FieldCard bed = _is_bare ? FieldCard::SEED_HEADS
        : _is_in_bloom             ? FieldCard::DAFFODILS
        : _fallen > 0              ? FieldCard::ASTERS
                                   : FieldCard::SAGE;
    bed_flowers(*this)->picture_offset.y
        = double(static_cast<int>(bed) - static_cast<int>(FieldCard::SAGE)) / 4 / FIELD_ROWS;
    for (const char* of_summer : {"Gras/Decke", "Gras/Liegen", "Gras/Liegestuhl"})
        each(of_summer, [&](Material& material) { material.set("put_away", _is_bare); });
    // The beans' poles stay, reeds turn to straw.
    each("Stadt/bohnenbeet", [&](Material& material) { material.albedo.a = !(_is_bare && material.is_leaf); });
    each("Strauch/Schilf", [&](Material& reeds) {
        reeds.uses_vertex_colors = !_is_bare;
        reeds.albedo = _is_bare ? Color{0.60, 0.50, 0.33} : WHITE;
    });
    _color_ground();
}

void LeafFall::_color_ground()
{
    if (!map_profile(*this).is_home())
        return;
    for (const char* ground : {"ground_area", "ground_detail", "shore", "far_woods"})
        map_material(*this, ground)->set("flowers", !_is_bare, _fallen, _has_crocuses);
    map_material(*this, "swept_leaves")->set("fallen", _is_bare ? 0 : _fallen, _is_in_bloom && !_is_bare);
}
