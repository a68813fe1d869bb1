"""What care and feet make of grass: flowering meadows where a lawn is wide, and in the ground's picture the stripes of
the mower, paths that nobody planned, and thin grass below trees."""
import cairo

import households
from geo import *

SOIL, SHADE = (0.48, 0.44, 0.32), (0.37, 0.43, 0.25)
# Round what people use no grass lasts, and a path leads there. Metres.
USED = {
    "parkbank": 0.9, "gartenbank": 0.8, "gartentisch": 1.3, "schaukel": 1.5, "waescheplatz": 1.2, "waeschespinne": 0.9,
    "grill": 0.8, "kompost": 1.0, "holzstapel": 0.8, "schuppen": 1.5, "gewaechshaus": 1.6, "pavillon": 2.2, "raufe": 2.6,
    "klettergeruest": 2.2, "wippe": 1.4, "infotafel": 0.9, "lichterkette": 1.3, "bienen": 1.2, "fahrraddach": 1.5,
    "strandkorb": 0.9, "kaffeetafel": 1.6, "hollywoodschaukel": 1.1, "spielhaus": 1.4, "tischtennis": 1.7, "buecherzelle": 1.0, "huehnerhof": 1.4, "tipi": 1.1, "bunte_waesche": 1.3,
}  # fmt: skip
GRASSES = ("garten", "innen", "rasen", "wiese", "rain", "klein")


def name_of(thing):
    return thing[4].get("model", "").split("/")[-1].split(".")[0]


def meadows(T):
    """Wide lawns are mown along their edges and where people cross them; between, grass grows tall and flowers."""
    wide = [T.aue, *T.commons] + [p for k, p in T.ground if k in ("rasen", "wiese") and p.area > 1200]
    things = [Point(p[1:3]) for p in T.props if p[0] != "model" or name_of(p) in USED]
    rooms = [(Index(g), room) for g, room in (
        ([p for k, p in T.ground if k not in GRASSES], 1.6), ([b["poly"] for b in T.buildings], 5),
        ([LineString(l) for _, l in T.lines], 1), (things, 1.7),
    )]  # fmt: skip
    ways = unary_union([T.row.buffer(1.8), T.brook.buffer(4.5)] + [Point(x, z).buffer(r) for x, z, r in households.kept_free(T)])
    out = []
    for lawn in [q for p in wide for q in polys(p, 400)]:
        kept = [g.buffer(room) for index, room in rooms for g in index.near(lawn.buffer(room))]
        free = lawn.buffer(-1).difference(unary_union(kept)).difference(ways)
        x0, z0, x1, z1 = free.bounds if not free.is_empty else (0, 0, 0, 0)
        for turn in (0.5, 2.0):  # two ways to cross it, each with a bend or two
            a, n = (math.cos(turn), math.sin(turn)), (-math.sin(turn), math.cos(turn))
            reach = math.hypot(x1 - x0, z1 - z0) / 2
            for v in np.arange(-math.ceil(reach / 41) * 41, reach, 41.0):
                s = np.arange(-reach, reach + 4, 4)
                u = v + 5 * np.sin(s / 17 + v)
                way = [((x0 + x1) / 2 + a[0] * p + n[0] * q, (z0 + z1) / 2 + a[1] * p + n[1] * q) for p, q in zip(s, u)]
                free = free.difference(LineString(way).buffer(1.2))
        for p in polys(free.buffer(-1.8).buffer(1.8), 40):
            c = p.representative_point()
            if rng("meadow", round(c.x), round(c.y)).random() < 0.9:
                out.append(p.simplify(0.2))
    return out


def mown(cv, lawn, color):
    """Stripes, light and dark, along its longer side."""
    c, a, long, wide = min_rect(lawn)
    g = rng("mown", round(c[0]), round(c[1]))
    strong = g.uniform(0.1, 1)
    if strong < 0.3 or wide < 3:
        return
    cv.c.save()
    cv.path(lawn)
    cv.c.clip()
    for v in np.arange(-wide, wide, 3.0):
        o = (c[0] + a[1] * v, c[1] - a[0] * v)
        cv.line([(o[0] - a[0] * long, o[1] - a[1] * long), (o[0] + a[0] * long, o[1] + a[1] * long)], color, g.uniform(1.1, 1.8), strong * g.uniform(0.3, 0.8))
    cv.c.restore()


def worn(cv, x, z, radius, color, strong):
    """A spot without an edge."""
    spot = cairo.RadialGradient(x, z, 0, x, z, radius)
    spot.add_color_stop_rgba(0, *color, strong)
    spot.add_color_stop_rgba(0.5, *color, 0.75 * strong)
    spot.add_color_stop_rgba(1, *color, 0)
    cv.c.set_source(spot)
    cv.c.arc(x, z, radius, 0, 7)
    cv.c.fill()


def trodden(T, cv):
    firm = Index([p for k, p in T.ground if k in ("weg", "terrasse", "pflaster", "platten", "kies", "hof")])
    stops = Index([b["poly"] for b in T.buildings] + [LineString(l) for _, l in T.lines])
    for thing in T.props:
        radius = USED.get(name_of(thing), 0.9 if thing[0] == "bench" else 0)
        if not radius:
            continue
        x, z, turn = thing[1:4]
        ahead = bearing(turn)
        foot = (x + 0.5 * ahead[0], z + 0.5 * ahead[1])
        here = Point(foot)
        near = firm.near(here.buffer(16))
        if any(p.distance(here) < 0.3 for p in near):
            continue
        worn(cv, *foot, 2.4 * radius, SOIL, 0.95)
        if not near:
            continue
        way = min(near, key=here.distance)
        end = way.exterior.interpolate(way.exterior.project(here)).coords[0]
        long = math.dist(foot, end)
        if not 1.5 < long < 16 or any(s.crosses(LineString([foot, end])) for s in stops.near(LineString([foot, end]))):
            continue
        g = rng("trodden", round(x), round(z))
        bend = g.uniform(-0.16, 0.16)
        middle = ((foot[0] + end[0]) / 2 + bend * (end[1] - foot[1]), (foot[1] + end[1]) / 2 - bend * (end[0] - foot[0]))
        path = smooth([foot, middle, end], 0.7)
        for wide, strong in ((1.3, 0.4), (0.7, 0.6)):
            cv.line(path, SOIL, wide, strong)


def below_trees(T, cv):
    trees = [t[:2] for t in T.trees + T.garden_trees] + [p[1:3] for p in T.props if p[4].get("model", "").startswith("Baum/")]
    trees += [t[:2] for t in T.grown if t[3] in ("gartenbaum", "park", "einzel")]
    crops = Index([p for k, p in T.fields if k != "gruenland"])
    for x, z in trees:
        if cv.v[0] - 4 < x < cv.v[2] + 4 and cv.v[1] - 4 < z < cv.v[3] + 4 and not crops.hits(Point(x, z)):
            worn(cv, x, z, 3.4, SHADE, 0.3)
            worn(cv, x, z, 1.3, SOIL, 0.7)


def draw(T, cv):
    for p in T.meadows:
        cv.fill(p, (0.55, 0.64, 0.33), 0.8)
    below_trees(T, cv)
    trodden(T, cv)
