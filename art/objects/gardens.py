"""What people keep behind their houses, and what stands about in fields and woods. Fronts towards -z."""
import math

import numpy as np

from kit import model
from street import TOWN, glass, lights_ground
from town_things import garment
from trees import Crown, limb

EARTH = (0.30, 0.22, 0.15)
GREENS = [(0.30, 0.42, 0.24), (0.36, 0.47, 0.22), (0.26, 0.38, 0.28)]


def roof(m, wide, deep, low, high, out=0.18, color=(0.24, 0.24, 0.25)):
    """Slopes from `high` at the front to `low` at the back."""
    a = math.degrees(math.atan2(high - low, deep))
    long = math.hypot(high - low, deep) + 2 * out
    m.box((wide + 2 * out, 0.05, long), (0, (low + high) / 2 + 0.03, 0), "plain", turn=(a, 0, 0), color=color)


@model(TOWN + "schuppen.glb", tris=(560, 150), seed=81, reach=0.5)
def shed(m):
    """For tools: 2.6 m wide. The game paints its boards."""
    w, d, low, high = 1.3, 0.95, 1.95, 2.3
    with m.part("Lack"):
        for a, b, left, right in (((w, -d), (-w, -d), high, high), ((-w, d), (w, d), low, low), ((w, d), (w, -d), low, high), ((-w, -d), (-w, d), high, low)):
            wall = [(a[0], 0.06, a[1]), (b[0], 0.06, b[1]), (b[0], right, b[1]), (a[0], left, a[1])]
            m.add(wall, [[0, 1, 2, 3]], "floor", color=(0.92, 0.92, 0.92), grain=(b[0] - a[0], 0, b[1] - a[1]))
    roof(m, 2 * w, 2 * d, low, high)
    for s in (-1, 1):
        m.beam((s * w, 0, -d), (s * w, high, -d), 0.08, 0.08, "white_paint", skip="-z+z")
    m.box((0.85, 1.85, 0.05), (-0.45, 1.0, -d - 0.02), "oak_dark", skip="+z", bevel=0.01)
    m.box((0.62, 0.52, 0.05), (0.62, 1.45, -d - 0.02), "white_paint", skip="+z")
    glass(m, (0.50, 0.40, 0.02), (0.62, 1.45, -d - 0.05), skip="+z")  # somebody is always looking for something
    lights_ground(m, 1.5, (0.4, 0, -d - 1.5), 0.05)
    if m.detail:
        return
    m.box((0.30, 0.03, 0.03), (-0.45, 1.1, -d - 0.06), "iron", turn=(0, 0, 90))
    m.rod((0.98, 0.25, -d - 0.22), (1.08, 1.45, -d - 0.06), 0.018, "beech", sides=5)  # a spade and a rake
    m.box((0.18, 0.28, 0.02), (0.965, 0.14, -d - 0.235), "iron", turn=(-8, 0, -5))
    m.rod((1.22, 0.05, -d - 0.24), (1.25, 1.6, -d - 0.06), 0.016, "beech", sides=5)
    m.box((0.36, 0.05, 0.03), (1.22, 0.05, -d - 0.25), "iron")


def can(m, x, z, turn=0):
    if m.detail:
        return
    with m.move((x, 0, z), turn=(0, turn, 0)):
        m.lathe([(0.10, 0), (0.105, 0.22), (0.06, 0.25)], "green_paint", sides=8, caps=False, worn=(1,))
        m.rod((0.08, 0.06, 0), (0.30, 0.30, 0), 0.014, "green_paint", sides=4)
        m.tube([(-0.09, 0.08, 0), (-0.17, 0.18, 0), (-0.05, 0.30, 0)], 0.010, "green_paint", sides=4, caps=False)


