"""What lies on the shelves of the market: a strip for each of ten goods, 1.6 metres wide, its plain colour at the right.
Below them cups and a heap of fruit without a colour of their own.

The game (shop_furniture.cpp) cuts pieces out of a strip, from one packet's edge to another's.
"""
import math
import os
import random

import cairo
import numpy as np
from PIL import Image

OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content", "textures", "shop", "waren.jpg")
WIDE, HIGH, PLAIN = 1024, 128, 32  # of a strip; PLAIN pixels of its colour
BIG = 2  # drawn larger, then shrunk
SHADE = (0.10, 0.095, 0.09)

GOODS = [  # colour, shape, packets on 960 pixels, words
    ((0.85, 0.31, 0.29), "can", 16, "TOMATEN"),
    ((0.94, 0.68, 0.31), "carton", 12, "ORANGE"),
    ((0.36, 0.72, 0.36), "jar", 15, "GURKEN"),
    ((0.36, 0.75, 0.87), "carton", 12, "MILCH"),
    ((0.26, 0.54, 0.79), "bag", 10, "NUDELN"),
    ((0.56, 0.37, 0.64), "bars", 6, "SCHOKOLADE"),
    ((0.91, 0.83, 0.30), "box", 8, "FLOCKEN"),
    ((0.79, 0.48, 0.29), "bag", 12, "KAFFEE"),
    ((0.96, 0.96, 0.94), "bag", 12, "MEHL"),
    ((0.24, 0.24, 0.26), "bottle", 15, "COLA"),
    ((1.00, 1.00, 1.00), "cup", 12, "JOGHURT"),
]
HEAP = 256  # pixels high: 40 centimetres


def tone(color, share):
    return tuple(min(v * share, 1) for v in color)


def round_body(c, x, y, w, h, color):
    """Lit from the front, dark towards its edges."""
    light = cairo.LinearGradient(x, 0, x + w, 0)
    for at, share in ((0, 0.45), (0.2, 0.9), (0.42, 1.12), (0.7, 0.92), (1, 0.4)):
        light.add_color_stop_rgb(at, *tone(color, share))
    c.set_source(light)
    c.rectangle(x, y, w, h)
    c.fill()


