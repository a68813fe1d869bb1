"""What places sound like to those who stand in them: loops without an end, wide and in the background."""
import numpy as np

import kit
from band import Song
from catalogue import sound
from kit import both, modes, ring_drift, ring_filter, ring_noise, scatter, seconds, times, whole
from world import STEEL, church_bell


def bubble(r, lowest, highest):
    """Air that rises in water sings higher and higher."""
    f, length = lowest * (highest / lowest) ** r.random(), 0.02 + 0.05 * r.random()
    t = times(length)
    return np.sin(2 * np.pi * f * t * (1 + 2.5 * t)) * np.exp(-t / length * 4) * r.random() ** 2


@sound("place", file="orte/bach", loop=True)
def brook(r):
    """Many small bubbles over stones, a few deep ones, hardly any hiss."""

    def side():
        small = scatter(r, 14.0, 260, lambda r: bubble(r, 700, 3200))
        deep = scatter(r, 14.0, 22, lambda r: 2.2 * bubble(r, 260, 600))
        flow = ring_filter(ring_noise(r, 14.0, -3), (100, -30), (350, -4), (900, 0), (2500, -10), (9000, -30))
        return (small + deep) * (1 + 0.25 * ring_drift(r, 14.0, 0.6)) + 0.22 * flow

    return both(side)


@sound("place", file="orte/see", loop=True, heard=-2)
def lake(r):
    """Small waves arrive, one every three seconds or so, and run back through the reeds."""
    d = 21.0
    t = times(d)
    push = np.zeros(len(t))
    for i in range(7):
        x = (t - i * d / 7 - 0.5 * r.random() + d / 2) % d - d / 2
        push += (0.5 + 0.5 * r.random()) * np.exp(-((x / np.where(x < 0, 0.35, 0.9)) ** 2))

    def side():
        lap = ring_filter(ring_noise(r, d, -3), (90, -20), (300, 0), (1100, -4), (4000, -24)) * push
        drops = scatter(r, d, 30, lambda r: bubble(r, 350, 1500)) * np.roll(push, seconds(0.4))
        reeds = ring_filter(ring_noise(r, d), (1500, -30), (4500, 0), (9000, -6), (16000, -24)) * (
            1 + 0.6 * ring_drift(r, d, 0.4)
        )
        return lap + 1.2 * drops + 0.05 * reeds

    return both(side)


@sound("place", file="orte/brunnen", loop=True, heard=1)
def fountain(r):
    """Thin jets fall into a full basin: a steady patter with a ring to it, and the overflow gurgling below."""

    def side():
        drops = scatter(r, 12.0, 900, lambda r: bubble(r, 900, 4200) * r.random())
        gurgle = scatter(r, 12.0, 9, lambda r: 3 * bubble(r, 180, 420))
        splash = ring_filter(ring_noise(r, 12.0, -1), (300, -30), (1200, -8), (3200, 0), (7000, -6), (14000, -26))
        return drops + gurgle * (1 + 0.5 * ring_drift(r, 12.0, 0.5)) + 0.3 * splash * (1 + 0.12 * ring_drift(r, 12.0, 2))

    return both(side)


