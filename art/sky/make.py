#!/usr/bin/python3
"""Sky maps and constellations: make.py CONTENT_FOLDER. Equirectangular; the celestial pole (north) is the top edge."""
import json
import sys
from pathlib import Path

import numpy as np
from PIL import Image
from scipy import ndimage

from stars import FIGURES, table

out = Path(sys.argv[1] if len(sys.argv) > 1 else "content")
(out / "textures/sky").mkdir(parents=True, exist_ok=True)
rng = np.random.default_rng(1862)


def directions(width, height):
    lon = (np.arange(width) + .5) / width * 2 * np.pi
    lat = (.5 - (np.arange(height) + .5) / height) * np.pi
    lon, lat = np.meshgrid(lon, lat)
    return lon, lat, np.stack([np.cos(lat) * np.cos(lon), np.cos(lat) * np.sin(lon), np.sin(lat)], -1)


def noise(points, frequency, octaves, seed):
    """Smooth noise on the sphere, without seams: a grid of random values sampled in space."""
    sum_, weight = 0, 1
    for k in range(octaves):
        grid = np.random.default_rng(seed + k).random((32, 32, 32))
        at = (points * frequency * 2 ** k + 64 + 7.3 * k).reshape(-1, 3).T
        sum_ = sum_ + weight * ndimage.map_coordinates(grid, at, order=1, mode="grid-wrap").reshape(points.shape[:2])
        weight /= 2
    return sum_ / (2 - 2 * weight)


def galactic(points):
    """Sine of the latitude above the Milky Way's plane, and nearness to its centre."""
    def unit(ra, dec):
        ra, dec = np.radians([ra, dec])
        return np.array([np.cos(dec) * np.cos(ra), np.cos(dec) * np.sin(ra), np.sin(dec)])
    return points @ unit(192.859, 27.128), points @ unit(266.405, -28.936)


def save(name, data, **how):
    Image.fromarray((np.clip(data, 0, 1) * 255 + .5).astype(np.uint8)).save(out / "textures/sky" / name, optimize=True, **how)


def star_map(width=4096, height=2048):
    picture = np.zeros((height, width), np.float32)
    bright = [star for star in table().values()]
    faint = []
    while len(faint) < 7000:  # more of them where the Milky Way runs
        p = rng.normal(size=3)
        p /= np.linalg.norm(p)
        if rng.random() < .35 + .65 * np.exp(-(galactic(p)[0] / .25) ** 2):
            magnitude = 6.3 - 2.1 * rng.random() ** 2.2
            faint.append((np.degrees(np.arctan2(p[1], p[0])) % 360, np.degrees(np.arcsin(p[2])), magnitude))
    for ra, dec, magnitude in bright + faint:
        strength = np.clip(10 ** (-.4 * (magnitude - 2.4) * .5), .13, 1)
        radius = .72 + .6 * np.clip(10 ** (-.4 * (magnitude - 1) * .45), 0, 2.2)  # bright ones look larger
        x, y = ra / 360 * width - .5, (.5 - dec / 180) * height - .5
        wide = max(np.cos(np.radians(dec)), .01)
        ry, rx = int(4 * radius) + 1, int(min(4 * radius / wide, width / 2 - 2)) + 1
        ys = np.arange(max(int(y) - ry, 0), min(int(y) + ry + 2, height))
        xs = np.arange(int(x) - rx, int(x) + rx + 2)
        spot = np.exp(-((ys[:, None] - y) ** 2 + ((xs[None] - x) * wide) ** 2) / (2 * (radius * .72) ** 2)) * strength
        part = np.ix_(ys, xs % width)
        picture[part] = np.maximum(picture[part], spot)
    picture[picture < .004] = 0
    save("stars.png", picture)


def milky_way(width=2048, height=1024):
    _, _, p = directions(width, height)
    above, centre = galactic(p)
    warp = (noise(p, 3, 4, 10) - .5) * .10
    band = np.exp(-((above + warp) / (.13 + .07 * np.clip(centre, 0, 1))) ** 2) * (.42 + .58 * np.clip(centre * .5 + .5, 0, 1) ** 2)
    bulge = np.exp(-(np.arccos(np.clip(centre, -1, 1)) / .28) ** 2) * .5
    clumps = .35 + 1.15 * noise(p, 7, 5, 20)
    dust = np.exp(-((above + warp * 1.6 + .012) / .035) ** 2) * np.clip(centre * .6 + .55, 0, 1) * np.clip(noise(p, 5, 5, 30) * 2.6 - .75, 0, 1)
    glow = (band * clumps + bulge) * (1 - .8 * dust)
    save("milkyway.png", np.clip(glow / 1.15, 0, 1) ** 1.25)


MARIA = [  # longitude, latitude, half width, half height in degrees, darkness
    (-16, 33, 18, 16, 1), (18, 28, 11, 10, 1), (31, 9, 14, 12, 1), (59, 17, 8, 6.5, 1.05), (51, -8, 10, 13, .9), (35, -15, 6, 6, .9),
    (-17, -21, 12, 10, .85), (-39, -24, 7, 7, 1), (-57, 20, 14, 26, .95), (-45, 3, 16, 13, .9), (1, 57, 34, 4, .7), (4, 13, 6, 5, .8),
    (-23, -10, 8, 7, .85), (-30, 8, 9, 8, .7), (-9, 52, 1.8, 1.7, 1.1), (-68, -5, 3, 4, 1.1), (87, 13, 5, 8, .6), (68, 57, 5, 3, .6)]
