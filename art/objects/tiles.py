"""Tiling pictures: name.jpg, and where light shows their grain a normal map, name_n.jpg; 512 pixels; metres a repeat stand in stuff.py."""
import os
import sys

import numpy as np
from PIL import Image, ImageDraw

from noise import blur, cells, color, normals, rough, save, step
from stuff import CONTENT

OUT = os.path.join(CONTENT, "textures")
N = 1024  # drawn at double size, stored at 512
S = (N, N)


def grain(seed, k=0.05):
    return 1 + k * (rough(S, seed, 0.1, 60) - 0.5) * 2


def putz():
    """Lime plaster, rubbed with a wooden float."""
    lump = rough(S, 1, 1.25, 3, 90)
    sand = rough(S, 2, 0.35, 70)
    arc = rough(S, 3, 1.0, 8, 60, stretch=(3, 1))
    stain = rough(S, 4, 1.9, 1, 12)
    pit = step(rough(S, 5, 0.8, 30), 0.92, 0.985)
    height = 9 * lump + 2.6 * sand + 4 * arc - 5 * pit
    tone = 0.93 - 0.10 * (1 - lump) - 0.05 * sand - 0.09 * stain**2 - 0.16 * pit
    return height, np.stack([tone, tone * (0.985 - 0.01 * stain), tone * (0.955 - 0.03 * stain)], -1)


