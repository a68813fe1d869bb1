"""Beds of flowers along x: short ones for front gardens, graves and squares, long ones along fences, and patches of meadow."""
import math

import numpy as np

from kit import model, unit
from trees import CARD, Crown

BEDS = "objects/Blumen/"


ROW, ROWS = 8, 12  # of "feld.png" that shows the summer; the game slides to the other seasons
TALL, HALF, ROSES, LOW = range(4)  # its columns


def stand(m, clumps, seed):
    """x, z, column, width and height of each: cards that cross, light above and dark at their feet."""
    rng = np.random.default_rng(seed)
    pts, uv, nor, col = [], [], [], []
    for x, z, column, wide, high in clumps:
        turn, light = rng.uniform(0, math.pi), rng.uniform(0.88, 1.06)
        count = 7 if column == LOW else 4  # scattered, or one would see stars from above
        for i in range(count):  # drawn for all: every version gets the same numbers
            a, flip, size = turn + i * 2.4 + rng.normal(0, 0.3), rng.uniform() < 0.5, rng.uniform(0.8, 1.15)
            if i >= (count, count // 2, 1)[m.detail]:
                continue
            grow = (0.62 if column == LOW else 0.84, 0.95, 1.2)[m.detail]
            if column == LOW and i % 3:  # along the bed: across it they would reach into the lawn like arms
                a = 0.5 * math.sin(a)
            d, out = np.array((math.cos(a), 0, math.sin(a))), np.array((-math.sin(a), 0, math.cos(a)))
            b, far = i * 2.4 + turn, 0.30 * wide * math.sqrt((i + 0.3) / count) * (m.detail < 2)
            foot = np.array((x + far * math.cos(b), -0.03, z + far * math.sin(b)))
            up = np.array((0, high * size * (1.1 - 0.5 * far / wide), 0)) + out * (0.4 if column == LOW else 0.12) * high
            d = d * wide * size * grow / 2
            cut = (0.004, 0.996) if high < 0.6 * wide * grow else ((0.004, 0.47), (0.47, 0.996))[i % 2]  # blossoms stay round
            u0, u1 = ((column + u) / 4 for u in cut)
            u0, u1 = (u1, u0) if flip else (u0, u1)
            v0, v1 = (ROW + 0.008) / ROWS, (ROW + 0.992) / ROWS
            pts += [foot - d, foot + d, foot + d + up, foot - d + up]
            uv.append([(u0, v1), (u1, v1), (u1, v0), (u0, v0)])
            for side, top in ((-1, 0), (1, 0), (1, 1), (-1, 1)):
                nor.append(unit(np.array((0, 0.9, 0)) + 0.3 * side * unit(d) + 0.35 * out + (0.2 * x, 0, 0.4 * z)))
                col.append(np.ones(3) * light * (1 if top else 0.62))
    m.add(pts, np.arange(len(pts)).reshape(-1, 4).tolist(), "bloom", uv=uv, normals=nor, colors=np.clip(col, 0, 1), shade=False, opacity=CARD)


def drift(long, rows, seed):
    """Rows from the back (+z) to the front: z, column, number, width and height of a clump. None stands in line."""
    rng = np.random.default_rng(seed)
    for z, column, count, wide, high in rows:
        for i in range(count):
            x = ((i + 0.5) / count - 0.5) * (long - 0.7 * wide) + rng.normal(0, 0.10)
            yield x, z + rng.normal(0, 0.07), column, wide, high * rng.uniform(0.8, 1.15)


BED = dict(tris=(100, 50, 20))


@model(BEDS + "Tulpen.glb", seed=1, **BED)
def half_high_bed(m):
    """A short one, for squares and graves; in spring tulips stand there."""
    stand(m, drift(1.75, [(0.08, HALF, 3, 0.85, 0.48), (-0.16, LOW, 3, 0.7, 0.28)], 1), 1)


@model(BEDS + "Lavendel.glb", seed=2, **BED)
def spikes_bed(m):
    stand(m, drift(1.75, [(0.06, TALL, 4, 0.8, 0.52), (-0.14, LOW, 3, 0.7, 0.26)], 2), 2)


@model(BEDS + "Rosen.glb", seed=3, **BED)
def rose_bed(m):
    stand(m, drift(1.75, [(0.06, ROSES, 4, 0.9, 0.68), (-0.18, LOW, 3, 0.7, 0.28)], 3), 3)


@model(BEDS + "Ringelblumen.glb", seed=4, **BED)
def low_bed(m):
    stand(m, drift(1.65, [(0.06, LOW, 4, 0.75, 0.36), (-0.12, LOW, 3, 0.7, 0.30)], 4), 4)


BORDER = dict(tris=(240, 120, 60))


@model(BEDS + "Rabatte_bunt.glb", seed=11, **BORDER)
def cottage_border(m):
    """Four metres, from candles behind to what creeps over the edge."""
    stand(m, drift(4.4, [(0.34, TALL, 6, 1.35, 0.98), (0.0, HALF, 7, 1.05, 0.62), (-0.38, LOW, 8, 0.85, 0.34)], 11), 11)


@model(BEDS + "Rabatte_gelb.glb", seed=12, **BORDER)
def half_high_border(m):
    stand(m, drift(4.4, [(0.32, HALF, 7, 1.2, 0.80), (-0.02, ROSES, 3, 1.0, 0.60), (-0.10, TALL, 4, 0.9, 0.55), (-0.38, LOW, 8, 0.85, 0.32)], 12), 12)


@model(BEDS + "Rabatte_rosen.glb", seed=16, **BORDER)
def rose_border(m):
    """Roses, and what hides their feet."""
    stand(m, drift(4.4, [(0.22, ROSES, 8, 1.1, 0.82), (-0.10, TALL, 4, 0.8, 0.48), (-0.30, LOW, 8, 0.8, 0.32)], 16), 16)


@model(BEDS + "Rabatte_flach.glb", seed=17, **BORDER)
def low_border(m):
    """Knee-high, for front gardens."""
    stand(m, drift(4.3, [(0.16, HALF, 7, 0.9, 0.44), (-0.16, LOW, 9, 0.8, 0.32)], 17), 17)


@model(BEDS + "Wieseninsel.glb", seed=13, tris=(370, 170, 70))
def meadow_island(m):
    """Where nobody mows, four metres across: high in the middle, with a rim that frays."""
    rng = np.random.default_rng(13)
    clumps = []
    for k in range(32):
        t, a = math.sqrt((k + 0.5) / 32), k * 2.399963
        edge = 1 + 0.14 * math.sin(3 * a) + 0.08 * math.sin(5 * a)
        column = (HALF, TALL, LOW, HALF)[k % 4] if t < 0.75 else LOW
        clumps.append((1.75 * t * math.cos(a) * edge, 1.35 * t * math.sin(a) * edge, column, 0.95, (0.62 - 0.28 * t) * rng.uniform(0.8, 1.15)))
    stand(m, clumps, 13)


@model(BEDS + "Buchs.glb", seed=14, tris=(350, 210, 80))
def box_balls(m):
    """Three that somebody cuts with a template, and lavender between them."""
    for k, (x, z, r) in enumerate(((-0.72, 0.05, 0.42), (0.10, 0.12, 0.32), (0.78, -0.02, 0.38))):
        c = Crown(m, (x, r * 0.8, z), (r, r, r), 14 + k)
        c.core((x, r * 0.75, z), (r * 0.93, r * 0.95, r * 0.93), 9, 6, light=0.85, tint=(0.9, 1.0, 0.85))
        c.cloud((x, r * 0.8, z), (r, r * 0.95, r), 12, r * 0.62, ["hecke"], hollow=0.95, tilt=0.1, lean=0.9)
        c.done(tint=(0.92, 1.0, 0.85), dark=0.7)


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


WHITE, PINK, RED, YELLOW = (0.93, 0.92, 0.88), (0.90, 0.52, 0.64), (0.76, 0.14, 0.18), (0.94, 0.76, 0.18)
BLUE, LILAC, ORANGE = (0.32, 0.36, 0.76), (0.58, 0.42, 0.76), (0.92, 0.50, 0.12)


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
