#!/usr/bin/python3
"""Bulbs wound round the finished trees: content/data/xmas_wrap.json. Run it after build.py has changed a tree."""
import glob
import json
import math
import os

import numpy as np

from gltf import CONTENT, parts

STEP = 0.42  # metres from bulb to bulb
RISE = 0.95  # and from turn to turn
SECTORS = 12


def wound(points, high):
    """Up the trunk, then in a spiral that lies on the crown."""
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
        bulbs += [round(radius * math.cos(a), 2), round(y, 2), round(radius * math.sin(a), 2)]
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
