#!/usr/bin/python3
"""The clouds' picture, which tiles: clouds.py CONTENT_FOLDER.
Red: how dense they are; green and blue: how much that falls off to the east and the south; alpha: a thin layer high above."""
import sys
from pathlib import Path

import numpy as np
from PIL import Image
from scipy import ndimage, spatial, special

SIZE = 512
out = Path(sys.argv[1] if len(sys.argv) > 1 else "content")
rng = np.random.default_rng(1862)
y, x = np.mgrid[:SIZE, :SIZE] / SIZE


def smooth(across, down):
    """Random values on a lattice of so many cells, without seams."""
    lattice = rng.random((down, across))
    return ndimage.zoom(np.pad(lattice, 3, mode="wrap"), (SIZE // down, SIZE // across), order=3, mode="grid-wrap",
                        grid_mode=True)[3 * (SIZE // down):3 * (SIZE // down) + SIZE, 3 * (SIZE // across):3 * (SIZE // across) + SIZE] - .5


def layers(across, down, octaves):
    return sum(smooth(across << k, down << k) / 2 ** k for k in range(octaves))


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
    aside = np.stack([layers(4, 4, 4), layers(4, 4, 4)]) * .07
    broad = layers(8, 8, 3)
    dense = 1.25 * broad + .46 * heaps(7, aside) + .24 * heaps(15, aside) + .13 * heaps(32, aside) + .06 * heaps(66, aside)
    dense = ndimage.gaussian_filter(evenly(dense), .7, mode="wrap")
    step = SIZE // 48
    slopes = [np.roll(dense, step, axis) - np.roll(dense, -step, axis) for axis in (1, 0)]
    high = evenly(layers(8, 4, 2) + .8 * layers(32, 8, 3))  # the sky shows it 2.5 times as wide
    high = ndimage.map_coordinates(high, (np.array([y, x]) + aside[::-1] * 1.5) * SIZE, order=1, mode="grid-wrap")
    return np.stack([dense / 6.4, slopes[0] / 6.4, slopes[1] / 6.4, high / 6.4], -1) + .5


if __name__ == "__main__":
    (out / "textures/sky").mkdir(parents=True, exist_ok=True)
    Image.fromarray((np.clip(picture(), 0, 1) * 255 + .5).astype(np.uint8)).save(out / "textures/sky/clouds.png", optimize=True)
