"""Writes the house templates: python3 make.py [OUT]   (OUT: instead of the repository's content/)."""
import glob
import os
import runpy
import sys

here = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, here)
import plan

out = os.path.join(sys.argv[1] if len(sys.argv) > 1 else os.path.join(here, "..", "..", "content"), "data", "houses")
os.makedirs(out, exist_ok=True)
for file in sorted(glob.glob(os.path.join(here, "kinds", "*.py"))):
    template = runpy.run_path(file)["build"]()
    plan.write(os.path.join(out, os.path.basename(file)[:-3] + ".json"), template)
    print("%s: %d pieces" % (os.path.basename(file), sum(len(f["furniture"]) for f in template["floors"])))
