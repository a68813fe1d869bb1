"""What people keep in their gardens and love: large, colourful, and all of it in use. Fronts towards -z."""
import math

import numpy as np

from flowers import HALF, LOW, RED, ROSES, TALL, drift, stand
from kit import model
from lawn_things import ball, pot
from street import TOWN, glass, lights_ground, pane

CREAM, SKY, SUN, POPPY, MINT, CORAL = (0.95, 0.92, 0.84), (0.22, 0.47, 0.68), (0.95, 0.74, 0.20), (0.80, 0.19, 0.14), (0.45, 0.68, 0.55), (0.92, 0.48, 0.33)
LEAF = (0.25, 0.42, 0.17)


def cloth(m, points, tone, **more):
    """Seen from both sides."""
    face = list(range(len(points)))
    m.add(points, [face, face[::-1]], "canvas", color=tone, **more)


def stripes(m, x0, x1, rows, tones, count):
    """Cloth along x over (height, z) from the back to the front."""
    for k in range(count):
        a, b = (x0 + (x1 - x0) * (k + i) / count for i in (0, 1))
        points = [(x, y, z) for y, z in rows for x in (a, b)]
        faces = [[2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2] for i in range(len(rows) - 1)]
        m.add(points, faces + [f[::-1] for f in faces], "canvas", color=tones[k % len(tones)], crease=50)


def parasol(m, x, z, r, high, tones, sides=8):
    m.lathe([(0.24, 0), (0.22, 0.08), (0.03, 0.10)], "stone", (x, 0, z), sides=8)
    m.rod((x, 0.05, z), (x, high + 0.06, z), 0.025, "white_paint", sides=5)
    at = lambda k, far, y: (x + far * math.sin(math.tau * k / sides), y, z + far * math.cos(math.tau * k / sides))
    for k in range(sides):
        tone = tones[k % len(tones)]
        cloth(m, [(x, high, z), at(k, r, high - 0.42), at(k + 1, r, high - 0.42)], tone)
        cloth(m, [at(k, r, high - 0.42), at(k + 1, r, high - 0.42), at(k + 1, r, high - 0.58), at(k, r, high - 0.58)], tone)


def chair(m, x, z, turn, tone):
    """Folding, of painted slats."""
    with m.move((x, 0, z), turn=(0, turn, 0)):
        m.box((0.42, 0.04, 0.40), (0, 0.44, 0), "plain", color=tone)
        for y in (0.66, 0.84):
            m.box((0.42, 0.11, 0.03), (0, y, 0.20), "plain", color=tone)
        for s in (-0.19, 0.19):
            m.beam((s, 0, -0.22), (s, 0.90, 0.22), 0.03, 0.03, "plain", skip="-z+z", color=tone)
            m.beam((s, 0, 0.22), (s, 0.44, -0.18), 0.03, 0.03, "plain", skip="-z+z", color=tone)


def bunting(m, a, b, sag, tones, count):
    """Flags between two places."""
    a, b = np.array(a, float), np.array(b, float)
    at = lambda t: a + (b - a) * t - (0, sag * 4 * t * (1 - t), 0)
    m.tube([at(t) for t in np.linspace(0, 1, 7)], 0.007, "rope", sides=3, caps=False)
    for k in range(count):
        p, q = at((k + 0.12) / count), at((k + 0.88) / count)
        cloth(m, [p, q, (p + q) / 2 - (0, 0.30, 0.04)], tones[k % len(tones)])


def blossoms(m, places, seed):
    """Round a foot: x, z, and how high they grow."""
    stand(m, [(x, z, (LOW, HALF, ROSES)[k % 3] if high > 0.3 else LOW, 0.75, high) for k, (x, z, high) in enumerate(places)], seed)


def heart(m, x, y, z):
    """Cut into boards, as one sees it from behind."""
    a = np.linspace(0, math.tau, 9 if m.detail else 15)[:-1]
    m.slab([(0.010 * 16 * math.sin(t) ** 3, 0.010 * (13 * math.cos(t) - 5 * math.cos(2 * t) - 2 * math.cos(3 * t) - math.cos(4 * t))) for t in a], 0.02, "plain", (x, y, z), back=False, color=POPPY)


def hen(m, x, z, turn, coat, tail, pecks=False):
    with m.move((x, 0, z), turn=(0, turn, 0), size=1.15):
        skin = dict(caps=False, color=coat)
        m.lathe([(0, -0.17), (0.07, -0.11), (0.105, 0), (0.08, 0.10), (0, 0.15)], "plain", (0, 0.20, 0), turn=(-75, 0, 0), sides=8, **skin)
        head = np.array((0, 0.13, -0.25) if pecks else (0, 0.385, -0.14))
        m.rod((0, 0.22, -0.08), head, (0.07, 0.036), "plain", sides=6, color=coat)
        m.rod(head, head + ((0, -0.05, -0.03) if pecks else (0, -0.01, -0.07)), (0.016, 0.002), "plain", sides=4, color=(0.90, 0.62, 0.16))
        m.box((0.014, 0.05, 0.07), head + ((0, 0.01, -0.03) if pecks else (0, 0.045, 0)), "plain", color=POPPY)
        m.rod((0, 0.22, 0.09), (0, 0.37, 0.21), (0.065, 0.02), "plain", sides=5, color=tail)
        for s in (-0.035, 0.035):
            m.rod((s, 0, 0), (s, 0.13, 0), 0.009, "plain", sides=3, caps=False, color=(0.90, 0.62, 0.16))


def rabbit(m, x, z, turn, coat):
    with m.move((x, 0, z), turn=(0, turn, 0), size=1.25):
        m.lathe([(0, -0.15), (0.09, -0.10), (0.11, 0.01), (0.07, 0.12), (0, 0.15)], "plain", (0, 0.115, 0), turn=(-80, 0, 0), sides=8, caps=False, color=coat)
        ball(m, (0, 0.14, -0.17), 0.065, [coat])
        ball(m, (0, 0.08, 0.13), 0.04, [(0.96, 0.95, 0.93)])
        for s in (-1, 1):
            m.rod((s * 0.03, 0.24, -0.15), (s * 0.055, 0.40, -0.10), (0.024, 0.014), "plain", sides=5, color=coat)


