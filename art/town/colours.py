"""What the houses of each street are made of."""
from shapely.ops import substring

from geo import *

STREETS = [  # share of brick houses; plasters of those one can enter; two paints for wood
    (0.25, "#e9dcbc #dcc192 #efe8d6 #d3b78f", "#3d7a58 #a4502e"),  # ochre and cream
    (0.90, "#e8e4d6 #d9dccb #eeeadf", "#1f6a4a #2c6f7a"),  # brick and green
    (0.15, "#eceeed #c3ced6 #adbbc6 #dde2e4", "#2f5f8f #4f86a8"),  # blue-grey and white
    (0.20, "#e3c8ba #d0d6c3 #ede4d8 #d3b1a2", "#6d8f5f #9c3f3c"),  # rose and sage
    (0.60, "#efeadb #e4d8ba #c9d0cc", "#2b5a73 #8c3b2c"),  # yellow clinker
    (0.30, "#98594c #e9e4d7 #a46657 #e4decf", "#a8322c #2f4a5c"),  # red and white
    (0.20, "#c6d6cb #e8dec6 #efede6 #b3c8bd", "#2c8078 #b5702e"),  # mint and sand
    (0.20, "#d8ae8c #ebd4b4 #c99c7c #f0e6d7", "#b5582f #2f7060"),  # apricot
]
PART = 260  # metres of a long street that look alike


def build(T):
    """Of each of them its houses: a building belongs to the street that it stands nearest to."""
    parts, paints = [], []
    for s in T.streets:
        count = max(1, round(s["line"].length / PART))
        for i in range(count):
            line = substring(s["line"], s["line"].length * i / count, s["line"].length * (i + 1) / count)
            around = {k for other, k in zip(parts, paints) if other.distance(line) < 45}
            order = [int(k) for k in rng("paint", s["name"], i).permutation(len(STREETS))]
            parts.append(line)
            paints.append(next((k for k in order if k not in around), order[0]))
    near = Index(parts, list(zip(parts, paints)))
    houses = [[] for _ in STREETS]
    for b in T.buildings:
        c = b["poly"].centroid
        found = near.near(c.buffer(90))
        b["street"] = min(found, key=lambda p: p[0].distance(c))[1] if found else 0
        houses[b["street"]].append(b["id"])
    return [
        dict(brick_houses=share, paints=paints.split(), houses=names)
        for (share, _, paints), names in zip(STREETS, houses)
    ]


def seed_of(name):
    """By which the game chooses a house's looks."""
    h = 2166136261
    for c in name.encode():
        h = (h ^ c) * 16777619 & 0xFFFFFFFF
    return h % 10007 / 10007


def is_brick(b):
    """The same rule as in the game's facades."""
    return b["style"] == "putz" and seed_of(b["id"]) < STREETS[b["street"]][0] or b["style"] == "rosa" and seed_of(b["id"]) < 0.25
