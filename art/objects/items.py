"""What lies about to be picked up: small things, somewhat larger than life so that they read from a few metres."""
import math

import numpy as np

from kit import model
from surface import unit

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
    """Olive and grooved, as on its icon."""
    around = lambda a: (0.079 * math.sin(a), 0.076 - 0.076 * math.cos(a))  # from its foot, in radians
    m.lathe([around(a) for a in np.linspace(0.02, 2.75, 10)], "paint_plain", sides=16, color=(0.36, 0.39, 0.26))
    groove = (0.16, 0.18, 0.11)
    for a in (0.95, 1.57, 2.2):
        (r, y), d = around(a), 0.0035
        ring = [(r - 0.002, y - d), (r + 0.0012, y), (r - 0.002, y + d)]
        m.lathe(ring, "paint_plain", sides=16, caps=False, color=groove)
    for turn in np.arange(8) * math.pi / 4 + math.pi / 16:
        line = [(r * math.cos(turn), y, r * math.sin(turn)) for r, y in (around(a) for a in np.linspace(0.5, 2.6, 8))]
        m.tube(line, 0.0032, "paint_plain", sides=3, color=groove)
    m.lathe([(0.026, 0.145), (0.026, 0.175), (0.03, 0.175), (0.03, 0.19), (0.012, 0.195)], "steel", sides=10)
    lever = [(0.02, 0.19, 0), (0.06, 0.185, 0), (0.09, 0.14, 0), (0.094, 0.07, 0)]
    m.tube(lever, 0.009, "paint_plain", sides=4, flat=0.5, color=(0.23, 0.25, 0.16))
    ring = [(0, 0.185 + 0.026 * math.cos(a), 0.045 + 0.026 * math.sin(a)) for a in np.linspace(0, 2 * math.pi, 13)]
    m.tube(ring, 0.0035, "brass", sides=4)


@item("rauch")
def smoke_canister(m):
    m.lathe([(0.04, 0), (0.048, 0.006), (0.048, 0.2), (0.04, 0.21)], "paint_plain", sides=14, color=(0.55, 0.56, 0.55))
    m.lathe(
        [(0.0485, 0.05), (0.0495, 0.052), (0.0495, 0.088), (0.0485, 0.09)],
        "paint_plain",
        sides=14,
        caps=False,
        color=(0.85, 0.45, 0.1),
    )
    m.lathe([(0.02, 0.21), (0.02, 0.235), (0.008, 0.24)], "steel", sides=8)
    for k in range(5):
        a = 2 * math.pi * k / 5
        m.rod(
            (0.047 * math.cos(a), 0.18, 0.047 * math.sin(a)),
            (0.051 * math.cos(a), 0.18, 0.051 * math.sin(a)),
            0.007,
            "glass_dark",
            sides=6,
        )


@item("energieriegel")
def bar(m):
    outline = [
        (-0.1, 0),
        (-0.085, 0.012),
        (-0.1, 0.024),
        (-0.085, 0.036),
        (0.085, 0.036),
        (0.1, 0.024),
        (0.085, 0.012),
        (0.1, 0),
    ]
    with m.move(turn=(-90, 0, 0)):
        m.slab(
            [(x * 1.1, y * 1.7) for x, y in outline],
            0.03,
            "metal_plain",
            at=(0, 0, 0.016),
            bevel=0.006,
            color=(0.85, 0.32, 0.1),
        )
    m.box((0.1, 0.004, 0.062), (0, 0.033, -0.03), "paint_plain", color=(0.95, 0.9, 0.75))


@item("lampe")
def torch(m):
    with m.move(at=(0, 0.036, 0), turn=(90, 0, 0)):
        m.lathe(
            [(0.018, -0.13), (0.02, -0.125), (0.02, 0.05), (0.034, 0.075), (0.036, 0.115), (0.032, 0.12)],
            "black_steel",
            sides=14,
        )
        m.lathe([(0.001, 0.119), (0.03, 0.1205)], "glass_lamp", sides=14, color=(1, 0.96, 0.8))
        for k in range(8):
            m.lathe(
                [(0.0205, -0.1 + k * 0.014), (0.0225, -0.096 + k * 0.014), (0.0205, -0.092 + k * 0.014)],
                "polymer",
                sides=12,
                caps=False,
            )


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
        m.rod(
            (0.1 * math.cos(a), 0.05, 0.1 * math.sin(a)),
            (0.1 * math.cos(a), 0.064, 0.1 * math.sin(a)),
            0.008,
            "black_steel",
            sides=6,
        )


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
        m.lathe(
            [(0.055, -0.005), (0.061, -0.002), (0.06, 0.004), (0.05, 0.005), (0.048, 0.003)],
            "metal_plain",
            sides=18,
            color=(0.46, 0.36, 0.24),
        )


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
        m.box(
            (0.26 - 0.012 * k, 0.035, 0.2 - 0.01 * k),
            (0.003 * k, 0.018 + 0.035 * k, 0),
            "linen",
            bevel=0.012,
            color=color,
        )
    m.box((0.02, 0.112, 0.206), (0, 0.055, 0), "leather")


