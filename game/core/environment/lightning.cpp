#include "game/core/environment/lightning.h"

#include "base/random.h"
#include "models/shapes.h"
#include "render/mesh_instance.h"

void add_lightning(Node& parent, Vector3 foot, double distance, Random& random)
{
    auto aside = [&](double by) { return static_cast<float>(random.real(-by, by)); };
    const Vector3 top = foot + Vector3{aside(10), 90, aside(10)};

    auto glow = share<Material>();
    glow->albedo = {0.95, 0.97, 1};
    glow->emission = {0.85, 0.9, 1};
    glow->emission_energy = 4;
    glow->is_unshaded = true;
    auto& bolt = parent.add<Node3D>("Blitz");
    auto draw = [&](Vector3 from, Vector3 to, float width) {
        auto& piece = bolt.add<MeshInstance>("", ::share<Mesh>(make_box({width, width, from.distance(to)})));
        piece.material = glow;
        piece.shadow = Visual::NONE;
        piece.set_local(Transform::looking((from + to) / 2, to, {1, 0, 0}));
    };
    const float width = static_cast<float>(0.0042 * distance); // as fine near by as far away
    Vector3 from = foot;
    for (int i = 1; i <= 14; ++i) {
        const float share = static_cast<float>(i) / 14;
        Vector3 to = mix(foot, top, share);
        if (i < 14)
            to += Vector3{aside(5), 0, aside(5)} * (1 - share / 2);
        draw(from, to, width);
        from = to;
        if (i == 6 || i == 10) { // an arm that comes to nothing
            const Vector3 way{aside(6), -4, aside(6)};
            for (int part = 0; part < 5; ++part) {
                const Vector3 next = from + way + Vector3{aside(2), aside(1), aside(2)};
                draw(from, next, width * (0.7f - 0.06f * static_cast<float>(part)));
                from = next;
            }
            from = to;
        }
    }
    bolt.call_after(0.35, [&bolt] { bolt.remove(); });
}
