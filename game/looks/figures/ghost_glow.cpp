#include "game/looks/figures/ghost_glow.h"

#include "render/mesh_instance.h"

#include <cmath>

constexpr Color VIOLET{0.84, 0.74, 1.0};
constexpr double TEAM_SHARE = 0.28, TINT_SHARE = 0.4;

void GhostGlow::light(Node& figure, Color team_color)
{
    _lit.clear();
    _light(figure, VIOLET.mixed(team_color, TEAM_SHARE));
    pulse(0);
}

void GhostGlow::_light(Node& node, Color tint)
{
    if (auto* part = dynamic_cast<MeshInstance*>(&node); part && part->mesh) {
        part->materials.resize(part->mesh->surfaces.size());
        for (std::size_t i = 0; i < part->materials.size(); ++i) {
            const Shared<Material>& shown = part->shown_material(i);
            if (!shown || shown->hook) // with a look of its own
                continue;
            auto lit = share<Material>(*shown);
            lit->albedo = shown->albedo.mixed(tint, TINT_SHARE);
            lit->emission = tint;
            part->materials[i] = lit;
            _lit.push_back(std::move(lit));
        }
        part->material = nullptr;
    }
    for (Node& child : node.children())
        _light(child, tint);
}

void GhostGlow::pulse(double seconds)
{
    _time += seconds;
    for (const Shared<Material>& lit : _lit)
        lit->emission_energy = static_cast<float>(0.55 + 0.3 * std::sin(2.2 * _time));
}
