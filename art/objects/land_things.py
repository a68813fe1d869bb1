"""What one meets in fields, parks and yards: things to stop at, and small lamps that burn by night. Fronts towards -z."""
import math

import numpy as np

from flowers import HALF, LOW, TALL, stand
from kit import MATERIALS, model
from street import TOWN, glass, lights_ground, pane
from trees import TREE, Crown, centred, wood

MATERIALS["Wegschrift"] = dict(tex="wegweiser.png", rough=0.8, alphaMode="MASK")
MOSS = (0.32, 0.39, 0.19)


def lantern(m, at, size=1.0):
    """An iron one with a small roof, hanging by its ring."""
    with m.move(at, size=size):
        glass(m, (0.13, 0.20, 0.13), (0, -0.22, 0))
        m.box((0.18, 0.025, 0.18), (0, -0.335, 0), "iron")
        m.lathe([(0.14, -0.12), (0.03, -0.03), (0, -0.02)], "iron", sides=6, caps=False)
        for x, z in ((-1, -1), (-1, 1), (1, -1), (1, 1)):
            m.box((0.014, 0.21, 0.014), (x * 0.07, -0.22, z * 0.07), "iron", skip="-y+y")


def flowers(m, places, high, tones, leaf=(0.26, 0.40, 0.17)):
    """Domes of leaves with dots of colour."""
    for k, (x, z) in enumerate(places):
        r, h = 0.20 * m.rng.uniform(0.85, 1.25), high * m.rng.uniform(0.8, 1.2)
        tone = m.rng.uniform(0.85, 1.15)
        m.lathe([(r, 0.14), (r * 1.15, 0.14 + h * 0.5), (0, 0.14 + h)], "plain", (x, 0, z), sides=6, caps=False, color=tuple(v * tone for v in leaf))
        for i in range(1 if m.detail else 4):
            a = 1.7 * i + k
            d = 0 if m.detail else r * 0.62
            s = 0.12 if m.detail else 0.062
            m.lathe([(s, 0), (0, s * 1.1)], "plain", (x + d * math.cos(a), 0.13 + h * 0.86, z + d * math.sin(a)), sides=4, caps=False, color=tones[k % len(tones)])


# --- fields ---


@model(TOWN + "feldlaterne.glb", tris=(110, 105), seed=1)
def field_lamp(m):
    """A farmer's lantern on a crooked post: somebody always forgets it."""
    m.beam((0, 0, 0), (0.05, 2.15, 0), 0.065, 0.065, "grey_wood", skip="-z", up=(0, 0, 1))
    m.beam((0.04, 1.98, 0.56), (0.02, 2.08, -0.56), 0.06, 0.06, "grey_wood")
    m.beam((0.04, 1.65, 0), (0.02, 2.02, -0.30), 0.04, 0.04, "grey_wood")
    lantern(m, (0.02, 2.05, -0.44), 1.5)


@model(TOWN + "bildstock.glb", tris=(420, 170), seed=2)
def shrine(m):
    """At a crossing of field tracks: a sandstone pillar with a roof, a candle behind its little grating, flowers below."""
    m.box((0.95, 0.16, 0.85), (0, 0.08, 0), "stone", bevel=0.02, skip="-y")
    m.box((0.52, 1.25, 0.44), (0, 0.78, 0), "stone", bevel=0.025, taper=(0.86, 0.86), skip="-y")
    m.box((0.66, 0.09, 0.58), (0, 1.44, 0), "stone", bevel=0.02)
    for s in (-1, 1):  # the niche
        m.box((0.09, 0.56, 0.46), (s * 0.24, 1.76, 0), "stone", skip="-y+y")
    m.box((0.40, 0.56, 0.06), (0, 1.76, 0.20), "plaster", skip="-y+y")
    m.lathe([(0.05, 1.49), (0.05, 1.60), (0.035, 1.61)], "red_paint", (0, 0, -0.06), sides=6)
    glass(m, (0.085, 0.12, 0.085), (0, 1.68, -0.06))
    for s in (-1, 1):
        m.box((0.50, 0.05, 0.62), (s * 0.19, 2.16, 0), "roof", turn=(0, 0, -s * 38))
    m.box((0.44, 0.24, 0.05), (0, 2.08, 0.19), "stone", taper=(0.2, 1), skip="-y")
    m.box((0.05, 0.32, 0.05), (0, 2.46, 0), "iron")
    m.box((0.20, 0.05, 0.05), (0, 2.50, 0), "iron")
    for k in range(0 if m.detail else 7):
        x, tone = -0.36 + 0.12 * k, ((0.78, 0.17, 0.22), (0.85, 0.72, 0.25), (0.86, 0.84, 0.80))[k % 3]
        m.lathe([(0.07, 0.16), (0.06, 0.27), (0, 0.33)], "plain", (x, 0, -0.34), sides=5, caps=False, color=(0.24, 0.38, 0.16))
        m.lathe([(0.045, 0.30), (0, 0.36)], "plain", (x, 0, -0.35), sides=5, caps=False, color=tone)
    lights_ground(m, 2.4, (0, 0, -0.5))


