"""Festive hats, fitted to the heads of art/bodies with their hair pressed down."""
import math

import numpy as np

from kit import MATERIALS, model

PLACE = "objects/Kleidung/"
# Hats of one model come in many colours: the game replaces this material, so the shapes carry only shading.
MATERIALS["Muetze_Stoff"] = dict(color=(0.62, 0.02, 0.03), rough=0.95)


# --- hats: the origin lies in the middle of the head, a hand above the eyes ---

WIDE, LONG = 0.104, 0.122  # half of the head with its hair, and a little room


def ring(y, grow=1.0, tilt=0.0, sides=24, shift=(0, 0)):
    """Round the head at that height, higher at the front by tilt."""
    angle = 2 * math.pi * np.arange(sides) / sides
    x, z = WIDE * grow * np.sin(angle), LONG * grow * np.cos(angle) - 0.006
    return [(a + shift[0], y + tilt * c, c + shift[1]) for a, c in zip(x, z)]


def cloth(m, rings, **more):
    with m.named("Muetze_Stoff"):
        m.loft(rings, "linen", color=(1, 1, 1), crease=70, **more)


@model(PLACE + "nikolausmuetze.glb", tris=(900, 320), seed=5, ground=False, reach=0.1)
def santa(m):
    n = m.sides(24)
    # Up, then over to the side and down.
    path = [
        (0, 0),
        (0, 0.05),
        (0.002, 0.10),
        (0.014, 0.142),
        (0.040, 0.170),
        (0.076, 0.172),
        (0.108, 0.148),
        (0.126, 0.108),
    ]
    wide = [0.112, 0.120, 0.102, 0.078, 0.056, 0.040, 0.028, 0.017]
    back = [-0.022, -0.022, -0.016, -0.012, -0.014, -0.018, -0.021, -0.023]  # there heads are longest
    with m.named("Muetze_Stoff"):
        m.tube([(x, y, z) for (x, y), z in zip(path, back)], wide, "linen", sides=18, color=(1, 1, 1), crease=80)
    tip = np.array([0.130, 0.092, -0.024])
    rim = ((-0.012, 1.03), (-0.006, 1.21), (0.020, 1.27), (0.042, 1.21), (0.050, 1.0))
    edge = [ring(y, g, 0, n, (0, -0.008)) for y, g in rim]
    m.loft(edge, "fur", caps=False, color=(0.95, 0.94, 0.92), crease=80)
    ball = [(0, -0.028), (0.017, -0.022), (0.027, -0.007), (0.027, 0.007), (0.017, 0.022), (0, 0.028)]
    m.lathe(ball, "fur", tip + (0, -0.012, -0.006), sides=12, color=(0.95, 0.94, 0.92), crease=80)


@model(PLACE + "barett.glb", tris=(600, 260), seed=6, ground=False, reach=0.1)
def beret(m):
    n = m.sides(24)
    rings = [
        ring(y, g, 0.10, n, (x, -0.006))
        for y, g, x in (
            (0.022, 1.02, 0),
            (0.034, 1.05, 0),
            (0.052, 1.26, -0.014),
            (0.070, 1.30, -0.018),
            (0.094, 1.14, -0.014),
            (0.114, 0.70, -0.008),
            (0.120, 0.01, -0.006),
        )
    ]
    cloth(m, rings, caps=True)
    m.loft(
        [ring(y, g, 0.10, n) for y, g in ((0.010, 1.0), (0.010, 1.045), (0.030, 1.05), (0.032, 1.0))],
        "leather",
        caps=False,
        crease=40,
    )


@model(PLACE + "buergerhut.glb", tris=(800, 420), seed=7, ground=False, reach=0.12)
def hat(m):
    """Low top hat of a townsman, with a silk band."""
    n = m.sides(28)
    crown = [(0.030, 1.03), (0.060, 1.00), (0.150, 0.97), (0.172, 0.99), (0.178, 0.94), (0.180, 0.10)]
    brim = [(0.030, 1.02), (0.026, 1.25), (0.034, 1.46), (0.039, 1.47), (0.033, 1.25), (0.036, 1.03)]
    felt = dict(color=(0.055, 0.05, 0.05))
    band = [(0.036, 1.06), (0.068, 1.03), (0.068, 0.99)]
    round_head = lambda y, g: ring(y, 1.04 * g, 0, n, (0, -0.010))
    m.loft([round_head(y, g) for y, g in crown], "plain", crease=70, **felt)
    rings = [  # turned up at the sides
        [(x, y + 1.1 * max(abs(x) - 0.10, 0) ** 1.0 * (g > 1.2) * 0.35, z) for x, y, z in round_head(y, g)]
        for y, g in brim
    ]
    m.loft(rings, "plain", caps=False, crease=40, **felt)
    cloth(m, [round_head(y, g) for y, g in band], caps=False)


