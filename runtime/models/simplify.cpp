#include "models/simplify.h"

#include <algorithm>
#include <meshoptimizer.h>

template<class T>
static void take(const std::vector<T>& from, std::vector<T>& to, std::uint32_t corner, std::size_t wide = 1)
{
    if (!from.empty())
        to.insert(to.end(), from.begin() + corner * wide, from.begin() + (corner + 1) * wide);
}

Surface part_of(const Surface& surface, const std::vector<std::uint32_t>& indices, std::vector<std::uint32_t>* kept)
{
    Surface part;
    part.influences = surface.influences;
    part.material = surface.material;
    part.indices.reserve(indices.size());
    std::vector<std::uint32_t> places(surface.places.size(), ~0u);
    if (kept)
        kept->clear();
    for (std::uint32_t corner : indices) {
        std::uint32_t& place = places[corner];
        if (place == ~0u) {
            place = static_cast<std::uint32_t>(part.places.size());
            const std::size_t influences = static_cast<std::size_t>(surface.influences);
            part.places.push_back(surface.places[corner]);
            take(surface.normals, part.normals, corner);
            take(surface.texture_places, part.texture_places, corner);
            take(surface.colors, part.colors, corner);
            take(surface.joints, part.joints, corner, influences);
            take(surface.weights, part.weights, corner, influences);
            for (int i : {0, 1})
                take(surface.extra[i], part.extra[i], corner);
            if (kept)
                kept->push_back(corner);
        }
        part.indices.push_back(place);
    }
    return part;
}

Surface simplified(
    const Surface& surface, int triangles, float most_error, std::vector<std::uint32_t>* kept, bool keeps_border)
{
    const float* places = &surface.places[0].x;
    const std::size_t corners = surface.places.size(), stride = sizeof(Vector3);
    const float size = meshopt_simplifyScale(places, corners, stride);
    std::vector<std::uint32_t> fewer(surface.indices.size());
    fewer.resize(meshopt_simplify(fewer.data(), surface.indices.data(), surface.indices.size(), places, corners, stride,
        std::min(static_cast<std::size_t>(triangles) * 3, surface.indices.size()), size > 0 ? most_error / size : 0,
        keeps_border ? meshopt_SimplifyLockBorder : 0, nullptr));
    // Neighbours in a row: corners that two triangles share are bent once.
    meshopt_optimizeVertexCache(fewer.data(), fewer.data(), fewer.size(), corners);
    return part_of(surface, fewer, kept);
}

static Surface merged(const Surface& surface, const std::vector<meshopt_Stream>& streams)
{
    std::vector<std::uint32_t> places(surface.places.size()), first(surface.places.size());
    const std::size_t count = meshopt_generateVertexRemapMulti(places.data(), surface.indices.data(),
        surface.indices.size(), surface.places.size(), streams.data(), streams.size());
    for (std::size_t i = surface.places.size(); i-- > 0;)
        if (places[i] < count)
            first[places[i]] = static_cast<std::uint32_t>(i);
    std::vector<std::uint32_t> indices;
    for (std::uint32_t corner : surface.indices)
        indices.push_back(first[places[corner]]);
    return part_of(surface, indices);
}

Surface welded(const Surface& surface)
{
    std::vector<meshopt_Stream> streams;
    auto add = [&streams](const auto& list, std::size_t wide = 1) {
        if (!list.empty())
            streams.push_back({list.data(), sizeof list[0] * wide, sizeof list[0] * wide});
    };
    const std::size_t influences = static_cast<std::size_t>(surface.influences);
    add(surface.places);
    add(surface.normals);
    add(surface.texture_places);
    add(surface.colors);
    add(surface.joints, influences);
    add(surface.weights, influences);
    add(surface.extra[0]);
    add(surface.extra[1]);
    return merged(surface, streams);
}

Surface joined(const Surface& surface)
{
    return merged(surface, {{surface.places.data(), sizeof(Vector3), sizeof(Vector3)}});
}
