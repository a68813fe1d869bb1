"""Block -> lots by nearest frontage -> houses, garages, drives, gardens."""
from scipy.spatial import Voronoi
from geo import *
from infill import Ring
import plan
import roofs

SHOPS = 130  # metres from the market: houses of the old town have shops below


class Town:
    """Everything that was built, by kind; the exports and the pictures read only this."""

    def __init__(self):
        self.buildings = []  # id, poly, h, use, [roof, name]
        self.ground = []  # (kind, polygon): drives, paths, terraces, yards, beds, lawns ... later ones lie on top
        self.lots = []  # polygon, use
        self.trees = []  # x, z, crown radius, art: public ones, they stand everywhere
        self.garden_trees = []  # only kept inside the baked region; outside the vegetation streamer grows them
        self.lines = []  # (kind, [(x, z), ...]) hedges, fences, walls
        self.props = []  # (type, x, z, rot, {keys})
        self.landmarks = (
            []
        )  # buildings that are models of their own: outline, middle, axis, half sizes, eaves, rise, colour
        self.gates = []  # (kind of fence, hinge, along it, into the garden)
        self.commons = []  # midst of large blocks, behind all gardens
        self.yards = []  # lots of the trade estate
        self.marks = []  # (width, line) road and sports markings
        self.ids = set()
        self.cells = {}

    def hits(self, poly, gap=0.0):
        """Area of earlier buildings inside the polygon."""
        q = poly.buffer(gap) if gap else poly
        x0, z0, x1, z1 = q.bounds
        seen = {
            id(b): b
            for i in range(int(x0 // 25), int(x1 // 25) + 1)
            for j in range(int(z0 // 25), int(z1 // 25) + 1)
            for b in self.cells.get((i, j), ())
        }
        return sum(b.intersection(q).area for b in seen.values())

    def building(self, poly, h, use, name=None, **o):
        c = poly.centroid
        x0, z0, x1, z1 = poly.bounds
        for i in range(int(x0 // 25), int(x1 // 25) + 1):
            for j in range(int(z0 // 25), int(z1 // 25) + 1):
                self.cells.setdefault((i, j), []).append(poly)
        i = name or "%s_%+05d_%+05d" % ({"garage": "G", "schuppen": "S"}.get(use, "H"), round(c.x), round(c.y))
        while i in self.ids:
            i += "b"
        self.ids.add(i)
        self.buildings.append(dict(id=i, poly=poly, h=round(float(h), 2), use=use, **o))

    def hut(self, poly, front, r):
        """A model of its own, not a building: those of this size become bare grey boxes."""
        c = poly.centroid
        colour = r.choice(["#6f8f6a", "#8a5a3c", "#a9b8bd", "#b99a5e", "#7c3f34", "#d8d2c0"])
        self.props.append(("model", c.x, c.y, yaw(front), dict(model="Stadt/laube.glb", color=str(colour))))
        self.landmarks.append((rect((c.x, c.y), (front[1], -front[0]), 2.0, 1.9), (c.x, c.y), (front[1], -front[0]), 2.0, 1.5, 2.0, 0.7, (0.30, 0.31, 0.32)))

    def barn(self, poly, yard):
        """A model, too: long buildings get rows of windows. Its doors look into the yard and out of it."""
        c, ax, hl, hw = min_rect(poly)
        n = (ax[1], -ax[0])
        n = n if (yard[0] - c[0]) * n[0] + (yard[1] - c[1]) * n[1] > 0 else (-n[0], -n[1])
        size = hl / 14  # the model is 28 m long
        self.props.append(("model", c[0], c[1], yaw(n), dict(model="Stadt/scheune.glb", size=round(size, 2))))
        self.landmarks.append((rect(c, ax, 14 * size, 6.2 * size), c, ax, 14 * size, 6.2 * size, 4.6 * size, 4.4 * size, (0.50, 0.25, 0.19)))

    def put(self, kind, g):
        for p in polys(g, 0.3):
            self.ground.append((kind, p))


def sides(block, step=3.0):
    """Stretches of the outline between corners: (start arc, end arc) with end > start."""
    ring = Ring(block)
    n = max(int(ring.L / step), 8)
    s = np.arange(n) * ring.L / n
    h = np.array([ring.at(v)[1] for v in s])
    turn = np.array([h[i] @ h[(i + 4) % n] for i in range(n)])
    cut, i = [], 0
    while i < n:
        if turn[i] < 0.82:
            j = i
            while j + 1 < n and turn[j + 1] < 0.82:
                j += 1
            cut.append(((i + j) / 2 + 2) * ring.L / n)
            i = j + 1
        i += 1
    if not cut:
        return ring, [(0.0, ring.L)]
    return ring, [(a, b if b > a else b + ring.L) for a, b in zip(cut, cut[1:] + cut[:1])]


def subdivide(block, fronts, width, depth=30.0, blocked=None, key=0):
    """Lots of about `width` along every side that lies on a street. fronts(point) says whether one does."""
    ring, ss = sides(block)
    taken, lots = [], []
    t_union = Polygon()
    for k, (a, b) in enumerate(sorted(ss, key=lambda v: v[0] - v[1])):
        if b - a < 9:
            continue
        r = rng("side", key, k)
        free, run = [], None
        grid = np.arange(a + 0.5, b - 0.4, 1.5)
        for s in grid:
            p, n = ring.at(s)
            q = Point(p + n * 7)
            ok = (
                fronts(p)
                and block.contains(q)
                and not t_union.contains(q)
                and (blocked is None or not blocked.intersects(LineString([p + n * 2, p + n * 16])))
            )
            if ok and run is None:
                run = s
            if not ok and run is not None:
                free.append((run, s - 1.5))
                run = None
        if run is not None:
            free.append((run, grid[-1]))
        for c, d in free:
            L = d - c
            w = width(r) if callable(width) else width
            if L < w * 0.62:
                continue
            m = max(int(round(L / w)), 1)
            cuts = np.linspace(c, d, m + 1)
            if m > 2:
                cuts[1:-1] += r.uniform(-0.09, 0.09, m - 1) * L / m
            for i in range(m):
                s0, s1 = cuts[i], cuts[i + 1]
                (p0, n0), (p1, n1), (pm, nm) = ring.at(s0), ring.at(s1), ring.at((s0 + s1) / 2)
                ray = LineString([pm + nm * 0.5, pm + nm * 90]).intersection(block)
                first = lines(ray)
                through = min((l.length for l in first if l.distance(Point(pm)) < 1), default=0)
                dep = through if through < depth * 1.35 else min(depth, through / 2)
                if dep < 12:
                    continue
                t = np.array(unit(p1 - p0))
                n = np.array((-t[1], t[0]))
                a0, a1 = p0 - t * (7 if i == 0 else 0.3), p1 + t * (
                    7 if i == m - 1 else 0.3
                )  # a corner belongs to one side only
                strip = Polygon([a0 - n * 5, a1 - n * 5, a1 + n * dep, a0 + n * dep])
                lots.append(
                    dict(
                        p0=p0,
                        p1=p1,
                        mid=(p0 + p1) / 2,
                        t=t,
                        n=n,
                        w=float(np.linalg.norm(p1 - p0)),
                        dep=dep,
                        side=(key, k),
                        i=i,
                        s0=s0,
                        s1=s1,
                    )
                )
                taken.append(strip)
        t_union = unary_union(taken).buffer(0.3) if taken else t_union
    if not lots:
        return []
    pts, own = [], []
    for i, l in enumerate(lots):
        m = max(int(l["w"] / 3), 3)
        for j in range(m):
            p, n = ring.at(l["s0"] + (j + 0.5) / m * (l["s1"] - l["s0"]))
            pts.append(p)
            own.append(i)
    x0, z0, x1, z1 = block.bounds
    far = 4 * max(x1 - x0, z1 - z0)
    pts += [(x0 - far, z0 - far), (x1 + far, z0 - far), (x0 - far, z1 + far), (x1 + far, z1 + far)]
    v = Voronoi(np.array(pts))
    cells = [[] for _ in lots]
    for i, o in enumerate(own):
        reg = v.regions[v.point_region[i]]
        if reg and -1 not in reg:
            cells[o].append(Polygon(v.vertices[reg]).buffer(0.01))
    for l, c in zip(lots, cells):
        g = unary_union(c).intersection(block)
        reach = LineString([l["p0"], l["p1"]]).buffer(min(l["dep"] * 1.25 + 3, 46))
        g = g.intersection(reach)
        if blocked is not None:
            g = g.difference(blocked)
        g = polys(g)
        l["poly"] = g[0].simplify(0.25) if g else Polygon()
    return [l for l in lots if l["poly"].area > 60]


def body(l, along, back, w, d):
    """House rectangle: offset along the street from the lot's middle, front line `back` behind the street."""
    c = l["mid"] + l["t"] * along + l["n"] * (back + d / 2)
    return rect(c, l["t"], w / 2, d / 2)


def quad(l, u0, u1, v0, v1):
    """Rectangle in lot coordinates (u along the street from the middle, v away from it)."""
    f = lambda u, v: tuple(l["mid"] + l["t"] * u + l["n"] * v)
    return Polygon([f(u0, v0), f(u1, v0), f(u1, v1), f(u0, v1)])


class Style:
    """One side of a street was mostly built at one time: its houses share their look."""

    def __init__(self, key):
        r = rng("style", key)
        self.back = r.uniform(4.2, 7.2)
        self.gable = r.random() < 0.4
        self.w, self.d = (
            (r.uniform(8.6, 10.2), r.uniform(10.5, 12.6))
            if self.gable
            else (r.uniform(10.4, 13.2), r.uniform(8.6, 10.2))
        )
        self.h = r.choice([5.3, 5.6, 5.8, 6.1])  # eaves above a whole row of windows: 5.2 to 6.4 or 8 to 9.1
        self.front = r.choice(["hedge", "wall", "picket", "hedge", "hedge", "none"])
        self.drive = r.choice(["pflaster", "platten", "kies", "pflaster"])
        self.r = r


def detached(T, l, st, zones_small=None):
    r = rng("house", round(l["mid"][0]), round(l["mid"][1]))
    lot = l["poly"]
    odd = r.random() < 0.16  # one in six was built later, differently
    w, d, h = (st.w, st.d, st.h) if not odd else (r.uniform(9, 14), r.uniform(9, 12), r.choice([5.3, 5.9, 6.2]))
    w, d = w * r.uniform(0.94, 1.06), d * r.uniform(0.94, 1.06)
    side = 1 if l["i"] % 2 else -1
    half = l["w"] / 2
    garage = half * 2 > w + 5.6 and r.random() < 0.85
    back = st.back + r.normal(0, 0.25) + (r.uniform(1, 5) if odd else 0)
    safe = prep(lot.buffer(-1.6))
    for shrink in (1, 0.92, 0.85, 0.78, 0.7):
        ww, dd = w * shrink, d * shrink
        if ww * dd < 62:
            break
        off = -side * min(1.6 if garage else 0, max(half - ww / 2 - 2.6, 0))
        for bk in (back, back - 1.2, back + 2.5, back + 6):
            b = body(l, off, bk, ww, dd)
            if safe.contains(b):
                break
        else:
            continue
        break
    else:
        return None
    if not safe.contains(b):
        for _ in range(40):
            ww, dd, bk, off = (
                r.uniform(8.2, 10.5),
                r.uniform(8.2, 10),
                r.uniform(2.5, max(l["dep"] - 12, 3)),
                r.uniform(-half + 5, half - 5) if half > 5.5 else 0,
            )
            b = body(l, off, bk, ww, dd)
            if safe.contains(b):
                break
        else:
            T.put("wiese", lot)
            return None
        garage = False
    u0, u1 = off - ww / 2, off + ww / 2
    door = r.uniform(u0 + 1.5, u1 - 1.5)
    T.building(b, h, "haus", door=front_door(l, door, bk))
    rear = bk + dd
    if r.random() < 0.3:
        dd += wing(T, l, b, h, off, ww, rear, r, zones_small)
    T.put("garten", lot)
    T.put("weg", quad(l, door - 0.7, door + 0.7, -0.1, bk + 0.05))
    tw = r.uniform(3.5, min(6.5, ww - 1))
    ta = r.uniform(u0 + tw / 2, u1 - tw / 2)
    T.put("terrasse", quad(l, ta - tw / 2, ta + tw / 2, rear, bk + dd + r.uniform(2.6, 4)).intersection(lot))
    if garage:
        e = side * (half - 0.25)
        gw = 3.1 if r.random() < 0.8 else 5.8
        i = e - side * gw
        g0 = bk + r.uniform(1.5, 5)
        lo, hi = min(e, i), max(e, i)
        g = quad(l, lo, hi, g0, g0 + 6.3)
        if (
            lot.buffer(0.4).contains(g)
            and g.distance(b) > 0.05
            and T.hits(g) < 0.1
            and not T.prow.intersects(g.buffer(-0.05))
            and (zones_small is None or not zones_small(g.centroid))
        ):
            T.building(g, 2.6, "garage", door=front_door(l, (lo + hi) / 2, g0))
            T.put(st.drive, quad(l, lo, hi, -0.1, g0).intersection(lot.buffer(0.2)))
            l["drive"] = (lo - 0.2, hi + 0.2)
            if r.random() < 0.35:
                c = l["mid"] + l["t"] * (lo + hi) / 2 + l["n"] * (g0 - 2.9)
                T.props.append(("car", c[0], c[1], yaw(l["n"]), {}))
        elif half - max(u1, -u0) > 3.0:
            T.put(st.drive, quad(l, lo, hi, -0.1, bk + 5).intersection(lot))
            l["drive"] = (lo - 0.2, hi + 0.2)
            c = l["mid"] + l["t"] * (lo + hi) / 2 + l["n"] * (bk + 0.5)
            if r.random() < 0.6:
                T.props.append(("car", c[0], c[1], yaw(l["n"]), {}))
    l["door"] = door
    return b


def wing(T, l, house, h, off, w, v0, r, zones_small):
    """A part at the back makes the house an L. Returns its depth, 0 when there is no room."""
    side = r.choice([-1, 1])
    for d, a in ((7.2, 6.2), (6.8, 6.2), (6.6, 6.3)):
        for k in range(
            24
        ):  # the game picks colours by the middle of a building: look for a place that gives the same ones
            a2, d2 = a + 0.07 * (k % 6), d - 0.05 * (k // 6)
            lo = off - w / 2 if side < 0 else off + w / 2 - a2
            q = quad(l, lo, lo + a2, v0 + 0.02, v0 + d2)
            if zones_small and zones_small(q.centroid) or not l["poly"].buffer(-1.2).contains(q) or T.hits(q) > 0.2:
                break
            if roofs.look(q, h) == roofs.look(house, h):
                T.building(q, h, "haus")
                return d2
    return 0.0


def front_door(l, u, v):
    """Where the door stands: a point on the front wall and its outward direction."""
    p = l["mid"] + l["t"] * u + l["n"] * v
    return (float(p[0]), float(p[1]), -float(l["n"][0]), -float(l["n"][1]))


def semis(T, l, st, zones_small=None):
    r = rng("semi", round(l["mid"][0]), round(l["mid"][1]))
    w, d = min(7.6, l["w"] / 2 - 3.2), st.d if st.d < 11.5 else 11
    if w < 5.9:
        return detached(T, l, st, zones_small)
    safe = prep(l["poly"].buffer(-1.5))
    for bk in (st.back, st.back - 1.5, st.back + 3):
        both = body(l, 0, bk, 2 * w, d)
        if safe.contains(both):
            break
    else:
        return detached(T, l, st, zones_small)
    T.put("garten", l["poly"])
    l["split"] = True
    for s in (-1, 1):
        T.building(body(l, s * w / 2, bk, w, d), st.h, "doppelhaus", door=front_door(l, s * 1.6, bk))
        T.put("weg", quad(l, s * 1.6 - 0.6, s * 1.6 + 0.6, -0.1, bk + 0.05))
        T.put(
            "terrasse",
            quad(l, min(s * 0.6, s * (w - 1)), max(s * 0.6, s * (w - 1)), bk + d, bk + d + 3).intersection(l["poly"]),
        )
        e = s * (l["w"] / 2 - 0.25)
        i = e - s * 3.0
        if abs(i) > w + 0.15:
            g = quad(l, min(e, i), max(e, i), bk + 3, bk + 9)
            if (
                l["poly"].buffer(0.4).contains(g)
                and T.hits(g) < 0.1
                and not T.prow.intersects(g.buffer(-0.05))
                and (zones_small is None or not zones_small(g.centroid))
            ):
                T.building(g, 2.6, "garage", door=front_door(l, (e + i) / 2, bk + 3))
            T.put(st.drive, quad(l, min(e, i), max(e, i), -0.1, bk + 3).intersection(l["poly"].buffer(0.2)))
    return both


def terrace(T, ls, st, key):
    """A run of neighbouring lots becomes rows of 4 to 8 narrow houses with small gardens."""
    r = rng("terrace", key)
    uw, d, h = r.uniform(5.9, 6.7), r.uniform(10.0, 11.4), r.choice([5.8, 6.0, 8.6])
    for l in ls:
        n = int((l["w"] - 4) / uw)
        if n < 3 or not l["poly"].buffer(-0.8).contains(body(l, 0, st.back, n * uw, d)):
            n -= 1
        b = body(l, 0, st.back, n * uw, d)
        if n < 3 or not l["poly"].buffer(-0.8).contains(b):
            detached(T, l, Style((key, "x")))
            continue
        T.put("garten", l["poly"])
        for i in range(n):
            u = (i - (n - 1) / 2) * uw
            T.building(body(l, u, st.back, uw, d), h, "reihenhaus", door=front_door(l, u, st.back))
            T.put("weg", quad(l, u - 0.55, u + 0.55, -0.1, st.back + 0.05))
            T.put(
                "terrasse",
                quad(l, u - uw / 2 + 0.4, u + uw / 2 - 0.4, st.back + d, st.back + d + 3).intersection(l["poly"]),
            )
            p = l["mid"] + l["t"] * (u + uw / 2) + l["n"] * (st.back + d + 0.1)
            q = l["mid"] + l["t"] * (u + uw / 2) + l["n"] * 60
            fence = LineString([p, q]).intersection(l["poly"].buffer(-0.3))
            for f in lines(fence)[:1]:
                if i < n - 1 and f.length > 4:
                    T.lines.append(("zaun", list(f.coords)))
            c = l["mid"] + l["t"] * u + l["n"] * (st.back + d + r.uniform(6, 13))
            if r.random() < 0.5 and l["poly"].buffer(-2).contains(Point(c)):
                T.garden_trees.append((c[0], c[1], r.uniform(1.2, 2.4), r.choice(["obst", "laub", "nadel"])))


def closed(T, l, st, loose=False):
    """Old town: houses stand at the pavement, wall to wall."""
    r = rng("old", round(l["mid"][0]), round(l["mid"][1]))
    d = r.uniform(9.5, 13)
    w = l["w"] - (r.uniform(2.6, 5) if loose else 0.02 if r.random() < 0.88 else r.uniform(1.2, 3.2))
    front = st.back * 0.3 if loose else 0.35
    for d in (d, d * 0.85, d * 0.7):
        b = body(l, 0, front, w, d).intersection(l["poly"].buffer(0.15))
        b = polys(b)[0] if polys(b) else Polygon()
        if b.area > 50:
            break
    if b.area < 45:
        return
    (c, ax, hl, hw) = min_rect(b)
    if b.area / (4 * hl * hw) < 0.9:
        b = rect(c, ax, hl * 0.9, hw * 0.88)
    for k in (1, 0.93, 0.86, 0.78, 0.7, 0.6, 0.5):  # at a corner two rows meet: the later house gives way
        (c, ax, hl, hw) = min_rect(b)
        q = rect(
            c,
            ax,
            hl * (k if abs(ax[0] * l["t"][0] + ax[1] * l["t"][1]) > 0.7 else 1),
            hw * (1 if abs(ax[0] * l["t"][0] + ax[1] * l["t"][1]) > 0.7 else k),
        )
        if T.hits(q) < 0.2 and not T.prow.intersects(q.buffer(-0.05)):
            break
    else:
        return
    b = q
    T.put("garten" if loose else "hof", l["poly"])
    T.building(b, r.choice([5.9, 6.3, 8.2, 8.6, 9.0]), "altstadt", door=front_door(l, r.uniform(-0.3, 0.3) * w, front))
    if math.dist(b.centroid.coords[0], plan.CORE) < SHOPS:  # customers walk in from the pavement
        l["front"] = "none"
        T.put("pflaster", quad(l, -l["w"] / 2, l["w"] / 2, -0.1, front + 0.2).intersection(l["poly"].buffer(0.2)))
    if r.random() < 0.6:
        u = r.choice([-1, 1]) * (w / 2 - 2.6)
        a = quad(l, u - 2.4, u + 2.4, 0.4 + d, 0.4 + d + r.uniform(5, 9))
        if l["poly"].buffer(0.2).contains(a) and T.hits(a) < 0.2 and not T.prow.intersects(a):
            T.building(a, r.choice([2.9, 3.2, 5.4]), "anbau")
    rear = l["poly"].intersection(quad(l, -l["w"], l["w"], d + 9, 60)).buffer(-0.5)
    if rear.area > 30:
        T.put("rasen", rear)
        p = rear.representative_point()
        T.garden_trees.append((p.x, p.y, r.uniform(2, 4), "laub"))
