// The whole figure: half surface with its lines, weights, T pose, both sides.
#pragma once
#include "rig.h"
#include "gltf.h"
#include "uv.h"
#include "wear.h"
struct Tex {
    int w = 0, h = 0;
    std::vector<V> c;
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
struct Figure {
    Shape s;
    Rig rig;
    Mesh half;
    std::vector<double> arm;  // share of the arm per vertex of the left half
    std::vector<V> p, n, a;
    std::vector<Wts> w;
    std::vector<std::array<int, 3>> t;
    std::vector<uint32_t> m;
    size_t left = 0;  // a: point in the modelling pose
    std::vector<std::pair<Fn, std::function<bool(V)>>> lines;
    Fn f, L;
    size_t seam0 = 0;
    std::vector<Chart> charts;
    std::vector<std::array<double, 2>> uv;
    std::vector<int> chartOf;
    enum : uint32_t { COLLAR = 1u << 28, ARMHOLE = 1u << 29, CUT = 1u << 26 };
    Figure(bool male) : s(male), rig(s) {
        f = [this](V p) { return s.skin(p); };
        half = nets(f, {-.02, -.02, -.20}, {.74, 1.87, .18}, .0025);
        half.cut([](V p) { return p.x; }, f, 1);
        half.keep([](V p) { return p.x; });
        L = [this](V p) {  // wanted edge length: fine at eyes, mouth, nose, ears and fingers, growing by an eighth of the distance
            V h = s.inHead(p);
            double l = .0250;
            auto at = [&](double fine, double d) { l = std::min(l, fine + .12 * std::max(0., d)); };
            at(.0145, len(h) - .13);
            if (h.z > 0) at(.0088, len(h - V{.02, -.03, .08}) - .06);
            at(.0028, len(h - V{s.eyeX, 0, s.eyeZ + .012}) - .016);
            at(.0036, len(V{std::max(0., h.x - .024), h.y + .063, h.z - .085}) - .006);
            at(.0046, len(h - V{0, -.038, .09}) - .014);
            at(.0070, len(h - V{.075, -.012, -.015}) - .030);
            double u = rig.toArm(p).x;
            if (p.x > .2)
                at(lerp(lerp(.0200, .0092, sstep(s.wristU - .04, s.wristU + .05, u)),   .0064 * s.handS, sstep(.07, .11, (u - s.wristU) / s.handS)), 0);
            if (p.y < .3) at(lerp(lerp(.0118, .0080, sstep(.05, .08, p.z)), .0220, sstep(.09, .26, p.y)), 0);
            return l;
        };
        auto pin = [this](uint32_t b, V p) {
            if (b & 1) {
                p.x = 0;
                return p;
            }
            for (size_t i = 0; i < lines.size(); i++)
                if (b >> (i + 1) & 1) {
                    double d = lines[i].first(p);
                    V g = grad(lines[i].first, p);
                    double l = dot(g, g);
                    if (l > 1e-4) {
                        V st = g * (d / l);
                        if (len(st) < .01) p = p - st;
                    }
                }
            return p;
        };
        for (int i = 0; i < 4; i++) half.round(f, L, pin);
        auto line = [&](Fn g, std::function<bool(V)> in) {
            lines.push_back({g, in});
            half.cut(g, f, 2u << (lines.size() - 1), in);
        };
        auto hd = [this](V p) { return s.inHead({std::fabs(p.x), p.y, p.z}); };
        line([=](V p) { return s.eyeOpen(hd(p)); },
             [=](V p) {
                 V h = hd(p);
                 return h.z > .04 && std::fabs(h.y) < .02 && h.x > .01 && h.x < .06 && len(h - V{s.eyeX, 0, s.eyeZ}) > s.eyeR + .0002;
             });
        line(
            [=](V p) {
                V h = hd(p);
                                return h.y - s.mouthY(h.x);
            },
            [=](V p) {
                V h = hd(p);
                return h.z > .05 && std::fabs(h.y + .063) < .015 && h.x < .0255;
            });
        for (double y : {.2001, .2399, .2599, .8601, 1.0199, 1.0601}) line([=](V p) { return p.y - y; }, [=](V p) { return rig.armShare(p) < .3; });
        for (double x : {s.shoulder.x + s.wristU, s.shoulder.x + s.wristU - .0599})
            line([=](V p) { return rig.rest(p).x - x; }, [=](V p) { return rig.armShare(p) > .7; });
        seam0 = lines.size();
        auto zs = [=](double y) { return lerp(s.leg(std::min(y, .86))[1], lerp(-.012, -.022, sstep(1.1, 1.4, y)), sstep(.82, .98, y)); };
        line([=](V p) { return p.z - lerp(zs(p.y), s.shoulder.z, sstep(0, .5, rig.armShare(p))); },
             [=](V p) {
                 V l = rig.toArm(p);
                 double k = rig.armShare(p);
                 return p.x > .03 && (k < .05 ? p.y > .855 && p.y < s.eyeY - .12 : l.x < .10 || (l.y < 0 && l.x < s.wristU + .01));
             });  // side of the trunk, top of the shoulder, under the arm
        line([=](V p) { return p.z - s.leg(p.y)[1]; }, [=](V p) { return p.y > .195 && p.y < .866 && p.x < s.leg(p.y)[0]; });  // inner leg
        line(
            [=](V p) {
                V l = rig.toArm(p) * (1 / s.handS);
                return l.y - lerp(-.001, -.0155, sstep(.036, .048, l.z));
            },
            [=](V p) { return rig.toArm(p).x > s.wristU - .01 && rig.armShare(p) > .9; });                                    // round the hand
        line([=](V p) { return p.y - .009; }, [=](V p) { return p.y < .03; });                                                // sole
        line([=](V p) { return p.x - s.leg(p.y)[0]; }, [=](V p) { return p.y < .21 && p.y > .006 && p.z < s.leg(p.y)[1]; });  // heel
        for (int i = 0; i < 6; i++) half.round(f, L, pin, i < 5 ? .6 : .3);
        fit();
        build();
    }
    void fit() {  // share of the arm: the one that keeps the skin on the modelled surface when the arm hangs, is half raised, is level
        size_t n = half.p.size();
        arm.resize(n);
        const int K = 20;
        std::vector<std::array<float, K + 1>> E(n);
        std::vector<char> free(n, 0);
        std::vector<double> ang{0, .45, 1.10, 1.38}, wt{.8, 1, .9, 1};
        std::vector<Shape> sh(4, s);
        for (int i = 0; i < 4; i++) sh[i].armDown = ang[i];
        parallel(n, [&](size_t i) {
            V p = half.p[i];
            arm[i] = rig.armShare(p);
            V l = rig.toArm(p);
            free[i] = p.y > 1.15 && l.x > -.13 && l.x < .20 && len(l) < .24;
            if (!free[i]) return;
            for (int k = 0; k <= K; k++) {
                double e = 0, w = (double)k / K;
                for (int j = 0; j < 4; j++) {
                    V q = rig.swing(p, w, ang[j]);
                    double d = clamp(sh[j].skin(q), -.02, .02);
                    e += wt[j] * d * d * (d < 0 ? 1.5 : 1);
                }
                E[i][k] = e * 1e6;
            }
        });
        for (int it = 0; it < 120; it++) {
            auto a = arm;
            parallel(n, [&](size_t i) {
                if (!free[i]) return;
                double m = 0, c = 0;
                for (int v : half.ring(i)) {
                    double g = 1 / (len(half.p[v] - half.p[i]) + .004);
                    m += arm[v] * g;
                    c += g;
                }
                m /= c;
                V l = rig.toArm(half.p[i]);
                double R = s.arm(l.x)[3], lo = .95 * sstep(-.01, .09, l.x) * (1 - sstep(1.20, 1.60, std::sqrt(l.y * l.y + l.z * l.z) / R)),
                       best = 1e9, bw = 1;
                for (int k = 0; k <= K; k++) {
                    double w = (double)k / K;
                    if (w < lo) continue;
                    double e = E[i][k] + 8000 * (w - m) * (w - m);
                    if (e < best) {
                        best = e;
                        bw = w;
                    }
                }
                a[i] = lerp(arm[i], bw, .7);
            });
            arm = a;
        }
        for (int it = 0; it < 3; it++) {
            auto a = arm;
            for (size_t i = 0; i < n; i++)
                if (free[i]) {
                    double m = 0;
                    auto r = half.ring(i);
                    for (int v : r) m += arm[v];
                    a[i] = .5 * arm[i] + .5 * m / r.size();
                }
            arm = a;
        }
    }
    static Wts blend(const Wts &x, const Wts &y, double t) {
        std::map<int, double> o;
        for (auto &q : x) o[q.first] += q.second * (1 - t);
        for (auto &q : y) o[q.first] += q.second * t;
        Wts w(o.begin(), o.end());
        std::sort(w.begin(), w.end(), [](auto &a, auto &b) { return a.second > b.second; });
        if (w.size() > 4) w.resize(4);
        double s = 0;
        for (auto &q : w) s += q.second;
        for (auto &q : w) q.second /= s;
        return w;
    }
    // straight cuts in the T pose, for borders that lie across the shoulder or the face; d: signed value per vertex
    void cutRest(Mesh &h, const Fn &s, std::function<bool(V)> in, uint32_t bit = 0) {
        std::vector<double> d(h.p.size());
        for (size_t v = 0; v < d.size(); v++) d[v] = s(h.p[v]);
        for (size_t v = 0; v < d.size(); v++)
            if (in(h.p[v]) && std::fabs(d[v]) < .006 && !(h.m[v] & ~(1u | 1u << 27))) {
                double e = 9;
                for (int x : h.ring(v)) e = std::min(e, len(h.p[x] - h.p[v]));
                if (std::fabs(d[v]) > e * .30) continue;
                V g = grad(s, h.p[v]);
                if (h.m[v] & 1) g.x = 0;
                V t = g - n[v] * dot(n[v], g);
                double l = dot(t, g);
                if (l < .3) continue;
                h.p[v] = h.p[v] - t * (d[v] / l);
                d[v] = 0;
                h.m[v] |= bit | CUT;
            }
        split(h, d, in, bit | CUT);
    }
    void split(Mesh &h, std::vector<double> &d, std::function<bool(V)> in, uint32_t bit) {
        for (auto &e : h.edges()) {
            int x = e.first, y = e.second;
            if (d[x] * d[y] >= 0 || !(in(h.p[x]) && in(h.p[y]))) continue;
            double t = d[x] / (d[x] - d[y]);
            h.split(x, y, mix(h.p[x], h.p[y], t), (h.m[x] & h.m[y]) | bit);
            d.push_back(0);
            a.push_back(mix(a[x], a[y], t));
            n.push_back(norm(mix(n[x], n[y], t)));
            w.push_back(blend(w[x], w[y], t));
        }
    }
    bool ear(V p) const {
        V h = s.inHead(p);
        return std::fabs(h.x) > .060 && len(V{0, h.y + .012, h.z + .013}) < .036;
    }
    void build() {
        size_t k = half.p.size();
        Mesh h = half;
        a = half.p;
        n.resize(k);
        w.resize(k);
        parallel(k, [&](size_t i) {
            V q = half.p[i];
            w[i] = rig.weights(q, arm[i]);
            h.p[i] = rig.rest(q, arm[i]);
            V g = norm(grad(f, q, clamp((ear(q) ? .40 : .75) * L(q), .0010, .006)));
            n[i] = rotz(g, -std::arg(Rig::blend(arm[i], s.armDown)));
            if (h.m[i] & 1) {
                h.p[i].x = 0;
                n[i].x = 0;
                n[i] = norm(n[i]);
            }
        });
        for (int it = 0; it < 2; it++) {
            auto o = n;
            parallel(k, [&](size_t i) {
                V q;
                auto r = h.ring(i);
                for (int v : r) q = q + o[v];
                n[i] = norm(o[i] * (ear(a[i]) ? 4 : 1.2) + q * (1. / r.size()));
                if (h.m[i] & 1) {
                    n[i].x = 0;
                    n[i] = norm(n[i]);
                }
            });
        }
        auto Y = [](double y) { return [=](V p) { return p.y - y; }; };
        auto X = [](double x) { return [=](V p) { return p.x - x; }; };
        double e = s.eyeY;
        for (double y : {.0380, .0400}) cutRest(h, Y(y), [](V p) { return p.y < .07; });
        cutRest(h, Y(1.4399), [](V p) { return p.x < .205; });
        cutRest(h, [](V p) { return p.x - Wear::armhole(p.y); }, [](V p) { return p.y > 1.20 && p.y < 1.50 && p.x < .23; });
        cutRest(
            h, Y(1.4999), [](V p) { return p.x < .16; }, COLLAR);
        for (double x : {.0601}) cutRest(h, X(x), [](V p) { return p.y > 1.4398 && p.y < 1.50; });
        cutRest(h, Y(s.male ? 1.4101 : 1.4601), [](V p) { return p.x < .085; });
        for (double x : {s.male ? .2501 : .2301, s.male ? .3299 : .3099}) cutRest(h, X(x), [](V) { return true; });
        for (double y : {e - .013, e + .016}) cutRest(h, Y(y), [=](V p) { return p.x < .060 && p.z > .03; });
        cutRest(h, X(.054), [=](V p) { return p.z > .02 && p.y > e - .0131 && p.y < e + .0161; });
        {  // where the arm takes over from the trunk: a clean armhole
            std::vector<double> d(h.p.size(), -1);
            int ua = rig.at("upperarm_l");
            auto top = [&](const Wts &q, double &x) {
                double o = 0;
                x = 0;
                for (auto &y : q)
                    if (y.first == ua) x = y.second;
                    else o = std::max(o, y.second);
                return o;
            };
            auto tie = [&](Wts &q, double by = -.0004) {
                double x, o = top(q, x), r = o / (1 - x), t = r / (1 + r) + by;
                for (auto &y : q) y.second *= y.first == ua ? t / x : (1 - t) / (1 - x);
            };  // arm a hair below the strongest bone of the trunk
            for (size_t v = 0; v < d.size(); v++) {
                double x, o = top(w[v], x);
                d[v] = h.p[v].x < .30 && h.p[v].y > 1.2 ? x - o : h.p[v].x > .2 ? 1 : -1;
                if (std::fabs(d[v]) < .10 && x > 0) {
                    tie(w[v]);
                    d[v] = 0;
                    h.m[v] |= ARMHOLE;
                }
            }
            size_t k0 = h.p.size();
            split(
                h, d, [](V) { return true; }, ARMHOLE);
            for (size_t v = k0; v < h.p.size(); v++) tie(w[v]);
            for (size_t v = 0; v < h.p.size(); v++) {  // the armband's zone belongs to the arm all round
                double x, o = top(w[v], x);
                if (h.p[v].x > .2295 && h.p[v].x < .32 && h.p[v].y > 1.2 && x > .05 && x <= o) tie(w[v], .0004);
            }
        }
        for (auto &x : h.t)
            if (x[0] >= 0 && (h.m[x[0]] & h.m[x[1]] & h.m[x[2]] & ARMHOLE)) {
                int best = x[0], bn = 99;
                for (int v : x) {
                    int c = 0;
                    for (int y : h.ring(v)) c += (h.m[y] & ARMHOLE) != 0;
                    if (c < bn) {
                        bn = c;
                        best = v;
                    }
                }
                h.m[best] &= ~ARMHOLE;
            }  // no islands
        for (auto &q : w) std::sort(q.begin(), q.end(), [](auto &a, auto &b) { return a.second > b.second; });
        h.link();
        lay(h);
        // both sides, a vertex per chart
        auto mir = [&](int b) {
            std::string x = rig.b[b].name;
            size_t l = x.size();
            if (l > 2 && x[l - 2] == '_' && x[l - 1] == 'l') {
                x[l - 1] = 'r';
                return rig.at(x);
            }
            return b;
        };
        std::vector<V> P, N, A;
        std::vector<Wts> Q;
        V FL{-1, 1, 1};
        for (int side = 0; side < 2; side++)
            for (auto &c : charts) {
                std::vector<int> o(c.v.size());
                for (size_t i = 0; i < c.v.size(); i++) {
                    int v = c.v[i];
                    bool on = h.m[v] & 1;
                    if (side && c.mid[i]) {
                        o[i] = c.id[i];
                        continue;
                    }
                    Cx z = side && c.whole ? Cx(2 * c.cx - c.uv[i].real(), c.uv[i].imag()) : c.uv[i];
                    o[i] = P.size();
                    chartOf.push_back(&c - &charts[0]);
                    if (!side) c.id.push_back(o[i]);
                    P.push_back(side ? h.p[v] * FL : h.p[v]);
                    N.push_back(side ? n[v] * FL : n[v]);
                    A.push_back(side ? a[v] * FL : a[v]);
                    uv.push_back({z.real(), z.imag()});
                    Wts q;
                    if (on) {
                        for (auto x : w[v]) {
                            int b = mir(x.first);
                            if (b == x.first) q.push_back(x);
                            else {
                                q.push_back({x.first, x.second / 2});
                                q.push_back({b, x.second / 2});
                            }
                        }
                        q = blend(q, q, 0);
                    } else {
                        q = w[v];
                        if (side)
                            for (auto &y : q) y.first = mir(y.first);
                    }
                    Q.push_back(q);
                }
                for (auto &x : c.t) t.push_back(side ? std::array<int, 3>{o[x[0]], o[x[2]], o[x[1]]} : std::array<int, 3>{o[x[0]], o[x[1]], o[x[2]]});
            }
        p = P;
        n = N;
        a = A;
        w = Q;
        m.assign(p.size(), 0);
    }
    void lay(const Mesh &h) {
        uint32_t seam = COLLAR | ARMHOLE;
        for (size_t i = seam0; i < lines.size(); i++) seam |= 2u << i;
        for (int i : {2, 5, 8}) seam |= 2u << i;  // ankle, hip and wrist rings
        std::vector<int> id(h.t.size(), -1);
        for (size_t s0 = 0; s0 < h.t.size(); s0++)
            if (h.t[s0][0] >= 0 && id[s0] < 0) {
                Chart c;
                std::vector<int> st{(int)s0}, tr;
                id[s0] = charts.size();
                while (!st.empty()) {
                    int x = st.back();
                    st.pop_back();
                    tr.push_back(x);
                    for (int k = 0; k < 3; k++) {
                        int u = h.t[x][k], v = h.t[x][(k + 1) % 3];
                        if (h.m[u] & h.m[v] & seam) continue;
                        for (int y : h.around(u, v))
                            if (id[y] < 0) {
                                id[y] = charts.size();
                                st.push_back(y);
                            }
                    }
                }
                std::vector<int> up(tr.size() * 3);
                for (size_t i = 0; i < up.size(); i++) up[i] = i;
                std::function<int(int)> root = [&](int i) {
                    while (up[i] != i) i = up[i] = up[up[i]];
                    return i;
                };  // corners that stay together
                std::map<int, int> pos;
                for (size_t i = 0; i < tr.size(); i++) pos[tr[i]] = i;
                auto corner = [&](int i, int v) {
                    auto &x = h.t[tr[i]];
                    return i * 3 + (x[0] == v ? 0 : x[1] == v ? 1 : 2);
                };
                for (size_t i = 0; i < tr.size(); i++)
                    for (int k = 0; k < 3; k++) {
                        int u = h.t[tr[i]][k], v = h.t[tr[i]][(k + 1) % 3];
                        if (h.m[u] & h.m[v] & seam) continue;
                        for (int y : h.around(u, v)) {
                            int j = pos[y];
                            up[root(corner(i, u))] = root(corner(j, u));
                            up[root(corner(i, v))] = root(corner(j, v));
                        }
                    }
                std::map<int, int> loc;
                V mean;
                for (size_t i = 0; i < tr.size(); i++) {
                    std::array<int, 3> q;
                    for (int k = 0; k < 3; k++) {
                        int v = h.t[tr[i]][k], r = root(i * 3 + k);
                        auto f = loc.find(r);
                        if (f == loc.end()) {
                            f = loc.emplace(r, (int)c.v.size()).first;
                            c.v.push_back(v);
                            mean = mean + h.p[v];
                        }
                        q[k] = f->second;
                    }
                    c.t.push_back(q);
                }
                mean = mean * (1. / c.v.size());
                c.head = mean.y > 1.5;
                for (int v : c.v) {
                    bool md = (h.m[v] & 1) && mean.y > .9 && (!c.head || h.p[v].z > -.01 || h.p[v].y > s.eyeY + .113);
                    c.mid.push_back(md);
                    c.whole |= md;
                }
                charts.push_back(c);
            }
        std::vector<int> bad(charts.size());
        parallel(charts.size(), [&](size_t i) { bad[i] = flatten(charts[i], a); });
        std::vector<int> ord(charts.size());
        for (size_t i = 0; i < charts.size(); i++) {
            Chart &c = charts[i];
            ord[i] = i;
            double k = c.head ? 1.6 : 1;
            if (c.whole) {
            } else {  // longest side upright
                Cx m = 0, q = 0;
                for (auto &z : c.uv) m += z;
                m /= (double)c.uv.size();
                for (auto &z : c.uv) q += (z - m) * (z - m);
                Cx r = std::conj(std::sqrt(q / std::abs(q))) * Cx(0, 1);
                for (auto &z : c.uv) z = (z - m) * r;
            }
            double x0 = 1e9, x1 = -1e9, y0 = 1e9, y1 = -1e9;
            for (auto &z : c.uv) {
                z *= k;
                x0 = std::min(x0, z.real());
                x1 = std::max(x1, z.real());
                y0 = std::min(y0, z.imag());
                y1 = std::max(y1, z.imag());
            }
            if (c.whole) {
                x1 = std::max(x1, -x0);
                x0 = -x1;
            }
            c.w = x1 - x0 + .012;
            c.h = y1 - y0 + .012;
            for (auto &z : c.uv) z -= Cx(x0 - .006, y0 - .006);
            c.cx = c.w / 2;
        }
        std::sort(ord.begin(), ord.end(), [&](int x, int y) { return charts[x].h > charts[y].h; });
        double best = 1e9, W = 1;
        for (int pass = 0; pass < 2; pass++)
            for (double w = .9; w < 2.2; w += .01) {
                if (pass && w != W) continue;  // shelves, with a second row where there is room above a low chart
                std::vector<double> top(400, 0);
                double H = 0;
                bool ok = true;
                for (int i : ord) {
                    Chart &c = charts[i];
                    int n = std::ceil(c.w / .01), lim = w / .01, bx = -1;
                    double by = 1e9;
                    for (int x = 0; x + n <= lim; x++) {
                        double y = 0;
                        for (int k = 0; k < n; k++) y = std::max(y, top[x + k]);
                        if (y < by - 1e-9) {
                            by = y;
                            bx = x;
                        }
                    }
                    if (bx < 0) {
                        ok = false;
                        break;
                    }
                    for (int k = 0; k < n; k++) top[bx + k] = by + c.h;
                    if (pass) {
                        c.x = bx * .01;
                        c.y = by;
                    }
                    H = std::max(H, by + c.h);
                }
                if (ok && !pass && std::max(w, H) < best) {
                    best = std::max(w, H);
                    W = w;
                }
            }
        size = best;
        for (auto &c : charts) {
            for (auto &z : c.uv) z = Cx((z.real() + c.x) / size, (z.imag() + c.y) / size);
            c.cx = (c.cx + c.x) / size;
        }
    }
    double size = 1;  // metres of skin across the texture
    template <class C>
    Tex bake(int S, C color) const { // color(modelled point, u, v)
        return bakeTriangles(S, [&](const std::array<int, 3> &x, const double *w, double u, double v) {
            return color(a[x[0]] * w[0] + a[x[1]] * w[1] + a[x[2]] * w[2], u, v);
        });
    }
    // What the mesh is too coarse for: lids, lips, ears.
    Tex normals(int size) const {
        return bakeTriangles(size, [&](const std::array<int, 3> &t, const double *w, double, double) {
            V at = a[t[0]] * w[0] + a[t[1]] * w[1] + a[t[2]] * w[2], left{std::fabs(at.x), at.y, at.z};
            V fine = rotz(norm(grad(f, left, .0008)), -std::arg(Rig::blend(rig.armShare(left), s.armDown)));
            if (at.x < 0) fine.x = -fine.x;
            return normalColor(t, p, norm(n[t[0]] * w[0] + n[t[1]] * w[1] + n[t[2]] * w[2]), fine);
        });
    }
    // As normal maps store it: `fine` seen from the surface whose normal is `coarse`.
    V normalColor(const std::array<int, 3> &t, const std::vector<V> &places, V coarse, V fine) const {
        V e1 = places[t[1]] - places[t[0]], e2 = places[t[2]] - places[t[0]];
        double u1 = uv[t[1]][0] - uv[t[0]][0], u2 = uv[t[2]][0] - uv[t[0]][0], v1 = uv[t[1]][1] - uv[t[0]][1], v2 = uv[t[2]][1] - uv[t[0]][1];
        double area = u1 * v2 - u2 * v1;
        if (std::fabs(area) < 1e-12) return {.5, .5, 1};
        V right = (e1 * v2 - e2 * v1) * (1 / area), up = (e2 * u1 - e1 * u2) * (1 / area);
        right = norm(right - coarse * dot(right, coarse));
        up = norm(up - coarse * dot(up, coarse));
        V m = norm(V{dot(fine, right), dot(fine, up), std::max(dot(fine, coarse), .2)});
        return {.5 + .5 * m.x, .5 + .5 * m.y, .5 + .5 * m.z};
    }
    template <class C>
    Tex bakeTriangles(int S, C color) const { // color(triangle, shares of its corners, u, v)
        Tex t;
        t.w = t.h = S;
        t.c.assign((size_t)S * S, V{-1, 0, 0});
        std::vector<V> &c = t.c;
        parallel(8, [&](size_t band) {
            int b0 = S * band / 8, b1 = S * (band + 1) / 8;
            for (auto &x : this->t) {
                V q[3];
                for (int k = 0; k < 3; k++) q[k] = {uv[x[k]][0] * S, uv[x[k]][1] * S, 0};
                double lo = std::min(q[0].y, std::min(q[1].y, q[2].y)), hi = std::max(q[0].y, std::max(q[1].y, q[2].y));
                if (hi < b0 - 2 || lo > b1 + 2) continue;
                double A = (q[1].x - q[0].x) * (q[2].y - q[0].y) - (q[2].x - q[0].x) * (q[1].y - q[0].y);
                if (std::fabs(A) < 1e-9) continue;
                double L0 = std::min(q[0].x, std::min(q[1].x, q[2].x)), L1 = std::max(q[0].x, std::max(q[1].x, q[2].x));
                for (int py = std::max<int>(b0, lo - 1); py < std::min<int>(b1, hi + 2); py++)
                    for (int px = std::max<int>(0, L0 - 1); px < std::min<int>(S, L1 + 2); px++) {
                        double X = px + .5, Y = py + .5, w0 = ((q[1].x - X) * (q[2].y - Y) - (q[2].x - X) * (q[1].y - Y)) / A,
                               w1 = ((q[2].x - X) * (q[0].y - Y) - (q[0].x - X) * (q[2].y - Y)) / A, w2 = 1 - w0 - w1,
                               e = std::min(w0, std::min(w1, w2));
                        bool in = e >= 0;
                        V &o = c[(size_t)py * S + px];
                        if (e * std::sqrt(std::fabs(A)) < -1.5 || (!in && o.x >= 0) || (in && o.x > 1.5)) continue;
                        double shares[3] = {w0, w1, w2};
                        V col = color(x, shares, X / S, Y / S);
                        o = in ? col + V{2, 0, 0} : col;
                    }
            }
        });
        for (auto &v : c)
            if (v.x > 1.5) v.x -= 2;
        for (int it = 0; it < 6; it++) {
            auto o = c;
            parallel(S, [&](size_t y) {
                for (int x = 0; x < S; x++)
                    if (o[y * S + x].x < 0) {
                        V s;
                        int n = 0;
                        for (int k = 0; k < 9; k++) {
                            int X = x + k % 3 - 1, Y = (int)y + k / 3 - 1;
                            if (X < 0 || Y < 0 || X >= S || Y >= S || o[(size_t)Y * S + X].x < 0) continue;
                            s = s + o[(size_t)Y * S + X];
                            n++;
                        }
                        if (n) c[y * S + x] = s * (1. / n);
                    }
            });
        }
        for (auto &v : c)
            if (v.x < 0) v = {.78, .57, .45};
        return t;
    }
    // How far trousers, jacket and vest stand off the skin at each corner.
    static constexpr double LOOSEST = .064;
    // Legs that touch here part in other poses: each keeps its half of the gap.
    double betweenLegs(V at, V out) const {
        if (at.y > .87 || at.y < .55 || at.z < -.05 || std::fabs(at.x) > .09) return LOOSEST;
        double t = .004;
        while (t < 2 * LOOSEST) {
            double free = f(at + out * t);
            if (free < .0005) break;
            t += free;
        }
        return t / 2;
    }
    std::vector<std::array<double, 4>> looseness() const
    {
        Wear wear(s);
        std::vector<std::array<double, 4>> out(p.size());
        parallel(p.size(), [&](size_t i) {
            if (a[i].y > 1.56) return;
            V out_ = norm(grad(f, a[i], .004));
            auto gap = [&](double (Wear::*solid)(V) const) {
                double d = 0;
                for (int step = 0; step < 40 && d < LOOSEST; step++) {
                    double in = -(wear.*solid)(a[i] + out_ * d);
                    if (in < .0002) break;
                    d += in * .8;
                }
                return std::min(d, LOOSEST) / LOOSEST;
            };
            double trousers = std::min(gap(&Wear::trousers), betweenLegs(a[i], out_) / LOOSEST), jacket = gap(&Wear::jacket), vest = gap(&Wear::vest);
            out[i] = {trousers, jacket, vest, 0};
        });
        return out;
    }
    double hollow(V q) const {
        V p = project(f, q, 2), g = norm(grad(f, p));
        double o = 0, w = 1;
        for (int i = 1; i <= 4; i++) {
            double d = .0022 * i * i;
            o += w * std::max(0., d - f(p + g * d)) / d;
            w *= .6;
        }
        return clamp(1 - .38 * o, .45, 1);
    }
    Tex texture(int S) const {
        Tex ao = bake(S / 4, [&](V q, double, double) {
            double k = hollow(q);
            return V{k, k, k};
        });
        return bake(S, [&](V q, double u, double v) {
            V c = s.paint(q);
            V h = s.inHead({std::fabs(q.x), q.y, q.z});
            double k = lerp(1, ao.at(u, v).x,
                            q.y > s.eyeY - .13 && h.x < .1 ? .7 * sstep(.012, .024, len(V{h.x - s.eyeX, h.y * 1.5, 0}) + (h.z < 0)) *
                                                                 (1 - .7 * std::exp(-std::pow(len(V{h.x * .5, h.y + .066, 0}) / .016, 4)) * (h.z > 0))
                                                           : .4);
            return V{c.x * lerp(k, 1, .35), c.y * k, c.z * k};
        });
    }  // a little of the hollows' shade baked in
    void balls(std::vector<V> &P, std::vector<V> &N, std::vector<std::array<double, 2>> &U,
               std::vector<std::array<int, 3>> &T) const {  // both eyeballs, iris in the middle of the picture
        int R = 10, C = 16; // the back is never seen
        for (int e = 0; e < 2; e++) {
            int b = P.size();
            for (int i = 0; i <= R; i++)
                for (int j = 0; j <= C; j++) {
                    double th = 2.2 * std::pow((double)i / R, 1.1), ph = 2 * M_PI * j / C;
                    V q{sin(th) * cos(ph), sin(th) * sin(ph), cos(th)};
                    P.push_back(s.eye(e ? -1 : 1) + q * s.ball());
                    N.push_back(q);
                    double k = q.z < 0 ? 1 / std::max(.3, sin(th)) : 1;
                    U.push_back({.5 + q.x * k * .435, .5 + q.y * k * .435});
                }
            for (int i = 0; i < R; i++)
                for (int j = 0; j < C; j++) {
                    int x = b + i * (C + 1) + j, y = x + C + 1;
                    if (i) T.push_back({x, y + 1, x + 1});
                    T.push_back({x, y, y + 1});
                }
        }
    }
    // eyebrows: a thin raised strip on the skin, following the brow line
    void brows(std::vector<V> &P, std::vector<V> &N, std::vector<std::array<int, 3>> &T) const {
        const int C = 18, R = 5;
        for (int side = 0; side < 2; side++) {
            int b = P.size();
            for (int i = 0; i <= C; i++)
                for (int j = 0; j < R; j++) {
                    double x = lerp(.0105, .0535, (double)i / C), lo = .005, hi = .045, best = 9, yc = 0;
                    for (double y = lo; y < hi; y += .0002) {
                        double d = s.browDist({x, y, .08});
                        if (d < best) {
                            best = d;
                            yc = y;
                        }
                    }
                    double w = std::max(.0003, -best), v = (j - 2) / 2., y = yc + v * w * 1.05;  // row across the brow
                    V p{x * s.headS, s.eyeY + y * s.headS, .14};
                    for (int k = 0; k < 60; k++) p.z -= std::max(f(p) * .7, 1e-5);
                    V g = norm(grad(f, p, 1e-3));
                    p = p + g * ((1 - v * v) * .0013 - .0003);
                    V X{side ? -1. : 1., 1, 1};
                    P.push_back(p * X);
                    N.push_back(norm(g + V{0, v * .7, 0}) * X);
                }
            for (int i = 0; i < C; i++)
                for (int j = 0; j + 1 < R; j++) {
                    int a = b + i * R + j, c = a + R;
                    if (!side) {
                        T.push_back({a, c, c + 1});
                        T.push_back({a, c + 1, a + 1});
                    } else {
                        T.push_back({a, c + 1, c});
                        T.push_back({a, a + 1, c + 1});
                    }
                }
        }
    }
};
