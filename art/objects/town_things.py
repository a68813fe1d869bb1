"""What stands in gardens, on playgrounds, on the market and in the churchyard."""
import math

import numpy as np

from kit import model
from shapes import triangulate
from street import TOWN, glass, lights_ground


# --- gardens ---


def chair(m, x, z, turn):
    """Slats on thin legs of iron."""
    with m.move((x, 0, z), turn=(0, turn, 0)):
        m.box((0.44, 0.035, 0.42), (0, 0.43, 0), "oak")
        for y in (0.70,) if m.detail else (0.61, 0.79):
            m.box((0.44, 0.36 if m.detail else 0.13, 0.025), (0, y, 0.21 + 0.18 * (y - 0.70)), "oak", turn=(10, 0, 0))
        for a in (-0.2, 0.2):
            m.box((0.028, 0.42, 0.028), (a, 0.21, -0.18), "iron", skip="-y+y")
            m.box((0.028, 0.88, 0.028), (a, 0.44, 0.19), "iron", skip="-y+y")


@model(TOWN + "gartentisch.glb", tris=(450, 245), seed=1)
def garden_table(m):
    m.box((1.5, 0.04, 0.85), (0, 0.72, 0), "oak", bevel=0.01)
    for x in (-0.62, 0.62):
        m.beam((x, 0, -0.30), (x, 0.70, 0.22), 0.05, 0.06, "oak", skip="-z+z")
        m.beam((x, 0, 0.30), (x, 0.70, -0.22), 0.05, 0.06, "oak", skip="-z+z")
    chair(m, -0.35, 0.72, 0)
    chair(m, 0.40, 0.70, 8)
    chair(m, 0.10, -0.74, 176)
    glass(m, (0.11, 0.17, 0.11), (0.12, 0.845, 0))  # a lantern, for those who stay until late
    m.lathe([(0.10, 0.93), (0.02, 1.00), (0, 1.005)], "iron", (0.12, 0, 0), sides=6, caps=False)
    lights_ground(m, 3.0)


@model(TOWN + "cafetisch.glb", tris=(590, 310), seed=2)
def cafe_table(m):
    """Round table, four chairs, a parasol."""
    m.lathe([(0.44, 0.52), (0.42, 0.73), (0, 0.73)], "red_cloth", sides=14, caps=False)
    m.rod((0, 0, 0), (0, 2.35, 0), 0.022, "white_paint", sides=6)
    m.lathe([(0.24, 0), (0.22, 0.05), (0.03, 0.07)], "iron", sides=10)
    for k in range(4):
        a = math.radians(45 + 90 * k)
        chair(m, math.sin(a) * 0.72, math.cos(a) * 0.72, math.degrees(a))
    n = 8
    rim = [(math.cos(2 * math.pi * k / n) * 1.25, 2.12, math.sin(2 * math.pi * k / n) * 1.25) for k in range(n)]
    pts = [(0, 2.45, 0)] + rim
    for k in range(n):
        j = (k + 1) % n
        tone = "red_cloth" if k % 2 else "cloth_white"
        m.add([pts[0], pts[1 + k], pts[1 + j]], [[0, 2, 1], [0, 1, 2]], tone, grain=(0, 1, 0))


@model(TOWN + "trampolin.glb", tris=(330, 150), seed=21)
def trampoline(m):
    m.lathe([(1.38, 0.72), (0, 0.70)], "rubber", sides=18, caps=False)
    m.lathe([(1.72, 0.70), (1.70, 0.76), (1.40, 0.76), (1.38, 0.71)], "blue_paint", sides=18, caps=False)
    for k in range(6):
        a = math.pi * k / 3
        m.rod((math.cos(a) * 1.62, 0, math.sin(a) * 1.62), (math.cos(a) * 1.62, 0.72, math.sin(a) * 1.62), 0.022, "steel", sides=5)


@model(TOWN + "pool.glb", tris=(340, 205), seed=22)
def paddling_pool(m):
    """Of steel sheet, two metres in radius, under its tarpaulin: nobody swims in December."""
    m.lathe([(2.0, 0), (2.0, 0.88), (2.06, 0.90), (2.06, 0.95), (1.96, 0.95)], "car_white", sides=20, caps=False)
    m.lathe([(2.03, 0.93), (1.7, 0.97), (0.9, 0.92), (0, 0.90)], "blue_cloth", sides=20, caps=False)
    for x in (-0.22, 0.22):
        m.rod((x, 0, 2.35), (x, 1.35, 2.12), 0.02, "steel", sides=5)
    for y in (0.3, 0.6, 0.9):
        m.rod((-0.22, y, 2.35 - 0.17 * y), (0.22, y, 2.35 - 0.17 * y), 0.018, "steel", sides=5)


