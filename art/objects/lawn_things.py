"""What lies about in the grass and on the street, so low that one steps over it. Fronts towards -z."""
import math

import numpy as np

from flowers import PINK, RED, WHITE, YELLOW, heads
from kit import model
from street import lights_ground
from trees import Crown

GRASS = "objects/Gras/"
PATCH = dict(ground=False)


def ball(m, at, r, tones):
    """Of stripes."""
    n = 6 if m.detail else 10
    rows = [(r * math.cos(a), r * math.sin(a)) for a in np.linspace(-math.pi / 2, math.pi / 2, 4 if m.detail else 7)]
    for k, tone in enumerate(tones):
        pts, faces = [], []
        for s in range(k, n, len(tones)):
            for i in range(len(rows) - 1):
                start = len(pts)
                for (radius, y), side in ((rows[i], s), (rows[i], s + 1), (rows[i + 1], s + 1), (rows[i + 1], s)):
                    a = -2 * math.pi * side / n
                    pts.append((at[0] + radius * math.cos(a), at[1] + r + y, at[2] + radius * math.sin(a)))
                faces.append([start, start + 1, start + 2, start + 3])
        middle = np.array((at[0], at[1] + r, at[2]))
        m.add(pts, faces, "plain", color=tone, normals=[(np.array(p) - middle) / r for p in pts])


def pot(m, x, z, size, tone, turn=0.0):
    """Of clay, with flowers that hang over its rim."""
    m.lathe([(0.12 * size, 0), (0.17 * size, 0.24 * size), (0.19 * size, 0.24 * size), (0.19 * size, 0.29 * size), (0, 0.27 * size)], "clay", (x, 0, z), sides=9, caps=False, tint=m.rng.uniform(0.85, 1.1))
    for k in range(2 if m.detail else 4):
        a, d = k * 1.7 + turn, 0.09 * size
        m.lathe([(0.05 * size, 0.26 * size), (0.13 * size, 0.36 * size), (0.06 * size, 0.48 * size), (0, 0.50 * size)], "plain", (x + d * math.cos(a), 0, z + d * math.sin(a)), sides=6, caps=False, color=(0.24, 0.39, 0.17))
    heads(m, [(x + 0.17 * size * math.cos(a), (0.42 + 0.07 * math.sin(3 * a)) * size, z + 0.17 * size * math.sin(a)) for a in np.arange(9) * 2.4], [tone], 0.05 * size, 0.045 * size, int(100 * size))


@model(GRASS + "Toepfe.glb", tris=(1450, 580), seed=1)
def pots(m):
    """Geraniums and what else wants the sun, round a zinc tub and a can."""
    for x, z, size, tone in ((-0.55, 0.1, 1.25, RED), (-0.2, -0.28, 0.9, WHITE), (0.62, 0.12, 1.1, PINK), (0.95, -0.2, 0.8, YELLOW), (-0.95, -0.15, 0.8, PINK)):
        pot(m, x, z, size, tone, x)
    m.lathe([(0.24, 0), (0.30, 0.34), (0.31, 0.35), (0.28, 0.35), (0.27, 0.28), (0, 0.28)], "steel", (0.16, 0, 0.14), sides=12, caps=False)
    heads(m, [(0.16 + 0.2 * math.cos(a) * (k % 3) / 2, 0.42 + 0.08 * math.sin(5 * a), 0.14 + 0.2 * math.sin(a) * (k % 3) / 2) for k, a in enumerate(np.arange(15) * 2.4)], [(0.50, 0.36, 0.74), WHITE], 0.06, 0.05, 7)
    m.lathe([(0.27, 0.28), (0.30, 0.36), (0.18, 0.42), (0, 0.43)], "plain", (0.16, 0, 0.14), sides=8, caps=False, color=(0.27, 0.42, 0.19))
    with m.move((0.35, 0, -0.45), turn=(0, 35, 0)):
        m.lathe([(0.11, 0), (0.115, 0.24), (0.07, 0.27)], "green_paint", sides=9, caps=False)
        m.rod((0.09, 0.07, 0), (0.34, 0.33, 0), 0.015, "green_paint", sides=4)
        m.lathe([(0.02, 0), (0.05, 0.05), (0, 0.055)], "green_paint", (0.34, 0.31, 0), turn=(0, 0, -45), sides=6, caps=False)
        m.tube([(-0.10, 0.08, 0), (-0.19, 0.20, 0), (-0.05, 0.32, 0)], 0.011, "green_paint", sides=4, caps=False)


