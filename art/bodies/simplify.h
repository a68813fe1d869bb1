// Fewer triangles, the same look from further away.
#pragma once
#include "gltf.h"
#include <meshoptimizer.h>

inline std::vector<Piece> simplify(std::vector<Piece> pieces, double wanted)
{
    constexpr double LEAST = 160;
    double all = 0;
    for (const Piece& x : pieces)
        all += x.triangles.size();
    for (Piece& x : pieces) {
        std::vector<unsigned> index, fewer(x.triangles.size() * 3);
        std::vector<float> places;
        for (auto& t : x.triangles)
            index.insert(index.end(), t.begin(), t.end());
        for (Vector p : x.places)
            places.insert(places.end(), {(float)p.x, (float)p.y, (float)p.z});
        double least = std::min<double>(x.triangles.size(), LEAST); // bands in the team's colour are small, but matter
        size_t target = size_t(std::max(x.triangles.size() * std::min(1., wanted / all), least)) * 3;
        fewer.resize(meshopt_simplify(
            fewer.data(), index.data(), index.size(), places.data(), x.places.size(), 12, target, .08f, 0, nullptr));
        Piece out;
        out.material = x.material;
        std::vector<int> id(x.places.size(), -1);
        for (size_t i = 0; i < fewer.size(); i += 3) {
            std::array<int, 3> t;
            for (int k = 0; k < 3; k++) {
                unsigned v = fewer[i + k];
                if (id[v] < 0) {
                    id[v] = out.places.size();
                    out.places.push_back(x.places[v]);
                    out.normals.push_back(x.normals[v]);
                    if (!x.colors.empty())
                        out.colors.push_back(x.colors[v]);
                    if (!x.uv.empty())
                        out.uv.push_back(x.uv[v]);
                    if (!x.weights.empty())
                        out.weights.push_back(x.weights[v]);
                }
                t[k] = id[v];
            }
            out.triangles.push_back(t);
        }
        x = out;
    }

    return pieces;
}