@model(TOWN + "strandkorb.glb", tris=(700, 420), seed=301)
def beach_chair(m):
    """Of wicker, with a hood and striped cushions: the coast is far, but one knows what one owes oneself."""
    side = [(-0.40, 0.06), (0.40, 0.06), (0.40, 0.60), (0.12, 0.68), (0.20, 1.02), (0.36, 1.38), (0.16, 1.56), (-0.22, 1.55), (-0.46, 1.14), (-0.42, 0.5)]
    wicker = dict(color=(0.60, 0.42, 0.25))
    for s in (-1, 1):
        with m.move((s * 0.62, 0, 0), turn=(0, 90, 0)):
            m.slab(side, 0.05, "straw", **wicker)
    hood = [(0.39, 1.36), (0.17, 1.60), (-0.22, 1.59), (-0.49, 1.14), (-0.44, 0.60)]
    strip = lambda k, hood: [[(x, y, -f) for f, y in hood] for x in ((k - 4.5) * 0.142, (k - 3.5) * 0.142)]
    cloth = dict(closed=False, caps=False, grain=(1, 0, 0))
    inner = [(f - 0.05, y - 0.03) for f, y in hood[::-1]]
    m.box((1.26, 0.60, 0.05), (0, 0.32, 0.41), "straw", **wicker)
    m.box((1.26, 0.32, 0.06), (0, 0.24, -0.40), "straw", **wicker)
    for s in (-1, 1):  # its rests for feet, and handles
        m.box((0.40, 0.10, 0.30), (s * 0.30, 0.07, -0.58), "beech", bevel=0.01)
        m.box((0.03, 0.05, 0.20), (s * 0.665, 0.72, 0.16), "iron")

    def stripes(first, kind):
        for k in range(first, 9, 2):
            x, wide = (k - 4) * 0.142, 0.142
            m.loft(strip(k, hood), kind, **cloth)
            m.loft(strip(k, inner), kind, **cloth)
            if 0 < k < 8:
                m.box((wide * 1.22, 0.12, 0.56), (x * 1.22, 0.48, -0.10), kind, skip="-x+x-y")
                m.box((wide * 1.22, 0.72, 0.10), (x * 1.22, 0.88, 0.27), kind, turn=(-12, 0, 0), skip="-x+x-y")

    stripes(1, "canvas")
    with m.part("Lack"):
        stripes(0, "paint_plain")
    glass(m, (0.34, 0.06, 0.06), (0, 1.44, 0.02))  # to read by
    lights_ground(m, 2.8, (0, 0, -1.2))


@model(TOWN + "gartenleuchtturm.glb", tris=(900, 480), seed=202)
def lighthouse(m):
    """As high as a man, and it burns all night, so that nobody runs aground on the lawn."""
    rings = [(0.40, 0.22), (0.365, 0.52), (0.33, 0.82), (0.295, 1.12), (0.26, 1.42), (0.235, 1.64)]
    m.lathe([(0.60, 0), (0.56, 0.16), (0.40, 0.22)], "stone", sides=10, caps=False)
    for k, (a, b) in enumerate(zip(rings, rings[1:])):
        m.lathe([a, b], "plain", sides=12, caps=False, color=CREAM if k % 2 else POPPY)
    m.lathe([(0.235, 1.62), (0.34, 1.66), (0.34, 1.71), (0.16, 1.72)], "plain", sides=12, caps=False, color=(0.25, 0.27, 0.30))
    with m.named("Laternenlicht"):
        m.lathe([(0.15, 1.71), (0.15, 1.96)], "plain", sides=8, caps=False, color=(1, 1, 1), shade=False)
    for k in range(4):
        a = math.tau * k / 4 + 0.4
        m.rod((0.165 * math.cos(a), 1.71, 0.165 * math.sin(a)), (0.165 * math.cos(a), 1.97, 0.165 * math.sin(a)), 0.012, "black_steel", sides=3, caps=False)
    m.lathe([(0.24, 1.96), (0.13, 2.13), (0.02, 2.18), (0.02, 2.30), (0, 2.31)], "plain", sides=12, caps=False, color=POPPY)
    for y, a in ((0.62, -90), (1.18, -70)):
        with m.move(turn=(0, a + 90, 0)):
            m.box((0.11, 0.17, 0.03), (0, y, -0.355 + 0.115 * (y - 0.6)), "plain", color=(0.14, 0.17, 0.22))
    m.box((0.17, 0.34, 0.04), (0, 0.39, -0.385), "plain", color=SKY)
    blossoms(m, [(0.72 * math.cos(a), 0.72 * math.sin(a), 0.26 + 0.12 * math.sin(3 * a)) for a in np.arange(7) * 0.9], 20)
    lights_ground(m, 2.6)


@model(TOWN + "gartenmuehle.glb", tris=(900, 500), seed=203)
def toy_mill(m):
    """A smock mill up to the chest of a man. It grinds nothing."""
    m.lathe([(0.52, 0), (0.50, 0.30), (0.44, 0.34)], "brick", sides=8, caps=False)
    m.lathe([(0.42, 0.34), (0.25, 1.18)], "plain", sides=8, caps=False, crease=20, color=(0.18, 0.42, 0.30))
    m.lathe([(0.60, 0.34), (0.60, 0.385), (0.40, 0.385)], "white_paint", sides=8)
    m.lathe([(0.31, 1.17), (0.28, 1.30), (0.16, 1.46), (0, 1.52)], "plain", sides=10, caps=False, color=POPPY)
    m.box((0.16, 0.30, 0.03), (0, 0.52, -0.385), "plain", turn=(-10, 0, 0), color=CREAM)
    m.box((0.13, 0.13, 0.03), (0, 0.93, -0.29), "plain", turn=(-10, 0, 0), color=CREAM)
    m.rod((0, 1.30, 0), (0, 1.30, -0.44), 0.03, "white_paint", sides=6)
    for k in range(4):
        with m.move((0, 1.30, -0.42), turn=(0, 0, 90 * k + 28)):
            m.box((0.035, 0.86, 0.03), (0, 0.43, 0), "white_paint")
            for i in range(4):
                y = 0.20 + 0.17 * i
                cloth(m, [(0.02, y, 0), (0.20, y, -0.03), (0.20, y + 0.155, -0.03), (0.02, y + 0.155, 0)], (CREAM, POPPY)[i % 2])
    blossoms(m, [(0.76 * math.cos(a), 0.76 * math.sin(a), 0.28 + 0.12 * math.sin(2 * a)) for a in np.arange(7) * 0.9], 30)


