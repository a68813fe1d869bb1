// Clothes as solids over a body: the soldier is made of them, and they tell how far the game's garments stand off the
// skin. All are symmetric; p is in the modelling pose.
#pragma once
#include "shape.h"

class Wear {
public:
    static constexpr double SOLE = .030; // below the bare foot

    explicit Wear(const Shape &body) : s(body), armless(body) { armless.hasArms = false; }

    double trousers(V p) const
    {
        V q = left(p);
        auto c = s.leg(q.y);
        double around = std::atan2(q.x - c[0], q.z - c[1]);
        // Wide where the leg bends and where the cloth is tucked into the boots.
        double bend = bump(q.y, .49, .09) + .9 * bump(q.y, .345, .05) + .5 * bump(q.y, .86, .05);
        double loose = .019 + .015 * bump(q.y, .330, .045) + .007 * sstep(.5, .8, q.y);
        double d = seated(q) - loose - folds(q.y, around, .0036 * bend + .0008);
        double pocket = box(V{q.x - c[0] - c[2] - .016, q.y - .70, q.z - c[1] + .005}, {.016, .085, .070}, .012);
        return smax(smin(d, pocket, .010), std::max(q.y - 1.04, .245 - q.y), .010);
    }

    double jacket(V p) const
    {
        V q = left(p), l = s.toArm(q);
        double around = std::atan2(l.y, l.z);
        double bend = bump(l.x, s.elbowU, .07) + .7 * bump(l.x, s.wristU - .05, .05);
        double sleeve = smax(arm(q) - .013 - folds(l.x, around, .0032 * bend + .0006), l.x - s.wristU + .012, .008);
        double skin = seated(q);
        if (!s.male) // it falls from the chest and spans it
            skin = smin(smin(skin, ell(q - V{0, 1.262, .046}, V{.112, .080, .066}), .04), ell(q - V{0, 1.13, -.002}, V{.112, .17, .078}), .05);
        double trunk = skin - (lerp(.013, .026, 1 - sstep(1.0, 1.14, q.y)) + .004 * sstep(.98, .87, q.y)) - folds(q.y, q.x * 6, .0030 * sstep(1.24, .98, q.y));
        trunk = smax(trunk, std::max(.845 - q.y, q.y - 1.485), .010);
        return smin(trunk, sleeve, .03);
    }

    static double armhole(double y) { return lerp(.1999, .1399, sstep(1.24, 1.40, y)); } // of the vest: x at rest
    double vest(V p) const
    {
        V q = left(p);
        double m = s.male, width = .116 + .020 * m;
        double shell = smax(armless.body(q) - .029, std::max(q.y - 1.47, 1.045 - q.y), .010);
        double front = box(rotx(q - V{0, 1.245, .106 + .012 * m}, -.09), {width, .170, .034}, .020);
        double back = box(rotx(q - V{0, 1.262, -.112 - .020 * m}, .06), {width, .148, .028}, .020);
        double strap = smax(armless.body(q) - .027, std::max(std::max(1.40 - q.y, q.y - 1.54), q.x - .16), .006);
        return smin(smin(shell, std::min(front, back), s.male ? .022 : .038), strap, .016);
    }

    double pouches(V p) const
    {
        V q = left(p);
        double d = 9;
        for (double x : {-.082, 0., .082}) {
            V at = rotx(V{p.x - x, p.y - 1.160, p.z - .168 + .9 * x * x}, -.05);
            d = std::min(d, box(at, {.036, .070, .021}, .008));
            d = std::min(d, box(at - V{0, .045, .004}, {.0385, .026, .023}, .007)); // its flap
        }
        d = std::min(d, box(roty(q - V{.170, 1.130, .055}, .95), {.045, .060, .028}, .012));
        d = std::min(d, box(roty(V{p.x + .150, p.y - 1.335, p.z - .105}, .35), {.027, .055, .018}, .007)); // radio
        d = std::min(d, cone(p, {-.150, 1.38, .105}, {-.158, 1.50, .085}, .0045, .003));
        double belt = smax(smax(armless.body(q) - .042, std::fabs(q.y - .985) - .024, .006), -(armless.body(q) - .022), .003);
        return std::min(d, belt);
    }

    double boots(V p) const
    {
        V q = left(p);
        auto c = s.leg(q.y);
        double d = smin(armless.body(q) - .012, s.foot({q.x - c[0], q.y, q.z}) - .014, .02);
        d -= .004 * bump(q.y, .262, .014);
        double sole = smax(std::max(-SOLE - q.y, q.y - .008), s.foot({q.x - c[0], .024, q.z}) - .019, .006);
        double heel = smax(std::max(-SOLE - q.y, q.y + .012), std::fabs(q.z + .015) - .014, .005);
        d = smin(smax(d, std::max(q.y - .275, -.018 - q.y), .006), sole, .006);
        return smax(d, -heel, .004);
    }

