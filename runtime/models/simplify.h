#pragma once

#include "models/mesh.h"

// The same shape with about that many triangles, but never more than `most_error` metres away from it. Corners are
// those of the original; `kept` tells which.
Surface simplified(const Surface& surface, int triangles, float most_error, std::vector<std::uint32_t>* kept = nullptr,
    bool keeps_border = false);

// The triangles of that list, with the corners that they need.
Surface part_of(
    const Surface& surface, const std::vector<std::uint32_t>& indices, std::vector<std::uint32_t>* kept = nullptr);

// Corners that are equal in everything become one; simplified() needs that to see what hangs together.
Surface welded(const Surface& surface);
// Those at the same place become one, whatever else they hold: for whoever is too far away for sharp edges.
Surface joined(const Surface& surface);
