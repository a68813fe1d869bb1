"""The big airsoft shop by the station: a wide sales floor behind glass, and the store beside it."""
from plan import *

SIZE = [50.4, 30.4]
t = 0.06
GUNS = [("gewehr_m4_schwarz", 0.82), ("gewehr_sniper_oliv", 1.04), ("gewehr_m4_tan", 0.82), ("gewehr_sniper_schwarz", 1.04)]
SMALL = ["zubehoer_magazin", "zubehoer_visier", "zubehoer_karton", "zubehoer_bb_dose"]


def gun_wall(room, wall, start, end):
    """Slats with rows of rifles, and a shelf of small things below."""
    room.box(wall, (start, end), (0, 0.06), (0.25, 2.6), "#4b4f55", True)
    turn = {"back": 0, "front": 180, "left": 90, "right": 270}[wall]
    for row in range(4):
        y = 0.95 + row * 0.42
        room.box(wall, (start, end), (0.06, 0.066), (y - 0.2, y - 0.18), "#26292d")
        at, k = start + 0.3 + 0.25 * (row % 2), row
        while at < end - 1.1:
            name, length = GUNS[k % 4]
            e, n = room.spot(wall, at + length / 2, 0.1)
            room.put("model", model="airsoftshop/%s.glb" % name, at=[e, n], y=y, rot=turn)
            at, k = at + length + 0.16, k + 1
    room.box(wall, (start + 0.1, end - 0.1), (0.06, 0.3), (0.55, 0.58), "#1f2124")
    at, k = start + 0.4, 0
    while at < end - 0.5:
        e, n = room.spot(wall, at, 0.18)
        room.put("model", model="airsoftshop/%s.glb" % SMALL[k % 4], at=[e, n], y=0.58, rot=turn)
        at, k = at + 0.45, k + 1


def rack(room, e, n):
    """A wooden stand with two rifles on its bar, on each side."""
    room.model("airsoftshop/gewehrstaender_holz.glb", e, n, 0, 0, 1, True)
    for i, (name, at) in enumerate((("gewehr_m4_schwarz", -0.43), ("gewehr_m4_tan", 0.43))):
        for side in (-1, 1):
            room.model("airsoftshop/%s.glb" % name, e + at * side, n + 0.09 * side, 0.93, 0 if side > 0 else 180)


def build():
    g = storey("laden", 0.12, 3.4, SIZE)
    g["doors"] += [dict(side="front", at=[36.2, 38.8], type="slide", h=2.5, role="front"), dict(side="back", at=[6.0, 6.95], name="Lager")]
    wall(g, (18.7 - t, 18.7 + t), (0, 30.4), (20.0, 20.95, "e-"))
    for at, w in ((22.5, 5.6), (30.5, 7.0), (45.0, 8.0)):
        window(g, "front", at, w, (0.45, 2.9), panes=int(w / 1.5), sill=False)
    for at in (5.0, 12.0, 19.0, 26.0):
        window(g, "right", at, 5.0, (0.45, 2.9), panes=4, sill=False)
    for at in (4.0, 11.0):
        window(g, "front", at, 2.4, (1.9, 2.8), panes=2, sill=False)
    g["furniture"].append(
        dict(type="sign3d", at=[37.5, -0.36], y=3.75, w=14.0, h=1.0, facing="n-", board="#15171a", text="Airsoft-Kugelhain", color="#ffd91a", glow=True, hang=False)
    )
    lamps = [[e, n] for e in (23, 31, 39, 47) for n in (4, 12, 20, 27)]
    shop = Room(g, (18.76, 50.4), (0, 30.4), "tex:beton.jpg@0.4", lamps)
    gun_wall(shop, "back", 1.0, 15.0)
    gun_wall(shop, "back", 16.5, 30.6)
    gun_wall(shop, "left", 2.0, 19.0)
    gun_wall(shop, "left", 22.0, 29.4)
    for k in range(4):
        shop.model("airsoftshop/theke_glas.glb", 8.0 + 2.0 * k, 22.5, 0, 0, 1, True)
        for i in range(4):
            shop.model("airsoftshop/%s.glb" % SMALL[(i + k) % 4], 7.4 + 2.0 * k + 0.4 * i, 22.5, 0.645, 0)
    shop.model("airsoftshop/theke_kasse.glb", 15.62, 22.5, 0, 0, 1, True)
    for e in (6.0, 12.5, 19.0):
        for n in (6.0, 11.5):
            rack(shop, e, n)
    for e, n in ((3.4, 15.6), (9.0, 15.6), (14.6, 15.6)):  # goods on low tables
        shop.put("table", e=[18.76 + e, 18.76 + e + 2.4], n=[n, n + 1.1], h=0.85)
        for i in range(5):
            shop.model("airsoftshop/%s.glb" % ("zubehoer_karton", "zubehoer_bb_dose")[i % 2], e + 0.35 + 0.42 * i, n + 0.35, 0.85, 0)
            shop.model("airsoftshop/%s.glb" % ("pistole_schwarz", "pistole_tan")[i % 2], e + 0.35 + 0.42 * i, n + 0.8, 0.94, 180)
    shop.model("airsoftshop/zielscheiben_wand.glb", 31.2, 27.5, 0.3, 90)
    for k in range(3):
        shop.put("sign3d", at=[25.2 + 6.5 * k, 9.0], y=2.75, w=3.0, h=0.45, facing="n-", board="#15171a", text=("Gewehre", "Pistolen", "Zubehör")[k], color="#ffd91a")
    shop.plant(0.6, 17.4, 1.4)
    shop.plant(31.0, 0.5, 1.4)
    for e in (25.0, 27.6):
        shop.put("shop_shelf", e=[18.76 + e, 18.76 + e + 0.9], n=[6.0, 14.0])
    for e, n, rot in ((1.2, 0.9, 180), (16.5, 0.8, 170), (22.5, 0.8, 190), (30.8, 16.5, 90)):
        shop.model("airsoftshop/puppe_militaer.glb", e, n, 0, rot, 1, True)
    shop.stand("sofa", "right", 21.0, w=2.4, d=0.9)
    shop.rug((28.0, 30.0), (19.5, 22.5), "#3f4a3a", "#2c2925")
    store = Room(g, (0, 18.64), (0, 30.4), "concrete", [[e, n] for e in (5, 13) for n in (5, 15, 25)])
    for k in range(5):
        store.put("shop_shelf", e=[2.0, 14.0], n=[4.0 + 4.6 * k, 4.9 + 4.6 * k])
    for k, (e, n) in enumerate(((16.5, 3), (17.4, 3.1), (16.9, 5.2), (16.6, 26), (17.6, 27.2))):
        store.model("zeitreise/gebaeude/Crate_Wooden.gltf", e, n, 0, 17 * k, 1, True)
    return dict(size=SIZE, lamps_on=True, lamp_energy=1.1, lamp_range=9.0, lamp_box=[0.6, 0.6], floors=[g])
