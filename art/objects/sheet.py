"""The shared sheet "dinge": strips of wood, metal, cloth ... in grey-white, tinted by vertex colours."""
import os
import numpy as np
from noise import blur, cells, hollow, level, normals, rough, save, step
from stuff import CONTENT, MEAN, SHEET, STRIPS

OUT = os.path.join(CONTENT, "textures")


def border(h, w, seed, wide=3.0):
    """Worn long edges of a board: dark gap at the very rim, a bright line inside it. Returns height, brightness."""
    y = np.arange(h)[:, None] + np.zeros((1, w))
    ragged = (rough((1, w), seed, .8, 3) - .5) * 2.2
    d = np.minimum(y + ragged, h - 1 - y - ragged[:, ::-1])
    rim = step(d, 0, wide)
    chip = np.exp(-((d - wide * 1.1) / (wide * .5)) ** 2)
    return rim, .50 + .50 * rim + .16 * chip * rough((h, w), seed + 1, .6, 4, stretch=(4, 1))


def wood(h, w, seed, coarse):
    """Sawn board with grain, fibres and now and then a knot."""
    rng = np.random.default_rng(seed)
    y, x = np.mgrid[0:h, 0:w].astype(float)
    wave = (rough((h, w), seed, 1.7, 1, 60, (5, 1)) - .5) * (34 if coarse else 22)
    knots, bend = np.zeros((h, w)), np.zeros((h, w))
    for _ in range(3 if coarse else 1):
        kx, ky, r = rng.uniform(0, w), rng.uniform(.25, .75) * h, rng.uniform(3, 5.5)
        dx = (x - kx + w / 2) % w - w / 2
        d = np.hypot(dx / 1.7, y - ky)
        bend += np.sign(y - ky) * 8 * np.exp(-(d / (r * 2.4)) ** 2)
        knots = np.maximum(knots, np.exp(-(d / r) ** 4))
    at = (y + wave - bend) / (11 if coarse else 8)
    year = rough((1, 256), seed + 7, .3, 1)[0]                       # no two rings alike
    deep = np.interp(at % 256, np.arange(257), np.append(year, year[0]))
    saw = at % 1
    rings = (saw ** 2.2) * step(1 - saw, 0, .12) * (.35 + .65 * deep)
    fibre = rough((h, w), seed + 2, .45, 5, stretch=(22, 1))
    split = step(rough((h, w), seed + 3, .8, 3, stretch=(28, 1)), .90 if coarse else .96, .99)
    blot = rough((h, w), seed + 4, 1.4, 1, 50, stretch=(3, 1))
    tone = 1.04 - .25 * rings - (.26 if coarse else .14) * (1 - fibre) - .34 * split - .34 * knots - .14 * blot
    return -1.0 * rings + 1.6 * fibre - 3.0 * split - .6 * knots, tone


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
        r = np.hypot(cx * .8, y - h * .95) + 5 * (rough((h, w), seed, 1.6, 2) - .5)
        rings = .5 + .5 * np.sin(r * .85)
        crack = step(rough((h, w), seed + 1, .9, 4), .93, .99)
        return -rings - 3 * crack, .93 - .2 * rings - .4 * crack - .12 * rough((h, w), seed + 2, .4, 8)
    if name == "metal":
        brush = rough((h, w), seed, .25, 6, stretch=(20, 1))
        blot = rough((h, w), seed + 1, 1.3, 1, 60)
        scratch = step(rough((h, w), seed + 2, .5, 6, stretch=(12, 1)), .93, .99) * step(rough((h, w), seed + 4, 1.2, 2), .45, .7)
        return -.5 * brush - scratch, .86 - .10 * brush - .16 * blot + .26 * scratch
    if name == "paint":
        blot = rough((h, w), seed, 1.5, 1, 40)
        grain = rough((h, w), seed + 1, .2, 30)
        nick = step(rough((h, w), seed + 2, .9, 8), .955, .985)
        return .5 * grain - 1.4 * nick, .95 - .07 * blot - .05 * grain - .22 * nick
    if name == "cloth":
        a, b = np.sin(x * np.pi / 2), np.sin(y * np.pi / 2)
        over = np.where((x // 2 + y // 2) % 2 == 0, a ** 2, b ** 2)
        fold = rough((h, w), seed, 1.8, 1, 20)
        return 1.2 * over + 5 * fold, .80 + .13 * over - .16 * fold + .07 * rough((h, w), seed + 1, .4, 10, stretch=(10, 1))
    if name == "leather":
        a, b, _ = cells((h, w), 2600, seed)
        crease = step(b - a, 0, 1.8)
        wear = rough((h, w), seed + 1, 1.4, 1, 40)
        return 1.2 * crease, .74 + .18 * crease - .20 * wear
    if name in ("straw", "fur"):
        long = 24 if name == "straw" else 9
        hair = rough((h, w), seed, .15, 7, stretch=(long, 1))
        tuft = rough((h, w), seed + 1, 1.3, 3, 60, stretch=(3, 1))
        if name == "fur":
            return 1.2 * hair + 2 * tuft, .97 - .13 * (1 - hair) - .13 * (1 - tuft)
        return 3.5 * hair + 3 * tuft, .45 + .42 * hair + .18 * tuft
    if name == "stone":
        lump = rough((h, w), seed, 1.2, 2)
        pit = step(rough((h, w), seed + 1, .7, 14), .85, .97)
        return 7 * lump - 2 * pit, .72 + .25 * lump - .20 * pit + .06 * rough((h, w), seed + 2, .1, 40)
    if name == "rope":
        twist = (x * .5 + y * .5 * 1.0) % 8 / 8
        strand = np.sin(twist * np.pi) ** .7
        return 4 * strand, .45 + .5 * strand - .12 * rough((h, w), seed, .2, 20)
    return np.zeros((h, w)), np.full((h, w), .9)


def main():
    os.makedirs(OUT, exist_ok=True)
    tones, bumps = [], []
    for k, (name, h) in enumerate(STRIPS):
        height, tone = strip(name, h, SHEET, 100 + 17 * k)
        for _ in range(4):                               # one mean for all: strips that run together far away keep their colour
            tone = tone * (MEAN / tone.mean())
            tone = np.where(tone > .9, .9 + .1 * np.tanh((tone - .9) / .1), np.maximum(tone, .18))
        tones.append(tone)
        bumps.append(normals(height, .55 if name != "plain" else 0))
    tone = np.concatenate(tones)
    save(os.path.join(OUT, "dinge.jpg"), tone, quality=90)
    save(os.path.join(OUT, "dinge_n.jpg"), np.concatenate(bumps), quality=88)
    print("sheet: mean", tone.mean().round(3), [f"{n}:{os.path.getsize(os.path.join(OUT, n)) // 1024} KB" for n in ("dinge.jpg", "dinge_n.jpg")])


if __name__ == "__main__":
    main()
