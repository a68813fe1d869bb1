"""What stands on lawns, round halls and in yards: never a single thing but what belongs together, and room to walk."""
from geo import *
from households import SIZES, TOWN
from scipy.spatial import cKDTree

# Things round a middle, as metres along and away from where it looks, and how far each turns from that.
PARK = [
    [("linde", 0, 1.5), ("parkbank", 0, 0), ("liguster", -3.0, 1.8), ("hasel", 3.0, 2.2), ("schneemann", 1.4, -2.4)],
    [("rondell", 0, 0), ("parkbank", 0, -3.0, 180), ("parkbank", 0, 3.0)],
    [("hasel", 0, 0), ("flieder", 2.3, 0.5), ("liguster", 0.9, 2.4), ("bodendecker", -1.9, 1.4), ("birke", -1.6, 3.6)],
    [("rabatte_bunt", 0, 0), ("rabatte_gelb", 0, 1.45, 180), ("parkbank", 0, -2.4, 180), ("solarleuchte", 2.6, -0.3)],
    [("wiesenblumen", 0, 0), ("wiesenblumen", 3.8, 1.6), ("birke", 1.4, 3.0), ("schneemann", -2.6, -1.2), ("schneemann", -3.6, -0.4, 40)],
    [("birke", 0, 0), ("birke", 2.4, 1.3), ("birke", -0.6, 2.6), ("bodendecker", 2.2, -1.4)],
]  # fmt: skip
BEHIND = [  # what no garden reaches
    [("linde", 0, 0), ("wiesenblumen", 0.6, -2.6), ("hasel", 2.6, 1.6)],
    [("wiesenblumen", 0, 0), ("birke", 2.6, 1.4), ("birke", 0.9, 2.9), ("flieder", -2.4, 1.8)],
    [("sitzbaum", 0, 0), ("wiesenblumen", 3.8, 0.6)],
    [("flieder", 0, 0), ("hasel", 2.2, 0.5), ("wiesenblumen", 0.6, -2.6), ("linde", -2.6, 1.0)],
]  # fmt: skip
BETWEEN = [
    [("parkbank", 0, 0), ("papierkorb", 1.4, 0.1)],
    [("rosen", -0.9, 0), ("rosen", 0.9, 0), ("solarleuchte", 0, -0.7)],
    [("bodendecker", 0, 0), ("liguster", 2.0, 0.7), ("hasel", 0.6, 2.1)],
    [("rabatte_flach", 0, 0), ("rabatte_rosen", 0, 1.1, 180), ("solarleuchte", 2.6, -0.2)],
    [("wiesenblumen", 0, 0)],
    [("lavendel", -0.9, 0), ("ringelblumen", 0.9, 0), ("vogelhaus", 0, 1.1)],
]  # fmt: skip
ORCHARD = [
    [("parkbank", 0, 0), ("feldlaterne", 1.6, 0.2)],
    [("bienen", 0, 0), ("flieder", 3.0, 0.4)],
    [("sitzbaum", 0, 0), ("wiesenblumen", 4.0, 0.6)],
    [("schaf", 0, 0, 40), ("schaf", 1.6, 0.9, 80), ("schaf", -0.4, 2.2, 300)],
    [("hasel", 0, 0), ("flieder", 2.2, 0.4), ("liguster", 0.8, 2.1)],
    [("gemuesebeet", 0, 0), ("bohnenbeet", 0, 2.3), ("solarleuchte", 2.2, 1.1), ("schubkarre", -2.6, 0.4)],
]  # fmt: skip
YARD = [
    [("container", 0, 0), ("paletten", 0.4, -2.4), ("paletten", -2.6, -2.5)],
    [("stapler", 0, 0), ("paletten", 2.6, -0.6), ("paletten", 2.6, 1.1), ("kabeltrommel", -2.2, 0.6)],
    [("transporter", 0, 0), ("pkw", 2.9, 0.3), ("pkw", -2.9, 0.1)],
    [("anhaenger", 0, 0), ("anhaenger", 2.5, 0.2), ("holzstapel", -2.6, 0.4)],
    [("container", 0, 0), ("container", 0.3, 2.9), ("kabeltrommel", 4.4, 0.3), ("kabeltrommel", 4.6, 2.0)],
    [("paletten", 0, 0), ("paletten", 0, 1.7), ("paletten", 3.0, 0.2), ("stapler", -2.7, 0.8)],
]  # fmt: skip


