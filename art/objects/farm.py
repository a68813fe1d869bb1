"""The farm and the square of 1862: barn, shed, clock tower, gate, cattle, fields, what a photographer brings. Fronts towards -z.

Collision leaves out the meshes whose names begin with "Roof". Lamps go where a model has empties named "LICHT_...".
"""
import math
from contextlib import contextmanager

import numpy as np

import house
from flesh import Skin
from kit import model

OLD = "objects/zeitreise/"
HOUSE, THINGS, BEASTS = OLD + "gebaeude/", OLD + "dinge/", OLD + "tiere/"


@contextmanager
def instead(m, **looks):
    """What is built inside of one kind comes out as another, or in another colour."""
    add = m.add

    def changed(points, faces, kind, *rest, **more):
        look = looks.get(kind, kind)
        if isinstance(look, tuple):
            more["color"], look = look, kind
        add(points, faces, look, *rest, **more)

    m.add = changed
    yield
    del m.add


@model(HOUSE + "Haus_Aussen_2.gltf", tris=(2600, 700), seed=14, reach=1.1)
def house_ochre(m):
    with instead(m, plaster=(0.86, 0.72, 0.48), green_paint="red_paint", roof=(0.62, 0.60, 0.60)):
        house.outer(m)


@model(HOUSE + "Haus_Aussen_3.gltf", tris=(2600, 700), seed=24, reach=1.1)
def house_brick(m):
    with instead(m, plaster="brick_wall", green_paint="blue_paint", roof=(0.80, 0.74, 0.66)):
        house.outer(m)


def boards(m, a, b, top, holes=(), step=0.28, kind="grey_wood"):
    """An upright wall of boards from a to b (x, z), seen from both sides. top: its height at each share of the length.
    holes: from, to, bottom, height, in metres along."""
    a, b = np.array(a, float), np.array(b, float)
    long = np.linalg.norm(b - a)
    n = max(1, round(long / (step if not m.detail else step * 3)))
    pts, faces, board = [], [], []
    for k in range(n):
        x0, x1 = long * k / n, long * (k + 1) / n
        mid, spans = (x0 + x1) / 2, [(0, None)]
        for h0, h1, low, high in holes:
            if h0 < mid < h1:
                spans = ([(0, low)] if low > 0 else []) + [(low + high, None)]
        for low, high in spans:
            ends = [high if high is not None else top(x / long) for x in (x0, x1)]
            i = len(pts)
            for x, y in ((x0, low), (x1, low), (x1, ends[1]), (x0, ends[0])):
                p = a + (b - a) * x / long
                pts.append((p[0], y, p[1]))
            faces += [[i, i + 1, i + 2, i + 3], [i + 3, i + 2, i + 1, i]]
            board += [k, k]
    m.add(pts, faces, kind, grain=(0, 1, 0), boards=board, crease=10)


def shell(m, wide, deep, eaves, rise, front=(), back=(), left=(), right=(), kind="grey_wood", post="oak_dark"):
    """Four walls of boards between posts, the gables to the left and right."""
    x, z = wide / 2, deep / 2
    flat, gable = lambda s: eaves, lambda s: eaves + rise * (1 - abs(2 * s - 1))
    boards(m, (-x, -z), (x, -z), flat, front, kind=kind)
    boards(m, (-x, z), (x, z), flat, back, kind=kind)
    boards(m, (-x, -z), (-x, z), gable, left, kind=kind)
    boards(m, (x, -z), (x, z), gable, right, kind=kind)
    for holes, side in ((front, -z), (back, z)):
        for at in {-x, x} | {h - x for hole in holes for h in hole[:2]}:
            m.box((0.2, eaves, 0.2), (at, eaves / 2, side), post, skip="-y", bevel=0.015)
        m.beam((-x, eaves - 0.1, side), (x, eaves - 0.1, side), 0.22, 0.2, post)
        for h0, h1, low, high in holes:
            m.beam((h0 - x, low + high, side), (h1 - x, low + high, side), 0.24, 0.18, post)
    for side in (-x, x):
        m.beam((side, eaves - 0.1, -z), (side, eaves - 0.1, z), 0.22, 0.2, post)


