"""What stands in the open land: tracks between the fields, and something to stop at wherever one is."""
from geo import *
from households import SIZES, TOWN, is_wet

# Things round a place beside a track: metres along it and away from it, and how far each turns from looking at it. Their
# lanterns are what one sees by night.
LIT = [
    [("bildstock", 0, 0), ("feldlaterne", 1.7, 0.3), ("eiche", -2.4, 2.2), ("parkbank", 3.4, 0.4)],
    [("wegweiser", 0, 0), ("feldlaterne", 1.9, 0.6), ("parkbank", -2.6, 0.5), ("birke", -3.4, 2.6)],
    [("bauwagen", 0, 1.6), ("feldlaterne", 4.0, 0.4), ("holzstapel", -4.6, 1.4), ("birke", -3.4, 4.4)],
    [("heuschober", 0, 2.2), ("feldlaterne", 4.6, 0.2), ("schubkarre", -4.6, 0.6, 30)],
    [("parkbank", 0, 0), ("feldlaterne", -1.7, 0.2), ("linde", 0.6, 2.2), ("grenzstein", 1.8, 0.1)],
    [("trecker", 0, 1.4, 90), ("feldlaterne", 2.8, 0.3), ("strohstapel", -0.6, 4.4)],
]  # fmt: skip
DARK = [
    [("milchbank", 0, 0), ("birke", 2.4, 1.6), ("hasel", -2.6, 1.4)],
    [("wagen", 0, 1.2, 80), ("heuballen", 3.4, 0.8, 20), ("heuballen", 3.8, 2.2, 70), ("linde", -3.2, 3.2)],
    [("bienen", 0, 0.4), ("flieder", -3.2, 0.8), ("flieder", 3.4, 1.2), ("birke", 1.2, 3.0)],
    [("lesesteine", 0, 0.6), ("birke", 2.8, 1.6), ("birke", 3.6, 3.4), ("hasel", -3.0, 1.8)],
    [("strohstapel", 0, 0.6), ("strohrolle", 4.2, 0.8, 30)],
    [("eiche", 0, 1.6), ("grenzstein", 1.8, 0.2), ("liguster", -2.6, 1.0)],
]  # fmt: skip
MEADOW = [
    [("raufe", 0, 0), ("feldlaterne", 2.2, -1.4), ("kuh", 2.8, -0.6, 70), ("kuh", -3.0, 0.8, 250), ("kuh", 1.6, 5.0, 150)],
    [("eiche", 0, 0), ("schaf", 3.0, 1.0, 200), ("schaf", 4.4, 0.2, 240), ("schaf", -2.6, 2.2, 80), ("schaf", 2.0, -2.6, 20)],
    [("tuempel", 0, 0), ("kopfweide", 3.6, 2.0), ("schilf", -2.2, 2.0), ("schilf", -3.1, 0.9), ("schilf", 0.2, 2.9), ("schilf", 1.5, 2.6), ("kopfweide", -4.4, -1.2)],
    [("pferd", 0, 0, 60), ("pferd", 2.6, 1.4, 95), ("linde", -4.0, 2.2), ("traenke", -1.6, -2.6), ("feldlaterne", -3.2, -2.6)],
    [("strohrolle", 0, 0), ("strohrolle", 3.4, 1.6, 20), ("strohrolle", 1.0, 4.2, 80)],
]  # fmt: skip
CROPS = [
    [("vogelscheuche", 0, 0), ("birke", -3.4, 2.2), ("birke", -4.6, 3.6), ("heuballen", 2.6, 0.8, 20), ("heuballen", 2.9, 2.1, 70)],
    [("lesesteine", 0, 0), ("eiche", 2.6, 1.4), ("hasel", -2.4, 1.4)],
    [("heuschober", 0, 0), ("feldlaterne", 4.4, -2.0), ("linde", -5.4, 1.6), ("wagen", 5.6, 1.6, 20)],
    [("birke", 0, 0), ("birke", 2.6, 1.0), ("birke", 0.8, 2.8), ("liguster", -1.8, 0.8)],
    [("bauwagen", 0, 0), ("eiche", -4.6, 1.8), ("parkbank", 4.2, 0.2), ("flieder", 4.6, 2.4)],
    [("strohstapel", 0, 0), ("strohrolle", 4.2, 0.8, 30), ("strohrolle", 4.4, 2.7, 20), ("linde", -4.0, 1.8)],
    [("parkbank", 0, 0), ("feldlaterne", 1.7, 0.2), ("linde", -0.4, 2.0)],
    [("wagen", 0, 0, 70), ("feldlaterne", 3.2, 0.4), ("heuballen", -3.0, 0.6, 20), ("heuballen", -3.4, 1.9, 60), ("apfelbaum", 2.0, 3.2)],
]  # fmt: skip
APART = 28.0  # metres between two of them
BEYOND = 90  # metres behind the border, where one still sees what stands

