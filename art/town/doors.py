"""Front doors: where a house is entered, so that the game can put door, step and canopy there."""
import math

import colours
import plan
from geo import *

SIGNS_APART = 11  # metres, so that one can read each
ENTERED = {
    "haus",
    "doppelhaus",
    "reihenhaus",
    "altstadt",
    "mehrfamilien",
    "hochhaus",
    "laden",
    "flach",
    "schule",
    "halle",
    "markt",
    "laube",
    "garage",
}


def on_wall(poly, p, out):
    """The nearest point of an outer wall that looks about towards `out`, 0.9 m from its corners; with the wall's own direction."""
    best = None
    c = list(poly.exterior.coords)
    m = poly.representative_point()
    for a, b in zip(c, c[1:]):
        l = math.dist(a, b)
        if l < 2.2:
            continue
        t = unit((b[0] - a[0], b[1] - a[1]))
        n = (t[1], -t[0])
        mid = ((a[0] + b[0]) / 2, (a[1] + b[1]) / 2)
        if (mid[0] - m.x) * n[0] + (mid[1] - m.y) * n[1] < 0:
            n = (-n[0], -n[1])
        if out is not None and n[0] * out[0] + n[1] * out[1] < 0.6:
            continue
        s = min(max((p[0] - a[0]) * t[0] + (p[1] - a[1]) * t[1], 0.95), l - 0.95)
        q = (a[0] + t[0] * s, a[1] + t[1] * s)
        d = math.dist(p, q)
        if best is None or d < best[0]:
            best = (d, q, n)
    return best


def shop_signs(T):
    """Boards that hang over the pavement of the old town; a name for each trade, in the order of the houses."""
    names = iter(plan.SHOPS)
    houses = sorted(
        (math.dist(b["entrance"][0], plan.CORE), b["id"], b)
        for b in T.buildings
        if b["use"] in ("altstadt", "laden") and "entrance" in b
    )
    out = []
    for b in T.buildings:
        if b["id"] in plan.PUBLIC and "entrance" in b:
            (x, z), n = b["entrance"]
            t = (n[1], -n[0])
            out.append((plan.PUBLIC[b["id"]], x + n[0] * 1.1 + t[0] * 1.8, z + n[1] * 1.1 + t[1] * 1.8, yaw(t), 2))
    for _, _, b in houses:
        (x, z), n = b["entrance"]
        if b["id"] in plan.PUBLIC or min(math.dist((x, z), s[1:3]) for s in out) < SIGNS_APART:
            continue
        text = next(names, None)
        if text is None:
            break
        t = (n[1], -n[0])
        out.append((text, x + n[0] * 0.75 + t[0] * 2.0, z + n[1] * 0.75 + t[1] * 2.0, yaw(t), 1.3))
        b["shop"] = text
    return out


def build(T):
    """Rows of building, x, z, and the wall's outward direction; and what each street is painted in."""
    ways = Index([s["line"] for s in T.streets])
    solid = Index([b["poly"] for b in T.buildings])
    rows = []
    for b in T.buildings:
        if b["use"] not in ENTERED or b["id"] in (
            "GruenesHaus",
            "GruenesHaus_Nachbar",
            "RotesHaus",
            "Airsoft_Kugelhain",
        ):
            continue
        wish = b.get("door")
        if b["use"] == "garage" and wish is None:
            continue
        if wish is None:
            if b["use"] == "haus" and "door" not in b and b["poly"].area < 60:
                continue  # the wing of a house is entered through the house
            c = b["poly"].centroid
            near = ways.near(c.buffer(60))
            if not near:
                continue
            l = min(near, key=lambda l: l.distance(c))
            q = l.interpolate(l.project(c))
            out = unit((q.x - c.x, q.y - c.y))
            wish = (c.x + out[0] * 9, c.y + out[1] * 9, *out)
        found = on_wall(b["poly"], wish[:2], wish[2:])
        if found is None:
            continue
        _, q, n = found
        front = LineString([(q[0] + n[0] * 0.2, q[1] + n[1] * 0.2), (q[0] + n[0] * 1.3, q[1] + n[1] * 1.3)])
        if solid.hits(front):  # hidden behind a neighbour
            continue
        b["entrance"] = (q, n)
        rows.append((b, [b["id"], *[round(float(v), 2) for v in (*q, *n)]]))
    T.signs = shop_signs(T)
    is_shop = lambda b: "shop" in b or b["use"] in ("laden", "markt") and b["id"] != "Sparkasse"
    return {"doors": [row + ["laden"] * is_shop(b) for b, row in rows], "paints": colours.build(T)}