@model(GRASS + "Spielzeug.glb", tris=(1150, 420), seed=2)
def toys(m):
    """As somebody small left them: a red car to sit on, a ball, a bucket and a spade."""
    with m.move((-0.35, 0, 0), turn=(0, 28, 0)):
        for x in (-0.15, 0.15):
            for z in (-0.22, 0.20):
                m.lathe([(0.085, -0.035), (0.085, 0.035)], "rubber", (x, 0.085, z), turn=(0, 0, 90), sides=9)
        red = dict(color=(0.80, 0.09, 0.07))
        side = lambda w, y0, y1, z: [(-w, y0, z), (w, y0, z), (w, y1, z), (-w, y1, z)]
        m.loft([side(0.10, 0.12, 0.20, -0.36), side(0.15, 0.09, 0.29, -0.26), side(0.15, 0.09, 0.31, -0.10), side(0.10, 0.10, 0.23, -0.02), side(0.10, 0.10, 0.23, 0.14), side(0.15, 0.09, 0.30, 0.22), side(0.11, 0.13, 0.27, 0.33)], "plain", crease=60, **red)
        m.rod((0, 0.28, -0.13), (0, 0.42, -0.06), 0.018, "rubber", sides=5)
        m.tube([(0.1 * math.cos(a), 0.42 + 0.04 * math.sin(a), -0.06 + 0.09 * math.sin(a)) for a in np.linspace(0, math.tau, 9)], 0.014, "rubber", sides=4, caps=False)
        for x in (-0.08, 0.08):
            m.lathe([(0.03, 0), (0, 0.012)], "plain", (x, 0.2, -0.355), turn=(-90, 0, 0), sides=6, caps=False, color=(0.95, 0.93, 0.8))
    ball(m, (0.45, 0, -0.35), 0.15, [(0.92, 0.90, 0.85), (0.12, 0.33, 0.68)])
    ball(m, (0.9, 0, 0.3), 0.10, [(0.95, 0.75, 0.10), (0.82, 0.15, 0.10)])
    m.lathe([(0.085, 0), (0.12, 0.20), (0.125, 0.20), (0.11, 0.19), (0, 0.13)], "plain", (0.38, 0, 0.26), sides=10, caps=False, color=(0.10, 0.42, 0.72))
    m.box((0.10, 0.015, 0.15), (0.12, 0.02, -0.48), "plain", turn=(0, 50, 0), color=(0.95, 0.72, 0.08))
    m.rod((0.17, 0.02, -0.44), (0.40, 0.02, -0.62), 0.013, "plain", sides=4, color=(0.95, 0.72, 0.08))


