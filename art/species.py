"""What grows in Wendelmoor: one table for those who make the models and for the town that plants them."""
import json
import os

CONTENT = os.environ.get("CONTENT", os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "content"))

# The game itself sows Tree-01-1 to Tree-03-4 in gardens and woods, and Bush-01 to -04.
TREES = {
    "Tree-01-1": "linde", "Tree-01-2": "apfel", "Tree-01-3": "linde", "Tree-01-4": "eiche",
    "Tree-02-1": "birke", "Tree-02-2": "birke", "Tree-02-3": "birke", "Tree-02-4": "buche",
    "Tree-03-1": "fichte", "Tree-03-2": "kiefer", "Tree-03-3": "fichte", "Tree-03-4": "kiefer",
    "Tree-04-1": "blutbuche",
}  # fmt: skip
BUSHES = {"Bush-01": "hasel", "Bush-02": "flieder", "Bush-03": "rose", "Bush-04": "rhododendron"}

# The plan says only what kind of tree stands somewhere.
PLANTED = {
    "laub": ("linde", "linde", "eiche", "buche"),
    "allee": ("linde",),
    "obst": ("apfel",),
    "birke": ("birke",),
    "nadel": ("fichte", "fichte", "kiefer"),
    "blut": ("blutbuche",),
}


def models(art):
    """Files below objects/ that may stand for a kind of the plan, the commoner ones more than once."""
    return [f"Baum/{file}.glb" for kind in PLANTED[art] for file, species in TREES.items() if species == kind]


_boxes = {}


def radius(model):
    """Crown radius at size 1, from the boxes of the finished models."""
    if not _boxes:
        with open(os.path.join(CONTENT, "objects", "boxes.json")) as f:
            _boxes.update(json.load(f))
    low_x, _, low_z, high_x, _, high_z = _boxes[model]
    return max(high_x - low_x, high_z - low_z) / 2