@model(TOWN + "wegweiser.glb", tris=(220, 90), seed=3)
def signpost(m):
    """Yellow arms, as along cycle paths, and a lamp under its cap: nobody found out who pays for it."""
    m.box((0.12, 2.75, 0.12), (0, 1.375, 0), "oak", skip="-y", bevel=0.01)
    m.lathe([(0.14, 2.74), (0.02, 2.90), (0, 2.91)], "iron", sides=6)
    for row, (y, turn, long) in enumerate(((2.48, 4, 0.95), (2.48, 184, 0.95), (2.22, 94, 0.95), (2.22, 274, 0.95))):
        with m.move((0, y, 0), turn=(0, turn, 0)):
            with m.move((0.07, 0, 0)):
                m.slab([(0, -0.09), (long - 0.12, -0.09), (long, 0), (long - 0.12, 0.09), (0, 0.09)], 0.03, "paint_plain", color=(0.86, 0.74, 0.34))
                for s in (-1, 1) if not m.detail else ():
                    a, b = (0.04, long - 0.13)[::s]
                    with m.named("Wegschrift"):
                        m.card((a, -0.07, s * 0.018), (b, -0.07, s * 0.018), (b, 0.07, s * 0.018), (a, 0.07, s * 0.018), "plain", uv=[(0, (row + 1) / 4), (1, (row + 1) / 4), (1, row / 4), (0, row / 4)], color=(0.10, 0.22, 0.14))


@model(TOWN + "milchbank.glb", tris=(900, 640), seed=4)
def churns(m):
    """Milk churns on their bench beside the track, where the dairy's lorry once stopped."""
    for x in (-0.85, 0.85):
        for z in (-0.3, 0.3):
            m.box((0.11, 0.62, 0.11), (x, 0.31, z), "grey_wood", skip="-y")
    m.panel((1.05, 0.64, -0.45), (-1.05, 0.64, -0.45), (1.05, 0.64, 0.45), 5, "grey_wood", both=True)
    for z in (-0.45, 0.45):
        m.box((2.1, 0.08, 0.03), (0, 0.60, z), "grey_wood")
    for k, (x, z) in enumerate(((-0.72, 0.08), (-0.25, -0.12), (0.22, 0.10), (0.72, -0.05))):
        y = 0.65
        m.lathe([(0.17, 0), (0.175, 0.05), (0.175, 0.42), (0.10, 0.52), (0.10, 0.58), (0.125, 0.60), (0.125, 0.66), (0, 0.68)], "steel", (x, y, z), sides=11, caps=False, worn=(1, 4))
        for s in (-1, 1):
            m.tube([(x + s * 0.15, y + 0.42, z), (x + s * 0.21, y + 0.48, z), (x + s * 0.11, y + 0.53, z)], 0.012, "steel", sides=4, caps=False)
    lantern(m, (0.47, 1.14, -0.24), 1.4)  # of whoever milked before dawn
    lights_ground(m, 3.2, (0.4, 0, -0.8))


@model(TOWN + "vogelscheuche.glb", tris=(460, 290), seed=5)
def scarecrow(m):
    """In the coat of somebody who moved away, with a lantern against boars. The crows like it."""
    m.rod((0, 0, 0), (0.03, 1.75, 0), 0.035, "beech", sides=5)
    m.rod((-0.82, 1.36, 0), (0.84, 1.30, 0.02), 0.028, "beech", sides=5)
    m.box((0.46, 0.82, 0.24), (0.02, 1.03, 0), "blue_cloth", taper=(0.92, 0.85), bevel=0.03)
    m.box((0.58, 0.26, 0.32), (0.02, 0.60, 0), "blue_cloth", taper=(0.82, 0.8), tint=0.85, skip="+y")
    for s in (-1, 1):
        with m.move((s * 0.46, 1.30, 0.01), turn=(0, 0, -s * 7)):
            m.box((0.50, 0.18, 0.17), (0, 0, 0), "blue_cloth", tint=0.92, skip="-x" if s > 0 else "+x")
        for k in range(1 if m.detail else 4):
            m.rod((s * 0.70, 1.32, 0), (s * 0.92, 1.20 + 0.07 * k, -0.09 + 0.06 * k), 0.012, "straw", sides=3, caps=False)
    m.box((0.48, 0.07, 0.27), (0.02, 1.40, 0), "red_cloth", bevel=0.02)
    m.lathe([(0.05, 1.44), (0.14, 1.53), (0.15, 1.64), (0.09, 1.74)], "linen", (0.03, 0, 0), sides=9, caps=False)
    m.lathe([(0.31, 1.70), (0.30, 1.725), (0.15, 1.74), (0.13, 1.92), (0, 1.95)], "straw", (0.03, 0, 0), sides=11, turn=(0, 0, 0), color=(0.58, 0.46, 0.26))
    for x in (-0.02, 0.09):
        m.box((0.025, 0.025, 0.01), (x, 1.62, -0.145), "rubber")
    lantern(m, (-0.80, 1.37, -0.05), 1.15)


