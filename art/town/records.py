"""Town -> map objects: everything that the game builds from records."""
import math

from scipy.spatial import cKDTree
from shapely.ops import linemerge

import houses
import plan
import shop
import species
from fixed import *
from net import along, graph
from place import *
from things import sandbox, street_things
from veg import planted, simple_parts

CAR_PAINTS = "#1f2023 #b8bcc0 #dcdcda #474c55 #741515 #1e3566 #7d8389 #2f4d40 #8a7a55 #5b6f8c".split()


def r2(v):
    """Whole numbers without ".0": there are tens of thousands."""
    v = round(float(v), 2)
    return int(v) if v == int(v) else v


class Records(list):
    def add(self, kind, x, z, **keys):
        self.append({"type": kind, "x": r2(x), "z": r2(z), **keys})

    def line(self, kind, p, q, **keys):
        self.add(kind, *p, x2=r2(q[0]), z2=r2(q[1]), **keys)

    def area(self, kind, poly, **keys):
        c = list(poly.exterior.coords)
        self.add(kind, *c[0], pts=[r2(v) for q in c[:-1] for v in q], **keys)

    def model(self, file, x, z, rot=0, size=1, **keys):
        if keys.get("veg"):  # there are thousands, and nobody measures a flower
            x, z, rot = r2(round(float(x), 1)), r2(round(float(z), 1)), round(float(rot))
        more = {"rot": r2(rot % 360)} if rot % 360 else {}
        if size != 1:
            more["size"] = r2(size)
        self.add("model", x, z, model=file, **more, **keys)


def tiles(g, size, least=0.4):
    """Simple polygons on a grid: the game triangulates each by itself and looks them up by place."""
    out = []
    for p in polys(g, least):
        x0, z0, x1, z1 = p.bounds
        for i in range(math.floor(x0 / size), math.floor(x1 / size) + 1):
            for j in range(math.floor(z0 / size), math.floor(z1 / size) + 1):
                for q in polys(p.intersection(box(i * size, j * size, (i + 1) * size, (j + 1) * size)), least):
                    for s in simple_parts(q):
                        out += clean(s, least)
    return out


def clean(p, least):
    """Corners on whole centimetres, and no spike that would stop the triangulation."""
    for grow in (0, 0.02, 0.05):
        q = p.simplify(0.03) if not grow else p.buffer(-grow, join_style=2).buffer(grow, join_style=2).simplify(0.03)
        parts = []
        for g in polys(q, least):
            g = Polygon([(round(a, 2), round(b, 2)) for a, b in g.exterior.coords]).simplify(0.005)
            parts += [g] if g.is_valid and g.area > least and falls_apart(g) else [None]
        if None not in parts:
            return parts
    return []


def borders(T, o):
    """The town with the way to the lake, and room to go straight there from every camp; the trigger runs 35 m inside."""
    way = next(s["line"] for s in T.streets if s["name"] == "Moorweg")
    lake = min(way.coords, key=lambda point: point[1])
    straight = [LineString([camp[:2], lake]).buffer(65) for camp in plan.SPAWN.values()]
    hard = unary_union([T.ort.buffer(60), box(*BAKED_AREAS[0]).buffer(60), way.buffer(75), *straight])
    hard = hard.buffer(40).buffer(-40).intersection(box(*plan.WORLD).buffer(-60)).simplify(12)
    T.hard = Polygon(polys(hard)[0].exterior)
    T.trigger = Polygon(polys(hard.buffer(-35).simplify(8))[0].exterior)
    o.area("border_hard", T.hard)
    o.area("border_trigger", T.trigger)


HARD_GROUND = {
    "weg": ("gehweg", 1), "terrasse": ("pflaster", 1), "pflaster": ("pflaster", 0), "platten": ("pflaster", 0),
    "asphalt": ("asphalt", 0), "laufbahn": ("laufbahn", 0), "hof": ("pflaster", 0), "kies": ("pflaster", 0),
}  # fmt: skip