def bed(m, wide, deep, edge="grey_wood"):
    """Earth between boards."""
    m.box((wide - 0.06, 0.16, deep - 0.06), (0, 0.08, 0), "plain", color=EARTH, skip="-y")
    for s in (-1, 1):
        m.box((wide, 0.20, 0.04), (0, 0.10, s * deep / 2), edge, skip="-y")
        m.box((0.04, 0.20, deep), (s * wide / 2, 0.10, 0), edge, skip="-y")
    if not m.detail:
        for x in np.arange(-wide / 2 + 0.35, wide / 2 - 0.2, 0.42):  # raked into ridges
            m.box((0.20, 0.05, deep - 0.12), (x, 0.175, 0), "plain", color=tuple(v * 1.12 for v in EARTH), taper=(0.3, 1), skip="-y")


def cabbage(m, x, z, r, tone):
    color = np.array(GREENS[tone % 3]) * m.rng.uniform(0.9, 1.15)
    m.lathe([(r * 0.5, 0.16), (r * 1.25, 0.16 + r * 0.55), (r * 0.7, 0.16 + r * 0.6)], "plain", (x, 0, z), sides=7, caps=False, color=tuple(color * (1.05 if m.detail else 0.85)))
    if m.detail:
        return
    m.lathe([(r * 0.75, 0.16 + r * 0.3), (r * 0.72, 0.16 + r * 0.85), (0, 0.16 + r * 1.2)], "plain", (x, 0, z), sides=6, caps=False, color=tuple(np.minimum(color * 1.3, 1)))


def greens(m, rows, seed):
    """Leaves in clumps: middle, half sizes, number of cards, size of a card, tint."""
    for k, (at, radius, count, size, tint) in enumerate(rows):
        c = Crown(m, at, radius, seed + k)
        c.cloud(at, radius, count, size, ["hecke", "thuja"], hollow=0.5, tilt=0.45, lean=0.9)
        c.done(tint=tint, dark=0.6)


@model(TOWN + "gemuesebeet.glb", tris=(1450, 400), seed=82)
def vegetable_bed(m):
    """Cabbages, leek and kale, and the can that waters them."""
    bed(m, 3.4, 1.3)
    for x in (-1.45, -1.05):
        for i in range(3):
            cabbage(m, x, -0.42 + 0.40 * i + 0.1 * m.rng.uniform(), 0.15 * m.rng.uniform(0.85, 1.2), i)
    rows = [((x, 0.16 + high * 0.5, 0), (0.17, high * 0.5, 0.52), 14, size, tint) for x, high, size, tint in (
        (-0.55, 0.22, 0.26, (1.25, 1.25, 0.8)), (-0.10, 0.20, 0.24, (1.35, 1.2, 0.7)), (0.38, 0.45, 0.34, (0.85, 1.0, 1.0)), (0.85, 0.65, 0.42, (0.75, 0.95, 0.95)), (1.32, 0.55, 0.40, (0.8, 0.95, 0.9)))]
    greens(m, rows, 82)
    can(m, 1.95, -0.35, 40)


@model(TOWN + "bohnenbeet.glb", tris=(1080, 400), seed=83)
def bean_bed(m):
    """Runner beans on poles that lean together, lettuce at their feet."""
    bed(m, 3.0, 1.2)
    for k in range(7):
        x = -1.25 + 0.42 * k
        for s in (-1, 1):
            m.beam((x, 0.1, s * 0.45), (x + 0.03, 2.1, -s * 0.10), 0.025, 0.025, "beech", skip="-z+z")
    greens(m, [((-0.65, 0.98, 0), (0.75, 0.85, 0.33), 34, 0.50, (1.1, 1.1, 0.8)), ((0.7, 0.9, 0), (0.72, 0.78, 0.35), 30, 0.48, (1.0, 1.08, 0.8))], 83)
    m.rod((-1.35, 1.98, 0), (1.35, 1.98, 0), 0.015, "beech", sides=4)
    if not m.detail:
        for k in range(6):
            cabbage(m, -1.1 + 0.44 * k, -0.42, 0.10, 1)


