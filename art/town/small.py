"""What lies about where one walks: low things in the grass, something against each blank wall, and what frost and children
leave on the streets. They come last and take what room is left."""
import plan
from geo import *
from gables import WINDOWS
from grounds import as_houses_stand
from households import SIZES
from net import along, graph
from scipy.spatial import cKDTree

HOME = ["spielzeug", "zwerge", "toepfe", "liegen", "decke", "spielzeug", "maulwurf"]
WIDE = ["decke", "tor", "liegen", "schneeburg", "maulwurf", "spielzeug", "schneeburg"]
WALLS = ["rabatte_flach", "toepfe", "rabatte_rosen", "zwerge", "rabatte_bunt", "gartenbank", "toepfe"]
ON_ROAD = dict(y=0.02)


def in_the_grass(T, ground):
    """Where for ten steps nothing else stands."""
    points = [p[:2] for p in T.lamps] + [p[1:3] for p in T.props]
    for _, l in T.lines:
        line = LineString(l)
        points += [line.interpolate(s).coords[0] for s in np.arange(0, line.length, 2.0)]
    stands = cKDTree(np.array(points, float))
    lawns = Index([p for k, p in T.ground if k in ("garten", "rasen", "wiese")])
    inner = Index([p for k, p in T.ground if k == "innen"])
    plots = Index([p for k, p in T.ground if k == "garten"])
    quiet = Index([Polygon(p).buffer(3) for kind, p in plan.SITES if kind == "friedhof"])
    x0, z0, x1, z1 = T.hard.bounds
    step, stand = 6.2, {}
    for i in range(math.floor(x0 / step), math.ceil(x1 / step)):
        for j in range(math.floor(z0 / step), math.ceil(z1 / step)):
            g = rng("in the grass", i, j)
            at = ((i + g.uniform(0.1, 0.9)) * step, (j + g.uniform(0.1, 0.9)) * step)
            if stands.query(at)[0] < 3.4 or any((i + a, j + b) in stand for a in (-1, 0, 1) for b in (-1, 0, 1)) or quiet.hits(Point(at)) or ground.yards.hits(Point(at)) or not (lawns.hits(Point(at)) or inner.hits(Point(at))):
                continue
            names = HOME if plots.hits(Point(at)) else WIDE
            turn = as_houses_stand(ground, *at) + g.normal(0, 0.4)
            if ground.put(names[int(g.integers(len(names)))], (round(at[0], 1), round(at[1], 1)), (math.sin(turn), -math.cos(turn))):
                stand[i, j] = True


def at_blank_walls(T, ground):
    """Sides of houses have few windows: between them something climbs, and at their foot grows or stands something."""
    written = [p[1:3] for p in T.props if p[0] == "wall_text"]
    for b in T.buildings:
        for a, way, out, long in walls(b["poly"]) if b["use"] == "halle" else ():
            for u in np.arange(4, long - 3, 9.0):
                if rng("ivy", round(a[0] + u), round(a[1])).random() < 0.35:
                    ground.put("efeu", (a[0] + way[0] * u + out[0] * 0.32, a[1] + way[1] * u + out[1] * 0.32), out, 1, True)
        if b["use"] not in ("haus", "doppelhaus", "reihenhaus", "mehrfamilien") or "entrance" not in b:
            continue
        n = b["entrance"][1]
        for a, way, out, long in walls(b["poly"]):
            if long < 5 or abs(out[0] * n[0] + out[1] * n[1]) > 0.5:
                continue
            g = rng("blank", round(a[0]), round(a[1]))
            at = lambda u, v: (round(a[0] + way[0] * u + out[0] * v, 2), round(a[1] + way[1] * u + out[1] * v, 2))
            columns = max(int((long - 0.7) / WINDOWS[b["style"]][0]), 1) if b.get("style") in WINDOWS else 0
            for k in range(1, columns):
                place = at(long * k / columns, 0.22)
                if g.random() < 0.75 and all(math.dist(place, q) > 3 for q in written):
                    ground.put("spalier", place, out)
            name = str(g.choice(WALLS))
            wide, deep = SIZES[name][:2]
            if g.random() < 0.75 and wide < long - 1:
                ground.put(name, at(g.uniform(wide / 2 + 0.4, long - wide / 2 - 0.4), deep / 2 + 0.12), out)


def on_the_streets(T, ground):
    """Tar in the cracks of older ones, and chalk where children live."""
    road = prep(T.car["asphalt"])
    crossings = [place for _, place in plan.CROSSINGS]
    joints = graph(T.streets)
    for n in joints:
        g = rng("joint", *n)
        if joints.degree(n) > 2 and road.contains(Point(n).buffer(2)) and g.random() < 0.4:  # all wheels turn there
            T.props.append(("model", round(float(n[0]), 1), round(float(n[1]), 1), int(g.integers(360)), dict(model="Gras/Teernaht.glb", size=0.6, **ON_ROAD)))
    for s in T.streets:
        wide, _, art, *_ = plan.CLASS[s["cls"]]
        for at in np.arange(9, s["line"].length - 8, 21.0) if art == "asphalt" else ():
            g = rng("on the street", s["name"], int(at))
            c, t, m = along(s["line"], at + g.uniform(-3, 3))
            has_chalk = s["cls"] in ("wohn", "spiel") and g.random() < 0.16
            across = g.uniform(-0.5, 0.5) if has_chalk else g.uniform(0.1, 0.6) * g.choice([-1, 1])
            p = c + m * across * (wide / 2 - 1)
            if g.random() < 0.2 or not road.contains(rect(p, t, 5.5, 0.9)) or any(math.dist(p, q) < 9 for q in crossings):
                continue
            if not has_chalk and g.random() < 0.55:  # most streets are whole
                continue
            file = "Gras/Kreide.glb" if has_chalk else "Gras/Teernaht.glb"
            T.props.append(("model", round(float(p[0]), 1), round(float(p[1]), 1), round(yaw(t) + 180 * int(g.integers(2))) % 360, dict(model=file, **ON_ROAD)))


PARTS = (at_blank_walls, in_the_grass, on_the_streets)
