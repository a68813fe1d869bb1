/*
 * Describes a standing male or female figure as signed distance formulas and colours its skin. The
 * constructor picks the sizes and the cross-section tables; body() blends trunk, arms and legs
 * from them, and skin() joins neck and head() to that. hair() and eyes() give separate solids in
 * the same place. paint() reuses the lip, lid, nostril and hairline functions that shape the
 * surface, so moving a feature moves its colour too. Points pass between three frames: the body in
 * metres, the head through in_head(), and the arm, turned by arm_down about the shoulder.
 */
#pragma once
#include "solid.h"

// One figure as a solid: f(p) < 0 inside. Metres, y up, soles at 0, face to +z, the figure's left at +x.
struct Shape {
    bool male;
    // When false, body() leaves out the arms together with the hands.
    bool has_arms = true;
    // eye_x, eye_z and eye_radius are in head units, before head_size is applied; eye_y and head_z
    // are in metres. The initial head_z and head_size are the female values, which the male branch
    // replaces.
    double eye_y, eye_x, eye_z, eye_radius, head_z = .002, head_size = 1.075;
    double arm_down = .85; // radians below the horizontal
    Vector shoulder;
    // Measured along the arm from the shoulder, the x that to_arm() returns. hand() and nail()
    // take wrist_at as their origin, so it has to agree with the rows of the arm table.
    double elbow_at, wrist_at;
    double hand_size;
    // A row holds its key first (height, or distance along the arm) and then as many values as the
    // number in the brackets. Lookups return those values without the key, so c[0] is the second
    // number of a row.
    Table<4> torso;
    Table<6> leg;
    Table<6> arm;
    Shape(bool m) : male(m)
    {
        if (!m) {
            eye_y = 1.656;
            eye_x = .0340;
            eye_z = .0580;
            eye_radius = .0155;
            shoulder = {.158, 1.408, -.022};
            elbow_at = .275;
            wrist_at = .525;
            hand_size = 1;
            // height, half width, front, back, squareness
            torso = Table<4>(
                {{{1.52, .046, .028, -.052, 2}}, {{1.49, .054, .030, -.062, 2}}, {{1.46, .078, .036, -.074, 2}},
                    {{1.43, .106, .048, -.084, 2.1}}, {{1.40, .122, .060, -.092, 2.2}},
                    {{1.35, .132, .074, -.098, 2.3}}, {{1.30, .134, .082, -.098, 2.3}},
                    {{1.25, .129, .085, -.093, 2.3}}, {{1.20, .120, .083, -.084, 2.3}},
                    {{1.15, .111, .080, -.075, 2.3}}, {{1.11, .109, .080, -.070, 2.3}},
                    {{1.07, .115, .082, -.072, 2.3}}, {{1.03, .128, .085, -.079, 2.3}}, {{.99, .141, .086, -.090, 2.3}},
                    {{.95, .150, .083, -.099, 2.3}}, {{.91, .146, .076, -.098, 2.2}}, {{.87, .106, .060, -.076, 2}},
                    {{.845, .066, .046, -.058, 2}}, {{.828, .032, .030, -.042, 2}}, {{.818, .014, .016, -.028, 2}},
                    {{.810, .010, .010, -.022, 2}}},
                .012);
            // height, centre x, centre z, out, in, front, back
            leg = Table<6>(
                {{{1.16, .060, -.012, .004, .004, .004, .004}}, {{1.12, .060, -.012, .005, .005, .005, .005}},
                    {{1.06, .060, -.012, .022, .022, .022, .028}}, {{1.02, .068, -.012, .046, .046, .046, .056}},
                    {{.97, .080, -.014, .070, .068, .068, .080}}, {{.92, .086, -.015, .080, .082, .082, .092}},
                    {{.87, .090, -.015, .085, .086, .087, .094}}, {{.82, .092, -.014, .083, .081, .087, .091}},
                    {{.78, .093, -.014, .080, .077, .085, .087}}, {{.74, .094, -.014, .077, .075, .083, .083}},
                    {{.66, .095, -.016, .070, .070, .076, .073}}, {{.58, .094, -.021, .061, .063, .067, .063}},
                    {{.52, .093, -.026, .054, .056, .060, .056}}, {{.475, .092, -.030, .050, .052, .056, .050}},
                    {{.43, .091, -.035, .048, .048, .048, .052}}, {{.37, .091, -.043, .051, .049, .043, .061}},
                    {{.32, .092, -.049, .050, .046, .040, .061}}, {{.26, .092, -.057, .043, .039, .037, .051}},
                    {{.19, .092, -.065, .033, .032, .033, .038}}, {{.13, .092, -.070, .029, .029, .031, .033}},
                    {{.09, .092, -.073, .030, .030, .033, .034}}, {{.05, .092, -.076, .030, .029, .033, .036}}},
                .014);
            // distance from the shoulder, offset up and forward, then up, down, front, back
            arm = Table<6>({{{0, 0, 0, .045, .047, .046, .046}}, {{.03, 0, 0, .046, .048, .047, .047}},
                               {{.08, 0, 0, .043, .044, .044, .044}}, {{.14, 0, 0, .037, .039, .039, .040}},
                               {{.20, 0, 0, .033, .036, .036, .036}}, {{.25, 0, 0, .030, .033, .034, .034}},
                               {{.28, 0, 0, .030, .032, .035, .034}}, {{.32, 0, .001, .030, .033, .038, .034}},
                               {{.37, 0, .001, .028, .031, .036, .031}}, {{.43, 0, .001, .023, .025, .030, .027}},
                               {{.49, 0, .0, .0185, .0195, .0255, .0245}}, {{.525, 0, .0, .0160, .0170, .0250, .0240}},
                               {{.56, 0, 0, .014, .016, .027, .026}}},
                .010);
        } else {
            // The male numbers are absolute too, not scaled from the female ones. A change of
            // height has to be carried through the eye, the shoulder and the three tables
            // together.
            eye_y = 1.699;
            eye_x = .0322;
            eye_z = .0580;
            eye_radius = .0150;
            head_z = .004;
            head_size = 1.125;
            shoulder = {.182, 1.425, -.024};
            elbow_at = .29;
            wrist_at = .56;
            hand_size = 1.1;
            // Same columns as the female table. Front and back are signed z positions here, while
            // the leg and arm tables store radii around a centre.
            torso = Table<4>(
                {{{1.55, .050, .034, -.056, 2}}, {{1.50, .056, .036, -.070, 2}}, {{1.47, .082, .044, -.086, 2}},
                    {{1.44, .122, .056, -.100, 2.1}}, {{1.40, .158, .074, -.110, 2.3}},
                    {{1.35, .176, .089, -.116, 2.5}}, {{1.30, .177, .097, -.114, 2.5}},
                    {{1.25, .168, .098, -.107, 2.5}}, {{1.20, .154, .095, -.098, 2.5}},
                    {{1.15, .146, .091, -.090, 2.4}}, {{1.10, .141, .089, -.085, 2.4}},
                    {{1.05, .141, .089, -.086, 2.4}}, {{1.00, .145, .088, -.092, 2.4}}, {{.95, .146, .084, -.098, 2.3}},
                    {{.91, .138, .077, -.096, 2.2}}, {{.87, .104, .064, -.076, 2}}, {{.845, .066, .050, -.058, 2}},
                    {{.828, .032, .032, -.042, 2}}, {{.818, .014, .018, -.028, 2}}, {{.810, .010, .010, -.022, 2}}},
                .012);
            // The top rows shrink to 4 mm inside the trunk, so the end of the leg stays hidden
            // there. The lowest row is at .05, where foot() has already been blended in.
            leg = Table<6>(
                {{{1.16, .060, -.012, .004, .004, .004, .004}}, {{1.12, .060, -.012, .005, .005, .005, .005}},
                    {{1.06, .060, -.012, .022, .022, .022, .028}}, {{1.02, .068, -.012, .044, .046, .046, .056}},
                    {{.97, .080, -.014, .060, .068, .070, .078}}, {{.92, .088, -.015, .070, .080, .083, .088}},
                    {{.87, .093, -.015, .076, .088, .088, .092}}, {{.82, .096, -.014, .081, .084, .089, .090}},
                    {{.78, .097, -.014, .080, .081, .088, .087}}, {{.74, .098, -.014, .079, .079, .087, .084}},
                    {{.66, .098, -.016, .073, .073, .081, .076}}, {{.58, .098, -.021, .065, .066, .072, .067}},
                    {{.52, .097, -.026, .058, .059, .064, .060}}, {{.475, .096, -.030, .054, .056, .060, .054}},
                    {{.43, .095, -.035, .052, .052, .052, .056}}, {{.37, .095, -.043, .056, .054, .047, .067}},
                    {{.32, .096, -.050, .055, .051, .043, .067}}, {{.26, .096, -.058, .047, .043, .040, .056}},
                    {{.19, .096, -.066, .037, .035, .036, .042}}, {{.13, .096, -.072, .033, .032, .034, .037}},
                    {{.09, .096, -.076, .034, .034, .037, .038}}, {{.05, .096, -.079, .034, .033, .037, .040}}},
                .014);
            // The rows run on to .60, 4 cm past wrist_at, so that the forearm overlaps the palm
            // and the two can be blended without a gap.
            arm = Table<6>({{{0, 0, 0, .050, .056, .056, .055}}, {{.03, 0, 0, .057, .061, .062, .060}},
                               {{.08, 0, 0, .058, .058, .060, .058}}, {{.14, 0, 0, .051, .053, .054, .054}},
                               {{.20, 0, 0, .046, .049, .050, .048}}, {{.26, 0, 0, .037, .041, .041, .041}},
                               {{.29, 0, 0, .036, .039, .042, .041}}, {{.33, 0, .001, .037, .041, .047, .041}},
                               {{.39, 0, .001, .034, .038, .045, .038}}, {{.46, 0, .001, .027, .030, .037, .033}},
                               {{.52, 0, .0, .0215, .0225, .0300, .0285}}, {{.56, 0, .0, .0190, .0200, .0290, .0275}},
                               {{.60, 0, 0, .016, .018, .031, .030}}},
                .010);
        }
    }