@item("notizzettel", 300)
def note(m):
    m.slab(
        [(-0.07, -0.09), (0.07, -0.09), (0.07, 0.07), (0.05, 0.09), (-0.07, 0.09)], 0.004, "cloth_white", at=(0, 0.1, 0)
    )
    for k in range(6):
        m.box(
            (0.1 - 0.02 * (k % 3), 0.004, 0.002),
            (-0.01 * (k % 3), 0.15 - 0.022 * k, 0.003),
            "plain",
            color=(0.15, 0.2, 0.4),
        )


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
    for k, (x, z, h, lean) in enumerate(
        ((0, 0, 0.17, 4), (0.04, 0.02, 0.11, 24), (-0.035, 0.025, 0.12, -20), (0.01, -0.045, 0.09, 12))
    ):
        with m.move(at=(x, 0, z), turn=(lean, 37 * k, lean)):
            m.lathe(
                [(0.02, 0), (0.026, 0.02), (0.022, h * 0.75), (0.001, h)],
                "plain",
                sides=6,
                crease=5,
                color=(0.12, 0.42, 0.5),
            )


@item("konserve", 500)
def tin(m):
    """Its label is gone. It bulges a little."""
    for x, z, y, turn in ((0, 0, 0, 0), (0.16, 0.05, 0, 40)):
        with m.move((x, y, z), turn=(0, turn, 0)):
            rings = [(0.066, 0), (0.07, 0.006), (0.066, 0.014), (0.068, 0.05), (0.066, 0.056), (0.068, 0.062), (0.068, 0.09), (0.066, 0.096), (0.068, 0.102), (0.066, 0.15), (0.07, 0.157), (0.064, 0.163), (0.05, 0.168), (0, 0.172)]  # fmt: skip
            m.lathe(rings, "steel", sides=14, crease=30)
            m.lathe([(0.0685, 0.03), (0.0685, 0.075)], "linen", sides=14, caps=False, tint=0.8)


@item("sicherung", 500)
def fuse(m):
    """The main one, as long as a hand: porcelain between two caps."""
    with m.move(at=(0, 0.032, 0), turn=(90, 0, 20)):
        m.lathe([(0.028, -0.09), (0.03, -0.085), (0.03, 0.085), (0.028, 0.09)], "plain", sides=14, color=(0.9, 0.88, 0.82))
        for side in (-1, 1):
            ends = sorted((side * 0.115, side * 0.06))
            m.lathe([(0.03, ends[0]), (0.0325, ends[0] + 0.003), (0.0325, ends[1] - 0.003), (0.03, ends[1])], "brass", sides=14)


@item("handrad", 900)
def valve_wheel(m):
    red = dict(color=(0.7, 0.07, 0.05))
    with m.move(at=(0, 0.115, 0), turn=(78, 0, 0)):
        rim = [(0.1 * math.cos(a), 0, 0.1 * math.sin(a)) for a in np.linspace(0, 2 * math.pi, 25)]
        m.tube(rim, 0.012, "paint_plain", sides=7, caps=False, **red)
        for k in range(5):
            a = 2 * math.pi * k / 5
            m.rod((0, 0, 0), (0.1 * math.cos(a), 0, 0.1 * math.sin(a)), 0.008, "paint_plain", sides=6, **red)
        m.lathe([(0.02, -0.014), (0.024, -0.01), (0.024, 0.01), (0.02, 0.014)], "steel", sides=10)


