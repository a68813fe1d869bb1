"""The green house: a cellar that smells of laundry and glue, a wide living room to the garden, glass under the gable."""
from plan import *

SIZE = [8.4, 10.0]
BOARDS = "tex:parkett.jpg@0.446"
t = 0.06


def build():
    c, g, u = (storey("keller", -2.3, 0.05, SIZE, "concrete"), storey("erdgeschoss", 0.32, 2.75, SIZE), storey("obergeschoss", 3.0, 5.4, SIZE))
    g["doors"] = [dict(side="front", at=[0.55, 1.5], role="front"), dict(side="back", at=[5.6, 6.55], role="terrace", name="Terrassentuer")]

    # Cellar
    wall(c, (0, 8.4), (5.36 - t, 5.36 + t), (2.6, 3.45, "n+"))
    wall(c, (3.56 - t, 3.56 + t), (0, 5.36 - t), (0.8, 1.65, "e+"))
    window(c, "front", 6.2, 1.0, (1.55, 2.15), light_well={})
    window(c, "back", 2.0, 1.0, (1.55, 2.15), light_well={})
    Room(c, (0, 3.5), (0, 5.3), "concrete", [[1.6, 1.4], [3.0, 4.2]])
    heating = Room(c, (3.62, 8.4), (0, 5.3), "concrete")
    heating.stand("boiler", "right", 0.6)
    heating.put("water_tank", at=[7.95, 1.7])
    heating.stand("washer", "right", 3.0)
    heating.stand("washer", "right", 3.7, dryer=True)
    heating.put("pipes", **{"from": [3.9, 5.15], "to": [8.2, 5.15]}, y=2.05)
    heating.stand("shelf", "front", 1.0, w=1.2)
    hobby = Room(c, (0, 8.4), (5.42, 10.0), "concrete", [[2.4, 7.6], [6.2, 7.6]])
    hobby.stand("workbench", "back", 5.6, w=2.4)
    hobby.stand("shelf", "left", 2.0, w=1.8)
    hobby.stand("shelf", "right", 2.2, w=1.8)
    for k, (e, n) in enumerate(((4.2, 7.4), (6.4, 7.0), (2.4, 8.6))):
        hobby.put("model_plane", at=[e, n], rot=35 + 80 * k, y=1.75, hang=True, color=("#c0392b", "#2f6a8f", "#d9a23a")[k])

    # Ground floor
    wall(g, (0, 8.4), (5.36 - t, 5.36 + t), (2.6, 3.45, "n+"), (5.6, 6.5, "n+"))
    wall(g, (3.56 - t, 3.56 + t), (0, 5.36 - t), (1.4, 2.25, "e+"))
    for side, at, w in (("front", 2.6, 0.7), ("front", 5.2, 1.4), ("front", 7.3, 1.0), ("back", 2.4, 2.6), ("back", 7.5, 1.2)):
        window(g, side, at, w, (0.85, 2.1), panes=2 if w > 1.3 else 1)
    hall = Room(g, (0, 3.5), (0, 5.3), "tiles", [[1.4, 1.5], [3.0, 4.3]])
    hall.paint("#d8cfba")
    hall.rug((0.5, 1.6), (0.2, 0.9), "#4a5b4e", "#3a4a3e")
    hall.dresser("left", 2.3, 0.8, 0.85, 0.35, "#9c7a52")
    kitchen = Room(g, (3.62, 8.4), (0, 5.3), "tiles", [[6.0, 2.6]])
    kitchen.paint("#e9ecdf")
    kitchen.kitchen("right", 0.1, [(0.6, "herd"), (1.0, "spuele"), (1.0, ""), (0.62, "kuehlschrank")], front="#86a08a", top="#c9b48f", upper=False)
    kitchen.dining((1.3, 2.3), (2.9, 4.2), "#a63d33")
    kitchen.panel("#c9d4c4", 0.8)
    living = Room(g, (0, 8.4), (5.42, 10.0), BOARDS, [[2.2, 7.6], [6.2, 7.6]])
    living.paint("#e4e8d8")
    living.panel("#b9c7b4", 0.8)
    living.stand("sofa", "left", 1.2, w=1.9, d=0.9)
    living.rug((1.3, 3.3), (1.5, 3.2), "#3f5f4a")
    living.bookshelf("right", 1.2, 1.8, 2.1)
    living.plant(4.4, 4.1, 1.1)
    living.lamp(0.5, 2.6)
    living.curtains("back", 2.4, 2.6, "#8fa58c")

    # Under the gable
    wall(u, (0, 8.4), (5.36 - t, 5.36 + t), (2.6, 3.45, "n+"))
    wall(u, (3.56 - t, 3.56 + t), (0, 5.36 - t), (1.4, 2.25, "e+"))
    wall(u, (5.9 - t, 5.9 + t), (5.36 + t, 10.0), (8.75, 9.6, "e+"))
    for side, at, w in (("front", 1.6, 1.2), ("front", 6.0, 1.8), ("back", 2.2, 1.6), ("back", 7.1, 1.2)):
        window(u, side, at, w, (0.8, 2.0), double=w > 1.3)
    landing = Room(u, (0, 3.5), (0, 5.3), False, [[1.6, 1.4]])
    u["floors"] += [dict(e=[0, 3.5], n=[0, 3.0], mat=BOARDS), dict(e=[2.45, 3.5], n=[3.0, 5.3], mat=BOARDS)]
    landing.paint("#d8cfba")
    landing.stand("desk", "front", 1.6, w=1.5)
    landing.put("office_chair", at=[1.6, 1.15], facing="n-")
    child = Room(u, (3.62, 8.4), (0, 5.3), BOARDS)
    child.paint("#c9d8d6")
    child.stand("bed", "right", 3.6, color="#3c6e8f", w=0.95)
    child.stand("shelf", "back", 1.8, w=1.6, h=1.5)
    child.rug((1.6, 3.2), (1.2, 3.0), "#7a9a80")
    child.closet("right", 1.2, 1.4, 1.95, 0.55, "#dfe5da", 2)
    sleep = Room(u, (0, 5.84), (5.42, 10.0), BOARDS, [[2.9, 7.6]])
    sleep.paint("#d9d2c2")
    sleep.stand("double_bed", "right", 2.2, color="#6f8a6a", w=1.7)
    sleep.closet("left", 2.2, 2.2)
    sleep.rug((1.6, 3.4), (1.4, 3.2), "#9aa88f")
    bath = Room(u, (5.96, 8.4), (5.42, 10.0), "tiles")
    bath.tiled("#86a08a")
    bath.stand("wc", "right", 0.7)
    bath.stand("sink", "right", 1.6)
    bath.stand("bathtub", "right", 3.3, w=1.75)
    bath.bath_mat((0.7, 1.4), (2.6, 3.4), "#86a08a")
    stair = dict(e=[0, 2.45], n=[3.0, 5.2], divider=[4.05, 4.15], turn_e=1.2, straight=5, winders=5)
    return dict(
        buildings="GruenesHaus",
        plaster="#f0f0eb",
        plaster_top=2.85,  # boards above
        size=SIZE, lamps_on=True, lamp_energy=0.75, lamp_range=6.5, entrance_steps=False, floors=[c, g, u],
        stairs=[dict(stair, style="concrete", **{"from": "keller", "to": "erdgeschoss"}), dict(stair, railing=True, **{"from": "erdgeschoss", "to": "obergeschoss"})],
        roof=dict(eave=5.75, ridge=9.6, thickness=0.25, step=0.3, color="#4d525c", inside="#c7a277", gable_width=5.6, gable_ridge=9.0),
    )
