"""What hangs beside front doors, in squares of 128 pixels: house numbers (four in a square), bells, letter boxes, signs.
Below them what the school's children painted on a wall.

The game (front_doors.cpp) knows by heart how many there are of each.
"""
import math
import os
import random

import cairo
import numpy as np
from PIL import Image

OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content", "textures", "schilder.jpg")
CELL, WIDE, ROWS = 128, 8, 4  # cells a row, rows of cells; below them the picture
BIG = 2  # drawn larger, then shrunk
MURAL = 512  # pixels high

ENAMEL = [((0.09, 0.19, 0.42), (0.95, 0.95, 0.92)), ((0.93, 0.92, 0.88), (0.08, 0.08, 0.09)), ((0.10, 0.26, 0.17), (0.95, 0.94, 0.88))]
NAMES = """Ahlers|Behn
Suhr|Onken|Tamm
Quast|Frosch|Wiechmann|Petersen
Oma Grete|Untermieter""".split("\n")
SIGNS = """Hier wacht|ein Hund.|Meistens.
Hausieren|zwecklos.|Wir haben nichts.
Vorsicht,|bissiger|Gärtner
Bitte keine|Werbung.|Auch keine gute.
Eltern haften|für ihre|Enkel
Einfahrt|freihalten!|Wir fliehen oft.
Betreten auf|eigene|Neugier
Katze ist|schon gefüttert.|Sie lügt.
Hier wohnt|Ruhe.|Noch.""".split("\n")


def text(c, words, x, y, w, h, color, face="Lato", bold=True):
    """In the middle of a box, as large as fits."""
    c.select_font_face(face, cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD if bold else cairo.FONT_WEIGHT_NORMAL)
    c.set_font_size(100)
    e = c.text_extents(words)
    size = min(w / e.x_advance, h / 74)
    c.save()
    c.translate(x + w / 2, y + h / 2)
    c.scale(size, size)
    c.set_source_rgb(*color)
    c.move_to(-e.width / 2 - e.x_bearing, 36)
    c.show_text(words)
    c.restore()


def plate(c, x, y, w, h, color, rim, bulge=0.10):
    """Enamel: a rim, and a little light from above."""
    c.rectangle(x, y, w, h)
    light = cairo.LinearGradient(0, y, 0, y + h)
    for at, share in ((0, 1 + bulge), (0.5, 1), (1, 1 - bulge)):
        light.add_color_stop_rgb(at, *[min(v * share, 1) for v in color])
    c.set_source(light)
    c.fill()
    c.set_source_rgb(*rim)
    c.set_line_width(0.03 * h)
    c.rectangle(x + 0.05 * h, y + 0.05 * h, w - 0.1 * h, h - 0.1 * h)
    c.stroke()


def number(c, x, y, n):
    color, ink = ENAMEL[n % 3 if n % 5 else 0]
    plate(c, x, y, 64, 64, color, ink)
    text(c, str(n), x + 8, y + 14, 48, 36, ink)


def bells(c, x, y, names):
    plate(c, x, y, CELL, CELL, (0.62, 0.62, 0.60), (0.45, 0.45, 0.44))
    names = names.split("|")
    high = 104 / max(len(names), 3)
    for i, name in enumerate(names):
        top = y + 12 + i * high
        c.set_source_rgb(0.93, 0.92, 0.86)
        c.rectangle(x + 12, top + 3, 78, high - 6)
        c.fill()
        text(c, name, x + 15, top + 6, 72, high - 12, (0.1, 0.1, 0.12), bold=False)
        c.new_path()
        c.arc(x + 105, top + high / 2, 9, 0, 7)
        c.set_source_rgb(0.85, 0.83, 0.76)
        c.fill_preserve()
        c.set_source_rgb(0.3, 0.3, 0.3)
        c.set_line_width(2)
        c.stroke()


def letter_box(c, x, y, k):
    color = [(0.78, 0.78, 0.76), (0.16, 0.26, 0.20), (0.55, 0.13, 0.10)][k]
    plate(c, x, y, CELL, CELL, color, [v * 0.7 for v in color], 0.2)
    c.set_source_rgb(0.05, 0.05, 0.05)
    c.rectangle(x + 16, y + 26, 96, 10)
    c.fill()
    c.set_source_rgb(*[min(1, v * 1.3 + 0.05) for v in color])
    c.rectangle(x + 14, y + 16, 100, 11)
    c.fill()
    c.set_source_rgb(0.92, 0.9, 0.82)
    c.rectangle(x + 38, y + 62, 52, 18)
    c.fill()
    text(c, ["Post", "Nur Gutes", "Rechnungen"][k], x + 41, y + 65, 46, 12, (0.15, 0.15, 0.15), bold=False)
    if k % 2:  # something is still in there
        c.set_source_rgb(0.9, 0.88, 0.8)
        c.move_to(x + 30, y + 30), c.line_to(x + 74, y + 30), c.line_to(x + 70, y + 8), c.line_to(x + 34, y + 12)
        c.fill()


