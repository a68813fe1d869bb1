"""Cut-out pictures of twigs ("laub.png") and bark ("rinde.jpg"). Leaves are drawn four times too large, from the back to the front."""
import math
import os
import subprocess

import numpy as np
from PIL import Image, ImageDraw
from scipy import ndimage

from noise import blur, cells, color, level, normals, rough, save, step
from stuff import CONTENT

OUT = os.path.join(CONTENT, "textures")
SIZE, CELL, FINE = (1536, 1024), 256, 4
# name: column, row, width and height in cells
CELLS = {
    "linde": (0, 0, 1, 1),
    "linde2": (1, 0, 1, 1),
    "birke": (2, 0, 1, 1),
    "birke2": (3, 0, 1, 1),
    "eiche": (0, 1, 1, 1),
    "hecke": (1, 1, 1, 1),
    "fichte": (2, 1, 2, 1),
    "hasel": (0, 2, 1, 1),
    "flieder": (1, 2, 1, 1),
    "fichte_ast": (2, 2, 2, 1),
    "kiefer": (0, 3, 1, 1),
    "efeu": (1, 3, 1, 1),
    "wand": (2, 3, 1, 1),
    "thuja": (3, 3, 1, 1),
    "apfel": (4, 0, 1, 1),
    "apfel2": (5, 0, 1, 1),
    "rose": (4, 1, 1, 1),
    "rhodo": (5, 1, 1, 1),
    "hasel2": (4, 2, 1, 1),
    "eiche2": (5, 2, 1, 1),
    "buche": (4, 3, 1, 1),
    "flieder2": (5, 3, 1, 1),
}


def mix(a, b, t):
    return tuple(x + (y - x) * t for x, y in zip(a, b))


def shade(c, k):
    return tuple(int(max(0, min(255, 255 * x * k))) for x in c) + (255,)