@model(TOWN + "kuebel.glb", tris=(120, 70), seed=3)
def flower_tub(m):
    from trees import Crown

    m.lathe([(0.15, 0), (0.21, 0.30), (0.23, 0.30), (0.23, 0.34), (0.19, 0.34)], "clay", sides=10, caps=False)
    c = Crown(m, (0, 0.48, 0), (0.28, 0.22, 0.28), 3)
    c.cloud((0, 0.46, 0), (0.20, 0.16, 0.20), 12, 0.32, ["flieder"], hollow=0.7, tilt=0.4, lean=1.0)
    c.done(dark=0.7)


@model(TOWN + "grill.glb", tris=(220, 140), seed=4)
def grill(m):
    m.lathe(
        [(0.10, 0.62), (0.24, 0.70), (0.29, 0.84), (0.29, 0.86), (0.24, 0.98), (0.08, 1.06), (0, 1.065)],
        "black_steel",
        sides=14,
        caps=False,
    )
    for k in range(3):
        a = 2 * math.pi * k / 3
        m.rod(
            (math.cos(a) * 0.15, 0.70, math.sin(a) * 0.15),
            (math.cos(a) * 0.30, 0, math.sin(a) * 0.30),
            0.012,
            "steel",
            sides=5,
        )


WASH = dict(  # from the line downwards
    shirt=[(-0.16, 0), (-0.36, -0.10), (-0.33, -0.26), (-0.21, -0.20), (-0.20, -0.66), (0.20, -0.66), (0.21, -0.20), (0.33, -0.26), (0.36, -0.10), (0.16, 0)],
    trousers=[(-0.19, 0), (-0.24, -0.86), (-0.05, -0.86), (0, -0.34), (0.05, -0.86), (0.24, -0.86), (0.19, 0)],
    dress=[(-0.13, 0), (-0.17, -0.34), (-0.38, -0.90), (0.38, -0.90), (0.17, -0.34), (0.13, 0)],
    sock=[(-0.05, 0), (-0.05, -0.20), (-0.14, -0.27), (-0.10, -0.32), (0.05, -0.26), (0.05, 0)],
    towel=[(-0.24, 0), (-0.24, -0.62), (0.24, -0.62), (0.24, 0)],
)


def garment(m, cut, at, along, tone):
    """Hangs from a line that runs that way."""
    flat, tris = triangulate(WASH[cut])
    along = np.array(along, float)
    places = [np.array(at) + u * along + (0, v, 0) for u, v in flat]
    with m.named("Wäsche"):  # the game takes it in
        m.add(places, [list(t) for t in tris] + [list(t)[::-1] for t in tris], "plain", color=tone)


@model(TOWN + "waescheplatz.glb", tris=(330, 230), seed=5)
def washing(m):
    for x in (-1.2, 1.2):
        m.rod((x, 0, 0), (x, 1.9, 0), 0.03, "steel", sides=6)
        m.beam((x, 1.86, -0.5), (x, 1.86, 0.5), 0.04, 0.04, "steel")
    for z in (-0.4, 0, 0.4):
        m.rod((-1.2, 1.88, z), (1.2, 1.88, z), 0.004, "rope", sides=3, caps=False)
    line = [
        (-0.82, -0.4, "shirt", (0.80, 0.22, 0.17)), (-0.10, -0.4, "trousers", (0.20, 0.33, 0.52)), (0.38, -0.4, "sock", (0.93, 0.74, 0.22)), (0.58, -0.4, "sock", (0.25, 0.52, 0.42)), (0.92, -0.4, "towel", (0.94, 0.90, 0.80)),
        (-0.80, 0.4, "dress", (0.93, 0.72, 0.26)), (-0.10, 0.4, "towel", (0.45, 0.68, 0.74)), (0.52, 0.4, "shirt", (0.93, 0.92, 0.88)), (1.0, 0.4, "sock", (0.72, 0.25, 0.30)),
    ]  # fmt: skip
    for x, z, cut, tone in line:
        garment(m, cut, (x, 1.87, z), (1, 0, 0), tone)


