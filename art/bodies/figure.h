// A body as a mesh: the surface of the left half, cut where garments end, then both halves at rest with their weights
// and charts, and what is baked into its pictures.
#pragma once
#include "gltf.h"
#include "rig.h"
#include "uv.h"
#include "wear.h"

// Turns the implicit skin of a Shape into a rigged mesh with a picture layout, and bakes pictures
// for it. The Figure constructor works on the left half alone: it extracts and cuts the surface,
// fit() settles how far corners follow the arm, and build() swings them to rest, has lay() make
// the charts, and mirrors the result. That order is fixed, as each step reads what the one before
// left in half, arm, normals or charts. Afterwards the corner arrays run in parallel, and modelled
// keeps the hanging-arm positions at which the bakes and garment measures evaluate the shape.
// Picture holds the colours that a bake fills in.
struct Picture {
    int width = 0, height = 0;
    std::vector<Vector> colors;
    Vector at(double u, double v) const
    {
        // Taking off the floor makes the picture repeat: 1.25 and -.75 both read at .25.
        u -= std::floor(u);
        v -= std::floor(v);
        // Pixel centres lie at half steps, so with a width of 4, u = .125 gives x = 0 and reads
        // column 0 unmixed.
        double x = u * width - .5, y = v * height - .5;
        int x0 = std::floor(x), y0 = std::floor(y);
        double fx = x - x0, fy = y - y0;
        // The double modulo also brings negative indices into range. At u = 0 and width 4, x0 is
        // -1 and wraps to column 3, which is then mixed half and half with column 0.
        auto g = [&](int a, int b) {
            return colors[((b % height + height) % height) * width + (a % width + width) % width];
        };
        return mix(mix(g(x0, y0), g(x0 + 1, y0), fx), mix(g(x0, y0 + 1), g(x0 + 1, y0 + 1), fx), fy);
    }
};

// The fields skin and edge_length capture this, so a Figure has to stay where it was constructed;
// a copy would go on calling into the old object.
struct Figure {
    Shape shape;
    Rig rig;
    Mesh half;                           // the left one as modelled, arms hanging
    std::vector<double> arm;             // by its corners: how far they follow the arm
    std::vector<Vector> places, normals; // at rest, arms straight out
    std::vector<Vector> modelled;        // the same corners as modelled
    std::vector<Weights> weights;
    std::vector<std::array<int, 3>> triangles;
    std::vector<uint32_t> marks;
    size_t left = 0;                                                  // that many corners belong to the left half
    // Line i owns bit i + 1 in a corner's marks; bit 0 says that the corner lies on the mirror
    // plane.
    std::vector<std::pair<Field, std::function<bool(Vector)>>> lines; // edges run along their zeros, where they apply
    Field skin, edge_length;
    size_t seam0 = 0; // from that line on they are seams of the picture, too
    std::vector<Chart> charts;
    std::vector<std::array<double, 2>> uv;
    std::vector<int> chart_of;
    // Marks for the cuts made later, in the rest pose. They lie above bits 0 to 15, which the
    // mirror plane and the fifteen lines occupy.
    enum : uint32_t { COLLAR = 1u << 28, ARMHOLE = 1u << 29, CUT = 1u << 26 };
    Figure(bool male) : shape(male), rig(shape)
    {
        skin = [this](Vector p) { return shape.skin(p); };
        // The box begins at x = -.02 so that the surface crosses the mirror plane. Cutting at x =
        // 0 before dropping the other side leaves a straight border, marked with bit 0, on which
        // the halves can meet.
        half = nets(skin, {-.02, -.02, -.20}, {.74, 1.87, .18}, .0025);
        half.cut([](Vector p) { return p.x; }, skin, 1);
        half.keep([](Vector p) { return p.x; });
        edge_length = [this](Vector p) { // wanted edge length: fine at eyes, mouth, nose, ears and fingers, growing by
                                         // an eighth of the distance
            Vector h = shape.in_head(p);
            double l = .0250;
            // Each call can only shorten l, so the finest demand wins and the order of the calls
            // does not matter. Inside a region d is negative and counts as 0; .1 away from the
            // eye's the wish has grown from .0028 to .0148.
            auto at = [&](double fine, double d) { l = std::min(l, fine + .12 * std::max(0., d)); };
            at(.0145, length(h) - .13);
            if (h.z > 0)
                at(.0088, length(h - Vector{.02, -.03, .08}) - .06);
            at(.0028, length(h - Vector{shape.eye_x, 0, shape.eye_z + .012}) - .016);
            at(.0036, length(Vector{std::max(0., h.x - .024), h.y + .063, h.z - .085}) - .006);
            at(.0046, length(h - Vector{0, -.038, .09}) - .014);
            at(.0070, length(h - Vector{.075, -.012, -.015}) - .030);
            double u = rig.to_arm(p).x;
            // On the arm the length falls from .0200 to .0092 across the wrist and then to .0064
            // times the hand's size along the fingers.
            if (p.x > .2)
                at(lerp(lerp(.0200, .0092, smooth_step(shape.wrist_at - .04, shape.wrist_at + .05, u)),
                       .0064 * shape.hand_size, smooth_step(.07, .11, (u - shape.wrist_at) / shape.hand_size)),
                    0);
            if (p.y < .3)
                at(lerp(lerp(.0118, .0080, smooth_step(.05, .08, p.z)), .0220, smooth_step(.09, .26, p.y)), 0);
            return l;
        };
        // Remeshing moves corners, and this brings marked ones back onto their lines; without it
        // the borders of the garments would fray.
        auto pin = [this](uint32_t b, Vector p) {
            // A corner on the mirror plane is held there and follows no other line, since another
            // step could pull it off x = 0 and open a gap between the halves.
            if (b & 1) {
                p.x = 0;
                return p;
            }
            for (size_t i = 0; i < lines.size(); i++)
                if (b >> (i + 1) & 1) {
                    double d = lines[i].first(p);
                    // One Newton step along the gradient: at d = .002 and slope 1 the corner moves
                    // .002. A nearly flat field or a step of .01 or more is ignored, because it
                    // would throw the corner far away.
                    Vector g = gradient(lines[i].first, p);
                    double l = dot(g, g);
                    if (l > 1e-4) {
                        Vector st = g * (d / l);
                        if (length(st) < .01)
                            p = p - st;
                    }
                }
            return p;
        };
        // These rounds even out the raw surface before any line exists, so pin holds only the
        // mirror plane here.
        for (int i = 0; i < 4; i++)
            half.round(skin, edge_length, pin);
        // The line is stored before its cut, so the size already counts it: the first one gets 2u
        // << 0, which is bit 1 and what pin looks for.
        auto line = [&](Field g, std::function<bool(Vector)> in) {
            lines.push_back({g, in});
            half.cut(g, skin, 2u << (lines.size() - 1), in);
        };
        auto hd = [this](Vector p) { return shape.in_head({std::fabs(p.x), p.y, p.z}); };
        line([=](Vector p) { return shape.eye_open(hd(p)); },
            [=](Vector p) {
                Vector h = hd(p);
                return h.z > .04 && std::fabs(h.y) < .02 && h.x > .01 && h.x < .06
                    && length(h - Vector{shape.eye_x, 0, shape.eye_z}) > shape.eye_radius + .0002;
            });
        line(
            [=](Vector p) {
                Vector h = hd(p);
                return h.y - shape.mouth_y(h.x);
            },
            [=](Vector p) {
                Vector h = hd(p);
                return h.z > .05 && std::fabs(h.y + .063) < .015 && h.x < .0255;
            });
        // lay() refers to lines by number: 2 and 5 are the heights .2001 and .8601 here, 8 is the
        // first wrist ring. A line inserted before them shifts those numbers.
        for (double y : {.2001, .2399, .2599, .8601, 1.0199, 1.0601})
            line([=](Vector p) { return p.y - y; }, [=](Vector p) { return rig.arm_share(p) < .3; });
        // The arm hangs in the model, so the point is first brought to rest; a limit on the raw x
        // would cut the wrist askew.
        for (double x : {shape.shoulder.x + shape.wrist_at, shape.shoulder.x + shape.wrist_at - .0599})
            line([=](Vector p) { return rig.rest(p).x - x; }, [=](Vector p) { return rig.arm_share(p) > .7; });
        seam0 = lines.size();
        // Depth of the side seam: it follows the middle of the leg low down and passes over to the
        // trunk's own value between heights .82 and .98.
        auto zs = [=](double y) {
            return lerp(
                shape.leg(std::min(y, .86))[1], lerp(-.012, -.022, smooth_step(1.1, 1.4, y)), smooth_step(.82, .98, y));
        };
        line([=](Vector p) { return p.z - lerp(zs(p.y), shape.shoulder.z, smooth_step(0, .5, rig.arm_share(p))); },
            [=](Vector p) {
                Vector l = rig.to_arm(p);
                double k = rig.arm_share(p);
                // On the trunk the seam runs from the hip to below the head. Close to the shoulder
                // it goes both over and under the arm; from l.x = .10 on only the underside keeps
                // it, as far as just past the wrist.
                return p.x > .03
                    && (k < .05 ? p.y > .855 && p.y < shape.eye_y - .12
                                : l.x < .10 || (l.y < 0 && l.x < shape.wrist_at + .01));
            }); // side of the trunk, top of the shoulder, under the arm
        // Only the side nearer the other leg is cut here, with p.x below the leg's middle; the
        // trousers' outer side gets no seam from this line.
        line([=](Vector p) { return p.z - shape.leg(p.y)[1]; },
            [=](Vector p) { return p.y > .195 && p.y < .866 && p.x < shape.leg(p.y)[0]; }); // inner leg
        line(
            [=](Vector p) {
                // Dividing by the hand's size lets the same limits serve hands of different sizes.
                Vector l = rig.to_arm(p) * (1 / shape.hand_size);
                return l.y - lerp(-.001, -.0155, smooth_step(.036, .048, l.z));
            },
            [=](Vector p) {
                return rig.to_arm(p).x > shape.wrist_at - .01 && rig.arm_share(p) > .9;
            });                                                                          // round the hand
        line([=](Vector p) { return p.y - .009; }, [=](Vector p) { return p.y < .03; }); // sole
        line([=](Vector p) { return p.x - shape.leg(p.y)[0]; },
            [=](Vector p) { return p.y < .21 && p.y > .006 && p.z < shape.leg(p.y)[1]; }); // heel
        // The lines are now cut in, so these rounds restore even edges while pin keeps the marked
        // corners on their borders.
        for (int i = 0; i < 6; i++)
            half.round(skin, edge_length, pin, i < 5 ? .6 : .3);
        fit();
        build();
    }

