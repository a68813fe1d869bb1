// Surface of a signed distance field as an even triangle mesh: nets, cuts along level lines, remeshing with a size
// field.
#pragma once
#include "solid.h"
#include <cstdint>
#include <functional>
#include <thread>
#include <unordered_map>

// Turns a distance field, negative inside, into a triangle mesh and evens it out. nets() makes the
// first mesh; Mesh::cut() then lays edges along level lines of other fields, keep() drops the part
// on the negative side, and round() is repeated to bring edges to the wanted length. The bits in
// marks tie these steps together: cut() sets them, while split(), collapse() and round() honour
// them so that lines survive. The editing methods rely on touching being up to date. Fields are
// evaluated from several threads at once, so they must bear concurrent calls.
typedef std::function<double(Vector)> Field;
// Runs f(0) to f(n - 1) on eight threads in fixed, contiguous slices; for n = 10 the slices start
// at 0, 1, 2, 3, 5, 6, 7 and 8. All threads are joined before the return, so f may capture the
// caller's locals by reference, but calls for different i must not write the same data.
template<class F>
void parallel(size_t n, F f)
{
    int T = 8;
    std::vector<std::thread> th;
    for (int k = 0; k < T; k++)
        th.emplace_back([=] {
            for (size_t i = n * k / T; i < n * (k + 1) / T; i++)
                f(i);
        });
    for (auto& t : th)
        t.join();
}

// Central differences: six evaluations of f for one gradient, over a span of 2e in each axis.
inline Vector gradient(const Field& f, Vector p, double e = 2e-4)
{
    return Vector{f(p + Vector{e, 0, 0}) - f(p - Vector{e, 0, 0}), f(p + Vector{0, e, 0}) - f(p - Vector{0, e, 0}),
               f(p + Vector{0, 0, e}) - f(p - Vector{0, 0, e})}
    * (.5 / e);
}

// Newton steps towards f = 0 along the gradient. Dividing by the squared slope corrects fields
// that are not true distances: with f = .002 and slope 2 the step is .001. A step is capped at
// .004, so four steps move a point by .016 at most.
inline Vector project(const Field& f, Vector p, int n = 4)
{
    for (int i = 0; i < n; i++) {
        Vector g = gradient(f, p);
        double d = f(p), l = dot(g, g);
        // Where the field is almost flat the step would blow up, so the point stays where it has
        // got to.
        if (l < 1e-4)
            break;
        Vector s = g * (d / l);
        double q = length(s);
        if (q > .004)
            s = s * (.004 / q);
        p = p - s;
        if (q < 1e-6)
            break;
    }

    return p;
}

// Triangles and corners refer to each other by index. A removed triangle holds -1 and a removed
// corner has an empty touching list; both keep their slots until pack(), so indices stay valid
// during a pass of edits. pack() renumbers everything, and indices kept from before it are then
// stale.
struct Mesh {
    std::vector<Vector> places;
    std::vector<uint32_t> marks;               // by corner: the lines it lies on, a bit each; it stays on them
    std::vector<std::array<int, 3>> triangles; // -1: removed, until pack()
    std::vector<std::vector<int>> touching;    // by corner: its triangles
    void link()
    {
        touching.assign(places.size(), {});
        for (size_t i = 0; i < triangles.size(); i++)
            if (triangles[i][0] >= 0)
                for (int v : triangles[i])
                    touching[v].push_back(i);
    }

    // Numbers corners in the order in which live triangles first use them, which also drops
    // corners that no triangle uses, and rebuilds touching.
    void pack()
    {
        std::vector<int> id(places.size(), -1);
        std::vector<Vector> q;
        std::vector<uint32_t> qm;
        std::vector<std::array<int, 3>> nt;
        for (auto& x : triangles)
            if (x[0] >= 0) {
                std::array<int, 3> y;
                for (int k = 0; k < 3; k++) {
                    int& i = id[x[k]];
                    if (i < 0) {
                        i = q.size();
                        q.push_back(places[x[k]]);
                        qm.push_back(marks[x[k]]);
                    }
                    y[k] = i;
                }
                nt.push_back(y);
            }
        places = q;
        marks = qm;
        triangles = nt;
        link();
    }