@model(TOWN + "holzstapel.glb", tris=(990, 50), seed=6)
def wood_pile(m):
    """Firewood under a small roof."""
    if m.detail:
        m.box((1.9, 1.1, 0.45), (0, 0.6, 0), "oak", skip="-y")
    else:
        for row in range(6):
            for k in range(10):
                x = -0.85 + 0.19 * k + 0.09 * (row % 2)
                m.lathe(
                    [(0.092, -0.21), (0.092, 0.21), (0, 0.215)],
                    "oak",
                    (x, 0.16 + 0.165 * row, 0),
                    turn=(-90, 0, 0),
                    sides=5,
                    caps=False,
                    start=m.rng.uniform(0, 6),
                    tint=m.rng.uniform(0.8, 1.15),
                )
    for x in (-1.0, 1.0):
        m.box((0.07, 1.35, 0.45), (x, 0.675, 0), "grey_wood", skip="-y")
    m.box((2.3, 0.04, 0.75), (0, 1.38, 0), "grey_wood", turn=(8, 0, 0))


@model(TOWN + "sandkiste.glb", tris=(150, 60), seed=7)
def sand_box(m):
    for k in range(4):
        with m.move(turn=(0, 90 * k, 0)):
            m.box((1.5, 0.22, 0.05), (0, 0.11, 0.72), "spruce", bevel=0.008, skip="-y")
    m.box((1.42, 0.205, 1.42), (0, 0.1025, 0), "plain", color=(0.80, 0.71, 0.52), skip="-y-x+x-z+z")
    m.lathe([(0.09, 0), (0.08, 0.02)], "red_paint", (0.3, 0.205, -0.2), sides=8)  # low: children stand on the whole box


# --- playgrounds ---


@model(TOWN + "schaukel.glb", tris=(230, 130), seed=11)
def swing(m):
    for x in (-1.5, 1.5):
        for s in (-1, 1):
            m.rod((x, 0, s * 0.75), (x, 2.2, 0), 0.05, "spruce", sides=6)
    m.rod((-1.6, 2.2, 0), (1.6, 2.2, 0), 0.055, "spruce", sides=7)
    for x, z in ((-0.65, 0.12), (0.65, -0.2)):
        m.box((0.45, 0.03, 0.18), (x, 0.45, z), "red_paint", bevel=0.008)
        for s in (-1, 1):
            m.rod((x + s * 0.21, 0.45, z), (x + s * 0.21, 2.2, 0), 0.007, "steel", sides=3, caps=False)


@model(TOWN + "rutsche.glb", tris=(270, 190), seed=12)
def slide(m):
    path = [(0, 1.6, 0.6), (0, 1.55, 0.3), (0, 0.5, -1.1), (0, 0.32, -1.5), (0, 0.30, -1.9)]
    side = lambda p, x, y: (x, p[1] + y, p[2])
    m.loft(
        [[side(p, x, y) for x, y in ((-0.24, 0.18), (-0.24, 0), (0.24, 0), (0.24, 0.18))] for p in path],
        "steel",
        closed=False,
        caps=False,
    )
    m.loft(
        [[side(p, x, y) for x, y in ((0.25, 0.18), (0.25, -0.01), (-0.25, -0.01), (-0.25, 0.18))] for p in path],
        "red_paint",
        closed=False,
        caps=False,
    )
    m.box((0.7, 0.05, 0.7), (0, 1.56, 0.9), "spruce", bevel=0.01)
    for x in (-0.32, 0.32):
        for z in (0.6, 1.2):
            m.rod((x, 0, z), (x, 2.3 if z > 1 else 1.6, z), 0.045, "spruce", sides=6)
        m.beam((x, 1.6, 1.25), (x, 0, 1.95), 0.05, 0.08, "spruce")
    for k in range(5):
        t = (k + 0.7) / 5.5
        m.rod(
            (-0.32, 1.6 - 1.6 * t, 1.25 + 0.7 * t),
            (0.32, 1.6 - 1.6 * t, 1.25 + 0.7 * t),
            0.02,
            "beech",
            sides=5,
            caps=False,
        )