@model(TOWN + "blumenboot.glb", tris=(1700, 750), seed=204)
def flower_boat(m):
    """Run aground years ago and planted since. It still flies its flags."""
    ribs = [(-1.62, 0.02, 0.66), (-1.25, 0.34, 0.56), (-0.5, 0.56, 0.50), (0.4, 0.58, 0.49), (1.15, 0.46, 0.52), (1.42, 0.36, 0.55)]
    hull = lambda lo, hi: [[(x, lo * top, -(0.45 + 0.55 * lo) * wide), (x, hi * top, -(0.45 + 0.55 * hi) * wide)] for x, wide, top in ribs]
    for lo, hi, tone in ((0.0, 0.42, POPPY), (0.42, 0.84, CREAM), (0.84, 1.0, SKY)):
        for mirror in (False, True):
            with m.move(turn=(0, 180 if mirror else 0, 0), mirror=mirror):
                pts = [p for rib in hull(lo, hi) for p in rib]
                faces = [[2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2] for i in range(len(ribs) - 1)]
                m.add(pts, faces + [f[::-1] for f in faces], "plain", color=tone, crease=60)
    x, wide, top = ribs[-1]
    cloth(m, [(x, 0, -0.45 * wide), (x, 0, 0.45 * wide), (x, top, wide), (x, top, -wide)], CREAM)
    deck = [(x, top * 0.82, s * wide * 0.88) for s in (-1, 1) for x, wide, top in (ribs if s < 0 else ribs[::-1])]
    m.add(deck, [list(range(len(deck)))[::-1]], "plain", color=LEAF)
    with m.move((0, 0.36, 0)):
        stand(m, drift(2.5, [(0.16, TALL, 4, 0.8, 0.62), (-0.02, ROSES, 4, 0.8, 0.52), (-0.12, LOW, 5, 0.5, 0.32)], 40), 40)
    m.rod((-0.12, 0.3, 0), (-0.12, 1.28, 0), 0.03, "beech", sides=6)
    bunting(m, (-0.12, 1.25, 0), (-1.55, 0.72, 0), 0.04, (POPPY, CREAM, SKY, SUN), 7)
    bunting(m, (-0.12, 1.25, 0), (1.40, 0.62, 0), 0.04, (SUN, SKY, CREAM, POPPY), 7)
    ring = [(0.17 * math.cos(a), 0.17 * math.sin(a), 0) for a in np.linspace(0, math.tau, 9)]
    with m.move((0.35, 0.30, -0.60), turn=(-18, 0, 0)):
        for k in range(4):
            m.tube(ring[2 * k : 2 * k + 3], 0.042, "plain", sides=5, caps=False, color=(POPPY, CREAM)[k % 2])


@model(TOWN + "kaffeetafel.glb", tris=(1500, 800), seed=205)
def coffee_table(m):
    """Laid for four under a large parasol; cake and pot are taken in when it rains."""
    m.box((1.7, 0.05, 0.95), (0, 0.73, 0), "beech")
    for x in (-0.7, 0.7):
        for z in (-0.35, 0.35):
            m.box((0.06, 0.72, 0.06), (x, 0.36, z), "white_paint", skip="-y+y")
    for k in range(8):  # a cloth of squares hangs over the edges
        x0 = -0.86 + 0.215 * k
        tones = (POPPY, CREAM) if k % 2 else (CREAM, (0.92, 0.50, 0.46))
        for i, z0 in enumerate(np.linspace(-0.48, 0.24, 4)):
            m.add([(x, 0.765, z) for x, z in ((x0, z0), (x0, z0 + 0.24), (x0 + 0.215, z0 + 0.24), (x0 + 0.215, z0))], [[0, 1, 2, 3]], "canvas", color=tones[i % 2])
        for s in (-1, 1):
            cloth(m, [(x0, 0.765, s * 0.485), (x0 + 0.215, 0.765, s * 0.485), (x0 + 0.215, 0.50, s * 0.51), (x0, 0.50, s * 0.51)], tones[s < 0])
    for x, z, turn, tone in ((-0.42, -0.80, 180, SKY), (0.42, -0.80, 172, SUN), (-0.45, 0.82, 6, MINT), (0.50, 0.86, -14, CORAL)):
        chair(m, x, z, turn, tone)
    with m.named("Wäsche"):
        m.lathe([(0.17, 0.77), (0.17, 0.86), (0, 0.87)], "plain", (-0.45, 0, 0.02), sides=10, caps=False, color=(0.97, 0.88, 0.80))
        m.lathe([(0.13, 0.865), (0.05, 0.90), (0, 0.90)], "plain", (-0.45, 0, 0.02), sides=8, caps=False, color=POPPY)
        m.lathe([(0.07, 0.77), (0.10, 0.85), (0.06, 0.97), (0.02, 1.01), (0, 1.01)], "plain", (0.42, 0, 0.08), sides=9, caps=False, color=SKY)
        for x, z in ((-0.42, -0.33), (0.35, -0.33), (-0.1, 0.34), (0.62, 0.30)):
            m.lathe([(0.09, 0.772), (0.03, 0.78), (0.05, 0.84), (0, 0.82)], "white_paint", (x, 0, z), sides=7, caps=False)
    parasol(m, 0.0, 0.0, 1.75, 2.55, (SUN, CREAM), 10)
    with m.named("Laternenlicht"):
        m.lathe([(0.05, 1.86), (0.10, 1.92), (0.10, 2.04), (0.05, 2.10)], "plain", sides=7, color=(1, 1, 1), shade=False)