    // Shifts to the shoulder, then turns by arm_down. The female wrist lies at x .158 + .525 *
    // .660 = .505 and y 1.408 - .525 * .751 = 1.014, and comes out as about (.525, 0, 0). body()
    // and nail() write out the same turn, so a change of sign or order belongs in all three
    // places.
    Vector to_arm(Vector p) const
    { // x along the arm, y up from it, z forward
        Vector q = p - shoulder;
        double c = cos(arm_down), n = sin(arm_down);
        return {q.x * c - q.y * n, q.x * n + q.y * c, q.z};
    }
    // ---- head, in metres around the point between the eyes (x 0, y eye_y, z 0), x already |x|
    // lips: height over the surface beneath, seen from the front; part: 0 none .. 1 lip colour, slit: 1 on the mouth
    // line
    double mouth_half() const { return male ? .0272 : .0256; }
    double mouth_y(double x) const
    { // the line between the lips; its corners smile a little
        // The clamp runs to 1.1, a little past the corner, so the cubic rise doesn't stop right at
        // it. A female corner is .0026 above the base line, and the middle dips by .0004.
        double t = clamp(x / mouth_half(), 0, 1.1);
        return -.0632 + (male ? .0017 : .0026) * t * t * t - .0004 * std::exp(-std::pow(x / .006, 2));
    }

    double lips(Vector h, double* part = 0, double* slit = 0) const
    {
        // w is 1 in the middle and 0 at the corner, and both lip heights shrink with it. The clamp
        // keeps the square root real beyond the corner.
        double W = mouth_half(), t = clamp(h.x / W, 0, 1), w = std::sqrt(1 - t * t), ym = mouth_y(h.x);
        // up and lo are the heights of the two lips. The narrow bell takes .0011 off the upper one
        // for the notch: .0068 - .0011 = .0057 at the female middle.
        double up = (male ? .0056 : .0068) * std::pow(w, 1.5) - .0011 * std::exp(-std::pow(h.x / .0042, 2)),
               lo = (male ? .0068 : .0080) * std::pow(w, 1.2);
        // s counts distance from the mouth line in lip heights, so 1 is the lip's edge. The floor
        // of 1e-5 prevents a division by zero at the corners, where the heights vanish.
        double y = h.y - ym, s = y > 0 ? y / std::max(up, 1e-5) : -y / std::max(lo, 1e-5), A = y > 0 ? .0027 : .0036;
        // Both outputs are written before the early return below, so a caller that passes pointers
        // gets values beside the mouth as well.
        if (part)
            *part = (h.x < W) * (1 - smooth_step(.90, 1.08, s));
        if (slit)
            *slit = (h.x < W * 1.02) * std::exp(-std::pow(y / .0009, 2));
        if (h.x >= W)
            return 0;
        // The bulge is 0 on the mouth line and again at s = 1.25. The power .62 moves its peak
        // towards the line, to s about .41. The max keeps a rounding error below zero out of the
        // fractional power, which would give NaN.
        double p = s < 1.25 ? std::pow(std::max(0., sin(M_PI * std::pow(s / 1.25, .62))), .8) : 0;
        return A * (male ? .8 : 1) * std::pow(w, .8) * p;
    }

