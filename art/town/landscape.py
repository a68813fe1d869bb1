"""What makes a land of the plan, by rule: banks and bridges, the railway, goods in yards, open gates."""
import math

import plan
from geo import *
from net import along
from shapely.geometry.polygon import orient
from shapely.ops import linemerge

TOWN = "Stadt/%s.glb"
TRACK = 10.0  # metres of rails in one model
LOW = -0.17  # of the stones between the rails: nobody wades through them


def shores(T):
    """Lines where land meets open water, the water on the right. Bridges and paths interrupt them."""
    ponds = [p for k, p in T.ground if k == "wasser" and p.area > 200]
    water = unary_union([T.brook.buffer(2.1), T.lake, *ponds])
    paths = unary_union([p for k, p in T.ground if k in ("weg", "pflaster", "platten") and water.distance(p) < 5])
    dry = unary_union([T.row.buffer(0.5), paths.buffer(0.4), *(b["poly"].buffer(1) for b in T.buildings if water.distance(b["poly"]) < 5)])
    world = box(*plan.WORLD).buffer(-1)
    out = []
    for p in polys(water, 20):
        for ring in [orient(p, 1.0).exterior, *orient(p, 1.0).interiors]:
            for l in lines(linemerge_of(LineString(ring.coords).simplify(0.12).intersection(world).difference(dry))):
                if l.length > 3:
                    out.append(l)
    return out


def linemerge_of(g):
    return linemerge(g) if g.geom_type == "MultiLineString" else g


def at_water(T, room):
    """Reeds stand in clumps along the edge, pollard willows behind them."""
    for l in shores(T):
        g = rng("reeds", round(l.coords[0][0]), round(l.coords[0][1]))
        phase = g.uniform(0, 9)
        for s in np.arange(0.8, l.length - 0.6, 1.45):
            c, t, m = along(l, s)
            thick = math.sin(s / 7.3 + phase) + 0.6 * math.sin(s / 2.9 + 2 * phase)
            if thick < 0.25 or g.random() > 0.7:
                continue
            p = c + m * g.uniform(-0.55, 0.35)
            T.props.append(("model", float(p[0]), float(p[1]), float(g.integers(0, 360)), dict(model="Strauch/Schilf.glb", size=round(g.uniform(0.75, 1.15), 2), veg=True)))
        for s in np.arange(g.uniform(15, 50), l.length - 8, 62):
            c, t, m = along(l, s)
            p = c + m * g.uniform(3.0, 4.2)  # away from the water
            if room.free(*p, 1.3):
                room.thing("garden_tree", *p, 0, 1.3, art="kopf", height=round(g.uniform(4.2, 5.6), 1))


def bridges(T, room):
    """A parapet on both sides of each street that crosses the brook, its arch where the water runs."""
    for s in T.streets:
        w, pv = plan.CLASS[s["cls"]][:2]
        hit = s["line"].intersection(T.brook)
        for x in [hit] if hit.geom_type == "Point" else getattr(hit, "geoms", ()):
            if x.geom_type != "Point":
                continue
            c, t, m = along(s["line"], s["line"].project(x))
            for side in (-1, 1):
                q = c + m * side * (w / 2 + pv + 0.35)
                run = LineString([q - t * 14, q + t * 14]).intersection(T.brook)
                if run.geom_type == "Point":
                    q = np.array(run.coords[0])
                room._keep(*q, 4.6)
                T.props.append(("model", float(q[0]), float(q[1]), yaw(m * side), dict(model=TOWN % "bruecke")))