@model(PLACE + "haube.glb", tris=(1400, 580), seed=8, ground=False, reach=0.1)
def bonnet(m):
    """White linen over hair and neck; a ruffle frames the face, a ribbon holds it."""
    turn = 2 * math.pi * np.arange(m.sides(28)) / m.sides(28)
    outline = lambda z, wide: [(wide * math.sin(a), max(wide * 1.02 * math.cos(a), -0.082), z) for a in turn]
    rows = [
        (0.050, 0.095),
        (0.024, 0.105),
        (-0.004, 0.111),
        (-0.040, 0.114),
        (-0.080, 0.112),
        (-0.116, 0.100),
        (-0.146, 0.074),
        (-0.160, 0.036),
        (-0.163, 0.004),
    ]
    lining = [(z, wide - 0.003) for z, wide in rows[:3:2]]  # seen between ruffle and hair
    m.loft([outline(z, wide) for z, wide in [*rows[::-1], *lining]], "cloth_white", caps=False, crease=80)
    arc = np.linspace(-2.15, 2.15, 97 if not m.detail else 19)
    edge = lambda wide, z, wave: [
        (wide * math.sin(a), wide * 1.02 * math.cos(a), z + wave * math.sin(a * 22)) for a in arc
    ]
    inner, outer = edge(0.092, 0.050, 0), edge(0.116, 0.054, 0.004)
    m.loft(
        [edge(0.096, 0.044, 0), edge(0.117, 0.050, 0.004), outer, inner],
        "cloth_white",
        caps=False,
        closed=False,
        crease=60,
    )
    with m.named("Muetze_Stoff"):
        ribbon = edge(0.1075, 0.024, 0)[:: 4 if not m.detail else 1]
        m.tube(ribbon, 0.0055, "linen", sides=5, color=(1, 1, 1), crease=80)


@model(PLACE + "krone.glb", tris=(1050, 520), seed=9, ground=False, reach=0.06)
def crown(m):
    n = 40 if not m.detail else 20
    gold = dict(color=(0.86, 0.66, 0.24))
    tops = [0.100 + 0.046 * abs(math.cos(i * math.pi * 5 / n * 2 / 2)) ** 3 for i in range(n)]
    outer = [ring(y, g, 0, n) for y, g in ((0.036, 1.06), (0.060, 1.05))]
    peak = [(x * 1.05, t, z * 1.05) for (x, _, z), t in zip(ring(0, 1.08, 0, n), tops)]
    inner = [(x * 0.97, t, z * 0.97) for (x, _, z), t in zip(ring(0, 1.08, 0, n), tops)]
    m.loft([*outer, peak, inner, ring(0.036, 1.0, 0, n)], "metal_plain", caps=False, crease=30, **gold)
    m.loft(
        [ring(y, g, 0, n) for y, g in ((0.038, 1.06), (0.038, 1.10), (0.052, 1.10), (0.052, 1.05))],
        "metal_plain",
        caps=False,
        **gold
    )
    for i in range(0, n, n // 10):
        x, _, z = ring(0, 1.10, 0, n)[i]
        stone = (0.55, 0.05, 0.08) if i % (n // 5) else (0.07, 0.16, 0.50)
        m.lathe(
            [(0.0085, -0.004), (0.006, 0.003), (0, 0.004)],
            "plain",
            (x, 0.072, z),
            turn=(90, math.degrees(math.atan2(x, z)), 0),
            sides=8,
            color=stone,
        )
    cloth(m, [ring(y, g, 0, m.sides(20)) for y, g in ((0.050, 0.98), (0.110, 0.90), (0.136, 0.60), (0.142, 0.08))])


@model(PLACE + "kokoschnik.glb", tris=(950, 300), seed=10, ground=False, reach=0.08)
def kokoshnik(m):
    """A tall crescent over the brow, edged with pearls."""
    arc = np.linspace(-1.75, 1.75, m.sides(26))
    high = lambda a: 0.052 + 0.105 * math.cos(a * 0.86) ** 2
    low = [(WIDE * 1.06 * math.sin(a), 0.030 - 0.022 * (1 - math.cos(a)), LONG * 1.02 * math.cos(a)) for a in arc]
    top = [(x * 1.16, y + high(a), z * 1.10 + 0.012) for (x, y, z), a in zip(low, arc)]
    back = [(x, y, z - 0.010) for x, y, z in top], [(x * 0.985, y, z - 0.010) for x, y, z in low]
    with m.named("Muetze_Stoff"):
        m.loft([low, top, back[0], back[1]], "linen", caps=False, closed=False, color=(1, 1, 1), crease=30)
    m.tube(top, 0.0042, "metal_plain", sides=5, color=(0.86, 0.68, 0.28))
    m.tube(
        [(x * 1.01, y + 0.004, z + 0.002) for x, y, z in low], 0.0042, "metal_plain", sides=5, color=(0.86, 0.68, 0.28)
    )
    if not m.detail:
        for i in range(1, len(arc) - 1, 2):
            at = np.array(low[i]) * 0.45 + np.array(top[i]) * 0.55 + (0, 0, 0.004)
            m.lathe(
                [(0.005, -0.002), (0.0035, 0.0025), (0, 0.0035)],
                "plain",
                at,
                turn=(90, 0, 0),
                sides=6,
                color=(0.95, 0.93, 0.88),
            )
