"""What people keep behind their houses: each household is somebody's, and what belongs together stands together."""
import os
import re

import houses
import plan
from geo import *
from scipy.spatial import cKDTree

TOWN = "Stadt/%s.glb"
# Width along the fence or wall, depth, whether it blocks, and keys of the record.
SIZES = {
    "baumstamm": (6.3, 1.8, {}), "baumstumpf": (1.3, 1.3, dict(kollision="stamm")), "bohnenbeet": (3.1, 1.3, dict(kollision="keine")),
    "fahrrad": (1.8, 0.5, dict(kollision="keine")), "gartenbank": (1.5, 0.6, {}), "gartentisch": (2.3, 2.4, {}),
    "gemuesebeet": (3.5, 1.4, dict(kollision="keine")), "gewaechshaus": (2.2, 3.1, {}), "grill": (0.7, 0.7, {}),
    "hochsitz": (2.3, 3.2, {}), "holzpolter": (6.4, 3.2, {}), "holzstapel": (2.3, 0.8, {}), "kompost": (2.3, 1.2, {}),
    "kuebel": (0.6, 0.6, {}), "paletten": (2.6, 1.4, {}), "koppelzaun": (3.0, 0.3, {}), "regentonne": (0.8, 0.8, {}), "sandkiste": (2.0, 2.0, {}), "schaukel": (3.2, 2.0, {}),
    "schubkarre": (0.9, 1.7, dict(kollision="keine")), "schuppen": (2.9, 2.3, {}), "strohrolle": (1.6, 1.6, {}),
    "trampolin": (3.5, 3.5, {}), "vogelhaus": (0.6, 0.6, dict(kollision="stamm")), "waescheplatz": (2.8, 1.4, dict(kollision="stamm")),
    "waeschespinne": (2.6, 2.6, dict(kollision="stamm")),
}  # fmt: skip
BOARDS = ["#b9c7b0", "#d0a87e", "#c9d2d6", "#dcc48c", "#b98372", "#e6e0d2", "#9fb5a8"]
BENCHES = ["#ffffff", "#b9cdb4", "#b7a58c", "#a9bccb", "#c7b08a"]

# Who lives there: what stands along the fence at the back, on the lawn, and along the wall of the house.
HOUSEHOLDS = [
    ("schuppen gemuesebeet gemuesebeet kompost", "waeschespinne", "regentonne schubkarre"),
    ("gewaechshaus bohnenbeet gemuesebeet kompost", "vogelhaus", "gartenbank regentonne"),
    ("schuppen gemuesebeet", "sandkiste schaukel", "fahrrad fahrrad"),
    ("holzstapel holzstapel schuppen", "waescheplatz", "fahrrad schubkarre"),
    ("gartenbank rosen rosen lavendel vogelhaus", "waeschespinne", "regentonne rosen"),
    ("kompost bohnenbeet schuppen", "trampolin grill", "fahrrad holzstapel"),
    ("lavendel gartenbank tulpen", "gartentisch", "lavendel rosen lavendel"),
    ("schuppen kompost holzstapel", "waescheplatz vogelhaus", "regentonne gartenbank"),
]
YARDS = [  # paved ones, where nothing grows
    ("holzstapel", "waescheplatz", "fahrrad fahrrad regentonne"),
    ("kuebel kuebel", "gartentisch kuebel", "fahrrad kuebel"),
    ("paletten", "waeschespinne", "holzstapel schubkarre fahrrad"),
    ("fahrrad fahrrad", "kuebel grill", "gartenbank kuebel regentonne"),
]
FLOWERS = {"rosen": "Blumen/Rosen.glb", "lavendel": "Blumen/Lavendel.glb", "tulpen": "Blumen/Tulpen.glb", "ringelblumen": "Blumen/Ringelblumen.glb"}
NPCS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content", "maps", "Wendelmoor", "npc")


def kept_free(T):
    """Where people stand and walk, fight, arrive, and are sent: x, z, radius."""
    out = [(x + dx, z, r) for x, z in plan.SPAWN.values() for dx, r in ((0, 13), (14, 13))]  # tents, and what lies there to be taken
    out += [(x, z, r + 2) for _, _, x, z, r in plan.CTF] + [(x, z, r) for _, x, z, r in plan.PLACES + plan.GLITTER]
    out += [(x, z, r) for _, x, z, r in plan.SAFE if r < 20] + [(*plan.BUNKER[:2], 12)] + [(x, z, 5) for x, z, *_ in plan.XMAS]
    out += [(x, z, 3) for _, x, z, *_ in plan.SECRETS]
    for name in sorted(os.listdir(NPCS)):
        with open(os.path.join(NPCS, name), encoding="utf-8") as f:
            keys = dict(re.findall(r"^(osten|norden|radius) = (-?[\d.]+)", f.read(), re.M))
        if "osten" in keys:
            out.append((float(keys["osten"]), -float(keys["norden"]), float(keys.get("radius", 1)) + 2))
    return out


