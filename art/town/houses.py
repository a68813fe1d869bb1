"""Houses that one can enter: which template stands in which building."""
import json
import math
import os

import colours
from geo import *

TEMPLATES = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content", "data", "houses")
FRONTS = {"GruenesHaus": (0, -1)}  # of those without a door in the town's plan


def templates():
    for file in sorted(os.listdir(TEMPLATES)):
        with open(os.path.join(TEMPLATES, file)) as f:
            yield file[:-5], json.load(f)


def build(T):
    """Keys of a map object each: the front is where the town has its door, and the plan is mirrored to fit it."""
    buildings = {b["id"]: b for b in T.buildings}
    yield dict(mesh="RotesHaus", color="#9b4438")  # the game knows what is in there
    for template, data in templates():
        width = data["size"][0]
        at = next(sum(d["at"]) / 2 for floor in data["floors"] for d in floor["doors"] if d.get("role") == "front")
        for name in data["buildings"].split():
            b = buildings[name]
            q, n = b.get("entrance") or (None, FRONTS[name])
            right = (n[1], -n[0])  # as seen by someone who looks at the front
            along = [x * right[0] + z * right[1] for x, z in b["poly"].exterior.coords]
            door = (q[0] * right[0] + q[1] * right[1] - min(along) - 0.3) / (max(along) - min(along) - 0.6) if q else 0
            r = rng("house", name)
            yield dict(
                mesh=name,
                template=template,
                facing=round(math.degrees(math.atan2(n[0], -n[1])) % 360, 1),
                color=data.get("plaster") or str(r.choice(colours.STREETS[b["street"]][1].split())),
                **({"plaster_top": data["plaster_top"]} if "plaster_top" in data else {}),
                **({"mirrored": True} if q and abs(1 - at / width - door) < abs(at / width - door) else {}),
            )