    bool has(int tr, int v) const { return triangles[tr][0] == v || triangles[tr][1] == v || triangles[tr][2] == v; }
    int opposite(int tr, int a, int b) const
    {
        for (int v : triangles[tr])
            if (v != a && v != b)
                return v;
        return -1;
    }

    // The triangles on edge a-b: two inside the surface, one on an open border, none if the edge
    // is gone.
    std::vector<int> around(int a, int b) const
    {
        std::vector<int> r;
        for (int x : touching[a])
            if (has(x, b))
                r.push_back(x);
        return r;
    }

    std::vector<int> ring(int v) const
    {
        std::vector<int> r;
        for (int x : touching[v])
            for (int w : triangles[x])
                if (w != v && std::find(r.begin(), r.end(), w) == r.end())
                    r.push_back(w);
        return r;
    }

    // Lists each edge once, lower index first. It is a snapshot, so callers may split and collapse
    // while walking it; edges made on the way wait for the next call, and listed ones may have
    // vanished.
    std::vector<std::pair<int, int>> edges() const
    {
        std::vector<std::pair<int, int>> e;
        for (auto& x : triangles)
            if (x[0] >= 0)
                for (int k = 0; k < 3; k++) {
                    int a = x[k], b = x[(k + 1) % 3];
                    e.push_back(a < b ? std::make_pair(a, b) : std::make_pair(b, a));
                }
        std::sort(e.begin(), e.end());
        e.erase(std::unique(e.begin(), e.end()), e.end());
        return e;
    }

    // Puts a new corner n on edge a-b. A triangle a, b, c there becomes a, n, c in its old slot
    // and n, b, c in a new one, so the winding is kept.
    int split(int a, int b, Vector at, uint32_t mask)
    {
        int n = places.size();
        places.push_back(at);
        marks.push_back(mask);
        touching.push_back({});
        for (int x : around(a, b)) {
            std::array<int, 3> o = triangles[x], q = o;
            for (int& v : triangles[x])
                if (v == b)
                    v = n;
            for (int& v : q)
                if (v == a)
                    v = n;
            int y = triangles.size();
            triangles.push_back(q);
            // b swaps the old triangle for the new one, the far corner gains the new one, and a
            // keeps what it had. The far corner is looked up with n, because b has already been
            // replaced in x.
            auto& vb = touching[b];
            *std::find(vb.begin(), vb.end(), x) = y;
            touching[opposite(x, a, n)].push_back(y);
            touching[n].push_back(x);
            touching[n].push_back(y);
        }
        return n;
    }

    // Not of unit length: the length is twice the triangle's area.
    Vector normal(const std::array<int, 3>& x) const
    {
        return cross(places[x[1]] - places[x[0]], places[x[2]] - places[x[0]]);
    }

    // Runs every test before the first change, so a refusal leaves the mesh as it was. On success
    // v is left without triangles, and its slot remains until pack().
    bool collapse(int v, int w, double longest_edge)
    { // v goes into w
        // v may carry no line that w lacks: marks 3 into marks 1 is refused, 1 into 3 is allowed.
        if (marks[v] & ~marks[w])
            return false; // would leave a line
        auto ab = around(v, w);
        auto rv = ring(v), rw = ring(w);
        int common = 0;
        for (int a : rv)
            if (std::find(rw.begin(), rw.end(), a) != rw.end())
                common++;
        // The shared neighbours must be just the far corners of the triangles on the edge. One
        // more would mean that the merge folds two sheets of the surface onto each other.
        if (common != (int)ab.size())
            return false;
        for (int a : rv) {
            if (a != w && length(places[a] - places[w]) > longest_edge)
                return false;
            // Refuses a new edge between two corners of a line that v is not on, since it would be
            // a shortcut beside that line.
            if (a != w && (marks[a] & marks[w] & ~marks[v]) && std::find(rw.begin(), rw.end(), a) == rw.end())
                return false;
        }
        for (int x : touching[v])
            if (!has(x, w)) {
                auto y = triangles[x];
                Vector n0 = normalized(normal(y));
                for (int& k : y)
                    if (k == v)
                        k = w;
                Vector n1 = normal(y);
                // A remaining triangle may tilt by about 66 degrees at most, which rules out
                // flips.
                if (dot(n0, normalized(n1)) < .4)
                    return false;
            }
        for (int x : touching[v]) {
            // Triangles on the edge vanish and are taken off the lists of their other two corners;
            // the rest are handed to w. The list of v is being walked here, so it is cleared only
            // after the loop.
            if (has(x, w)) {
                for (int k : triangles[x])
                    if (k != v) {
                        auto& l = touching[k];
                        l.erase(std::find(l.begin(), l.end(), x));
                    }
                triangles[x] = {-1, -1, -1};
            } else {
                for (int& k : triangles[x])
                    if (k == v)
                        k = w;
                touching[w].push_back(x);
            }
        }
        touching[v].clear();
        return true;
    }

