"""Things that people keep, and free ground for them: in paved yards, on bare walls, behind houses of many."""
import json
import os
import re

import houses
import plan
import species
from fixed import ramp_full, stair_box
from geo import *

TOWN = "Stadt/%s.glb"
FREE, TRUNK = dict(kollision="keine"), dict(kollision="stamm")


def plant(file): return dict(model=file + ".glb", veg=True)  # fmt: skip
def low(file): return dict(model="Gras/%s.glb" % file)  # fmt: skip
def beast(file, size): return dict(model="zeitreise/tiere/%s.glb" % file, size=size)  # fmt: skip


# Width along the fence or wall, depth, and keys of the record.
SIZES = {
    "rosen": (1.7, 0.7, plant("Blumen/Rosen")), "lavendel": (1.7, 0.7, plant("Blumen/Lavendel")), "tulpen": (1.7, 0.7, plant("Blumen/Tulpen")), "ringelblumen": (1.7, 0.7, plant("Blumen/Ringelblumen")),
    "rabatte_bunt": (4.3, 1.4, plant("Blumen/Rabatte_bunt")), "rabatte_gelb": (4.3, 1.4, plant("Blumen/Rabatte_gelb")), "rabatte_rosen": (4.3, 1.2, plant("Blumen/Rabatte_rosen")), "rabatte_flach": (4.2, 0.9, plant("Blumen/Rabatte_flach")), "wiesenblumen": (4.2, 3.2, plant("Blumen/Wieseninsel")), "buchs": (2.4, 0.9, plant("Blumen/Buchs")), "rosenbogen": (2.1, 0.9, plant("Blumen/Rosenbogen")),
    "sitzbaum": (2.2, 2.0, dict(model="Stadt/baumbank.glb")), "pool": (4.2, 4.4, {}),
    "efeu": (3.2, 0.5, plant("Strauch/Efeu") | FREE),
    "hasel": (2.4, 2.2, plant("Strauch/Bush-01")), "flieder": (2.2, 2.2, plant("Strauch/Bush-02")), "liguster": (2.2, 2.2, plant("Strauch/Bush-03")), "bodendecker": (2.2, 2.2, plant("Strauch/Bush-04")), "schilf": (1.2, 1.2, plant("Strauch/Schilf") | FREE),
    "eiche": (1.2, 1.2, plant("Baum/Tree-01-4")), "linde": (1.0, 1.0, plant("Baum/Tree-01-1")), "birke": (0.8, 0.8, plant("Baum/Tree-02-1")), "pappel": (1.0, 1.0, plant("Baum/Pappel")), "kopfweide": (1.2, 1.2, plant("Baum/Kopfweide")), "apfelbaum": (0.8, 0.8, plant("Baum/Tree-01-2")), "kiefer": (1.0, 1.0, plant("Baum/Tree-03-2")), "blutbuche": (1.0, 1.0, plant("Baum/Tree-04-1")),
    "kuh": (0.7, 2.5, beast("Cow", 0.26)), "pferd": (0.7, 2.4, beast("Horse", 0.26)), "schaf": (0.6, 1.4, beast("Sheep", 0.2)),
    "wagen": (1.9, 4.7, dict(model="zeitreise/gebaeude/Prop_Wagon.gltf")), "heuballen": (1.2, 1.2, dict(model="zeitreise/dinge/Heuballen_eckig.gltf")), "traenke": (2.0, 1.0, dict(model="zeitreise/dinge/Traenke.gltf")),
    "bauwagen": (5.5, 3.3, {}), "bienen": (3.6, 0.7, {}), "bildstock": (1.0, 0.9, {}), "fahrspur": (2.1, 6.5, FREE), "feldlaterne": (0.5, 1.2, dict(kollision="keine", licht=1.7)),
    "feldmauer": (3.1, 0.7, {}), "grenzstein": (0.4, 0.4, {}), "heuschober": (7.2, 4.8, {}), "lesesteine": (3.5, 3.0, {}), "milchbank": (2.2, 1.0, {}), "papierkorb": (0.5, 0.5, {}), "parkbank": (1.8, 0.7, {}), "raufe": (2.9, 1.8, {}),
    "anhaenger": (1.8, 3.0, {}), "container": (2.5, 6.1, {}), "fahrraddach": (5.4, 2.4, {}), "kabeltrommel": (1.0, 1.4, {}), "stapler": (1.3, 2.9, {}), "pkw": (2.1, 4.4, dict(model="Fahrzeuge/pkw_kombi.glb")), "transporter": (2.5, 5.9, dict(model="Fahrzeuge/ducato_koffer.glb")),
    "lichterkette": (4.2, 0.3, FREE), "rondell": (3.3, 3.3, {}), "solarleuchte": (0.3, 0.3, FREE), "trittsteine": (0.7, 6.0, FREE),
    "wandleuchte": (0.5, 0.5, dict(kollision="keine", y=3.1, licht=0.05)),
    "strohstapel": (5.1, 1.9, {}), "trecker": (2.2, 3.4, {}), "tuempel": (4.0, 3.4, FREE), "vogelscheuche": (1.9, 0.7, dict(kollision="stamm", licht=1.2)), "weidetor": (4.0, 1.7, FREE), "wegweiser": (1.8, 1.7, TRUNK), "weidezaun": (12.0, 0.2, {}),
    "kate": (11.2, 7.6, {}), "feldscheune": (13.0, 8.8, {}), "waldhuette": (6.2, 5.0, {}), "windmuehle": (7.2, 7.2, {}), "wasserturm": (9.4, 9.4, {}), "schneemann": (1.0, 1.0, FREE), "kraehen": (1.6, 1.6, FREE),
    "baumstamm": (6.3, 1.8, {}), "baumstumpf": (1.3, 1.3, {}), "bohnenbeet": (3.1, 1.3, dict(kollision="keine")),
    "fahrrad": (1.8, 0.5, dict(kollision="keine")), "gartenbank": (1.5, 0.6, {}), "gartentisch": (2.3, 2.4, {}),
    "gemuesebeet": (3.5, 1.4, dict(kollision="keine")), "gewaechshaus": (2.2, 3.1, {}), "grill": (0.7, 0.7, {}),
    "toepfe": (2.3, 0.8, low("Toepfe")), "zwerge": (2.1, 0.6, low("Zwerge")), "spielzeug": (1.9, 1.1, low("Spielzeug")), "decke": (2.1, 1.6, low("Decke")),
    "spalier": (1.7, 0.4, low("Spalier")), "liegestuhl": (2.4, 1.9, low("Liegestuhl")), "liegen": (2.4, 1.5, low("Liegen")), "tor": (2.3, 2.3, low("Tor")), "maulwurf": (3.0, 1.7, low("Maulwurf")), "schneeburg": (3.9, 2.6, FREE),
    "hochsitz": (2.3, 3.2, {}), "holzpolter": (6.4, 3.2, {}), "holzstapel": (2.3, 0.8, {}), "kompost": (2.3, 1.2, {}),
    "kuebel": (0.6, 0.6, {}), "paletten": (2.6, 1.4, {}), "koppelzaun": (3.0, 0.3, {}), "regentonne": (0.8, 0.8, {}), "sandkiste": (2.0, 2.0, {}), "schaukel": (3.2, 2.0, {}),
    "schubkarre": (0.9, 1.7, dict(kollision="keine")), "schuppen": (2.9, 2.3, {}), "strohrolle": (1.6, 1.6, {}),
    "trampolin": (3.5, 3.5, {}), "vogelhaus": (0.6, 0.6, dict(kollision="stamm")), "waescheplatz": (2.8, 1.4, dict(kollision="stamm")),
    "strandkorb": (1.4, 1.1, {}), "gartenleuchtturm": (2.0, 2.0, TRUNK | dict(licht=1.85)), "gartenmuehle": (1.9, 1.9, TRUNK), "blumenboot": (3.1, 1.4, {}), "kaffeetafel": (3.4, 3.4, FREE | dict(licht=2.0)), "bunte_waesche": (5.1, 1.5, FREE), "tipi": (2.5, 2.8, FREE),
    "huehnerhof": (3.3, 2.2, FREE), "kaninchen": (1.9, 2.1, FREE), "taubenschlag": (1.9, 1.8, TRUNK | dict(licht=1.5)), "hollywoodschaukel": (2.9, 1.7, FREE), "spielhaus": (1.7, 3.4, FREE | dict(licht=1.9)), "lampions": (4.9, 0.5, FREE | dict(licht=1.9)),
    "tischtennis": (3.5, 1.8, {}), "buecherzelle": (1.2, 1.2, dict(licht=1.9)), "gartenbahn": (3.6, 2.0, FREE),
    "waeschespinne": (2.6, 2.6, dict(kollision="stamm")),
}  # fmt: skip
PAINTED = {
    "schuppen": ["#b9c7b0", "#d0a87e", "#c9d2d6", "#dcc48c", "#b98372", "#e6e0d2", "#9fb5a8"],
    "gartenbank": ["#ffffff", "#b9cdb4", "#b7a58c", "#a9bccb", "#c7b08a"],
    "container": ["#7d3b2f", "#2f5573", "#4d6b4a", "#9a8a58", "#8b9094", "#b3683a"],
    "strandkorb": ["#2f6fa8", "#c8412f", "#3f8a5a", "#e3b23c"],
    "pkw": ["#b8bcc0", "#dcdcda", "#741515", "#1e3566", "#2f4d40", "#8a7a55"],
}

