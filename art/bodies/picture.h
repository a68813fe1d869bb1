// Small software renderer for test pictures: triangles with normals, colours or a texture, one shadow map, optional wires.
#pragma once
#include "remesh.h"
#include <fstream>
// Renders triangle sets from several cameras side by side into one binary PPM picture. For a view,
// shot() first fills a depth map seen from the main light, then a depth and a colour buffer at
// twice the wanted width and height, and last averages these samples down. The filler tri() serves
// both passes, and the shadow map has to be complete before shading reads it. Shading runs per
// pixel on several threads, which share the scene and the map and write separate rows.
struct Tex {
    int w = 0, h = 0;
    std::vector<V> c;
    // Bilinear lookup that repeats in both directions. Texel centres sit at half steps, hence the
    // -.5: with w = 4 and u = 0, x is -.5, so texels -1 and 0 are mixed half and half, and g wraps
    // -1 round to 3.
    V at(double u, double v) const {
        u -= std::floor(u);
        v -= std::floor(v);
        double x = u * w - .5, y = v * h - .5;
        int x0 = std::floor(x), y0 = std::floor(y);
        double fx = x - x0, fy = y - y0;
        auto g = [&](int a, int b) { return c[((b % h + h) % h) * w + (a % w + w) % w]; };
        return mix(mix(g(x0, y0), g(x0 + 1, y0), fx), mix(g(x0, y0 + 1), g(x0 + 1, y0 + 1), fx), fy);
    }
};
// The lists p, n, c, uv and a are indexed by the same corner numbers from t. c may stay empty, but
// uv is read as soon as tex is set, and a as soon as paint is set.
struct Draw {
    std::vector<V> p, n, c;
    std::vector<std::array<double, 2>> uv;
    std::vector<std::array<int, 3>> t;
    const Tex *tex = nullptr;
    V tint{1, 1, 1};
    double gloss = .07, pow = 24;
    bool both = false;
    bool wire = false;
    // A negative value shows the set in every view; another one limits it, and its shadow, to that
    // view.
    int view = -1;
    // Gets the blended a of a pixel and takes the place of tint and c; tex still multiplies its
    // result. It is called from several threads at once.
    std::function<V(V)> paint;
    std::vector<V> a;
};
// The camera looks at the point at from distance dist, with yaw and pitch in degrees; size is the
// height of scene that fills the picture at that distance.
struct View {
    V at;
    double dist, yaw, pitch, size;
};
inline void shot(const std::vector<Draw> &all, const std::vector<View> &vs, int W, int H, const std::string &file) {
    int SS = 2, N = vs.size();
    std::vector<unsigned char> img(W * H * N * 3);
    for (int vi = 0; vi < N; vi++) {
        View w = vs[vi];
        double ya = w.yaw * M_PI / 180, pi = w.pitch * M_PI / 180;
        V eye = w.at + V{sin(ya) * cos(pi), sin(pi), cos(ya) * cos(pi)} * w.dist, f = norm(w.at - eye), r = norm(cross(f, V{0, 1, 0})),
          u = cross(r, f);
        // The lights are built from the camera axes, so they turn with the view: l1 and l2 shine
        // from the viewer's side, l3 from behind the subject.
        V l1 = norm(r * -.55 + u * .75 - f * .75), l2 = norm(r * .9 + u * .15 - f * .25), l3 = norm(r * .3 + u * .5 + f * .8);
        V lr = norm(cross(l1, V{0, 1, 0})), lu = cross(lr, l1);
        int S = 1536;
        double sz = std::max(w.size * .75, .35);
        // Depth grows towards the light l1, so -9 means nothing is there and the larger value
        // wins.
        std::vector<float> sm(S * S, -9);
        auto tri = [](V a, V b, V c, int X, int Y, auto put) {  // x,y in pixels
            int x0 = std::max(0., std::floor(std::min(a.x, std::min(b.x, c.x)))), x1 = std::min(X - 1., std::ceil(std::max(a.x, std::max(b.x, c.x)))),
                y0 = std::max(0., std::floor(std::min(a.y, std::min(b.y, c.y)))), y1 = std::min(Y - 1., std::ceil(std::max(a.y, std::max(b.y, c.y))));
            // Dividing by the signed area makes the weights positive inside for either winding; a
            // triangle seen edge-on has none and is skipped.
            double A = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
            if (std::fabs(A) < 1e-12) return;
            for (int y = y0; y <= y1; y++)
                for (int x = x0; x <= x1; x++) {
                    double px = x + .5, py = y + .5, w0 = ((b.x - px) * (c.y - py) - (c.x - px) * (b.y - py)) / A,
                           w1 = ((c.x - px) * (a.y - py) - (a.x - px) * (c.y - py)) / A, w2 = 1 - w0 - w1;
                    if (w0 >= 0 && w1 >= 0 && w2 >= 0) put(x, y, w0, w1, w2);
                }
        };
        auto ls = [&](V p) {
            p = p - w.at;
            return V{(dot(p, lr) / sz * .5 + .5) * S, (dot(p, lu) / sz * .5 + .5) * S, dot(p, l1)};
        };
        for (auto &d : all)
            if (d.view < 0 || d.view == vi)
                for (auto &t : d.t) {
                    V a = ls(d.p[t[0]]), b = ls(d.p[t[1]]), c = ls(d.p[t[2]]);
                    tri(a, b, c, S, S, [&](int x, int y, double w0, double w1, double w2) {
                        float z = a.z * w0 + b.z * w1 + c.z * w2;
                        float &o = sm[y * S + x];
                        if (z > o) o = z;
                    });
                }
        int X = W * SS, Y = H * SS;
        std::vector<float> zb(X * Y, 1e9);
        std::vector<V> cb(X * Y);
        for (int i = 0; i < X * Y; i++) cb[i] = V{.34, .36, .39} * (1.15 - .4 * (i / X) / Y);
        // Pixels per unit at depth 1: Y = 1200, size = 2 and dist = 4 give 2400, so at depth 4 a
        // unit spans 600 pixels and 2 units fill the height.
        double k = Y / w.size * w.dist;
        auto pr = [&](V p) {
            p = p - eye;
            double z = dot(p, f);
            return V{X * .5 + dot(p, r) / z * k, Y * .5 - dot(p, u) / z * k, z};
        };
        // A band writes just its own rows of zb and cb, so the threads need no lock.
        parallel(8, [&](size_t band) {
            int b0 = Y * band / 8, b1 = Y * (band + 1) / 8;
            for (auto &d : all)
                if (d.view < 0 || d.view == vi)
                    for (auto &t : d.t) {
                        V a = pr(d.p[t[0]]), b = pr(d.p[t[1]]), c = pr(d.p[t[2]]);
                        // Triangles are not clipped: one with a corner nearer than .05 is dropped
                        // whole, because projecting at a depth near or below zero gives no usable
                        // pixel.
                        if (a.z < .05 || b.z < .05 || c.z < .05) continue;
                        if (std::max(a.y, std::max(b.y, c.y)) < b0 || std::min(a.y, std::min(b.y, c.y)) >= b1) continue;
                        V g = norm(cross(d.p[t[1]] - d.p[t[0]], d.p[t[2]] - d.p[t[0]]));
                        bool back = dot(g, d.p[t[0]] - eye) > 0;
                        if (back && !d.both) continue;
                        tri(a, b, c, X, Y, [&](int x, int y, double w0, double w1, double w2) {
                            if (y < b0 || y >= b1) return;
                            // 1/z is linear on the screen, z is not. Halfway between depths 1 and
                            // 3, iz is .667 and z is 1.5; the weights .5 and .5 become .75 and
                            // .25, which are right for blending in space.
                            double iz = w0 / a.z + w1 / b.z + w2 / c.z;
                            float z = 1 / iz;
                            float &o = zb[y * X + x];
                            if (z >= o) return;
                            o = z;
                            w0 = w0 / a.z / iz;
                            w1 = w1 / b.z / iz;
                            w2 = w2 / c.z / iz;
                            V n = norm(d.n[t[0]] * w0 + d.n[t[1]] * w1 + d.n[t[2]] * w2), p = d.p[t[0]] * w0 + d.p[t[1]] * w1 + d.p[t[2]] * w2;
                            if (back) n = n * -1;
                            V al = d.tint;
                            if (d.paint) al = d.paint(d.a[t[0]] * w0 + d.a[t[1]] * w1 + d.a[t[2]] * w2);
                            else if (!d.c.empty()) al = al * (d.c[t[0]] * w0 + d.c[t[1]] * w1 + d.c[t[2]] * w2);
                            if (d.tex)
                                al = al * d.tex->at(d.uv[t[0]][0] * w0 + d.uv[t[1]][0] * w1 + d.uv[t[2]][0] * w2,
                                                    d.uv[t[0]][1] * w0 + d.uv[t[1]][1] * w1 + d.uv[t[2]][1] * w2);
                            // The small step along the normal and the .003 below keep a surface
                            // from shadowing itself. Nine taps soften the edge, and a tap outside
                            // the map counts as lit.
                            V s = ls(p + n * .002);
                            double sh = 0;
                            for (int j = 0; j < 9; j++) {
                                int sx = s.x + (j % 3 - 1) * 1.5, sy = s.y + (j / 3 - 1) * 1.5;
                                sh += sx < 0 || sy < 0 || sx >= S || sy >= S || sm[sy * S + sx] < s.z + .003;
                            }
                            sh /= 9;
                            double k1 = std::max(0., dot(n, l1)) * sh, k2 = std::max(0., dot(n, l2)), k3 = std::max(0., dot(n, l3));
                            V lit = V{1.05, 1.0, .94} * k1 + V{.55, .65, .8} * (k2 * .35) + V{.9, .9, 1.} * (k3 * .35) +
                                    V{.36, .35, .37} * (.75 + .25 * n.y);
                            V col = al * lit;
                            V hh = norm(l1 - norm(p - eye));
                            col = col + V{1, 1, 1} * (std::pow(std::max(0., dot(n, hh)), d.pow) * d.gloss * sh);
                            if (d.wire) {
                                // Weight times twice the area, divided by the opposite side, is
                                // the distance to that side in scene units. It is compared with
                                // px, the size of one sample at this depth, so wires keep their
                                // width on the screen.
                                double e0 = w0 * len(cross(d.p[t[1]] - d.p[t[0]], d.p[t[2]] - d.p[t[0]])) / len(d.p[t[1]] - d.p[t[2]]),
                                       e1 = w1 * len(cross(d.p[t[1]] - d.p[t[0]], d.p[t[2]] - d.p[t[0]])) / len(d.p[t[0]] - d.p[t[2]]),
                                       e2 = w2 * len(cross(d.p[t[1]] - d.p[t[0]], d.p[t[2]] - d.p[t[0]])) / len(d.p[t[1]] - d.p[t[0]]);
                                double px = z / k * 1.0;
                                if (std::min(e0, std::min(e1, e2)) < px) col = col * .45;
                            }
                            cb[y * X + x] = col;
                        });
                    }
        });
        for (int y = 0; y < H; y++)
            for (int x = 0; x < W; x++) {
                V c;
                for (int j = 0; j < SS * SS; j++) c = c + cb[(y * SS + j / SS) * X + x * SS + j % SS];
                c = c * (1. / (SS * SS));
                // The square root brightens for display after averaging in linear light: .25
                // becomes 127.
                for (int j = 0; j < 3; j++)
                    img[((size_t)y * W * N + vi * W + x) * 3 + j] = 255 * std::sqrt(clamp(j == 0 ? c.x : j == 1 ? c.y : c.z, 0, 1));
            }
    }
    std::ofstream o(file, std::ios::binary);
    o << "P6\n" << W * N << " " << H << "\n255\n";
    o.write((char *)img.data(), img.size());
}
