"""What makes a landscape of a plan: reeds, bridges, the railway, and what stands in yards and allotments."""
import math

import numpy as np

from kit import model
from street import TOWN

RAIL = 10.0  # metres of track in one piece


@model("objects/Strauch/Schilf.glb", tris=(290, 110, 20), seed=61)
def reeds(m):
    """A clump as high as a man, with brown heads."""
    rng = np.random.default_rng(61)
    for k in range((30, 17, 7)[m.detail]):
        a, r = k * 2.399963, 0.62 * math.sqrt((k + 0.5) / (30, 17, 7)[m.detail])
        x, z, high = math.cos(a) * r, math.sin(a) * r, rng.uniform(1.15, 1.95)
        lean, wide = rng.uniform(0.05, 0.42), (0.022, 0.034, 0.075)[m.detail]
        b = a + rng.uniform(-0.9, 0.9)
        side = np.array((-math.sin(b + 0.7), 0, math.cos(b + 0.7))) * wide
        foot, top = np.array((x, 0, z)), np.array((x + math.cos(b) * lean, high, z + math.sin(b) * lean))
        knee = foot + (top - foot) * (0.55, 0.62, 0.55) * np.array((0.5, 1, 0.5))
        tone = np.array((0.36, 0.46, 0.17)) * rng.uniform(0.75, 1.2) + (0.10 * rng.uniform(0, 1), 0.03, 0)
        blade = [foot - side * 0.6, foot + side * 0.6, knee + side, knee - side, top]
        faces = [[0, 1, 2, 3], [3, 2, 4], [3, 2, 1, 0], [4, 2, 3]] if m.detail < 2 else [[0, 1, 4], [4, 1, 0]]
        m.add(blade, faces, "plain", color=tuple(np.clip(tone, 0, 1)), shade=False, crease=80)
        if k % 5 == 0 and not m.detail:
            m.rod(top - (0, 0.26, 0), top - (0, 0.06, 0), 0.017, "plain", sides=5, color=(0.30, 0.19, 0.10), shade=False)


@model(TOWN + "bruecke.glb", tris=(620, 200), seed=62, reach=0.5)
def parapet(m):
    """One side of a small bridge, 9 m long; the water comes out of the arch towards -z."""
    half, span, rise = 4.5, 2.0, 0.50
    arch = [(-span * math.cos(a), rise * math.sin(a)) for a in np.linspace(0, math.pi, 7 if m.detail else 13)]
    wall = [(-half, 0), *arch, (half, 0), (half, 0.62), (-half, 0.62)]
    m.slab(wall, 0.34, "stone", (0, 0, 0), bevel=0 if m.detail else 0.02)
    m.box((2 * span + 0.2, 0.66, 0.02), (0, 0.33, 0.16), "plain", color=(0.035, 0.04, 0.04), shade=False)
    m.box((2 * half + 0.1, 0.09, 0.46), (0, 0.665, 0), "stone", bevel=0.02, tint=1.1)
    if not m.detail:  # the stones of the arch
        for k, a in enumerate(np.linspace(0.10, math.pi - 0.10, 13)):
            at = (-math.cos(a) * (span + 0.10), math.sin(a) * (rise + 0.06) + 0.03, -0.185)
            m.box((0.30, 0.20, 0.06), at, "stone", turn=(0, 0, -math.degrees(a) * 0.6 + 54), tint=1.12 if k % 2 else 0.95)
    for x in (-half, half):
        m.box((0.55, 1.16, 0.55), (x, 0.58, 0), "stone", bevel=0.03)
        m.box((0.66, 0.10, 0.66), (x, 1.21, 0), "stone", bevel=0.03, tint=1.1)
    for y in (0.92, 1.10):
        m.beam((-half, y, 0), (half, y, 0), 0.05, 0.05, "green_paint", skip="-z+z")
    for x in np.arange(-3.6, 3.7, 1.2):
        m.beam((x, 0.70, 0), (x, 1.12, 0), 0.045, 0.045, "green_paint", skip="-z+z")


def rails(m, low):
    for x in (-0.75, 0.75):
        m.box((0.07, 0.13, RAIL), (x, low + 0.065, 0), "iron", skip="-y-z+z", color=(0.30, 0.20, 0.15))
        m.box((0.065, 0.012, RAIL), (x, low + 0.135, 0), "steel", skip="-y-z+z", tint=1.15)


