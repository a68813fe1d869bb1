#include "game/looks/figures/closed_lid.h"

#include "game/looks/clothing/body_mesh.h"
#include "math/scalar.h"

#include <cmath>

namespace {

constexpr Color LASHES{0.22, 0.15, 0.13};
constexpr float HALF = 0.0154f; // of the opening, on a head of size 1

// How far an eye is open, up and down from its middle; `out`: 1 at the outer corner, -1 at the inner one.
struct Opening {
    float top, bottom;

    Opening(float out, bool is_male)
    {
        const float u = clamp(out, -1.f, 1.f), size = is_male ? 0.92f : 1, slant = 0.0014f * u;
        top = 0.007f * size * (1 - std::pow(std::fabs(u - 0.06f), 2.5f)) + slant;
        bottom = -0.0056f * size * (1 - std::pow(std::fabs(u), 2.2f)) + slant;
    }
};

// The skin round the eye, seen from the front.
class SkinRound {
public:
    SkinRound(const BodyMesh& body, Vector3 eye, float side) : _body(body)
    {
        const float size = BodyMesh::head_size(body.is_male);
        for (std::uint32_t i = 0; i < body.surface.places.size(); ++i) {
            const Vector3 way = (body.surface.places[i] - eye) / size;
            const float out = way.x * side / HALF;
            const Opening opening(out, body.is_male);
            const bool is_open
                = std::fabs(out) < 1.05f && way.y < opening.top + 0.0012f && way.y > opening.bottom - 0.0012f;
            if (std::fabs(way.x) < 0.03f && std::fabs(way.y) < 0.02f && way.z > -0.02f && !is_open)
                _corners.push_back(i);
        }
    }

    struct Point {
        float z = 0;
        TexturePlace texture{};
        Vector3 normal;
    };
    Point at(float x, float y) const // what lies near counts most
    {
        Point point;
        float all = 0;
        for (const std::uint32_t i : _corners) {
            const Vector3 p = _body.surface.places[i];
            const float away = (p.x - x) * (p.x - x) + (p.y - y) * (p.y - y), share = 1 / (away * away + 1e-11f);
            const TexturePlace t = _body.surface.texture_places[i];
            point.z += p.z * share;
            point.texture = {point.texture.u + t.u * share, point.texture.v + t.v * share};
            point.normal += _body.surface.normals[i] * share;
            all += share;
        }
        point.z /= all;
        point.texture = {point.texture.u / all, point.texture.v / all};
        point.normal = normalized(point.normal);
        return point;
    }

private:
    const BodyMesh& _body;
    std::vector<std::uint32_t> _corners;
};

Surface make(const BodyMesh& body, bool is_left)
{
    constexpr int COLUMNS = 14;
    constexpr float ROWS[] = {0, 0.12f, 0.26f, 0.42f, 0.58f, 0.74f, 0.87f, 0.93f, 1}; // the last two are lashes
    constexpr float OVER_LASHES = 0.0027f, BULGE = 0.0016f;
    const float size = BodyMesh::head_size(body.is_male), side = is_left ? 1.f : -1.f;
    const Vector3 eye{(body.is_male ? 0.0322f : 0.034f) * size * side, body.eye_height, 0.058f * size + 0.002f};
    const SkinRound skin(body, eye, side);
    const Vector3 head = body.rig[body.rig.find("Head")].at_rest.place;
    // All of it has the colour of one place: the pores of several would be drawn out into stripes.
    const TexturePlace middle = skin.at(eye.x, eye.y + (Opening(0, body.is_male).top + OVER_LASHES) * size).texture;
    Surface lid;
    for (int column = 0; column <= COLUMNS; ++column) {
        const float out = mix(-1.03f, 1.14f, float(column) / COLUMNS), x = eye.x + out * HALF * size * side;
        const Opening opening(out, body.is_male);
        const float high = eye.y + (opening.top + OVER_LASHES) * size, low = eye.y + (opening.bottom - 0.0004f) * size;
        const SkinRound::Point above = skin.at(x, high), below = skin.at(x, low);
        for (const float row : ROWS) {
            const float bulge = 4 * row * (1 - row) * BULGE + 0.0003f;
            const float y = high + (low - high) * row, z = above.z + (below.z - above.z) * row + bulge;
            lid.places.push_back(Vector3{x, y, z} - head);
            lid.texture_places.push_back(middle);
            lid.colors.push_back(row > 0.9f ? LASHES : WHITE);
            lid.normals.push_back(normalized(mix(above.normal, below.normal, row)));
        }
    }
    const std::uint32_t rows = std::size(ROWS);
    for (std::uint32_t column = 0; column < COLUMNS; ++column)
        for (std::uint32_t row = 0; row + 1 < rows; ++row) {
            const std::uint32_t a = column * rows + row, b = a + rows; // b is further out
            const std::uint32_t right = is_left ? b : a, left = is_left ? a : b;
            lid.indices.insert(lid.indices.end(), {left, right, right + 1, left, right + 1, left + 1});
        }
    return lid;
}

} // namespace

Shared<Mesh> closed_lid(const BodyMesh& body, bool is_left)
{
    static Shared<Mesh> lids[2][2]; // as lasting as the bodies
    Shared<Mesh>& lid = lids[body.is_male][is_left];
    if (!lid)
        lid = share<Mesh>(make(body, is_left));
    return lid;
}
