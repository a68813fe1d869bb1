#!/usr/bin/python3
"""Two camouflage patterns and the linen of folk costumes, seamless: patterns.py FOLDER"""
import sys

import numpy as np
from PIL import Image

SIZE = 512


def noise(seed, wave, stretch=1.0, octaves=3):
    """Seamless, 0 to 1 with even shares; `wave`: how many blotches fit across."""
    random = np.random.default_rng(seed)
    y, x = np.meshgrid(np.fft.fftfreq(SIZE) * SIZE, np.fft.fftfreq(SIZE) * SIZE, indexing="ij")
    r = np.hypot(x * stretch, y / stretch) / wave
    band = sum(np.exp(-((r / 2 ** o - 1) / .45) ** 2) * .5 ** o for o in range(octaves))
    field = np.fft.ifft2(np.fft.fft2(random.standard_normal((SIZE, SIZE))) * band).real
    return field.argsort(axis=None).argsort().reshape(SIZE, SIZE) / SIZE ** 2


def weave(picture):
    y, x = np.mgrid[0:SIZE, 0:SIZE]
    threads = 1 + .035 * np.sin(x * np.pi / 2) * np.sin(y * np.pi / 2) + .03 * (noise(99, 120) - .5)
    return np.clip(picture * threads[..., None], 0, 255).astype("u1")


def woodland():
    out = np.empty((SIZE, SIZE, 3))
    out[:] = (92, 96, 58)
    out[noise(1, 4.5, .75) > .66] = (74, 56, 38)
    out[noise(2, 4.5, .75) > .70] = (132, 118, 80)
    out[noise(3, 5.5, .75) > .80] = (30, 32, 27)
    return out


def flecktarn():
    """Dots that thicken to blotches."""
    out = np.empty((SIZE, SIZE, 3))
    out[:] = (104, 108, 72)
    dots = noise(10, 34, octaves=1)
    for seed, color, share in ((11, (62, 74, 44), .50), (12, (96, 62, 42), .34), (13, (38, 52, 38), .36), (14, (26, 27, 24), .17)):
        out[noise(seed, 7, octaves=2) * .68 + np.roll(dots, seed * 37, (0, 1)) * .32 > 1 - share * .80] = color
    return out


def linen():
    """Light grey for any colour: threads, slubs, and the soft folds of cloth that hangs."""
    y, x = np.mgrid[0:SIZE, 0:SIZE]
    threads = np.sin(x * np.pi / 3) * np.sin(y * np.pi / 3)
    folds, slubs = noise(21, 3, .28, octaves=2), noise(22, 26, 3)
    return np.clip(255 * (.76 + .18 * folds + .05 * threads + .05 * slubs), 0, 255).astype("u1")


Image.fromarray(linen()).quantize(24).save(f"{sys.argv[1]}/leinen.png", optimize=True)
for name, picture in (("woodland", woodland()), ("flecktarn", flecktarn())):
    Image.fromarray(weave(picture)).quantize(48).save(f"{sys.argv[1]}/tarn_{name}.png", optimize=True)
