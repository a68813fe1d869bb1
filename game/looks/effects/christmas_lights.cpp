#include "game/looks/effects/christmas_lights.h"

#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <cmath>

namespace {

constexpr Color WARM{1, 0.74, 0.4};
constexpr double BULB_ENERGY = 2.6, STAR_ENERGY = 1.2;

struct Lamp {
    double turn;
    float height, radius;
};
constexpr Lamp LAMPS[] = {{0, 0.9f, 1.45f}, {2.094, 1.8f, 1.15f}, {4.189, 1.1f, 1.4f}};

} // namespace

bool ChristmasLights::fits(const Node& model) { return model.find<MeshInstance>("Birnen_0"); }

double ChristmasLights::level(int group, double time)
{
    return 0.72
        + 0.28 * std::sin(time * (1.6 + 0.37 * group) + 1.7 * group)
        * std::sin(time * (0.9 + 0.21 * group) + 2.3 * 1.7 * group);
}

void ChristmasLights::ready()
{
    _day = world_of(*this).part<DayCycle>();
    const Node3D& model = *above<Node3D>();
    for (int i = 0; i < GROUPS; ++i) {
        const std::string number = std::to_string(i);
        _groups[i].flames->emission = WARM;
        _take_over("Birnen_" + number, _groups[i].flames);
        std::vector<Garland::Bulb> bulbs;
        for (const Node& part : model.find<MeshInstance>("Birnen_0")->parent()->children())
            if (const auto* place = dynamic_cast<const Node3D*>(&part);
                place && part.name().starts_with("Licht_" + number))
                bulbs.push_back({place->position, 0.16f});
        add<Garland>(_groups[i].bulbs, Garland::Reach{120, 120}).hang(bulbs);
    }
    _star->albedo = {0.86, 0.66, 0.28};
    _star->emission = WARM;
    _take_over("Stern", _star);
    _shafts->albedo = {0.93, 0.9, 0.8};
    _shafts->emission = {0.9, 0.78, 0.55};
    _take_over("Schaefte", _shafts);
    for (const Lamp& row : LAMPS) {
        PointLight& lamp = add<PointLight>("Lampe");
        lamp.position = {float(std::sin(row.turn)) * row.radius, row.height, float(std::cos(row.turn)) * row.radius};
        lamp.color = WARM;
        lamp.range = 4;
        lamp.has_highlights = false;
        lamp.fade_from = 60;
        lamp.fade = 20;
        _lamps.push_back(&lamp);
    }
}

void ChristmasLights::_take_over(const std::string& part, const Shared<Material>& material)
{
    if (auto* mesh = above<Node3D>()->find<MeshInstance>(part))
        mesh->material = material;
}

void ChristmasLights::frame(double seconds)
{
    const double night = _day ? _day->darkness_by_clock() : 1;
    if (_is_on)
        _time += seconds * _habit.speed;
    double sum = 0;
    for (int i = 0; i < GROUPS; ++i) {
        const double bright = !_is_on ? 0 : _habit.twinkles ? level(i, _time) : 1;
        sum += bright;
        _groups[i].flames->albedo = _is_on ? Color{0.9, 0.8, 0.55} : Color{0.35, 0.33, 0.28};
        _groups[i].flames->emission_energy = static_cast<float>(BULB_ENERGY * bright);
        _groups[i].bulbs.shine(_is_on, night, false, bright);
    }
    _star->emission_energy = _is_on ? static_cast<float>(STAR_ENERGY) : 0;
    _shafts->emission_energy = _is_on ? static_cast<float>(0.35 * night) : 0;
    for (PointLight* lamp : _lamps) {
        lamp->is_shown = _is_on && night > 0.05;
        lamp->energy = static_cast<float>(0.9 * night * sum / GROUPS);
    }
}
