#!/usr/bin/env python3
"""The dungeon's concrete: content/textures/dungeon/NAME_color.jpg, _normal.jpg and _rough.jpg. A repeat is 3 m."""
import os
import sys

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "objects"))

import numpy as np

from noise import blur, cells, normals, rough, save, step
from stuff import CONTENT

OUT = os.path.join(CONTENT, "textures", "dungeon")
N = 1024  # drawn at double size, stored at 512
S = (N, N)
Y, X = np.mgrid[0:N, 0:N].astype(float)


def to_line(at, spacing):
    """Pixels to the nearest of the lines that repeat so often."""
    return np.abs((at + spacing / 2) % spacing - spacing / 2)


def boden():
    """Screed, trowelled smooth and worn: joints, hair cracks, a little oil."""
    fine, cloud, wide = rough(S, 11, 0.5, 24), rough(S, 12, 1.5, 2, 30), rough(S, 13, 1.8, 1, 8)
    swirl = rough(S, 14, 1.0, 6, 60, stretch=(2, 1))
    joint = np.minimum(to_line(X, N), to_line(Y, N))
    groove, rim = 1 - step(joint, 3, 5.5), np.exp(-joint / 14)
    near, second, _ = cells(S, 11, 15)
    between = second - near + 9 * (rough(S, 16, 1.2, 4, 90) - 0.5)
    crack = (1 - step(between, 0.6, 2.2)) * step(rough(S, 17, 1.6, 1, 6), 0.55, 0.7)
    oil = step(rough(S, 18, 1.7, 2, 14), 0.80, 0.97)
    grit = step(rough(S, 19, 0.2, 90), 0.93, 0.99)
    height = 3 * fine + 3 * swirl + 2 * cloud - 16 * groove - 7 * crack - 2 * grit
    tone = 0.585 + 0.09 * (cloud - 0.5) + 0.05 * (wide - 0.5) + 0.06 * (swirl - 0.5) + 0.13 * (fine - 0.5)
    tone = tone - 0.26 * groove - 0.07 * rim - 0.20 * crack - 0.05 * oil - 0.12 * grit
    matt = 0.52 + 0.30 * (cloud - 0.5) + 0.25 * (wide - 0.5) + 0.20 * (fine - 0.5)  # boots have polished it
    matt = matt + 0.45 * groove + 0.3 * crack + 0.3 * grit - 0.22 * oil
    return height, np.stack([tone * 1.0, tone * (1.0 - 0.01 * oil), tone * (0.975 - 0.03 * oil)], -1), matt


def wand():
    """Poured against big plates: their seams, the holes of the ties, air bubbles and what ran down since."""
    fine, cloud = rough(S, 21, 0.6, 20), rough(S, 22, 1.5, 1, 40)
    plate = N // 2
    number = (X // plate + 2 * (Y // plate)).astype(int)
    shift = np.array([0.012, -0.018, -0.006, 0.02])[number]
    seam_at = np.minimum(to_line(X, plate), to_line(Y, plate))
    seam = np.exp(-((seam_at / 2.2) ** 2))
    hole_at = np.hypot(to_line(X - plate / 4, plate / 2), to_line(Y - plate / 4, plate / 2))
    hole, cone = 1 - step(hole_at, 5.5, 7.5), np.exp(-((hole_at / 12) ** 2))
    near, _, i = cells(S, 700, 24)
    size = np.random.default_rng(25).uniform(0, 4.2, 701)[i] * (np.random.default_rng(26).uniform(0, 1, 701)[i] > 0.6)
    bubble = 1 - step(near, size * 0.6, size + 0.8)
    run = step(rough(S, 27, 1.1, 2, stretch=(1, 11)), 0.66, 0.97)
    rust = run * step(rough(S, 28, 1.4, 2, 9), 0.62, 0.85)
    height = 2.5 * fine + 4 * cloud - 8 * bubble + 6 * seam - 22 * hole + 40 * shift
    tone = 0.645 + shift * 1.6 + 0.09 * (cloud - 0.5) - 0.04 * fine - 0.20 * bubble - 0.08 * run - 0.08 * seam
    tone = tone - 0.30 * hole - 0.05 * cone
    matt = 0.82 + 0.15 * (cloud - 0.5) + 0.15 * bubble + 0.2 * hole - 0.2 * run  # where it runs it is damp
    color = np.stack([tone * (1.0 + 0.05 * rust), tone * (0.995 - 0.05 * rust), tone * (0.965 - 0.14 * rust)], -1)
    return height, color, matt


def darker(color, share):
    """The game's own colour for concrete is nearly white; how dark it is, the picture says. `share` of the light."""
    return np.clip(color, 0, 1) * np.power(share, 1 / 2.2)


if __name__ == "__main__":
    os.makedirs(OUT, exist_ok=True)
    # Shares of the light in red, green and blue
    for name, draw, strong, share in (
        ("boden", boden, 0.4, (0.262, 0.262, 0.253)),
        ("wand", wand, 0.5, (0.393, 0.380, 0.355)),
    ):
        height, color, matt = draw()
        color = darker(color, share)
        half = lambda a: a.reshape(N // 2, 2, N // 2, 2, -1).mean((1, 3))
        save(os.path.join(OUT, name + "_color.jpg"), np.sqrt(half(np.clip(color, 0, 1) ** 2)), quality=88)
        save(os.path.join(OUT, name + "_normal.jpg"), half(normals(blur(height, 0.6), strong * 0.5)), quality=86)
        save(os.path.join(OUT, name + "_rough.jpg"), half(np.repeat(np.clip(matt, 0, 1)[..., None], 3, -1)), quality=84)
