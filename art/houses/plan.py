"""A small language for house templates: rooms, and furniture that finds its wall by itself.

e runs along the front wall from the left end as seen from the street, n into the house; metres.
Walls of a room are named by the way one looks at them from inside the house's plan: front (low n), back, left (low e), right.

A kind of house is a file in kinds/; `buildings` in it names the town's houses that are so inside: H_+0047_-0133 stands at
47, -133 as the game shows places. gruenes_haus.py has a cellar. ./make.py writes the templates, ../town/make.py the town.
"""
import json
import random

FACING = {"front": "n+", "back": "n-", "left": "e+", "right": "e-"}
BOOKS = ["#7a2f2a", "#31465e", "#3f5a43", "#8a7a52", "#5b4636", "#a9a08c", "#2e2f33", "#96553a"]


def clean(value):
    if isinstance(value, float):
        return round(value, 3)
    if isinstance(value, (list, tuple)):
        return [clean(v) for v in value]
    if isinstance(value, dict):
        return {k: clean(v) for k, v in value.items()}
    return value


class Room:
    """A rectangle of a storey; everything put into it is given from its own corner or from one of its walls."""

    def __init__(self, storey, e, n, floor=None, lamps=None):
        self.storey, self.e, self.n = storey, e, n
        if floor:
            storey["floors"].append(dict(e=[e[0], e[1]], n=[n[0], n[1]], mat=floor))
        if lamps is not False:
            storey["rooms"].append(dict(e=list(e), n=list(n), **({"lamps": lamps} if lamps else {})))
        self.random = random.Random(str((storey["name"], e, n)))
        if storey["walls"]:
            self.skirting()

    def put(self, kind, **keys):
        self.storey["furniture"].append(dict(type=kind, **keys))

    def length(self, wall):
        return self.e[1] - self.e[0] if wall in ("front", "back") else self.n[1] - self.n[0]

    def spot(self, wall, along, out=0.0):
        """The plan's point `along` metres from the wall's low end and `out` metres away from it."""
        if wall == "front":
            return [self.e[0] + along, self.n[0] + out]
        if wall == "back":
            return [self.e[0] + along, self.n[1] - out]
        if wall == "left":
            return [self.e[0] + out, self.n[0] + along]
        return [self.e[1] - out, self.n[0] + along]

    def stand(self, kind, wall, along, **keys):
        """A piece with its back to the wall, its middle `along` from the wall's low end."""
        self.put(kind, at=self.spot(wall, along, keys.pop("out", 0.01)), facing=FACING[wall], **keys)

    def box(self, wall, along, out, up, mat, solid=False):
        a, b = self.spot(wall, along[0], out[0]), self.spot(wall, along[1], out[1])
        self.put("box", e=sorted([a[0], b[0]]), n=sorted([a[1], b[1]]), y=list(up), mat=mat, solid=solid)

    def model(self, name, e, n, y=0.0, rot=0, size=1.0, solid=False):
        self.put("model", model=name, at=[self.e[0] + e, self.n[0] + n], y=y, rot=rot, size=size, solid=solid)

    def openings(self, wall):
        """What that side of the room has of walls, and the doors in them: ranges from the wall's low end."""
        start = (self.e if wall in ("front", "back") else self.n)[0]
        line = {"front": self.n[0], "back": self.n[1], "left": self.e[0], "right": self.e[1]}[wall]
        along = wall in ("front", "back")
        runs, holes = [], [d["at"] for d in self.storey["doors"] if d["side"] == wall and abs(line - self.storey["outer"][wall]) < 0.05]
        if abs(line - self.storey["outer"][wall]) < 0.05:
            runs.append([-99, 99])
        for w in self.storey["walls"]:
            across, run = (w["n"], w["e"]) if along else (w["e"], w["n"])
            if across[1] - across[0] < run[1] - run[0] and across[0] - 0.05 < line < across[1] + 0.05:
                runs.append(run)
                holes += [d["at"] for d in w.get("doors", [])]
        cut = lambda a, b: (max(a - start, 0), min(b - start, self.length(wall)))
        doors = [cut(min(h) - 0.06, max(h) + 0.06) for h in sorted(sorted(h) for h in holes)]
        return [cut(*run) for run in runs], [d for d in doors if d[0] < d[1]]

    def free(self, wall):
        """Where along that side of the room there is wall without a door, from the wall's low end."""
        runs, doors = self.openings(wall)
        out = []
        for a, b in runs:
            for h in doors:
                if h[0] < b and h[1] > a:
                    if h[0] > a:
                        out.append((a, h[0]))
                    a = h[1]
            if b > a:
                out.append((a, b))
        return out

    def skirting(self, color="#e6e1d6", high=0.07):
        """Boards along the foot of all walls."""
        for wall in FACING:
            for a, b in self.free(wall):
                self.box(wall, (a, b), (0, 0.014), (0.01, high), color)

    def lining(self, wall, out, low, high, mat):
        """On the whole wall but for its doors and windows."""
        line = (self.e if wall in ("front", "back") else self.n)[0]
        at = {"front": self.n[0], "back": self.n[1], "left": self.e[0], "right": self.e[1]}[wall]
        is_outer = abs(at - self.storey["outer"][wall]) < 0.05
        windows = [w for w in self.storey["windows"] if is_outer and w["side"] == wall and w["y"][0] - 0.05 < high]
        for a, b in self.free(wall):
            for w in sorted(windows, key=lambda w: w["at"]):
                x0, x1 = w["at"] - w["w"] / 2 - line, w["at"] + w["w"] / 2 - line
                if x1 <= a or x0 >= b:
                    continue
                if x0 > a:
                    self.box(wall, (a, x0), out, (low, high), mat)
                if low < w["y"][0] - 0.05:
                    self.box(wall, (max(a, x0), min(b, x1)), out, (low, w["y"][0] - 0.05), mat)
                if high > w["y"][1]:
                    self.box(wall, (max(a, x0), min(b, x1)), out, (w["y"][1], high), mat)
                a = x1
            if a < b:
                self.box(wall, (a, b), out, (low, high), mat)

    def paint(self, *colors):
        """All walls up to the ceiling; with two colours the second one is that of the longest wall."""
        top = self.storey["ceiling"] - self.storey["level"]
        longest = max(FACING, key=lambda wall: sum(b - a for a, b in self.free(wall)))
        for wall in FACING:
            color = colors[-1] if wall == longest else colors[0]
            self.lining(wall, (0, 0.006), 0.07, top, color)
            for door in self.openings(wall)[1]:
                self.box(wall, door, (0, 0.006), (2.16, top), color)

    def panel(self, color, high):
        """A painted or panelled lower part of the walls, with a strip on top; below the windows."""
        for wall in FACING:
            self.lining(wall, (0, 0.01), 0.07, high, color)
            self.lining(wall, (0, 0.022), high, high + 0.03, color)

    def tiled(self, border="#5f7f8c", high=1.5):
        """A bathroom: tiles on the walls, a coloured row above them."""
        for wall in FACING:
            self.lining(wall, (0, 0.012), 0.0, high, "tiles")
            self.lining(wall, (0, 0.014), high, high + 0.05, border)

    # What makes it a home

    def rug(self, e, n, color, edge="#e4dccb"):
        e0, n0 = self.e[0], self.n[0]
        self.put("box", e=[e0 + e[0], e0 + e[1]], n=[n0 + n[0], n0 + n[1]], y=[0.01, 0.018], mat=edge, solid=False)
        self.put("box", e=[e0 + e[0] + 0.08, e0 + e[1] - 0.08], n=[n0 + n[0] + 0.08, n0 + n[1] - 0.08], y=[0.018, 0.024], mat=color, solid=False)

    def picture(self, wall, along, w, h, tex, y=1.25, frame="#3a2c20"):
        self.box(wall, (along - w / 2 - 0.04, along + w / 2 + 0.04), (0, 0.025), (y - 0.04, y + h + 0.04), frame)
        a, b = self.spot(wall, along - w / 2, 0.012), self.spot(wall, along + w / 2, 0.012)
        self.put("picture", tex=tex, e=sorted([a[0], b[0]]), n=sorted([a[1], b[1]]), y=[y, y + h], front=FACING[wall])

    def curtains(self, wall, middle, w, color, top=2.2, bottom=0.08):
        self.box(wall, (middle - w / 2 - 0.35, middle + w / 2 + 0.35), (0.07, 0.09), (top, top + 0.025), "#4a3c30")
        for side in (-1, 1):
            edge = middle + side * (w / 2 + 0.3)
            for fold in range(4):
                a = edge - side * fold * 0.09
                self.box(wall, sorted((a, a - side * 0.075)), (0.045 + 0.02 * (fold % 2), 0.10 + 0.02 * (fold % 2)), (bottom, top), color)

    def bookshelf(self, wall, middle, w=1.0, h=2.0, d=0.3, wood="#8a6a48", boards=5):
        a, b = middle - w / 2, middle + w / 2
        self.box(wall, (a, a + 0.03), (0, d), (0, h), wood, True)
        self.box(wall, (b - 0.03, b), (0, d), (0, h), wood, True)
        self.box(wall, (a + 0.03, b - 0.03), (0, 0.015), (0.05, h), wood)
        for k in range(boards + 1):
            y = 0.05 + k * (h - 0.08) / boards
            self.box(wall, (a + 0.03, b - 0.03), (0, d), (y, y + 0.025), wood, k == boards)
            if k == boards:
                break
            x, room = a + 0.05, (h - 0.08) / boards - 0.05
            while x < b - 0.12:
                if self.random.random() < 0.14:
                    x += 0.12
                    continue
                t, tall = self.random.uniform(0.03, 0.07), room * self.random.uniform(0.62, 0.95)
                self.box(wall, (x, x + t), (0.03, self.random.uniform(0.18, d - 0.04)), (y + 0.025, y + 0.025 + tall), self.random.choice(BOOKS))
                x += t + 0.004

    def dresser(self, wall, middle, w=1.2, h=0.8, d=0.45, wood="#8a6a48", rows=3, knob="#d8cfb8"):
        """A chest of drawers."""
        a, b = middle - w / 2, middle + w / 2
        self.box(wall, (a, b), (0, d), (0.06, h), wood, True)
        self.box(wall, (a - 0.015, b + 0.015), (0, d + 0.015), (h, h + 0.025), wood)
        columns = 2 if w > 0.9 else 1
        for c in range(columns):
            for r in range(rows):
                x0, x1 = a + 0.02 + c * (w - 0.04) / columns, a + 0.02 + (c + 1) * (w - 0.04) / columns
                y0, y1 = 0.08 + r * (h - 0.1) / rows, 0.08 + (r + 1) * (h - 0.1) / rows
                self.box(wall, (x0 + 0.01, x1 - 0.01), (d, d + 0.012), (y0 + 0.01, y1 - 0.01), wood)
                self.box(wall, ((x0 + x1) / 2 - 0.05, (x0 + x1) / 2 + 0.05), (d + 0.012, d + 0.03), ((y0 + y1) / 2, (y0 + y1) / 2 + 0.015), knob)

    def closet(self, wall, middle, w=1.8, h=2.1, d=0.6, wood="#d9d2c2", doors=3, knob="#8c8c8c"):
        a = middle - w / 2
        self.box(wall, (a, a + w), (0, d), (0, h), wood, True)
        for i in range(doors):
            x0, x1 = a + i * w / doors, a + (i + 1) * w / doors
            self.box(wall, (x0 + 0.01, x1 - 0.01), (d, d + 0.018), (0.06, h - 0.02), wood)
            self.box(wall, (x1 - 0.06, x1 - 0.045), (d + 0.018, d + 0.035), (0.95, 1.15), knob)

    def lamp(self, e, n, shade="#e8cf9a", h=1.55):
        """Stands on the floor."""
        x, y = self.e[0] + e, self.n[0] + n
        self.put("box", e=[x - 0.14, x + 0.14], n=[y - 0.14, y + 0.14], y=[0, 0.03], mat="dark", solid=False)
        self.put("box", e=[x - 0.015, x + 0.015], n=[y - 0.015, y + 0.015], y=[0.03, h], mat="dark", solid=True)
        self.put("box", e=[x - 0.17, x + 0.17], n=[y - 0.17, y + 0.17], y=[h - 0.05, h + 0.25], mat=shade, solid=False)

    def plant(self, e, n, size=1.0):
        self.model("Stadt/kuebel.glb", e, n, size=size, rot=self.random.randrange(360), solid=True)

    def dining(self, e, n, cloth=None, chairs="#7d5f42", wood="#8a6a48"):
        """A table over these ranges with chairs on its long sides."""
        e, n = [self.e[0] + v for v in e], [self.n[0] + v for v in n]
        self.put("box", e=e, n=n, y=[0.71, 0.75], mat=wood, solid=True)
        for x in (e[0] + 0.05, e[1] - 0.11):
            for y in (n[0] + 0.05, n[1] - 0.11):
                self.put("box", e=[x, x + 0.06], n=[y, y + 0.06], y=[0, 0.71], mat=wood, solid=False)
        if cloth:
            self.put("box", e=[(e[0] + e[1]) / 2 - 0.2, (e[0] + e[1]) / 2 + 0.2] if e[1] - e[0] > n[1] - n[0] else [e[0], e[1]],
                     n=[n[0], n[1]] if e[1] - e[0] > n[1] - n[0] else [(n[0] + n[1]) / 2 - 0.2, (n[0] + n[1]) / 2 + 0.2],
                     y=[0.75, 0.755], mat=cloth, solid=False)
        long_e = e[1] - e[0] > n[1] - n[0]
        run = e if long_e else n
        count = max(int((run[1] - run[0]) / 0.65), 1)
        for i in range(count):
            at = run[0] + (i + 0.5) * (run[1] - run[0]) / count + self.random.uniform(-0.04, 0.04)
            for side in (0, 1):
                self.chair((at, n[side] + (-0.12, 0.12)[side]) if long_e else (e[side] + (-0.12, 0.12)[side], at),
                           ("n+", "n-")[side] if long_e else ("e+", "e-")[side], chairs)
            self.setting(at, e, n, long_e)

    def setting(self, at, e, n, long_e):
        for side in (0, 1):
            line = (n if long_e else e)[side] + (0.2, -0.2)[side]
            x, y = (at, line) if long_e else (line, at)
            self.put("box", e=[x - 0.11, x + 0.11], n=[y - 0.11, y + 0.11], y=[0.755, 0.765], mat="#f2f0ea", solid=False)

    def chair(self, at, faces, wood="#7d5f42"):
        """`at` is the middle of its seat, in plan coordinates; it faces the table."""
        way = {"n+": (0, 1), "n-": (0, -1), "e+": (1, 0), "e-": (-1, 0)}[faces]
        x, y = at[0] - way[0] * 0.12, at[1] - way[1] * 0.12

        def part(across, ahead, up, solid=False):
            if way[0]:
                e, n = [x + way[0] * a for a in ahead], [y + a for a in across]
            else:
                e, n = [x + a for a in across], [y + way[1] * a for a in ahead]
            self.put("box", e=sorted(e), n=sorted(n), y=list(up), mat=wood, solid=solid)

        part((-0.21, 0.21), (-0.21, 0.21), (0.43, 0.46), True)
        for a in (-0.21, 0.175):
            part((a, a + 0.035), (-0.21, -0.175), (0, 0.92))
            part((a, a + 0.035), (0.175, 0.21), (0, 0.43))
        for up in (0.58, 0.7, 0.82):
            part((-0.175, 0.175), (-0.205, -0.185), (up, up + 0.06))

    def kitchen(self, wall, start, parts, front="#e9e4d6", top="#4b3d31", d=0.6, upper=True):
        """A row of kitchen cabinets; each part is its width and what stands there."""
        x = start
        for w, what in parts:
            if what == "kuehlschrank":
                self.box(wall, (x + 0.01, x + w - 0.01), (0, d), (0, 1.85), "fridge", True)
                self.box(wall, (x + 0.06, x + 0.08), (d, d + 0.03), (0.9, 1.25), "metal")
                self.box(wall, (x + 0.01, x + w - 0.01), (d, d + 0.004), (0.7, 0.71), "dark")
                x += w
                continue
            self.box(wall, (x, x + w), (0, d - 0.05), (0, 0.08), "#2b2723")
            self.box(wall, (x, x + w), (0, d), (0.08, 0.86), front, True)
            self.box(wall, (x, x + w), (0, d + 0.02), (0.86, 0.9), top, True)
            doors = max(int(round(w / 0.5)), 1)
            for i in range(doors):
                a, b = x + i * w / doors, x + (i + 1) * w / doors
                if what == "herd" and i == 0:
                    self.box(wall, (a + 0.02, a + 0.58), (d, d + 0.015), (0.15, 0.74), "black")
                    self.box(wall, (a + 0.06, a + 0.54), (d + 0.015, d + 0.045), (0.66, 0.68), "metal")
                    if doors == 1:
                        continue
                self.box(wall, (a + 0.01, b - 0.01), (d, d + 0.018), (0.1, 0.84), front)
                self.box(wall, ((a + b) / 2 - 0.06, (a + b) / 2 + 0.06), (d + 0.018, d + 0.035), (0.77, 0.785), "metal")
            if what == "herd":
                self.stand("hob", wall, x + 0.3)
                if upper:
                    self.box(wall, (x + 0.02, x + 0.58), (0, 0.4), (1.5, 1.56), "metal")
                    self.box(wall, (x + 0.2, x + 0.4), (0, 0.25), (1.56, 2.3), "metal")
            if what == "spuele":
                self.stand("kitchen_sink", wall, x + w / 2)
            if upper and what in ("schrank", "oben"):
                self.box(wall, (x, x + w), (0, 0.34), (1.45, 2.1), front, True)
                for i in range(doors):
                    a, b = x + i * w / doors, x + (i + 1) * w / doors
                    self.box(wall, (a + 0.01, b - 0.01), (0.34, 0.355), (1.47, 2.08), front)
            x += w
        line = (self.e if wall in ("front", "back") else self.n)[0]
        for opening in self.storey["windows"]:  # the worktop takes the place of its board
            if opening["side"] == wall and line + start < opening["at"] + opening["w"] / 2 and opening["at"] - opening["w"] / 2 < line + x:
                opening["sill"] = False
        return x

    def bath_mat(self, e, n, color="#5f7f8c"):
        self.rug(e, n, color, color)


