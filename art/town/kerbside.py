"""What stands at kerbs, in the middle of yards and squares, among the grazing, and in the snow: wherever one looks round there is
something within ten steps, and always room to pass."""
import plan
from fixed import RAMPS, STAIRS, stair_box
from geo import *
from households import FREE, PAINTED, SIZES, TOWN, is_wet
from net import along, bays, graph

CAR = "Fahrzeuge/%s.glb"
GAY = "#c8412f #2f6fa8 #e3b23c #3f8a5a #d9783a #7fb3c8 #b65a7a".split()
QUIET = "#8fb7b0 #c9584a #e0c27a #7a97b8 #a9b98a #d8d4c8 #d59a5a".split()

# How wide they are along the kerb, how deep, which colours, and keys of the record.
PARKED = {
    "auto": (4.6, 1.9, None, {}),
    "campingbus": (4.6, 2.0, QUIET, dict(model=CAR % "campingbus")),
    "wohnwagen": (4.8, 2.1, QUIET, dict(model=CAR % "wohnwagen")),
    "bootsanhaenger": (5.0, 1.9, GAY, dict(model=CAR % "bootsanhaenger")),
    "eiswagen": (5.1, 2.1, ["#f2b8c6", "#bfe0d6", "#f3dd9a"], dict(model=CAR % "eiswagen")),
    "baustelle": (2.9, 2.1, None, dict(model=TOWN % "baustelle")),
}
AT_KERB = {
    "blumentrog": (2.0, 0.65, None, {}),
    "lastenrad": (2.4, 0.65, GAY, {}),
    "bollerwagen": (2.0, 0.85, GAY, {}),
    "motorroller": (1.9, 0.7, QUIET, {}),
    "verschenkkiste": (2.4, 0.8, None, FREE),
    "sperrmuell": (3.8, 0.95, ["#5b7f6a", "#a5533f", "#c79a45", "#5f6f95", "#8a5a73"], {}),
    "toepfe": (2.3, 0.8, None, dict(model="Gras/Toepfe.glb")),
    "parkbank": (1.8, 0.7, None, {}),
    "fahrrad": (1.8, 0.5, None, FREE),
}
LENGTHWAYS = ("lastenrad", "bollerwagen", "motorroller", "fahrrad")
STREET = "auto auto auto bootsanhaenger auto auto baustelle auto auto".split()  # nothing high: one walks beside it
KERB = "blumentrog lastenrad verschenkkiste toepfe motorroller fahrrad bollerwagen sperrmuell parkbank blumentrog fahrrad toepfe".split()
RARE = {  # metres to the next of its kind; others stand as often as they like
    "fahrrad": 18, "blumentrog": 24, "toepfe": 30, "parkbank": 16, "gaense_weide": 45, "hocken": 22, "vogelscheuche": 45, "kuh": 22, "pferd": 40, "trecker": 80, "wagen": 60, "eiswagen": 160,
} | dict.fromkeys("lastenrad verschenkkiste motorroller bollerwagen sperrmuell strandkorb campingbus wohnwagen bootsanhaenger baustelle flohmarkt wimpelkette gaense stapler kabeltrommel".split(), 80)  # fmt: skip
for name, (wide, deep, colors, keys) in (*PARKED.items(), *AT_KERB.items()):
    if name not in SIZES:
        SIZES[name] = (deep, wide, keys) if name in PARKED or name in LENGTHWAYS else (wide, deep, keys)
    if colors:
        PAINTED[name] = colors
PAINTED["flohmarkt"] = GAY
SIZES |= {
    "cafetisch": (2.0, 2.0, {}), "flohmarkt": (2.8, 2.6, dict(kollision="stamm")), "wimpelkette": (8.2, 0.6, FREE), "gaense": (0.8, 3.9, FREE), "gaense_weide": (3.4, 2.4, FREE), "hocken": (3.2, 2.2, {}),
    "schneehaufen": (3.2, 1.4, FREE), "schneelaterne": (0.9, 0.9, FREE), "schneeschlitten": (2.0, 1.4, FREE),
}  # fmt: skip


