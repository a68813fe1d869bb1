// Hair as solids round the skull, without what lies under the skin.
#pragma once
#include "gltf.h"
#include "remesh.h"
inline Piece hairMesh(const Shape &s, const Rig &r, int style) {  // surface of the solid without what lies under the skin
    Piece o;
    Fn f = [&](V p) { return s.hair(p, style); };
    double e = s.eyeY;
    Mesh m = nets(f, {-.16, e - .30, -.18}, {.16, e + .17, .14}, .0030);
    Fn L = [&](V) { return style >= 3 ? .0120 : style == 0 ? .0118 : .0098; };
    auto pin = [](uint32_t, V p) { return p; };
    for (int i = 0; i < 6; i++) m.round(f, L, pin);
    std::vector<char> in(m.p.size());
    parallel(m.p.size(), [&](size_t i) { in[i] = s.skin(m.p[i]) < -.0025; });
    std::vector<int> id(m.p.size(), -1);
    int hd = r.at("Head"), nk = r.at("neck_01"), sp = r.at("spine_03");
    for (auto &t : m.t)
        if (t[0] >= 0 && !(in[t[0]] && in[t[1]] && in[t[2]])) {
            std::array<int, 3> q;
            for (int k = 0; k < 3; k++) {
                int v = t[k];
                if (id[v] < 0) {
                    id[v] = o.p.size();
                    V p = m.p[v];
                    if (double d = s.skin(p); d > -.006 && d < .0035 && p.y < s.eyeY - .04) p = p + norm(grad([&](V x) { return s.skin(x); }, p, .002)) * (.0035 - d); // rests on neck and ears
                    V h = s.inHead(p);
                    o.p.push_back(p);
                    o.n.push_back(norm(grad(f, p, .0022)));
                    // Dark at the roots, so that no hard edge stands on the skin.
                    double root = lerp(.45, 1, std::max(sstep(-.002, style >= 3 ? .010 : .024, s.hairIn(h)), sstep(.006, .014, s.scalp(h))));
                    if (h.y < -.03) root = 1;
                    o.c.push_back(V{root, root, root});
                    o.uv.push_back({s.strand(h, style) * 1.3, (h.y + std::fabs(h.x)) * 3});
                    double a = sstep(-.07, -.19, h.y);
                    Wts w{{hd, 1 - a}};
                    if (a > 0) {
                        w.push_back({nk, a * .35});
                        w.push_back({sp, a * .65});
                    }
                    std::sort(w.begin(), w.end(), [](auto &x, auto &y) { return x.second > y.second; });
                    o.w.push_back(w);
                }
                q[k] = id[v];
            }
            o.t.push_back(q);
        }
    return o;
}
