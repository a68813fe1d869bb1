// Charts of a triangle mesh laid flat with little stretch (conformal start, then as rigid as possible), and packed.
#pragma once
#include "remesh.h"
#include <complex>

typedef std::complex<double> Complex;
struct Chart {
    std::vector<int> corners; // of the mesh
    std::vector<std::array<int, 3>> triangles;
    std::vector<char> mid; // by corner: on the body's middle, laid on an upright line
    std::vector<Complex> uv;
    double w = 0, h = 0, x = 0, y = 0; // its place on the picture
    double cx = 0;
    bool head = false, whole = false;
    std::vector<int> id;
};

template<class A>
void cg(A mul, const std::vector<double>& b, std::vector<double>& x, const std::vector<char>& fix, int it)
{ // rows marked fix stay as they are
    size_t n = b.size();
    std::vector<double> r(n), p(n), q(n);
    mul(x, q);
    double rr = 0;
    for (size_t i = 0; i < n; i++) {
        r[i] = fix[i] ? 0 : b[i] - q[i];
        p[i] = r[i];
        rr += r[i] * r[i];
    }

    double r0 = rr;
    for (int k = 0; k < it && rr > 1e-16 * r0 && rr > 1e-30; k++) {
        mul(p, q);
        double pq = 0;
        for (size_t i = 0; i < n; i++) {
            if (fix[i])
                q[i] = 0;
            pq += p[i] * q[i];
        }
        double a = rr / pq, s = 0;
        for (size_t i = 0; i < n; i++) {
            x[i] += a * p[i];
            r[i] -= a * q[i];
            s += r[i] * r[i];
        }
        for (size_t i = 0; i < n; i++)
            p[i] = r[i] + p[i] * (s / rr);
        rr = s;
    }
}