class Kinds:
    """Where things stand that one doesn't want to meet at every corner."""

    def __init__(self, T):
        self.props, self.read, self.known = T.props, 0, {}

    def are_new(self, names, at):
        for kind, x, z, _, keys in self.props[self.read :]:
            name = keys.get("model", kind).split("/")[-1].split(".")[0].lower()
            self.known.setdefault(BEASTS.get(name, name), []).append((x, z))
        self.read = len(self.props)
        return all(math.dist(at, q) > RARE[name] for name in set(names) if name in RARE for q in self.known.get(name, ()))


BEASTS = dict(cow="kuh", horse="pferd", prop_wagon="wagen")


class Kerbs:
    """Free places beside and on the carriageways."""

    def __init__(self, T, ground):
        self.T, self.ground, self.kinds = T, ground, Kinds(T)
        self.paths = Index([p for k, p in T.ground if k in ("pflaster", "platten", "kies", "weg") and p.area < 120 and T.row.distance(p) < 0.5])
        joints = graph(T.streets)
        self.joints = [Index([Point(n).buffer(r) for n in joints if joints.degree(n) > 2]) for r in (6.5, 10)]
        stops = [p[1:3] for p in T.props if p[0].startswith("bus_")]
        self.kept = Index([Point(p).buffer(r) for p, r in [(q, 8) for _, q in plan.CROSSINGS] + [(q, 9) for q in stops]])
        # Whoever goes to the garage below the courtyard comes across the pavement.
        down = [LineString([s, np.array(s) - np.array(d) * 12]).buffer(3) for s, d, *_ in RAMPS] + [stair_box(i).buffer(4) for i in range(len(STAIRS))]
        doors = [LineString([b["entrance"][0], np.array(b["entrance"][0]) + np.array(b["entrance"][1]) * 9]).buffer(0.8) for b in T.buildings if "entrance" in b]
        self.kept = Index([*self.kept.g, *down, *doors])
        self.road = prep(T.car["asphalt"].buffer(0.1))
        from export import route  # it imports what draws the town

        points = np.array(route(T)["punkte"]).reshape(-1, 2)
        self.sleigh = Index([LineString(points[i : i + 12]).buffer(1.5) for i in range(0, len(points), 10)])

    def put(self, name, at, along_it, out, table, at_corner=False):
        """`out`: from the road to the houses."""
        wide, deep, colors, keys = table[name]
        shape = rect(at, along_it, wide / 2, deep / 2)
        before = rect((at[0] + out[0] * 1.6, at[1] + out[1] * 1.6), along_it, wide / 2 + 0.2, 2.2)  # a door's path or a drive
        ground, room = self.ground, self.ground.room
        if not self.kinds.are_new([name], at) or (
            not at_corner and self.joints[table is PARKED].hits(shape) or self.kept.hits(shape) or self.paths.hits(before) or ground.busy.hits(shape) or ground.doors.hits(shape) or self.sleigh.hits(shape)
            or room.body.hits(shape) or room.trunks.hits(shape) or room.lines.hits(shape) or room.is_taken(shape) or is_wet(self.T, shape)
        ):  # fmt: skip
            return False
        g = rng("kerb", round(at[0]), round(at[1]))
        rot = yaw(along_it if table is PARKED or name in LENGTHWAYS else out if name == "parkbank" else (-out[0], -out[1]))
        if name == "eiswagen" and along_it[0] * -out[1] + along_it[1] * out[0] < 0:  # it sells to the pavement
            rot = (rot + 180) % 360
        if name == "auto":
            self.T.props.append(("car", round(float(at[0]), 1), round(float(at[1]), 1), rot, {}))
        else:
            more = dict(color=str(g.choice(colors))) if colors else {}
            y = 0.02 if self.road.contains(Point(at)) else 0.07
            record = dict(dict(model=TOWN % name), **keys, **more, y=y)
            self.T.props.append(("model", round(float(at[0]), 1), round(float(at[1]), 1), round((rot + g.normal(0, 1.5 if table is PARKED else 4)) % 360), record))
        steps = max(round(wide / deep), 1)
        for i in range(steps):
            u = (i + 0.5) / steps * wide - wide / 2
            room._keep(at[0] + along_it[0] * u, at[1] + along_it[1] * u, deep / 2)
        return True