def fill(T, ground, p, step, apart, kinds_at, turn_at):
    """Groups all over an area, with that much room round each; neighbours differ."""
    inside = prep(p.buffer(-1.5))
    x0, z0, x1, z1 = p.bounds
    for i in range(math.ceil(x0 / step), math.ceil(x1 / step)):
        for j in range(math.ceil(z0 / step), math.ceil(z1 / step)):
            x, z = i * step, j * step
            g = rng("lawn", x, z)
            if not inside.contains(Point(x, z)) or T.stands.query((x, z))[0] < apart or ground.room.is_taken(Point(x, z).buffer(apart)):
                continue
            kinds, turn = kinds_at(x, z), turn_at(x, z) + math.pi / 2 * int(g.integers(4))
            for _ in range(7):  # between the bushes
                at = (x + g.uniform(-0.5, 0.5) * step, z + g.uniform(-0.5, 0.5) * step)
                if ground.group(kinds[(i + 3 * j) % len(kinds)], at, (math.sin(turn), -math.cos(turn))):
                    break


def as_houses_stand(ground, x, z):
    near = ground.room.body.near(Point(x, z).buffer(40))
    if not near:
        return 0.3
    ax = min_rect(min(near, key=lambda b: b.distance(Point(x, z))))[1]
    return math.atan2(ax[1], ax[0])


