#!/usr/bin/python3
"""What the bunker's rooms are lined with: content/textures/bunker/NAME.jpg and NAME_n.jpg. Metres a repeat stand in
game/maps/bunker/bunker_materials.cpp; the ceiling's tiles lie on the raster of its lamps."""
import os
import sys

import numpy as np

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "objects"))
from noise import cells, normals, rough, save, step
from tiles import N, S, OUT, courses

Y, X = np.mgrid[0:N, 0:N].astype(float)


def rim(columns, rows):
    """Pixels from the nearest joint."""
    w, h = N / columns, N / rows
    return np.minimum(np.minimum(X % w, w - X % w), np.minimum(Y % h, h - Y % h))


def wand():
    """Plaster under many coats of paint: brush marks, blisters, places where it has come off."""
    brush, lump, wide = rough(S, 1, 0.5, 8, stretch=(1, 12)), rough(S, 2, 1.3, 4), rough(S, 3, 1.7, 1)
    off = step(rough(S, 4, 1.3, 4, 60), 0.80, 0.84) * step(wide, 0.4, 0.6)
    run = step(rough(S, 5, 1.1, 3, stretch=(1, 12)), 0.72, 0.97)
    height = 5 * lump + 1.6 * brush - 9 * off
    tone = 0.92 - 0.05 * brush - 0.07 * (1 - lump) - 0.10 * run
    c = np.stack([tone, tone * 0.99, tone * (0.96 - 0.03 * run)], -1)
    return height, c * (1 - off[..., None]) + np.array([0.66, 0.62, 0.55]) * (0.85 + 0.2 * lump[..., None]) * off[..., None]


def teppich():
    """Needle felt that was laid to last: trodden paths, burns, a stain that nobody explains."""
    fibre, tuft = rough(S, 11, 0.2, 80), rough(S, 12, 0.5, 40)
    path, blot = step(rough(S, 13, 1.6, 1), 0.45, 0.8), step(rough(S, 14, 1.4, 3), 0.78, 0.9)
    d, _, i = cells(S, 40, 15)
    burn = 1 - step(d, 4, 9) * 1.0
    burn = burn * (np.random.default_rng(4).uniform(0, 1, 41)[i] > 0.8)
    tone = 0.62 + 0.26 * (fibre - 0.5) + 0.16 * (tuft - 0.5) + 0.08 * path - 0.14 * blot - 0.4 * burn
    return 5 * fibre + 5 * tuft - 3 * path - 5 * burn, np.stack([tone, tone * 0.985, tone * 0.95], -1)


def decke():
    """Six by six plates with holes, hung in rails."""
    edge, plate = rim(6, 6), N / 6
    ident = (np.floor(Y / plate) * 6 + np.floor(X / plate)).astype(int)
    rng = np.random.default_rng(21)
    own = rng.uniform(-0.035, 0.02, 36)[ident]
    pitch = plate / 14
    hole = np.exp(-((np.hypot((X % pitch) - pitch / 2, (Y % pitch) - pitch / 2) / 2.1) ** 2)) * (edge > 9)
    damp = step(rough(S, 22, 1.6, 2), 0.70, 0.86) * (rng.uniform(0, 1, 36)[ident] > 0.45)
    ring = np.exp(-(((rough(S, 22, 1.6, 2) - 0.72) / 0.012) ** 2)) * (rng.uniform(0, 1, 36)[ident] > 0.45)
    rail = 1 - step(edge, 3, 5)
    tone = 0.90 + own - 0.30 * hole - 0.05 * rough(S, 23, 0.3, 40)
    c = np.stack([tone, tone * 0.99, tone * 0.96], -1)
    c = c * (1 - damp[..., None] * np.array([0.10, 0.18, 0.32])) * (1 - ring[..., None] * np.array([0.12, 0.2, 0.3]))
    c = c * (1 - rail[..., None]) + np.array([0.78, 0.78, 0.76]) * rail[..., None]
    return 10 * rail + 5 * step(edge, 5, 8) - 7 * hole, c


def fliesen():
    """Stoneware, ten centimetres, and its joints were never clean."""
    height, c = courses(12, 12, 2.4, 41, (0.78, 0.77, 0.72), (0.36, 0.33, 0.28), 0.07, shift=0)
    return height * 0.7, c


def blech():
    """Chequer plate: bars that lie across each other."""
    w = N / 16
    cx, cy = np.floor(X / w), np.floor(Y / w)
    u, v = (X % w) / w - 0.5, (Y % w) / w - 0.5
    turn = np.where((cx + cy) % 2 == 0, 1, -1)
    along, across = (u + turn * v) / np.sqrt(2), (v - turn * u) / np.sqrt(2)
    bar = np.clip(1 - (along / 0.44) ** 2 - (across / 0.10) ** 2, 0, 1) ** 0.5
    rust, worn = step(rough(S, 52, 1.3, 4), 0.60, 0.86), rough(S, 53, 1.1, 6)
    seam = 1 - step(rim(2, 2), 2, 5)
    tone = 0.50 + 0.22 * bar * worn - 0.10 * rough(S, 54, 0.4, 30) - 0.25 * seam
    c = np.stack([tone, tone, tone * 1.01], -1)
    c = c * (1 - 0.55 * (rust * (1 - 0.6 * bar))[..., None]) + np.array([0.38, 0.22, 0.12]) * 0.55 * (rust * (1 - 0.6 * bar))[..., None]
    return 16 * bar - 8 * seam + 2 * worn, c


if __name__ == "__main__":
    folder = os.path.join(OUT, "bunker")
    os.makedirs(folder, exist_ok=True)
    half = lambda a: a.reshape(N // 2, 2, N // 2, 2, -1).mean((1, 3))
    for draw, strong in ((wand, 0.5), (teppich, 0.4), (decke, 0.45), (fliesen, 0.4), (blech, 0.5)):
        height, c = draw()
        save(os.path.join(folder, draw.__name__ + ".jpg"), np.sqrt(half(np.clip(c, 0, 1) ** 2)), quality=88)
        save(os.path.join(folder, draw.__name__ + "_n.jpg"), half(normals(height, strong * 0.5)), quality=86)
        print(draw.__name__, c.mean((0, 1)).round(2))