def at_kerbs(T, ground):
    """Now on this side, now on the other: somebody has parked, or left what others may look at."""
    kerbs = Kerbs(T, ground)
    for s in T.streets:
        wide, pave, art, *_ = plan.CLASS[s["cls"]]
        if s["cls"] in ("weg", "feld"):
            continue
        g = rng("kerbside", s["name"])
        strips, line, at, number = bays(s), s["line"], 7.0, int(g.integers(50))
        while at < line.length - 7:
            side = int(g.choice([-1, 1]))
            c, t, m = along(line, at)
            out = m * side
            in_bay = side == s.get("parking") and any(a - 3 < at < b + 3 for a, b in strips)
            placed = 0
            for kind in (STREET if g.random() < 0.06 else KERB, KERB):
                if placed or kind is STREET and (in_bay or art != "asphalt"):
                    continue
                table = PARKED if kind is STREET else AT_KERB
                for k in range(8):
                    name = kind[(number + 5 * k) % len(kind)]
                    deep = table[name][1]
                    if kind is STREET:
                        off = wide / 2 - 0.12 - deep / 2
                    else:  # a metre of the pavement stays free
                        off = wide / 2 + (max(pave - 1.05, 0.75 if pave else 0.35)) - deep / 2 + (plan.BAY if in_bay else 0)
                    way = t if side < 0 else -t  # as one drives there
                    if kerbs.put(name, c + out * off, tuple(way), tuple(out), table):
                        placed = table[name][0]
                        break
            number += 1
            at += placed / 2 + g.uniform(3.6, 6.6) if placed else 2.2


def at_corners(T, ground):
    """Where streets meet, the pavement is widest."""
    kerbs, joints = Kerbs(T, ground), graph(T.streets)
    pave = prep(T.pave.buffer(0.1))
    for n in joints:
        if joints.degree(n) < 3:
            continue
        disc, number = Point(n).buffer(17), int(rng("corner things", *n).integers(40))
        for edge in lines(T.car["asphalt"].intersection(disc).boundary.difference(disc.exterior.buffer(0.3))):
            at = 1.5
            while at < edge.length - 1.5:
                c, t, m = along(edge, at)
                out = -m if T.car["asphalt"].contains(Point(c + m * 0.4)) else m
                at += 1.5
                for k in range(8):
                    name = KERB[(number + 5 * k) % len(KERB)]
                    deep = AT_KERB[name][1]
                    if pave.contains(LineString([c + out * 0.2, c + out * (deep + 1.1)])) and kerbs.put(name, c + out * (deep / 2 + 0.2), tuple(t), tuple(out), AT_KERB, True):
                        at, number = at + 6.5, number + 1
                        break


def in_bays(T, ground):
    """Bays that nobody uses are only white lines."""
    kerbs = Kerbs(T, ground)
    for s in T.streets:
        for a0, a1 in bays(s):
            side, g = s["parking"], rng("in the bay", s["name"], round(a0))
            for at in np.arange(a0, a1 - 5, 5.6):
                c, t, m = along(s["line"], at + 2.8)
                if g.random() < 0.2:
                    kerbs.put("auto", c + m * side * (plan.CLASS[s["cls"]][0] / 2 + 1.1), tuple(t if side < 0 else -t), tuple(m * side), PARKED)


def across_streets(T, ground):
    """Bunting from the last street party, or for the next one."""
    kerbs, room = Kerbs(T, ground), ground.room
    for s in T.streets:
        wide, pave, *_ = plan.CLASS[s["cls"]]
        g, at = rng("bunting", s["name"]), 18.0
        size = round((wide + 2 * pave + 0.3) / 8, 2)
        while s["cls"] in ("wohn", "spiel", "gasse") and at < s["line"].length - 14:
            c, t, m = along(s["line"], at)
            poles = [Point(c + m * side * 4 * size).buffer(0.3) for side in (-1, 1)]
            is_free = not kerbs.sleigh.hits(Point(c).buffer(2)) and not any(
                index.hits(p) for p in poles for index in (room.body, room.lines, room.trunks, kerbs.paths, kerbs.joints[1], ground.doors, ground.busy)
            )
            if is_free and not any(room.is_taken(p) or T.car["asphalt"].intersects(p) for p in poles):
                T.props.append(("model", round(float(c[0]), 1), round(float(c[1]), 1), round(yaw(t)) % 360, dict(model=TOWN % "wimpelkette", kollision="keine", size=max(size, 1))))
                for p in poles:
                    room._keep(p.centroid.x, p.centroid.y, 0.4)
                at += g.uniform(80, 120)
            else:
                at += 3