    // Takes the largest of the limits: upper lid, lower lid, half width and the front side of the
    // eye's centre. A point has to satisfy all of them to be inside. The shared term .0014 * u
    // tilts the opening, lifting the outer corner.
    double eye_open(Vector h) const
    { // <0 inside the opening between the lids, seen from the front
        Vector q = h - Vector{eye_x, 0, eye_z};
        double w = .0154, u = clamp(q.x / w, -1, 1), m = male ? .92 : 1;
        double top = .0070 * m * (1 - std::pow(std::fabs(u - .06), 2.5)) + .0014 * u,
               bot = -.0056 * m * (1 - std::pow(std::fabs(u), 2.2)) + .0014 * u;
        return std::max(std::max(std::max(q.y - top, bot - q.y), std::fabs(q.x) - w), -q.z) * .85;
    }

    // Returns a weight from 0 to 1 that peaks along an arc above the eye. It fades out towards the
    // ends of the arc and is 0 for h.z up to .04, since x and y alone would also match the back of
    // the head. head() turns it into depth, paint() into shade.
    double fold(Vector h) const
    {
        Vector q = h - Vector{eye_x, 0, eye_z};
        double u = q.x / .0165, f = q.y - (.0112 * (1 - std::pow(std::fabs(u) / 1.18, 2.6)) + .0014 * u);
        return std::exp(-std::pow(f / .0014, 2)) * (1 - smooth_step(.70, 1.12, std::fabs(u))) * (h.z > .04);
    }

    double nostril(Vector h) const
    {
        double m = male;
        return ellipsoid(turn_x(h - Vector{.0061 + .0008 * m, -.0432, .0885}, .35), {.0029, .0040, .0056});
    }

    // Measures up or down from a curved centre line, adds the overrun beyond x .012 to .052, and
    // subtracts the half width. That width tapers outwards: the female .0035 ends at .0035 * .28,
    // about .001.
    double brow_dist(Vector h) const
    { // brow area seen from the front
        double x = h.x, t = clamp((x - .012) / .040, 0, 1),
               y = (male ? .0232 : .0252) + (male ? .0026 : .0036) * sin(t * 2.7) - .0022 * t * t,
               w = (male ? .0046 : .0035) * (1 - .72 * t * t);
        double e = x < .012 ? .012 - x : x > .052 ? x - .052 : 0;
        return std::sqrt((h.y - y) * (h.y - y) + e * e) - w;
    }

