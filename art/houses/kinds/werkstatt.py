"""The club's long hut: a workshop with its gate open, an office, and the room where everybody meets after the game."""
from plan import *

SIZE = [25.4, 9.4]
t = 0.06


def build():
    g = storey("halle", 0.12, 3.8, SIZE)
    g["doors"] = [
        dict(side="front", at=[12.3, 13.25], role="front"),
        dict(side="front", at=[3.2, 6.2], type="open", h=2.9),
        dict(side="back", at=[20.0, 20.95], role="terrace", name="Gartentuer"),
    ]
    wall(g, (11.36 - t, 11.36 + t), (0, 9.4), (2.0, 2.9, "e-"))
    wall(g, (16.16 - t, 16.16 + t), (0, 9.4), (2.0, 2.9, "e+"))
    wall(g, (11.36 + t, 16.16 - t), (4.56 - t, 4.56 + t), (12.2, 13.05, "n+"), (14.8, 15.6, "n+"))
    wall(g, (14.16 - t, 14.16 + t), (4.56 + t, 9.4))
    for side, at, w, y in [("front", 1.5, 1.6, (1.2, 2.4)), ("front", 8.8, 2.4, (1.2, 2.4)), ("left", 2.6, 2.2, (1.4, 2.6)), ("left", 6.8, 2.2, (1.4, 2.6)),
                           ("back", 2.6, 2.2, (1.6, 2.7)), ("back", 8.8, 2.2, (1.6, 2.7)), ("back", 12.6, 1.2, (1.0, 2.2)), ("back", 15.2, 0.6, (1.6, 2.2)),
                           ("front", 18.2, 2.2, (0.8, 2.3)), ("front", 22.8, 2.2, (0.8, 2.3)), ("right", 2.6, 2.0, (0.8, 2.3)), ("right", 6.8, 2.0, (0.8, 2.3)),
                           ("back", 17.8, 1.8, (0.8, 2.3)), ("back", 23.4, 1.8, (0.8, 2.3)), ("front", 15.0, 0.8, (1.0, 2.2))]:
        window(g, side, at, w, y, panes=2 if w > 1.5 else 1)

    shop = Room(g, (0, 11.3), (0, 9.4), "concrete", [[2.8, 2.6], [8.4, 2.6], [2.8, 7.0], [8.4, 7.0]])
    shop.panel("#7d8b86", 1.15)
    shop.model("Fahrzeuge/pkw_kombi.glb", 4.7, 5.4, 0.12, 0, 1, True)
    for e in (3.85, 5.55):
        for n in (3.9, 6.9):
            shop.put("box", e=[e - 0.12, e + 0.12], n=[n - 0.12, n + 0.12], y=[0, 0.2], mat="#b8402e", solid=False)
    shop.stand("workbench", "right", 5.2, w=2.1)
    shop.stand("workbench", "right", 7.6, w=2.1)
    shop.stand("workbench", "back", 8.9, w=2.4)
    shop.stand("shelf", "back", 6.6, w=1.8, h=2.2)
    shop.stand("shelf", "left", 4.7, w=1.8, h=2.2)
    shop.put("water_tank", at=[0.55, 8.6])
    for k, (e, n) in enumerate([(0.5, 0.6), (1.3, 0.5), (0.55, 1.45)]):
        shop.model("zeitreise/gebaeude/Barrel.gltf", e, n, 0, 40 * k, 0.95, True)
    for k in range(3):
        shop.model("Stadt/fahrrad.glb", 7.5 + k * 0.75, 1.2, 0, 8 - 6 * k, 1, True)
    shop.model("zeitreise/gebaeude/Crate_Wooden.gltf", 1.4, 8.7, 0, 12, 1, True)
    shop.model("zeitreise/gebaeude/Crate_Wooden.gltf", 1.5, 8.7, 0.82, 40, 0.7)
    shop.put("pipes", **{"from": [0.2, 9.25], "to": [11.1, 9.25]}, y=3.1)

    hall = Room(g, (11.42, 16.1), (0, 4.5), "tiles", [[13.7, 2.2]])
    hall.panel("#c9b58f", 0.95)
    hall.put("counter", e=[14.2, 15.9], n=[2.95, 3.5])
    hall.bookshelf("back", 2.45, 1.1, 1.6)
    hall.rug((0.7, 2.1), (0.2, 1.0), "#3f3a33", "#2c2925")
    hall.picture("right", 0.9, 1.0, 0.8, "minimap.jpg", 1.3)
    hall.plant(4.3, 0.4, 1.2)

    office = Room(g, (11.42, 14.1), (4.62, 9.4), "tex:parkett.jpg@0.446", [[12.8, 7.0]])
    office.stand("desk", "left", 2.8, w=1.6)
    office.put("office_chair", at=[12.75, 7.42], facing="e-")
    office.bookshelf("right", 2.6, 1.8, 2.1)

    toilet = Room(g, (14.22, 16.1), (4.62, 9.4), "tiles", [[15.1, 7.0]])
    toilet.tiled("#8d9296")
    toilet.stand("wc", "back", 0.95)
    toilet.stand("sink", "right", 2.4)
    toilet.stand("sink", "right", 3.2)
    toilet.closet("left", 2.2, 1.2, 1.9, 0.45, "#8d9296", 3)

    club = Room(g, (16.22, 25.4), (0, 9.4), "tex:parkett.jpg@0.446", [[18.4, 2.4], [22.8, 2.4], [18.4, 7.0], [22.8, 7.0]])
    club.panel("#93704f", 0.75)
    club.put("box", e=[16.9, 17.5], n=[4.2, 7.6], y=[0.0, 1.05], mat="#93704f", solid=True)
    club.put("box", e=[16.85, 17.65], n=[4.15, 7.65], y=[1.05, 1.1], mat="#3d2b1d", solid=False)
    for k in range(4):
        club.put("box", e=[17.8, 18.12], n=[4.5 + k * 0.8, 4.82 + k * 0.8], y=[0.7, 0.75], mat="#8c3b32", solid=True)
        club.put("box", e=[17.93, 17.99], n=[4.63 + k * 0.8, 4.69 + k * 0.8], y=[0, 0.7], mat="metal", solid=False)
    club.dining((4.4, 6.4), (1.2, 2.1), "#a63d33")
    club.dining((4.4, 6.4), (5.6, 6.5), "#3f6a4a")
    club.stand("sofa", "right", 4.7, w=2.2, d=0.9)
    club.rug((6.9, 8.2), (3.7, 5.7), "#7c3f36")
    club.model("airsoftshop/gewehrstaender_holz.glb", 1.4, 0.45, 0, 180, 1, True)
    club.model("airsoftshop/puppe_militaer.glb", 2.9, 0.45, 0, 170, 1, True)
    club.picture("left", 1.2, 1.2, 0.7, "splash.png", 1.5)
    club.picture("right", 4.7, 1.0, 0.6, "orvo_logo.png", 1.5)
    club.lamp(8.7, 6.3)
    return dict(buildings="Vereinsheim", size=SIZE, lamps_on=True, lamp_energy=1.0, lamp_range=8.0, lamp_box=[0.6, 0.12], floors=[g])