@model(TOWN + "wippe.glb", tris=(230, 110), seed=13)
def seesaw(m):
    m.beam((-1.5, 0.28, 0), (1.5, 0.78, 0), 0.16, 0.09, "spruce", bevel=0.01)
    m.lathe([(0.16, 0), (0.10, 0.48)], "iron", sides=8)
    for s in (-1, 1):
        y = 0.53 + s * 0.21
        m.box((0.3, 0.04, 0.26), (s * 1.3, y + 0.07, 0), "red_paint", turn=(0, 0, 9.5), bevel=0.01)
        m.tube(
            [(s * 1.05, y, -0.14), (s * 1.05, y + 0.34, -0.14), (s * 1.05, y + 0.34, 0.14), (s * 1.05, y, 0.14)],
            0.014,
            "steel",
            sides=4,
        )


@model(TOWN + "klettergeruest.glb", tris=(480, 200), seed=14)
def climbing_frame(m):
    for x in (-0.9, 0, 0.9):
        for z in (-0.9, 0.9):
            m.rod((x, 0, z), (x, 2.0, z), 0.025, "blue_paint" if x else "red_paint", sides=5, caps=False)
    for y in (0.5, 1.0, 1.5, 2.0):
        for z in (-0.9, 0.9):
            m.rod((-0.9, y, z), (0.9, y, z), 0.02, "steel", sides=4, caps=False)
    for x in (-0.9, -0.45, 0, 0.45, 0.9):
        m.rod((x, 2.0, -0.9), (x, 2.0, 0.9), 0.02, "steel", sides=4, caps=False)


# --- market ---


def stall(m, stripe, goods):
    """Counter towards -z, striped awning; the goods come from the trade."""
    for x in (-1.45, 1.45):
        m.box((0.07, 2.05, 0.07), (x, 1.02, -0.85), "spruce", skip="-y", bevel=0.006)
        m.box((0.07, 2.45, 0.07), (x, 1.22, 0.85), "spruce", skip="-y", bevel=0.006)
        m.beam((x, 2.05, -0.85), (x, 2.45, 0.85), 0.06, 0.06, "spruce")
    n = 9
    for k in range(n):  # awning with a valance
        x0, x1 = -1.65 + 3.3 * k / n, -1.65 + 3.3 * (k + 1) / n
        kind = stripe if k % 2 == 0 else "cloth_white"
        back, front, low = (2.62, 1.05), (2.06, -1.25), (1.84, -1.28)
        pts = [(x, y, z) for y, z in (back, front, low) for x in (x0, x1)]
        m.add(pts, [[0, 1, 3, 2], [2, 3, 5, 4], [2, 3, 1, 0], [4, 5, 3, 2]], kind, grain=(0, 0, 1), crease=30)
    m.panel((-1.45, 0.05, -0.84), (1.45, 0.05, -0.84), (-1.45, 0.80, -0.84), 8, "spruce", both=True)
    m.box((3.0, 0.05, 0.8), (0, 0.85, -0.55), "spruce", bevel=0.008)
    m.box((3.0, 0.04, 0.4), (0, 1.10, 0.55), "grey_wood", bevel=0.008)
    goods(m)


def crates(m, tones, size=0.05):
    """Sloping boxes full of round things."""
    for k, tone in enumerate(tones):
        x = -1.25 + 2.5 * k / (len(tones) - 1)
        with m.move((x, 0.91, -0.58), turn=(-14, 0, 0)):
            m.box((0.46, 0.10, 0.58), (0, 0.05, 0), "spruce", skip="-y+y", tint=0.9)
            if m.detail:
                m.box((0.42, 0.05, 0.54), (0, 0.09, 0), "plain", color=tone, skip="-y")
                continue
            for i in range(4):
                for j in range(5):
                    p = (
                        -0.15 + 0.10 * i + m.rng.uniform(-0.01, 0.01),
                        0.09 + m.rng.uniform(0, 0.02),
                        -0.21 + 0.105 * j,
                    )
                    m.lathe(
                        [(size * 0.75, -size * 0.5), (size, 0), (size * 0.6, size * 0.7), (0, size * 0.85)],
                        "plain",
                        p,
                        sides=5,
                        caps=False,
                        color=tuple(np.clip(np.array(tone) * m.rng.uniform(0.85, 1.12), 0, 1)),
                    )


STALL = dict(tris=(3000, 420))