    double head(Vector h) const
    {
        double R = eye_radius;
        Vector e{eye_x, 0, eye_z};
        // As a number, m switches the male additions below on or off inside the sizes.
        double m = male ? 1 : 0;
        // The order of the steps matters: a solid joined with soft_min after a cut can fill it
        // again, and a cut made with soft_max takes away whatever was joined before it. The last
        // argument is the width of the blend.
        double d = ellipsoid(h - Vector{0, .031, -.010}, {.0755, .083, .094});           // skull
        d = soft_min(d, ellipsoid(h - Vector{0, .036, .026}, {.064, .056, .0535}), .03); // forehead
        d = soft_min(
            d, ellipsoid(h - Vector{0, -.026, .016}, {.0570 + .002 * m, .070, .060}), .035); // middle of the face
        d = soft_min(d,
            cone(h, {.008 + .003 * m, -.092 - .003 * m, .058}, {.0400 + .0065 * m, -.053 - .006 * m, .010},
                .0120 + .002 * m, .013),
            .040); // jaw
        d = soft_min(d, ellipsoid(h - Vector{0, -.0940 - .004 * m, .0700 + .002 * m}, {.013 + .005 * m, .0125, .0145}),
            .024);                                                                                      // chin
        d = soft_min(d, ellipsoid(h - Vector{.043, -.021, .046}, {.020, .013, .018}), .032);            // cheekbone
        d = soft_min(d, ellipsoid(h - Vector{.020, .022, .062}, {.026, .010, .0135 + .005 * m}), .040); // brow
        d = soft_max(d, -ellipsoid(h - Vector{.0335, .001, .1010}, {.020, .0115, .0215}), .022);        // eye socket
        double nose = cone(h, {0, .006, .0745}, {0, -.029, .0945}, .0056 + .0014 * m, .0070 + .0012 * m);
        nose = soft_min(nose, ellipsoid(h - Vector{0, -.0325, .0950}, {.0080 + .0012 * m, .0074, .0078}), .008);
        nose = soft_min(
            nose, ellipsoid(turn_x(h - Vector{.0108 + .0016 * m, -.0368, .0850}, .25), {.0050, .0066, .0092}), .007);
        nose = soft_min(nose, cone(h, {0, -.0385, .0925}, {0, -.0425, .0810}, .0030, .0040), .004);
        // The nose is put together on its own with tight blends and joined as one piece. Adding
        // its parts to the face singly would blur them with the wider blends used there.
        d = soft_min(d, nose, .012);
        d = soft_max(d, -nostril(h), .0025);
        d = soft_min(d, ellipsoid(h - Vector{0, -.062, .058}, {.034, .026, .0245}), .026); // around the mouth
        d = soft_min(d,
            ellipsoid(h - Vector{.033 - .003 * m, -.044, .040 - .002 * m}, {.022 - .002 * m, .024, .024 - .002 * m}),
            .030 - .004 * m); // cheek
        d = soft_max(
            d, -ellipsoid(h - Vector{0, -.0815 - .001 * m, .0985}, {.020, .0050, .0140}), .012); // below the lip
        // lips() looks from the front and returns a height, so subtracting it lifts the surface by
        // that much. The box keeps it off the nose, the chin and the back of the neck.
        if (h.z > .04 && h.y < -.045 && h.y > -.085)
            d -= lips(h);
        Vector q = h - e;
        // A shell 2 mm outside the eyeball forms the lids. It must be in place before the opening
        // is cut, or it would close the eye again.
        d = soft_min(d, length(q) - (R + .0020), .005); // lids
        // Adding to the distance sinks the surface, here by up to 1 mm.
        d += .0010 * fold(h);                           // fold of the upper lid
        // Cuts the opening, but leaves standing a core of radius R - .0026 and a flat ellipsoid
        // across the corners. The socket therefore gets a floor just behind the eyeball instead of
        // a hole into the skull.
        d = soft_max(d,
            -std::max(eye_open(h), -soft_min(length(q) - (R - .0026), ellipsoid(q, {.022, .010, .0064}), .002)), .0012);
        Vector a = h - Vector{.0700, -.013, -.013};
        // Beyond 6 cm from the ear its two loops over cones are skipped. An ear made larger must
        // still end inside this radius.
        if (length(a) < .06) { // ear: a.x outward, a.y up, a.z forward
            a = turn_y(a, -.40);
            a = turn_x(a, -.16);
            double ear = ellipsoid(a - Vector{.0030, .001, 0}, {.0034, .0270, .0155});
            // Points are x, y, z and radius in the ear's own turned frame. The curve is built on
            // the first call and shared by both figures, so nothing in it may depend on male.
            static const auto C = curve(
                {{.0050, -.003, .0050, .0019}, {.0062, .008, .0112, .0022}, {.0062, .0205, .0098, .0025},
                    {.0058, .0275, .0005, .0027}, {.0060, .0225, -.0105, .0027}, {.0064, .0105, -.0150, .0026},
                    {.0060, -.0040, -.0138, .0024}, {.0050, -.0160, -.0085, .0022}, {.0040, -.0240, -.0015, .0026}},
                4);
            double rim = 9;
            for (size_t i = 0; i + 1 < C.size(); i++)
                rim = std::min(rim,
                    cone(
                        a, {C[i][0], C[i][1], C[i][2]}, {C[i + 1][0], C[i + 1][1], C[i + 1][2]}, C[i][3], C[i + 1][3]));
            ear = soft_min(ear, rim, .0035);
            static const auto F
                = curve({{.0046, .0170, -.0010, .0016}, {.0060, .0090, -.0062, .0022}, {.0064, .0010, -.0080, .0025},
                            {.0060, -.0060, -.0064, .0024}, {.0050, -.0115, -.0020, .0022}},
                    3);
            // This local hides the method fold() until the end of the ear block.
            double fold = 9;
            for (size_t i = 0; i + 1 < F.size(); i++)
                fold = std::min(fold,
                    cone(
                        a, {F[i][0], F[i][1], F[i][2]}, {F[i + 1][0], F[i + 1][1], F[i + 1][2]}, F[i][3], F[i + 1][3]));
            ear = soft_min(ear, fold, .0030);
            // The hollow is cut after both ridges are joined, and the small solids that follow are
            // added after the cut so that it can't remove them.
            ear = soft_max(ear, -ellipsoid(a - Vector{.0070, -.003, .0010}, {.0058, .0090, .0055}), .0025);
            ear = soft_min(ear, ellipsoid(a - Vector{.0035, -.005, .0112}, {.0042, .0050, .0030}), .0030);
            ear = soft_min(ear, ellipsoid(a - Vector{.0030, -.0235, .0030}, {.0034, .0068, .0062}), .0040);
            ear = soft_min(ear, ellipsoid(a - Vector{-.0040, -.0060, .0050}, {.0075, .0230, .0085}), .0060); // grown on
            d = soft_min(d, ear, .0045);
        }
        return d;
    }