@model(TOWN + "bunte_waesche.glb", tris=(900, 560), seed=206)
def long_washing(m):
    """Five metres: a whole family, from the grandfather's long johns to one striped sock."""
    for x in (-2.45, 2.45):
        m.rod((x, 0, 0), (x * 1.01, 2.15, 0), 0.05, "plain", sides=6, color=SKY)
        m.beam((x, 2.05, -0.35), (x, 2.05, 0.35), 0.05, 0.05, "plain", color=SKY)
    for z in (-0.3, 0.3):
        m.tube([(x, 2.06 - 0.10 * (1 - (x / 2.45) ** 2), z) for x in np.linspace(-2.45, 2.45, 7)], 0.006, "rope", sides=3, caps=False)
    m.box((0.62, 0.26, 0.42), (0.2, 0.13, -0.75), "straw", taper=(1.12, 1.15), skip="+y-y", color=(0.86, 0.70, 0.40))
    m.box((0.5, 0.16, 0.3), (0.2, 0.22, -0.75), "plain", color=CORAL)
    wash = ["sheet", "shirt", "trousers", "shirt", "sock", "sock", "dress", "sheet", "trousers", "shirt"]
    tones = [CREAM, POPPY, SKY, SUN, MINT, CORAL, (0.75, 0.42, 0.62), (0.62, 0.80, 0.90), (0.24, 0.30, 0.46), MINT]
    for k, tone in enumerate((SUN, POPPY, SUN, (0.16, 0.52, 0.42))):  # raincoats stay out: it can't do them any harm
        x = -1.75 + 1.05 * k
        for points in ([(-0.14, 0), (0.14, 0), (0.30, 0.98), (-0.30, 0.98)], [(-0.14, 0.02), (-0.30, 0.62), (-0.42, 0.58), (-0.24, 0.06)], [(0.14, 0.02), (0.24, 0.06), (0.42, 0.58), (0.30, 0.62)]):
            cloth(m, [(x + a, 2.03 - 0.10 * (1 - (x / 2.45) ** 2) - b, 0.3 + 0.06 * b) for a, b in points], tone)
    with m.named("Wäsche"):
        for z, row, start in ((-0.3, range(0, 7), -2.2),):
            x = start
            for k in row:
                kind, tone, top = wash[k], tones[(k + (z > 0)) % 10], 2.05 - 0.10 * (1 - (x / 2.45) ** 2)
                p = lambda points: [(x + a, top - b, z + 0.09 * b * math.sin(3 * x + 2 * a)) for a, b in points]
                if kind == "sheet":
                    cloth(m, p([(0, 0), (0.95, 0), (0.95, 1.15), (0, 1.15)]), tone)
                elif kind == "shirt":
                    cloth(m, p([(0.14, 0), (0.52, 0), (0.52, 0.68), (0.14, 0.68)]), tone)
                    cloth(m, p([(0.14, 0), (0.14, 0.20), (0.02, 0.42), (-0.06, 0.34)]), tone)
                    cloth(m, p([(0.52, 0), (0.72, 0.34), (0.64, 0.42), (0.52, 0.20)]), tone)
                elif kind == "trousers":
                    cloth(m, p([(0, 0), (0.44, 0), (0.44, 0.3), (0, 0.3)]), tone)
                    cloth(m, p([(0, 0.3), (0.20, 0.3), (0.18, 0.98), (0.02, 0.98)]), tone)
                    cloth(m, p([(0.24, 0.3), (0.44, 0.3), (0.42, 0.98), (0.26, 0.98)]), tone)
                elif kind == "dress":
                    cloth(m, p([(0.14, 0), (0.40, 0), (0.58, 0.95), (-0.04, 0.95)]), tone)
                else:
                    cloth(m, p([(0, 0), (0.11, 0), (0.11, 0.32), (0, 0.32)]), tone)
                x += dict(sheet=1.05, shirt=0.76, trousers=0.56, dress=0.68, sock=0.18)[kind]


@model(TOWN + "tipi.glb", tris=(620, 400), seed=207)
def tepee(m):
    """Somebody small lives here until supper. A torch burns inside."""
    n, r, top = 8, 1.15, 2.15
    at = lambda k, t: (r * (1 - 0.93 * t) * math.sin(math.tau * (k + 0.5) / n), top * t, -r * (1 - 0.93 * t) * math.cos(math.tau * (k + 0.5) / n))
    for k in range(n - 1):  # the last one is the entrance
        for lo, hi, tone in ((0.01, 0.16, SKY), (0.16, 0.26, SUN), (0.26, 0.72, CREAM), (0.72, 0.80, POPPY), (0.80, 1, SKY)):
            cloth(m, [at(k, lo), at(k + 1, lo), at(k + 1, hi), at(k, hi)], tone)
    a, b, c, d = at(n - 1, 0.01), at(n, 0.01), at(n, 0.66), at(n - 1, 0.66)
    cloth(m, [d, c, at(n, 1), at(n - 1, 1)], POPPY)
    for p, q, s in ((a, d, -1), (b, c, 1)):  # flaps that are turned aside
        cloth(m, [p, (p[0] + s * 0.30, 0.02, p[2] - 0.16), q], SUN)
    with m.named("Fensterlicht"):  # what one sees of the inside
        m.add([(a[0], 0.03, a[2] + 0.12), (b[0], 0.03, b[2] + 0.12), (c[0], c[1], c[2] + 0.06), (d[0], d[1], d[2] + 0.06)], [[0, 3, 2, 1], [0, 1, 2, 3]], "plain", color=(0.34, 0.22, 0.14), shade=False)
    for k in range(n):
        x, y, z = at(k, 1)
        m.rod((x, y, z), (-2.4 * x, y + 0.38, -2.4 * z), 0.018, "beech", sides=4)
    bunting(m, (-0.5, 1.18, -0.62), (0.5, 1.18, -0.62), 0.08, (POPPY, SUN, MINT, SKY), 5)
    for x, z, tone in ((-0.95, -1.25, CORAL), (0.85, -1.35, MINT)):
        m.lathe([(0.20, 0.02), (0.27, 0.10), (0.18, 0.19), (0, 0.20)], "canvas", (x, 0, z), sides=8, caps=False, color=tone)
    lights_ground(m, 1.5, (0, 0, -1.6))