def patches(T):
    """Where a road was opened and closed again: newer, darker tar, or older and paler."""
    found = []
    for s in T.streets:
        if plan.CLASS[s["cls"]][2] != "asphalt":
            continue
        wide, line = plan.CLASS[s["cls"]][0], s["line"]
        for at in np.arange(18, line.length - 18, 26):
            g = rng("patch", s["name"], int(at))
            if g.uniform() < 0.45:
                continue
            c, t, m = along(line, at + g.uniform(-9, 9))
            half = g.uniform(0.5, 1.2)
            across = g.uniform(0.15, 1) * (wide / 2 - half - 0.5) * g.choice([-1, 1])
            p = rect(c + m * across, t, g.uniform(0.6, 2.8), half)
            if T.car["asphalt"].contains(p) and all(p.distance(q) > 0.3 for q, _ in found):
                found.append((p, str(g.choice(["#c6c6ca", "#d2d0cc", "#ece9e4"]))))
    return found


def surfaces(T, o):
    mended = patches(T)
    for p, color in mended:
        o.area("surface_area", p, art="asphalt", color=color)
    roads = {**T.car, "asphalt": T.car["asphalt"].difference(unary_union([p for p, _ in mended]))}
    for art, g in list(roads.items()) + [("gehweg", T.pave)]:
        for p in tiles(g, 48):
            o.area("surface_area", p, art={"kies": "pflaster"}.get(art, art))
    bands = unary_union([p for k, p in T.ground if k == "band"])
    for p in tiles(bands, 48):
        o.area("surface_area", p, art="pflaster", color="#f0b096")
    lawns = [(number, p) for number, (k, p) in enumerate(T.ground) if k == "rasen"]
    gardens = Index([p for _, p in lawns], lawns)  # behind the houses of the old town
    for number, (k, p) in enumerate(T.ground):
        if k in HARD_GROUND and p.area > 1:
            art, level = HARD_GROUND[k]
            left = p.difference(T.row)
            if k == "hof":
                left = left.difference(unary_union([g for later, g in gardens.near(left) if later > number]))
            if k in ("hof", "pflaster"):
                left = left.difference(bands)
            for q in tiles(left, 48):
                o.area("surface_area", q, art=art, **({"ebene": level} if level else {}))


def kerbs(T, o):
    """The road lies to the right of each, where the game puts the gutter."""
    road = T.car["asphalt"]
    kerb = road.boundary.intersection(T.pave.buffer(0.05))
    for l in lines(linemerge(kerb) if kerb.geom_type != "LineString" else kerb):
        c = list(l.simplify(0.06).coords)
        for a, b in zip(c, c[1:]):
            if math.dist(a, b) > 0.25:
                side = Point((a[0] + b[0]) / 2 - (b[1] - a[1]) * 0.01, (a[1] + b[1]) / 2 + (b[0] - a[0]) * 0.01)
                o.line("curb", *((a, b) if road.contains(side) else (b, a)))


def drains(T, o):
    """Dark grates before the gutter."""
    road, middle = prep(T.car["asphalt"]), prep(T.car["asphalt"].buffer(-0.8))
    for s in T.streets:
        wide, _, art, _, _ = plan.CLASS[s["cls"]]
        for a in np.arange(14, s["line"].length - 8, 34) if art == "asphalt" else ():
            c, t, m = along(s["line"], a)
            for side in (-1, 1):
                p = rect(c + m * side * (wide / 2 - 0.58), t, 0.26, 0.17)
                if road.contains(p) and not middle.contains(p.centroid):
                    o.area("surface_area", p, art="asphalt", color="#3c3c40", ebene=2)


def markings(T, o):
    for w, l in T.marks:
        c = LineString(l).simplify(0.05).coords
        for a, b in zip(c, c[1:]):
            if math.dist(a, b) > 0.1:
                o.line("paint", a, b, width=r2(w))
    for s in T.streets:
        if s["cls"] not in ("weg", "feld"):
            for a in np.arange(24, s["line"].length - 10, 46):
                c, t, m = along(s["line"], a)
                o.add("manhole", *(c + m * 1.1))


LINES = {
    "hecke": ("hedge", dict(width=0.8, height=0.85)), "thuja": ("thuja_row", dict(height=1.25)),
    "zaun": ("picket_fence", dict(height=0.7)), "latten": ("picket_fence", dict(height=0.8)),
    "picket": ("picket_fence", dict(height=0.8)), "hedge": ("hedge", dict(width=0.6, height=0.85)),
    "wall": ("wall", dict(width=0.25, height=0.55)),
}  # fmt: skip