@model(TOWN + "gleis.glb", tris=(330, 60), seed=63, reach=0.3)
def track(m):
    """Ten metres along z on their bed of stones."""
    bed = [(-1.95, 0), (1.95, 0), (1.45, 0.20), (-1.45, 0.20)]
    rings = [[(x, y, z) for x, y in bed] for z in (-RAIL / 2, RAIL / 2)]
    m.loft(rings, "concrete", caps=False, color=(0.47, 0.43, 0.39))
    for k in range(0 if m.detail else 15):
        m.box((2.5, 0.09, 0.25), (0, 0.215, -RAIL / 2 + (k + 0.5) * RAIL / 15), "oak_dark", skip="-y")
    rails(m, 0.22)


@model(TOWN + "gleis_weg.glb", tris=(120, 60), seed=64, reach=0.3)
def level_crossing(m):
    """The same where a street runs across: boards between the rails."""
    for x, wide in ((-1.25, 0.85), (0, 1.34), (1.25, 0.85)):
        m.box((wide, 0.05, RAIL), (x, 0.035, 0), "concrete", skip="-y", color=(0.40, 0.39, 0.38))
    with m.move((0, -0.085, 0)):
        rails(m, 0)


@model(TOWN + "andreaskreuz.glb", tris=(190, 120), seed=65)
def crossbuck(m):
    """Looks to -z."""
    m.rod((0, 0, 0), (0, 2.9, 0), 0.045, "steel", sides=8)
    for s in (-1, 1):
        with m.move((0, 2.55, -0.07), turn=(0, 0, 32 * s)):
            m.box((1.25, 0.17, 0.02), (0, 0, 0), "white_paint")
            for e in (-1, 1):
                m.box((0.24, 0.172, 0.026), (0.51 * e, 0, 0), "red_paint")
    m.box((0.34, 0.52, 0.12), (0, 1.78, -0.08), "black_steel", bevel=0.02)
    m.lathe([(0.10, 0), (0.09, 0.03), (0, 0.045)], "red_paint", (0, 1.78, -0.14), turn=(-90, 0, 0), sides=12, caps=False)


@model(TOWN + "bahnsteig.glb", tris=(260, 120), seed=66, reach=0.5)
def platform(m):
    """Ten metres of platform along z; the train stops at -x."""
    m.box((2.7, 0.30, RAIL), (0.05, 0.15, 0), "concrete", skip="-y", color=(0.62, 0.60, 0.57))
    m.box((0.42, 0.05, RAIL), (-1.22, 0.315, 0), "stone", skip="-y-z+z", bevel=0.01, tint=1.15)
    m.box((0.10, 0.008, RAIL), (-0.86, 0.306, 0), "white_paint", skip="-y-z+z")
    for k in range(0 if m.detail else 6):
        m.box((2.1, 0.006, 0.03), (0.3, 0.302, -RAIL / 2 + (k + 0.5) * RAIL / 6), "plain", color=(0.30, 0.29, 0.28), skip="-y")


@model(TOWN + "bahnhofsschild.glb", tris=(60, 60), seed=67)
def station_sign(m):
    for x in (-1.25, 1.25):
        m.rod((x, 0, 0), (x, 2.75, 0), 0.04, "steel", sides=6)
    m.box((2.7, 0.55, 0.05), (0, 2.4, 0), "blue_paint", tint=0.8)


