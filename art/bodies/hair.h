// Hair as solids round the skull, without what lies under the skin.
#pragma once
#include "gltf.h"
#include "remesh.h"

// Meshes the surface of the hair field, evens it out, drops hidden triangles and numbers the
// corners still in use. Extra stays empty and material stays 0 for the caller to set.
inline Piece hair_mesh(const Shape& s, const Rig& r, int style)
{ // surface of the solid without what lies under the skin
    Piece o;
    Field f = [&](Vector p) { return s.hair(p, style); };
    double e = s.eye_y;
    Mesh m = nets(f, {-.16, e - .30, -.18}, {.16, e + .17, .14}, .0030);
    Field L = [&](Vector) { return style >= 3 ? .0120 : style == 0 ? .0118 : .0098; };
    auto pin = [](uint32_t, Vector p) { return p; };
    for (int i = 0; i < 6; i++)
        m.round(f, L, pin);
    // Holds char because vector<bool> packs its flags into shared bytes, which parallel writes
    // would spoil.
    std::vector<char> in(m.places.size());
    parallel(m.places.size(), [&](size_t i) { in[i] = s.skin(m.places[i]) < -.0025; });
    std::vector<int> id(m.places.size(), -1);
    int hd = r.at("Head"), nk = r.at("neck_01"), sp = r.at("spine_03");
    // One corner above the limit keeps a triangle, so the rim of the hair dips into the skin and
    // leaves no gap.
    for (auto& t : m.triangles)
        if (t[0] >= 0 && !(in[t[0]] && in[t[1]] && in[t[2]])) {
            std::array<int, 3> q;
            for (int k = 0; k < 3; k++) {
                int v = t[k];
                // A corner gets its number on first use, so triangles share it and corners of
                // dropped ones are never written.
                if (id[v] < 0) {
                    id[v] = o.places.size();
                    Vector p = m.places[v];
                    // Pushes out along the skin's gradient: at d = .001 the step is .0025, ending
                    // about .0035 off the skin.
                    if (double d = s.skin(p); d > -.006 && d < .0035 && p.y < s.eye_y - .04)
                        p = p
                            + normalized(gradient([&](Vector x) { return s.skin(x); }, p, .002))
                                * (.0035 - d); // rests on neck and ears
                    Vector h = s.in_head(p);
                    o.places.push_back(p);
                    o.normals.push_back(normalized(gradient(f, p, .0022)));
                    // Dark at the roots, so that no hard edge stands on the skin.
                    double root = lerp(.45, 1,
                        std::max(smooth_step(-.002, style >= 3 ? .010 : .024, s.hair_in(h)),
                            smooth_step(.006, .014, s.scalp(h))));
                    if (h.y < -.03)
                        root = 1;
                    o.colors.push_back(Vector{root, root, root});
                    o.uv.push_back({s.strand(h, style) * 1.3, (h.y + std::fabs(h.x)) * 3});
                    // Long hair passes from the head to neck and chest. At a = 1 the head has 0,
                    // the neck .35 and the spine .65; the sum is always 1.
                    double a = smooth_step(-.07, -.19, h.y);
                    Weights w{{hd, 1 - a}};
                    if (a > 0) {
                        w.push_back({nk, a * .35});
                        w.push_back({sp, a * .65});
                    }
                    // Heaviest first, because mesh() adds the rounding rest to the first entry.
                    std::sort(w.begin(), w.end(), [](auto& x, auto& y) { return x.second > y.second; });
                    o.weights.push_back(w);
                }
                q[k] = id[v];
            }
            o.triangles.push_back(q);
        }
    return o;
}
