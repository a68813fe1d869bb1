"""Beds of flowers along x: short ones for front gardens, graves and squares, long ones along fences, and patches of meadow."""
import math

import numpy as np

from kit import model
from trees import Crown

BEDS = "objects/Blumen/"


def bed(m, colors, high, heads, wide=0.045, tint=(1, 1, 1), long=1.6, deep=0.6):
    """A low bush with heads on its skin; the far version has fewer and larger ones."""
    rng = np.random.default_rng(len(colors) * 7 + heads)
    top = high * 0.52
    c = Crown(m, (0, top, 0), (long / 2, top, deep / 2), heads)
    c.core((0, top * 0.7, 0), (long / 2 * 0.78, top * 0.95, deep / 2 * 0.78), 7, 4, light=1.0, tint=tint)
    c.cloud(
        (0, top, 0),
        (long / 2, top * 0.95, deep / 2),
        34,
        high * 0.72,
        ["hecke", "thuja"],
        hollow=0.9,
        tilt=0.3,
        lean=0.8,
    )
    c.done(tint=tint, dark=0.55, below=0.1)
    n, grow = [(heads, 1), (heads // 2, 1.35), (heads // 4, 1.9)][m.detail]
    for k in range(n):
        t = (k + 0.5) / n
        a, r = k * 2.399963, math.sqrt(t) * 0.95
        y = top + top * math.sqrt(1 - (r * 0.9) ** 2) + rng.uniform(0.0, 0.09) * high
        head = np.array((long / 2 * r * math.cos(a), y, deep / 2 * r * math.sin(a)))
        w = 1.35 * wide * grow * rng.uniform(0.75, 1.2)
        tone = np.array(colors[int(rng.integers(len(colors)))]) * rng.uniform(0.85, 1.1)
        turn = rng.uniform(0, math.pi)
        sides = 5 if heads < 50 and not m.detail else 4
        around = turn + np.arange(sides) * math.tau / sides
        m.add(  # an open cup
            [*(head + (0.62 * w * math.cos(a), 0.9 * w, 0.62 * w * math.sin(a)) for a in around), head - (0, 0.2 * w, 0)],
            [[(i + 1) % sides, i, sides] for i in range(sides)],
            "plain",
            colors=np.clip(np.outer((*(1.1, 0.9, 1.05, 0.9, 1.0)[:sides], 0.5), tone), 0, 1),
            shade=False,
        )


BED = dict(tris=(390, 190, 80))


@model(BEDS + "Tulpen.glb", seed=1, **BED)
def tulips(m):
    bed(m, [(0.80, 0.12, 0.10), (0.93, 0.72, 0.14), (0.80, 0.12, 0.10), (0.90, 0.50, 0.55)], 0.40, 44)


@model(BEDS + "Lavendel.glb", seed=2, **BED)
def lavender(m):
    bed(m, [(0.46, 0.36, 0.72), (0.55, 0.44, 0.78)], 0.46, 60, wide=0.028, tint=(0.85, 1.0, 1.0))


@model(BEDS + "Rosen.glb", seed=3, **BED)
def roses(m):
    bed(m, [(0.78, 0.18, 0.28), (0.92, 0.62, 0.66), (0.93, 0.90, 0.84)], 0.58, 34, wide=0.050)


@model(BEDS + "Ringelblumen.glb", seed=4, **BED)
def marigolds(m):
    bed(m, [(0.95, 0.55, 0.10), (0.95, 0.72, 0.16)], 0.28, 44, wide=0.040)


# --- borders and meadows ---


def heads(m, places, tones, wide, tall, seed):
    """A flower at each place, as wide as high or a spike; the far versions have fewer and larger ones."""
    rng = np.random.default_rng(seed)
    every, grow = [(1, 1), (3, 1.6), (7, 2.4)][m.detail]
    for k, at in enumerate(places):
        w, h, turn = wide * rng.uniform(0.8, 1.25) * grow, tall * rng.uniform(0.75, 1.2), rng.uniform(0, 2)
        tone = np.array(tones[int(rng.integers(len(tones)))]) * rng.uniform(0.86, 1.1)
        if k % every:
            continue
        at = np.array(at) + (0, 0.10 * (grow - 1), 0)  # above the leaves, which are larger there, too
        storeys = (4 if h > 0.2 else 2) if h > 2 * w and not m.detail else 1  # a spike is many small flowers
        sides = 3 if storeys > 1 or m.detail else 5
        for i in range(storeys):
            r, foot, top = w * (1 - 0.19 * i), h * i / storeys, h * (i + 1.5 * (storeys > 1) + (storeys == 1)) / storeys
            rim = [at + (r * math.cos(turn + i + a), foot, r * math.sin(turn + i + a)) for a in np.arange(sides) * math.tau / sides]
            faces = [[(k + 1) % sides, k, sides] for k in range(sides)]
            m.add([*rim, at + (0, top, 0)], faces, "plain", colors=np.clip(np.outer((*[0.7, 0.85, 0.7, 0.85, 0.7][:sides], 1.1), tone), 0, 1), shade=False)


def border(m, long, rows, seed):
    """rows, from the back (+z) to the front: z, height, flowers, half width and height of a flower, colours, tint of the leaves."""
    rng = np.random.default_rng(seed)
    for k, (z, high, count, wide, tall, tones, tint) in enumerate(rows):
        c = Crown(m, (0, high / 2, z), (long / 2, high / 2, 0.35), seed + k)
        if k == 0:
            c.core((0, high * 0.2, z), (long / 2 * 0.84, high * 0.34, 0.12), 7, 4, light=1.15, tint=tint)
        clumps = round(long / (0.35 + 0.3 * high))
        places = []
        for i in range(clumps):  # no two as high, and each of one colour
            x, top = (i + 0.5) / clumps * long - long / 2, high * rng.uniform(0.74, 1.08)
            c.cloud((x, top * 0.40, z), (long / clumps * 0.6, top * 0.46, 0.24), 6, 0.30 + 0.30 * high, ["hecke", "thuja"], hollow=0.7, tilt=0.3, lean=0.8)
            mine = [(x + rng.normal(0, 0.16), top * rng.uniform(0.72, 0.92) - tall / 4, z + rng.uniform(-0.24, 0.20)) for _ in range(count)]
            places.append((mine, [tones[i % len(tones)]]))
        c.done(tint=tint, dark=0.55, below=0.14)
        for i, (mine, tone) in enumerate(places):
            heads(m, mine, tone, wide, tall, seed + 31 * k + i)


BORDER = dict(tris=(1500, 370, 190))
WHITE, PINK, RED, BLUE, LILAC = (0.93, 0.92, 0.88), (0.90, 0.52, 0.64), (0.76, 0.14, 0.18), (0.32, 0.36, 0.76), (0.58, 0.42, 0.76)
YELLOW, ORANGE = (0.94, 0.76, 0.18), (0.92, 0.50, 0.12)


@model(BEDS + "Rabatte_bunt.glb", seed=11, **BORDER)
def cottage_border(m):
    """Four metres: larkspur and phlox behind, daisies and catmint before them."""
    border(m, 4.0, [
        (0.30, 0.86, 6, 0.026, 0.27, [BLUE, PINK, LILAC, WHITE, BLUE, RED], (0.95, 1.05, 0.85)),
        (-0.08, 0.52, 8, 0.056, 0.04, [WHITE, RED, YELLOW, PINK], (1.0, 1.05, 0.85)),
        (-0.42, 0.28, 7, 0.046, 0.035, [LILAC, WHITE, PINK, YELLOW], (0.9, 1.05, 1.0)),
    ], 11)  # fmt: skip


@model(BEDS + "Rabatte_gelb.glb", seed=12, **BORDER)
def late_border(m):
    """Four metres of what blooms until autumn: coneflowers, sneezeweed, stonecrop."""
    border(m, 4.0, [
        (0.30, 0.78, 9, 0.058, 0.04, [YELLOW, ORANGE, YELLOW, RED, WHITE], (1.05, 1.05, 0.8)),
        (-0.08, 0.48, 8, 0.052, 0.04, [ORANGE, YELLOW, LILAC, RED], (1.05, 1.1, 0.8)),
        (-0.42, 0.26, 6, 0.046, 0.035, [PINK, YELLOW, WHITE], (0.9, 1.05, 0.95)),
    ], 12)  # fmt: skip


@model(BEDS + "Rabatte_rosen.glb", seed=16, **BORDER)
def rose_border(m):
    """Four metres of roses, lavender at their feet."""
    border(m, 4.0, [
        (0.24, 0.72, 10, 0.058, 0.05, [PINK, WHITE, RED, PINK, (0.95, 0.80, 0.62)], (0.85, 1.0, 0.9)),
        (-0.26, 0.36, 7, 0.024, 0.16, [LILAC], (0.85, 1.0, 1.05)),
    ], 16)  # fmt: skip


@model(BEDS + "Rabatte_flach.glb", seed=17, **BORDER)
def low_border(m):
    """Four metres, knee-high, for front gardens: marigolds, pansies and what seeds itself."""
    border(m, 4.0, [
        (0.14, 0.34, 6, 0.050, 0.035, [YELLOW, RED, WHITE, ORANGE, PINK], (1.05, 1.1, 0.85)),
        (-0.20, 0.22, 5, 0.044, 0.03, [LILAC, WHITE, BLUE, YELLOW], (0.95, 1.1, 0.9)),
    ], 17)  # fmt: skip


@model(BEDS + "Wieseninsel.glb", seed=13, tris=(750, 200, 90))
def meadow_island(m):
    """Where nobody mows: poppies, ox-eyes and cornflowers above clover, four metres across."""
    rng = np.random.default_rng(13)
    c = Crown(m, (0, 0.0, 0), (2.2, 0.5, 1.8), 13)
    places = []
    for k in range(184):
        t, a = math.sqrt((k + 0.5) / 184), k * 2.399963
        edge = 1 + 0.14 * math.sin(3 * a) + 0.08 * math.sin(5 * a)
        x, z, face = 2.0 * t * math.cos(a) * edge, 1.55 * t * math.sin(a) * edge, rng.uniform(0, math.pi)
        high = 0.24 + 0.14 * (1 - t * t) * rng.uniform(0.6, 1.3)
        if k % 3 == 0:
            c.add((x, high * 0.6, z), (math.cos(face), 0, math.sin(face)), (0.3 * math.sin(face), 1, 0), 0.62, high * 1.4, "thuja" if k % 2 else "hecke")
        else:
            places.append(np.array((0.8 * x, high * rng.uniform(0.85, 1.2), 0.8 * z)))  # none without leaves below it
    c.done(tint=(1.08, 1.12, 0.72), vary=0.12, dark=0.7)
    for k, tones in enumerate(([RED], [WHITE], [WHITE, YELLOW], [BLUE, LILAC])):
        heads(m, places[k::4], tones, 0.046, 0.03, 40 + k)


@model(BEDS + "Buchs.glb", seed=14, tris=(350, 210, 80))
def box_balls(m):
    """Three that somebody cuts with a template, and lavender between them."""
    for k, (x, z, r) in enumerate(((-0.72, 0.05, 0.42), (0.10, 0.12, 0.32), (0.78, -0.02, 0.38))):
        c = Crown(m, (x, r * 0.8, z), (r, r, r), 14 + k)
        c.core((x, r * 0.75, z), (r * 0.93, r * 0.95, r * 0.93), 9, 6, light=0.85, tint=(0.9, 1.0, 0.85), stands=False)
        c.cloud((x, r * 0.8, z), (r, r * 0.95, r), 12, r * 0.62, ["hecke"], hollow=0.95, tilt=0.1, lean=0.9)
        c.done(tint=(0.92, 1.0, 0.85), dark=0.7)


@model(BEDS + "Rosenbogen.glb", seed=15, tris=(1310, 510, 230))
def rose_arch(m):
    """One walks through it along z: a metre and a half wide. Two old stems climb its laths and meet at the top."""
    arc = [(0.75, 0.0), (0.75, 1.5), (0.55, 1.98), (0, 2.2), (-0.55, 1.98), (-0.75, 1.5), (-0.75, 0.0)]
    for z in (-0.25, 0.25):
        m.tube([(x, y, z) for x, y in arc], 0.016, "white_paint", sides=4, caps=False)
    if not m.detail:
        for s in (-1, 1):
            for y in (0.3, 0.6, 0.9, 1.2, 1.5):
                m.rod((s * 0.75, y, -0.25), (s * 0.75, y, 0.25), 0.009, "white_paint", sides=3, caps=False)
    for s in (-1, 1):
        m.tube([(s * 0.80, 0, 0.12), (s * 0.77, 0.4, -0.08), (s * 0.79, 0.9, 0.08), (s * 0.72, 1.6, 0)], [0.030, 0.024, 0.018, 0.010], "oak_dark", sides=5, caps=False)
    c = Crown(m, (0, 1.0, 0), (1.0, 1.4, 0.5), 15)
    places = []
    lumps = [(s * x, y, wide, high) for s in (-1, 1) for x, y, wide, high in ((0.80, 0.62, 0.13, 0.36), (0.79, 1.22, 0.16, 0.42), (0.62, 1.86, 0.22, 0.26))] + [(0, 2.2, 0.42, 0.17)]
    for k, (x, y, wide, high) in enumerate(lumps):
        if m.detail < 2:
            c.core((x, y, 0), (wide * 0.85, high * 0.95, 0.25), 6, 4, light=0.9, stands=False)
        c.cloud((x, y, 0), (wide, high, 0.30), 12, 0.34, ["hecke"], hollow=0.85, tilt=0.3, lean=0.6)
        for i in range(19):  # on its skin
            v, a = 1 - 2 * (i + 0.5) / 19, i * 2.399963 + k
            flat = math.sqrt(1 - v * v)
            places.append((x + (wide + 0.07) * flat * math.cos(a), y + (high + 0.03) * v, 0.34 * flat * math.sin(a)))
    c.done(dark=0.7)
    heads(m, places, [PINK, WHITE, (0.84, 0.26, 0.38)], 0.052, 0.045, 15)
