// Skeleton (T pose), analytic skin weights in the modelling pose, and posing.
#pragma once
#include "remesh.h"
#include "shape.h"
#include <complex>
#include <map>

// Builds a skeleton in T pose from a Shape, works out how much each bone pulls a surface point,
// and bends points with a posed copy of the skeleton. Rig holds the bones at rest; its weights()
// takes a point in the modelling pose, and rest() carries that point to the T pose. Pose keeps
// turns relative to the parent and derives figure-space turns and places from them, and skin()
// moves a T-pose point by its weights. Bones are stored parents first, which the single pass in
// Pose::solve() depends on.
struct Matrix {
    Vector x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    Vector operator*(Vector p) const { return x * p.x + y * p.y + z * p.z; }
};

// The product applies b first and then a.
inline Matrix operator*(const Matrix& a, const Matrix& b) { return {a * b.x, a * b.y, a * b.z}; }
// This is the transpose, which is the inverse only for pure turns; a matrix with scale or shear
// would give a wrong result.
inline Matrix inv(const Matrix& a) { return {{a.x.x, a.y.x, a.z.x}, {a.x.y, a.y.y, a.z.y}, {a.x.z, a.y.z, a.z.z}}; }
// Turns by t radians about a, right-handed: a quarter turn about z takes x to y. The columns are
// the turned axes.
inline Matrix turn(Vector a, double t)
{
    a = normalized(a);
    double c = cos(t), s = sin(t);
    auto r = [&](Vector p) { return p * c + cross(a, p) * s + a * (dot(a, p) * (1 - c)); };
    return {r({1, 0, 0}), r({0, 1, 0}), r({0, 0, 1})};
}

// The turn that takes direction a to direction b by the shortest way. Lengths don't matter. For
// nearly equal directions the cross product gives no usable axis, so the result is no turn at all.
inline Matrix arc(Vector a, Vector b)
{
    a = normalized(a);
    b = normalized(b);
    Vector c = cross(a, b);
    double s = length(c), d = dot(a, b);
    return s < 1e-7 ? (d > 0 ? Matrix{} : turn({1, 0, 0}, M_PI)) : turn(c, std::atan2(s, d));
}

struct Quat {
    double x, y, z, w;
};