@model(TOWN + "kompost.glb", tris=(360, 130), seed=84)
def compost(m):
    """Two boxes of slats: one is full, on the other lies what was cut yesterday."""
    for k, full in enumerate((0.72, 0.42)):
        with m.move((-0.56 + 1.12 * k, 0, 0)):
            for y, high in ((0.42, 0.72),) if m.detail else ((0.16, 0.17), (0.42, 0.17), (0.68, 0.17)):
                for s in (-1, 1):
                    m.box((1.1, high, 0.03), (0, y, s * 0.52), "grey_wood", skip="-y")
                    m.box((0.03, high, 1.0), (s * 0.53, y, 0), "grey_wood", skip="-y")
            color = (0.27, 0.21, 0.14) if k == 0 else (0.40, 0.42, 0.20)
            m.lathe([(0.70, 0.02), (0.68, full), (0.36, full + 0.14), (0, full + 0.18)], "straw", sides=8, caps=False, start=math.pi / 8, color=color)


@model(TOWN + "regentonne.glb", tris=(200, 90), seed=85)
def rain_barrel(m):
    m.lathe([(0.27, 0), (0.33, 0.25), (0.33, 0.80), (0.30, 0.92), (0.31, 0.95)], "green_paint", sides=12, caps=False, worn=(3,))
    m.lathe([(0.30, 0.88), (0, 0.88)], "plain", sides=10, caps=False, color=(0.10, 0.13, 0.14))
    m.rod((0.12, 0.9, 0.3), (0.12, 1.9, 0.42), 0.035, "steel", sides=6)
    can(m, 0.5, -0.25, 20)