@model(TOWN + "huehnerhof.glb", tris=(1500, 800), seed=208)
def hen_house(m):
    """Red, on legs, with a ladder for short steps. Five hens and one who thinks that he rules them."""
    with m.move((-0.65, 0, 0.35), size=0.8):
        for x in (-0.55, 0.55):
            for z in (-0.4, 0.4):
                m.box((0.08, 0.5, 0.08), (x, 0.25, z), "white_paint", skip="-y+y")
        m.box((1.25, 0.85, 0.95), (0, 0.88, 0), "plain", color=(0.70, 0.15, 0.11))
        for s in (-1, 1):
            x = s * 0.625
            m.add([(x, 1.30, -0.475), (x, 1.30, 0.475), (x, 1.72, 0)], [[0, 1, 2], [2, 1, 0]], "plain", color=(0.70, 0.15, 0.11))
            m.box((1.55, 0.04, 0.78), (0, 1.50, s * 0.30), "plain", turn=(s * 41, 0, 0), color=(0.26, 0.28, 0.31))
            for z in (-0.47, 0.47):
                m.box((0.07, 0.86, 0.03), (x * 0.97, 0.88, z * 1.02), "white_paint")
        m.box((0.36, 0.46, 0.03), (-0.25, 0.74, -0.48), "plain", color=(0.10, 0.08, 0.07))
        for x in (-0.46, -0.04):
            m.box((0.05, 0.52, 0.05), (x, 0.74, -0.49), "white_paint")
        m.box((0.46, 0.06, 0.05), (-0.25, 1.0, -0.49), "white_paint")
        pane(m, (0.30, 0.30, 0.03), (0.34, 0.98, -0.48))
        m.box((0.34, 0.03, 1.15), (-0.25, 0.25, -0.98), "beech", turn=(-26, 0, 0))
        heart(m, 0, 0.88, 0.49)
        m.box((1.2, 0.05, 0.02), (0, 1.26, 0.485), "white_paint")
    coats = [((0.93, 0.90, 0.84), (0.88, 0.85, 0.78)), ((0.60, 0.33, 0.16), (0.28, 0.16, 0.10)), ((0.30, 0.29, 0.32), (0.12, 0.12, 0.14))]
    for k, (x, z, turn) in enumerate(((0.75, -0.35, 40), (1.25, 0.35, 250), (0.35, -1.05, 100), (1.45, -0.85, 330), (-0.05, -0.55, 190), (-1.45, -0.95, 300))):
        hen(m, x, z, turn, *coats[k % 3], pecks=k % 2 == 0)
    m.lathe([(0.16, 0), (0.20, 0.09), (0.15, 0.05), (0, 0.05)], "plain", (1.0, 0, -0.30), sides=9, caps=False, color=SKY)


@model(TOWN + "kaninchen.glb", tris=(1400, 700), seed=209)
def rabbits(m):
    """Three have the afternoon off."""
    with m.move((0, 0, 0.45)):
        for x in (-0.68, 0.68):
            for z in (-0.27, 0.27):
                m.box((0.07, 0.80, 0.07), (x, 0.40, z), "white_paint", skip="-y")
            m.box((0.03, 0.46, 0.50), (x, 0.51, 0), "plain", color=MINT)
        for y in (0.27, 0.76):
            m.box((1.42, 0.05, 0.62), (0, y, 0), "plain", color=MINT)
        m.box((1.36, 0.46, 0.03), (0, 0.51, 0.27), "plain", color=MINT)
        for x in (-0.38, 0.38):
            heart(m, x, 0.50, 0.30)
        m.box((0.44, 0.42, 0.03), (0.42, 0.51, -0.28), "plain", color=SUN)
        for k in range(0 if m.detail else 6):
            m.rod((-0.60 + 0.15 * k, 0.29, -0.29), (-0.60 + 0.15 * k, 0.74, -0.29), 0.007, "steel", sides=3, caps=False)
        m.lathe([(0.22, 0.29), (0.14, 0.40), (0, 0.42)], "straw", (-0.25, 0, 0.05), sides=7, caps=False, color=(0.88, 0.74, 0.36))
        for k in range(6):
            m.box((0.27, 0.03, 0.88), (-0.675 + 0.27 * k, 0.86, 0), "plain", turn=(8, 0, 0), color=(POPPY, CREAM)[k % 2])
    rabbit(m, -0.55, -0.55, 30, (0.94, 0.92, 0.88))
    rabbit(m, 0.10, -0.85, 300, (0.55, 0.38, 0.24))
    rabbit(m, 0.78, -0.45, 120, (0.34, 0.34, 0.37))
    for k, (x, z) in enumerate(((-0.25, -0.95), (-0.12, -1.08), (0.45, -0.72))):
        m.rod((x, 0.03, z), (x + 0.10, 0.03, z + 0.10), (0.008, 0.03), "plain", sides=5, color=(0.92, 0.50, 0.12))
        m.rod((x + 0.10, 0.03, z + 0.10), (x + 0.19, 0.09, z + 0.17), (0.015, 0.03), "plain", sides=4, color=(0.30, 0.55, 0.18))


