"""Cut-out pictures of twigs ("laub.png") and bark ("rinde.jpg"). Leaves are drawn four times too large, from the back to the front."""
import math
import os
import subprocess

import numpy as np
from PIL import Image, ImageDraw
from scipy import ndimage

from noise import cells, color, normals, rough, save, step, warp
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

    def leaf_on_others(self, x, y, angle, long, wide, tone, light, *more, **looks):
        """It throws a shadow on those behind it: else leaves near the eye are a smear."""
        self.leaf(x - 3, y + 7, angle, long * 1.06, wide * 1.12, tone, light * 0.72, *more, **looks)
        self.leaf(x, y, angle, long, wide, tone, light * 1.07, *more, **looks)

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


def cluster(seed, tone, long, wide, count, shape=0.8, lobes=0, warm=(0.60, 0.62, 0.25)):
    """Leaves of a climber seen from outside: a loose cloud with a ragged rim."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    for k in range(count):
        a = rng.uniform(0, 2 * math.pi)
        lobe = 0.80 + 0.20 * math.cos(5 * a + seed) * math.sin(3 * a + seed * 2)
        r = 0.44 * W * lobe * math.sqrt(rng.uniform(0, 1))
        turn, size = a + rng.normal(0, 0.7), rng.uniform(0.75, 1.15)
        x, y = W / 2 + math.cos(a) * r - math.cos(turn) * long / 2, W / 2 + math.sin(a) * r - math.sin(turn) * long / 2
        light = (0.50 + 0.55 * k / count) * rng.uniform(0.84, 1.14)  # back leaves first, darker
        s.leaf(x, y, turn, long * size, wide * size, mix(tone, warm, max(0, rng.normal(0.10, 0.16))), light, shape, lobes)
    return s.cell()


class Bough:
    """The end of one, which rises from the middle of the lower edge: its twigs, and where they bear leaves. The same
    seed gives the same twigs in summer and in winter."""

    def __init__(self, seed, w, shoots=13, droop=0.0):
        self.rng, self.w, self.droop = np.random.default_rng(seed), w, droop
        self.twigs, self.sites = [], []  # points, thickness, order; x, y, direction
        self._grow(w / 2, w * 0.9, -math.pi / 2, w * 0.72, 15, 0, shoots)

    def _grow(self, x, y, angle, long, wide, order, shoots):
        rng, steps, pts = self.rng, 8, [(x, y)]
        bend = rng.normal(0, 0.24)
        for _ in range(steps):
            angle += bend / steps + rng.normal(0, 0.06) + self.droop * math.cos(angle) / steps
            x, y = x + math.cos(angle) * long / steps, y + math.sin(angle) * long / steps
            pts.append((x, y))
        self.twigs.append((pts, wide, order))
        way = np.unwrap([math.atan2(b[1] - a[1], b[0] - a[0]) for a, b in zip(pts, pts[1:])])

        def at(t):
            return [np.interp(t * steps, range(steps + 1), [p[i] for p in pts]) for i in (0, 1)]

        if order < 3:
            for k in range(shoots):
                t = (0.05 if order == 0 else 0.2) + 0.85 * (k + rng.uniform(0.1, 0.9)) / shoots
                size = long * (0.66 - 0.46 * t if order == 0 else 0.45 - 0.2 * t) * rng.uniform(0.75, 1.2)
                turn = (1 if k % 2 else -1) * rng.uniform(0.62, 1.0) * (1 - 0.25 * t)
                aside = way[min(int(t * steps), steps - 1)] + turn
                self._grow(*at(min(t, 1)), aside, size, wide * 0.6, order + 1, max(int(size / self.w * 17), 2))
        if order in (1, 2):
            leaves = max(int(long / self.w * 38), 2)
            for k in range(leaves):
                t = (k + 0.7) / leaves
                turn = (1 if k % 2 else -1) * rng.uniform(0.35, 1.1)
                self.sites.append((*at(t), way[min(int(t * steps), steps - 1)] + turn))


def spray(seed, tone, long, wide, shape=0.8, lobes=0, shoots=13, hang=0.2, warm=(0.60, 0.62, 0.25), petals=None, spikes=None):
    """A bough in leaf. petals: colour, share of the leaves beside which one opens, radius, number together. spikes: colour, number."""
    s = Sprig(1, 1, seed)
    bough = Bough(seed, s.w, shoots)
    for pts, thick, order in bough.twigs:
        if order < 3:
            s.twig(pts, max(thick, 4), (0.30, 0.24, 0.17), 0.75 + 0.12 * order)
    rng, sites = s.rng, bough.sites
    order = rng.permutation(len(sites))
    for k, i in enumerate(order):
        (x, y, turn), depth = sites[i], k / len(sites)  # those behind first: they are darker and bluer
        turn += rng.normal(0, 0.25)
        turn += hang * math.cos(turn)
        size, light = rng.uniform(0.7, 1.15), (0.62 + 0.58 * depth) * rng.uniform(0.86, 1.12)
        leaf = mix(mix(tone, (0.20, 0.36, 0.17), 0.5 * (1 - depth)), warm, max(0, rng.normal(0.10, 0.16)))
        s.leaf_on_others(x, y, turn, long * size, wide * size, leaf, light, shape, lobes, fold=0.10)
        if petals and rng.uniform() < petals[1]:
            for _ in range(petals[3] if len(petals) > 3 else 1):  # as fruit trees have them, in bunches
                px, py = (x, y) if len(petals) < 4 else (x + rng.normal(0, 20), y + rng.normal(0, 20))
                blossom(s, px, py, petals[0], petals[2] * rng.uniform(0.75, 1.15), light * rng.uniform(0.9, 1.06))
    for i in order[: spikes[1] if spikes else 0]:  # as lilac has them
        x, y, _ = sites[i]
        for _ in range(110):
            t = rng.uniform()
            px, py = x + rng.normal(0, 21 * (1 - t * 0.7)), y + 30 - t * 120
            s.draw.ellipse([px - 7, py - 7, px + 7, py + 7], fill=shade(spikes[0], rng.uniform(0.75, 1.15)))
    return s.cell()


def blossom(s, x, y, tone, size, light):
    """Five petals round a yellow middle."""
    turn = s.rng.uniform(0, 6)
    for k in range(5):
        px, py = x + math.cos(turn + k * 1.257) * size * 0.6, y + math.sin(turn + k * 1.257) * size * 0.6
        s.draw.ellipse([px - size * 0.55, py - size * 0.55, px + size * 0.55, py + size * 0.55], fill=shade(tone, light * s.rng.uniform(0.96, 1.12)))
    s.draw.ellipse([x - size * 0.2, y - size * 0.2, x + size * 0.2, y + size * 0.2], fill=shade(mix(tone, (0.95, 0.80, 0.40), 0.5), light * 1.1))


def hanging(seed, tone):
    """Birch: thin twigs that hang from a bough, small leaves along them, air between."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    for layer in range(3):
        for k in range(7):
            side = (k + rng.uniform(0.1, 0.9)) / 7 * 2 - 1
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
            c = mix(tone, (0.46, 0.58, 0.28), max(0, t - 0.5) * 1.3)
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
        for k in range(21):
            t = (k + 0.5 * layer) / 21
            x, side, light = W * (0.02 + 0.88 * t), 1 if k % 2 else -1, (0.6 + 0.36 * layer) * (0.8 + 0.4 * t)
            reach = H * 0.47 * math.sin(math.pi * min(t * 0.78 + 0.24, 1)) ** 0.7 * rng.uniform(0.5, 1.05)
            a = side * rng.uniform(0.6, 1.0)
            needles(s, x, H / 2, a, reach, tone, light, needle=34, wide=6)
            for j in range(3):
                u = 0.2 + 0.24 * j
                for turn in (-1, 1):
                    needles(s, x + math.cos(a) * reach * u, H / 2 + math.sin(a) * reach * u, a + turn * 0.6, reach * 0.34 * (1.1 - u), tone, light * 1.06, needle=27, wide=6)
    needles(s, 0, H / 2, 0, W * 0.97, tone, 1.0, needle=36, wide=7)
    return s.cell()