def railway(T, room):
    """Rails from edge to edge, boards where streets cross, a platform and a railcar at the station."""
    station = next(b for b in T.buildings if b["id"] == "Bahnhof")["poly"].centroid
    stop = T.rail.project(station)
    road = prep(T.row)
    for s in np.arange(TRACK / 2, T.rail.length, TRACK):
        c, t, m = along(T.rail, s)
        a, b = c - t * TRACK * 0.35, c + t * TRACK * 0.35
        crossed = road.intersects(LineString([a, b]).buffer(1.6))
        bed = dict(model=TOWN % "gleis", y=LOW) if not crossed else dict(model=TOWN % "gleis_weg")
        T.props.append(("model", float(c[0]), float(c[1]), yaw(t), dict(**bed, kollision="keine")))
        room._keep(*c, 4)
    for s in T.streets:
        hit = s["line"].intersection(T.rail)
        w, pv = plan.CLASS[s["cls"]][:2]
        for x in [hit] if hit.geom_type == "Point" else getattr(hit, "geoms", ()):
            c, t, m = along(s["line"], s["line"].project(x))
            for side in (-1, 1):  # on the right of who comes
                p = c - t * side * 5.5 - m * side * (w / 2 + pv * 0.5 + 0.5)
                T.props.append(("model", float(p[0]), float(p[1]), yaw(-t * side), dict(model=TOWN % "andreaskreuz", kollision="stamm")))
    c, t, m = along(T.rail, stop)
    side = 1 if (station.x - c[0]) * m[0] + (station.y - c[1]) * m[1] > 0 else -1
    turn = yaw(-t * side)  # the platform's edge, -x, lies at the rails

    def put(file, s, out, rot=0.0, **keys):
        p, _, n = along(T.rail, stop + s)
        x, z = (float(v) for v in p + n * side * out)
        T.props.append(("model", x, z, round((turn + rot) % 360, 1), dict(model=TOWN % file, **keys)))
        room._keep(x, z, 1.2)

    for k in range(-4, 4):
        put("bahnsteig", TRACK * (k + 0.5), 3.1)
        put("bahnsteig_stufe", TRACK * (k + 0.5), 4.7)
    for s in (-24, 21):
        put("wartehaus", s, 3.75, 90, y=0.3)
        put("papierkorb", s + 3.4, 4.1, 90, y=0.3)
    for s in (-9, 4):
        put("parkbank", s, 4.0, 90, y=0.3)
    for s in (-32, 12):
        put("bahnhofsschild", s, 4.2, 90, y=0.3)
        p, _, n = along(T.rail, stop + s)
        q = p + n * side * 4.16
        T.props.append(("shop_sign", float(q[0]), float(q[1]), yaw(-n * side), dict(text="Wendelmoor", width=2.5, height=3.2)))
    put("triebwagen", -6, 0, y=LOW)
    for s in np.arange(-36, 40, 18):
        p, _, n = along(T.rail, stop + s)
        q = p + n * side * 5.3
        T.lamps.append((round(float(q[0]), 1), round(float(q[1]), 1), 4.6, "Bahnsteig", int(s), 1, "platz"))


PAINTS = "#7d3b2f #2f5573 #4d6b4a #9a8a58 #8b9094 #b3683a".split()


def yards(T, room):
    """Each hall of the trade estate has its name over the door, goods along its walls, and somebody delivers."""
    names = iter(plan.TRADE)
    for b in T.buildings:
        if b["use"] != "halle" or "entrance" not in b or b["id"] == "Sporthalle":
            continue
        (x, z), n = b["entrance"]
        t = (n[1], -n[0])
        g = rng("yard", b["id"])
        at = lambda u, v: (x + t[0] * u + n[0] * v, z + t[1] * u + n[1] * v)
        name = next(names, None)
        c, ax, hl, hw = min_rect(b["poly"])
        if name:
            half = hl if abs(ax[0] * t[0] + ax[1] * t[1]) > 0.7 else hw
            mid = (c[0] - x) * t[0] + (c[1] - z) * t[1]
            T.props.append(("shop_sign", *at(mid, 0.12), yaw(n), dict(text=name, width=min(8.5, half * 1.4), size=2.2, height=min(b["h"] - 0.25, 5.4))))
        for a, w, o, l in walls(b["poly"]):
            if l < 9:
                continue
            s = g.uniform(2, 6)
            while s < l - 3:
                p = lambda v: (a[0] + w[0] * s + o[0] * v, a[1] + w[1] * s + o[1] * v)
                what = g.random()
                if what < 0.24:
                    if room.model(TOWN % "container", *p(2.3), yaw(w), 3.0, color=str(g.choice(PAINTS))) and g.random() < 0.3:
                        T.props.append(("model", *(float(v) for v in p(2.3)), yaw(w), dict(model=TOWN % "container", color=str(g.choice(PAINTS)), y=2.6)))
                    s += 7.5
                elif what < 0.60:
                    room.model(TOWN % "paletten", *p(1.5), yaw(o) + g.uniform(-8, 8), 1.2)
                    s += g.uniform(3.2, 5)
                else:
                    s += g.uniform(3, 8)
        for u in (-9, 8, 15):
            if g.random() < 0.55:
                file = "Fahrzeuge/%s.glb" % ("ducato_koffer", "jumper")[int(g.integers(0, 2))]
                room.model(file, *at(u, 7.5), yaw(n) + 180 * int(g.integers(0, 2)), 2.9)


