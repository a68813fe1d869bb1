"""The village of 1862: who lives where, on which paths. Writes content/data/zeitreise_platzierung.json, and the yard for
close fights into map_objects_zeitreise_editor.json.

x runs to the east, z to the south. The market lies in the middle, the gate to the north.
"""
import json
import math
import random
from pathlib import Path

OUT = Path(__file__).resolve().parents[2] / "content/data/zeitreise_platzierung.json"
rng = random.Random(1862)
things, flat = [], []


def put(kind, x, z, rot=0.0, **more):
    things.append(dict(typ=kind, x=round(x, 2), z=round(z, 2), rot=round(rot, 1), **more))


def facing(x, z, to_x, to_z):
    """So that a front towards -z looks there."""
    return math.degrees(math.atan2(-(to_x - x), -(to_z - z)))


def house(x, z, to_x, to_z):
    rot = facing(x, z, to_x, to_z)
    put("haus", x, z, rot, aussen=1 + len(flat) % 3)
    flat.append(dict(x=x, z=z, innen=7, aussen=15))
    turn = math.radians(rot)
    side, ahead = (math.cos(turn), -math.sin(turn)), (-math.sin(turn), -math.cos(turn))

    def beside(right, front):
        return x + side[0] * right + ahead[0] * front, z + side[1] * right + ahead[1] * front

    put("fass", *beside(4.4, 1.5), rng.uniform(0, 90))
    if rng.random() < 0.6:
        put("kiste", *beside(4.5, 0.4), rot + rng.uniform(-15, 15))
    if rng.random() < 0.7:
        put("bank", *beside(-2.2, 3.7), rot)
    if rng.random() < 0.5:
        put("fackel", *beside(1.9, 3.6))
    for right, front in [(-5.5, -5), (5.8, -5.5), (-6, 1.5)]:
        if rng.random() < 0.6:
            put(rng.choice(["baum", "baum", "busch", "birke"]), *beside(right, front), rng.uniform(0, 360))
    for i in range(-3, 4):  # a yard behind the house
        if rng.random() < 0.85:
            put("zaun", *beside(2 * i, -8.5), rot)


paths = [
    dict(punkte=[[0, -150], [2, -120], [-3, -85], [3, -50], [0, -20]], breite=4.5),
    dict(punkte=[[-18, 0], [-45, -6], [-78, 4], [-104, -8]], breite=3.2),
    dict(punkte=[[18, 2], [44, 8], [74, 0], [106, 10]], breite=3.2),
    dict(punkte=[[0, 18], [-5, 48], [4, 82], [-8, 108]], breite=3),
    dict(punkte=[[44, 8], [58, 38], [62, 70], [62, 79]], breite=2.4),
    dict(punkte=[[1, 70], [-20, 71], [-41, 74]], breite=2),
    dict(punkte=[[-45, -6], [-56, -40], [-50, -72]], breite=2.4),
    dict(punkte=[[74, 0], [72, -28], [77, -54]], breite=2.4),
]
markets = [dict(x=0, z=0, radius=19)]

# Round the market, then along the lanes
for angle in (20, 62, 118, 160, 205, 248, 292, 335):
    a = math.radians(angle)
    house(27 * math.sin(a), 27 * math.cos(a), 0, 0)
for x, z, to_x, to_z in [(-52, -17, -51, -6), (-62, 13, -62, 0), (-86, -10, -86, 2), (-92, 9, -92, -4), (52, -5, 52, 6),
                         (68, 12, 68, 2), (86, -8, 86, 4), (94, 18, 94, 7), (-14, 58, -4, 58), (11, 74, 2, 74),
                         (-12, 92, -1, 92), (10, -62, 1, -62), (-13, -78, -3, -78), (11, -98, -1, -98),
                         (70, 46, 60, 46), (-66, -52, -54, -52)]:
    house(x, z, to_x, to_z)

# The market
put("brunnen", 0, 0)
for angle in (45, 90, 135, 225, 270, 315):
    a = math.radians(angle)
    x, z = 11 * math.sin(a), 11 * math.cos(a)
    put("stand", x, z, facing(x, z, 0, 0) + 180)
    put("kiste", x * 1.2 + 1.5, z * 1.2, rng.uniform(0, 90))
for x, z in [(-4, 6), (4, -6), (-5, -5)]:
    put("bank", x, z, facing(x, z, 0, 0))
