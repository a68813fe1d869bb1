"""Splits large residential blocks with curved streets that meet the old ones at right angles."""
from shapely.geometry.polygon import orient
from shapely.ops import split
from geo import *


class Ring:
    """Block outline with the inward normal at any arc length."""

    def __init__(self, block):
        self.r = orient(block, 1.0).exterior  # counter-clockwise in (x, z): inside is left
        self.p = np.asarray(self.r.coords)
        self.c = np.concatenate([[0], np.cumsum(np.hypot(*np.diff(self.p, axis=0).T))])
        self.L = float(self.c[-1])

    def point(self, s):
        s %= self.L
        i = min(int(np.searchsorted(self.c, s, "right")) - 1, len(self.p) - 2)
        return self.p[i] + (self.p[i + 1] - self.p[i]) * ((s - self.c[i]) / max(self.c[i + 1] - self.c[i], 1e-9))

    def at(self, s):
        t = self.point(s + 6) - self.point(s - 6)
        t /= max(math.hypot(*t), 1e-9)
        return self.point(s), np.array((-t[1], t[0]))

    def corners(self, step=6.0):
        n = int(self.L / step)
        h = np.array([self.at(i * step)[1] for i in range(n)])
        return [(i + 1.5) * step for i in range(n) if h[i] @ h[(i + 3) % n] < 0.75]


def hermite(p, n, q, m, bend=0.75):
    d = np.linalg.norm(q - p) * bend
    t = np.linspace(0, 1, 16)[:, None]
    c = (
        (2 * t**3 - 3 * t**2 + 1) * p
        + (t**3 - 2 * t**2 + t) * n * d
        + (-2 * t**3 + 3 * t**2) * q
        - (t**3 - t**2) * m * d
    )
    return [tuple(map(float, v)) for v in c]


def streets_in(block, key, width=74, length=210, depth=0, nodes=()):
    """Streets that cut the block down to pieces about `width` deep and at most `length` long: lists of points."""
    if depth > 7 or block.area < 11000:
        return []
    (cx, cz), ax, hl, hw = min_rect(block)
    if hl * 2 > length:
        d, along, extent = (ax[1], -ax[0]), ax, hl
    elif hw * 2 > width * 1.55:
        d, along, extent = ax, (ax[1], -ax[0]), hw
    else:
        return []
    r = rng("infill", key, depth)
    ring = Ring(block)
    corners = ring.corners()
    best = None
    for _ in range(24):
        off, ang = r.normal(0, 0.16) * extent, r.normal(0, 0.10)
        dd = (d[0] * math.cos(ang) - d[1] * math.sin(ang), d[0] * math.sin(ang) + d[1] * math.cos(ang))
        c = (cx + along[0] * off, cz + along[1] * off)
        cut = LineString(
            [(c[0] - dd[0] * 900, c[1] - dd[1] * 900), (c[0] + dd[0] * 900, c[1] + dd[1] * 900)]
        ).intersection(block)
        seg = max(lines(cut), key=lambda l: l.length, default=None)
        if seg is None:
            continue
        ss = [ring.r.project(Point(q)) for q in (seg.coords[0], seg.coords[-1])]
        (p, m), (q, k) = ring.at(ss[0]), ring.at(ss[1])
        line = hermite(p, m, q, k)
        near = min([99] + [min(abs(s - t), ring.L - abs(s - t)) for s in ss for t in corners])
        if nodes and min(math.dist(a, b) for a in (p, q) for b in nodes) < 38:
            near = min(near, 12)  # no junction close to another one
        parts = polys(split(block, LineString([tuple(p - m * 2)] + line + [tuple(q - k * 2)])))
        if len(parts) != 2:
            continue
        w = [min_rect(x)[3] * 2 for x in parts]
        score = (
            min(near, 34) / 34
            - abs(parts[0].area - parts[1].area) / block.area * 0.6
            - sum(max(0, 52 - x) for x in w) / 40
            - (LineString(line).length / max(seg.length, 1) - 1)
        )
        if best is None or score > best[0]:
            best = (score, line, parts, p, m, q, k)
    if best is None or best[0] < 0.0:
        return []
    _, line, parts, p, m, q, k = best
    out = [[tuple(p - m * 9)] + line + [tuple(q - k * 9)]]
    nodes = list(nodes) + [tuple(p), tuple(q)]
    wide = LineString(line).buffer(4.5)
    for i, x in enumerate(parts):
        x = max(polys(x.difference(wide)), key=lambda g: g.area)
        out += streets_in(x, (key, i), width, length, depth + 1, nodes)
    return out