def boundaries(T, o):
    for k, l in T.lines:
        kind, keys = LINES[k]
        for a, b in zip(l, l[1:]):
            o.line(kind, a, b, **keys)


def plants(T, o):
    for x, z, r, art in planted(T):
        g = rng("model", round(x, 1), round(z, 1))
        file = str(g.choice(species.models(art)))
        o.model(file, x, z, int(g.integers(0, 360)), r / species.radius(file), veg=True)


def furniture(T, o):
    for x, z, h, *_ in T.lamps:
        o.add("street_lamp", x, z, height=h)
    posts = cKDTree(np.array([p[:2] for p in planted(T) + list(T.lamps)], float))
    for kind, x, z, rot, keys in T.props:
        if kind == "car":
            a = math.radians(rot)
            around = posts.data[posts.query_ball_point((x, z), 2.5)] - (x, z)
            if (np.abs(around @ [[math.cos(a), -math.sin(a)], [math.sin(a), math.cos(a)]]) < (1.1, 2.35)).all(1).any():
                continue  # nobody parks round a tree or a lamp
            keys = dict(color=str(rng("paint", round(x, 1), round(z, 1)).choice(CAR_PAINTS)))
        if kind == "mast":
            continue  # floodlights are only drawn on the map so far
        if kind == "model":
            o.model(keys["model"], x, z, rot, **{k: v for k, v in keys.items() if k != "model"})
        else:
            o.add(kind, x, z, **({"rot": r2(rot)} if rot else {}), **keys)
    for k, p in T.ground:
        if k == "sand" and p.area > 12:
            c, ax, hl, hw = sandbox(p)
            turn = r2(math.degrees(math.atan2(ax[1], ax[0])))
            o.add("sandbox", *c, rot=turn, length=r2(hl * 2), width=r2(hw * 2))


def street_signs(T, o):
    g = graph(T.streets)
    for n in g:
        if g.degree(n) < 3:
            continue
        q = Point(n)
        for s in [s for s in T.streets if s["line"].distance(q) < 1 and s["cls"] != "weg"][:2]:
            l, a = s["line"], s["line"].project(q)
            c, t, m = along(l, a + 11 if a + 11 < l.length else a - 11)
            w, pv = plan.CLASS[s["cls"]][:2]
            p = c + m * (w / 2 + max(pv, 0.6) - 0.3)
            if not T.car["asphalt"].contains(Point(p)):
                o.add("street_sign", *p, rot=yaw(m), text=s["name"])


def places_of_play(T, o):
    for f, (x, z) in plan.SPAWN.items():
        name = "Lager " + f.replace("ue", "ü")
        o.add("area", x, z, id="spawn_" + f.lower(), form="kreis", radius=24, sicher=True, name=name)
    for name, x, z, radius in plan.SAFE:
        o.add("area", x, z, form="kreis", radius=radius, sicher=True, name=name)
        if name not in plan.FOUGHT_AT:
            o.add("area", x, z, form="kreis", radius=radius + plan.SHUNNED, angst=True)
    for name, building, room in plan.SAFE_HOUSES:
        house = next(b["poly"] for b in T.buildings if b["id"] == building)
        for more, keys in ((0, dict(sicher=True, name=name)), (plan.SHUNNED, dict(angst=True))):
            outline = house.buffer(room + more, join_style=2).simplify(0.5)
            pts = [r2(v) for q in list(outline.exterior.coords)[:-1] for v in q]
            o.add("area", outline.centroid.x, outline.centroid.y, form="vieleck", pts=pts, **keys)
    for i, n, x, z, rad in plan.CTF:
        # Without rounds nobody else would ever give them back.
        o.add(
            "ctf",
            x,
            z,
            id=i,
            name=n,
            radius=rad,
            spawn_dx=0,
            spawn_dz=8,
            fang_sekunden=90,
            reset_modus="stunden",
            reset_stunden=2,
        )
        o.add("area", x, z, id=i.replace("ctf", "fahne"), form="kreis", radius=rad)  # for quests
    for i, x, z, radius in plan.PLACES:
        o.add("area", x, z, id=i, form="kreis", radius=radius)
    for i, x, z, radius in plan.GLITTER:
        o.add("glitter", x, z, id=i, radius=radius)
    for text, x, z, bearing in plan.SECRETS:
        o.add("geheimzeichen", x, z, rot=bearing, text=text)
    o.add("bunker_eingang", *plan.BUNKER[:2], rot=plan.BUNKER[2], level_min=3, quest="bunker_schluessel")
    for x, z, size in plan.CRYSTALS:
        o.add("vivianit", x, z, rot=r2((x * 37) % 360), groesse=size)
    o.add("light_chains", 0, 0, modus="auto", bis="06.01.", funkeln=True)
    o.add("silvester", 0, 0, modus="auto")
    for out, h in plan.HILLS:
        o.add("hill", *out[0], pts=[v for q in out for v in q], hpts=[v for q in h for v in q])


