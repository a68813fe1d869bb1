"""What is painted on halls and garages: posters of 512 x 256, two beside each other and four rows.

The game (facade_styles.cpp) knows by heart how many there are.
"""
import math
import os
import random

import cairo
import numpy as np
from PIL import Image

OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content", "textures", "wandbilder.jpg")
WIDE, HIGH, BIG = 512, 256, 2  # drawn larger, then shrunk

NAVY, TEAL, CREAM, CORAL, MUSTARD = (0.13, 0.22, 0.36), (0.16, 0.47, 0.49), (0.95, 0.90, 0.77), (0.84, 0.34, 0.24), (0.93, 0.68, 0.22)
SAGE, MOSS, BROWN, SKY, ROSE = (0.54, 0.68, 0.45), (0.27, 0.45, 0.29), (0.38, 0.23, 0.16), (0.58, 0.77, 0.82), (0.93, 0.64, 0.58)


class Brush:
    def __init__(self, c):
        self.c = c

    def smaller(self, share):
        """What follows stands on the same ground."""
        self.c.translate(WIDE / 2 * (1 - share), 230 * (1 - share))
        self.c.scale(share, share)

    def field(self, color):
        self.c.set_source_rgb(*color)
        self.c.paint()

    def blob(self, color, *points):
        """Closed and round through all points."""
        n = len(points)
        self.c.move_to(*points[0])
        for i in range(n):
            a, b, d, e = points[i - 1], points[i], points[(i + 1) % n], points[(i + 2) % n]
            self.c.curve_to(b[0] + (d[0] - a[0]) / 6, b[1] + (d[1] - a[1]) / 6, d[0] - (e[0] - b[0]) / 6, d[1] - (e[1] - b[1]) / 6, *d)
        self._fill(color)

    def sharp(self, color, *points):
        self.c.move_to(*points[0])
        for p in points[1:]:
            self.c.line_to(*p)
        self._fill(color)

    def dot(self, color, x, y, r, tall=1, turn=0):
        self.c.save()
        self.c.translate(x, y)
        self.c.rotate(turn)
        self.c.scale(1, tall)
        self.c.arc(0, 0, r, 0, 7)
        self.c.restore()
        self._fill(color)

    def line(self, color, width, *points):
        """Round through all points, too."""
        self.c.move_to(*points[0])
        for i in range(len(points) - 1):
            a, b, d, e = points[max(i - 1, 0)], points[i], points[i + 1], points[min(i + 2, len(points) - 1)]
            self.c.curve_to(b[0] + (d[0] - a[0]) / 6, b[1] + (d[1] - a[1]) / 6, d[0] - (e[0] - b[0]) / 6, d[1] - (e[1] - b[1]) / 6, *d)
        self._stroke(color, width)

    def ring(self, color, width, x, y, r, start=0, end=7):
        self.c.new_path()
        self.c.arc(x, y, r, start, end)
        self._stroke(color, width)

    def _fill(self, color):
        self.c.set_source_rgb(*color)
        self.c.fill()

    def _stroke(self, color, width):
        self.c.set_source_rgb(*color)
        self.c.set_line_width(width)
        self.c.set_line_cap(cairo.LINE_CAP_ROUND)
        self.c.set_line_join(cairo.LINE_JOIN_ROUND)
        self.c.stroke()


