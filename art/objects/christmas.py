"""Christmas in the home town: decorated trees, the sleigh and its reindeer. Sleigh and reindeer run along +x."""
import math

import numpy as np

from flesh import Skin
from kit import Model, model, unit
from trees import BOUGH, cell, needles

FOLDER = "objects/Weihnachten/"
GOLD, RED, WARM = (0.86, 0.66, 0.28), (0.66, 0.07, 0.08), (0.95, 0.85, 0.62)


def shoots(m, high, spread):
    """Young twigs that rise all round the upper trunk. Seen from the side, the flat boughs there leave it bare."""
    x0, y0, x1, y1 = cell("fichte_ast")
    rng = np.random.default_rng(5)
    n, grow = [(90, 1), (40, 1.5), (16, 2.3)][m.detail]
    pts, nor, col = [], [], []
    for k in range(n):
        t = 0.42 + 0.55 * (k + 0.5) / n
        a = k * 2.399963 + rng.normal(0, 0.2)
        out, side = np.array([math.cos(a), 0, math.sin(a)]), np.array([-math.sin(a), 0, math.cos(a)])
        long = (0.8 * spread * (1 - t) + 0.5) * rng.uniform(0.85, 1.15)
        start = np.array([0, high * t - 0.5 * long, 0]) + out * 0.05 * long
        tip = start + (out * 0.62 + (0, 0.72, 0)) * long
        half = side * 0.36 * long * grow
        pts += [start - half, tip - half, tip + half, start + half]
        tone = rng.uniform(0.86, 1.06)
        nor += [unit(out + (0, 0.5, 0))] * 4
        col += [np.full(3, tone * light) for light in (0.5, 1.1, 1.1, 0.5)]
    faces = np.arange(4 * n).reshape(-1, 4).tolist()
    uv = [(x0, y1), (x1, y1), (x1, y0), (x0, y0)]
    m.add(pts, faces, "leaf", uv=[uv] * n, normals=nor, colors=np.clip(col, 0, 1), shade=False, opacity=BOUGH)