def word(c, text, x, y, w, h, color, turned=False):
    c.save()
    c.translate(x + w / 2, y + h / 2)
    if turned:
        c.rotate(-math.pi / 2)
        w, h = h, w
    c.select_font_face("DejaVu Sans", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    c.set_font_size(100)
    e = c.text_extents(text)
    size = min(w / e.width, h / e.height) * 0.9
    c.scale(size, size)
    c.move_to(-e.width / 2 - e.x_bearing, -e.height / 2 - e.y_bearing)
    c.set_source_rgb(*color)
    c.show_text(text)
    c.restore()


def ellipse(c, x, y, a, b, color):
    c.save()
    c.translate(x, y)
    c.scale(a, b)
    c.arc(0, 0, 1, 0, math.tau)
    c.restore()
    c.set_source_rgb(*color)
    c.fill()


def can(c, x, w, color, text):
    for y in (0, HIGH / 2):  # one stands on the other
        h = HIGH / 2 - 1
        round_body(c, x + 1, y + 1, w - 2, h, (0.72, 0.73, 0.75))
        round_body(c, x + 1, y + 6, w - 2, h - 11, color)
        ellipse(c, x + w / 2, y + h * 0.62, w * 0.26, h * 0.17, (0.62, 0.10, 0.08))
        word(c, text, x + 5, y + 11, w - 10, h * 0.22, (1, 0.98, 0.9))


def carton(c, x, w, color, text):
    c.set_source_rgb(*tone(color, 0.98))
    c.rectangle(x + 1, 14, w - 2, HIGH - 14)
    c.fill()
    c.set_source_rgb(*tone(color, 0.72))
    c.move_to(x + 1, 14), c.line_to(x + 8, 3), c.line_to(x + w - 8, 3), c.line_to(x + w - 1, 14)
    c.fill()
    ellipse(c, x + w * 0.5, HIGH * 0.68, w * 0.36, w * 0.36, (0.98, 0.97, 0.92))
    ellipse(c, x + w * 0.5, HIGH * 0.70, w * 0.22, w * 0.22, (0.95, 0.5, 0.1) if text == "ORANGE" else (0.35, 0.62, 0.9))
    word(c, text, x + 5, 26, w - 10, 20, (1, 1, 1) if text == "ORANGE" else (0.1, 0.2, 0.5))


def jar(c, x, w, color, text):
    round_body(c, x + 2, 26, w - 4, HIGH - 27, tone(color, 0.62))
    round_body(c, x + 4, 12, w - 8, 15, (0.78, 0.66, 0.25))
    for k in range(5):
        ellipse(c, x + w * (0.22 + 0.14 * k), 42, w * 0.06, 12, tone(color, 0.85 + 0.1 * (k % 2)))
    round_body(c, x + 2, 62, w - 4, 48, (0.95, 0.94, 0.86))
    word(c, text, x + 7, 70, w - 14, 14, (0.15, 0.35, 0.12))
    ellipse(c, x + w / 2, 98, w * 0.26, 6, color)


def bag(c, x, w, color, text):
    c.set_source_rgb(*tone(color, 0.93))
    c.move_to(x + 3, HIGH), c.line_to(x + 1, HIGH * 0.5), c.line_to(x + 4, 18), c.line_to(x + w - 4, 18)
    c.line_to(x + w - 1, HIGH * 0.5), c.line_to(x + w - 3, HIGH)
    c.fill()
    c.set_source_rgb(*tone(color, 0.72))
    c.rectangle(x + 5, 8, w - 10, 11)
    c.fill()
    dark = color[0] > 0.9
    c.set_source_rgb(*((0.72, 0.20, 0.16) if dark else (0.97, 0.94, 0.85)))
    c.rectangle(x + 3, 40, w - 6, 30)
    c.fill()
    word(c, text, x + 7, 45, w - 14, 20, (1, 1, 1) if dark else tone(color, 0.5))
    if text == "NUDELN":
        for k in range(9):
            ellipse(c, x + w * (0.2 + 0.075 * k), 98 + 9 * (k % 3 - 1), w * 0.05, 6, (0.93, 0.78, 0.36))
    else:
        ellipse(c, x + w / 2, 98, w * 0.24, 15, tone(color, 0.6))
        ellipse(c, x + w / 2, 98, w * 0.15, 9, (0.93, 0.85, 0.62))


def bars(c, x, w, color, text):
    for k in range(6):  # lying on each other
        y, h = 4 + k * (HIGH - 4) / 6, (HIGH - 4) / 6
        c.set_source_rgb(*tone(color, (1.0, 0.88, 1.08)[k % 3]))
        c.rectangle(x + 2 + k % 2 * 2, y, w - 5, h - 1.5)
        c.fill()
        word(c, text, x + 12, y + 4, w * 0.55, h - 9, (0.98, 0.93, 0.75))
        c.set_source_rgb(0.34, 0.2, 0.12)
        c.rectangle(x + w * 0.72, y + 4, w * 0.2, h - 9)
        c.fill()


def box(c, x, w, color, text):
    c.set_source_rgb(*tone(color, 0.98))
    c.rectangle(x + 1, 3, w - 2, HIGH - 3)
    c.fill()
    ellipse(c, x + w / 2, 88, w * 0.38, 26, (0.96, 0.96, 0.93))
    ellipse(c, x + w / 2, 84, w * 0.32, 17, (0.80, 0.52, 0.2))
    for k in range(14):
        ellipse(c, x + w / 2 + w * 0.26 * math.sin(k * 2.4), 84 + 12 * math.cos(k * 1.7), 5, 3, (0.93, 0.68, 0.3))
    word(c, text, x + 8, 14, w - 16, 32, (0.72, 0.13, 0.1))


def bottle(c, x, w, color, text):
    round_body(c, x + w * 0.36, 6, w * 0.28, 34, (0.2, 0.13, 0.10))
    round_body(c, x + w * 0.33, 2, w * 0.34, 9, (0.8, 0.12, 0.1))
    round_body(c, x + w * 0.20, 32, w * 0.6, 12, (0.19, 0.12, 0.09))
    round_body(c, x + 3, 42, w - 6, HIGH - 42, (0.21, 0.13, 0.10))
    round_body(c, x + 3, 60, w - 6, 36, (0.78, 0.12, 0.1))
    word(c, text, x + 7, 67, w - 14, 21, (1, 1, 1))


def cup(c, x, w, color, text):
    for y in (0, HIGH / 2):
        h = HIGH / 2 - 2
        round_body(c, x + 5, y + 10, w - 10, h - 10, (0.97, 0.97, 0.97))
        round_body(c, x + 2, y + 4, w - 4, 7, (0.8, 0.8, 0.82))
        word(c, text, x + 11, y + 16, w - 22, 14, (0.25, 0.3, 0.45))
        ellipse(c, x + w / 2, y + 46, w * 0.2, 8, (0.75, 0.45, 0.5))


def heap(c):
    """Round things on each other, those in front last."""
    c.set_source_rgb(0.25, 0.22, 0.2)
    c.paint()
    dice, size = random.Random(4), 27
    for row in range(-1, 12):
        for k in range(-1, 41):
            x = (k + row % 2 / 2) * size + dice.uniform(-3, 3)
            y, r = row * size * 0.86 + dice.uniform(-3, 3), size * dice.uniform(0.52, 0.6)
            light = cairo.RadialGradient(x - r * 0.3, y - r * 0.4, r * 0.1, x, y, r)
            for at, share in ((0, 1), (0.35, 0.97), (0.75, 0.8), (1, 0.42)):
                light.add_color_stop_rgb(at, share, share, share)
            c.set_source(light)
            c.arc(x, y, r, 0, math.tau)
            c.fill()


def draw():
    high = HIGH * len(GOODS) + HEAP
    sheet = cairo.ImageSurface(cairo.FORMAT_RGB24, WIDE * BIG, high * BIG)
    c = cairo.Context(sheet)
    c.scale(BIG, BIG)
    for color, shape, count, text in GOODS:
        c.save()
        c.rectangle(0, 0, WIDE, HIGH)
        c.clip()
        c.set_source_rgb(*(SHADE if shape != "cup" else (0.45, 0.46, 0.48)))
        c.paint()
        w = 960 / count
        for k in range(count + 1):
            globals()[shape](c, k * w, w, color, text)
        c.set_source_rgb(*tone(color, 0.9))
        c.rectangle(WIDE - PLAIN, 0, PLAIN, HIGH)
        c.fill()
        c.restore()
        c.translate(0, HIGH)
    c.rectangle(0, 0, WIDE, HEAP)
    c.clip()
    heap(c)
    pixels = np.ndarray((sheet.get_height(), sheet.get_width(), 4), np.uint8, sheet.get_data())[:, :, 2::-1]
    return Image.fromarray(pixels.copy()).resize((WIDE, high), Image.LANCZOS)


if __name__ == "__main__":
    draw().save(OUT, quality=82, optimize=True)