def fringe(seed, tone):
    """Spruce twigs that hang from a bough along the upper edge, each by itself."""
    s = Sprig(2, 1, seed)
    rng, W, H = s.rng, s.w, s.h
    for layer in range(2):
        for k in range(19):
            x, long = (k + rng.uniform(0.1, 0.9)) * W / 19, H * rng.uniform(0.35, 0.97)
            light, lean = (0.62 + 0.36 * layer) * rng.uniform(0.85, 1.15), math.pi / 2 + rng.normal(0, 0.12)
            needles(s, x, 0, lean, long, tone, light, needle=34, wide=6)
            for j in range(4):
                t = 0.15 + j * 0.19
                side = 1 if (j + k) % 2 else -1
                needles(s, x + math.cos(lean) * long * t, long * t, lean + side * 0.55, long * 0.26 * (1.1 - t), tone, light * 1.05, needle=27, wide=6)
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
    for k in range(1700):
        light = (0.40 + 0.68 * k / 1700) * rng.uniform(0.76, 1.22)
        x, y, a, size = rng.uniform(0, W), rng.uniform(0, W), rng.uniform(0, 2 * math.pi), rng.uniform(0.75, 1.2)
        leaf = mix(tone, (0.60, 0.64, 0.24), max(0, rng.normal(0.06, 0.14)))
        for dx in (-W, 0, W):
            for dy in (-W, 0, W):
                if -90 < x + dx < W + 90 and -90 < y + dy < W + 90:
                    s.leaf_on_others(x + dx, y + dy, a, 62 * size, 45 * size, leaf, light, 0.8)
    return s.cell(False)


