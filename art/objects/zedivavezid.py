#!/usr/bin/python3
"""The yard where four factions fight, "Operation Zedivavezid": an abandoned works behind a wall.

    python3 build.py Zedivavezid    makes the level's model
    python3 zedivavezid.py          lays out what stands about in it, and draws its map

A base at the end of each axis, a hall in the middle, a place to hold in each quarter. Inside the functions x and z are
metres from the middle of the yard."""
import json
import math
import os

from kit import CONTENT, model

MIDDLE = (75.0, -86.0)  # on the map
HALF = 94.0  # to the wall
PICTURE = (-22.5, -183.5, 195.0)  # what the map shows: corner and side
BASES = {"Blau": 180, "Rot": 0, "Gelb": 270, "Gruen": 90}  # how the northern one is turned
TEAM = {"Blau": (0.25, 0.45, 0.85), "Rot": (0.78, 0.2, 0.17), "Gelb": (0.9, 0.75, 0.2), "Gruen": (0.25, 0.62, 0.28)}
PLACES = {  # what can be held: where the flag stands, and how far round it counts
    "Werkhalle": (0, 0, 7),
    "Containerhof": (48, -50, 6),
    "Wasserturm": (50, 40, 6),
    "Erdwall": (-50, 48, 6),
    "Ruine": (-48, -44, 6),
}


# --- The model


@model("objects/operation_zedivavezid/Operation_Zedivavezid.gltf", tris=14000, seed=5, reach=2.5, ground=False)
def level(m):
    with m.move((MIDDLE[0], 0, MIDDLE[1])):
        with m.part("Boden", (0, 0, 0)), m.named("Boden"):
            side, n = HALF + 36, 12
            pts = [(side * (2 * i / n - 1), 0, side * (2 * k / n - 1)) for k in range(n + 1) for i in range(n + 1)]
            at = lambda i, k: k * (n + 1) + i
            faces = [[at(i, k), at(i, k + 1), at(i + 1, k + 1), at(i + 1, k)] for k in range(n) for i in range(n)]
            m.add(pts, faces, "forest")
        for k in range(4):
            with m.part(f"Mauer_{k}"), m.move(turn=(0, 90 * k, 0)):
                outer_wall(m)
        for team, turn in BASES.items():
            with m.part(f"Lager_{team}"), m.move(turn=(0, turn, 0)):
                base(m, team)
        for k in range(4):
            with m.part(f"Deckung_{k}"), m.move(turn=(0, 90 * k, 0)):
                cover(m, k)
        for name, build in dict(
            Werkhalle=hall, Containerhof=containers, Wasserturm=water_tower, Erdwall=rampart, Ruine=ruin
        ).items():
            x, z, _ = PLACES[name]
            with m.part(name), m.move((x, 0, z)):
                build(m)


def wall(m, a, b, high, kind="concrete", thick=0.3, holes=(), tops=None):
    """Upright from a to b. holes: along, bottom, width, height; those at the bottom are doors. tops: a broken upper edge,
    points (share of the length, height)."""
    long = math.dist(a, b)
    outline = [(0, 0)]
    for x, y, w, h in sorted(holes):
        if y == 0:
            outline += [(x - w / 2, 0), (x - w / 2, h), (x + w / 2, h), (x + w / 2, 0)]
    outline += [(long, 0)] + [(s * long, h) for s, h in reversed(tops or [(0, high), (1, high)])]
    windows = [[(x - w / 2, y), (x - w / 2, y + h), (x + w / 2, y + h), (x + w / 2, y)] for x, y, w, h in holes if y]
    turn = -math.degrees(math.atan2(b[1] - a[1], b[0] - a[0]))
    with m.move((a[0], 0, a[1]), turn=(0, turn, 0)):
        m.slab(outline, thick, kind, holes=windows)


