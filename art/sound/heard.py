"""Comparing sounds as ears do: how alike are two of them, and what is said?"""
import subprocess
import tempfile

import numpy as np
from scipy import signal
from scipy.fft import dct
from scipy.ndimage import median_filter

import kit

SR = kit.SR


def features(x, tract=1.0):
    """The shape of the spectrum every 10 ms: no loudness, no pitch, no constant colour of a voice or room. `tract`: how
    much longer the speaker's throat is than usual; listeners allow for that."""
    x = signal.lfilter([1, -0.95], 1, x)
    f, _, s = signal.spectrogram(x, SR, "hann", 1024, 1024 - 441, mode="magnitude")
    edges = np.searchsorted(
        f, 700 * (np.exp(np.linspace(np.log(1 + 150 / 700), np.log(1 + 7500 / 700), 30)) - 1) / tract
    )
    bands = np.stack([s[a : max(b, a + 1)].mean(0) for a, b in zip(edges, edges[1:])])
    loud = bands.sum(0)
    bands = np.log(bands[:, loud > 0.06 * loud.max()] + 1e-3 * bands.max())
    out = dct(bands, axis=0, norm="ortho")[1:14].T
    return (out - out.mean(0)) / (out.std(0) + 1e-6)


def voice_print(x):
    """Who cries, not what: pitch and colour as loudness in 24 bands, and how it is chopped in time."""
    f, _, s = signal.spectrogram(x, SR, "hann", 4096, 4096 - 441, mode="psd")
    edges = np.searchsorted(f, np.geomspace(50, 9000, 25))
    bands = np.array([s[a : max(b, a + 1)].sum() for a, b in zip(edges, edges[1:])])
    colour = 10 * np.log10(bands / bands.sum() + 1e-4)
    level = np.sqrt(np.convolve(x**2, np.ones(441) / 441, "same"))[::441]
    beat = np.abs(np.fft.rfft(level / (level.mean() + 1e-9) - 1, 400))[1:]
    return np.concatenate(
        [colour, 10 * np.log10([beat[a:b].mean() + 1 for a, b in ((2, 8), (8, 20), (20, 44), (44, 80), (80, 160))])]
    )


def difference(a, b):
    """Mean distance along the best way through both, each at its own pace; 0 for the same sound."""
    if len(b) < len(a):
        a, b = b, a
    if len(b) > 1.9 * len(a):
        b = b[np.linspace(0, len(b) - 1, int(1.9 * len(a))).astype(int)]
    cost = np.sqrt(((a[:, None] - b[None]) ** 2).mean(2))
    way = np.full(len(b) + 2, np.inf)
    way[2] = cost[0, 0]
    for row in cost[1:]:
        way[2:] = row + np.minimum(np.minimum(way[2:], way[1:-1]), way[:-2])
    return way[-1] / len(a)


def plainly(text):
    """The text as espeak-ng itself says it."""
    import soundfile

    with tempfile.NamedTemporaryFile(suffix=".wav") as file:
        subprocess.run(["espeak-ng", "-v", "de", "-s", "150", "-w", file.name, text], check=True)
        x, rate = soundfile.read(file.name)
    return signal.resample(x, int(len(x) * SR / rate))


def form(x):
    """What a piece does with its themes: (how exactly a passage of 8 s comes back after at least 16 s, how far apart its
    most different passages are). Both from 0 to 1, from the notes that sound at each moment; passages of two different
    pieces reach 0.69 at the best."""
    x = x if x.ndim == 1 else x.mean(axis=1)
    f, _, s = signal.spectrogram(x, SR, "hann", 8192, 8192 - SR // 20, mode="magnitude")
    s = median_filter(s, (1, 9))  # drums are short
    s = s[:, : s.shape[1] // 5 * 5].reshape(len(s), -1, 5).mean(2)
    heard = (f > 110) & (f < 1800)
    note = np.round(12 * np.log2(f[heard] / 440)).astype(int) % 12
    chroma = np.stack([s[heard][note == n].sum(0) for n in range(12)])
    chroma = np.sqrt(chroma) / (np.linalg.norm(np.sqrt(chroma), axis=0) + 1e-9)
    chroma -= chroma.mean(1, keepdims=True)
    chroma /= np.linalg.norm(chroma, axis=0) + 1e-9
    alike, length, apart = chroma.T @ chroma, 32, 64
    found = [
        np.convolve(np.diagonal(alike, lag), np.ones(length) / length, "valid")
        for lag in range(apart, len(alike) - length)
    ]
    return max(map(np.max, found)), (1 - min(map(np.min, found))) / 2