def gabled_roof(m, wide, deep, eaves, rise, kind, over=0.5, under="spruce"):
    x, z = wide / 2 + over, deep / 2 + over
    low, ridge = eaves - rise * over / (deep / 2), eaves + rise
    with m.part("Roof_Dach"):
        n = 1 if m.detail else 3
        for s in (-1, 1):
            for k in range(n):  # an old roof sags between its rafters
                x0, x1 = -x + 2 * x * k / n, -x + 2 * x * (k + 1) / n
                y = [0.05 * math.sin(math.pi * v) for v in (k / n, (k + 1) / n)]
                c = [(x0, low + 0.14 - y[0] / 2, s * z), (x1, low + 0.14 - y[1] / 2, s * z), (x1, ridge + 0.14 - y[1], 0), (x0, ridge + 0.14 - y[0], 0)]  # fmt: skip
                c = c if s > 0 else c[::-1]
                if kind == "roof":
                    m.card(*c, kind, uv=None)
                else:  # boards lie along the ridge
                    m.panel(c[0], c[1], c[3], 7, kind)
            c = [(-x, low, s * z), (x, low, s * z), (x, ridge, 0), (-x, ridge, 0)]
            c = c[::-1] if s > 0 else c
            m.card(*c, under, uv=None, grain=(1, 0, 0))
            for e in (-1, 1):
                m.beam((e * x, low + 0.05, s * z), (e * x, ridge + 0.05, 0), 0.05, 0.24, "oak_dark", skip="-z+z")
            m.beam((-x, low + 0.06, s * z), (x, low + 0.06, s * z), 0.05, 0.16, "oak_dark")
        m.tube([(-x, ridge + 0.13, 0), (x, ridge + 0.13, 0)], 0.12, kind if kind != "roof" else "clay", sides=6)


def lining(m, wide, deep, eaves, rise):
    """Boards right under a roof: rain and snow would fall through the roof itself, which is no collision."""
    for s in (-1, 1):
        low, high = eaves - 0.04, eaves + rise - 0.04
        c = [(-wide / 2, low, s * deep / 2), (wide / 2, low, s * deep / 2), (wide / 2, high, 0), (-wide / 2, high, 0)]
        for side in (c, c[::-1]):
            m.card(*side, "spruce", uv=None, grain=(1, 0, 0))


def gate_leaf(m, at, wide, high, turn):
    with m.move(at, turn=(0, turn, 0)):
        boards(m, (0, 0), (wide, 0), lambda s: high, step=0.25, kind="spruce")
        for s in (-1, 1):
            for y in (0.4, high - 0.4):
                m.beam((0, y, s * 0.035), (wide, y, s * 0.035), 0.05, 0.14, "oak_dark")
            m.beam((0.05, 0.45, s * 0.03), (wide - 0.05, high - 0.45, s * 0.03), 0.04, 0.12, "oak_dark")


BARN = dict(wide=11, deep=7.5, eaves=3.6, rise=3.4)


@model(HOUSE + "Scheune_Aussen_1.gltf", tris=(2400, 760), seed=31, reach=1.4)
def barn(m):
    """One drives a wagon in at the front and out at the back."""
    m.box((11.4, 0.3, 7.9), (0, 0, 0), "floor", skip="-y", tint=0.8)
    gate = [(3.9, 7.1, 0, 3.0)]
    shell(m, **BARN, front=gate, back=gate, left=[(3.1, 4.4, 4.1, 1.2)], right=[(3.1, 4.4, 4.1, 1.2)])
    gabled_roof(m, **BARN, kind="roof")
    for s in (-1, 1):
        gate_leaf(m, (s * 1.6, 0.17, -3.83), 1.55, 2.8, 14 if s > 0 else 166)
    with m.part("Roof_Kran"):  # sacks go up here
        m.beam((-5.4, 6.2, 0), (-7.0, 6.2, 0), 0.16, 0.2, "oak_dark")
        m.rod((-6.8, 6.1, 0), (-6.8, 3.2, 0), 0.015, "rope", sides=4)
        m.tube([(-6.8, 3.2, 0), (-6.7, 3.05, 0), (-6.85, 2.95, 0)], 0.02, "iron", sides=4)