def storey(name, level, ceiling, size, shell="wall"):
    outer = dict(front=0, back=size[1], left=0, right=size[0])
    return dict(
        name=name, level=level, ceiling=ceiling, shell=shell, outer=outer, floors=[], walls=[], doors=[], windows=[], furniture=[], rooms=[]
    )


def wall(s, e, n, *doors):
    """`doors`: (hinge, latch, swing)."""
    s["walls"].append(dict(e=list(e), n=list(n), **({"doors": [dict(at=[a, b], swing=way) for a, b, way in doors]} if doors else {})))


def window(s, side, at, w, y=(0.9, 2.15), **keys):
    s["windows"].append(dict(side=side, at=at, w=w, y=list(y), **keys))


def outside(s, side, along, out, up, mat, solid=False):
    """A box on an outer wall: `out` counts from its outer face."""
    line = s["outer"][side]
    sign = -1 if side in ("front", "left") else 1
    across = sorted(line + sign * (0.3 + v) for v in out)
    e, n = (list(along), across) if side in ("front", "back") else (across, list(along))
    s["furniture"].append(dict(type="box", e=e, n=n, y=[up[0], up[1]], mat=mat, solid=solid))


def porch(s, side, at, roof="#5b3a30", post="#e6e1d6", lamp=True):
    """A small roof over a door, on two brackets, with a lamp beside it."""
    a, b = min(at) - 0.35, max(at) + 0.35
    outside(s, side, (a, b), (0, 0.95), (2.38, 2.44), roof)
    outside(s, side, (a, b), (0.91, 0.95), (2.30, 2.38), post)
    for x in (a + 0.04, b - 0.1):
        outside(s, side, (x, x + 0.06), (0, 0.85), (2.32, 2.38), post)
        outside(s, side, (x, x + 0.06), (0, 0.06), (1.85, 2.38), post)
    if lamp:
        outside(s, side, (b + 0.12, b + 0.24), (0, 0.12), (1.75, 1.95), "#d8cfb8")
    outside(s, side, (a - 0.3, a - 0.02), (0, 0.12), (0.82, 1.17), "#4b5a58")