@model(TOWN + "weidetor.glb", tris=(270, 250), seed=6)
def field_gate(m):
    """Of five bars, half open, between two posts."""
    for x in (-1.8, 1.8):
        m.lathe([(0.12, 0), (0.11, 1.45), (0, 1.52)], "grey_wood", (x, 0, 0), sides=7, caps=False)
    with m.move((-1.68, 0, 0), turn=(0, 26, 0)):
        for y in (0.28, 0.50, 0.72, 0.94, 1.18):
            m.box((3.2, 0.085, 0.035), (1.65, y, 0), "spruce", tint=0.9)
        for x in (0.09, 1.65, 3.2):
            m.box((0.09, 1.12, 0.045), (x, 0.74, 0.03), "spruce", tint=0.85)
        m.beam((0.1, 0.28, -0.03), (1.65, 1.16, -0.03), 0.08, 0.03, "spruce", tint=0.85)
    m.beam((1.8, 1.42, 0), (1.8, 1.98, 0), 0.07, 0.07, "grey_wood", up=(0, 0, 1))
    m.beam((1.86, 1.93, 0), (1.42, 1.93, 0), 0.05, 0.05, "grey_wood")
    lantern(m, (1.48, 1.93, 0), 1.5)
    lights_ground(m, 3.4, (1.2, 0, 0))


@model(TOWN + "feldmauer.glb", tris=(900, 190), seed=7)
def field_wall(m):
    """Three metres of stones that the frost brought up, dry laid, moss on top."""
    if m.detail:
        m.box((3.05, 0.74, 0.52), (0, 0.37, 0), "stone", taper=(0.98, 0.72), skip="-y")
        for x in (-0.9, 0.3, 1.1):
            m.box((0.5, 0.05, 0.34), (x, 0.76, 0), "plain", color=MOSS, skip="-y")
        return
    m.box((2.9, 0.62, 0.36), (0, 0.31, 0), "stone", tint=0.6, skip="-y")
    for row in range(3):
        x, deep = -1.52, 0.54 - 0.06 * row
        while x < 1.40:
            wide = min(m.rng.uniform(0.30, 0.55), 1.53 - x)
            tone = m.rng.uniform(0.72, 1.12)
            warm = (0.58 * tone, (0.55 + 0.02 * m.rng.uniform()) * tone, 0.49 * tone)
            m.box((wide, 0.27, deep * m.rng.uniform(0.92, 1.05)), (x + wide / 2, 0.125 + 0.235 * row, m.rng.normal(0, 0.015)), "stone", turn=(0, m.rng.normal(0, 3), m.rng.normal(0, 2.5)), bevel=0.045 if row == 2 else 0, taper=(0.95, 0.95), color=warm, skip="-y")
            x += wide
    for x in (-1.1, -0.2, 0.9):
        m.box((m.rng.uniform(0.3, 0.6), 0.04, 0.32), (x, 0.745, 0), "plain", color=MOSS, taper=(0.7, 0.6), skip="-y")


@model(TOWN + "weidezaun.glb", tris=(300, 120), seed=8, reach=0.2)
def electric_fence(m):
    """Twelve metres: white posts, two tapes, and one insulator too many."""
    for k in range(4):
        x = -4.5 + 3 * k
        m.box((0.05, 1.12, 0.05), (x, 0.56, 0), "white_paint", skip="-y")
        if not m.detail:
            for y in (0.55, 0.98):
                m.box((0.05, 0.05, 0.07), (x, y, -0.03), "black_steel")
    for y in (0.55, 0.98):
        pts = []
        for k in range(9):
            x = -6 + 1.5 * k
            sag = 0.05 if k % 2 else 0
            pts += [(x, y - sag - 0.012, -0.06), (x, y - sag + 0.016, -0.06)]
        faces = [[2 * k, 2 * k + 2, 2 * k + 3, 2 * k + 1] for k in range(8)]
        m.add(pts, faces + [f[::-1] for f in faces], "white_paint", grain=(1, 0, 0))


@model(TOWN + "raufe.glb", tris=(300, 215), seed=9)
def hay_rack(m):
    """A small roof, hay between the bars."""
    for x in (-1.15, 1.15):
        for z in (-0.62, 0.62):
            m.box((0.10, 1.85, 0.10), (x, 0.925, z), "grey_wood", skip="-y")
        m.box((0.08, 0.08, 1.5), (x, 1.80, 0), "grey_wood")
    for s in (-1, 1):
        m.box((2.8, 0.05, 1.02), (0, 2.08, s * 0.42), "roof", turn=(s * 28, 0, 0))
        m.box((2.35, 0.09, 0.05), (0, 0.62, s * 0.22), "grey_wood")
        m.box((2.35, 0.09, 0.05), (0, 1.42, s * 0.58), "grey_wood")
        for k in range(4 if m.detail else 9):
            x = -1.05 + 2.1 * k / (3 if m.detail else 8)
            m.rod((x, 0.62, s * 0.22), (x, 1.42, s * 0.58), 0.022, "beech", sides=4, caps=False)
    m.add([(-1.05, 0.64, 0), (1.05, 0.64, 0), (1.05, 1.45, 0.48), (-1.05, 1.45, 0.48), (1.05, 1.45, -0.48), (-1.05, 1.45, -0.48), (0.9, 1.62, 0), (-0.9, 1.62, 0)],
          [[1, 0, 3, 2], [0, 1, 4, 5], [2, 3, 7, 6], [5, 4, 6, 7], [1, 2, 6, 4], [0, 5, 7, 3]], "straw", color=(0.56, 0.52, 0.30))  # fmt: skip