inline int flatten(Chart& c, const std::vector<Vector>& P)
{ // c.mid: vertices kept on u = 0; returns the number of turned-over triangles
    size_t n = c.corners.size(), T = c.triangles.size();
    std::vector<std::array<Complex, 3>> x(T);
    std::vector<double> area(T);
    auto pos = [&](int i) { return P[c.corners[i]]; };
    for (size_t i = 0; i < T; i++) {
        Vector a = pos(c.triangles[i][0]), b = pos(c.triangles[i][1]) - a, d = pos(c.triangles[i][2]) - a;
        double l = length(b);
        Vector e = b * (1 / l);
        double u = dot(d, e);
        x[i] = {Complex(0, 0), Complex(l, 0), Complex(u, length(d - e * u))};
        area[i] = .5 * l * x[i][2].imag() + 1e-12;
    }

    bool mid = false;
    for (char m : c.mid)
        mid |= m;
    int p0 = 0, p1 = 0;
    auto far = [&](int from) {
        int b = from;
        double m = -1;
        for (size_t i = 0; i < n; i++)
            if (!mid || c.mid[i]) {
                double l = length(pos(i) - pos(from));
                if (l > m) {
                    m = l;
                    b = i;
                }
            }
        return b;
    };
    if (mid)
        for (size_t i = 0; i < n; i++)
            if (c.mid[i]) {
                p0 = i;
                break;
            }
    p0 = far(p0);
    p1 = far(p0);
    if (pos(p1).y < pos(p0).y)
        std::swap(p0, p1);
    std::vector<double> z(2 * n, 0);
    std::vector<char> fix(2 * n, 0);
    fix[2 * p0] = fix[2 * p0 + 1] = fix[2 * p1] = fix[2 * p1 + 1] = 1;
    z[2 * p1 + 1] = length(pos(p1) - pos(p0));
    for (size_t i = 0; i < n; i++)
        if (mid && c.mid[i])
            fix[2 * i] = 1;
    std::vector<std::array<Complex, 3>> W(T);
    for (size_t i = 0; i < T; i++)
        for (int k = 0; k < 3; k++)
            W[i][k] = (x[i][(k + 2) % 3] - x[i][(k + 1) % 3]) / std::sqrt(area[i]);
    auto lscm = [&](const std::vector<double>& u, std::vector<double>& o) {
        std::fill(o.begin(), o.end(), 0);
        for (size_t i = 0; i < T; i++) {
            Complex s = 0;
            for (int k = 0; k < 3; k++) {
                int v = c.triangles[i][k];
                s += W[i][k] * Complex(u[2 * v], u[2 * v + 1]);
            }
            for (int k = 0; k < 3; k++) {
                Complex g = std::conj(W[i][k]) * s;
                int v = c.triangles[i][k];
                o[2 * v] += g.real();
                o[2 * v + 1] += g.imag();
            }
        }
    };
    cg(lscm, std::vector<double>(2 * n, 0), z, fix, 4000);
    c.uv.resize(n);
    for (size_t i = 0; i < n; i++)
        c.uv[i] = Complex(z[2 * i], z[2 * i + 1]);
    {
        double sa = 0, su = 0;
        for (size_t i = 0; i < T; i++) {
            Complex a = c.uv[c.triangles[i][1]] - c.uv[c.triangles[i][0]],
                    b = c.uv[c.triangles[i][2]] - c.uv[c.triangles[i][0]];
            su += .5 * std::fabs(a.real() * b.imag() - a.imag() * b.real());
            sa += area[i];
        }
        double s = std::sqrt(sa / su);
        for (auto& q : c.uv)
            q *= s;
    }

    std::vector<std::array<double, 3>> ct(T);
    for (size_t i = 0; i < T; i++)
        for (int k = 0; k < 3; k++) {
            Complex a = x[i][(k + 1) % 3] - x[i][k], b = x[i][(k + 2) % 3] - x[i][k];
            ct[i][k] = std::max(.02, (a.real() * b.real() + a.imag() * b.imag()) / (2 * area[i])) * .5;
        }
    std::vector<char> fu(n, 0), fv(n, 0);
    if (mid)
        fu = c.mid;
    else
        fu[p0] = 1;
    fv[p0] = 1;
    auto lap = [&](const std::vector<double>& u, std::vector<double>& o) {
        std::fill(o.begin(), o.end(), 0);
        for (size_t i = 0; i < T; i++)
            for (int k = 0; k < 3; k++) {
                int a = c.triangles[i][(k + 1) % 3], b = c.triangles[i][(k + 2) % 3];
                double g = ct[i][k] * (u[a] - u[b]);
                o[a] += g;
                o[b] -= g;
            }
    };
    for (int it = 0; it < 40; it++) {
        std::vector<double> bu(n, 0), bv(n, 0), u(n), v(n);
        for (size_t i = 0; i < T; i++) {
            Complex s = 0;
            for (int k = 0; k < 3; k++) {
                int a = (k + 1) % 3, b = (k + 2) % 3;
                s += ct[i][k] * (c.uv[c.triangles[i][a]] - c.uv[c.triangles[i][b]]) * std::conj(x[i][a] - x[i][b]);
            }
            Complex R = std::abs(s) > 1e-15 ? s / std::abs(s) : Complex(1, 0);
            for (int k = 0; k < 3; k++) {
                int a = (k + 1) % 3, b = (k + 2) % 3;
                Complex g = ct[i][k] * R * (x[i][a] - x[i][b]);
                bu[c.triangles[i][a]] += g.real();
                bu[c.triangles[i][b]] -= g.real();
                bv[c.triangles[i][a]] += g.imag();
                bv[c.triangles[i][b]] -= g.imag();
            }
        }
        for (size_t i = 0; i < n; i++) {
            u[i] = c.uv[i].real();
            v[i] = c.uv[i].imag();
        }
        cg(lap, bu, u, fu, 120);
        cg(lap, bv, v, fv, 120);
        for (size_t i = 0; i < n; i++)
            c.uv[i] = Complex(u[i], v[i]);
    }

    int bad = 0;
    for (size_t i = 0; i < T; i++) {
        Complex a = c.uv[c.triangles[i][1]] - c.uv[c.triangles[i][0]],
                b = c.uv[c.triangles[i][2]] - c.uv[c.triangles[i][0]];
        bad += a.real() * b.imag() - a.imag() * b.real() <= 0;
    }

    return bad;
}