@model(HOUSE + "Scheune_Innen_1.gltf", tris=(1500, 500), seed=32, reach=1.2, ground=False)
def barn_inside(m):
    lining(m, **BARN)
    m.card((-5.4, 0.17, 3.65), (5.4, 0.17, 3.65), (5.4, 0.17, -3.65), (-5.4, 0.17, -3.65), "floor", uv=None, tint=0.8)
    for x in (-3.6, 3.6):  # the lofts, full of hay
        m.box((3.5, 0.12, 7.2), (x * 1.02, 2.75, 0), "floor", skip="")
        m.beam((x - 1.7 * np.sign(x), 2.6, -3.6), (x - 1.7 * np.sign(x), 2.6, 3.6), 0.2, 0.25, "oak_dark")
        for z in (-1.6, 1.6):
            m.box((0.2, 2.6, 0.2), (x - 1.7 * np.sign(x), 1.3, z), "oak", skip="-y", bevel=0.015)
        for k in range(4):
            with m.move((x + m.rng.uniform(-0.3, 0.5) * np.sign(x), 2.8, -2.6 + 1.7 * k), turn=(0, m.rng.uniform(0, 90), 0)):
                m.box((1.9, 0.9, 1.6), (0, 0.42, 0), "straw", taper=(0.6, 0.6), skip="-y", bevel=0.2)
    with m.move((-4.3, 0.15, 0)):  # stalls
        for z in (-1.2, 1.2):
            m.panel((-1, 0.2, z), (1.4, 0.2, z), (-1, 1.3, z), 4, "oak", both=True)
            m.box((0.12, 1.5, 0.12), (1.4, 0.75, z), "oak_dark", skip="-y")
        m.box((0.5, 0.5, 6.6), (-0.85, 0.5, 0), "oak_dark", taper=(1.3, 1), skip="-y")
        m.box((0.44, 0.1, 6.4), (-0.85, 0.74, 0), "straw", skip="-y")
    with m.move((4.4, 0.15, 1.4)):  # sacks, ladder, barrels
        for x, z, y in ((0, 0, 0), (0.1, 0.75, 0), (-0.6, 0.3, 0), (-0.15, 0.4, 0.5)):
            m.lathe([(0.22, 0), (0.32, 0.12), (0.30, 0.42), (0.14, 0.55), (0.17, 0.64)], "linen", (x, y, z), sides=9)
        for s in (-1, 1):
            m.beam((-1.1 + s * 0.22, 0, -1.8), (-1.1 + s * 0.22, 3.4, -0.9), 0.06, 0.08, "spruce")
        for k in range(9):
            m.rod((-1.32, 0.3 + 0.35 * k, -1.72 + 0.093 * k), (-0.88, 0.3 + 0.35 * k, -1.72 + 0.093 * k), 0.022, "spruce", sides=5)
    for x in (-2.5, 2.5):
        m.empty(f"LICHT_{'links' if x < 0 else 'rechts'}", (x, 2.4, 0))


SHED = dict(wide=5.6, deep=3.8, eaves=2.3, rise=1.2)


@model(HOUSE + "Schuppen_Aussen_1.gltf", tris=(1300, 420), seed=33, reach=1)
def shed(m):
    shell(m, **SHED, front=[(0.9, 3.5, 0, 2.05)], left=[(1.4, 2.4, 1.1, 0.7)], kind="spruce")
    with instead(m, grey_wood=(0.42, 0.38, 0.33)):
        gabled_roof(m, **SHED, kind="grey_wood", over=0.35)


@model(HOUSE + "Schuppen_Innen_1.gltf", tris=(700, 260), seed=34, reach=0.8, ground=False)
def shed_inside(m):
    lining(m, **SHED)
    for row in range(4):  # firewood for the winter
        for k in range(9 - row % 2):
            m.rod((-2.55 + 0.24 * (k + row % 2 / 2), 0.13 + 0.21 * row, 1.1), (-2.55 + 0.24 * (k + row % 2 / 2), 0.13 + 0.21 * row, 1.75), 0.12, "oak", sides=6, tint=m.rng.uniform(0.8, 1.1))  # fmt: skip
    with m.move((1.7, 0, 1.3)):  # bench with a vice, tools on the wall
        m.box((1.8, 0.08, 0.6), (0, 0.85, 0), "oak", bevel=0.01)
        for x in (-0.8, 0.8):
            m.box((0.1, 0.82, 0.5), (x, 0.41, 0), "oak_dark", skip="-y+y")
        m.box((0.16, 0.2, 0.22), (-0.55, 0.98, -0.2), "iron", bevel=0.02)
        for x, high in ((-0.5, 0.7), (-0.15, 0.9), (0.25, 0.75), (0.6, 0.85)):
            m.rod((x, 1.25, 0.44), (x, 1.25 + high, 0.44), 0.018, "beech", sides=5)
            m.box((0.16, 0.12, 0.04), (x, 1.25, 0.44), "iron")
    m.empty("LICHT_1", (0, 2, 0))