@model(GRASS + "Decke.glb", tris=(900, 330), seed=3)
def blanket(m):
    """A picnic: whatever is of cloth is taken in when it rains or gets dark, and the rest with it."""
    with m.named("Wäsche"):
        n = 8
        tones = {2: (0.76, 0.12, 0.12), 1: (0.90, 0.60, 0.56), 0: (0.95, 0.93, 0.88)}
        for i in range(n):
            for k in range(6):
                x0, x1, z0, z1 = -1.0 + 2.0 * i / n, -1.0 + 2.0 * (i + 1) / n, -0.75 + 0.25 * k, -0.5 + 0.25 * k
                y = lambda x, z: 0.03 + 0.012 * math.sin(5 * x + 2 * z)
                m.add([(x, y(x, z), z) for x, z in ((x0, z0), (x0, z1), (x1, z1), (x1, z0))], [[0, 1, 2, 3]], "cloth_white", color=tones[i % 2 + k % 2], grain=(1, 0, 0), shade=False)
        m.box((0.42, 0.26, 0.28), (0.55, 0.13, 0.32), "straw", turn=(0, 14, 0), taper=(1.1, 1.1), skip="-y")
        m.tube([(0.36, 0.26, 0.28), (0.45, 0.46, 0.30), (0.65, 0.46, 0.35), (0.74, 0.26, 0.38)], 0.014, "straw", sides=4, caps=False)
        for x, z in ((-0.2, -0.2), (0.25, -0.35), (0.1, 0.2)):
            m.lathe([(0.06, 0.04), (0.12, 0.055), (0, 0.05)], "white_paint", (x, 0, z), sides=9, caps=False)
        m.lathe([(0.04, 0.03), (0.04, 0.22), (0.015, 0.28), (0.015, 0.33), (0, 0.33)], "plain", (-0.42, 0, 0.12), sides=7, caps=False, color=(0.16, 0.36, 0.18))
        for x, z, tone in ((-0.72, 0.42, (0.94, 0.72, 0.14)), (-0.68, -0.42, (0.16, 0.40, 0.62))):
            m.lathe([(0.18, 0.04), (0.24, 0.10), (0.16, 0.17), (0, 0.18)], "cloth_white", (x, 0, z), sides=8, caps=False, start=math.pi / 4, color=tone)


def sun_seats(m):
    for s, tone in ((-1, (0.10, 0.40, 0.62)), (1, (0.86, 0.32, 0.12))):
        with m.move((s * 0.75, 0, 0), turn=(0, -s * 9, 0)):
            for x in (-0.28, 0.28):
                m.beam((x, 0.03, -0.55), (x, 1.02, 0.55), 0.03, 0.05, "beech", skip="-z+z")
                m.beam((x * 0.9, 0.03, 0.48), (x * 0.9, 0.62, -0.42), 0.03, 0.05, "beech", skip="-z+z")
            for y, z in ((0.42, -0.40), (1.0, 0.52)):
                m.rod((-0.3, y, z), (0.3, y, z), 0.016, "beech", sides=4)
            sag = [(0.62, -0.42), (0.36, -0.14), (0.42, 0.14), (0.70, 0.36), (1.0, 0.52)]
            for k in range(5):
                x0, x1 = -0.25 + 0.1 * k, -0.15 + 0.1 * k
                pts = [(x, y, z) for y, z in sag for x in (x0, x1)]
                faces = [[2 * i, 2 * i + 2, 2 * i + 3, 2 * i + 1] for i in range(4)]
                m.add(pts, faces + [f[::-1] for f in faces], "cloth_white", color=tone if k % 2 == 0 else (0.94, 0.92, 0.86), grain=(0, 0, 1), crease=60)


def parasol(m):
    m.lathe([(0.22, 0), (0.20, 0.07), (0.03, 0.10)], "stone", (0, 0, 0.45), sides=9)
    m.rod((0, 0.05, 0.45), (0, 2.2, 0.45), 0.02, "white_paint", sides=5)
    n = 8
    for k in range(n):
        a, b = math.tau * k / n, math.tau * (k + 1) / n
        at = lambda t, r, y: (r * math.sin(t), y, 0.45 + r * math.cos(t))
        pts = [(0, 2.30, 0.45), at(a, 1.25, 1.92), at(b, 1.25, 1.92), at(a, 1.25, 1.80), at(b, 1.25, 1.80)]
        m.add(pts, [[0, 1, 2], [0, 2, 1], [1, 3, 4, 2], [2, 4, 3, 1]], "cloth_white", color=(0.95, 0.74, 0.16) if k % 2 else (0.95, 0.93, 0.87), grain=(0, 1, 0))


@model(GRASS + "Liegestuhl.glb", tris=(400, 360), seed=4)
def deck_chairs(m):
    """Two under a parasol, which come in with the rain and in the evening."""
    with m.named("Wäsche"):
        sun_seats(m)
        parasol(m)