@item("spieldose", 700)
def musical_box(m):
    m.box((0.17, 0.07, 0.12), (0, 0.035, 0), "walnut", bevel=0.006)
    m.rod((-0.055, 0.078, 0), (0.055, 0.078, 0), 0.022, "brass", sides=14)
    m.tube([(0.085, 0.05, 0), (0.11, 0.05, 0), (0.115, 0.09, 0)], 0.005, "steel", sides=6)
    m.rod((0.115, 0.092, 0), (0.14, 0.092, 0), 0.009, "paint_plain", sides=8, color=(0.65, 0.1, 0.08))


@item("wimpel", 300)
def pennant(m):
    m.rod((0, 0, 0), (0, 0.34, 0), 0.008, "beech", sides=7)
    m.slab([(0.006, 0.19), (0.25, 0.255), (0.006, 0.32)], 0.004, "linen", color=(0.85, 0.62, 0.12))
    m.slab([(0.006, 0.235), (0.09, 0.255), (0.006, 0.275)], 0.007, "linen", color=(0.2, 0.24, 0.3))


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
    for side in (-1, 1):
        path = [
            (side * 0.04, 0.2, -0.03),
            (side * 0.04, 0.12, -0.03),
            (side * 0.042, 0.05, -0.025),
            (side * 0.045, 0.032, 0.03),
            (side * 0.045, 0.03, 0.09),
        ]
        m.tube(path, [0.032, 0.03, 0.034, 0.032, 0.022], "linen", sides=8, color=(0.72, 0.68, 0.58))
        m.tube([(side * 0.04, y, -0.03) for y in (0.165, 0.19)], 0.0335, "linen", sides=8, color=(0.55, 0.2, 0.2))


@model("objects/kameradrohne.glb", tris=(1400, 1400), seed=11, reach=0.06, dense=2)
def flying_drone(m):
    """Without rotors and lamps, which move and blink; it looks along -z."""
    grey, dark = (0.2, 0.2, 0.22), (0.08, 0.08, 0.09)
    m.box((0.18, 0.042, 0.22), (0, -0.014, 0), "paint_plain", bevel=0.014, color=grey)
    m.box((0.15, 0.03, 0.19), (0, 0.02, 0.004), "paint_plain", bevel=0.01, color=grey)
    m.box((0.06, 0.006, 0.08), (0, 0.034, 0.035), "black_steel", bevel=0.002)
    for side in (-1, 1):
        m.box((0.03, 0.02, 0.5), (0, 0.008, 0), "paint_plain", turn=(0, 45 * side, 0), bevel=0.005, color=grey)
        m.box((0.008, 0.04, 0.02), (side * 0.035, -0.03, -0.1), "black_steel", bevel=0.003)
        for z in (-0.18, 0.18):
            m.box((0.04, 0.05, 0.04), (side * 0.18, 0.01, z), "paint_plain", bevel=0.012, color=dark)
    around = [(0.03 * math.sin(a), -0.03 * math.cos(a)) for a in np.linspace(0.02, math.pi - 0.02, 10)]
    m.lathe(around, "glass_dark", at=(0, -0.035, -0.1), sides=16)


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
        m.tube(
            [(x * 0.05, 0.045, 0.07), (x * 0.065, 0.006, 0.08), (x * 0.065, 0.006, -0.08), (x * 0.05, 0.045, -0.07)],
            0.005,
            "polymer",
            sides=5,
        )


def soft_ring(rx, rz, y, n=14, power=2.6):
    """A section of something sewn: between a circle and a rectangle."""
    out = []
    for k in range(n):
        a = 2 * math.pi * k / n
        c, s = math.cos(a), math.sin(a)
        out.append((rx * math.copysign(abs(c) ** (2 / power), c), y, rz * math.copysign(abs(s) ** (2 / power), s)))
    return out[::-1]


@item("halsband", 700)
def collar(m):
    n = 20 if not m.detail else 10
    path = [(0.050 * math.cos(a), 0.009, 0.042 * math.sin(a)) for a in np.linspace(0, 2 * math.pi, n + 1)]
    m.tube(path, 0.008, "plain", sides=6, flat=0.35, caps=False, color=(0.66, 0.10, 0.08))
    m.box((0.016, 0.016, 0.005), (0, 0.009, -0.043), "steel", bevel=0.002)
    m.lathe(
        [(0, -0.010), (0.008, -0.006), (0.010, 0), (0.008, 0.006), (0, 0.010)], "brass", (0, 0.010, 0.054), sides=10
    )


