"""Two storeys with two small flats each, round a stair that all share. Everybody lives differently."""
from plan import *

SIZE = [12.7, 9.8]
t = 0.06


def flat(level, ceiling, look):
    """The left flat; the right one is its mirror image."""
    s = storey("", level, ceiling, SIZE)
    wall(s, (4.56 - t, 4.56 + t), (0, 9.8), (1.6, 2.45, "e-"))
    wall(s, (0, 4.56 - t), (4.96 - t, 4.96 + t), (3.95, 3.1, "n+"))
    wall(s, (2.66 - t, 2.66 + t), (4.96 + t, 6.96 - t), (5.5, 6.3, "e-"))
    wall(s, (0, 4.56 - t), (6.96 - t, 6.96 + t), (3.1, 3.95, "n+"))
    for side, at, w in [("front", 1.2, 1.4), ("front", 3.4, 1.0), ("left", 2.5, 1.4), ("left", 6.0, 0.6), ("back", 2.2, 1.6)]:
        window(s, side, at, w, (1.3, 2.0) if w < 0.7 else (0.9, 2.1), double=w > 1.2)

    live = Room(s, (0, 4.5), (0, 4.9), look["floor"], [[2.2, 2.6]])
    live.paint("#ebe6da", look["wall"])
    live.panel(look["wall"], 0.85)
    live.kitchen("back", 0.05, [(0.6, "herd"), (0.9, "spuele"), (0.6, "schrank"), (0.62, "kuehlschrank")], front=look["front"])
    if look["who"] == "paar":
        live.stand("sofa", "left", 1.5, w=1.9, d=0.85)
        live.dining((2.3, 3.2), (0.4, 1.2), look["cloth"])
        live.rug((1.0, 2.1), (0.7, 2.3), look["rug"])
        live.bookshelf("right", 3.55, 1.3, 1.9)
    elif look["who"] == "student":
        live.stand("desk", "left", 1.3, w=1.5)
        live.put("office_chair", at=[1.15, 1.3], facing="e-")
        live.stand("sofa", "front", 2.7, w=1.7, d=0.8)
        live.rug((1.6, 3.2), (1.0, 2.3), look["rug"])
        live.bookshelf("right", 3.55, 1.2, 1.3)
        live.model("Stadt/fahrrad.glb", 4.15, 0.78, 0, 0, 0.85, True)
    elif look["who"] == "spieler":
        live.stand("sofa", "left", 1.6, w=2.0, d=0.85)
        live.stand("workbench", "right", 3.7, w=1.5)
        live.rug((1.0, 2.3), (0.6, 2.4), look["rug"])
        live.model("airsoftshop/gewehr_m4_tan.glb", 4.2, 3.5, 1.0, 90)
        live.model("airsoftshop/puppe_militaer.glb", 3.9, 0.5, 0, 150, 1, True)
        live.put("tv", at=[3.0, 0.35], look=[1.0, 2.0])
    else:
        live.stand("sofa", "left", 1.2, w=1.5, d=0.85)
        live.dining((1.9, 2.9), (0.35, 1.1), look["cloth"], "#7a583c", "#7a583c")
        live.dresser("right", 3.7, 1.4, 1.0, 0.42, "#7a583c")
        live.rug((0.95, 2.5), (1.5, 2.9), look["rug"])
    live.curtains("front", 1.2, 1.4, look["cloth"], 2.15, 0.9)
    live.plant(0.35, 3.35, 0.9)
    live.picture("right", 0.8, 0.6, 0.45, look["picture"], 1.3)

    Room(s, (2.72, 4.5), (5.02, 6.9), look["floor"]).paint(look["wall"])
    bath = Room(s, (0, 2.6), (5.02, 6.9), "tiles")
    bath.tiled(look["cloth"])
    bath.stand("bathtub", "left", 0.94, w=1.8, d=0.7)
    bath.stand("sink", "back", 1.15)
    bath.stand("wc", "front", 1.1)

    sleep = Room(s, (0, 4.5), (7.02, 9.8), look["floor"])
    sleep.paint(look["wall"])
    kind = "bed" if look["who"] in ("student", "spieler") else "double_bed"
    sleep.stand(kind, "left", 1.5, color=look["rug"], w=1.1 if kind == "bed" else 1.6)
    sleep.closet("right", 1.75, 1.7, 2.0, 0.55, look["front"], 3)
    sleep.curtains("back", 2.2, 1.6, look["cloth"], 2.15)
    return s