    // Works in two stages: first a table of errors for 21 possible shares per free corner, then
    // repeated choices that weigh this error against the neighbours' shares. The table is built
    // once because evaluating the skin in four poses is the costly part.
    void fit()
    { // share of the arm: the one that keeps the skin on the modelled surface when the arm hangs, is half raised, is
      // level
        size_t n = half.places.size();
        arm.resize(n);
        const int K = 20;
        std::vector<std::array<float, K + 1>> E(n);
        std::vector<char> free(n, 0);
        std::vector<double> ang{0, .45, 1.10, 1.38}, wt{.8, 1, .9, 1};
        std::vector<Shape> sh(4, shape);
        // One copy of the shape per test pose, so that a swung corner can be measured against the
        // skin modelled with the arm at that angle.
        for (int i = 0; i < 4; i++)
            sh[i].arm_down = ang[i];
        parallel(n, [&](size_t i) {
            Vector p = half.places[i];
            arm[i] = rig.arm_share(p);
            Vector l = rig.to_arm(p);
            // Only corners around the shoulder are fitted. The others keep the share from
            // rig.arm_share and act as the fixed border of the smoothing.
            free[i] = p.y > 1.15 && l.x > -.13 && l.x < .20 && length(l) < .24;
            if (!free[i])
                return;
            for (int k = 0; k <= K; k++) {
                double e = 0, w = (double)k / K;
                for (int j = 0; j < 4; j++) {
                    Vector q = rig.swing(p, w, ang[j]);
                    // The limit of .02 stops a hopeless pose from outweighing the rest. Sinking
                    // below the skin costs half as much again as standing off: .002 inside at
                    // weight 1 gives 6e-6, stored as 6.
                    double d = clamp(sh[j].skin(q), -.02, .02);
                    e += wt[j] * d * d * (d < 0 ? 1.5 : 1);
                }
                E[i][k] = e * 1e6;
            }
        });
        for (int it = 0; it < 120; it++) {
            // Every corner reads the shares of the previous round and writes into the copy, so the
            // result does not depend on the order in which corners are handled.
            auto a = arm;
            parallel(n, [&](size_t i) {
                if (!free[i])
                    return;
                double m = 0, c = 0;
                for (int v : half.ring(i)) {
                    // Near neighbours count more; the added .004 bounds the factor at 250 when two
                    // corners almost coincide.
                    double g = 1 / (length(half.places[v] - half.places[i]) + .004);
                    m += arm[v] * g;
                    c += g;
                }
                m /= c;
                Vector l = rig.to_arm(half.places[i]);
                // A lower limit for corners well out on the arm: within 1.2 radii of its axis it
                // rises to .95, and it fades out by 1.6 radii. As it stays below 1, the last
                // candidate is open to every corner.
                double R = shape.arm(l.x)[3],
                       lo = .95 * smooth_step(-.01, .09, l.x)
                    * (1 - smooth_step(1.20, 1.60, std::sqrt(l.y * l.y + l.z * l.z) / R)),
                       best = 1e9, bw = 1;
                for (int k = 0; k <= K; k++) {
                    double w = (double)k / K;
                    if (w < lo)
                        continue;
                    // Straying from the neighbours' mean by one table step, .05, costs 8000 *
                    // .0025 = 20, on the same scale as the stored errors.
                    double e = E[i][k] + 8000 * (w - m) * (w - m);
                    if (e < best) {
                        best = e;
                        bw = w;
                    }
                }
                // Going only 70 percent of the way damps swinging between neighbours: from .2
                // towards .6 the share becomes .48.
                a[i] = lerp(arm[i], bw, .7);
            });
            arm = a;
        }
        // The choices come in steps of .05; three rounds of averaging with the ring smooth out
        // what is left of them.
        for (int it = 0; it < 3; it++) {
            auto a = arm;
            for (size_t i = 0; i < n; i++)
                if (free[i]) {
                    double m = 0;
                    auto r = half.ring(i);
                    for (int v : r)
                        m += arm[v];
                    a[i] = .5 * arm[i] + .5 * m / r.size();
                }
            arm = a;
        }
    }

