// Clothes as solids over a body: the soldier is made of them, and they tell how far the game's garments stand off the
// skin. All are symmetric; p is in the modelling pose.
#pragma once
#include "shape.h"

class Wear {
public:
    static constexpr double SOLE = .030; // below the bare foot

    explicit Wear(const Shape& body) : shape(body), armless(body) { armless.has_arms = false; }

    double trousers(Vector p) const
    {
        Vector q = left(p);
        auto c = shape.leg(q.y);
        double around = std::atan2(q.x - c[0], q.z - c[1]);
        // Wide where the leg bends and where the cloth is tucked into the boots.
        double bend = bump(q.y, .49, .09) + .9 * bump(q.y, .345, .05) + .5 * bump(q.y, .86, .05);
        double loose = .019 + .015 * bump(q.y, .330, .045) + .007 * smooth_step(.5, .8, q.y);
        double d = seated(q) - loose - folds(q.y, around, .0036 * bend + .0008);
        double pocket = box(Vector{q.x - c[0] - c[2] - .016, q.y - .70, q.z - c[1] + .005}, {.016, .085, .070}, .012);
        return soft_max(soft_min(d, pocket, .010), std::max(q.y - 1.04, .245 - q.y), .010);
    }

    double jacket(Vector p) const
    {
        Vector q = left(p), l = shape.to_arm(q);
        double around = std::atan2(l.y, l.z);
        double bend = bump(l.x, shape.elbow_at, .07) + .7 * bump(l.x, shape.wrist_at - .05, .05);
        double sleeve
            = soft_max(arm(q) - .013 - folds(l.x, around, .0032 * bend + .0006), l.x - shape.wrist_at + .012, .008);
        double skin = seated(q);
        if (!shape.male) // it falls from the chest and spans it
            skin = soft_min(soft_min(skin, ellipsoid(q - Vector{0, 1.262, .046}, Vector{.112, .080, .066}), .04),
                ellipsoid(q - Vector{0, 1.13, -.002}, Vector{.112, .17, .078}), .05);
        double trunk = skin - (lerp(.013, .026, 1 - smooth_step(1.0, 1.14, q.y)) + .004 * smooth_step(.98, .87, q.y))
            - folds(
                q.y + .55 * q.x - .2 * q.z, q.x * 14, .0030 * smooth_step(1.24, .98, q.y)); // they fall from the flanks
        trunk = soft_max(trunk, std::max(.845 - q.y, q.y - 1.485), .010);
        return soft_min(trunk, sleeve, .03);
    }

    static double armhole(double y) { return lerp(.1999, .1399, smooth_step(1.24, 1.40, y)); } // of the vest: x at rest
    double vest(Vector p) const
    {
        Vector q = left(p);
        double m = shape.male, width = .116 + .020 * m;
        double shell = soft_max(armless.body(q) - .029, std::max(q.y - 1.47, 1.045 - q.y), .010);
        double front = box(turn_x(q - Vector{0, 1.245, .106 + .012 * m}, -.09), {width, .170, .034}, .020);
        double back = box(turn_x(q - Vector{0, 1.262, -.112 - .020 * m}, .06), {width, .148, .028}, .020);
        double strap = soft_max(armless.body(q) - .027, std::max(std::max(1.40 - q.y, q.y - 1.54), q.x - .16), .006);
        return soft_min(soft_min(shell, std::min(front, back), shape.male ? .022 : .038), strap, .016);
    }

    // Which way it lies from the skin: level and away from the middle of the trunk, so that rows of webbing stay level
    // and nothing folds between the breasts. cut_carrier() in game/looks/clothing/garment.cpp goes the same way.
    static Vector to_vest(Vector p, Vector skin_normal)
    {
        Vector level = normalized(Vector{p.x * .7, 0, p.z + .005});
        Vector up{skin_normal.x, std::max(skin_normal.y, 0.), skin_normal.z}; // not into the armpits
        return normalized(mix(level, normalized(up), smooth_step(1.37, 1.45, p.y)));
    }