def bare(seed, tone, shoots=13, old=0, catkins=0, berries=0):
    """The same bough in winter, with a few old leaves, catkins or berries."""
    s = Sprig(1, 1, seed)
    bough = Bough(seed, s.w, shoots)
    for pts, thick, order in bough.twigs:
        s.twig(pts, max(1.1 * thick, 7), tone, (0.80 + 0.10 * order) * s.rng.uniform(0.92, 1.08))  # thinner ones are specks from afar
    for i in s.rng.permutation(len(bough.sites))[:old]:
        x, y, turn = bough.sites[i]
        s.leaf(x, y, math.pi / 2 + math.cos(turn), s.rng.uniform(34, 56), s.rng.uniform(12, 24), (0.44, 0.32, 0.21), s.rng.uniform(0.6, 1.1), fold=0.2)
    for i in s.rng.permutation(len(bough.sites))[:catkins]:
        x, y, _ = bough.sites[i]
        s.leaf(x, y, math.pi / 2 + s.rng.normal(0, 0.12), s.rng.uniform(60, 95), 17, (0.72, 0.64, 0.28), s.rng.uniform(0.75, 1.1), fold=0.2)
    for i in s.rng.permutation(len(bough.sites))[:berries]:
        x, y, _ = bough.sites[i]
        s.draw.ellipse([x - 14, y - 14, x + 14, y + 14], fill=shade((0.68, 0.14, 0.09), s.rng.uniform(0.75, 1.1)))
    return s.cell()


def bare_hanging(seed, tone):
    """Birch in winter: whips that hang from a bough."""
    s = Sprig(1, 1, seed)
    rng, W = s.rng, s.w
    for k in range(34):
        side = rng.uniform(-1, 1)
        x, mid = W * (0.5 + 0.42 * side), math.sqrt(1 - side * side)
        top, long, sway = W * (0.34 - 0.28 * mid + rng.uniform(0, 0.22)), W * (0.2 + 0.5 * mid) * rng.uniform(0.55, 1.05), rng.normal(0, 70) + 60 * side

        def at(t):
            return x + sway * t * t + 12 * math.sin(t * 7 + k), min(top + long * t, W * 0.98)

        light = rng.uniform(0.75, 1.1)
        s.twig([at(t) for t in np.linspace(0, 1, 8)], 9, tone, light)
        for t in rng.uniform(0.2, 0.8, 2):
            (px, py), aside = at(t), rng.choice((-1, 1)) * rng.uniform(15, 45)
            s.twig([(px, py), (px + aside, py + 80), (px + aside * 1.2, py + 170)], 8, tone, light * 1.05)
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


