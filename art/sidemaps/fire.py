#!/usr/bin/python3
"""What camp fires and torches are made of: content/textures/zeitreise/flamme.png, a tongue of flame, and rauch.png, a puff
of smoke. Their colours come from game/looks/effects/fire.cpp."""
import os
import sys

import numpy as np

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, os.path.join(HERE, "..", "objects"))
from noise import blur, rough, save, step, warp

OUT = os.path.join(HERE, "..", "..", "content", "textures", "zeitreise")
N = 128
Y, X = np.mgrid[0:N, 0:N] / (N - 1.0)


def picture(name, alpha):
    alpha *= step(np.minimum.reduce([X, 1 - X, Y, 1 - Y]), 0, 0.06)  # no edge shows
    save(os.path.join(OUT, name), np.concatenate([np.ones((N, N, 3)), alpha[..., None]], -1), optimize=True)


def flame():
    """Round at its foot, drawn out to a tip that licks to one side; ragged where it tears."""
    up = 1 - Y
    middle = 0.5 + 0.10 * np.sin(4.2 * up) * up
    width = 0.42 * np.sqrt(np.clip(up / 0.14, 0, 1)) * (1 - step(up, 0.15, 1.05)) ** 0.7
    heat = np.clip(1 - np.abs(X - middle) / np.maximum(width, 1e-3), 0, 1)
    rags = rough((N, N), 5, 1.3, 2, 20, stretch=(1, 3))
    heat = warp(heat, 14 * (rough((N, N), 6, 1.6, 2, 9) - 0.5) * up, 0 * X)
    return blur(np.clip(2.2 * heat * (0.55 + 0.9 * rags), 0, 1), 0.8)


def smoke():
    away = np.hypot(X - 0.5, Y - 0.5) * 2
    lumps = rough((N, N), 7, 1.5, 2, 24)
    return np.clip(1.15 - away - 0.55 * (1 - lumps), 0, 1) ** 0.9


if __name__ == "__main__":
    os.makedirs(OUT, exist_ok=True)
    picture("flamme.png", flame())
    picture("rauch.png", smoke())