class Ground:
    """Free ground for things that need a rectangle, as seen by who lives beside it."""

    def __init__(self, T, room):
        self.T, self.room = T, room
        soft = ("garten", "innen", "rasen", "wiese", "klein", "beet", "gemuese", "hof")
        self.firm = Index([p for k, p in T.ground if k not in soft])
        self.yards = Index([p for k, p in T.ground if k == "hof"])
        plants = [(x, z, 0.9 * s) for x, z, s, _ in T.grown] + T.bushes
        self.plants = Index([Point(x, z).buffer(r) for x, z, r in plants])
        self.busy = Index([Point(x, z).buffer(r) for x, z, r in kept_free(T)])
        entered = {name for _, data in houses.templates() for name in data["buildings"].split()} | {"RotesHaus", "GruenesHaus"}
        self.entered = Index([b["poly"].buffer(3.5) for b in T.buildings if b["id"] in entered])  # they have doors at the back
        self.doors = Index([Point(b["entrance"][0]).buffer(2.2) for b in T.buildings if "entrance" in b])

    def is_free(self, shape, by_wall=False):
        room, near = self.room, shape.buffer(0.15)
        return not (
            self.busy.hits(near) or room.road.intersects(near) or room.body.hits(shape) or room.lines.hits(near)
            or room.trunks.hits(near) or self.plants.hits(shape) or not by_wall and self.entered.hits(near) or self.doors.hits(near)
            or self.firm.hits(near) or room.is_taken(near)
        )  # fmt: skip

    def put(self, name, at, out, size=1, by_wall=False):
        """`out`: where its front looks."""
        if name == "efeu":
            wide, deep, keys, file = 3.2, 0.5, dict(veg=True, kollision="keine"), "Strauch/Efeu.glb"
        elif name in FLOWERS:
            wide, deep, keys, file = 1.7, 0.7, dict(veg=True), FLOWERS[name]
        else:
            wide, deep, keys = SIZES[name]
            file = TOWN % name
        if size != 1:
            wide, deep, keys = wide * size, deep * size, dict(keys, size=size)
        along = (out[1], -out[0])
        shape = rect(at, along, wide / 2, deep / 2)
        if not self.is_free(shape, by_wall):
            return False
        if name == "schuppen":
            keys = dict(keys, color=str(rng("boards", round(at[0]), round(at[1])).choice(BOARDS)))
        if name == "gartenbank":
            keys = dict(keys, color=str(rng("bench", round(at[0]), round(at[1])).choice(BENCHES)))
        turn = yaw(out) + (0 if deep > 1 else round(float(rng("askew", round(at[0], 1)).normal(0, 1.5)), 1))
        self.T.props.append(("model", float(at[0]), float(at[1]), round(turn % 360, 1), dict(model=file, **keys)))
        steps = max(round(wide / max(deep, 0.5)), 1)
        for i in range(steps):
            u = (i + 0.5) / steps * wide - wide / 2
            self.room._keep(at[0] + along[0] * u, at[1] + along[1] * u, max(deep, wide / steps) / 2)
        return True

    def reach(self, start, way, most):
        """How far one gets before a fence, a wall or a street."""
        line = LineString([start, (start[0] + way[0] * most, start[1] + way[1] * most)])
        stops = self.room.lines.hits(line) + self.room.body.hits(line)
        return min([most, *(Point(start).distance(line.intersection(s)) for s in stops), Point(start).distance(self.T.row)])


def behind(b):
    """The middle of a house's back wall, the way into the garden, the way along the wall, half its length."""
    (x, z), n = b["entrance"]
    c, ax, hl, hw = min_rect(b["poly"])
    lies_along = abs(ax[0] * n[0] + ax[1] * n[1]) > 0.7
    deep, half = (hl, hw) if lies_along else (hw, hl)
    return (c[0] - n[0] * deep, c[1] - n[1] * deep), (-n[0], -n[1]), (n[1], -n[0]), half


