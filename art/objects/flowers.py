"""Beds of flowers, about a metre and a half along x: for front gardens, graves and squares."""
import math

import numpy as np

from kit import model
from trees import Crown

BEDS = "objects/Blumen/"


def bed(m, colors, high, heads, wide=0.045, tint=(1, 1, 1), long=1.6, deep=0.6):
    """A low bush with heads on its skin; the far version has fewer and larger ones."""
    rng = np.random.default_rng(len(colors) * 7 + heads)
    top = high * 0.52
    c = Crown(m, (0, top, 0), (long / 2, top, deep / 2), heads)
    c.core((0, top * 0.8, 0), (long / 2 * 0.92, top * 0.95, deep / 2 * 0.92), 7, 4, light=0.62, tint=tint)
    c.cloud(
        (0, top, 0),
        (long / 2, top * 0.95, deep / 2),
        34,
        high * 0.72,
        ["hecke", "thuja"],
        hollow=0.9,
        tilt=0.3,
        lean=0.8,
    )
    c.done(tint=tint, dark=0.55)
    n, grow = [(heads, 1), (heads // 2, 1.35), (heads // 4, 1.9)][m.detail]
    for k in range(n):
        t = (k + 0.5) / n
        a, r = k * 2.399963, math.sqrt(t) * 0.95
        y = top + top * math.sqrt(1 - (r * 0.9) ** 2) + rng.uniform(0.0, 0.09) * high
        head = np.array((long / 2 * r * math.cos(a), y, deep / 2 * r * math.sin(a)))
        w = 1.35 * wide * grow * rng.uniform(0.75, 1.2)
        tone = np.array(colors[int(rng.integers(len(colors)))]) * rng.uniform(0.85, 1.1)
        turn = rng.uniform(0, math.pi)
        rim = [head + (w * math.cos(turn + c), 0.1 * w * (i % 2), w * math.sin(turn + c)) for i, c in enumerate((0, 1.57, 3.14, 4.71))]
        m.add(
            [*rim, head + (0, w * 0.9, 0)],
            [[1, 0, 4], [2, 1, 4], [3, 2, 4], [0, 3, 4]],
            "plain",
            colors=np.clip(np.outer((0.62, 0.78, 0.62, 0.78, 1.12), tone), 0, 1),
            shade=False,
        )


BED = dict(tris=(390, 190, 80))


@model(BEDS + "Tulpen.glb", seed=1, **BED)
def tulips(m):
    bed(m, [(0.80, 0.12, 0.10), (0.93, 0.72, 0.14), (0.80, 0.12, 0.10), (0.90, 0.50, 0.55)], 0.40, 44)


@model(BEDS + "Lavendel.glb", seed=2, **BED)
def lavender(m):
    bed(m, [(0.46, 0.36, 0.72), (0.55, 0.44, 0.78)], 0.46, 60, wide=0.028, tint=(0.85, 1.0, 1.0))


@model(BEDS + "Rosen.glb", seed=3, **BED)
def roses(m):
    bed(m, [(0.78, 0.18, 0.28), (0.92, 0.62, 0.66), (0.93, 0.90, 0.84)], 0.58, 34, wide=0.050)


@model(BEDS + "Ringelblumen.glb", seed=4, **BED)
def marigolds(m):
    bed(m, [(0.95, 0.55, 0.10), (0.95, 0.72, 0.16)], 0.28, 44, wide=0.040)