# What stands along the fence at the back, in the midst, and along the wall of the house.
YARDS = [
    ("holzstapel", "waescheplatz", "fahrrad fahrrad regentonne"),
    ("kuebel kuebel", "gartentisch kuebel", "fahrrad kuebel"),
    ("paletten", "waeschespinne", "holzstapel schubkarre fahrrad"),
    ("fahrrad fahrrad", "kuebel grill", "gartenbank kuebel regentonne"),
]
with open(os.path.join(species.CONTENT, "objects", "boxes.json")) as f:
    BOXES = json.load(f)
LOW = 1.4  # metres over which everybody looks
NPCS = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content", "maps", "Wendelmoor", "npc")


def kept_free(T):
    """Where people stand and walk, fight, arrive, and are sent: x, z, radius."""
    out = [(x + dx, z, r) for x, z in plan.SPAWN.values() for dx, r in ((0, 13), (14, 13))]  # tents, and what lies there to be taken
    out += [(x, z, r + 2) for _, _, x, z, r in plan.CTF] + [(x, z, r) for _, x, z, r in plan.PLACES + plan.GLITTER]
    out += [(x, z, r) for _, x, z, r in plan.SAFE if r < 20] + [(*plan.BUNKER[:2], 12)] + [(x, z, 5) for x, z, *_ in plan.XMAS]
    out += [(x, z, 3) for _, x, z, *_ in plan.SECRETS]
    for name in sorted(os.listdir(NPCS)):
        with open(os.path.join(NPCS, name), encoding="utf-8") as f:
            text = f.read()
        keys = dict(re.findall(r"^(osten|norden|radius) = (-?[\d.]+)", text, re.M))
        if "osten" in keys and "plakette = false" not in text:  # those without a plate sit and stand at what is here
            out.append((float(keys["osten"]), -float(keys["norden"]), float(keys.get("radius", 1)) + 2))
    return out