def orchards(T, ground):
    """Behind all gardens of a block: apple trees in rows, a path with lamps along the fences, and somebody's bench."""
    for common in T.commons:
        for p in polys(common.buffer(2.1).difference(common.buffer(0.7)), 9):
            T.ground.append(("weg", p))
        ring = common.buffer(0.2).exterior
        for s in np.arange(9, ring.length, 24.0):
            ground.room.lamp(ring.interpolate(s).coords[0], 3.8)
        at = common.representative_point()
        turn, inside = as_houses_stand(ground, at.x, at.y), prep(common.buffer(-0.6))
        along, out = (math.cos(turn), math.sin(turn)), (math.sin(turn), -math.cos(turn))
        reach = math.ceil(math.dist(common.bounds[:2], common.bounds[2:]) / 8.0)
        for i in range(-reach, reach):
            for j in range(-reach, reach):
                q = (at.x + along[0] * i * 8.0 + out[0] * j * 7.0, at.y + along[1] * i * 8.0 + out[1] * j * 7.0)
                if not inside.contains(Point(q)):
                    continue
                if (i + 2 * j) % 4 == 0:
                    ground.group(ORCHARD[(i // 2 + j) % len(ORCHARD)], q, out if j % 2 else (-out[0], -out[1]))
                elif (i + 2 * j) % 4 == 2 and i % 3:
                    ground.put("wiesenblumen", q, out)
                else:
                    ground.put("apfelbaum", q, out, round(float(rng("apple", i, j).uniform(0.75, 1.1)), 2))


def lawns(T, ground):
    """Wherever one would see only grass and bushes."""
    points = [p[:2] for p in T.lamps] + [p[1:3] for p in T.props]
    for outline in [b["poly"].exterior for b in T.buildings] + [LineString(l) for _, l in T.lines]:
        points += [outline.interpolate(s).coords[0] for s in np.arange(0, outline.length, 2.5)]
    T.stands = cKDTree(np.array(points, float))

    turn = lambda x, z: as_houses_stand(ground, x, z)
    for k, p in list(T.ground):
        if k in ("rasen", "wiese") and p.area > 200:
            free = p.difference(unary_union(ground.yards.near(p)))  # paved later
            for q in polys(free, 200):
                fill(T, ground, q, 11.0, 6.0, lambda x, z: PARK, turn)
                fill(T, ground, q, 8.0, 4.0, lambda x, z: BETWEEN, turn)
        elif k in ("garten", "innen") and p.area > 150:
            fill(T, ground, p, 8.0, 5.4, lambda x, z: BEHIND, turn)
            fill(T, ground, p, 6.0, 4.8, lambda x, z: [[("wiesenblumen", 0, 0)]], turn)


def works(T, ground):
    """Yards of the trade estate are full, but for the way of the lorries before the gate."""
    for l in T.yards:
        turn = math.atan2(l["t"][1], l["t"][0])
        gate = LineString([l["mid"], l["mid"] + l["n"] * 18]).buffer(6)
        yard = l["poly"].buffer(-4).difference(gate)
        for p in polys(yard, 100):
            fill(T, ground, p, 9.0, 5.0, lambda x, z: YARD, lambda x, z: turn)
        at = lambda u, v: l["mid"] + l["t"] * u + l["n"] * v
        for v in range(6, 80, 7):
            for p in polys(LineString([at(-90, v), at(90, v)]).buffer(0.25).intersection(l["poly"].buffer(-2.6)), 1):
                T.ground.append(("band", p))
        edge = l["poly"].buffer(-0.3).exterior  # green before the fence
        for s in np.arange(3, edge.length, 5.5):
            g, q = rng("hem", round(l["mid"][0]), round(s)), edge.interpolate(s)
            if gate.distance(q) > 1 and g.random() < 0.75:
                name, size = [("liguster", 0.7), ("bodendecker", 0.75), ("birke", 0.8), ("hasel", 0.6)][int(g.integers(4))]
                ground.put(name, (q.x, q.y), tuple(l["n"]), size)
        middle = l["mid"] + l["n"] * 6.5  # and lit
        for s in (-0.28, 0.28):
            ground.room.lamp(middle + l["t"] * l["w"] * s, 6.0)


def round_halls(T, ground):
    """Long walls on a lawn get a bed below them and a path with lamps, benches and bicycles."""
    lawns, row = Index([p for k, p in T.ground if k in ("rasen", "wiese")]), T.row.buffer(0.6)
    for b in T.buildings:
        if b["use"] not in ("halle", "schule", "markt", "flach", "mehrfamilien") or b["poly"].area < 200:
            continue
        near = b["poly"].buffer(6, join_style=2)
        lawn = unary_union(lawns.near(near)).difference(unary_union(ground.firm.near(near) + ground.yards.near(near)).buffer(0.3))
        kept = unary_union([q.buffer(0.4) for q in ground.busy.near(near) + ground.room.trunks.near(near) + ground.room.body.near(near)] + [Point(x, z).buffer(r + 0.2) for x, z, r in ground.room.taken_near(near)] + [row.intersection(near)])
        way = b["poly"].buffer(4.1, join_style=2).difference(b["poly"].buffer(2.5, join_style=2)).intersection(lawn).difference(kept)
        sheltered, soft = False, prep(lawn)
        for a, along, out, long in walls(b["poly"]):
            if long < 9:
                continue
            at = lambda u, v: (a[0] + along[0] * u + out[0] * v, a[1] + along[1] * u + out[1] * v)
            strip = way.intersection(Polygon([at(-4.1, 2.4), at(long + 4.1, 2.4), at(long + 4.1, 4.2), at(-4.1, 4.2)]))
            for p in polys(strip, 9):
                T.ground.append(("weg", p))
                c, ax, half, _ = min_rect(p)
                for s in np.arange(-half + 0.8, half - 0.4, 1.4):
                    ground.room._keep(c[0] + ax[0] * s, c[1] + ax[1] * s, 0.7)
            g = rng("wall", round(a[0]), round(a[1]))
            if b["use"] == "halle":  # in a yard what is needed leans at the wall, below a lamp
                for u in np.arange(5, long - 3, 13.0):
                    p = at(u, 0.27)
                    T.props.append(("model", *p, yaw(out), dict(model=TOWN % "wandleuchte", **SIZES["wandleuchte"][2])))
                u = g.uniform(2, 5)
                while u < long - 2 and not soft.contains(Point(at(long / 2, 1.25))):
                    name = str(g.choice("paletten paletten kabeltrommel regentonne fahrrad holzstapel schubkarre".split()))
                    ground.put(name, at(u, 0.3 + SIZES[name][1] / 2), out)
                    u += SIZES[name][0] + g.choice([0.4, 3, 6])
            u = g.uniform(1, 3)
            while u < long - 2:
                bed = [("rabatte_bunt",), ("rabatte_gelb",), ("hasel", "flieder"), ("rabatte_rosen",), ("apfelbaum",), ("bodendecker", "liguster")][int(g.integers(6))]
                for name in bed:
                    wide = SIZES[name][0]
                    if soft.contains(Point(at(u + wide / 2, 1.25))):
                        ground.put(name, at(u + wide / 2, 1.25), out)
                    u += wide + 0.15
                u += g.uniform(0.5, 5)
            for k, u in enumerate(np.arange(g.uniform(5, 9), long - 2, 12.0)):
                if way.distance(Point(at(u, 3.3))) > 0.5:
                    continue
                if not sheltered and b["use"] != "mehrfamilien":
                    sheltered = ground.put("fahrraddach", at(u, 5.8), (-out[0], -out[1]))
                elif k % 2:
                    if way.distance(Point(at(u, 4.7))) > 0.4:  # at corners it turns
                        ground.put("parkbank", at(u, 4.7), out)
                else:
                    ground.room.lamp(at(u, 4.5), 4.0)


PARTS = (round_halls, orchards, lawns, works)