    // Moves nearby corners onto s = 0 first and splits the edges that still cross it afterwards;
    // without the first step the splits would leave slivers. bit marks the corners of the line,
    // and in, if given, limits the work to a region.
    void cut(const Field& s, const Field& f, uint32_t bit, std::function<bool(Vector)> in = {})
    { // edges along s = 0
        // Walks to s = 0 along the surface: the part of the gradient along the surface normal is
        // removed, and each step is projected back onto f. It gives up where s hardly changes
        // along the surface or where a step would exceed .02.
        auto near0 = [&](Vector q) {
            for (int i = 0; i < 6; i++) {
                double d = s(q);
                Vector g = gradient(s, q), n = normalized(gradient(f, q));
                g = g - n * dot(g, n);
                double l = dot(g, g);
                if (l < 1e-3)
                    break;
                Vector st = g * (d / l);
                if (length(st) > .02)
                    break;
                q = project(f, q - st, 2);
            }
            return q;
        };
        std::vector<double> d(places.size());
        parallel(places.size(), [&](size_t i) { d[i] = s(places[i]); });
        std::vector<char> on(places.size(), 0);
        for (size_t v = 0; v < places.size(); v++)
            if (!touching[v].empty() && (!in || in(places[v]))) {
                // e is the distance to the nearest neighbour. With e = .01 a corner is tried if
                // |s| is at most .003 and moved if the way is shorter than .0045, so it can't run
                // into its neighbour.
                double e = 9;
                for (int a : ring(v))
                    e = std::min(e, length(places[a] - places[v]));
                if (std::fabs(d[v]) > e * .3)
                    continue;
                // A corner on another line must not be pulled off it; it joins this line only if
                // it already lies on it.
                if (marks[v]) {
                    if (std::fabs(d[v]) < 1e-5) {
                        on[v] = 1;
                        marks[v] |= bit;
                        d[v] = 0;
                    }
                    continue;
                }
                Vector q = near0(places[v]);
                if (length(q - places[v]) < e * .45) {
                    places[v] = q;
                    on[v] = 1;
                }
            }
        for (size_t v = 0; v < places.size(); v++)
            if (on[v]) {
                // An exact zero makes the product below zero as well, so edges ending at a moved
                // corner are not split again.
                d[v] = 0;
                marks[v] |= bit;
            }
        for (auto& e : edges()) {
            int a = e.first, b = e.second;
            if (d[a] * d[b] >= 0)
                continue;
            if (in && !(in(places[a]) && in(places[b])))
                continue;
            // Linear crossing point: values -.001 and .003 give a quarter of the way from a to b.
            Vector q = mix(places[a], places[b], d[a] / (d[a] - d[b]));
            uint32_t mm = marks[a] & marks[b];
            // An edge between two corners of an existing line is split on the edge itself, because
            // near0 could draw the new corner off that line.
            if (!mm)
                q = near0(q);
            split(a, b, q, mm | bit);
            d.push_back(0);
        }
        for (size_t v = 0; v < places.size(); v++)
            if ((marks[v] & bit) && !touching[v].empty()) {
                int g = 0;
                for (int a : ring(v))
                    g += (marks[a] & bit) != 0;
                // A line corner with a single neighbour on the line is an end. Bit 27 serves as
                // its second mark, and round() does not move corners with two marks; that bit must
                // therefore not be used for a line.
                if (g == 1)
                    marks[v] |= 1u << 27;
            } // a free end stays where it is
    }