@item("stiefel", 700)
def boots(m):
    for s in (-1, 1):
        with m.move((s * 0.065, 0, 0.01 * s), turn=(0, -6 * s, 0)):
            m.loft(
                [
                    soft_ring(0.045, 0.135, 0.0, 12),
                    soft_ring(0.048, 0.138, 0.012, 12),
                    soft_ring(0.046, 0.135, 0.028, 12),
                ],
                "rubber",
                crease=40,
            )
            sections = [
                (0.030, 0.043, 0.128, 0.0),
                (0.060, 0.044, 0.115, 0.010),
                (0.095, 0.043, 0.078, 0.045),
                (0.15, 0.045, 0.062, 0.060),
                (0.23, 0.050, 0.064, 0.062),
            ]
            m.loft(
                [[(x, y, z + dz) for x, _, z in soft_ring(w, d, 0, 12)] for y, w, d, dz in sections],
                "leather",
                crease=60,
                caps=False,
            )
            m.lathe(
                [(0.052, 0.222), (0.055, 0.232), (0.050, 0.240), (0.042, 0.200)],
                "leather",
                (0, 0, 0.062),
                sides=12,
                caps=False,
                tint=0.7,
            )
            for k in range(5):
                m.tube(
                    [
                        (-0.022, 0.085 + 0.028 * k, -0.030 + 0.012 * min(k, 2)),
                        (0.022, 0.090 + 0.028 * k, -0.030 + 0.012 * min(k, 2)),
                    ],
                    0.0035,
                    "rope",
                    sides=4,
                )


@item("weste", 700)
def vest(m):
    rings = [(0.0, 0.165, 0.105), (0.10, 0.172, 0.110), (0.24, 0.185, 0.112), (0.33, 0.165, 0.095)]
    m.loft([soft_ring(w, d, y, 16, 3) for y, w, d in rings], "olive", crease=50, tint=0.95)
    for s in (-1, 1):
        m.tube(
            [(s * 0.10, 0.30, -0.085), (s * 0.115, 0.40, -0.03), (s * 0.115, 0.40, 0.03), (s * 0.10, 0.30, 0.085)],
            0.028,
            "olive",
            sides=6,
            flat=0.4,
            tint=0.8,
        )
    for k in range(3):
        m.box((0.085, 0.13, 0.035), (-0.100 + 0.100 * k, 0.085, -0.120), "olive", bevel=0.010, tint=0.82)
        m.box((0.087, 0.045, 0.038), (-0.100 + 0.100 * k, 0.135, -0.121), "olive", bevel=0.008, tint=0.7)
    m.box((0.16, 0.055, 0.010), (0, 0.245, -0.112), "polymer", bevel=0.004)


@item("handschuhe", 700)
def gloves(m):
    for s, turn in ((-1, 12), (1, -20)):
        with m.move((s * 0.060, 0, 0), turn=(0, turn, 0)):
            m.loft(
                [
                    [
                        (x, 0.014 + y * h, z)
                        for x, y in (
                            (-w, -0.6),
                            (-w * 0.6, -1),
                            (w * 0.6, -1),
                            (w, -0.6),
                            (w, 0.6),
                            (w * 0.6, 1),
                            (-w * 0.6, 1),
                            (-w, 0.6),
                        )
                    ]
                    for z, w, h in (
                        (0.080, 0.038, 0.013),
                        (0.040, 0.032, 0.012),
                        (0.0, 0.043, 0.014),
                        (-0.040, 0.044, 0.012),
                    )
                ],
                "polymer",
                crease=60,
            )
            for k in range(4):
                x = -0.033 + 0.022 * k
                m.tube(
                    [(x, 0.014, -0.036), (x * 1.08, 0.013, -0.085), (x * 1.1, 0.010, -0.110 - 0.006 * (k in (1, 2)))],
                    [0.0115, 0.0105, 0.0085],
                    "polymer",
                    sides=6,
                )
            m.tube(
                [(s * 0.036, 0.014, 0.0), (s * 0.064, 0.013, -0.030), (s * 0.070, 0.012, -0.056)],
                [0.013, 0.012, 0.009],
                "polymer",
                sides=6,
            )
            m.box((0.060, 0.006, 0.034), (0, 0.029, -0.018), "tan", bevel=0.003, tint=0.7)


