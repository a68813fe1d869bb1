"""Open land round the town: fields, woods, meadows at the brook, farms."""
from shapely.ops import split
from place import *
import plan
from fixed import BAKED_AREAS


def cut(p, r, least):
    """Halve a field across its long side until it is small; strips stay long."""
    if p.area < least * r.uniform(0.8, 1.9):
        return [p]
    c, ax, hl, hw = min_rect(p)
    along = ax if hl > hw * 1.7 else (ax[1], -ax[0])
    ext = hl if along == ax else hw
    o, a = r.normal(0, 0.14) * ext, r.normal(0, 0.04)
    d = (along[1] * math.cos(a) + along[0] * math.sin(a), -along[0] * math.cos(a) + along[1] * math.sin(a))
    m = (c[0] + along[0] * o, c[1] + along[1] * o)
    q = polys(
        split(p, LineString([(m[0] - d[0] * 3000, m[1] - d[1] * 3000), (m[0] + d[0] * 3000, m[1] + d[1] * 3000)]))
    )
    if len(q) < 2:
        return [p]
    return [y for x in q for y in cut(x, r, least)]


def open_land(T):
    w = plan.WORLD
    world = box(*w)
    T.woods = (
        unary_union([Polygon(p).buffer(-9).buffer(9).buffer(0) for p in plan.WOODS])
        .difference(T.row.buffer(4))
        .difference(T.rail.buffer(16))
        .difference(T.ort)
    )
    T.lake = pond(*plan.LAKE, "see")
    T.woods = T.woods.difference(T.lake.buffer(11)).difference(box(*BAKED_AREAS[0]).buffer(-6).buffer(6))
    aue = LineString(smooth(plan.BROOK)).buffer(44).difference(T.row)
    T.aue = aue
    rest = world.difference(unary_union([T.ort, T.row.buffer(1.5), T.woods, aue, T.rail.buffer(10), T.lake]))
    T.fields = []
    for p in polys(rest, 400):
        r = rng("feld", round(p.centroid.x, -1), round(p.centroid.y, -1))
        for f in cut(p, r, 26000):
            k = rng("frucht", round(f.centroid.x), round(f.centroid.y)).choice(
                ["korn", "raps", "gruenland", "acker", "mais", "ruebe", "sonnenblumen", "blumen"],
                p=[0.18, 0.22, 0.24, 0.05, 0.06, 0.05, 0.10, 0.10],
            )
            if f.intersects(T.lake.buffer(13)):
                k = "gruenland"
            T.fields.append((k, f.buffer(-1.2)))
            if r.random() < 0.35 and f.area > 6000:
                e = max(zip(f.exterior.coords, f.exterior.coords[1:]), key=lambda e: math.dist(*e))
                l = LineString(e)
                for s in np.arange(4, l.length - 4, 8.5):
                    if r.random() < 0.75:
                        q = l.interpolate(s + r.uniform(-2, 2))
                        if not T.row.intersects(q.buffer(3)):
                            T.trees.append((q.x, q.y, r.uniform(2, 4), r.choice(["birke", "laub", "laub"])))
    for x, z, b in plan.FARMS:
        n, t = frame(dict(b=b))
        yard = oriented(x, z, n, t, -34, 34, -30, 26).difference(T.row)
        T.put("rasen", yard.buffer(8))
        T.put("hof", yard)
        for u, v, a, d, h, use in (
            (-20, -14, 17, 12, 6.0, "haus"),
            (12, -17, 36, 15, 7.0, "scheune"),
            (24, 10, 12, 28, 6.4, "scheune"),
            (-26, 11, 11, 25, 5.0, "scheune"),
        ):
            p = oriented(x, z, n, t, u - a / 2, u + a / 2, v - d / 2, v + d / 2)
            if use == "haus":
                T.building(p, h, use)
            else:
                T.barn(p, (x, z))
        scatter(T, yard.buffer(16).difference(yard.buffer(1)), 16, ("hof", x), (3, 5.5), ("laub",), T.row, 7)
    r = rng("aue")
    for s in np.arange(6, T.brook.length, 9):  # alders and willows on the banks
        p, q = T.brook.interpolate(s), T.brook.interpolate(s + 2)
        n = unit((q.y - p.y, p.x - q.x))
        if r.random() < 0.62:
            o = r.choice([-1, 1]) * r.uniform(4, 9)
            c = Point(p.x + n[0] * o, p.y + n[1] * o)
            if not T.row.intersects(c.buffer(3)):
                T.trees.append((c.x, c.y, r.uniform(2.5, 5), r.choice(["laub", "birke", "laub"])))


def minus(line, tree):
    """A line without what lies on it."""
    hit = tree.hits(line)
    return lines(line.difference(unary_union(hit))) if hit else [line]


def borders(T, lots, row):
    """Hedges and fences: one straight line between two neighbours, one along the street with gaps, one at the back."""
    tree = Index([l["poly"] for l in lots], range(len(lots)))
    for i, l in enumerate(lots):
        for j in tree.near(l["poly"].buffer(0.4)):
            if j <= i:
                continue
            g = lots[j]["poly"]
            strip = polys(l["poly"].buffer(0.35).intersection(g.buffer(0.35)))
            if not strip or strip[0].area < 3:
                continue
            c, ax, hl, hw = min_rect(strip[0])
            if hw > 1.6 or hl < 3:
                continue
            r = rng("grenze", round(c[0]), round(c[1]))
            k = r.choice(["hecke", "zaun", "thuja", "latten", None], p=[0.32, 0.24, 0.04, 0.06, 0.34])  # many neighbours get on
            if k:
                hl -= 0.5
                p, q = np.array(c) - np.array(ax) * hl, np.array(c) + np.array(ax) * hl
                if math.dist(p, l["mid"]) > math.dist(q, l["mid"]):
                    p, q = q, p
                far = (
                    LineString([p + (q - p) * min(3.2 / (2 * hl), 0.4), q])
                    if l["side"] == lots[j]["side"]
                    else LineString([p, q])
                )
                for s in minus(far, T.solid):
                    if s.length > 2:
                        T.lines.append((k, list(s.coords)))
        h = l["w"] / 2
        k = l.get("front", "none")
        if k != "none" and l["dep"] > 15:
            gaps = (
                [l[x] for x in ("drive",) if x in l]
                + ([(l["door"] - 0.8, l["door"] + 0.8)] if "door" in l else [])
                + ([(-2.4, -0.9), (0.9, 2.4)] if l.get("split") else [])
            )
            if "door" in l:
                T.gates.append((k, l["mid"] + l["t"] * (l["door"] - 0.8) + l["n"] * 0.45, l["t"], l["n"]))
            u = -h + 0.3
            for a, b in sorted(gaps) + [(h - 0.3, 99)]:
                if a - u > 1.2:
                    p, q = l["mid"] + l["t"] * u + l["n"] * 0.45, l["mid"] + l["t"] * a + l["n"] * 0.45
                    if not row.intersects(LineString([p, q])):
                        T.lines.append((k, [tuple(p), tuple(q)]))
                u = max(u, b)
