#!/usr/bin/python3
"""What hangs and lies in the church: content/textures/church/. python3 art/pictures/church.py"""
import math
import os

import cairo
import numpy as np
from PIL import Image

OUT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "../../content/textures/church")
RANDOM = np.random.default_rng(7)


def canvas(wide, high, draw):
    """An RGB array of what `draw` paints on a field `wide` to `high` units large, 256 pixels a unit."""
    w, h = int(wide * 256), int(high * 256)
    surface = cairo.ImageSurface(cairo.FORMAT_RGB24, w, h)
    c = cairo.Context(surface)
    c.scale(256, 256)
    draw(c, wide, high)
    return np.ndarray((h, w, 4), np.uint8, surface.get_data())[:, :, 2::-1].copy()


def fill(c, color, alpha=1):
    c.set_source_rgba(*color, alpha)
    c.fill()


def sky(c, wide, high, stops):
    g = cairo.LinearGradient(0, 0, 0, high)
    for at, color in stops:
        g.add_color_stop_rgb(at, *color)
    c.set_source(g)
    c.paint()


def ridge(c, wide, high, level, rough, color, seed):
    """A far wood or bank, from its upper edge down."""
    r = np.random.default_rng(seed)
    c.move_to(0, high)
    y = level
    for x in np.linspace(0, wide, 60):
        y += (level - y) * 0.3 + r.normal(0, rough)
        c.line_to(x, y)
    c.line_to(wide, high)
    fill(c, color)