@item("umhang", 700)
def cloak(m):
    """Rolled up with two straps."""
    with m.move((0, 0.062, 0), turn=(0, 0, 90)):
        m.lathe(
            [(0.010, -0.17), (0.050, -0.172), (0.060, -0.15), (0.060, 0.15), (0.050, 0.172), (0.010, 0.17)],
            "green_cloth",
            sides=14,
            crease=50,
        )
        for y in (-0.09, 0.09):
            m.lathe(
                [(0.0615, y - 0.010), (0.0630, y - 0.008), (0.0630, y + 0.008), (0.0615, y + 0.010)],
                "leather",
                sides=14,
                caps=False,
            )


@item("sanitaetstasche", 700)
def medic_bag(m):
    m.loft(
        [
            soft_ring(0.150, 0.075, 0.0),
            soft_ring(0.165, 0.088, 0.03),
            soft_ring(0.160, 0.080, 0.16),
            soft_ring(0.130, 0.055, 0.20),
        ],
        "plain",
        crease=50,
        color=(0.66, 0.10, 0.08),
    )
    m.tube([(-0.06, 0.195, 0), (-0.05, 0.235, 0), (0.05, 0.235, 0), (0.06, 0.195, 0)], 0.008, "polymer", sides=6)
    m.box((0.10, 0.09, 0.012), (0, 0.10, -0.084), "cloth_white", bevel=0.004, skip="+z")
    cross(m, (0, 0.10, -0.091), 0.062)
    m.box((0.30, 0.010, 0.006), (0, 0.155, -0.082), "polymer", skip="+z")


def crystals(m, count, size, seed=5):
    """A bunch of six-sided crystals that lean outwards."""
    random = np.random.default_rng(seed)
    for k in range(count):
        a, lean = 2.4 * k + random.uniform(0, 0.5), min(0.12 + 0.75 * (k / count), 0.8)
        high = size * (1.0 - 0.62 * k / count) * random.uniform(0.85, 1.1)
        foot = np.array([math.cos(a), 0, math.sin(a)]) * size * 0.36 * math.sqrt(k / count)
        way = unit(np.array([math.cos(a) * lean, 1, math.sin(a) * lean]))
        side = unit(np.cross(way, (0.3, 0.1, 1)))
        up = np.cross(side, way)
        r = high * random.uniform(0.10, 0.14)
        rings = []
        for h, w in ((-0.05, 0.85), (0.72, 1.0), (1.0, 0.06)):
            rings.append(
                [
                    foot + way * high * h + (side * math.cos(t) + up * math.sin(t)) * r * w
                    for t in np.linspace(0, 2 * math.pi, 7)[:-1]
                ]
            )
        shade = random.uniform(0.75, 1.1)
        m.loft(rings, "plain", crease=20, color=(0.20 * shade, 0.46 * shade, 0.80 * shade))


@model("objects/zeitreise/Vivianit.glb", tris=(820, 380), seed=26, reach=0.6)
def crystal_rock(m):
    """Drawn at 0.4 of this size or so; the game lets "Kristalle" glow."""
    random = np.random.default_rng(3)
    with m.part("Gestein"):
        for x, z, r, h in (
            (0, 0, 0.95, 0.62),
            (0.75, 0.35, 0.55, 0.40),
            (-0.70, 0.45, 0.50, 0.45),
            (0.10, -0.80, 0.55, 0.34),
        ):
            n = 9 if not m.detail else 6
            wide = random.uniform(0.82, 1.15, n)
            rings = [
                [
                    (x + r * k * w * math.cos(t), y, z + r * k * w * math.sin(t))
                    for w, t in zip(wide, np.linspace(0, 2 * math.pi, n + 1)[:-1])
                ]
                for y, k in ((-0.15, 1.05), (h * 0.45, 0.98), (h * 0.85, 0.66), (h, 0.25))
            ]
            m.loft(rings, "stone", crease=28, tint=0.62)
    with m.part("Kristalle"):
        with m.move((0, 0.42, 0)):
            crystals(m, 15 if not m.detail else 8, 1.65, seed=8)
        for x, z in ((0.85, 0.35), (-0.75, 0.50)):
            with m.move((x, 0.30, z)):
                crystals(m, 5 if not m.detail else 3, 0.62, seed=4 + int(x > 0))
