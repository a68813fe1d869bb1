#include "game/looks/figures/face_shape.h"

#include "game/looks/clothing/body_mesh.h"
#include "math/scalar.h"

#include <cmath>

FaceShape FaceShape::of(unsigned seed)
{
    auto next = [&seed] { // low numbers must differ as much as high ones
        seed = (seed ^ seed >> 16) * 0x45d9f3bu + 0x9e3779b9u;
        seed = (seed ^ seed >> 15) * 0x2c1b3c6du;
        return float(seed >> 8 & 0xffff) / 32767.5f - 1;
    };
    FaceShape shape;
    for (float* value : {&shape.jaw, &shape.chin, &shape.nose_width, &shape.nose_length, &shape.nose_tip, &shape.cheeks,
             &shape.brow, &shape.lips, &shape.mood})
        *value = next();
    return shape;
}

// 1 in the middle, next to nothing two reaches away.
static float near(Vector3 p, Vector3 middle, Vector3 reach)
{
    const Vector3 d{(p.x - middle.x) / reach.x, (p.y - middle.y) / reach.y, (p.z - middle.z) / reach.z};
    const float away = d.length_squared();
    return away > 9 ? 0 : std::exp(-away); // most corners are far from most of the face
}

void FaceShape::apply(Surface& surface, float eye_height, bool is_male, int head_joint) const
{
    const float size = BodyMesh::head_size(is_male);
    for (std::size_t i = 0; i < surface.places.size(); ++i) {
        Vector3& place = surface.places[i];
        const Vector3 p = Vector3{place.x, place.y - eye_height, place.z} / size;
        if (p.y < -0.14f || p.z < -0.06f)
            continue;
        const float side = std::fabs(p.x);
        const Vector3 q{side, p.y, p.z};
        Vector3 moved;
        const float lower = float(smooth_step(-0.02, -0.06, p.y) * (1 - smooth_step(-0.115, -0.14, p.y)));
        moved.x += side * 0.10f * jaw * lower * float(smooth_step(0.012, 0.04, side));
        moved.y += -0.007f * chin * near(q, {0, -0.1f, 0.06f}, {0.04f, 0.03f, 0.04f});
        moved.z += 0.003f * chin * near(q, {0, -0.095f, 0.067f}, {0.02f, 0.016f, 0.03f});
        const float nose = near(q, {0, -0.034f, 0.092f}, {0.018f, 0.016f, 0.022f});
        moved.x += side * 0.24f * nose_width * nose;
        moved.z += 0.0045f * nose_tip * near(q, {0, -0.026f, 0.095f}, {0.011f, 0.018f, 0.02f});
        moved.y += -0.0035f * nose_length * nose;
        const float cheek = near(q, {0.045f, -0.034f, 0.045f}, {0.018f, 0.02f, 0.03f});
        moved.x += 0.0035f * cheeks * cheek;
        moved.z += 0.0030f * cheeks * cheek;
        moved.z += 0.0028f * brow * near(q, {0.024f, 0.027f, 0.07f}, {0.022f, 0.009f, 0.03f});
        const float mouth = near(q, {0, -0.0636f, 0.08f}, {0.024f, 0.010f, 0.02f});
        moved.y += (p.y + 0.0636f) * 0.32f * lips * mouth;
        moved.z += 0.0012f * lips * mouth;
        // As modelled everybody smirks.
        moved.y += (0.0014f * mood - 0.0029f) * near(q, {0.027f, -0.061f, 0.068f}, {0.012f, 0.008f, 0.03f});
        // The lids fit the eyes.
        moved *= 1 - near(q, {0.034f, 0, 0.065f}, {0.02f, 0.011f, 0.03f});
        // The neck is everybody's.
        float share = 0;
        for (int k = 0; k < surface.influences; ++k)
            if (const std::size_t at = i * std::size_t(surface.influences) + std::size_t(k);
                surface.joints[at] == head_joint)
                share = surface.weights[at];
        moved *= float(smooth_step(0.6, 1, share));
        place += Vector3{p.x < 0 ? -moved.x : moved.x, moved.y, moved.z} * size;
    }
}
