"""The street cats. Bones move them; the game makes them walk."""
import numpy as np

from flesh import Skin
from kit import model

FOLDER = "objects/Tiere/"
BLACK, WHITE, PINK = (0.05, 0.05, 0.06), (0.93, 0.92, 0.90), (0.95, 0.60, 0.65)
SHOULDER, HIP = 0.125, -0.145
TAIL_END = -0.528


def legs():
    """name, side, then the joints from the top to the toes."""
    for side, letter in ((-1, "L"), (1, "R")):
        z = 0.042 * side
        yield "V" + letter, side, [(SHOULDER, 0.235, z), (0.105, 0.15, z), (0.125, 0.055, z), (0.15, 0.016, z)]
        yield "H" + letter, side, [(HIP, 0.235, z), (-0.105, 0.145, z * 1.1), (-0.185, 0.075, z), (-0.145, 0.016, z)]


def body(coat, ears):
    """Built looking along +x."""
    s = Skin(0.0075)
    s.limb([(-0.17, 0.262, 0), (-0.02, 0.248, 0), (0.14, 0.256, 0)], [0.066, 0.078, 0.070], coat, flat=0.82)
    s.limb([(0.13, 0.27, 0), (0.205, 0.325, 0)], [0.062, 0.048], coat, 0.04, flat=0.88)
    s.ball((0.232, 0.354, 0), 0.056, coat, 0.02)
    for z in (-1, 1):
        s.ball((0.246, 0.338, 0.026 * z), 0.030, coat, 0.02)  # cheeks
        s.ball((0.281, 0.332, 0.010 * z), 0.0175, WHITE, 0.012)  # muzzle
        s.limb([(0.222, 0.385, 0.030 * z), (0.218, 0.432, 0.043 * z)], [0.025, 0.004], ears[z > 0], 0.008)
    for name, side, (hip, knee, ankle, toes) in legs():
        thick = [0.052, 0.036, 0.0185] if name[0] == "H" else [0.042, 0.027, 0.0185]
        s.limb([hip, knee, ankle], thick, coat, 0.028)
        heel = (ankle[0] + 0.004, 0.022, ankle[2])
        s.limb([ankle, heel if name[0] == "V" else toes], [0.0175, 0.0165], WHITE, 0.012)
        s.limb([(toes[0] - 0.022, 0.019, toes[2]), toes], [0.0185, 0.0175], WHITE, 0.012, flat=1.1)
    return s


def markings(spots, tip):
    """White below; Duzide is white with black spots. tip: of the tail, its colour, how long it is and how far it fades."""

    def paint(p, n, tone):
        tone = tone.copy()
        torso = (np.abs(p[:, 0]) < 0.2) & (p[:, 1] > 0.13)
        below = np.clip((-n[:, 1] - 0.45) / 0.3, 0, 1) * torso
        chest = np.clip((n[:, 0] - 0.35) / 0.3, 0, 1) * (p[:, 0] > 0.12) * (p[:, 1] < 0.31) * (p[:, 1] > 0.16)
        pale = np.maximum(below, chest)[:, None]
        tone = tone * (1 - pale) + np.array(WHITE) * pale
        for at, size in spots:
            away = np.linalg.norm((p - at) / size, axis=1) + 0.10 * np.sin(70 * p[:, 0] + 40 * p[:, 1])
            dark = np.clip((1.08 - away) / 0.16, 0, 1)[:, None]
            tone = tone * (1 - dark) + np.array(BLACK) * dark
        color, long, fades = tip
        away = np.clip((p[:, 0] - TAIL_END - long) / fades, 0, 1)[:, None]
        away = away * away * (3 - 2 * away)
        return tone * away + np.array(color) * (1 - away)

    return paint


def drawing(m, skin, side, box, ink):
    """Finer skin over a flank, where markings need sharp edges. ink: how dark it is at metres from the box's middle."""
    (x0, y0), (wide, high) = box
    n = 1 if m.detail else 2
    columns, rows = int(wide / 0.0105) * n, int(high / 0.0105) * n
    u, v = (a.ravel() for a in np.meshgrid(np.linspace(-0.5, 0.5, columns + 1), np.linspace(0.5, -0.5, rows + 1)))
    x, y = x0 + wide * u, y0 + high * v
    inner, outer = np.zeros(len(x)), np.full(len(x), 0.15)
    at = lambda z: np.stack([x, y, z * side], 1)
    for _ in range(24):  # where the skin is
        z = (inner + outer) / 2
        inside = skin.distance(at(z))[0] < 0
        inner, outer = np.where(inside, z, inner), np.where(inside, outer, z)
    p, e = at(outer), 0.004
    normal = [skin.distance(p + axis * e)[0] - skin.distance(p - axis * e)[0] for axis in np.eye(3)]
    normal = np.stack(normal, 1) / np.linalg.norm(normal, axis=0)[:, None]
    dark = np.clip(ink(wide * u, high * v), 0, 1)[:, None]
    faces = []
    for k in range(rows * (columns + 1)):
        quad = [k, k + columns + 1, k + columns + 2, k + 1][::side]
        if k % (columns + 1) < columns and dark[quad].max() > 0:
            faces.append(quad)
    colors = np.array(WHITE) * (1 - dark) + np.array(BLACK) * dark
    m.add(p + normal * 0.002, faces, "plain", colors=colors, normals=normal, shade=False)


