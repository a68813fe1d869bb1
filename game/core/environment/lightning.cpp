#include "game/core/environment/lightning.h"

#include "base/random.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"

void add_lightning(Node& parent, Vector3 foot, Random& random)
{
    auto aside = [&](double by) { return static_cast<float>(random.real(-by, by)); };
    const Vector3 top = foot + Vector3{aside(10), 90, aside(10)};

    auto glow = share<Material>();
    glow->albedo = {0.95, 0.97, 1};
    glow->emission = {0.85, 0.9, 1};
    glow->emission_energy = 4;
    glow->is_unshaded = true;
    auto& bolt = parent.add<Node3D>("Blitz");
    constexpr float WIDTH = 0.45f;
    Vector3 from = foot;
    for (int i = 1; i <= 14; ++i) {
        const float share = static_cast<float>(i) / 14;
        Vector3 to = mix(foot, top, share);
        if (i < 14)
            to += Vector3{aside(5), 0, aside(5)} * (1 - share / 2);
        auto& piece = bolt.add<MeshInstance>("", ::share<Mesh>(make_box({WIDTH, WIDTH, from.distance(to)})));
        piece.material = glow;
        piece.shadow = Visual::NONE;
        piece.set_local(Transform::looking((from + to) / 2, to, {1, 0, 0}));
        from = to;
    }
    bolt.call_after(0.35, [&bolt] { bolt.remove(); });
}