    // Decides by the triangle's centre, so the border is clean only if cut() has laid edges along
    // the same s before.
    void keep(const Field& s)
    {
        for (auto& x : triangles)
            if (x[0] >= 0) {
                Vector c = (places[x[0]] + places[x[1]] + places[x[2]]) * (1 / 3.);
                if (s(c) < 0)
                    x = {-1, -1, -1};
            }
        pack();
    }
    // one round of even remeshing; L: wanted edge length; pin(v mask bit, point): puts a point back on its line
    void round(const Field& f, const Field& L, const std::function<Vector(uint32_t, Vector)>& pin, double relax = .6)
    {
        // Two passes, because one split may not be enough: with L = .01 an edge of .03 becomes
        // .015, still above .014, and then .0075.
        for (int k = 0; k < 2; k++)
            for (auto& e : edges()) {
                int a = e.first, b = e.second;
                Vector c = (places[a] + places[b]) * .5;
                if (length(places[a] - places[b]) > L(c) * 1.4)
                    split(a, b, c, marks[a] & marks[b]);
            }
        for (int k = 0; k < 2; k++)
            for (auto& e : edges()) {
                int a = e.first, b = e.second;
                // Earlier collapses in this pass may have removed the edge or one of its corners.
                if (touching[a].empty() || touching[b].empty() || around(a, b).empty())
                    continue;
                double l = L((places[a] + places[b]) * .5);
                // The marks may forbid one direction and allow the other, so both are tried. The
                // limit of 1.4 keeps a collapse from making edges that the next round would split
                // again.
                if (length(places[a] - places[b]) < l * .75)
                    if (!collapse(a, b, l * 1.4))
                        collapse(b, a, l * 1.4);
            }
        pack();
        for (auto& e : edges()) {
            int a = e.first, b = e.second;
            // Edges along a line are never flipped; bit 27 is masked out because it marks ends,
            // not a line.
            if (marks[a] & marks[b] & ~(1u << 27))
                continue;
            auto ab = around(a, b);
            if (ab.size() != 2)
                continue;
            int c = opposite(ab[0], a, b), d = opposite(ab[1], a, b);
            // Flipping would double an existing edge or join two corners of one line.
            if (c == d || (marks[c] & marks[d]) || !around(c, d).empty())
                continue;
            // Distance from the ideal number of triangles: six, or three for corners with bit 0,
            // as on a straight open border.
            auto val = [&](int v) { return (int)touching[v].size() - (marks[v] & 1 ? 3 : 6); };
            auto sq = [](int x) { return x * x; };
            // A flip takes a triangle from a and b and gives one to c and d. With 7, 7, 5 and 5
            // triangles around unmarked corners, the sum of squares falls from 4 to 0. Ties are
            // left alone, so edges don't flip back and forth.
            int now = sq(val(a)) + sq(val(b)) + sq(val(c)) + sq(val(d)),
                then = sq(val(a) - 1) + sq(val(b) - 1) + sq(val(c) + 1) + sq(val(d) + 1);
            if (then >= now)
                continue;
            // The new pair depends on whether the first triangle runs from a to b or from b to a;
            // the wrong choice would turn the surface inside out.
            auto x = triangles[ab[0]], y = x;
            for (int k = 0; k < 3; k++)
                if (x[k] == a && x[(k + 1) % 3] == b) {
                    x = {a, d, c};
                    y = {d, b, c};
                    goto ok;
                }
            x = {a, c, d};
            y = {c, b, d};
        ok:;
            // Both new triangles must stay within 60 degrees of the old pair's mean normal, or a
            // sharp fold would be cut across.
            Vector n0 = normalized(normal(triangles[ab[0]])) + normalized(normal(triangles[ab[1]]));
            n0 = normalized(n0);
            if (dot(normalized(normal(x)), n0) < .5 || dot(normalized(normal(y)), n0) < .5)
                continue;
            auto drop = [&](int v, int tr) {
                auto& l = touching[v];
                l.erase(std::find(l.begin(), l.end(), tr));
            };
            drop(b, ab[0]);
            drop(a, ab[1]);
            triangles[ab[0]] = x;
            triangles[ab[1]] = y; // ab0: a,d,c  ab1: d,b,c
            touching[d].push_back(ab[0]);
            touching[c].push_back(ab[1]);
        }
        // New places go into a copy, so the threads read unchanged neighbours and the result
        // doesn't depend on their order.
        std::vector<Vector> q = places;
        parallel(places.size(), [&](size_t v) {
            if (touching[v].empty())
                return;
            uint32_t mm = marks[v];
            // More than one bit: a crossing of lines or a free end, which holds still.
            if (mm & (mm - 1))
                return;
            Vector c;
            double w = 0;
            for (int a : ring(v)) {
                // A line corner is averaged with neighbours on its own line alone, so it slides
                // along the line and isn't drawn into the surface.
                if (mm && !(marks[a] & mm))
                    continue;
                // Long edges, and edges where a small length is wanted, pull harder.
                double g = 1 / L((places[a] + places[v]) * .5);
                g = length(places[a] - places[v]) * g * g;
                g = std::max(g, 1e-3);
                c = c + places[a] * g;
                w += g;
            }
            if (w == 0)
                return;
            Vector to = mix(places[v], c * (1 / w), relax);
            to = project(f, to, 3);
            // Pinning to the line leaves the surface and projecting leaves the line, so the two
            // alternate. For bit 0 the correction has no x part, so it keeps the x that pin gave.
            if (mm)
                for (int i = 0; i < 3; i++) {
                    to = pin(mm, to);
                    if (!(mm & 1))
                        to = project(f, to, 1);
                    else {
                        Vector g = gradient(f, to);
                        g.x = 0;
                        double l = dot(g, g);
                        if (l > 1e-4)
                            to = to - g * (f(to) / l);
                    }
                }
            // A jump beyond one and a half edge lengths is taken as a failed projection and
            // dropped.
            if (length(to - places[v]) < L(places[v]) * 1.5)
                q[v] = to;
        });
        places = q;
    }
};

