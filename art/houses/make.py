"""Writes the house templates: python3 make.py [OUT]   (OUT: instead of the repository's content/)."""
import importlib
import os
import sys

here = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, here)
import plan

HOUSES = {"familienhaus": "family", "gruenes_haus": "green", "fachwerkhaus": "timber", "reihenhaus": "row", "wohnungen": "flats", "werkstatt": "workshop", "ladenzeile": "shops"}

out = os.path.join(sys.argv[1] if len(sys.argv) > 1 else os.path.join(here, "..", "..", "content"), "data", "houses")
os.makedirs(out, exist_ok=True)
for name, module in HOUSES.items():
    template = importlib.import_module(module).build()
    plan.write(os.path.join(out, name + ".json"), template)
    print("%s: %d pieces" % (name, sum(len(f["furniture"]) for f in template["floors"])))