@model(GRASS + "Liegen.glb", tris=(400, 360), seed=4)
def sun_bathers(m):
    """The same without one, so that one looks over them."""
    with m.named("Wäsche"):
        sun_seats(m)
        m.lathe([(0.20, 0.0), (0.20, 0.24), (0.22, 0.26), (0, 0.26)], "plain", (0, 0, 0.1), sides=8, caps=False, color=(0.95, 0.74, 0.16))
        for x, tone in ((-0.08, (0.86, 0.22, 0.14)), (0.08, (0.95, 0.60, 0.12))):
            m.lathe([(0.03, 0.26), (0.04, 0.39), (0, 0.38)], "plain", (x, 0, 0.1), sides=6, caps=False, color=tone)


@model(GRASS + "Maulwurf.glb", tris=(450, 180), seed=5, **PATCH)
def molehills(m):
    """He was busy last night."""
    for x, z, r in ((0, 0, 0.24), (0.95, 0.35, 0.18), (1.7, -0.15, 0.22), (-0.8, 0.5, 0.15), (0.5, -0.9, 0.17)):
        tone = m.rng.uniform(0.85, 1.15)
        soil = dict(sides=9, caps=False, color=(0.27 * tone, 0.215 * tone, 0.16 * tone))
        m.lathe([(r * 1.5, -0.01), (r * 1.1, r * 0.18), (r * 0.7, r * 0.62), (r * 0.25, r * 0.95), (0, r * 0.97)], "straw", (x, 0, z), start=x, **soil)
        if not m.detail:
            a = 5 * x + z
            m.lathe([(r * 0.9, -0.01), (r * 0.5, r * 0.40), (0, r * 0.5)], "straw", (x + 0.8 * r * math.cos(a), 0, z + 0.8 * r * math.sin(a)), start=z, **soil)


@model(GRASS + "Zwerge.glb", tris=(1150, 420), seed=6)
def gnomes(m):
    """Two dwarfs with a barrow of flowers, and toadstools of clay."""
    for x, z, turn, coat in ((-0.35, 0, 12, (0.14, 0.30, 0.58)), (0.42, 0.1, -20, (0.20, 0.45, 0.20))):
        with m.move((x, 0, z), turn=(0, turn, 0), size=1.15):
            for s in (-1, 1):
                m.lathe([(0.05, 0), (0.06, 0.04), (0.045, 0.08)], "plain", (s * 0.055, 0, -0.02), sides=6, color=(0.20, 0.13, 0.09))
            m.lathe([(0.10, 0.06), (0.125, 0.16), (0.10, 0.29), (0.05, 0.33)], "plain", sides=9, caps=False, color=coat)
            m.lathe([(0.05, 0.31), (0.075, 0.37), (0.07, 0.43), (0.03, 0.47)], "plain", sides=8, caps=False, color=(0.86, 0.62, 0.48))
            m.lathe([(0.01, 0.20), (0.07, 0.30), (0.06, 0.37), (0, 0.38)], "plain", (0, 0, -0.045), sides=7, caps=False, color=(0.95, 0.94, 0.90))
            m.lathe([(0.022, 0), (0, 0.03)], "plain", (0, 0.385, -0.085), turn=(-90, 0, 0), sides=5, caps=False, color=(0.88, 0.48, 0.38))
            m.lathe([(0.088, 0.42), (0.075, 0.47), (0.035, 0.60), (0, 0.70)], "plain", sides=8, caps=False, color=(0.82, 0.08, 0.07))
            for s in (-1, 1):
                m.rod((s * 0.10, 0.28, 0), (s * 0.12, 0.17, -0.09), 0.03, "plain", sides=5, color=coat)
    for x, z, h in ((-0.85, 0.15, 0.30), (-0.72, -0.12, 0.20), (0.95, -0.05, 0.26)):
        m.lathe([(0.05, 0), (0.035, h * 0.8)], "plain", (x, 0, z), sides=6, caps=False, color=(0.93, 0.91, 0.85))
        m.lathe([(0.5 * h, h * 0.72), (0.42 * h, h * 0.95), (0, h * 1.15)], "plain", (x, 0, z), sides=9, caps=False, color=(0.80, 0.08, 0.05))
        for k in range(0 if m.detail else 5):
            a = 2.4 * k
            m.lathe([(0.022, 0), (0, 0.012)], "plain", (x + 0.28 * h * math.cos(a), h * 1.03, z + 0.28 * h * math.sin(a)), sides=5, caps=False, color=(0.95, 0.94, 0.90))