# Buildings that lead the eye, and what belongs to whoever lives there. Their windows glow by night. Each with the least
# distance to the next of its kind.
COTTAGE = [("kate", 0, 0), ("gartenbank", 2.4, -4.5), ("apfelbaum", 7.4, -1.5), ("holzstapel", -6.2, 0.6, 90), ("gemuesebeet", 8.4, 2.6), ("linde", -8.6, 3.4), ("bienen", 2.0, 6.0), ("flieder", -7.2, -3.4)]
BARN = [("feldscheune", 0, 0), ("trecker", 3.6, -8.2, 70), ("strohrolle", -8.2, -1.2), ("strohrolle", -8.3, 0.6), ("strohrolle", -8.0, -3.1), ("eiche", 9.4, 2.4), ("holzstapel", 8.0, -1.4, 90), ("hasel", -8.8, 3.6)]
MILL = [("windmuehle", 0, 0), ("wagen", 6.6, 1.0, 80), ("birke", -6.8, 3.4), ("birke", -8.0, 1.0), ("flieder", -5.2, -2.0), ("parkbank", 5.2, -3.6)]
TOWER = [("wasserturm", 0, 0), ("linde", 8.0, 1.8), ("liguster", -6.4, -0.6), ("liguster", -6.4, 1.8), ("parkbank", 5.6, -4.6)]
LANDMARKS = [(COTTAGE, 75), (BARN, 95), (MILL, 300), (TOWER, 600)]
SIGHT = 62.0  # metres between two of them
HUT = [("waldhuette", 0, 0), ("holzstapel", 4.6, -0.4), ("holzpolter", -2.0, 5.2), ("baumstumpf", 2.4, -4.4), ("feldlaterne", -3.9, -3.0), ("hochsitz", -8.0, -2.0)]


def between(T):
    """The strips that lie between two fields: from, to."""
    near = [p for k, p in T.fields if p.distance(T.hard) < 40]
    for i, a in enumerate(near):
        for b in near[i + 1 :]:
            for strip in polys(a.buffer(1.5).intersection(b.buffer(1.5)), 8) if a.distance(b) < 3.5 else ():
                c, ax, half, _ = min_rect(strip)
                if half > 14:
                    yield [(c[0] - ax[0] * half, c[1] - ax[1] * half), (c[0] + ax[0] * half, c[1] + ax[1] * half)]


def clear(T, at, kind):
    """Grass instead of corn round a place."""
    T.ground.append(("rain", Point(at).buffer(max(math.hypot(u, v) for _, u, v, *_ in kind) + 3, 4)))


