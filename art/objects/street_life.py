"""What a town leaves standing at its kerbs, on squares and in the snow. Fronts towards -z; the game tints what is called "Lack"."""
import math

import numpy as np

from flesh import Skin
from flowers import LILAC, ORANGE, PINK, RED, WHITE, YELLOW, heads
from kit import MATERIALS, model
from land_things import lantern
from street import TOWN, glass, lights_ground, pane
from trees import Crown
from vehicles import CARS, wheel

MATERIALS["Kerzenschein"] = dict(color=(1.0, 0.7, 0.35), rough=0.6, emissiveFactor=[1.0, 0.42, 0.08])  # also by day: it is deep in the snow
SNOW = dict(color=(0.95, 0.97, 1.0), shade=False)


def tinted(m, size, at, **more):
    m.box(size, at, "paint_plain", **more)


def plant(m, at, size, tones, seed, count=14):
    """A dome of leaves with flowers on it."""
    x, y, z = at
    rx, high, rz = size
    c = Crown(m, (x, y + high * 0.3, z), (rx, high * 0.6, rz), seed)
    c.core((x, y + high * 0.3, z), (rx * 0.86, high * 0.5, rz * 0.86), 7, 4, light=1.1, stands=False)
    c.cloud((x, y + high * 0.35, z), (rx, high * 0.55, rz), 12, 0.30 + 0.3 * high, ["hecke"], hollow=0.85, tilt=0.3, lean=0.8)
    c.done(tint=(1.0, 1.08, 0.85), dark=0.65)
    places = []
    for k in range(count):
        t, a = math.sqrt((k + 0.5) / count), k * 2.399963
        places.append((x + rx * t * math.cos(a), y + high * (0.45 + 0.45 * math.sqrt(1 - 0.8 * t * t)), z + rz * t * math.sin(a)))
    heads(m, places, tones, 0.065, 0.055, seed)


# --- seats and tubs ---


@model(TOWN + "blumentrog.glb", tris=(900, 360), seed=302)
def trough(m):
    """At the kerb: a trough of planks, more flowers than earth."""
    for z in (-0.29, 0.29):
        m.panel((0.95, 0.04, z) if z < 0 else (-0.95, 0.04, z), (-0.95, 0.04, z) if z < 0 else (0.95, 0.04, z), (0.95, 0.50, z) if z < 0 else (-0.95, 0.50, z), 3, "spruce")
    for x in (-0.95, 0.95):
        m.panel((x, 0.04, 0.29) if x < 0 else (x, 0.04, -0.29), (x, 0.04, -0.29) if x < 0 else (x, 0.04, 0.29), (x, 0.50, 0.29) if x < 0 else (x, 0.50, -0.29), 3, "spruce")
        for z in (-0.29, 0.29):
            m.box((0.09, 0.56, 0.09), (x, 0.28, z), "oak_dark", skip="-y")
    plant(m, (-0.52, 0.42, 0), (0.44, 0.42, 0.33), [RED, PINK, WHITE], 302, 20)
    plant(m, (0.52, 0.42, 0), (0.44, 0.38, 0.33), [YELLOW, ORANGE, LILAC], 303, 20)
    plant(m, (0, 0.58, 0), (0.34, 0.50, 0.32), [WHITE, PINK], 304, 12)


# --- bicycles, carts ---


@model(TOWN + "lastenrad.glb", tris=(1200, 560), seed=311)
def cargo_bike(m):
    """Somebody's shopping and a sunflower lie in its box."""
    for z, r in ((0.88, 0.33), (-1.02, 0.26)):
        m.lathe([(r - 0.02, -0.022), (r + 0.02, 0), (r - 0.02, 0.022)], "rubber", (0, r + 0.02, z), turn=(0, 0, 90), sides=16, caps=False)
        m.lathe([(r - 0.03, 0.015), (r - 0.03, -0.015)], "steel", (0, r + 0.02, z), turn=(0, 0, 90), sides=16, caps=False)
        for k in range(0 if m.detail else 4):
            d = np.array([0, math.cos(k * math.pi / 4), math.sin(k * math.pi / 4)]) * (r - 0.02)
            m.beam((0, r + 0.02, z) + d, (0, r + 0.02, z) - d, 0.005, 0.005, "steel", skip="-z+z")
    for a, b in (((0, 0.30, 0.40), (0, 0.86, 0.55)), ((0, 0.30, 0.40), (0, 0.35, 0.88)), ((0, 0.76, 0.52), (0, 0.35, 0.88)), ((0, 0.30, 0.40), (0, 0.78, -0.02)), ((0, 0.22, 0.30), (0, 0.20, -0.80)), ((0, 1.0, 0.02), (0, 0.2, -0.12))):
        m.rod(a, b, 0.022, "black_steel", sides=5, caps=False)
    m.box((0.17, 0.06, 0.27), (0, 0.93, 0.57), "leather", bevel=0.015)
    m.tube([(-0.30, 1.06, 0.16), (-0.24, 1.08, 0.02), (0.24, 1.08, 0.02), (0.30, 1.06, 0.16)], 0.014, "steel", sides=5)
    with m.part("Lack"):
        m.box((0.60, 0.42, 0.82), (0, 0.46, -0.45), "paint_plain", taper=(1.12, 1.1), skip="+y")
        m.box((0.10, 0.02, 0.42), (0, 0.74, 0.90), "paint_plain")
    m.box((0.58, 0.02, 0.80), (0, 0.52, -0.45), "oak", skip="-y")
    m.box((0.26, 0.30, 0.30), (-0.14, 0.66, -0.62), "linen", tint=0.85, bevel=0.02)
    m.box((0.22, 0.22, 0.24), (0.17, 0.62, -0.28), "clay", bevel=0.01)
    plant(m, (0.15, 0.62, -0.64), (0.17, 0.36, 0.17), [YELLOW, ORANGE], 311, 8)
    for k, (x, z) in enumerate(((-0.14, -0.30), (-0.08, -0.22))):
        m.rod((x, 0.5, z), (x - 0.03, 0.98 + 0.05 * k, z), 0.035, "straw", sides=5, color=(0.80, 0.58, 0.32))