@model(TOWN + "marktstand_obst.glb", seed=21, **STALL)
def fruit_stall(m):
    stall(
        m,
        "red_cloth",
        lambda m: crates(
            m, [(0.62, 0.16, 0.10), (0.78, 0.44, 0.12), (0.42, 0.52, 0.16), (0.75, 0.62, 0.20), (0.50, 0.22, 0.30)]
        ),
    )


@model(TOWN + "marktstand_kaese.glb", tris=(890, 530), seed=22)
def cheese_stall(m):
    def goods(m):
        for k in range(7):
            x, r = -1.2 + 0.4 * k, 0.13 + 0.04 * (k % 3)
            for i in range(1 + k % 2):
                m.lathe(
                    [(r, 0), (r * 1.04, 0.05), (r, 0.10), (0, 0.10)],
                    "plain",
                    (x, 0.88 + 0.10 * i, -0.60 + 0.1 * (k % 2)),
                    sides=10,
                    caps=False,
                    color=(0.80, 0.66 - 0.05 * (k % 3), 0.34),
                )

    stall(m, "green_cloth", goods)


@model(TOWN + "marktstand_brot.glb", tris=(1200, 520), seed=23)
def bread_stall(m):
    def goods(m):
        for k in range(10):
            x, z = -1.25 + 0.275 * k, -0.70 + 0.26 * (k % 2)
            m.lathe(
                [(0, -0.16), (0.06, -0.12), (0.08, 0), (0.06, 0.12), (0, 0.16)],
                "plain",
                (x, 0.93, z),
                turn=(0, 30 * (k % 3), 90),
                sides=7,
                caps=False,
                color=(0.52 + 0.05 * (k % 3), 0.34, 0.17),
            )
        for k in range(5):
            m.lathe([(0.16, 0), (0.20, 0.16)], "straw", (-1.1 + 0.55 * k, 1.12, 0.55), sides=8, caps=False)

    stall(m, "blue_cloth", goods)


@model(TOWN + "marktstand_fisch.glb", tris=(1400, 420), seed=24)
def fish_stall(m):
    def goods(m):
        m.box((2.7, 0.08, 0.66), (0, 0.90, -0.56), "white_paint", bevel=0.01)
        for k in range(0 if m.detail else 14):
            x, z = -1.22 + 0.19 * k, -0.56 + 0.08 * (-1) ** k
            m.lathe(
                [(0, -0.16), (0.035, -0.08), (0.045, 0.02), (0.01, 0.12), (0.05, 0.17)],
                "steel",
                (x, 0.965, z),
                turn=(90, 8 * (k % 3), 0),
                sides=5,
                caps=False,
                tint=1.1 - 0.25 * (k % 3),
            )

    stall(m, "blue_cloth", goods)


@model(TOWN + "marktstand_blumen.glb", tris=(1500, 560), seed=25)
def flower_stall(m):
    from trees import Crown

    def goods(m):
        c = Crown(m, (0, 1.0, -0.6), (1.6, 0.6, 0.8), 5)
        for k in range(8):
            x, z, y = -1.25 + 0.36 * k, -0.62, 0.88
            if k % 2:
                z, y = -1.05, 0.0
            m.lathe([(0.09, 0), (0.12, 0.24)], "iron" if y else "steel", (x, y, z), sides=8, caps=False)
            c.cloud((x, y + 0.38, z), (0.14, 0.14, 0.14), 7, 0.34, ["flieder", "hasel"], hollow=0.6, tilt=0.5, lean=0.8)
        c.done(dark=0.8, vary=0.2)

    stall(m, "green_cloth", goods)


@model(TOWN + "marktbrunnen.glb", tris=(500, 200), seed=26)
def fountain(m):
    """An eight-sided basin."""
    m.lathe([(3.15, 0), (3.15, 0.12), (2.9, 0.14)], "stone", sides=8, caps=False, start=math.pi / 8, crease=20)
    m.lathe(
        [(2.6, 0.12), (2.55, 0.60), (2.68, 0.62), (2.68, 0.74), (2.30, 0.74), (2.30, 0.45)],
        "stone",
        sides=8,
        caps=False,
        start=math.pi / 8,
        crease=20,
        worn=(2,),
    )
    m.lathe([(2.32, 0.56), (0, 0.56)], "glass_dark", sides=8, caps=False, start=math.pi / 8, color=(0.14, 0.22, 0.24))


