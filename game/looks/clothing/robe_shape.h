#pragma once

#include "base/function.h"
#include "game/looks/clothing/body_mesh.h"

#include <array>

// Which bones pull a corner.
struct Pulls {
    std::array<std::uint16_t, 4> binds{};
    std::array<float, 4> shares{1};

    struct Wish {
        std::uint16_t bind;
        float share;
    };
    static Pulls strongest(std::vector<Wish> wishes);
};

// What is sewn onto or hangs from a body at rest, corner by corner.
class SewnShape {
public:
    Surface surface;

    SewnShape() { surface.influences = 4; }
    std::uint32_t add(Vector3 place, Vector3 normal, Color color, const Pulls& pulls);
    void quad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d); // its front: where the normals point

    using PullsAt = Function<Pulls(Vector3)>;
    // flat: below 1 it is thinner to the sides than it is high
    void tube(const std::vector<Vector3>& way, float radius, Color color, bool is_closed, const PullsAt& pulls,
        float flat = 1);
    // Between two ways, its front ahead.
    void ribbon(const std::vector<Vector3>& left, const std::vector<Vector3>& right, Color color, const PullsAt& pulls);
    void box(Vector3 middle, Vector3 size, Color color, const Pulls& pulls);
};

// A wide skirt round the legs. Angles run from straight ahead towards the figure's left.
class SkirtShape {
public:
    // strides: made for walking, its back goes along with the legs, too
    SkirtShape(
        const BodyMesh& body, float top, float bottom, float hem_radius, float room, bool sits, bool strides = false);

    static constexpr int ROWS = 20;
    const float top, bottom;
    float radius(float angle, float share) const;
    Vector3 point(float angle, float share, float out = 0) const; // share: 0 at the top, 1 at the hem
    float edge(float half_gap, float share) const;                // the angle at which an opening of that width ends
    Pulls pulls(Vector3 place) const;
    float share_of(float height) const { return (top - height) / (top - bottom); }

    struct Band {
        float to; // share
        Color color;
    };
    // half_gap: of the opening in front, by height; bands: from the top down to the hem
    // every: of its rows and columns. Coarse ones are for whoever is far away: cut alike, what lies over the cloth
    // stays over it however the legs move.
    Surface cloth(const Function<float(float)>& half_gap, const std::vector<Band>& bands, int every = 1) const;
    Surface cloth(const Function<float(float)>& half_gap, Color color, int every = 1) const
    {
        return cloth(half_gap, {{1, color}}, every);
    }
    Surface apron(float half_width, int from_row, int to_row, Color color, int every = 1) const; // over the cloth

private:
    static constexpr int COLUMNS = 40, BINS = 48;

    const BodyMesh& _body;
    const float _center_z;
    const bool _sits, _strides;
    std::vector<std::array<float, BINS>> _rows;
};