def is_high(name, size=1):
    """Does it hide what is behind it? Plants and cattle may."""
    keys = SIZES[name][2]
    file = keys.get("model", TOWN % name)
    return not keys.get("veg") and "/tiere/" not in file and "/schnee" not in file and SIZES[name][0] > 0.6 and BOXES[file][4] * keys.get("size", 1) * size > LOW


def is_wet(T, shape):
    return T.brook.distance(shape) < 3.5 or T.lake.distance(shape) < 1


class Ground:
    """Free ground for things that need a rectangle, as seen by who lives beside it."""

    def __init__(self, T, room):
        self.T, self.room = T, room
        soft = ("garten", "innen", "rasen", "wiese", "klein", "beet", "gemuese", "hof")
        behind_fences = [common.buffer(2.1).difference(common.buffer(0.7)) for common in T.commons]  # paths of the orchards
        self.firm = Index([p for k, p in T.ground if k not in soft] + behind_fences)
        self.yards = Index([p for k, p in T.ground if k == "hof"])
        self.plants = Index([Point(x, z).buffer(0.9 * s) for x, z, s, _ in T.grown])
        below = [ramp_full(i).buffer(1) for i in range(3)] + [stair_box(i).buffer(2) for i in range(4)]  # ways to the garage
        self.busy = Index([Point(x, z).buffer(r) for x, z, r in kept_free(T)] + below)
        entered = {name for _, data in houses.templates() for name in data["buildings"].split()} | {"RotesHaus", "GruenesHaus"}
        self.entered = Index([b["poly"].buffer(3.5) for b in T.buildings if b["id"] in entered])  # they have doors at the back
        self.doors = Index([Point(b["entrance"][0]).buffer(2.2) for b in T.buildings if "entrance" in b])
        self.town = prep(T.ort)

    def is_open(self, shape):
        """Nobody stands, drives or works there."""
        return not (self.busy.hits(shape) or self.room.road.intersects(shape) or self.room.body.hits(shape) or is_wet(self.T, shape))

    def is_free(self, shape, by_wall=False):
        room, near = self.room, shape.buffer(0.15)
        return not (
            self.busy.hits(near) or room.road.intersects(near) or room.body.hits(shape) or room.lines.hits(near)
            or room.trunks.hits(near) or self.plants.hits(shape) or not by_wall and self.entered.hits(near) or self.doors.hits(near)
            or self.firm.hits(near) or room.is_taken(near)
        )  # fmt: skip

    def leans(self, at, out, deep):
        """Is a house, a fence or a tree right behind it?"""
        back = LineString([at, (at[0] - out[0] * (deep / 2 + 1.1), at[1] - out[1] * (deep / 2 + 1.1))]).buffer(0.3)
        return any(index.hits(back) for index in (self.room.body, self.room.lines, self.room.trunks))

    def size(self, name):
        """Width and depth."""
        return SIZES[name][:2]

    def put(self, name, at, out, size=1, by_wall=False):
        """`out`: where its front looks."""
        wide, deep, keys = SIZES[name]
        if size != 1:
            wide, deep, keys = wide * size, deep * size, dict(keys, size=size)
        along = (out[1], -out[0])
        shape = rect(at, along, wide / 2, deep / 2)
        if not self.is_free(shape, by_wall) or is_high(name, size) and self.town.contains(Point(at)) and not self.leans(at, out, deep):
            return False
        if name in PAINTED:
            keys = dict(keys, color=str(rng("paint", round(at[0]), round(at[1])).choice(PAINTED[name])))
        turn = yaw(along if name == "fahrrad" else out) + (0 if deep > 1 else round(float(rng("askew", round(at[0], 1)).normal(0, 1.5)), 1))
        self.T.props.append(("model", float(at[0]), float(at[1]), round(turn % 360, 1 - keys.get("model", "").startswith("Gras/")), dict(dict(model=TOWN % name), **keys)))
        if name == "sitzbaum":
            self.T.props.append(("model", float(at[0]), float(at[1]), 0, dict(SIZES["linde"][2], size=0.85)))
        steps = max(round(wide / max(deep, 0.5)), 1)
        for i in range(steps):
            u = (i + 0.5) / steps * wide - wide / 2
            self.room._keep(at[0] + along[0] * u, at[1] + along[1] * u, max(deep, wide / steps) / 2)
        return True

    def group(self, things, at, out):
        """Things round a place: metres along and away from where it looks, and how far each turns from that."""
        for n, (name, u, v, *turn) in enumerate(things):
            a = math.radians(turn[0]) if turn else 0
            looks = (out[0] * math.cos(a) - out[1] * math.sin(a), out[1] * math.cos(a) + out[0] * math.sin(a))
            if not self.put(name, (at[0] + out[1] * u - out[0] * v, at[1] - out[0] * u - out[1] * v), looks) and n == 0:
                return False
        return True

    def reach(self, start, way, most):
        """How far one gets before a fence, a wall or a street."""
        line = LineString([start, (start[0] + way[0] * most, start[1] + way[1] * most)])
        stops = self.room.lines.hits(line) + self.room.body.hits(line)
        return min([most, *(Point(start).distance(line.intersection(s)) for s in stops), Point(start).distance(self.T.row)])