// Divides by the largest of the four parts, so a half turn is no problem: about x the diagonal is
// 1, -1, -1 and the sum -1, the second branch gives s = 4 and x = 1, where the first would divide
// by zero.
inline Quat quat(const Matrix& m)
{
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

// place and turn are in figure space at rest, not relative to the parent; parent is an index into
// the same list, -1 for the root.
struct Bone {
    std::string name;
    int parent;
    Vector place;
    Matrix turn;
};

// Bone number and share. weights() returns at most four, largest first, adding up to one.
typedef std::vector<std::pair<int, double>> Weights;
// The bones at rest, arms straight out, and how they pull the modelled surface.
struct Rig {
    std::vector<Bone> bones;
    std::map<std::string, int> numbers;
    // Held by reference, so the Shape must outlive the Rig.
    const Shape& shape;
    double thigh_y, knee_y, ankle_y, ball_z;
    Vector leg(double y) const
    {
        auto c = shape.leg(y);
        return {c[0], y, c[1]};
    }

    // Gives -1 for an unknown name; Pose uses the result as an index without a check.
    int at(const std::string& n) const
    {
        auto i = numbers.find(n);
        return i == numbers.end() ? -1 : i->second;
    }

    // The parent must have been added before, because its number is looked up here and solve()
    // needs it earlier in the list.
    void add(const std::string& n, const std::string& par, Vector p, Matrix r = {})
    {
        numbers[n] = bones.size();
        bones.push_back({n, par.empty() ? -1 : numbers[par], p, r});
    }

    Vector hand(Vector h) const
    {
        return shape.shoulder
            + Vector{shape.wrist_at + h.x * shape.hand_size, h.y * shape.hand_size, h.z * shape.hand_size};
    } // hand's own frame -> left hand at rest

    // Lays out the trunk, then both sides from the left side's measures, with S mirroring x for
    // the right one.
    Rig(const Shape& sh) : shape(sh)
    {
        bool m = shape.male;
        double ey = shape.eye_y;
        thigh_y = m ? .915 : .905;
        knee_y = m ? .492 : .488;
        ankle_y = .085;
        ball_z = m ? .040 : .030;
        add("root", "", {});
        add("pelvis", "root", {0, .968, -.016});
        add("spine_01", "pelvis", {0, 1.030, -.018});
        add("spine_02", "spine_01", {0, 1.140, -.018});
        add("spine_03", "spine_02", {0, 1.250, -.026});
        add("neck_01", "spine_03", {0, m ? 1.490 : 1.478, -.036});
        add("Head", "neck_01", {0, ey - .092, -.014 + shape.head_z}, turn({1, 0, 0}, .2));
        for (int k = 0; k < 2; k++) {
            double g = k ? -1 : 1;
            std::string e = k ? "_r" : "_l";
            auto S = [&](Vector p) { return Vector{p.x * g, p.y, p.z}; };
            add("clavicle" + e, "spine_03", S({.022, shape.shoulder.y + .030, -.002}));
            add("upperarm" + e, "clavicle" + e, S(shape.shoulder));
            add("lowerarm" + e, "upperarm" + e, S(shape.shoulder + Vector{shape.elbow_at, 0, 0}));
            // The y axis runs along the arm on both sides. The right matrix is written out and not
            // mirrored, because a mirrored one would no longer be a turn.
            Matrix h = k ? Matrix{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}} : Matrix{{0, -1, 0}, {1, 0, 0}, {0, 0, 1}};
            add("hand" + e, "lowerarm" + e, S(shape.shoulder + Vector{shape.wrist_at, 0, 0}), h);
            static const char* F[4] = {"index", "middle", "ring", "pinky"};
            for (int f = 0; f < 4; f++) {
                auto& q = shape.fingers[f];
                // A finger is given as base point, length q[3] and angle q[4] in the hand's xz
                // plane.
                Vector a{q[0], q[1], q[2]}, d{cos(q[4]), 0, sin(q[4])};
                // Joints as parts of the finger's length; the last is the tip. weights() uses the
                // same .46 and .76, so they must change together.
                double L[4] = {0, .46, .76, 1};
                std::string par = "hand" + e;
                Vector y = S(d), z{0, -1, 0};
                Matrix r{cross(y, z), y, z}; // z: palm, so a turn about x curls the finger
                for (int j = 0; j < 4; j++) {
                    std::string n = std::string(F[f]) + (j < 3 ? "_0" + std::to_string(j + 1) : "_04_leaf") + e;
                    add(n, par, S(hand(a + d * (q[3] * L[j]))), r);
                    par = n;
                }
            }
            std::string par = "hand" + e;
            for (int j = 0; j < 4; j++) {
                // The tip has no segment after it and takes the direction of the last one.
                Vector d = normalized(shape.thumb[std::min(j + 1, 3)] - shape.thumb[std::min(j, 2)]),
                       in = normalized(
                           Vector{.35, -.80, -.45} - d * dot(Vector{.35, -.80, -.45}, d)); // x: the way the thumb bends
                Vector y = S(d), x = S(in);
                // x and cross(y, x) are at right angles and equally long, so their sum lies at 45
                // degrees and is still square to y.
                if (!k)
                    x = normalized(
                        x + cross(y, x) * 1.0); // left: half way to the fingers, because both hands get the same signs
                Matrix r{x, y, cross(x, y)};
                std::string n = j < 3 ? "thumb_0" + std::to_string(j + 1) + e : "thumb_04_leaf" + e;
                add(n, par, S(hand(shape.thumb[j])), r);
                par = n;
            }
            add("thigh" + e, "pelvis", S(leg(thigh_y)));
            add("calf" + e, "thigh" + e, S(leg(knee_y) + Vector{0, 0, .004}));
            add("foot" + e, "calf" + e, S(leg(ankle_y)));
            add("ball" + e, "foot" + e, S({leg(.05).x, .022, ball_z}));
        }
        add("fest_rock", "pelvis", bones[at("pelvis")].place); // the game swings skirts with it
    }

    Vector to_arm(Vector p) const { return shape.to_arm(p); }
    // Beyond .20 along the arm a point belongs to it wholly or not at all. Nearer the shoulder the
    // share fades in along the arm and out with distance from its axis: at l.x = .1 it is full up
    // to r = .08 and zero from .12.
    double arm_share(Vector p) const
    {
        Vector l = to_arm(p);
        double r = std::sqrt(l.y * l.y + l.z * l.z);
        return l.x > .20 ? r < .11
                         : smooth_step(-.035, .060, l.x) * (1 - smooth_step(.060, .100, r - .2 * std::max(0., l.x)));
    }
    // what linear skinning does to a point that follows the arm by w when the arm hangs a below level: a turn and a
    // shrink in the xy plane
    static std::complex<double> blend(double w, double a) { return 1 - w + w * std::polar(1., -a); }
    // Treats x and y around the shoulder as a complex number, so that a turn with shrink is one
    // factor. Dividing by m undoes the hanging arm, the root keeps half of the shrink, and the
    // last factor swings to the new angle. With w = .5 and a right angle, |m| is .707, and
    // swinging to 0 moves the point outwards by 1.19. m must not be zero, as it would be for w =
    // .5 and a half turn.
    Vector swing(Vector p, double w, double to) const
    {
        Vector q = p - shape.shoulder;
        auto m = blend(w, shape.arm_down);
        std::complex<double> z = std::complex<double>(q.x, q.y) / m * std::sqrt(std::abs(m)) * blend(w, to);
        return shape.shoulder + Vector{z.real(), z.imag(), q.z};
    }

    Vector rest(Vector p, double w) const
    {
        return swing(p, w, 0);
    } // modelling pose -> T pose; half of the shrink is made good, the other half would show as a bulge under a raised
      // arm
    Vector rest(Vector p) const { return rest(p, arm_share(p)); }
    // weights of a point with x >= 0 in the modelling pose; arm: share of the whole arm
    Weights weights(Vector p, double arm) const
    {
        std::map<int, double> w;
        // Adds to what the bone already has and ignores tiny shares. An unknown name throws.
        auto put = [&](const char* n, double v) {
            if (v > 1e-4)
                w[numbers.at(n)] += v;
        };
        double rest = 1 - arm;
        if (arm > 0) {
            Vector l = to_arm(p);
            // The shares cross over in a band around the joint: at the elbow itself upper and
            // lower arm get half each.
            double fore = smooth_step(shape.elbow_at - .040, shape.elbow_at + .040, l.x),
                   hd = smooth_step(shape.wrist_at - .028, shape.wrist_at + .028, l.x - .0006);
            put("upperarm_l", arm * (1 - fore));
            put("lowerarm_l", arm * fore * (1 - hd));
            double h = arm * fore * hd;
            if (h > 0) {
                // Back into the hand's own units, the reverse of hand(), so the finger measures
                // apply directly.
                Vector q{(l.x - shape.wrist_at) / shape.hand_size, l.y / shape.hand_size, l.z / shape.hand_size};
                static const char* F[5] = {"index", "middle", "ring", "pinky", "thumb"};
                double best = 9, fs = 0, t = 0;
                int bf = -1;
                const double* bk = 0;
                for (int f = 0; f < 4; f++) {
                    auto& k = shape.fingers[f];
                    Vector a{k[0], k[1], k[2]}, d{cos(k[4]), 0, sin(k[4])};
                    // Distance to the finger as a segment, for picking the nearest one. t keeps
                    // the unclamped position, which tells how far the point lies in front of or
                    // behind the knuckle.
                    double u = dot(q - a, d), dist = length(q - a - d * clamp(u, -.01, k[3]));
                    if (dist < best) {
                        best = dist;
                        bf = f;
                        t = u;
                        bk = k;
                    }
                }
                fs = smooth_step(-.011, .007, t);
                // bk is set only if a finger is nearer than 9 hand units, so the arm share must
                // not be given to points far from the hand.
                double L = bk[3], j2 = smooth_step(L * .46 - .0065, L * .46 + .0065, t),
                       j3 = smooth_step(L * .76 - .0055, L * .76 + .0055, t);
                // thumb
                double td = 9, tt = 0, acc = 0;
                // Finds the nearest point on the three thumb segments; tt is the length along the
                // thumb up to it, with acc adding up the segments already passed.
                for (int j = 0; j < 3; j++) {
                    Vector a = shape.thumb[j], d = shape.thumb[j + 1] - a;
                    double l2 = length(d), u = clamp(dot(q - a, d) / l2, 0, l2), dist = length(q - a - d * (u / l2));
                    if (dist < td) {
                        td = dist;
                        tt = acc + u;
                    }
                    acc += l2;
                }
                double l0 = length(shape.thumb[1] - shape.thumb[0]), l1 = length(shape.thumb[2] - shape.thumb[1]);
                // The thumb's share grows along its first segment and fades with distance. It is
                // zero for a point well along a finger and closer to that finger, so the thumb
                // doesn't drag the finger beside it.
                double th = smooth_step(.10, .95, tt / l0) * (1 - smooth_step(.0125, .0200, td))
                    * (t > .012 && best < td ? 0 : 1);
                double t2 = smooth_step(l0 - .008, l0 + .007, tt), t3 = smooth_step(l0 + l1 - .006, l0 + l1 + .006, tt);
                // Splits v over three joints without loss: the three products add up to v.
                auto fin = [&](int f, double v, double a2, double a3) {
                    std::string n = F[f];
                    put((n + "_01_l").c_str(), v * (1 - a2));
                    put((n + "_02_l").c_str(), v * a2 * (1 - a3));
                    put((n + "_03_l").c_str(), v * a2 * a3);
                };
                // The thumb takes its part first, the finger a part of the remainder, the palm
                // what is left: h = 1, th = .2 and fs = .5 give .2, .4 and .4.
                fin(4, h * th, t2, t3);
                fin(bf, h * (1 - th) * fs, j2, j3);
                put("hand_l", h * (1 - th) * (1 - fs));
            }
        }
        if (rest > 0) {
            // The second factor fades the legs out towards the middle of the body. Below .79 it is
            // overruled, so the inner thighs follow the leg completely.
            double legs = (1 - smooth_step(.785, .908, p.y)) * smooth_step(-.004, .030, p.x);
            if (p.y < .79)
                legs = 1;
            if (legs > 0) {
                // Adding a part of z tilts the border between two bones, so knee and ankle are not
                // cut level.
                double kn = 1 - smooth_step(knee_y - .055, knee_y + .055, p.y - .25 * (p.z + .03)),
                       an = 1 - smooth_step(ankle_y - .030, ankle_y + .035, p.y + .25 * (p.z + .075)),
                       bl = smooth_step(ball_z - .020, ball_z + .018, p.z) * (p.y < .1);
                double l = rest * legs;
                put("thigh_l", l * (1 - kn));
                put("calf_l", l * kn * (1 - an));
                put("foot_l", l * kn * an * (1 - bl));
                put("ball_l", l * kn * an * bl);
            }
            double t = rest * (1 - legs), m = shape.male;
            // A window opens where the one before has closed or later (1.065 and 1.085, then
            // 1.195), so at a given height two trunk bones blend, not three.
            double a1 = smooth_step(.985, 1.065, p.y), a2 = smooth_step(1.085, 1.195, p.y),
                   a3 = smooth_step(1.195, 1.305, p.y),
                   an = smooth_step(-.022, .022, p.y - (1.478 + .012 * m) + .50 * (p.z + .01))
                * (1 - smooth_step(.040, .070, p.x)),
                   ah = smooth_step(-.020, .020, p.y - (shape.eye_y - .108) + .20 * p.z);
            // The tilted neck border is cut off below 1.40, and from 1.512 up the point belongs to
            // neck and head alone.
            if (p.y < 1.40)
                an = 0;
            an = std::max(an, smooth_step(1.488, 1.512, p.y));
            ah *= an; // the collar line 1.5 parts trunk and neck
            put("pelvis", t * (1 - a1));
            put("spine_01", t * a1 * (1 - a2));
            put("spine_02", t * a2 * (1 - a3));
            double top = t * a3 * (1 - an);
            double cl = .5 * smooth_step(.030, .095, p.x)
                * smooth_step(1.28, 1.36,
                    p.y); // halves: the arm dominates from a third on, which keeps armholes close to the trunk
            put("clavicle_l", top * cl);
            put("spine_03", top * (1 - cl));
            put("neck_01", t * an * (1 - ah));
            put("Head", t * ah);
        }
        Weights o(w.begin(), w.end());
        // Keeps the four strongest bones and scales them back to a sum of one: .5, .3, .1, .06 and
        // .04 lose the last, and .5 becomes .521. Without this skin() would shrink points towards
        // the origin.
        std::sort(o.begin(), o.end(), [](auto& a, auto& b) { return a.second > b.second; });
        if (o.size() > 4)
            o.resize(4);
        double sum = 0;
        for (auto& x : o)
            sum += x.second;
        for (auto& x : o)
            x.second /= sum;
        return o;
    }
};