@model(GRASS + "Spalier.glb", tris=(970, 350), seed=11)
def trellis(m):
    """On a wall behind it, towards +z, between two windows: firethorn on laths, green and with berries all winter."""
    w, h, z = 0.72, 2.7, 0.08
    for x in (-w, -w / 3, w / 3, w):
        m.box((0.035, h, 0.02), (x, h / 2 + 0.1, z), "oak", skip="-y+z")
    for k in range(3 if m.detail else 7):
        y = 0.35 + (h - 0.5) * k / (2 if m.detail else 6)
        m.box((2 * w + 0.1, 0.035, 0.02), (0, y, z - 0.015), "oak", skip="+z")
    m.tube([(0, 0, 0), (0.03, 0.6, 0.03), (-0.02, 1.4, 0.04), (0, 2.3, 0.05)], [0.035, 0.028, 0.02, 0.01], "oak_dark", sides=5, caps=False)
    c, berries = Crown(m, (0, 1.4, 0.3), (0.9, 1.5, 0.5), 11), []
    for k, (y, wide) in enumerate(((0.55, 0.62), (1.15, 0.78), (1.75, 0.70), (2.35, 0.50))):  # arms, each a little higher at its ends
        for s in (-1, 1):
            m.rod((0, y - 0.15, 0.03), (s * wide, y + 0.10, 0.04), (0.02, 0.008), "oak_dark", sides=4, caps=False)
        count = 16
        for i in range(count):
            x = wide * (2 * (i + 0.5) / count - 1)
            at = (x + m.rng.normal(0, 0.03), y + 0.12 * abs(x) + m.rng.normal(0, 0.05), m.rng.uniform(-0.06, 0.03))
            c.add(at, (1, 0, 0.4 * m.rng.uniform(-1, 1)), (0, 1, 0.3 * m.rng.uniform(-1, 1)), 0.38, 0.38, "efeu", light=1.1)
            berries += [(at[0] + m.rng.normal(0, 0.08), at[1] + m.rng.normal(0, 0.08), -0.13) for _ in range(2)]
    c.done(dark=0.8)
    heads(m, berries, [(0.90, 0.38, 0.08), (0.86, 0.24, 0.06)], 0.034, 0.03, 12)


@model(GRASS + "Tor.glb", tris=(320, 160), seed=7)
def goal(m):
    """A small one of tubes with a net, and the ball before it."""
    w, h, d = 1.1, 1.25, 0.7
    m.tube([(-w, 0, 0), (-w, h, 0), (w, h, 0), (w, 0, 0)], 0.035, "white_paint", sides=6, caps=False)
    m.tube([(-w, h, 0), (-w, 0.03, d), (w, 0.03, d), (w, h, 0)], 0.016, "white_paint", sides=4, caps=False)
    count = 7 if m.detail else 15
    for k in range(1, count):
        x = -w + 2 * w * k / count
        m.rod((x, h, 0), (x, 0.03, d), 0.004, "white_paint", sides=3, caps=False)
    for k in range(1, 4 if m.detail else 9):
        t = k / (4 if m.detail else 9)
        m.rod((-w, h * (1 - t), d * t), (w, h * (1 - t), d * t), 0.004, "white_paint", sides=3, caps=False)
    ball(m, (0.5, 0, -1.3), 0.12, [(0.93, 0.93, 0.91), (0.14, 0.14, 0.15)])