class Sprig:
    def __init__(self, w, h, seed):
        self.w, self.h = w * CELL * FINE, h * CELL * FINE
        self.rng = np.random.default_rng(seed)
        self.img = Image.new("RGBA", (self.w, self.h), (0, 0, 0, 0))
        self.draw = ImageDraw.Draw(self.img)

    def leaf(self, x, y, angle, long, wide, tone, light, shape=1.0, lobes=0, fold=0.14):
        """One leaf from its stalk: two halves, one lighter. shape below 1: broadest near the stalk."""
        ca, sa = math.cos(angle), math.sin(angle)
        t = np.linspace(0, 1, 9 if not lobes else 22)
        half = np.sin(np.pi * t**shape) ** 0.8 * wide / 2
        if lobes:
            half = half * (0.72 + 0.38 * np.abs(np.sin(np.pi * t * lobes)))
        for side, k in ((1, 1 + fold), (-1, 1 - fold)):
            pts = [(x + ca * long * a - sa * side * b, y + sa * long * a + ca * side * b) for a, b in zip(t, half)]
            self.draw.polygon([(x, y)] + pts + [(x + ca * long, y + sa * long)], fill=shade(tone, light * k))

    def twig(self, pts, wide, tone, light=1.0):
        self.draw.line([tuple(p) for p in pts], fill=shade(tone, light), width=max(int(wide), 1), joint="curve")

    def cell(self, fill=True):
        """Scaled down; the colour runs on under the transparent parts, or leaves get dark rims."""
        if fill:  # no texel wasted on empty borders
            self.img = self.img.resize((self.w, self.h), Image.BILINEAR, self.img.getbbox())
        a = np.asarray(self.img, float) / 255
        rgb, al = a[..., :3] * a[..., 3:], a[..., 3]
        k = FINE
        rgb = rgb.reshape(self.h // k, k, self.w // k, k, 3).mean((1, 3))
        al = al.reshape(self.h // k, k, self.w // k, k).mean((1, 3))
        rgb = rgb / np.maximum(al, 1e-3)[..., None]
        near = ndimage.distance_transform_edt(al < 0.25, return_distances=False, return_indices=True)
        rgb = np.where(al[..., None] < 0.25, rgb[near[0], near[1]], rgb)
        return np.dstack([rgb, al])


def cluster(
    seed,
    tone,
    long,
    wide,
    count,
    shape=0.8,
    lobes=0,
    droop=0.0,
    reach=0.47,
    warm=(0.60, 0.62, 0.25),
    twig=(0.30, 0.24, 0.17),
    round_=1.0,
    bloom=None,
    petals=None,
):
    """A twig end seen from outside: a loose cloud of leaves with a ragged rim."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    c = W / 2
    tips = []
    for k in range(9):  # twigs from the middle outwards
        a = k * 2 * math.pi / 9 + rng.uniform(-0.3, 0.3)
        r = W * reach * rng.uniform(0.55, 0.78)
        end = (c + math.cos(a) * r, c + math.sin(a) * r * round_ + droop * r * 0.3)
        bend = (c + math.cos(a + 0.3) * r * 0.5, c + math.sin(a + 0.3) * r * 0.5 * round_)
        s.twig([(c, c), bend, end], 7, twig, 0.8)
        tips.append((a, r))
    for k in range(count):
        depth = k / count  # back leaves first, darker
        a = rng.uniform(0, 2 * math.pi)
        lobe = 0.80 + 0.20 * math.cos(5 * a + seed) * math.sin(3 * a + seed * 2)
        r = W * reach * lobe * math.sqrt(rng.uniform(0, 1)) * 0.94
        x, y = c + math.cos(a) * r, c + math.sin(a) * r * round_
        turn = a + rng.normal(0, 0.7) if droop == 0 else math.pi / 2 + rng.normal(0, 0.55)
        light = (0.50 + 0.55 * depth) * rng.uniform(0.84, 1.14)
        leaf = mix(tone, warm, max(0, rng.normal(0.10, 0.16)))
        size = rng.uniform(0.75, 1.15)
        s.leaf(
            x - math.cos(turn) * long / 2,
            y - math.sin(turn) * long / 2,
            turn,
            long * size,
            wide * size,
            leaf,
            light,
            shape,
            lobes,
        )
    if bloom:  # in spikes, as lilac has them
        for _ in range(14):
            a, r = rng.uniform(0, 2 * math.pi), W * reach * 0.8 * math.sqrt(rng.uniform())
            x, y = c + math.cos(a) * r, c + math.sin(a) * r
            for _ in range(60):
                t = rng.uniform()
                px, py = x + rng.normal(0, 15 * (1 - t * 0.7)), y - t * 80
                s.draw.ellipse([px - 7, py - 7, px + 7, py + 7], fill=shade(bloom, rng.uniform(0.75, 1.15)))
    if petals:  # single blossoms with a yellow middle: colour, number, radius
        tone, count, size = petals
        for _ in range(count):
            a, r = rng.uniform(0, 2 * math.pi), W * reach * 0.88 * math.sqrt(rng.uniform())
            x, y, turn = c + math.cos(a) * r, c + math.sin(a) * r, rng.uniform(0, 6)
            light, own = rng.uniform(0.82, 1.12), size * rng.uniform(0.75, 1.15)
            for k in range(5):
                px, py = x + math.cos(turn + k * 1.257) * own * 0.6, y + math.sin(turn + k * 1.257) * own * 0.6
                s.draw.ellipse([px - own * 0.55, py - own * 0.55, px + own * 0.55, py + own * 0.55], fill=shade(tone, light * rng.uniform(0.92, 1.06)))
            s.draw.ellipse([x - own * 0.3, y - own * 0.3, x + own * 0.3, y + own * 0.3], fill=shade((0.86, 0.70, 0.30), light))
    return s.cell()


def hanging(seed, tone):
    """Birch: thin twigs that hang from a bough, small leaves along them, air between."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    for layer in range(3):
        for k in range(11):
            side = (k + rng.uniform(0.2, 0.8)) / 11 * 2 - 1
            x, mid = W * (0.5 + 0.42 * side), math.sqrt(1 - side * side)
            top = W * (0.34 - 0.28 * mid + rng.uniform(0, 0.22))
            long = W * (0.20 + 0.50 * mid) * rng.uniform(0.55, 1.05)
            sway = rng.normal(0, 90) + 60 * side
            at = lambda t: (x + sway * t * t + 12 * math.sin(t * 7 + k), min(top + long * t, W * 0.98))
            s.twig([at(t) for t in np.linspace(0, 1, 8)], 4, (0.34, 0.24, 0.18), 0.7)
            n = int(long / 26)
            for i in range(n):
                px, py = at((i + rng.uniform(0.2, 0.8)) / n)
                for turn in (-1, 1):
                    a = math.pi / 2 + turn * rng.uniform(0.3, 1.5)
                    size = rng.uniform(0.75, 1.2)
                    s.leaf(
                        px + rng.normal(0, 14),
                        py,
                        a,
                        44 * size,
                        31 * size,
                        mix(tone, (0.66, 0.66, 0.22), max(0, rng.normal(0.06, 0.14))),
                        (0.55 + 0.24 * layer) * rng.uniform(0.82, 1.15),
                        0.62,
                    )
    return s.cell()


def needles(s, x, y, angle, long, tone, light, spread=0.95, needle=30, wide=5):
    """A twig with needles on both sides."""
    rng = s.rng
    ca, sa = math.cos(angle), math.sin(angle)
    s.twig([(x, y), (x + ca * long, y + sa * long)], 6, (0.33, 0.24, 0.16), 0.7)
    n = max(int(long / 6), 2)
    for i in range(n):
        t = i / (n - 1)
        px, py = x + ca * long * t, y + sa * long * t
        for side in (-1, 1):
            a = angle + side * spread * rng.uniform(0.6, 1.1) * (1 - 0.45 * t)
            k = needle * rng.uniform(0.7, 1.1) * (1 - 0.3 * t)
            c = mix(tone, (0.46, 0.58, 0.26), max(0, t - 0.70) * 1.6)
            s.draw.line(
                [(px, py), (px + math.cos(a) * k, py + math.sin(a) * k)],
                fill=shade(c, light * rng.uniform(0.8, 1.2)),
                width=wide,
            )


def frond(seed, tone):
    """Spruce branch from above: stem along the picture, twigs that fork, tip at the right."""
    s = Sprig(2, 1, seed)
    rng, W, H = s.rng, s.w, s.h
    for layer in range(2):
        light = 0.58 + 0.36 * layer
        for k in range(24):
            t = (k + 0.5 * layer) / 24
            x, side = W * (0.02 + 0.88 * t), 1 if k % 2 else -1
            reach = H * 0.47 * math.sin(math.pi * min(t * 0.78 + 0.24, 1)) ** 0.7 * rng.uniform(0.62, 1.05)
            a = side * rng.uniform(0.70, 1.05)
            needles(s, x, H / 2, a, reach, tone, light, needle=46, wide=8)
            for j in range(3):
                u = 0.2 + 0.24 * j
                for turn in (-1, 1):
                    needles(s, x + math.cos(a) * reach * u, H / 2 + math.sin(a) * reach * u, a + turn * 0.6, reach * 0.30 * (1.1 - u), tone, light * 1.06, needle=34, wide=7)
    needles(s, 0, H / 2, 0, W * 0.97, tone, 1.0, needle=44, wide=8)
    return s.cell()


def skirt(seed, tone):
    """A row of hanging spruce branches that tiles sideways: full at the top, ragged below."""
    s = Sprig(2, 1, seed)
    rng, W, H = s.rng, s.w, s.h
    for layer in range(4):
        for k in range(13):
            x = (k + 0.5 * (layer % 2)) * W / 13 + rng.normal(0, 18)
            long = H * (0.62 + 0.12 * layer) * rng.uniform(0.72, 1.0) * (1.12 - 0.10 * layer)
            light = 0.52 + 0.16 * layer
            for shift in (-W, 0, W):
                if not -200 < x + shift < W + 200:
                    continue
                state = rng.bit_generator.state
                needles(s, x + shift, -20, math.pi / 2 + 0.05 * math.sin(k * 2.1), long, tone, light, needle=52, wide=7)
                for j in range(5):
                    t = 0.15 + j * 0.17
                    for side in (-1, 1):
                        needles(
                            s,
                            x + shift,
                            long * t,
                            math.pi / 2 + side * 0.62,
                            long * 0.30 * (1 - t * 0.6),
                            tone,
                            light * 1.04,
                            needle=38,
                            wide=6,
                        )
                if shift != W:
                    rng.bit_generator.state = state
    return s.cell(False)


def tuft(seed, tone):
    """Pine: bunches of long needles."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    for k in range(70):
        a, r = rng.uniform(0, 2 * math.pi), W * 0.36 * math.sqrt(rng.uniform())
        x, y = W / 2 + math.cos(a) * r, W / 2 + math.sin(a) * r
        light = 0.55 + 0.5 * k / 70
        for _ in range(46):
            b = a + rng.normal(0, 0.95)
            n = rng.uniform(60, 110)
            s.draw.line(
                [(x, y), (x + math.cos(b) * n, y + math.sin(b) * n)],
                fill=shade(mix(tone, (0.55, 0.62, 0.30), rng.uniform(0, 0.35)), light * rng.uniform(0.8, 1.2)),
                width=6,
            )
    return s.cell()


def wall(seed, tone):
    """A clipped hedge seen straight on: no gaps, tiles on all sides."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    s.draw.rectangle([0, 0, W, W], fill=shade(tone, 0.30))
    for k in range(2600):
        light = (0.42 + 0.62 * k / 2600) * rng.uniform(0.8, 1.18)
        x, y, a, size = rng.uniform(0, W), rng.uniform(0, W), rng.uniform(0, 2 * math.pi), rng.uniform(0.75, 1.2)
        leaf = mix(tone, (0.60, 0.64, 0.24), max(0, rng.normal(0.06, 0.14)))
        for dx in (-W, 0, W):
            for dy in (-W, 0, W):
                if -60 < x + dx < W + 60 and -60 < y + dy < W + 60:
                    s.leaf(x + dx, y + dy, a, 46 * size, 34 * size, leaf, light, 0.8)
    return s.cell(False)


def bare(seed, tone, hangs=False):
    """The same end of a bough in winter: twigs that fork, the finer the further out."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w

    def grow(x, y, angle, long, wide, light):
        pts = [(x, y)]
        for _ in range(4):
            angle += rng.normal(0, 0.13) + (0.22 * math.cos(angle) if hangs else 0)  # towards the ground
            x, y = x + math.cos(angle) * long / 4, y + math.sin(angle) * long / 4
            pts.append((x, y))
        s.twig(pts, wide, tone, light * rng.uniform(0.85, 1.15))
        if long < W * 0.045:
            return
        for side in (-1, 1):
            at = pts[int(rng.integers(2, 4))]
            grow(*at, angle + side * rng.uniform(0.35, 0.8), long * rng.uniform(0.55, 0.75), max(wide * 0.72, 6), light * 1.05)
        grow(x, y, angle + rng.normal(0, 0.2), long * rng.uniform(0.6, 0.78), max(wide * 0.75, 6), light * 1.05)

    for k in range(9 if hangs else 8):
        if hangs:
            grow(W * (0.12 + 0.095 * k), W * rng.uniform(0.05, 0.3), math.pi / 2 + rng.normal(0, 0.25), W * 0.2, 10, 0.85)
        else:
            a = k * math.pi / 4 + rng.uniform(-0.3, 0.3)
            grow(W / 2, W / 2, a, W * rng.uniform(0.14, 0.19), 17, 0.8)
    return s.cell()


def thicket(seed, tone):
    """What is seen of boughs in the middle of a bare crown. Tiles on all sides."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    for k in range(70):
        x, y, a = rng.uniform(0, W), rng.uniform(0, W), -math.pi / 2 + rng.normal(0, 0.6)
        long, bend = W * rng.uniform(0.15, 0.4), rng.normal(0, 0.3)
        pts = [(x + math.cos(a + bend * t) * long * t, y + math.sin(a + bend * t) * long * t) for t in np.linspace(0, 1, 5)]
        wide, light = rng.uniform(6, 14), rng.uniform(0.6, 0.95)
        for dx in (-W, 0, W):
            for dy in (-W, 0, W):
                s.twig([(px + dx, py + dy) for px, py in pts], wide, tone, light)
    return s.cell(False)


def bark():
    """Four kinds side by side, each 128 wide, tiling upwards: furrowed, birch, scaly spruce, smooth beech."""
    h, w = 512, 128
    y, x = np.mgrid[0:h, 0:w].astype(float)
    out, bump = [], []
    furrow = rough((h, w), 3, 0.9, 2, stretch=(1, 5))
    a, b, _ = cells((h, w), 60, 4)
    ridge = level(furrow * 0.8 + 0.2 * rough((h, w), 5, 0.5, 6, stretch=(1, 3)))
    out.append(color(ridge, (0, (0.16, 0.13, 0.10)), (0.45, (0.34, 0.29, 0.23)), (1, (0.55, 0.50, 0.42))))
    bump.append(ridge * 9)
    band = rough((h, w), 6, 1.0, 3, stretch=(9, 1))
    dash = step(band, 0.70, 0.80)
    patch = step(rough((h, w), 7, 1.5, 1, 14, stretch=(1.6, 1)), 0.79, 0.88)
    white = 0.66 + 0.16 * rough((h, w), 8, 0.8, 3, stretch=(6, 1))
    c = np.stack([white, white * 0.97, white * 0.90], -1)
    c = c * (1 - 0.62 * dash[..., None]) * (1 - 0.80 * patch[..., None])
    out.append(c + 0.03)
    bump.append(-2 * dash - 4 * patch)
    a, b, i = cells((h, w), 150, 9)
    scale = step(b - a, 0, 4)
    tone = np.random.default_rng(1).uniform(0.75, 1.15, 151)[i]
    out.append(
        np.stack([0.43 * tone, 0.31 * tone, 0.235 * tone], -1)
        * (0.45 + 0.55 * scale)[..., None]
        * (0.85 + 0.3 * rough((h, w), 10, 0.5, 5))[..., None]
    )
    bump.append(scale * 5 + tone * 3)
    smooth = rough((h, w), 11, 1.2, 1, stretch=(3, 1))
    out.append(
        color(smooth, (0, (0.38, 0.37, 0.33)), (1, (0.58, 0.57, 0.53)))
        * (0.92 + 0.08 * rough((h, w), 12, 0.3, 8))[..., None]
    )
    bump.append(smooth * 2)
    save(os.path.join(OUT, "rinde.jpg"), np.concatenate(out, 1), quality=88)
    save(os.path.join(OUT, "rinde_n.jpg"), np.concatenate([normals(n, 0.5) for n in bump], 1), quality=88)


def sheet(file, made):
    """All cells in one picture; those that `made` lacks stay empty."""
    whole = np.zeros((SIZE[1], SIZE[0], 4))
    for name, a in made.items():
        cx, cy, w, h = CELLS[name]
        whole[cy * CELL : (cy + h) * CELL, cx * CELL : (cx + w) * CELL] = a
    print({k: round(float((v[..., 3] > 0.5).mean()), 2) for k, v in made.items()})
    save(os.path.join(OUT, file), whole)
    subprocess.run(
        ["pngquant", "--force", "--speed", "1", "--ext", ".png", "256", os.path.join(OUT, file)], check=True
    )  # a third of the size


def main():
    os.makedirs(OUT, exist_ok=True)
    apple, lilac, rhodo = (0.36, 0.46, 0.22), (0.32, 0.46, 0.21), (0.27, 0.41, 0.20)
    made = {
        "linde": cluster(1, (0.35, 0.45, 0.20), 62, 56, 620, 0.62),
        "linde2": cluster(2, (0.34, 0.44, 0.20), 62, 56, 560, 0.62, reach=0.45),
        "birke": hanging(3, (0.37, 0.50, 0.20)),
        "birke2": hanging(4, (0.36, 0.49, 0.20)),
        "eiche": cluster(5, (0.31, 0.42, 0.16), 82, 50, 430, 1.15, lobes=4),
        "eiche2": cluster(15, (0.30, 0.41, 0.16), 80, 48, 380, 1.15, lobes=4, reach=0.45),
        "buche": cluster(16, (0.33, 0.45, 0.17), 54, 36, 760, 0.85, reach=0.48),
        "hecke": cluster(6, (0.27, 0.38, 0.17), 46, 34, 1000, 0.8, reach=0.49),
        "hasel": cluster(7, (0.37, 0.46, 0.22), 76, 66, 400, 0.9),
        "hasel2": cluster(17, (0.38, 0.47, 0.21), 70, 60, 330, 0.9, reach=0.45),
        "flieder": cluster(8, lilac, 62, 46, 520, 0.6),
        "flieder2": cluster(18, lilac, 62, 46, 460, 0.6, reach=0.45),
        "apfel": cluster(19, apple, 52, 38, 620, 0.85),
        "apfel2": cluster(20, apple, 52, 38, 520, 0.85, reach=0.45, petals=((0.70, 0.16, 0.10), 9, 15)),
        "rose": cluster(21, (0.33, 0.45, 0.20), 44, 30, 620, 0.9, petals=((0.86, 0.46, 0.56), 16, 26)),
        "rhodo": cluster(22, rhodo, 92, 34, 420, 1.0, warm=(0.40, 0.50, 0.22)),
        "fichte": skirt(9, (0.20, 0.33, 0.18)),
        "fichte_ast": frond(10, (0.21, 0.34, 0.18)),
        "kiefer": tuft(11, (0.30, 0.43, 0.24)),
        "efeu": cluster(12, (0.20, 0.33, 0.13), 56, 58, 560, 0.7, lobes=2),
        "wand": wall(13, (0.27, 0.38, 0.17)),
        "thuja": cluster(14, (0.26, 0.39, 0.20), 50, 15, 1500, 0.9, droop=0.2, reach=0.49),
    }
    sheet("laub.png", made)
    made |= {
        "flieder": cluster(8, lilac, 62, 46, 520, 0.6, bloom=(0.70, 0.52, 0.78)),
        "flieder2": cluster(18, lilac, 62, 46, 460, 0.6, reach=0.45, bloom=(0.78, 0.62, 0.84)),
        "apfel": cluster(19, apple, 46, 32, 420, 0.85, petals=((0.95, 0.84, 0.86), 150, 24)),
        "apfel2": cluster(20, apple, 46, 32, 360, 0.85, reach=0.45, petals=((0.96, 0.88, 0.89), 120, 24)),
        "rose": cluster(21, (0.36, 0.48, 0.20), 44, 30, 620, 0.9),
        "rhodo": cluster(22, rhodo, 92, 34, 420, 1.0, warm=(0.40, 0.50, 0.22), petals=((0.90, 0.50, 0.68), 42, 34)),
    }
    sheet("laub_bluete.png", made)
    grey, brown, red = (0.43, 0.40, 0.37), (0.45, 0.38, 0.31), (0.45, 0.36, 0.31)
    winter = {
        "linde": bare(21, grey),
        "linde2": bare(22, grey),
        "birke": bare(23, red, hangs=True),
        "birke2": bare(24, red, hangs=True),
        "eiche": bare(25, brown),
        "hecke": bare(26, grey),
        "hasel": bare(27, brown),
        "flieder": bare(28, grey),
        "flieder2": bare(29, grey),
        "eiche2": bare(30, brown),
        "buche": bare(31, grey),
        "hasel2": bare(32, brown),
        "apfel": bare(34, brown),
        "apfel2": bare(35, brown),
        "rose": bare(36, brown),
        "wand": thicket(33, grey),
    }
    sheet("laub_winter.png", winter)
    bark()


if __name__ == "__main__":
    main()
