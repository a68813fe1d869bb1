// Skeleton (T pose), analytic skin weights in the modelling pose, and posing.
#pragma once
#include "shape.h"
#include "remesh.h"
#include <complex>
#include <map>
struct M3 {
    V x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    V operator*(V p) const { return x * p.x + y * p.y + z * p.z; }
};
inline M3 operator*(const M3 &a, const M3 &b) { return {a * b.x, a * b.y, a * b.z}; }
inline M3 inv(const M3 &a) { return {{a.x.x, a.y.x, a.z.x}, {a.x.y, a.y.y, a.z.y}, {a.x.z, a.y.z, a.z.z}}; }
inline M3 turn(V a, double t) {
    a = norm(a);
    double c = cos(t), s = sin(t);
    auto r = [&](V p) { return p * c + cross(a, p) * s + a * (dot(a, p) * (1 - c)); };
    return {r({1, 0, 0}), r({0, 1, 0}), r({0, 0, 1})};
}
inline M3 arc(V a, V b) {
    a = norm(a);
    b = norm(b);
    V c = cross(a, b);
    double s = len(c), d = dot(a, b);
    return s < 1e-7 ? (d > 0 ? M3{} : turn({1, 0, 0}, M_PI)) : turn(c, std::atan2(s, d));
}
struct Quat {
    double x, y, z, w;
};
inline Quat quat(const M3 &m) {
    double a = m.x.x, b = m.y.y, c = m.z.z, t = a + b + c;
    Quat q;
    if (t > 0) {
        double s = std::sqrt(t + 1) * 2;
        q = {(m.y.z - m.z.y) / s, (m.z.x - m.x.z) / s, (m.x.y - m.y.x) / s, s / 4};
    } else if (a > b && a > c) {
        double s = std::sqrt(1 + a - b - c) * 2;
        q = {s / 4, (m.y.x + m.x.y) / s, (m.z.x + m.x.z) / s, (m.y.z - m.z.y) / s};
    } else if (b > c) {
        double s = std::sqrt(1 + b - a - c) * 2;
        q = {(m.y.x + m.x.y) / s, s / 4, (m.z.y + m.y.z) / s, (m.z.x - m.x.z) / s};
    } else {
        double s = std::sqrt(1 + c - a - b) * 2;
        q = {(m.z.x + m.x.z) / s, (m.z.y + m.y.z) / s, s / 4, (m.x.y - m.y.x) / s};
    }
    double l = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
    return {q.x / l, q.y / l, q.z / l, q.w / l};
}
struct Bone {
    std::string name;
    int parent;
    V p;
    M3 r;
};
typedef std::vector<std::pair<int, double>> Wts;
struct Rig {
    std::vector<Bone> b;
    std::map<std::string, int> id;
    const Shape &s;
    double thighY, kneeY, ankleY, ballZ;
    V leg(double y) const {
        auto c = s.leg(y);
        return {c[0], y, c[1]};
    }
    int at(const std::string &n) const {
        auto i = id.find(n);
        return i == id.end() ? -1 : i->second;
    }
    void add(const std::string &n, const std::string &par, V p, M3 r = {}) {
        id[n] = b.size();
        b.push_back({n, par.empty() ? -1 : id[par], p, r});
    }
    V hand(V h) const { return s.shoulder + V{s.wristU + h.x * s.handS, h.y * s.handS, h.z * s.handS}; }  // hand's own frame -> left hand at rest
    Rig(const Shape &sh) : s(sh) {
        bool m = s.male;
        double ey = s.eyeY;
        thighY = m ? .915 : .905;
        kneeY = m ? .492 : .488;
        ankleY = .085;
        ballZ = m ? .040 : .030;
        add("root", "", {});
        add("pelvis", "root", {0, .968, -.016});
        add("spine_01", "pelvis", {0, 1.030, -.018});
        add("spine_02", "spine_01", {0, 1.140, -.018});
        add("spine_03", "spine_02", {0, 1.250, -.026});
        add("neck_01", "spine_03", {0, m ? 1.490 : 1.478, -.036});
        add("Head", "neck_01", {0, ey - .092, -.014 + s.headZ}, turn({1, 0, 0}, .2));
        for (int k = 0; k < 2; k++) {
            double g = k ? -1 : 1;
            std::string e = k ? "_r" : "_l";
            auto S = [&](V p) { return V{p.x * g, p.y, p.z}; };
            add("clavicle" + e, "spine_03", S({.022, s.shoulder.y + .030, -.002}));
            add("upperarm" + e, "clavicle" + e, S(s.shoulder));
            add("lowerarm" + e, "upperarm" + e, S(s.shoulder + V{s.elbowU, 0, 0}));
            M3 h = k ? M3{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}} : M3{{0, -1, 0}, {1, 0, 0}, {0, 0, 1}};
            add("hand" + e, "lowerarm" + e, S(s.shoulder + V{s.wristU, 0, 0}), h);
            static const char *F[4] = {"index", "middle", "ring", "pinky"};
            for (int f = 0; f < 4; f++) {
                auto &q = s.K[f];
                V a{q[0], q[1], q[2]}, d{cos(q[4]), 0, sin(q[4])};
                double L[4] = {0, .46, .76, 1};
                std::string par = "hand" + e;
                V y = S(d), z{0, -1, 0};
                M3 r{cross(y, z), y, z};  // z: palm, so a turn about x curls the finger
                for (int j = 0; j < 4; j++) {
                    std::string n = std::string(F[f]) + (j < 3 ? "_0" + std::to_string(j + 1) : "_04_leaf") + e;
                    add(n, par, S(hand(a + d * (q[3] * L[j]))), r);
                    par = n;
                }
            }
            std::string par = "hand" + e;
            for (int j = 0; j < 4; j++) {
                V d = norm(s.T[std::min(j + 1, 3)] - s.T[std::min(j, 2)]),
                  in = norm(V{.35, -.80, -.45} - d * dot(V{.35, -.80, -.45}, d));  // x: the way the thumb bends
                V y = S(d), x = S(in);
                if (!k) x = norm(x + cross(y, x) * 1.0);  // left: half way to the fingers, because both hands get the same signs
                M3 r{x, y, cross(x, y)};
                std::string n = j < 3 ? "thumb_0" + std::to_string(j + 1) + e : "thumb_04_leaf" + e;
                add(n, par, S(hand(s.T[j])), r);
                par = n;
            }
            add("thigh" + e, "pelvis", S(leg(thighY)));
            add("calf" + e, "thigh" + e, S(leg(kneeY) + V{0, 0, .004}));
            add("foot" + e, "calf" + e, S(leg(ankleY)));
            add("ball" + e, "foot" + e, S({leg(.05).x, .022, ballZ}));
        }
    }
    V toArm(V p) const { return s.toArm(p); }
    double armShare(V p) const {
        V l = toArm(p);
        double r = std::sqrt(l.y * l.y + l.z * l.z);
        return l.x > .20 ? r < .11 : sstep(-.035, .060, l.x) * (1 - sstep(.060, .100, r - .2 * std::max(0., l.x)));
    }
    // what linear skinning does to a point that follows the arm by w when the arm hangs a below level: a turn and a shrink in the xy plane
    static std::complex<double> blend(double w, double a) { return 1 - w + w * std::polar(1., -a); }
    V swing(V p, double w, double to) const {
        V q = p - s.shoulder;
        auto m = blend(w, s.armDown);
        std::complex<double> z = std::complex<double>(q.x, q.y) / m * std::sqrt(std::abs(m)) * blend(w, to);
        return s.shoulder + V{z.real(), z.imag(), q.z};
    }
    V rest(V p, double w) const {
        return swing(p, w, 0);
    }  // modelling pose -> T pose; half of the shrink is made good, the other half would show as a bulge under a raised arm
    V rest(V p) const { return rest(p, armShare(p)); }
    // weights of a point with x >= 0 in the modelling pose; arm: share of the whole arm
    Wts weights(V p, double arm) const {
        std::map<int, double> w;
        auto put = [&](const char *n, double v) {
            if (v > 1e-4) w[id.at(n)] += v;
        };
        double rest = 1 - arm;
        if (arm > 0) {
            V l = toArm(p);
            double fore = sstep(s.elbowU - .040, s.elbowU + .040, l.x), hd = sstep(s.wristU - .028, s.wristU + .028, l.x - .0006);
            put("upperarm_l", arm * (1 - fore));
            put("lowerarm_l", arm * fore * (1 - hd));
            double h = arm * fore * hd;
            if (h > 0) {
                V q{(l.x - s.wristU) / s.handS, l.y / s.handS, l.z / s.handS};
                static const char *F[5] = {"index", "middle", "ring", "pinky", "thumb"};
                double best = 9, fs = 0, t = 0;
                int bf = -1;
                const double *bk = 0;
                for (int f = 0; f < 4; f++) {
                    auto &k = s.K[f];
                    V a{k[0], k[1], k[2]}, d{cos(k[4]), 0, sin(k[4])};
                    double u = dot(q - a, d), dist = len(q - a - d * clamp(u, -.01, k[3]));
                    if (dist < best) {
                        best = dist;
                        bf = f;
                        t = u;
                        bk = k;
                    }
                }
                fs = sstep(-.011, .007, t);
                double L = bk[3], j2 = sstep(L * .46 - .0065, L * .46 + .0065, t), j3 = sstep(L * .76 - .0055, L * .76 + .0055, t);
                // thumb
                double td = 9, tt = 0, acc = 0;
                for (int j = 0; j < 3; j++) {
                    V a = s.T[j], d = s.T[j + 1] - a;
                    double l2 = len(d), u = clamp(dot(q - a, d) / l2, 0, l2), dist = len(q - a - d * (u / l2));
                    if (dist < td) {
                        td = dist;
                        tt = acc + u;
                    }
                    acc += l2;
                }
                double l0 = len(s.T[1] - s.T[0]), l1 = len(s.T[2] - s.T[1]);
                double th = sstep(.10, .95, tt / l0) * (1 - sstep(.0125, .0200, td)) * (t > .012 && best < td ? 0 : 1);
                double t2 = sstep(l0 - .008, l0 + .007, tt), t3 = sstep(l0 + l1 - .006, l0 + l1 + .006, tt);
                auto fin = [&](int f, double v, double a2, double a3) {
                    std::string n = F[f];
                    put((n + "_01_l").c_str(), v * (1 - a2));
                    put((n + "_02_l").c_str(), v * a2 * (1 - a3));
                    put((n + "_03_l").c_str(), v * a2 * a3);
                };
                fin(4, h * th, t2, t3);
                fin(bf, h * (1 - th) * fs, j2, j3);
                put("hand_l", h * (1 - th) * (1 - fs));
            }
        }
        if (rest > 0) {
            double legs = (1 - sstep(.785, .908, p.y)) * sstep(-.004, .030, p.x);
            if (p.y < .79) legs = 1;
            if (legs > 0) {
                double kn = 1 - sstep(kneeY - .055, kneeY + .055, p.y - .25 * (p.z + .03)),
                       an = 1 - sstep(ankleY - .030, ankleY + .035, p.y + .25 * (p.z + .075)),
                       bl = sstep(ballZ - .020, ballZ + .018, p.z) * (p.y < .1);
                double l = rest * legs;
                put("thigh_l", l * (1 - kn));
                put("calf_l", l * kn * (1 - an));
                put("foot_l", l * kn * an * (1 - bl));
                put("ball_l", l * kn * an * bl);
            }
            double t = rest * (1 - legs), m = s.male;
            double a1 = sstep(.985, 1.065, p.y), a2 = sstep(1.085, 1.195, p.y), a3 = sstep(1.195, 1.305, p.y),
                   an = sstep(-.022, .022, p.y - (1.478 + .012 * m) + .50 * (p.z + .01)) * (1 - sstep(.040, .070, p.x)),
                   ah = sstep(-.020, .020, p.y - (s.eyeY - .108) + .20 * p.z);
            if (p.y < 1.40) an = 0;
            an = std::max(an, sstep(1.488, 1.512, p.y));
            ah *= an;  // the collar line 1.5 parts trunk and neck
            put("pelvis", t * (1 - a1));
            put("spine_01", t * a1 * (1 - a2));
            put("spine_02", t * a2 * (1 - a3));
            double top = t * a3 * (1 - an);
            double cl = .5 * sstep(.030, .095, p.x) *
                        sstep(1.28, 1.36, p.y);  // halves: the arm dominates from a third on, which keeps armholes close to the trunk
            put("clavicle_l", top * cl);
            put("spine_03", top * (1 - cl));
            put("neck_01", t * an * (1 - ah));
            put("Head", t * ah);
        }
        Wts o(w.begin(), w.end());
        std::sort(o.begin(), o.end(), [](auto &a, auto &b) { return a.second > b.second; });
        if (o.size() > 4) o.resize(4);
        double sum = 0;
        for (auto &x : o) sum += x.second;
        for (auto &x : o) x.second /= sum;
        return o;
    }
};
struct Pose {  // skeleton-space orientation and position of every bone
    const Rig &r;
    std::vector<M3> L;
    std::vector<V> t;
    std::vector<M3> g;
    std::vector<V> p;  // local rotation relative to rest parent, local offset
    Pose(const Rig &rig) : r(rig) { reset(); }
    void reset() {
        size_t n = r.b.size();
        L.resize(n);
        t.resize(n);
        g.resize(n);
        p.resize(n);
        for (size_t i = 0; i < n; i++) {
            int q = r.b[i].parent;
            L[i] = q < 0 ? r.b[i].r : inv(r.b[q].r) * r.b[i].r;
            t[i] = q < 0 ? r.b[i].p : inv(r.b[q].r) * (r.b[i].p - r.b[q].p);
        }
        solve();
    }
    void solve() {
        for (size_t i = 0; i < L.size(); i++) {
            int q = r.b[i].parent;
            if (q < 0) {
                g[i] = L[i];
                p[i] = t[i];
            } else {
                g[i] = g[q] * L[i];
                p[i] = p[q] + g[q] * t[i];
            }
        }
    }
    void set(int i, const M3 &G) {
        int q = r.b[i].parent;
        L[i] = q < 0 ? G : inv(g[q]) * G;
        solve();
    }
    void add(const char *n, const M3 &R) {
        int i = r.at(n);
        set(i, R * g[i]);
    }  // turn in skeleton space on top of the present pose
    void point(const char *n, const char *child, V d) {
        int i = r.at(n), c = r.at(child);
        set(i, arc(r.b[c].p - r.b[i].p, d) * r.b[i].r);
    }
    void chain(const std::string &a, const std::string &b, const std::string &c, V to, V pole) {
        int i = r.at(a), j = r.at(b), k = r.at(c);
        double l1 = len(r.b[j].p - r.b[i].p), l2 = len(r.b[k].p - r.b[j].p);
        V o = p[i], u = to - o;
        double d = clamp(len(u), .05, .9995 * (l1 + l2));
        u = norm(u);
        double ca = clamp((l1 * l1 + d * d - l2 * l2) / (2 * l1 * d), -1, 1), sa = std::sqrt(1 - ca * ca);
        V s = norm(pole - u * dot(pole, u));
        V e = o + (u * ca + s * sa) * l1;
        point(a.c_str(), b.c_str(), e - o);
        point(b.c_str(), c.c_str(), o + u * d - e);
    }
    V skin(V q, const Wts &w, V *n = 0) const {
        V o, m;
        for (auto &x : w) {
            M3 R = g[x.first] * inv(r.b[x.first].r);
            o = o + (R * (q - r.b[x.first].p) + p[x.first]) * x.second;
            if (n) m = m + (R * *n) * x.second;
        }
        if (n) *n = norm(m);
        return o;
    }
};