@model(TOWN + "strohstapel.glb", tris=(670, 310), seed=10)
def bale_stack(m):
    """Square bales like steps, a tarpaulin over the highest: children know how to get up."""
    long, deep, high = 1.25, 0.85, 0.62
    rows = ((0, 4, 0), (0, 4, 1), (1, 3, 0), (0.5, 3, 1), (1.5, 2, 1)) if not m.detail else ((0, 4, 0), (0, 4, 1), (1, 3, 0.5))
    for level, (start, count, back) in zip((0, 0, 1, 1, 2) if not m.detail else (0, 0, 1), rows):
        for k in range(count):
            tone = m.rng.uniform(0.86, 1.1)
            m.box((long - 0.03, high, deep - 0.02), (-1.9 + long * (start + k) + m.rng.normal(0, 0.02), high * (level + 0.5), deep * (back - 0.5) + m.rng.normal(0, 0.02)), "straw", bevel=0.035, color=(0.68 * tone, 0.59 * tone, 0.38 * tone), skip="-y")
    m.box((2.5, 0.04, 1.0), (0.98, 1.90 if not m.detail else 1.3, 0.40), "olive", turn=(2, 0, 2))
    lantern(m, (-1.85, 1.15, -0.5), 1.6)
    lights_ground(m, 3.8, (-1.3, 0, -1.6))


@model(TOWN + "bienen.glb", tris=(580, 275), seed=11)
def bee_hives(m):
    """Five painted hives on a beam, stones on their lids."""
    for z in (-0.16, 0.16):
        m.box((3.5, 0.10, 0.08), (0, 0.30, z), "grey_wood")
    for x in (-1.5, 0, 1.5):
        m.box((0.24, 0.25, 0.42), (x, 0.125, 0), "stone", skip="-y")
    paints = ((0.80, 0.66, 0.28), (0.42, 0.56, 0.66), (0.86, 0.84, 0.78), (0.60, 0.30, 0.24), (0.52, 0.62, 0.44))
    for k, paint in enumerate(paints):
        x, tall = -1.4 + 0.7 * k, (2, 3, 2, 2, 3)[k]
        for i in range(tall):
            m.box((0.48, 0.235, 0.44), (x, 0.47 + 0.24 * i, 0), "paint_plain", color=paint, bevel=0.008, skip="-y+y" if i < tall - 1 else "-y")
        m.box((0.54, 0.05, 0.50), (x, 0.38 + 0.24 * tall, 0), "steel")
        m.box((0.26, 0.02, 0.02), (x, 0.40, -0.225), "rubber", skip="+z")
        if not m.detail:
            m.box((0.20, 0.10, 0.16), (x + 0.04, 0.455 + 0.24 * tall, 0.03), "stone", bevel=0.03, skip="-y")


@model(TOWN + "lesesteine.glb", tris=(490, 190), seed=12)
def stone_heap(m):
    """A boulder that nobody could move, and what was thrown beside it since."""
    m.lathe([(0.80, 0), (0.88, 0.28), (0.74, 0.70), (0.42, 0.98), (0, 1.05)], "stone", (0.1, 0, 0.05), sides=9, caps=False, crease=70, turn=(3, 0, 4))
    for k in range(6 if m.detail else 13):
        a, d, r = k * 2.4, 0.85 + 0.075 * k, m.rng.uniform(0.16, 0.34)
        tone = m.rng.uniform(0.75, 1.15)
        m.lathe([(r, 0), (r * 1.05, r * 0.4), (r * 0.62, r * 0.95), (0, r * 1.05)], "stone", (0.1 + d * math.cos(a), 0, 0.05 + d * 0.8 * math.sin(a)), sides=6, caps=False, crease=70, start=a, color=(0.57 * tone, 0.54 * tone, 0.50 * tone))
    for k in range(3):
        m.box((0.42 - 0.08 * k, 0.03, 0.34), (-0.1 + 0.25 * k, 0.97 - 0.13 * k, -0.1 + 0.1 * k), "plain", color=MOSS, turn=(4, 20 * k, -14 * k), skip="-y")