@model(TOWN + "taubenschlag.glb", tris=(900, 560), seed=210)
def dovecote(m):
    """White, on a post, with as many opinions as doors."""
    m.box((0.14, 1.75, 0.14), (0, 0.87, 0), "white_paint", skip="-y")
    for k in range(4):
        with m.move(turn=(0, 90 * k, 0)):
            m.beam((0, 1.25, -0.06), (0, 1.72, -0.42), 0.06, 0.06, "white_paint")
    m.lathe([(0.62, 1.74), (0.62, 1.79), (0.44, 1.79)], "plain", sides=6, color=SKY)
    with m.named("Laternenlicht"):
        m.lathe([(0.04, 1.44), (0.08, 1.49), (0.08, 1.60), (0.03, 1.66)], "plain", (0, 0, -0.36), sides=6, color=(1, 1, 1), shade=False)
    m.lathe([(0.44, 1.79), (0.44, 2.42)], "white_paint", sides=6, caps=False, crease=20)
    m.lathe([(0.66, 2.40), (0.05, 2.95), (0, 3.06)], "plain", sides=6, caps=False, crease=20, color=POPPY)
    for k in range(6):
        with m.move(turn=(0, 60 * k, 0)):
            for y in (1.96, 2.26):
                m.box((0.15, 0.18, 0.02), (0, y, -0.385), "plain", color=(0.12, 0.14, 0.18))
    for k, (x, y, z, turn) in enumerate(((0.50, 1.79, -0.16, 40), (-0.30, 1.79, -0.46, 160), (0.05, 1.79, 0.54, 260), (-0.28, 2.72, 0.0, 90), (0.9, 0, -0.6, 20), (0.5, 0, -1.0, 200), (-0.8, 0, -0.7, 300))):
        with m.move((x, y, z), turn=(0, turn, 0)):
            white = dict(color=(0.96, 0.95, 0.93))
            m.lathe([(0, -0.17), (0.045, -0.08), (0.075, 0.03), (0.04, 0.11), (0, 0.13)], "plain", (0, 0.10, 0), turn=(-65, 0, 0), sides=6, caps=False, **white)
            m.lathe([(0.03, 0.17), (0.038, 0.22), (0, 0.26)], "plain", (0, 0, -0.07), sides=5, caps=False, **white)
    blossoms(m, [(0.28 * math.cos(a), 0.28 * math.sin(a), 0.36) for a in np.arange(5) * 1.26], 50)


@model(TOWN + "hollywoodschaukel.glb", tris=(900, 560), seed=211)
def canopy_swing(m):
    """For two and a cat. It squeaks."""
    for s in (-1, 1):
        for z in (-0.62, 0.62):
            m.rod((s * 1.08, 0, z), (s * 1.02, 1.82, 0), 0.028, "white_paint", sides=5)
        m.rod((s * 0.80, 0.45, 0), (s * 0.98, 1.80, 0), 0.009, "steel", sides=3, caps=False)
    m.rod((-1.05, 1.82, 0), (1.05, 1.82, 0), 0.03, "white_paint", sides=5)
    stripes(m, -1.15, 1.15, [(1.66, 0.82), (1.84, 0.72), (1.98, 0), (1.84, -0.72), (1.64, -0.82)], ((0.16, 0.52, 0.42), CREAM), 11)
    stripes(m, -0.85, 0.85, [(1.08, 0.42), (0.56, 0.28), (0.52, -0.32), (0.38, -0.34)], (CORAL, CREAM), 8)
    m.box((1.7, 0.10, 0.58), (0, 0.46, -0.02), "plain", color=CORAL)
    for x, tone in ((-0.55, SUN), (0.55, SKY)):
        m.box((0.38, 0.36, 0.12), (x, 0.76, 0.20), "plain", turn=(16, 0, 8 * x), color=tone, bevel=0.04)
    m.lathe([(0.26, 0.46), (0.26, 0.49), (0, 0.49)], "plain", (1.45, 0, -0.35), sides=10, caps=False, color=SUN)
    m.rod((1.45, 0, -0.35), (1.45, 0.47, -0.35), 0.025, "white_paint", sides=5)
    m.lathe([(0.035, 0.49), (0.045, 0.64), (0, 0.62)], "plain", (1.40, 0, -0.38), sides=6, caps=False, color=(0.92, 0.50, 0.12))