def gardens(T, ground):
    for b in T.buildings:
        if b["use"] not in ("haus", "doppelhaus", "reihenhaus", "altstadt") or "entrance" not in b:
            continue
        g = rng("household", b["id"])
        foot, away, along, half = behind(b)
        yard = bool(ground.yards.hits(Point(foot[0] + away[0] * 3, foot[1] + away[1] * 3)))
        lives = YARDS if yard else HOUSEHOLDS
        fence, lawn, wall = (names.split() for names in lives[int(g.integers(len(lives)))])
        at = lambda u, v: (foot[0] + along[0] * u + away[0] * v, foot[1] + along[1] * u + away[1] * v)
        home = (-away[0], -away[1])
        side = int(g.choice([-1, 1]))
        u = -side * (half - 0.3)
        for name in wall:
            wide = 1.7 if name in FLOWERS else SIZES[name][0]
            deep = 0.7 if name in FLOWERS else SIZES[name][1]
            for _ in range(4):  # round terraces and beds
                if abs(u + side * wide / 2) > half:
                    break
                placed = ground.put(name, at(u + side * wide / 2, deep / 2 + 0.12), away)
                u += side * (wide + 0.25 if placed else 0.9)
                if placed:
                    break
        deep = ground.reach(at(0, 0.4), away, 22) + 0.4
        if deep < 6.5:
            continue
        left, right = (ground.reach(at(0, deep - 1.8), (along[0] * s, along[1] * s), 11) for s in (-side, side))
        if b["use"] != "haus":  # neighbours without a fence between them
            left, right = min(left, half), min(right, half)
        u = -left + 0.5
        for name in fence:
            wide, size = (1.7, 0.7) if name in FLOWERS else SIZES[name][:2]
            for _ in range(6):
                if u + wide > right - 0.3:
                    break
                placed = ground.put(name, at(side * (u + wide / 2), deep - size / 2 - 0.55), home)
                u += wide + 0.3 if placed else 1.0
                if placed:
                    break
        for name in lawn:
            for _ in range(9):
                place = at(g.uniform(-1, 1) * max(min(left, right, half + 2) - 1.5, 0.5), g.uniform(0.38, 0.75) * deep)
                if ground.put(name, place, home):
                    break


def bare_walls(T, ground):
    """Ivy on those without windows: of garages, sheds and outbuildings."""
    for b in T.buildings:
        red = b["id"] == "RotesHaus"
        if b["use"] not in ("garage", "schuppen", "anbau") and not red:
            continue
        c = list(b["poly"].exterior.coords)
        for p, q in zip(c, c[1:]):
            long, g = math.dist(p, q), rng("bare", round(p[0], 1), round(q[1], 1))
            t = unit((q[0] - p[0], q[1] - p[1]))
            out = (t[1], -t[0])
            if b["poly"].contains(Point((p[0] + q[0]) / 2 + out[0] * 0.3, (p[1] + q[1]) / 2 + out[1] * 0.3)):
                out = (-out[0], -out[1])
            size = 1 if red else round(min(0.95, b["h"] / 3.9), 2)
            if long < 2.4 or not red and g.random() < 0.5:
                continue
            for u in (1.8, long - 1.9) if red else (g.uniform(1.2, long - 1.2),):
                ground.put("efeu", (p[0] + t[0] * u + out[0] * 0.32, p[1] + t[1] * u + out[1] * 0.32), out, size, True)


def yards(T, ground):
    """Where many live: washing, bicycles and a bench behind the house, bins beside its door."""
    for b in T.buildings:
        if b["use"] not in ("mehrfamilien", "hochhaus") or "entrance" not in b:
            continue
        g = rng("yard of many", b["id"])
        foot, away, along, half = behind(b)
        for name, v in (("waescheplatz", 6), ("waescheplatz", 6), ("gartenbank", 0.6), ("fahrrad", 0.5), ("fahrrad", 0.5), ("sandkiste", 9), ("gemuesebeet", 8), ("rosen", 0.6), ("rosen", 0.6), ("lavendel", 0.6), ("lavendel", 0.6)):
            for _ in range(8):
                u = g.uniform(-0.9, 0.9) * half
                if ground.put(name, (foot[0] + along[0] * u + away[0] * v, foot[1] + along[1] * u + away[1] * v), away):
                    break


