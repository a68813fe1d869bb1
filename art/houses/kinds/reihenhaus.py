"""A narrow terraced house: windows only to the street and to the garden. Its people read, cook, and mend bicycles."""
from plan import *

SIZE = [5.6, 9.8]
BOARDS = "tex:parkett.jpg@0.446"


def build():
    g, u = storey("erdgeschoss", 0.15, 2.65, SIZE), storey("obergeschoss", 2.9, 5.35, SIZE)
    t = 0.06
    g["doors"] = [dict(side="front", at=[0.85, 1.75], role="front"), dict(side="back", at=[0.7, 1.6], role="terrace", name="Gartentuer")]
    wall(g, (0, 5.6), (5.66 - t, 5.66 + t), (2.55, 3.4, "n+"))
    wall(g, (3.56 - t, 3.56 + t), (0, 5.66 - t), (2.2, 3.05, "e+"))
    window(g, "front", 4.6, 1.2)
    window(g, "front", 2.6, 0.6, (1.2, 2.05))
    window(g, "back", 3.8, 2.4, (0.6, 2.15), panes=2)

    hall = Room(g, (0, 3.5), (0, 5.6), "tiles", [[1.4, 1.6], [3.0, 4.6]])
    hall.paint("#c6cfba")
    hall.rug((0.8, 1.9), (0.2, 0.9), "#4a5b4e", "#3a4a3e")
    hall.dresser("left", 2.0, 0.9, 0.85, 0.35, "#9c7a52")
    hall.box("left", (1.55, 2.45), (0, 0.03), (1.2, 1.9), "#6b4d33")
    hall.box("left", (1.6, 2.4), (0.03, 0.035), (1.25, 1.85), "mirror")
    hall.model("Stadt/fahrrad.glb", 2.35, 1.1, 0, 4, 0.95, True)
    hall.box("right", (0.3, 1.6), (0, 0.03), (1.6, 1.7), "#6b4d33")
    for i, c in enumerate(["#54616b", "#8a3b32", "#c2a15a", "#2f3a33"]):
        hall.box("right", (0.35 + i * 0.32, 0.58 + i * 0.32), (0.03, 0.14), (0.8, 1.63), c)

    kitchen = Room(g, (3.62, 5.6), (0, 5.6), "tex:beton.jpg@0.5", [[4.4, 1.4], [4.4, 4.2]])
    kitchen.paint("#dfe6da")
    kitchen.kitchen("right", 0.05, [(0.6, "herd"), (1.0, "spuele"), (1.0, "schrank"), (0.6, "schrank"), (0.62, "kuehlschrank")], front="#7f9a86", top="#c9b48f")
    kitchen.box("right", (4.2, 5.2), (0.02, 0.5), (0.70, 0.74), "#8a6a48", True)
    kitchen.chair((4.85, 4.7), "e+")
    kitchen.picture("left", 4.2, 0.5, 0.5, "orvo_logo.png", 1.4)

    living = Room(g, (0, 5.6), (5.72, 9.8), BOARDS, [[1.6, 7.8], [4.0, 7.8]])
    living.paint("#e9e4d8", "#a9bcc0")
    living.panel("#c7d0c4", 0.85)
    living.rug((2.2, 4.4), (1.2, 3.1), "#2f4f5a")
    living.stand("sofa", "right", 2.1, w=2.1, d=0.9)
    living.bookshelf("front", 0.85, 1.5, 2.2)
    living.bookshelf("front", 4.6, 1.7, 2.2)
    living.put("box", e=[2.8, 3.8], n=[7.6, 8.2], y=[0.34, 0.39], mat="#8a6a48", solid=True)
    for e in (2.85, 3.69):
        for n in (7.65, 8.09):
            living.put("box", e=[e, e + 0.06], n=[n, n + 0.06], y=[0, 0.34], mat="#8a6a48", solid=False)
    living.model("gegenstaende/kerze.glb", 3.2, 2.2, 0.39)
    living.curtains("back", 3.8, 2.4, "#6f8a87")
    living.dresser("left", 2.0, 1.4, 0.75)
    living.picture("left", 2.0, 1.0, 0.6, "minimap.jpg", 1.2)
    living.lamp(5.25, 3.75)
    living.plant(2.05, 3.75, 1.0)

    wall(u, (0, 5.6), (5.66 - t, 5.66 + t), (2.55, 3.4, "n+"))
    wall(u, (0, 5.6), (3.36 - t, 3.36 + t), (2.55, 3.4, "n-"))
    wall(u, (3.56 - t, 3.56 + t), (3.36 + t, 5.66 - t), (3.9, 4.7, "e+"))
    window(u, "front", 1.5, 1.2, (0.9, 2.05))
    window(u, "front", 4.1, 1.2, (0.9, 2.05))
    window(u, "back", 1.5, 1.2, (0.9, 2.05))
    window(u, "back", 4.1, 1.2, (0.9, 2.05))
    Room(u, (2.45, 3.5), (3.42, 5.6), BOARDS, [[3.0, 4.4]]).paint("#c6cfba")

    bath = Room(u, (3.62, 5.6), (3.42, 5.6), "tiles")
    bath.stand("bathtub", "right", 1.1, w=1.7)
    bath.tiled("#7f9a86")
    bath.stand("wc", "back", 0.29)
    bath.stand("sink", "back", 0.84)
    bath.bath_mat((0.5, 1.15), (0.75, 1.3), "#7f9a86")

    sleep = Room(u, (0, 5.6), (0, 3.3), BOARDS, [[2.8, 1.6]])
    sleep.paint("#ddd3dc")
    sleep.panel("#cfc3c9", 0.85)
    sleep.stand("double_bed", "left", 1.55, color="#6b5b7a", w=1.6)
    sleep.closet("right", 1.6, 2.0, 2.15)
    sleep.dresser("left", 0.4, 0.4, 0.5, 0.4, rows=2)
    sleep.curtains("front", 1.5, 1.2, "#b7a6b5", 2.1)
    sleep.curtains("front", 4.1, 1.2, "#b7a6b5", 2.1)
    sleep.rug((2.3, 3.4), (0.8, 2.3), "#8c7d93")

    work = Room(u, (0, 5.6), (5.72, 9.8), BOARDS, [[1.5, 7.8], [4.2, 7.8]])
    work.paint("#d8dac6")
    work.stand("workbench", "left", 2.3, w=2.2)
    work.model("Stadt/fahrrad.glb", 1.9, 2.4, 0, 85, 0.95, True)
    work.stand("shelf", "front", 1.0, w=1.6)
    work.stand("bed", "right", 2.9, color="#4f7a5b", w=0.95)
    work.bookshelf("right", 0.9, 1.2, 1.9)
    work.rug((3.0, 4.4), (1.6, 3.4), "#8f8a72")
    work.put("model_plane", at=[3.0, 7.6], rot=120, y=2.0, hang=True, color="#c28a2d")
    porch(g, "front", [0.85, 1.75], "#3f4347")
    flower_boxes(u, "front", "#5b6366")
    for s in (g, u):
        shutters(s, "#9c3f3c")
    return dict(
        buildings="Sonnentau_O_6 Sonnentau_O_5 Sonnentau_O_4 Sonnentau_O_3 Sonnentau_O_2",
        size=SIZE, lamps_on=True, lamp_energy=0.75, lamp_range=6.5, floors=[g, u],
        stairs=[{"from": "erdgeschoss", "to": "obergeschoss", "e": [0, 2.45], "n": [3.42, 5.6], "divider": [4.46, 4.56], "turn_e": 1.2,
                 "straight": 5, "winders": 5, "railing": True}],
    )