@model(HOUSE + "Uhrturm.gltf", tris=(2600, 800), seed=35, reach=2)
def clock_tower(m):
    """Four faces, and each shows the same wrong time."""
    h, w = 10.4, 3.4
    m.box((w + 0.5, 0.9, w + 0.5), (0, 0.45, 0), "stone", skip="-y", bevel=0.04)
    m.box((w, h - 0.9, w), (0, 0.9 + (h - 0.9) / 2, 0), "brick_wall", skip="-y")
    for a in range(4):
        with m.move(turn=(0, 90 * a, 0)):
            for x in (-w / 2, w / 2):
                m.box((0.32, h - 0.9, 0.14), (x * 0.93, 0.9 + (h - 0.9) / 2, -w / 2), "stone", skip="-y+z")
            for y in (4.2, 7.2):
                m.box((w + 0.2, 0.2, 0.2), (0, y, -w / 2 - 0.02), "stone", skip="+z", bevel=0.02)
            if a == 0:
                m.box((1.1, 2.1, 0.12), (0, 1.95, -w / 2 - 0.02), "green_paint", skip="+z", bevel=0.02)
                m.box((1.5, 0.25, 0.3), (0, 3.1, -w / 2 - 0.05), "stone", skip="+z", bevel=0.02)
                m.box((1.5, 0.45, 0.8), (0, 0.72, -w / 2 - 0.55), "stone", skip="-y", bevel=0.02)
            m.box((0.55, 1.2, 0.06), (0, 5.7, -w / 2 - 0.01), "glass_dark", skip="+z")
            m.box((0.75, 0.12, 0.18), (0, 5.05, -w / 2 - 0.02), "stone", skip="+z")
            with m.move((0, 8.85, -w / 2 - 0.04), turn=(-90, 0, 0)):
                m.lathe([(1.28, 0), (1.28, 0.08), (1.18, 0.1)], "brass", sides=24, caps=False)
                m.lathe([(1.2, 0.07), (0, 0.07)], "plain", sides=24, caps=False, color=(0.93, 0.90, 0.80))
                for k in range(12):
                    b = math.tau * k / 12
                    with m.move((math.sin(b) * 1.0, 0.075, math.cos(b) * 1.0), turn=(0, math.degrees(b), 0)):
                        m.box((0.06 if k % 3 else 0.1, 0.02, 0.24), (0, 0, 0), "black_steel", skip="-y")
                for b, long, wide in ((100, 0.62, 0.1), (-24, 0.95, 0.06)):  # it stopped at twenty-five to four
                    with m.move((0, 0.1, 0), turn=(0, b, 0)):
                        m.box((wide, 0.02, long), (0, 0, long / 2 - 0.1), "black_steel", skip="-y")
                m.lathe([(0.08, 0.08), (0.08, 0.13), (0, 0.14)], "brass", sides=8, caps=False)
    m.box((w + 0.7, 0.25, w + 0.7), (0, h + 0.1, 0), "stone", bevel=0.03)
    for x in (-1.2, 1.2):
        for z in (-1.2, 1.2):
            m.box((0.25, 1.9, 0.25), (x, h + 1.15, z), "oak_dark", skip="-y")
    m.lathe([(0.62, 0), (0.55, 0.12), (0.4, 0.5), (0.34, 0.75), (0.1, 0.9)], "brass", (0, h + 0.75, 0), sides=14)
    m.beam((-1.2, h + 1.75, 0), (1.2, h + 1.75, 0), 0.15, 0.15, "oak")
    with m.part("Roof_Turm"):
        m.lathe([(2.75, h + 2.0), (1.2, h + 3.6), (0.05, h + 6.2)], "roof", sides=4, start=math.pi / 4, crease=20)
        m.lathe([(2.7, h + 1.98), (0, h + 2.2)], "spruce", sides=4, start=math.pi / 4, caps=False)
        m.rod((0, h + 6.1, 0), (0, h + 7.3, 0), 0.035, "iron", sides=5)
        m.lathe([(0, 0), (0.16, 0.16), (0, 0.32)], "brass", (0, h + 6.4, 0), sides=10)
        m.slab([(0, 0), (0.75, 0.1), (0.5, 0.28), (0.8, 0.5), (0, 0.42)], 0.03, "iron", (0.03, h + 6.85, 0))


