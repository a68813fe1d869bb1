"""What sells guns: walls full of them, and racks."""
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
