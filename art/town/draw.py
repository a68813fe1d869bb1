"""Town -> pictures from above: ground texture of the play field, aerial picture of the whole town."""
import cairo
import lawns
from PIL import Image
from scipy.ndimage import zoom
from geo import *
from fixed import ramp_open, stair_box, BAKED
from records import HARD_GROUND
import species

GROUND = {
    "garten": (0.47, 0.58, 0.31),
    "innen": (0.50, 0.60, 0.34),
    "rasen": (0.48, 0.60, 0.32),
    "weg": (0.70, 0.67, 0.62),
    "terrasse": (0.72, 0.66, 0.58),
    "pflaster": (0.66, 0.60, 0.56),
    "band": (0.52, 0.40, 0.35),
    "platten": (0.72, 0.71, 0.67),
    "kies": (0.74, 0.71, 0.64),
    "hof": (0.66, 0.63, 0.58),
    "beet": (0.42, 0.34, 0.25),
    "sand": (0.83, 0.76, 0.58),
    "wiese": (0.55, 0.63, 0.36),
    "rain": (0.50, 0.60, 0.33),
    "klein": (0.50, 0.58, 0.32),
    "gemuese": (0.38, 0.50, 0.24),
    "grab": (0.62, 0.60, 0.56),
    "wasser": (0.27, 0.38, 0.40),
    "sport": (0.40, 0.56, 0.27),
    "laufbahn": (0.66, 0.34, 0.26),
    "tennis": (0.68, 0.38, 0.25),
    "asphalt": (0.50, 0.50, 0.51),
}
TREE = {
    "laub": (0.24, 0.38, 0.16),
    "allee": (0.26, 0.39, 0.17),
    "obst": (0.34, 0.46, 0.20),
    "nadel": (0.15, 0.27, 0.17),
    "birke": (0.40, 0.50, 0.25),
    "blut": (0.33, 0.18, 0.20),
}
LINE = {
    "hecke": ((0.27, 0.36, 0.17), 0.8),
    "thuja": ((0.20, 0.31, 0.16), 0.75),
    "zaun": ((0.40, 0.40, 0.36), 0.12),
    "latten": ((0.47, 0.36, 0.26), 0.16),
    "picket": ((0.55, 0.43, 0.31), 0.18),
    "hedge": ((0.28, 0.38, 0.17), 0.7),
    "wall": ((0.70, 0.68, 0.64), 0.3),
}
CARS = [
    (0.12, 0.12, 0.14),
    (0.70, 0.72, 0.74),
    (0.85, 0.85, 0.84),
    (0.28, 0.30, 0.34),
    (0.45, 0.08, 0.08),
    (0.12, 0.20, 0.40),
    (0.50, 0.52, 0.55),
    (0.20, 0.32, 0.28),
]
FIELD = {
    "korn": (0.74, 0.66, 0.42),
    "raps": (0.78, 0.74, 0.28),
    "gruenland": (0.47, 0.58, 0.30),
    "acker": (0.56, 0.46, 0.35),
    "mais": (0.40, 0.52, 0.25),
    "ruebe": (0.45, 0.57, 0.31),
    "sonnenblumen": (0.66, 0.58, 0.26),
    "blumen": (0.62, 0.48, 0.44),
}
SUN = unit((-0.6, 0.8))  # light comes from the south-west: shadows fall to the north-east