def flower_boxes(s, side, color="#7a4a2b", least=0.9):
    """Below the windows of one wall."""
    blooms = ["#c23b4a", "#e0a13a", "#d9d2e8", "#b8475f"]
    for i, w in enumerate(s["windows"]):
        if w["side"] != side or w["w"] < least:
            continue
        a, b = w["at"] - w["w"] / 2 + 0.05, w["at"] + w["w"] / 2 - 0.05
        outside(s, side, (a, b), (0.06, 0.26), (w["y"][0] - 0.24, w["y"][0] - 0.06), color)
        outside(s, side, (a + 0.03, b - 0.03), (0.08, 0.24), (w["y"][0] - 0.06, w["y"][0] + 0.03), "#4f7040")
        for k in range(int((b - a) / 0.17)):
            x = a + 0.08 + k * 0.17
            outside(s, side, (x, x + 0.08), (0.1 + 0.05 * (k % 2), 0.18 + 0.05 * (k % 2)), (w["y"][0] + 0.03, w["y"][0] + 0.09 + 0.03 * (k % 3)), blooms[(i + k) % 4])


def shutters(s, color, wide=0.42):
    """Open ones beside the windows that have room for them, with two battens each."""
    for w in s["windows"]:
        a, b, up = w["at"] - w["w"] / 2, w["at"] + w["w"] / 2, w["y"]
        if not 0.8 <= w["w"] <= 1.7 or up[1] - up[0] < 0.8:
            continue
        others = [(o["at"] - o["w"] / 2, o["at"] + o["w"] / 2) for o in s["windows"] if o["side"] == w["side"] and o is not w]
        others += [(min(d["at"]) - 0.35, max(d["at"]) + 0.35) for d in s["doors"] if d["side"] == w["side"]]
        leaves = [(a - 0.03 - wide, a - 0.03), (b + 0.03, b + 0.03 + wide)]
        if any(x < l[1] + 0.5 * wide and y > l[0] - 0.5 * wide for x, y in others for l in leaves):
            continue
        for x, y in leaves:
            outside(s, w["side"], (x, y), (0.005, 0.035), (up[0], up[1]), color)
            for at in (0.2, 0.8):
                middle = up[0] + at * (up[1] - up[0])
                outside(s, w["side"], (x + 0.03, y - 0.03), (0.035, 0.05), (middle - 0.05, middle + 0.05), color)


