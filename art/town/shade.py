"""How much of the sky each place of the ground sees, from above, a metre a pixel: shade.py (after make.py).

Houses, crowns, hedges and whatever else stands about take their part of it. The game dims the sky's light by this
picture, so that things stand in their own soft shade on days without sun and by night."""
import json
import os
import pickle
import sys
import cairo
from PIL import Image
from scipy.ndimage import gaussian_filter, minimum_filter
from geo import *
import plan

HERE = os.path.dirname(os.path.abspath(__file__))
FINE = 2  # pixels a metre, before it is made smaller
# How much of the sky they hide right below or beside them, and how far that reaches: metres, share.
HOUSE = ((0.7, 0.26), (2.6, 0.42), (7.0, 0.34))
CROWN = ((1.1, 0.58),)
LOW = ((0.45, 0.42), (1.2, 0.22))  # hedges, bushes, sheds, cars, benches ...
GROWN = {"wald": 3.6, "park": 3.2, "gartenbaum": 2.9, "einzel": 3.2}  # radius of the crowns that the game grows by itself
FLAT = ("surface_area", "paint", "manhole", "curb", "tree_bed", "grass_block", "bus_mark", "sandbox")
NOT_SEEN = ("wimpelkette", "fahrspur", "Teernaht", "Laubstreu", "Pfuetze", "Schneespur", "Maulwurf", "Kreide", "trittsteine", "gleis", "schnee", "kraehen", "Wieseninsel", "tuempel", "Decke")


class Layer:
    def __init__(self):
        x0, z0, x1, z1 = plan.WORLD
        self.size = int((x1 - x0) * FINE), int((z1 - z0) * FINE)
        self.im = cairo.ImageSurface(cairo.FORMAT_A8, *self.size)
        self.c = cairo.Context(self.im)
        self.c.scale(FINE, FINE)
        self.c.translate(-x0, -z0)

    def fill(self, ring, share=1.0):
        self.c.move_to(*ring[0])
        for p in ring[1:]:
            self.c.line_to(*p)
        self.c.close_path()
        self.c.set_source_rgba(0, 0, 0, share)
        self.c.fill()

    def disc(self, x, z, radius, share=1.0):
        self.c.arc(x, z, radius, 0, 2 * math.pi)
        self.c.set_source_rgba(0, 0, 0, share)
        self.c.fill()

    def line(self, o, width, share):
        self.c.set_line_width(max(width, 0.4))
        self.c.move_to(o["x"], o["z"])
        self.c.line_to(o["x2"], o["z2"])
        self.c.set_source_rgba(0, 0, 0, share)
        self.c.stroke()

    def seen(self, reaches):
        """The share of the sky that is left beside all that was drawn."""
        self.im.flush()
        w, h = self.size
        a = np.ndarray((h, self.im.get_stride()), np.uint8, self.im.get_data())[:, :w].astype(np.float32)
        a = a.reshape(h // FINE, FINE, w // FINE, FINE).mean((1, 3)) / 255
        return 1 - sum(share * gaussian_filter(a, metres) for metres, share in reaches), a


def picture(objects, buildings, grown, boxes):
    houses, crowns, low = Layer(), Layer(), Layer()
    for _, height, *ring in buildings:
        houses.fill(list(zip(ring[::2], ring[1::2])), min(0.55 + 0.06 * height, 1.0))
    for x, z, size, kind in grown:
        if kind in GROWN:
            crowns.disc(x, z, GROWN[kind] * size)
            low.disc(x, z, 0.35)
        else:
            low.disc(x, z, 1.2 * size, 0.8)
    for o in objects:
        kind, x, z = o["type"], o["x"], o["z"]
        model = o.get("model", "")
        if kind in FLAT or any(name in model for name in NOT_SEEN):
            continue
        if model in boxes:
            x0, y0, z0, x1, y1, z1 = boxes[model]
            size = o.get("size", 1)
            if model.startswith("Baum/"):
                crowns.disc(x, z, 0.25 * (x1 - x0 + z1 - z0) * size)
                low.disc(x, z, 0.35)
            elif y1 * size > 0.2:
                turn = math.radians(o.get("rot", 0))
                low.fill(list(rect((x, z), (math.cos(turn), math.sin(turn)), (x1 - x0) * size / 2, (z1 - z0) * size / 2).exterior.coords), min(0.3 + 0.6 * y1 * size, 1.0))
        elif "x2" in o:
            is_hedge = kind in ("hedge", "thuja_row", "wall")
            low.line(o, o.get("width", 0.8 if kind == "thuja_row" else 0.3), 1.0 if is_hedge else 0.4)
        elif kind == "car":
            turn = math.radians(o.get("rot", 0))
            low.fill(list(rect((x, z), (math.cos(turn), math.sin(turn)), 0.9, 2.1).exterior.coords))
        elif kind in ("garden_tree", "tree"):
            crowns.disc(x, z, o.get("size", 2))
        elif kind in ("bin", "bench", "utility_box", "waste_bin"):
            low.disc(x, z, 0.45)
    beside, footprint = houses.seen(HOUSE)
    sky = beside * crowns.seen(CROWN)[0] * low.seen(LOW)[0]
    return np.where(minimum_filter(footprint, 5) > 0.3, 1.0, sky)  # whoever stands in a room has its own light


def write(T, out):
    data = lambda *path: json.load(open(os.path.join(out, *path)))
    boxes = json.load(open(os.path.join(HERE, "..", "..", "content", "objects", "boxes.json")))
    sky = picture(data("data", "map_objects.json")["objects"], data("data", "town.json")["buildings"], T.grown, boxes)
    Image.fromarray((sky.clip(0, 1) * 255 + 0.5).astype(np.uint8)).save(os.path.join(out, "textures", "open_sky.jpg"), quality=90)


if __name__ == "__main__":
    with open(os.path.join(HERE, ".made", "town.pickle"), "rb") as f:
        write(pickle.load(f), sys.argv[1] if len(sys.argv) > 1 else os.path.join(HERE, "..", "..", "content"))