    double pouches(Vector p) const
    {
        Vector q = left(p);
        double d = 9;
        for (double x : {-.082, 0., .082}) {
            Vector at = turn_x(Vector{p.x - x, p.y - 1.160, p.z - .168 + .9 * x * x}, -.05);
            d = std::min(d, box(at, {.036, .070, .021}, .008));
            d = std::min(d, box(at - Vector{0, .045, .004}, {.0385, .026, .023}, .007)); // its flap
        }
        d = std::min(d, box(turn_y(q - Vector{.170, 1.130, .055}, .95), {.045, .060, .028}, .012));
        d = std::min(
            d, box(turn_y(Vector{p.x + .150, p.y - 1.335, p.z - .105}, .35), {.027, .055, .018}, .007)); // radio
        d = std::min(d, cone(p, {-.150, 1.38, .105}, {-.158, 1.50, .085}, .0045, .003));
        double belt = soft_max(
            soft_max(armless.body(q) - .042, std::fabs(q.y - .985) - .024, .006), -(armless.body(q) - .022), .003);
        return std::min(d, belt);
    }

    double boots(Vector p) const
    {
        Vector q = left(p);
        auto c = shape.leg(q.y);
        double d = soft_min(armless.body(q) - .012, shape.foot({q.x - c[0], q.y, q.z}) - .014, .02);
        d -= .004 * bump(q.y, .262, .014);
        double sole = soft_max(std::max(-SOLE - q.y, q.y - .008), shape.foot({q.x - c[0], .024, q.z}) - .019, .006);
        double heel = soft_max(std::max(-SOLE - q.y, q.y + .012), std::fabs(q.z + .015) - .014, .005);
        d = soft_min(soft_max(d, std::max(q.y - .275, -.018 - q.y), .006), sole, .006);
        return soft_max(d, -heel, .004);
    }

    double fists(Vector p) const // closed round a grip, half way turned to how a rifle is held
    {
        Vector q = shape.to_arm(left(p)) - Vector{shape.wrist_at, 0, 0};
        q = turn_y(q * (1 / shape.hand_size), .45);
        double d = ellipsoid(q - Vector{.050, .002, 0}, {.050, .018, .043});
        d = soft_min(d, cone(q, {-.035, 0, -.008}, {.015, 0, 0}, .029, .025), .02);
        for (int f = 0; f < 4; f++) {
            double z = .030 - .0195 * f, r = .0105 - .0006 * f, x = .088 - .003 * f * f;
            Vector knuckle{x, .003, z}, joint{x + .014, -.026, z}, end{x - .016, -.046, z * .95},
                tip{x - .034, -.034, z * .92};
            double finger = soft_min(cone(q, knuckle, joint, r, r), cone(q, joint, end, r, r * .95), .004);
            d = soft_min(d, soft_min(finger, cone(q, end, tip, r * .95, r * .9), .004), .005);
        }
        Vector joint{.058, -.030, .047};
        double thumb = soft_min(
            cone(q, {.020, -.010, .034}, joint, .015, .0115), cone(q, joint, {.088, -.048, .036}, .0115, .0105), .006);
        return soft_min(d, thumb, .008) * shape.hand_size;
    }

    double helmet(Vector p) const
    {
        Vector h = shape.in_head(p), q{std::fabs(h.x), h.y, h.z};
        double d = shell(h, 0);
        d = soft_min(d, box(turn_y(q - Vector{.0985, .040, -.012}, .05), {.008, .011, .050}, .004), .004); // rails
        d = soft_min(d, box(turn_x(h - Vector{0, .086, .104}, -.35), {.022, .020, .012}, .005), .004);     // mount
        return d * shape.head_size;
    }

    double helmet_band(Vector p) const
    {
        Vector h = shape.in_head(p);
        return soft_max(shell(h, .0045), std::fabs(h.y - .066 - .10 * h.z) - .0095, .002) * shape.head_size;
    }

    double armbands(Vector p) const
    {
        Vector l = shape.to_arm(left(p));
        return soft_max(arm(left(p)) - .0225, std::fabs(l.x - .115) - .038, .005);
    }

