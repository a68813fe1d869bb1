"""osm_vegetation.json and what the vegetation streamer will grow from it (positions exact, clearance from a 0.5 m raster)."""
import cairo
from scipy.ndimage import distance_transform_edt
from scipy.spatial import cKDTree
from geo import *
from fixed import BAKED, BAKED_AREAS, ramp_open, stair_box
import plan

CODE = {"wald": 1, "busch": 2, "park": 3, "garten": 4}
GRIDS = [
    ("wald", "wald", 10.0),
    ("busch", "busch", 4.5),
    ("park", "park", 16.0),
    ("gartenbaum", "garten", 18.0),
    ("gartenbusch", "garten", 6.0),
]


def h(x, z, salt):
    s = np.sin(np.float64(np.float32(x)) * 12.9898 + np.float64(np.float32(z)) * 78.233 + salt * 37.719) * 43758.5453
    return s - np.floor(s)


def noise(x, z, scale, salt):
    qx, qz = x / scale, z / scale
    cx, cz = np.floor(qx), np.floor(qz)
    fx, fz = qx - cx, qz - cz
    fx, fz = fx * fx * (3 - 2 * fx), fz * fz * (3 - 2 * fz)
    t = h(cx, cz, salt) * (1 - fx) + h(cx + 1, cz, salt) * fx
    b = h(cx, cz + 1, salt) * (1 - fx) + h(cx + 1, cz + 1, salt) * fx
    return t * (1 - fz) + b * fz


def planted(T):
    """Trees written as map objects; the game sows the rest itself. In the open land it also chooses the kinds."""
    baked, town = box(*BAKED), prep(T.ort.buffer(12))
    near = [t for t in T.garden_trees if baked.contains(Point(t[:2]))]
    below = [ramp_open(i).buffer(1) for i in range(3)] + [stair_box(i).buffer(1) for i in range(4)]
    trees = [t for t in T.trees if not any(way.contains(Point(t[:2])) for way in below)]
    return [t for t in trees if baked.contains(Point(t[:2])) or town.contains(Point(t[:2]))] + near


def zones(T):
    """Later zones win, so small special ones come last."""
    baked = box(*BAKED)
    off = lambda g: g.difference(baked.buffer(-2))
    z = [("wald", off(T.woods))]
    z.append(
        (
            "busch",
            off(
                T.rail.buffer(15)
                .difference(T.rail.buffer(7))
                .difference(T.row.buffer(5))
                .difference(unary_union([g for k, g in T.sites if k == "bahnhof"]).buffer(14))
                .intersection(unary_union([T.woods.buffer(60), T.ort]))
            ),
        )
    )
    z.append(("busch", off(T.lake.buffer(10).difference(T.lake.buffer(2)))))
    z.append(("garten", off(unary_union([g for k, g in T.sites if k == "klein"]))))
    houses = unary_union([b["poly"].buffer(1.4) for b in T.buildings])
    z.append(("park", off(unary_union([b for k, b in T.blocks if k == "zeile"]).difference(houses))))
    return [(k, p.simplify(0.8)) for k, g in z for p in polys(g, 60)]


def walked(T):
    """Where nothing shall grow before anybody's nose: paths between allotments and long houses. Widths and lines."""
    planted = prep(unary_union([g for k, g in T.sites if k == "klein"] + [b for k, b in T.blocks if k == "zeile"]))
    for k, p in T.ground:
        if k == "weg" and 1 < p.area < 260 and planted.intersects(p):
            c, ax, hl, hw = min_rect(p)
            half = max(hl - hw, 0.3)
            yield min(2 * hw, 4.4), [(c[0] - ax[0] * half, c[1] - ax[1] * half), (c[0] + ax[0] * half, c[1] + ax[1] * half)]


def data(T):
    """The file that the vegetation streamer reads."""
    r1 = lambda v: round(float(v), 1)
    flat = lambda c: [r1(v) for q in c for v in q[:2]]
    zs = []
    for k, p in zones(T):
        for q in simple_parts(p):
            b = q.bounds
            zs.append(
                {
                    "m": k,
                    "b": [math.floor(b[0]), math.floor(b[1]), math.ceil(b[2]), math.ceil(b[3])],
                    "r": [flat(q.exterior.coords[:-1])],
                }
            )
    roads = []
    for s in T.streets:
        l = s["line"].simplify(0.3)
        b = l.bounds
        w, pv = plan.CLASS[s["cls"]][:2]
        roads.append({"w": round(w + 2 * pv, 1), "b": [r1(v) for v in b], "p": flat(l.coords)})
    for w, l in walked(T):
        p, q = l
        roads.append({"w": round(w, 1), "b": [r1(min(p[0], q[0])), r1(min(p[1], q[1])), r1(max(p[0], q[0])), r1(max(p[1], q[1]))], "p": flat(l)})
    l = T.rail.simplify(1)
    roads.append({"w": 4.0, "b": [r1(v) for v in l.bounds], "p": flat(l.coords)})  # under 4.5: no hedges
    written = {t[:2] for t in planted(T)}
    road = prep(T.car["asphalt"].buffer(1.2))
    fixed = [[r1(t[0]), r1(t[1])] for t in T.trees if t[:2] not in written and not road.contains(Point(t[:2]))]
    return {"zones": zs, "roads": roads, "fixed": fixed}


