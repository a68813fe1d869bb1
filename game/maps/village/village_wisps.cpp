#include "game/maps/village/village_wisps.h"

#include "base/random.h"
#include "models/material.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <cmath>

static constexpr int COUNT = 7;
static constexpr double SPREAD = 9;
static constexpr Color COLOR{0.55, 1.0, 0.75};

VillageWisps::VillageWisps() : Node3D("Irrlichter") { is_shown = false; }

void VillageWisps::ready()
{
    const auto ball = share<Mesh>(make_sphere(0.12f, 12, 8));
    const auto glow = share<Material>();
    glow->is_unshaded = true;
    glow->albedo = COLOR;
    glow->emission = COLOR;
    glow->emission_energy = 3;
    for (int i = 0; i < COUNT; ++i) {
        MeshInstance& wisp = add<MeshInstance>("", ball);
        wisp.material = glow;
        wisp.shadow = Visual::NONE;
        PointLight& light = wisp.add<PointLight>("Licht");
        light.color = COLOR;
        light.energy = 0.7f;
        light.range = 4.5f;
        _wisps.push_back({wisp, 1.7 * i + Random().real(0, 3)});
    }
}

void VillageWisps::frame(double seconds)
{
    if (!is_shown)
        return;
    _time += seconds;
    for (int i = 0; i < COUNT; ++i) {
        const auto& [node, phase] = _wisps[std::size_t(i)];
        const double u = _time * (0.25 + 0.05 * (i % 3)) + phase,
                     away = SPREAD * (0.45 + 0.55 * std::abs(std::sin(0.6 * u + i)));
        node.position = {float(std::cos(u) * away), float(0.9 + 0.6 * std::sin(1.3 * _time + phase)),
            float(std::sin(0.8 * u) * away)};
        node.scale = Vector3{1, 1, 1} * float(0.8 + 0.3 * std::sin(3 * _time + phase));
    }
}