@model(TOWN + "spielhaus.glb", tris=(760, 520), seed=212)
def playhouse(m):
    """On stilts, with a slide and a lamp that is said to have been put out."""
    yellow, blue = (0.95, 0.76, 0.24), (0.20, 0.48, 0.70)
    for x in (-0.62, 0.62):
        for z in (-0.55, 0.55):
            m.box((0.09, 1.0, 0.09), (x, 0.5, z), "beech", skip="-y+y")
    m.box((1.5, 0.07, 1.65), (0, 0.98, -0.14), "beech")
    m.box((1.28, 0.95, 1.05), (0, 1.49, 0.08), "plain", color=yellow)
    for s in (-1, 1):
        m.add([(-0.64, 1.95, 0.08 + s * 0.525), (0.64, 1.95, 0.08 + s * 0.525), (0, 2.45, 0.08 + s * 0.525)], [[0, 1, 2], [2, 1, 0]], "plain", color=yellow)
        m.box((0.98, 0.05, 1.40), (s * 0.36, 2.21, 0.05), "plain", turn=(0, 0, -s * 38), color=POPPY)
        m.box((0.08, 0.97, 0.04), (s * 0.61, 1.49, -0.455), "white_paint")
    m.box((0.40, 0.76, 0.03), (0.22, 1.40, -0.455), "plain", color=blue)
    pane(m, (0.30, 0.30, 0.03), (-0.28, 1.58, -0.455), color=(0.30, 0.28, 0.24))
    m.box((0.38, 0.05, 0.10), (-0.28, 1.40, -0.49), "white_paint")
    with m.named("Laternenlicht"):
        m.box((0.12, 0.16, 0.10), (0, 2.10, -0.50), "plain", color=(1, 1, 1), shade=False)
    for x, z, turn in ((0, 0.61, 0), (-0.645, 0.08, 90), (0.645, 0.08, 90)):
        m.box((0.46, 0.46, 0.03), (x, 1.55, z), "white_paint", turn=(0, turn, 0))
        pane(m, (0.34, 0.34, 0.05), (x, 1.55, z), color=(0.30, 0.28, 0.24), turn=(0, turn, 0))
    for x in (-0.72, 0.72):
        m.box((0.06, 0.5, 0.06), (x, 1.25, -0.93), "white_paint")
    m.box((0.62, 0.06, 0.04), (-0.42, 1.46, -0.93), "white_paint")
    slide = [(1.02, -0.93), (0.92, -1.15), (0.22, -2.15), (0.14, -2.55)]
    side = [(-0.22, 0.15), (-0.22, 0), (0.22, 0), (0.22, 0.15)]
    pts = [(0.34 + x, h + e, z) for h, z in slide for x, e in side]
    faces = [[4 * i + k, 4 * i + k + 1, 4 * i + k + 5, 4 * i + k + 4] for i in range(3) for k in range(3)]
    m.add(pts, faces + [f[::-1] for f in faces], "plain", color=POPPY)
    for x in (-0.62, -0.24):
        m.beam((x, 0, -1.32), (x, 1.0, -0.95), 0.05, 0.05, "beech")
    for k in range(4):
        m.rod((-0.62, 0.2 + 0.22 * k, -1.25 + 0.08 * k), (-0.24, 0.2 + 0.22 * k, -1.25 + 0.08 * k), 0.02, "beech", sides=4, caps=False)
    bunting(m, (-0.70, 1.95, -0.62), (0.70, 1.95, -0.62), 0.12, (SKY, SUN, CREAM, MINT, CORAL), 6)


@model(TOWN + "lampions.glb", tris=(800, 430), seed=213)
def lampions(m):
    """Between two poles: flags by day, paper lanterns by night, and nobody remembers which birthday."""
    for x in (-2.3, 2.3):
        m.rod((x, 0, 0), (x * 1.02, 2.65, 0), 0.035, "plain", sides=6, color=CREAM)
        m.lathe([(0.05, 2.62), (0.07, 2.70), (0, 2.77)], "plain", (x * 1.02, 0, 0), sides=7, caps=False, color=SUN)
    bunting(m, (-2.34, 2.62, 0), (2.34, 2.62, 0), 0.32, (POPPY, SUN, SKY, CREAM, MINT, CORAL), 13)
    for k, tone in enumerate(((0.66, 0.16, 0.10), (0.70, 0.48, 0.10), (0.62, 0.30, 0.22), (0.66, 0.16, 0.10), (0.70, 0.48, 0.10))):
        x = -1.72 + 0.86 * k
        y = 2.60 - 0.32 * (1 - (x / 2.34) ** 2)
        m.rod((x, y, 0), (x, y - 0.30, 0), 0.004, "rope", sides=3, caps=False)
        with m.named("Fensterlicht"):
            m.lathe([(0.06, -0.17), (0.15, -0.09), (0.17, 0), (0.15, 0.09), (0.06, 0.17)], "plain", (x, y - 0.47, 0), sides=9, color=tone, shade=False)
    lights_ground(m, 3.0)


@model(TOWN + "tischtennis.glb", tris=(420, 260), seed=217)
def table_tennis(m):
    """Two all, and then it got late."""
    green = (0.10, 0.42, 0.50)
    m.box((2.74, 0.05, 1.52), (0, 0.76, 0), "plain", color=green)
    for z in (-0.74, 0, 0.74):
        m.box((2.74, 0.004, 0.03), (0, 0.788, z), "plain", color=CREAM, skip="-y")
    for x in (-1.355, 1.355):
        m.box((0.03, 0.004, 1.52), (x, 0.788, 0), "plain", color=CREAM, skip="-y")
    cloth(m, [(0, 0.79, -0.86), (0, 0.79, 0.86), (0, 0.945, 0.86), (0, 0.945, -0.86)], CREAM)
    for x in (-0.9, 0.9):
        for z in (-0.55, 0.55):
            m.box((0.09, 0.74, 0.09), (x, 0.37, z), "steel", skip="-y+y")
        m.box((0.06, 0.06, 1.1), (x, 0.15, 0), "steel")
    for x, z, turn, tone in ((-0.95, 0.25, 30, POPPY), (0.85, -0.35, 200, POPPY)):
        with m.move((x, 0.80, z), turn=(0, turn, 0)):
            m.lathe([(0.085, 0), (0.085, 0.015), (0, 0.015)], "plain", sides=10, caps=False, color=tone)
            m.box((0.03, 0.025, 0.11), (0, 0.01, 0.13), "beech")
    ball(m, (0.4, 0.785, 0.2), 0.03, [(0.98, 0.60, 0.12)])
    m.box((0.5, 0.10, 0.34), (1.75, 0.05, -0.4), "plain", turn=(0, 24, 0), color=SUN)