def yard_fences(T, room):
    """Hedges round the trade lots but for the side of the street."""
    done = []
    for l in T.yards:
        c = list(l["poly"].buffer(-1.2, join_style=2).exterior.coords)
        for a, b in zip(c, c[1:]):
            w = unit((b[0] - a[0], b[1] - a[1]))
            mid = Point((a[0] + b[0]) / 2, (a[1] + b[1]) / 2)
            front = abs(w[0] * l["t"][0] + w[1] * l["t"][1]) > 0.8 and math.dist(mid.coords[0], l["mid"]) < 12
            if math.dist(a, b) < 4 or front or any(q.distance(mid) < 3 for q in done):
                continue
            done.append(LineString([a, b]))
            T.lines.append(("hecke", [a, b]))


def allotment_fences(T, room):
    """Wire round each garden of an allotment, open where its path begins; one fence for two neighbours."""
    plots = [q for k, p in T.ground if k == "klein" for q in polys(p.buffer(-0.1, join_style=2), 60)]
    ways = [p for k, p in T.ground if k == "weg"]
    done = []
    for p in plots:
        paths = unary_union([w for w in ways if w.distance(p) < 2])
        c = list(p.exterior.coords)
        for a, b in zip(c, c[1:]):
            l, mid = math.dist(a, b), Point((a[0] + b[0]) / 2, (a[1] + b[1]) / 2)
            if l < 2 or any(q.distance(mid) < 1 for q in done):
                continue
            done.append(LineString([a, b]))
            gaps = unary_union([paths.buffer(0.3), *([mid.buffer(0.6)] if paths.distance(mid) < 1.5 else [])])
            T.lines += [("zaun", list(f.coords)) for f in lines(LineString([a, b]).difference(gaps)) if f.length > 0.8]


def farms(T, room):
    """In the yard stand a tractor, hay and a cart."""
    for x, z, b in plan.FARMS:
        g = rng("farm", x)
        for file, r, count in (("Stadt/trecker.glb", 2.2, 1), ("zeitreise/gebaeude/Prop_Wagon.gltf", 2.2, 1), ("zeitreise/dinge/Heuballen_eckig.gltf", 0.9, 9), ("Stadt/holzstapel.glb", 1.2, 2)):
            for _ in range(count * 7):
                a, d = g.uniform(0, math.tau), g.uniform(3, 27)
                if room.model(file, x + d * math.cos(a), z + d * math.sin(a), g.uniform(0, 360), r):
                    count -= 1
                if count == 0:
                    break


def gates(T, room):
    """In front gardens one gate in two stands open."""
    for kind, p, t, n in T.gates:
        g = rng("gate", round(p[0]), round(p[1]))
        if g.random() < 0.5:
            q = (p[0] + n[0] * 1.05 - t[0] * 0.12, p[1] + n[1] * 1.05 - t[1] * 0.12)
            T.props.append(("metal_gate" if kind in ("wall", "zaun") else "garden_gate", float(p[0]), float(p[1]), 0, dict(x2=round(float(q[0]), 2), z2=round(float(q[1]), 2))))


def bollards(T, room):
    """Footpaths are closed to cars where they leave a street."""
    for s in T.streets:
        if s["cls"] != "weg":
            continue
        for a in (5.5, s["line"].length - 5.5):
            c, t, m = along(s["line"], a)
            for u in (-0.75, 0.75):
                room.thing("bollard", *(c + m * u), 0, 0.2, on_way=True)


LAND = (bridges, railway, yards, yard_fences, allotment_fences, farms, at_water, gates, bollards)