def beton():
    """Poured against boards: faint seams, pores, water marks."""
    y, x = np.mgrid[0:N, 0:N].astype(float)
    board = 128
    k = (y // board).astype(int)
    seam = np.exp(-(((y % board - 2) / 2.2) ** 2))
    shift = np.random.default_rng(1).uniform(-0.035, 0.035, 8)[k]
    fine, cloud = rough(S, 2, 0.6, 20), rough(S, 3, 1.5, 1, 40, stretch=(1, 1.6))
    fibre = rough(S, 8, 0.5, 6, stretch=(14, 1))
    d, _, i = cells(S, 420, 4)
    size = np.random.default_rng(5).uniform(0, 4.8, 421)[i] * (np.random.default_rng(6).uniform(0, 1, 421)[i] > 0.45)
    pore = 1 - step(d, size * 0.6, size + 0.8)
    run = step(rough(S, 7, 1.1, 2, stretch=(1, 9)), 0.62, 0.95)
    height = 3 * fine + 2 * fibre + 4 * cloud - 8 * pore + 5 * seam + 30 * shift
    tone = 0.60 + shift * 0.8 + 0.10 * cloud - 0.06 * fine - 0.05 * fibre - 0.20 * pore - 0.09 * run - 0.07 * seam
    return height, np.stack([tone * 1.01, tone, tone * 0.965], -1)


def bretter():
    """Floor boards: the rough planks of the sheet, laid with staggered ends."""
    from sheet import wood

    rows, tones, bumps = 8, [], []
    high = N // rows
    rng = np.random.default_rng(3)
    for r in range(rows):
        h, t = wood(high // 2, N // 2, 300 + r, True)
        h, t = np.kron(h, np.ones((2, 2))), np.array(
            Image.fromarray(t.astype(np.float32)).resize((N, high), Image.BICUBIC)
        )
        cut = int(rng.integers(N))
        x = (np.arange(N) - cut) % N
        side = np.where(x < N * 0.52, 0, 1)
        t = np.where(side[None, :] > 0, np.roll(t, N // 3, 1) * rng.uniform(0.86, 1.02), t * rng.uniform(0.86, 1.04))
        end = np.minimum(np.abs(x), np.abs(x - int(N * 0.52)))
        y = np.arange(high)
        gap = np.minimum(np.minimum(y, high - 1 - y)[:, None] / 4.0, np.minimum(end, N - x)[None, :] / 3.0)
        rim = step(gap, 0.2, 1)
        nail = np.zeros((high, N))
        for e in (14, int(N * 0.52) - 14, int(N * 0.52) + 14, N - 14):
            for q in (0.25, 0.75):
                nail = np.maximum(nail, np.exp(-(((x[None, :] - e) ** 2 + (y[:, None] - q * high) ** 2) / 14.0)))
        tones.append(t * (0.30 + 0.70 * rim) * (1 - 0.55 * nail))
        bumps.append(h * 1.4 + 12 * rim - 5 * nail)
    tone = np.concatenate(tones) * 0.92
    return np.concatenate(bumps), np.stack([tone, tone, tone], -1)


def dachziegel():
    """Flat clay tiles with round ends, each row over half of the next."""
    cols, rows = 11, 14  # 18 by 14 cm
    w, h = N / cols, N / rows
    y, x = np.mgrid[0:N, 0:N].astype(float)
    height, ident = np.zeros(S), np.zeros(S, int)
    rng = np.random.default_rng(5)
    jit = rng.normal(0, 1, (rows + 2, cols, 3))
    r0 = np.floor(y / h).astype(int)
    best = np.full(S, -1e9)
    for up in (0, 1):  # the row itself, or the end of the one above hanging over it
        r = r0 - up
        u = x / w + 0.5 * (r % 2)
        c = np.floor(u).astype(int) % cols
        j = jit[r % rows, c]
        fx = (u - np.floor(u) - 0.5) * 2
        fy = y - r * h + j[..., 0] * 2.2  # 0 at the tile's visible top
        long = h * (1.16 + 0.30 * (np.sqrt(np.clip(1 - (fx * 0.97) ** 2, 0, 1)) - 0.55))
        inside = (fy < long) & (np.abs(fx) < 0.965)
        lift = 20 * fy / h + j[..., 1] * 1.2 + j[..., 2] * fx * 1.5 - 3 * fx**2
        edge = np.minimum((long - fy) / 3.5, (0.965 - np.abs(fx)) * w / 2 / 2.5)
        lift = np.where(inside, lift - 6 * (1 - np.clip(edge, 0, 1)) ** 2, -1e8)
        take = lift > best
        best = np.where(take, lift, best)
        ident = np.where(take, (r % rows) * cols + c, ident)
    height = np.where(best < -1e7, 0, best)
    deep = best < -1e7
    tint = np.random.default_rng(6).normal(0, 1, (rows * cols, 2))[ident]
    fine, lichen = rough(S, 7, 0.5, 16), step(rough(S, 8, 1.1, 3, 120), 0.80, 0.95)
    shadow = np.clip((height - blur(height, 5)) / 14 + 1, 0.35, 1.12)
    c = color(
        np.clip(0.5 + 0.22 * tint[..., 0], 0, 1),
        (0, (0.35, 0.215, 0.175)),
        (0.5, (0.49, 0.30, 0.235)),
        (1, (0.58, 0.385, 0.30)),
    )
    c = c * (1 + 0.06 * tint[..., 1:]) * (0.86 + 0.24 * fine)[..., None] * shadow[..., None]
    c = c * (1 - 0.30 * lichen[..., None]) + np.array([0.30, 0.30, 0.20]) * 0.30 * lichen[..., None]
    return height * 0.8, np.where(deep[..., None], 0.06, c)


def waldboden():
    """Fallen beech and oak leaves, needles, twigs, a little moss over dark earth."""
    rng = np.random.default_rng(9)
    soil, moss = rough(S, 1, 1.1, 3), step(rough(S, 2, 1.4, 2, 30), 0.66, 0.82)
    height = soil * 10
    c = color(soil, (0, (0.15, 0.11, 0.075)), (1, (0.31, 0.235, 0.155))) * (0.8 + 0.4 * rough(S, 3, 0.3, 30))[..., None]
    green = color(rough(S, 4, 0.5, 20), (0, (0.16, 0.21, 0.07)), (1, (0.34, 0.40, 0.15)))
    c = c * (1 - moss[..., None]) + green * moss[..., None]
    height += moss * 8 + moss * 6 * rough(S, 4, 0.5, 20)

    def drop(shape, size, at, turn, tone, lift):
        """Stamps one small picture (0..1 height, mask) with wrap-round."""
        im = (
            Image.fromarray((shape * 255).astype(np.uint8))
            .resize((int(size[0]), int(size[1])), Image.BILINEAR)
            .rotate(turn, expand=True, resample=Image.BILINEAR)
        )
        a = np.asarray(im, float) / 255
        mask = step(a, 0.08, 0.25)
        yy = (np.arange(a.shape[0]) + int(at[1])) % N
        xx = (np.arange(a.shape[1]) + int(at[0])) % N
        ix = np.ix_(yy, xx)
        base = height[ix][mask > 0.5].mean() if (mask > 0.5).any() else 0
        curl = a * 7 * lift
        height[ix] = height[ix] * (1 - mask) + (base + 3 + curl) * mask
        light = 0.70 + 0.42 * a
        dark = np.pad(mask, 3)[:-6, :-6][: a.shape[0], : a.shape[1]] * (1 - mask)
        c[ix] = c[ix] * (1 - 0.45 * dark[..., None])
        c[ix] = c[ix] * (1 - mask[..., None]) + np.array(tone) * light[..., None] * mask[..., None]

    yy, xx = np.mgrid[-1:1:96j, -1:1:160j]
    leaves = []
    for k in range(6):  # blades with ribs, half of them lobed
        half = np.clip(1 - np.abs(xx) ** 1.7, 0, 1) ** 0.75 * (0.80 if k < 3 else 0.80 + 0.20 * np.sin(xx * 11 + k))
        t = np.abs(yy) / np.maximum(half, 1e-3)
        rib = np.exp(-((yy / 0.035) ** 2)) + 0.45 * np.exp(-(((np.abs(yy) - (xx * 0.9) % 0.34) / 0.03) ** 2))
        leaves.append(np.where(t < 1, np.clip(0.50 + 0.35 * t * t - 0.22 * rib + 0.15 * np.sin(xx * 3 + k), 0.3, 1), 0))
    twig = np.clip(1 - (np.abs(np.mgrid[-1:1:24j, -1:1:200j][0]) / 0.55) ** 2, 0, 1)
    tones = [
        (0.47, 0.30, 0.16),
        (0.55, 0.38, 0.20),
        (0.40, 0.25, 0.14),
        (0.62, 0.47, 0.26),
        (0.36, 0.26, 0.18),
        (0.50, 0.36, 0.24),
    ]
    for k in range(1150):
        s = rng.uniform(44, 82)
        fade = 0.62 + 0.42 * k / 1150
        tone = np.array(tones[int(rng.integers(6))]) * fade * rng.uniform(0.85, 1.15)
        drop(
            leaves[int(rng.integers(6))],
            (s, s * rng.uniform(0.50, 0.66)),
            rng.uniform(0, N, 2),
            rng.uniform(0, 360),
            tone,
            rng.uniform(0.5, 1.3),
        )
        if k % 22 == 0:
            drop(
                twig,
                (rng.uniform(90, 240), rng.uniform(6, 10)),
                rng.uniform(0, N, 2),
                rng.uniform(0, 360),
                (0.31, 0.24, 0.175),
                1.4,
            )
    return height, c * np.clip((height - blur(height, 9)) / 16 + 1, 0.55, 1.15)[..., None]


def stahlplatte():
    """Wall of painted plates, riveted, with rubbed edges and rust at the seams."""
    y, x = np.mgrid[0:N, 0:N].astype(float)
    w, h = N / 2, N / 4
    r = np.floor(y / h)
    u = x + 0.5 * w * (r % 2 == 1)
    fx, fy = u % w, y % h
    rim = np.minimum(np.minimum(fx, w - fx), np.minimum(fy, h - fy))
    seam = step(rim, 1.0, 5)
    ident = (r * 4 + np.floor(u / w) % 2).astype(int)
    tone = np.random.default_rng(2).uniform(-0.035, 0.035, 16)[ident % 16]
    gx, gy = np.minimum(fx, w - fx), np.minimum(fy, h - fy)
    pitch = w / 8
    near_x = np.where(gy < gx, (fx - pitch / 2) % pitch - pitch / 2, gx - 20)
    near_y = np.where(gy < gx, gy - 20, (fy - pitch / 2) % pitch - pitch / 2)
    rivet = np.clip(1 - (np.hypot(near_x, near_y) / 8.5) ** 2, 0, 1) ** 0.5
    dent, brush = rough(S, 3, 1.8, 1, 14), rough(S, 4, 0.3, 10, stretch=(1, 14))
    scratch = step(rough(S, 5, 0.6, 8, stretch=(9, 2)), 0.94, 0.985) * step(rough(S, 6, 1.2, 2), 0.5, 0.7)
    wear = step(rough(S, 7, 1.0, 6), 0.60, 0.80) * np.exp(-rim / 12) + 0.9 * step(rivet, 0.3, 0.8) * step(
        rough(S, 8, 0.8, 8), 0.45, 0.7
    )
    rust = step(rough(S, 9, 1.0, 3, stretch=(1, 3)), 0.62, 0.90) * np.exp(-np.maximum(rim - 3, 0) / 30)
    paint = 0.44 + tone + 0.05 * dent - 0.035 * brush
    c = np.stack([paint * 0.94, paint * 0.985, paint * 1.03], -1)
    c = c * (1 - wear[..., None] * 0.75) + np.array([0.66, 0.66, 0.65]) * wear[..., None] * 0.75
    c = c + 0.16 * scratch[..., None]
    c = (
        c * (1 - 0.75 * rust[..., None])
        + color(rough(S, 10, 0.6, 10), (0, (0.25, 0.14, 0.085)), (1, (0.46, 0.27, 0.15))) * 0.75 * rust[..., None]
    )
    c = (
        c
        * (0.25 + 0.75 * seam[..., None])
        * (1 - 0.25 * np.exp(-(((np.hypot(near_x, near_y) - 9) / 2.5) ** 2)))[..., None]
    )
    return 14 * seam + 9 * rivet + 9 * dent - 2 * scratch, c


def dachpfannen():
    """The same tiles in grey: each house has its own colour."""
    height, c = dachziegel()
    grey = c.mean(-1, keepdims=True)
    return height, np.clip(grey / grey.mean() * 0.80, 0, 1) * np.ones(3)


def courses(columns, rows, joint, seed, tone, joint_tone, vary=0.1, round_=0.0, shift=0.5, wobble=0.0):
    """Stones in rows, every second row moved by half a stone: paving and brickwork."""
    y, x = np.mgrid[0:N, 0:N].astype(float)
    if wobble:
        x, y = x + (rough(S, seed + 7, 1.5, 6) - 0.5) * wobble, y + (rough(S, seed + 8, 1.5, 6) - 0.5) * wobble
    w, h = N / columns, N / rows
    r = np.floor(y / h)
    u = x + shift * w * (r % 2 == 1)
    fx, fy = u % w, y % h
    dx, dy = np.minimum(fx, w - fx), np.minimum(fy, h - fy)
    rim = np.minimum(dx, dy) if not round_ else np.minimum(dx, dy) - round_ * np.exp(-(dx + dy) / (round_ * 2.2))
    stone = step(rim, joint * 0.35, joint * 1.15)
    rng = np.random.default_rng(seed)
    ident = ((r.astype(int) % rows) * columns + np.floor(u / w).astype(int) % columns) % (columns * rows)
    own = 1 + rng.uniform(-vary, vary, columns * rows)[ident]
    warm = rng.uniform(-1, 1, columns * rows)[ident]
    grain_, blot = rough(S, seed + 1, 0.3, 40), rough(S, seed + 2, 1.4, 2)
    c = (
        np.array(tone)
        * (own * (0.90 + 0.14 * grain_) * (0.93 + 0.14 * blot))[..., None]
        * (1 + np.array([0.03, 0, -0.03]) * warm[..., None])
    )
    worn = np.exp(-np.maximum(rim - joint, 0) / 9)
    c = c * (1 - 0.16 * worn[..., None])
    c = (
        np.array(joint_tone) * (0.8 + 0.4 * rough(S, seed + 3, 0.4, 30))[..., None] * (1 - stone[..., None])
        + c * stone[..., None]
    )
    return 13 * stone + 2.2 * grain_ + 4 * (own - 1) * 10 * stone, c


def backstein():
    """North German brick, 24 x 7 cm with its joints."""
    return courses(8, 26, 3.2, 31, (0.53, 0.27, 0.21), (0.62, 0.58, 0.53), 0.17)


def gehweg():
    """Grey paving bricks, 20 x 10 cm."""
    return courses(12, 24, 2.6, 33, (0.60, 0.59, 0.565), (0.34, 0.33, 0.31), 0.10)


def pflaster():
    """Small granite cubes, ten centimetres, none quite square."""
    return courses(20, 20, 3.4, 35, (0.545, 0.53, 0.515), (0.30, 0.285, 0.26), 0.15, round_=4.5, wobble=9)


def granit():
    """Speckled slabs, half a metre of them."""
    speck = rough(S, 37, 0.8, 13)
    tone = 0.35 + 0.14 * speck
    return 3 * speck, np.stack([tone, tone, tone * 0.97], -1)


def asphalt():
    """Chippings in bitumen, worn bare here and there, with winding cracks."""
    d, other, stone = cells(S, 52000, 44)
    own = np.random.default_rng(46).uniform(0, 1, 52000)[stone]
    chip = step(other - d, 0.3, 1.6) * (0.25 + 0.75 * own)
    bare = step(rough(S, 42, 1.0, 14), 0.35, 0.75)
    vein, where = blur(rough(S, 47, 1.6, 2), 2), rough(S, 45, 1.5, 2)
    away = np.abs(vein - 0.5) / np.maximum(
        np.hypot(*np.gradient(vein)), 1e-4
    )  # from the line where it is a half, in pixels
    crack = np.exp(-((away / 1.8) ** 2)) * step(where, 0.60, 0.68)
    tone = 0.27 + (0.09 + 0.07 * bare) * chip + 0.05 * step(own, 0.93, 0.97) + 0.03 * (bare - 0.5)
    c = np.stack([tone * 0.985, tone, tone * 1.035], -1) * (1 - 0.45 * crack[..., None])
    return 5 * chip - 4 * crack, c


def sand():
    ripple, fine = rough(S, 51, 1.3, 3, stretch=(3, 1)), rough(S, 52, 0.2, 70)
    return (
        10 * ripple + 2 * fine,
        np.array([0.80, 0.71, 0.53]) * (0.86 + 0.16 * ripple + 0.10 * (fine - 0.5))[..., None],
    )


def rasen():
    """A lawn from above, for the ground's own colour to shine through: tufts with light tips, and dark between them. Its mean is a middle grey."""
    rng, img = np.random.default_rng(61), Image.new("RGB", S, (52, 60, 44))
    draw, count = ImageDraw.Draw(img), 26000
    tufts, lush = rough(S, 62, 1.0, 8, 40), rough(S, 63, 1.4, 4, 14)
    for k in range(count):
        deep = k / count
        x, y, a = rng.uniform(0, N), rng.uniform(0, N), rng.uniform(0, 2 * np.pi)
        high, own = tufts[int(y), int(x)], lush[int(y), int(x)]
        if deep > 0.35 + 0.75 * high:
            continue
        long, bend = rng.uniform(5, 12) * (0.7 + 0.6 * high), rng.normal(0, 0.17)
        light = (0.42 + 0.50 * deep + 0.38 * high) * rng.uniform(0.85, 1.15) * 125
        tone = (1.20, 1.04, 0.72) if rng.uniform() < 0.05 else (0.89 + 0.12 * own + rng.normal(0, 0.06), 1.07, 0.76)
        points = [(x, y)]
        for _ in range(4):
            x, y, a = x + np.cos(a) * long, y + np.sin(a) * long, a + bend
            points.append((x, y))
        for dx in (-N, 0, N):
            for dy in (-N, 0, N):
                if not (-60 < x + dx < N + 60 and -60 < y + dy < N + 60):
                    continue
                for i, width in enumerate((5, 5, 4, 2)):
                    piece = [(u + dx, v + dy) for u, v in points[i : i + 2]]
                    fill = tuple(int(min(t * light * (0.62 + 0.16 * i), 255)) for t in tone)
                    draw.line(piece, fill=fill, width=width)
    c = np.asarray(img, float) / 255
    c = c / c.mean() * 0.5
    return c.mean(-1) * 8, c


ALL = dict(
    putz=(putz, 0.55),
    beton=(beton, 0.5),
    bretter=(bretter, 0.45),
    dachziegel=(dachziegel, 0.55),
    waldboden=(waldboden, 0.6),
    stahlplatte=(stahlplatte, 0.55),
    dachpfannen=(dachpfannen, 0),
    backstein=(backstein, 0.5),
    gehweg=(gehweg, 0.45),
    pflaster=(pflaster, 0.5),
    granit=(granit, 0.5),
    asphalt=(asphalt, 0.45),
    sand=(sand, 0),
    rasen=(rasen, 0),
)

if __name__ == "__main__":
    os.makedirs(OUT, exist_ok=True)
    for name, (draw, strong) in ALL.items():
        if len(sys.argv) > 1 and name not in sys.argv[1:]:
            continue
        height, c = draw()
        half = lambda a: a.reshape(N // 2, 2, N // 2, 2, -1).mean((1, 3))
        c = np.sqrt(half(np.clip(c, 0, 1) ** 2))
        save(os.path.join(OUT, name + ".jpg"), c, quality=88)
        if strong:
            save(os.path.join(OUT, name + "_n.jpg"), half(normals(height, strong * 0.5)), quality=86)
        print(f"{name:12} mean {c.mean((0, 1)).round(2)} {os.path.getsize(os.path.join(OUT, name + '.jpg')) // 1024} KB")