def landmarks(T, ground):
    """From everywhere one sees a house or a mill, and the next one is another."""
    T.tracks = [LineString(l) for l in between(T)]
    stand = []
    near = lambda at, kind: min((math.dist(at, q) for q, k in stand if kind in (k, None)), default=999.0)
    for at, out, where in places(T):
        at = (at[0] - out[0] * 7.5, at[1] - out[1] * 7.5)  # a yard before it
        here = Point(at)
        if near(at, None) < SIGHT or T.woods.distance(here) < 9 or is_wet(T, here.buffer(9)) or ground.room.body.hits(here.buffer(32)) or any(t.distance(here) < 8 for t in [T.row, *T.tracks]):
            continue
        for kind, apart in sorted(LANDMARKS, key=lambda k: -near(at, k[0]) / k[1]):
            way = (0.0, -1.0) if kind is MILL else out  # towards the wind
            if near(at, kind) > apart and ground.group(kind, at, way):
                stand.append((at, kind))
                clear(T, at, kind)
                if kind is MILL:
                    T.props.append(("model", at[0], at[1] - 3.45, 0, dict(model=TOWN % "muehlenfluegel", kollision="keine", y=4.3)))
                break
    print("         landmarks:", [sum(k is kind for _, k in stand) for kind, _ in LANDMARKS])


def horizon(T, ground):
    """Villages behind the border, which nobody reaches."""
    x0, z0, x1, z1 = T.hard.bounds
    stand = []
    for x in np.arange(x0 - 500, x1 + 500, 45.0):
        for z in np.arange(z0 - 500, z1 + 500, 45.0):
            at = Point(x, z)
            if 130 < T.hard.distance(at) < 420 and T.woods.distance(at) > 90 and T.row.distance(at) > 80 and all(at.distance(q) > 430 for q in stand):
                stand.append(at)
                T.props.append(("model", x, z, int(rng("village", x, z).integers(0, 360)), dict(model=TOWN % "dorf", kollision="keine")))
    print("         villages on the horizon:", len(stand))


def tracks(T, ground):
    """Where a farmer drives: two ruts, and on one side a row of trees, on the other a wall or a fence in stretches."""
    for line in T.tracks:
        (x0, z0), (x1, z1) = line.coords
        t = unit((x1 - x0, z1 - z0))
        n = (t[1], -t[0])
        g = rng("track", round(x0), round(z0))
        T.ground.append(("rain", line.buffer(3.4, cap_style=2)))
        for s in np.arange(3.2, line.length - 2.5, 6.4):
            p = line.interpolate(s).coords[0]
            if ground.is_open(Point(p).buffer(1.6)):
                T.props.append(("model", *p, yaw(t), dict(model=TOWN % "fahrspur", kollision="keine", y=0.02)))
                ground.room._keep(*p, 1.2)
        for end, way in ((4.0, t), (line.length - 4.0, (-t[0], -t[1]))):
            p = line.interpolate(end).coords[0]
            if g.random() < 0.6 and ground.is_open(Point(p).buffer(2)):
                T.props.append(("model", *p, yaw(way), dict(model=TOWN % "weidetor", kollision="keine")))
        side, art = g.choice([-1, 1]), str(g.choice(["pappel", "pappel", "kopfweide", "birke", "linde"]))
        gap = dict(pappel=7.5, kopfweide=8.5).get(art, 11)
        for s in np.arange(g.uniform(4, 9), line.length - 4, gap):
            if g.random() < 0.9:
                p = line.interpolate(s + g.uniform(-0.5, 0.5)).coords[0]
                ground.put(art, (p[0] + n[0] * side * 2.7, p[1] + n[1] * side * 2.7), n, round(g.uniform(0.85, 1.15), 2))
        edge, long = [("feldmauer", 3.0), ("weidezaun", 12.0), ("koppelzaun", 3.0)][int(g.integers(3))]
        s = g.uniform(4, 20)
        while s < line.length - long:  # with gaps, through which one walks
            for _ in range(int(g.integers(2, 7)) if long < 5 else 2):
                if s < line.length - long:
                    p = line.interpolate(s + long / 2).coords[0]
                    ground.put(edge, (p[0] - n[0] * side * 2.5, p[1] - n[1] * side * 2.5), (-n[0] * side, -n[1] * side))
                s += long
            s += g.uniform(7, 24)