@model(TOWN + "bauwagen.glb", tris=(1000, 560), seed=13, reach=0.6)
def site_caravan(m):
    """On wheels, with a stovepipe, steps and somebody's lamp behind the window: 4.4 m long, its door towards -z."""
    w, d, low, high = 2.2, 1.1, 0.72, 2.55
    for s in (-1, 1):
        m.panel((s * w, low, s * d), (-s * w, low, s * d) if False else (s * w, low, -s * d), (s * w, high, s * d), 4 if m.detail else 10, "green_paint")
        m.panel((-s * w, low, s * d), (s * w, low, s * d), (-s * w, high, s * d), 4 if m.detail else 10, "green_paint")
        for x in (-w, w):
            m.box((0.08, high - low, 0.08), (x, (low + high) / 2, s * d), "white_paint", skip="-y+y")
    m.box((2 * w + 0.1, 0.14, 2 * d), (0, low - 0.05, 0), "iron")
    roof = [(-d - 0.16, high - 0.02), (-d * 0.55, high + 0.26), (0, high + 0.34), (d * 0.55, high + 0.26), (d + 0.16, high - 0.02)]
    m.loft([[(x, y, z) for z, y in roof] for x in (-w - 0.18, w + 0.18)], "steel", closed=False, caps=False, tint=0.75)
    m.loft([[(x, y - 0.03, z) for z, y in roof[::-1]] for x in (-w - 0.18, w + 0.18)], "white_paint", closed=False, caps=False, tint=0.6)
    for s in (-1, 1):
        m.add([(s * w, high, -d), (s * w, high, d), (s * w, high + 0.25, d * 0.55), (s * w, high + 0.33, 0), (s * w, high + 0.25, -d * 0.55)], [[0, 1, 2, 3, 4][:: -s]], "green_paint")
    m.rod((-1.5, high + 0.1, 0.4), (-1.5, high + 0.95, 0.4), 0.06, "iron", sides=7)
    m.lathe([(0.11, high + 0.98), (0, high + 1.07)], "iron", (-1.5, 0, 0.4), sides=7, caps=False)
    m.box((0.80, 1.68, 0.05), (-1.25, low + 0.86, -d - 0.02), "white_paint", skip="+z", bevel=0.01)
    for x, z, turn in ((0.85, -d, 0), (0.3, d, 180)):
        with m.move((x, 1.78, z), turn=(0, turn, 0)):
            m.box((1.0, 0.72, 0.05), (0, 0, -0.02), "white_paint", skip="+z", bevel=0.01)
            for e in (-0.23, 0.23):
                pane(m, (0.40, 0.58, 0.02), (e, 0, -0.045), skip="+z")
    for k in range(2):
        m.box((0.75, 0.05, 0.22), (-1.25, 0.24 + 0.24 * k, -d - 0.36 + 0.22 * k), "grey_wood")
    m.box((1.3, 0.26, 0.30), (0.85, 0.13, -d - 0.28), "clay", skip="-y", bevel=0.015)
    flowers(m, [(0.35 + 0.25 * k, -d - 0.28) for k in range(5)], 0.30, [(0.78, 0.17, 0.22), (0.86, 0.82, 0.78)])
    for s in (-1, 1):
        for x in (-1.45, 1.45):
            m.lathe([(0.12, -0.08), (0.32, -0.08), (0.32, 0.08), (0.12, 0.08)], "rubber", (x, 0.32, s * 0.86), turn=(90, 0, 0), sides=14, caps=True)
    m.beam((w, 0.62, 0), (w + 0.85, 0.50, 0), 0.08, 0.08, "iron")
    lights_ground(m, 2.6, (0.85, 0, -d - 1.5))


@model(TOWN + "heuschober.glb", tris=(900, 400), seed=14, reach=0.8)
def hay_barn(m):
    """Open on three sides, six metres long: bales, a ladder and a lantern on the middle post."""
    w, d, eave, ridge = 3.0, 1.9, 2.7, 3.9
    for x in (-w, 0, w):
        for z in (-d, d):
            m.box((0.18, eave, 0.18), (x, eave / 2, z), "grey_wood", skip="-y+y")
        m.beam((x, eave, -d), (x, eave, d), 0.14, 0.16, "grey_wood")
    for s in (-1, 1):
        m.beam((-w - 0.3, eave, s * d), (w + 0.3, eave, s * d), 0.15, 0.18, "grey_wood")
        q = [(-w - 0.55, eave - 0.22, s * (d + 0.45)), (w + 0.55, eave - 0.22, s * (d + 0.45)), (w + 0.55, ridge, 0), (-w - 0.55, ridge, 0)]
        m.add(q, [[0, 1, 2, 3] if s > 0 else [3, 2, 1, 0]], "roof", grain=(1, 0, 0))
        m.add([(x, y - 0.05, z) for x, y, z in q], [[3, 2, 1, 0] if s > 0 else [0, 1, 2, 3]], "oak_dark", grain=(1, 0, 0))
        m.add([(s * (w + 0.1), eave, -d), (s * (w + 0.1), eave, d), (s * (w + 0.1), ridge - 0.1, 0)], [[0, 1, 2], [2, 1, 0]], "oak_dark", grain=(0, 1, 0))
    m.panel((-w, 0.1, d), (w, 0.1, d), (-w, eave, d), 5 if m.detail else 12, "oak_dark", both=True)
    for level, row in ((0, (-2.3, -1.0, 0.3, 1.6)), (1, (-2.2, -0.9, 0.4)), (2, (-1.6,))):
        for x in row[:: 2 if m.detail and level else 1]:
            for z in (1.0, -0.75):
                tone = m.rng.uniform(0.86, 1.08)
                m.box((1.25, 0.68, 1.65), (x + m.rng.normal(0, 0.03), 0.34 + 0.69 * level, z + m.rng.normal(0, 0.06)), "straw", bevel=0.04, color=(0.68 * tone, 0.59 * tone, 0.37 * tone), skip="-y")
    for s in (-0.18, 0.18):
        m.beam((2.35 + s, 0, -0.5), (2.35 + s, 2.75, 0.2), 0.05, 0.05, "beech")
    for k in range(3 if m.detail else 7):
        t = (k + 0.6) / (3 if m.detail else 7)
        m.rod((2.17, 2.75 * t, -0.5 + 0.7 * t), (2.53, 2.75 * t, -0.5 + 0.7 * t), 0.018, "beech", sides=4, caps=False)
    lantern(m, (0, eave - 0.12, -d - 0.16), 1.5)