@model(OLD + "Torbogen_Holz.glb", tris=(900, 340), seed=36, reach=1)
def gate(m):
    for s in (-1, 1):
        m.box((0.5, 4.6, 0.5), (s * 2.5, 2.3, 0), "oak_dark", skip="-y", bevel=0.03)
        m.box((0.7, 0.5, 0.7), (s * 2.5, 0.22, 0), "stone", skip="-y", bevel=0.05)
        m.beam((s * 2.3, 3.2, 0), (s * 1.1, 4.35, 0), 0.22, 0.22, "oak_dark")
        gate_leaf(m, (s * 2.22, 0.1, 0.1), 2.05, 2.9, -78 if s > 0 else 258)
        for k in range(2):
            m.rod((s * 2.5, 0.5 + k, -0.3), (s * 2.5, 0.9 + k, -0.3), 0.03, "iron", sides=5)
    m.box((6.4, 0.4, 0.6), (0, 4.5, 0), "oak_dark", bevel=0.03)
    with m.part("Roof_Tor"):
        for s in (-1, 1):
            m.panel((s * 3.5, 4.72, s * 1.1), (-s * 3.5, 4.72, s * 1.1), (s * 3.5, 5.5, 0), 6, "grey_wood", both=True)
        m.box((2.6, 0.55, 0.08), (0, 4.1, -0.32), "spruce", bevel=0.01)
    with m.move((0, 4.5, 0.32), turn=(90, 0, 0)):  # a wheel, since somebody had one left
        m.lathe([(0.42, 0), (0.5, 0.03), (0.5, 0.09), (0.42, 0.1)], "oak", sides=14, caps=False)


@model(OLD + "Podest.glb", tris=(420, 180), seed=37)
def stage(m):
    """For speeches; also for those who only want to see further."""
    for k in range(9):
        m.box((3.6, 0.07, 0.27), (0, 0.62, -1.2 + 0.3 * k), "spruce", tint=m.rng.uniform(0.85, 1.05))
    for x in (-1.7, 0, 1.7):
        for z in (-1.15, 1.15):
            m.box((0.14, 0.6, 0.14), (x, 0.3, z), "oak_dark", skip="-y+y")
    m.panel((1.8, 0.05, -1.3), (-1.8, 0.05, -1.3), (1.8, 0.58, -1.3), 3, "grey_wood")
    for k in range(3):
        m.box((1.0, 0.06, 0.3), (1.2, 0.16 + 0.16 * k, 2.05 - 0.28 * k), "oak")
    for x in (0.72, 1.68):
        m.beam((x, 0.05, 2.2), (x, 0.6, 1.3), 0.05, 0.18, "oak_dark")
    for x in (-1.75, 1.75):
        m.box((0.08, 1.0, 0.08), (x, 1.15, -1.25), "oak", skip="-y")
    m.beam((-1.75, 1.6, -1.25), (1.75, 1.6, -1.25), 0.07, 0.09, "oak")


@model(OLD + "Windfahne.glb", tris=(260, 120), seed=38)
def weathervane(m):
    m.rod((0, 0, 0), (0, 3.4, 0), (0.07, 0.045), "oak", sides=7)
    for turn, long in ((0, 0.32), (90, 0.32)):
        with m.move((0, 2.9, 0), turn=(0, turn, 0)):
            m.rod((-long, 0, 0), (long, 0, 0), 0.014, "iron", sides=4)
    m.lathe([(0, 0), (0.07, 0.07), (0, 0.14)], "brass", (0, 3.36, 0), sides=8)
    m.rod((0, 3.45, 0), (0, 3.6, 0), 0.014, "iron", sides=4)
    with m.move((0, 3.6, 0), turn=(0, 35, 0)):
        m.slab([(-0.7, -0.03), (0.35, -0.03), (0.35, -0.1), (0.62, 0.02), (0.35, 0.14), (0.35, 0.05), (-0.45, 0.05), (-0.7, 0.2)], 0.02, "iron")  # fmt: skip
        m.slab([(-0.16, 0.05), (0.12, 0.05), (0.2, 0.24), (0.1, 0.36), (0.02, 0.24), (-0.12, 0.22), (-0.2, 0.34)], 0.02, "iron")


@model(OLD + "Distanzpfosten.glb", tris=(90, 50), seed=39)
def distance_post(m):
    m.box((0.12, 1.35, 0.12), (0, 0.67, 0), "oak", skip="-y", bevel=0.012)
    m.box((0.62, 0.34, 0.04), (0, 1.16, 0.03), "white_paint", bevel=0.01)


@model(OLD + "Gedenktafel.glb", tris=(420, 180), seed=40)
def legend_board(m):
    """Words carved in oak under a small roof, read from -z."""
    for x in (-0.7, 0.7):
        m.box((0.14, 2.0, 0.14), (x, 1.0, 0), "oak_dark", skip="-y", bevel=0.015)
        m.box((0.3, 0.22, 0.34), (x, 0.1, 0), "stone", skip="-y", bevel=0.04)
    m.box((1.5, 0.95, 0.08), (0, 1.25, 0), "oak", bevel=0.015)
    for k in range(5):
        m.box((1.1 - 0.25 * (k == 4), 0.035, 0.01), (0.06 * (k % 2), 1.56 - 0.14 * k, -0.044), "plain", skip="+z", color=(0.16, 0.11, 0.07))
    for s in (-1, 1):
        m.panel((s * 1.05, 1.86, s * 0.36), (-s * 1.05, 1.86, s * 0.36), (s * 1.05, 2.16, 0), 3, "grey_wood", both=True)