def blot(x, y):
    a = np.arctan2(y, x)
    return (0.036 * (1 + 0.12 * np.sin(3 * a + 0.7) + 0.07 * np.sin(5 * a + 2)) - np.hypot(x, y)) / 0.006


def letter(x, y):
    """A "W", as cats have it now and then."""
    corners = np.array([(-0.088, 0.034), (-0.040, -0.034), (0.002, 0.014), (0.044, -0.034), (0.088, 0.034)])
    corners[:, 0] += corners[:, 1] * 0.25
    at, near = np.stack([x, y], 1), np.full(len(x), 1.0)
    for a, b in zip(corners, corners[1:]):
        t = np.clip((at - a) @ (b - a) / ((b - a) @ (b - a)), 0, 1)
        near = np.minimum(near, np.linalg.norm(at - a - t[:, None] * (b - a), axis=1))
    return (0.0135 - near + 0.0012 * np.sin(170 * x + 60 * y)) / 0.005


def cat(m, coat, ears, tip, spots=(), is_marked=False):
    with m.move(turn=(0, 90, 0)):
        m.bone("Becken", (HIP, 0.26, 0), (-0.03, 0.25, 0), 0.075)
        m.bone("Brust", (-0.02, 0.25, 0), (0.13, 0.26, 0), 0.075, "Becken")
        m.bone("Hals", (0.14, 0.275, 0), (0.20, 0.32, 0), 0.055, "Brust")
        m.bone("Kopf", (0.205, 0.33, 0), (0.26, 0.35, 0), 0.055, "Hals")
        for name, _, (hip, knee, ankle, toes) in legs():
            first = "Brust" if name[0] == "V" else "Becken"
            m.bone("Bein_" + name, hip, knee, 0.040, first)
            m.bone("Unterbein_" + name, knee, ankle, 0.024, "Bein_" + name)
            m.bone("Pfote_" + name, ankle, toes, 0.020, "Unterbein_" + name)
        tail = [(-0.215 - 0.075 * i, 0.285 + 0.004 * i, 0) for i in range(5)]
        for i in range(4):
            m.bone(f"Schwanz_{i + 1}", tail[i], tail[i + 1], 0.022, f"Schwanz_{i}" if i else "Becken")

        skin = body(coat, ears)
        skin.limb([(-0.17, 0.275, 0), *tail], [0.034, 0.024, 0.0215, 0.0205, 0.0195, 0.013], coat, 0.02)
        skin.put(m, (2700, 700), paint=markings(spots, tip))
        if is_marked:
            drawing(m, skin, 1, ((-0.012, 0.252), (0.21, 0.10)), letter)
            drawing(m, skin, -1, ((-0.015, 0.262), (0.09, 0.088)), blot)
        if m.detail:
            return
        m.lathe(
            [(0, 0), (0.0065, 0.002), (0, 0.005)], "plain", (0.2965, 0.341, 0), turn=(0, 0, -80), sides=7, color=PINK
        )
        for z in (-1, 1):
            eye = dict(at=(0.2755, 0.363, 0.0275 * z), turn=(62 * z, 0, -52), shade=False)
            with m.named("Katzenauge"):
                m.lathe([(0.0125, 0), (0.009, 0.004), (0, 0.006)], "plain", sides=10, color=(1, 1, 1), **eye)
            m.lathe([(0.0034, 0.0045), (0, 0.0072)], "plain", sides=6, color=(0.02, 0.02, 0.02), **eye)


@model(FOLDER + "katze.glb", tris=(2900, 760), seed=1, reach=0.1)
def black_cat(m):
    cat(m, BLACK, (BLACK, BLACK), (WHITE, 0.036, 0.008))


@model(FOLDER + "duzide.glb", tris=(4700, 1200), seed=2, reach=0.1)
def duzide(m):
    spots = [((0.222, 0.405, 0.012), (0.05, 0.035, 0.035))]
    cat(m, WHITE, (WHITE, BLACK), (BLACK, 0.05, 0.09), spots, is_marked=True)
