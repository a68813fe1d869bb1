"""Builds the whole town: python3 make.py [-p] [OUT]   (-p: pictures too, OUT: instead of the repository's content/).

Debian packages: python3-numpy python3-scipy python3-shapely python3-cairo python3-pil python3-networkx
"""
import os
import pickle
import sys
import time
import warnings

warnings.filterwarnings("ignore", category=DeprecationWarning)
warnings.filterwarnings("ignore", message="STRtree")
here = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, os.path.dirname(here))
import build
import draw
import export
import plan
import shade
import veg
from fixed import PLAYFIELD

words = [a for a in sys.argv[1:] if not a.startswith("-")]
out, t = words[0] if words else os.path.join(here, "..", "..", "content"), time.time()
os.makedirs(os.path.join(here, ".made"), exist_ok=True)


def lap(what):
    print("%6.1f s  %s" % (time.time() - t, what), flush=True)


T = build.build()
lap("%d streets, %d buildings, %d lots" % (len(T.streets), len(T.buildings), len(T.lots)))
T.zones = veg.data(T)
T.grown = veg.grow(T, T.zones)
lap("%d plants the game will grow" % len(T.grown))
export.write(T, out)
with open(os.path.join(here, ".made", "town.pickle"), "wb") as f:  # for check.py, pictures.py and other tools
    pickle.dump(T, f)
lap("model and data files")
if "-p" in sys.argv:
    textures = os.path.join(out, "textures")
    draw.ground(T, PLAYFIELD, 8, os.path.join(textures, "osm_ground_detail.jpg"))
    # 2048 pixels wide: at twice that, reading it would be half of a client's start.
    draw.ground(T, plan.WORLD, 2, os.path.join(textures, "osm_ground_area.jpg"), shrink=2)
    draw.aerial(T, plan.WORLD, 1, os.path.join(textures, "minimap.jpg"), fine=False)
    shade.write(T, out)
    lap("ground pictures, minimap and the sky's shade")