def sign(c, x, y, words):
    color, ink = [((0.95, 0.80, 0.20), (0.1, 0.1, 0.1)), ((0.95, 0.94, 0.90), (0.55, 0.08, 0.07)), ((0.13, 0.30, 0.20), (0.95, 0.94, 0.88)),
                  ((0.46, 0.30, 0.17), (0.96, 0.90, 0.74))][len(words) % 4]
    plate(c, x, y, CELL, CELL, color, ink)
    lines = words.split("|")
    for i, line in enumerate(lines):
        text(c, line, x + 12, y + 16 + i * 33, 104, 25, ink)


def mural(c, top, wide, high):
    """A summer in Wendelmoor, by class 3b: crayons on a wall."""
    r = random.Random(3)
    jitter = lambda v: [min(max(a + r.uniform(-0.04, 0.04), 0), 1) for a in v]

    def blob(points, color):
        c.set_source_rgb(*jitter(color))
        c.move_to(*points[0])
        for p, q in zip(points, points[1:] + points[:1]):
            c.line_to((p[0] + q[0]) / 2 + r.uniform(-2, 2), (p[1] + q[1]) / 2 + r.uniform(-2, 2))
            c.line_to(*q)
        c.fill()

    def stroke(points, color, w):
        c.set_source_rgb(*color)
        c.set_line_width(w)
        c.set_line_cap(cairo.LINE_CAP_ROUND)
        c.set_line_join(cairo.LINE_JOIN_ROUND)
        c.move_to(*points[0])
        for p in points[1:]:
            c.line_to(*p)
        c.stroke()

    def child(x, y, size, shirt, skin, hair):
        stroke([(x, y - size * 0.45), (x - size * 0.14, y)], (0.15, 0.2, 0.4), size * 0.09)
        stroke([(x, y - size * 0.45), (x + size * 0.14, y)], (0.15, 0.2, 0.4), size * 0.09)
        blob([(x - size * 0.18, y - size * 0.36), (x + size * 0.18, y - size * 0.36), (x + size * 0.11, y - size * 0.72), (x - size * 0.11, y - size * 0.72)], shirt)
        stroke([(x - size * 0.08, y - size * 0.66), (x - size * 0.36, y - size * 0.78)], skin, size * 0.06)
        stroke([(x + size * 0.08, y - size * 0.66), (x + size * 0.36, y - size * 0.78)], skin, size * 0.06)
        c.arc(x, y - size * 0.86, size * 0.16, 0, 7)
        c.set_source_rgb(*skin)
        c.fill()
        c.arc(x, y - size * 0.90, size * 0.165, math.pi, 2 * math.pi)
        c.set_source_rgb(*hair)
        c.fill()
        for side in (-1, 1):
            c.arc(x + side * size * 0.055, y - size * 0.87, size * 0.018, 0, 7)
            c.set_source_rgb(0.1, 0.1, 0.1)
            c.fill()
        c.set_line_width(size * 0.018)
        c.arc(x, y - size * 0.83, size * 0.07, 0.2, math.pi - 0.2)
        c.stroke()

    c.save()
    c.translate(0, top)
    c.rectangle(0, 0, wide, high)
    c.clip()
    c.set_source_rgb(0.50, 0.74, 0.88)
    c.paint()
    for _ in range(900):  # crayon runs
        x, y = r.uniform(0, wide), r.uniform(0, high)
        stroke([(x, y), (x + r.uniform(20, 60), y + r.uniform(-6, 6))], jitter((0.55, 0.78, 0.91)), r.uniform(2, 6))
    sun = (880, 95)
    for k in range(14):
        a = k * math.pi / 7
        stroke([(sun[0] + 70 * math.cos(a), sun[1] + 70 * math.sin(a)), (sun[0] + 105 * math.cos(a), sun[1] + 105 * math.sin(a))], (0.97, 0.70, 0.12), 11)
    c.arc(*sun, 56, 0, 7)
    c.set_source_rgb(0.99, 0.83, 0.20)
    c.fill()
    c.set_source_rgb(0.3, 0.2, 0.05)
    c.arc(sun[0] - 18, 88, 5, 0, 7), c.fill()
    c.arc(sun[0] + 18, 88, 5, 0, 7), c.fill()
    c.set_line_width(5)
    c.arc(sun[0], 98, 24, 0.3, math.pi - 0.3)
    c.stroke()
    rainbow = [(0.85, 0.2, 0.18), (0.96, 0.58, 0.15), (0.98, 0.86, 0.25), (0.35, 0.70, 0.30), (0.22, 0.42, 0.78), (0.50, 0.28, 0.62)]
    for i, color in enumerate(rainbow):
        c.set_source_rgb(*color)
        c.set_line_width(15)
        c.arc(300, 430, 330 - 15 * i, math.pi, 2 * math.pi)
        c.stroke()
    blob([(0, high), (0, 372), (200, 340), (430, 372), (700, 344), (wide, 372), (wide, high)], (0.38, 0.66, 0.27))
    for _ in range(420):
        x = r.uniform(0, wide)
        y = r.uniform(375, high)
        stroke([(x, y), (x + r.uniform(-5, 5), y - r.uniform(8, 18))], jitter((0.30, 0.58, 0.22)), 3)
    for x, color, roof in ((120, (0.93, 0.42, 0.35), (0.45, 0.2, 0.15)), (560, (0.96, 0.86, 0.45), (0.75, 0.25, 0.2))):
        blob([(x - 62, 400), (x + 62, 400), (x + 62, 305), (x - 62, 305)], color)
        blob([(x - 82, 308), (x, 240), (x + 82, 308)], roof)
        blob([(x - 14, 400), (x + 16, 400), (x + 16, 350), (x - 14, 350)], (0.35, 0.22, 0.15))
        for side in (-40, 40):
            blob([(x + side - 12, 348), (x + side + 12, 348), (x + side + 12, 322), (x + side - 12, 322)], (0.65, 0.85, 0.95))
    stroke([(760, 400), (760, 300)], (0.42, 0.27, 0.15), 17)
    for _ in range(26):
        a, d = r.uniform(0, 7), r.uniform(0, 44)
        c.arc(760 + d * math.cos(a), 272 + 0.8 * d * math.sin(a), r.uniform(14, 26), 0, 7)
        c.set_source_rgb(*jitter((0.22, 0.55, 0.22)))
        c.fill()
    for _ in range(9):
        a, d = r.uniform(0, 7), r.uniform(0, 50)
        c.arc(760 + d * math.cos(a), 272 + 0.8 * d * math.sin(a), 7, 0, 7)
        c.set_source_rgb(0.86, 0.16, 0.14)
        c.fill()
    skins = [(0.97, 0.80, 0.66), (0.62, 0.42, 0.28), (0.93, 0.72, 0.56), (0.45, 0.30, 0.2), (0.98, 0.83, 0.72)]
    hairs = [(0.35, 0.2, 0.1), (0.1, 0.08, 0.08), (0.9, 0.7, 0.25), (0.12, 0.1, 0.1), (0.75, 0.35, 0.12)]
    shirts = [(0.9, 0.25, 0.25), (0.98, 0.8, 0.2), (0.25, 0.5, 0.85), (0.95, 0.5, 0.2), (0.55, 0.3, 0.65)]
    for k in range(5):
        child(262 + 62 * k, 470, 104 + 8 * (k % 3), shirts[k], skins[k], hairs[k])
    cat = (885, 462)  # the only one who is larger than the houses
    blob([(cat[0] - 60, cat[1]), (cat[0] + 50, cat[1]), (cat[0] + 58, cat[1] - 58), (cat[0] - 50, cat[1] - 62)], (0.35, 0.33, 0.36))
    blob([(cat[0] - 84, cat[1] - 42), (cat[0] - 30, cat[1] - 42), (cat[0] - 26, cat[1] - 94), (cat[0] - 44, cat[1] - 82), (cat[0] - 68, cat[1] - 82), (cat[0] - 86, cat[1] - 96)], (0.35, 0.33, 0.36))
    stroke([(cat[0] + 50, cat[1] - 40), (cat[0] + 88, cat[1] - 60), (cat[0] + 82, cat[1] - 110)], (0.35, 0.33, 0.36), 13)
    for side in (-70, -44):
        c.arc(cat[0] + side, cat[1] - 66, 6, 0, 7)
        c.set_source_rgb(0.75, 0.9, 0.3)
        c.fill()
    text(c, "Unser Moor ist schöner als eures", 250, 14, 420, 40, (0.16, 0.22, 0.45), "DejaVu Sans")
    text(c, "Klasse 3b", 40, 480, 120, 22, (0.95, 0.95, 0.9), "DejaVu Sans")
    c.restore()


def main():
    wide, high = WIDE * CELL, ROWS * CELL + MURAL
    surface = cairo.ImageSurface(cairo.FORMAT_RGB24, wide * BIG, high * BIG)
    c = cairo.Context(surface)
    c.scale(BIG, BIG)
    for n in range(64):  # two rows of cells, four in each
        number(c, n % 16 * 64, n // 16 * 64, n + 1)
    things = [(bells, names) for names in NAMES] + [(letter_box, k) for k in range(3)] + [(sign, words) for words in SIGNS]
    assert len(things) == 2 * WIDE
    for i, (draw, what) in enumerate(things):
        draw(c, i % WIDE * CELL, (2 + i // WIDE) * CELL, what)
    mural(c, ROWS * CELL, wide, MURAL)
    picture = np.ndarray((high * BIG, wide * BIG, 4), np.uint8, surface.get_data())[..., 2::-1]
    Image.fromarray(np.ascontiguousarray(picture)).resize((wide, high), Image.LANCZOS).save(OUT, quality=88)


if __name__ == "__main__":
    main()