def fox(b):
    """On his way to work."""
    b.field(SKY)
    b.dot(CREAM, 415, 70, 40)
    b.blob(SAGE, (-40, 190), (90, 140), (240, 172), (400, 138), (560, 180), (560, 300), (-40, 300))
    b.blob(MOSS, (-40, 232), (160, 214), (360, 222), (560, 210), (560, 300), (-40, 300))
    b.smaller(0.88)
    fur, dark = (0.87, 0.42, 0.16), (0.30, 0.16, 0.12)
    b.blob(fur, (196, 128), (150, 142), (104, 118), (62, 76), (84, 66), (130, 84), (180, 104))  # his tail
    b.blob(CREAM, (104, 118), (62, 76), (40, 52), (84, 62), (112, 82))
    for x in (180, 330):
        b.ring(NAVY, 7, x, 186, 44)
        for k in range(6):
            a = k * math.pi / 6
            b.line(NAVY, 1.3, (x - 42 * math.cos(a), 186 - 42 * math.sin(a)), (x + 42 * math.cos(a), 186 + 42 * math.sin(a)))
    for p, q in (((180, 186), (216, 134)), ((216, 134), (248, 186)), ((248, 186), (180, 186)), ((216, 138), (306, 130)), ((248, 186), (308, 132)), ((302, 108), (330, 186))):
        b.line(CORAL, 7, p, q)
    b.line(NAVY, 6, (302, 108), (290, 100), (276, 106))
    b.blob(NAVY, (194, 124), (216, 120), (236, 126), (216, 134))
    b.blob(fur, (196, 122), (200, 84), (230, 54), (256, 58), (252, 92), (232, 126))
    b.line(fur, 17, (218, 118), (264, 132), (246, 172))
    b.line(dark, 12, (248, 166), (244, 184), (256, 188))
    b.line(fur, 11, (244, 76), (262, 100), (284, 104))
    b.blob(fur, (232, 52), (226, 24), (238, 4), (252, 20), (268, 18), (282, 0), (288, 26), (296, 42), (322, 56), (288, 70), (252, 72))
    b.blob(CREAM, (322, 57), (290, 52), (268, 62), (254, 72), (288, 72))
    b.dot(dark, 322, 56, 6)
    b.dot(dark, 282, 40, 4)
    b.blob(TEAL, (234, 64), (254, 70), (272, 72), (268, 84), (246, 82), (230, 76))  # scarf
    b.blob(TEAL, (238, 68), (200, 58), (168, 66), (146, 54), (154, 74), (196, 76), (234, 80))