def places(T):
    """Where something could stand, and where it would look: beside tracks and streets first, then in the fields' midst."""
    beside, amid = [], []
    for line in T.tracks:
        (x0, z0), (x1, z1) = line.coords
        n = unit((z1 - z0, x0 - x1))
        for s in np.arange(6, line.length - 4, 9):
            p = line.interpolate(s)
            beside += [((p.x + n[0] * a * 3.4, p.y + n[1] * a * 3.4), (-n[0] * a, -n[1] * a), "track") for a in (-1, 1)]
    near, row = prep(T.hard.buffer(BEYOND)), T.row.buffer(9)
    for kind, p in [*T.fields, *(("gruenland", q) for q in polys(T.aue))]:
        if not near.intersects(p) or p.area < 900:
            continue
        inner = p.buffer(-3.4)
        for l in lines(inner.boundary.intersection(row)):
            for s in np.arange(3, l.length, 9):
                p0, p1 = (np.array(l.interpolate(s + d).coords[0]) for d in (0, 0.5))
                n = unit((p1[1] - p0[1], p0[0] - p1[0]))
                a = -1 if inner.contains(Point(p0 + np.array(n))) else 1
                beside.append((tuple(p0), (n[0] * a, n[1] * a), "street"))
        inside = prep(p.buffer(-7))
        x0, z0, x1, z1 = p.bounds
        for x in np.arange(x0, x1, 11.0):
            for z in np.arange(z0, z1, 11.0):
                a = rng("amid", round(x), round(z)).uniform(0, math.tau)
                if inside.contains(Point(x, z)):
                    amid.append(((x, z), (math.cos(a), math.sin(a)), "meadow" if kind == "gruenland" else "crops"))
    g = rng("places")
    return [p for group in (beside, amid) for i in g.permutation(len(group)) for p in (group[i],) if near.contains(Point(p[0]))]


def is_lit(kind):
    return any("licht" in SIZES[name][2] for name, *_ in kind)


def stops(T, ground):
    """One is always in sight, also in fog, and the next ones are others."""
    stand, used, lit = [], {}, []
    far = lambda at, those: min((math.dist(at, q) for q in those), default=999.0)
    for at, out, where in places(T):
        if far(at, stand) < APART or T.woods.distance(Point(at)) < 4 or is_wet(T, Point(at).buffer(5)):
            continue
        is_dark = far(at, lit) > 45
        kinds = dict(meadow=MEADOW, crops=CROPS).get(where, LIT + DARK)
        for kind in sorted(kinds, key=lambda k: (is_dark and not is_lit(k), -far(at, used.get(id(k), ())))):
            if ground.group(kind, at, out):
                stand.append(at)
                used.setdefault(id(kind), []).append(at)
                if is_lit(kind):
                    lit.append(at)
                if kind[0][0] != "vogelscheuche":  # it stands in the corn, the others on grass
                    clear(T, at, kind)
                break
    print("         stops: %d, %d of them lit" % (len(stand), len(lit)))


def hedges(T, ground):
    """Between fields: bushes with a tree now and then, and gaps through which one walks."""
    near, ways = prep(T.hard.buffer(BEYOND)), unary_union([T.row, *T.tracks]).buffer(5)
    for k, p in T.fields:
        for a, b in zip(p.exterior.coords, p.exterior.coords[1:]) if near.intersects(p) else ():
            g, long, t = rng("hedge", round(a[0]), round(a[1])), math.dist(a, b), unit((b[0] - a[0], b[1] - a[1]))
            kind = str(g.choice(["hasel", "liguster", "flieder"]))
            s, left = g.uniform(1, 8), g.uniform(14, 40)
            while s < long - 1:
                at = (a[0] + t[0] * s + g.normal(0, 0.3), a[1] + t[1] * s + g.normal(0, 0.3))
                if near.contains(Point(at)) and not ways.contains(Point(at)):
                    is_tree = g.random() < 0.14
                    name = str(g.choice(["eiche", "birke", "linde"])) if is_tree else kind if g.random() < 0.7 else "hasel"
                    ground.put(name, at, (t[1], -t[0]), round(g.uniform(0.8, 1.15), 2))
                step = g.uniform(2.3, 3.2)
                s, left = s + step, left - step
                if left < 0:
                    s, left = s + g.uniform(7, 22), g.uniform(14, 40)


