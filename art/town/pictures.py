"""Pictures for people: python3 pictures.py OUTDIR (after make.py). Whole town, play field, menu view, labelled plan of the fixed places."""
import pickle
import subprocess
import sys
from draw import *
from fixed import *
import plan

out = sys.argv[1]
T = pickle.load(open(out + "/town.pickle", "rb"))


aerial(T, plan.WORLD, 0.5, out + "/town-all.png", fine=False)
aerial(T, (-242, -186, 242, 132), 2.5, out + "/town-centre.png", fine=False)
subprocess.run([sys.executable, "-W", "ignore", "view3d.py", out], check=True)
palette(Image.open(out + "/view_menu.png").convert("RGB")).save(out + "/town-menu.png", optimize=True)

cv = Canvas((-302, -192, 302, 193), 2.5, (0.90, 0.93, 0.84))
c = cv.c
for k, g in [("gehweg", T.pave)] + list(T.car.items()):
    cv.fill(g, (0.80, 0.79, 0.76) if k == "gehweg" else (0.66, 0.66, 0.68))
for b in T.buildings:
    cv.fill(b["poly"], (0.80, 0.72, 0.64))
for (x0, z0, x1, z1), s in STYLE_ZONES:
    cv.fill(box(x0, z0, x1, z1), (0.2, 0.6, 0.3), 0.12, (0.1, 0.5, 0.2, 1), 0.5)
for r in (AREA, AREA_STREET):
    cv.fill(box(*r), (0, 0, 1), 0, (0.1, 0.2, 0.8, 0.8), 0.5)
cv.fill(box(*PLAYFIELD), (0, 0, 0), 0, (0.8, 0, 0, 1), 1)
cv.fill(box(*BAKED), (0, 0, 0), 0, (0.6, 0, 0.6, 1), 1)
for i, r in enumerate(garage_rects()):
    cv.fill(r, (0.86, 0.48, 0.36), 1, (0.5, 0.2, 0.1, 1), 0.3)
for i in range(3):
    cv.fill(ramp_open(i), (0.15, 0.15, 0.15))
for i in range(4):
    cv.fill(stair_box(i), (0.1, 0.2, 0.9))
cv.fill(green_plot(), (0.3, 0.8, 0.4), 0.5)
cv.fill(box(*GREEN), (0.1, 0.6, 0.25))
cv.line(LAWN_FENCE, (0.8, 0, 0), 0.8)
cv.fill(next(b["poly"] for b in T.buildings if b["id"] == "RotesHaus"), (0.85, 0.1, 0.1))
font = lambda s: (c.select_font_face("sans-serif"), c.set_font_size(s))


def text(x, z, t, size=4.4, col=(0, 0, 0), centre=True):
    font(size)
    w = c.text_extents(t)[2] if centre else 0
    c.set_source_rgba(1, 1, 1, 0.75)
    e = c.text_extents(t)
    c.rectangle(x - w / 2 - 0.5, z - e[3] - 0.6, e[2] + 1.2, e[3] + 1.6)
    c.fill()
    c.set_source_rgb(*col)
    c.move_to(x - w / 2, z)
    c.show_text(t)


for s in T.streets:
    p = s["line"].intersection(box(*BAKED).buffer(-12))
    if p.length > 60 and s["cls"] != "weg":
        q = max(lines(p), key=lambda l: l.length).interpolate(0.5, True)
        text(q.x, q.y + 1.5, s["name"], 4.2, (0.25, 0.25, 0.3))
for i, (q, *_) in enumerate(GARAGE):
    text(q[0], q[1] + 2, str(i + 1), 6, (0.4, 0.1, 0.05))
for (x0, z0, x1, z1), s in STYLE_ZONES:
    text(x0 + 1, z0 + 5, s, 4.4, (0.05, 0.4, 0.1), False)
colour = {"Blau": (0.1, 0.3, 0.9), "Rot": (0.85, 0.1, 0.1), "Gelb": (0.75, 0.6, 0), "Gruen": (0.1, 0.55, 0.15)}
for n, (x, z) in plan.SPAWN.items():
    cv.fill(box(x - 5, z - 5, x + 23, z + 4), colour[n], 0.25)
    cv.fill(Point(x, z).buffer(3.5), colour[n])
    text(x + 8, z + 11, "Spawn " + n, 6, colour[n])
for i, n, x, z, r in plan.CTF:
    cv.fill(Point(x, z).buffer(r), (1, 0.5, 0), 0.3, (0.8, 0.3, 0, 1), 0.5)
x, z, r = plan.BUNKER
cv.fill(rect((x - bearing(r)[0] * 1.9, z - bearing(r)[1] * 1.9), bearing(r), 5.4, 2.3), (0.3, 0.3, 0.3))
text(x, z + 10, "Bunker")
text(-52, 52, "Green house", 4.6, (0, 0.35, 0.1))
text(-160, 44, "Red house", 4.6, (0.6, 0, 0))
text(-236, -124, "PLAYFIELD", 5, (0.7, 0, 0), False)
text(-296, -183, "BAKED", 5, (0.5, 0, 0.5), False)
text(-114, 103, "AREA", 4.4, (0.1, 0.2, 0.7), False)
text(-134, -66, "AREA_STREET", 4.4, (0.1, 0.2, 0.7), False)
cv.im.write_to_png(out + "/town-plan.png")
Image.open(out + "/town-plan.png").convert("RGB").quantize(128).save(out + "/town-plan.png", optimize=True)
