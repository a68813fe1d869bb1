"""Things along the streets: lamps, avenue trees, parked cars, markings, crossings, bus stops."""
from place import *
from net import graph, along, bays
import plan


def furnish(T):
    g = graph(T.streets)
    joints = [Point(n) for n in g if g.degree(n) > 2]
    near = unary_union([j.buffer(13) for j in joints])
    drives = unary_union(
        [
            p.buffer(0.8)
            for k, p in T.ground
            if k in ("pflaster", "platten", "kies", "weg") and p.area < 120 and T.row.distance(p) < 0.5
        ]
    )
    body = unary_union([b["poly"] for b in T.buildings])
    pb, pn, pd = prep(body.buffer(1.2)), prep(near), prep(drives)
    T.lamps = [(round(x, 1), round(z, 1), h, "Platz", i, 1, "platz") for i, (x, z, h) in enumerate(plan.LAMPS)]
    for s in T.streets:
        w, pv, art, gap, h = plan.CLASS[s["cls"]]
        l, r = s["line"], rng("street", s["name"])
        if gap:
            pair = s["cls"] in ("haupt", "sammel")
            o = w / 2 + (pv - 0.35 if pv else 0.5)
            n = max(round(l.length / (gap + (8 if pair else 0))), 1)
            for i in range(n):
                c, t, m = along(l, (i + 0.5) * l.length / n)
                for side in (1, -1) if pair else ((1,) if r.random() < 0.9 else (-1,)):
                    q = c + m * side * o
                    if T.car["asphalt"].contains(Point(q)):  # a parking strip moves the pavement outwards
                        q = q + m * side * plan.BAY
                    if pn.contains(Point(c)) and not pv or pd.contains(Point(q)):
                        q = q + t * 2.6
                    if pb.contains(Point(q)) or T.car["asphalt"].intersects(Point(q).buffer(0.2)):
                        continue
                    T.lamps.append((round(q[0], 1), round(q[1], 1), h, s["name"], i, side, s["cls"]))
        if s["cls"] == "sammel" or s["name"] in plan.AVENUES:
            for side in (1, -1):
                for a in np.arange(8, l.length - 8, 12.5):
                    c, t, m = along(l, a + r.uniform(-1, 1))
                    q = Point(c + m * side * (w / 2 + pv + 1.3))
                    if not (
                        pn.contains(q)
                        or pd.intersects(q.buffer(1))
                        or pb.intersects(q.buffer(2.4))
                        or T.row.contains(q)
                    ) and r.random() < (0.95 if s["name"] in plan.AVENUES else 0.65):
                        T.trees.append((q.x, q.y, r.uniform(3, 4.4), "allee"))
        for a0, a1 in bays(s):
            side = s["parking"]
            edge = lambda a, d: tuple(along(l, a)[0] + along(l, a)[2] * side * (w / 2 + d))
            T.marks.append((0.1, [edge(a, 0) for a in np.linspace(a0, a1, max(int((a1 - a0) / 4), 2))]))
            for a in np.arange(a0, a1 - 5, 5.6):
                if a > a0 + 1:
                    T.marks.append((0.1, [edge(a, 0), edge(a, plan.BAY)]))
                c, t, m = along(l, a + 2.8)
                gate = Point(c + m * side * (w / 2 + plan.BAY + 1.8))
                hides = any(math.dist(c, place) < 9 for _, place in plan.CROSSINGS)  # people who cross
                if r.random() < 0.55 and not pd.intersects(gate.buffer(2.4)) and not hides:
                    T.props.append(("car", *edge(a + 2.8, 1.1), yaw(t if side < 0 else -t), {}))
        if s["cls"] in ("haupt", "sammel"):
            for a in np.arange(6, l.length - 6, 9 if s["cls"] == "haupt" else 12):
                c, t, m = along(l, a)
                if not pn.contains(Point(c)):
                    T.marks.append((0.13, [tuple(c), tuple(c + t * 3)]))
    for name, a in plan.CROSSINGS:
        s = next(s for s in T.streets if s["name"] == name)
        w = plan.CLASS[s["cls"]][0]
        l = s["line"]
        c, t, m = along(l, l.project(Point(a)))
        for k in np.arange(-w / 2 + 0.5, w / 2 - 0.2, 1.0):
            T.marks.append((0.5, [tuple(c + m * k - t * 1.6), tuple(c + m * k + t * 1.6)]))
    for name, a, side in plan.BUS:
        s = next(s for s in T.streets if s["name"] == name)
        w, pv = plan.CLASS[s["cls"]][:2]
        c, t, m = along(s["line"], s["line"].project(Point(a)))
        q = c + m * side * (w / 2 + pv + 0.9)
        T.props.append(("bus_shelter", *q, yaw(-m * side), {"length": 4.0}))
        q = c + m * side * (w / 2 + 0.5) + t * 4.5
        T.props.append(("bus_stop_sign", *q, yaw(t), {}))
        T.props.append(("bus_mark", *(c + m * side * (w / 4)), yaw(t * side), {}))
    body, car = prep(body.buffer(0.5)), prep(T.car["asphalt"].buffer(0.6))
    for n in ("trees", "garden_trees"):
        setattr(T, n, [t for t in getattr(T, n) if not body.contains(Point(t[:2])) and not car.contains(Point(t[:2]))])