def simple_parts(p):
    """Polygons without holes; to the streamer, a ring inside a ring would count as inside."""
    out, todo = [], [p]
    while todo:
        q = todo.pop()
        if not q.interiors:
            out.append(q)
            continue
        c = Polygon(q.interiors[0]).centroid
        x0, z0, x1, z1 = q.bounds
        halves = (
            (box(x0 - 1, z0 - 1, c.x, z1 + 1), box(c.x, z0 - 1, x1 + 1, z1 + 1))
            if x1 - x0 > z1 - z0
            else (box(x0 - 1, z0 - 1, x1 + 1, c.y), box(x0 - 1, c.y, x1 + 1, z1 + 1))
        )
        todo += [s for hb in halves for s in polys(q.intersection(hb), 0.05)]
    return out


class Raster:
    """Half-metre rasters of the world: zone code and distances."""

    def __init__(self, T, d, s=2.0):
        self.s, self.w = s, plan.WORLD
        n, m = int((self.w[2] - self.w[0]) * s), int((self.w[3] - self.w[1]) * s)

        def draw(f):
            im = cairo.ImageSurface(cairo.FORMAT_A8, n, m)
            c = cairo.Context(im)
            c.set_antialias(cairo.ANTIALIAS_NONE)
            c.set_operator(cairo.OPERATOR_SOURCE)
            c.scale(s, s)
            c.translate(-self.w[0], -self.w[1])
            f(c)
            im.flush()
            return np.ndarray((m, im.get_stride()), np.uint8, im.get_data())[:, :n].copy()

        def ring(c, q):
            c.move_to(*q[0])
            for v in q[1:]:
                c.line_to(*v)
            c.close_path()

        def zone(c):
            for z in d["zones"]:
                ring(c, list(zip(z["r"][0][::2], z["r"][0][1::2])))
                c.set_source_rgba(0, 0, 0, CODE[z["m"]] / 255)
                c.fill()

        def road(c):
            c.set_source_rgba(0, 0, 0, 1)
            for r in d["roads"]:
                q = list(zip(r["p"][::2], r["p"][1::2]))
                c.set_line_width(r["w"] + 3)
                c.move_to(*q[0])
                for v in q[1:]:
                    c.line_to(*v)
                c.stroke()

        def body(c):
            c.set_source_rgba(0, 0, 0, 1)
            for b in T.buildings:
                ring(c, b["poly"].exterior.coords)
                c.fill()

        self.zone, self.road = draw(zone), draw(road) > 0
        self.body = distance_transform_edt(draw(body) == 0) / s

    def at(self, a, x, z):
        i = np.clip(((z - self.w[1]) * self.s).astype(int), 0, a.shape[0] - 1)
        j = np.clip(((x - self.w[0]) * self.s).astype(int), 0, a.shape[1] - 1)
        return a[i, j]


def baked(x, z):
    r = np.zeros(x.shape, bool)
    for b in [BAKED] + BAKED_AREAS:
        r |= (x >= b[0]) & (x < b[2]) & (z >= b[1]) & (z < b[3])
    return r


def grow(T, d):
    """x, z, size, kind for every plant the streamer will place."""
    R = Raster(T, d)
    w = plan.WORLD
    old = np.array([t[:2] for t in planted(T)])
    kd = cKDTree(old)
    out = []
    cx, cz = np.meshgrid(
        np.arange(math.floor(w[0] / 100), math.ceil(w[2] / 100)),
        np.arange(math.floor(w[1] / 100), math.ceil(w[3] / 100)),
    )
    for kind, zone, sp in GRIDS:
        n = math.ceil(100 / sp)
        i, j = np.meshgrid(np.arange(n), np.arange(n), indexing="ij")
        bx = cx.ravel()[:, None] * 100 + i.ravel()[None] * sp
        bz = cz.ravel()[:, None] * 100 + j.ravel()[None] * sp
        x, z = bx + h(bx, bz, 1) * sp * 0.9, bz + h(bx, bz, 2) * sp * 0.9
        ok = (
            (np.floor(x / 100) == cx.ravel()[:, None])
            & (np.floor(z / 100) == cz.ravel()[:, None])
            & (x > w[0])
            & (x < w[2])
            & (z > w[1])
            & (z < w[3])
            & ~baked(x, z)
        )
        ok &= R.at(R.zone, x, z) == CODE[zone]
        g = kind.startswith("garten")
        if g:
            ok &= h(x, z, 6) < 0.2 + 0.8 * noise(x, z, 45, 8)
        ok &= ~R.at(R.road, x, z)
        ok &= kd.query(np.stack([x.ravel(), z.ravel()], 1), distance_upper_bound=4)[0].reshape(x.shape) == np.inf
        if g:
            ok &= R.at(R.body, x, z) > (1.4 if kind == "gartenbaum" else 0.9)
            ok &= np.cumsum(ok, 1) <= 130
        lo, span = {
            "wald": (0.9, 0.6),
            "busch": (0.8, 0.8),
            "park": (0.9, 0.4),
            "gartenbaum": (0.7, 0.8),
            "gartenbusch": (0.7, 1.1),
        }[kind]
        out += [(a, b, lo + c * span, kind) for a, b, c in zip(x[ok], z[ok], h(x[ok], z[ok], 4))]
    out += [(x, z, 1.1, "einzel") for x, z in d["fixed"]]
    return out
