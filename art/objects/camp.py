"""Camps of the factions: what is white here gets the faction's colour in the game. And carts and barriers of the old town."""
import math

import numpy as np

from kit import model

TOWN, OLD = "objects/Stadt/", "objects/zeitreise/"


@model(TOWN + "pavillon.glb", tris=(420, 220), seed=1)
def pavilion(m):
    """Four posts and a pointed roof, 4 m square, open to all sides."""
    h, eaves, top = 2.0, 2.15, 3.25
    for x in (-h, h):
        for z in (-h, h):
            m.rod((x, 0, z), (x, eaves, z), 0.035, "white_paint", sides=6)
            m.box((0.20, 0.02, 0.20), (x, 0.01, z), "white_paint", skip="-y")
    corners = [(-h - 0.1, -h - 0.1), (h + 0.1, -h - 0.1), (h + 0.1, h + 0.1), (-h - 0.1, h + 0.1)]
    for k in range(4):
        (ax, az), (bx, bz) = corners[k], corners[(k + 1) % 4]
        mx, mz = (ax + bx) * 0.26, (az + bz) * 0.26  # the cloth hangs a little
        a, b, c, d = (ax, eaves, az), (bx, eaves, bz), (0, top, 0), (mx, (eaves + top) / 2 - 0.10, mz)
        for f, tint in (([0, 1, 3], 0.92), ([1, 2, 3], 1.0), ([2, 0, 3], 1.0)):
            m.add([a, b, c, d], [f[::-1], f], "canvas", crease=10, tint=tint)
        for foot in (a, (mx * 2, eaves - 0.02, mz * 2)):  # its frame
            m.rod(np.array(foot) - (0, 0.05, 0), (0, top - 0.14, 0), 0.014, "white_paint", sides=3, caps=False, tint=0.8)
        n = 8 if not m.detail else 1
        for i in range(n):  # scalloped edge
            p = [np.array(a) + (np.array(b) - a) * t / n for t in (i, i + 1)]
            low = [q - (0, 0.26, 0) for q in p]
            middle = (low[0] + low[1]) / 2 - (0, 0.07, 0)
            m.add([p[0], p[1], low[1], middle, low[0]], [[0, 1, 2, 3, 4], [4, 3, 2, 1, 0]], "canvas", tint=0.88)
    m.lathe([(0.05, top - 0.04), (0.03, top + 0.10), (0, top + 0.16)], "white_paint", sides=8)


@model(TOWN + "fahnenmast.glb", tris=(120, 60), seed=2)
def flag_pole(m):
    m.lathe([(0.16, 0), (0.14, 0.18), (0.05, 0.22)], "stone", sides=8)
    m.lathe([(0.045, 0.2), (0.030, 6.4)], "white_paint", sides=8, caps=False)
    m.lathe([(0, 6.36), (0.06, 6.44), (0, 6.52)], "brass", sides=8)


@model(TOWN + "fahne.glb", tris=(140, 60), seed=3, reach=0.3)
def flag(m):
    """Hangs in a light wind, on the pole's +x side."""
    n = 9 if not m.detail else 4
    rows = []
    for y, slack in ((6.25, 0.0), (5.55, 0.10), (4.85, 0.22)):
        row = []
        for i in range(n + 1):
            t = i / n
            row.append((0.035 + 1.75 * t, y - 0.16 * t - slack * t, 0.13 * math.sin(5.4 * t + slack * 3) * t**0.5))
        rows.append(row)
    pts = [p for row in rows for p in row]
    faces = []
    for r in range(2):
        for i in range(n):
            a = r * (n + 1) + i
            faces += [[a, a + n + 1, a + n + 2, a + 1], [a, a + 1, a + n + 2, a + n + 1]]
    m.add(pts, faces, "canvas", crease=80)