def rocks(m, pieces):
    for x, z, size, turn in pieces:
        with m.move((x, size * 0.3, z), turn=(m.rng.uniform(-12, 12), turn, m.rng.uniform(-12, 12))):
            m.box((size * 1.3, size * 0.8, size), (0, 0, 0), "stone", bevel=size * 0.16, taper=(0.72, 0.7), skip="-y", tint=m.rng.uniform(0.85, 1.1))


for number, pieces in enumerate(([(0, 0, 0.5, 10)], [(0, 0, 0.34, 50), (0.42, 0.1, 0.2, 5)], [(0, 0, 0.7, 80), (-0.6, 0.25, 0.3, 20)], [(0, 0, 0.28, 30), (0.3, -0.2, 0.22, 70), (-0.1, 0.36, 0.18, 0)]), 1):  # fmt: skip
    model(HOUSE + f"Prop_Brick{number}.gltf", tris=(180, 80), seed=50 + number)(lambda m, pieces=pieces: rocks(m, pieces))


def crop(m, rows, stalks, wide, high, tones, kind):
    """Six by six metres in rows. Each stalk is a blade as seen from the side, so that it costs one triangle a side."""
    every = 1 if not m.detail else 2
    for r in range(0, rows, every):
        z, pts, faces, colors = -3 + 6 * (r + 0.5) / rows, [], [], []
        for k in range(0, stalks, every):
            x = -3 + 6 * (k + m.rng.uniform(0.2, 0.8)) / stalks
            w, h, lean = wide * every, high * m.rng.uniform(0.8, 1.1), m.rng.uniform(-0.1, 0.1)
            turn = m.rng.uniform(0, math.pi)
            dx, dz = math.cos(turn) * w, math.sin(turn) * w
            i, zz = len(pts), z + m.rng.uniform(-0.08, 0.08)
            pts += [(x - dx / 2, 0, zz - dz / 2), (x + dx / 2, 0, zz + dz / 2), (x + dx + lean, h, zz + dz), (x - dx + lean, h * 0.93, zz - dz)]
            faces += [[i, i + 1, i + 2, i + 3], [i + 3, i + 2, i + 1, i]]
            tone = m.rng.uniform(0.85, 1.12)
            colors += [tuple(c * tone for c in tones[j]) for j in (0, 0, 1, 1)]
        m.add(pts, faces, kind, grain=(0, 1, 0), colors=np.clip(colors, 0, 1), normals=[(0, 1, 0)] * len(pts), shade=False)


@model(THINGS + "Feld_Weizen_6x6.gltf", tris=(2100, 560), seed=60, ground=False)
def wheat(m):
    crop(m, 15, 34, 0.085, 1.02, [(0.42, 0.36, 0.15), (0.93, 0.74, 0.34)], "straw")


@model(THINGS + "Feld_Gruen_6x6.gltf", tris=(1500, 400), seed=61, ground=False)
def cabbage(m):
    crop(m, 10, 24, 0.15, 0.42, [(0.16, 0.25, 0.08), (0.40, 0.58, 0.22)], "straw")


# --- What the photographer brought


@model(THINGS + "zr_dunkelzelt.glb", tris=(420, 180), seed=62)
def dark_tent(m):
    """In there he turns glass into people."""
    n, r = 6, 1.05
    ring = lambda radius, y: [(radius * math.cos(math.tau * k / n), y, radius * math.sin(math.tau * k / n)) for k in range(n)]
    rings = [ring(r, 0), ring(r * 0.96, 1.7), ring(0.12, 2.5)]
    m.loft(rings, "cloth_white", caps=False, color=(0.13, 0.12, 0.14), crease=20)
    for x, _, z in ring(r, 0):
        m.rod((x * 1.02, 0, z * 1.02), (x * 0.98, 1.75, z * 0.98), 0.022, "oak", sides=5)
        m.rod((x, 1.6, z), (x * 1.7, 0, z * 1.7), 0.008, "rope", sides=4, caps=False)
    m.card((0.42, 0.02, -0.96), (-0.42, 0.02, -0.96), (-0.3, 1.6, -0.94), (0.3, 1.6, -0.94), "red_cloth", uv=None)
    m.box((0.5, 0.3, 0.35), (1.35, 0.15, -0.4), "walnut", bevel=0.02, skip="-y")