def behind(b):
    """The middle of a house's back wall, the way into the garden, the way along the wall, half its length."""
    (x, z), n = b["entrance"]
    c, ax, hl, hw = min_rect(b["poly"])
    lies_along = abs(ax[0] * n[0] + ax[1] * n[1]) > 0.7
    deep, half = (hl, hw) if lies_along else (hw, hl)
    return (c[0] - n[0] * deep, c[1] - n[1] * deep), (-n[0], -n[1]), (n[1], -n[0]), half


def courtyards(T, ground):
    """Paved ones of the old town, where nothing grows."""
    for b in T.buildings:
        if b["use"] != "altstadt" or "entrance" not in b:
            continue
        g = rng("household", b["id"])
        foot, away, along, half = behind(b)
        at = lambda u, v: (foot[0] + along[0] * u + away[0] * v, foot[1] + along[1] * u + away[1] * v)
        if not ground.yards.hits(Point(at(0, 3))):
            continue
        fence, midst, wall = (names.split() for names in YARDS[int(g.integers(len(YARDS)))])
        deep, side = ground.reach(at(0, 0.4), away, 22) + 0.4, int(g.choice([-1, 1]))
        for names, v, out in ((wall, 0.12, away), (fence, deep - 0.5, (-away[0], -away[1])) if deep > 6 else ((), 0, away)):
            u = -half + 0.3
            for name in names:
                wide, size = ground.size(name)
                for _ in range(5):
                    if u + wide > half:
                        break
                    placed = ground.put(name, at(side * (u + wide / 2), v + (size / 2 if out == away else -size / 2)), out)
                    u += wide + 0.3 if placed else 0.9
                    if placed:
                        break
        for name in midst if deep > 6 else ():
            any(ground.put(name, at(side * u * half, deep / 2), away) for u in (0.4, 0, -0.4))


