"""Lays out the rooms of the bunker: content/data/map_objects_bunker.json. Every door meets one of the shell or of
another room, in the middle of a cell."""
import json
import os

CELL = 2.5
OUT = os.path.join(os.path.dirname(__file__), "../../content/data/map_objects_bunker.json")
WAYS = {"nord": (0, -1), "sued": (0, 1), "west": (-1, 0), "ost": (1, 0)}
OPPOSITE = {"nord": "sued", "sued": "nord", "west": "ost", "ost": "west"}
objects = []
seeds = iter(range(11, 999, 7))


class Room:
    def __init__(self, x, z, width, depth, stock, **more):
        self.x, self.z, self.width, self.depth, self.doors = x, z, width, depth, []
        self.record = {"type": "bunker_raum", "x": x, "z": z, "breite": width, "tiefe": depth, "stock": stock,
                       "seed": next(seeds), **more}
        objects.append(self.record)

    def add_door(self, side, at):
        """`at` is where on the map it shall be; it must be the middle of a cell."""
        along = at - (self.x if side in ("nord", "sued") else self.z)
        length = self.width if side in ("nord", "sued") else self.depth
        cell = (along + length / 2) / CELL
        assert abs(cell % 1 - 0.5) < 1e-6 and 0 < cell < length / CELL, (side, at, cell)
        self.doors.append(f"{side}:{along:g}")
        self.record["tueren"] = ",".join(self.doors)


def middle_for(door, length):
    """Where a wall of that length must have its middle, so that the door lies in the middle of a cell."""
    return door if length / CELL % 2 else door - CELL / 2


def beside(line, side, width, depth, stock, door=1.25, **more):
    """A room beyond a wall of the shell that lies `line` metres out on that side."""
    dx, dz = WAYS[side]
    x = dx * (line + width / 2) if dx else middle_for(door, width)
    z = dz * (line + depth / 2) if dz else middle_for(door, depth)
    room = Room(x, z, width, depth, stock, **more)
    room.add_door(OPPOSITE[side], door)
    return room


def behind(room, side, width, depth, **more):
    """A room that follows another one, through a door near the middle of their wall."""
    dx, dz = WAYS[side]
    length, middle = (room.depth, room.z) if dx else (room.width, room.x)
    door = middle if length / CELL % 2 else middle + CELL / 2
    x = room.x + dx * (room.width + width) / 2 if dx else middle_for(door, width)
    z = room.z + dz * (room.depth + depth) / 2 if dz else middle_for(door, depth)
    following = Room(x, z, width, depth, room.record["stock"], **more)
    room.add_door(side, door)
    following.add_door(OPPOSITE[side], door)
    return following


def neon(x, z, x2, z2, stock, color):
    objects.append({"type": "bunker_neon", "x": x, "z": z, "x2": x2, "z2": z2, "stock": stock, "height": 2.5,
                    "color": color})


# Storey 0, round the hall
east = beside(15.5, "ost", 20, 20, 0, gegner=2, name="Lager", nutzung="lager")
behind(east, "ost", 15, 30, gegner=3, licht=0.7, name="Kesselhaus", nutzung="technik")
west = beside(15.5, "west", 25, 20, 0, gegner=2, licht=0.9, name="Quartier A", nutzung="quartier")
behind(west, "nord", 15, 15, gegner=2, licht=0.5, name="Sanität", nutzung="sanitaet")
south = beside(15.5, "sued", 20, 25, 0, gegner=3, name="Verwaltung", nutzung="buero")
behind(south, "west", 20, 15, gegner=2, licht=0.4, name="Küche", nutzung="kueche")

# Storey -1, round the gallery
beside(10.5, "nord", 20, 15, -1, gegner=3, licht=0.8, name="Lazarett", nutzung="sanitaet")
upper = beside(10.5, "ost", 25, 15, -1, gegner=3, licht=0.6, name="Quartier B", nutzung="quartier")
behind(upper, "sued", 15, 20, gegner=3, licht=0.3, name="Vorräte", nutzung="lager")
beside(10.5, "west", 20, 20, -1, gegner=4, licht=0.7, name="Pumpwerk", nutzung="technik")
beside(10.5, "sued", 15, 20, -1, gegner=2, licht=0.5, name="Kartenraum", nutzung="buero")

# Storey -2: no lamps any more
for side, name, color in (("nord", "Tank 1", "#22e6ff"), ("ost", "Tank 2", "#ff33cc"), ("sued", "Tank 3", "#99ff33"),
                          ("west", "Tank 4", "#ffd933")):
    room = beside(10.5, side, 20, 20, -2, gegner=3, licht=0.35, stil="schwarzlicht", name=name, nutzung="keller")
    neon(room.x - 8, room.z - 8, room.x + 8, room.z - 8, -2, color)
    neon(room.x + 8, room.z - 8, room.x + 8, room.z + 8, -2, color)

# The flag at the bottom of the pit: it is seen from the hall
objects.append({"type": "ctf", "id": "ctf_sohle", "name": "Sohle", "x": 0, "z": 0, "radius": 5, "stock": -2,
                "hoehe_von": -18, "hoehe_bis": -5, "fang_sekunden": 60, "reset_modus": "stunden", "reset_stunden": 2,
                "level_min": 5})
objects.append({"type": "area", "name": "Schleuse", "x": 0, "z": -12.6, "breite": 8, "tiefe": 4.6, "sicher": True})
for name, x, z in (("Blau", -1, 1), ("Rot", 1, 1), ("Gelb", -1, -1), ("Grün", 1, -1)):
    objects.append({"type": "area", "name": f"Ecke {name}", "x": 12 * x, "z": 12.6 * z, "breite": 5.9, "tiefe": 4.6,
                    "hoehe_von": -1, "hoehe_bis": 3, "sicher": True})
objects.append({"type": "area", "x": 0, "z": 0, "breite": 400, "tiefe": 400, "hoehe_von": -50, "klang": "orte/bunker.ogg"})

with open(OUT, "w") as file:
    file.write('{"objects": [\n' + ",\n".join(json.dumps(o, ensure_ascii=False) for o in objects) + "\n]}\n")
print(len(objects), "objects")