@model(TOWN + "brunnenreiher.glb", tris=(650, 250), seed=26)
def fountain_heron(m):
    """Its column, and a heron that looks for frogs."""
    m.lathe(
        [
            (0.50, 0),
            (0.42, 0.9),
            (0.30, 1.0),
            (0.28, 2.0),
            (0.42, 2.12),
            (0.95, 2.30),
            (1.0, 2.38),
            (0.9, 2.38),
            (0.2, 2.26),
        ],
        "stone",
        sides=12,
        caps=False,
        worn=(6,),
    )
    m.lathe([(0.94, 2.35), (0, 2.35)], "glass_dark", sides=12, caps=False, color=(0.14, 0.22, 0.24))
    with m.move((0, 2.3, 0)):
        for s in (-1, 1):
            m.tube([(s * 0.05, 0, 0), (s * 0.06, 0.45, 0.02), (s * 0.05, 0.62, 0)], 0.014, "brass", sides=4, tint=0.7)
        m.tube(
            [
                (0, 0.72, 0.34),
                (0, 0.74, 0.16),
                (0, 0.78, -0.05),
                (0, 0.86, -0.18),
                (0, 1.05, -0.20),
                (0, 1.20, -0.14),
                (0, 1.27, -0.20),
                (0, 1.25, -0.46),
            ],
            [0.01, 0.09, 0.13, 0.08, 0.035, 0.03, 0.045, 0.004],
            "brass",
            sides=7,
            tint=0.7,
        )


# --- churchyard and churches ---


def grave_light(m):
    """Somebody comes by every evening."""
    glass(m, (0.075, 0.13, 0.075), (0.23, 0.19, -0.09), skip="-y")
    m.box((0.085, 0.02, 0.085), (0.23, 0.265, -0.09), "iron")
    lights_ground(m, 1.7, (0.1, 0, -0.5))


@model(TOWN + "grabstein_1.glb", tris=(160, 70), seed=31)
def grave_round(m):
    top = [(0.32 * math.cos(a), 0.62 + 0.30 * math.sin(a)) for a in np.linspace(0, math.pi, 9 if not m.detail else 5)]
    m.slab([(-0.32, 0.1), (0.32, 0.1), *top], 0.14, "stone", bevel=0.015)
    m.box((0.78, 0.12, 0.30), (0, 0.06, 0), "stone", bevel=0.015, skip="-y", tint=0.9)
    grave_light(m)


@model(TOWN + "grabstein_2.glb", tris=(100, 30), seed=32)
def grave_square(m):
    m.box((0.60, 0.80, 0.13), (0, 0.50, 0), "stone", bevel=0.015, tint=0.62)
    m.box((0.74, 0.12, 0.28), (0, 0.06, 0), "stone", bevel=0.015, skip="-y", tint=0.75)


@model(TOWN + "grabstein_3.glb", tris=(160, 70), seed=33)
def grave_cross(m):
    m.box((0.10, 1.05, 0.07), (0, 0.62, 0), "iron", bevel=0.01)
    m.box((0.46, 0.10, 0.07), (0, 0.84, 0), "iron", bevel=0.01)
    m.box((0.50, 0.14, 0.26), (0, 0.07, 0), "stone", bevel=0.015, skip="-y")
    grave_light(m)


def brick_wall(m, a, b, high, thick=0.4, kind="brick_wall"):
    a, b = np.array(a, float), np.array(b, float)
    m.beam((a[0], high / 2, a[1]), (b[0], high / 2, b[1]), thick, high, kind, skip="-y")


def pointed(wide, high, n=7):
    """Outline of a lancet window, its foot in the middle at 0."""
    r = wide * 1.05
    left = [
        (-wide / 2 + r - r * math.cos(a), high - r * 0.86 + r * math.sin(a))
        for a in np.linspace(0, math.acos((r - wide / 2) / r), n)
    ]
    return [(-wide / 2, 0), *left, *[(-x, y) for x, y in left[-2::-1]], (wide / 2, 0)][::-1]