@model(THINGS + "zr_stativ.glb", tris=(520, 200), seed=63)
def camera(m):
    """It looks towards -z; the cloth hangs behind."""
    for k in range(3):
        a = math.tau * (k + 0.25) / 3
        m.beam((0.55 * math.cos(a), 0, 0.55 * math.sin(a)), (0.07 * math.cos(a), 1.25, 0.07 * math.sin(a)), 0.035, 0.05, "beech")
    m.lathe([(0.12, 1.24), (0.12, 1.29)], "brass", sides=10)
    m.box((0.34, 0.36, 0.14), (0, 1.48, 0.16), "walnut", bevel=0.012)
    m.box((0.28, 0.30, 0.26), (0, 1.48, -0.02), "leather", taper=(1, 1), color=(0.20, 0.07, 0.06))
    m.box((0.30, 0.32, 0.05), (0, 1.48, -0.17), "walnut", bevel=0.01)
    m.lathe([(0.075, 0), (0.075, 0.1), (0.09, 0.12), (0.09, 0.15), (0.065, 0.15), (0.05, 0.08), (0, 0.08)], "brass", (0, 1.48, -0.19), turn=(-90, 0, 0), sides=14)
    m.loft([[(-0.2, 1.68, 0.1), (0.2, 1.68, 0.1), (0.2, 1.68, 0.3), (-0.2, 1.68, 0.3)], [(-0.25, 1.1, 0.14), (0.25, 1.1, 0.14), (0.24, 1.05, 0.42), (-0.24, 1.05, 0.42)]], "cloth_white", color=(0.12, 0.12, 0.13))


# --- Cattle


def legs(s, front, back, tone, sock, hoof, wide, high, thick):
    for z in (-1, 1):
        for x, knee in ((front, 0.01), (back, -0.05)):
            s.limb([(x, high, wide * z), (x + knee, high * 0.5, wide * z * 1.03), (x, high * 0.14, wide * z)], [thick * 2.1, thick, thick * 0.72], tone, thick)
            s.limb([(x, high * 0.16, wide * z), (x + thick * 0.2, thick * 0.6, wide * z)], [thick * 0.75, thick * 0.95], sock, thick * 0.4)
            s.limb([(x + thick * 0.25, thick * 0.5, wide * z), (x + thick * 0.4, thick * 0.45, wide * z)], [thick * 0.95, thick * 0.9], hoof, thick * 0.2)


def eyes(m, x, y, z, r):
    if not m.detail:
        for s in (-1, 1):
            m.lathe([(0, 0), (r, r * 0.35), (0, r * 0.8)], "plain", (x, y, z * s), turn=(90 * s, 0, 0), sides=7, color=(0.03, 0.02, 0.02))


@model(BEASTS + "Cow.glb", tris=(1500, 420), seed=70, reach=1.6)
def cow(m):
    white, black, nose, horn = (0.88, 0.85, 0.79), (0.09, 0.08, 0.08), (0.62, 0.42, 0.38), (0.82, 0.76, 0.62)
    with m.move(turn=(0, 90, 0), size=1 / 0.26):
        s = Skin(0.024)
        s.limb([(-0.72, 1.05, 0), (-0.2, 0.98, 0), (0.3, 0.99, 0), (0.58, 1.04, 0)], [0.31, 0.37, 0.36, 0.29], white, flat=0.86)
        s.limb([(-0.82, 1.26, 0), (0.5, 1.26, 0)], [0.1, 0.1], white, 0.14)  # a straight back
        s.limb([(0.58, 1.1, 0), (0.86, 1.24, 0), (0.98, 1.3, 0)], [0.24, 0.17, 0.14], white, 0.1, flat=0.72)
        s.limb([(0.66, 0.92, 0), (0.86, 1.02, 0)], [0.12, 0.07], white, 0.1, flat=0.4)  # dewlap
        s.limb([(1.0, 1.36, 0), (1.14, 1.24, 0), (1.3, 1.06, 0)], [0.135, 0.12, 0.09], black, 0.05, flat=0.85)
        s.ball((1.34, 1.03, 0), 0.088, nose, 0.03)
        for z in (-1, 1):
            s.limb([(0.99, 1.42, 0.1 * z), (0.97, 1.40, 0.26 * z)], [0.05, 0.03], black, 0.03, flat=1)
            s.limb([(1.01, 1.46, 0.07 * z), (1.03, 1.53, 0.16 * z), (1.08, 1.62, 0.17 * z)], [0.032, 0.024, 0.01], horn, 0.01)
        legs(s, 0.46, -0.66, white, white, (0.16, 0.13, 0.11), 0.17, 0.84, 0.068)
        s.ball((-0.42, 0.64, 0), 0.14, nose, 0.07)  # udder
        s.limb([(-1.0, 1.22, 0), (-1.06, 0.9, 0), (-1.04, 0.55, 0)], [0.035, 0.026, 0.024], white, 0.03)
        s.ball((-1.04, 0.48, 0), 0.05, black, 0.03)

        def paint(p, n, tone):
            """Patches, as on a map of islands."""
            x, y, z = p.T
            land = np.sin(x * 4.3 + 0.7) * np.cos(z * 5.1 + 1.1 * np.sign(z)) + 0.55 * np.sin(y * 5.2 + x * 2.1 + 1.4)
            patch = (land > 0.22) & (x < 0.86) & (y > 0.62)
            return np.where(patch[:, None], black, tone)

        s.put(m, (1440, 400), paint=paint)
        eyes(m, 1.12, 1.31, 0.098, 0.02)