for angle in (0, 90, 180, 270):
    a = math.radians(angle + 12)
    put("fackel", 16 * math.sin(a), 16 * math.cos(a))
put("fuhrwerk", 14, -8, 70)
put("karren", -15, 9, 20)
put("uhrturm", 8.5, 16.5)
put("podest", -8.5, 14.5, facing(-8.5, 14.5, 0, 0))

# Farm to the south-east: barn, shed, cattle, fields


def paddock(x, z, wide, deep, gap=-1):
    """wide and deep: in fences of two metres. gap: which two are missing on its eastern side."""
    for i in range(wide):
        put("zaun", x + 1 + 2 * i, z, 0)
        put("zaun", x + 1 + 2 * i, z + 2 * deep, 0)
    for i in range(deep):
        put("zaun", x, z + 1 + 2 * i, 90)
        if i not in (gap, gap + 1) or gap < 0:
            put("zaun", x + 2 * wide, z + 1 + 2 * i, 90)


def herd(kinds, places):
    for i, (x, z) in enumerate(places):
        put(kinds[i % len(kinds)], x, z, rng.uniform(0, 360))


def field(kind, x, z, wide, deep):
    """Its middle, and how many patches of six metres."""
    reach = 3 * max(wide, deep) + 2
    flat.append(dict(x=x, z=z, innen=reach, aussen=reach + 11))
    for i in range(wide):
        for k in range(deep):
            put(kind, x + 6 * (i - (wide - 1) / 2), z + 6 * (k - (deep - 1) / 2), 90 * ((i + k) % 2) * 2)


put("scheune", 62, 83.5)
put("schuppen", 50.5, 73, facing(50.5, 73, 61, 71))
put("fuhrwerk", 56, 70, 25)
for i in range(5):
    put("heu_rund" if i % 2 else "heu_eckig", 84 + 3.2 * i, 60 + 1.7 * (i % 3), rng.uniform(0, 90))
paddock(75, 72, 9, 10, 4)
put("traenke", 78, 80, 90)
herd(["pferd"], [(82, 78), (87, 84), (80, 87)])
paddock(33, 80, 10, 8)
put("traenke", 36, 84, 90)
put("kuh", 45.1, 84.4, 0)  # being milked
herd(["kuh"], [(39, 86), (49, 89), (42, 92)])
herd(["schaf"], [(36.5, 91), (38, 93.5), (47, 93.5), (35, 88), (50, 84)])
paddock(38, 69, 4, 3)
herd(["schwein"], [(40, 71), (43.5, 72.5), (41.5, 73.5)])
field("feld_gruen", 64, 103.5, 3, 2)
field("feld_weizen", -52, 74, 4, 3)
flat.append(dict(x=50.5, z=73, innen=4.5, aussen=9))  # buildings last, so that no field tilts their floors
flat.append(dict(x=62, z=83.5, innen=8, aussen=14))
for i in range(4):
    put("heu_eckig", -40 + 1.3 * i, 82 + 0.8 * (i % 2), rng.uniform(0, 90))
for kind, x, z in [("stein3", -36, 62), ("stein1", 30, 76), ("stein4", 71, 74), ("stein2", -66, 86), ("stein3", 22, -34), ("stein4", -30, -30), ("stein1", -74, 24)]:
    put(kind, x, z, rng.uniform(0, 360))
for i in range(14):
    put(rng.choice(["huhn_braun", "huhn_weiss", "huhn_braun", "hahn"]), rng.uniform(-12, 14), rng.uniform(22, 44),
        rng.uniform(0, 360))

# Shooting range to the north-east: one stands east of the line (game/maps/village/shooting_range.h) and shoots westwards
LINE = 69.5
for distance, z in [(10, -24), (20, -28), (30, -32)]:
    put("scheibe", LINE - distance, z, 90, name=f"Scheibe_{distance}m")
    put("pfosten", LINE - distance, z + 2.2, 90, text=f"{distance} m")
for i in range(4):
    put("barriere", LINE - 0.5, -23.5 - 3 * i, 90)
for x in (40, 50, 60, 70, 76):
    flat.append(dict(x=x, z=-28, innen=9, aussen=15))
put("tafel", 66.5, -38, 35)
put("windfahne", 74, -36)
put("feuer", 79, -25)
put("bank", 81.5, -25, 90)
put("bank", 79, -22.5, 0)