def brushed(picture, strokes=26000):
    """The same in oil: short strokes along the edges of what is there, broad ones first."""
    h, w = picture.shape[:2]
    surface = cairo.ImageSurface(cairo.FORMAT_RGB24, w, h)
    c = cairo.Context(surface)
    c.set_line_cap(cairo.LINE_CAP_ROUND)
    c.set_source_rgb(*picture.mean((0, 1)) / 255)
    c.paint()
    gray = np.asarray(Image.fromarray(picture).convert("L").resize((w // 4, h // 4)).resize((w, h)), float)
    dy, dx = np.gradient(gray)
    for i in range(strokes):
        x, y = RANDOM.integers(0, w), RANDOM.integers(0, h)
        size = 15 * (1 - i / strokes) + 2.2
        turn = math.atan2(dx[y, x], -dy[y, x]) if abs(dx[y, x]) + abs(dy[y, x]) > 0.6 else RANDOM.normal(0, 0.3)
        length = size * RANDOM.uniform(1, 2.4)
        color = np.clip(picture[y, x] / 255 + RANDOM.normal(0, 0.022, 3) + RANDOM.normal(0, 0.02), 0, 1)
        c.set_source_rgba(*color, 0.9)
        c.set_line_width(size)
        c.move_to(x - math.cos(turn) * length, y - math.sin(turn) * length)
        c.line_to(x + math.cos(turn) * length, y + math.sin(turn) * length)
        c.stroke()
    return np.ndarray((h, w, 4), np.uint8, surface.get_data())[:, :, 2::-1].copy()


def framed(picture, wood=(0.33, 0.2, 0.09), gold=(0.72, 0.55, 0.25)):
    h, w = picture.shape[:2]
    edge = 16
    for inset, color in ((0, wood), (edge - 5, gold)):
        band = np.ones((h, w), bool)
        band[inset + (edge if inset == 0 else 5) : h - inset - (edge if inset == 0 else 5), inset + (edge if inset == 0 else 5) : w - inset - (edge if inset == 0 else 5)] = False
        band[:inset] = band[h - inset :] = False
        band[:, :inset] = band[:, w - inset :] = False
        picture[band] = np.array(color) * 255
    return picture


def reeds(c, wide, high, count, color, seed, low=0.75):
    r = np.random.default_rng(seed)
    for _ in range(count):
        x, foot = r.uniform(0, wide), r.uniform(low, 1.02) * high
        top, lean = foot - r.uniform(0.12, 0.34) * high, r.normal(0, 0.05)
        c.set_source_rgb(*np.clip(np.array(color) + r.normal(0, 0.04), 0, 1))
        c.set_line_width(r.uniform(0.008, 0.02))
        c.move_to(x, foot)
        c.curve_to(x, (foot + top) / 2, x + lean, top, x + 2 * lean, top)
        c.stroke()


def heron(c, w, h):
    """Morning on the moor."""
    sky(c, w, h, [(0, (0.42, 0.55, 0.72)), (0.35, (0.95, 0.78, 0.55)), (0.52, (0.98, 0.88, 0.7)), (1, (0.3, 0.36, 0.4))])
    c.arc(w * 0.64, h * 0.36, 0.15, 0, 7)
    fill(c, (1, 0.93, 0.75))
    ridge(c, w, h, h * 0.47, 0.015, (0.55, 0.52, 0.55), 1)
    ridge(c, w, h, h * 0.53, 0.02, (0.33, 0.36, 0.38), 2)
    g = cairo.LinearGradient(0, h * 0.58, 0, h)
    g.add_color_stop_rgb(0, 0.93, 0.8, 0.6)
    g.add_color_stop_rgb(1, 0.25, 0.33, 0.42)
    c.rectangle(0, h * 0.58, w, h)
    c.set_source(g)
    c.fill()
    for i in range(9):
        c.rectangle(w * 0.64 - 0.13 + 0.012 * i, h * (0.6 + 0.03 * i), 0.26 - 0.02 * i, 0.018)
        fill(c, (1, 0.95, 0.8), 0.8)
    x, y = w * 0.33, h * 0.62
    c.set_source_rgb(0.2, 0.24, 0.3)
    c.set_line_width(0.02)
    for leg in (0, 0.05):
        c.move_to(x + leg, y)
        c.line_to(x + leg - 0.02, y + 0.42)
        c.stroke()
    c.save()
    c.translate(x, y - 0.05)
    c.rotate(-0.35)
    c.scale(1, 0.42)
    c.arc(0, 0, 0.24, 0, 7)
    c.restore()
    fill(c, (0.5, 0.56, 0.63))
    c.set_source_rgb(0.82, 0.84, 0.86)
    c.set_line_width(0.055)
    c.move_to(x + 0.17, y - 0.14)
    c.curve_to(x + 0.42, y - 0.28, x + 0.06, y - 0.45, x + 0.24, y - 0.6)
    c.stroke()
    c.move_to(x + 0.22, y - 0.64)
    c.line_to(x + 0.5, y - 0.56)
    c.line_to(x + 0.22, y - 0.57)
    fill(c, (0.85, 0.6, 0.2))
    reeds(c, w, h, 90, (0.3, 0.33, 0.16), 3, 0.86)


def peat_boat(c, w, h):
    """A peat boat with a brown sail on the canal."""
    sky(c, w, h, [(0, (0.35, 0.52, 0.75)), (0.55, (0.85, 0.88, 0.86)), (1, (0.5, 0.6, 0.62))])
    r = np.random.default_rng(4)
    for _ in range(26):
        c.save()
        c.translate(r.uniform(0, w), r.uniform(0.05, 0.36) * h)
        c.scale(r.uniform(0.15, 0.4), r.uniform(0.04, 0.1))
        c.arc(0, 0, 1, 0, 7)
        c.restore()
        fill(c, (1, 0.98, 0.94), 0.5)
    ridge(c, w, h, h * 0.56, 0.012, (0.45, 0.55, 0.45), 5)
    c.move_to(0, h * 0.6)
    c.line_to(w, h * 0.6)
    c.line_to(w, h)
    c.line_to(0, h)
    fill(c, (0.42, 0.5, 0.22))
    c.move_to(w * 0.48, h * 0.6)
    c.line_to(w * 0.56, h * 0.6)
    c.line_to(w * 0.98, h)
    c.line_to(w * 0.08, h)
    fill(c, (0.5, 0.62, 0.7))
    c.rectangle(w * 0.15, h * 0.5, 0.22, 0.2)
    fill(c, (0.58, 0.25, 0.18))
    c.move_to(w * 0.15 - 0.04, h * 0.5)
    c.line_to(w * 0.15 + 0.11, h * 0.5 - 0.17)
    c.line_to(w * 0.15 + 0.26, h * 0.5)
    fill(c, (0.4, 0.33, 0.2))
    x, y = w * 0.52, h * 0.8
    c.move_to(x - 0.36, y - 0.02)
    c.curve_to(x - 0.2, y + 0.13, x + 0.25, y + 0.13, x + 0.4, y - 0.05)
    fill(c, (0.16, 0.12, 0.09))
    c.move_to(x + 0.03, y - 0.02)
    c.line_to(x + 0.03, y - 0.78)
    c.curve_to(x - 0.3, y - 0.62, x - 0.36, y - 0.3, x - 0.3, y - 0.12)
    fill(c, (0.55, 0.26, 0.13))
    c.rectangle(x + 0.03, y - 0.82, 0.022, 0.82)
    fill(c, (0.2, 0.14, 0.09))
    reeds(c, w, h, 60, (0.36, 0.4, 0.16), 6, 0.93)


def winter(c, w, h):
    """A birch in the snow, a lantern, and someone on the way home."""
    sky(c, w, h, [(0, (0.08, 0.11, 0.24)), (0.5, (0.28, 0.3, 0.45)), (0.62, (0.6, 0.5, 0.55)), (1, (0.4, 0.42, 0.56))])
    r = np.random.default_rng(8)
    for _ in range(45):
        c.arc(r.uniform(0, w), r.uniform(0, 0.45) * h, r.uniform(0.004, 0.011), 0, 7)
        fill(c, (1, 1, 0.92))
    ridge(c, w, h, h * 0.6, 0.02, (0.2, 0.22, 0.33), 9)
    ridge(c, w, h, h * 0.67, 0.004, (0.72, 0.75, 0.88), 10)
    ridge(c, w, h, h * 0.8, 0.006, (0.86, 0.88, 0.95), 11)
    x = w * 0.3

    def branch(x, y, turn, length, thick):
        if length < 0.05:
            return
        to = x + math.sin(turn) * length, y - math.cos(turn) * length
        c.set_source_rgb(*((0.88, 0.87, 0.84) if thick > 0.018 else (0.4, 0.35, 0.36)))
        c.set_line_width(thick)
        c.move_to(x, y)
        c.line_to(*to)
        c.stroke()
        for side in (-1, 1):
            branch(*to, turn + side * r.uniform(0.2, 0.5), length * r.uniform(0.6, 0.8), thick * 0.62)

    branch(x, h * 0.87, 0.04, 0.52, 0.075)
    for _ in range(14):
        c.rectangle(x + r.uniform(-0.03, 0.01), h * 0.87 - r.uniform(0, 0.5), 0.04, 0.012)
        fill(c, (0.15, 0.14, 0.15))
    for size, light in ((0.34, 0.12), (0.2, 0.22), (0.09, 0.6), (0.035, 1)):
        c.arc(w * 0.74, h * 0.74, size, 0, 7)
        fill(c, (1, 0.78, 0.38), light)
    c.move_to(w * 0.66, h * 0.84)
    c.line_to(w * 0.7, h * 0.69)
    c.line_to(w * 0.62, h * 0.69)
    c.line_to(w * 0.57, h * 0.84)
    fill(c, (0.22, 0.12, 0.12))
    c.arc(w * 0.66, h * 0.67, 0.045, 0, 7)
    fill(c, (0.18, 0.1, 0.1))


def tapestry(c, w, h):
    """A tree with birds in a border of waves, woven."""
    c.set_source_rgb(0.16, 0.2, 0.34)
    c.paint()
    for inset, color in ((0.0, (0.55, 0.16, 0.13)), (0.14, (0.8, 0.62, 0.28)), (0.17, (0.16, 0.2, 0.34))):
        c.rectangle(inset, inset, w - 2 * inset, h - 2 * inset)
        fill(c, color)
    for i in range(24):
        for x, y in ((0.07, (i + 0.5) * h / 24), (w - 0.07, (i + 0.5) * h / 24), ((i + 0.5) * w / 24, 0.07), ((i + 0.5) * w / 24, h - 0.07)):
            c.arc(x, y, 0.03, 0, 7)
            fill(c, (0.86, 0.7, 0.36))
    middle = w / 2
    c.move_to(middle - 0.12, h - 0.3)
    c.curve_to(middle - 0.03, h * 0.7, middle - 0.05, h * 0.5, middle, h * 0.3)
    c.curve_to(middle + 0.05, h * 0.5, middle + 0.03, h * 0.7, middle + 0.12, h - 0.3)
    fill(c, (0.5, 0.33, 0.18))
    for level in range(5):
        y, reach = h * (0.66 - 0.105 * level), 0.85 - 0.13 * level
        for side in (-1, 1):
            c.set_source_rgb(0.5, 0.33, 0.18)
            c.set_line_width(0.035)
            c.move_to(middle, y + 0.12)
            c.curve_to(middle + side * reach * 0.5, y + 0.12, middle + side * reach * 0.9, y, middle + side * reach, y - 0.14)
            c.stroke()
            for k in range(5):
                t = 0.3 + 0.17 * k
                c.save()
                c.translate(middle + side * reach * t, y + 0.1 - 0.24 * t * t + (0.07 if k % 2 else -0.07))
                c.rotate(side * (0.5 if k % 2 else -0.6))
                c.scale(0.1, 0.045)
                c.arc(0, 0, 1, 0, 7)
                c.restore()
                fill(c, ((0.36, 0.52, 0.26), (0.55, 0.62, 0.3))[k % 2])
    for x, y, side in ((0.62, 0.2, 1), (w - 0.62, 0.2, -1), (0.5, h - 0.55, 1), (w - 0.5, h - 0.55, -1)):
        c.save()
        c.translate(x, y + 0.22)
        c.scale(side, 1)
        c.save()
        c.scale(0.17, 0.09)
        c.arc(0, 0, 1, 0, 7)
        c.restore()
        c.arc(0.16, -0.08, 0.055, 0, 7)
        c.move_to(-0.13, 0)
        c.line_to(-0.33, -0.09)
        c.line_to(-0.3, 0.06)
        fill(c, (0.9, 0.86, 0.75))
        c.restore()


def woven(picture):
    small = np.asarray(Image.fromarray(picture).resize((picture.shape[1] // 4, picture.shape[0] // 4), Image.BOX), float)
    small *= 1 + RANDOM.normal(0, 0.05, small.shape[:2])[:, :, None]
    big = small.repeat(4, 0).repeat(4, 1)
    thread = np.array([0.8, 1, 1.04, 0.92])
    y, x = np.mgrid[0 : big.shape[0], 0 : big.shape[1]]
    return np.clip(big * (thread[y % 4] * np.where((x // 4 + y // 4) % 2, 1, 0.93))[:, :, None], 0, 255).astype(np.uint8)


def tiles():
    """Four by four stone tiles, light and dark, with worn edges; the picture repeats."""
    size, count = 512, 4
    y, x = np.mgrid[0:size, 0:size] / (size / count)
    row, column = y.astype(int), x.astype(int)
    u, v = x - column, y - row
    edge = np.minimum(np.minimum(u, 1 - u), np.minimum(v, 1 - v))
    grain = np.zeros((size, size))
    for octave in (8, 16, 64, 256):
        r = np.tile(RANDOM.random((octave, octave)), (3, 3))
        grain += np.asarray(Image.fromarray((r * 255).astype(np.uint8)).resize((size * 3, size * 3), Image.BICUBIC), float)[size : 2 * size, size : 2 * size] / 255 - 0.5
    own = RANDOM.normal(0, 0.03, (count, count))[row, column]
    light = np.where((row + column) % 2, 0.66, 0.5) + own + grain * 0.07
    light = np.where(edge < 0.018, 0.3, light * (0.93 + 0.07 * np.clip(edge / 0.06, 0, 1)))
    tint = np.where((row + column) % 2, 1, 0)[:, :, None] * np.array([1.02, 0.99, 0.93]) + np.where((row + column) % 2, 0, 1)[:, :, None] * np.array([1.05, 0.96, 0.9])
    return np.clip(light[:, :, None] * tint * 255, 0, 255).astype(np.uint8)


if __name__ == "__main__":
    os.makedirs(OUT, exist_ok=True)
    for name, picture in {
        "floor_tiles": tiles(),
        "tapestry": woven(canvas(2.7, 2.75, tapestry)),
        "painting1": framed(brushed(canvas(1.5, 2.05, heron))),
        "painting2": framed(brushed(canvas(2.1, 1.6, peat_boat))),
        "painting3": framed(brushed(canvas(1.4, 2.15, winter))),
    }.items():
        Image.fromarray(picture).save(os.path.join(OUT, name + ".jpg"), quality=88)
        print(name, picture.shape)