def bare_walls(T, ground):
    """Ivy on those without windows: of garages, sheds and outbuildings."""
    for b in T.buildings:
        red = b["id"] == "RotesHaus"
        if b["use"] not in ("garage", "schuppen", "anbau") and not red:
            continue
        for p, t, out, long in walls(b["poly"]):
            g = rng("bare", round(p[0], 1), round(p[1], 1))
            size = 1 if red else round(min(0.95, b["h"] / 3.9), 2)
            if long < 2.4 or not red and g.random() < 0.35:
                continue
            for u in (1.8, long - 1.9) if red else (g.uniform(1.2, long - 1.2),):
                ground.put("efeu", (p[0] + t[0] * u + out[0] * 0.32, p[1] + t[1] * u + out[1] * 0.32), out, size, True)


def yards(T, ground):
    """Where many live: washing, bicycles and a bench behind the house, bins beside its door."""
    for b in T.buildings:
        if b["use"] not in ("mehrfamilien", "hochhaus") or "entrance" not in b:
            continue
        g = rng("yard of many", b["id"])
        foot, away, along, half = behind(b)
        for name, v in (("waescheplatz", 6), ("waescheplatz", 6), ("gartenbank", 0.6), ("fahrrad", 0.5), ("fahrrad", 0.5), ("sandkiste", 9), ("gemuesebeet", 8), ("rosen", 0.6), ("rosen", 0.6), ("lavendel", 0.6), ("lavendel", 0.6)):
            for _ in range(8):
                u = g.uniform(-0.9, 0.9) * half
                if ground.put(name, (foot[0] + along[0] * u + away[0] * v, foot[1] + along[1] * u + away[1] * v), away):
                    break


PARTS = (courtyards, bare_walls, yards)
