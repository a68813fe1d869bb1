"""What stands in fields, meadows and woods through the year, as flat pictures twice as wide as high, with their foot at
the lower edge: "feld.png"."""
import math
import os
import subprocess

import numpy as np
from PIL import Image

from leaves import OUT, Sprig, mix
from noise import save

WIDTH, COLUMNS = 256, 4


class Card(Sprig):
    def __init__(self, seed):
        super().__init__(2, 1, seed)

    def blade(self, x, long, wide, tone, light, lean=0.0, bend=0.5, foot=0.0):
        """From the ground up, ever thinner."""
        y = self.h * (1 - foot)
        t = np.linspace(0, 1, 7)
        px, py = x + long * (lean * t + bend * t * t), y - long * t * (1 - 0.35 * abs(bend) * t)
        half = wide / 2 * (1 - t) ** 0.6
        self.draw.polygon([*zip(px - half, py), *zip((px + half)[::-1], py[::-1])], fill=self.tone(tone, light))
        return px[-1], py[-1]

    def tone(self, c, k):
        return tuple(int(max(0, min(255, 255 * v * k))) for v in c) + (255,)

    def made(self):
        """Blades that reach over an edge come in again at the other one: cards in a row have no seams."""
        return Image.fromarray((self.cell(False).clip(0, 1) * 255).astype(np.uint8)).resize((WIDTH, WIDTH // 2), Image.BOX)


def grass(seed, tones, count, high, heads=None, flowers=(), bend=0.55, wide=11):
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(count):
        depth = k / count
        side = r.uniform(-1, 1)  # a clump: low and thin at its ends, or cards would stand about like boards
        x, long = W * (0.5 + 0.4 * side), H * high * r.uniform(0.4, 1.0) * (1.08 - 0.25 * depth) * (1 - side * side) ** 0.6
        tone = mix(tones[0], tones[1], r.uniform())
        end = s.blade(x, long, wide * r.uniform(0.7, 1.3), tone, 0.62 + 0.45 * depth, r.normal(0, 0.12), r.normal(0, bend))
        if heads and r.uniform() < heads[1]:
            for i in range(9):
                px, py = end[0] + r.normal(0, 5), end[1] + i * 8
                s.draw.ellipse([px - 6, py - 10, px + 6, py + 10], fill=s.tone(heads[0], r.uniform(0.8, 1.1)))
    for tone, number in flowers:
        for _ in range(number):
            x, y = r.uniform(0.05, 0.95) * W, H * (1 - high * r.uniform(0.6, 0.95))
            s.twig([(x + r.normal(0, 20), H), (x, y)], 5, tones[0], 0.8)
            s.draw.ellipse([x - 17, y - 13, x + 17, y + 13], fill=s.tone(tone, r.uniform(0.85, 1.05)))
            s.draw.ellipse([x - 6, y - 5, x + 6, y + 5], fill=s.tone((0.80, 0.62, 0.15), 1))
    return s.made()


def stalks(seed, tones, count, high, spread=0.15, wide=13, ears=None, leaves=0.0, round=0.0):
    """Straight and close: corn, or what the harvest left of it. `round` ones are lower at the card's ends."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(count):
        depth = k / count
        side = r.uniform(-1, 1)
        x, long = (0.5 + 0.48 * side) * W, H * high * r.uniform(1 - spread, 1.0) * (1 - round * side**4)
        tone, light = mix(tones[0], tones[1], r.uniform()), 0.6 + 0.45 * depth
        lean = r.normal(0, 0.05)
        s.twig([(x, H), (x + lean * long, H - long)], wide, tone, light)
        if r.uniform() < leaves:
            side, at = r.choice([-1, 1]), r.uniform(0.2, 0.75)
            s.leaf(x, H - long * at, -math.pi / 2 + side * r.uniform(0.5, 1.1), long * 0.5, wide * 2.4, tone, light, 0.7)
        if ears:
            for i in range(7):
                px, py = x + lean * long + r.normal(0, 4), H - long - 10 + i * 15
                s.draw.ellipse([px - 13, py - 13, px + 13, py + 13], fill=s.tone(ears, light * r.uniform(0.9, 1.15)))
            for i in range(5):
                s.twig([(x + lean * long, H - long), (x + lean * long + r.normal(0, 22), H - long - 60)], 3, ears, light)
    return s.made()


def herbs(seed, tone, plants, high, long, wide, per=14, shape=0.8, lobes=0, bloom=None, twig=(0.33, 0.27, 0.17), spread=1.0):
    """Broad leaves round a few stems."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(plants):
        depth = k / plants
        x, top = W * (0.07 + 0.86 * r.uniform()), H * high * r.uniform(0.6, 1.0)
        s.twig([(x, H), (x + r.normal(0, 25), H - top * 0.85)], 9, twig, 0.8)
        for i in range(per):
            t = i / per
            a = -math.pi / 2 + r.normal(0, spread * (1.05 - 0.5 * t))
            size = r.uniform(0.7, 1.15) * (1.1 - 0.45 * t)
            s.leaf(x + r.normal(0, 12), H - top * t * 0.8, a, long * size, wide * size, tone, (0.55 + 0.5 * depth) * r.uniform(0.85, 1.15), shape, lobes)
        if bloom:
            for _ in range(26):
                px, py = x + r.normal(0, 45), H - top + r.normal(0, 34)
                s.draw.ellipse([px - 13, py - 11, px + 13, py + 11], fill=s.tone(bloom, r.uniform(0.82, 1.08)))
    return s.made()


POPPIES = [((0.80, 0.10, 0.06), 40, 4), ((0.22, 0.30, 0.78), 34, 9), ((0.90, 0.90, 0.86), 24, 8)]  # petals, size, number
SPRING = [((0.95, 0.80, 0.12), 44, 12), ((0.96, 0.95, 0.92), 38, 9), ((0.78, 0.62, 0.86), 38, 4)]


def wild_flowers(seed, kinds, count=34, low=0.5, green=(0.36, 0.48, 0.24)):
    """Of the corn: poppies, cornflowers and camomile. Of a meadow in spring: dandelions, daisies and lady's smock."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    heart = (0.10, 0.07, 0.09)
    for k in range(count):
        petals, size, number = kinds[0 if r.uniform() < 0.4 else 1 + k % 2]
        x, y = r.uniform(0.06, 0.94) * W, H * r.uniform(0.08, low)
        s.twig([(x + r.normal(0, 25), H), (x + r.normal(0, 12), (y + H) / 2), (x, y)], 11, green, 0.85)
        for _ in range(16):  # most of them low, so that none stands on a bare stalk
            up = r.uniform() ** 2
            s.leaf(x + r.normal(0, 60) * (1 - up), H - (H - y) * 0.75 * up, -math.pi / 2 + r.normal(0, 0.8), r.uniform(80, 150), 26, green, r.uniform(0.6, 1.05), 0.7, 3)
        for i in range(number):  # flat, as seen from the side
            a = 2 * math.pi * i / number + r.uniform(-0.2, 0.2)
            px, py, wide = x + math.cos(a) * size * 0.6, y + math.sin(a) * size * 0.36, size * (0.62 if number == 4 else 0.32)
            s.draw.ellipse([px - wide, py - wide * 0.8, px + wide, py + wide * 0.8], fill=s.tone(petals, r.uniform(0.8, 1.1)))
        middle = (0.82, 0.66, 0.15) if petals[1] > 0.5 else heart
        s.draw.ellipse([x - 10, y - 8, x + 10, y + 8], fill=s.tone(middle, 1))
    return s.made()


def tulips(seed, *tones):
    """In a bed, so close that their leaves touch."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(30):
        x, y, depth = W * (0.02 + 0.96 * r.uniform()), H * r.uniform(0.12, 0.42), k / 30
        s.twig([(x + r.normal(0, 14), H), (x, y)], 11, (0.42, 0.56, 0.30), 0.7 + 0.3 * depth)
        for side in (-1, 1):
            s.leaf(x, H, -math.pi / 2 + side * r.uniform(0.12, 0.42), H * r.uniform(0.42, 0.62), 40, (0.34, 0.50, 0.32), 0.6 + 0.4 * depth, 0.8)
        light, tone = (0.78 + 0.3 * depth) * r.uniform(0.9, 1.1), tones[k % len(tones)]
        s.draw.ellipse([x - 33, y - 42, x + 33, y + 40], fill=s.tone(tone, light * 0.82))
        for dx in (-17, 17, 0):
            s.leaf(x + dx, y + 34, -math.pi / 2 + dx * 0.006, 92, 44, tone, light * (1.12 if dx == 0 else 0.95), 0.8)
    return s.made()


def sunflowers(seed):
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(9):
        x, y, depth = W * ((k * 0.382) % 1 * 0.86 + 0.07), H * r.uniform(0.14, 0.34), k / 9
        s.twig([(x + r.normal(0, 16), H), (x, y)], 18, (0.42, 0.50, 0.22), 0.75)
        for i in range(9):
            s.leaf(x, y + (H - y) * (0.15 + 0.09 * i), -math.pi / 2 + r.choice([-1, 1]) * r.uniform(0.8, 1.7), r.uniform(100, 165), 96, (0.30, 0.44, 0.17), (0.6 + 0.4 * depth) * r.uniform(0.85, 1.1), 0.7)
        size, flat = r.uniform(46, 60), r.uniform(0.75, 1.0)
        for ring in (0, 1):
            for i in range(17):
                a = 2 * math.pi * (i + 0.5 * ring) / 17
                s.leaf(x + math.cos(a) * size * 0.6, y + math.sin(a) * size * 0.6 * flat, a, size * 0.95, 27, (0.93, 0.70, 0.10), r.uniform(0.85, 1.08) - 0.1 * (1 - ring), 0.9)
        s.draw.ellipse([x - size * 0.72, y - size * 0.72 * flat, x + size * 0.72, y + size * 0.72 * flat], fill=s.tone((0.28, 0.17, 0.08), 1))
        s.draw.ellipse([x - size * 0.4, y - size * 0.4 * flat, x + size * 0.4, y + size * 0.4 * flat], fill=s.tone((0.40, 0.27, 0.12), 1))
    return s.made()


def spires(seed, tones, clumps=5, each=4):
    """Lupins: in clumps of one colour, each a candle of small blossoms that ends in green buds, over leaves like stars."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(clumps * each):
        depth, clump = k / (clumps * each), k % clumps
        x, top = W * ((clump + 0.5) / clumps + r.uniform(-0.09, 0.09)), H * r.uniform(0.04, 0.50)
        tone, light = tones[clump % len(tones)], 0.78 + 0.25 * depth
        for _ in range(5):
            cx, cy = x + r.normal(0, 90), H * r.uniform(0.60, 0.97)
            for i in range(8):
                s.leaf(cx, cy, 2 * math.pi * i / 8, 105, 34, (0.37, 0.53, 0.27), (0.6 + 0.4 * depth) * r.uniform(0.85, 1.1), 0.9)
        long, lean, stout, open_to = (H - top) * r.uniform(0.36, 0.66), r.normal(0, 34), r.uniform(0.62, 1.05), r.uniform(2.0, 5.0)
        s.twig([(x, H), (x, top + long), (x + lean, top)], 14, (0.36, 0.46, 0.26), 0.8)
        for i in range(110):
            t = (i + r.uniform()) / 110  # from the tip down
            wide = 68 * stout * min(t * 1.6 + 0.1, 1) ** 0.8
            px, py, size = x + lean * (1 - t) + r.uniform(-1, 1) * wide, top + long * t, 9 + 13 * min(2 * t, 1)
            s.draw.ellipse([px - 1.5 * size, py - size, px + 1.5 * size, py + size], fill=s.tone(mix((0.50, 0.58, 0.36), tone, min(t * open_to, 1)), light * r.uniform(0.78, 1.15)))
    return s.made()


def dry_stalks(seed):
    """What looks out of the snow: last year's grasses, fine and loose, bent by the wind, a few with feathery ears."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    gold, brown = (0.64, 0.55, 0.38), (0.46, 0.37, 0.26)
    for k in range(150):
        side = r.uniform(-1, 1)
        foot, tone, light = W * (0.5 + 0.40 * side), mix(gold, brown, r.uniform()), r.uniform(0.8, 1.1)
        if k % 6:
            s.blade(foot, H * r.uniform(0.3, 0.72) * (1.1 - 0.4 * side * side), 13, tone, light, r.normal(0.08, 0.2), r.normal(0.2, 0.4))
            continue
        long, lean = H * r.uniform(0.5, 1.03) * (1.05 - 0.35 * side * side), r.normal(0.2, 0.2)
        at = lambda t: (foot + lean * long * t**2.5, H - long * t * (1 - 0.08 * t**4))
        s.twig([at(t) for t in np.linspace(0, 1, 12)], 9, tone, light)
        for t in np.linspace(1, 0.8, 18):  # the ear: hairs that hang to the lee, longest in its middle
            hair = 10 + 34 * math.sin(math.pi * (1 - t) / 0.21)
            s.leaf(*at(t), r.normal(0.25, 0.5) - (math.pi / 2 if r.uniform() < 0.4 else 0), hair, 9, mix(gold, tone, 0.4), light * r.uniform(0.75, 1.15))
    return s.made()


def cushion(seed, green, flowers, count=70, high=0.8, leaf=(95, 30), lumps=((0.30, 1.0), (0.66, 0.85)), spread=0.24, spikes=0):
    """Perennials as a border has them: leaves down to the ground, loose at the rim, blossoms all over their round top.
    flowers: petals, heart, size, number of petals. lumps: their middles and heights. spikes: candles instead, that high."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h

    def top(x):  # of the leaves there
        return H * high * max((tall * (1 - ((x / W - at) / spread) ** 2) for at, tall in lumps), default=0)

    places = []
    for k in range(900):
        x = W * r.uniform(0.03, 0.97)
        rise = top(x)
        if rise > 0.06 * H:
            places.append((x, rise * r.uniform(0.0, 1.0) ** 0.8, rise))
    for k, (x, up, rise) in enumerate(places):
        depth, tip = k / len(places), up / rise
        tone = mix(green, (0.62, 0.68, 0.34), max(0, r.normal(0.16 * tip, 0.12)))
        size = r.uniform(0.7, 1.2)
        s.leaf(x, H - up * 0.93 + 8, -math.pi / 2 + r.normal(0, 0.75), leaf[0] * size, leaf[1] * size, tone, (0.42 + 0.30 * depth + 0.36 * tip) * r.uniform(0.85, 1.12), 0.8)
    heads = sorted((r.uniform(0.03, 1.03), W * r.uniform(0.04, 0.96)) for _ in range(count))
    for t, x in heads:
        rise = top(x)
        if rise < 0.12 * H:
            continue
        y = H - rise * (0.45 + 0.62 * t) - r.uniform(0, 40)
        petals, heart, size, number = flowers[int(r.integers(len(flowers)))] if r.uniform() < 0.4 else flowers[int(x / W * 7) % len(flowers)]
        light = (0.70 + 0.34 * t) * r.uniform(0.9, 1.08)
        if spikes:
            long = H * spikes * r.uniform(0.6, 1.1)
            lean = r.normal(0, 0.10) + 0.25 * (x / W - 0.5)
            s.twig([(x - lean * long * 0.4, y + long * 0.6), (x + lean * long, y - long)], 10, green, 0.9)
            for i in range(34):
                u = (i + r.uniform()) / 34
                wide = size * (1.05 - 0.75 * u)
                px, py = x + lean * long * u + r.uniform(-1, 1) * wide, y - long * u
                s.draw.ellipse([px - 11, py - 9, px + 11, py + 9], fill=s.tone(mix(petals, heart, 0.5 * u), light * r.uniform(0.75, 1.15)))
            continue
        s.twig([(x + r.normal(0, 12), min(y + 0.3 * rise, H)), (x, y)], 8, green, 0.8)
        flat = r.uniform(0.55, 0.95)
        for i in range(number):
            a = 2 * math.pi * i / number + r.uniform(-0.15, 0.15)
            s.leaf(x, y, a, size * (1 if math.sin(a) > 0 else 0.9), size * 5.2 / number, petals, light * (1.08 - 0.16 * math.sin(a)) * r.uniform(0.92, 1.06), 1.1, fold=0.06)
        wide = 0.30 * size
        s.draw.ellipse([x - wide, y - wide * flat, x + wide, y + wide * flat], fill=s.tone(heart, light))
    return s.made()


def balls(seed, green, tones, count):
    """Dahlias: heavy round heads of many short petals, light above and dark below, each on its stem over broad leaves."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    top = lambda x: H * 0.62 * (1 - 0.55 * (2 * x / W - 1) ** 4) * (1 - 0.6 * math.exp(-(((x / W - 0.47) / 0.08) ** 2)))  # two plants
    for k in range(620):
        x, up = W * r.uniform(0.05, 0.95), r.uniform() ** 0.8
        tone = mix(green, (0.50, 0.60, 0.26), max(0, r.normal(0.16 * up, 0.12)))
        s.leaf(x, H - top(x) * up, -math.pi / 2 + r.normal(0, 0.8), r.uniform(70, 120), r.uniform(36, 56), tone, (0.45 + 0.28 * k / 620 + 0.34 * up) * r.uniform(0.85, 1.12), 0.8)
    for k in range(count):
        depth, x = k / count, W * (0.07 + 0.86 * ((k * 0.618034 + r.normal(0, 0.02)) % 1))
        y, size = H - top(x) * (1.34 - 0.75 * depth) - r.uniform(0, 40), r.uniform(34, 56)
        tone, light = tones[int(x / W * 4.99 + r.uniform(-0.6, 0.6)) % len(tones)], 0.80 + 0.22 * depth
        s.twig([(x + r.normal(0, 14), min(y + 0.4 * H, H)), (x, y)], 10, green, 0.85)
        for ring, number in ((1.0, 13), (0.74, 11), (0.48, 8), (0.22, 5)):
            for i in range(number):
                a = math.tau * (i + 0.5 * ring) / number
                px, py = x + math.cos(a) * size * ring * 0.72, y + math.sin(a) * size * ring * 0.66
                wide = size * (0.16 + 0.14 * ring)
                s.draw.ellipse([px - wide, py - wide, px + wide, py + wide], fill=s.tone(tone, light * (1.06 - 0.20 * math.sin(a) * ring - 0.16 * (1 - ring)) * r.uniform(0.92, 1.05)))
    return s.made()


def hips(seed):
    """Roses in winter: green and brown rods that arch, with thorns, a few leaves and red hips."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(46):
        foot, light = W * (0.3, 0.62, 0.82)[k % 3] + r.normal(0, 60), r.uniform(0.7, 1.05)
        lean, long, tone = r.normal(0, 0.42), H * r.uniform(0.4, 0.92), mix((0.34, 0.36, 0.20), (0.42, 0.28, 0.20), r.uniform())
        at = lambda t: (foot + lean * long * t**1.6, H - long * t * (1 - 0.25 * abs(lean) * t))
        s.twig([at(t) for t in np.linspace(0, 1, 8)], 13, tone, light)
        for t in r.uniform(0.4, 1, 3):
            (x, y), a = at(t), -math.pi / 2 + r.choice((-1, 1)) * r.uniform(0.4, 1.1)
            end = x + math.cos(a) * 70, y + math.sin(a) * 70
            s.twig([(x, y), end], 8, tone, light)
            if r.uniform() < 0.5:
                s.draw.ellipse([end[0] - 19, end[1] - 21, end[0] + 19, end[1] + 21], fill=s.tone((0.74, 0.15, 0.09), r.uniform(0.8, 1.1)))
            else:
                s.leaf(*end, a, 62, 38, mix((0.34, 0.40, 0.20), (0.56, 0.40, 0.20), r.uniform()), light, 0.9)
    return s.made()


def lawn(seed, flowers=(), count=330):
    """A hand high: blades of all kinds, closest in the middle. flowers: (petals, heart, width, height, number, how many), and
    all are drawn broad, since a card is four times as wide as high."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(0 if flowers else count):
        side, depth = r.uniform(-1, 1), k / count
        long = H * r.uniform(0.35, 0.98) * (1 - 0.75 * side * side)
        s.blade(W * (0.5 + 0.47 * side), long, r.uniform(16, 30), mix((0.40, 0.54, 0.24), (0.64, 0.72, 0.38), r.uniform()), 0.55 + 0.5 * depth, r.normal(0, 0.25), r.normal(0, 0.7))
    for petals, heart, wide, tall, number, many in flowers:
        for k in range(many):
            x, y = W * r.uniform(0.07, 0.93), H * r.uniform(0.14, 0.62)
            s.twig([(x + r.normal(0, 30), H), (x, y)], 13, (0.42, 0.56, 0.28), 0.8)
            light = r.uniform(0.86, 1.06)
            if number:  # flat, and open to the sky
                for i in range(number):
                    a = 2 * math.pi * i / number
                    px, py = x + math.cos(a) * wide * 0.62, y + math.sin(a) * tall * 0.62
                    s.draw.ellipse([px - wide * 0.42, py - tall * 0.42, px + wide * 0.42, py + tall * 0.42], fill=s.tone(petals, light * (1.0 - 0.10 * math.sin(a))))
                s.draw.ellipse([x - wide * 0.36, y - tall * 0.40, x + wide * 0.36, y + tall * 0.34], fill=s.tone(heart, light))
                continue
            for side in (-1, 1):  # a cup between its narrow leaves
                s.blade(x + side * 14, H * r.uniform(0.4, 0.7), 17, (0.34, 0.52, 0.26), r.uniform(0.7, 1.0), side * r.uniform(0.1, 0.5), side * r.uniform(0, 0.4))
            for dx, k in ((-0.5, 0.88), (0.5, 0.94), (0, 1.08)):
                s.leaf(x + dx * wide, y + tall * 0.55, -math.pi / 2 + dx * 0.35, tall * 1.25, wide * 1.15, petals, light * k, 0.9, fold=0.05)
            s.draw.ellipse([x - wide * 0.2, y - tall * 0.62, x + wide * 0.2, y - tall * 0.36], fill=s.tone(heart, 1))
    return s.made()


def rape(seed):
    """In bloom, green up to its heads. All is drawn broad, since the plants are higher than wide."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(26):
        x, y, depth = W * ((k * 0.382) % 1 * 0.88 + 0.06), H * r.uniform(0.10, 0.36), k / 26
        s.twig([(x + r.normal(0, 40), H), (x, y)], 20, (0.40, 0.52, 0.24), 0.65 + 0.3 * depth)
        for _ in range(9):
            s.leaf(x, r.uniform(y + 0.14 * H, H), -math.pi / 2 + r.choice([-1, 1]) * r.uniform(0.7, 1.5), r.uniform(110, 210), 48, (0.34, 0.48, 0.22), (0.55 + 0.45 * depth) * r.uniform(0.85, 1.15), 0.7)
        for i in range(40):  # from below, in the shade, to the light tip
            t = i / 40
            px, py = x + r.uniform(-1, 1) * 110 * (1 - 0.7 * t), y + 75 - 140 * t + r.normal(0, 8)
            tone = mix((0.64, 0.59, 0.10), (0.95, 0.91, 0.28), t)
            s.draw.ellipse([px - 25, py - 10, px + 25, py + 10], fill=s.tone(tone, (0.8 + 0.2 * depth) * r.uniform(0.78, 1.08)))
    return s.made()


def pumpkins(seed):
    """A ripe one and a small one that lie among their leaves."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h

    def leaves(count, low, high, light):
        for k in range(count):
            x, y = W * (k + r.uniform(0.1, 0.9)) / count, H * (1 - r.uniform(low, high))
            s.twig([(x, H), (x + r.normal(0, 20), y)], 14, (0.40, 0.46, 0.22), 0.7 * light)
            tone = mix((0.34, 0.47, 0.20), (0.62, 0.56, 0.24), r.uniform(0, 0.6) ** 2)
            for a in (-3.3, -2.7, -2.1, 0.2, -0.4, -1.0, -1.57):
                s.leaf(x, y + 30, a + r.normal(0, 0.15), r.uniform(75, 100) * (1 + abs(math.cos(a))), 105, tone, light * r.uniform(0.85, 1.1), 0.8)

    leaves(15, 0.30, 0.50, 0.9)
    for x, size in ((0.34, 185), (0.80, 125)):  # broader than high, also where the card is narrow
        x, y = x * W, H - size
        for i in (-3, 3, -2, 2, -1, 1, 0):  # ribs
            wide, high = size * 0.52, size * (1 - 0.035 * i * i)
            s.draw.ellipse([x + i * size * 0.40 - wide, y - high, x + i * size * 0.40 + wide, y + high], fill=s.tone((0.80, 0.40, 0.10), 1.04 - 0.13 * abs(i)))
        s.twig([(x, y - size * 0.85), (x + 20, y - size * 1.25)], 34, (0.42, 0.40, 0.20), 0.9)
    leaves(6, 0.02, 0.10, 1.1)
    return s.made()


def fern(seed, tone, fronds, pairs=26, wide=20, short=1.0):
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    for k in range(fronds):
        side, light = 2 * (k + 0.5) / fronds - 1, 0.6 + 0.4 * r.uniform()
        x0, reach, rise = W * 0.5 + side * 40, side * W * 0.44, H * (0.95 - 0.4 * abs(side)) * r.uniform(0.85, 1)
        at = lambda t: (x0 + reach * t ** 1.3, H - rise * math.sin(t * 2.1))
        s.twig([at(t) for t in np.linspace(0, 1, 9)], 8, mix(tone, (0.4, 0.3, 0.15), 0.4), light)
        for i in range(pairs):
            t = 0.08 + 0.9 * i / pairs
            (x, y), (x2, y2) = at(t), at(t + 0.02)
            a, long = math.atan2(y2 - y, x2 - x), short * (H * 0.2 * math.sin(math.pi * min(0.2 + 0.8 * t, 1)) + 14)
            for turn in (-1.15, 1.15):
                s.leaf(x, y, a + turn * r.uniform(0.7, 1.3), long, wide, tone, light * r.uniform(0.85, 1.15), 0.7)
    return s.made()


def litter(seed, tones, count, twigs=9):
    """Lies on the ground, seen from above: ragged at its rim."""
    s = Card(seed)
    r, W, H = s.rng, s.w, s.h
    place = lambda: (lambda a, d: (W / 2 + math.cos(a) * d * W * 0.46, H / 2 + math.sin(a) * d * H * 0.44))(r.uniform(0, 6.3), r.uniform() ** 0.6)
    for k in range(count):
        x, y = place()
        s.leaf(x, y, r.uniform(0, 6.3), r.uniform(40, 66), r.uniform(26, 42), mix(*tones, r.uniform()), r.uniform(0.55, 1.1), 0.8, int(r.integers(0, 2)) * 3)
    for _ in range(twigs):
        x, y = place()
        a, long = r.uniform(0, 6.3), r.uniform(80, 260)
        s.twig([(x, y), (x + math.cos(a) * long, y + math.sin(a) * long * 0.6)], 9, (0.30, 0.24, 0.18), r.uniform(0.7, 1.1))
    return s.made()


def sheet(file, cells):
    """The game knows them by their order."""
    whole = Image.new("RGBA", (COLUMNS * WIDTH, -(-len(cells) // COLUMNS) * WIDTH // 2))
    for i, cell in enumerate(cells):
        whole.paste(cell, (i % COLUMNS * WIDTH, i // COLUMNS * WIDTH // 2))
    save(os.path.join(OUT, file), np.asarray(whole, float) / 255)
    subprocess.run(["pngquant", "--force", "--speed", "1", "--ext", ".png", "256", os.path.join(OUT, file)], check=True)


def main():
    straw, brown = (0.88, 0.76, 0.50), (0.60, 0.46, 0.30)
    young, green = ((0.36, 0.52, 0.20), (0.50, 0.62, 0.28)), ((0.42, 0.53, 0.28), (0.55, 0.62, 0.34))
    sheet("feld.png", [
        # meadows
        grass(1, ((0.46, 0.60, 0.26), (0.66, 0.73, 0.40)), 300, 0.9, heads=((0.60, 0.52, 0.32), 0.12), flowers=(((0.86, 0.86, 0.82), 7), ((0.80, 0.66, 0.14), 5), ((0.55, 0.38, 0.66), 4))),
        grass(11, ((0.50, 0.58, 0.30), (0.80, 0.76, 0.52)), 300, 0.7, heads=((0.50, 0.42, 0.28), 0.08), bend=0.8),
        wild_flowers(18, SPRING, 54, 0.75, (0.56, 0.70, 0.34)),
        spires(19, [(0.46, 0.36, 0.70), (0.76, 0.46, 0.62), (0.40, 0.40, 0.72), (0.86, 0.82, 0.80), (0.54, 0.38, 0.66)]),
        wild_flowers(9, POPPIES),
        cushion(20, (0.33, 0.44, 0.23), [((0.72, 0.30, 0.56), (0.86, 0.50, 0.70), 20, 0), ((0.60, 0.26, 0.58), (0.78, 0.44, 0.72), 20, 0), ((0.90, 0.74, 0.82), (0.94, 0.86, 0.90), 20, 0)], 105, 0.60, (60, 12), ((0.25, 0.85), (0.56, 1.0), (0.82, 0.7)), 0.24, spikes=0.17),
        dry_stalks(21),
        # corn
        stalks(22, young, 150, 0.85, spread=0.45, leaves=0.9, round=0.4),
        stalks(23, green, 160, 0.82, spread=0.2, ears=(0.60, 0.66, 0.38), leaves=0.6, round=0.08),
        stalks(2, ((0.72, 0.60, 0.32), (0.80, 0.69, 0.40)), 160, 0.82, spread=0.2, ears=(0.80, 0.66, 0.36), leaves=0.4, round=0.08),
        stalks(12, (straw, (0.76, 0.64, 0.42)), 190, 0.72, spread=0.5, wide=14),
        # other crops
        herbs(3, (0.39, 0.55, 0.21), 27, 0.95, 250, 34, 9, 0.6, twig=(0.42, 0.50, 0.22)),
        stalks(13, (straw, brown), 30, 0.75, spread=0.6, wide=30, leaves=0.5),
        herbs(4, (0.37, 0.55, 0.22), 24, 0.7, 220, 84, 11, 0.9, spread=0.8),
        herbs(24, (0.35, 0.51, 0.31), 13, 0.8, 130, 74, 16, 0.9, 5, spread=1.1),
        pumpkins(25),
        rape(5),
        herbs(26, (0.46, 0.57, 0.30), 46, 0.95, 110, 27, 20, 0.7, twig=(0.48, 0.56, 0.30)),
        sunflowers(27),
        tulips(28, (0.80, 0.10, 0.08)),
        tulips(29, (0.94, 0.74, 0.12)),
        tulips(30, (0.90, 0.46, 0.62)),
        # woods
        fern(6, (0.42, 0.58, 0.21), 7, pairs=22, wide=22, short=0.72),
        grass(16, ((0.44, 0.31, 0.18), (0.60, 0.45, 0.28)), 170, 0.6, bend=1.1, wide=15),
        fern(7, (0.35, 0.49, 0.19), 15, 15, 44, 0.75),
        fern(17, (0.38, 0.32, 0.17), 15, 8, 32, 0.55),
        litter(8, ((0.50, 0.36, 0.20), (0.70, 0.54, 0.30)), 420),
        # clover
        cushion(31, (0.36, 0.52, 0.24), [((0.80, 0.48, 0.58), (0.90, 0.66, 0.70), 40, 11), ((0.74, 0.40, 0.52), (0.86, 0.58, 0.62), 36, 11), ((0.88, 0.84, 0.80), (0.84, 0.72, 0.70), 34, 11)], 90, 0.78, (70, 58), ((0.22, 0.8), (0.52, 1.0), (0.80, 0.75)), 0.26),
        # what a lawn has
        lawn(41),
        lawn(42, [((0.95, 0.95, 0.92), (0.90, 0.70, 0.14), 58, 66, 9, 9), ((0.94, 0.78, 0.12), (0.86, 0.62, 0.08), 64, 62, 9, 2)]),
        lawn(43, [((0.50, 0.34, 0.72), (0.95, 0.62, 0.10), 62, 190, 0, 7), ((0.90, 0.88, 0.92), (0.95, 0.62, 0.10), 58, 180, 0, 4), ((0.94, 0.72, 0.14), (0.94, 0.50, 0.08), 56, 170, 0, 3)]),
        lawn(44, [((0.94, 0.96, 0.94), (0.70, 0.82, 0.60), 34, 150, 0, 15), ((0.95, 0.82, 0.12), (0.90, 0.68, 0.08), 52, 80, 7, 7)]),
        # Beds, a row for each season: what is tall, what is half as high, roses, what creeps. Models show the summer, and the
        # game slides their picture to the row that it wants.
        cushion(48, (0.40, 0.50, 0.32), [((0.28, 0.24, 0.66), (0.40, 0.34, 0.74), 34, 0), ((0.42, 0.24, 0.64), (0.56, 0.38, 0.74), 34, 0), ((0.76, 0.30, 0.50), (0.86, 0.50, 0.64), 34, 0), ((0.30, 0.36, 0.74), (0.46, 0.52, 0.82), 34, 0)], 60, 0.56, (100, 32), ((0.28, 0.9), (0.66, 1.0)), 0.28, spikes=0.30),
        cushion(46, (0.38, 0.52, 0.26), [((0.94, 0.94, 0.90), (0.92, 0.70, 0.12), 50, 12), ((0.82, 0.30, 0.52), (0.60, 0.30, 0.14), 54, 10), ((0.95, 0.76, 0.16), (0.80, 0.50, 0.10), 48, 11), ((0.88, 0.48, 0.62), (0.70, 0.40, 0.16), 50, 9)], 90, 0.74, (110, 24), ((0.26, 0.85), (0.60, 1.0), (0.82, 0.6)), 0.23),
        cushion(50, (0.26, 0.42, 0.20), [((0.88, 0.46, 0.56), (0.76, 0.30, 0.42), 58, 13), ((0.94, 0.88, 0.82), (0.90, 0.76, 0.66), 56, 13), ((0.76, 0.14, 0.18), (0.54, 0.08, 0.12), 56, 13)], 52, 0.80, (84, 54), ((0.27, 0.9), (0.64, 1.0), (0.84, 0.6)), 0.24),
        cushion(51, (0.34, 0.50, 0.24), [((0.56, 0.40, 0.76), (0.95, 0.78, 0.20), 48, 5), ((0.95, 0.78, 0.20), (0.40, 0.20, 0.14), 48, 5), ((0.92, 0.90, 0.88), (0.60, 0.40, 0.70), 46, 5), ((0.84, 0.30, 0.30), (0.95, 0.78, 0.20), 46, 5)], 76, 0.66, (80, 40), ((0.20, 0.8), (0.50, 1.0), (0.80, 0.8)), 0.25),
        cushion(45, (0.30, 0.46, 0.22), [((0.50, 0.26, 0.78), (0.96, 0.76, 0.16), 46, 12), ((0.84, 0.26, 0.52), (0.96, 0.76, 0.16), 44, 12), ((0.34, 0.30, 0.80), (0.96, 0.76, 0.16), 42, 12), ((0.95, 0.92, 0.94), (0.96, 0.76, 0.16), 42, 12)], 130, 0.80, (80, 22)),
        cushion(47, (0.35, 0.46, 0.22), [((0.95, 0.72, 0.12), (0.30, 0.18, 0.10), 56, 12), ((0.92, 0.52, 0.12), (0.32, 0.18, 0.10), 52, 12), ((0.76, 0.24, 0.12), (0.28, 0.16, 0.10), 50, 12)], 75, 0.78, (100, 36), ((0.32, 0.9), (0.70, 1.0)), 0.25),
        balls(52, (0.26, 0.42, 0.19), [(0.84, 0.12, 0.12), (0.95, 0.50, 0.10), (0.95, 0.78, 0.18), (0.90, 0.34, 0.48), (0.95, 0.90, 0.82)], 46),
        cushion(53, (0.32, 0.47, 0.19), [((0.96, 0.54, 0.06), (0.82, 0.32, 0.06), 46, 14), ((0.97, 0.76, 0.12), (0.90, 0.52, 0.08), 46, 14), ((0.84, 0.26, 0.08), (0.95, 0.60, 0.12), 44, 14)], 100, 0.62, (76, 30), ((0.20, 0.8), (0.50, 1.0), (0.80, 0.8)), 0.25),
        cushion(54, (0.52, 0.43, 0.28), [((0.54, 0.40, 0.26), (0.70, 0.56, 0.38), 24, 0), ((0.64, 0.50, 0.32), (0.78, 0.66, 0.46), 24, 0)], 50, 0.42, (130, 13), ((0.28, 0.9), (0.66, 1.0)), 0.28, spikes=0.34),
        cushion(55, (0.40, 0.37, 0.24), [((0.34, 0.24, 0.17), (0.26, 0.18, 0.13), 32, 9), ((0.46, 0.35, 0.24), (0.32, 0.23, 0.16), 30, 9)], 60, 0.60, (100, 14), ((0.26, 0.85), (0.60, 1.0), (0.82, 0.6)), 0.23),
        hips(56),
        cushion(57, (0.30, 0.42, 0.22), [((0.76, 0.42, 0.58), (0.86, 0.60, 0.70), 18, 0), ((0.90, 0.84, 0.86), (0.92, 0.90, 0.88), 18, 0)], 130, 0.50, (56, 13), ((0.20, 0.8), (0.50, 1.0), (0.80, 0.8)), 0.25, spikes=0.15),
        cushion(58, (0.36, 0.54, 0.28), [((0.96, 0.82, 0.16), (0.95, 0.58, 0.08), 44, 6), ((0.96, 0.92, 0.66), (0.95, 0.66, 0.12), 42, 6)], 70, 0.46, (140, 20), ((0.28, 0.9), (0.66, 1.0)), 0.28),
        tulips(59, (0.82, 0.14, 0.12), (0.95, 0.76, 0.16), (0.90, 0.52, 0.64), (0.94, 0.92, 0.88)),
        cushion(60, (0.42, 0.50, 0.24), [((0.58, 0.34, 0.22), (0.50, 0.36, 0.20), 20, 4)], 30, 0.78, (80, 50), ((0.27, 0.9), (0.64, 1.0), (0.84, 0.6)), 0.24),
        cushion(61, (0.36, 0.54, 0.28), [((0.42, 0.56, 0.86), (0.95, 0.86, 0.40), 26, 5), ((0.50, 0.62, 0.90), (0.95, 0.86, 0.40), 26, 5), ((0.92, 0.88, 0.90), (0.95, 0.80, 0.30), 34, 8)], 190, 0.60, (84, 30), ((0.20, 0.8), (0.50, 1.0), (0.80, 0.8)), 0.25),
    ])  # fmt: skip


if __name__ == "__main__":
    main()
