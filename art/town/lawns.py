"""What care and feet make of grass: flowering meadows where a lawn is wide, and in the ground's picture the stripes of
the mower, paths that nobody planned, and thin grass below trees."""
import cairo

import households
from fixed import ramp_open, stair_box
import plan
from geo import *
from scipy.ndimage import distance_transform_edt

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


def free_lawn(T, fine=2, room=1.0):
    """Where something may grow in the grass: a raster with that many cells a metre. room: 0 right up to all that stands there."""
    x0, z0, x1, z1 = (math.floor(v) for v in (T.hard.bounds if room else plan.WORLD))
    im = cairo.ImageSurface(cairo.FORMAT_A8, (x1 - x0) * fine, (z1 - z0) * fine)
    c = cairo.Context(im)
    c.set_operator(cairo.OPERATOR_SOURCE)
    c.set_antialias(cairo.ANTIALIAS_NONE)
    c.set_line_join(cairo.LINE_JOIN_ROUND)
    c.set_line_cap(cairo.LINE_CAP_ROUND)
    c.scale(fine, fine)
    c.translate(-x0, -z0)

    c.set_fill_rule(cairo.FILL_RULE_EVEN_ODD)

    def draw(shapes, is_free, reach=0.0, fills=True):
        c.set_source_rgba(0, 0, 0, is_free)
        c.set_line_width(max(2 * reach, 0.01))
        for rings in shapes:
            for ring in rings:
                c.new_sub_path()
                for q in ring:
                    c.line_to(*q[:2])
            if fills:
                c.fill_preserve()
            c.stroke()

    areas = lambda shapes: [[r.coords for r in (p.exterior, *p.interiors)] for g in shapes for p in polys(g)]
    dots = lambda places: [[[p, p]] for p in places]
    draw(areas([box(*plan.WORLD)]), 1)  # all that is nothing else is grass
    draw(areas([*(p for k, p in T.fields if k != "gruenland"), *(q for _, _, q in T.sown)]), 0)
    draw(areas([T.ort, T.aue, *T.commons]), 1)
    draw(areas([T.woods, *T.meadows]), 0)
    for kind, p in T.ground:  # one lies on the other
        draw(areas([p]), kind in GRASSES)
    im.flush()
    free = np.ndarray((im.get_height(), im.get_stride()), np.uint8, im.get_data())
    if room:
        free[:] = distance_transform_edt(free) > room * fine
        im.mark_dirty()
    draw(areas([*(b["poly"] for b in T.buildings), T.lake, *map(ramp_open, range(3)), *map(stair_box, range(4))]), 0, 0.1 + 1.6 * room)
    draw(areas([T.row, T.rail.buffer(2.2)]), 0, 1.3 * room)
    draw([[l] for _, l in T.lines], 0, 0.15 + room, False)
    draw([[T.brook.coords]], 0, 3.4 + 0.6 * room, False)
    things = [p for p in T.props if name_of(p) not in ("kraehen", "schneemann", "fahrspur")]
    if room:
        draw(dots(p[1:3] for p in things), 0, 1.5)
        draw(dots(p[:2] for p in T.lamps + T.trees + T.garden_trees), 0, 1.0)
        for x, z, r in households.kept_free(T):
            draw(dots([(x, z)]), 0, r)
    else:
        for thing in things:
            draw(*floor_of(thing))
    im.flush()
    free = free[:, : im.get_width()] > 0
    if not room:
        return free

    def is_free(x, z):
        i, j = int((z - z0) * fine), int((x - x0) * fine)
        return 0 <= i < free.shape[0] and 0 <= j < im.get_width() and bool(free[i, j])

    return is_free


def floor_of(thing):
    """What a thing covers, as a line with round ends. Grass grows below plants."""
    _, x, z, turn, more = thing[:5]
    file = more.get("model", "")
    x0, _, z0, x1, _, z1 = households.BOXES.get(file, (-0.5, 0, -0.5, 0.5, 0, 0.5))
    wide, deep = (0.5 * more.get("size", 1) * v for v in (x1 - x0, z1 - z0))
    if file.startswith(("Baum/", "Strauch/")):
        wide = deep = 0.2
    ahead = bearing(turn)
    way = (-ahead[1], ahead[0]) if wide > deep else ahead
    half = max(wide, deep) - min(wide, deep)
    return [[[(x - way[0] * half, z - way[1] * half), (x + way[0] * half, z + way[1] * half)]]], 0, min(wide, deep), False


def short_grass(T):
    """Square metres of lawn, as runs without and with grass from the north west corner on. Digits to the base 32; the last one of
    each number is a letter of its own."""
    free = free_lawn(T, 4, 0)
    h, w = (n // 4 for n in free.shape)
    lawn = (free.reshape(h, 4, w, 4).sum((1, 3)) > 10).ravel()
    ends = np.concatenate([[0], np.flatnonzero(np.diff(lawn)) + 1, [lawn.size]])
    runs = [0] * bool(lawn[0]) + [int(n) for n in np.diff(ends)]
    more = lambda n: (more(n // 32) if n // 32 else "") + chr(ord("^") + n % 32)
    return "".join((more(n // 32) if n // 32 else "") + chr(ord("#") + n % 32) for n in runs)


def islands(T):
    """There the mower goes round drifts of flowers, and in autumn leaves are raked up: x, z and the tens of degrees to which
    each runs, or -1 for a small round one. From none it is far to the next."""
    apart, step = 4.8, 2
    is_free, stand, out = free_lawn(T), {}, []
    x0, z0, x1, z1 = (math.floor(v / step) for v in T.hard.bounds)
    i, j = (v.ravel() for v in np.meshgrid(np.arange(x0, x1), np.arange(z0, z1)))
    chance = np.modf(np.abs(np.sin(i * 12.9898 + j * 78.233)) * 43758.5453)[0]  # of the place alone
    for k in np.argsort(chance, kind="stable"):
        x, z = int(i[k]) * step, int(j[k]) * step
        a, b = int(x // apart), int(z // apart)
        if not is_free(x, z) or any(math.dist((x, z), q) < apart for n in (a - 1, a, a + 1) for m in (b - 1, b, b + 1) for q in stand.get((n, m), ())):
            continue
        stand.setdefault((a, b), []).append((x, z))
        way = int(chance[k] * 1800) % 18
        ends = lambda t: [(x + s * math.cos(t * math.pi / 18), z + s * math.sin(t * math.pi / 18)) for s in (-1.5, 1.5)]
        out += [x, z, next((t % 18 for t in range(way, way + 18, 3) if all(is_free(*q) for q in ends(t))), -1)]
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
