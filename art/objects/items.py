"""What lies about to be picked up: small things, somewhat larger than life so that they read from a few metres."""
import math

import numpy as np

from kit import model

SMALL = "objects/gegenstaende/"


def item(name, tris=900):
    return model(SMALL + name + ".glb", tris=(tris, tris), seed=len(name) * 7 + 3, reach=0.06, dense=2)


def carton(m, size, color, band=None):
    w, h, d = size
    m.box(size, (0, h / 2, 0), "paint_plain", bevel=0.006, color=color)
    if band:
        m.box((w * 0.18, h + 0.004, d + 0.004), (0, h / 2, 0), "paint_plain", color=band)


def cross(m, at, size, axis="z"):
    for w, h in ((size, size / 3), (size / 3, size)):
        box = (w, h, 0.006) if axis == "z" else (w, 0.006, h)
        m.box(box, at, "paint_plain", color=(0.75, 0.08, 0.08))


@item("verband")
def bandage(m):
    """A roll on its side with its end hanging free."""
    n = 26
    spiral = [(0.05 + 0.055 * k / n, 2.6 * 2 * math.pi * k / n) for k in range(n + 1)]
    line = [(r * math.cos(a), r * math.sin(a)) for r, a in spiral] + [(0.108, -0.09), (0.17, -0.104)]
    for (x0, y0), (x1, y1) in zip(line, line[1:]):
        m.beam((x0, y0 + 0.105, 0), (x1, y1 + 0.105, 0), 0.009, 0.15, "linen", up=(0, 0, 1))


@item("druckverband")
def pressure_bandage(m):
    carton(m, (0.22, 0.09, 0.14), (0.45, 0.48, 0.35))
    cross(m, (0, 0.092, 0), 0.08, "y")
    m.box((0.225, 0.012, 0.145), (0, 0.045, 0), "rubber")


@item("medipack", 1200)
def medic_case(m):
    m.box((0.34, 0.2, 0.12), (0, 0.1, 0), "paint_plain", bevel=0.016, color=(0.9, 0.9, 0.88))
    m.box((0.346, 0.012, 0.126), (0, 0.13, 0), "black_steel")
    cross(m, (0, 0.09, 0.062), 0.12)
    cross(m, (0, 0.09, -0.062), 0.12)
    m.tube([(-0.06, 0.2, 0), (-0.055, 0.235, 0), (0.055, 0.235, 0), (0.06, 0.2, 0)], 0.009, "polymer", sides=6)


@item("granate", 1100)
def grenade(m):
    body = [(0.001, 0), (0.045, 0.004), (0.068, 0.03), (0.073, 0.07), (0.066, 0.115), (0.04, 0.145), (0.026, 0.15), (0.026, 0.175)]
    m.lathe(body, "paint_plain", sides=14, color=(0.16, 0.34, 0.62))
    for y in (0.045, 0.075, 0.105):
        m.lathe([(0.072, y - 0.004), (0.077, y), (0.072, y + 0.004)], "paint_plain", sides=14, caps=False, color=(0.9, 0.75, 0.2))
    m.lathe([(0.03, 0.172), (0.03, 0.19), (0.012, 0.195)], "steel", sides=10)
    m.tube([(0.02, 0.19, 0), (0.06, 0.185, 0), (0.085, 0.14, 0), (0.088, 0.07, 0)], 0.008, "steel", sides=4, flat=0.5)
    ring = [(0, 0.185 + 0.026 * math.cos(a), 0.045 + 0.026 * math.sin(a)) for a in np.linspace(0, 2 * math.pi, 13)]
    m.tube(ring, 0.0035, "brass", sides=4)


@item("rauch")
def smoke_canister(m):
    m.lathe([(0.04, 0), (0.048, 0.006), (0.048, 0.2), (0.04, 0.21)], "paint_plain", sides=14, color=(0.55, 0.56, 0.55))
    m.lathe([(0.0485, 0.05), (0.0495, 0.052), (0.0495, 0.088), (0.0485, 0.09)], "paint_plain", sides=14, caps=False, color=(0.85, 0.45, 0.1))
    m.lathe([(0.02, 0.21), (0.02, 0.235), (0.008, 0.24)], "steel", sides=8)
    for k in range(5):
        a = 2 * math.pi * k / 5
        m.rod((0.047 * math.cos(a), 0.18, 0.047 * math.sin(a)), (0.051 * math.cos(a), 0.18, 0.051 * math.sin(a)), 0.007, "glass_dark", sides=6)