def steps(m, at, turn, wide, rise, kind="concrete"):
    """Up towards -z from the foot at `at`; a smooth ramp, so that nobody stumbles."""
    run = rise * 1.9
    with m.move(at, turn=(0, turn, 0)):
        m.add(
            [(x, y, z) for x in (-wide / 2, wide / 2) for y, z in ((0, 0), (rise, -run), (0, -run))],
            [[0, 3, 4, 1], [0, 1, 2], [3, 5, 4], [1, 4, 5, 2]],
            kind,
        )


def outer_wall(m):
    """The northern side: slabs between posts, and a tower at its western end."""
    m.box((2 * HALF, 5, 0.3), (0, 2.5, -HALF), "concrete", skip="-y")
    for k in range(24):
        x = -HALF + 2 * HALF * k / 24
        m.box((0.45, 5.4, 0.6), (x, 2.7, -HALF), "concrete", skip="-y", tint=0.82)
    m.box((2 * HALF, 0.25, 0.7), (0, 5.1, -HALF), "concrete", tint=0.75)
    with m.move((-HALF + 4, 0, -HALF + 4)):
        for x in (-1.5, 1.5):
            for z in (-1.5, 1.5):
                m.box((0.3, 7, 0.3), (x, 3.5, z), "oak_dark", skip="-y")
        for z in (-1.5, 1.5):
            m.beam((-1.5, 0.6, z), (1.5, 5.8, z), 0.12, 0.12, "oak_dark")
            m.beam((z, 5.8, -1.5), (z, 0.6, 1.5), 0.12, 0.12, "oak_dark")
        m.box((4, 0.2, 4), (0, 7, 0), "spruce")
        for x, z, w, d in ((0, -1.9, 4, 0.12), (0, 1.9, 4, 0.12), (-1.9, 0, 0.12, 4), (1.9, 0, 0.12, 4)):
            m.box((w, 1.1, d), (x, 7.6, z), "grey_wood")
        for x in (-1.8, 1.8):
            for z in (-1.8, 1.8):
                m.box((0.16, 2.4, 0.16), (x, 8.2, z), "oak_dark")
        m.lathe([(3.3, 9.4), (0.1, 10.8)], "plate", sides=4, start=math.pi / 4, tint=0.55)


