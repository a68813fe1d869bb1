"""A detached house of the seventies, lived in by four. The front door is at its left end."""
from plan import *

SIZE = [11.0, 8.5]
WOOD = "tex:parkett.jpg@0.446"


def build():
    g, u = storey("erdgeschoss", 0.15, 2.65, SIZE), storey("obergeschoss", 2.9, 5.35, SIZE)
    t = 0.06  # half an inner wall

    # Ground floor: hall with the stair, kitchen behind it, guest toilet, study, and one large living room
    g["doors"] = [dict(side="front", at=[1.25, 2.2], role="front"), dict(side="back", at=[7.0, 7.9], role="terrace", name="Terrassentuer")]
    wall(g, (0, 3.46 + t), (5.06 - t, 5.06 + t), (2.45, 3.3, "n+"))
    wall(g, (3.46 - t, 3.46 + t), (0, 5.06 - t), (1.0, 1.88, "e+"), (3.95, 4.85, "e+"))
    wall(g, (3.46 - t, 3.46 + t), (5.06 + t, 8.5), (7.1, 6.2, "e-"))
    wall(g, (5.26 - t, 5.26 + t), (0, 3.36 - t))
    wall(g, (3.46 + t, 11), (3.36 - t, 3.36 + t), (5.6, 6.5, "n-"))
    for side, at, w, *more in [
        ("front", 0.5, 0.5), ("front", 4.4, 0.6), ("front", 7.6, 1.6), ("front", 9.9, 0.9),
        ("right", 1.7, 1.2), ("right", 6.0, 2.0), ("back", 5.2, 1.6), ("back", 9.5, 2.0), ("back", 1.6, 1.4), ("left", 6.8, 1.0),
    ]:
        window(g, side, at, w, (1.35, 2.0) if w <= 0.6 else (0.9, 2.15), double=w > 1.3)

    hall = Room(g, (0, 3.4), (0, 5.0), "tiles", [[1.2, 1.4], [2.85, 3.6]])
    hall.paint("#d6cbb4")
    hall.bookshelf("left", 1.9, 0.9, 1.0, wood="#c8b48c", boards=3)
    hall.box("front", (2.45, 3.3), (0, 0.03), (1.55, 1.65), "#8a6a48")
    for i, c in enumerate(["#31465e", "#7a2f2a", "#4d5a3a"]):
        hall.box("front", (2.5 + i * 0.28, 2.7 + i * 0.28), (0.03, 0.15), (0.75, 1.58), c)
    hall.box("front", (2.4, 3.35), (0.0, 0.3), (0.0, 0.25), "#c8b48c", True)
    hall.rug((1.15, 2.3), (0.15, 0.85), "#5d5448", "#3f3a33")
    hall.picture("left", 0.75, 0.42, 0.42, "minimap.jpg", 1.3)

    kitchen = Room(g, (0, 3.4), (5.12, 8.5), "tiles")
    kitchen.kitchen("back", 0.0, [(0.6, "oben"), (1.0, "spuele"), (0.6, "fenster")], front="#dfe3dc")
    kitchen.kitchen("left", 0.0, [(0.62, "kuehlschrank"), (0.6, "herd"), (0.6, ""), (0.95, "")], front="#dfe3dc", upper=False)
    kitchen.model("gegenstaende/energieriegel.glb", 0.3, 2.0, 0.9, 40)
    kitchen.box("back", (0.95, 1.05), (0.12, 0.2), (0.9, 1.12), "#9d3b2b")
    kitchen.box("back", (0.1, 0.4), (0.15, 0.4), (0.9, 1.1), "metal")

    toilet = Room(g, (3.52, 5.2), (0, 3.3), "tiles")
    toilet.tiled("#7d9a9d")
    toilet.stand("wc", "right", 0.6)
    toilet.stand("sink", "back", 0.85)
    toilet.bath_mat((0.3, 1.0), (2.1, 2.7))
    toilet.box("right", (1.5, 2.5), (0, 0.02), (1.2, 1.24), "metal")
    toilet.box("right", (1.6, 2.1), (0.01, 0.035), (0.7, 1.24), "#7d9a9d")

    study = Room(g, (5.32, 11), (0, 3.3), WOOD, [[7.2, 1.6], [9.6, 1.6]])
    study.paint("#c2ccb8")
    study.stand("desk", "front", 4.6)
    study.put("office_chair", at=[9.92, 1.15], facing="n-")
    study.bookshelf("back", 3.0, 1.6)
    study.bookshelf("back", 4.6, 1.4)
    study.stand("sofa", "left", 1.2, w=1.9, d=0.85)
    study.rug((1.2, 3.0), (0.6, 2.0), "#6d4a3a")
    study.curtains("front", 2.28, 1.6, "#a8b5a0")
    study.picture("left", 1.2, 0.9, 0.6, "splash.png", 1.25)
    study.plant(5.3, 2.8, 0.9)

    living = Room(g, (3.52, 11), (3.42, 8.5), WOOD, [[5.4, 6.2], [8.9, 6.0]])
    living.paint("#ece2cf", "#b4c0b4")
    living.rug((3.6, 6.5), (1.0, 3.3), "#7c3f36")
    living.stand("sofa", "front", 5.0, w=2.4, d=0.9)
    living.stand("sofa", "right", 2.1, w=1.7, d=0.9)
    living.put("box", e=[8.0, 9.2], n=[5.1, 5.7], y=[0.36, 0.41], mat="#6b4d33", solid=True)
    for e in (8.04, 9.1):
        for n in (5.14, 5.6):
            living.put("box", e=[e, e + 0.06], n=[n, n + 0.06], y=[0, 0.36], mat="#6b4d33", solid=False)
    living.model("gegenstaende/kerze.glb", 5.0, 1.95, 0.41)
    living.put("box", e=[8.2, 8.45], n=[5.25, 5.42], y=[0.41, 0.43], mat="#31465e", solid=False)
    living.put("tv", at=[7.1 + 1.6, 8.2], look=[8.7, 5])
    living.curtains("right", 2.58, 2.0, "#c9b893")
    living.curtains("back", 5.98, 2.0, "#c9b893")
    living.dining((1.25, 3.05), (2.9, 3.8), "#8c3b32")
    living.dresser("left", 4.5, 1.0, 0.85)
    living.picture("left", 4.5, 0.6, 0.45, "splash_weihnacht.webp", 1.3)
    living.lamp(7.1, 0.5)
    living.plant(1.5, 0.35, 1.2)

    # Upper floor: round the landing bath, bedroom, two children's rooms and a sewing room
    wall(u, (0, 3.46 + t), (5.06 - t, 5.06 + t), (2.45, 3.3, "n+"))
    wall(u, (3.46 + t, 7.26 - t), (5.06 - t, 5.06 + t), (4.0, 4.9, "n+"))
    wall(u, (3.46 - t, 3.46 + t), (5.06 + t, 8.5))
    wall(u, (7.26 - t, 7.26 + t), (3.84 + t, 8.5), (4.05, 4.9, "e+"))
    wall(u, (5.46 + t, 11), (3.84 - t, 3.84 + t), (5.8, 6.7, "n-"))
    wall(u, (5.46 - t, 5.46 + t), (0, 3.84 + t))
    wall(u, (0, 5.46 - t), (2.74 - t, 2.74 + t), (2.6, 3.45, "n-"))
    for side, at, w in [("front", 1.4, 1.2), ("front", 4.0, 1.2), ("front", 7.4, 1.4), ("front", 9.7, 1.4), ("right", 1.9, 1.2),
                        ("right", 6.2, 1.4), ("back", 9.2, 1.6), ("back", 5.3, 1.6), ("back", 1.7, 1.0), ("left", 3.9, 0.9)]:
        window(u, side, at, w, (0.9, 2.05), double=w > 1.3)

    Room(u, (2.45, 5.4), (2.8, 5.0), WOOD, [[4.0, 4.0]]).paint("#d6cbb4")
    landing = Room(u, (5.4, 7.2), (3.9, 5.0), WOOD)
    landing.paint("#d6cbb4")
    landing.picture("front", 1.58, 0.3, 0.4, "splash_ostern.webp", 1.3)

    bath = Room(u, (0, 3.4), (5.12, 8.5), "tiles")
    bath.tiled("#4f7a8c")
    bath.stand("bathtub", "left", 2.4, w=1.75)
    bath.stand("sink", "right", 1.95)
    bath.stand("wc", "right", 2.85)
    bath.stand("washer", "left", 0.5)
    bath.bath_mat((1.0, 1.9), (1.9, 2.6))
    bath.box("left", (1.5, 3.3), (0, 0.01), (0.58, 1.3), "#9db4b8")

    sleep = Room(u, (3.52, 7.2), (5.12, 8.5), WOOD)
    sleep.paint("#c6d0d8")
    sleep.stand("double_bed", "right", 1.75, color="#7c8a6a")
    sleep.closet("left", 2.15, 2.4)
    for n in (0.45, 3.0):
        sleep.dresser("right", n, 0.45, 0.5, 0.4, rows=2)
    sleep.curtains("back", 1.78, 1.6, "#d9cdb8", 2.15)
    sleep.rug((0.9, 1.5), (0.9, 2.6), "#9c8f7c")

    boy = Room(u, (7.32, 11), (3.9, 8.5), WOOD)
    boy.paint("#bcd0dc")
    boy.stand("bed", "right", 3.9, color="#3c6e8f", w=0.95)
    boy.stand("desk", "right", 1.9, w=1.4)
    boy.put("office_chair", at=[9.85, 5.8], facing="e-")
    boy.put("shelf", at=[9.6, 3.91], facing="n+", w=1.2, h=1.6)
    boy.put("model_plane", at=[9.0, 6.4], rot=35, y=1.95, hang=True)
    boy.rug((0.9, 2.2), (1.6, 3.4), "#3f5f6f")
    boy.picture("left", 2.6, 0.8, 0.5, "splash.png", 1.3)
    boy.closet("left", 3.9, 1.1, 1.9, 0.55, "#b9c7cc", 2)

    girl = Room(u, (5.52, 11), (0, 3.78), WOOD, [[8.2, 1.9]])
    girl.paint("#e6d3d6")
    girl.stand("bed", "right", 2.6, color="#a8556b", w=0.95)
    girl.stand("desk", "front", 4.2, w=1.4)
    girl.put("office_chair", at=[9.7, 1.1], facing="n-")
    girl.closet("back", 3.0, 1.6, 2.0, 0.55, "#e6d3d6", 2)
    girl.bookshelf("left", 1.0, 1.2, 1.5, wood="#efe9df")
    girl.rug((1.4, 3.2), (1.0, 2.4), "#c78d96")
    girl.curtains("front", 1.88, 1.4, "#d8a9b0", 2.1)
    girl.plant(0.4, 2.3, 0.7)

    sewing = Room(u, (0, 5.4), (0, 2.68), WOOD, [[1.5, 1.3], [4.0, 1.3]])
    sewing.paint("#e0d8c2")
    sewing.put("table", e=[0.5, 2.1], n=[0.06, 0.75])
    sewing.put("chair", at=[1.3, 1.35], facing="n-")
    sewing.dresser("left", 1.9, 1.0, 0.9)
    sewing.closet("right", 1.3, 1.9, 2.1)
    sewing.put("box", e=[0.9, 1.25], n=[0.2, 0.4], y=[0.75, 1.0], mat="#2e2f33", solid=False)
    sewing.rug((2.2, 3.6), (0.6, 1.9), "#a2804d")

    porch(g, "front", [1.25, 2.2])
    flower_boxes(u, "front")
    for s in (g, u):
        shutters(s, "#2c6f7a")
    return dict(
        buildings="H_-0022_+0098 H_-0228_+0011 H_-0225_+0031 H_-0216_+0057 H_-0184_+0086 H_+0047_+0133 H_+0147_-0128",
        size=SIZE, lamps_on=True, lamp_energy=0.75, lamp_range=6.5, floors=[g, u],
        stairs=[{"from": "erdgeschoss", "to": "obergeschoss", "e": [0, 2.45], "n": [2.8, 5.0], "divider": [3.85, 3.95], "turn_e": 1.2,
                 "straight": 5, "winders": 5, "railing": True}],
    )