@model(TOWN + "sandsaecke.glb", tris=(1240, 250), seed=4)
def sand_bags(m):
    """A curved wall one can kneel behind, seen from -z; 2.8 m long, 0.95 m high."""
    radius, rows, long = 2.6, 5, 0.58
    for row in range(rows):
        n = 5 - row % 2  # each lies on the joint of two others
        for k in range(n):
            a = (k - (n - 1) / 2) * long / radius
            x, z = math.sin(a) * radius, radius - math.cos(a) * radius
            tone = m.rng.uniform(0.52, 0.74)
            turn = (m.rng.uniform(-3, 3), m.rng.uniform(-4, 4) - math.degrees(a), m.rng.uniform(-2, 2))
            with m.move((x, 0.178 * row + 0.09, z + m.rng.uniform(-0.015, 0.015)), turn=turn):
                if m.detail:
                    m.box((long, 0.19, 0.34), (0, 0, 0), "linen", skip="-y", tint=tone)
                    continue
                # Filled in the middle, flat where it was sewn up. Only the highest are round on top: on a shoulder
                # that looks up there would be snow between the rows.
                is_top = row == rows - 1
                side, shoulder = (0, 0.72) if is_top else (-0.1, 0.82)
                outline = ((1, side), (shoulder, 0.85), (0, 1), (-shoulder, 0.85), (-1, side), (-0.72, -0.8), (0.72, -0.8))
                ring = lambda x, high, deep: [(x, high * s, deep * c) for c, s in outline]
                end = (0.03, 0.135) if is_top else (0.078, 0.15)
                sections = ((-0.31, *end), (-0.2, 0.098, 0.175), (0.2, 0.098, 0.175), (0.31, *end))
                m.loft([ring(*one) for one in sections], "linen", crease=75 if is_top else 57, tint=tone)


@model(TOWN + "zelt.glb", tris=(170, 140), seed=5)
def tent(m):
    """A ridge tent for two, its entrance at -z."""
    w, d, top = 1.15, 1.45, 1.55
    for s in (-1, 1):
        for z0, z1 in ((-d, 0), (0, d)):
            sag = 0.05
            a, b = (s * w, 0.02, z0), (s * w, 0.02, z1)
            c, e = (0, top - (sag if z1 == 0 else 0), z1), (0, top - (sag if z0 == 0 else 0), z0)
            mid = (s * (w / 2 - 0.05), top / 2 - 0.05, (z0 + z1) / 2)
            for f in ([0, 1, 4], [1, 2, 4], [2, 3, 4], [3, 0, 4]):
                m.add([a, b, c, e, mid], [f, f[::-1]], "olive", crease=60)
    m.add([(-w, 0.02, d), (w, 0.02, d), (0, top, d)], [[0, 1, 2], [2, 1, 0]], "olive", tint=0.9)
    for s in (-1, 1):  # the open flaps
        m.add(
            [(s * w, 0.02, -d), (s * 0.62, 0.02, -d - 0.35), (0, top, -d)], [[0, 1, 2], [2, 1, 0]], "olive", tint=0.85
        )
        m.rod((0, 0, s * (d + 0.02)), (0, top + 0.10, s * (d + 0.02)), 0.018, "oak", sides=5)
        for z in (-d, 0, d):
            m.rod((s * w, 0.05, z), (s * (w + 0.45), 0.0, z), 0.006, "rope", sides=4, caps=False)
    m.box((2 * w - 0.1, 0.05, 2 * d - 0.1), (0, 0.03, 0), "tan", skip="-y", tint=0.6)
    m.box((0.62, 0.10, 1.8), (-0.45, 0.10, 0.2), "blue_cloth", bevel=0.04, skip="-y")


