"""Town -> files of the packaged content."""
import json
import os
import networkx as nx
from shapely.geometry.polygon import orient
import landscape
import lawns
import records
from veg import *
from net import graph
from fixed import *


def town(T):
    """What the game builds the town's model from: outlines and heights, ground, and where people arrive."""
    T.meadows = lawns.meadows(T)  # between all that stands about by now
    T.sown = list(grown(T))
    flat = lambda p: [round(float(v), 2) for q in list(orient(p, 1.0).exterior.coords)[:-1] for v in q]
    buildings = [[b["id"], round(b["h"], 2), *flat(b["poly"])] for b in T.buildings]
    # entrance buildings: the game hides them when it builds the garage
    buildings += [["TG_Zufahrt_%d" % (i + 1), 3.0, *flat(ramp_open(i).buffer(-0.02, join_style=2))] for i in (0, 1)]
    still = [p for k, p in T.ground if k == "wasser"] + [T.lake]  # too deep to walk in
    water = still + polys(T.brook.buffer(2.1).difference(T.row))
    return dict(
        spawns={k: list(v) for k, v in plan.SPAWN.items()},
        fences=plan.FENCES,
        ground=list(plan.WORLD),
        buildings=buildings,
        water=[flat(q) for p in water for q in records.tiles(p, 64, 1)],
        deep=[flat(q) for p in still for q in polys(p.buffer(-1.5).simplify(0.4), 30)],
        shores=[[round(float(v), 2) for q in l.coords for v in q] for l in landscape.shores(T)],
        woods=[flat(q) for q in records.tiles(T.woods.buffer(-2), 128, 30)],
        grown=[[kind, row, *flat(q)] for kind, row, q in T.sown],
        **T.doors,
    )


def grown(T):
    """What stands in the open land, with the bearing of its rows."""
    bare = unary_union(
        [T.row.buffer(1), T.lake.buffer(4), T.brook.buffer(3.4), T.rail.buffer(6)]
        + [p.buffer(0.6) for k, p in T.ground if k not in ("wiese", "innen", "garten")]
        + [b["poly"].buffer(1) for b in T.buildings]
    )
    fields = [(dict(gruenland="wiese").get(k, k), p.buffer(-1).difference(bare)) for k, p in T.fields]
    for kind, area in fields + [("wiese", p) for p in T.meadows] + [("wald", T.woods.buffer(-1.5).difference(bare))]:
        row = 0.0
        if kind not in ("wiese", "wald") and area.geom_type == "Polygon" and area.area > 100:
            _, along_x, _, _ = min_rect(area)
            row = round(math.degrees(math.atan2(along_x[0], -along_x[1])) % 180, 1)
        for q in records.tiles(area, 128, 30):
            yield kind, row, q.simplify(0.3)


def grass(T):
    """Where grass grows: one metre cells; four by four samples decide whether a cell is wholly grass."""
    x0, z0, x1, z1 = (int(v) for v in plan.WORLD)
    w, h, s = x1 - x0, z1 - z0, 4
    im = cairo.ImageSurface(cairo.FORMAT_A8, w * s, h * s)
    c = cairo.Context(im)
    c.set_antialias(cairo.ANTIALIAS_NONE)
    c.set_operator(cairo.OPERATOR_SOURCE)
    c.set_fill_rule(cairo.FILL_RULE_EVEN_ODD)
    c.scale(s, s)
    c.translate(-x0, -z0)

    def fill(g, code):
        c.set_source_rgba(0, 0, 0, code / 255)
        for p in polys(g):
            for r in [p.exterior] + list(p.interiors):
                c.move_to(*r.coords[0])
                for q in r.coords[1:]:
                    c.line_to(*q)
                c.close_path()
            c.fill()

    for kind, field in T.fields:
        fill(field, 1 if kind == "gruenland" else 0)
    for g in (T.aue, T.woods):
        fill(g, 1)
    fill(T.ort, 2)
    fill(box(*PLAYFIELD), 2)
    code = {"garten": 2, "innen": 1, "rain": 1, "rasen": 2, "wiese": 1, "sport": 3, "klein": 2}
    for k, p in T.ground:
        fill(p, code.get(k, 0))
    for g in (
        [T.row, T.lake.buffer(0.5), T.brook.buffer(3.2), T.rail.buffer(2.2)]
        + [b["poly"].buffer(0.15) for b in T.buildings]
        + [ramp_open(i) for i in range(3)]
        + [stair_box(i) for i in range(4)]
    ):
        fill(g, 0)
    im.flush()
    a = (
        np.ndarray((h * s, im.get_stride()), np.uint8, im.get_data())[:, : w * s]
        .reshape(h, s, w, s)
        .transpose(0, 2, 1, 3)
        .reshape(h, w, s * s)
    )
    n = (a > 0).sum(2)
    m = np.where(n >= 9, np.median(a, axis=2), 0).astype(int)

    def rle(v):
        v = v.ravel()
        e = np.flatnonzero(np.diff(v)) + 1
        st = np.concatenate([[0], e])
        ln = np.diff(np.concatenate([st, [v.size]]))
        return [int(q) for p in zip(v[st], ln) for q in p]

    return {"x0": x0, "z0": z0, "w": w, "h": h, "rle": rle(m)}