@model(TOWN + "triebwagen.glb", tris=(1300, 900), seed=68, reach=0.8)
def railcar(m):
    """A red railcar of 17 m along z, doors on both sides."""
    long, w, low, high = 8.5, 1.42, 0.62, 3.55
    half = lambda k, top: [(w * k * 0.96, low), (w * k, low + 0.25), (w * k, 1.72), (w * k * 0.985, 2.62), (w * k * 0.93, 3.10 * top), (w * k * 0.62, 3.44 * top), (0, high * top)]
    ends = [(-long, 0.86, 0.95), (-long + 0.35, 0.97, 0.99), (-long + 1.0, 1, 1), (long - 1.0, 1, 1), (long - 0.35, 0.97, 0.99), (long, 0.86, 0.95)]
    rings = []
    for z, k, top in ends:
        h = half(k, top)
        rings.append([(x, y, z) for x, y in h] + [(-x, y, z) for x, y in h[-2::-1]] + [(0, low - 0.02, z)])

    def paint(k, i):
        side = min(i, 11 - i)
        return "rubber" if i >= 12 else "red_paint" if side < 3 else "car_white"

    m.loft(rings, paint, crease=30, grain=(0, 0, 1))
    for s in (-1, 1):
        for k in range(8):
            z = -6.3 + 1.8 * k
            if k in (2, 5):  # doors
                m.box((0.03, 1.95, 1.25), (s * 1.425, 1.70, z), "car_white", skip="-x" if s > 0 else "+x")
                for e in (-0.31, 0.31):
                    m.box((0.02, 0.95, 0.46), (s * 1.445, 2.05, z + e), "glass_dark", skip="-x" if s > 0 else "+x")
            else:
                m.box((0.02, 0.80, 1.40), (s * 1.418, 2.12, z), "glass_dark", skip="-x" if s > 0 else "+x")
        m.box((2.0, 0.85, 0.05), (0, 2.28, s * (long - 0.02)), "glass_dark", turn=(s * 4, 0, 0))
        for e in (-0.85, 0.85):
            m.lathe([(0.11, 0), (0.10, 0.05), (0, 0.06)], "glass_lamp" if s < 0 else "red_paint", (e, 1.30, s * (long - 0.01)), turn=(90 * s, 0, 0), sides=10, caps=False)
            m.lathe([(0.19, 0), (0.19, 0.10), (0, 0.10)], "iron", (e, 0.86, s * (long + 0.02)), turn=(90 * s, 0, 0), sides=10, caps=False)
        for z in (s * 6.6, s * 4.4):
            for e in (-0.75, 0.75):
                m.lathe([(0.42, -0.06), (0.42, 0.06), (0, 0.07)], "iron", (e, 0.42, z), turn=(0, 0, 90), sides=14)
        m.box((2.0, 0.26, 3.2), (0, 0.50, s * 5.5), "black_steel")
    m.box((2.2, 0.42, 5.2), (0, 0.42, 0), "black_steel", bevel=0.03)
    m.box((1.2, 0.22, 3.0), (0, 3.58, 1.5), "steel", bevel=0.03)


# --- yards ---


@model(TOWN + "container.glb", tris=(620, 330), seed=69, reach=0.8)
def container(m):
    """Six metres along z, doors at -z; the game paints its steel."""
    with m.part("Lack"):
        m.box((2.3, 2.36, 5.9), (0, 1.31, 0), "paint_plain", skip="-y")
        for s in (-1, 1):
            for k in range(0 if m.detail else 14):
                m.box((0.05, 2.1, 0.20), (s * 1.165, 1.31, -2.6 + 0.4 * k), "paint_plain", skip="-x" if s > 0 else "+x")
            m.box((0.14, 2.5, 0.14), (s * 1.15, 1.3, -2.96), "paint_plain")
            m.box((0.14, 2.5, 0.14), (s * 1.15, 1.3, 2.96), "paint_plain")
            for y in (0.12, 2.52):
                m.box((0.12, 0.14, 5.9), (s * 1.16, y, 0), "paint_plain")
        for k in range(4 if m.detail else 6):  # ribs at its back
            m.box((0.2, 2.1, 0.05), (-0.9 + 1.8 * k / (3 if m.detail else 5), 1.31, 2.97), "paint_plain", skip="-z")
    for s in (-1, 1):  # whose it is
        m.box((0.012, 0.5, 1.9), (s * 1.197, 1.95, 1.4), "cloth_white", skip="-x" if s > 0 else "+x")
        m.box((0.006, 0.3, 0.45), (s * 1.207, 1.95, 1.4 + s * 0.62), "blue_paint", skip="-x" if s > 0 else "+x")
        m.box((0.006, 0.09, 1.05), (s * 1.207, 1.95, 1.4 - s * 0.25), "black_steel", skip="-x" if s > 0 else "+x")
    m.box((1.3, 0.42, 0.012), (0, 1.95, 3.0), "cloth_white", skip="-z")
    m.box((0.3, 0.26, 0.006), (-0.42, 1.95, 3.01), "blue_paint", skip="-z")
    m.box((0.72, 0.08, 0.006), (0.16, 1.95, 3.01), "black_steel", skip="-z")
    for x in (-0.75, -0.30, 0.30, 0.75):
        m.rod((x, 0.25, -2.99), (x, 2.4, -2.99), 0.018, "steel", sides=5)
    m.box((0.02, 2.2, 0.01), (0, 1.3, -2.965), "black_steel")


