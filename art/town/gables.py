"""What stands on bare gables: advertisements that were painted there long ago."""
from geo import *
from colours import is_brick, seed_of

ADS = [ad.replace("|", "\n") for ad in """Moorbräu|schmeckt, sobald|man sitzt
Torf & Kohlen|G. Behn|seit 1897
Kolonialwaren|Witwe Ahlers
Zigarren|J. Petersen
Wendelmoorer Korn|hilft|beim Hinsehen
Milch · Butter|Neuigkeiten
Seilerei Onken|hält
Regenschirme|Wiechmann|immer Saison
Bettfedern|Grete Tamm
Kaffee Quast|macht wach|bis hierher
Limonade Frosch|grün ab Werk
Hufbeschlag|F. Suhr
Gasthof Zum Moor|nur noch|um die Ecke
Schuhwichse Glanz|für den|linken und rechten""".split("\n")]
PAINTS = "#2b3a4a #5a241c #2f4233 #3a2c20".split()  # bricks are as light as plaster
WINDOWS = {"putz": (3.4, 1.1), "rosa": (2.8, 1.4)}  # as the game spaces them: pitch, width


def is_overgrown(wide, seed):
    """Not every wall carries an advertisement."""
    return (math.floor(wide * 20 + 0.5) * 0.3719 + seed * 57) % 1 < 0.32


def is_timbered(b):
    """The same rule as in the game's facades: no room between the beams."""
    return b["style"] == "putz" and not is_brick(b) and b["h"] < 10 and seed_of(b["id"]) * 37 % 1 < 0.38


def build(T, ground):
    """Records: text, x, z, turn, keys."""
    bodies = Index([b["poly"] for b in T.buildings])
    free = []
    for b in T.buildings:
        if not b.get("gable") or b.get("style") not in WINDOWS or "entrance" not in b or b["h"] < 5.2 or is_timbered(b):
            continue
        c, ax, hl, hw = b["rect"]
        pitch, window = WINDOWS[b["style"]]
        columns = int((2 * hw - 0.7) / pitch)
        wide = 2 * hw / max(columns, 1) - window - 1.1
        if columns < 2 or columns % 2 or wide < 1.9 or is_overgrown(round(2 * hw, 2), seed_of(b["id"])):
            continue
        for s in (-1, 1):
            out = (ax[0] * s, ax[1] * s)
            wall = (c[0] + out[0] * hl, c[1] + out[1] * hl)
            sight = LineString([(wall[0] + out[0] * 0.3, wall[1] + out[1] * 0.3), (wall[0] + out[0] * 9, wall[1] + out[1] * 9)])
            n = b["entrance"][1]
            if n[0] * out[0] + n[1] * out[1] < 0.7 and not bodies.hits(sight) and T.row.distance(Point(wall)) < 25:
                free.append((rng("gable", b["id"], s).random(), wall, out, wide, b))
    signs = []
    for _, wall, out, wide, b in sorted(free, key=lambda f: f[0]):
        if all(math.dist(wall, s[1]) > 65 for s in signs):
            signs.append((len(signs), wall, out, wide, b))
    for i, wall, out, wide, b in signs[: 6 * len(ADS)]:
        keys = dict(text=ADS[i % len(ADS)], width=round(min(wide, 3.2), 2), height=round(b["h"] * 0.6, 2), color=PAINTS[i % len(PAINTS)])
        T.props.append(("wall_text", float(wall[0]), float(wall[1]), yaw(out), keys))
