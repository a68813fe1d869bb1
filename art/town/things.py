"""What stands about: bins, benches, garden chairs, playgrounds, graves, market stalls. Makes a street a place."""
import math

import country
import gables
import gardens
import grounds
import households
import kerbside
import landscape
import plan
import seasons
import sights
import small
from geo import *
from net import along, graph

BIN_COLOURS = ["#26282a", "#1d3f7a", "#d0a818", "#5a3d22"]


def sandbox(sand):
    """The box that stands on sandy ground: its middle, axis, half length and half width."""
    c, ax, hl, hw = min_rect(sand)
    return c, ax, min(hl, 3.5), min(hw, 3)


class Room:
    """Free ground for small things: off streets and front paths, out of houses, away from what already stands."""

    def __init__(self, T):
        self.T = T
        self.body = Index([b["poly"] for b in T.buildings] + [p for p, *_ in T.landmarks])
        boxes = [rect(*sandbox(p)) for k, p in T.ground if k == "sand" and p.area > 12]
        self.ways = Index(boxes + [p for k, p in T.ground if k in ("weg", "wasser") and p.area < 900])
        self.trunks = Index([Point(t[:2]).buffer(0.5) for t in T.trees + T.garden_trees])
        self.lines = Index([LineString(l) for k, l in T.lines])
        self.road = prep(T.car["asphalt"].buffer(0.2))
        self.put = {}
        for kind, x, z, *_ in T.props:
            self._keep(x, z, 2.4 if kind == "car" else 1.0)
        for x, z, *_ in T.lamps:
            self._keep(x, z, 0.3)

    def _keep(self, x, z, r):
        self.put.setdefault((int(x // 8), int(z // 8)), []).append((x, z, r))

    def taken_near(self, shape):
        """Where small things stand: x, z, radius."""
        x0, z0, x1, z1 = shape.buffer(3).bounds
        cells = [(i, j) for i in range(int(x0 // 8), int(x1 // 8) + 1) for j in range(int(z0 // 8), int(z1 // 8) + 1)]
        return [thing for c in cells for thing in self.put.get(c, ())]

    def is_taken(self, shape):
        return any(shape.distance(Point(x, z)) < r for x, z, r in self.taken_near(shape))

    def free(self, x, z, r, on_way=False, by_wall=False):
        q = Point(x, z).buffer(r)
        i, j = int(x // 8), int(z // 8)
        near = [p for a in (i - 1, i, i + 1) for b in (j - 1, j, j + 1) for p in self.put.get((a, b), ())]
        return not (
            any(math.dist((x, z), p[:2]) < r + p[2] + 0.15 for p in near)
            or any(math.dist((x, z), s) < 27 for s in plan.SPAWN.values())
            or self.road.intersects(q)
            or (self.body.hits(Point(x, z).buffer(0.3) if by_wall else q))
            or self.trunks.hits(q)
            or self.lines.hits(q)
            or (not on_way and self.ways.hits(q))
        )

    def lamp(self, at, high):
        if self.free(*at, 0.3):
            self._keep(*at, 0.4)
            self.T.lamps.append((round(float(at[0]), 1), round(float(at[1]), 1), high, "Platz", len(self.T.lamps), 1, "platz"))

    def thing(self, kind, x, z, rot=0, r=0.6, on_way=False, by_wall=False, **keys):
        if not self.free(x, z, r, on_way, by_wall):
            return False
        self._keep(x, z, r)
        self.T.props.append((kind, float(x), float(z), round(float(rot) % 360, 1), keys))
        return True

    def model(self, file, x, z, rot=0, r=0.6, **more):
        """more: how it may stand, and keys of the record."""
        return self.thing("model", x, z, rot, r, model=file, **more)


def by_the_houses(T, room):
    """Bins beside the front door, flower tubs, bicycles."""
    for b in T.buildings:
        if "entrance" not in b or b["use"] in ("halle", "schule"):
            continue
        (x, z), n = b["entrance"]
        t = (n[1], -n[0])
        g = rng("front", round(x), round(z))
        at = lambda u, v: (x + t[0] * u + n[0] * v, z + t[1] * u + n[1] * v)
        side = g.choice([-1, 1])
        town = b["use"] == "altstadt"
        if g.random() < (0.16 if town else 0.55):
            for i in range(int(g.integers(1, 4))):
                room.thing(
                    "bin", *at(side * (1.5 + 0.72 * i), 0.5), yaw(n), 0.3, True, True, color=str(g.choice(BIN_COLOURS))
                )
        if g.random() < (0.4 if town else 0.12):
            room.model("Stadt/kuebel.glb", *at(-side * 0.95, 0.45), 0, 0.3, on_way=True, by_wall=True)
        if g.random() < (0.2 if town else 0.1):
            room.model(
                "Stadt/fahrrad.glb", *at(-side * 2.3, 0.45), yaw(t), 0.5, on_way=True, by_wall=True, kollision="keine"
            )


def terraces(T, room):
    """Table and chairs, or a grill."""
    for k, p in T.ground:
        if k != "terrasse" or p.area < 8:
            continue
        c = p.representative_point()
        g = rng("garden things", round(c.x), round(c.y))
        if g.random() < 0.7:
            ax = min_rect(p)[1]
            room.model("Stadt/gartentisch.glb", c.x, c.y, math.degrees(math.atan2(ax[1], ax[0])), 1.2)
        else:
            room.model("Stadt/grill.glb", c.x, c.y, g.uniform(0, 360), 0.4)


def along_walks(T, room):
    """Benches with a bin beside them where people walk for pleasure."""
    paths = [s["line"] for s in T.streets if s["cls"] == "weg"]
    for k, p in T.ground:
        if k == "weg" and p.area > 60:
            c, ax, hl, hw = min_rect(p)
            if hl > 12:
                paths.append(
                    LineString([(c[0] - ax[0] * hl, c[1] - ax[1] * hl), (c[0] + ax[0] * hl, c[1] + ax[1] * hl)])
                )
    for l in paths:
        g = rng("walk", round(l.length), round(l.coords[0][0]))
        for s in np.arange(12, l.length - 5, 34):
            c, t, m = along(l, s)
            side = g.choice([-1, 1])
            p = c + m * side * 2.1
            if room.thing("bench", *p, yaw(m), 1.1) and g.random() < 0.6:
                room.thing("waste_bin", *(p + t * 1.7), 0, 0.3)


def lit_paths(T, room):
    """Who crosses a park by night sees where the path leads."""
    for k, p in list(T.ground):
        if k == "weg" and p.area > 45 and p.length**2 / p.area > 60:
            edge = p.buffer(0.5).exterior
            for s in np.arange(8, edge.length, 41.0):  # now on this side, now on the other
                room.lamp(edge.interpolate(s).coords[0], 4.0)


def at_corners(T, room):
    """Grey boxes, round signs, letter boxes and columns with posters where streets meet."""
    g = graph(T.streets)
    for n in g:
        if g.degree(n) < 3:
            continue
        r = rng("corner", *n)
        for s in [s for s in T.streets if s["line"].distance(Point(n)) < 1 and s["cls"] not in ("weg", "feld")][:3]:
            l = s["line"]
            a = l.project(Point(n))
            a = a + 13 if a + 14 < l.length else a - 13
            c, t, m = along(l, a)
            w, pv = plan.CLASS[s["cls"]][:2]
            side = r.choice([-1, 1])
            back = c + m * side * (w / 2 + pv + 0.35)
            what = r.random()
            if what < 0.28:
                room.thing("utility_box", *back, yaw(-m * side), 0.5)
            elif what < 0.36:
                room.model(
                    "Stadt/briefkasten.glb", *(c + m * side * (w / 2 + pv - 0.3)), yaw(-m * side), 0.35, on_way=True
                )
            elif what < 0.42 and math.dist(n, plan.CORE) < 420:
                room.model("Stadt/litfasssaeule.glb", *(back + m * side * 0.8), 0, 0.8)
            if r.random() < 0.3:
                room.thing("sign", *(c + m * side * (w / 2 + max(pv, 0.6) - 0.3) + t * 2.5), yaw(t * side), 0.25, True)


def at_stops_and_crossings(T, room):
    for kind, x, z, rot, _ in list(T.props):
        if kind == "bus_shelter":
            a = bearing(rot + 90)
            room.thing("waste_bin", x + a[0] * 3, z + a[1] * 3, 0, 0.3)
            room.model("Stadt/fahrradstaender.glb", x - a[0] * 4.6, z - a[1] * 4.6, rot, 1.0)
    for name, a in plan.CROSSINGS:
        s = next(s for s in T.streets if s["name"] == name)
        w, pv = plan.CLASS[s["cls"]][:2]
        c, t, m = along(s["line"], s["line"].project(Point(a)))
        for side in (-1, 1):
            room.thing("sign", *(c + m * side * (w / 2 + 0.4) + t * side * 2.6), yaw(t * side), 0.25, True)


def playgrounds(T, room):
    for k, p in T.ground:
        if k != "sand" or p.area < 30:
            continue
        c, ax, hl, hw = min_rect(p)
        n = (ax[1], -ax[0])
        g = rng("play", round(c[0]), round(c[1]))
        turn = math.degrees(math.atan2(ax[1], ax[0]))
        at = lambda u, v: (c[0] + ax[0] * u + n[0] * v, c[1] + ax[1] * u + n[1] * v)
        rest = ["Stadt/schaukel.glb", "Stadt/rutsche.glb", "Stadt/wippe.glb", "Stadt/klettergeruest.glb"]
        for file, u in zip(g.permutation(rest), (-hl - 3.2, hl + 3.2, 0, 0)):
            v = 0 if u else (hw + 3.4) * (1 if file == rest[0] else -1)
            room.model(str(file), *at(u, v), turn + (90 if u else 0), 1.7)
        for s in (-1, 1):
            room.thing("bench", *at(s * hl * 0.5, -s * (hw + 1.5)), yaw((n[0] * s, n[1] * s)), 1.0)


def graves(T, room):
    for k, p in T.ground:
        if k == "grab":
            c, ax, hl, hw = min_rect(p)
            i = int(rng("grave", round(c[0], 1), round(c[1], 1)).integers(1, 4))
            head = (c[0] + ax[0] * (hl - 0.25), c[1] + ax[1] * (hl - 0.25))
            room.model("Stadt/grabstein_%d.glb" % i, *head, yaw((-ax[0], -ax[1])), 0.4)


def street_things(T):
    gardens.close(T)
    room = Room(T)
    for file, x, z, b, r, keys in plan.THINGS:  # by hand first, they have the right of way
        room._keep(x, z, r)
        T.props.append(("model", x, z, b, dict(model="Stadt/%s.glb" % file if "/" not in file else file, **keys)))
    for part in landscape.LAND:
        part(T, room)
    for part in (at_stops_and_crossings, playgrounds, at_corners, along_walks, lit_paths, by_the_houses, terraces, graves):
        part(T, room)
    ground = households.Ground(T, room)
    for part in (sights.sights, gardens.gardens, gardens.allotments) + households.PARTS + grounds.PARTS + country.PARTS + (gables.build,) + small.PARTS + (sights.on_fences,) + kerbside.PARTS + seasons.PARTS:
        before = len(T.props)
        part(T, ground)
        print("         %s: %d things" % (part.__name__, len(T.props) - before))