class Canvas:
    def __init__(self, view, scale, bg=(0.55, 0.63, 0.38)):
        self.v, self.s = view, scale
        w, h = round((view[2] - view[0]) * scale), round((view[3] - view[1]) * scale)
        self.im = cairo.ImageSurface(cairo.FORMAT_RGB24, w, h)
        self.c = cairo.Context(self.im)
        self.c.scale(scale, scale)
        self.c.translate(-view[0], -view[1])
        self.c.set_fill_rule(cairo.FILL_RULE_EVEN_ODD)
        self.c.set_line_join(cairo.LINE_JOIN_ROUND)
        self.c.set_source_rgb(*bg)
        self.c.paint()
        self.box = box(*view)

    def path(self, p):
        for r in [p.exterior] + list(p.interiors):
            q = r.coords
            self.c.move_to(*q[0])
            for x in q[1:]:
                self.c.line_to(*x)
            self.c.close_path()

    def fill(self, g, col, a=1.0, line=None, width=0.1):
        for p in polys(g):
            x0, z0, x1, z1 = p.bounds
            if x1 < self.v[0] or x0 > self.v[2] or z1 < self.v[1] or z0 > self.v[3]:
                continue
            self.path(p)
            self.c.set_source_rgba(*col, a)
            if line:
                self.c.fill_preserve()
                self.c.set_source_rgba(*line)
                self.c.set_line_width(width)
                self.c.stroke()
            else:
                self.c.fill()

    def line(self, pts, col, width, a=1.0, dash=None):
        self.c.set_source_rgba(*col, a)
        self.c.set_line_width(width)
        self.c.set_dash(dash or [])
        self.c.move_to(*pts[0])
        for q in pts[1:]:
            self.c.line_to(*q)
        self.c.stroke()
        self.c.set_dash([])

    def array(self):
        self.im.flush()
        a = np.ndarray((self.im.get_height(), self.im.get_stride() // 4, 4), np.uint8, self.im.get_data())
        return a[:, : self.im.get_width(), 2::-1].astype(np.float32) / 255


def shade(c, f):
    return tuple(min(max(v * f, 0), 1) for v in c)


def flat_roof(cv, b):
    r = rng("roof", b["id"])
    col = shade(b["roof"] if b["use"] not in ("laube", "schuppen") else (0.42, 0.34, 0.28), r.uniform(1.15, 1.5))
    cv.fill(b["poly"], col, 1, (*shade(col, 0.75), 1), 0.12)


def gable(cv, c, ax, hl, hw, top, rise, col):
    """A gable roof from above: the side to the sun is lighter."""
    r = rng("gable", round(c[0]), round(c[1]))
    col = shade(col, r.uniform(1.02, 1.16))
    n = (ax[1], -ax[0])
    for s in (1, -1):
        f = [
            (c[0] + ax[0] * u + n[0] * v, c[1] + ax[1] * u + n[1] * v)
            for u, v in ((-hl, 0), (hl, 0), (hl, s * hw), (-hl, s * hw))
        ]
        cv.fill(Polygon(f), shade(col, 1.0 + 0.24 * s * (n[0] * SUN[0] + n[1] * SUN[1])))
    cv.line([(c[0] - ax[0] * hl, c[1] - ax[1] * hl), (c[0] + ax[0] * hl, c[1] + ax[1] * hl)], shade(col, 0.72), 0.18)
    for k in range(max(int(hl / 5), 1)):
        if r.random() < 0.6:
            u, v = r.uniform(-0.9, 0.9) * hl, r.uniform(0.05, 0.3) * hw
            cv.fill(rect((c[0] + ax[0] * u + n[0] * v, c[1] + ax[1] * u + n[1] * v), ax, 0.35, 0.3), (0.35, 0.25, 0.22))
    if r.random() < 0.16:
        s = 1 if (n[0] * SUN[0] + n[1] * SUN[1]) > 0 else -1
        w = min(hl * 0.62, 5)
        u = r.uniform(-1, 1) * (hl - w - 0.8)
        cv.fill(
            rect((c[0] + ax[0] * u + n[0] * s * hw * 0.5, c[1] + ax[1] * u + n[1] * s * hw * 0.5), ax, w, hw * 0.33),
            (0.12, 0.15, 0.24),
            1,
            (0.3, 0.33, 0.42, 1),
            0.1,
        )


def shadow(cv, p, h):
    d = (-SUN[0] * h * 0.7, -SUN[1] * h * 0.7)
    q = list(p.exterior.coords)
    hull = unary_union(
        [Polygon([a, b, (b[0] + d[0], b[1] + d[1]), (a[0] + d[0], a[1] + d[1])]).buffer(0) for a, b in zip(q, q[1:])]
        + [p]
    )
    cv.fill(hull, (0.05, 0.08, 0.12), 0.34)


def car(cv, x, z, rot):
    r = rng("car", round(x, 1), round(z, 1))
    col = CARS[int(r.integers(0, len(CARS)))]
    a = bearing(rot)
    cv.fill(rect((x - SUN[0] * 0.5, z - SUN[1] * 0.5), a, 2.15, 0.9), (0.04, 0.06, 0.1), 0.35)
    cv.fill(rect((x, z), a, 2.15, 0.9), col)
    cv.fill(rect((x - a[0] * 0.25, z - a[1] * 0.25), a, 1.15, 0.78), (0.10, 0.12, 0.15))
    cv.fill(rect((x - a[0] * 0.35, z - a[1] * 0.35), a, 0.7, 0.70), shade(col, 1.1))


def tree(cv, x, z, r, art):
    k = rng("t", round(x, 1), round(z, 1))
    col = shade(TREE[art], k.uniform(0.85, 1.15))
    cv.c.set_source_rgba(0.05, 0.08, 0.12, 0.33)
    cv.c.arc(x - SUN[0] * r * 0.75, z - SUN[1] * r * 0.75, r, 0, 7)
    cv.c.fill()
    m = 1 if r * cv.s < 3 else 5
    for i in range(m):
        a, d = k.uniform(0, 6.3), (0 if m == 1 or i == 0 else r * 0.42)
        cv.c.set_source_rgb(*shade(col, 0.86 + 0.07 * i))
        cv.c.arc(
            x + math.cos(a) * d + SUN[0] * i * r * 0.05,
            z + math.sin(a) * d + SUN[1] * i * r * 0.05,
            r if i == 0 else r * 0.55,
            0,
            7,
        )
        cv.c.fill()


def wood(cv, g):
    """Canopy of the woods: only for the picture, the game grows its own trees there."""
    r = rng("wood")
    for p in polys(g.intersection(cv.box), 100):
        pp = prep(p)
        x0, z0, x1, z1 = p.bounds
        for x in np.arange(x0, x1, 6.5):
            for z in np.arange(z0, z1, 6.5):
                q = (x + r.uniform(0, 6), z + r.uniform(0, 6))
                if pp.contains(Point(q)):
                    col = shade(TREE["nadel" if r.random() < 0.45 else "laub"], r.uniform(0.8, 1.15))
                    cv.c.set_source_rgb(*shade(col, 0.6))
                    cv.c.arc(q[0] - SUN[0] * 1.6, q[1] - SUN[1] * 1.6, 3.8, 0, 7)
                    cv.c.fill()
                    cv.c.set_source_rgb(*col)
                    cv.c.arc(*q, r.uniform(2.6, 4.2), 0, 7)
                    cv.c.fill()


SOFT = ("rain", "wiese", "beet", "gemuese", "innen", "klein")


def ragged(area):
    """No spade and no plough follows a ruler. What lies side by side stays so."""
    def moved(x, z):
        a, b = 1.7 * x + 1.9 * math.sin(0.83 * z), 1.6 * z + 2.1 * math.sin(0.71 * x)
        return x + 0.34 * math.sin(a) + 0.16 * math.sin(2.9 * b), z + 0.34 * math.sin(b) + 0.16 * math.sin(3.1 * a)

    rings = lambda p: [[moved(*r.interpolate(s).coords[0]) for s in np.arange(0, r.length, 0.7)] for r in (p.exterior, *p.interiors) if r.length > 3]
    found = [(rings(p), p) for p in polys(area)]
    return unary_union([Polygon(r[0], r[1:]).buffer(0) if r else p for r, p in found])


def base(T, cv, soil=None):
    """All that lies flat. `soil` are colours below what the game itself lets stand there."""
    soil = soil or {}
    for k, p in T.fields:
        r = rng("fl", round(p.centroid.x), round(p.centroid.y))
        col = shade(soil.get(k, FIELD[k]), r.uniform(0.92, 1.08))
        p = ragged(p) if soil and p.intersects(cv.box) else p
        cv.fill(p, col)
        c, ax, hl, hw = min_rect(p) if p.area > 100 and p.geom_type == "Polygon" else ((0, 0), (1, 0), 0, 0)
        if hl and k != "gruenland":
            cv.c.save()
            for q in polys(p):
                cv.path(q)
            cv.c.clip()
            for v in np.arange(-hw, hw, 12 if cv.s < 1.5 else 3):
                o = (c[0] + ax[1] * v, c[1] - ax[0] * v)
                cv.line(
                    [(o[0] - ax[0] * hl, o[1] - ax[1] * hl), (o[0] + ax[0] * hl, o[1] + ax[1] * hl)],
                    shade(col, 0.93),
                    0.8,
                )
            cv.c.restore()
    cv.fill(T.ort, (0.52, 0.60, 0.36))
    cv.fill(T.aue, (0.50, 0.60, 0.34))
    cv.fill(T.woods, soil.get("wald", (0.24, 0.34, 0.18)))
    cv.fill(T.lake, (0.25, 0.36, 0.38), 1, (0.62, 0.60, 0.45, 1), 2)
    for k, p in T.ground:
        if soil and k in HARD_GROUND:  # the game paves it: grass runs on below, so that edges are sharp
            continue
        j = (
            rng("g", round(p.centroid.x), round(p.centroid.y)).uniform(0.93, 1.07)
            if k in ("garten", "innen", "rasen")
            else 1
        )
        col = shade(soil.get(k, GROUND[k]), j)
        cv.fill(ragged(p) if soil and k in SOFT and p.intersects(cv.box) else p, col)
        if soil and k in ("garten", "rasen", "klein"):
            lawns.mown(cv, p, shade(col, 1.3))
    cv.line(list(T.brook.coords), (0.40, 0.46, 0.28), 8)
    cv.line(list(T.brook.coords), (0.30, 0.39, 0.40), 4.2)
    cv.line(list(T.rail.coords), (0.52, 0.47, 0.43), 7.5)
    for o in (-0.75, 0.75):
        cv.line(list(T.rail.parallel_offset(abs(o), "left" if o > 0 else "right").coords), (0.36, 0.31, 0.29), 0.18)
    if soil:
        return
    cv.fill(T.pave.buffer(0.3).intersection(T.row), (0.70, 0.68, 0.65))
    for k, g in T.car.items():
        cv.fill(
            g,
            {
                "asphalt": (0.46, 0.46, 0.47),
                "pflaster": (0.62, 0.56, 0.52),
                "granit": (0.60, 0.59, 0.57),
                "gehweg": (0.72, 0.69, 0.63),
                "kies": (0.70, 0.64, 0.52),
            }[k],
        )
    for w, l in T.marks:
        cv.line(l, (0.93, 0.93, 0.92), max(w, 0.12))


def ground(T, view, scale, out, shrink=1):
    """Texture of the ground in the game: no roofs, crowns, cars or shadows; worn soil under hedges and houses."""
    cv = Canvas(view, scale)
    base(
        T,
        cv,
        {
            "mais": (0.47, 0.46, 0.28),
            "ruebe": (0.48, 0.48, 0.29),
            "sonnenblumen": (0.47, 0.46, 0.28),
            "blumen": (0.48, 0.48, 0.29),
            "wald": (0.36, 0.33, 0.40),  # by this the game knows where leaves lie
        },
    )
    lawns.draw(T, cv)
    for k, l in T.lines:
        if LINE[k][1] > 0.4:
            cv.line(l, (0.42, 0.40, 0.27), 1.0, 0.7)
    for b in T.buildings if shrink == 1 else ():  # in a coarse picture it would be a halo
        cv.fill(b["poly"].buffer(0.45), (0.60, 0.58, 0.54))
    finish(cv, out, shrink=shrink)


def aerial(T, view, scale, out, fine=True):
    cv = Canvas(view, scale)
    base(T, cv)
    for k, l in T.lines:
        col, w = LINE[k]
        if w > 0.4:
            cv.line([(x - SUN[0] * 0.7, z - SUN[1] * 0.7) for x, z in l], (0.05, 0.08, 0.12), w, 0.3)
        cv.line(l, col, w)
    for k, x, z, rot, o in T.props:
        if k == "car":
            car(cv, x, z, rot)
        elif k == "bus_shelter":
            cv.fill(rect((x, z), bearing(rot + 90), 2.1, 0.85), (0.75, 0.78, 0.8))
    for b in T.buildings:
        shadow(cv, b["poly"], b["h"])
    for r in T.gables:
        gable(cv, *r)
    for b in T.buildings:
        if not b["gable"]:
            flat_roof(cv, b)
    wood(cv, T.woods)
    near = box(*BAKED)
    plants = T.trees + [t for t in T.garden_trees if near.contains(Point(t[:2]))]
    bush = []
    for x, z, s, k in T.grown:
        if k in ("gartenbaum", "park"):
            plants.append((x, z, 3.1 * s, ("laub", "obst", "birke", "laub")[int(x * 7) % 4]))
        elif k in ("gartenbusch", "busch"):
            bush.append((x, z, 1.0 * s, "obst" if int(z * 3) % 3 else "laub"))
    for kind, x, z, _, keys in T.props:
        if keys.get("model", "").startswith(("Baum/", "Strauch/Bush")):
            r = species.radius(keys["model"]) * keys.get("size", 1)
            (plants if keys["model"].startswith("Baum/") else bush).append((x, z, r, ("laub", "obst", "birke", "laub")[int(x * 5) % 4]))
    for x, z, r, a in bush + plants:
        if view[0] - 5 < x < view[2] + 5 and view[1] - 5 < z < view[3] + 5:
            tree(cv, x, z, r, a)
    for i in range(3):  # ramps and stair houses of the garage, which the game builds
        d = ramp_open(i)
        shadow(cv, d, 3)
        cv.fill(d.buffer(0.1), (0.42, 0.54, 0.30), 1, (0.85, 0.85, 0.82, 1), 0.35)
    for i in range(4):
        shadow(cv, stair_box(i), 2.5)
        cv.fill(stair_box(i), (0.38, 0.39, 0.41))
    finish(cv, out, fine)
    return cv


def palette(im):
    """256 colours: a fifth of the size, hardly a difference. Frequent shades and, once each, all shades: else water turns grey."""
    p = np.asarray(im).reshape(-1, 3)
    rare = np.unique(p >> 3, axis=0) << 3
    often = p[np.random.default_rng(2).integers(0, len(p), 6 * len(rare))]
    q = np.concatenate([often, rare + 4])
    pal = Image.fromarray(q[None].astype(np.uint8)).quantize(256, method=Image.MEDIANCUT)
    return im.quantize(palette=pal, dither=Image.NONE)


def finish(cv, out, fine=True, shrink=1):
    """Colours of an orthophoto: duller, uneven, slightly soft."""
    a = cv.array()
    h, w = a.shape[:2]
    r = np.random.default_rng(1)
    green = np.clip((a[..., 1] - (a[..., 0] + a[..., 2]) / 2) * 7, 0, 1)
    n = np.zeros((h, w), np.float32)
    for m, k in ((22, 0.5), (7, 0.6), (1.6, 0.7), (0.35, 0.8))[: 4 if fine else 2]:  # patch size in metres, strength
        f = max(m * cv.s, 1)
        q = r.standard_normal((int(h / f) + 3, int(w / f) + 3)).astype(np.float32)
        z = zoom(q, f, order=1)[:h, :w] if f > 1 else q[:h, :w]
        n += k * z
    a *= (1 + n * (0.018 + (0.075 if fine else 0.040) * green))[..., None]
    grey = (a @ np.array([0.3, 0.59, 0.11], np.float32))[..., None]
    a = grey + (a - grey) * 0.74
    a = np.clip((a - 0.5) * 0.97 + 0.5 + np.array([0.012, 0.004, -0.006]), 0, 1)
    im = Image.fromarray((a * 255 + 0.5).astype(np.uint8)).reduce(shrink)
    if out.endswith(".jpg"):
        im.save(out, quality=84, subsampling=2 if shrink == 1 else 0)  # where a pixel is a metre, colours must be as sharp as light
    else:
        (im if fine else palette(im)).save(out, optimize=not fine)
