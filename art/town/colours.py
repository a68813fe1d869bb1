"""What the houses of each street are made of."""
from shapely.ops import substring

from geo import *

STREETS = [  # share of brick houses; plasters of those one can enter; two paints for wood
    (0.25, "#e9dcbc #dcc192 #efe8d6 #d3b78f", "#4c5f4a #5f4430"),  # ochre and cream
    (0.90, "#e8e4d6 #d9dccb #eeeadf", "#33503d #46614b"),  # brick and green
    (0.15, "#eceeed #c3ced6 #adbbc6 #dde2e4", "#38506b #5b7288"),  # blue-grey and white
    (0.20, "#e3c8ba #d0d6c3 #ede4d8 #d3b1a2", "#5f6e57 #6b4038"),  # rose and sage
    (0.60, "#efeadb #e4d8ba #c9d0cc", "#35454f #58352d"),  # yellow clinker
    (0.30, "#98594c #e9e4d7 #a46657 #e4decf", "#3d464d #573f30"),  # red and white
    (0.20, "#c6d6cb #e8dec6 #efede6 #b3c8bd", "#335652 #644b35"),  # mint and sand
    (0.20, "#d8ae8c #ebd4b4 #c99c7c #f0e6d7", "#4a392c #355047"),  # apricot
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