def window(m, x, y, z, turn, wide, high):
    """Dark glass in a light frame, set against the wall."""
    with m.move((x, y, z), turn=(0, turn, 0)):
        outer = [(a * 1.22, b * 1.06 - 0.12) for a, b in pointed(wide, high, 5 if not m.detail else 3)]
        m.slab(outer, 0.10, "plaster", (0, 0, 0.04), back=False)
        m.slab(pointed(wide, high, 5 if not m.detail else 3), 0.12, "glass_dark", (0, 0, 0.05), back=False)
        if not m.detail:
            m.box((0.05, high * 0.86, 0.03), (0, high * 0.42, 0.12), "plaster", skip="-z")


def church_door(m, wide, high):
    """Two leaves of planks in a pointed frame of stone, with a step; they look to +z from a wall at z 0."""
    frame = pointed(wide + 0.5, high + 0.32) + pointed(wide, high)[::-1]
    m.slab(frame, 0.30, "stone", (0, 0, 0.05), back=False)
    m.slab(pointed(wide, high), 0.06, "walnut", (0, 0, 0.02), back=False)
    straight = high * 0.66  # above it the frame leans inwards
    m.box((wide + 0.9, 0.15, 0.8), (0, 0.075, 0.5), "stone", skip="-y-z", bevel=0.02)
    if m.detail:
        return
    m.box((wide, 0.14, 0.10), (0, straight + 0.05, 0.06), "oak_dark", skip="-z", bevel=0.01)
    planks = 8
    for k in range(planks):
        x = (k + 0.5) / planks * wide - wide / 2
        m.box((wide / planks - 0.012, straight, 0.04), (x, straight / 2, 0.06), "oak_dark", skip="-y-z", bevel=0.006)
    for s in (-1, 1):
        for y in (0.35, 0.82):
            m.box((wide * 0.40, 0.06, 0.02), (s * wide * 0.29, straight * y, 0.09), "iron", skip="-z")
        ring = [(0.05 * math.sin(a), 0.05 * math.cos(a), 0.012) for a in np.linspace(0, 2 * math.pi, 9)]
        with m.move((s * 0.13, 1.05, 0.09)):
            m.tube(ring, 0.009, "iron", sides=4, caps=False)


@model(TOWN + "kirche_alt.glb", tris=(1850, 900), seed=41, reach=2.5)
def old_church(m):
    """Nave of red brick, 34 x 14 m, its ridge along x; the tower stands at -x."""
    l, w, h, top = 17.0, 7.0, 9.5, 16.6
    m.box((2 * l, 0.9, 2 * w), (0, 0.45, 0), "stone", skip="-y", bevel=0.05)
    with m.move((0, 0, 0)):
        m.box((2 * l - 0.3, h, 2 * w - 0.3), (0, h / 2, 0), "brick_wall", skip="-y+y")
        for s in (-1, 1):
            x = s * (l - 0.15)
            tri = [(x, h, -w + 0.15), (x, h, w - 0.15), (x, top - 0.2, 0)]
            m.add(tri, [[0, 2, 1] if s > 0 else [0, 1, 2]], "brick_wall")
            eaves, slope = (h - 0.35, s * (w + 0.5)), (top, 0)
            a, b = (-l - 0.3, eaves[0], eaves[1]), (l + 0.3, eaves[0], eaves[1])
            c, d = (l + 0.3, slope[0], 0), (-l - 0.3, slope[0], 0)
            m.add(
                [a, b, c, d], [[0, 1, 2, 3] if s > 0 else [3, 2, 1, 0], [3, 2, 1, 0] if s > 0 else [0, 1, 2, 3]], "roof"
            )
    for s in (-1, 1):
        for k in range(6):
            x = -13.5 + 5.4 * k
            window(m, x, 2.6, s * (w - 0.15), 0 if s > 0 else 180, 1.5, 5.2)
            if k < 5:
                m.box((0.8, 7.6, 1.0), (x + 2.7, 3.8, s * (w + 0.25)), "brick_wall", skip="-y", taper=(1, 0.4))
    for z in (-3.2, 0, 3.2):
        window(m, l - 0.15, 3.0, z, 90, 1.3, 5.4 + (1.2 if z == 0 else 0))
    # porch on the south side
    m.box((3.4, 4.0, 2.2), (-8.1, 2.0, w + 0.9), "brick_wall", skip="-y+y")
    for s in (-1, 1):
        pts = [
            (-8.1 + s * 2.0, 3.8, w + 2.3),
            (-8.1 + s * 2.0, 3.8, w - 0.2),
            (-8.1, 5.7, w - 0.2),
            (-8.1, 5.7, w + 2.3),
        ]
        m.add(pts, [[0, 1, 2, 3] if s > 0 else [3, 2, 1, 0], [3, 2, 1, 0] if s > 0 else [0, 1, 2, 3]], "roof")
    m.add([(-9.8, 4.0, w + 2.0), (-6.4, 4.0, w + 2.0), (-8.1, 5.6, w + 2.0)], [[0, 1, 2]], "brick_wall")
    with m.move((-8.1, 0, w + 2.0)):
        church_door(m, 1.9, 3.0)