def sounding_places(T, o):
    """Areas with a background of their own: water is heard from its banks, the organ round the churches."""
    water = [("orte/bach.ogg", p) for p in polys(T.brook.buffer(11).simplify(1.5))] + [
        ("orte/see.ogg", T.lake.buffer(16).simplify(2))
    ]
    for sound, p in water:
        c = p.centroid
        pts = [r2(v) for q in list(p.exterior.coords)[:-1] for v in q]
        o.add("area", c.x, c.y, form="vieleck", pts=pts, klang=sound)
    for x, z in plan.SPAWN.values():
        o.add("area", x, z, form="kreis", radius=26, klang="orte/lager.ogg")
    x, z = next((x, z) for name, x, z, _ in plan.GLITTER if name == "brunnen")
    o.add("area", x, z, form="kreis", radius=16, klang="orte/brunnen.ogg")
    for b in T.buildings:
        if b["id"] == "Kirche":
            c = b["poly"].centroid
            o.add("area", c.x, c.y, form="kreis", radius=30, klang="kirchensound", klang_lautstaerke=0.6)
    for kind, x, z, _, keys in T.props:
        if kind == "model" and keys["model"] == "Stadt/kirche_alt.glb":
            o.add("area", x, z, form="kreis", radius=34, klang="kirchensound", klang_lautstaerke=0.6)
            o.add("area", x, z, form="kreis", radius=14, angst=True)  # no enemy dares to come near a church


def buildings(T, o):
    """Roofs and shop fronts of single buildings."""
    for house in houses.build(T):
        o.add("house", 0, 0, **house)
    for mesh, keys in plan.ROOFS.items():
        o.add("roof", 0, 0, mesh=mesh, **keys)
    for p in [*green_bare(), CHURCH_YARD]:
        o.area("grass_block", p)
    for text, x, z, bearing_, width in T.signs:
        o.add("shop_sign", x, z, rot=r2(bearing_), text=text, width=width)
    for mesh, x, z, bearing_ in plan.PASSAGES:
        o.add("passage", x, z, mesh=mesh, rot=bearing_, width=3, height=2.9, length=30)
    s = plan.SHOP  # the glass path runs 0.25 m inside the east and north outer walls
    x1, zn, zs = s["x1"] - 0.25, s["z0"] + 0.25, s["z1"] - 1.8
    glass = [[x1, zs], [x1, zn], [x1 - 32, zn]]
    o.add("shopfront", x1 - 8, s["z1"], mesh=s["mesh"], rot=180, recess=1.8, height=3.2, s_min=-8, s_max=24,
          sticker="Airsoft-Kugelhain", doors=[[6.3, 2.4]], pillars=[-7.8, 0, 8, 16, 23.8], glass_path=glass,
          **shop.FITTINGS)  # fmt: skip


FLAT = {"Gras/Decke.glb": (1, 0.75), "Stadt/tuempel.glb": (2.4, 1.9)}  # half its size


def bare_places(T, o):
    """No blade stands in a pond or grows through a blanket."""
    for thing in [r for r in o if r.get("model") in FLAT]:
        turn = math.radians(thing.get("rot", 0))
        o.area("grass_block", rect((thing["x"], thing["z"]), (math.cos(turn), math.sin(turn)), *FLAT[thing["model"]]))


def build(T):
    o = Records()
    borders(T, o)
    street_things(T)
    for part in (
        surfaces,
        kerbs,
        drains,
        markings,
        boundaries,
        plants,
        furniture,
        street_signs,
        places_of_play,
        sounding_places,
        buildings,
        bare_places,
    ):
        part(T, o)
    return list(o)
