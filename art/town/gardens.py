"""Gardens, each laid out as a whole by its people: the shed in the far corner and a path to it, what they love on the lawn,
and borders along fences and walls."""
from geo import *
from households import behind
from shapely.ops import linemerge

# Each kind of garden. corner: what stands at the back, from the corner on. lawn: groups in its midst, metres along and away
# from where they look. fence: what grows round it, again and again. trees: near the fences. wall: at the back of the house.
KINDS = [
    dict(  # for the kitchen
        corner="schuppen kompost regentonne",
        lawn=[[("gemuesebeet", 0, 0), ("bohnenbeet", 0, 2.1), ("gemuesebeet", 4.0, 0), ("gemuesebeet", 4.0, 2.1), ("schubkarre", -2.6, 0.6)], [("gewaechshaus", 0, 0)]],
        fence="rabatte_gelb liguster rabatte_flach rabatte_bunt",
        trees="apfelbaum", wall="regentonne gartenbank", way="weg",
    ),
    dict(  # roses
        corner="gartenbank lavendel",
        lawn=[[("rosenbogen", 0, 0), ("rabatte_rosen", -3.3, 0.1), ("rabatte_rosen", 3.3, 0.1)], [("rondell", 0, 0)]],
        fence="rabatte_rosen rabatte_bunt flieder rabatte_rosen rabatte_rosen",
        trees="birke", wall="rabatte_rosen", way="weg",
    ),
    dict(  # with children
        corner="kompost regentonne",
        lawn=[[("sandkiste", 0, 0), ("schaukel", 3.4, 0.2)], [("trampolin", 0, 0)], [("sitzbaum", 0, 0)]],
        fence="hasel rabatte_gelb flieder rabatte_bunt",
        trees="birke linde", wall="fahrrad fahrrad regentonne", way="trittsteine",
    ),
    dict(  # as grandmother had it
        corner="schuppen kompost",
        lawn=[[("sitzbaum", 0, 0), ("wiesenblumen", 3.6, 1.2)], [("waeschespinne", 0, 0)]],
        fence="rabatte_bunt rabatte_rosen flieder rabatte_bunt rabatte_gelb",
        trees="linde", wall="gartenbank regentonne", way="weg",
    ),
    dict(  # gravel and box
        corner="gartenbank buchs",
        lawn=[[("gartentisch", 0, 0), ("lichterkette", 0, 1.7), ("buchs", 0, -2.0)]],
        fence="buchs rabatte_rosen buchs rabatte_flach",
        trees="kiefer blutbuche", wall="buchs kuebel", way="trittsteine",
        paved=True,
    ),
    dict(  # wild
        corner="holzstapel bienen",
        lawn=[[("wiesenblumen", 0, 0), ("birke", 2.6, 1.2), ("birke", -1.4, 2.6), ("wiesenblumen", 4.0, -1.0)], [("tuempel", 0, 0), ("schilf", -1.9, 1.8), ("schilf", 1.6, 2.2)]],
        fence="hasel wiesenblumen flieder rabatte_bunt",
        trees="kopfweide birke", wall="holzstapel regentonne", way="trittsteine",
    ),
    dict(  # with a pool
        corner="gartenbank lavendel",
        lawn=[[("pool", 0, 0), ("kuebel", 2.9, 0.6)]],
        fence="rabatte_gelb liguster rabatte_flach rabatte_bunt bodendecker",
        trees="kiefer", wall="fahrrad grill", way="trittsteine",
    ),
]  # fmt: skip
FRONTS = ["rabatte_rosen", "rabatte_flach", "buchs rabatte_rosen", "rabatte_flach rabatte_rosen"]
SHRUBS = dict(hasel=0.72, flieder=0.75, liguster=0.72, bodendecker=0.72)
HOMES = ("haus", "doppelhaus", "reihenhaus", "altstadt")


class Garden:
    """Ground on one side of a house: `at` takes metres along its wall and away from it."""

    def __init__(self, foot, away, along, half):
        self.foot, self.away, self.along, self.half = foot, away, along, half
        self.area = Polygon()

    def at(self, u, v):
        (x, z), a, w = self.foot, self.along, self.away
        return (x + a[0] * u + w[0] * v, z + a[1] * u + w[1] * v)

    def seen(self, p):
        """The other way round."""
        x, z = p[0] - self.foot[0], p[1] - self.foot[1]
        return x * self.along[0] + z * self.along[1], x * self.away[0] + z * self.away[1]

    def take(self, plots, homes, body, near, deep):
        """What of the plot belongs to this house and not to its neighbours: metres away from its wall."""
        plot = next((p for v in (2.5, 10) for p in plots.near(Point(self.at(0, v))) if p.contains(Point(self.at(0, v)))), None)
        if not plot:
            return False
        left, right = -30.0, 30.0
        for x, z in homes:
            u, v = self.seen((x, z))
            if -14 < v < 3 and 2 < abs(u) < 40 and plot.contains(Point(x, z)):
                left, right = max(left, u / 2) if u < 0 else left, min(right, u / 2) if u > 0 else right
        free = plot.intersection(Polygon([self.at(left, near), self.at(right, near), self.at(right, deep), self.at(left, deep)]))
        self.houses = unary_union([b.buffer(0.15) for b in body.near(free)])
        free = polys(free.difference(self.houses), 12)
        self.area = free[0].simplify(0.4) if free else Polygon()
        return bool(free)

    def sides(self):
        """Where fences are: begin, way along, way in, length."""
        for a, along, out, long in walls(self.area):
            middle = Point(a[0] + along[0] * long / 2, a[1] + along[1] * long / 2)
            if long > 1.9 and self.houses.distance(middle) > 0.6:
                yield a, along, (-out[0], -out[1]), long