@model(TOWN + "fahrspur.glb", tris=(150, 40), seed=15, ground=False)
def ruts(m):
    """Six metres of a field track: what tyres left of the grass, along z."""
    for s in (-1, 1):
        n = 5 if m.detail else 19
        z = np.linspace(-3.25, 3.25, n)
        left, right = s * 0.78 - 0.19 + m.rng.normal(0, 0.05, n), s * 0.78 + 0.19 + m.rng.normal(0, 0.05, n)
        pts = [p for i in range(n) for p in ((left[i], 0, z[i]), (s * 0.78, 0, z[i]), (right[i], 0, z[i]))]
        tone = np.array([(v * t, v * 0.86 * t, v * 0.60 * t) for t in m.rng.uniform(0.8, 1.2, n) for v in (0.36, 0.27, 0.36)])  # wet in the middle
        faces = [[3 * i + k, 3 * i + 3 + k, 3 * i + 4 + k, 3 * i + 1 + k] for i in range(n - 1) for k in (0, 1)]
        m.add(pts, faces, "plain", colors=tone, shade=False, normals=[(0, 1, 0)] * len(pts))


@model(TOWN + "grenzstein.glb", tris=(90, 50), seed=16)
def trig_stone(m):
    """For surveyors; walkers leave a coin on it."""
    m.box((0.30, 0.62, 0.30), (0, 0.31, 0), "stone", bevel=0.035, taper=(0.9, 0.9), skip="-y", tint=1.2)
    m.box((0.17, 0.02, 0.17), (0, 0.625, 0), "brass")


@model(TOWN + "tuempel.glb", tris=(130, 100), seed=17, ground=False)
def puddle(m):
    """A small pond in a meadow, five metres wide; its reeds are planted."""
    n = 12
    edge = [(2.3 * m.rng.uniform(0.85, 1.1), k * math.tau / n) for k in range(n)]
    rim = [(r * math.cos(a), 0.035, r * 0.8 * math.sin(a)) for r, a in edge]
    out = [((r + 0.42) * math.cos(a), 0.015, (r + 0.42) * 0.8 * math.sin(a)) for r, a in edge]
    m.add([(0, 0.035, 0)] + rim, [[0, 1 + (k + 1) % n, 1 + k] for k in range(n)], "glass_dark", color=(0.10, 0.15, 0.16), shade=False)
    m.add(rim + out, [[k, (k + 1) % n, n + (k + 1) % n, n + k] for k in range(n)], "forest", color=(0.6, 0.52, 0.42), shade=False)
    for k in range(5):
        m.lathe([(0.2, 0), (0.18, 0.12), (0, 0.19)], "stone", (1.9 + 0.22 * k, 0, -1.1 + 0.35 * k), sides=6, caps=False, crease=70)


@model(TREE + "Pappel.glb", seed=61, tris=(420, 190, 75))
def poplar(m):
    """Slim and high, as they stand in rows along tracks."""
    high, wide, tall = 16.0, 1.45, 7.0
    wood(m, high * 0.9, 0.24, "furrowed", 71)
    c = Crown(m, (0, high - tall, 0), (wide, tall, wide), 71)
    for k in range(150):
        t = (k + 0.5) / 150
        a, r = k * 2.399963, wide * math.sin(math.pi * (0.10 + 0.88 * t) ** 0.8) ** 0.6 * c.rng.uniform(0.35, 0.95)
        face, size = a + c.rng.normal(0, 0.6), 1.3 * c.rng.uniform(0.8, 1.2) * (1.1 - 0.3 * t)
        c.lump = np.array((0.6 * r * math.cos(a), high - 2 * tall * (1 - t), 0.6 * r * math.sin(a))), np.ones(3) * 0.9
        c.add(c.lump[0] * (1.6, 1, 1.6), (-math.sin(face), 0, math.cos(face)), (0.2 * math.cos(a), 1, 0.2 * math.sin(a)), size, size * 1.35, "linde2" if k % 2 else "linde")
    c.done(tint=(1.02, 1.06, 0.88), vary=0.07, dark=0.5)
    centred(m)


# --- parks ---


