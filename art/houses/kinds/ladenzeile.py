"""The row of shops at its square: a bakery, a small market, and the place where players buy their gear."""
from airsoft import gun_wall, rack
from plan import *

SIZE = [45.5, 11.9]
t = 0.06


def build():
    g = storey("laeden", 0.12, 3.5, SIZE)
    for at, role in (([5.0, 7.0], ""), ([21.8, 24.2], "front"), ([37.4, 39.4], "")):
        g["doors"].append(dict(side="front", at=at, type="slide", h=2.4, **({"role": role, "hausverbot": "supermarkt"} if role else {})))
    g["doors"].append(dict(side="back", at=[30.0, 30.95], name="Lager", hausverbot="supermarkt"))
    wall(g, (12.0 - t, 12.0 + t), (0, 11.9))
    wall(g, (32.0 - t, 32.0 + t), (0, 11.9))
    wall(g, (0, 12.0 - t), (8.6 - t, 8.6 + t), (8.0, 8.9, "n+"))
    wall(g, (12.0 + t, 32.0 - t), (9.6 - t, 9.6 + t), (29.2, 30.1, "n+"))
    for at, w in [(2.4, 3.6), (9.5, 3.6), (15.0, 4.4), (19.6, 2.8), (27.6, 5.0), (34.6, 4.2), (42.5, 4.6)]:
        window(g, "front", at, w, (0.45, 2.7), panes=max(int(w / 1.4), 2), sill=False, solid=True)
    for at in (3.0, 16.0, 24.0):
        window(g, "back", at, 1.2, (1.9, 2.6), sill=False)

    def shop_sign(at, w, text, board, color="#f5efe0"):
        g["furniture"].append(dict(type="sign3d", at=[at, -0.36], y=3.25, w=w, h=0.6, facing="n-", board=board, text=text, color=color, glow=True, hang=False))

    shop_sign(6.0, 7.0, "Bäckerei Moorkorn", "#7a4a2b")
    shop_sign(23.0, 8.0, "Dorfmarkt", "#2f6a45")
    shop_sign(38.4, 8.0, "Kugelhain Ausrüstung", "#2b2f33", "#ffd91a")

    bakery = Room(g, (0, 11.94), (0, 8.54), "tiles", [[3.0, 2.4], [9.0, 2.4], [3.0, 6.2], [9.0, 6.2]])
    bakery.panel("#c9a877", 1.0)
    for k in range(3):
        bakery.model("Stadt/kuchentheke.glb", 2.0 + 2.0 * k, 5.9, 0, 0, 1, True)
        bakery.model("Stadt/brotregal.glb", 1.65 + 2.15 * k, 8.27, 0, 0, 1, True)
    for e, n in ((1.0, 0.9), (1.0, 3.0), (9.3, 1.0), (9.3, 3.2)):
        bakery.dining((e, e + 0.8), (n, n + 0.8), None, "#93704f", "#b98f63")
    bakery.plant(0.4, 0.35, 1.2)
    bakery.picture("left", 5.2, 1.2, 0.8, "splash.png", 1.6)
    bakehouse = Room(g, (0, 11.94), (8.66, 11.9), "tiles", [[3.0, 10.3], [9.0, 10.3]])
    bakehouse.put("counter", e=[1.0, 6.5], n=[11.1, 11.85])
    bakehouse.put("boiler", at=[10.8, 11.85], facing="n-")
    bakehouse.put("shelf", at=[0.02, 9.9], facing="e+", w=1.8)

    market = Room(g, (12.06, 31.94), (0, 9.54), "tiles", [[15, 2.5], [20, 2.5], [25, 2.5], [30, 2.5], [15, 7], [20, 7], [25, 7], [30, 7]])
    for n in (3.1, 5.5, 7.6):
        market.put("shop_shelf", e=[13.6, 19.2], n=[n, n + 0.8])
        market.put("shop_shelf", e=[20.8, 26.4], n=[n, n + 0.8])
    market.put("shop_shelf", e=[12.1, 12.55], n=[2.2, 8.6], face="e+")
    market.put("produce", e=[13.6, 16.9], n=[0.7, 1.85])
    market.put("checkout", e=[26.9, 29.5], n=[1.2, 4.0])
    market.put("fridge_case", e=[30.5, 31.9], n=[4.4, 8.9], front="e-", color="#b9cfd9")
    market.put("barrier", **{"from": [26.5, 0.5], "to": [26.5, 2.4]})
    for side in ("front", "back", "left", "right"):
        market.lining(side, (0, 0.012), 2.5, 2.85, "#2f6a45")
        market.lining(side, (0, 0.014), 2.85, 2.89, "#e8d9a0")
    market.put("sign3d", at=[31.2, 6.6], y=2.15, w=2.4, h=0.4, facing="e-", board="#3d6f9a", text="Aus dem Kühlregal")
    market.put("sign3d", at=[28.0, 2.6], y=2.7, w=1.4, h=0.4, facing="n-", board="#2f6a45", text="Kasse")
    for k in range(4):
        market.put("cart", at=[18.3 + 0.0 * k, 0.55 + 0.32 * k], facing=0)
    market.put("sign3d", at=[16.4, 4.4], y=2.7, w=2.2, h=0.4, facing="n-", board="#2f6a45", text="Obst und Brot")
    market.put("sign3d", at=[23.6, 4.4], y=2.7, w=2.2, h=0.4, facing="n-", board="#2f6a45", text="Getränke")
    store = Room(g, (12.06, 31.94), (9.66, 11.9), "concrete", [[16, 10.8], [24, 10.8]])
    for k, e in enumerate((0.7, 1.7, 3.0, 6.0, 7.1, 11.0, 13.2)):
        store.model("zeitreise/gebaeude/Crate_Wooden.gltf", e, 1.7, 0, 13 * k, 1, True)
    store.put("shop_shelf", e=[22.6, 27.6], n=[11.4, 11.85], face="n-")

    gear = Room(g, (32.06, 45.5), (0, 11.9), "tex:beton.jpg@0.4", [[35, 3], [42, 3], [35, 8.5], [42, 8.5]])
    gear.panel("#3d4247", 1.15)
    gun_wall(gear, "back", 0.6, 12.8)
    gun_wall(gear, "right", 1.0, 10.6)
    for k in range(2):
        gear.model("airsoftshop/theke_glas.glb", 5.0 + 2.0 * k, 8.2, 0, 0, 1, True)
    gear.model("airsoftshop/theke_kasse.glb", 8.62, 8.2, 0, 0, 1, True)
    for e, n in ((2.6, 3.2), (2.6, 5.6), (10.6, 3.4)):
        rack(gear, e, n)
    gear.model("airsoftshop/puppe_militaer.glb", 1.0, 0.9, 0, 180, 1, True)
    gear.model("airsoftshop/puppe_militaer.glb", 11.9, 0.9, 0, 200, 1, True)
    rack(gear, 10.6, 6.0)
    gear.model("airsoftshop/zielscheiben_wand.glb", 0.35, 8.6, 0.2, 90)
    return dict(buildings="Ladenzeile", size=SIZE, lamps_on=True, lamp_energy=1.0, lamp_range=8.0, lamp_box=[0.6, 0.6], seen_to=38, floors=[g])