def corner(ground, garden, names, side):
    """Along the fence at the back, from its end on. Returns the way to the door of what stands there."""
    backs = [s for s in garden.sides() if s[2][0] * garden.away[0] + s[2][1] * garden.away[1] < -0.6]
    if not backs:
        return None
    a, along, inwards, long = max(backs, key=lambda s: s[3])
    if (along[0] * garden.along[0] + along[1] * garden.along[1]) * side > 0:  # begin at the other end
        a, along = (a[0] + along[0] * long, a[1] + along[1] * long), (-along[0], -along[1])
    s, door = 0.7, None
    for name in names:
        wide, deep = ground.size(name)
        for _ in range(5):
            if s + wide > long - 0.5:
                break
            at = lambda v: (a[0] + along[0] * (s + wide / 2) + inwards[0] * v, a[1] + along[1] * (s + wide / 2) + inwards[1] * v)
            placed = ground.put(name, at(deep / 2 + 0.6), inwards)
            door = door or placed and at(deep + 0.9)
            s += wide + 0.35 if placed else 0.9
            if placed:
                break
    return door


def path(T, ground, kind, a, b):
    """Paved, with a small lamp at its end, or of stepping stones."""
    along, long = unit((b[0] - a[0], b[1] - a[1])), math.dist(a, b)
    way = LineString([a, b]).buffer(0.5, cap_style=2)
    if kind == "weg" and long > 2 and ground.is_free(way):
        T.ground.append(("weg", way))
        for s in np.arange(0, long, 1.0):
            ground.room._keep(a[0] + along[0] * s, a[1] + along[1] * s, 0.5)
    count = max(round(long / 6), 1)
    for k in range(0 if kind == "weg" else count):
        s = (k + 0.5) / count * long
        ground.put("trittsteine", (a[0] + along[0] * s, a[1] + along[1] * s), along, round(min(long / count / 6, 1.2), 2))
    if kind == "weg":
        ground.put("solarleuchte", (b[0] - along[0] * 0.6 + along[1] * 0.7, b[1] - along[1] * 0.6 - along[0] * 0.7), along)


def lawn(T, ground, garden, kind, side):
    """Groups well apart, the first in the midst."""
    inner = garden.area.buffer(-2.4)
    home = (-garden.away[0], -garden.away[1])
    for p in polys(inner, 4):
        c = p.centroid
        u0, v0 = garden.seen((c.x, c.y))
        spots = [(u0 + u * side, v0 + v) for u, v in ((1, 0), (-2, 0), (3, 1), (-5, 1), (5, -1), (0, 3), (0, -3), (8, 0), (-8, 0), (0, 7), (0, -6))]
        groups = list(kind["lawn"])
        for u, v in spots:
            at = garden.at(u, v)
            if groups and inner.contains(Point(at)) and ground.group(groups[0], at, home):
                groups.pop(0)
                if kind.get("paved"):
                    T.ground.append(("kies", rect(at, garden.along, 3.4, 3.0).intersection(garden.area)))


def wall(ground, garden, names, side):
    """Along the back of the house, round its terrace."""
    u = -side * (garden.half - 0.3)
    for name in names:
        wide, deep = ground.size(name)
        for _ in range(6):
            if abs(u + side * wide / 2) > garden.half:
                return
            placed = ground.put(name, garden.at(u + side * wide / 2, deep / 2 + 0.15), garden.away)
            u += side * (wide + 0.25 if placed else 0.9)
            if placed:
                break


def trees(ground, garden, names, g):
    """Where they leave the middle free and hide neither house nor door."""
    names = list(names)
    for a, along, inwards, long in sorted(garden.sides(), key=lambda s: -s[3]):
        for s in np.arange(g.uniform(2.5, 5), long - 1.5, 3.0):
            at = (a[0] + along[0] * s + inwards[0] * 2.2, a[1] + along[1] * s + inwards[1] * 2.2)
            if names and garden.houses.distance(Point(at)) > 3.5 and ground.put(names[0], at, inwards, round(g.uniform(0.6, 0.95), 2)):
                names.pop(0)
                break


