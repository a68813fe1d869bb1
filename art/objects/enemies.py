"""Enemies of single quests, with a body of their own. They look along -z; the game makes them as tall as it needs."""
import math

import numpy as np

from kit import model

YELLOW, GILL, PALE = (0.95, 0.66, 0.14), (0.80, 0.50, 0.10), (0.97, 0.82, 0.44)
EYE, DARK, BROW = (0.95, 0.95, 0.92), (0.04, 0.03, 0.03), (0.35, 0.18, 0.05)


def ball(radius, steps=6):
    return [(radius * math.sin(t), -radius * math.cos(t)) for t in np.linspace(0, math.pi, steps)]


def face(m, y, z, size=1.0, mouth=True):
    """Two eyes with cross brows, looking along -z from a front that stands at z."""
    for x in (-0.085 * size, 0.085 * size):
        m.lathe(ball(0.072 * size), "skin", at=(x, y, z), sides=10, color=EYE, crease=80)
        m.lathe(ball(0.032 * size), "skin", at=(0.9 * x, y - 0.005, z - 0.053 * size), sides=8, color=DARK, crease=80)
        m.beam((0.35 * x, y + 0.065 * size, z - 0.055 * size), (1.95 * x, y + 0.12 * size, z - 0.02 * size),
               0.03 * size, 0.025 * size, "skin", color=BROW)
    if mouth:
        low = y - 0.135 * size
        m.tube([(-0.07 * size, low, z - 0.017), (0, low + 0.02, z - 0.035), (0.07 * size, low, z - 0.017)], 0.012,
               "skin", sides=5, color=BROW)


def legs(m, color, apart=0.13, top=0.30):
    for x in (-apart, apart):
        m.tube([(x, top, 0), (1.1 * x, 0.10, 0.02), (1.15 * x, 0.05, -0.03)], [0.075, 0.06, 0.07], "skin", sides=7, color=color)
        m.tube([(1.15 * x, 0.05, 0.03), (1.25 * x, 0.045, -0.17)], [0.07, 0.05], "leather", sides=7)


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
        legs(m, PALE)
        for x in (-0.22, 0.22):
            m.tube([(x, 0.78, 0), (1.75 * x, 0.66, -0.08), (1.95 * x, 0.74, -0.28)], [0.045, 0.035, 0.05], "skin", sides=6, color=PALE)
    face(m, 0.90, -0.215)


@model("characters/klingelmann.glb", tris=(1500, 700), seed=12)
def bell_man(m):
    """Rings at doors and runs. Mostly a bell."""
    with m.named("Klingelmann"):
        m.lathe([(0.44, 0.30), (0.47, 0.34), (0.40, 0.50), (0.33, 0.80), (0.30, 1.05), (0.20, 1.22), (0, 1.27)], "skin",
                sides=20, color=(0.85, 0.62, 0.20), crease=60)
        m.lathe([(0.475, 0.335), (0.50, 0.36), (0.475, 0.385)], "skin", sides=20, caps=False, color=(0.62, 0.42, 0.12))
        m.lathe([(0.25, 1.14), (0.27, 1.17), (0.17, 1.42), (0.05, 1.66), (0, 1.70)], "cloth_white", sides=12, color=(0.75, 0.12, 0.10))  # cap
        m.lathe(ball(0.065), "skin", at=(0, 1.74, 0), sides=8, color=EYE, crease=80)
        legs(m, (0.30, 0.32, 0.40), 0.15, 0.36)
        for x in (-0.33, 0.33):  # one finger is always ready
            m.tube([(x, 0.86, 0), (1.45 * x, 0.80, -0.12), (1.35 * x, 0.95, -0.36)], [0.05, 0.04, 0.045], "skin", sides=6, color=PALE)
        m.tube([(0.445, 0.95, -0.36), (0.44, 0.98, -0.48)], 0.02, "skin", sides=5, color=PALE)
    face(m, 0.93, -0.285, mouth=False)
    for x in (-1, 1):  # a moustache
        m.tube([(0, 0.81, -0.335), (0.10 * x, 0.80, -0.345), (0.19 * x, 0.86, -0.31)], [0.035, 0.03, 0.008], "fur", sides=6, color=BROW)


@model("characters/fahrgast.glb", tris=(1500, 700), seed=13)
def passenger(m):
    """Has no ticket: a coat, a hat, a suitcase and nothing in between but eyes."""
    with m.named("Fahrgast"):
        m.lathe([(0.34, 0.16), (0.33, 0.20), (0.27, 0.70), (0.30, 1.12), (0.26, 1.24), (0.16, 1.30)], "linen", sides=16, color=(0.30, 0.33, 0.42), crease=60)
        m.lathe([(0.17, 1.24), (0.23, 1.40), (0.20, 1.41), (0.15, 1.28)], "linen", sides=14, color=(0.24, 0.27, 0.35))  # collar
        m.lathe([(0.31, 1.52), (0.32, 1.535), (0.17, 1.55), (0.165, 1.72), (0.13, 1.76), (0, 1.74)], "linen", sides=16, color=(0.20, 0.22, 0.28))
        m.lathe([(0.172, 1.555), (0.172, 1.60)], "plain", sides=16, caps=False, color=(0.62, 0.12, 0.10))
        for x in (-0.29, 0.29):
            m.tube([(x, 1.12, 0), (1.3 * x, 0.86, -0.04), (1.32 * x, 0.62, -0.08)], [0.08, 0.07, 0.06], "linen", sides=7, color=(0.28, 0.31, 0.40))
        for k in range(3):
            m.lathe(ball(0.022, 4), "brass", at=(0, 0.62 + 0.2 * k, -0.285), sides=6)
        m.box((0.14, 0.34, 0.50), (0.40, 0.36, -0.08), "leather", bevel=0.02)
        m.tube([(0.40, 0.53, -0.20), (0.40, 0.60, -0.16), (0.40, 0.60, 0.0), (0.40, 0.53, 0.04)], 0.014, "black_steel", sides=5)
        for z in (-0.22, 0.06):
            m.box((0.146, 0.345, 0.03), (0.40, 0.36, z), "brass")
    m.lathe([(0, 1.22), (0.15, 1.30), (0.155, 1.52), (0, 1.56)], "plain", sides=12, color=DARK, crease=70)  # no face
    for x in (-0.06, 0.06):
        with m.named("Scheinwerfer"):
            m.lathe(ball(0.035), "skin", at=(x, 1.43, -0.135), sides=8, color=(1, 0.95, 0.7), crease=80)