@model(TOWN + "bollerwagen.glb", tris=(1300, 480), seed=312)
def handcart(m):
    """As they are pulled through the moor on the first cold Sunday: a crate, a horn and ribbons."""
    for x in (-0.40, 0.40):
        for z in (-0.42, 0.42):
            m.lathe([(0.05, -0.025), (0.20, -0.025), (0.20, 0.025), (0.05, 0.025)], "rubber", (x, 0.20, z), turn=(0, 0, 90), sides=12, caps=True)
            m.lathe([(0.12, 0.03), (0, 0.04)], "red_paint", (x, 0.20, z), turn=(0, 0, 90 if x < 0 else -90), sides=8, caps=False)
    m.box((0.72, 0.05, 1.15), (0, 0.36, 0), "spruce")
    with m.part("Lack"):
        for x in (-0.36, 0.36):
            for y in (0.46, 0.60):
                m.box((0.03, 0.11, 1.18), (x, y, 0), "paint_plain", bevel=0.005)
        for z in (-0.58, 0.58):
            for y in (0.46, 0.60):
                m.box((0.72, 0.11, 0.03), (0, y, z), "paint_plain", bevel=0.005)
    m.beam((0, 0.34, -0.55), (0, 0.95, -1.25), 0.035, 0.035, "beech")
    m.box((0.30, 0.035, 0.035), (0, 0.96, -1.27), "beech")
    m.box((0.42, 0.28, 0.32), (-0.08, 0.54, 0.30), "plain", color=(0.78, 0.58, 0.12), bevel=0.015)
    for k in range(0 if m.detail else 6):
        m.lathe([(0.032, 0), (0.032, 0.13), (0.013, 0.20), (0.013, 0.25)], "plain", (-0.21 + 0.13 * (k % 3), 0.62, 0.24 + 0.13 * (k // 3)), sides=6, color=(0.30, 0.17, 0.06))
    m.box((0.44, 0.26, 0.22), (0.04, 0.52, -0.20), "black_steel", bevel=0.02)
    for x in (-0.07, 0.15):
        m.lathe([(0.085, 0), (0.06, 0.02), (0, 0.01)], "steel", (x, 0.53, -0.31), turn=(-90, 0, 0), sides=10, caps=False)
    for s in (-1, 1):
        m.rod((s * 0.36, 0.4, 0.57), (s * 0.40, 1.35, 0.60), 0.012, "beech", sides=4)
    for k in range(7):  # bunting
        t = (k + 0.5) / 7
        x, y = -0.40 + 0.80 * t, 1.32 - 0.28 * t * (1 - t)
        m.add([(x - 0.05, y, 0.6), (x + 0.05, y, 0.6), (x, y - 0.14, 0.6)], [[0, 1, 2], [2, 1, 0]], "plain", color=(RED, YELLOW, (0.2, 0.45, 0.75), WHITE)[k % 4], shade=False)


@model(TOWN + "motorroller.glb", tris=(900, 500), seed=313)
def scooter(m):
    """With a helmet on its seat."""
    for z in (-0.62, 0.58):
        m.lathe([(0.11, -0.05), (0.22, -0.05), (0.235, 0), (0.22, 0.05), (0.11, 0.05)], "rubber", (0, 0.235, z), turn=(0, 0, 90), sides=14, caps=True)
        for s in (-1, 1):
            m.lathe([(0.12, 0.052), (0.05, 0.058), (0, 0.058)], "steel", (0, 0.235, z), turn=(0, 0, 90 * s), sides=10, caps=False)
    o = lambda w, y0, y1, z: [(-w * 0.8, y0, z), (w * 0.8, y0, z), (w, (y0 + y1) / 2, z), (w * 0.7, y1, z), (-w * 0.7, y1, z), (-w, (y0 + y1) / 2, z)]
    with m.part("Lack"):
        m.loft([o(0.13, 0.30, 0.62, 0.05), o(0.19, 0.24, 0.70, 0.25), o(0.21, 0.27, 0.70, 0.55), o(0.13, 0.42, 0.66, 0.86)], "paint_plain", crease=60)
        m.loft([o(0.17, 0.20, 0.27, -0.42), o(0.17, 0.20, 0.27, 0.12)], "paint_plain", crease=60)
        with m.move((0, 0.60, -0.46), turn=(-16, 0, 0)):
            m.slab([(-0.20, -0.38), (0.20, -0.38), (0.24, 0.05), (0.12, 0.36), (-0.12, 0.36), (-0.24, 0.05)], 0.05, "paint_plain", bevel=0.015)
        m.loft([o(0.08, 0.40, 0.47, -0.88), o(0.11, 0.42, 0.53, -0.62), o(0.09, 0.40, 0.50, -0.42)], "paint_plain", crease=60)
        m.box((0.22, 0.17, 0.20), (0, 1.02, -0.36), "paint_plain", bevel=0.05)
    m.rod((0, 0.26, -0.62), (0, 1.0, -0.36), 0.03, "steel", sides=6)
    m.tube([(-0.34, 1.08, -0.24), (-0.2, 1.08, -0.34), (0.2, 1.08, -0.34), (0.34, 1.08, -0.24)], 0.02, "black_steel", sides=5)
    with m.named("Scheinwerfer"):
        m.lathe([(0.085, 0), (0.07, 0.03), (0, 0.04)], "glass_lamp", (0, 1.02, -0.455), turn=(-90, 0, 0), sides=12, caps=False, color=(0.9, 0.9, 0.85))
    m.box((0.26, 0.09, 0.62), (0, 0.75, 0.46), "leather", bevel=0.03)
    m.lathe([(0.14, 0), (0.155, 0.09), (0.11, 0.19), (0, 0.225)], "plain", (0, 0.79, 0.52), sides=12, caps=False, color=(0.93, 0.72, 0.16))
    m.box((0.30, 0.26, 0.26), (0, 0.82, 0.86), "leather", tint=0.7, bevel=0.02)


# --- what is to be fetched, given away or mended ---


@model(TOWN + "sperrmuell.glb", tris=(900, 480), seed=321)
def bulky_waste(m):
    """A whole living room at the kerb. The lamp still burns."""
    with m.part("Lack"):
        m.box((1.70, 0.30, 0.78), (-0.35, 0.27, 0), "paint_plain", bevel=0.05)
        m.box((1.70, 0.62, 0.24), (-0.35, 0.62, 0.34), "paint_plain", bevel=0.08)
        for x in (-1.20, 0.50):
            m.box((0.22, 0.50, 0.82), (x, 0.37, -0.02), "paint_plain", bevel=0.08)
    for k in range(2):
        m.box((0.70, 0.15, 0.56), (-0.72 + 0.74 * k, 0.48, -0.08), "linen", bevel=0.05, turn=(0, 0, 0 if k else 6))
    m.box((0.36, 0.34, 0.12), (-0.95, 0.70, 0.14), "red_cloth", bevel=0.05, turn=(-20, 0, 14))
    m.rod((0.92, 0, 0.25), (0.92, 1.0, 0.25), 0.018, "brass", sides=6)
    m.lathe([(0.17, 0), (0.15, 0.03), (0, 0.05)], "brass", (0.92, 0, 0.25), sides=12, caps=False)
    with m.named("Laternenlicht"):
        m.lathe([(0.24, 0.88), (0.14, 1.18)], "plain", (0.92, 0, 0.25), sides=12, caps=True, color=(1, 1, 1), shade=False)
    m.box((0.58, 0.46, 0.42), (1.45, 0.23, -0.05), "walnut", turn=(0, -14, 0), bevel=0.02)
    m.box((0.40, 0.32, 0.03), (1.40, 0.25, -0.27), "glass_dark", turn=(0, -14, 0), bevel=0.03)
    for s in (-1, 1):
        m.rod((1.45, 0.46, 0), (1.45 + 0.22 * s, 0.82, 0.05), 0.006, "steel", sides=3)
    with m.move((-1.62, 0, -0.05), turn=(0, 30, 0)):  # a chair with three legs
        m.box((0.42, 0.04, 0.42), (0, 0.44, 0), "beech")
        for x, z in ((-1, -1), (1, -1), (1, 1)):
            m.box((0.04, 0.44, 0.04), (x * 0.18, 0.22, z * 0.18), "beech")
        m.box((0.42, 0.16, 0.03), (0, 0.86, 0.19), "beech")
        for x in (-0.18, 0.18):
            m.box((0.04, 0.48, 0.03), (x, 0.68, 0.19), "beech")
    lights_ground(m, 2.6, (0.9, 0, 0))


@model(TOWN + "verschenkkiste.glb", tris=(900, 540), seed=322)
def gift_boxes(m):
    """To be given away: books, a teapot, a ball, somebody's second best gnome."""
    for x, z, turn, high in ((-0.42, 0, 8, 0.34), (0.36, 0.05, -12, 0.42)):
        with m.move((x, 0, z), turn=(0, turn, 0)):
            board = dict(color=(0.72, 0.54, 0.35))
            for s in (-1, 1):
                m.box((0.60, high, 0.012), (0, high / 2, s * 0.20), "plain", **board)
                m.box((0.012, high, 0.40), (s * 0.30, high / 2, 0), "plain", **board)
                m.box((0.60, 0.012, 0.17), (0, high - 0.03, s * 0.28), "plain", turn=(s * 28, 0, 0), **board)
            m.box((0.58, 0.02, 0.38), (0, high * 0.5, 0), "plain", **board)
    for k, tone in enumerate(((0.70, 0.16, 0.14), (0.15, 0.35, 0.60), (0.90, 0.72, 0.24), (0.24, 0.45, 0.30), (0.85, 0.80, 0.70), (0.5, 0.25, 0.5))):
        m.box((0.055, 0.30 + 0.03 * (k % 3), 0.22), (-0.62 + 0.072 * k, 0.32, 0), "plain", turn=(0, 8, 5 * (k == 5)), color=tone)
    with m.move((0.28, 0.21, 0.0)):
        m.lathe([(0.08, 0), (0.13, 0.10), (0.11, 0.19), (0.05, 0.23), (0.02, 0.28), (0, 0.29)], "plain", sides=12, caps=False, color=(0.20, 0.42, 0.66))
        m.tube([(-0.11, 0.07, 0), (-0.19, 0.12, 0), (-0.22, 0.21, 0)], 0.018, "plain", sides=5, color=(0.20, 0.42, 0.66))
    m.lathe([(0.0, 0.0), (0.09, 0.04), (0.12, 0.12), (0.09, 0.20), (0, 0.24)], "plain", (0.50, 0.22, 0.08), sides=10, caps=False, color=(0.90, 0.35, 0.15))
    with m.move((0.95, 0, 0.05), turn=(0, 15, 0)):  # the gnome
        m.lathe([(0.13, 0), (0.16, 0.12), (0.10, 0.30)], "plain", sides=9, color=(0.15, 0.32, 0.58))
        m.lathe([(0.07, 0.28), (0.10, 0.35), (0.07, 0.42)], "plain", sides=9, color=(0.90, 0.68, 0.54))
        m.lathe([(0.105, 0.39), (0.07, 0.52), (0, 0.68)], "plain", sides=9, caps=False, color=(0.80, 0.12, 0.10))
        m.lathe([(0.085, 0), (0, 0.17)], "plain", (0, 0.36, -0.05), turn=(160, 0, 0), sides=7, caps=False, color=(0.94, 0.93, 0.90))
    with m.move((-0.95, 0, 0.1), turn=(0, -10, 0)):  # a board with a heart
        m.box((0.44, 0.62, 0.03), (0, 0.42, 0), "spruce", turn=(12, 0, 0))
        m.rod((0, 0.60, 0.06), (0, 0, 0.34), 0.014, "spruce", sides=4)
        heart = [(0.011 * 16 * math.sin(a) ** 3, 0.011 * (13 * math.cos(a) - 5 * math.cos(2 * a) - 2 * math.cos(3 * a) - math.cos(4 * a))) for a in np.linspace(0, math.tau, 17)[:-1]]
        with m.move((0, 0.44, -0.022), turn=(12, 0, 0)):
            m.slab(heart, 0.012, "plain", color=(0.82, 0.14, 0.14), back=True)


@model(TOWN + "baustelle.glb", tris=(1300, 660), seed=323)
def road_works(m):
    """Since March. Red and white boards round a hole, a heap of setts, sand, a shovel, and lamps that burn by night."""
    for z, turn in ((-0.95, 0), (0.95, 180)):
        with m.move((0, 0, z), turn=(0, turn, 0)):
            for y in (0.92, 0.42):
                for k in range(8):
                    m.box((0.31, 0.20 if y > 0.5 else 0.12, 0.03), (-1.09 + 0.31 * k, y, 0), "plain", color=(0.82, 0.13, 0.10) if k % 2 else (0.94, 0.94, 0.92), skip="-x+x")
            for x in (-1.12, 1.12):
                m.rod((x, 0, 0), (x, 1.04, 0), 0.022, "steel", sides=5)
                m.box((0.16, 0.09, 0.62), (x, 0.045, 0.05), "rubber")
            m.box((0.14, 0.06, 0.10), (1.12, 1.06, 0), "black_steel")
            glass(m, (0.15, 0.16, 0.08), (1.12, 1.16, 0))
    for x, turn in ((-1.30, 90), (1.30, 90)):
        with m.move((x, 0, 0), turn=(0, turn, 0)):
            for k in range(5):
                m.box((0.31, 0.20, 0.03), (-0.62 + 0.31 * k, 0.92, 0), "plain", color=(0.82, 0.13, 0.10) if k % 2 else (0.94, 0.94, 0.92), skip="-x+x")
    m.lathe([(0.62, 0), (0.40, 0.24), (0.13, 0.40), (0, 0.43)], "plain", (-0.55, 0, 0.1), sides=11, caps=False, color=(0.80, 0.66, 0.42))
    m.lathe([(0.50, 0.012), (0, 0.014)], "plain", (0.50, 0, -0.1), sides=9, caps=False, color=(0.16, 0.12, 0.09))
    for k in range(8 if m.detail else 22):
        a = k * 2.4
        r = 0.34 * math.sqrt((k % 9) / 9)
        m.box((0.16, 0.13, 0.15), (0.62 + r * math.cos(a), 0.07 + 0.12 * (k // 9), 0.45 + r * math.sin(a) * 0.8), "stone", turn=(m.rng.uniform(-15, 15), 40 * k, 0), tint=m.rng.uniform(0.9, 1.2))
    m.rod((-0.40, 0.30, 0.05), (-0.12, 1.35, -0.12), 0.018, "beech", sides=5)
    m.box((0.20, 0.28, 0.03), (-0.42, 0.26, 0.06), "steel", turn=(12, 0, 15))
    lights_ground(m, 2.8)


@model(TOWN + "flohmarkt.glb", tris=(1500, 680), seed=324)
def flea_market(m):
    """A table below a parasol: everything costs one Taler, the lamp two."""
    m.panel((-0.95, 0.74, 0.38), (0.95, 0.74, 0.38), (-0.95, 0.74, -0.38), 5, "spruce", both=True)
    for x in (-0.8, 0.8):
        for s in (-1, 1):
            m.beam((x, 0, s * 0.36), (x, 0.74, -s * 0.30), 0.05, 0.05, "spruce", up=(1, 0, 0))
    m.rod((0, 0, 0.45), (0, 2.45, 0.45), 0.024, "beech", sides=6)
    m.lathe([(0.24, 0), (0.22, 0.10), (0, 0.11)], "concrete", (0, 0, 0.45), sides=12, caps=False)
    rim = [(1.35 * math.cos(a), 2.02, 0.45 + 1.35 * math.sin(a)) for a in np.arange(8) * math.tau / 8 + math.pi / 8]
    for white in (0, 1):
        def segments():
            for k in range(white, 8, 2):
                a, b = rim[k], rim[(k + 1) % 8]
                low = lambda p: (p[0], p[1] - 0.14, p[2])
                m.add([a, b, (0, 2.48, 0.45), low(a), low(b)], [[0, 1, 2], [2, 1, 0], [0, 3, 4, 1], [1, 4, 3, 0]], "canvas" if white else "paint_plain", **({} if white else {}))
        if white:
            segments()
        else:
            with m.part("Lack"):
                segments()
    y = 0.755
    m.lathe([(0.07, 0), (0.05, 0.05), (0.02, 0.08), (0.02, 0.26)], "brass", (-0.72, y, 0), sides=8)
    glass(m, (0.17, 0.15, 0.17), (-0.72, y + 0.30, 0), taper=(0.6, 0.6))
    for k, tone in enumerate(((0.75, 0.2, 0.15), (0.2, 0.4, 0.6), (0.9, 0.75, 0.3), (0.3, 0.5, 0.3), (0.85, 0.8, 0.7))):
        m.box((0.05, 0.22, 0.16), (-0.45 + 0.06 * k, y + 0.11, 0.12), "plain", color=tone)
    m.lathe([(0.07, 0), (0.11, 0.09), (0.08, 0.17), (0.05, 0.26), (0.07, 0.29)], "plain", (0.02, y, 0.1), sides=10, color=(0.16, 0.45, 0.50))
    m.box((0.34, 0.16, 0.20), (0.36, y + 0.08, 0.08), "walnut", bevel=0.015)  # a radio
    m.lathe([(0.06, 0), (0.05, 0.015), (0, 0.01)], "linen", (0.30, y + 0.085, -0.02), turn=(-90, 0, 0), sides=8, caps=False)
    for k in range(3):
        m.lathe([(0.11, 0), (0.14, 0.02)], "plain", (0.70, y + 0.02 * k, -0.05), sides=12, color=((0.93, 0.92, 0.88), (0.35, 0.55, 0.75))[k % 2])
    for k, x in enumerate((-0.35, -0.15, 0.05)):
        m.lathe([(0.035, 0), (0.045, 0.08)], "plain", (x, y, -0.22), sides=8, color=(RED, YELLOW, (0.3, 0.5, 0.7))[k])
    m.box((0.44, 0.30, 0.32), (0.6, 0.15, -0.1), "plain", color=(0.72, 0.54, 0.35))
    m.lathe([(0, 0), (0.12, 0.05), (0.16, 0.16), (0.12, 0.27), (0, 0.32)], "plain", (-0.4, 0, -0.2), sides=10, caps=False, color=(0.2, 0.5, 0.35))
    lights_ground(m, 2.6)


@model(TOWN + "wimpelkette.glb", tris=(520, 230), seed=325)
def bunting(m):
    """Eight metres of it between two poles, four wide colours; the last party was somebody's eightieth."""
    tones = [(0.82, 0.16, 0.14), (0.95, 0.78, 0.20), (0.16, 0.42, 0.72), (0.95, 0.94, 0.90), (0.22, 0.55, 0.34)]
    for x in (-4, 4):
        m.rod((x, 0, 0), (x * 1.01, 3.25, 0), 0.045, "white_paint", sides=7)
        m.lathe([(0, 0), (0.075, 0.06), (0, 0.14)], "brass", (x * 1.01, 3.22, 0), sides=8, caps=False)
        m.lathe([(0.30, 0), (0.27, 0.22), (0, 0.24)], "clay", (x, 0, 0), sides=10, caps=False)
        plant(m, (x, 0.18, 0), (0.30, 0.30, 0.30), [RED, YELLOW, WHITE], 325 + x, 12) if not m.detail else None
    path = [(x, 3.15 - 0.75 * (1 - (x / 4) ** 2), 0) for x in np.linspace(-4, 4, 13)]
    m.tube(path, 0.009, "rope", sides=3, caps=False)
    for k in range(17):
        x = -3.76 + 0.47 * k
        y = 3.15 - 0.75 * (1 - (x / 4) ** 2)
        m.add([(x - 0.17, y, 0), (x + 0.17, y, 0), (x, y - 0.42, 0.03)], [[0, 1, 2], [2, 1, 0]], "plain", color=tones[k % 5], shade=False)


# --- on wheels ---


def rounded(sections):
    """With one more between every two, on a curve through them."""
    z, halves = np.array([z for z, _ in sections]), np.array([half for _, half in sections], float)
    out = []
    for k in range(len(z) - 1):
        before, after = max(k - 1, 0), min(k + 2, len(z) - 1)
        curve = lambda v: (9 * (v[k] + v[k + 1]) - v[before] - v[after]) / 16
        out += [(z[k], halves[k]), (curve(z), curve(halves))]
    return [(z, [tuple(p) for p in half]) for z, half in [*out, (z[-1], halves[-1])]]


def shell(m, sections, paint):
    """A body over half outlines from the sill to the middle of the roof: z, then half widths and heights."""
    rings = [[(x, y, z) for x, y in half] + [(-x, y, z) for x, y in half[-2::-1]] + [(0, half[0][1] - 0.02, z)] for z, half in sections]
    many = len(sections[0][1])
    side = lambda i: i if i < many - 1 else 2 * many - 3 - i
    skin = lambda kinds: (lambda k, i: kinds(k, side(i)) if i < 2 * many - 2 else None)
    smooth = dict(caps=False, crease=75, grain=(0, 0, 1), shade=False)  # corners are far apart: their shade would be triangles
    with m.part("Lack"):
        m.loft(rings, skin(lambda k, s: "car_paint" if paint(k, s) == "tint" else None), **smooth)
    m.loft(rings, skin(lambda k, s: None if paint(k, s) == "tint" else paint(k, s)), **smooth)
    for ring in (rings[0][:-1], rings[-1][:-1]):
        face = list(range(len(ring)))
        m.add(ring, [face, face[::-1]], "car_white", grain=(1, 0, 0), shade=False)
    low = max(half[0][1] for _, half in sections[2:-2]) + 0.03
    m.box((1.4, 0.06, 0.7 * abs(sections[-1][0] - sections[0][0])), (0, low, 0), "rubber", skip="+y", shade=False)


@model(CARS + "campingbus.glb", tris=(2700, 880), seed=331, reach=0.8)
def camper(m):
    """Two colours, a round face, and a board on its roof for waves that Wendelmoor doesn't have."""
    def section(z, k, low, belt, top):
        return z, [(0.80 * k, low), (0.87 * k, low + 0.20), (0.88 * k, belt - 0.30), (0.86 * k, belt), (0.76 * k, top - 0.16), (0.62 * k, top - 0.03), (0.0, top + 0.03)]

    sections = [section(-2.13, 0.80, 0.36, 1.10, 1.28), section(-2.06, 0.93, 0.28, 1.12, 1.55), section(-1.88, 1, 0.24, 1.14, 1.86), section(-1.72, 1, 0.24, 1.14, 1.92), section(-1.00, 1, 0.24, 1.14, 1.95),
                section(-0.92, 1, 0.24, 1.14, 1.95), section(-0.10, 1, 0.24, 1.14, 1.95), section(-0.02, 1, 0.24, 1.14, 1.95), section(0.84, 1, 0.24, 1.14, 1.95), section(0.92, 1, 0.24, 1.14, 1.95), section(1.78, 1, 0.24, 1.14, 1.93), section(2.02, 0.98, 0.26, 1.14, 1.86), section(2.12, 0.90, 0.32, 1.12, 1.70)]  # fmt: skip

    def paint(k, s):
        if s == 3 and k in (3, 5, 7, 9):
            return "glass_dark"
        if s == 3 and k in (0, 1):
            return "glass_dark"
        return "tint" if s < 2 else "car_white" if s > 2 or k else "car_white"

    shell(m, sections, lambda k, s: "tint" if s in (0, 1) else paint(k, s))
    for x in (-0.40, 0.40):  # windscreen in two halves
        with m.move((x, 1.42, -2.085), turn=(-14, 0, 0)):
            m.slab([(-0.35, -0.24), (0.35, -0.24), (0.31, 0.24), (-0.31, 0.24)], 0.03, "glass_dark", bevel=0.01)
    m.box((1.1, 0.36, 0.02), (0, 1.44, 2.09), "glass_dark", turn=(-12, 0, 0))
    with m.part("Lack"):
        m.slab([(-0.77, 0.0), (-0.74, 0.40), (0.74, 0.40), (0.77, 0.0), (0.70, -0.30), (-0.70, -0.30)], 0.03, "car_paint", at=(0, 0.66, -2.145))
    for s in (-1, 1):
        with m.named("Scheinwerfer"):
            m.lathe([(0.125, 0), (0.105, 0.035), (0, 0.05)], "glass_lamp", (s * 0.56, 0.80, -2.16), turn=(-90, 0, 0), sides=14, caps=False, color=(0.9, 0.9, 0.85))
        m.lathe([(0.145, 0), (0.125, 0.025)], "steel", (s * 0.56, 0.80, -2.155), turn=(-90, 0, 0), sides=14, caps=False)
        with m.named("Rückstrahler"):
            m.box((0.10, 0.24, 0.05), (s * 0.70, 0.80, 2.12), "red_paint", bevel=0.015)
        m.box((0.14, 0.16, 0.05), (s * 0.98, 1.24, -1.72), "steel", bevel=0.015)
        m.box((0.02, 0.035, 4.0), (s * 0.885, 0.84, 0), "steel")
        for z in (-1.30, 1.32):
            wheel(m, s * 0.89, z, r=0.325, wide=0.2)
    for z in (-2.18, 2.16):
        m.box((1.74, 0.14, 0.10), (0, 0.36, z), "steel", bevel=0.03)
    m.box((0.50, 0.11, 0.015), (0, 0.40, -2.24), "white_paint")
    m.box((0.50, 0.11, 0.015), (0, 0.60, 2.15), "white_paint")
    for z in (-0.9, 0.9):
        m.box((1.44, 0.04, 0.05), (0, 2.03, z), "steel")
    board = [(1.42 * math.cos(a) * (1.0 if math.cos(a) < 0 else 1.12), 0.27 * math.sin(a)) for a in np.arange(14) * math.tau / 14]
    with m.move((0.22, 2.08, 0), turn=(90, 90, 0)):
        m.slab(board, 0.05, "plain", color=(0.95, 0.76, 0.22))
        m.box((2.4, 0.05, 0.055), (0, 0, 0), "plain", color=(0.80, 0.18, 0.14))


@model(CARS + "eiswagen.glb", tris=(3250, 1250), seed=332, reach=0.8)
def ice_cream_van(m):
    """Its bell is heard in every season. The hatch looks to the right, towards +x, and burns by night."""
    def section(z, k, low, belt, top):
        return z, [(0.84 * k, low), (0.90 * k, low + 0.22), (0.91 * k, belt - 0.30), (0.90 * k, belt), (0.88 * k, top - 0.14), (0.74 * k, top), (0.0, top + 0.05)]

    sections = [section(-2.36, 0.82, 0.38, 0.92, 1.02), section(-2.28, 0.94, 0.30, 0.98, 1.12), section(-1.92, 1, 0.26, 1.08, 1.34), section(-1.52, 1, 0.26, 1.10, 2.10), section(-1.36, 1, 0.26, 1.10, 2.24), section(-0.72, 1, 0.26, 1.10, 2.30),
                section(-0.66, 1, 0.26, 1.10, 2.30), section(2.20, 1, 0.26, 1.10, 2.30), section(2.32, 0.96, 0.30, 1.10, 2.22)]  # fmt: skip

    def paint(k, s):
        if k == 2 and s >= 3 or k == 4 and s == 3:
            return "glass_dark"
        return "tint" if s in (0, 1) else "car_white"

    shell(m, sections, paint)
    pane(m, (0.03, 0.78, 1.75), (0.895, 1.62, 0.80), color=(0.75, 0.62, 0.42))
    m.box((0.30, 0.05, 1.85), (1.02, 1.20, 0.80), "steel")
    for k in range(9):  # the awning
        m.box((0.72, 0.03, 0.21), (1.22, 2.04, -0.04 + 0.21 * k), "plain", turn=(0, 0, -16), color=(0.90, 0.30, 0.42) if k % 2 else (0.96, 0.95, 0.92), skip="-z+z")
        m.box((0.02, 0.14, 0.21), (1.57, 1.87, -0.04 + 0.21 * k), "plain", color=(0.90, 0.30, 0.42) if k % 2 else (0.96, 0.95, 0.92), skip="-z+z")
    for k, tone in enumerate(((0.96, 0.80, 0.84), (0.62, 0.38, 0.22), (0.97, 0.93, 0.74), (0.66, 0.82, 0.60))):  # its tubs
        m.lathe([(0.11, 0), (0.10, 0.08), (0, 0.13)], "plain", (1.02, 1.225, 0.20 + 0.34 * k), sides=9, caps=False, color=tone)
    for k, tone in enumerate(((0.90, 0.30, 0.42), (0.95, 0.72, 0.24), (0.30, 0.62, 0.66))):  # painted on the closed side
        with m.move((-0.905, 1.62, 0.05 + 0.78 * k), turn=(0, 90, 8 * (k - 1))):
            m.slab([(-0.21, -0.34), (0.21, -0.34), (0.21, 0.14), (0.14, 0.28), (0, 0.34), (-0.14, 0.28), (-0.21, 0.14)], 0.03, "plain", color=tone)
            m.box((0.07, 0.24, 0.025), (0, -0.45, 0), "spruce")
            m.box((0.05, 0.42, 0.036), (-0.09, -0.05, 0), "plain", color=tuple(0.6 * v + 0.4 for v in tone))
    with m.move((0, 2.32, 0.9)):  # a cone of a metre and a half
        m.lathe([(0.06, 0), (0.42, 0.95), (0.46, 0.98), (0.46, 1.08)], "straw", sides=14, caps=False, color=(0.86, 0.60, 0.32))
        for (x, y, z, r), tone in zip(((-0.18, 1.22, 0.05, 0.33), (0.20, 1.24, 0.08, 0.32), (0, 1.52, -0.02, 0.32)), ((0.97, 0.66, 0.74), (0.98, 0.94, 0.78), (0.55, 0.32, 0.20))):
            m.lathe([(r * math.sin(a), -r * math.cos(a)) for a in np.linspace(0.15, math.pi, 7)], "plain", (x, y, z), sides=12, caps=False, color=tone)
        m.lathe([(0, 0), (0.08, 0.08), (0, 0.16)], "plain", (0, 1.82, 0), sides=8, caps=False, color=(0.78, 0.08, 0.10))
    for s in (-1, 1):
        with m.named("Scheinwerfer"):
            m.lathe([(0.125, 0), (0.105, 0.035), (0, 0.05)], "glass_lamp", (s * 0.60, 0.74, -2.37), turn=(-90, 0, 0), sides=14, caps=False, color=(0.9, 0.9, 0.85))
        with m.named("Rückstrahler"):
            m.box((0.12, 0.22, 0.05), (s * 0.72, 0.80, 2.31), "red_paint", bevel=0.015)
        m.box((0.14, 0.20, 0.06), (s * 1.02, 1.28, -1.60), "steel", bevel=0.015)
        for z in (-1.50, 1.42):
            wheel(m, s * 0.92, z, r=0.33, wide=0.2)
    for z in (-2.40, 2.36):
        m.box((1.78, 0.15, 0.10), (0, 0.40, z), "steel", bevel=0.03)
    m.box((0.50, 0.11, 0.015), (0, 0.42, -2.46), "white_paint")
    m.box((0.50, 0.11, 0.015), (0, 0.62, 2.35), "white_paint")
    lights_ground(m, 2.6, (2.0, 0, 0.8))


@model(CARS + "wohnwagen.glb", tris=(1600, 800), seed=333, reach=0.8)
def caravan(m):
    """Round as an egg. Somebody sleeps in it when his brother-in-law visits: its windows burn by night."""
    def section(z, k, low, top):
        return z, [(0.86 * k, low), (0.96 * k, low + 0.14), (0.98 * k, low + 0.58), (0.98 * k, max(low + 0.66, (low + top) / 2)), (0.94 * k, top - 0.14), (0.72 * k, top), (0.0, top + 0.05)]

    sections = [section(-1.95, 0.82, 0.82, 1.60), section(-1.78, 0.94, 0.55, 1.98), section(-1.40, 1, 0.44, 2.20), section(-0.5, 1, 0.40, 2.30), section(0.6, 1, 0.40, 2.30), section(1.40, 1, 0.44, 2.20), section(1.80, 0.94, 0.58, 1.96), section(1.98, 0.82, 0.84, 1.58)]
    shell(m, rounded(sections), lambda k, s: "tint" if s in (0, 1) else "car_white")
    for s in (-1, 1):
        for z, wide in ((-0.85, 0.62), (0.85, 0.74)) if s < 0 else ((0.95, 0.70),):
            pane(m, (0.03, 0.46, wide), (s * 0.985, 1.58, z), color=(0.62, 0.46, 0.26))
            m.box((0.02, 0.54, wide + 0.08), (s * 0.975, 1.58, z), "steel")
        wheel(m, s * 0.95, 0.10, r=0.31, wide=0.18)
        with m.named("Rückstrahler"):
            m.box((0.10, 0.18, 0.05), (s * 0.66, 1.0, 1.985), "red_paint")
    m.box((0.03, 1.62, 0.62), (0.985, 1.26, -0.55), "car_white", bevel=0.01, tint=0.93)  # the door
    m.box((0.03, 0.04, 0.12), (1.005, 1.20, -0.36), "steel")
    pane(m, (1.15, 0.42, 0.03), (0, 1.52, -1.92), color=(0.62, 0.46, 0.26))
    m.beam((0, 0.42, -1.5), (0, 0.42, -2.65), 0.09, 0.08, "iron")
    m.rod((0, 0, -2.45), (0, 0.5, -2.45), 0.025, "steel", sides=5)
    m.lathe([(0.13, 0), (0.13, 0.42), (0.05, 0.50)], "plain", (0, 0.48, -2.15), sides=10, color=(0.72, 0.16, 0.14))
    m.box((0.5, 0.22, 0.34), (1.22, 0.11, -0.55), "spruce")


@model(CARS + "bootsanhaenger.glb", tris=(900, 570), seed=334, reach=0.6)
def boat_trailer(m):
    """A rowing boat that waits for summer: five metres with its bar."""
    outline = [(0.02, -2.0, 0.62, 1.22), (0.34, -1.5, 0.52, 1.12), (0.62, -0.6, 0.46, 1.04), (0.70, 0.4, 0.46, 1.02), (0.62, 1.3, 0.50, 1.04), (0.46, 1.75, 0.60, 1.06)]
    ring = lambda w, z, y0, y1, k=1.0: [(-w * k, y1, z), (-w * 0.86 * k, (y0 + y1) / 2, z), (-w * 0.35 * k, y0 + 0.04, z), (w * 0.35 * k, y0 + 0.04, z), (w * 0.86 * k, (y0 + y1) / 2, z), (w * k, y1, z)]
    with m.part("Lack"):
        m.loft([ring(w, z, a, b) for w, z, a, b in outline], "car_paint", closed=False, caps=False, crease=50, grain=(0, 0, 1))
        m.add(ring(*outline[-1]), [[0, 1, 2, 3, 4, 5], [5, 4, 3, 2, 1, 0]], "car_paint")
    inside = [ring(w, z, a + 0.05, b, 0.94) for w, z, a, b in outline]
    m.loft(inside, "spruce", closed=False, caps=False, inwards=True, crease=50, grain=(0, 0, 1))
    for s in (-1, 1):
        m.tube([(s * w, b + 0.01, z) for w, z, _, b in outline], 0.03, "car_white", sides=5)
        m.lathe([(0.10, -0.08), (0.28, -0.08), (0.28, 0.08), (0.10, 0.08)], "rubber", (s * 0.86, 0.28, 0.45), turn=(0, 0, 90), sides=12, caps=True)
        m.box((0.22, 0.03, 0.62), (s * 0.86, 0.60, 0.45), "black_steel")
        m.beam((s * 0.50, 0.42, 1.7), (s * 0.20, 0.42, -2.0), 0.06, 0.07, "steel")
        m.rod((s * 0.30, 1.06, 1.5), (s * 0.22, 1.14, -1.2), 0.022, "beech", sides=5)
        m.box((0.13, 0.02, 0.5), (s * 0.22, 1.15, -1.35), "beech")
    for z in (-0.7, 0.45, 1.25):
        m.box((1.22 if z > 0 else 1.05, 0.04, 0.22), (0, 0.92, z), "spruce")
    m.box((1.6, 0.07, 0.07), (0, 0.34, 0.45), "steel")
    m.beam((0, 0.42, -1.9), (0, 0.42, -2.75), 0.07, 0.07, "steel")
    m.rod((0, 0, -2.5), (0, 0.55, -2.5), 0.022, "steel", sides=5)
    m.box((1.3, 0.12, 0.03), (0, 0.52, 1.82), "white_paint")
    with m.named("Rückstrahler"):
        for s in (-1, 1):
            m.box((0.20, 0.09, 0.03), (s * 0.52, 0.52, 1.84), "red_paint")


@model("objects/Gras/Dreissig.glb", tris=(280, 150), seed=335, ground=False)
def thirty(m):
    """Painted on the road for who drives towards -z: not that anybody here could drive faster."""
    def band(points, wide):
        n = len(points)
        sides = []
        for k, p in enumerate(points):
            a, b = points[max(k - 1, 0)], points[min(k + 1, n - 1)]
            long = math.dist(a, b)
            sides += [(p[0] + s * wide / 2 * (b[1] - a[1]) / long, 0, p[1] - s * wide / 2 * (b[0] - a[0]) / long) for s in (-1, 1)]
        faces = [[2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2] for i in range(n - 1)]
        m.add(sides, faces + [f[::-1] for f in faces], "plain", color=(0.88, 0.88, 0.85), normals=[(0, 1, 0)] * len(sides), shade=False)

    arc = lambda x, z, rx, rz, a, b, n: [(x + rx * math.cos(t), z + rz * math.sin(t)) for t in np.linspace(math.radians(a), math.radians(b), n)]
    few = 7 if m.detail else 12
    band(arc(0, 0, 1.05, 2.0, 0, 360, 2 * few + 1), 0.16)
    band(arc(0.42, 0, 0.24, 0.92, 0, 360, 2 * few - 3), 0.19)
    band(arc(-0.42, -0.46, 0.25, 0.45, 200, 450, few), 0.19)
    band(arc(-0.42, 0.46, 0.27, 0.48, -90, 160, few), 0.19)


# --- animals ---


def goose(m, tris, head=0.0, tone=(0.95, 0.94, 0.91)):
    beak = (0.93, 0.50, 0.12)
    with m.move(turn=(0, 90, 0)):
        s = Skin(0.016)
        s.limb([(-0.24, 0.36, 0), (0.02, 0.34, 0), (0.20, 0.38, 0)], [0.10, 0.165, 0.12], tone, flat=0.82)
        s.limb([(-0.24, 0.38, 0), (-0.38, 0.44, 0)], [0.08, 0.025], tone, 0.04, flat=0.7)
        if head < 0.5:
            up = (0.34 + 0.06 * head, 0.74)
            s.limb([(0.18, 0.42, 0), (0.30, 0.56, 0), (*up, 0)], [0.095, 0.05, 0.042], tone, 0.05)
        else:  # it grazes
            up = (0.48, 0.10)
            s.limb([(0.18, 0.40, 0), (0.36, 0.36, 0), (*up, 0)], [0.095, 0.05, 0.042], tone, 0.05)
        s.ball((up[0] + 0.02, up[1] + 0.01, 0), 0.052, tone, 0.02)
        for z in (-1, 1):
            s.limb([(0.10, 0.40, 0.11 * z), (-0.22, 0.38, 0.07 * z)], [0.065, 0.03], tuple(0.86 * v for v in tone), 0.02, flat=0.6)
        s.put(m, tris)
        way = (0.10, -0.02) if head < 0.5 else (0.05, -0.08)
        m.rod((up[0] + 0.055, up[1], 0), (up[0] + 0.055 + way[0], up[1] + way[1], 0), (0.028, 0.010), "plain", sides=5, color=beak)
        for z in (-1, 1):
            m.rod((0.02, 0.22, 0.06 * z), (0.04, 0.02, 0.06 * z), 0.014, "plain", sides=3, color=beak)
            m.box((0.13, 0.015, 0.09), (0.08, 0.01, 0.06 * z), "plain", color=beak, skip="-y")


@model(TOWN + "gaense.glb", tris=(2100, 800), seed=341, reach=0.2)
def geese(m):
    """Six in single file, towards -z. They have the right of way."""
    for k, (x, z, turn) in enumerate(((0, -1.55, 4), (0.08, -0.95, -6), (-0.06, -0.30, 2), (0.05, 0.32, 8), (-0.08, 0.95, -4), (0.16, 1.62, -18))):
        with m.move((x, 0, z), turn=(0, turn, 0), size=(1.06, 0.95, 1, 0.92, 0.98, 0.88)[k]):
            goose(m, (250, 75), 0.2 * (k % 2))


@model(TOWN + "gaense_weide.glb", tris=(2100, 800), seed=342, reach=0.2)
def grazing_geese(m):
    """Six on a meadow, one of which watches."""
    for k, (x, z) in enumerate(((0, 0), (0.95, 0.55), (-0.9, 0.75), (1.5, -0.85), (-0.5, -1.15), (-1.7, -0.4))):
        with m.move((x, 0, z), turn=(0, 67 * k, 0)):
            goose(m, (250, 75), 0.0 if k in (0, 3) else 1.0, (0.95, 0.94, 0.91) if k % 3 else (0.62, 0.58, 0.54))


# --- fields ---


@model(TOWN + "hocken.glb", tris=(1150, 700), seed=351)
def stooks(m):
    """Sheaves leaning against each other, as nobody needs to make them any more."""
    for x0, z0 in ((0, 0), (2.1, 0.9)):
        for k in range(6):
            side, row = (-1) ** k, k // 2 - 1
            with m.move((x0 + side * 0.36, 0, z0 + row * 0.42), turn=(0, m.rng.uniform(-12, 12), side * 17)):
                tint = m.rng.uniform(0.95, 1.2)
                m.lathe([(0.21, 0), (0.16, 0.42), (0.12, 0.66), (0.17, 0.92), (0.25, 1.24), (0.10, 1.34)], "straw", sides=7, caps=False, color=(0.86, 0.70, 0.40), tint=tint)
                m.lathe([(0.135, 0.62), (0.14, 0.70)], "rope", sides=7, caps=False, tint=0.8)
    lantern(m, (1.05, 0.57, 0.2), 1.7)
    lights_ground(m, 3.8, (1.05, 0, 0.4))


# --- of snow: the game lets them stand only while it lies ---


@model(TOWN + "schneehaufen.glb", tris=(650, 280), seed=361)
def snow_heap(m):
    """Cleared from somebody's path, the shovel still in it."""
    for k, (x, z, r, h) in enumerate(((-0.9, 0.05, 0.62, 0.42), (-0.2, -0.05, 0.78, 0.66), (0.6, 0.08, 0.70, 0.52), (1.2, 0, 0.46, 0.30))):
        with m.move((x, -0.06, z), turn=(0, 50 * k, 0)):
            m.lathe([(r * 1.12, 0), (r * 0.98, h * 0.42), (r * 0.62, h * 0.82), (r * 0.22, h * 1.02), (0, h * 1.04)], "plain", sides=11, caps=False, crease=80, **SNOW)
    for k in range(3 if m.detail else 9):
        a, d, r = k * 2.4, 0.9 + 0.12 * (k % 4), 0.10 + 0.035 * (k % 3)
        m.lathe([(r * 0.8, 0), (r, r * 0.7), (r * 0.5, r * 1.4), (0, r * 1.5)], "plain", (1.35 * d * math.cos(a), -0.02, 0.85 * d * math.sin(a)), sides=6, caps=False, start=k, **SNOW)
    m.rod((0.12, 0.45, -0.1), (0.42, 1.62, -0.35), 0.018, "beech", sides=5)
    m.box((0.16, 0.03, 0.03), (0.43, 1.64, -0.36), "beech")
    m.box((0.46, 0.42, 0.03), (0.04, 0.42, -0.06), "plain", turn=(16, 0, -14), color=(0.78, 0.14, 0.11))


@model(TOWN + "schneelaterne.glb", tris=(720, 570), seed=362)
def snow_lantern(m):
    """A pyramid of snowballs with a candle inside: it glows between them."""
    with m.named("Kerzenschein"):
        m.lathe([(0.20, 0.04), (0.16, 0.34), (0, 0.52)], "plain", sides=8, caps=False, color=(1, 1, 1), shade=False)
    for row, (count, r) in enumerate(((10, 0.36), (8, 0.28), (6, 0.19), (3, 0.09))):
        for k in range(count):
            a, b = (k + 0.5 * row) * math.tau / count, 0.095
            m.lathe([(b * 0.7, 0), (b, b * 0.8), (b * 0.7, b * 1.6), (0, b * 1.9)], "plain", (r * math.cos(a), 0.155 * row, r * math.sin(a)), sides=5, caps=False, start=k, **SNOW)
    lights_ground(m, 3.0, name="Schneeschein")


@model(TOWN + "schneeschlitten.glb", tris=(560, 330), seed=363)
def sledge(m):
    """With a blanket and a pair of mittens, a row of snowballs ready beside it."""
    with m.move((0, 0, 0), turn=(0, 14, 0)):
        for s in (-1, 1):
            m.tube([(s * 0.19, 0.05, 0.60), (s * 0.19, 0.03, -0.42), (s * 0.19, 0.13, -0.62), (s * 0.19, 0.30, -0.62)], 0.022, "beech", sides=5)
            for z in (-0.30, 0.1, 0.48):
                m.rod((s * 0.19, 0.05, z), (s * 0.16, 0.27, z), 0.017, "beech", sides=4, caps=False)
        for x in (-0.15, -0.05, 0.05, 0.15):
            m.box((0.08, 0.025, 1.18), (x, 0.285, 0.03), "beech", skip="-y")
        m.box((0.42, 0.07, 0.62), (0, 0.33, 0.14), "red_cloth", bevel=0.02)
        m.box((0.43, 0.072, 0.10), (0, 0.331, 0.02), "cloth_white")
        m.tube([(-0.18, 0.29, -0.6), (-0.1, 0.05, -1.1), (0.25, 0.04, -1.35), (0.5, 0.04, -1.2)], 0.011, "rope", sides=3)
    for k, (x, z) in enumerate(((0.75, 0.3), (0.95, 0.42), (0.86, 0.12), (1.08, 0.20), (0.90, 0.27))):
        r = 0.10
        m.lathe([(r * 0.7, 0), (r, r * 0.8), (r * 0.72, r * 1.5), (0, r * 1.9)], "plain", (x, 0.15 * (k == 4), z), sides=7, caps=False, **SNOW)
    for x, z, r in ((-0.95, 0.5, 0.40),):
        m.lathe([(r * 0.7, -0.02), (r, r * 0.8), (r * 0.72, r * 1.5), (0, r * 1.85)], "plain", (x, 0, z), sides=10, caps=False, **SNOW)