@model(TOWN + "rondell.glb", tris=(1300, 620), seed=22)
def round_bed(m):
    """Three metres across, edged with clinker; a lamp in its middle lights it by night."""
    m.lathe([(1.62, 0), (1.62, 0.15), (1.48, 0.15), (1.46, 0.11)], "brick", sides=20, caps=False)
    m.lathe([(1.47, 0.10), (0.7, 0.17), (0, 0.20)], "plain", sides=14, caps=False, color=(0.27, 0.20, 0.14))
    rings = ((1.12, 11, LOW, 0.75, 0.34), (0.72, 7, HALF, 0.9, 0.50), (0.26, 3, TALL, 0.9, 0.74))
    with m.move(at=(0, 0.14, 0)):
        stand(m, [(r * math.cos(i * math.tau / n + r), r * math.sin(i * math.tau / n + r), *kind) for r, n, *kind in rings for i in range(n)], 22)
    m.rod((0, 0.1, 0), (0, 0.95, 0), 0.03, "iron", sides=6)
    glass(m, (0.15, 0.17, 0.15), (0, 1.03, 0))
    m.lathe([(0.15, 1.12), (0, 1.20)], "iron", sides=8)
    lights_ground(m, 3.4, high=0.07)


# --- gardens ---


@model(TOWN + "trittsteine.glb", tris=(380, 120), seed=31, ground=False)
def stepping_stones(m):
    """Ten flat ones, six metres along z."""
    for k in range(10):
        r = m.rng.uniform(0.22, 0.28)
        m.lathe([(r, 0), (r * 0.94, 0.045)], "stone", (0.07 * (-1) ** k, 0, -2.75 + 0.61 * k), sides=7, start=k, tint=m.rng.uniform(0.95, 1.25))


@model(TOWN + "solarleuchte.glb", tris=(70, 40), seed=32)
def solar_lamp(m):
    """Knee-high; the sun filled it by day."""
    m.rod((0, 0, 0), (0, 0.38, 0), 0.012, "steel", sides=4)
    glass(m, (0.10, 0.11, 0.10), (0, 0.43, 0))
    m.lathe([(0.09, 0.49), (0.08, 0.515)], "black_steel", sides=8)
    lights_ground(m, 1.3)


@model(TOWN + "lichterkette.glb", tris=(300, 200), seed=33)
def string_of_lights(m):
    """Between two poles, four metres: bulbs that nobody takes down after the party."""
    for x in (-2, 2):
        m.rod((x, 0, 0), (x * 1.02, 2.5, 0), 0.03, "spruce", sides=6)
    path = [(x, 2.45 - 0.38 * (1 - (x / 2) ** 2), 0) for x in np.linspace(-2, 2, 9)]
    m.tube(path, 0.010, "rubber", sides=3, caps=False)
    for k in range(9):
        x = -1.78 + 0.445 * k
        y = 2.45 - 0.38 * (1 - (x / 2) ** 2) - 0.075
        if m.detail:
            glass(m, (0.09, 0.11, 0.09), (x, y, 0))
        else:
            with m.named("Laternenlicht"):
                m.lathe([(0, -0.06), (0.05, -0.01), (0.03, 0.05)], "plain", (x, y, 0), sides=6, caps=True, color=(1, 1, 1), shade=False)
    lights_ground(m, 3.0)


# --- yards ---


@model(TOWN + "fahrraddach.glb", tris=(1170, 965), seed=41, reach=0.6)
def bicycle_shelter(m):
    """Five metres, open towards -z: six bicycles below a curved roof with a lamp."""
    for x in (-2.4, 0, 2.4):
        m.rod((x, 0, 0.85), (x, 2.25, 0.85), 0.045, "steel", sides=6)
        m.beam((x, 2.22, 0.85), (x, 2.42, -1.0), 0.05, 0.08, "steel")
    roof = [(1.05, 2.22), (0.5, 2.40), (-0.3, 2.50), (-1.15, 2.47)]
    m.loft([[(x, y, z) for z, y in roof] for x in (-2.65, 2.65)], "blue_paint", closed=False, caps=False)
    m.loft([[(x, y - 0.03, z) for z, y in roof[::-1]] for x in (-2.65, 2.65)], "steel", closed=False, caps=False, tint=0.8)
    glass(m, (1.2, 0.05, 0.12), (0, 2.38, -0.2))
    paints = ("red_paint", "blue_paint", "green_paint", "black_steel", "steel", "white_paint")
    for k in range(6):
        with m.move((-2.05 + 0.82 * k, 0, 0.05), turn=(0, m.rng.normal(0, 3), m.rng.normal(0, 2))):
            for z in (-0.52, 0.52):
                m.tube([(0, 0.34 + 0.32 * math.sin(a), z + 0.32 * math.cos(a)) for a in np.linspace(0, math.tau, 7 if m.detail else 11)], 0.018, "rubber", sides=3, caps=False)
            kind = paints[k]
            for a, b in (((0, 0.34, 0.52), (0, 0.78, 0.20)), ((0, 0.30, 0.05), (0, 0.78, 0.20)), ((0, 0.30, 0.05), (0, 0.80, -0.36)), ((0, 0.76, 0.18), (0, 0.80, -0.36)), ((0, 0.34, -0.52), (0, 0.98, -0.32)))[:: 2 if m.detail else 1]:
                m.rod(a, b, 0.018, kind, sides=3, caps=False)
            m.box((0.14, 0.05, 0.24), (0, 0.88, 0.22), "rubber")
            m.box((0.52, 0.03, 0.03), (0, 1.0, -0.32), "rubber")
    lights_ground(m, 3.6, (0, 0, -1.2), 0.12)


