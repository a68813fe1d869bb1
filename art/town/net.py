"""Plan -> street lines (drawn onto each other), corridors with round kerbs, graph."""
import networkx as nx
from shapely.ops import nearest_points, substring
from geo import *
from fixed import PLAYFIELD
from infill import streets_in
import plan


def snap(sts):
    """An end near another street is drawn a centimetre across it, so that noding always finds the junction."""
    for s in sts:
        pts = list(s["line"].coords)
        for end, prev in ((0, 1), (-1, -2)):
            if end == -1 and s["head"]:
                continue
            p = Point(pts[end])
            d, o = min(((o["line"].distance(p), i) for i, o in enumerate(sts) if o is not s), default=(99, 0))
            if d < 14:
                q = nearest_points(sts[o]["line"], p)[0]
                u = unit((q.x - pts[prev][0], q.y - pts[prev][1]))
                pts[end] = (q.x + u[0] * 0.01, q.y + u[1] * 0.01)
        s["line"] = LineString(pts)


def street_lines():
    """The streets of the plan and, in the large blocks left between them, automatic residential streets."""
    out = [dict(s, line=LineString(smooth(s["pts"]))) for s in plan.STREETS]
    snap(out)
    keep = unary_union(
        [
            corridors(out)[2],
            LineString(smooth(plan.BROOK)).buffer(42),
            LineString(smooth(plan.RAIL)).buffer(12),
            box(*PLAYFIELD).buffer(-12),
        ]
        + [Polygon(p) for _, p in plan.SITES]
    )
    names = iter(plan.NAMES.split())
    new = []
    for b in polys(Polygon(plan.ORT).difference(keep), 4000):
        for l in streets_in(b, tuple(round(v, -1) for v in b.centroid.coords[0])):
            ends = [min(o["line"].distance(Point(q)) for o in out + new) < 14 for q in (l[0], l[-1])]
            if not any(ends):
                continue
            g = LineString(l if ends[0] else l[::-1])
            if not all(ends):  # a stub at the town's edge: turning head, or nothing when short
                g = substring(g, 0, g.length - 34)
                if g.length < 60:
                    continue
            name = next(names)
            parking = int(rng("parking", name).choice([-1, 0, 0, 1]))
            new.append(dict(name=name, cls="wohn", head=not all(ends), line=g, parking=parking))
    out += new
    for _ in range(4):  # several times: an end may have been drawn to an end that moved itself
        snap(out)
    return out


def bays(street):
    """Parking strips beside the carriageway: (start arc, end arc) of each. Cars stand only there, so the way stays free."""
    l = street["line"]
    if not street.get("parking") or l.length < 60:
        return []
    r = rng("bays", street["name"])
    out, s = [], 17 + r.uniform(0, 4)
    while s < l.length - 28:
        n = int(r.integers(2, 6))
        e = min(s + n * 5.6, l.length - 17 - (12 if street["head"] else 0))
        if e - s > 10:
            out.append((s, e))
        s = e + r.uniform(5, 16)
    return out


def strip(line, a, b, near, far):
    """Band along a stretch of a line; distances to its left are positive."""
    at = [along(line, s) for s in np.linspace(a, b, max(int((b - a) / 3), 2))]
    return Polygon([tuple(p + m * near) for p, _, m in at] + [tuple(p + m * far) for p, _, m in at[::-1]]).buffer(0)


def corridors(streets):
    """Carriageway by surface, pavement, whole right of way."""
    car, way, stands = {}, [], []
    for s in streets:
        w, p, art, _, _ = plan.CLASS[s["cls"]]
        for a, b in bays(s):
            side = s["parking"]
            stands.append(strip(s["line"], a, b, side * (w / 2 - 0.3), side * (w / 2 + plan.BAY)))
            way.append(strip(s["line"], a - 3, b + 3, 0, side * (w / 2 + plan.BAY + p)))
        shapes = [s["line"].buffer(w / 2, cap_style=2)] + ([Point(s["line"].coords[-1]).buffer(8)] if s["head"] else [])
        car.setdefault(art, []).extend(shapes)
        if p:
            way += [s["line"].buffer(w / 2 + p, cap_style=2)] + [g.buffer(p) for g in shapes[1:]]
    car = {k: unary_union(v) for k, v in car.items()}
    fillet = lambda g, r: g.buffer(r).buffer(-r).union(g).buffer(0)  # closing rounds every inner corner: kerb radii
    car["asphalt"] = fillet(car["asphalt"], 6).union(unary_union(stands)).buffer(0)
    way = fillet(unary_union(way + [car["asphalt"]]), 4)
    for k in car:
        if k != "asphalt":
            car[k] = fillet(car[k], 4).difference(way)
    return car, way.difference(car["asphalt"]), unary_union([way] + list(car.values()))


def graph(streets):
    """Junctions and ends as nodes. Ends that were drawn to each other may miss by centimetres: they are one node."""
    g, cells = nx.Graph(), {}

    def node(p):
        i, j = round(p[0]), round(p[1])
        for q in (q for a in (i - 1, i, i + 1) for b in (j - 1, j, j + 1) for q in cells.get((a, b), ())):
            if math.dist(p, q) < 0.3:
                return q
        q = (round(p[0], 1), round(p[1], 1))
        cells.setdefault((i, j), []).append(q)
        return q

    for l in lines(unary_union([s["line"] for s in streets])):
        a, b = node(l.coords[0]), node(l.coords[-1])
        if a != b:
            g.add_edge(a, b, length=l.length, line=l)
    return g


def along(line, s):
    """Point, direction and left normal at arc length s."""
    p, a, b = line.interpolate(s), line.interpolate(max(s - 1, 0)), line.interpolate(min(s + 1, line.length))
    t = np.array(unit((b.x - a.x, b.y - a.y)))
    return np.array((p.x, p.y)), t, np.array((t[1], -t[0]))