CRATERS = [  # longitude, latitude, radius, brightness of its rays
    (-11.4, -43.3, 1.6, 1), (-20, 9.6, 1.7, .7), (-38, 8.1, .9, .55), (-47.5, 23.7, .8, .75), (-14.4, -58.4, 3.8, 0), (-1.8, -9.2, 2.6, 0),
    (-2.8, -13.4, 2, 0), (61, -8.9, 2.2, .3), (26.4, -11.4, 1.7, 0), (24, -13.2, 1.6, 0), (23.4, -18, 1.6, 0), (-40, -17.5, 1.9, 0),
    (60.8, -25.1, 2.9, 0), (30, 46.7, 1.5, 0), (17, 50.2, 1.5, 0), (-21.6, -33.2, 1.7, 0), (5.8, -33, 2, 0), (46, 31, .6, .4), (47, 16.1, .5, .5)]


def moon(width=2048, height=1024):
    lon, lat, p = directions(width, height)
    lon = (lon - np.pi)  # the side that faces the Earth lies in the middle
    p = np.stack([np.cos(lat) * np.cos(lon), np.cos(lat) * np.sin(lon), np.sin(lat)], -1)

    def at(longitude, latitude):
        a, b = np.radians([longitude, latitude])
        return np.array([np.cos(b) * np.cos(a), np.cos(b) * np.sin(a), np.sin(b)])

    def bearing(c):
        north = np.array([0, 0, 1]) - c * c[2]
        north /= np.linalg.norm(north)
        east = np.cross(north, c)
        return p @ east, p @ north

    ragged = (noise(p, 4, 5, 40) - .5) * 1.7
    sea = np.zeros(lat.shape)
    for longitude, latitude, wide, high, dark in MARIA:
        c = at(longitude, latitude)
        x, y = bearing(c)
        near = np.sqrt((x / np.sin(np.radians(wide))) ** 2 + (y / np.sin(np.radians(high))) ** 2) + ragged + (p @ c < 0) * 9
        sea = np.maximum(sea, dark * np.clip((1.12 - near) / .3, 0, 1))
    sea = ndimage.gaussian_filter(sea, 2, mode=("nearest", "wrap"))
    color = .80 - .40 * sea * (.85 + .3 * noise(p, 9, 4, 50)) + .13 * (noise(p, 22, 4, 60) - .5)
    relief = noise(p, 14, 6, 70) * (1 - .75 * np.clip(sea, 0, 1)) * .010

    craters = list(CRATERS)
    while len(craters) < 1500:
        c = rng.normal(size=3)
        c /= np.linalg.norm(c)
        radius = .28 * (1 - rng.random()) ** -.62
        longitude, latitude = np.degrees(np.arctan2(c[1], c[0])), np.degrees(np.arcsin(c[2]))
        row, column = int((.5 - latitude / 180) * height) % height, int((longitude / 360 + .5) * width) % width
        if radius < 3.5 and rng.random() > .82 * sea[row, column]:
            craters.append((longitude, latitude, radius, 0))
    for longitude, latitude, radius, rays in craters:
        c = at(longitude, latitude)
        rows = (90 - latitude) / 180 * height
        reach = 2.2 * radius / 180 * height + 2
        ys = slice(max(int(rows - reach), 0), min(int(rows + reach) + 1, height))
        away = np.degrees(np.arccos(np.clip(p[ys] @ c, -1, 1))) / radius
        bowl = np.where(away < 1, away ** 2 * 1.25 - 1, .25 * np.exp(-((away - 1) / .28) ** 2)) * (away < 2.1)
        relief[ys] += bowl * radius * .00125
        color[ys] += np.exp(-((away - 1) / .22) ** 2) * .035 - (away < .85) * .02
        if rays:
            x, y = bearing(c)
            distance = np.degrees(np.arccos(np.clip(p @ c, -1, 1)))
            angle = np.arctan2(y, x)
            seeds = np.random.default_rng(int(radius * 100)).random(6) * 6.28
            star = sum(np.clip(np.cos(angle * (5 + 2 * k) + s), 0, 1) ** 14 for k, s in enumerate(seeds)) / 2.2
            color += rays * (.16 * star * np.exp(-distance / 16) * (distance > radius) + .22 * np.exp(-(distance / (2.2 * radius)) ** 2))
    color = np.clip(color, 0, 1)
    tint = np.stack([color, color * .975, color * .935], -1)
    save("moon_color_2k.jpg", tint, quality=88)

    step = 2 * np.pi / width
    relief = ndimage.gaussian_filter(relief, .7, mode=("nearest", "wrap"))
    east = (np.roll(relief, -1, 1) - np.roll(relief, 1, 1)) / (2 * step * np.maximum(np.cos(lat), .05))
    north = -np.gradient(relief, step, axis=0)
    slopes = np.stack([east, north, np.zeros_like(east)], -1)
    slopes[..., :2] = np.clip(slopes[..., :2], -.5, .5) + .5  # half up is level, a full step is a slope of 0.5
    save("moon_relief_2k.png", slopes)


def constellations():
    stars = table()
    figures = {}
    for code, (name, lines) in FIGURES.items():
        def place(star):
            owner, star = star.split(".") if "." in star else (code, star)
            ra, dec, _ = stars[owner, star]
            return [round(ra, 2), round(dec, 2)]
        figures[code] = {"name": name, "linien": [[place(s) for s in line.split()] for line in lines.split(";")]}
    (out / "data").mkdir(exist_ok=True)
    (out / "data/sternbilder.json").write_text(json.dumps(figures, ensure_ascii=False, indent=1) + "\n")


star_map()
milky_way()
moon()
constellations()