# A fire to sit at, to the south-west
put("feuer", -30, 44)
put("bank", -28, 46.5, 0)
put("bank", -33, 44, -90)

# Fell from the sky, beside the charcoal burner
put("vivianit", -31.6, 41.4, 40, groesse=0.35)

# A yard to the north-east where people fight at close quarters: walls of boards, with gaps and loopholes
YARD = (78, -66)
flat.append(dict(x=YARD[0], z=YARD[1], innen=17, aussen=27))
yard = [dict(type="area", x=YARD[0], z=YARD[1], id="fechthof", name="Fechthof", form="rechteck", breite=24, tiefe=20, cqb=True)]


def build(kind, x, z, rot=0, **more):
    yard.append(dict(type=kind, x=YARD[0] + x, z=YARD[1] + z, **(dict(rot=rot) if rot else {}), **more))


for side in (-1, 1):
    for x in (-7, 7):
        build("zr_wand", x, 10 * side, art="aussen", laenge=10)
    for z in (-6, 6):
        build("zr_wand", 12 * side, z, 90, art="aussen", laenge=8)
    build("zr_fackel", 2.6 * side, 10.6)
    build("zr_fackel", 11 * side, -9 * side)
    build("zr_wand", -7 * side, 4 * side, laenge=5)
    build("zr_wand", -4.5 * side, 1 * side, 90, art="osb", laenge=6)
    build("zr_wand", -7 * side, -4 * side, art="fenster")
    build("zr_wand", -9 * side, -4 * side, art="innen", laenge=2)
    build("zr_wand", 0, 5.5 * side, art="halb", laenge=4)
    build("zr_deckung", 9 * side, 1.5 * side, 20, art="kiste")
    build("zr_deckung", 2 * side, -8 * side, art="fass")
build("zr_deckung", 0, 0, 35, art="heu_rund")
build("zr_bank", 4.5, 13, 180)
for x, z, rot in [(-2.5, -3, 70), (3.5, 3.5, 10), (9, -5, 45)]:  # brought there by whoever helps Ubbo
    build("zr_deckung", x, z, rot, art="heu_eckig" if rot == 10 else "heu_rund", erscheint_nach="zr_heu")


def outside(kind, x, z, **more):
    yard.append(dict(type=kind, x=x, z=z, **more))


# A photographer beside the western lane, and the mark on which one stands still
outside("zr_deckung", -40, 8.2, art="stativ")
outside("zr_deckung", -45, 11, rot=-30, art="dunkelzelt")
outside("area", -40, 3.2, id="fotoplatz", form="kreis", radius=1.8)
outside("area", 62, 83.5, id="scheune", form="kreis", radius=4)
(OUT.parent / "map_objects_zeitreise_editor.json").write_text(
    '{"objects": [\n' + ",\n".join(json.dumps(row) for row in yard) + "\n]}\n")

# Boards with the village's legends
for name, x, z, to_x, to_z, title, text in [
    ("sage_schweifstern", 3, 19.5, 0, 12, "Vom Schweifstern",
     "Wer den Schweifstern sieht, darf sich etwas wünschen.\n\nWer ihn zweimal sieht, hat beim ersten Mal nicht aufgepasst."),
    ("sage_fuhrwerk", 6.5, -126, 1, -122, "Das Moor gibt zurück",
     "Im Jahr 1799 versank hier ein Fuhrwerk voller Steine. Zwölf Jahre später kam das Pferd wieder heraus.\n\nEs hat nie darüber geredet."),
    ("sage_uhrmacher", -24, 44, -30, 44, "Jakobs Versprechen",
     "Uhrmacher Jakob hat geschworen, dass seine Turmuhr noch in hundertfünfzig Jahren geht.\n\nEr sagt, er sieht dann nach."),
]:
    put("tafel_sage", x, z, facing(x, z, to_x, to_z), name=name, titel=title, text=text)

OUT.write_text('{\n"wege": ' + json.dumps(paths) + ',\n"maerkte": ' + json.dumps(markets) + ',\n"flach": [\n'
               + ",\n".join(json.dumps(f) for f in flat) + '\n],\n"objekte": [\n'
               + ",\n".join(json.dumps(t) for t in things) + "\n]\n}\n")
print(len(things), "things")