def base(m, team):
    """The northern one. Eight come to life under its roof; three ways lead out, none open to a rifle from afar."""
    with m.move((0, 0, -80)):
        wall(m, (-13, 7), (-5, 7), 3, "brick_wall")
        wall(m, (5, 7), (13, 7), 3, "brick_wall")
        wall(m, (-4.5, 11), (4.5, 11), 3, "brick_wall")  # before the gap
        for s in (-1, 1):
            wall(m, (s * 13, 7), (s * 13, 1), 3, "brick_wall")
            wall(m, (s * 17, -5), (s * 17, 4), 2.4)
        for x, z in ((-9, -10), (0, -10), (9, -10), (-9, -1), (9, -1)):
            m.box((0.3, 3.6, 0.3), (x, 1.8, z), "iron", skip="-y")
        m.box((20, 0.2, 11), (0, 3.7, -5.5), "plate", tint=0.7)
        m.box((20.2, 0.9, 0.15), (0, 3.7, 0.1), "paint_plain", color=TEAM[team])
        m.box((9, 1.2, 0.12), (0, 2.2, 11.22), "paint_plain", color=TEAM[team])
    for i in range(8):
        m.empty(f"Spawn_{team}_{i + 1:02}", ((i % 4 - 1.5) * 3.2, 0.1, -86.5 + 3 * (i // 4)))


def cover(m, k):
    """Between the northern base and the hall: a long wall with gaps, pipes one can run through, low walls."""
    wall(
        m,
        (-17, -50),
        (17, -50),
        2.8,
        "brick_wall" if k % 2 else "concrete",
        holes=[(9, 0, 3, 2.3), (25, 0, 3, 2.3), (17, 1.25, 2, 0.6)],
    )
    for s in (-1, 1):
        wall(m, (s * 9, -38), (s * 15, -38), 1.2)
        wall(m, (s * 15, -38), (s * 15, -34), 1.2)
        wall(m, (s * 24, -66), (s * 24, -57), 2.4, "brick_wall", tops=[(0, 2.4), (0.5, 2.3), (0.62, 1.4), (1, 1.1)])
    x = 27 if k % 2 else -27
    with m.move((x, 0, -38), turn=(0, 8 if k % 2 else -12, 0)):
        r, n = 1.45, 12
        rings = [
            [(q * math.cos(a), 1.2 + q * math.sin(a), z) for a in (math.tau * i / n for i in range(n))]
            for q, z in ((r, -4.5), (r, 4.5), (r + 0.16, 4.5), (r + 0.16, -4.5), (r, -4.5))
        ]
        m.loft(rings, "concrete", caps=False, inwards=True)  # the first wall is the inner one


def hall(m):
    """Brick, open in the middle of its roof, a gallery along its northern wall."""
    x, z, high = 20, 13, 7.5
    upper = lambda count, long: [(long * (i + 0.5) / count, 4.7, 2.6, 1.7) for i in range(count)]
    for s in (-1, 1):
        wall(
            m,
            (-x, s * z),
            (x, s * z),
            high,
            "brick_wall",
            0.45,
            [(9, 0, 4, 3.6), (31, 0, 4, 3.6), (16, 1.2, 2.4, 1.1), (24, 1.2, 2.4, 1.1)] + upper(8, 40),
        )
        wall(
            m,
            (s * x, -z),
            (s * x, z),
            high,
            "brick_wall",
            0.45,
            [(13, 0, 5, 3.8), (5, 1.2, 2.4, 1.1), (21, 1.2, 2.4, 1.1)] + upper(5, 26),
        )
        for i in range(5):
            m.box((0.7, high + 0.3, 0.25), (-x + 10 * i, high / 2, s * (z + 0.3)), "brick_wall", skip="-y")
        m.box((2 * x + 0.8, 0.3, 0.8), (0, high + 0.1, s * z), "concrete", tint=0.8)
        m.box((0.8, 0.3, 2 * z), (s * x, high + 0.1, 0), "concrete", tint=0.8)
        # the roof: two strips are left
        m.box((2 * x, 0.15, 6), (0, high + 0.9, s * (z - 2.9)), "plate", turn=(s * 10, 0, 0), tint=0.6)
    for at in (-15, -5, 5, 15):  # none above the flag
        m.beam((at, high, -z), (at, high, z), 0.18, 0.25, "iron")
        m.beam((at, high + 1.5, -4), (at, high + 1.5, 4), 0.14, 0.14, "iron")
        for s in (-1, 1):
            m.beam((at, high, s * z), (at, high + 1.5, s * 4), 0.14, 0.14, "iron")
            m.beam((at, high + 1.5, s * 4), (at, high, s * 1.5), 0.1, 0.1, "iron")
    for s in (-1, 1):
        m.box((12, 0.25, 4), (s * 12.5, 2.9, -z + 2.3), "concrete")
        m.box((12, 0.9, 0.12), (s * 12.5, 3.45, -z + 4.3), "iron")
        m.box((0.4, 2.8, 0.4), (s * 7, 1.4, -z + 4), "concrete", skip="-y")
        m.box((0.4, 2.8, 0.4), (s * 18, 1.4, -z + 4), "concrete", skip="-y")
        steps(m, (s * 0.75, 0, -z + 2.2), s * -90, 2.2, 3.02)
    for x, z in ((-12, 3), (12, 3), (-4.5, 8), (5, 8)):
        m.box((2.6, 1.3, 1.6), (x, 0.65, z), "green_paint", bevel=0.05, skip="-y")
        m.box((1.2, 0.8, 1.1), (x + 0.5, 1.7, z), "iron", bevel=0.04, skip="-y")


PAINT = ((0.55, 0.24, 0.17), (0.22, 0.36, 0.5), (0.3, 0.42, 0.3), (0.62, 0.5, 0.25), (0.5, 0.5, 0.5))


def container(m, x, z, turn, tone, level=0):
    with m.move((x, 2.6 * level, z), turn=(0, turn, 0)):
        m.box((6.06, 2.5, 2.44), (0, 1.3, 0), "plate", color=PAINT[tone])
        for s in (-1, 1):
            for y in (0.08, 2.52):
                m.box((6.1, 0.16, 0.1), (0, y, s * 1.22), "iron")
            for r in (-1, 1):
                m.box((0.14, 2.6, 0.14), (s * 3.0, 1.3, r * 1.19), "iron")


def containers(m):
    for row in (
        (-9, -6, 0, 0),
        (-2, -9, 0, 1),
        (9, -5, 90, 2),
        (9, 4, 84, 3),
        (-8, 7, 12, 4),
        (2, 10, 0, 0),
        (-12, 1, 90, 1),
        (-9, -6, 0, 3, 1),
        (9, 0, 88, 4, 1),
    ):
        container(m, *row)
    steps(m, (-2, 0, -2.9), 0, 2.4, 2.6, "plate")


def water_tower(m):
    x, z = 8, -8
    for a in range(4):
        c, s = math.cos(math.pi / 4 + a * math.pi / 2), math.sin(math.pi / 4 + a * math.pi / 2)
        d, e = math.cos(math.pi * 3 / 4 + a * math.pi / 2), math.sin(math.pi * 3 / 4 + a * math.pi / 2)
        m.beam((x + 4 * c, 0, z + 4 * s), (x + 2.8 * c, 12, z + 2.8 * s), 0.35, 0.35, "iron")
        m.beam((x + 3.8 * c, 1.5, z + 3.8 * s), (x + 3.2 * d, 7, z + 3.2 * e), 0.12, 0.12, "iron")
        m.beam((x + 3.3 * c, 7, z + 3.3 * s), (x + 2.8 * d, 11.5, z + 2.8 * e), 0.12, 0.12, "iron")
        m.box((1, 0.7, 1), (x + 4 * c, 0.3, z + 4 * s), "concrete", skip="-y")
    m.lathe(
        [(0.4, 11), (3.4, 12.2), (3.6, 12.4), (3.6, 17), (3.7, 17.1), (0.2, 18.6)],
        "plate",
        (x, 0, z),
        sides=16,
        tint=0.75,
    )
    m.rod((x, 0, z), (x, 11.2, z), 0.3, "iron")
    for a, b in (((-9, -4), (-9, 4)), ((-5, 9), (4, 9)), ((9, 1), (9, 7)), ((-6, -9), (-1, -9))):
        wall(m, a, b, 1.25, "brick_wall")
    m.box((4.4, 2.7, 3.4), (-8, 1.35, 11), "brick_wall", skip="-y")
    m.box((5, 0.2, 4), (-8, 2.8, 11), "concrete")


def rampart(m):
    """Banks of earth one can run over, and a shelter."""

    def bank(a, b, high, wide):
        long = math.dist(a, b)
        with m.move((a[0], 0, a[1]), turn=(0, -math.degrees(math.atan2(b[1] - a[1], b[0] - a[0])), 0)), m.named(
            "Boden"
        ):
            w, t = wide / 2, 0.5
            pts = [
                (x, y, z)
                for x, c in ((0, 1), (high * 1.6, 0), (long - high * 1.6, 0), (long, 1))
                for y, z in (
                    (0, -w),
                    (high * (1 - c), -t * (1 - c) - w * c * 0.3),
                    (high * (1 - c), t * (1 - c) + w * c * 0.3),
                    (0, w),
                )
            ]
            faces = []
            for i in range(3):
                for k in range(3):
                    p = 4 * i + k
                    faces.append([p, p + 1, p + 5, p + 4])
            m.add(pts, faces, "forest", crease=30)

    bank((-13, -10), (8, -12), 2.0, 8)
    bank((12, -7), (13, 11), 2.0, 8)
    bank((6, 14), (-9, 13), 1.7, 7)
    with m.move((-11, 0, 4)):
        wall(m, (-3, -4), (-3, 4), 2.5, holes=[(4, 1.3, 3, 0.45)], thick=0.5)
        wall(m, (3, -4), (3, 4), 2.5, holes=[(6.4, 0, 1.4, 2.1), (2.5, 1.3, 2.4, 0.45)], thick=0.5)
        wall(m, (-3, -4), (3, -4), 2.5, holes=[(3, 1.3, 2, 0.45)], thick=0.5)
        wall(m, (-3, 4), (3, 4), 2.5, holes=[(1.5, 0, 1.4, 2.1)], thick=0.5)
        m.box((7.4, 0.5, 9.4), (0, 2.75, 0), "concrete", bevel=0.06)


def ruin(m):
    """Two rooms without a roof; the flag stands in the larger one."""
    edge = lambda *heights: [(i / (len(heights) - 1), h) for i, h in enumerate(heights)]
    wall(
        m,
        (-9, -7),
        (9, -7),
        0,
        "brick_wall",
        0.4,
        [(4, 1, 1.4, 1.3), (13, 0, 1.6, 2.2)],
        edge(4.2, 4.4, 2.9, 3.1, 3.6, 4.6),
    )
    wall(
        m,
        (-9, 7),
        (9, 7),
        0,
        "brick_wall",
        0.4,
        [(5, 0, 1.8, 2.2), (14, 1, 1.4, 1.3)],
        edge(3.2, 3.0, 3.6, 2.6, 3.0, 1.2),
    )
    wall(
        m, (-9, -7), (-9, 7), 0, "brick_wall", 0.4, [(3.5, 1, 1.4, 1.3), (10, 0, 2, 2.2)], edge(4.2, 4.8, 4.1, 3.6, 3.2)
    )
    wall(m, (9, -7), (9, 7), 0, "brick_wall", 0.4, [(4, 0, 1.6, 2.2)], edge(4.6, 4.2, 2.8, 1.3, 1.2))
    wall(m, (4.5, -7), (4.5, 7), 0, "brick_wall", 0.3, [(9, 0, 1.6, 2.2)], edge(3.2, 3.4, 2.7, 2.9, 1.4))
    for x, z, turn in ((-14, -3, 20), (12, 10, -30), (-6, 12, 65)):
        m.box((3.4, 1.3, 0.4), (x, 0.6, z), "brick_wall", turn=(8, turn, 3))
    for _ in range(26):
        away, way = m.rng.uniform(3.5, 13), m.rng.uniform(0, math.tau)  # none at the flag
        x, z = away * math.cos(way), away * math.sin(way)
        s = m.rng.uniform(0.25, 0.6)
        m.box((s * 1.5, s, s), (x, s * 0.3, z), "brick", turn=tuple(m.rng.uniform(-30, 30, 3)))


# --- What stands about


def objects():
    """All rows of the map's own file."""
    rows = []

    def add(kind, x, z, **more):
        rows.append({"type": kind, "x": round(MIDDLE[0] + x, 2), "z": round(MIDDLE[1] + z, 2), **more})

    def thing(name, x, z, turn=0, **more):
        add("model", x, z, model=name, **({"rot": turn % 360} if turn else {}), **more)

    def area(points, kind):
        flat = [round(v + MIDDLE[i % 2], 2) for i, v in enumerate(v for p in points for v in p)]
        rows.append({"type": "surface_area", "x": flat[0], "z": flat[1], "pts": flat, "art": kind})

    def turned(x, z, degrees):
        """As Model.move turns the northern quarter."""
        a = math.radians(degrees)
        return x * math.cos(a) + z * math.sin(a), z * math.cos(a) - x * math.sin(a)

    for name, (x, z, radius) in PLACES.items():
        when = (
            dict(reset_modus="zeiten", reset_zeiten="12:00, 18:00, 20:00, 22:00")
            if name == "Werkhalle"
            else dict(reset_modus="stunden", reset_stunden=1)
        )
        add("ctf", x, z, id="ctf_" + name.lower(), name=name, radius=radius, fang_sekunden=60, **when)
        add("area", x, z, id="fahne_" + name.lower(), form="kreis", radius=radius)  # for quests
    names = dict(Blau="Blau", Rot="Rot", Gelb="Gelb", Gruen="Grün")
    for team, turn in BASES.items():
        at = lambda x, z: turned(x, z, turn)
        add(
            "area",
            *at(0, -85),
            id="lager_" + team.lower(),
            form="kreis",
            radius=9,
            sicher=True,
            name="Lager " + names[team],
        )
        tone = "#" + "".join(f"{int(c * 255):02x}" for c in TEAM[team])
        for s in (-1, 1):
            thing("Stadt/fahnenmast.glb", *at(s * 13, -70.5), -turn)
            thing("Stadt/fahne.glb", *at(s * 13, -70.5), -turn, color=tone, kollision="keine")
            thing("Stadt/zelt.glb", *at(s * 20, -86), 90 * s - turn)
            thing("Stadt/sandsaecke.glb", *at(s * 9, -62), -turn)
            thing("zeitreise/gebaeude/Crate_Wooden.gltf", *at(s * 11, -88), 10 * s - turn)
            thing("zeitreise/gebaeude/Barrel.gltf", *at(s * 11.5, -86.4))
            add("street_lamp", *at(s * 6, -56), height=5)
            add("street_lamp", *at(s * 11.5, -70.5), height=4)
            add("street_lamp", *at(s * 21, -26), height=5)
            thing("Stadt/holzstapel.glb", *at(s * 31, -52), 40 * s - turn)
        for x, z, r in ((-3, -30, 20), (4, -24, -15), (0, -44, 0)):
            thing("zeitreise/gebaeude/Crate_Wooden.gltf", *at(x, z), r - turn)
        thing("zeitreise/gebaeude/Barrel.gltf", *at(1.1, -44.2))
        add("car", *at(-9, -57) if turn % 180 else at(9, -33), rot=(35 - turn) % 360, color="#6a5d4c")
        for part in ([(-4, -72), (4, -72), (4, -51.5), (-4, -51.5)], [(-5, -48.5), (5, -48.5), (5, -27), (-5, -27)]):
            area([at(*p) for p in part], "asphalt")
    for x, z in ((-17, -6), (17, -6), (-17, 9), (17, 9)):
        add("street_lamp", x, z, height=5)
    for name, (x, z, radius) in PLACES.items():
        if name != "Werkhalle":
            add("street_lamp", x + 7, z + 6.2, height=5)
        if name in ("Erdwall", "Wasserturm"):
            thing("Stadt/sandsaecke.glb", x - 3, z - 4.5, 160)
            thing("Stadt/sandsaecke.glb", x + 4, z + 3.5, -40)
    return rows + wood()


def wood():
    """Trees beyond the wall, so that the world doesn't end there; bushes and a few trees inside."""
    import random

    dice, rows, taken = random.Random(1862), [], []

    def plant(x, z, name, size):
        rows.append(
            {
                "type": "model",
                "x": round(MIDDLE[0] + x, 2),
                "z": round(MIDDLE[1] + z, 2),
                "model": name,
                "rot": dice.randrange(360),
                "size": round(size, 2),
                "veg": True,
            }
        )
        taken.append((x, z))

    while len(rows) < 230:
        x, z = dice.uniform(-118, 118), dice.uniform(-118, 118)
        if max(abs(x), abs(z)) > HALF + 4 and all(math.dist((x, z), t) > 4.5 for t in taken):
            plant(x, z, f"Baum/Tree-0{dice.choice((1, 1, 2, 3))}-{dice.randint(1, 3)}.glb", dice.uniform(0.9, 1.35))
    free = lambda x, z: min(abs(x), abs(z)) > 13 and all(math.dist((x, z), p[:2]) > 21 for p in PLACES.values())
    inside = 0
    while inside < 70:
        x, z = dice.uniform(-88, 88), dice.uniform(-88, 88)
        if (
            not free(x, z)
            or any(math.dist((x, z), t) < 5 for t in taken)
            or min(abs(x), abs(z)) < 32
            and max(abs(x), abs(z)) < 70
        ):
            continue
        if inside % 3 == 0:
            plant(x, z, f"Baum/Tree-02-{dice.randint(1, 3)}.glb", dice.uniform(0.7, 1))
        else:
            plant(x, z, f"Strauch/Bush-0{dice.randint(1, 4)}.glb", dice.uniform(0.8, 1.4))
        inside += 1
    return rows


# --- The pictures

TONES = {
    "brick_wall": (0.6, 0.36, 0.28),
    "concrete": (0.72, 0.72, 0.7),
    "forest": (0.38, 0.43, 0.26),
    "plate": (0.5, 0.52, 0.55),
}


def draw():
    """Where feet have worn the grass away, and the map: the level from above, what is higher lies on top."""
    import kit
    from PIL import Image, ImageDraw, ImageFilter

    left, top, side = PICTURE
    scale, fine = 4, 2  # pixels a metre; drawn finer
    size = int(side * scale)
    spot = lambda x, z: ((x - left) * scale * fine, (z - top) * scale * fine)
    at = lambda x, z: spot(MIDDLE[0] + x, MIDDLE[1] + z)
    new = lambda mode, color: Image.new(mode, (size * fine, size * fine), color)

    worn = new("L", 0)
    pen = ImageDraw.Draw(worn)
    disc = lambda x, z, r, tone: pen.ellipse([*at(x - r, z - r), *at(x + r, z + r)], tone)
    paths = [[(0, -80), (0, 80)], [(-80, 0), (80, 0)]]
    hubs = [p[:2] for n, p in PLACES.items() if n != "Werkhalle"]
    for x, z in hubs:
        paths += [
            [(x, z), (math.copysign(12, x), math.copysign(8, z))],
            [(x, z), (x * 0.2, math.copysign(62, z))],
            [(x, z), (math.copysign(62, x), z * 0.2)],
        ]
    for path in paths:
        pen.line([at(*p) for p in path], 255, int(5 * scale * fine), "curve")
    for x, z in hubs:
        disc(x, z, 13, 255)
    for x, z in ((0, -84), (0, 84), (-84, 0), (84, 0)):
        disc(x, z, 17, 255)
    pen.rectangle([*at(-24, -17), *at(24, 17)], 255)
    worn = worn.filter(ImageFilter.GaussianBlur(2.2 * scale * fine)).resize((size // 2, size // 2))

    picture = new("RGB", (74, 84, 52))
    picture.paste((132, 118, 92), mask=worn.resize(picture.size))
    pen = ImageDraw.Draw(picture)
    for row in objects():
        if row["type"] == "surface_area":
            pen.polygon([spot(*p) for p in zip(row["pts"][::2], row["pts"][1::2])], (92, 92, 94))
    m = kit.Model("x")
    level(m)
    tops = []
    for patch in (p for n in m.nodes for p in n.patches if n.name != "Boden"):
        tone = patch.color or TONES.get(patch.kind) or kit.STUFF[patch.kind][1]
        for face in patch.faces:
            corners = [patch.points[i] for i in face]
            high = max(c[1] for c in corners)
            if 0.3 < high < 6 or patch.kind == "plate" and high > 15:  # without the hall's roof one sees inside
                tops.append(
                    (high, [spot(c[0], c[2]) for c in corners], tuple(int(255 * v * (0.8 + 0.03 * high)) for v in tone))
                )
    for _, corners, tone in sorted(tops, key=lambda t: t[0]):
        pen.polygon(corners, tone)
        pen.line(corners + corners[:1], tone, 3)
    folder = os.path.join(CONTENT, "textures", "zedivavezid")
    os.makedirs(folder, exist_ok=True)
    worn.save(os.path.join(folder, "wege.png"), optimize=True)
    picture.resize((size, size), Image.LANCZOS).quantize(128).save(os.path.join(folder, "minikarte.png"), optimize=True)


if __name__ == "__main__":
    rows = objects()
    with open(os.path.join(CONTENT, "data", "map_objects_zedivavezid.json"), "w") as f:
        f.write('{"objects": [\n' + ",\n".join(json.dumps(r, ensure_ascii=False) for r in rows) + "\n]}\n")
    draw()
    print(len(rows), "objects")