def mirrored(s, width):
    """The same rooms the other way round."""
    turn = {"e+": "e-", "e-": "e+", "left": "right", "right": "left"}

    def flip(item):
        out = dict(item)
        if "e" in out:
            out["e"] = [width - out["e"][1], width - out["e"][0]]
        if "side" in out:  # of a wall: `at` runs along it
            if out["side"] in ("front", "back"):
                out["at"] = width - out["at"]
        elif isinstance(out.get("at"), (list, tuple)):
            out["at"] = [width - out["at"][0], out["at"][1]]
        if "look" in out:
            out["look"] = [width - out["look"][0], out["look"][1]]
        if "rot" in out:
            out["rot"] = -out["rot"]
        if "lamps" in out:
            out["lamps"] = [[width - a, b] for a, b in out["lamps"]]
        if "doors" in out:
            along_e = out["e"][1] - out["e"][0] >= out["n"][1] - out["n"][0]
            out["doors"] = [
                dict(d, at=[width - a for a in d["at"]] if along_e else d["at"], swing=turn.get(d["swing"], d["swing"])) for d in out["doors"]
            ]
        for key in ("facing", "side", "front", "back"):
            out.update({key: turn[out[key]]} if out.get(key) in turn else {})
        return out

    return {key: [flip(i) for i in value] if isinstance(value, list) else value for key, value in s.items()}


def write(path, template):
    """A line for each piece, so that changes can be read."""
    for floor in template["floors"]:
        floor.pop("outer")
    template = clean(template)

    def text(value):
        return json.dumps(value, ensure_ascii=False)

    lines = []
    for key, value in template.items():
        if key != "floors":
            lines.append("\t%s: %s" % (text(key), text(value)))
            continue
        floors = []
        for floor in value:
            rows = []
            for k, v in floor.items():
                if isinstance(v, list) and v:
                    rows.append("\t\t\t%s: [\n%s\n\t\t\t]" % (text(k), ",\n".join("\t\t\t\t" + text(i) for i in v)))
                else:
                    rows.append("\t\t\t%s: %s" % (text(k), text(v)))
            floors.append("\t\t{\n%s\n\t\t}" % ",\n".join(rows))
        lines.append("\t%s: [\n%s\n\t]" % (text(key), ",\n".join(floors)))
    with open(path, "w") as f:
        f.write("{\n%s\n}\n" % ",\n".join(lines))
