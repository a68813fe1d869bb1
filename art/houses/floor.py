"""Paints the wooden floor of homes: python3 floor.py [OUT]   (OUT: instead of the repository's content/)."""
import os
import sys

import numpy as np
from PIL import Image

SIZE, METRES = 1024, 2.24  # the picture repeats after that many metres
ROWS = 16                  # boards across, 14 cm each
LONG = 2                   # boards along
OAK = np.array([0.67, 0.555, 0.43])


def smooth_noise(rng, across, along):
    """Between -1 and 1, repeating, that many waves to both sides."""
    grid = rng.uniform(-1, 1, (across, along))
    y, x = np.mgrid[0:SIZE, 0:SIZE] / SIZE
    y, x = y * across, x * along
    y0, x0 = y.astype(int), x.astype(int)
    fy, fx = y - y0, x - x0
    fy, fx = fy * fy * (3 - 2 * fy), fx * fx * (3 - 2 * fx)
    a, b = grid[y0 % across, x0 % along], grid[y0 % across, (x0 + 1) % along]
    c, d = grid[(y0 + 1) % across, x0 % along], grid[(y0 + 1) % across, (x0 + 1) % along]
    return (a * (1 - fx) + b * fx) * (1 - fy) + (c * (1 - fx) + d * fx) * fy


def paint():
    rng = np.random.default_rng(7)
    y, x = np.mgrid[0:SIZE, 0:SIZE] / SIZE
    row = (y * ROWS).astype(int)
    shift = rng.permutation(ROWS) / ROWS
    along = (x + shift[row]) % 1 * LONG
    board = row * LONG + along.astype(int)
    tone = rng.uniform(-0.075, 0.075, ROWS * LONG)[board]
    red = rng.uniform(-0.02, 0.02, ROWS * LONG)[board]
    wavy = smooth_noise(rng, 48, 5) * 0.6
    lines = np.sin((y * ROWS * 5 + wavy + rng.uniform(0, 9, ROWS * LONG)[board]) * 2 * np.pi)
    grain = 0.022 * lines * (0.6 + 0.4 * smooth_noise(rng, 12, 4)) + 0.03 * smooth_noise(rng, 256, 12) + 0.02 * smooth_noise(rng, 512, 40)
    light = 1 + tone + grain
    across_edge = np.minimum(y * ROWS % 1, 1 - y * ROWS % 1) / ROWS * METRES
    along_edge = np.minimum(along % 1, 1 - along % 1) / LONG * METRES
    joint = np.clip(np.minimum(across_edge, along_edge) / 0.0028, 0, 1)
    light *= 0.62 + 0.38 * joint
    picture = OAK * light[..., None] * np.stack([1 + red, np.ones_like(red), 1 - red], -1)
    return Image.fromarray((np.clip(picture, 0, 1) * 255 + 0.5).astype(np.uint8))


here = os.path.dirname(os.path.abspath(__file__))
out = os.path.join(sys.argv[1] if len(sys.argv) > 1 else os.path.join(here, "..", "..", "content"), "textures")
paint().save(os.path.join(out, "parkett.jpg"), quality=86, optimize=True)