    double fists(V p) const // closed round a grip, half way turned to how a rifle is held
    {
        V q = s.toArm(left(p)) - V{s.wristU, 0, 0};
        q = roty(q * (1 / s.handS), .45);
        double d = ell(q - V{.050, .002, 0}, {.050, .018, .043});
        d = smin(d, cone(q, {-.035, 0, -.008}, {.015, 0, 0}, .029, .025), .02);
        for (int f = 0; f < 4; f++) {
            double z = .030 - .0195 * f, r = .0105 - .0006 * f, x = .088 - .003 * f * f;
            V knuckle{x, .003, z}, joint{x + .014, -.026, z}, end{x - .016, -.046, z * .95}, tip{x - .034, -.034, z * .92};
            double finger = smin(cone(q, knuckle, joint, r, r), cone(q, joint, end, r, r * .95), .004);
            d = smin(d, smin(finger, cone(q, end, tip, r * .95, r * .9), .004), .005);
        }
        V joint{.058, -.030, .047};
        double thumb = smin(cone(q, {.020, -.010, .034}, joint, .015, .0115), cone(q, joint, {.088, -.048, .036}, .0115, .0105), .006);
        return smin(d, thumb, .008) * s.handS;
    }

    double helmet(V p) const
    {
        V h = s.inHead(p), q{std::fabs(h.x), h.y, h.z};
        double d = shell(h, 0);
        d = smin(d, box(roty(q - V{.0985, .040, -.012}, .05), {.008, .011, .050}, .004), .004); // rails
        d = smin(d, box(rotx(h - V{0, .086, .104}, -.35), {.022, .020, .012}, .005), .004);     // mount
        return d * s.headS;
    }
    double helmetBand(V p) const
    {
        V h = s.inHead(p);
        return smax(shell(h, .0045), std::fabs(h.y - .066 - .10 * h.z) - .0095, .002) * s.headS;
    }
    double armbands(V p) const
    {
        V l = s.toArm(left(p));
        return smax(arm(left(p)) - .0225, std::fabs(l.x - .115) - .038, .005);
    }
    double goggles(V p) const
    {
        V h = s.inHead(p);
        double d = smax(ell(h - V{0, .000, .030}, {.082, .046, .074}), std::max(std::fabs(h.y - .002) - .026, .050 - h.z), .008);
        return smax(d, -ell(h - V{0, -.032, .100}, {.016, .020, .030}), .006) * s.headS;
    }
    double straps(V p) const // of goggles and helmet
    {
        V h = s.inHead(p), q{std::fabs(h.x), h.y, h.z};
        double goggle = smax(s.scalp(h) - .007, std::max(std::fabs(h.y - .010) - .011, h.z - .060), .003);
        double chin = smax(s.head(q) - .0035, std::fabs(h.z - .030 + .28 * (h.y + .03)) - .008, .002);
        chin = smax(chin, std::max(h.y - .05, -(q.x + (h.y + .112) * 9)), .002);
        return std::min(goggle, chin) * s.headS;
    }
    double scarf(V p) const // fills the collar, wound twice
    {
        V q = left(p);
        double a = std::atan2(p.x, p.z + .02), wave = .0045 * sin(a * 3 + p.y * 50) + .003 * sin(a * 7 - p.y * 90);
        double low = ell(V{p.x, p.y - 1.487 + .020 * cos(a), p.z + .020}, {.108, .040, .100});
        double high = ell(V{p.x, p.y - 1.530 + .012 * cos(a + .6), p.z + .012}, {.088, .034, .088});
        double d = smin(low, high, .010) - wave;
        double bib = smax(armless.body(q) - .020, std::max(q.x - .055 * sstep(1.33, 1.46, q.y), -p.z), .012);
        return smin(d, smax(bib, std::max(1.35 - q.y, q.y - 1.47), .01), .015);
    }