// turns may be edited directly, but whole_turns and places are stale until solve(). The Rig is
// held by reference and must outlive the Pose.
struct Pose {
    const Rig& rig;
    std::vector<Matrix> turns; // seen from the parent
    std::vector<Vector> offsets;
    std::vector<Matrix> whole_turns; // seen from the figure, after solve()
    std::vector<Vector> places;
    Pose(const Rig& rig) : rig(rig) { reset(); }
    // Turns the figure-space rest pose into steps from parent to child; solve() then gives back
    // the rest places.
    void reset()
    {
        size_t n = rig.bones.size();
        turns.resize(n);
        offsets.resize(n);
        whole_turns.resize(n);
        places.resize(n);
        for (size_t i = 0; i < n; i++) {
            int q = rig.bones[i].parent;
            turns[i] = q < 0 ? rig.bones[i].turn : inv(rig.bones[q].turn) * rig.bones[i].turn;
            offsets[i]
                = q < 0 ? rig.bones[i].place : inv(rig.bones[q].turn) * (rig.bones[i].place - rig.bones[q].place);
        }
        solve();
    }

    // One pass is enough because a parent comes before its children and is finished when they read
    // it.
    void solve()
    {
        for (size_t i = 0; i < turns.size(); i++) {
            int q = rig.bones[i].parent;
            if (q < 0) {
                whole_turns[i] = turns[i];
                places[i] = offsets[i];
            } else {
                whole_turns[i] = whole_turns[q] * turns[i];
                places[i] = places[q] + whole_turns[q] * offsets[i];
            }
        }
    }