def thirties(T, ground):
    """Painted where one turns into a street of houses."""
    joints = graph(T.streets)
    ends = [Point(n) for n in joints if joints.degree(n) > 2]
    road = prep(T.car["asphalt"])
    chalk = [p[1:3] for p in T.props if p[4].get("model") == "Gras/Kreide.glb"]
    for s in T.streets:
        for at in [s["line"].project(q) for q in ends if s["line"].distance(q) < 0.5] if s["cls"] == "wohn" else ():
            for way in (1, -1):
                if not 0 < at + 15 * way < s["line"].length or rng("thirty", s["name"], round(at), way).random() < 0.4:
                    continue
                c, t, m = along(s["line"], at + 14 * way)
                t = t * way
                p = c + np.array((-t[1], t[0])) * 0.9  # on the right of who drives in
                if road.contains(rect(p, tuple(t), 2.1, 1.1)) and all(math.dist(p, q) > 5 for q in chalk):
                    T.props.append(("model", round(float(p[0]), 1), round(float(p[1]), 1), round(yaw(t)) % 360, dict(model="Gras/Dreissig.glb", y=0.02)))


# Things round a middle, as metres along and away from where it looks, and how far each turns from that.
YARD = [
    [("paletten", 0, 0), ("kabeltrommel", 2.2, 0.3)],
    [("bootsanhaenger", 0, 0)],
    [("stapler", 0, 0), ("paletten", 2.4, 0.2)],
    [("kabeltrommel", 0, 0), ("kabeltrommel", 1.6, 0.5), ("lastenrad", -1.4, 0)],
    [("wohnwagen", 0, 0), ("cafetisch", 2.6, 0)],
    [("anhaenger", 0, 0), ("holzstapel", 2.4, 0.2)],
    [("paletten", 0, 0), ("paletten", 0.1, 1.7), ("motorroller", 2.0, 0.4)],
    [("campingbus", 0, 0), ("cafetisch", 2.6, 0.4)],
    [("transporter", 0, 0), ("paletten", 2.8, 0.6)],
    [("blumentrog", 0, 0), ("parkbank", 0, -1.0)],
]  # fmt: skip
SQUARE = [
    [("blumentrog", 0, 0), ("parkbank", 0, -1.0), ("parkbank", 0, 1.0, 180)],
    [("strandkorb", 0, 0), ("blumentrog", 0, 1.7)],
    [("flohmarkt", 0, 0), ("verschenkkiste", 2.8, 0.2)],
    [("wimpelkette", 0, 0), ("cafetisch", -1.5, 0.4), ("cafetisch", 1.6, -0.3)],
    [("lastenrad", 0, 0), ("lastenrad", 1.1, 0.1), ("blumentrog", -1.7, 0, 90)],
    [("eiswagen", 0, 0), ("cafetisch", 3.4, 0.6)],
    [("gaense", 0, 0)],
    [("kuebel", -1.0, 0), ("parkbank", 0.4, 0), ("kuebel", 1.8, 0)],
    [("bollerwagen", 0, 0), ("parkbank", 1.9, 0)],
]  # fmt: skip
COURT = [
    [("motorroller", 0, 0), ("verschenkkiste", 2.2, 0.1)],
    [("bootsanhaenger", 0, 0)],
    [("lastenrad", 0, 0), ("fahrrad", 1.0, 0)],
    [("blumentrog", 0, 0), ("parkbank", 2.3, 0)],
    [("wohnwagen", 0, 0)],
    [("sperrmuell", 0, 0)],
    [("kabeltrommel", 0, 0), ("paletten", 2.2, 0)],
    [("bollerwagen", 0, 0), ("parkbank", 1.9, 0)],
]  # fmt: skip
GRAZING = [
    [("gaense_weide", 0, 0)],
    [("schaf", 0, 0, 40), ("schaf", 1.9, 0.8, 130), ("schaf", -1.5, 1.3, 260)],
    [("kuh", 0, 0, 70), ("kuh", 3.0, 1.4, 200)],
    [("heuballen", 0, 0, 20), ("heuballen", 1.4, 0.5, 65), ("schaf", -2.0, 0.3, 100)],
    [("gaense", 0, 0)],
    [("pferd", 0, 0, 60), ("pferd", 2.4, 1.2, 110)],
    [("schaf", 0, 0, 300), ("schaf", 1.2, -1.4, 20), ("wiesenblumen", -3.4, 0.6)],
    [("strandkorb", 0, 0), ("wiesenblumen", 3.2, 0.8)],
    [("kuh", 0, 0, 250), ("traenke", 2.6, 0.2)],
    [("schaf", 0, 0, 200), ("schaf", 1.6, 0.9, 250), ("feldlaterne", -1.8, -0.4)],
    [("trecker", 0, 0, 90), ("heuballen", 2.8, 0.3, 20), ("feldlaterne", -2.4, 0.2)],
]  # fmt: skip
CROPS = [
    [("hocken", 0, 0)],
    [("vogelscheuche", 0, 0), ("kraehen", 2.6, 0.8)],
    [("strohrolle", 0, 0), ("strohrolle", 2.0, 0.7, 30)],
    [("schubkarre", 0, 0), ("heuballen", 1.7, 0.4, 20)],
    [("hocken", 0, 0), ("hocken", 3.9, 0.6)],
    [("gaense_weide", 0, 0)],
    [("trecker", 0, 0, 90), ("strohrolle", 3.2, 0.3), ("feldlaterne", -2.4, 0.2)],
    [("strohrolle", 0, 0), ("feldlaterne", 1.6, -0.3)],
    [("wagen", 0, 0, 80), ("heuballen", 3.4, 0.4, 30)],
]  # fmt: skip
WINTER = [[("schneeschlitten", 0, 0)], [("schneelaterne", 0, 0)], [("schneemann", 0, 0), ("schneelaterne", 1.4, -0.5)], [("schneehaufen", 0, 0)], [("schneeburg", 0, 0)], [("schneelaterne", 0, 0), ("schneelaterne", 1.3, 0.4)], [("schneemann", 0, 0)]]
PLAIN = ("Blumen/", "Strauch/", "Baum/", "Gras/Teer", "Gras/Dreissig", "Gras/Maul", "Gras/Spalier", *(TOWN % k for k in "koppelzaun weidezaun feldmauer fahrspur wandleuchte solarleuchte trittsteine feldlaterne baumstumpf grenzstein gleis kuebel bahnsteig".split()))
SMALL = ("sign", "street_sign", "bollard", "utility_box", "bin", "waste_bin", "wall_text", "shop_sign", "metal_gate", "garden_gate", "tree_bed", "mast")


