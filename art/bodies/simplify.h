// Fewer triangles, the same look from further away.
#pragma once
#include "gltf.h"
#include <meshoptimizer.h>

inline std::vector<Piece> simplify(std::vector<Piece> pieces, double wanted)
{
    double all = 0;
    for (const Piece &x : pieces) all += x.t.size();
    for (Piece &x : pieces) {
        std::vector<unsigned> index, fewer(x.t.size() * 3);
        std::vector<float> places;
        for (auto &t : x.t) index.insert(index.end(), t.begin(), t.end());
        for (V p : x.p) places.insert(places.end(), {(float)p.x, (float)p.y, (float)p.z});
        size_t target = size_t(x.t.size() * std::min(1., wanted / all)) * 3;
        fewer.resize(meshopt_simplify(fewer.data(), index.data(), index.size(), places.data(), x.p.size(), 12, target, .08f, 0, nullptr));
        Piece out;
        out.material = x.material;
        std::vector<int> id(x.p.size(), -1);
        for (size_t i = 0; i < fewer.size(); i += 3) {
            std::array<int, 3> t;
            for (int k = 0; k < 3; k++) {
                unsigned v = fewer[i + k];
                if (id[v] < 0) {
                    id[v] = out.p.size();
                    out.p.push_back(x.p[v]);
                    out.n.push_back(x.n[v]);
                    if (!x.c.empty()) out.c.push_back(x.c[v]);
                    if (!x.uv.empty()) out.uv.push_back(x.uv[v]);
                    if (!x.w.empty()) out.w.push_back(x.w[v]);
                }
                t[k] = id[v];
            }
            out.t.push_back(t);
        }
        x = out;
    }
    return pieces;
}