@model(GRASS + "Kreide.glb", tris=(900, 420), seed=8, **PATCH)
def chalk(m):
    """What children have drawn on the street: a hopscotch, a sun, a heart, a house. Rain washes it away."""
    tones = [(0.95, 0.94, 0.92), (0.95, 0.62, 0.72), (0.98, 0.86, 0.42), (0.55, 0.76, 0.94), (0.62, 0.86, 0.56)]

    def line(points, tone, wide=0.075):
        for a, b in zip(points, points[1:]):
            a, b = np.array(a, float), np.array(b, float)
            n = np.array([b[1] - a[1], a[0] - b[0]]) / max(np.linalg.norm(b - a), 1e-6) * wide / 2
            e = (b - a) / max(np.linalg.norm(b - a), 1e-6) * wide * 0.3
            m.add([(p[0], 0, p[1]) for p in (a - e - n, a - e + n, b + e + n, b + e - n)], [[0, 1, 2, 3], [3, 2, 1, 0]], "plain", color=tones[tone], normals=[(0, 1, 0)] * 4, shade=False)

    with m.named("Wäsche"):
        z = 1.7
        for k, wide in enumerate((1, 1, 2, 1, 2, 1)):
            for i in range(wide):
                x = (i - wide / 2) * 0.46
                field = [(x, 0, z), (x + 0.46, 0, z + 0.02), (x + 0.45, 0, z - 0.44), (x + 0.01, 0, z - 0.45)]
                m.add(field, [[0, 1, 2, 3], [3, 2, 1, 0]], "plain", color=((0.62, 0.62, 0.62), (0.70, 0.52, 0.57), (0.50, 0.60, 0.68))[(k + i) % 3], normals=[(0, 1, 0)] * 4, shade=False)
                line([(x, z), (x + 0.46, z + 0.02), (x + 0.45, z - 0.44), (x + 0.01, z - 0.45), (x, z)], (0, 1, 3)[k % 3])
                line([(x + 0.19, z - 0.15), (x + 0.24, z - 0.10), (x + 0.23, z - 0.34)], 2)
            z -= 0.47
        circle = [(1.5 + 0.26 * math.cos(a), 0.7 + 0.26 * math.sin(a)) for a in np.linspace(0, math.tau, 9 if m.detail else 15)]
        line(circle, 2)
        for a in np.arange(0, math.tau, math.tau / 9):
            line([(1.5 + 0.34 * math.cos(a), 0.7 + 0.34 * math.sin(a)), (1.5 + 0.52 * math.cos(a), 0.7 + 0.52 * math.sin(a))], 2)
        heart = [(0.30 * math.sin(a) ** 3, -0.019 * (13 * math.cos(a) - 5 * math.cos(2 * a) - 2 * math.cos(3 * a) - math.cos(4 * a))) for a in np.linspace(0, math.tau, 9 if m.detail else 19)]
        line([(-1.25 + x, -0.3 + y) for x, y in heart], 1, 0.05)
        line([(1.1, -0.5), (1.1, -1.1), (1.5, -1.5), (1.9, -1.1), (1.9, -0.5), (1.1, -0.5)], 3)
        line([(1.1, -1.1), (1.9, -1.1)], 1)
        line([(1.4, -0.5), (1.4, -0.85), (1.6, -0.85), (1.6, -0.5)], 4)


@model(GRASS + "Teernaht.glb", tris=(390, 140), seed=9, **PATCH)
def sealed_cracks(m):
    """Where frost has opened a street and somebody came with hot tar: twelve metres along z."""
    def band(points, wide):
        n = len(points)
        pts = [(x + s * wide * m.rng.uniform(0.35, 0.65), 0, z) if along else (x, 0, z + s * wide * m.rng.uniform(0.35, 0.65)) for x, z, along in points for s in (-1, 1)]
        faces = [[2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2] for i in range(n - 1)]
        m.add(pts, faces + [f[::-1] for f in faces], "plain", color=(0.33, 0.33, 0.335), normals=[(0, 1, 0)] * len(pts), shade=False)

    n = 16 if m.detail else 46
    way = np.cumsum(m.rng.normal(0, 0.5 / n, n))
    z = np.linspace(-6, 6, n)
    x = way - way.mean() + 0.14 * np.sin(1.3 * z)
    band([(a, b, True) for a, b in zip(x, z)], 0.034)
    for at, long in ((-2.9, -1.3), (0.9, 1.6), (4.4, -0.9)):
        k = 5 if m.detail else 11
        u = np.linspace(0, long, k)
        band([(float(np.interp(at, z, x)) + a, at + 0.13 * math.sin(3 * a + at), False) for a in u], 0.026)


