"""Small 2D helpers for the town generator. A point is (x, z): x east, z south, metres."""
import hashlib
import math
import numpy as np
from shapely.geometry import LineString, Point, Polygon, box
from shapely.ops import unary_union
from shapely.prepared import prep
from shapely.strtree import STRtree


def smooth(pts, step=4.0):
    """Centripetal Catmull-Rom through the control points; two points stay a straight line."""
    p = [np.array(q, float) for q in pts]
    if len(p) < 3:
        return [tuple(map(float, q)) for q in p]
    p = [2 * p[0] - p[1]] + p + [2 * p[-1] - p[-2]]
    out = []
    for a, b, c, d in zip(p, p[1:], p[2:], p[3:]):
        t = np.cumsum([0] + [max(np.linalg.norm(v - u), 1e-6) ** 0.5 for u, v in ((a, b), (b, c), (c, d))])
        n = max(int(np.linalg.norm(c - b) / step), 1)
        for k in range(n):
            s = t[1] + (t[2] - t[1]) * k / n
            mix = lambda u, v, i, j: ((t[j] - s) * u + (s - t[i]) * v) / (t[j] - t[i])
            ab, bc, cd = mix(a, b, 0, 1), mix(b, c, 1, 2), mix(c, d, 2, 3)
            q = mix(mix(ab, bc, 0, 2), mix(bc, cd, 1, 3), 1, 2)
            out.append((float(q[0]), float(q[1])))
    return out + [tuple(map(float, p[-2]))]


def loop(pts, step=4.0):
    """The same as a closed outline without a corner at its seam."""
    k = len(pts)
    q = smooth([pts[(i - 3) % k] for i in range(k + 7)], step)
    d = [math.dist(v, pts[0]) for v in q]
    h = len(q) // 2
    return Polygon(q[min(range(h), key=d.__getitem__) : min(range(h, len(q)), key=d.__getitem__)]).buffer(0)


def polys(g, least=0.0):
    """Every polygon of a geometry, largest first."""
    if g.is_empty:
        return []
    r = [g] if g.geom_type == "Polygon" else [q for h in getattr(g, "geoms", []) for q in polys(h)]
    return sorted((q for q in r if q.area > least), key=lambda q: -q.area)


def lines(g):
    if g.is_empty:
        return []
    return (
        [g] if g.geom_type in ("LineString", "LinearRing") else [q for h in getattr(g, "geoms", []) for q in lines(h)]
    )


def rect(c, axis, hl, hw):
    """Oriented rectangle: centre, unit axis, half length along it, half width across it."""
    (x, z), (ax, az) = c, axis
    return Polygon(
        [(x + ax * u + az * v, z + az * u - ax * v) for u, v in ((-hl, -hw), (hl, -hw), (hl, hw), (-hl, hw))]
    )


def walls(poly):
    """Of each side: where it begins, the way along it, the way out, its length."""
    c = list(poly.exterior.coords)
    for a, b in zip(c, c[1:]):
        long = math.dist(a, b)
        if long < 0.05:
            continue
        along = ((b[0] - a[0]) / long, (b[1] - a[1]) / long)
        out = (along[1], -along[0])
        if poly.contains(Point((a[0] + b[0]) / 2 + out[0] * 0.3, (a[1] + b[1]) / 2 + out[1] * 0.3)):
            out = (-out[0], -out[1])
        yield a, along, out, long


def unit(v):
    n = math.hypot(*v) or 1.0
    return (v[0] / n, v[1] / n)


def bearing(deg):
    """Unit direction of a compass bearing (0 = north = -z, 90 = east)."""
    r = math.radians(deg)
    return (math.sin(r), -math.cos(r))


def yaw(n):
    """Map "rot" (clockwise from above) of a thing whose front, local -z, looks along n."""
    return round(math.degrees(math.atan2(n[0], -n[1])) % 360, 1)


def rng(*key):
    """Generator that depends on its key only: editing one street never reshuffles another quarter."""
    h = hashlib.sha256(repr(tuple(k.item() if hasattr(k, "item") else k for k in key)).encode()).digest()
    return np.random.Generator(np.random.PCG64(int.from_bytes(h[:8], "little")))


def min_rect(poly):
    """Least rectangle: centre, unit axis of the longer side, half length, half width (numpy: 50 times faster than shapely 1.8's own)."""
    h = np.asarray(poly.convex_hull.exterior.coords)[:-1]
    e = np.roll(h, -1, 0) - h
    n = np.hypot(e[:, 0], e[:, 1])
    e = e[n > 0.01] / n[n > 0.01][:, None]
    u, v = h @ e.T, h @ np.stack([e[:, 1], -e[:, 0]])
    du, dv = np.ptp(u, 0), np.ptp(v, 0)
    i = int(np.argmin(du * dv))
    ax = e[i]
    cu, cv = (u[:, i].max() + u[:, i].min()) / 2, (v[:, i].max() + v[:, i].min()) / 2
    c = (float(ax[0] * cu + ax[1] * cv), float(ax[1] * cu - ax[0] * cv))
    if du[i] >= dv[i]:
        return c, (float(ax[0]), float(ax[1])), float(du[i]) / 2, float(dv[i]) / 2
    return c, (float(ax[1]), float(-ax[0])), float(dv[i]) / 2, float(du[i]) / 2


class Index:
    """Geometries whose boxes meet a query, each with its value. Works with shapely 1.8 (Debian 12) and 2."""

    def __init__(self, geoms, values=None):
        self.g = list(geoms)
        self.v = self.g if values is None else list(values)
        self.num = {id(g): i for i, g in enumerate(self.g)}
        self.t = STRtree(self.g) if self.g else None

    def near(self, q):
        r = self.t.query(q) if self.t else []
        return [self.v[i if isinstance(i, (int, np.integer)) else self.num[id(i)]] for i in r]

    def hits(self, q):
        """Values of the geometries that really meet q (only for an index without values of its own)."""
        return [g for g in self.near(q) if g.intersects(q)]


def ears(p):
    """Triangles of a simple polygon, as index triples; corners run as the outline does."""
    p = [tuple(q[:2]) for q in p]
    n = len(p)
    area = sum(p[i][0] * p[(i + 1) % n][1] - p[(i + 1) % n][0] * p[i][1] for i in range(n))
    idx = list(range(n)) if area > 0 else list(range(n))[::-1]
    out = []
    cr = lambda a, b, c: (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0])
    guard = 0
    while len(idx) > 3 and guard < 4 * n:
        guard += 1
        for i in range(len(idx)):
            a, b, c = idx[i - 1], idx[i], idx[(i + 1) % len(idx)]
            if cr(p[a], p[b], p[c]) <= 1e-9:
                continue
            if any(
                cr(p[a], p[b], p[k]) >= 0 and cr(p[b], p[c], p[k]) >= 0 and cr(p[c], p[a], p[k]) >= 0
                for k in idx
                if k not in (a, b, c)
            ):
                continue
            out.append((a, b, c))
            idx.pop(i)
            break
        else:
            idx.pop(0)
    return out + ([tuple(idx)] if len(idx) == 3 else [])


def falls_apart(poly):
    """Will the game find triangles that cover the whole outline?"""
    c = [q[:2] for q in poly.exterior.coords][:-1]
    return abs(sum(Polygon([c[i] for i in t]).area for t in ears(c)) / poly.area - 1) < 1e-3