# What fills a wide lawn: things round a middle, as metres along and away.
ISLANDS = {
    "garten": [
        [("gemuesebeet", 0, 0), ("gemuesebeet", 0, 2.3), ("kompost", 3.6, 1.0)],
        [("bohnenbeet", 0, 0), ("gemuesebeet", 0, 2.2), ("schubkarre", 2.6, 0.4)],
        [("gemuesebeet", 0, 0), ("regentonne", 2.6, 0.2), ("rosen", 0, 1.8)],
        [("gewaechshaus", 0, 0), ("gemuesebeet", 3.4, 0)],
        [("waescheplatz", 0, 0)],
        [("rosen", -0.9, 0), ("rosen", 0.9, 0), ("vogelhaus", 0, 1.3), ("lavendel", 0, -0.8)],
        [("holzstapel", 0, 0), ("holzstapel", 2.6, 0), ("schubkarre", 0.4, -1.6)],
    ],
    "vorn": [  # towards the street: nothing that would hide the house
        [("rosen", -0.9, 0), ("lavendel", 0.9, 0), ("tulpen", 0, 0.8)],
        [("gartenbank", 0, 0), ("lavendel", -1.9, 0.1), ("rosen", 1.9, 0.1)],
        [("ringelblumen", -0.9, 0), ("tulpen", 0.9, 0), ("vogelhaus", 0, 1.2)],
        [("lavendel", 0, 0), ("lavendel", 1.8, 0), ("rosen", 0.9, 0.8)],
    ],
    "park": [
        [("gartenbank", 0, 0), ("lavendel", -1.9, 0.1), ("lavendel", 1.9, 0.1)],
        [("rosen", -0.9, 0), ("rosen", 0.9, 0), ("lavendel", -0.9, 0.8), ("lavendel", 0.9, 0.8), ("tulpen", 0, -0.8)],
        [("ringelblumen", -0.9, 0), ("tulpen", 0.9, 0), ("ringelblumen", 0, 0.8)],
    ],
}  # fmt: skip


def lawns(T, ground):
    """Wherever one would see only grass and bushes."""
    points = [p[:2] for p in T.lamps] + [p[1:3] for p in T.props]
    for outline in [b["poly"].exterior for b in T.buildings] + [LineString(l) for _, l in T.lines]:
        points += [outline.interpolate(s).coords[0] for s in np.arange(0, outline.length, 2.5)]
    stands, room = cKDTree(np.array(points, float)), ground.room
    for k, p in T.ground:
        if k not in ("garten", "innen", "rasen", "wiese") or p.area < 150:
            continue
        inside = prep(p.buffer(-1.5))
        x0, z0, x1, z1 = p.bounds
        for x in np.arange(math.ceil(x0 / 7) * 7, x1, 7.0):
            for z in np.arange(math.ceil(z0 / 7) * 7, z1, 7.0):
                g = rng("lawn", x, z)
                if not inside.contains(Point(x, z)) or stands.query((x, z))[0] < 5.5 or room.is_taken(Point(x, z).buffer(5.5)):
                    continue
                if ground.yards.hits(Point(x, z)):  # paved later
                    continue
                near, turn = room.body.near(Point(x, z).buffer(25)), 0.3
                if near:  # as the nearest house stands
                    ax = min_rect(min(near, key=lambda b: b.distance(Point(x, z))))[1]
                    turn = math.atan2(ax[1], ax[0])
                turn += math.pi / 2 * int(g.integers(4))
                along, out = (math.cos(turn), math.sin(turn)), (math.sin(turn), -math.cos(turn))
                is_front = T.row.distance(Point(x, z)) < 11
                kinds = ISLANDS["park" if k in ("wiese", "rasen") else "vorn" if is_front else "garten"]
                things = kinds[int(g.integers(len(kinds)))]
                for _ in range(7):  # between the bushes
                    at = (x + g.uniform(-3.5, 3.5), z + g.uniform(-3.5, 3.5))
                    if ground.put(things[0][0], at, out):
                        for name, u, v in things[1:]:
                            ground.put(name, (at[0] + along[0] * u - out[0] * v, at[1] + along[1] * u - out[1] * v), out)
                        break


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
        if k == "gruenland" and g.random() < 0.6:
            for v in np.arange(-hw + 8, hw, 19.0):
                for u in np.arange(-hl + g.uniform(5, 15), hl, 23.0):
                    u += g.uniform(-4, 4)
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


def furnish(T, room):
    ground = Ground(T, room)
    for part in (gardens, bare_walls, yards, lawns, woods, fields, turbines):
        before = len(T.props)
        part(T, ground)
        print("         %s: %d things" % (part.__name__, len(T.props) - before))