@model("characters/einkaufstuete.glb", tris=(1200, 600), seed=14)
def shopping_bag(m):
    """After a bargain for so long that it has become a bag."""
    with m.named("Tuete"):
        m.box((0.78, 1.15, 0.42), (0, 0.87, 0), "paint_plain", color=(0.86, 0.70, 0.48), taper=(1.08, 1.05), bevel=0.012)
        m.box((0.80, 0.06, 0.43), (0, 1.415, 0), "paint_plain", color=(0.74, 0.58, 0.38), taper=(1.01, 1.01))
        for z in (-0.19, 0.19):
            m.tube([(-0.20, 1.42, z), (-0.18, 1.62, 0.8 * z), (0, 1.69, 0.7 * z), (0.18, 1.62, 0.8 * z), (0.20, 1.42, z)], 0.018, "rope", sides=5)
        for x, y in ((0.15, 0.66), (-0.15, 0.44)):  # a sale is on
            m.lathe([(0.045, -0.012), (0.085, -0.012), (0.085, 0.012), (0.045, 0.012)], "plain", at=(x, y, -0.215), turn=(90, 0, 0), sides=12, caps=False, color=(0.80, 0.10, 0.08))
        m.beam((0.16, 0.40, -0.222), (-0.16, 0.70, -0.222), 0.045, 0.02, "plain", color=(0.80, 0.10, 0.08), up=(0, 0, 1))
        for x, color in ((-0.18, (0.30, 0.55, 0.25)), (0.08, (0.85, 0.50, 0.15))):  # leek and bread
            m.tube([(x, 1.35, 0.05), (1.1 * x, 1.66, 0.02)], [0.05, 0.045], "plain", sides=8, color=color)
        legs(m, (0.60, 0.46, 0.30), 0.18, 0.34)
        for x in (-0.42, 0.42):
            m.tube([(x, 0.98, 0), (1.35 * x, 0.86, -0.1), (1.3 * x, 0.98, -0.36)], [0.05, 0.04, 0.055], "skin", sides=6, color=(0.74, 0.58, 0.38))
    face(m, 1.10, -0.225, 1.25, mouth=False)


@model("characters/fussball.glb", tris=(1500, 700), seed=15)
def football(m):
    """Stands offside and argues about it."""
    middle, radius = np.array((0, 0.92, 0)), 0.56
    with m.named("Fussball"):
        m.lathe(ball(radius, 11), "skin", at=middle, sides=20, color=(0.93, 0.93, 0.90), crease=80)
        g = (1 + 5**0.5) / 2
        for d in ((0, 1, g), (0, -1, g), (0, 1, -g), (0, -1, -g), (1, g, 0), (-1, g, 0), (1, -g, 0), (-1, -g, 0),
                  (g, 0, 1), (g, 0, -1), (-g, 0, 1), (-g, 0, -1)):
            out = np.array(d) / np.linalg.norm(d)
            side = np.cross(out, (0.3, 0.5, 0.8))
            side /= np.linalg.norm(side)
            up = np.cross(out, side)
            rim = [out + 0.36 * (side * math.cos(a) + up * math.sin(a)) for a in np.arange(5) * 2 * math.pi / 5]
            points = [middle + out * radius * 1.045] + [middle + p / np.linalg.norm(p) * radius * 1.03 for p in rim]
            faces = [[0, 1 + k, 1 + (k + 1) % 5] for k in range(5)]
            a, b, c = (points[i] for i in faces[0])
            if np.cross(b - a, c - a) @ out < 0:
                faces = [f[::-1] for f in faces]
            m.add(points, faces, "skin", color=(0.06, 0.06, 0.07), crease=80)
        legs(m, (0.85, 0.68, 0.55), 0.16, 0.45)
        for x in (-0.19, 0.19):  # socks
            m.lathe([(0.088, 0.12), (0.092, 0.27)], "linen", at=(x * 0.92, 0, 0), sides=8, caps=False, color=(0.75, 0.12, 0.10))
        for x in (-0.53, 0.53):
            m.tube([(x, 1.0, 0), (1.35 * x, 1.12, -0.06), (1.25 * x, 1.36, -0.12)], [0.05, 0.04, 0.06], "skin", sides=6, color=(0.85, 0.68, 0.55))
    face(m, 1.04, -0.555, 1.2)