    // What is sewn onto the cloth: too fine for the mesh, it goes into its pictures. p is signed here.
    struct Sewn {
        double height = 0; // metres over the cloth
        double dark = 0;   // stitches and edges
    };
    Sewn sewnOnJacket(V p) const
    {
        Sewn o;
        V q = left(p), l = s.toArm(q);
        if (arm(q) < armless.body(q)) {
            patch(o, l.x - s.wristU + .030, 0, .028, 9, .0016);                                               // cuff
            if (l.z < .01) patch(o, l.x - s.elbowU, (l.y + .004) * 1.2, .062, .030, .0012);                   // elbow
        } else {
            if (p.y > 1.25 && arm(q) < .022) seam(o, l.x - .012);
            if (p.z > 0) {
                patch(o, std::fabs(p.x) - .078, p.y - 1.300, .046, .055, .0022);                              // pockets
                patch(o, std::fabs(p.x) - .078, p.y - 1.342, .049, .019, .0022);                              // their flaps
                patch(o, p.x, p.y - 1.18, .017, .290, .0018);                                                 // front
                for (double y = .93; y < 1.45; y += .092) button(o, std::hypot(p.x, p.y - y));
                for (double side : {-.078, .078}) button(o, std::hypot(p.x - side, p.y - 1.331));
            }
            patch(o, 0, p.y - 1.50, 9, .026, .0022); // collar
            patch(o, 0, p.y - .872, 9, .016, .0012); // hem
        }
        return o;
    }
    Sewn sewnOnTrousers(V p) const
    {
        Sewn o;
        V q = left(p);
        auto c = s.leg(q.y);
        double x = q.x - c[0], z = q.z - c[1];
        if (z > 0) patch(o, x, q.y - .490, .052, .090, .0016); // knee
        if (x > .02) {
            patch(o, z + .005, q.y - .700, .066, .080, .0012); // pocket and flap
            patch(o, z + .005, q.y - .766, .069, .022, .0022);
            for (double side : {-.042, .042}) button(o, std::hypot(z + .005 - side, q.y - .752));
            if (std::fabs(q.y - .70) > .09) seam(o, z);
        }
        if (x < 0 && q.y < .80) seam(o, z);
        if (q.y > .80) seam(o, p.x);
        return o;
    }
    Sewn sewnOnVest(V p) const // webbing in rows
    {
        Sewn o;
        if (p.y < 1.075 || p.y > 1.405) return o;
        double row = std::fmod(p.y - 1.08, .042) - .0125, stitch = std::fabs(std::remainder(p.x, .040));
        patch(o, 0, row, 9, .0125, .0016);
        if (std::fabs(row) < .0125) {
            o.dark = std::max(o.dark, .55 * bump(stitch, 0, .0014));
            o.height -= .0011 * bump(stitch, 0, .0030);
        }
        return o;
    }

private:
    static void patch(Sewn &o, double x, double y, double wide, double high, double thick)
    {
        double d = std::max(std::fabs(x) - wide, std::fabs(y) - high);
        o.height += thick * (1 - sstep(-.0022, .0006, d));
        o.dark = std::max(o.dark, std::max(.42 * bump(d, .0008, .0011), .30 * bump(d, -.0050, .0008)));
    }
    static void seam(Sewn &o, double d)
    {
        o.height -= .0009 * bump(d, 0, .0018);
        o.dark = std::max(o.dark, .40 * bump(d, 0, .0010));
    }
    static void button(Sewn &o, double r)
    {
        o.height += .0016 * (1 - sstep(.0045, .0062, r));
        o.dark = std::max(o.dark, .65 * (1 - sstep(.0050, .0064, r)));
    }
    static V left(V p) { return {std::sqrt(p.x * p.x + 1e-6), p.y, p.z}; }
    static double bump(double x, double at, double wide) { return std::exp(-std::pow((x - at) / wide, 2)); }
    static double box(V p, V half, double round)
    {
        V d{std::fabs(p.x) - half.x + round, std::fabs(p.y) - half.y + round, std::fabs(p.z) - half.z + round};
        return len(V{std::max(d.x, 0.), std::max(d.y, 0.), std::max(d.z, 0.)}) + std::min(std::max(d.x, std::max(d.y, d.z)), 0.) - round;
    }
    static double folds(double along, double around, double deep)
    {
        return deep * (sin(along * 75 + 2.2 * sin(around * 1.3 + along * 9)) * .6 + sin(along * 131 + 3 * sin(around * 2 + 1)) * .4);
    }
    double seated(V q) const { return smin(armless.body(q), ell(q - V{0, .905, -.050}, V{.120, .085, .058}), .035); } // cloth spans its hollow
    double arm(V q) const // alone, without its hand
    {
        V l = s.toArm(q);
        auto c = s.arm(l.x);
        double t = l.x < s.arm.t0 ? s.arm.t0 - l.x : l.x > s.arm.t1 ? l.x - s.arm.t1 : 0;
        return quad4(l.y - c[0], l.z - c[1], c[2], c[3], c[4], c[5], 2, t, .05);
    }
    static double shell(V h, double grow) // of the helmet, in the head's frame
    {
        double d = smin(ell(h - V{0, .034, -.012}, V{.094, .104, .112} + V{grow, grow, grow}),
            ell(h - V{0, .034, .018}, V{.083, .084, .088} + V{grow, grow, grow}), .04);
        double ear = bump(h.z, -.015, .034), back = sstep(-.02, -.09, h.z);
        double rim = .040 - .062 * back * (1 - .2 * ear) - .012 * ear * sstep(.04, .08, std::fabs(h.x));
        return smax(d, rim - h.y, .006);
    }

    Shape s, armless;
    friend class Soldier;
};
