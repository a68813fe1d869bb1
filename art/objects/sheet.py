"""The shared sheet "dinge": strips of wood, metal, cloth ... in grey-white, tinted by vertex colours."""
import os
import numpy as np
from noise import cells, normals, rough, save, step
from stuff import CONTENT, MEAN, SHEET, STRIPS

OUT = os.path.join(CONTENT, "textures")


def border(h, w, seed, wide=3.0):
    """Worn long edges of a board: dark gap at the very rim, a bright line inside it. Returns height, brightness."""
    y = np.arange(h)[:, None] + np.zeros((1, w))
    ragged = (rough((1, w), seed, 0.8, 3) - 0.5) * 2.2
    d = np.minimum(y + ragged, h - 1 - y - ragged[:, ::-1])
    rim = step(d, 0, wide)
    chip = np.exp(-(((d - wide * 1.1) / (wide * 0.5)) ** 2))
    return rim, 0.50 + 0.50 * rim + 0.16 * chip * rough((h, w), seed + 1, 0.6, 4, stretch=(4, 1))


def wood(h, w, seed, coarse):
    """Sawn board with grain, fibres and now and then a knot."""
    rng = np.random.default_rng(seed)
    y, x = np.mgrid[0:h, 0:w].astype(float)
    wave = (rough((h, w), seed, 1.7, 1, 60, (5, 1)) - 0.5) * (34 if coarse else 22)
    knots, bend = np.zeros((h, w)), np.zeros((h, w))
    for _ in range(3 if coarse else 1):
        kx, ky, r = rng.uniform(0, w), rng.uniform(0.25, 0.75) * h, rng.uniform(3, 5.5)
        dx = (x - kx + w / 2) % w - w / 2
        d = np.hypot(dx / 1.7, y - ky)
        bend += np.sign(y - ky) * 8 * np.exp(-((d / (r * 2.4)) ** 2))
        knots = np.maximum(knots, np.exp(-((d / r) ** 4)))
    at = (y + wave - bend) / (11 if coarse else 8)
    year = rough((1, 256), seed + 7, 0.3, 1)[0]  # no two rings alike
    deep = np.interp(at % 256, np.arange(257), np.append(year, year[0]))
    saw = at % 1
    rings = (saw**2.2) * step(1 - saw, 0, 0.12) * (0.35 + 0.65 * deep)
    fibre = rough((h, w), seed + 2, 0.45, 5, stretch=(22, 1))
    split = step(rough((h, w), seed + 3, 0.8, 3, stretch=(28, 1)), 0.90 if coarse else 0.96, 0.99)
    blot = rough((h, w), seed + 4, 1.4, 1, 50, stretch=(3, 1))
    tone = 1.04 - 0.25 * rings - (0.26 if coarse else 0.14) * (1 - fibre) - 0.34 * split - 0.34 * knots - 0.14 * blot
    return -1.0 * rings + 1.6 * fibre - 3.0 * split - 0.6 * knots, tone