@model(TOWN + "kirchturm_alt.glb", tris=(2170, 1040), seed=42, reach=2.5)
def old_tower(m):
    """Square brick tower, clock on four sides, a green spire."""
    w, h = 4.3, 21.0
    m.box((2 * w + 0.5, 1.0, 2 * w + 0.5), (0, 0.5, 0), "stone", skip="-y", bevel=0.06)
    m.box((2 * w, h, 2 * w), (0, h / 2, 0), "brick_wall", skip="-y")
    for y in (7.5, 14.2, h - 0.2):
        m.box((2 * w + 0.3, 0.35, 2 * w + 0.3), (0, y, 0), "plaster", bevel=0.04)
    for k in range(4):
        with m.move(turn=(0, 90 * k, 0)):
            for x in (-1.5, 1.5):
                window(m, x, 15.2, w, 0, 1.4, 3.6)
            window(m, 0, 8.6, w, 0, 0.9, 2.6)
            m.lathe(
                [(1.15, 0), (1.15, 0.12), (0.98, 0.13)], "brass", (0, 12.7, w), turn=(90, 0, 0), sides=20, caps=False
            )
            m.lathe([(1.0, 0.10), (0, 0.10)], "white_paint", (0, 12.7, w), turn=(90, 0, 0), sides=20, caps=False)
            m.box((0.07, 0.78, 0.02), (0.16, 13.02, w + 0.12), "black_steel", turn=(0, 0, -24), skip="-z")
            m.box((0.09, 0.52, 0.02), (-0.20, 12.83, w + 0.12), "black_steel", turn=(0, 0, 60), skip="-z")
    copper = dict(color=(0.40, 0.53, 0.46))
    m.lathe(
        [(w * 1.47, h - 0.1), (w * 0.86, h + 2.6), (0.16, h + 15.5), (0, h + 15.6)],
        "metal_plain",
        sides=4,
        start=math.pi / 4,
        caps=False,
        crease=15,
        **copper
    )
    m.rod((0, h + 15.3, 0), (0, h + 17.2, 0), 0.05, "brass", sides=5)
    m.lathe([(0, -0.2), (0.2, 0), (0, 0.2)], "brass", (0, h + 16.0, 0), sides=8, caps=False)
    with m.move((0, 0, w + 0.25)):  # before the plinth
        church_door(m, 2.2, 3.8)


@model(TOWN + "glockenturm.glb", tris=(430, 210), seed=43, reach=1.5)
def bell_frame(m):
    """Bell tower of a church from the sixties: four concrete blades and a bell."""
    for k in range(4):
        with m.move(turn=(0, 90 * k, 0)):
            m.box((0.45, 13.6, 1.0), (1.5, 6.8, 1.35), "concrete", bevel=0.03, skip="-y", taper=(1, 0.8))
    for y in (8.6, 13.2):
        m.box((3.9, 0.45, 3.9), (0, y, 0), "concrete", bevel=0.03)
    m.lathe(
        [(0.78, 9.6), (0.70, 9.75), (0.48, 10.3), (0.40, 10.75), (0.20, 10.95), (0, 10.98)],
        "brass",
        sides=16,
        caps=False,
        tint=0.8,
    )
    m.beam((-1.5, 11.1, 0), (1.5, 11.1, 0), 0.16, 0.2, "oak_dark")
    m.lathe(
        [(2.75, 13.4), (0.1, 16.2), (0, 16.2)],
        "metal_plain",
        sides=4,
        start=math.pi / 4,
        caps=False,
        crease=15,
        color=(0.32, 0.34, 0.37),
    )
    m.rod((0, 16.1, 0), (0, 17.6, 0), 0.04, "steel", sides=5)
    m.beam((-0.4, 17.1, 0), (0.4, 17.1, 0), 0.05, 0.05, "steel")