@model(TOWN + "anhaenger.glb", tris=(420, 190), seed=42)
def trailer(m):
    """For a car, under its tarpaulin: 2.6 m long."""
    m.box((1.35, 0.10, 2.1), (0, 0.52, 0.1), "iron")
    m.box((1.38, 0.38, 2.12), (0, 0.74, 0.1), "steel", bevel=0.01, skip="-y+y")
    m.box((1.42, 0.62, 2.16), (0, 1.22, 0.1), "blue_cloth", taper=(0.94, 0.96), bevel=0.04, skip="-y")
    for s in (-1, 1):
        m.lathe([(0.10, -0.08), (0.28, -0.08), (0.28, 0.08), (0.10, 0.08)], "rubber", (s * 0.78, 0.28, 0.2), turn=(0, 0, 90), sides=12, caps=True)
        m.box((0.22, 0.03, 0.66), (s * 0.78, 0.60, 0.2), "black_steel")
    m.beam((0, 0.48, -0.9), (0, 0.42, -1.75), 0.07, 0.07, "iron")
    m.rod((0, 0, -1.45), (0, 0.55, -1.45), 0.022, "steel", sides=5)


@model(TOWN + "stapler.glb", tris=(790, 440), seed=43)
def forklift(m):
    """Yellow, its forks down, a pallet on them; drives to -z."""
    m.box((1.0, 0.62, 1.5), (0, 0.58, 0.35), "paint_plain", color=(0.84, 0.58, 0.14), bevel=0.05)
    m.box((1.0, 0.45, 0.5), (0, 1.05, 0.88), "paint_plain", color=(0.84, 0.58, 0.14), bevel=0.05)
    m.box((0.55, 0.12, 0.5), (0, 0.97, 0.3), "rubber", bevel=0.02)
    m.box((0.52, 0.5, 0.1), (0, 1.25, 0.56), "rubber", bevel=0.02)
    for x in (-0.44, 0.44):
        m.beam((x, 0.9, -0.32), (x, 2.05, -0.12), 0.05, 0.05, "black_steel")
        m.beam((x, 1.25, 1.0), (x, 2.05, 0.75), 0.05, 0.05, "black_steel")
        m.box((0.09, 2.1, 0.10), (x * 0.75, 1.08, -0.55), "iron", skip="-y")
        m.box((0.10, 0.045, 1.05), (x * 0.62, 0.08, -1.1), "iron")
        for z, r in ((-0.2, 0.30), (0.85, 0.25)):
            m.lathe([(0.10, -0.09), (r, -0.09), (r, 0.09), (0.10, 0.09)], "rubber", (x * 1.12, r, z), turn=(0, 0, 90), sides=12, caps=True)
    m.box((0.98, 0.05, 0.98), (0, 2.07, 0.32), "black_steel")
    for y in (0.5, 1.1, 2.0):
        m.box((0.75, 0.08, 0.05), (0, y, -0.55), "iron")
    m.box((1.1, 0.11, 0.85), (0, 0.165, -1.15), "spruce", skip="-y")
    for k in range(3):
        m.box((0.34, 0.42, 0.7), (-0.35 + 0.35 * k, 0.43, -1.15), "linen", bevel=0.03, tint=0.95 - 0.06 * k, skip="-y")


@model(TOWN + "kabeltrommel.glb", tris=(280, 160), seed=44)
def cable_drum(m):
    """As high as a child, some cable left on it."""
    for x in (-0.42, 0.42):
        m.lathe([(0.66, -0.035), (0.66, 0.035)], "spruce", (x, 0.66, 0), turn=(0, 0, 90), sides=16)
        m.lathe([(0.10, -0.045), (0.10, 0.045)], "iron", (x, 0.66, 0), turn=(0, 0, 90), sides=6)
    m.lathe([(0.42, -0.39), (0.45, -0.2), (0.42, 0), (0.45, 0.2), (0.42, 0.39)], "rubber", (0, 0.66, 0), turn=(0, 0, 90), sides=14, caps=False)


@model(TOWN + "wandleuchte.glb", tris=(60, 40), seed=45)
def wall_lamp(m):
    """On a hall behind it, towards +z: shines down its wall and onto the yard."""
    m.box((0.34, 0.24, 0.05), (0, 0.16, 0.20), "steel")
    m.box((0.46, 0.07, 0.34), (0, 0.24, 0.03), "black_steel", skip="-y")
    glass(m, (0.38, 0.05, 0.24), (0, 0.20, 0.02))
