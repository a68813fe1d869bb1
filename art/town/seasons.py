"""What lies on the paving for a part of the year: leaves and petals near trees, lines of wheels in the snow, puddles."""
import plan
import records
from geo import *
from net import along
from scipy.spatial import cKDTree

ROAD, PAVED = 0.02, 0.075  # how high what lies there has to lie


def lay(T, kind, p, t, high, size=1.0):
    T.props.append(("model", round(float(p[0]), 1), round(float(p[1]), 1), round(yaw(t)) % 360, dict(model="Gras/%s.glb" % kind, y=high, **({"size": round(size, 1)} if size != 1 else {}))))


def on_streets(T, ground):
    road, pave = prep(T.car["asphalt"]), prep(T.pave)
    trees = cKDTree(np.array([p[:2] for p in T.trees + T.garden_trees], float))
    for s in T.streets:
        wide, beside, art, *_ = plan.CLASS[s["cls"]]
        if art != "asphalt":
            continue
        for at in np.arange(6, s["line"].length, 12.0):
            c, t, _ = along(s["line"], at)
            if road.contains(rect(c, t, 5, 1.2)):
                lay(T, "Schneespur", c, t, ROAD)
        for at in np.arange(4, s["line"].length - 3, 6.5):
            for side in (-1, 1):
                g = rng("swept", s["name"], int(at), side)
                c, t, m = along(s["line"], at + g.uniform(-1.5, 1.5))
                gutter, walk = c + m * side * (wide / 2 - 0.75), c + m * side * (wide / 2 + beside / 2 + 0.1)
                below = trees.query(walk)[0] < 7.5
                if g.random() < (0.6 if below else 0.12) and road.contains(rect(gutter, t, 2.9, 0.6)):
                    lay(T, "Laubstreu", gutter, t, ROAD)
                if g.random() < (0.5 if below else 0.06) and pave.contains(rect(walk, t, 2.4, 0.5)):
                    lay(T, "Laubstreu", walk, t, PAVED, 0.9)
                if g.random() < 0.13 and road.contains(rect(gutter, t, 2, 0.7)):
                    lay(T, "Pfuetze", gutter - m * side * g.uniform(0, 0.9), t, ROAD, g.uniform(0.7, 1.3))


def on_yards(T, ground):
    trees = cKDTree(np.array([p[:2] for p in T.trees + T.garden_trees], float))
    for kind, p in T.ground:
        art, level = records.HARD_GROUND.get(kind, ("", 0))
        if level or art not in ("asphalt", "pflaster") or p.area < 60:
            continue
        inside, (x0, z0, x1, z1) = prep(p.difference(T.row).buffer(-0.9)), p.bounds
        for i in range(math.floor(x0 / 6), math.ceil(x1 / 6)):
            for j in range(math.floor(z0 / 6), math.ceil(z1 / 6)):
                g = rng("yard litter", i, j)
                at, a, roll = ((i + g.random()) * 6, (j + g.random()) * 6), g.uniform(0, math.tau), g.random()
                if roll < 0.5 and inside.contains(Point(at)):
                    kind = "Pfuetze" if roll < 0.14 else "Laubstreu" if roll < 0.18 or trees.query(at)[0] < 7 else None
                    if kind:
                        lay(T, kind, at, (math.cos(a), math.sin(a)), ROAD if art == "asphalt" else PAVED, g.uniform(0.7, 1.1))


PARTS = (on_streets, on_yards)