    double goggles(Vector p) const
    {
        Vector h = shape.in_head(p);
        double d = soft_max(ellipsoid(h - Vector{0, .000, .030}, {.082, .046, .074}),
            std::max(std::fabs(h.y - .002) - .026, .050 - h.z), .008);
        return soft_max(d, -ellipsoid(h - Vector{0, -.032, .100}, {.016, .020, .030}), .006) * shape.head_size;
    }

    double straps(Vector p) const // of goggles and helmet
    {
        Vector h = shape.in_head(p), q{std::fabs(h.x), h.y, h.z};
        double goggle = soft_max(shape.scalp(h) - .007, std::max(std::fabs(h.y - .010) - .011, h.z - .060), .003);
        double chin = soft_max(shape.head(q) - .0035, std::fabs(h.z - .030 + .28 * (h.y + .03)) - .008, .002);
        chin = soft_max(chin, std::max(h.y - .05, -(q.x + (h.y + .112) * 9)), .002);
        return std::min(goggle, chin) * shape.head_size;
    }

    double scarf(Vector p) const // fills the collar, wound twice
    {
        Vector q = left(p);
        double a = std::atan2(p.x, p.z + .02), wave = .0045 * sin(a * 3 + p.y * 50) + .003 * sin(a * 7 - p.y * 90);
        double low = ellipsoid(Vector{p.x, p.y - 1.487 + .020 * cos(a), p.z + .020}, {.108, .040, .100});
        double high = ellipsoid(Vector{p.x, p.y - 1.530 + .012 * cos(a + .6), p.z + .012}, {.088, .034, .088});
        double d = soft_min(low, high, .010) - wave;
        double bib = soft_max(armless.body(q) - .020, std::max(q.x - .055 * smooth_step(1.33, 1.46, q.y), -p.z), .012);
        return soft_min(d, soft_max(bib, std::max(1.35 - q.y, q.y - 1.47), .01), .015);
    }

    // What is sewn onto the cloth: too fine for the mesh, it goes into its pictures. p is signed here.
    struct Sewn {
        double height = 0; // metres over the cloth
        double dark = 0;   // stitches and edges
    };
    Sewn sewn_on_jacket(Vector p) const
    {
        Sewn o;
        Vector q = left(p), l = shape.to_arm(q);
        if (arm(q) < armless.body(q)) {
            patch(o, l.x - shape.wrist_at + .030, 0, .028, 9, .0016); // cuff
            if (l.z < .01)
                patch(o, l.x - shape.elbow_at, (l.y + .004) * 1.2, .062, .030, .0012); // elbow
        } else {
            if (p.y > 1.25 && arm(q) < .022)
                seam(o, l.x - .012);
            if (p.z > 0) {
                patch(o, std::fabs(p.x) - .078, p.y - 1.300, .046, .055, .0022); // pockets
                patch(o, std::fabs(p.x) - .078, p.y - 1.342, .049, .019, .0022); // their flaps
                patch(o, p.x, p.y - 1.18, .017, .290, .0018);                    // front
                for (double y = .93; y < 1.45; y += .092)
                    button(o, std::hypot(p.x, p.y - y));
                for (double side : {-.078, .078})
                    button(o, std::hypot(p.x - side, p.y - 1.331));
            }
            patch(o, 0, p.y - 1.50, 9, .026, .0022); // collar
            patch(o, 0, p.y - .872, 9, .016, .0012); // hem
        }
        return o;
    }

    Sewn sewn_on_trousers(Vector p) const
    {
        Sewn o;
        Vector q = left(p);
        auto c = shape.leg(q.y);
        double x = q.x - c[0], z = q.z - c[1];
        if (z > 0)
            patch(o, x, q.y - .490, .052, .090, .0016); // knee
        if (x > .02) {
            patch(o, z + .005, q.y - .700, .066, .080, .0012); // pocket and flap
            patch(o, z + .005, q.y - .766, .069, .022, .0022);
            for (double side : {-.042, .042})
                button(o, std::hypot(z + .005 - side, q.y - .752));
            if (std::fabs(q.y - .70) > .09)
                seam(o, z);
        }
        if (x < 0 && q.y < .80)
            seam(o, z);
        if (q.y > .80)
            seam(o, p.x);
        return o;
    }

