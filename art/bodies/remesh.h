// Surface of a signed distance field as an even triangle mesh: nets, cuts along level lines, remeshing with a size field.
#pragma once
#include "solid.h"
#include <cstdint>
#include <functional>
#include <thread>
#include <unordered_map>
typedef std::function<double(V)> Fn;
template <class F>
void parallel(size_t n, F f) {
    int T = 8;
    std::vector<std::thread> th;
    for (int k = 0; k < T; k++)
        th.emplace_back([=] {
            for (size_t i = n * k / T; i < n * (k + 1) / T; i++) f(i);
        });
    for (auto &t : th) t.join();
}
inline V grad(const Fn &f, V p, double e = 2e-4) {
    return V{f(p + V{e, 0, 0}) - f(p - V{e, 0, 0}), f(p + V{0, e, 0}) - f(p - V{0, e, 0}), f(p + V{0, 0, e}) - f(p - V{0, 0, e})} * (.5 / e);
}
inline V project(const Fn &f, V p, int n = 4) {
    for (int i = 0; i < n; i++) {
        V g = grad(f, p);
        double d = f(p), l = dot(g, g);
        if (l < 1e-4) break;
        V s = g * (d / l);
        double q = len(s);
        if (q > .004) s = s * (.004 / q);
        p = p - s;
        if (q < 1e-6) break;
    }
    return p;
}