@item("energieriegel")
def bar(m):
    outline = [(-0.1, 0), (-0.085, 0.012), (-0.1, 0.024), (-0.085, 0.036), (0.085, 0.036), (0.1, 0.024), (0.085, 0.012), (0.1, 0)]
    with m.move(turn=(-90, 0, 0)):
        m.slab([(x * 1.1, y * 1.7) for x, y in outline], 0.03, "metal_plain", at=(0, 0, 0.016), bevel=0.006, color=(0.85, 0.32, 0.1))
    m.box((0.1, 0.004, 0.062), (0, 0.033, -0.03), "paint_plain", color=(0.95, 0.9, 0.75))


@item("lampe")
def torch(m):
    with m.move(at=(0, 0.036, 0), turn=(90, 0, 0)):
        m.lathe([(0.018, -0.13), (0.02, -0.125), (0.02, 0.05), (0.034, 0.075), (0.036, 0.115), (0.032, 0.12)], "black_steel", sides=14)
        m.lathe([(0.001, 0.119), (0.03, 0.1205)], "glass_lamp", sides=14, color=(1, 0.96, 0.8))
        for k in range(8):
            m.lathe([(0.0205, -0.1 + k * 0.014), (0.0225, -0.096 + k * 0.014), (0.0205, -0.092 + k * 0.014)], "polymer", sides=12, caps=False)


@item("laser")
def pointer(m):
    with m.move(at=(0, 0.02, 0), turn=(90, 0, 0)):
        m.lathe([(0.014, -0.09), (0.016, -0.085), (0.016, 0.085), (0.008, 0.1)], "steel", sides=12)
        m.lathe([(0.001, 0.1005), (0.007, 0.1008)], "plain", sides=8, color=(1, 0.1, 0.05))
    m.box((0.014, 0.01, 0.03), (0, 0.037, 0.02), "red_paint", bevel=0.003)


@item("mine", 1100)
def mine(m):
    m.lathe([(0.11, 0), (0.125, 0.012), (0.125, 0.04), (0.1, 0.058), (0.045, 0.062)], "olive", sides=18)
    m.lathe([(0.045, 0.06), (0.042, 0.078), (0.034, 0.082)], "red_paint", sides=14)
    for k in range(6):
        a = 2 * math.pi * k / 6
        m.rod((0.1 * math.cos(a), 0.05, 0.1 * math.sin(a)), (0.1 * math.cos(a), 0.064, 0.1 * math.sin(a)), 0.008, "black_steel", sides=6)


@item("knicklicht")
def glow_stick(m):
    with m.move(at=(0, 0.018, 0), turn=(0, 25, 0)):
        m.rod((-0.11, 0, 0), (0.1, 0, 0), 0.013, "plain", sides=10, color=(0.35, 1, 0.45))
        m.rod((0.1, 0, 0), (0.12, 0, 0), 0.015, "polymer", sides=8)


@item("taler")
def coin(m):
    for k in range(4):
        with m.move(at=(0.012 * math.sin(k * 2), 0.014 * k, 0.012 * math.cos(k * 3)), turn=(0, 40 * k, 0)):
            m.lathe([(0.058, 0), (0.062, 0.003), (0.062, 0.01), (0.058, 0.013), (0.05, 0.011)], "brass", sides=20)


@item("alte_muenze", 500)
def old_coin(m):
    with m.move(at=(0, 0.062, 0), turn=(78, 0, 0)):
        m.lathe([(0.055, -0.005), (0.061, -0.002), (0.06, 0.004), (0.05, 0.005), (0.048, 0.003)], "metal_plain", sides=18, color=(0.46, 0.36, 0.24))


@item("postpaket")
def parcel(m):
    m.box((0.3, 0.18, 0.22), (0, 0.09, 0), "paint_plain", bevel=0.005, color=(0.66, 0.5, 0.33))
    for size in ((0.012, 0.186, 0.226), (0.306, 0.186, 0.012)):
        m.box(size, (0, 0.09, 0), "rope")
    m.box((0.09, 0.002, 0.06), (0.07, 0.182, 0.055), "cloth_white")


@item("paket")
def bundle(m):
    """Folded clothes, tied up."""
    for k, color in enumerate(((0.33, 0.36, 0.24), (0.5, 0.44, 0.3), (0.28, 0.3, 0.22))):
        m.box((0.26 - 0.012 * k, 0.035, 0.2 - 0.01 * k), (0.003 * k, 0.018 + 0.035 * k, 0), "linen", bevel=0.012, color=color)
    m.box((0.02, 0.112, 0.206), (0, 0.055, 0), "leather")


@item("notizzettel", 300)
def note(m):
    m.slab([(-0.07, -0.09), (0.07, -0.09), (0.07, 0.07), (0.05, 0.09), (-0.07, 0.09)], 0.004, "cloth_white", at=(0, 0.1, 0))
    for k in range(6):
        m.box((0.1 - 0.02 * (k % 3), 0.004, 0.002), (-0.01 * (k % 3), 0.15 - 0.022 * k, 0.003), "plain", color=(0.15, 0.2, 0.4))


