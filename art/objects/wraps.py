#!/usr/bin/python3
"""Bulbs wound round the finished trees: content/data/xmas_wrap.json. Run it after build.py has changed a tree."""
import glob
import json
import math
import os

import numpy as np
from scipy.spatial import cKDTree

from gltf import CONTENT, parts

STEP = 0.42  # metres from bulb to bulb
RISE = 0.95  # and from turn to turn
SECTORS = 12
HOLD = 0.3  # how far a twig may be


def spread(corners):
    """Points all over the triangles, not only at their corners."""
    a, b, c = corners[0::3], corners[1::3], corners[2::3]
    shares = [(i / 6, j / 6) for i in range(7) for j in range(7 - i)]
    return np.concatenate([a + (b - a) * u + (c - a) * v for u, v in shares])


def wound(points, high):
    """Up the trunk, then in a spiral that lies on the crown."""
    held = cKDTree(spread(points))
    around = np.arctan2(points[:, 2], points[:, 0])
    out = np.hypot(points[:, 0], points[:, 2])

    def skin(y, a):
        near = np.abs(points[:, 1] - y) < 0.7
        aside = np.abs((around - a + math.pi) % (2 * math.pi) - math.pi) < 2 * math.pi / SECTORS
        found = out[near & aside]
        return np.quantile(found, 0.9) if len(found) else 0.2

    bulbs, y, a, radius = [], 1.2, 0.0, None
    while y < high - 0.08 * high:
        r = max(min(skin(y, a), skin(y + 0.6, a)) * 1.02, 0.22)
        radius = r if radius is None else min(radius + (r - radius) * 0.35, r * 1.1)  # out slowly, in at once
        bulb = radius * math.cos(a), y, radius * math.sin(a)
        if radius < 0.4 or held.query(bulb)[0] < HOLD:  # none hangs in the air
            bulbs += [round(v, 2) for v in bulb]
        turn = min(STEP / radius, 0.9)
        a = (a + turn + math.pi) % (2 * math.pi) - math.pi
        y += max(RISE if radius > 0.6 else 0.3, 0.1) * turn / (2 * math.pi)
    return bulbs


if __name__ == "__main__":
    wraps = {}
    for path in sorted(glob.glob(os.path.join(CONTENT, "objects/Baum/*.glb"))):
        name = "Baum/" + os.path.basename(path)
        points = np.concatenate([p[2] for p in parts("objects/" + name)])
        high = float(points[:, 1].max())
        if high >= 5:
            wraps[name] = dict(hoehe=round(high, 2), punkte=wound(points, high))
            print(f"{name:24} {high:5.1f} m {len(wraps[name]['punkte']) // 3:4} bulbs")
    with open(os.path.join(CONTENT, "data/xmas_wrap.json"), "w") as f:
        json.dump(wraps, f, separators=(",", ":"))