@model(TOWN + "buecherzelle.glb", tris=(700, 480), seed=218)
def book_box(m):
    """A telephone box that has taken to reading. Take one, bring one."""
    yellow = (0.95, 0.72, 0.06)
    m.box((1.02, 0.12, 1.02), (0, 0.06, 0), "stone", skip="-y")
    for x in (-0.45, 0.45):
        for z in (-0.45, 0.45):
            m.box((0.09, 2.2, 0.09), (x, 1.2, z), "plain", color=yellow, skip="-y")
    for y in (0.20, 2.22):
        m.box((0.98, 0.20, 0.98), (0, y, 0), "plain", color=yellow)
    m.box((1.06, 0.06, 1.06), (0, 2.36, 0), "plain", color=(0.25, 0.27, 0.30))
    pane(m, (0.86, 1.95, 0.03), (0, 1.22, 0.42), color=(0.40, 0.30, 0.20))
    for k, tone in enumerate((POPPY, SUN, SKY)):  # behind hang notices
        m.box((0.34, 0.44, 0.01), (0.14 * (-1) ** k, 0.65 + 0.56 * k, 0.445), "plain", turn=(0, 0, 4 - 4 * k), color=(CREAM, SUN, CREAM)[k], skip="-z")
        m.box((0.22, 0.10, 0.01), (0.14 * (-1) ** k, 0.73 + 0.56 * k, 0.452), "plain", turn=(0, 0, 4 - 4 * k), color=tone, skip="-z")
    with m.named("Laternenlicht"):
        m.box((0.6, 0.03, 0.3), (0, 2.10, 0), "plain", color=(1, 1, 1), shade=False)
    tones = [POPPY, SKY, CREAM, MINT, SUN, (0.45, 0.25, 0.42), CORAL, (0.20, 0.32, 0.28)]
    for row in range(5):
        y = 0.36 + 0.36 * row
        m.box((0.84, 0.03, 0.34), (0, y, 0.24), "beech")
        x, k = -0.40, row * 3
        while x < 0.34:
            wide = (0.05, 0.08, 0.06, 0.10)[k % 4] * (2 if m.detail else 1)
            high = (0.24, 0.28, 0.21, 0.26)[(k + row) % 4]
            m.box((wide - 0.006, high, 0.22), (x + wide / 2, y + 0.015 + high / 2, 0.20), "plain", color=tones[k % 8], skip="-y+z")
            x, k = x + wide, k + 1
    m.box((0.84, 0.14, 0.02), (0, 2.24, -0.50), "plain", color=CREAM)
    lights_ground(m, 2.0, (0, 0, -0.8))


@model(TOWN + "gartenbahn.glb", tris=(1500, 800), seed=219)
def garden_railway(m):
    """The 15:07, on time. One tunnel, two stops, no connections."""
    a, b = 1.45, 0.85
    at = lambda t, r=1.0: np.array((a * r * math.cos(t), 0, b * r * math.sin(t)))
    n = 14 if m.detail else 22
    for k in range(n):
        t0, t1 = math.tau * k / n, math.tau * (k + 1) / n
        quad = [at(t0, 0.86), at(t0, 1.15), at(t1, 1.15), at(t1, 0.86)]
        m.add([q + (0, 0.05, 0) for q in quad], [[0, 1, 2, 3], [3, 2, 1, 0]], "stone", color=(0.66, 0.62, 0.55))
        for r in (0.96, 1.05):
            m.beam(at(t0, r) + (0, 0.085, 0), at(t1, r) + (0, 0.085, 0), 0.018, 0.025, "steel", skip="-z+z")
    for k, (tone, roof) in enumerate((((0.12, 0.36, 0.24), (0.10, 0.10, 0.11)), (POPPY, CREAM), (SUN, CREAM), (SKY, CREAM))):
        t = -1.95 + 0.33 * k
        with m.move(at(t, 1.005), turn=(0, -math.degrees(math.atan2(b * math.cos(t), -a * math.sin(t))), 0)):
            if k == 0:
                m.lathe([(0.09, -0.17), (0.09, 0.12), (0, 0.12)], "plain", (-0.04, 0.24, 0), turn=(0, 0, 90), sides=9, color=tone)
                m.box((0.16, 0.28, 0.20), (0.13, 0.28, 0), "plain", color=POPPY)
                m.rod((-0.12, 0.30, 0), (-0.12, 0.44, 0), (0.025, 0.04), "black_steel", sides=6)
            else:
                m.box((0.36, 0.18, 0.19), (0, 0.25, 0), "plain", color=tone)
                m.box((0.40, 0.03, 0.22), (0, 0.355, 0), "plain", color=roof)
            for x in (-0.11, 0.11):
                m.box((0.09, 0.08, 0.20), (x, 0.13, 0), "black_steel")
    m.lathe([(0.55, 0), (0.46, 0.30), (0.20, 0.50), (0, 0.53)], "plain", (1.35, 0, 0.25), sides=9, caps=False, color=LEAF)  # the tunnel's hill
    for k, (x, z, tone) in enumerate(((-0.55, 0.1, (0.93, 0.88, 0.76)), (-0.05, 0.28, MINT), (0.42, -0.05, CORAL))):
        m.box((0.34, 0.28, 0.26), (x, 0.14, z), "plain", color=tone, skip="-y")
        for s in (-1, 1):
            m.box((0.40, 0.02, 0.22), (x, 0.34, z + s * 0.075), "plain", turn=(s * 42, 0, 0), color=(0.70, 0.20, 0.13))
            m.add([(x + s * 0.17, 0.28, z - 0.13), (x + s * 0.17, 0.28, z + 0.13), (x + s * 0.17, 0.42, z)], [[0, 1, 2], [2, 1, 0]], "plain", color=tone)
    blossoms(m, [(-0.95, 0.25, 0.24), (0.1, -0.42, 0.2)], 60)
    pot(m, 1.42, -0.72, 0.9, RED)


@model("objects/Blumen/Zaunrosen.glb", seed=221, tris=(140, 70, 30))
def fence_roses(m):
    """Two metres along a fence of pickets, on both its sides and above it."""
    stand(m, drift(2.3, [(0.16, ROSES, 4, 0.9, 0.80), (0.0, TALL, 2, 0.8, 1.0), (-0.18, HALF, 4, 0.9, 0.70), (-0.34, LOW, 3, 0.8, 0.3)], 221), 221)


@model("objects/Blumen/Stockrosen.glb", seed=222, tris=(140, 70, 30))
def hollyhocks(m):
    """The same, and they look over it."""
    stand(m, drift(2.3, [(0.14, TALL, 4, 1.0, 1.25), (-0.10, ROSES, 4, 0.9, 0.85), (-0.26, HALF, 4, 0.9, 0.6)], 222), 222)