@model(TOWN + "infotafel.glb", tris=(370, 140), seed=6)
def notice_board(m):
    """Notices of the camp, read from -z."""
    for x in (-0.95, 0.95):
        m.box((0.11, 2.25, 0.11), (x, 1.125, 0), "oak", skip="-y", bevel=0.01)
    m.panel((0.90, 0.85, -0.02), (-0.90, 0.85, -0.02), (0.90, 1.95, -0.02), 5, "spruce")
    m.panel((-0.90, 0.85, 0.03), (0.90, 0.85, 0.03), (-0.90, 1.95, 0.03), 5, "oak_dark")
    for s in (-1, 1):
        m.panel((s * 1.2, 2.12, s * 0.42), (-s * 1.2, 2.12, s * 0.42), (s * 1.2, 2.42, 0), 3, "grey_wood", both=True)
    papers = [(-0.58, 1.50, 0.42, 0.58, (0.72, 0.80, 0.66)), (-0.10, 1.62, 0.30, 0.42, (0.94, 0.92, 0.84)), (0.28, 1.45, 0.30, 0.40, (0.95, 0.86, 0.55)),
              (0.62, 1.66, 0.24, 0.34, (0.94, 0.92, 0.84)), (-0.08, 1.12, 0.36, 0.26, (0.90, 0.72, 0.66)), (0.58, 1.16, 0.30, 0.42, (0.94, 0.92, 0.84))]  # fmt: skip
    for x, y, w, h, color in papers:
        m.box((w, h, 0.006), (-x, y, -0.030), "plain", turn=(0, 0, m.rng.uniform(-3, 3)), skip="+z", color=color)
        if not m.detail:
            for k in range(3):
                m.box(
                    (w * 0.7, 0.018, 0.002),
                    (-x, y + h * 0.28 - 0.07 * k, -0.034),
                    "plain",
                    skip="+z",
                    color=(0.25, 0.24, 0.26),
                )


@model(OLD + "dinge/Lagerfeuer.gltf", tris=(520, 260), seed=7)
def camp_fire(m):
    for k in range(9):
        a = k * 2 * math.pi / 9
        with m.move((0.52 * math.cos(a), 0.07, 0.52 * math.sin(a)), turn=(0, 40 * k, 0)):
            m.box((0.24, 0.20, 0.19), (0, 0, 0), "stone", bevel=0.05, tint=m.rng.uniform(0.65, 0.95))
    m.lathe([(0.45, 0.02), (0, 0.05)], "plain", sides=10, caps=False, color=(0.10, 0.09, 0.085))
    for k in range(6):
        a = k * math.pi / 3 + 0.3
        foot, tip = (0.34 * math.cos(a), 0.05, 0.34 * math.sin(a)), (-0.05 * math.cos(a), 0.44, -0.05 * math.sin(a))
        m.rod(foot, tip, 0.042, "oak_dark", sides=6, tint=0.55)


