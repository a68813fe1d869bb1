"""An old half-timbered farmhouse, low and warm: stove, benches round the walls, beams under every ceiling."""
from plan import *

BOARDS = "tex:parkett.jpg@0.33"
SIZE = [11.4, 9.2]
BEAM, DARK = "#3b2a1e", "#6a4d36"
STAIR = [4.42, 6.87], [4.0, 6.2]


def timber_front(s, side, openings, top, floor):
    """Posts and rails on an outer wall, round its openings."""
    length = SIZE[0] if side in ("front", "back") else SIZE[1]
    face = {"front": -0.3, "left": -0.3, "back": SIZE[1] + 0.3, "right": SIZE[0] + 0.3}[side]
    out = -1 if side in ("front", "left") else 1

    def beam(along, up):
        across = sorted((face - out * 0.05, face + out * 0.035))
        e, n = (list(along), across) if side in ("front", "back") else (across, list(along))
        s["furniture"].append(dict(type="box", e=e, n=n, y=[up[0] - s["level"], up[1] - s["level"]], mat=BEAM, solid=False))

    posts = [-0.3, length + 0.16]
    for a, b in openings:
        posts += [a - 0.16, b + 0.02]
    span = sorted(posts)
    for a, b in zip(span, span[1:]):  # no panel wider than this
        count = int((b - a) / 1.35)
        posts += [a + (b - a) * (i + 1) / (count + 1) for i in range(count)]
    for p in posts:
        if any(a - 0.1 < p < b - 0.05 for a, b in openings):
            continue
        beam((p, p + 0.14), (floor, top))
    beam((-0.3, length + 0.3), (top - 0.16, top))
    beam((-0.3, length + 0.3), (floor - 0.16, floor - 0.01))  # below the landings, which end there
    low, high = floor + 0.78, floor + 2.05
    free = [-0.3]
    for a, b in sorted(openings):
        free += [a - 0.02, b + 0.02]  # where the posts stand
    free.append(length + 0.3)
    for a, b in zip(free[::2], free[1::2]):
        for up in (low, high):
            beam((a, b), (up - 0.12, up))


def beams(room, along="e", step=0.95, ceiling=2.5, well=None):
    """Under the ceiling. Those that meet a stair's well (e, n) begin behind it, or people would climb through them."""
    a, b = (room.n, room.e) if along == "e" else (room.e, room.n)
    x = a[0] + step / 2
    while x < a[1] - 0.2:
        across, run = [x - 0.08, x + 0.08], [b[0], b[1]]
        if well and well[1][0] < across[1] and across[0] < well[1][1]:
            run[0] = well[0][1]
        room.put("box", e=run if along == "e" else across, n=across if along == "e" else run, y=[ceiling - 0.16, ceiling], mat=DARK, solid=False)
        x += step


def stove(room, wall, middle):
    """A tiled stove with its bench."""
    room.box(wall, (middle - 0.55, middle + 0.55), (0, 0.8), (0, 0.32), "#5b4636", True)
    room.box(wall, (middle - 0.5, middle + 0.5), (0, 0.75), (0.32, 1.7), "#558a70", True)
    room.box(wall, (middle - 0.55, middle + 0.55), (0, 0.8), (1.7, 1.78), "#477a62")
    for i in range(4):
        for k in range(5):
            room.box(wall, (middle - 0.47 + i * 0.24, middle - 0.27 + i * 0.24), (0.75, 0.765), (0.38 + k * 0.26, 0.60 + k * 0.26), "#629a7e")
    room.box(wall, (middle - 0.18, middle + 0.18), (0.765, 0.785), (0.42, 0.75), "black")
    room.box(wall, (middle - 0.12, middle + 0.12), (0.785, 0.79), (0.50, 0.68), "#d9722a")
    room.box(wall, (middle + 0.55, middle + 1.6), (0, 0.42), (0.38, 0.43), DARK, True)
    room.box(wall, (middle + 1.5, middle + 1.56), (0.05, 0.37), (0, 0.38), DARK)


def clock(room, wall, middle):
    room.box(wall, (middle - 0.24, middle + 0.24), (0, 0.28), (0, 1.95), DARK, True)
    room.box(wall, (middle - 0.17, middle + 0.17), (0.28, 0.29), (1.45, 1.8), "#e8dfc6")
    room.box(wall, (middle - 0.01, middle + 0.01), (0.29, 0.295), (1.62, 1.76), "black")
    room.box(wall, (middle, middle + 0.1), (0.29, 0.295), (1.615, 1.635), "black")
    room.box(wall, (middle - 0.05, middle + 0.05), (0.28, 0.285), (0.5, 1.3), "#1d1712")
    room.box(wall, (middle - 0.04, middle + 0.04), (0.285, 0.295), (0.62, 0.70), "#c9a24a")