def plates(h, w, across, seed, tall, wide=6):
    """Ridges between cracks that part and meet again: 0 in a crack, 1 on a ridge. tall: how much higher than wide;
    wide: of a crack, in pixels."""
    low, rng = h // tall, np.random.default_rng(seed)
    side = w / across
    rows = round(low / side)
    x, y = np.meshgrid(np.arange(across), np.arange(rows))
    y = (y + rng.uniform(0, rows, across)) % rows  # each column starts elsewhere: no crack runs all round the trunk
    at = np.stack([x, y], -1).reshape(-1, 2) + rng.uniform(0, 0.9, (across * rows, 2))
    a, b, _ = cells((low, w), len(at), seed, at * (side, low / rows) % (w, low))
    ridge = ndimage.zoom(np.pad(b - a, ((4, 4), (0, 0)), "wrap"), (tall, 1), order=1)[4 * tall : 4 * tall + h]
    sway = rough((h, w), seed + 1, 1.4, 2, 30, stretch=(1, 2)) - 0.5
    return step(warp(ridge, 26 * sway, 0 * sway), 0, wide)


def bark():
    """Four kinds side by side, each 256 wide, tiling upwards: furrowed, birch, scaly spruce, smooth beech."""
    h, w = 512, 256
    out, bump = [], []
    ridge = plates(h, w, 31, 4, 8, 4) * (0.6 + 0.4 * plates(h, w, 37, 5, 4, 3))
    high = 0.7 * ridge + 0.3 * rough((h, w), 3, 0.5, 24, stretch=(1, 2))
    tone = rough((h, w), 6, 1.3, 1, 12)[..., None]
    c = color(high, (0, (0.24, 0.22, 0.21)), (0.45, (0.39, 0.37, 0.35)), (1, (0.51, 0.49, 0.47)))
    out.append(c * (0.88 + 0.2 * tone) * (1 - 0.03 * tone * (1, 0, 1)))  # algae on the weather side
    bump.append(high * 9)

    line = step(rough((h, w), 7, 0.9, 3, stretch=(12, 1)), 0.76, 0.84) * step(rough((h, w), 17, 1, 2, 40), 0.4, 0.6)
    scar = step(rough((h, w), 8, 1.3, 3, 24, stretch=(1.3, 1)), 0.80, 0.86)
    white = 0.70 + 0.18 * rough((h, w), 9, 1.0, 2, stretch=(5, 1))
    c = np.stack([white, white * 0.97, white * 0.91], -1)
    cracked = scar * (0.65 + 0.35 * plates(h, w, 16, 10, 2))
    out.append(c * (1 - 0.6 * line[..., None]) * (1 - 0.8 * cracked[..., None]))
    bump.append(-2 * line - 5 * cracked)

    scale, edge = plates(h, w, 16, 9, 2, 4), rough((h, w), 12, 0.6, 5, stretch=(1, 2))
    high = scale * (0.6 + 0.4 * plates(h, w, 30, 19, 2, 3))
    c = color(0.7 * high + 0.3 * edge, (0, (0.30, 0.23, 0.19)), (0.5, (0.46, 0.36, 0.29)), (1, (0.60, 0.48, 0.40)))
    out.append(c * (0.85 + 0.3 * rough((h, w), 15, 1.3, 2, 16))[..., None])
    bump.append(high * 9 + edge * 2)

    smooth = rough((h, w), 11, 1.2, 1, stretch=(3, 1))
    fold = step(rough((h, w), 13, 1.0, 3, stretch=(6, 1)), 0.8, 0.95)
    c = color(smooth, (0, (0.42, 0.40, 0.37)), (1, (0.60, 0.57, 0.53)))
    out.append(c * (0.92 + 0.08 * rough((h, w), 14, 0.3, 8))[..., None] * (1 - 0.25 * fold[..., None]))
    bump.append(smooth * 3 - fold * 2)
    save(os.path.join(OUT, "rinde.jpg"), np.concatenate(out, 1), quality=86)
    save(os.path.join(OUT, "rinde_n.jpg"), np.concatenate([normals(n, 0.5) for n in bump], 1), quality=84)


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
    apple, lilac, rose, rhodo = (0.36, 0.46, 0.22), (0.32, 0.46, 0.21), (0.34, 0.46, 0.20), (0.27, 0.41, 0.20)
    dark = (0.40, 0.50, 0.22)
    made = {
        "linde": spray(1, (0.35, 0.45, 0.20), 58, 52, 0.62, hang=0.4),
        "linde2": spray(2, (0.34, 0.44, 0.20), 58, 52, 0.62, hang=0.4),
        "birke": hanging(3, (0.37, 0.50, 0.20)),
        "birke2": hanging(4, (0.36, 0.49, 0.20)),
        "eiche": spray(5, (0.31, 0.42, 0.16), 74, 44, 1.15, lobes=4),
        "eiche2": spray(15, (0.30, 0.41, 0.16), 74, 44, 1.15, lobes=4),
        "buche": spray(16, (0.33, 0.45, 0.17), 54, 36, 0.85),
        "hecke": spray(6, (0.28, 0.39, 0.17), 70, 50, 0.8),
        "hasel": spray(7, (0.37, 0.46, 0.22), 70, 60, 0.9),
        "hasel2": spray(17, (0.38, 0.47, 0.21), 70, 60, 0.9),
        "flieder": spray(8, lilac, 62, 46, 0.6),
        "flieder2": spray(18, lilac, 62, 46, 0.6, spikes=((0.55, 0.36, 0.66), 9)),
        "apfel": spray(19, apple, 52, 38, 0.85),
        "apfel2": spray(20, apple, 52, 38, 0.85, petals=((0.70, 0.16, 0.10), 0.02, 15)),
        "rose": spray(21, rose, 46, 32, 0.9, petals=((0.86, 0.46, 0.56), 0.04, 27)),
        "rhodo": spray(22, rhodo, 88, 34, 1.0, warm=dark),
        "fichte": fringe(9, (0.24, 0.33, 0.17)),
        "fichte_ast": frond(10, (0.25, 0.34, 0.17)),
        "kiefer": tuft(11, (0.33, 0.42, 0.21)),
        "efeu": cluster(12, (0.20, 0.33, 0.13), 56, 58, 560, 0.7, lobes=2),
        "wand": wall(13, (0.27, 0.38, 0.17)),
        "thuja": spray(14, (0.26, 0.39, 0.20), 44, 15, 0.9, shoots=18, hang=0),
    }
    sheet("laub.png", made)
    white, rosy = (0.98, 0.84, 0.82), (0.97, 0.70, 0.73)
    made |= {
        "flieder": spray(8, lilac, 62, 46, 0.6, spikes=((0.72, 0.55, 0.80), 24)),
        "hasel2": spray(17, (0.38, 0.47, 0.21), 70, 60, 0.9, petals=((0.93, 0.76, 0.20), 0.2, 24)),
        "flieder2": spray(18, lilac, 62, 46, 0.6, spikes=((0.80, 0.66, 0.87), 24)),
        "apfel": spray(19, apple, 44, 30, 0.85, petals=(white, 0.62, 13, 4)),
        "apfel2": spray(20, apple, 44, 30, 0.85, petals=(rosy, 0.6, 13, 4)),
        "rose": spray(21, rose, 46, 32, 0.9),
        "rhodo": spray(22, rhodo, 88, 34, 1.0, warm=dark, petals=((0.90, 0.50, 0.68), 0.1, 34)),
    }
    sheet("laub_bluete.png", made)
    grey, brown, red = (0.45, 0.41, 0.38), (0.47, 0.40, 0.34), (0.47, 0.38, 0.35)
    wood = 0.36, 0.29, 0.22  # of bushes: lighter ones look like coral
    winter = {
        "linde": bare(1, grey),
        "linde2": bare(2, grey),
        "birke": bare_hanging(3, red),
        "birke2": bare_hanging(4, red),
        "eiche": bare(5, brown, old=30),
        "eiche2": bare(15, brown, old=12),
        "buche": bare(16, grey, old=20),
        "hecke": bare(6, grey, old=160),
        "hasel": bare(7, wood, old=12, catkins=70),
        "hasel2": bare(17, wood, old=20, catkins=50),
        "flieder": bare(8, wood, old=30),
        "flieder2": bare(18, wood, old=30),
        "apfel": bare(19, brown),
        "apfel2": bare(20, brown),
        "rose": bare(21, wood, old=30, berries=60),
        "efeu": made["efeu"],
        "wand": thicket(33, wood),
    }
    sheet("laub_winter.png", winter)
    bark()


if __name__ == "__main__":
    main()