def border(T, ground, garden, names, g, side=0):
    """Along the fences, with a little room now and then; on one side the neighbours' flowers must do."""
    k = int(g.integers(len(names)))
    for a, along, inwards, long in garden.sides():
        if (inwards[0] * garden.along[0] + inwards[1] * garden.along[1]) * side > 0.6:
            continue
        s = g.uniform(0.3, 1.0)
        while s < long - 1.6:
            name = names[k % len(names)]
            size = SHRUBS.get(name, 1)
            wide, deep = (size * v for v in ground.size(name))
            if s + wide > long:  # a shorter one
                size = round(size * (long - s) / wide, 2)
                if size < 0.45:
                    break
                wide, deep = (size * v for v in ground.size(name))
            at = lambda v: (a[0] + along[0] * (s + wide / 2) + inwards[0] * (deep / 2 + v), a[1] + along[1] * (s + wide / 2) + inwards[1] * (deep / 2 + v))
            gap = next((v for v in (0.5, 0.85) if ground.put(name, at(v), inwards, size)), None)  # the fence may stand inside
            if gap is None:
                s += 1.1
                continue
            if name.startswith("rabatte"):
                T.ground.append(("beet", rect(at(gap), along, wide / 2, deep / 2)))
            k += 1
            s += wide + (g.uniform(3, 8) if k % 2 else 0.1)


def gardens(T, ground):
    plots = Index([p for k, p in T.ground if k in ("garten", "rasen")])
    terraces = Index([p for k, p in T.ground if k == "terrasse"])
    houses = [b for b in T.buildings if b["use"] in HOMES and "entrance" in b]
    middles = [b["poly"].centroid.coords[0] for b in houses]
    tree = Index([Point(p) for p in middles], middles)
    for b in houses:
        g = rng("garden", b["id"])
        foot, away, along, half = behind(b)
        homes = tree.near(Point(foot).buffer(40))
        back = Garden(foot, away, along, half)
        kinds = KINDS[:-1] if b["use"] == "altstadt" else KINDS  # no pools between the shops
        kind, side = kinds[int(g.integers(len(kinds)))], int(g.choice([-1, 1]))
        house_deep = -back.seen(b["entrance"][0])[1] - 1.5
        if back.take(plots, homes, ground.room.body, 0.2 - house_deep, 34):
            door = corner(ground, back, kind["corner"].split(), side)
            if door:
                terrace = min((p for p in terraces.near(Point(foot).buffer(4))), key=lambda p: p.distance(Point(foot)), default=None)
                start = back.seen(terrace.centroid.coords[0]) if terrace else (0, 0)
                path(T, ground, kind["way"], back.at(start[0], 2 * start[1] - 0.1), door)
            lawn(T, ground, back, kind, side)
            wall(ground, back, kind["wall"].split(), side)
            trees(ground, back, kind["trees"].split(), g)
            border(T, ground, back, kind["fence"].split(), g, side)
        if b["use"] == "altstadt":
            continue
        (x, z), n = b["entrance"]
        u, v = back.seen((x, z))
        front = Garden(back.at(0, v), n, (n[1], -n[0]), half)
        if front.take(plots, homes, ground.room.body, 0.2, 14):
            wall(ground, front, ["rabatte_flach"] if g.random() < 0.3 else [], -side)
            trees(ground, front, ["linde"] if g.random() < 0.3 else [], g)
            border(T, ground, front, str(g.choice(FRONTS)).split(), g)


def allotments(T, ground):
    """Beds in rows, and flowers and an apple tree at the fence."""
    for k, p in T.ground:
        if k != "klein":
            continue
        c, ax, half, _ = min_rect(p)
        g = rng("allotment", round(c[0]), round(c[1]))
        garden = Garden(c, (ax[1], -ax[0]), ax, half)
        garden.area = p.simplify(0.4)
        garden.houses = unary_union(ground.room.body.near(p) or [Point(1e6, 0)])
        lawn(T, ground, garden, KINDS[int(g.choice([0, 0, 3, 5]))], int(g.choice([-1, 1])))
        trees(ground, garden, ["apfelbaum"], g)
        border(T, ground, garden, ["rabatte_gelb", "rabatte_flach", "rabatte_bunt", "liguster"], g, int(g.choice([-1, 1])))


def close(T):
    """Where a lot ends at nobody's land stands a hedge or a fence, with a way out."""
    lots = [l["poly"] for l, kind in T.lots if kind not in ("alt", "gewerbe")]
    near = Index(lots)
    body = Index([b["poly"].buffer(0.4) for b in T.buildings])
    for p in lots:
        g = rng("close", round(p.centroid.x), round(p.centroid.y))
        others = [q.buffer(0.5) for q in near.near(p.buffer(2)) if q is not p]
        edge = p.buffer(-0.45).exterior
        open_ = edge.difference(unary_union(others + [T.row.intersection(p.buffer(6)).buffer(3.2)] + body.near(p)))
        art = str(rng("close", round(p.centroid.x, -2), round(p.centroid.y, -2)).choice(["hedge", "latten", "hedge"]))  # as the neighbours have it
        for l in lines(linemerge(open_) if open_.geom_type == "MultiLineString" else open_):
            if l.length < 4:
                continue
            way = l.length * g.uniform(0.25, 0.75)
            for a, b in zip(l.simplify(0.8).coords, l.simplify(0.8).coords[1:]):
                for part in lines(LineString([a, b]).difference(l.interpolate(way).buffer(0.7))):
                    if part.length > 1.5:
                        T.lines.append((art, list(part.coords)))
