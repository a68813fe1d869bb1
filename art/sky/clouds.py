#!/usr/bin/python3
"""How dense clouds are, as a picture that tiles: clouds.py CONTENT_FOLDER."""
import sys
from pathlib import Path

import numpy as np
from PIL import Image
from scipy import ndimage, spatial, special

SIZE = 512
out = Path(sys.argv[1] if len(sys.argv) > 1 else "content")
rng = np.random.default_rng(1862)
y, x = np.mgrid[:SIZE, :SIZE] / SIZE


def smooth(lowest, slope):
    """Random waves in all directions, none longer than the picture's size / `lowest`: the shorter, the weaker."""
    down, across = np.meshgrid(np.fft.fftfreq(SIZE, 1 / SIZE), np.fft.fftfreq(SIZE, 1 / SIZE), indexing="ij")
    often = np.hypot(down, across)
    strength = np.where(often < lowest, 0, np.maximum(often, 1) ** -slope)
    waves = np.fft.ifft2(np.fft.fft2(rng.normal(size=(SIZE, SIZE))) * strength).real
    return waves / waves.std()


def heaps(count, aside):
    """Round tops side by side, with creases between them."""
    tree = spatial.cKDTree(rng.random((count * count, 2)), boxsize=1)
    at = np.stack([x + aside[0], y + aside[1]], -1) % 1
    near = tree.query(at.reshape(-1, 2), k=3)[0].reshape(SIZE, SIZE, 3) * count
    near = -np.log(np.exp(-14 * near).sum(-1)) / 14  # the nearest, with soft creases
    return 1 - near ** 2 * 1.6


def evenly(values):
    """As many of each as a normal distribution has."""
    rank = np.empty(values.size)
    rank[np.argsort(values, axis=None)] = (np.arange(values.size) + .5) / values.size
    return special.ndtri(rank).reshape(values.shape)


def picture():
    aside = np.stack([smooth(3, 2.2), smooth(3, 2.2)]) * .012
    heaped = heaps(7, aside) + .52 * heaps(15, aside) + .28 * heaps(32, aside) + .13 * heaps(66, aside)
    dense = 1.35 * smooth(2.4, 2.2) + heaped / heaped.std()
    dense = ndimage.gaussian_filter(evenly(dense), .7, mode="wrap")
    return dense / 6.4 + .5


if __name__ == "__main__":
    (out / "textures/sky").mkdir(parents=True, exist_ok=True)
    Image.fromarray((np.clip(picture(), 0, 1) * 255 + .5).astype(np.uint8)).save(out / "textures/sky/clouds.png", optimize=True)