def flat(m, material, wide, long):
    """A piece of a street that the game paints, as that part of the year wants it."""
    corners = [(x * wide / 2, 0, z * long / 2) for x, z in ((-1, 1), (1, 1), (1, -1), (-1, -1))]
    with m.named(material):
        m.add(corners, [[0, 1, 2, 3]], "plain", uv=[[(0, 1), (1, 1), (1, 0), (0, 0)]], normals=[(0, 1, 0)] * 4, shade=False)


@model(GRASS + "Laubstreu.glb", tris=2, seed=11, **PATCH)
def swept_leaves(m):
    """There in autumn, and as petals in spring."""
    flat(m, "Laubstreu", 2.6, 7.2)


@model(GRASS + "Schneespur.glb", tris=2, seed=12, **PATCH)
def wheel_lines(m):
    """Of both lanes, along z; there while snow lies."""
    flat(m, "Schneespur", 4.8, 13)


@model(GRASS + "Pfuetze.glb", tris=2, seed=13, **PATCH)
def rain_puddle(m):
    """There in the rain."""
    flat(m, "Pfütze", 2.2, 3.4)


@model("objects/Stadt/schneeburg.glb", tris=(780, 530), seed=10)
def snow_fort(m):
    """Of large snowballs, with a sledge beside it. The game lets it stand only while snow lies."""
    white = dict(color=(0.95, 0.97, 1.0), shade=False)
    for row, count in ((0, 7), (1, 5)):
        for k in range(count):
            a = math.pi * (0.08 + 0.84 * (k + 0.5) / count)
            r = 0.27 * m.rng.uniform(0.9, 1.1)
            m.lathe([(r * 0.7, 0), (r, r * 0.8), (r * 0.72, r * 1.5), (0, r * 1.8)], "plain", (1.15 * math.cos(a), 0.40 * row, 0.3 - 1.15 * math.sin(a)), sides=7, caps=False, start=k, **white)
    for x, z, r in ((0.3, 0.4, 0.10), (0.48, 0.3, 0.09), (0.38, 0.52, 0.09), (1.7, -0.9, 0.42)):
        m.lathe([(r * 0.7, 0), (r, r * 0.8), (r * 0.72, r * 1.5), (0, r * 1.8)], "plain", (x, 0, z), sides=8, caps=False, **white)
    with m.named("Kerzenschein"):  # on the wall and behind it
        for x, y, z in ((-0.62, 0.86, -0.62), (0.62, 0.86, -0.62), (0, 0.05, 0.1)):
            m.box((0.15, 0.22, 0.15), (x, y + 0.11, z), "plain", color=(1, 1, 1), shade=False)
    lights_ground(m, 3.8, (0, 0, 0.2), name="Schneeschein")
    with m.move((-1.75, 0, -0.2), turn=(0, 24, 0)):
        for s in (-1, 1):
            m.tube([(s * 0.17, 0.05, 0.55), (s * 0.17, 0.03, -0.35), (s * 0.17, 0.12, -0.52), (s * 0.17, 0.27, -0.52)], 0.018, "beech", sides=4)
            for z in (-0.25, 0.1, 0.42):
                m.rod((s * 0.17, 0.05, z), (s * 0.14, 0.24, z), 0.014, "beech", sides=4, caps=False)
        for x in (-0.14, -0.05, 0.05, 0.14):
            m.box((0.07, 0.02, 1.05), (x, 0.25, 0.03), "beech", skip="-y")
        m.tube([(-0.15, 0.25, -0.5), (-0.1, 0.03, -1.0), (0.2, 0.03, -1.2)], 0.009, "red_cloth", sides=3)