    // Mixes two weight lists, with t = 0 giving x. The map joins entries of the same bone, the
    // four strongest stay, and the rest is shared out by rescaling: .4, .3, .2, .06, .04 loses the
    // last and is divided by .96. The lists must hold some positive weight, or the sum is zero.
    static Weights blend(const Weights& x, const Weights& y, double t)
    {
        std::map<int, double> o;
        for (auto& q : x)
            o[q.first] += q.second * (1 - t);
        for (auto& q : y)
            o[q.first] += q.second * t;
        Weights w(o.begin(), o.end());
        std::sort(w.begin(), w.end(), [](auto& a, auto& b) { return a.second > b.second; });
        if (w.size() > 4)
            w.resize(4);
        double s = 0;
        for (auto& q : w)
            s += q.second;
        for (auto& q : w)
            q.second /= s;
        return w;
    }
    // straight cuts in the T pose, for borders that lie across the shoulder or the face; d: signed value per vertex
    void cut_rest(Mesh& h, const Field& s, std::function<bool(Vector)> in, uint32_t bit = 0)
    {
        std::vector<double> d(h.places.size());
        for (size_t v = 0; v < d.size(); v++)
            d[v] = s(h.places[v]);
        // Corners close to the border are moved onto it before any edge is split, which avoids
        // thin slivers. Those already marked by another line or cut stay put, as moving them would
        // bend that border.
        for (size_t v = 0; v < d.size(); v++)
            if (in(h.places[v]) && std::fabs(d[v]) < .006 && !(h.marks[v] & ~(1u | 1u << 27))) {
                double e = 9;
                for (int x : h.ring(v))
                    e = std::min(e, length(h.places[x] - h.places[v]));
                // At most 30 percent of the shortest edge: with a neighbour .004 away a corner may
                // move for an offset up to .0012, so no triangle folds over.
                if (std::fabs(d[v]) > e * .30)
                    continue;
                Vector g = gradient(s, h.places[v]);
                if (h.marks[v] & 1)
                    g.x = 0;
                // Removing the part along the normal keeps the move within the surface. l is the
                // slope that remains; below .3 the surface lies almost along the border and the
                // step would grow too long.
                Vector t = g - normals[v] * dot(normals[v], g);
                double l = dot(t, g);
                if (l < .3)
                    continue;
                h.places[v] = h.places[v] - t * (d[v] / l);
                d[v] = 0;
                h.marks[v] |= bit | CUT;
            }
        // Moved corners have d = 0 exactly, so their edges show no change of sign and are not
        // split again.
        split(h, d, in, bit | CUT);
    }

    // Adds a corner where an edge crosses zero. d, modelled, normals and weights are indexed by
    // corner, so each must grow in the same turn as the mesh.
    void split(Mesh& h, std::vector<double>& d, std::function<bool(Vector)> in, uint32_t bit)
    {
        for (auto& e : h.edges()) {
            int x = e.first, y = e.second;
            if (d[x] * d[y] >= 0 || !(in(h.places[x]) && in(h.places[y])))
                continue;
            // Linear crossing point: -.001 and .003 give t = .25, a quarter of the way from x to
            // y.
            double t = d[x] / (d[x] - d[y]);
            // Only marks that both ends share pass to the new corner, which keeps an existing
            // border unbroken without spreading it to edges that merely touch it.
            h.split(x, y, mix(h.places[x], h.places[y], t), (h.marks[x] & h.marks[y]) | bit);
            d.push_back(0);
            modelled.push_back(mix(modelled[x], modelled[y], t));
            normals.push_back(normalized(mix(normals[x], normals[y], t)));
            weights.push_back(blend(weights[x], weights[y], t));
        }
    }

    bool ear(Vector p) const
    {
        Vector h = shape.in_head(p);
        return std::fabs(h.x) > .060 && length(Vector{0, h.y + .012, h.z + .013}) < .036;
    }