def fish(b):
    """Nobody has ever caught it."""
    b.field(TEAL)
    for row in range(9):
        y = 18 + row * 30
        tone = (0.20 + 0.015 * row, 0.54 - 0.02 * row, 0.56 - 0.01 * row)
        b.line(tone, 6, *[(x, y + (7 if (x // 32 + row) % 2 else -7)) for x in range(-32, 577, 32)])
    b.blob(CORAL, (400, 128), (440, 84), (492, 50), (474, 128), (492, 206), (440, 172))
    b.blob(CORAL, (190, 62), (250, 18), (320, 34), (330, 76))
    b.blob(CORAL, (210, 188), (236, 232), (284, 224), (270, 180))
    b.blob(MUSTARD, (46, 136), (100, 76), (200, 50), (310, 70), (424, 128), (310, 188), (200, 206), (100, 186))
    for i in range(9):
        for k in range(-4, 5):
            x, y = 176 + 26 * i, 128 + 17 * k + (8 if i % 2 else 0)
            if abs(y - 128) < 62 - 0.27 * max(x - 210, 0) and x < 396:
                b.ring(CORAL if (i + k) % 3 else NAVY, 3.5, x, y, 11, -1.4, 1.4)
    b.blob(CREAM, (46, 136), (100, 78), (148, 62), (166, 128), (148, 196), (100, 184))
    b.ring(CORAL, 5, 108, 128, 58, -1.0, 1.0)
    b.dot(NAVY, 104, 112, 17)
    b.dot(CREAM, 99, 106, 6)
    b.line(NAVY, 5, (52, 146), (72, 156), (90, 150))
    for x, y, r in ((34, 98, 9), (22, 70, 6), (38, 44, 11), (20, 20, 5)):
        b.ring(CREAM, 3, x, y, r)


def sunflowers(b):
    b.field((0.30, 0.52, 0.70))
    b.blob(CREAM, (30, 64), (66, 44), (110, 58), (150, 62), (120, 78), (50, 78))
    b.blob(CREAM, (350, 40), (392, 20), (440, 32), (474, 42), (440, 54), (372, 54))
    b.blob(MOSS, (-40, 232), (160, 222), (360, 234), (560, 224), (560, 300), (-40, 300))
    for x, y, r, lean in ((62, 130, 36, -8), (158, 84, 47, 6), (262, 122, 40, -5), (362, 86, 50, 9), (462, 134, 38, 3)):
        b.line(MOSS, 9, (x + lean * 2, 262), (x + lean * 2.2, 200), (x, y))
        for side, up in ((-1, 214), (1, 192)):
            b.blob(SAGE, (x + lean * 2, up), (x + side * 26 + lean, up - 24), (x + side * 52 + lean, up - 16), (x + side * 30 + lean, up + 4))
        for k in range(18):
            a = k * math.pi / 9
            b.dot((0.98, 0.78, 0.20) if k % 2 else MUSTARD, x + r * 0.74 * math.cos(a), y + r * 0.74 * math.sin(a), r * 0.34, 0.42, a)
        b.dot(BROWN, x, y, r * 0.52)
        for k in range(14):
            a = k * 2.4
            b.dot((0.60, 0.38, 0.20), x + r * 0.11 * math.sqrt(k) * math.cos(a), y + r * 0.11 * math.sqrt(k) * math.sin(a), 1.9)
    b.dot(NAVY, 208, 46, 9, 0.7)  # a bee has found them
    b.dot(MUSTARD, 211, 46, 4.5, 1.2)
    b.dot(CREAM, 206, 36, 6, 1.4, 0.4)
    b.dot(CREAM, 214, 37, 5, 1.4, -0.3)


def teapot(b):
    b.field(CORAL)
    for i in range(18):
        for k in range(9):
            b.dot((0.89, 0.43, 0.31), i * 32 + (16 if k % 2 else 0), k * 32, 6)
    b.blob((0.45, 0.20, 0.15), (-40, 226), (256, 218), (552, 226), (552, 300), (-40, 300))
    b.ring(CREAM, 17, 112, 132, 42, 1.2, 5.2)
    b.blob(CREAM, (262, 150), (306, 136), (322, 86), (346, 58), (366, 62), (356, 96), (332, 168), (264, 194))
    b.blob(CREAM, (118, 140), (140, 84), (204, 66), (268, 84), (290, 140), (268, 200), (204, 224), (140, 200))
    b.blob(NAVY, (146, 82), (204, 60), (262, 82), (204, 92))
    b.dot(NAVY, 204, 50, 12)
    for x in (156, 204, 252):  # painted roses
        b.dot(ROSE, x, 146, 17)
        b.ring(CORAL, 3, x, 146, 9, 0.5, 5.5)
        b.dot(TEAL, x - 18, 164, 9, 0.5, -0.5)
        b.dot(TEAL, x + 18, 164, 9, 0.5, 0.5)
    b.line((0.62, 0.34, 0.14), 7, (362, 66), (386, 90), (392, 168))
    b.ring(CREAM, 9, 446, 190, 17)
    b.blob(CREAM, (344, 164), (396, 168), (448, 164), (436, 206), (396, 222), (356, 206))
    b.dot((0.62, 0.34, 0.14), 396, 166, 47, 0.14)
    b.blob(CREAM, (326, 226), (396, 220), (466, 226), (396, 236))
    for x in (420, 444):
        b.line(CREAM, 5, (x, 140), (x + 10, 122), (x - 4, 104), (x + 8, 84))


def frog(b):
    """It is always right about the weather."""
    b.field((0.36, 0.52, 0.62))
    r = random.Random(4)
    for _ in range(60):
        x, y = r.uniform(0, WIDE), r.uniform(-10, 190)
        b.line((0.66, 0.80, 0.86), 2.2, (x, y), (x - 4, y + 15))
    b.blob(NAVY, (-40, 204), (256, 194), (552, 204), (552, 300), (-40, 300))
    b.dot(MOSS, 256, 224, 128, 0.17)
    for x, y in ((64, 226), (440, 232)):
        b.dot(MOSS, x, y, 44, 0.2)
        for k in range(5):
            b.dot(ROSE, x + (k - 2) * 8, y - 10 + abs(k - 2) * 3, 11, 0.45, math.pi / 2 + (k - 2) * 0.4)
    b.smaller(0.88)
    green, light = (0.45, 0.68, 0.25), (0.78, 0.86, 0.52)
    b.blob(green, (176, 218), (168, 176), (214, 130), (298, 130), (344, 176), (336, 218), (256, 226))
    b.blob(light, (214, 214), (208, 172), (256, 150), (304, 172), (298, 214), (256, 222))
    for side in (-1, 1):
        b.blob(green, (256 + side * 70, 218), (256 + side * 108, 208), (256 + side * 104, 168), (256 + side * 70, 180))
        b.line(green, 9, (256 + side * 62, 216), (256 + side * 104, 224))
    b.blob(green, (186, 120), (196, 92), (256, 84), (316, 92), (326, 120), (300, 146), (256, 152), (212, 146))
    for x in (218, 294):
        b.dot(green, x, 88, 22)
        b.dot(CREAM, x, 86, 15)
        b.dot(NAVY, x + 3, 87, 7)
    b.line((0.22, 0.36, 0.14), 4, (206, 120), (256, 136), (306, 120))
    b.line(BROWN, 6, (338, 196), (338, 30))  # below an umbrella
    b.line(green, 13, (314, 160), (338, 158))
    b.blob(CORAL, (172, 62), (234, 14), (338, -6), (442, 14), (500, 62), (446, 52), (392, 62), (338, 52), (284, 62), (228, 52))
    b.blob(MUSTARD, (284, 62), (300, 20), (338, -4), (376, 20), (392, 62), (338, 52))


def snail(b):
    """Home is where one is."""
    b.field(MUSTARD)
    b.dot((0.97, 0.80, 0.40), 256, 256, 230)
    b.dot((0.99, 0.87, 0.55), 256, 256, 170)
    b.blob(MOSS, (-40, 222), (120, 212), (300, 220), (552, 208), (552, 300), (-40, 300))
    b.smaller(0.9)
    skin = (0.80, 0.56, 0.44)
    b.blob(skin, (66, 222), (140, 196), (260, 194), (342, 188), (368, 130), (366, 92), (398, 80), (418, 104), (404, 160), (380, 212), (300, 226))
    for x, y in ((384, 48), (420, 56)):
        b.line(skin, 7, (394, 92), ((394 + x) / 2 + 3, (92 + y) / 2), (x, y))
        b.dot(CREAM, x, y, 10)
        b.dot(NAVY, x + 3, y, 5)
    b.line(BROWN, 3.5, (394, 116), (404, 120), (414, 112))
    b.sharp(BROWN, (268, 20), (290, 20), (290, 62), (268, 52))
    b.dot(CORAL, 214, 128, 92)
    for k, r in enumerate((76, 58, 40, 22)):
        b.ring((0.95, 0.58, 0.42) if k % 2 else (0.66, 0.22, 0.17), 7, 214 + k * 3, 128 + k * 3, r, 0.8 * k, 0.8 * k + 5.4)
    for x, y in ((170, 92), (258, 92)):
        b.dot(CREAM, x, y, 19)
        b.dot((0.35, 0.58, 0.70), x, y, 14)
        b.line(CREAM, 3.5, (x - 14, y), (x + 14, y))
        b.line(CREAM, 3.5, (x, y - 14), (x, y + 14))
    b.blob(TEAL, (194, 220), (194, 172), (214, 156), (234, 172), (234, 220))
    b.dot(MUSTARD, 226, 192, 3.5)
    for i in range(4):
        b.dot(CREAM, 284 + i * 11 - 2 * i * i, 8 - 5 * i, 8 + 2 * i)
    for x in (40, 452, 484):
        b.line(MOSS, 4, (x, 220), (x, 186))
        for k in range(6):
            b.dot(CREAM, x + 9 * math.cos(k * 1.05), 182 + 9 * math.sin(k * 1.05), 5.5)
        b.dot(CORAL, x, 182, 5)


def night(b):
    """The cats of Wendelmoor have a meeting."""
    b.field(NAVY)
    r = random.Random(8)
    for _ in range(70):
        b.dot(CREAM, r.uniform(0, WIDE), r.uniform(0, 170), r.choice((1.2, 1.8, 2.8)))
    b.dot((0.22, 0.33, 0.48), 372, 84, 78)
    b.dot((0.98, 0.87, 0.55), 372, 84, 58)
    for x in (354, 390):
        b.ring(BROWN, 3.5, x, 76, 8, 0.2, 2.9)
    b.ring(BROWN, 3.5, 372, 94, 13, 0.5, 2.6)
    for x, wide, top, wall, roof in ((30, 120, 176, ROSE, CORAL), (150, 112, 156, CREAM, TEAL), (262, 130, 182, SAGE, (0.62, 0.24, 0.19)), (392, 130, 164, MUSTARD, BROWN)):
        b.sharp(wall, (x, top), (x + wide, top), (x + wide, 260), (x, 260))
        b.sharp(roof, (x - 8, top), (x + 20, top - 36), (x + wide - 20, top - 36), (x + wide + 8, top))
        for k in range(3):
            at = x + wide * (k + 0.5) / 3
            b.sharp((1.0, 0.86, 0.45) if (x + k) % 3 else (0.20, 0.27, 0.38), (at - 10, top + 18), (at + 10, top + 18), (at + 10, top + 46), (at - 10, top + 46))
    black = (0.06, 0.08, 0.13)
    for x, y, side in ((84, 142, 1), (206, 122, -1), (320, 148, 1)):
        b.line(black, 7, (x - side * 14, y - 6), (x - side * 34, y - 10), (x - side * 38, y - 36), (x - side * 28, y - 44))
        b.blob(black, (x - 17, y), (x - 13, y - 34), (x + 2, y - 48), (x + 15, y - 32), (x + 16, y))
        b.blob(black, (x - 16, y - 52), (x - 15, y - 74), (x - 5, y - 65), (x + 7, y - 65), (x + 17, y - 74), (x + 18, y - 52), (x + 1, y - 40))
        for e in (-6, 8):
            b.dot(MUSTARD, x + e, y - 55, 3.4)


def heron(b):
    """The post comes late, but on foot."""
    b.field((0.90, 0.70, 0.60))
    b.dot(CREAM, 120, 92, 52)
    b.blob((0.72, 0.50, 0.50), (-40, 176), (100, 150), (260, 170), (420, 146), (552, 172), (552, 300), (-40, 300))
    b.blob(TEAL, (-40, 200), (160, 192), (340, 200), (552, 192), (552, 300), (-40, 300))
    for y, x in ((214, 60), (232, 330), (224, 180), (244, 96)):
        b.line((0.38, 0.65, 0.66), 4, (x, y), (x + 70, y))
    r = random.Random(2)
    for x in (18, 32, 50, 66, 430, 446, 464, 480, 498):
        top = r.uniform(96, 140)
        b.line(MOSS, 4, (x, 250), (x + 3, 190), (x + r.uniform(-6, 8), top + 20))
        b.dot(BROWN, x + 2, top + 18, 6, 3)
    blue, pale = (0.38, 0.50, 0.62), (0.93, 0.92, 0.88)
    for x, knee in ((258, 250), (286, 302)):
        b.line(BROWN, 5.5, (x, 146), (knee, 186), (x + 4, 232))
    b.blob(blue, (170, 150), (214, 106), (286, 92), (326, 110), (310, 146), (256, 162))
    b.blob(NAVY, (160, 158), (206, 124), (270, 118), (236, 152))
    b.line(pale, 19, (308, 116), (330, 84), (312, 56), (326, 30))
    b.dot(pale, 332, 28, 16)
    b.line(NAVY, 6, (340, 18), (314, 16), (284, 26))
    b.sharp(MUSTARD, (344, 20), (414, 38), (342, 38))
    b.dot(NAVY, 338, 26, 3.6)
    b.sharp(CREAM, (388, 34), (448, 46), (440, 86), (380, 74))
    b.line(CORAL, 3.5, (388, 35), (412, 62), (447, 47))
    b.dot(CORAL, 412, 62, 6)
    b.blob(CORAL, (296, 102), (318, 92), (336, 100), (322, 118))  # a postman's scarf
    b.blob(CORAL, (302, 110), (292, 142), (306, 148), (318, 114))


PICTURES = [fox, fish, sunflowers, teapot, frog, snail, night, heron]


def main():
    rows = len(PICTURES) // 2
    surface = cairo.ImageSurface(cairo.FORMAT_RGB24, 2 * WIDE * BIG, rows * HIGH * BIG)
    for i, draw in enumerate(PICTURES):
        c = cairo.Context(surface)
        c.scale(BIG, BIG)
        c.translate(i % 2 * WIDE, i // 2 * HIGH)
        c.rectangle(0, 0, WIDE, HIGH)
        c.clip()
        c.save()
        draw(Brush(c))
        c.restore()
        c.rectangle(4, 4, WIDE - 8, HIGH - 8)
        c.set_source_rgb(*CREAM)
        c.set_line_width(8)
        c.stroke()
    picture = np.ndarray((rows * HIGH * BIG, 2 * WIDE * BIG, 4), np.uint8, surface.get_data())[..., 2::-1]
    Image.fromarray(np.ascontiguousarray(picture)).resize((2 * WIDE, rows * HIGH), Image.LANCZOS).save(OUT, quality=88)


if __name__ == "__main__":
    main()