def decorated(m, high, bulbs, size):
    """A spruce with candles on its twigs. The game finds bulbs, shafts and star by their names and lights them."""
    scale, spruce = high * 0.955 / 13.2, (13.2, 3.9, 45, 0.7)  # of the forest's spruce
    with m.part("Zweige"), m.move(size=scale):
        needles(m, *spruce)
        shoots(m, *spruce[:2])
    near = Model("", 0)  # the far versions have fewer boughs and the same candles
    needles(near, *spruce)
    boughs = near.node.patches[-1].points.reshape(-1, 4, 3) * scale

    def on_twigs(share, out):
        """On a bough, between the trunk and its tip."""
        inner_a, outer_a, outer_b, inner_b = boughs[round(share * (len(boughs) - 1))]
        at = (inner_a + inner_b) / 2 * (1 - out) + (outer_a + outer_b) / 2 * out
        return at

    candles = [(k % 4, on_twigs(0.01 + 0.93 * (k / bulbs) ** 1.25, 0.72)) for k in range(bulbs)]
    with m.part("Schaefte"):
        for _, at in candles:
            m.rod(
                at - (0, size, 0),
                at + (0, size, 0),
                size * 0.28,
                "plain",
                sides=4,
                caps=False,
                color=(0.93, 0.90, 0.80),
            )
    for group in range(4):
        with m.part(f"Birnen_{group}"):
            for own, at in candles:
                if own == group:
                    flame = [(0, 0), (size * 0.4, size * 0.5), (0, size * 1.5)]
                    m.lathe(flame, "plain", at + (0, size, 0), sides=4, color=WARM)
    if not m.detail:  # places only; the far versions share them
        for k, (group, at) in enumerate(candles):
            m.empty(f"Licht_{group}_{k}", at + (0, size * 1.7, 0))
    with m.part("Kugeln"):
        for k in range(bulbs * 2 // 3):
            r = size * (1.5 if k % 3 else 1.9)
            at = on_twigs(0.02 + 0.90 * ((k + 0.5) / (bulbs * 0.67)) ** 1.3, 0.86)
            ball = [(0, -r), (r * 0.9, -r * 0.45), (r * 0.9, r * 0.45), (0, r)]
            m.lathe(ball, "metal_plain", at - (0, r, 0), sides=7, color=(RED, GOLD, RED, (0.8, 0.8, 0.82))[k % 4])
    star = high * 0.045 + 0.05
    with m.part("Stern", (0, high - star, 0)):
        points = [
            (math.sin(k * math.pi / 5) * r, math.cos(k * math.pi / 5) * r + high - star)
            for k in range(10)
            for r in [star if k % 2 == 0 else star * 0.45]
        ]
        m.slab(points, star * 0.25, "metal_plain", color=GOLD, bevel=star * 0.06)


@model(FOLDER + "christbaum.glb", tris=(4200, 2600), seed=1)
def living_room_size(m):
    decorated(m, 3.4, 44, 0.028)


@model(FOLDER + "deko_9.glb", tris=(7600, 4600), seed=2)
def square_tree(m):
    decorated(m, 9.0, 90, 0.05)


@model(FOLDER + "deko_15.glb", tris=(11500, 7000), seed=3)
def market_tree(m):
    decorated(m, 15.0, 140, 0.075)


def smooth(points, times=2):
    """Cuts the corners of a closed outline."""
    p = np.array(points, float)
    for _ in range(times):
        q = np.roll(p, -1, 0)
        p = np.stack([p * 0.75 + q * 0.25, p * 0.25 + q * 0.75], 1).reshape(-1, 2)
    return p


@model(FOLDER + "schlitten.glb", tris=(6500, 2600), seed=4, reach=0.5)
def sleigh(m):
    paint = dict(color=RED)
    side = [(-1.55, 0.38), (0.9, 0.38), (1.34, 0.52), (1.56, 0.9), (1.5, 1.16), (1.3, 1.14), (1.12, 0.9), (0.75, 0.76)]
    side += [(0.3, 0.76), (-0.1, 0.92), (-0.6, 1.08), (-1.05, 1.34), (-1.45, 1.72), (-1.76, 1.66), (-1.74, 1.1)]
    side = smooth(side, 1 if m.detail else 2)
    for z in (-0.66, 0.66):
        m.slab(side, 0.05, "paint_plain", (0, 0, z), bevel=0.008, **paint)
        rim = [(x, y, z * 1.01) for x, y in [*side, side[0]]]
        m.tube(rim[:: 2 if m.detail else 1], 0.022, "metal_plain", sides=5, caps=False, color=GOLD)
        runner = [(-1.75, 0.09), (-1.6, 0.04), (1.05, 0.04), (1.45, 0.14), (1.74, 0.4), (1.84, 0.72), (1.72, 0.96)]
        runner += [(1.52, 0.98), (1.47, 0.82), (1.57, 0.74)]
        m.tube([(x, y, z * 0.88) for x, y in runner], 0.032, "metal_plain", sides=7, color=GOLD)
        for x in (-1.25, -0.2, 0.85):
            m.rod((x, 0.05, z * 0.88), (x - 0.08, 0.42, z * 0.94), 0.024, "metal_plain", sides=6, color=GOLD)
        if not m.detail:  # a painted scroll on each side
            out = 0.03 * np.sign(z)
            scroll = [
                (-0.7 + 0.30 * t * math.cos(7 * t), 0.72 + 0.22 * t * math.sin(7 * t), z + out)
                for t in np.linspace(0.15, 1, 22)
            ]
            m.tube(scroll, 0.014, "metal_plain", sides=4, color=GOLD)
    m.box((2.5, 0.05, 1.28), (-0.32, 0.41, 0), "oak_dark")
    m.beam((-1.52, 0.4, 0), (-1.66, 1.62, 0), 1.28, 0.05, "paint_plain", **paint)
    m.beam((0.95, 0.42, 0), (1.46, 1.08, 0), 1.28, 0.05, "paint_plain", **paint)
    m.box((0.62, 0.50, 1.26), (-0.72, 0.67, 0), "paint_plain", color=(0.45, 0.05, 0.06), skip="-y")
    m.box((0.64, 0.10, 1.20), (-0.70, 0.96, 0), "leather", bevel=0.04)
    m.beam((-1.02, 0.86, 0), (-1.14, 1.44, 0), 1.24, 0.11, "leather", bevel=0.04)
    sack = [(0.16, 0), (0.30, 0.12), (0.32, 0.5), (0.25, 0.9), (0.10, 1.1), (0.15, 1.24)]
    lean = [(-1.26 - 0.165 * y, 0.56 + y, 0.28) for _, y in sack]  # between two boards that lean, too
    m.tube(lean, [r for r, _ in sack], "red_cloth", sides=12, flat=0.65)
    for at, size, color in (
        ((-1.33, 1.14, -0.30), (0.32, 0.30, 0.42), (0.16, 0.38, 0.24)),
        ((-1.33, 1.40, -0.26), (0.24, 0.20, 0.26), (0.82, 0.70, 0.36)),
        ((-1.33, 0.70, -0.30), (0.36, 0.56, 0.50), (0.20, 0.30, 0.55)),
    ):
        m.box(size, at, "paint_plain", color=color, bevel=0.01)
        m.box((size[0] * 1.03, size[1] * 1.02, 0.05), at, "paint_plain", color=(0.9, 0.86, 0.8))
    crook = [(1.25, 0.8, 0), (1.12, 1.5, 0), (0.95, 1.78, 0), (0.7, 1.84, 0), (0.55, 1.72, 0)]
    m.tube(crook, 0.018, "black_steel", sides=6)
    m.lathe([(0.05, 0), (0.07, 0.02), (0.07, 0.18), (0.02, 0.26)], "glass_lamp", (0.55, 1.44, 0), sides=6, color=WARM)
    m.lathe([(0.09, 0), (0.03, 0.09), (0.01, 0.1)], "black_steel", (0.55, 1.62, 0), sides=6)


@model(FOLDER + "rentier.glb", tris=(3600, 1500), seed=5, reach=0.4)
def reindeer(m):
    """Each leg turns at its hip and its knee, the head at its neck."""
    coat, dark, light = (0.42, 0.31, 0.23), (0.25, 0.18, 0.14), (0.72, 0.65, 0.56)
    with m.part("Koerper", (0, 1, 0)):
        s = Skin(0.03)
        s.limb([(-0.50, 1.00, 0), (-0.05, 0.94, 0), (0.42, 0.98, 0)], [0.215, 0.235, 0.225], coat, 0.1, flat=0.84)
        s.limb([(0.42, 1.04, 0), (0.62, 1.18, 0)], [0.19, 0.14], light, 0.1, flat=0.8)
        s.limb([(-0.68, 1.10, 0), (-0.79, 1.02, 0)], [0.06, 0.04], light, 0.04)
        s.put(m, (620, 220))
        for x, r in ((0.15, 0.245), (0.40, 0.25)):  # harness
            ring = [(x, 0.96 + r * math.cos(a), 0.86 * r * math.sin(a)) for a in np.linspace(0, 2 * math.pi, 13)]
            m.tube(ring, 0.022, "red_cloth", sides=4, caps=False)
    with m.part("Kopf", (0.55, 1.14, 0)):
        s = Skin(0.022)
        s.limb([(0.52, 1.12, 0), (0.68, 1.30, 0), (0.78, 1.47, 0)], [0.145, 0.11, 0.085], light, 0.06, flat=0.8)
        s.limb([(0.78, 1.50, 0), (0.93, 1.45, 0), (1.06, 1.38, 0)], [0.095, 0.075, 0.055], coat, 0.05, flat=0.85)
        for z in (-1, 1):
            s.limb([(0.74, 1.55, 0.07 * z), (0.69, 1.60, 0.19 * z)], [0.035, 0.018], dark, 0.02)
        s.put(m, (520, 180))
        m.lathe([(0, 0), (0.03, 0.015), (0, 0.04)], "plain", (1.09, 1.385, 0), turn=(0, 0, -90), sides=7, color=dark)
        for z in (-1, 1):
            m.lathe(
                [(0, 0), (0.014, 0.006), (0, 0.012)],
                "plain",
                (0.88, 1.505, 0.066 * z),
                turn=(90 * z, 0, 0),
                sides=6,
                color=(0.03, 0.02, 0.02),
            )
            beam = [(0.76, 1.57, 0.04), (0.66, 1.67, 0.13), (0.59, 1.82, 0.21), (0.64, 1.97, 0.25), (0.77, 2.06, 0.21)]
            tines = [(beam[1], (0.84, 1.74, 0.11)), (beam[2], (0.49, 1.92, 0.25)), (beam[3], (0.58, 2.09, 0.28))]
            tines += [(beam[4], (0.86, 2.04, 0.14)), (beam[1], (0.90, 1.66, 0.07))]
            for path in (beam, *tines):
                path = [(x, y, a * z) for x, y, a in path]
                m.tube(path, np.linspace(0.024, 0.009, len(path)), "plain", sides=5, color=(0.66, 0.56, 0.43))
    with m.part("Glocken", (0.46, 1.2, 0)):
        for k in range(5):
            a = (k - 2) * 0.55
            at = (0.62 + 0.05 * math.cos(a), 1.13 - 0.15 * math.cos(a), 0.17 * math.sin(a))
            m.lathe([(0, 0), (0.028, 0.028), (0, 0.056)], "brass", at, sides=7)
    for name, x, z in (("VL", 0.40, -1), ("VR", 0.40, 1), ("HL", -0.50, -1), ("HR", -0.50, 1)):
        back = 0.06 if x < 0 else 0
        hip, knee = (x, 0.90, 0.12 * z), (x - back, 0.50, 0.13 * z)
        with m.part("Bein_" + name, hip):
            s = Skin(0.022)
            s.limb([hip, knee], [0.125 if back else 0.10, 0.05], coat, 0.03)
            s.put(m, (130, 50))
            with m.part("Unterbein_" + name, knee):
                s = Skin(0.018)
                s.limb([knee, (x - back * 0.6, 0.10, 0.13 * z)], [0.047, 0.032], dark, 0.02)
                s.limb([(x - back * 0.6, 0.09, 0.13 * z), (x + 0.03, 0.035, 0.13 * z)], [0.036, 0.045], dark, 0.02)
                s.put(m, (130, 50))


@model(FOLDER + "bart.glb", tris=(620, 240), seed=6, ground=False)
def beard(m):
    """Before the head bone, its front towards +x."""
    white = (0.93, 0.92, 0.89)
    s = Skin(0.009)
    for z in (-1, 1):
        s.limb(
            [(-0.055, 0.085, 0.074 * z), (-0.01, 0.01, 0.062 * z), (0.03, -0.05, 0.02 * z)],
            [0.014, 0.03, 0.045],
            white,
            0.03,
        )
        s.limb([(0.042, 0.052, 0.004 * z), (0.034, 0.034, 0.05 * z)], [0.013, 0.008], white, 0.012)
    s.limb([(0.02, -0.03, 0), (0.035, -0.12, 0), (0.03, -0.22, 0)], [0.055, 0.055, 0.012], white, 0.04, flat=1.15)
    s.put(m, (600, 230))
