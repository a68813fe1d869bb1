"""Enemies of single quests, with a body of their own. They look along -z; the game makes them as tall as it needs."""
import math

import numpy as np

from kit import model

YELLOW, GILL, PALE = (0.95, 0.66, 0.14), (0.80, 0.50, 0.10), (0.97, 0.82, 0.44)
EYE, DARK = (0.95, 0.95, 0.92), (0.04, 0.03, 0.03)


@model("characters/pfifferling.glb", tris=(1500, 600), seed=11)
def chanterelle(m):
    """A mushroom that has legs after all."""
    sides = m.sides(22)
    rows = ((0.0, 0.22, 0), (0.26, 0.24, 0), (0.25, 0.5, 0), (0.22, 0.85, 0), (0.29, 1.15, 0.1), (0.48, 1.42, 0.4),
            (0.76, 1.60, 0.9), (0.84, 1.68, 1), (0.74, 1.70, 0.8), (0.42, 1.58, 0.3), (0.02, 1.46, 0))  # radius, height, how wavy
    rings = []
    for radius, height, wave in rows:
        ring = []
        for i in range(sides):
            a = 2 * math.pi * i / sides
            r = max(radius, 0.02) * (1 + 0.07 * wave * math.sin(5 * a + 1))
            ring.append((r * math.cos(a), height + 0.05 * wave * math.sin(3 * a), r * math.sin(a)))
        rings.append(np.array(ring))
    with m.named("Pfifferling"):
        m.loft(rings, "skin", color=YELLOW, crease=80)
        for k in range(0 if m.detail else 11):  # gills run down the stalk
            a = 2 * math.pi * (k + 0.5) / 11
            out = lambda r, y: (r * math.cos(a), y, r * math.sin(a))
            m.tube([out(0.25, 1.02), out(0.30, 1.16), out(0.50, 1.42), out(0.72, 1.57)], 0.012, "skin", sides=3, color=GILL)
        for x in (-0.13, 0.13):
            m.tube([(x, 0.30, 0), (1.1 * x, 0.10, 0.02), (1.15 * x, 0.05, -0.03)], [0.075, 0.06, 0.07], "skin", sides=7, color=PALE)
            m.tube([(1.15 * x, 0.05, 0.03), (1.25 * x, 0.045, -0.17)], [0.07, 0.05], "leather", sides=7)  # boots
            m.tube([(1.7 * x, 0.78, 0), (3.0 * x, 0.66, -0.08), (3.3 * x, 0.74, -0.28)], [0.045, 0.035, 0.05], "skin", sides=6, color=PALE)
    for x in (-0.085, 0.085):
        ball = [(0.072 * math.sin(t), -0.072 * math.cos(t)) for t in np.linspace(0, math.pi, 6)]
        m.lathe(ball, "skin", at=(x, 0.90, -0.215), sides=10, color=EYE, crease=80)
        m.lathe([(0.45 * r, 0.45 * y) for r, y in ball], "skin", at=(0.9 * x, 0.895, -0.268), sides=8, color=DARK, crease=80)
        m.beam((0.35 * x, 0.965, -0.27), (1.95 * x, 1.02, -0.235), 0.03, 0.025, "skin", color=(0.45, 0.25, 0.05))  # cross brows
    m.tube([(-0.07, 0.765, -0.232), (0, 0.785, -0.25), (0.07, 0.765, -0.232)], 0.012, "skin", sides=5, color=(0.35, 0.16, 0.05))
