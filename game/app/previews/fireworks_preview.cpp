#include "game/app/previews/fireworks_preview.h"

#include "base/value.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/sky_light.h"
#include "game/maps/seasonal/firework_piece.h"
#include "game/maps/seasonal/firework_show.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

FireworksPreview::FireworksPreview() : Node3D("Feuerwerk") {}

void FireworksPreview::ready()
{
    const CommandLine& line = tree().keep<CommandLine>();
    add_daylight(*this);
    add<DayCycle>().freeze_at(line.number("hour", 23) * 3600);
    auto field = share<Mesh>();
    field->surfaces.emplace_back();
    field->surfaces[0].add_quad({-400, 0, 100}, {-400, 0, -600}, {400, 0, -600}, {400, 0, 100}, {0.22, 0.33, 0.14});
    add<MeshInstance>("Wiese", field);
    Camera& camera = add<Camera>();
    const Vector3 canister{-14, 0, 20}; // a player's
    camera.position = {0, 1.7f, 60};
    if (line.has("near"))
        camera.position = canister + Vector3{0, 1.7f, float(line.number("near", 4))};
    camera.rotation.x = static_cast<float>(radians(line.number("pitch", 20)));
    camera.make_current();

    add<FireworkShow>(Record{{"z", 2}}).position = canister;

    const auto seed = static_cast<std::uint32_t>(line.whole("seed", 1));
    _light_all(seed);
    call_every(18, [this, seed] { _light_all(seed); });
}

void FireworksPreview::_light_all(std::uint32_t seed)
{
    const double hour = tree().keep<CommandLine>().number("hour", 23);
    const FireworkPiece::Look look{hour < 6 || hour > 19, 1, true};
    for (int kind = 0; kind < 7; ++kind) {
        auto piece
            = make<FireworkPiece>(static_cast<FireworkKind>(kind), seed + static_cast<std::uint32_t>(kind), look);
        const float away = size_class(static_cast<FireworkKind>(kind)) == 0 ? 30 : -60;
        piece->position = {static_cast<float>(kind % 3 - 1) * (away > 0 ? 12.f : 70.f), 0, away};
        adopt(std::move(piece));
    }
}
