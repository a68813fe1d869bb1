"""Plan -> Town: streets, blocks, lots, houses, gardens, open land, street furniture."""
from land import *
from furnish import furnish
from net import street_lines, corridors, along
from fixed import STYLE_ZONES
import doors
import roofs

WIDTH = {
    "efh": (18, 23),
    "dhh": (21, 24),
    "reihe": (34, 50),
    "alt": (9, 15),
    "misch": (18, 24),
    "locker": (12, 18),
}  # lot widths by use


def zone_small(p):
    """Small buildings inside a style zone would get windows and a gable roof."""
    return any(a <= p.x < c and b <= p.y < d for (a, b, c, d), _ in STYLE_ZONES)


def fill(T, b, kind, fronts, key, blocked):
    """Lots and houses of one residential block."""
    ls = subdivide(
        b,
        fronts,
        lambda r: r.uniform(*WIDTH[kind]),
        depth=26 if kind in ("alt", "locker") else 30,
        blocked=blocked,
        key=key,
    )
    T.put("innen", b)
    rows = {}
    for l in ls:
        rows.setdefault(l["side"], []).append(l)
    for side, row in rows.items():
        st = Style(side)
        k = rng("mix", side).choice(["efh", "dhh", "efh"]) if kind == "misch" else kind
        if k == "reihe":
            terrace(T, row, st, side)
            continue
        for l in row:
            l["front"] = st.front
            if k in ("alt", "locker"):
                closed(T, l, st, k == "locker")
            else:
                (detached if k == "efh" else semis)(T, l, st, zone_small)
    T.lots += [(l, kind) for l in ls]
    rest = b.difference(unary_union([l["poly"] for l in ls] + [blocked]).buffer(1)).buffer(-3)
    for g in polys(rest, 250):  # what no lot reaches: orchard behind the gardens
        T.commons.append(g)
        scatter(
            T,
            g,
            int(g.area / 120),
            ("innen", key),
            (1.8, 3.4),
            ("obst", "obst", "laub", "birke"),
            None,
            7,
            T.garden_trees,
        )


def build():
    T = Town()
    T.streets = street_lines()
    T.car, T.pave, T.row = corridors(T.streets)
    T.prow = prep(T.row)
    valley = LineString(smooth(plan.BROOK))
    bend = lambda s: 6.5 * math.sin(s / 23) + 4 * math.sin(s / 11.3 + 1)  # the water winds in its meadow
    T.brook = LineString(
        smooth([tuple(p + n * bend(s)) for s in np.arange(0, valley.length, 9) for p, t, n in [along(valley, s)]], 3)
    )
    T.rail = LineString(smooth(plan.RAIL))
    T.ort = Polygon(plan.ORT)
    T.sites = [(kind, polys(Polygon(p).buffer(0).difference(T.row))[0]) for kind, p in plan.SITES]
    streets = Index([s["line"] for s in T.streets], T.streets)

    def fronts(p):
        """Does a street with houses pass this point of a block's edge?"""
        q = Point(p)
        return any(
            s["cls"] not in ("weg", "feld")
            and s["line"].distance(q)
            < plan.CLASS[s["cls"]][0] / 2 + plan.CLASS[s["cls"]][1] + 2.2 + (plan.BAY if s.get("parking") else 0)
            for s in streets.near(q.buffer(9))
        )

    blocked = hand(T)
    off = unary_union([T.row, valley.buffer(44), T.rail.buffer(12)] + [g.buffer(0.01) for _, g in T.sites])
    T.blocks = []
    for b in [
        q for p in polys(T.ort.difference(off), 300) for q in polys(p.buffer(-0.6).buffer(0.6), 200)
    ]:  # a neck under 1.2 m parts a block
        c = b.representative_point()
        key = (round(c.x, -1), round(c.y, -1))
        far = math.dist((c.x, c.y), plan.CORE)
        kind = next((k for x, z, k in plan.KINDS if b.contains(Point(x, z))), None) or (
            "alt"
            if far < 165
            else "locker"
            if far < 290
            else str(rng("block", *key).choice(["efh", "dhh", "reihe", "misch"], p=[0.56, 0.16, 0.12, 0.16]))
        )
        T.blocks.append((kind, b))
        if kind == "gewerbe":
            trade(T, b, fronts, key, blocked)
        elif kind == "zeile":
            slabs(T, b, key)
        else:
            fill(T, b, kind, fronts, key, blocked)
    gardens, T.ground = T.ground, []
    sites(T)
    elements(T)
    T.ground += gardens
    open_land(T)
    T.solid = Index(
        [b["poly"].buffer(0.25) for b in T.buildings]
        + [p for k, p in gardens if k == "terrasse"]
    )
    blocks = {}
    for l, k in T.lots:
        if k != "alt":
            blocks.setdefault(l["side"][0], []).append(l)
    for ls in blocks.values():
        borders(T, ls, T.prow)
    furnish(T)
    T.doors = doors.build(T)
    T.gables = roofs.build(T)
    del T.solid, T.prow  # not picklable, not needed any more
    return T