@model(BEASTS + "Pig.glb", tris=(900, 300), seed=71, reach=1)
def pig(m):
    pink, snout, mud = (0.86, 0.62, 0.56), (0.80, 0.48, 0.44), (0.36, 0.27, 0.2)
    with m.move(turn=(0, 90, 0), size=1 / 0.15):
        s = Skin(0.017)
        s.limb([(-0.42, 0.50, 0), (0, 0.47, 0), (0.34, 0.50, 0)], [0.22, 0.26, 0.22], pink, flat=0.88)
        s.limb([(0.36, 0.52, 0), (0.55, 0.50, 0), (0.70, 0.42, 0)], [0.19, 0.145, 0.075], pink, 0.07, flat=0.88)
        s.limb([(0.70, 0.415, 0), (0.76, 0.40, 0)], [0.072, 0.074], snout, 0.01)
        for z in (-1, 1):
            s.limb([(0.47, 0.64, 0.09 * z), (0.56, 0.68, 0.14 * z)], [0.055, 0.02], snout, 0.02, flat=0.9)
        legs(s, 0.28, -0.38, pink, pink, mud, 0.12, 0.4, 0.048)
        s.limb([(-0.63, 0.56, 0), (-0.70, 0.60, 0.03), (-0.68, 0.53, 0.04), (-0.73, 0.52, 0)], [0.02, 0.016, 0.014, 0.01], pink, 0.01)
        s.put(m, (860, 280), paint=lambda p, n, tone: np.where((p[:, 1] < 0.3 + 0.05 * np.sin(p[:, 0] * 14))[:, None], np.array(mud) * 0.5 + tone * 0.5, tone))  # fmt: skip
        eyes(m, 0.56, 0.56, 0.108, 0.014)


@model(BEASTS + "Sheep.glb", tris=(1000, 320), seed=72, reach=1)
def sheep(m):
    wool, face = (0.88, 0.84, 0.74), (0.20, 0.17, 0.16)
    with m.move(turn=(0, 90, 0), size=1 / 0.2):
        s = Skin(0.018)
        s.limb([(-0.36, 0.68, 0), (0, 0.66, 0), (0.28, 0.68, 0)], [0.24, 0.27, 0.23], wool, flat=0.9)
        for k in range(16):  # curls
            a, x = m.rng.uniform(-0.5, 3.64), m.rng.uniform(-0.48, 0.36)
            s.ball((x, 0.67 + 0.2 * math.sin(a), 0.19 * math.cos(a)), m.rng.uniform(0.08, 0.12), wool, 0.03)
        s.limb([(0.32, 0.76, 0), (0.48, 0.90, 0)], [0.18, 0.13], wool, 0.05)
        s.limb([(0.50, 0.94, 0), (0.60, 0.88, 0), (0.72, 0.76, 0)], [0.09, 0.085, 0.055], face, 0.02, flat=0.85)
        s.ball((0.47, 1.0, 0), 0.085, wool, 0.03)
        for z in (-1, 1):
            s.limb([(0.52, 0.95, 0.07 * z), (0.50, 0.91, 0.19 * z)], [0.035, 0.016], face, 0.01)
        legs(s, 0.22, -0.32, face, face, (0.08, 0.07, 0.07), 0.12, 0.5, 0.036)
        s.put(m, (960, 300))
        eyes(m, 0.60, 0.93, 0.068, 0.013)