@item("ring", 700)
def finger_ring(m):
    band = [(0.05 * math.cos(a), 0.055 + 0.05 * math.sin(a), 0) for a in np.linspace(0, 2 * math.pi, 25)]
    m.tube(band, 0.008, "brass", sides=6)
    m.lathe([(0.006, 0.1), (0.02, 0.115), (0.014, 0.126), (0.001, 0.128)], "plain", sides=8, color=(0.5, 0.12, 0.55))


@item("kerze", 400)
def candle(m):
    m.lathe([(0.03, 0), (0.032, 0.004), (0.03, 0.15), (0.024, 0.146)], "plain", sides=14, color=(0.95, 0.9, 0.78))
    m.rod((0, 0.145, 0), (0.002, 0.168, 0), 0.0025, "rubber", sides=4)
    m.lathe([(0.001, 0.162), (0.009, 0.178), (0.006, 0.195), (0.001, 0.212)], "plain", sides=8, color=(1, 0.75, 0.3))


@item("feuerwerksdose", 700)
def firework(m):
    m.lathe([(0.07, 0), (0.074, 0.004), (0.074, 0.16), (0.07, 0.165)], "paint_plain", sides=16, color=(0.7, 0.08, 0.12))
    for y, color in ((0.04, (0.95, 0.8, 0.2)), (0.12, (0.95, 0.8, 0.2))):
        m.lathe([(0.0745, y - 0.01), (0.0755, y), (0.0745, y + 0.01)], "paint_plain", sides=16, caps=False, color=color)
    m.tube([(0.04, 0.165, 0), (0.05, 0.2, 0.01), (0.08, 0.21, 0.02)], 0.004, "green_cloth", sides=5)


@item("vivianit", 500)
def crystal(m):
    for k, (x, z, h, lean) in enumerate(((0, 0, 0.17, 4), (0.04, 0.02, 0.11, 24), (-0.035, 0.025, 0.12, -20), (0.01, -0.045, 0.09, 12))):
        with m.move(at=(x, 0, z), turn=(lean, 37 * k, lean)):
            m.lathe([(0.02, 0), (0.026, 0.02), (0.022, h * 0.75), (0.001, h)], "plain", sides=6, crease=5, color=(0.12, 0.42, 0.5))


@item("zahnrad", 1200)
def gear_wheel(m):
    teeth = []
    for k in range(14):
        for a, r in ((-0.3, 0.072), (-0.18, 0.088), (0.18, 0.088), (0.3, 0.072)):
            w = 2 * math.pi * (k + a) / 14
            teeth.append((r * math.cos(w), r * math.sin(w)))
    hole = [(0.022 * math.cos(a), 0.022 * math.sin(a)) for a in np.linspace(0, 2 * math.pi, 13)[:-1]]
    m.slab(teeth, 0.022, "brass", at=(0, 0.09, 0), bevel=0.002, holes=[hole])


@item("socken", 600)
def socks(m):
    for side, color in ((-1, (0.75, 0.16, 0.14)), (1, (0.8, 0.78, 0.72))):
        path = [(side * 0.04, 0.2, -0.03), (side * 0.04, 0.12, -0.03), (side * 0.042, 0.05, -0.025), (side * 0.045, 0.032, 0.03), (side * 0.045, 0.03, 0.09)]
        m.tube(path, [0.032, 0.03, 0.034, 0.032, 0.022], "linen", sides=8, color=color)


@item("drohne", 1500)
def drone(m):
    m.box((0.12, 0.045, 0.16), (0, 0.06, 0), "polymer", bevel=0.014)
    m.box((0.05, 0.03, 0.03), (0, 0.045, 0.09), "glass_dark", bevel=0.006)
    for x in (-1, 1):
        for z in (-1, 1):
            tip = (x * 0.15, 0.075, z * 0.14)
            m.rod((x * 0.05, 0.065, z * 0.06), tip, 0.009, "polymer", sides=6)
            m.lathe([(0.015, 0.065), (0.015, 0.09), (0.008, 0.096)], "steel", at=(tip[0], 0, tip[2]), sides=8)
            m.box((0.15, 0.003, 0.016), (tip[0], 0.096, tip[2]), "polymer", turn=(0, 35 * x + 20 * z, 0))
        m.tube([(x * 0.05, 0.045, 0.07), (x * 0.065, 0.006, 0.08), (x * 0.065, 0.006, -0.08), (x * 0.05, 0.045, -0.07)], 0.005, "polymer", sides=5)