def spoked_wheel(m, x, y, z, r, spokes=10):
    with m.move((x, y, z), turn=(0, 0, 90)):
        n = 20
        m.lathe(
            [(r - 0.07, -0.035), (r, -0.035), (r, 0.035), (r - 0.07, 0.035), (r - 0.07, -0.035)],
            "oak",
            sides=n,
            caps=False,
            crease=30,
            grain=(0, 0, 1),
        )
        m.lathe([(r + 0.004, -0.032), (r + 0.010, 0), (r + 0.004, 0.032)], "iron", sides=n, caps=False)
        m.lathe([(0.06, -0.13), (0.09, -0.07), (0.09, 0.07), (0.06, 0.13)], "oak_dark", sides=9, crease=40)
        for k in range(spokes if not m.detail else spokes // 2):
            a = 2 * math.pi * k / spokes * (1 if not m.detail else 2)
            m.beam(
                (0.07 * math.cos(a), 0, 0.07 * math.sin(a)),
                ((r - 0.05) * math.cos(a), 0, (r - 0.05) * math.sin(a)),
                0.035,
                0.045,
                "oak",
                skip="-z+z",
                up=(0, 1, 0),
            )


@model(OLD + "gebaeude/Prop_Wagon.gltf", tris=(1500, 700), seed=8)
def wagon(m):
    """A farm waggon; its shafts point towards -z."""
    for x in (-0.78, 0.78):
        spoked_wheel(m, x, 0.42, -0.85, 0.42)
        spoked_wheel(m, x, 0.52, 0.95, 0.52, 12)
    for z, y in ((-0.85, 0.42), (0.95, 0.52)):
        m.beam((-0.74, y, z), (0.74, y, z), 0.09, 0.09, "oak_dark")
        m.beam((-0.40, 0.64, z), (0.40, 0.64, z), 0.12, 0.14, "oak")
    for x in (-0.42, 0.42):
        m.beam((x, 0.73, -1.45), (x, 0.73, 1.55), 0.09, 0.10, "oak")
    for k in range(6):
        m.box((0.178, 0.03, 3.0), (-0.45 + 0.18 * k, 0.80, 0.05), "grey_wood", bevel=0.004)
    for s in (-1, 1):
        for k in range(3):
            lean = 0.55 + 0.06 * k
            m.beam((s * lean, 0.90 + 0.15 * k, -1.45), (s * lean, 0.90 + 0.15 * k, 1.55), 0.025, 0.125, "grey_wood")
        for z in (-1.3, 0.05, 1.4):
            m.beam((s * 0.54, 0.72, z), (s * 0.72, 1.32, z), 0.05, 0.06, "oak", skip="-z")
        m.beam((s * 0.34, 0.62, -0.85), (s * 0.42, 0.70, -3.1), 0.06, 0.07, "oak", bevel=0.008)
    for z in (-1.44, 1.54):
        m.panel((0.53, 0.83, z), (-0.53, 0.83, z), (0.60, 1.20, z), 3, "grey_wood", both=True)


@model(OLD + "gebaeude/Stall_Cart_Empty.gltf", tris=(1500, 720), seed=9)
def stall_cart(m):
    """A hawker's cart with an awning, customers at -z."""
    for x in (-0.98, 0.98):
        spoked_wheel(m, x, 0.46, 0.10, 0.46)
    m.beam((-0.95, 0.46, 0.10), (0.95, 0.46, 0.10), 0.07, 0.07, "oak_dark")
    for x in (-0.86, 0.86):
        m.beam((x, 0.70, -0.55), (x, 0.70, 0.60), 0.07, 0.09, "oak")
        m.beam((x, 0.02, -0.50), (x, 0.68, -0.50), 0.07, 0.07, "oak", skip="-z", up=(0, 0, 1))
        for z, y in ((-0.52, 2.15), (0.56, 1.95)):
            m.box((0.06, y - 0.7, 0.06), (x, 0.7 + (y - 0.7) / 2, z), "oak", bevel=0.006)
    m.panel((-0.94, 0.76, 0.62), (0.94, 0.76, 0.62), (-0.94, 0.76, -0.60), 6, "spruce", both=True)
    for z in (-0.60, 0.62):
        m.panel(
            (0.94 * (1 if z < 0 else -1), 0.76, z),
            (-0.94 * (1 if z < 0 else -1), 0.76, z),
            (0.94 * (1 if z < 0 else -1), 1.00, z),
            2,
            "spruce",
            both=True,
        )
    for s in (-1, 1):
        m.panel((s * 0.94, 0.76, s * 0.6), (s * 0.94, 0.76, -s * 0.6), (s * 0.94, 1.0, s * 0.6), 2, "spruce", both=True)
    n = 8
    for k in range(n):
        a, b = -1.1 + 2.2 * k / n, -1.1 + 2.2 * (k + 1) / n
        kind = "green_cloth" if k % 2 else "linen"
        for c in (
            [(b, 2.10, -0.85), (a, 2.10, -0.85), (a, 1.98, 0.72), (b, 1.98, 0.72)],
            [(b, 1.94, -0.87), (a, 1.94, -0.87), (a, 2.10, -0.85), (b, 2.10, -0.85)],
        ):
            m.card(*c, kind, uv=None, grain=(0, 0, 1))
            m.card(*c[::-1], kind, uv=None, grain=(0, 0, 1))


COAT = [(-0.05, 0), (0.05, 0), (0.20, -0.05), (0.28, -0.46), (0.20, -0.48), (0.155, -0.20), (0.17, -0.76)]
COAT += [(-x, y) for x, y in COAT[:1:-1]]


@model(TOWN + "troedelkarren.glb", tris=(3700, 1450), seed=13)
def junk_cart(m):
    """The same cart with what others no longer wanted: clothes on a rail, and a counter full of things."""
    stall_cart(m)
    m.rod((-0.86, 1.84, 0.42), (0.86, 1.84, 0.42), 0.012, "steel", sides=5)
    for k, color in enumerate([(0.66, 0.56, 0.40), (0.28, 0.33, 0.22), (0.50, 0.16, 0.15), (0.20, 0.28, 0.42), (0.62, 0.60, 0.55)]):
        with m.move((-0.68 + 0.34 * k, 1.79, 0.42), turn=(0, m.rng.uniform(-28, 28), 0)):
            m.slab(COAT, 0.055, "linen", bevel=0.012, color=color)
            if not m.detail:
                m.tube([(0, -0.01, 0), (0, 0.05, 0), (0.02, 0.06, 0)], 0.004, "steel", sides=3)
    deck = 0.775
    for x, z, colors in ((-0.72, -0.36, "rgb"), (-0.70, 0.05, "bwt"), (0.28, 0.10, "tgr")):  # folded and stacked
        for k, c in enumerate(colors * 2):
            tone = dict(r=(0.55, 0.20, 0.17), g=(0.27, 0.36, 0.25), b=(0.22, 0.31, 0.45), w=(0.86, 0.83, 0.76), t=(0.63, 0.53, 0.38))[c]
            m.box((0.30, 0.048, 0.24), (x, deck + 0.03 + 0.05 * k, z), "linen", (0, m.rng.uniform(-9, 9), 0), bevel=0.012, color=tone)
    with m.move((-0.30, deck, -0.30), turn=(0, 14, 0)):  # a case, half open
        m.box((0.42, 0.13, 0.28), (0, 0.065, 0), "leather", bevel=0.01)
        m.box((0.42, 0.28, 0.05), (0, 0.24, 0.155), "leather", (14, 0, 0), bevel=0.01)
        for k in range(0 if m.detail else 4):  # spectacles
            for s in (-1, 1):
                m.lathe([(0.026, 0), (0.020, 0.005), (0.020, 0)], "brass", (-0.14 + 0.095 * k + 0.028 * s, 0.132, -0.04), sides=9, caps=False)
    with m.move((0.16, deck, -0.38), turn=(0, -12, 0)):  # an alarm clock
        m.lathe([(0.075, -0.03), (0.08, 0), (0.075, 0.03)], "red_paint", (0, 0.10, 0), turn=(90, 0, 0), sides=14)
        m.lathe([(0.066, 0), (0, 0.001)], "white_paint", (0, 0.10, -0.031), turn=(-90, 0, 0), sides=14, caps=False)
        m.box((0.006, 0.045, 0.003), (0.0, 0.118, -0.034), "black_steel")
        m.box((0.035, 0.006, 0.003), (0.014, 0.10, -0.034), "black_steel")
        for s in (-1, 1):
            m.lathe([(0.034, 0), (0.022, 0.022), (0, 0.028)], "brass", (s * 0.042, 0.178, 0), turn=(0, 0, -24 * s), sides=9)
    with m.move((0.46, deck, -0.34)):  # a lamp without a plug
        m.lathe([(0.07, 0), (0.05, 0.02), (0.016, 0.05), (0.030, 0.12), (0.012, 0.20), (0.012, 0.26)], "brass", sides=10)
        m.lathe([(0.135, 0.24), (0.07, 0.40)], "linen", sides=12, caps=False, color=(0.80, 0.66, 0.40))
        m.lathe([(0.066, 0.40), (0.131, 0.24)], "linen", sides=12, caps=False, color=(0.80, 0.66, 0.40))
    with m.move((0.76, deck, -0.34), turn=(0, 30, 0)):  # a teapot
        m.lathe([(0.05, 0), (0.095, 0.05), (0.09, 0.11), (0.045, 0.15), (0.012, 0.165), (0.014, 0.185), (0, 0.19)], "blue_paint", sides=12)
        m.tube([(0.08, 0.06, 0), (0.14, 0.09, 0), (0.16, 0.15, 0)], [0.022, 0.014, 0.011], "blue_paint", sides=6)
        m.tube([(-0.07, 0.12, 0), (-0.14, 0.11, 0), (-0.13, 0.05, 0), (-0.08, 0.04, 0)], 0.009, "blue_paint", sides=5)
    for k, color in enumerate([(0.42, 0.14, 0.12), (0.16, 0.26, 0.22), (0.50, 0.42, 0.26), (0.18, 0.22, 0.36), (0.36, 0.24, 0.17)]):
        m.box((0.035 + 0.01 * (k % 3), 0.22 + 0.02 * (k % 2), 0.16), (0.66 + 0.05 * k, deck + 0.11 + 0.01 * (k % 2), 0.14), "plain", bevel=0.003, color=color)


@model(OLD + "Barriere.glb", tris=(410, 140), seed=10)
def barrier(m):
    """Planks between three posts, 2.4 m long, chest-high."""
    for x in (-1.12, 0, 1.12):
        m.box((0.10, 1.30, 0.10), (x, 0.65, 0.05), "oak", skip="-y", bevel=0.01)
        m.beam((x, 0.02, 0.62), (x, 0.86, 0.09), 0.07, 0.08, "oak", skip="-z+z")
    for k in range(6):
        m.box(
            (2.44, 0.185, 0.032),
            (m.rng.uniform(-0.02, 0.02), 0.14 + 0.195 * k, -0.018),
            "grey_wood",
            turn=(0, 0, m.rng.uniform(-0.6, 0.6)),
            bevel=0.005,
        )


@model(OLD + "gebaeude/Torch_Metal.gltf", tris=(340, 130), seed=11)
def torch(m):
    """A pole in the ground with an iron basket, in which the flame burns."""
    for k in range(0 if m.detail else 4):  # wedges that keep it upright
        with m.move(turn=(0, 90 * k + 20, 0)):
            m.beam((0, 0.0, 0.15), (0, 0.26, 0.03), 0.05, 0.05, "oak", skip="-z")
    m.rod((0, 0, 0), (0.015, 1.50, 0.01), (0.042, 0.030), "oak_dark", sides=7)
    for y in (0.62, 1.34):
        m.lathe([(0.046, y), (0.046, y + 0.05)], "iron", (0.01, 0, 0.006), sides=8)
    with m.move((0.015, 0, 0.01)):
        m.lathe([(0.030, 1.44), (0.085, 1.52), (0.088, 1.56), (0.06, 1.56)], "iron", sides=9, crease=30)
        for k in range(0 if m.detail else 6):
            with m.move(turn=(0, 60 * k, 0)):
                m.tube([(0, 1.54, 0.083), (0, 1.65, 0.105), (0, 1.72, 0.098)], 0.007, "iron", sides=4)
        m.lathe([(0.070, 1.55), (0.055, 1.66), (0, 1.69)], "plain", sides=8, caps=False, color=(0.09, 0.08, 0.07))


@model(OLD + "dinge/Traenke.gltf", tris=(200, 90), seed=12)
def trough(m):
    m.box((1.9, 0.08, 0.62), (0, 0.20, 0), "oak_dark", bevel=0.01)
    for s in (-1, 1):
        m.box((1.9, 0.34, 0.05), (0, 0.40, s * 0.30), "oak", bevel=0.01)
        m.box((0.06, 0.34, 0.56), (s * 0.90, 0.40, 0), "oak", bevel=0.01)
        m.box((0.12, 0.17, 0.70), (s * 0.65, 0.085, 0), "oak_dark", skip="-y", bevel=0.01)
    m.box((1.76, 0.01, 0.55), (0, 0.47, 0), "glass_dark", skip="-y")


@model(OLD + "gebaeude/Well.gltf", tris=(2000, 760), seed=1)
def well(m):
    import village

    village.well(m)