def build():
    g, u = storey("erdgeschoss", 0.15, 2.6, SIZE, "#efe6d2"), storey("dachstube", 2.85, 5.2, SIZE, "#efe6d2")
    t = 0.06
    g["doors"] = [dict(side="front", at=[5.2, 6.15], role="front"), dict(side="back", at=[4.75, 5.65], role="terrace", name="Hoftuer")]
    wall(g, (4.36 - t, 4.36 + t), (0, 9.2), (1.2, 2.05, "e-"), (7.3, 8.15, "e-"))
    wall(g, (0, 4.36 - t), (5.2 - t, 5.2 + t), (3.0, 3.85, "n+"))
    wall(g, (7.96 - t, 7.96 + t), (0, 9.2), (1.9, 2.75, "e+"), (7.3, 8.15, "e+"))
    wall(g, (7.96 + t, 11.4), (4.6 - t, 4.6 + t), (9.0, 9.85, "n+"))
    front = [(0.9, 1.9), (2.6, 3.6), (5.2, 6.15), (7.6 + 0.9, 9.5), (10.0, 11.0)]
    for a, b in front:
        if a != 5.2:
            window(g, "front", (a + b) / 2, b - a, (0.85, 2.05), double=True)
    for side, at, w in [("left", 2.4, 1.0), ("left", 7.2, 1.0), ("right", 2.2, 1.0), ("right", 7.0, 1.0), ("back", 2.0, 1.0), ("back", 9.7, 1.0)]:
        window(g, side, at, w, (0.85, 2.05), double=True)

    diele = Room(g, (4.42, 7.9), (0, 9.2), "tex:gehweg.jpg@0.5", [[5.7, 1.6], [5.2, 7.4]])
    diele.paint("#dccfb0")
    beams(diele, "e", well=STAIR)
    clock(diele, "left", 3.1)
    diele.rug((0.7, 1.8), (0.25, 0.95), "#5d3a2d", "#3f2a20")
    diele.model("zeitreise/gebaeude/Barrel.gltf", 3.0, 8.6, 0, 30, 0.9, True)
    diele.picture("left", 0.6, 0.5, 0.4, "splash.png", 1.3, BEAM)

    stube = Room(g, (0, 4.3), (0, 5.14), BOARDS, [[2.1, 2.3]])
    stube.panel("#94704e", 0.9)
    beams(stube, "e")
    stove(stube, "back", 1.0)
    stube.box("front", (0.05, 2.2), (0.0, 0.42), (0.4, 0.45), DARK, True)
    stube.box("left", (0.45, 2.3), (0.0, 0.42), (0.4, 0.45), DARK, True)
    stube.dining((0.62, 2.1), (0.75, 1.65), "#a63d33", DARK, "#6b4a30")
    stube.rug((2.0, 3.3), (2.4, 3.8), "#7a3a2c")
    stube.bookshelf("right", 3.3, 1.1, 1.9, 0.28, "#7a583c")
    for x in (1.4, 3.1):
        stube.curtains("front", x, 1.0, "#b5483c", 2.1, 0.9)

    kitchen = Room(g, (0, 4.3), (5.26, 9.2), "tiles", [[2.1, 7.2]])
    kitchen.paint("#dde0ca")
    beams(kitchen, "e")
    kitchen.kitchen("back", 0.05, [(0.6, "herd"), (0.9, "oben"), (1.0, "spuele"), (0.9, "oben")], front="#6f7f63", top="#7b5a3b", upper=False)
    kitchen.box("left", (0.25, 1.5), (0, 0.5), (0, 0.9), "#6f7f63", True)
    kitchen.box("left", (0.25, 1.5), (0, 0.3), (1.2, 2.0), "#6f7f63")
    kitchen.dining((1.2, 2.5), (0.95, 1.8), None, DARK, "#7b5a3b")

    parlour = Room(g, (8.02, 11.4), (0, 4.54), BOARDS, [[9.7, 2.2]])
    parlour.paint("#cfd8c4")
    parlour.panel("#75856e", 0.9)
    beams(parlour, "e")
    parlour.bookshelf("back", 2.65, 1.3, 2.1, 0.3, "#7a583c")
    parlour.stand("sofa", "right", 2.3, w=1.9, d=0.85)
    parlour.rug((1.2, 2.4), (1.2, 3.2), "#39513f")
    parlour.lamp(3.05, 3.7)
    parlour.dresser("left", 0.9, 1.2, 0.85, 0.42, DARK)
    parlour.model("gegenstaende/alte_muenze.glb", 0.3, 0.8, 0.88, 0)

    chamber = Room(g, (8.02, 11.4), (4.66, 9.2), BOARDS, [[9.7, 7.0]])
    chamber.paint("#d9d6cb")
    beams(chamber, "e")
    chamber.stand("double_bed", "back", 1.9, color="#8c3b32", w=1.6)
    chamber.closet("right", 0.98, 1.6, 1.95, 0.55, "#7a583c", 2, "#c9a24a")
    chamber.rug((1.1, 2.2), (0.9, 1.9), "#7a5a3c")

    # Under the roof
    wall(u, (4.36 - t, 4.36 + t), (0, 9.2), (2.9, 3.75, "e-"), (6.6, 7.45, "e-"))
    wall(u, (7.96 - t, 7.96 + t), (0, 9.2), (1.9, 2.75, "e+"), (7.3, 8.15, "e+"))
    wall(u, (0, 4.36 - t), (5.2 - t, 5.2 + t))
    wall(u, (7.96 + t, 11.4), (4.6 - t, 4.6 + t))
    for side, at, w in [("front", 1.4, 0.9), ("front", 3.1, 0.9), ("front", 6.0, 0.9), ("front", 9.0, 0.9), ("front", 10.5, 0.9), ("left", 2.4, 0.9),
                        ("left", 7.2, 0.9), ("right", 2.2, 0.9), ("right", 7.0, 0.9), ("back", 2.0, 0.9), ("back", 5.3, 0.9), ("back", 9.7, 0.9)]:
        window(u, side, at, w, (0.8, 1.9), double=True)
    landing = Room(u, (4.42, 7.9), (0, 9.2), False, [[5.0, 2.0], [5.0, 7.6]])
    u["floors"].append(dict(e=[4.42, 7.9], n=[0, 4.0], mat=BOARDS))
    u["floors"].append(dict(e=[4.42, 7.9], n=[6.2, 9.2], mat=BOARDS))
    u["floors"].append(dict(e=[6.87, 7.9], n=[4.0, 6.2], mat=BOARDS))
    landing.paint("#dccfb0")
    beams(landing, "e", ceiling=2.35)
    landing.model("zeitreise/gebaeude/Crate_Wooden.gltf", 2.9, 0.5, 0, 15, 0.75, True)
    landing.closet("back", 2.6, 1.3, 1.9, 0.5, "#7a583c", 2, "#c9a24a")

    maid = Room(u, (0, 4.3), (0, 5.14), BOARDS, [[2.1, 2.3]])
    maid.paint("#cfd6d4")
    beams(maid, "e", ceiling=2.35)
    maid.stand("bed", "left", 1.4, color="#4f6a7a", w=0.95)
    maid.stand("bed", "left", 3.6, color="#4f6a7a", w=0.95)
    maid.dresser("back", 2.9, 1.1, 0.85, 0.42, DARK)
    maid.rug((2.3, 3.5), (1.0, 2.2), "#a2804d")

    bath = Room(u, (0, 4.3), (5.26, 9.2), "tiles", [[2.1, 7.2]])
    bath.tiled("#6f7f63", 1.3)
    beams(bath, "e", ceiling=2.35)
    bath.stand("bathtub", "left", 1.95, w=1.8)
    bath.stand("sink", "front", 1.5)
    bath.stand("wc", "front", 2.6)
    bath.stand("washer", "back", 3.6)
    bath.bath_mat((0.95, 1.75), (1.5, 2.3), "#6f7f63")
    bath.dresser("back", 0.7, 0.9, 0.9, 0.42, DARK)

    girl = Room(u, (8.02, 11.4), (0, 4.54), BOARDS, [[9.7, 2.2]])
    beams(girl, "e", ceiling=2.35)
    girl.stand("bed", "right", 2.6, color="#a8556b", w=0.95)
    girl.stand("desk", "front", 1.75, w=1.3)
    girl.put("office_chair", at=[9.8, 1.1], facing="n-")
    girl.bookshelf("back", 1.6, 1.4, 1.7, 0.28, "#7a583c")
    girl.rug((0.9, 2.1), (1.6, 3.2), "#b88a8f")

    study = Room(u, (8.02, 11.4), (4.66, 9.2), BOARDS, [[9.7, 7.0]])
    beams(study, "e", ceiling=2.35)
    study.bookshelf("right", 1.02, 1.7, 2.05, 0.3, "#7a583c")
    study.bookshelf("front", 1.7, 2.2, 2.05, 0.3, "#7a583c")
    study.dining((1.1, 2.4), (2.2, 3.0), None, DARK, "#6b4a30")
    study.lamp(3.0, 4.1)

    for s, floor, top in ((g, 0.15, 2.75), (u, 2.9, 5.3)):
        for side in ("front", "back", "left", "right"):
            holes = [(w["at"] - w["w"] / 2, w["at"] + w["w"] / 2) for w in s["windows"] if w["side"] == side]
            holes += [tuple(d["at"]) for d in s["doors"] if d["side"] == side]
            timber_front(s, side, holes, top, floor)
    flower_boxes(u, "front")
    return dict(
        buildings="Pfarrhaus H_-0038_+0099 H_+0101_+0117",
        size=SIZE, lamps_on=True, lamp_energy=0.7, lamp_range=6.5, floors=[g, u],
        stairs=[{"from": "erdgeschoss", "to": "dachstube", "e": STAIR[0], "n": STAIR[1], "divider": [5.05, 5.15], "turn_e": 5.62,
                 "straight": 5, "winders": 5, "railing": True}],
    )