@model(TOWN + "waeschespinne.glb", tris=(180, 170), seed=86)
def clothes_dryer(m):
    """Four arms on a pole, half full."""
    m.rod((0, 0, 0), (0, 1.9, 0), 0.025, "steel", sides=6)
    tips = [(1.25 * math.cos(a), 1.95, 1.25 * math.sin(a)) for a in np.arange(4) * math.pi / 2 + 0.4]
    for tip in tips:
        m.rod((0, 1.25, 0), tip, 0.012, "steel", sides=4, caps=False)
    for share in (0.55, 0.98):
        for a, b in zip(tips, tips[1:] + tips[:1]):
            m.rod((a[0] * share, 1.45 + 0.5 * share, a[2] * share), (b[0] * share, 1.45 + 0.5 * share, b[2] * share), 0.004, "rope", sides=3, caps=False)
    wash = [("shirt", (0.93, 0.92, 0.88)), ("trousers", (0.22, 0.36, 0.55)), ("dress", (0.82, 0.25, 0.20)), ("towel", (0.93, 0.76, 0.30)), ("shirt", (0.35, 0.58, 0.46)), ("towel", (0.50, 0.70, 0.78))]
    for k, (cut, tone) in enumerate(wash):
        a, b = np.array(tips[k // 2]), np.array(tips[(k // 2 + 1) % 4])
        way = (b - a) / np.linalg.norm(b - a)
        garment(m, cut, a + (b - a) * (0.27, 0.73)[k % 2], way, tone)


@model(TOWN + "gewaechshaus.glb", tris=(690, 215), seed=87, reach=0.5)
def greenhouse(m):
    """Two metres by three, tomatoes inside."""
    w, d, eave, ridge = 1.0, 1.5, 1.5, 2.25
    m.box((2 * w + 0.06, 0.18, 2 * d + 0.06), (0, 0.09, 0), "brick", skip="-y")
    for s in (-1, 1):
        m.card((s * w, 0.18, s * d), (s * w, 0.18, -s * d), (s * w, eave, -s * d), (s * w, eave, s * d), "glass")
        m.card((s * w, eave, s * d), (s * w, eave, -s * d), (0, ridge, -s * d), (0, ridge, s * d), "glass")
        gable = [(-w, 0.18, s * d), (w, 0.18, s * d), (w, eave, s * d), (0, ridge, s * d), (-w, eave, s * d)]
        m.add(gable, [[0, 1, 2, 3, 4] if s > 0 else [4, 3, 2, 1, 0]], "glass", uv=[[(0, 0)] * 5])
        for z in (-d, -d / 3, d / 3, d)[:: 3 if m.detail else 1]:
            m.beam((s * w, 0.18, z), (s * w, eave, z), 0.035, 0.035, "white_paint", skip="-z+z")
            m.beam((s * w, eave, z), (0, ridge, z), 0.035, 0.035, "white_paint", skip="-z+z")
        m.beam((s * w, eave, -d), (s * w, eave, d), 0.04, 0.04, "white_paint", skip="-z+z")
    m.beam((0, ridge, -d), (0, ridge, d), 0.05, 0.05, "white_paint")
    for x in (-0.4, 0.4):
        m.beam((x, 0.18, -d), (x, 1.9, -d), 0.035, 0.035, "white_paint", skip="-z+z")
    glass(m, (0.09, 0.07, 2.2), (0, ridge - 0.14, 0))  # tomatoes like it light
    lights_ground(m, 3.4, high=0.05)
    for k in range(0, 8, 2 if m.detail else 1):
        x, z = (-0.6, 0.6)[k % 2], -1.05 + 0.62 * (k // 2)
        greens(m, [((x, 0.75, z), (0.22, 0.6, 0.22), 9, 0.42, (1.0, 1.1, 0.8))], 87 + k)
        for i in range(0 if m.detail else 3):
            m.lathe([(0, -0.05), (0.05, 0), (0, 0.05)], "plain", (x + (0.2, -0.16, 0.05)[i], 0.6 + 0.2 * i, z - 0.19), sides=5, caps=False, color=(0.72, 0.20, 0.12))


@model(TOWN + "schubkarre.glb", tris=(220, 125), seed=88)
def wheelbarrow(m):
    """Left standing with leaves in it."""
    m.box((0.62, 0.26, 0.78), (0, 0.46, 0.02), "green_paint", taper=(1.2, 1.25), skip="+y", bevel=0.01)
    m.lathe([(0.40, 0.58), (0.22, 0.70), (0, 0.73)], "straw", (0, 0, 0.02), sides=8, caps=False, color=(0.38, 0.32, 0.20))
    m.lathe([(0.10, -0.04), (0.19, -0.04), (0.19, 0.04), (0.10, 0.04)], "rubber", (0, 0.19, -0.62), turn=(0, 0, 90), sides=12, caps=True)
    for s in (-1, 1):
        m.rod((s * 0.06, 0.20, -0.62), (s * 0.30, 0.52, 0.85), 0.018, "steel", sides=5)
        m.rod((s * 0.24, 0.36, 0.25), (s * 0.24, 0, 0.38), 0.016, "steel", sides=5)


@model(TOWN + "gartenbank.glb", tris=(300, 140), seed=89)
def garden_bench(m):
    """White, with a cushion that nobody took in."""
    for x in (-0.68, 0.68):
        m.box((0.06, 0.44, 0.06), (x, 0.22, -0.20), "white_paint", skip="-y")
        m.box((0.06, 0.92, 0.06), (x, 0.46, 0.22), "white_paint", skip="-y")
        m.box((0.07, 0.04, 0.50), (x, 0.64, 0), "white_paint", bevel=0.008)
    for k in range(2 if m.detail else 4):
        m.box((1.4, 0.03, 0.105 * (2 if m.detail else 1)), (0, 0.44, -0.18 + 0.12 * k * (2 if m.detail else 1)), "white_paint")
    for y in (0.62, 0.74, 0.86):
        m.box((1.4, 0.085, 0.025), (0, y, 0.21), "white_paint")
    m.box((0.42, 0.09, 0.38), (-0.36, 0.50, 0.0), "red_cloth", bevel=0.03)


@model(TOWN + "vogelhaus.glb", tris=(150, 80), seed=90)
def bird_table(m):
    m.rod((0, 0, 0), (0, 1.35, 0), 0.03, "grey_wood", sides=5)
    m.box((0.46, 0.03, 0.38), (0, 1.36, 0), "oak")
    for x in (-0.19, 0.19):
        for z in (-0.14, 0.14):
            m.box((0.025, 0.22, 0.025), (x, 1.48, z), "oak", skip="-y+y")
    for s in (-1, 1):
        m.box((0.32, 0.02, 0.46), (s * 0.13, 1.66, 0), "oak_dark", turn=(0, 0, -s * 35))


@model(TOWN + "baumbank.glb", tris=(460, 280), seed=98)
def tree_seat(m):
    """Six sides round a trunk, each a bench with its back to it."""
    for k in range(6):
        with m.move(turn=(0, 60 * k, 0)):
            for z in (-0.62, -0.76, -0.90):
                m.box((1.08 * -z * 1.05, 0.035, 0.12), (0, 0.44, z), "oak")
            if not m.detail:
                m.box((0.66, 0.30, 0.03), (0, 0.72, -0.54), "oak", turn=(8, 0, 0))
        with m.move(turn=(0, 60 * k + 30, 0)):
            m.box((0.07, 0.44, 0.40), (0, 0.22, -0.86), "oak_dark", skip="-y")


@model("objects/Strauch/Efeu.glb", tris=(260, 130, 50), seed=97)
def ivy(m):
    """On a wall behind it, towards +z: three metres wide and four high."""
    for k, (x, y, wide, high, count) in enumerate(((0, 1.1, 1.5, 1.15, 60), (-0.35, 2.7, 0.9, 1.2, 36))):
        c = Crown(m, (x, y, 0.6), (wide, high, 0.8), 97 + k)
        for i in range(count):
            t, a = math.sqrt((i + 0.5) / count), i * 2.399963
            at = (x + wide * t * math.cos(a), max(y + high * t * math.sin(a), 0.25), 0.12 * m.rng.uniform(-1, 1))
            c.add(at, (1, 0, 0.35 * m.rng.uniform(-1, 1)), (0, 1, 0.3 * m.rng.uniform(-1, 1)), 0.62, 0.62, "efeu")
        c.done(dark=0.75)


# --- fields and woods ---


@model(TOWN + "hochsitz.glb", tris=(520, 230), seed=91)
def high_seat(m):
    """From where a hunter looks over the field towards -z."""
    for x in (-0.75, 0.75):
        for z in (-0.6, 0.6):
            m.beam((x * 1.35, 0, z * 1.35), (x, 3.1, z), 0.11, 0.11, "grey_wood", skip="-z+z")
        m.beam((x * 1.33, 0.3, -0.75), (x * 1.05, 2.6, 0.66), 0.06, 0.05, "grey_wood", skip="-z+z")
    m.box((1.7, 0.08, 1.45), (0, 3.1, 0), "grey_wood")
    for s in (-1, 1):
        m.panel((s * 0.8, 3.1, s * 0.68), (s * 0.8, 3.1, -s * 0.68), (s * 0.8, 4.0, s * 0.68), 2 if m.detail else 5, "grey_wood", both=True)
        m.panel((-s * 0.8, 3.1, s * 0.68), (s * 0.8, 3.1, s * 0.68), (-s * 0.8, 4.0, s * 0.68), 2 if m.detail else 5, "grey_wood", both=True)
        for z in (-0.68, 0.68):
            m.beam((s * 0.8, 4.0, z), (s * 0.8, 4.85, z), 0.07, 0.07, "grey_wood", skip="-z+z")
    with m.move((0, 2.75, 0)):
        roof(m, 1.6, 1.4, 1.95, 2.15, 0.25, (0.30, 0.29, 0.27))
    for s in (-0.3, 0.3):
        m.beam((s, 0, 1.75), (s, 3.3, 0.72), 0.06, 0.06, "grey_wood", skip="-z+z")
    for k in range(4 if m.detail else 9):
        t = (k + 0.6) / (4 if m.detail else 9)
        m.rod((-0.34, 3.3 * t, 1.75 - 1.03 * t), (0.34, 3.3 * t, 1.75 - 1.03 * t), 0.025, "grey_wood", sides=4, caps=False)
    glass(m, (0.22, 0.30, 0.22), (0.2, 4.42, 0))  # somebody sits up there, and reads
    lights_ground(m, 3.4)


@model(TOWN + "strohrolle.glb", tris=(130, 75), seed=92)
def round_bale(m):
    """A metre and a half high, as the machine dropped it."""
    m.lathe([(0, -0.62), (0.70, -0.62), (0.76, -0.55), (0.76, 0.55), (0.70, 0.62), (0, 0.62)], "straw", (0, 0.74, 0), turn=(0, 0, 90), sides=16, caps=False, color=(0.66, 0.60, 0.45))


def log(m, a, b, r, sides=8, color=(0.42, 0.34, 0.26)):
    """With pale ends."""
    m.rod(a, b, r, "plain", sides=sides, caps=False, color=color)
    a, b = np.array(a, float), np.array(b, float)
    along = (b - a) / np.linalg.norm(b - a) * 0.004
    for end, out in ((a, -along), (b, along)):
        m.rod(end, end + out, (r * 0.98, r * 0.98), "spruce", sides=sides)


@model(TOWN + "holzpolter.glb", tris=(1010, 450), seed=93)
def log_pile(m):
    """Spruces from the wood beside it, six metres long, waiting for a lorry."""
    spots = [(-1.35 + 0.5 * k, 0.24) for k in range(6)] + [(-1.1 + 0.5 * k, 0.66) for k in range(5)] + [(-0.85 + 0.5 * k, 1.08) for k in range(3)]
    for k, (z, y) in enumerate(spots):
        r, shift = m.rng.uniform(0.19, 0.25), m.rng.normal(0, 0.12)
        tone = m.rng.uniform(0.85, 1.15)
        log(m, (-3 + shift, y, z), (3 + shift, y + m.rng.normal(0, 0.01), z), r, 8, (0.42 * tone, 0.33 * tone, 0.25 * tone))


@model(TOWN + "baumstamm.glb", tris=(420, 170), seed=94)
def fallen_tree(m):
    """Fell years ago: ivy on its back, earth still between its roots."""
    path = [(-2.7, 0.34, 0.1), (-1.2, 0.27, -0.05), (0.8, 0.24, 0.05), (2.7, 0.20, -0.15)]
    limb(m, path, [0.36, 0.30, 0.25, 0.16], "furrowed", 10)
    with m.move((-2.75, 0.42, 0.1), turn=(0, 0, 90)):
        m.lathe([(0.30, -0.14), (0.46, 0.0), (0.36, 0.10), (0, 0.22)], "plain", sides=9, caps=False, color=(0.37, 0.29, 0.20))
    rng = np.random.default_rng(94)
    for k in range(12):
        a, long = k * 2.4, rng.uniform(0.35, 0.75)
        start = np.array((-2.85, 0.42 + 0.35 * math.sin(a), 0.1 + 0.35 * math.cos(a)))
        way = np.array((-rng.uniform(0.1, 0.5), math.sin(a + 0.3), math.cos(a + 0.3)))
        end = start + way * long + (0, rng.normal(0, 0.08), 0)
        if m.detail and k % 3:
            continue
        limb(m, [start, (start + end) / 2 + rng.normal(0, 0.07, 3), np.maximum(end, (-9, 0.02, -9))], [0.06, 0.04, 0.012], "furrowed", 4)
    for x, y, z in ((0.4, 0.9, 0.5), (1.5, 0.7, -0.6)):
        limb(m, [(x - 0.3, 0.3, 0), (x - 0.1, 0.6 * y, 0.4 * z), (x, y, z)], [0.07, 0.045, 0.015], "furrowed", 4)
    c = Crown(m, (0, 0.3, 0), (2.8, 0.5, 0.6), 94)
    for k in range(16):
        x = -2.3 + 4.6 * (k * 0.618034 % 1)
        size = rng.uniform(0.35, 0.6)
        c.add((x, 0.42 - 0.04 * x, rng.normal(0, 0.14)), (1, rng.normal(0, 0.2), rng.normal(0, 0.4)), (rng.normal(0, 0.3), 0.6, rng.choice((-1, 1)) * 0.8), size, size, "efeu", light=1.3)
    c.done(dark=0.75, below=0.1)


@model(TOWN + "baumstumpf.glb", tris=(230, 90), seed=95)
def stump(m):
    """Cut off at knee height, with roots, moss and mushrooms."""
    m.lathe([(0.46, 0), (0.33, 0.14), (0.29, 0.40)], "plain", sides=10, caps=False, color=(0.33, 0.27, 0.20))
    m.lathe([(0.29, 0.40), (0, 0.405)], "beech", sides=10, caps=False)
    for k in range(3 if m.detail else 5):
        a = k * 1.26 + 0.3
        m.rod((0.25 * math.cos(a), 0.14, 0.25 * math.sin(a)), (0.5 * math.cos(a + 0.2), -0.02, 0.5 * math.sin(a + 0.2)), (0.10, 0.03), "plain", sides=4, caps=False, color=(0.30, 0.27, 0.18))
    for x, z, h in ((0.44, -0.25, 0.10), (0.50, -0.12, 0.07), (0.38, -0.38, 0.08))[: 0 if m.detail else 3]:
        m.rod((x, 0, z), (x, h, z), 0.012, "plain", sides=4, caps=False, color=(0.85, 0.80, 0.68))
        m.lathe([(0.045, h - 0.005), (0.03, h + 0.025), (0, h + 0.035)], "plain", (x, 0, z), sides=6, caps=False, color=(0.55, 0.33, 0.18))


@model(TOWN + "koppelzaun.glb", tris=(130, 60), seed=96)
def paddock_fence(m):
    """Three metres along x: split rails on round posts."""
    for x in (-1.5, 0):
        m.rod((x, 0, 0), (x, 1.2, 0), 0.06, "grey_wood", sides=6)
    for y, sag in ((0.50, 0.02), (0.98, -0.03)):
        m.beam((-1.56, y, -0.07), (1.56, y + sag, -0.07), 0.045, 0.11, "grey_wood", skip="-z+z")


@model(TOWN + "windrad.glb", tris=(260, 200, 160), seed=98, dirt=0, reach=1)
def wind_turbine(m):
    """Its hub is 68 m up; the game turns what lies before z = -2.5."""
    white = dict(color=(0.86, 0.87, 0.87), shade=False)
    m.lathe([(2.1, 0), (1.7, 30), (1.2, 66.5)], "plain", sides=10, caps=False, **white)
    m.box((2.6, 2.8, 6.5), (0, 68, 0.9), "plain", **white)
    with m.named("Flugfeuer"):  # pilots see it from afar, and who walks home over the fields
        m.lathe([(0.8, 0), (0.8, 1.0), (0, 1.5)], "plain", (0, 69.3, 3.0), sides=7, caps=False, shade=False)
        m.lathe([(1.72, 0), (1.72, 0.8)], "plain", (0, 34, 0), sides=10, caps=False, shade=False)
    m.lathe([(1.25, 0), (1.1, 0.9), (0, 1.9)], "plain", (0, 68, -2.6), turn=(-90, 0, 0), sides=9, caps=False, **white)
    for k in range(3):
        with m.move((0, 68, -3.2), turn=(0, 0, 120 * k)):
            rings = [[(-w * 0.35, y, -d), (w * 0.65, y, -d * 0.3), (w * 0.65, y, d * 0.3), (-w * 0.35, y, d)] for y, w, d in ((0.8, 1.1, 0.45), (6, 2.9, 0.35), (18, 1.9, 0.22), (31, 0.5, 0.08))]
            m.loft(rings, "plain", **white)