    // Brings the half to rest, cuts the borders that are straight in that pose, settles the
    // armhole, lays the charts and then emits both sides. h carries the rest positions while half
    // keeps the modelled ones.
    void build()
    {
        size_t k = half.places.size();
        Mesh h = half;
        modelled = half.places;
        normals.resize(k);
        weights.resize(k);
        parallel(k, [&](size_t i) {
            Vector q = half.places[i];
            weights[i] = rig.weights(q, arm[i]);
            h.places[i] = rig.rest(q, arm[i]);
            // The gradient is taken over a distance tied to the edge length, between .0010 and
            // .006, so the normal shows the form the mesh can carry. Ears use a shorter reach
            // because they are thin.
            Vector g = normalized(gradient(skin, q, clamp((ear(q) ? .40 : .75) * edge_length(q), .0010, .006)));
            // The normal turns by the same blended arm angle as the swing to rest; otherwise the
            // light on the raised arm would be that of the hanging one.
            normals[i] = turn_z(g, -std::arg(Rig::blend(arm[i], shape.arm_down)));
            if (h.marks[i] & 1) {
                // Forced onto the mirror plane, in place and in normal, so that both halves agree
                // there in shape and light.
                h.places[i].x = 0;
                normals[i].x = 0;
                normals[i] = normalized(normals[i]);
            }
        });
        for (int it = 0; it < 2; it++) {
            auto o = normals;
            parallel(k, [&](size_t i) {
                Vector q;
                auto r = h.ring(i);
                for (int v : r)
                    q = q + o[v];
                // The corner's own normal counts 1.2 against the mean of its ring, but 4 on the
                // ears, whose folds would otherwise be averaged away.
                normals[i] = normalized(o[i] * (ear(modelled[i]) ? 4 : 1.2) + q * (1. / r.size()));
                if (h.marks[i] & 1) {
                    normals[i].x = 0;
                    normals[i] = normalized(normals[i]);
                }
            });
        }
        // Each cut marks its corners with CUT, and later cuts leave those where they are, so an
        // earlier border takes precedence where two come close.
        auto Y = [](double y) { return [=](Vector p) { return p.y - y; }; };
        auto X = [](double x) { return [=](Vector p) { return p.x - x; }; };
        double e = shape.eye_y;
        for (double y : {.0380, .0400})
            cut_rest(h, Y(y), [](Vector p) { return p.y < .07; });
        cut_rest(h, Y(1.4399), [](Vector p) { return p.x < .205; });
        cut_rest(
            h, [](Vector p) { return p.x - Wear::armhole(p.y); },
            [](Vector p) { return p.y > 1.20 && p.y < 1.50 && p.x < .23; });
        cut_rest(
            h, Y(1.4999), [](Vector p) { return p.x < .16; }, COLLAR);
        for (double x : {.0601})
            cut_rest(h, X(x), [](Vector p) { return p.y > 1.4398 && p.y < 1.50; });
        cut_rest(h, Y(shape.male ? 1.4101 : 1.4601), [](Vector p) { return p.x < .085; });
        for (double x : {shape.male ? .2501 : .2301, shape.male ? .3299 : .3099})
            cut_rest(h, X(x), [](Vector) { return true; });
        for (double y : {e - .013, e + .016})
            cut_rest(h, Y(y), [=](Vector p) { return p.x < .060 && p.z > .03; });
        cut_rest(h, X(.054), [=](Vector p) { return p.z > .02 && p.y > e - .0131 && p.y < e + .0161; });
        { // where the arm takes over from the trunk: a clean armhole
            std::vector<double> d(h.places.size(), -1);
            int ua = rig.at("upperarm_l");
            auto top = [&](const Weights& q, double& x) {
                double o = 0;
                x = 0;
                for (auto& y : q)
                    if (y.first == ua)
                        x = y.second;
                    else
                        o = std::max(o, y.second);
                return o;
            };
            // Sets the arm's weight level with the strongest other bone, plus by, while the others
            // keep their proportions. With x = .5 and o = .4, r is .8 and t is .4444 - .0004 =
            // .4440, against .4448 for the other bone. x must lie strictly between 0 and 1, as the
            // code divides by both x and 1 - x.
            auto tie = [&](Weights& q, double by = -.0004) {
                double x, o = top(q, x), r = o / (1 - x), t = r / (1 + r) + by;
                for (auto& y : q)
                    y.second *= y.first == ua ? t / x : (1 - t) / (1 - x);
            }; // arm a hair below the strongest bone of the trunk
            for (size_t v = 0; v < d.size(); v++) {
                double x, o = top(weights[v], x);
                // Around the shoulder the sign tells whether the arm or another bone is strongest;
                // elsewhere a fixed 1 or -1 keeps the corner far from zero.
                d[v] = h.places[v].x < .30 && h.places[v].y > 1.2 ? x - o : h.places[v].x > .2 ? 1 : -1;
                if (std::fabs(d[v]) < .10 && x > 0) {
                    tie(weights[v]);
                    d[v] = 0;
                    h.marks[v] |= ARMHOLE;
                }
            }
            // Corners from here on come from the split. Their blended weights are only nearly
            // balanced, so they are tied afterwards like the others.
            size_t k0 = h.places.size();
            split(
                h, d, [](Vector) { return true; }, ARMHOLE);
            for (size_t v = k0; v < h.places.size(); v++)
                tie(weights[v]);
            for (size_t v = 0; v < h.places.size(); v++) { // the armband's zone belongs to the arm all round
                double x, o = top(weights[v], x);
                if (h.places[v].x > .2295 && h.places[v].x < .32 && h.places[v].y > 1.2 && x > .05 && x <= o)
                    tie(weights[v], .0004);
            }
        }
        // A triangle with all three corners on the armhole would be ringed by seam and become a
        // chart of its own. Taking the mark from the corner with the fewest marked neighbours
        // opens it and disturbs the ring least. A negative first index means the triangle is no
        // longer in use.
        for (auto& x : h.triangles)
            if (x[0] >= 0 && (h.marks[x[0]] & h.marks[x[1]] & h.marks[x[2]] & ARMHOLE)) {
                int best = x[0], bn = 99;
                for (int v : x) {
                    int c = 0;
                    for (int y : h.ring(v))
                        c += (h.marks[y] & ARMHOLE) != 0;
                    if (c < bn) {
                        bn = c;
                        best = v;
                    }
                }
                h.marks[best] &= ~ARMHOLE;
            } // no islands
        for (auto& q : weights)
            std::sort(q.begin(), q.end(), [](auto& a, auto& b) { return a.second > b.second; });
        h.link();
        lay(h);
        // both sides, a vertex per chart
        auto mir = [&](int b) {
            // Names ending in _l lead to the bone ending in _r, so upperarm_l gives upperarm_r;
            // bones without that ending stand for both sides.
            std::string x = rig.bones[b].name;
            size_t l = x.size();
            if (l > 2 && x[l - 2] == '_' && x[l - 1] == 'l') {
                x[l - 1] = 'r';
                return rig.at(x);
            }
            return b;
        };
        std::vector<Vector> P, N, A;
        std::vector<Weights> Q;
        Vector FL{-1, 1, 1};
        // The left side has to come first, because it records in c.id the corner numbers that the
        // right side takes over along the middle.
        for (int side = 0; side < 2; side++)
            for (auto& c : charts) {
                std::vector<int> o(c.corners.size());
                for (size_t i = 0; i < c.corners.size(); i++) {
                    int v = c.corners[i];
                    bool on = h.marks[v] & 1;
                    // Middle corners of the chart are shared instead of doubled, so the two halves
                    // are joined there in mesh and picture.
                    if (side && c.mid[i]) {
                        o[i] = c.id[i];
                        continue;
                    }
                    // A whole chart holds both halves, so the right one is reflected at its axis:
                    // with cx = .4, u = .35 becomes .45. Other charts use the same place in the
                    // picture for left and right.
                    Complex z = side && c.whole ? Complex(2 * c.cx - c.uv[i].real(), c.uv[i].imag()) : c.uv[i];
                    o[i] = P.size();
                    chart_of.push_back(&c - &charts[0]);
                    if (!side)
                        c.id.push_back(o[i]);
                    P.push_back(side ? h.places[v] * FL : h.places[v]);
                    N.push_back(side ? normals[v] * FL : normals[v]);
                    A.push_back(side ? modelled[v] * FL : modelled[v]);
                    uv.push_back({z.real(), z.imag()});
                    Weights q;
                    // On the mirror plane a side bone's weight is halved with its twin: thigh_l at
                    // .3 becomes .15 on each. Blending the list with itself at 0 then joins
                    // duplicates and limits it to four.
                    if (on) {
                        for (auto x : weights[v]) {
                            int b = mir(x.first);
                            if (b == x.first)
                                q.push_back(x);
                            else {
                                q.push_back({x.first, x.second / 2});
                                q.push_back({b, x.second / 2});
                            }
                        }
                        q = blend(q, q, 0);
                    } else {
                        q = weights[v];
                        if (side)
                            for (auto& y : q)
                                y.first = mir(y.first);
                    }
                    Q.push_back(q);
                }
                // Mirroring turns triangles inside out, so the right side swaps two corners to
                // face outwards again.
                for (auto& x : c.triangles)
                    triangles.push_back(side ? std::array<int, 3>{o[x[0]], o[x[2]], o[x[1]]}
                                             : std::array<int, 3>{o[x[0]], o[x[1]], o[x[2]]});
            }
        places = P;
        normals = N;
        modelled = A;
        weights = Q;
        marks.assign(places.size(), 0);
    }

