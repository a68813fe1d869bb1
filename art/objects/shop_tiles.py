"""Tiling pictures of the shop behind glass: carpet, ceiling tiles, a slat of its gun walls."""
import os

import numpy as np

from noise import rough, save
from stuff import CONTENT

OUT = os.path.join(CONTENT, "textures", "shop")


def grey(tone):
    return np.stack([tone, tone, tone * 0.985], -1)


def carpet():
    """Two metres: short pile in squares, each laid across its neighbour."""
    n = 512
    y, x = np.mgrid[0:n, 0:n]
    turned = ((x // (n // 4)) + (y // (n // 4))) % 2 == 0
    pile = np.where(turned, rough((n, n), 1, 0.4, 30, stretch=(5, 1)), rough((n, n), 2, 0.4, 30, stretch=(1, 5)))
    seam = (x % (n // 4) < 1) | (y % (n // 4) < 1)
    return grey(0.40 + 0.13 * (pile - 0.5) + 0.012 * turned - 0.05 * seam)


def ceiling():
    """1.2 metres: two by two mineral tiles in white rails."""
    n = 512
    y, x = np.mgrid[0:n, 0:n]
    edge = np.minimum(np.minimum(x % 256, 255 - x % 256), np.minimum(y % 256, 255 - y % 256))
    holes = rough((n, n), 3, 0.2, 60) > 0.8
    tone = np.where(edge < 5, 0.95, 0.88 - 0.13 * holes + 0.03 * rough((n, n), 4, 1.5, 1, 20))
    return grey(np.where((edge >= 5) & (edge < 7), 0.62, tone))


def slat():
    """Ten centimetres: a board with the groove that hooks hang in."""
    n = 64
    y = np.mgrid[0:n, 0:n][0] / n
    tone = 0.31 + 0.05 * (1 - y) + 0.02 * rough((n, n), 5, 0.6, 2, stretch=(12, 1))
    tone = np.where(y > 0.84, 0.07 + 0.5 * np.maximum(y - 0.95, 0), tone)
    return grey(np.where(y < 0.04, 0.46, tone))


if __name__ == "__main__":
    os.makedirs(OUT, exist_ok=True)
    for name, draw in (("teppich_grau", carpet), ("decke_raster", ceiling), ("lamelle", slat)):
        save(os.path.join(OUT, name + ".png"), draw(), optimize=True)