class Sights:
    """What is worth a look, by place."""

    def __init__(self, T, in_winter=False):
        self.cells, self.props, self.read, self.in_winter = {}, T.props, 0, in_winter
        self.kinds = Kinds(T)

    def near(self, at, far):
        for kind, x, z, _, keys in self.props[self.read :]:
            model = keys.get("model", "")
            if kind not in SMALL and not model.startswith(PLAIN) and (self.in_winter or "/schnee" not in model):
                self.cells.setdefault((int(x // 8), int(z // 8)), []).append((x, z))
        self.read = len(self.props)
        i, j = int(at[0] // 8), int(at[1] // 8)
        return any(math.dist(at, q) < far for a in (-1, 0, 1) for b in (-1, 0, 1) for q in self.cells.get((i + a, j + b), ()))


def fill(sights, area, step, apart, kinds, put, turn=None):
    """Groups wherever for some steps there is nothing to look at; neighbours differ."""
    known = sights.kinds
    for p in polys(area, 40):
        inside = prep(p)
        x0, z0, x1, z1 = p.bounds
        for i in range(math.floor(x0 / step), math.ceil(x1 / step) + 1):
            for j in range(math.floor(z0 / step), math.ceil(z1 / step) + 1):
                g = rng("sight", i, j, step)
                for k in range(7):
                    at = (round((i + g.uniform(0, 1)) * step, 1), round((j + g.uniform(0, 1)) * step, 1))
                    a = g.uniform(0, math.tau) if turn is None else turn + math.pi / 2 * int(g.integers(4)) + g.normal(0, 0.12)
                    kind = kinds[(i + 3 * j + 5 * k) % len(kinds)]
                    if inside.contains(Point(at)) and not sights.near(at, apart) and known.are_new([name for name, *_ in kind], at) and put(kind, at, (math.sin(a), -math.cos(a))):
                        break


def where_people_live(T):
    """There, and beside all ways, one looks more closely."""
    ways = [s["line"].buffer(17, resolution=2) for s in T.streets] + [t.buffer(15) for t in T.tracks]
    return unary_union([b["poly"].centroid.buffer(62, resolution=4) for b in T.buildings] + ways).intersection(T.hard).simplify(2)


def in_yards(T, ground):
    """But for the way of the lorries."""
    sights = Sights(T)
    gates = unary_union([LineString([l["mid"], l["mid"] + l["n"] * 16]).buffer(3.4) for l in T.yards])
    for k, p in list(T.ground):
        if k == "hof" and p.area > 150:
            ax = min_rect(p)[1]
            fill(sights, p.buffer(-2.0).difference(gates), 7.5, 5.5, YARD, ground.group, math.atan2(ax[1], ax[0]))


def on_squares(T, ground):
    """Paved ones, on which nobody parks."""
    sights, firm = Sights(T), ground.firm
    ground.firm = Index([p for k, p in T.ground if k in ("wasser", "sand", "asphalt", "weg")])  # here one stands on paving
    for k, p in list(T.ground):
        if k in ("pflaster", "platten", "kies") and p.area > 130:
            ax = min_rect(p)[1]
            fill(sights, p.difference(T.row).buffer(-1.6), 8.0, 5.5, SQUARE, ground.group, math.atan2(ax[1], ax[0]))
    ground.firm = Index([p for k, p in T.ground if k in ("wasser", "sand", "weg")])
    doors = unary_union([LineString([b["entrance"][0], np.array(b["entrance"][0]) + np.array(b["entrance"][1]) * 7]).buffer(1.6) for b in T.buildings if b["use"] == "garage" and "entrance" in b])
    for k, p in list(T.ground):
        _, ax, _, half = min_rect(p) if k == "asphalt" else (0, 0, 0, 0)
        if half > 5.6:  # along the edges of courts: in their midst one drives
            fill(sights, p.difference(T.row.buffer(1)).difference(doors).buffer(-1.3).difference(p.buffer(-3.8)), 7.0, 5.5, COURT, ground.group, math.atan2(ax[1], ax[0]))
    ground.firm = firm


def on_fields(T, ground):
    """Near the houses cattle graze, and something of the harvest is left."""
    sights, lived = Sights(T), where_people_live(T).difference(unary_union([T.row.buffer(1.5), *(t.buffer(2.2) for t in T.tracks)]))

    def on_grass(kind, at, out):
        done = ground.group(kind, at, out)
        if done and kind[0][0] != "vogelscheuche":
            T.ground.append(("rain", Point(at).buffer(max(math.hypot(u, v) for _, u, v, *_ in kind) + 2.6, 5)))
        return done

    for k, p in [*T.fields, *(("gruenland", q) for q in polys(T.aue)), *(q for q in T.ground if q[0] == "wiese" and q[1].area > 400)]:
        grass = k in ("gruenland", "wiese")
        fill(sights, p.buffer(-2).intersection(lived), 10.0, 7.0, GRAZING if grass else CROPS, ground.group if grass else on_grass)


def in_the_snow(T, ground):
    """Cleared from the streets, or built by children."""
    sights = Sights(T, True)
    kerbs, lived = Kerbs(T, ground), where_people_live(T)
    for s in T.streets:
        wide, pave, *_ = plan.CLASS[s["cls"]]
        for at in np.arange(8, s["line"].length - 6, 9.0) if s["cls"] not in ("weg", "feld") else ():
            g = rng("snow heap", s["name"], int(at))
            c, t, m = along(s["line"], at + g.uniform(-2, 2))
            out = m * g.choice([-1, 1])
            if not sights.near(c, 4):
                kerbs.put("schneehaufen", c + out * (wide / 2 + 0.1), tuple(t), tuple(out), {"schneehaufen": (3.2, 1.4, None, FREE)})
    soft = ("rasen", "wiese", "garten", "innen", "hof")
    for p in [p for k, p in T.ground if k in soft and p.area > 60] + [p for _, p in T.fields] + polys(T.aue):
        fill(sights, p.buffer(-1.2).intersection(lived), 10.0, 7.5, WINTER, ground.group)


PARTS = (across_streets, in_bays, at_corners, at_kerbs, thirties, in_yards, on_squares, on_fields, in_the_snow)