@model(TOWN + "paletten.glb", tris=(760, 80), seed=70)
def pallets(m):
    """Goods under film, and empty pallets beside them."""
    def pallet(x, y, z, turn=0):
        with m.move((x, y, z), turn=(0, turn, 0)):
            for k in range(5):
                m.box((1.2, 0.022, 0.13), (0, 0.133, -0.335 + 0.1675 * k), "spruce", skip="-y")
            for e in (-0.33, 0, 0.33):
                m.box((1.2, 0.10, 0.10), (0, 0.07, e), "spruce", skip="+y")
    if m.detail:
        m.box((1.2, 0.14, 0.8), (0, 0.07, 0), "spruce", skip="-y")
        m.box((1.2, 0.84, 0.8), (1.45, 0.42, 0.1), "spruce", skip="-y", turn=(0, 6, 0))
    else:
        pallet(0, 0, 0)
        for k in range(6):
            pallet(1.45, 0.145 * k, 0.1, (6, 3, 9, 5, 7, 4)[k])
    for k, (w, h, d, x) in enumerate(((0.56, 0.5, 0.74, -0.29), (0.56, 0.5, 0.74, 0.29), (0.56, 0.46, 0.74, -0.29), (0.5, 0.40, 0.7, 0.27))):
        m.box((w, h, d), (x, 0.15 + h / 2 + 0.5 * (k // 2), 0), "straw", color=((0.66, 0.50, 0.32), (0.70, 0.55, 0.36), (0.78, 0.80, 0.80), (0.62, 0.47, 0.30))[k], bevel=0.01)


def barn_door(m, kind="green_paint"):
    """Two leaves with crossed boards, 4 m wide, on the wall behind them."""
    m.box((4.4, 0.16, 0.16), (0, 3.58, 0.02), "oak_dark")
    for s in (-1, 1):
        with m.move((s * 1.02, 0, 0)):
            if m.detail:
                m.box((2.0, 3.4, 0.05), (0, 1.75, 0), kind, skip="+z-y")
                continue
            for k in range(9):
                m.box((0.214, 3.4, 0.04), (-0.87 + 0.2175 * k, 1.75, 0), kind, skip="+z-y")
            for y in (0.35, 1.75, 3.15):
                m.box((1.94, 0.18, 0.04), (0, y, -0.04), "white_paint", skip="+z")
            for a, b in ((0.42, 1.68), (1.82, 3.08)):
                m.beam((-0.9 * s, a, -0.04), (0.9 * s, b, -0.04), 0.16, 0.035, "white_paint", up=(0, 0, 1), skip="-z+z")


@model(TOWN + "scheune.glb", tris=(1500, 420), seed=71, reach=0.8)
def barn(m):
    """28 m along x: brick below, boards above, two doors on each long side, a steep roof of tiles."""
    l, w, foot, eave, ridge = 14.0, 6.2, 1.1, 4.6, 9.0
    m.box((2 * l, foot, 2 * w), (0, foot / 2, 0), "brick_wall", skip="-y+y")
    steps = 4 if m.detail else 14
    for s in (-1, 1):
        for k in range(steps):  # in pieces, so that shade shows
            a, b = -l + 2 * l * k / steps, -l + 2 * l * (k + 1) / steps
            q = [(a, foot, s * w), (b, foot, s * w), (b, eave, s * w), (a, eave, s * w)]
            m.add(q, [[0, 1, 2, 3] if s > 0 else [3, 2, 1, 0]], "floor", color=(0.50, 0.40, 0.30), grain=(0, 1, 0))
        gable = [(s * l, foot, -w), (s * l, foot, w), (s * l, eave, w), (s * l, ridge, 0), (s * l, eave, -w)]
        m.add(gable, [[4, 3, 2, 1, 0] if s > 0 else [0, 1, 2, 3, 4]], "floor", color=(0.47, 0.38, 0.29), grain=(0, 1, 0))
        drop, out = (ridge - eave) / w * 0.55, 0.55
        for k in range(2 if m.detail else 7):
            n = 2 if m.detail else 7
            a, b = -l - 0.5 + (2 * l + 1) * k / n, -l - 0.5 + (2 * l + 1) * (k + 1) / n
            q = [(a, eave - drop, s * (w + out)), (b, eave - drop, s * (w + out)), (b, ridge, 0), (a, ridge, 0)]
            m.add([(x, y + 0.12, z) for x, y, z in q], [[0, 1, 2, 3] if s > 0 else [3, 2, 1, 0]], "roof", grain=(1, 0, 0))
            m.add(q, [[3, 2, 1, 0] if s > 0 else [0, 1, 2, 3]], "oak_dark", grain=(1, 0, 0))
        for e in (-1, 1):
            m.beam((e * (l + 0.5), eave - drop + 0.04, s * (w + out)), (e * (l + 0.5), ridge + 0.04, 0), 0.05, 0.24, "white_paint", skip="-z+z")
        for x in (-7, 7):
            with m.move((x, 0, s * (w + 0.05)), turn=(0, 0 if s < 0 else 180, 0)):
                barn_door(m)
        for x in (-11.6, -2.4, 2.4, 11.6):
            m.box((0.9, 0.7, 0.06), (x, 2.5, s * (w + 0.02)), "white_paint", skip="+z" if s < 0 else "-z")
            m.box((0.74, 0.54, 0.02), (x, 2.5, s * (w + 0.06)), "glass_dark", skip="+z" if s < 0 else "-z")
        with m.move((s * (l + 0.03), 5.2, 0), turn=(0, -90 * s, 0)):  # where hay goes up
            m.box((1.5, 1.7, 0.05), (0, 0, 0), "green_paint")
            m.box((1.7, 0.12, 0.09), (0, 0.9, 0), "white_paint")


@model(TOWN + "trecker.glb", tris=(1420, 740), seed=72, reach=0.6)
def tractor(m):
    """Green, with a cab; drives to -z."""
    m.box((0.72, 0.62, 1.75), (0, 1.10, -1.05), "green_paint", bevel=0.04, tint=1.25)
    m.box((0.60, 0.46, 0.03), (0, 1.08, -1.94), "black_steel")
    m.box((0.50, 0.36, 2.9), (0, 0.68, -0.35), "black_steel", bevel=0.03)
    m.rod((0.28, 1.35, -1.25), (0.28, 2.25, -1.25), 0.04, "iron", sides=6)
    m.box((1.25, 0.50, 1.20), (0, 1.02, 0.40), "green_paint", bevel=0.04, tint=1.25)
    m.box((1.16, 0.95, 1.12), (0, 1.78, 0.42), "glass_dark", taper=(0.9, 0.86), skip="-y")
    m.box((1.22, 0.10, 1.24), (0, 2.30, 0.42), "white_paint", bevel=0.03)
    for s in (-1, 1):
        for z in (-0.12, 0.96):
            m.beam((s * 0.58, 1.3, z), (s * 0.525, 2.27, z + (0.07 if z < 0 else -0.07)), 0.06, 0.06, "green_paint", skip="-z+z")
        m.box((0.44, 0.05, 1.25), (s * 0.83, 1.56, 0.55), "green_paint", bevel=0.02, tint=1.25)
        for x, z, r, w in ((0.86, 0.60, 0.78, 0.42), (0.72, -1.45, 0.46, 0.28)):
            tyre = [(r * 0.62, -w / 2), (r * 0.94, -w / 2), (r, -w * 0.36), (r, w * 0.36), (r * 0.94, w / 2), (r * 0.62, w / 2)]
            m.lathe(tyre, "rubber", (s * x, r, z), turn=(0, 0, 90), sides=18, caps=False)
            m.lathe([(r * 0.63, -w * 0.2), (r * 0.63, w * 0.2), (r * 0.2, w * 0.3), (0, w * 0.3)] if s < 0 else [(0, -w * 0.3), (r * 0.2, -w * 0.3), (r * 0.63, -w * 0.2), (r * 0.63, w * 0.2)], "paint_plain", (s * x, r, z), turn=(0, 0, 90), sides=12, caps=True, color=(0.80, 0.66, 0.16))
        m.lathe([(0.07, 0), (0.06, 0.03), (0, 0.035)], "glass_lamp", (s * 0.24, 1.22, -1.955), turn=(-90, 0, 0), sides=8, caps=False)


@model(TOWN + "laube.glb", tris=(1040, 260), seed=73, reach=0.6)
def garden_hut(m):
    """A hut in an allotment: 3.9 m wide, door and window towards -z below a small porch; the game paints its boards."""
    w, d, eave, ridge, porch = 1.95, 1.45, 2.05, 2.75, 0.75
    with m.part("Lack"):
        for s in (-1, 1):
            m.panel((s * w, 0.1, s * d), (s * w, 0.1, -s * d), (s * w, eave, s * d), 4 if m.detail else 11, "paint_plain")
            m.panel((-s * w, 0.1, s * d), (s * w, 0.1, s * d), (-s * w, eave, s * d), 4 if m.detail else 11, "paint_plain")
            m.add([(-w, eave, s * d), (w, eave, s * d), (0, ridge, s * d)], [[0, 1, 2] if s > 0 else [2, 1, 0]], "paint_plain", grain=(1, 0, 0))
    m.box((2 * w + 0.1, 0.12, 2 * d + 0.1), (0, 0.06, 0), "stone", skip="-y")
    slope = math.degrees(math.atan2(ridge - eave, w))
    run = math.hypot(w, ridge - eave) + 0.32
    for s in (-1, 1):
        a = math.radians(slope)
        at = (s * math.cos(a) * run / 2, ridge + 0.05 - math.sin(a) * run / 2, -porch / 2)
        m.box((run, 0.05, 2 * d + porch + 0.4), at, "plain", turn=(0, 0, -s * slope), color=(0.20, 0.21, 0.22))
        m.box((run, 0.02, 2 * d + porch + 0.38), (at[0], at[1] - 0.03, at[2]), "spruce", turn=(0, 0, -s * slope), skip="+x-x+y+z-z")
        m.box((run, 0.12, 0.03), (at[0], at[1] - 0.04, -d - porch - 0.19), "white_paint", turn=(0, 0, -s * slope))
        m.beam((s * (w - 0.08), 0, -d - porch), (s * (w - 0.08), eave, -d - porch), 0.09, 0.09, "white_paint", skip="-z+z")
    m.box((0.86, 1.88, 0.05), (-0.75, 1.06, -d - 0.02), "green_paint", skip="+z", bevel=0.01)
    m.box((0.36, 0.40, 0.02), (-0.75, 1.62, -d - 0.05), "glass_dark", skip="+z")
    for x, z, turn in ((0.75, -d, 0), (w, 0.1, -90), (-w, 0.1, 90), (0.2, d, 180)):
        with m.move((x, 1.35, z), turn=(0, turn, 0)):
            m.box((0.98, 0.80, 0.05), (0, 0, -0.02), "white_paint", skip="+z", bevel=0.008)
            for e in (-0.225, 0.225):
                m.box((0.40, 0.66, 0.02), (e, 0, -0.045), "glass_dark", skip="+z")
            if not m.detail and turn != 180:
                m.box((1.0, 0.18, 0.18), (0, -0.52, -0.10), "clay", bevel=0.01)
                for k in range(5):  # geraniums
                    at, tall = (-0.38 + 0.19 * k, -0.44, -0.10 - 0.015 * (k % 2)), 0.11 + 0.02 * (k * 2 % 3)
                    m.lathe([(0.125, 0), (0.11, tall * 0.6), (0, tall)], "plain", at, sides=6, caps=False, color=(0.23, 0.38 + 0.03 * (k % 2), 0.15))
                    for n in range(3):
                        x, z = 0.07 * math.sin(2.1 * n + k), 0.07 * math.cos(2.1 * n + k)
                        m.lathe([(0.035, 0), (0, 0.04)], "plain", (at[0] + x, at[1] + tall * 0.62, at[2] + z), sides=5, caps=False, color=(0.78, 0.17, 0.22))


@model(TOWN + "bahnsteig_stufe.glb", tris=(20, 20), seed=74, reach=0.3)
def platform_step(m):
    """Along its back: half as high."""
    m.box((0.5, 0.15, RAIL), (0, 0.075, 0), "stone", skip="-y")


# --- a bakery ---

CRUST = [(0.55, 0.34, 0.17), (0.64, 0.42, 0.20), (0.42, 0.25, 0.13), (0.72, 0.52, 0.28)]


def loaf(m, x, y, z, long=0.15, r=0.075, tone=0, turn=0, sides=8):
    """Lies along z."""
    shape = [(0, -long), (r * 0.7, -long * 0.8), (r, -long * 0.3), (r, long * 0.3), (r * 0.7, long * 0.8), (0, long)]
    with m.move((x, y + r * 0.62, z), turn=(0, turn, 0)):
        m.lathe(shape, "plain", turn=(90, 0, 0), sides=sides, caps=False, color=CRUST[tone % 4])
        if not m.detail and long > 0.1:
            for k in (-1, 0, 1):
                m.box((r * 1.1, 0.012, 0.018), (0, r * 0.97, k * long * 0.42), "plain", turn=(0, 32, 0), color=(0.86, 0.70, 0.46))


@model(TOWN + "brotregal.glb", tris=(4400, 1300), seed=75, reach=0.4)
def bread_shelf(m):
    """On the wall behind the counter, 2.1 m wide, open towards -z: loaves above, rolls in baskets below."""
    for x in (-1.03, 1.03):
        m.box((0.04, 2.15, 0.42), (x, 1.075, 0), "oak", skip="-y")
    m.box((2.06, 2.1, 0.02), (0, 1.06, 0.20), "spruce", skip="-y+z")
    for row, y in enumerate((0.42, 0.86, 1.26, 1.66)):
        m.box((2.04, 0.03, 0.42), (0, y, 0), "oak", turn=(-5, 0, 0))
        if row < 2:
            for k in range(4):
                x = -0.76 + 0.507 * k
                m.box((0.44, 0.10, 0.34), (x, y + 0.07, 0), "straw", skip="+y", taper=(1.08, 1.08))
                for i in range(2 if m.detail else 6):
                    loaf(m, x - 0.13 + 0.13 * (i % 3), y + 0.085 + 0.012 * (i % 2), -0.08 + 0.13 * (i // 3), 0.06, 0.048, k + row, 20 * i, 6)
        else:
            for k in range(9):
                loaf(m, -0.90 + 0.225 * k, y + 0.015, 0, (0.17, 0.15)[row % 2], (0.085, 0.075)[row % 2], k // 3 + row, (4, -5, 2)[k % 3], 8)
    m.box((2.06, 0.36, 0.40), (0, 0.20, 0), "oak_dark", skip="-y")


@model(TOWN + "kuchentheke.glb", tris=(1980, 960), seed=76, reach=0.4)
def cake_counter(m):
    """Two metres of counter; customers look from -z at cakes behind glass."""
    m.box((2.0, 0.78, 0.80), (0, 0.39, 0.02), "walnut", skip="-y")
    for k in range(8):
        m.box((0.20, 0.60, 0.02), (-0.875 + 0.25 * k, 0.40, -0.39), "oak", skip="+z")
    m.box((2.0, 0.03, 0.82), (0, 0.795, 0.02), "white_paint", skip="-y")
    m.box((2.0, 0.03, 0.40), (0, 1.22, 0.22), "walnut", bevel=0.006)
    for x in (-0.985, 0.985):
        m.box((0.025, 0.42, 0.78), (x, 1.01, 0.02), "steel", taper=(1, 0.55))
    m.card((0.98, 0.81, -0.37), (-0.98, 0.81, -0.37), (-0.98, 1.21, 0.03), (0.98, 1.21, 0.03), "glass")
    tones = [(0.93, 0.88, 0.78), (0.40, 0.22, 0.14), (0.82, 0.30, 0.34), (0.90, 0.74, 0.38), (0.62, 0.40, 0.22)]
    for k in range(5):
        x = -0.78 + 0.39 * k
        m.lathe([(0.165, 0), (0.165, 0.012)], "white_paint", (x, 0.81, -0.10), sides=12)
        m.lathe([(0.14, 0.012), (0.14, 0.085), (0.13, 0.095), (0, 0.095)], "plain", (x, 0.81, -0.10), sides=14, caps=False, color=tones[k])
        for i in range(0 if m.detail else 8):
            a = i * math.tau / 8
            m.box((0.024, 0.022, 0.024), (x + 0.105 * math.cos(a), 0.915, -0.10 + 0.105 * math.sin(a)), "plain", turn=(0, 45 * i, 0), color=tones[(k + 2) % 5])
        for i in range(3):
            loaf(m, x - 0.10 + 0.10 * i, 0.81, 0.22, 0.05, 0.035, i + k, 15 * i, 6)