    Sewn sewn_on_vest(Vector p) const // webbing in rows
    {
        Sewn o;
        if (p.y < 1.075 || p.y > 1.405)
            return o;
        double row = std::fmod(p.y - 1.08, .042) - .0125, stitch = std::fabs(std::remainder(p.x, .040));
        patch(o, 0, row, 9, .0125, .0016);
        if (std::fabs(row) < .0125) {
            o.dark = std::max(o.dark, .55 * bump(stitch, 0, .0014));
            o.height -= .0011 * bump(stitch, 0, .0030);
        }
        return o;
    }

private:
    static void patch(Sewn& o, double x, double y, double wide, double high, double thick)
    {
        double d = std::max(std::fabs(x) - wide, std::fabs(y) - high);
        o.height += thick * (1 - smooth_step(-.0022, .0006, d));
        o.dark = std::max(o.dark, std::max(.42 * bump(d, .0008, .0011), .30 * bump(d, -.0050, .0008)));
    }

    static void seam(Sewn& o, double d)
    {
        o.height -= .0009 * bump(d, 0, .0018);
        o.dark = std::max(o.dark, .40 * bump(d, 0, .0010));
    }

    static void button(Sewn& o, double r)
    {
        o.height += .0016 * (1 - smooth_step(.0045, .0062, r));
        o.dark = std::max(o.dark, .65 * (1 - smooth_step(.0050, .0064, r)));
    }

    static Vector left(Vector p) { return {std::sqrt(p.x * p.x + 1e-6), p.y, p.z}; }
    static double bump(double x, double at, double wide) { return std::exp(-std::pow((x - at) / wide, 2)); }
    static double box(Vector p, Vector half, double round)
    {
        Vector d{std::fabs(p.x) - half.x + round, std::fabs(p.y) - half.y + round, std::fabs(p.z) - half.z + round};
        return length(Vector{std::max(d.x, 0.), std::max(d.y, 0.), std::max(d.z, 0.)})
            + std::min(std::max(d.x, std::max(d.y, d.z)), 0.) - round;
    }

    static double folds(double along, double around, double deep)
    {
        return deep * (.62 + .38 * sin(around * 2.3 + along * 19)) // none runs all the way round
            * (sin(along * 75 + 2.2 * sin(around * 1.3 + along * 9)) * .6
                + sin(along * 131 + 3 * sin(around * 2 + 1)) * .4);
    }

    double seated(Vector q) const
    {
        return soft_min(armless.body(q), ellipsoid(q - Vector{0, .905, -.050}, Vector{.120, .085, .058}), .035);
    }                          // cloth spans its hollow
    double arm(Vector q) const // alone, without its hand
    {
        Vector l = shape.to_arm(q);
        auto c = shape.arm(l.x);
        double t = l.x < shape.arm.t0 ? shape.arm.t0 - l.x : l.x > shape.arm.t1 ? l.x - shape.arm.t1 : 0;
        return quad4(l.y - c[0], l.z - c[1], c[2], c[3], c[4], c[5], 2, t, .05);
    }

    static double shell(Vector h, double grow) // of the helmet, in the head's frame
    {
        double d = soft_min(ellipsoid(h - Vector{0, .034, -.012}, Vector{.094, .104, .112} + Vector{grow, grow, grow}),
            ellipsoid(h - Vector{0, .034, .018}, Vector{.083, .084, .088} + Vector{grow, grow, grow}), .04);
        double ear = bump(h.z, -.015, .034), back = smooth_step(-.02, -.09, h.z);
        double rim = .040 - .062 * back * (1 - .2 * ear) - .012 * ear * smooth_step(.04, .08, std::fabs(h.x));
        return soft_max(d, rim - h.y, .006);
    }

    Shape shape, armless;
    friend class Soldier;
};