struct Mesh {
    std::vector<V> p;
    std::vector<uint32_t> m;
    std::vector<std::array<int, 3>> t;
    std::vector<std::vector<int>> vt;
    void link() {
        vt.assign(p.size(), {});
        for (size_t i = 0; i < t.size(); i++)
            if (t[i][0] >= 0)
                for (int v : t[i]) vt[v].push_back(i);
    }
    void pack() {
        std::vector<int> id(p.size(), -1);
        std::vector<V> q;
        std::vector<uint32_t> qm;
        std::vector<std::array<int, 3>> nt;
        for (auto &x : t)
            if (x[0] >= 0) {
                std::array<int, 3> y;
                for (int k = 0; k < 3; k++) {
                    int &i = id[x[k]];
                    if (i < 0) {
                        i = q.size();
                        q.push_back(p[x[k]]);
                        qm.push_back(m[x[k]]);
                    }
                    y[k] = i;
                }
                nt.push_back(y);
            }
        p = q;
        m = qm;
        t = nt;
        link();
    }
    bool has(int tr, int v) const { return t[tr][0] == v || t[tr][1] == v || t[tr][2] == v; }
    int opposite(int tr, int a, int b) const {
        for (int v : t[tr])
            if (v != a && v != b) return v;
        return -1;
    }
    std::vector<int> around(int a, int b) const {
        std::vector<int> r;
        for (int x : vt[a])
            if (has(x, b)) r.push_back(x);
        return r;
    }
    std::vector<int> ring(int v) const {
        std::vector<int> r;
        for (int x : vt[v])
            for (int w : t[x])
                if (w != v && std::find(r.begin(), r.end(), w) == r.end()) r.push_back(w);
        return r;
    }
    std::vector<std::pair<int, int>> edges() const {
        std::vector<std::pair<int, int>> e;
        for (auto &x : t)
            if (x[0] >= 0)
                for (int k = 0; k < 3; k++) {
                    int a = x[k], b = x[(k + 1) % 3];
                    e.push_back(a < b ? std::make_pair(a, b) : std::make_pair(b, a));
                }
        std::sort(e.begin(), e.end());
        e.erase(std::unique(e.begin(), e.end()), e.end());
        return e;
    }
    int split(int a, int b, V at, uint32_t mask) {
        int n = p.size();
        p.push_back(at);
        m.push_back(mask);
        vt.push_back({});
        for (int x : around(a, b)) {
            std::array<int, 3> o = t[x], q = o;
            for (int &v : t[x])
                if (v == b) v = n;
            for (int &v : q)
                if (v == a) v = n;
            int y = t.size();
            t.push_back(q);
            auto &vb = vt[b];
            *std::find(vb.begin(), vb.end(), x) = y;
            vt[opposite(x, a, n)].push_back(y);
            vt[n].push_back(x);
            vt[n].push_back(y);
        }
        return n;
    }
    V normal(const std::array<int, 3> &x) const { return cross(p[x[1]] - p[x[0]], p[x[2]] - p[x[0]]); }
    bool collapse(int v, int w, double maxLen) {  // v goes into w
        if (m[v] & ~m[w]) return false;           // would leave a line
        auto ab = around(v, w);
        auto rv = ring(v), rw = ring(w);
        int common = 0;
        for (int a : rv)
            if (std::find(rw.begin(), rw.end(), a) != rw.end()) common++;
        if (common != (int)ab.size()) return false;
        for (int a : rv) {
            if (a != w && len(p[a] - p[w]) > maxLen) return false;
            if (a != w && (m[a] & m[w] & ~m[v]) && std::find(rw.begin(), rw.end(), a) == rw.end()) return false;
        }
        for (int x : vt[v])
            if (!has(x, w)) {
                auto y = t[x];
                V n0 = norm(normal(y));
                for (int &k : y)
                    if (k == v) k = w;
                V n1 = normal(y);
                if (dot(n0, norm(n1)) < .4) return false;
            }
        for (int x : vt[v]) {
            if (has(x, w)) {
                for (int k : t[x])
                    if (k != v) {
                        auto &l = vt[k];
                        l.erase(std::find(l.begin(), l.end(), x));
                    }
                t[x] = {-1, -1, -1};
            } else {
                for (int &k : t[x])
                    if (k == v) k = w;
                vt[w].push_back(x);
            }
        }
        vt[v].clear();
        return true;
    }
    void cut(const Fn &s, const Fn &f, uint32_t bit, std::function<bool(V)> in = {}) {  // edges along s = 0
        auto near0 = [&](V q) {
            for (int i = 0; i < 6; i++) {
                double d = s(q);
                V g = grad(s, q), n = norm(grad(f, q));
                g = g - n * dot(g, n);
                double l = dot(g, g);
                if (l < 1e-3) break;
                V st = g * (d / l);
                if (len(st) > .02) break;
                q = project(f, q - st, 2);
            }
            return q;
        };
        std::vector<double> d(p.size());
        parallel(p.size(), [&](size_t i) { d[i] = s(p[i]); });
        std::vector<char> on(p.size(), 0);
        for (size_t v = 0; v < p.size(); v++)
            if (!vt[v].empty() && (!in || in(p[v]))) {
                double e = 9;
                for (int a : ring(v)) e = std::min(e, len(p[a] - p[v]));
                if (std::fabs(d[v]) > e * .3) continue;
                if (m[v]) {
                    if (std::fabs(d[v]) < 1e-5) {
                        on[v] = 1;
                        m[v] |= bit;
                        d[v] = 0;
                    }
                    continue;
                }
                V q = near0(p[v]);
                if (len(q - p[v]) < e * .45) {
                    p[v] = q;
                    on[v] = 1;
                }
            }
        for (size_t v = 0; v < p.size(); v++)
            if (on[v]) {
                d[v] = 0;
                m[v] |= bit;
            }
        for (auto &e : edges()) {
            int a = e.first, b = e.second;
            if (d[a] * d[b] >= 0) continue;
            if (in && !(in(p[a]) && in(p[b]))) continue;
            V q = mix(p[a], p[b], d[a] / (d[a] - d[b]));
            uint32_t mm = m[a] & m[b];
            if (!mm) q = near0(q);
            split(a, b, q, mm | bit);
            d.push_back(0);
        }
        for (size_t v = 0; v < p.size(); v++)
            if ((m[v] & bit) && !vt[v].empty()) {
                int g = 0;
                for (int a : ring(v)) g += (m[a] & bit) != 0;
                if (g == 1) m[v] |= 1u << 27;
            }  // a free end stays where it is
    }
    void keep(const Fn &s) {
        for (auto &x : t)
            if (x[0] >= 0) {
                V c = (p[x[0]] + p[x[1]] + p[x[2]]) * (1 / 3.);
                if (s(c) < 0) x = {-1, -1, -1};
            }
        pack();
    }
    // one round of even remeshing; L: wanted edge length; pin(v mask bit, point): puts a point back on its line
    void round(const Fn &f, const Fn &L, const std::function<V(uint32_t, V)> &pin, double relax = .6) {
        for (int k = 0; k < 2; k++)
            for (auto &e : edges()) {
                int a = e.first, b = e.second;
                V c = (p[a] + p[b]) * .5;
                if (len(p[a] - p[b]) > L(c) * 1.4) split(a, b, c, m[a] & m[b]);
            }
        for (int k = 0; k < 2; k++)
            for (auto &e : edges()) {
                int a = e.first, b = e.second;
                if (vt[a].empty() || vt[b].empty() || around(a, b).empty()) continue;
                double l = L((p[a] + p[b]) * .5);
                if (len(p[a] - p[b]) < l * .75)
                    if (!collapse(a, b, l * 1.4)) collapse(b, a, l * 1.4);
            }
        pack();
        for (auto &e : edges()) {
            int a = e.first, b = e.second;
            if (m[a] & m[b] & ~(1u << 27)) continue;
            auto ab = around(a, b);
            if (ab.size() != 2) continue;
            int c = opposite(ab[0], a, b), d = opposite(ab[1], a, b);
            if (c == d || (m[c] & m[d]) || !around(c, d).empty()) continue;
            auto val = [&](int v) { return (int)vt[v].size() - (m[v] & 1 ? 3 : 6); };
            auto sq = [](int x) { return x * x; };
            int now = sq(val(a)) + sq(val(b)) + sq(val(c)) + sq(val(d)), then = sq(val(a) - 1) + sq(val(b) - 1) + sq(val(c) + 1) + sq(val(d) + 1);
            if (then >= now) continue;
            auto x = t[ab[0]], y = x;
            for (int k = 0; k < 3; k++)
                if (x[k] == a && x[(k + 1) % 3] == b) {
                    x = {a, d, c};
                    y = {d, b, c};
                    goto ok;
                }
            x = {a, c, d};
            y = {c, b, d};
        ok:;
            V n0 = norm(normal(t[ab[0]])) + norm(normal(t[ab[1]]));
            n0 = norm(n0);
            if (dot(norm(normal(x)), n0) < .5 || dot(norm(normal(y)), n0) < .5) continue;
            auto drop = [&](int v, int tr) {
                auto &l = vt[v];
                l.erase(std::find(l.begin(), l.end(), tr));
            };
            drop(b, ab[0]);
            drop(a, ab[1]);
            t[ab[0]] = x;
            t[ab[1]] = y;  // ab0: a,d,c  ab1: d,b,c
            vt[d].push_back(ab[0]);
            vt[c].push_back(ab[1]);
        }
        std::vector<V> q = p;
        parallel(p.size(), [&](size_t v) {
            if (vt[v].empty()) return;
            uint32_t mm = m[v];
            if (mm & (mm - 1)) return;
            V c;
            double w = 0;
            for (int a : ring(v)) {
                if (mm && !(m[a] & mm)) continue;
                double g = 1 / L((p[a] + p[v]) * .5);
                g = len(p[a] - p[v]) * g * g;
                g = std::max(g, 1e-3);
                c = c + p[a] * g;
                w += g;
            }
            if (w == 0) return;
            V to = mix(p[v], c * (1 / w), relax);
            to = project(f, to, 3);
            if (mm)
                for (int i = 0; i < 3; i++) {
                    to = pin(mm, to);
                    if (!(mm & 1)) to = project(f, to, 1);
                    else {
                        V g = grad(f, to);
                        g.x = 0;
                        double l = dot(g, g);
                        if (l > 1e-4) to = to - g * (f(to) / l);
                    }
                }
            if (len(to - p[v]) < L(p[v]) * 1.5) q[v] = to;
        });
        p = q;
    }
};
inline Mesh nets(const Fn &f, V lo, V hi, double h) {  // surface nets, cells opened from coarse to fine
    int S = 16;
    struct C {
        int x, y, z;
    };
    std::vector<C> cells;
    V n = (hi - lo) * (1 / (h * S));
    for (int z = 0; z < n.z; z++)
        for (int y = 0; y < n.y; y++)
            for (int x = 0; x < n.x; x++) cells.push_back({x * S, y * S, z * S});
    for (int s = S; s >= 1; s /= 2) {
        std::vector<char> k(cells.size());
        parallel(cells.size(), [&](size_t i) {
            C c = cells[i];
            V p = lo + V{c.x + s * .5, c.y + s * .5, c.z + s * .5} * h;
            k[i] = std::fabs(f(p)) < s * h * (s > 1 ? 1.9 : 1.7);
        });
        std::vector<C> next;
        for (size_t i = 0; i < cells.size(); i++)
            if (k[i]) {
                C c = cells[i];
                if (s == 1) next.push_back(c);
                else
                    for (int j = 0; j < 8; j++) next.push_back({c.x + (j & 1) * s / 2, c.y + (j >> 1 & 1) * s / 2, c.z + (j >> 2) * s / 2});
            }
        cells = next;
    }
    auto key = [](int x, int y, int z) { return ((uint64_t)x << 42) | ((uint64_t)y << 21) | z; };
    std::unordered_map<uint64_t, float> val;
    std::unordered_map<uint64_t, int> id;
    Mesh m;
    {
        std::vector<uint64_t> ks;
        for (auto &c : cells)
            for (int j = 0; j < 8; j++) ks.push_back(key(c.x + (j & 1), c.y + (j >> 1 & 1), c.z + (j >> 2)));
        std::sort(ks.begin(), ks.end());
        ks.erase(std::unique(ks.begin(), ks.end()), ks.end());
        std::vector<float> v(ks.size());
        parallel(ks.size(), [&](size_t i) { v[i] = f(lo + V{double(ks[i] >> 42), double(ks[i] >> 21 & 0x1fffff), double(ks[i] & 0x1fffff)} * h); });
        val.reserve(ks.size() * 2);
        for (size_t i = 0; i < ks.size(); i++) val[ks[i]] = v[i];
    }
    for (auto &c : cells) {
        float v[8];
        int in = 0;
        for (int j = 0; j < 8; j++) {
            v[j] = val[key(c.x + (j & 1), c.y + (j >> 1 & 1), c.z + (j >> 2))];
            in += v[j] < 0;
        }
        if (in == 0 || in == 8) continue;
        V s;
        int k = 0;
        for (int a = 0; a < 8; a++)
            for (int ax = 1; ax < 8; ax <<= 1)
                if (!(a & ax)) {
                    int b = a | ax;
                    if ((v[a] < 0) == (v[b] < 0)) continue;
                    double t = v[a] / (v[a] - v[b]);
                    V A{double(a & 1), double(a >> 1 & 1), double(a >> 2)}, B{double(b & 1), double(b >> 1 & 1), double(b >> 2)};
                    s = s + mix(A, B, t);
                    k++;
                }
        id[key(c.x, c.y, c.z)] = m.p.size();
        m.p.push_back(lo + (V{(double)c.x, (double)c.y, (double)c.z} + s * (1. / k)) * h);
    }
    m.m.assign(m.p.size(), 0);
    for (auto &c : cells) {
        float v0 = val[key(c.x, c.y, c.z)];
        for (int ax = 0; ax < 3; ax++) {
            int d[3] = {0, 0, 0};
            d[ax] = 1;
            float v1 = val[key(c.x + d[0], c.y + d[1], c.z + d[2])];
            if ((v0 < 0) == (v1 < 0)) continue;
            int u[3] = {0, 0, 0}, w[3] = {0, 0, 0};
            u[(ax + 1) % 3] = 1;
            w[(ax + 2) % 3] = 1;
            int q[4];
            bool ok = true;
            for (int k = 0; k < 4; k++) {
                int a = k == 1 || k == 2, b = k >= 2;
                auto it = id.find(key(c.x - a * u[0] - b * w[0], c.y - a * u[1] - b * w[1], c.z - a * u[2] - b * w[2]));
                if (it == id.end()) ok = false;
                else q[k] = it->second;
            }
            if (!ok) continue;
            if (v0 >= 0) std::swap(q[1], q[3]);
            m.t.push_back({q[0], q[1], q[2]});
            m.t.push_back({q[0], q[2], q[3]});
        }
    }
    m.link();
    return m;
}