    // Separates the surface along seams into charts, flattens each one and packs them into a
    // square picture. A corner on a seam can appear in several charts, or twice in one that is
    // merely slit.
    void lay(const Mesh& h)
    {
        uint32_t seam = COLLAR | ARMHOLE;
        for (size_t i = seam0; i < lines.size(); i++)
            seam |= 2u << i;
        for (int i : {2, 5, 8})
            seam |= 2u << i; // ankle, hip and wrist rings
        std::vector<int> id(h.triangles.size(), -1);
        for (size_t s0 = 0; s0 < h.triangles.size(); s0++)
            if (h.triangles[s0][0] >= 0 && id[s0] < 0) {
                Chart c;
                std::vector<int> st{(int)s0}, tr;
                id[s0] = charts.size();
                while (!st.empty()) {
                    int x = st.back();
                    st.pop_back();
                    tr.push_back(x);
                    for (int k = 0; k < 3; k++) {
                        int u = h.triangles[x][k], v = h.triangles[x][(k + 1) % 3];
                        // An edge is a seam only if both ends carry the same seam bit; two ends on
                        // different seams do not stop the fill.
                        if (h.marks[u] & h.marks[v] & seam)
                            continue;
                        for (int y : h.around(u, v))
                            if (id[y] < 0) {
                                id[y] = charts.size();
                                st.push_back(y);
                            }
                    }
                }
                // A union of triangle corners, numbered triangle * 3 + corner. Corners are joined
                // across edges that are no seam, so a mesh corner on a slit inside the chart falls
                // into one group per side and can be flattened open.
                std::vector<int> up(tr.size() * 3);
                for (size_t i = 0; i < up.size(); i++)
                    up[i] = i;
                std::function<int(int)> root = [&](int i) {
                    while (up[i] != i)
                        i = up[i] = up[up[i]];
                    return i;
                }; // corners that stay together
                std::map<int, int> pos;
                for (size_t i = 0; i < tr.size(); i++)
                    pos[tr[i]] = i;
                auto corner = [&](int i, int v) {
                    auto& x = h.triangles[tr[i]];
                    return i * 3 + (x[0] == v ? 0 : x[1] == v ? 1 : 2);
                };
                for (size_t i = 0; i < tr.size(); i++)
                    for (int k = 0; k < 3; k++) {
                        int u = h.triangles[tr[i]][k], v = h.triangles[tr[i]][(k + 1) % 3];
                        if (h.marks[u] & h.marks[v] & seam)
                            continue;
                        for (int y : h.around(u, v)) {
                            int j = pos[y];
                            up[root(corner(i, u))] = root(corner(j, u));
                            up[root(corner(i, v))] = root(corner(j, v));
                        }
                    }
                std::map<int, int> loc;
                Vector mean;
                for (size_t i = 0; i < tr.size(); i++) {
                    std::array<int, 3> q;
                    for (int k = 0; k < 3; k++) {
                        int v = h.triangles[tr[i]][k], r = root(i * 3 + k);
                        auto f = loc.find(r);
                        if (f == loc.end()) {
                            f = loc.emplace(r, (int)c.corners.size()).first;
                            c.corners.push_back(v);
                            mean = mean + h.places[v];
                        }
                        q[k] = f->second;
                    }
                    c.triangles.push_back(q);
                }
                mean = mean * (1. / c.corners.size());
                c.head = mean.y > 1.5;
                for (int v : c.corners) {
                    // Decides where the halves stay joined. Charts with a mean height of .9 or
                    // less do not, and on the head only the front and the crown do, which leaves a
                    // slit down the back.
                    bool md = (h.marks[v] & 1) && mean.y > .9
                        && (!c.head || h.places[v].z > -.01 || h.places[v].y > shape.eye_y + .113);
                    c.mid.push_back(md);
                    c.whole |= md;
                }
                charts.push_back(c);
            }
        std::vector<int> bad(charts.size());
        parallel(charts.size(), [&](size_t i) { bad[i] = flatten(charts[i], modelled); });
        std::vector<int> ord(charts.size());
        for (size_t i = 0; i < charts.size(); i++) {
            Chart& c = charts[i];
            ord[i] = i;
            // The head gets 1.6 times the scale, and so about 2.5 times as many pixels for the
            // same area of skin.
            double k = c.head ? 1.6 : 1;
            // Whole charts keep their direction, because their mirror axis has to stay at x = 0
            // and upright.
            if (c.whole) {
            } else { // longest side upright
                Complex m = 0, q = 0;
                for (auto& z : c.uv)
                    m += z;
                m /= (double)c.uv.size();
                for (auto& z : c.uv)
                    q += (z - m) * (z - m);
                // The sum of squares has twice the angle of the longest spread. Spread along 30
                // degrees gives 60, the root brings back 30, the conjugate turns that to 0 and the
                // factor i stands it upright.
                Complex r = std::conj(std::sqrt(q / std::abs(q))) * Complex(0, 1);
                for (auto& z : c.uv)
                    z = (z - m) * r;
            }
            double x0 = 1e9, x1 = -1e9, y0 = 1e9, y1 = -1e9;
            for (auto& z : c.uv) {
                z *= k;
                x0 = std::min(x0, z.real());
                x1 = std::max(x1, z.real());
                y0 = std::min(y0, z.imag());
                y1 = std::max(y1, z.imag());
            }
            // Only the left half has been flattened, so the width is doubled about the axis to
            // leave room for its reflection: -.001 to .2 becomes -.2 to .2.
            if (c.whole) {
                x1 = std::max(x1, -x0);
                x0 = -x1;
            }
            // A margin of .006 on every side keeps the borders that the bake paints beyond a chart
            // from running into the next one.
            c.w = x1 - x0 + .012;
            c.h = y1 - y0 + .012;
            for (auto& z : c.uv)
                z -= Complex(x0 - .006, y0 - .006);
            c.cx = c.w / 2;
        }
        // Tall charts go first, so that low ones can fill the room left above and beside them.
        std::sort(ord.begin(), ord.end(), [&](int x, int y) { return charts[x].h > charts[y].h; });
        double best = 1e9, W = 1;
        // The first pass tries widths and remembers the one with the smallest square; the second
        // repeats that width and stores the positions. Comparing w with W exactly works because
        // both passes add up the same steps.
        for (int pass = 0; pass < 2; pass++)
            for (double w = .9; w < 2.2; w += .01) {
                if (pass && w != W)
                    continue; // shelves, with a second row where there is room above a low chart
                // Height already filled in each column of .01. The widest try needs about 220 of
                // them.
                std::vector<double> top(400, 0);
                double H = 0;
                bool ok = true;
                for (int i : ord) {
                    Chart& c = charts[i];
                    int n = std::ceil(c.w / .01), lim = w / .01, bx = -1;
                    double by = 1e9;
                    for (int x = 0; x + n <= lim; x++) {
                        double y = 0;
                        for (int k = 0; k < n; k++)
                            y = std::max(y, top[x + k]);
                        // The lowest place wins, and the leftmost among equals, since a later
                        // column must be lower by more than rounding.
                        if (y < by - 1e-9) {
                            by = y;
                            bx = x;
                        }
                    }
                    if (bx < 0) {
                        ok = false;
                        break;
                    }
                    for (int k = 0; k < n; k++)
                        top[bx + k] = by + c.h;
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
        for (auto& c : charts) {
            for (auto& z : c.uv)
                z = Complex((z.real() + c.x) / size, (z.imag() + c.y) / size);
            // The axis moves with its chart, because build() reflects the right half at it in
            // picture coordinates.
            c.cx = (c.cx + c.x) / size;
        }
    }

    double size = 1; // metres of skin across the texture
    template<class C>
    Picture bake(int S, C color) const
    { // color(modelled point, u, v)
        return bake_triangles(S, [&](const std::array<int, 3>& x, const double* w, double u, double v) {
            return color(modelled[x[0]] * w[0] + modelled[x[1]] * w[1] + modelled[x[2]] * w[2], u, v);
        });
    }
    // What the mesh is too coarse for: lids, lips, ears.
    Picture normal_picture(int size) const
    {
        // Detail comes from a gradient over .0008, finer than the .0010 at which build() stops for
        // the mesh normals; the picture stores the difference between the two.
        return bake_triangles(size, [&](const std::array<int, 3>& t, const double* w, double, double) {
            Vector at = modelled[t[0]] * w[0] + modelled[t[1]] * w[1] + modelled[t[2]] * w[2],
                   left{std::fabs(at.x), at.y, at.z};
            // The skin is modelled on the left, so the normal is taken there, turned to rest as
            // build() does, and flipped in x for the right side.
            Vector fine = turn_z(
                normalized(gradient(skin, left, .0008)), -std::arg(Rig::blend(rig.arm_share(left), shape.arm_down)));
            if (at.x < 0)
                fine.x = -fine.x;
            return normal_color(
                t, places, normalized(normals[t[0]] * w[0] + normals[t[1]] * w[1] + normals[t[2]] * w[2]), fine);
        });
    }
    // As normal maps store it: `fine` seen from the surface whose normal is `coarse`.
    Vector normal_color(
        const std::array<int, 3>& t, const std::vector<Vector>& places, Vector coarse, Vector fine) const
    {
        Vector e1 = places[t[1]] - places[t[0]], e2 = places[t[2]] - places[t[0]];
        double u1 = uv[t[1]][0] - uv[t[0]][0], u2 = uv[t[2]][0] - uv[t[0]][0], v1 = uv[t[1]][1] - uv[t[0]][1],
               v2 = uv[t[2]][1] - uv[t[0]][1];
        // Twice the triangle's signed area in the picture. Near zero no directions can be derived,
        // so the neutral colour for an undisturbed normal is returned.
        double area = u1 * v2 - u2 * v1;
        if (std::fabs(area) < 1e-12)
            return {.5, .5, 1};
        // Solves the two edges for the directions in space in which u and v grow. Dividing by the
        // signed area keeps them right on mirrored triangles, where it is negative.
        Vector right = (e1 * v2 - e2 * v1) * (1 / area), up = (e2 * u1 - e1 * u2) * (1 / area);
        right = normalized(right - coarse * dot(right, coarse));
        up = normalized(up - coarse * dot(up, coarse));
        // At least .2 is kept along the coarse normal, so the detail cannot tip behind the
        // surface. If fine equals coarse the result is {.5, .5, 1}.
        Vector m = normalized(Vector{dot(fine, right), dot(fine, up), std::max(dot(fine, coarse), .2)});
        return {.5 + .5 * m.x, .5 + .5 * m.y, .5 + .5 * m.z};
    }

    template<class C>
    Picture bake_triangles(int S, C color) const
    { // color(triangle, shares of its corners, u, v)
        Picture t;
        t.width = t.height = S;
        // During the bake x also tells the state of a pixel: below 0 is empty, 0 to 1.5 was
        // painted from just outside a triangle, above 1.5 from inside, stored with 2 added.
        // Colours must therefore keep x between 0 and 1.5.
        t.colors.assign((size_t)S * S, Vector{-1, 0, 0});
        std::vector<Vector>& c = t.colors;
        // Each band writes only its own rows, so the bands can run side by side without locks, and
        // every band goes through the triangles in the same order.
        parallel(8, [&](size_t band) {
            int b0 = S * band / 8, b1 = S * (band + 1) / 8;
            for (auto& x : this->triangles) {
                Vector q[3];
                for (int k = 0; k < 3; k++)
                    q[k] = {uv[x[k]][0] * S, uv[x[k]][1] * S, 0};
                double lo = std::min(q[0].y, std::min(q[1].y, q[2].y)), hi = std::max(q[0].y, std::max(q[1].y, q[2].y));
                if (hi < b0 - 2 || lo > b1 + 2)
                    continue;
                double A = (q[1].x - q[0].x) * (q[2].y - q[0].y) - (q[2].x - q[0].x) * (q[1].y - q[0].y);
                if (std::fabs(A) < 1e-9)
                    continue;
                double L0 = std::min(q[0].x, std::min(q[1].x, q[2].x)), L1 = std::max(q[0].x, std::max(q[1].x, q[2].x));
                for (int py = std::max<int>(b0, lo - 1); py < std::min<int>(b1, hi + 2); py++)
                    for (int px = std::max<int>(0, L0 - 1); px < std::min<int>(S, L1 + 2); px++) {
                        // Shares of the three corners at the pixel's centre. The sign of A cancels
                        // out, so mirrored triangles work as well; e is negative outside.
                        double X = px + .5, Y = py + .5,
                               w0 = ((q[1].x - X) * (q[2].y - Y) - (q[2].x - X) * (q[1].y - Y)) / A,
                               w1 = ((q[2].x - X) * (q[0].y - Y) - (q[0].x - X) * (q[2].y - Y)) / A, w2 = 1 - w0 - w1,
                               e = std::min(w0, std::min(w1, w2));
                        bool in = e >= 0;
                        Vector& o = c[(size_t)py * S + px];
                        // Scaled by the root of the area, e roughly counts pixels, and up to 1.5
                        // of them beyond the edge are painted. A border pixel gives way to an
                        // inside one, and the first inside one stays, so where both halves share a
                        // chart the left decides.
                        if (e * std::sqrt(std::fabs(A)) < -1.5 || (!in && o.x >= 0) || (in && o.x > 1.5))
                            continue;
                        double shares[3] = {w0, w1, w2};
                        Vector col = color(x, shares, X / S, Y / S);
                        o = in ? col + Vector{2, 0, 0} : col;
                    }
            }
        });
        // The added 2 has to go before the filling below, which averages neighbouring colours.
        for (auto& v : c)
            if (v.x > 1.5)
                v.x -= 2;
        // Each round spreads colour one pixel further into the empty area, so filtering and
        // smaller versions do not draw the background into the seams.
        for (int it = 0; it < 6; it++) {
            auto o = c;
            parallel(S, [&](size_t y) {
                for (int x = 0; x < S; x++)
                    if (o[y * S + x].x < 0) {
                        Vector s;
                        int n = 0;
                        for (int k = 0; k < 9; k++) {
                            int X = x + k % 3 - 1, Y = (int)y + k / 3 - 1;
                            if (X < 0 || Y < 0 || X >= S || Y >= S || o[(size_t)Y * S + X].x < 0)
                                continue;
                            s = s + o[(size_t)Y * S + X];
                            n++;
                        }
                        if (n)
                            c[y * S + x] = s * (1. / n);
                    }
            });
        }
        // Anything still empty gets this colour. ClothPictures recognises bare pixels of its
        // normal map by the .78, so the two must be changed together.
        for (auto& v : c)
            if (v.x < 0)
                v = {.78, .57, .45};
        return t;
    }
    // How far trousers, jacket and vest stand off the skin at each corner.
    static constexpr double LOOSEST = .064;
    // Legs that touch here part in other poses: each keeps its half of the gap.
    double between_legs(Vector at, Vector out) const
    {
        // Away from the inner thighs there is no second leg to meet, and LOOSEST means no limit.
        if (at.y > .87 || at.y < .55 || at.z < -.05 || std::fabs(at.x) > .09)
            return LOOSEST;
        // Starts a little off the skin so as not to hit the surface it leaves, then advances by
        // the free distance. Half the way is returned: legs .02 apart leave .01 for each, and an
        // open way ends at LOOSEST or more.
        double t = .004;
        while (t < 2 * LOOSEST) {
            double free = skin(at + out * t);
            if (free < .0005)
                break;
            t += free;
        }
        return t / 2;
    }

    // Measures for each corner the way from the skin out to the surface of each garment, as a
    // share of LOOSEST: .016 becomes .25. Corners modelled above 1.56 stay at 0, and so does a
    // garment whose solid does not contain the corner.
    std::vector<std::array<double, 4>> looseness() const
    {
        Wear wear(shape);
        std::vector<std::array<double, 4>> out(places.size());
        parallel(places.size(), [&](size_t i) {
            if (modelled[i].y > 1.56)
                return;
            Vector outwards = normalized(gradient(skin, modelled[i], .004));
            auto gap = [&](double (Wear::*solid)(Vector) const, Vector way) {
                double d = 0;
                for (int step = 0; step < 40 && d < LOOSEST; step++) {
                    double in = -(wear.*solid)(modelled[i] + way * d);
                    if (in < .0002)
                        break;
                    // Advancing by only .8 of the depth guards against stepping through a thin
                    // place where the field overstates the distance.
                    d += in * .8;
                }
                return std::min(d, LOOSEST) / LOOSEST;
            };
            double trousers = std::min(gap(&Wear::trousers, outwards), between_legs(modelled[i], outwards) / LOOSEST),
                   jacket = gap(&Wear::jacket, outwards), vest = gap(&Wear::vest, Wear::to_vest(modelled[i], outwards));
            out[i] = {trousers, jacket, vest, 0};
        });
        return out;
    }

    // Compares the distance to the skin with the way gone along the normal at .0022, .0088, .0198
    // and .0352. Above flat skin both are equal and the result is 1; where other skin is nearer it
    // falls, though not below .45.
    double hollow(Vector q) const
    {
        Vector p = project(skin, q, 2), g = normalized(gradient(skin, p));
        double o = 0, w = 1;
        for (int i = 1; i <= 4; i++) {
            double d = .0022 * i * i;
            o += w * std::max(0., d - skin(p + g * d)) / d;
            w *= .6;
        }
        return clamp(1 - .38 * o, .45, 1);
    }

    Picture texture(int S) const
    {
        // Hollows change slowly and each needs several evaluations of the skin, so they are baked
        // at a quarter of the size and read back smoothly through at().
        Picture ao = bake(S / 4, [&](Vector q, double, double) {
            double k = hollow(q);
            return Vector{k, k, k};
        });
        return bake(S, [&](Vector q, double u, double v) {
            Vector c = shape.paint(q);
            Vector h = shape.in_head({std::fabs(q.x), q.y, q.z});
            // The shade counts .4 on the body and up to .7 on the head. It fades out around the
            // eyes and is weakened at the mouth, but only in front: adding (h.z < 0) lifts the
            // back of the head past the eye limit.
            double k = lerp(1, ao.at(u, v).x,
                q.y > shape.eye_y - .13 && h.x < .1
                    ? .7 * smooth_step(.012, .024, length(Vector{h.x - shape.eye_x, h.y * 1.5, 0}) + (h.z < 0))
                        * (1 - .7 * std::exp(-std::pow(length(Vector{h.x * .5, h.y + .066, 0}) / .016, 4)) * (h.z > 0))
                    : .4);
            // Red is darkened less, which keeps the shade warm: at k = .6 it is multiplied by .74,
            // green and blue by .6.
            return Vector{c.x * lerp(k, 1, .35), c.y * k, c.z * k};
        });
    } // a little of the hollows' shade baked in

    void balls(std::vector<Vector>& P, std::vector<Vector>& N, std::vector<std::array<double, 2>>& U,
        std::vector<std::array<int, 3>>& T) const
    {                       // both eyeballs, iris in the middle of the picture
        int R = 10, C = 16; // the back is never seen
        for (int e = 0; e < 2; e++) {
            int b = P.size();
            for (int i = 0; i <= R; i++)
                for (int j = 0; j <= C; j++) {
                    // The rings reach 2.2 radians, past the widest part, and lie closer together
                    // near the iris. The last column repeats the first, so j + 1 needs no
                    // wrapping.
                    double th = 2.2 * std::pow((double)i / R, 1.1), ph = 2 * M_PI * j / C;
                    Vector q{sin(th) * cos(ph), sin(th) * sin(ph), cos(th)};
                    P.push_back(shape.eye(e ? -1 : 1) + q * shape.ball());
                    N.push_back(q);
                    // Behind the widest part q turns back towards the middle; dividing by the sine
                    // holds the picture coordinate on the outer circle, so the iris does not show
                    // again at the back.
                    double k = q.z < 0 ? 1 / std::max(.3, sin(th)) : 1;
                    U.push_back({.5 + q.x * k * .435, .5 + q.y * k * .435});
                }
            for (int i = 0; i < R; i++)
                for (int j = 0; j < C; j++) {
                    int x = b + i * (C + 1) + j, y = x + C + 1;
                    // All corners of ring 0 coincide at the pole, which would leave this triangle
                    // without area.
                    if (i)
                        T.push_back({x, y + 1, x + 1});
                    T.push_back({x, y, y + 1});
                }
        }
    }
    // eyebrows: a thin raised strip on the skin, following the brow line
    void brows(std::vector<Vector>& P, std::vector<Vector>& N, std::vector<std::array<int, 3>>& T) const
    {
        const int C = 18, R = 5;
        for (int side = 0; side < 2; side++) {
            int b = P.size();
            for (int i = 0; i <= C; i++)
                for (int j = 0; j < R; j++) {
                    double x = lerp(.0105, .0535, (double)i / C), lo = .005, hi = .045, best = 9, yc = 0;
                    // Searches upwards in steps of .0002 for the height where the brow's distance
                    // is lowest; that becomes the strip's middle line in this column.
                    for (double y = lo; y < hi; y += .0002) {
                        double d = shape.brow_dist({x, y, .08});
                        if (d < best) {
                            best = d;
                            yc = y;
                        }
                    }
                    // The distance is negative inside the brow, so -best serves as half its width,
                    // with .0003 as the least where the column misses it. v goes from -1 to 1 over
                    // the five rows.
                    double w = std::max(.0003, -best), v = (j - 2) / 2., y = yc + v * w * 1.05; // row across the brow
                    Vector p{x * shape.head_size, shape.eye_y + y * shape.head_size, .14};
                    // Comes from in front of the face and closes in on the skin. The least step of
                    // 1e-5 keeps it moving until it is slightly inside.
                    for (int k = 0; k < 60; k++)
                        p.z -= std::max(skin(p) * .7, 1e-5);
                    Vector g = normalized(gradient(skin, p, 1e-3));
                    // The middle row stands .0010 above the skin and the outer rows sink .0003
                    // below it, so the strip's edges show no gap.
                    p = p + g * ((1 - v * v) * .0013 - .0003);
                    Vector X{side ? -1. : 1., 1, 1};
                    P.push_back(p * X);
                    N.push_back(normalized(g + Vector{0, v * .7, 0}) * X);
                }
            for (int i = 0; i < C; i++)
                for (int j = 0; j + 1 < R; j++) {
                    int a = b + i * R + j, c = a + R;
                    // The right brow is mirrored in x, which reverses its triangles, so their
                    // corners are listed the other way round.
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
