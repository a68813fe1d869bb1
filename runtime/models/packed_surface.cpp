#include "models/packed_surface.h"

#include "models/mesh.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <meshoptimizer.h>

namespace {

std::uint32_t packed(Vector3 n)
{
    auto part = [](float x) {
        const float wide = std::min(std::max(x, -1.f), 1.f) * 511;
        return static_cast<std::uint32_t>(static_cast<int>(wide + (wide < 0 ? -0.5f : 0.5f))) & 1023u;
    };
    return part(n.x) | part(n.y) << 10 | part(n.z) << 20;
}

// Rounded so that they still sum up to 1, else the mesh grows and shrinks by millimetres.
void pack_weights(const Surface& surface, std::size_t corner, PackedSurface::Joints* out, std::size_t sets)
{
    const std::size_t count = static_cast<std::size_t>(surface.influences);
    float sum = 0;
    for (std::size_t k = 0; k < count; ++k)
        sum += surface.weights[corner * count + k];
    int left = 65535, heaviest = 0;
    std::uint16_t* weights[8];
    for (std::size_t k = 0; k < sets * 4; ++k) {
        weights[k] = &out[k / 4].weight[k % 4];
        float share = k < count && sum > 0 ? surface.weights[corner * count + k] / sum : 0;
        *weights[k] = static_cast<std::uint16_t>(share * 65535 + 0.5f);
        out[k / 4].joint[k % 4] = static_cast<std::uint8_t>(k < count ? surface.joints[corner * count + k] : 0);
        left -= *weights[k];
        if (*weights[k] > *weights[heaviest])
            heaviest = static_cast<int>(k);
    }
    *weights[heaviest] = static_cast<std::uint16_t>(*weights[heaviest] + left);
}

std::vector<Vector3> smooth_normals(const Surface& surface)
{
    Surface smooth;
    smooth.places = surface.places;
    smooth.indices = surface.indices;
    smooth.make_normals();
    return std::move(smooth.normals);
}

// A power of two, so that what lay on it stays there and neighbours still meet.
float grain_of(const std::vector<unsigned char>& corners, std::size_t size)
{
    constexpr int MOST = -12, STEPS = 18, OF_A_FLOAT = 24; // as exponents
    Box3 box;
    for (std::size_t at = 0; at < corners.size(); at += size) {
        Vector3 place;
        std::memcpy(&place, &corners[at], sizeof place);
        box.add(place);
    }
    const auto exponent = [](Vector3 v) {
        return std::ilogb(std::max({std::fabs(v.x), std::fabs(v.y), std::fabs(v.z), 1e-6f})) + 1;
    };
    return std::ldexp(1.f,
        std::max({std::min(exponent(box.size()) - STEPS, MOST), exponent(box.low) - OF_A_FLOAT,
            exponent(box.high) - OF_A_FLOAT}));
}

} // namespace

PackedSurface::PackedSurface(const Surface& surface)
    : has_texture_places(!surface.texture_places.empty())
    , has_short_indices(surface.places.size() <= 65536)
    , index_count(static_cast<int>(surface.indices.size()))
{
    const std::size_t count = surface.places.size();
    const std::vector<Vector3> made
        = surface.normals.size() == count ? std::vector<Vector3>() : smooth_normals(surface);
    const std::vector<Vector3>& normals = made.empty() ? surface.normals : made;
    const auto corner = [&](std::size_t i) {
        return Corner{
            surface.places[i], packed(normals[i]), i < surface.colors.size() ? surface.colors[i] : ByteColor{}};
    };
    corners.resize(count * corner_size());
    auto* bare = reinterpret_cast<Corner*>(corners.data());
    auto* textured = reinterpret_cast<TexturedCorner*>(corners.data());
    for (std::size_t i = 0; i < count; ++i)
        if (has_texture_places)
            textured[i] = {corner(i), i < surface.texture_places.size() ? surface.texture_places[i] : TexturePlace{}};
        else
            bare[i] = corner(i);

    indices.resize(surface.indices.size() * (has_short_indices ? 2 : 4));
    if (has_short_indices)
        std::copy(surface.indices.begin(), surface.indices.end(), reinterpret_cast<std::uint16_t*>(indices.data()));
    else
        std::memcpy(indices.data(), surface.indices.data(), indices.size());

    if (surface.influences > 0 && surface.weights.size() == count * std::size_t(surface.influences)) {
        influences = surface.influences;
        const std::size_t sets = influences > 4 ? 2 : 1;
        joints.resize(count * sets);
        for (std::size_t i = 0; i < count; ++i)
            pack_weights(surface, i, &joints[i * sets], sets);
    }
    if (surface.extra[0].size() == count) {
        extra = surface.extra[0];
        extra.insert(extra.end(), surface.extra[1].begin(), surface.extra[1].end());
        extra.resize(count * 2);
    }
}

SqueezedSurface::SqueezedSurface(PackedSurface surface)
    : _surface(std::move(surface))
    , _corner_count(_surface.corners.size() / _surface.corner_size())
{
    const std::size_t size = _surface.corner_size(), count = static_cast<std::size_t>(_surface.index_count);
    _grain = grain_of(_surface.corners, size);
    for (std::size_t at = 0; at < _surface.corners.size(); at += size) {
        float place[3];
        std::int32_t grains[3];
        std::memcpy(place, &_surface.corners[at], sizeof place);
        for (int axis = 0; axis < 3; ++axis)
            grains[axis] = static_cast<std::int32_t>(std::lrint(place[axis] / _grain));
        std::memcpy(&_surface.corners[at], grains, sizeof grains);
    }
    std::vector<unsigned char> out(meshopt_encodeVertexBufferBound(_corner_count, size));
    out.resize(meshopt_encodeVertexBuffer(out.data(), out.size(), _surface.corners.data(), _corner_count, size));
    _surface.corners.assign(out.begin(), out.end());
    _surface.corners.shrink_to_fit();

    out.resize(meshopt_encodeIndexBufferBound(count, _corner_count));
    const auto encode
        = [&](const auto* indices) { return meshopt_encodeIndexBuffer(out.data(), out.size(), indices, count); };
    out.resize(_surface.has_short_indices ? encode(reinterpret_cast<const std::uint16_t*>(_surface.indices.data()))
                                          : encode(reinterpret_cast<const std::uint32_t*>(_surface.indices.data())));
    _surface.indices.assign(out.begin(), out.end());
    _surface.indices.shrink_to_fit();
}

PackedSurface SqueezedSurface::opened() const
{
    PackedSurface out = _surface;
    const std::size_t count = static_cast<std::size_t>(out.index_count), index_size = out.has_short_indices ? 2 : 4;
    out.corners.resize(_corner_count * out.corner_size());
    out.indices.resize(count * index_size);
    meshopt_decodeVertexBuffer(
        out.corners.data(), _corner_count, out.corner_size(), _surface.corners.data(), _surface.corners.size());
    for (std::size_t at = 0; at < out.corners.size(); at += out.corner_size()) {
        std::int32_t grains[3];
        std::memcpy(grains, &out.corners[at], sizeof grains);
        const Vector3 place = Vector3{float(grains[0]), float(grains[1]), float(grains[2])} * _grain;
        std::memcpy(&out.corners[at], &place, sizeof place);
    }
    meshopt_decodeIndexBuffer(out.indices.data(), count, index_size, _surface.indices.data(), _surface.indices.size());
    return out;
}