def strip(name, h, w, seed):
    """Height (pixels) and brightness of one strip."""
    kind = name.rstrip("0123456789")
    if kind in ("plank", "board"):
        height, tone = wood(h, w, seed, kind == "plank")
        rim, edge = border(h, w, seed + 9, 3.2 if kind == "plank" else 2.2)
        return height + 4 * rim, tone * edge
    y, x = np.mgrid[0:h, 0:w].astype(float)
    if name == "end":
        period = 128
        cx = (x % period) - period / 2
        r = np.hypot(cx * 0.8, y - h * 0.95) + 5 * (rough((h, w), seed, 1.6, 2) - 0.5)
        rings = 0.5 + 0.5 * np.sin(r * 0.85)
        crack = step(rough((h, w), seed + 1, 0.9, 4), 0.93, 0.99)
        return -rings - 3 * crack, 0.93 - 0.2 * rings - 0.4 * crack - 0.12 * rough((h, w), seed + 2, 0.4, 8)
    if name == "metal":
        brush = rough((h, w), seed, 0.25, 6, stretch=(20, 1))
        blot = rough((h, w), seed + 1, 1.3, 1, 60)
        scratch = step(rough((h, w), seed + 2, 0.5, 6, stretch=(12, 1)), 0.93, 0.99) * step(
            rough((h, w), seed + 4, 1.2, 2), 0.45, 0.7
        )
        return -0.5 * brush - scratch, 0.86 - 0.10 * brush - 0.16 * blot + 0.26 * scratch
    if name == "paint":
        blot = rough((h, w), seed, 1.5, 1, 40)
        grain = rough((h, w), seed + 1, 0.2, 30)
        nick = step(rough((h, w), seed + 2, 0.9, 8), 0.955, 0.985)
        return 0.5 * grain - 1.4 * nick, 0.95 - 0.07 * blot - 0.05 * grain - 0.22 * nick
    if name == "cloth":
        a, b = np.sin(x * np.pi / 2), np.sin(y * np.pi / 2)
        over = np.where((x // 2 + y // 2) % 2 == 0, a**2, b**2)
        fold = rough((h, w), seed, 1.8, 1, 20)
        return 1.2 * over + 5 * fold, 0.80 + 0.13 * over - 0.16 * fold + 0.07 * rough(
            (h, w), seed + 1, 0.4, 10, stretch=(10, 1)
        )
    if name == "leather":
        a, b, _ = cells((h, w), 2600, seed)
        crease = step(b - a, 0, 1.8)
        wear = rough((h, w), seed + 1, 1.4, 1, 40)
        return 1.2 * crease, 0.74 + 0.18 * crease - 0.20 * wear
    if name in ("straw", "fur"):
        long = 24 if name == "straw" else 9
        hair = rough((h, w), seed, 0.15, 7, stretch=(long, 1))
        tuft = rough((h, w), seed + 1, 1.3, 3, 60, stretch=(3, 1))
        if name == "fur":
            return 1.2 * hair + 2 * tuft, 0.97 - 0.13 * (1 - hair) - 0.13 * (1 - tuft)
        return 3.5 * hair + 3 * tuft, 0.45 + 0.42 * hair + 0.18 * tuft
    if name == "stone":
        lump = rough((h, w), seed, 1.2, 2)
        pit = step(rough((h, w), seed + 1, 0.7, 14), 0.85, 0.97)
        return 7 * lump - 2 * pit, 0.72 + 0.25 * lump - 0.20 * pit + 0.06 * rough((h, w), seed + 2, 0.1, 40)
    if name == "rope":
        twist = (x * 0.5 + y * 0.5 * 1.0) % 8 / 8
        strand = np.sin(twist * np.pi) ** 0.7
        return 4 * strand, 0.45 + 0.5 * strand - 0.12 * rough((h, w), seed, 0.2, 20)
    return np.zeros((h, w)), np.full((h, w), 0.9)


def main():
    os.makedirs(OUT, exist_ok=True)
    tones, bumps = [], []
    for k, (name, h) in enumerate(STRIPS):
        height, tone = strip(name, h, SHEET, 100 + 17 * k)
        for _ in range(4):  # one mean for all: strips that run together far away keep their colour
            tone = tone * (MEAN / tone.mean())
            tone = np.where(tone > 0.9, 0.9 + 0.1 * np.tanh((tone - 0.9) / 0.1), np.maximum(tone, 0.18))
        tones.append(tone)
        bumps.append(normals(height, 0.55 if name != "plain" else 0))
    tone = np.concatenate(tones)
    save(os.path.join(OUT, "dinge.jpg"), tone, quality=90)
    save(os.path.join(OUT, "dinge_n.jpg"), np.concatenate(bumps), quality=88)
    print(
        "sheet: mean",
        tone.mean().round(3),
        [f"{n}:{os.path.getsize(os.path.join(OUT, n)) // 1024} KB" for n in ("dinge.jpg", "dinge_n.jpg")],
    )


if __name__ == "__main__":
    main()