def wild(T, ground):
    """On meadows grows between them what nobody planted: by night and in snow one sees how far the land goes."""
    near = prep(T.hard.buffer(30))
    for p in [q for k, q in T.fields if k == "gruenland"] + polys(T.aue):
        inside = prep(p.buffer(-3))
        x0, z0, x1, z1 = p.bounds
        for x in np.arange(math.ceil(x0 / 13) * 13, x1, 13.0):
            for z in np.arange(math.ceil(z0 / 13) * 13, z1, 13.0):
                g = rng("wild", x, z)
                at = (x + g.uniform(0, 12), z + g.uniform(0, 12))
                if g.random() < 0.6 and near.contains(Point(at)) and inside.contains(Point(at)) and not is_wet(T, Point(at)):
                    name, size = [("birke", 0.42), ("liguster", 0.6), ("bodendecker", 0.8), ("schilf", 0.8), ("baumstumpf", 0.9), ("hasel", 0.75)][int(g.integers(6))]
                    ground.put(name, at, (1, 0), size)


def huts(T, ground):
    """For who minds the wood: their windows show the way home."""
    wood, near, stand = prep(T.woods.buffer(-9)), T.hard.buffer(-5), []
    x0, z0, x1, z1 = near.bounds
    for x in np.arange(x0, x1, 3.0):
        for z in np.arange(z0, z1, 3.0):
            at = Point(x, z)
            if wood.contains(at) and near.contains(at) and all(at.distance(q) > 58 for q in stand):
                a = rng("hut", round(x), round(z)).uniform(0, math.tau)
                if ground.group(HUT, (x, z), (math.cos(a), math.sin(a))):
                    stand.append(at)
    print("         huts:", len(stand))


def jetties(T, ground):
    """Round the lake, where no bush stands in the way. Reeds make room."""
    bank, stand = T.lake.exterior, []
    for s in np.arange(0, bank.length, 4.0):
        at, on = np.array(bank.interpolate(s).coords[0]), np.array(bank.interpolate((s + 1) % bank.length).coords[0])
        out = np.array((on[1] - at[1], at[0] - on[0])) / math.dist(at, on)
        out *= 1 if T.lake.contains(Point(at + out)) else -1
        way = LineString([at - out * 0.6, at + out * 8]).buffer(1.6)
        if any(math.dist(at, q) < 75 for q in stand) or ground.plants.hits(way) or ground.busy.hits(way) or ground.room.trunks.hits(way):
            continue
        stand.append(at)
        T.props = [p for p in T.props if "Schilf" not in p[4].get("model", "") or not way.contains(Point(p[1:3]))]
        T.props.append(("model", *(float(v) for v in at + out * 3.0), yaw(out), dict(model=TOWN % "steg", y=-0.5)))
        ground.room._keep(*(at - out), 1.6)
    print("         jetties:", len(stand))


def woods(T, ground):
    """Fallen trees and stumps; logs wait beside the tracks."""
    wood = prep(T.woods.buffer(-3))
    x0, z0, x1, z1 = T.woods.bounds
    for x in np.arange(x0, x1, 17.0):
        for z in np.arange(z0, z1, 17.0):
            g = rng("wood", round(x), round(z))
            at, a = (x + g.uniform(0, 15), z + g.uniform(0, 15)), g.uniform(0, math.tau)
            if wood.contains(Point(at)) and g.random() < 0.75:
                ground.put(str(g.choice(["baumstumpf", "baumstumpf", "baumstamm"])), at, (math.sin(a), math.cos(a)))
    for s in T.streets:
        if s["cls"] not in ("feld", "weg"):
            continue
        for a in np.arange(30, s["line"].length - 20, 55):
            p, q = (s["line"].interpolate(a + d).coords[0] for d in (0, 1))
            t = unit((q[0] - p[0], q[1] - p[1]))
            n = (t[1], -t[0])
            side = rng("logs", round(p[0]), round(p[1])).choice([-1, 1])
            if T.woods.distance(Point(p)) < 8:
                ground.put("holzpolter", (p[0] + n[0] * side * 4.6, p[1] + n[1] * side * 4.6), (n[0] * side, n[1] * side))


