"""Whole trees for the far edge of woods: "wald_fern.png", put together from the twigs of the near ones; the lower row is winter."""
import math
import os

import numpy as np
from PIL import Image

from leaves import CELL, CELLS, OUT
from noise import save

TALL, WIDE = 128, 96  # of one tree; four in a row


def twigs(sheet, name):
    x, y, w, h = CELLS[name]
    return sheet.crop((x * CELL, y * CELL, (x + w) * CELL, (y + h) * CELL))


def lit(picture, k):
    a = np.asarray(picture, float)
    a[..., :3] *= k
    return Image.fromarray(a.clip(0, 255).astype(np.uint8))


class Tree:
    def __init__(self, seed, bark):
        self.rng, self.im = np.random.default_rng(seed), Image.new("RGBA", (4 * WIDE, 4 * TALL))
        w, h = self.im.size
        for y in range(int(h * 0.25), h):  # the trunk, thicker below
            half = 3 + 9 * (y / h) ** 3
            for x in range(int(w / 2 - half), int(w / 2 + half)):
                light = 0.65 + 0.5 * (x - w / 2 + half) / (2 * half)
                self.im.putpixel((x, y), tuple(int(255 * c * light) for c in bark) + (255,))

    def bough(self, picture, x, y, size, light, turn):
        """Places in the unit square, x from -0.5."""
        w, h = self.im.size
        size = int(size * w)
        piece = lit(picture.rotate(turn, expand=True, resample=Image.BILINEAR).resize((size, int(size * 0.85))), light)
        self.im.alpha_composite(piece, (max(int(w * (0.5 + x)) - size // 2, 0), max(int(h * y) - size // 2, 0)))

    def crown(self, picture, count, low, high, wide, size, light=1.0, turns=True):
        """From the back to the front: dark inside and below, bright where the sky reaches."""
        for k in range(count):
            t, a = k / count, self.rng.uniform(0, 2 * math.pi)
            r = math.sqrt(self.rng.uniform(0, 1))
            x, up = math.cos(a) * r, math.sin(a) * r
            y = (low + high) / 2 - up * (low - high) / 2
            self.bough(picture, x * wide / 2, y, size * self.rng.uniform(0.7, 1.15), light * (0.42 + 0.4 * t + 0.3 * max(up, -0.4) - 0.12 * x), self.rng.uniform(0, 360) if turns else 0)

    def made(self):
        a = np.asarray(self.im, float) / 255
        h, w = TALL, WIDE
        rgb, al = (a[..., :3] * a[..., 3:]).reshape(h, 4, w, 4, 3).mean((1, 3)), a[..., 3].reshape(h, 4, w, 4).mean((1, 3))
        rgb = rgb / np.maximum(al, 1e-3)[..., None]
        mean = rgb[al > 0.5].mean(0)  # of the whole tree: else its rim turns black from afar
        return np.dstack([np.where(al[..., None] > 0.1, rgb, mean), al])


def spruce(sheet):
    tree = Tree(4, (0.30, 0.22, 0.16))
    frond, (w, h) = twigs(sheet, "fichte_ast"), tree.im.size
    for k in range(90):
        t, side = k / 89, 1 if k % 2 else -1  # from the ground up, so that higher ones hang over lower ones
        long = int(w * (0.46 * (1 - t) ** 0.85 + 0.05) * tree.rng.uniform(0.8, 1.1))
        piece = frond.resize((long, max(int(long * 0.5), 8)))
        piece = piece if side > 0 else piece.transpose(Image.FLIP_LEFT_RIGHT)
        piece = lit(piece.rotate(-side * (24 - 50 * t * t), expand=True, resample=Image.BILINEAR), (0.75 + 0.65 * t) * tree.rng.uniform(0.75, 1.2))
        x = w // 2 - int(piece.width * (0.14 if side > 0 else 0.86)) - 4
        tree.im.alpha_composite(piece, (max(x, 0), int(h * (0.80 - 0.80 * t) * 0.98)))
    return tree.made()


def row(file):
    sheet = Image.open(os.path.join(OUT, file)).convert("RGBA")
    bare = "winter" in file
    k = 1.1 if bare else 1.0
    oak, lime, birch = Tree(1, (0.34, 0.29, 0.24)), Tree(2, (0.36, 0.32, 0.27)), Tree(3, (0.80, 0.79, 0.75))
    oak.crown(twigs(sheet, "eiche"), 130, 0.72, 0.12, 0.84, 0.32, k)
    lime.crown(twigs(sheet, "linde"), 130, 0.78, 0.10, 0.78, 0.32, k)
    birch.crown(twigs(sheet, "birke"), 90, 0.72, 0.12, 0.52, 0.34, k, turns=False)
    return np.concatenate([oak.made(), lime.made(), birch.made(), spruce(Image.open(os.path.join(OUT, "laub.png")).convert("RGBA"))], 1)


if __name__ == "__main__":
    save(os.path.join(OUT, "wald_fern.png"), np.concatenate([row("laub.png"), row("laub_winter.png")]))