    // G is meant in figure space and is converted with the parent's present turn. Parents must
    // therefore be set first: turning a parent later carries the child along.
    void set(int i, const Matrix& G)
    {
        int q = rig.bones[i].parent;
        turns[i] = q < 0 ? G : inv(whole_turns[q]) * G;
        solve();
    }

    void add(const char* n, const Matrix& R)
    {
        int i = rig.at(n);
        set(i, R * whole_turns[i]);
    } // turn in skeleton space on top of the present pose

    // Aims the bone so that its child lies in direction d. It starts from the rest turn, so an
    // earlier turn of this bone is replaced, not added to.
    void point(const char* n, const char* child, Vector d)
    {
        int i = rig.at(n), c = rig.at(child);
        set(i, arc(rig.bones[c].place - rig.bones[i].place, d) * rig.bones[i].turn);
    }

    // Bends a two-bone limb so that c reaches to, with the middle joint on the side of pole. b
    // must be the direct child of a, and c of b, because the lengths are taken between their rest
    // places.
    void chain(const std::string& a, const std::string& b, const std::string& c, Vector to, Vector pole)
    {
        int i = rig.at(a), j = rig.at(b), k = rig.at(c);
        double l1 = length(rig.bones[j].place - rig.bones[i].place),
               l2 = length(rig.bones[k].place - rig.bones[j].place);
        Vector o = places[i], u = to - o;
        // A target out of reach is approached along its direction up to just short of full
        // stretch, and one too close is held at .05.
        double d = clamp(length(u), .05, .9995 * (l1 + l2));
        u = normalized(u);
        // Law of cosines for the angle at a: with both bones and d at .3, ca is .5, so the upper
        // bone leans 60 degrees off the line.
        double ca = clamp((l1 * l1 + d * d - l2 * l2) / (2 * l1 * d), -1, 1), sa = std::sqrt(1 - ca * ca);
        // Takes the part of pole square to the line, so pole must not point along it.
        Vector s = normalized(pole - u * dot(pole, u));
        Vector e = o + (u * ca + s * sa) * l1;
        // The upper bone goes first, since setting the lower one uses its parent's new turn.
        point(a.c_str(), b.c_str(), e - o);
        point(b.c_str(), c.c_str(), o + u * d - e);
    }

    // Linear blend: each bone carries the point from its rest frame to its posed frame, and the
    // results are averaged by weight. q must be in the T pose, so points from the modelling pose
    // go through Rig::rest() first. If n is given, it is turned the same way and replaced by the
    // unit result.
    Vector skin(Vector q, const Weights& w, Vector* n = 0) const
    {
        Vector o, m;
        for (auto& x : w) {
            Matrix R = whole_turns[x.first] * inv(rig.bones[x.first].turn);
            o = o + (R * (q - rig.bones[x.first].place) + places[x.first]) * x.second;
            if (n)
                m = m + (R * *n) * x.second;
        }
        if (n)
            *n = normalized(m);
        return o;
    }
};