def fields(T, ground):
    """Bales and fences on meadows, a hunter's seat at the edge of the wood."""
    near = T.ort.buffer(420)
    for k, p in T.fields:
        if not near.intersects(p) or p.geom_type != "Polygon" or p.area < 2500:
            continue
        g = rng("field", round(p.centroid.x), round(p.centroid.y))
        c, ax, hl, hw = min_rect(p)
        n = (ax[1], -ax[0])
        inside = prep(p.buffer(-4))
        if k == "gruenland" and g.random() < 0.4:
            for v in np.arange(-hw + 8, hw, 27.0):
                for u in np.arange(-hl + g.uniform(5, 15), hl, 31.0):
                    u += g.uniform(-7, 7)
                    at = (c[0] + ax[0] * u + n[0] * v, c[1] + ax[1] * u + n[1] * v)
                    if inside.contains(Point(at)) and g.random() < 0.8:
                        ground.put("strohrolle", at, ax if g.random() < 0.8 else n)
        ring = p.buffer(-0.5).exterior if p.buffer(-0.5).geom_type == "Polygon" else p.exterior
        for a, b in zip(ring.coords, ring.coords[1:]):
            long = math.dist(a, b)
            if long < 12:
                continue
            t = unit((b[0] - a[0], b[1] - a[1]))
            out = (t[1], -t[0])
            if p.contains(Point((a[0] + b[0]) / 2 + out[0] * 2, (a[1] + b[1]) / 2 + out[1] * 2)):
                out = (-out[0], -out[1])
            if k == "gruenland":
                s = 2.0
                while s < long - 2:  # in stretches with gaps, through which one walks
                    for _ in range(int(g.integers(3, 8))):
                        at = (a[0] + t[0] * s, a[1] + t[1] * s)
                        if s < long - 2 and T.row.distance(Point(at)) < 7:
                            ground.put("koppelzaun", at, out)
                        s += 3.0
                    s += 4.5
            elif g.random() < 0.5:
                at = ((a[0] + b[0]) / 2 - out[0] * 1.5, (a[1] + b[1]) / 2 - out[1] * 1.5)
                if T.woods.distance(Point(at)) < 25 or g.random() < 0.3:
                    ground.put("hochsitz", at, (-out[0], -out[1]))


def turbines(T, ground):
    """On the horizon behind the fields, well apart."""
    stand = []
    fields = [p for k, p in T.fields if k != "gruenland" and p.area > 6000 and T.ort.distance(p.centroid) > 110]
    for p in sorted(fields, key=lambda p: T.ort.distance(p.centroid)):
        at = p.representative_point()
        if len(stand) < 16 and all(at.distance(q) > 210 for q in stand) and T.row.distance(at) > 40 and T.woods.distance(at) > 45:
            stand.append(at)
            T.props.append(("model", at.x, at.y, 0, dict(model=TOWN % "windrad", kollision="stamm")))
            ground.room._keep(at.x, at.y, 6)


def visitors(T, ground):
    """Crows, and wherever children go out to the fields, a snowman."""
    near = prep(T.hard.buffer(BEYOND))
    for p in [q for _, q in T.fields] + polys(T.aue):
        inside = prep(p.buffer(-3))
        x0, z0, x1, z1 = p.bounds
        for x in np.arange(math.ceil(x0 / 31) * 31, x1, 31.0):
            for z in np.arange(math.ceil(z0 / 31) * 31, z1, 31.0):
                g = rng("snowman", x, z)
                at, a = (x + g.uniform(0, 24), z + g.uniform(0, 24)), g.uniform(0, math.tau)
                if near.contains(Point(at)) and inside.contains(Point(at)):
                    who, size = ("schneemann", round(g.uniform(0.7, 1.15), 2)) if g.random() < 0.6 else ("kraehen", 1)
                    ground.put(who, at, (math.cos(a), math.sin(a)), size)


PARTS = (turbines, horizon, jetties, huts, woods, landmarks, tracks, stops, fields, hedges, wild, visitors)