def entrance(s, upper):
    """The part between the flats: hall and stair, behind them a room for all."""
    wall(s, (4.62, 8.08), (5.36 - t, 5.36 + t), (7.15, 8.0, "n+"))
    window(s, "back", 6.35, 1.2, (1.0, 2.0))
    hall = Room(s, (4.62, 8.08), (0, 5.3), False, [[6.3, 1.6], [7.6, 4.2]])
    s["floors"] += [dict(e=[4.62, 8.08], n=[0, 3.05], mat="tiles"), dict(e=[7.07, 8.08], n=[3.05, 5.3], mat="tiles")]
    if upper:
        window(s, "front", 6.35, 1.2)
        hall.plant(0.35, 0.35, 1.1)
    else:
        s["doors"].append(dict(side="front", at=[5.9, 6.85], role="front"))
        for i in range(4):
            hall.box("right", (0.25 + i * 0.28, 0.5 + i * 0.28), (0, 0.12), (1.2, 1.55), "#8d9296")
            hall.box("right", (0.28 + i * 0.28, 0.47 + i * 0.28), (0.12, 0.125), (1.46, 1.49), "black")
        hall.box("front", (0.15, 0.95), (0, 0.02), (1.3, 1.9), "#6b4d33")
        hall.rug((1.1, 2.4), (0.15, 0.85), "#3f3a33", "#2c2925")
    back = Room(s, (4.62, 8.08), (5.42, 9.8), "concrete")
    if upper:
        for i in range(3):
            back.box("left", (0.6 + i * 0.9, 0.62 + i * 0.9), (0.2, 3.0), (1.9, 1.91), "white")
            for k, c in enumerate(("#e8e4da", "#6f8fa3", "#a8556b")):
                back.box("left", (0.6 + i * 0.9, 0.62 + i * 0.9), (0.35 + k * 0.55, 0.8 + k * 0.55), (1.15 + 0.1 * k, 1.9), c)
    else:
        for along, dryer in ((0.9, False), (1.6, False), (2.3, True)):
            back.stand("washer", "left", along + 0.6, dryer=dryer)
        back.stand("boiler", "back", 2.05)
        back.model("Stadt/fahrrad.glb", 3.15, 3.35, 0, 3, 0.95, True)
        back.stand("shelf", "back", 0.9, w=1.4)


def build():
    g, u = storey("erdgeschoss", 0.15, 2.65, SIZE), storey("obergeschoss", 2.9, 5.35, SIZE)
    looks = [
        dict(who="paar", floor="tex:parkett.jpg@0.446", wall="#cdd6cf", front="#e3ddcf", cloth="#7a9187", rug="#6a4a3d", picture="splash.png"),
        dict(who="spieler", floor="tex:parkett.jpg@0.446", wall="#8f9a8a", front="#5f6a5c", cloth="#4a5546", rug="#4b5a48", picture="minimap.jpg"),
        dict(who="alt", floor="tex:parkett.jpg@0.446", wall="#d8c3a5", front="#c9a877", cloth="#a63d33", rug="#7c2f2a", picture="splash_weihnacht.webp"),
        dict(who="student", floor="tex:parkett.jpg@0.446", wall="#b7c9d6", front="#dfe5ea", cloth="#3f6a8a", rug="#c28a2d", picture="orvo_logo.png"),
    ]
    for s, upper in ((g, False), (u, True)):
        left, right = (flat(s["level"], s["ceiling"], looks[i + 2 * upper]) for i in (0, 1))
        for part in (left, mirrored(right, SIZE[0])):
            for key in ("floors", "walls", "windows", "furniture", "rooms"):
                s[key] += part[key]
        entrance(s, upper)
    porch(g, "front", [5.9, 6.85], "#3f4347")
    for s in (g, u):
        shutters(s, "#3d7a58")
    return dict(
        buildings="H_+0009_+0129 H_-0026_+0130",
        size=SIZE, lamps_on=True, lamp_energy=0.75, lamp_range=6.5, floors=[g, u],
        stairs=[{"from": "erdgeschoss", "to": "obergeschoss", "e": [4.62, 7.07], "n": [3.05, 5.25], "divider": [4.1, 4.2], "turn_e": 5.82,
                 "straight": 5, "winders": 5, "railing": True, "style": "concrete"}],
    )