// Puts one corner into each small cell that the surface passes through and joins the four cells
// around every crossed grid edge with two triangles. Blocks of 16 cells are halved down to single
// ones, and those far from the surface are thrown away early, so f is not evaluated over the whole
// box.
inline Mesh nets(const Field& f, Vector lo, Vector hi, double h)
{ // surface nets, cells opened from coarse to fine
    int S = 16;
    struct C {
        int x, y, z;
    };
    std::vector<C> cells;
    // Counted in blocks, and the loops round up: a width of 1 with h = .01 gives 6.25, so 7 blocks
    // or 112 cells.
    Vector n = (hi - lo) * (1 / (h * S));
    for (int z = 0; z < n.z; z++)
        for (int y = 0; y < n.y; y++)
            for (int x = 0; x < n.x; x++)
                cells.push_back({x * S, y * S, z * S});
    for (int s = S; s >= 1; s /= 2) {
        std::vector<char> k(cells.size());
        parallel(cells.size(), [&](size_t i) {
            C c = cells[i];
            Vector p = lo + Vector{c.x + s * .5, c.y + s * .5, c.z + s * .5} * h;
            // The farthest point of a block is .87 of its side from the centre. The factors 1.9
            // and 1.7 leave room for fields about twice as steep as a true distance; a steeper one
            // could lose pieces of surface.
            k[i] = std::fabs(f(p)) < s * h * (s > 1 ? 1.9 : 1.7);
        });
        std::vector<C> next;
        for (size_t i = 0; i < cells.size(); i++)
            if (k[i]) {
                C c = cells[i];
                if (s == 1)
                    next.push_back(c);
                else
                    for (int j = 0; j < 8; j++)
                        next.push_back({c.x + (j & 1) * s / 2, c.y + (j >> 1 & 1) * s / 2, c.z + (j >> 2) * s / 2});
            }
        cells = next;
    }

    // Packs a grid point into 21 bits per axis, so coordinates must be from 0 to 2097151.
    auto key = [](int x, int y, int z) { return ((uint64_t)x << 42) | ((uint64_t)y << 21) | z; };
    std::unordered_map<uint64_t, float> val;
    std::unordered_map<uint64_t, int> id;
    Mesh m;
    {
        // Neighbouring cells share corners, so the list is sorted and freed of duplicates and f is
        // called once per grid point. The threads fill a plain array; the map is filled afterwards
        // by one thread.
        std::vector<uint64_t> ks;
        for (auto& c : cells)
            for (int j = 0; j < 8; j++)
                ks.push_back(key(c.x + (j & 1), c.y + (j >> 1 & 1), c.z + (j >> 2)));
        std::sort(ks.begin(), ks.end());
        ks.erase(std::unique(ks.begin(), ks.end()), ks.end());
        std::vector<float> v(ks.size());
        parallel(ks.size(), [&](size_t i) {
            v[i] = f(lo + Vector{double(ks[i] >> 42), double(ks[i] >> 21 & 0x1fffff), double(ks[i] & 0x1fffff)} * h);
        });
        val.reserve(ks.size() * 2);
        for (size_t i = 0; i < ks.size(); i++)
            val[ks[i]] = v[i];
    }

    for (auto& c : cells) {
        float v[8];
        int in = 0;
        for (int j = 0; j < 8; j++) {
            v[j] = val[key(c.x + (j & 1), c.y + (j >> 1 & 1), c.z + (j >> 2))];
            in += v[j] < 0;
        }
        if (in == 0 || in == 8)
            continue;
        Vector s;
        int k = 0;
        // Visits the cell's 12 edges: a is the end whose bit for the axis is 0, b the one where it
        // is 1. Values of -1 and 3 put the crossing at t = .25.
        for (int a = 0; a < 8; a++)
            for (int ax = 1; ax < 8; ax <<= 1)
                if (!(a & ax)) {
                    int b = a | ax;
                    if ((v[a] < 0) == (v[b] < 0))
                        continue;
                    double t = v[a] / (v[a] - v[b]);
                    Vector A{double(a & 1), double(a >> 1 & 1), double(a >> 2)},
                        B{double(b & 1), double(b >> 1 & 1), double(b >> 2)};
                    s = s + mix(A, B, t);
                    k++;
                }
        id[key(c.x, c.y, c.z)] = m.places.size();
        // The corner is the mean of the crossings. k can't be 0 here, because a cell with both
        // signs has a crossed edge.
        m.places.push_back(lo + (Vector{(double)c.x, (double)c.y, (double)c.z} + s * (1. / k)) * h);
    }

    m.marks.assign(m.places.size(), 0);
    for (auto& c : cells) {
        float v0 = val[key(c.x, c.y, c.z)];
        for (int ax = 0; ax < 3; ax++) {
            int d[3] = {0, 0, 0};
            d[ax] = 1;
            float v1 = val[key(c.x + d[0], c.y + d[1], c.z + d[2])];
            if ((v0 < 0) == (v1 < 0))
                continue;
            int u[3] = {0, 0, 0}, w[3] = {0, 0, 0};
            u[(ax + 1) % 3] = 1;
            w[(ax + 2) % 3] = 1;
            int q[4];
            bool ok = true;
            // Goes round the grid edge by steps (0,0), (1,0), (1,1), (0,1), so that q is a ring
            // and not a bow tie. If one of the four cells has no corner, the quad is left out.
            for (int k = 0; k < 4; k++) {
                int a = k == 1 || k == 2, b = k >= 2;
                auto it = id.find(key(c.x - a * u[0] - b * w[0], c.y - a * u[1] - b * w[1], c.z - a * u[2] - b * w[2]));
                if (it == id.end())
                    ok = false;
                else
                    q[k] = it->second;
            }
            if (!ok)
                continue;
            // Keeps the triangle normals pointing from negative to positive values, whichever way
            // the edge crosses.
            if (v0 >= 0)
                std::swap(q[1], q[3]);
            m.triangles.push_back({q[0], q[1], q[2]});
            m.triangles.push_back({q[0], q[2], q[3]});
        }
    }

    m.link();
    return m;
}