@sound("place", file="orte/lager", loop=True, heard=-2)
def camp(r):
    """Tents and flags in a light wind: canvas that flaps, guy ropes that creak, and the flag's line that taps its pole."""
    d = 26.0
    t = times(d)
    gusts = np.clip(1 + 0.8 * ring_drift(r, d, 0.35), 0.1, None)

    def put(into, at, what):
        into[(at + np.arange(len(what))) % len(t)] += what

    def flap(r):
        """A fold of cloth that snaps over: soft thump, then the weave's rustle."""
        length = 0.09 + 0.08 * r.random()
        cloth = kit.band(kit.noise(r, length, -2), 90, 1600) * kit.bell(length, 0.02, 0.008, 0.04)
        return cloth + 0.25 * kit.band(kit.noise(r, length), 1500, 6000) * kit.bell(length, 0.03, 0.01, 0.03)

    def side():
        air = ring_filter(ring_noise(r, d, -3), (80, -20), (250, 0), (900, -8), (3000, -24)) * gusts
        canvas = scatter(r, d, 7, lambda r: kit.unit(flap(r)) * r.random() ** 2, density=lambda at: gusts[seconds(at)] ** 2 / 4)
        return 0.5 * air + 1.2 * canvas

    line = np.zeros(len(t))  # one pole, so it is the same for both ears
    for _ in range(7):  # a few taps each time the wind takes the line
        at = r.integers(len(t))
        for k in range(r.integers(2, 6)):
            tap = modes(0.5, kit.spread(r, [(1130, 0.22, 1), (2710, 0.12, 0.5), (4400, 0.05, 0.25)], 0.004), 0.0008)
            put(line, at + seconds(k * (0.21 + 0.09 * r.random())), tap * (0.35 + 0.65 * r.random()))
    cloth = both(side)
    return cloth + 0.6 * np.std(cloth) / np.std(line) * line[:, None]


@sound("place", file="orte/bunker", loop=True, heard=-1)
def bunker(r):
    """Ventilation, mains hum, water that drips far off, and steel that settles."""
    d = 24.0
    t = times(d)
    hum = sum(
        np.sin(2 * np.pi * whole(f, d) * t + k) * g
        for k, (f, g) in enumerate(((50, 0.5), (100, 1), (150, 0.25), (300, 0.12)))
    )

    def side():
        air = ring_filter(ring_noise(r, d, -3), (50, -16), (130, 0), (260, -5), (420, 2), (700, -14), (5000, -40))
        far = np.zeros(len(t))
        for _ in range(9):
            drop = kit.room(modes(0.06, [(1500 + 900 * r.random(), 0.05, 1)]) * (0.3 + r.random()), "corridor", 2)
            far[(r.integers(len(t)) + np.arange(len(drop))) % len(t)] += drop
        for _ in range(2):
            knock = kit.room(modes(1.2, kit.spread(r, STEEL[1:6], 0.05), 0.006) * (0.3 + 0.4 * r.random()), "hall", 4)
            far[(r.integers(len(t)) + np.arange(len(knock))) % len(t)] += knock
        return 0.05 * hum + air * (1 + 0.12 * ring_drift(r, d, 0.3)) + 0.10 * far

    return both(side)


@sound("place", loop=True, heard=3)
def kirchensound(r):
    """Through the open door of a church: somebody practises the organ, a few sing along, a bell far above."""
    s = Song("kirche", 60, "D", "dorian")
    s.player("organ", 19, -3, 50)
    s.player("pedal", 19, -8, 64)
    s.player("choir", 52, 0, 74)
    chords = "Dm G Am Dm F C Dm Am Bb F Gm Dm"
    tune = ("1:2 2:1 3:1 | 4:2 2:2 | 5:2 4:1 3:1 | 1:4 | 3:2 5:2 | 5:1 4:1 2:2 | 4:1 3:1 1:2 | 2:4 | "
            "4:2 6b:2 | 5:1 4:1 3:2 | 2:1 4:1 2:2 | 1:4")  # fmt: skip
    s.chords("organ", chords, "x", 62, 62, 1.0)
    s.bass("pedal", chords, "r.......", 2, 60)
    s.melody("choir", tune, 4, 66, 1.0)
    s.forward(13)  # a breath, in which the loop begins anew
    n = seconds(s.at)
    x = s.play(hall=2, t60=4.5, tail=5.0, mastered=False)
    ring = x[:n].copy()
    ring[: len(x) - n] += x[n:]
    for i in range(2):
        bell = kit.room(church_bell(247, 7.0), "hall", 0)
        ring[(seconds(19 + 3.1 * i) + np.arange(len(bell))) % n] += 0.12 * np.std(ring) / np.std(bell) * bell[:, None]
    return kit.each(lambda side: ring_filter(side, (60, -8), (200, 0), (1800, 0), (6000, -14), (12000, -30)), ring)