def chains(T):
    by = {}
    for x, z, h, name, i, side, cls in T.lamps:
        by.setdefault((name, i), {})[side] = (x, z, cls)
    out = []
    for n, ((name, i), d) in enumerate(sorted(by.items())):
        if len(d) == 2 and 8 <= math.dist(d[1][:2], d[-1][:2]) <= 25:
            out.append(
                [*d[1][:2], *d[-1][:2], i % 4, 0 if d[1][2] == "haupt" or name in ("Torfstraße", "Lindenallee") else 1]
            )
    # Where people are, streets or not: over the camps, and round and across the old market.
    camp = (-6.4, -9.5), (9, 9.5), (18.5, -9.5), (-6.4, -9.5)
    ways = [[(x0 + x, z0 + z) for x, z in camp] for x0, z0 in plan.SPAWN.values()]
    ways += [[plan.LAMPS[i][:2] for i in way] for way in ((0, 1, 2, 3, 0), (8, 4, 5, 6, 7))]
    for way in ways:
        for n, (a, b) in enumerate(zip(way, way[1:])):
            out.append([*(round(float(v), 1) for v in (*a, *b)), n % 4, 0])
    return {"chains": out}


def route(T):
    """Closed loop on the carriageway; equal chords, then scaled so that each is exactly a metre."""
    g = graph(T.streets)
    near = lambda p: min(g, key=lambda n: math.dist(n, p))
    pts = []
    for a, b in zip(plan.ROUTE, plan.ROUTE[1:] + plan.ROUTE[:1]):
        p = nx.shortest_path(g, near(a), near(b), "length")
        for u, v in zip(p, p[1:]):
            l = list(g[u][v]["line"].coords)
            if math.dist(l[0], u) > math.dist(l[-1], u):
                l = l[::-1]
            pts += l[:-1]
    ring = Polygon(pts).buffer(0)
    ring = polys(ring.buffer(-6).buffer(12).buffer(-6))[0].exterior  # corners driven as a sleigh would
    n = round(ring.length)
    s = np.linspace(0, ring.length, n, endpoint=False)
    for _ in range(60):
        p = np.array([ring.interpolate(v).coords[0] for v in s])
        d = np.hypot(*(np.roll(p, -1, 0) - p).T)
        s = np.interp(
            np.arange(n) * d.sum() / n, np.concatenate([[0], np.cumsum(d)]), np.concatenate([s, [ring.length]])
        )
    c = p.mean(0)
    p = c + (p - c) / (d.sum() / n)
    return {"punkte": [round(float(v), 3) for q in p for v in q]}


def places(T):
    r = rng("silvester")
    body = Index([b["poly"] for b in T.buildings])
    out = []
    for l, k in T.lots:
        if r.random() < 0.28 and l["poly"].area > 90:
            q = l["mid"] + l["n"] * (l["dep"] * r.uniform(0.72, 0.9))
            p = Point(q)
            if l["poly"].buffer(-1.5).contains(p) and not any(b.distance(p) < 3 for b in body.near(p.buffer(3))):
                out.append([round(float(q[0]), 1), round(float(q[1]), 1)])
    return {"orte": out}


def write(T, out):
    """Everything but the pictures."""
    for d in ("data", "textures"):
        os.makedirs(os.path.join(out, d), exist_ok=True)
    for name, v in (
        ("map_objects", {"objects": records.build(T)}),
        ("town", town(T)),
        ("grass_mask", grass(T)),
        ("osm_vegetation", T.zones),
        ("light_chains", chains(T)),
        ("schlitten_route", route(T)),
        ("silvester_orte", places(T)),
        ("xmas_trees", {"trees": [list(x) for x in plan.XMAS]}),
    ):
        with open(os.path.join(out, "data", name + ".json"), "w", encoding="utf-8") as f:
            text = json.dumps(v, separators=(",", ":"), ensure_ascii=False)
            f.write(text.replace('},{"type":', '},\n{"type":'))  # a line each, so that changes can be merged