    // Mixes the hashed values at the eight corners of the unit cell around p. The weights add up
    // to 1, so the result stays within 0 to 1.
    static double noise(Vector p)
    { // smooth value noise
        auto H = [](int x, int y, int z) {
            // Unsigned arithmetic wraps by definition, so negative cells and overflow are harmless
            // and the pattern is the same on each run.
            unsigned h = x * 374761393u + y * 668265263u + z * 2147483647u;
            h = (h ^ h >> 13) * 1274126177u;
            return ((h ^ h >> 16) & 0xffff) / 65535.;
        };
        // floor rather than a plain cast, which would round towards zero: -.25 has to give cell -1
        // and fraction .75, otherwise the pattern would break at the axes.
        int x = std::floor(p.x), y = std::floor(p.y), z = std::floor(p.z);
        double f[3] = {p.x - x, p.y - y, p.z - z}, s = 0;
        // Flattens the slope to zero at the cell walls, which hides the grid. A fraction of .25
        // becomes .0625 * 2.5 = .156.
        for (double& q : f)
            q = q * q * (3 - 2 * q);
        for (int i = 0; i < 8; i++)
            s += H(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2)) * (i & 1 ? f[0] : 1 - f[0]) * (i & 2 ? f[1] : 1 - f[1])
                * (i & 4 ? f[2] : 1 - f[2]);
        return s;
    }
    // ---- colour of the skin texture at a point of the surface
    double nail(Vector p) const
    { // <0 on a finger nail; p in the modelling pose, left side
        Vector q = p - shoulder;
        double ca = cos(arm_down), sa = sin(arm_down);
        // Now in the units of fingers and thumb, with the wrist at 0. The result is in those units
        // as well and isn't scaled back by hand_size.
        q = Vector{q.x * ca - q.y * sa - wrist_at, q.x * sa + q.y * ca, q.z} * (1 / hand_size);
        // Short of the fingers and the thumb's end, so 1 simply means far from a nail.
        if (q.x < .05)
            return 1;
        auto plate = [&](Vector tip, Vector along, Vector back, double r) {
            Vector d = q - tip, side = cross(along, back);
            // u is 0 in the middle of the nail, r * .95 behind the tip. For the index finger, r
            // .0080, that is 7.6 mm back with a half length of 6.4 mm, so the nail stops 1.2 mm
            // short of the tip.
            double u = dot(d, along) + r * .95, v = dot(d, side), w = r * .62;
            double across = std::fabs(v) - w, ends = std::fabs(u) - r * .80;
            // The palm side is ruled out first. Elsewhere this is the distance to a rectangle:
            // straight to the nearest edge or corner outside, and the negative depth inside.
            return dot(d, back) < 0 ? 1
                : std::max(across, 0.) + std::max(ends, 0.) > 0
                ? std::sqrt(std::pow(std::max(across, 0.), 2) + std::pow(std::max(ends, 0.), 2))
                : std::max(across, ends);
        };
        double d = 1;
        for (auto& k : fingers) {
            Vector along{cos(k[4]), 0, sin(k[4])};
            d = std::min(d, plate(Vector{k[0], k[1], k[2]} + along * k[3], along, Vector{0, 1, 0}, k[5]));
        }
        // The thumb isn't in the plane of the palm, so its back is found by taking from bend the
        // part that runs along the thumb and reversing the rest. That leaves it at right angles to
        // along, as plate() needs.
        Vector along = normalized(thumb[3] - thumb[2]), bend{.35, -.80, -.45},
               back = normalized(bend - along * dot(bend, along)) * -1;
        return std::min(d, plate(thumb[3] + along * .0070, along, back, .0092));
    }

    // Lays colours over one another, so the order decides what shows: face, nails, hair shade,
    // mottling, and underwear last to cover the rest. It expects a point of the surface in the
    // modelling pose, since nails and cloth are found by position.
    Vector paint(Vector p) const
    {
        Vector c{.80, .585, .46};
        Vector h = in_head({std::fabs(p.x), p.y, p.z});
        if (p.y > eye_y - .13 && p.y < eye_y + .2 && std::fabs(p.x) < .1) {
            Vector blush{.80, .47, .38};
            double g = std::exp(-(std::pow((h.x - .045) / .020, 2) + std::pow((h.y + .028) / .016, 2)))
                * smooth_step(0, .03, h.z);
            c = mix(c, blush, .35 * g);
            c = mix(c, blush,
                .3 * std::exp(-(std::pow(h.x / .012, 2) + std::pow((h.y + .034) / .012, 2)))
                    * smooth_step(.08, .095, h.z));
            if (male) {
                // The first step has its edges in falling order, so the beard grows in from h.y
                // -.036 down to -.060. The last factor fades it out again under the jaw.
                double b = smooth_step(-.036, -.060, h.y) * smooth_step(-.010, .020, h.z)
                    * (1 - smooth_step(-.098, -.116, h.y));
                b *= 1 - .55 * std::exp(-std::pow(h.x / .034, 4) - std::pow((h.y + .050) / .006, 2));
                c = mix(c, Vector{c.x * .80, c.y * .80, c.z * .84}, .55 * b);
            } // shaved beard
            // Lips and lids are found from x and y seen from the front. Without this limit they
            // would be printed on the back of the head and neck as well.
            if (h.z > .05) {
                double lp, sl;
                lips(h, &lp, &sl);
                Vector lip = male ? Vector{.70, .42, .35} : Vector{.72, .33, .30};
                c = mix(c, lip, lp * (male ? .6 : .85));
                c = mix(c, Vector{.30, .10, .09}, sl * .8);
                c = c * (1 - .22 * fold(h));
                c = mix(c, Vector{.26, .12, .10}, .55 * (1 - smooth_step(-.0016, .0004, nostril(h))));
                double o = eye_open(h), u = (h.x - eye_x) / .015;
                // Well inside the opening the colour is replaced, not mixed, so blush and fold
                // shading don't reach the flesh behind the lids.
                if (o < -.0006)
                    c = Vector{.92, .78, .73};
                // 1 close to the eyeball's surface and 0 from 1.6 mm outside it. It tells the
                // inner rim of the lids from the outer skin, where the lashes go.
                double wall = 1 - smooth_step(.0004, .0016, length(h - Vector{eye_x, 0, eye_z}) - eye_radius);
                if (o < .002)
                    c = mix(c, Vector{.93, .76, .70}, wall);
                // A line along the rim of the opening, at .35 strength below the slanted middle
                // line, so the lower lashes are fainter. The next mix fades it out towards the
                // inner corner, where u nears -1.
                double lash
                    = (1 - wall) * (o > -.0006) * (1 - smooth_step(.0004, .0016, o)) * (h.y > .0012 * u ? 1 : .35);
                c = mix(c, Vector{.10, .06, .05}, lash * (male ? .6 : .9) * smooth_step(-1.02, -.70, u) * (u < 1.3));
                if (o > -.0006 && o < .0008 && u < -.7)
                    c = mix(c, Vector{.90, .68, .62}, .6);
            }
        }
        // The hands hang in this region: the female wrist is at x .505, y 1.014. Elsewhere the
        // nail search is skipped.
        if (std::fabs(p.x) > .3 && p.y < 1.3) {
            double n = nail({std::fabs(p.x), p.y, p.z});
            c = mix(c, Vector{.90, .70, .62}, 1 - smooth_step(-.0006, .0002, n));
            c = c * (1 - .22 * std::exp(-std::pow(n / .0006, 2)));
        }
        // Darkens the skin under the hair by up to 30 percent, starting a little below the
        // hairline. No style is known here, so the shade is the same for long and shaved hair.
        if (h.y > -.07 && p.y > eye_y - .1 && std::fabs(p.x) < .12)
            c = c * (1 - .30 * smooth_step(-.010, .012, hair_in(h)) * (h.y > -.05 || h.z < 0));
        // Subtracting .5 centres the noise, so the average tone is kept. The two layers together
        // change it by at most .0175 + .015, about 3 percent.
        c = c * (1 + .035 * (noise(p * 60) - .5) + .030 * (noise(p * 230) - .5));
        c.y *= 1 - .03 * noise(p * 35);
        // plain underwear, so that an undressed figure is decent
        double x = std::fabs(p.x), y = p.y, w, trunk = x - .150;
        // w is below 0 on the cloth; max narrows a piece and min joins pieces. The heights are
        // fixed numbers, so they must be moved by hand if the torso or leg tables change.
        if (male)
            w = std::max(std::max(y - .985, .700 + .02 * smooth_step(.06, .15, x) - y), x - .25);
        else {
            // This local hides the leg table within the branch.
            double leg = .842 + .055 * smooth_step(.02, .17, x) - .030 * (p.z < -.02) * smooth_step(.03, .12, x);
            w = std::max(std::max(y - (.945 - .012 * (1 - x / .17)), leg - y), x - .25);
            double neck = p.z > -.01 ? 1.338 - .012 * (1 - smooth_step(0, .06, x)) : 1.300,
                   band = std::max(std::max(y - neck, 1.205 - y), trunk),
                   strap = std::max(std::max(std::fabs(x - .082) - .011, 1.28 - y), std::max(y - 1.50, trunk));
            w = std::min(w, std::min(band, strap));
        }
        // The cloth's edge is mixed over 1.6 mm around w = 0, which avoids a jagged border.
        c = mix(c, male ? Vector{.135, .145, .165} : Vector{.150, .150, .165}, 1 - smooth_step(-.0008, .0008, w));
        return c;
    }
    // index, middle, ring, little finger: knuckle x y z, length, angle in the palm's plane, radius; thumb joints
    double fingers[4][6] = {{.085, .0010, .0285, .076, .105, .0080}, {.090, .0015, .0095, .084, .025, .0082},
        {.086, .0005, -.0095, .078, -.065, .0078}, {.077, -.0015, -.0275, .061, -.165, .0070}};
    // In the units of fingers, before hand_size. hand() uses the four joints and nail() the last
    // two, so the nail follows when the tip is moved.
    Vector thumb[4] = {{.018, -.008, .022}, {.046, -.014, .044}, {.074, -.016, .056}, {.096, -.016, .062}};
    double hand(Vector p) const
    { // wrist at 0, x along the fingers, y back of the hand, z thumb side
        // Works at the size of the tables and multiplies the result by hand_size at the end. Both
        // are needed for the returned distance to be in metres.
        p = p * (1 / hand_size);
        double d = cone(p, {.0, 0, .006}, {.082, -.001, .026}, .0150, .0120);
        d = soft_min(d, cone(p, {.0, 0, .002}, {.086, .001, .009}, .0150, .0120), .012);
        d = soft_min(d, cone(p, {.0, 0, -.004}, {.082, .000, -.009}, .0150, .0115), .012);
        d = soft_min(d, cone(p, {.0, 0, -.008}, {.074, -.002, -.026}, .0145, .0105), .012);
        d = soft_min(d, ellipsoid(p - Vector{.030, -.010, .020}, {.028, .013, .014}), .012); // thumb ball
        d = soft_min(d, ellipsoid(p - Vector{.035, -.009, -.020}, {.032, .010, .012}), .012);
        for (auto& k : fingers) {
            Vector a{k[0], k[1], k[2]}, dir{cos(k[4]), 0, sin(k[4])};
            double L = k[3], r = k[5];
            // The finger has joints at .46 and .76 of its length and stops r * .8 short of the end
            // to leave room for the last radius. Index: .076 - .0064 = .0696, plus .0062 gives
            // .0758.
            Vector b = a + dir * (L * .46), c = a + dir * (L * .76), e = a + dir * (L - r * .8);
            // Starts 12 mm behind the knuckle so that the finger is rooted in the palm.
            double f = cone(p, a - dir * .012, b, r * 1.08, r);
            f = soft_min(f, cone(p, b, c, r * 1.0, r * .92), .003);
            f = soft_min(f, cone(p, c, e, r * .92, r * .78), .003);
            // Much narrower than the palm's .012; a wide blend here would web neighbouring fingers
            // together.
            d = soft_min(d, f, .004);
        }
        const Vector &t0 = thumb[0], &t1 = thumb[1], &t2 = thumb[2], &t3 = thumb[3];
        double t = cone(p, t0, t1, .0130, .0105);
        t = soft_min(t, cone(p, t1, t2, .0102, .0092), .004);
        t = soft_min(t, cone(p, t2, t3, .0094, .0075), .003);
        d = soft_min(d, t, .010);
        return d * hand_size;
    }

    double foot(Vector p) const
    { // p.x relative to the leg, absolute y and z
        double s = male ? 1.08 : 1;
        p.x /= s;
        // Moves the origin to the ankle, which the leg table puts near z -.078. y is scaled from
        // 0, so the larger male foot still stands on the ground.
        double z = (p.z + .078) / s, y = p.y / s;
        double d = ellipsoid(Vector{p.x, y - .030, z + .022}, {.030, .034, .032}); // heel
        d = soft_min(d, cone(Vector{p.x, y, z}, {.002, .055, .010}, {.0, .022, .120}, .034, .020), .03);
        d = soft_min(d, cone(Vector{p.x, y, z}, {.010, .022, .0}, {.014, .020, .115}, .024, .020), .03);
        d = soft_min(d, cone(Vector{p.x, y, z}, {-.004, .030, .04}, {-.018, .022, .125}, .026, .020), .025);
        // Columns are x, z of the tip, radius at the tip and radius at the root. Negative x points
        // to the other foot, so the big toe comes first.
        static const double T[5][4] = {{-.026, .186, .0115, .013}, {-.007, .188, .0085, .011},
            {.007, .182, .0080, .010}, {.019, .173, .0075, .010}, {.030, .160, .0075, .010}};
        for (auto& t : T)
            d = soft_min(d, cone(Vector{p.x, y, z}, {t[0] * .9, .016, .130}, {t[0], .0105, t[1]}, t[3], t[2]), .008);
        // Cuts off what lies under the ground and leaves a flat sole. It has to follow the toes,
        // which reach below 0 before the cut.
        d = soft_max(d, -y, .008);
        return d * s;
    }

    double body(Vector p) const
    { // x already |x|
        double d = 9, m = male;
        Vector s = shoulder;
        {
            auto c = torso(p.y);
            // z0 lies midway between front and back: .085 and -.093 give -.004 and a half depth of
            // .089. t is how far p.y lies outside the table, 0 within it; without it the end rows
            // would go on for ever.
            double z0 = lerp(c[2], c[1], .5), t = p.y > torso.t1 ? p.y - torso.t1 : p.y < torso.t0 ? torso.t0 - p.y : 0;
            d = quad4(p.x, p.z - z0, c[0], c[0], c[1] - z0, z0 - c[2], c[3], t, p.y < 1 ? .008 : .03);
        }
        if (p.y > 1.0) {
            d = soft_min(d,
                cone(p, {.020, s.y + .066 - .004 * m, -.042}, {s.x - .030, s.y + .008 + .004 * m, -.026},
                    .030 + .002 * m, .034 + .006 * m),
                .05 - .006 * m); // trapezius
            if (!male) {
                double b = ellipsoid(turn_x(p - Vector{.067, 1.272, .062}, .25), {.058, .064, .052});
                d = soft_min(d, b, .030);
            } else
                d = soft_min(d, ellipsoid(turn_z(p - Vector{.078, 1.335, .052}, -.25), {.090, .052, .046}), .030);
            d = soft_min(d, ellipsoid(p - Vector{.078, 1.325, -.062}, {.052 + .01 * m, .075, .036 + .004 * m}),
                .035); // shoulder blade
            d = soft_min(d,
                cone(p, {.016, s.y + .030, .038 + .004 * m}, {s.x - .020, s.y + .034 + .01 * m, .000}, .0065, .0075),
                .022); // collar bone
        }
        if (p.y < 1.25)
            d = soft_min(d,
                ellipsoid(p - Vector{.074 - .004 * m, .905, -.050}, {.072 - .008 * m, .082, .066 - .004 * m}),
                .040); // seat
        // arm
        {
            Vector q = p - s;
            double ca = cos(arm_down), sa = sin(arm_down);
            Vector l{q.x * ca - q.y * sa, q.x * sa + q.y * ca, q.z};
            // Points far on the inner side of the shoulder can't be near the arm, so the lookup is
            // skipped.
            if (has_arms && l.x > -.20) {
                auto c = arm(l.x);
                double t = l.x < arm.t0 ? arm.t0 - l.x : l.x > arm.t1 ? l.x - arm.t1 : 0;
                double a
                    = quad4(l.y - c[0], l.z - c[1], c[2], c[3], c[4], c[5], 2, t, l.x < 0 ? (male ? .050 : .045) : .02);
                if (l.x > wrist_at - .08)
                    a = soft_min(a, hand({l.x - wrist_at, l.y, l.z}), .02);
                // The blend is wide at the shoulder and narrow further out: .045 up to .06 along
                // the arm, .0255 at .13, .006 from .20. Kept wide, it would fuse the hanging arm
                // with the trunk.
                d = soft_min(d, a, lerp(.045, .006, smooth_step(.06, .20, l.x)));
            }
        }
        // leg
        if (p.y < 1.25) {
            auto c = leg(p.y);
            double t = p.y > leg.t1 ? p.y - leg.t1 : p.y < leg.t0 ? leg.t0 - p.y : 0;
            double l = quad4(p.x - c[0], p.z - c[1], c[2], c[3], c[4], c[5], 2, t, .03);
            l = soft_min(l, ellipsoid(p - Vector{c[0], .490, .0125}, {.022, .032, .0120}), .034); // kneecap
            // The foot is placed from the leg's centre in the table, so it follows when the lower
            // rows are moved sideways.
            if (p.y < .2)
                l = soft_min(l, foot({p.x - c[0], p.y, p.z}), .02);
            // Narrow below .74, where the thigh is free, and wide above .88, where it merges with
            // hip and seat. Halfway, at .81, it is .027.
            d = soft_min(d, l, lerp(.004, .050, smooth_step(.74, .88, p.y)));
        }
        // grooves: spine, middle of the belly, navel
        double g = std::exp(-std::pow(p.x / .014, 2));
        // These grooves are added to the finished distance, after the limbs. Earlier, the wide
        // blends around them would partly fill them in.
        if (p.z < 0)
            d += .0050 * g * smooth_step(.94, 1.02, p.y) * (1 - smooth_step(1.34, 1.44, p.y));
        else if (p.y > .9 && p.y < 1.45) {
            d += .0022 * g * smooth_step(1.05, 1.10, p.y) * (1 - smooth_step(1.20, 1.26, p.y));
            d += .005 * std::exp(-(p.x * p.x + std::pow(p.y - 1.040, 2) * .7) / (.0065 * .0065));
        }
        return d;
    }

    double skin(Vector p) const
    {
        // Distance to a ball of radius .16 around the head. head() has to stay inside it, so a
        // larger head_size or longer features need a larger ball.
        double bound = length(p - Vector{0, eye_y, 0}) - .16;
        // Softens |x| so that no crease appears on the middle line: x = 0 gives .0014. The head
        // gets this finer value, and must get it before the next line replaces p.x with the
        // coarser one, which gives .010 there.
        Vector h = in_head({std::sqrt(p.x * p.x + 2e-6), p.y, p.z});
        p.x = std::sqrt(p.x * p.x + .010 * .010);
        double b = body(p);
        Vector n0{0, 1.46, -.030}, n1{0, eye_y - .075, -.006 + head_z};
        double neck = cone(p, n0, n1, male ? .064 : .047, male ? .0535 : .0435);
        b = soft_min(b, neck, .045);
        b = soft_min(b,
            male ? cone(p, {.018, 1.535, -.032}, {.080, 1.430, -.030}, .022, .018)
                 : cone(p, {.022, 1.530, -.034}, {.095, 1.450, -.030}, .022, .020),
            .045); // slope from neck to shoulder
        b = soft_min(
            b, cone(p, {.050, eye_y - .050, -.012}, {.016, shoulder.y + .036, .032}, .011, .009), .020); // neck muscle
        // More than 5 cm outside the ball the costly head() is skipped. The ball is nearer than
        // the head within it, so the value errs on the short side.
        if (bound > .05)
            return std::min(b, bound);
        // in_head() divided by head_size, so the distance is multiplied by it to be in metres
        // again.
        return soft_min(b, head(h) * head_size, .022);
    }
    // ---- hair as solids round the skull: 0 long, 1 short with a parting, 2 buns, 3 shaved, 4 shaved (female)
    double scalp(Vector h) const
    {
        // The same two solids as skull and forehead in head(). Change them together, or the hair
        // will float above the skin or sink into it.
        double d = ellipsoid(h - Vector{0, .031, -.010}, {.0755, .083, .094});
        return soft_min(d, ellipsoid(h - Vector{0, .036, .026}, {.064, .056, .0535}), .03);
    }

    // The table gives the hairline's height by the angle round the head: 0 at the face, about 1.57
    // at the side, 3.14 at the back. Above the line the result is positive: h.y .070 straight
    // ahead is .0045 into female hair. The male line lies 3 mm higher.
    double hair_in(Vector h) const
    { // height over the hairline
        static const Table<1> L({{{0, .0655}}, {{.30, .0670}}, {{.55, .0640}}, {{.80, .0490}}, {{1.02, .020}},
                                    {{1.20, -.012}}, {{1.36, -.026}}, {{1.50, .004}}, {{1.72, .016}}, {{1.95, .002}},
                                    {{2.15, -.034}}, {{2.5, -.052}}, {{3.15, -.058}}},
            .10);
        return h.y - L(std::atan2(std::fabs(h.x), h.z + .004))[0] + (male ? -.003 : 0);
    }

    // Returns an angle that hair() feeds into sines. Ridges run where the angle stays equal, so
    // these formulas set the direction in which the hair is combed.
    double strand(Vector h, int style) const
    {
        double ax = std::fabs(h.x);
        return style == 0 ? std::atan2(h.z + .02, ax * .6 + .02)
            : style == 2  ? std::atan2(h.x, h.y + .06) * 1.4
                          : std::atan2(h.z + .012, h.y + .02) + .22 * std::fabs(h.x - .026) / .06;
    } // the same along a strand

    double hair(Vector p, int style) const
    {
        Vector h = in_head(p);
        // Far away, the distance to a ball of .30 stands in for the hair. The switch is at .42,
        // outside that ball, so the value here is at least .12 and can't be taken for a surface.
        if (length(h - Vector{0, -.03, 0}) > .42)
            return length(h - Vector{0, -.03, 0}) - .30;
        // h.x keeps its sign, unlike in skin(), so a parting sits on one side. tip rises from 0 to
        // 1 above the hairline and thins the hair towards its edge.
        double ax = std::fabs(h.x), cap = scalp(h), in = hair_in(h), st = strand(h, style),
               tip = smooth_step(-.002, .034, in), vol, grain;
        // Stubble lies 1.2 to 2.4 mm over the skin. It follows head() with the same softened x as
        // skin(), since scalp() lacks the later solids, which could show through so thin a layer.
        if (style == 3 || style == 4)
            return soft_max(
                soft_max(head({std::sqrt(h.x * h.x + 2e-6), h.y, h.z}) - .0012 - .0012 * smooth_step(0, .04, in),
                    -in * .8, .002),
                -(cap + .012), .003);
        if (style == 1) {
            double part = h.x - .026;
            grain = .0013 * sin(st * 18 + 2 * sin(st * 4 + 1)) + .0004 * sin(st * 33 + part * 30);
            // Thickness over the scalp: at most .0012 + .0070 + .0110 + .0070 = .0262 at the top
            // front, less up to 6 mm in the groove of the parting.
            vol = .0012
                + tip
                    * (.0070 + .0110 * smooth_step(.01, .085, h.y)
                        + .0070 * smooth_step(.02, .07, h.z) * smooth_step(.03, .08, h.y))
                - .0060 * std::exp(-std::pow(part / .0055, 2)) * smooth_step(.03, .07, h.y)
                    * smooth_step(-.06, -.02, h.z);
            // Keeps what is under the grown scalp, above the hairline and no deeper than 12 mm
            // below the scalp. Hair is thus a shell, not a filled skull.
            return soft_max(soft_max(cap - vol - grain * tip, -in * .8, .004), -(cap + .012), .003);
        }
        if (style == 2) {
            grain = .0010 * sin(st * 20 + 2 * sin(st * 5));
            double d = soft_max(cap - .0010 - .0060 * tip - grain * tip, -in * .8, .004);
            // Using ax here gives both buns from a single solid.
            Vector b = Vector{ax, h.y, h.z} - Vector{.052, .088, -.052};
            double a = std::atan2(b.x * .7 + b.y * .7, b.z), r = length(b);
            // The bun is joined after the hairline cut, so its shape isn't trimmed by it. The
            // angle is multiplied by a whole number, so the ripple meets itself where atan2 jumps
            // by a full turn.
            d = soft_min(d, r - .030 - .0016 * sin(a * 5 + r * 260 + 2 * b.x / .03), .006);
            return soft_max(d, -(cap + .012), .003);
        }
        // Style 0 ends up here, as does a style number not handled above.
        grain = .0011 * sin(st * 18 + 2 * sin(st * 4 + h.y * 7)) + .0004 * sin(st * 33 + h.y * 16);
        vol = .0012 + tip * (.0105 + .0060 * smooth_step(.0, .09, h.y))
            - .0055 * std::exp(-std::pow((h.x - .010) / .005, 2)) * smooth_step(.04, .07, h.y)
                * smooth_step(-.09, -.05, h.z);
        double top = soft_max(cap - vol - grain * tip, -in * .8, .004);
        // the length: an open curtain round the sides and the back
        double y = h.y, t = smooth_step(.03, -.19, y),
               a = lerp(.0875, .094, smooth_step(.03, -.10, y)) - .016 * smooth_step(-.11, -.24, y),
               zc = lerp(-.016, -.034, t), bk = lerp(.094, .064, t), fr = .080;
        double r = quad4(h.x, h.z - zc, a, a, fr, bk, 2,
                   y < -.205      ? -.205 - y
                       : y > .035 ? y - .035
                                  : 0,
                   y < 0 ? .03 : .06),
               th = .0075 + .004 * smooth_step(-.02, -.12, y);
        // Turns the solid r into a wall 2 * th thick: r = 0 and r = -2 * th both give 0, and
        // halfway between them the value is -th. zf is the front edge, which moves back further
        // down and waves a little.
        double wall = std::fabs(r + th) - th, zf = lerp(.052, -.004, smooth_step(.055, -.16, y)) + .006 * sin(y * 38);
        // Removes the wall in front of zf, which leaves the face free.
        wall = soft_max(wall, (h.z - zf) * .9, .010);
        // Ends the curtain near y .060, where the cap of hair covers the head.
        wall = soft_max(wall, y - .060, .02);
        return soft_max(soft_min(top, wall - grain * .9, .012), -(cap + .012), .003);
    }

    // Puts the point between the eyes at 0 and divides by head_size. eye() goes the other way, so
    // the two must be changed together.
    Vector in_head(Vector p) const { return Vector{p.x, p.y - eye_y, p.z - head_z} * (1 / head_size); }
    // Centre of an eyeball in body metres; side -1 gives the figure's right eye. Female: x .0340 *
    // 1.075 = .0366, z .0580 * 1.075 + .002 = .0644.
    Vector eye(double side = 1) const { return {side * eye_x * head_size, eye_y, eye_z * head_size + head_z}; }
    double ball() const { return eye_radius * head_size; }
    // Folding x lets one ball stand for both eyes.
    double eyes(Vector p) const { return length(Vector{std::fabs(p.x), p.y, p.z} - eye()) - ball(); }
};
