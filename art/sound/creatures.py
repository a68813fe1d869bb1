"""Cries without words: people in pain, enemies, cats. All from one throat with different measures."""
import numpy as np

from catalogue import sound
from kit import band, bell, curve, drive, ends, glide, mix, modes, noise, peak, room, throat, times
from weapons import PLASTIC, clack
from world import LEAF, creak, thump

# Vowels of a grown man, first three formants in Hz
A, E, I, O, U, AE, OE = (730, 1150, 2440), (530, 1840, 2480), (270, 2290, 3010), (570, 840, 2410), (300, 870, 2240), (660, 1720, 2410), (490, 1350, 2300)


def way(dur, *stops):
    """Formants that move from vowel to vowel: (seconds, vowel)."""
    return [(glide(dur, *[(t, v[i]) for t, v in stops]), bw, db) for i, (bw, db) in enumerate(((90, 0), (120, -2), (180, -4)))] + [(3500, 250, -6), (4600, 350, -12)]


def cry(r, dur, pitch, vowels, loud, **how):
    """`pitch` and `loud`: points over time; the folds open late and close early, so breath is heard at both ends."""
    f = glide(dur, *pitch)
    x = peak(throat(r, f, way(dur, *vowels), **how), 2900, 1, 6)  # the edge that makes a scream carry
    return ends(x * curve(dur, *loud), 0.005, 0.05)


PAIN = [  # length, pitch against the usual, vowels
    (0.48, ((0, 1.5), (0.08, 2.3), (0.48, 1.3)), ((0, A), (0.48, OE))),
    (0.36, ((0, 1.2), (0.05, 1.7), (0.36, 0.95)), ((0, OE), (0.1, U), (0.36, U))),
    (0.62, ((0, 1.7), (0.12, 2.6), (0.4, 2.2), (0.62, 1.2)), ((0, AE), (0.3, A), (0.62, A))),
]


def pain(r, i, usual, tract, rough):
    dur, pitch, vowels = PAIN[i - 1]
    x = cry(r, dur, [(t, usual * p) for t, p in pitch], vowels, ((0, 0), (0.03, 1), (dur * 0.55, 0.8), (dur, 0)), tract=tract, rough=rough, tense=0.8,
            breath=0.06, jitter=0.02)
    return room(mix(dur + 0.05, (0, 0, x / np.abs(x).max()), (0, -16, clack(r, PLASTIC))), "corridor", -20)


@sound("cry", variants=3)
def gegner_mann_schmerz(r, i):
    return pain(r, i, 128, 1.0, 0.45)


@sound("cry", variants=3)
def gegner_frau_schmerz(r, i):
    return pain(r, i, 235, 0.86, 0.25)


# ---------------------------------------------------------------- the street's enemies: (usual pitch, throat, roughness)

GREY, YELLOW, BROWN = dict(usual=92, tract=1.12, rough=0.8), dict(usual=165, tract=0.92, rough=0.6), dict(usual=58, tract=1.35, rough=0.9)


def beast(r, dur, pitch, vowels, loud, usual, tract, rough, breath=0.12):
    """The same throat twice, a little apart: nobody we know."""
    two = [cry(r, dur, [(t, usual * p * d) for t, p in pitch], vowels, loud, tract=tract * d, rough=rough, tense=0.65, breath=breath, jitter=0.03) for d in (1, 0.94)]
    return drive((two[0] + 0.7 * two[1]) / (np.abs(two[0]).max() + 1e-9), 2.5)


def attack(r, i, **who):
    d = (0.55, 0.45, 0.7)[i - 1]
    top = (2.2, 1.8, 2.6)[i - 1]
    return beast(r, d, ((0, 1), (0.12, top), (d, 0.9)), ((0, OE), (0.15, A), (d, O)), ((0, 0), (0.05, 1), (d * 0.6, 0.8), (d, 0)), **who)


def death(r, i, **who):
    d = (1.3, 1.0, 1.6)[i - 1]
    cry_ = beast(r, d, ((0, 2.0), (0.15, 1.8), (d, 0.5)), ((0, A), (d * 0.5, OE), (d, U)), ((0, 0), (0.04, 1), (d * 0.4, 0.7), (d, 0)), **who)
    return mix(d + 0.4, (0, 0, cry_), (d * 0.7, -3, thump(r, 0.3, 62, 0.006)), (d * 0.7 + 0.12, -9, thump(r, 0.3, 80, 0.006)))


def near(r, **who):
    d = 1.4
    return beast(r, d, ((0, 0.55), (0.5, 0.8), (d, 0.5)), ((0, U), (0.6, O), (d, U)), ((0, 0), (0.3, 0.9), (0.9, 1), (d, 0)), **who)


@sound("cry", variants=3)
def enemy_attack(r, i):
    return attack(r, i, **GREY)


@sound("cry", variants=3)
def enemy_death(r, i):
    return death(r, i, **GREY)


@sound("cry", heard=-4)
def enemy_near(r):
    return near(r, **GREY)


@sound("cry", variants=3)
def yellow_enemy_attack(r, i):
    return attack(r, i, **YELLOW)


@sound("cry", variants=3)
def yellow_enemy_death(r, i):
    return death(r, i, **YELLOW)


@sound("cry", heard=-4)
def yellow_enemy_near(r):
    return near(r, **YELLOW)


@sound("cry", heard=1)
def yellow_enemy_spawn(r):
    d = 1.0
    return room(beast(r, d, ((0, 1), (0.3, 2.8), (0.6, 2.2), (d, 3.0)), ((0, U), (0.4, A), (d, I)), ((0, 0), (0.1, 1), (0.8, 1), (d, 0)), **YELLOW), "street", -12)


@sound("cry", heard=2)
def blue_enemy_spawn(r):  # heard over 150 m
    d = 1.8
    return room(beast(r, d, ((0, 0.8), (0.5, 3.2), (1.2, 3.0), (d, 1.4)), ((0, U), (0.5, O), (1.2, A), (d, U)), ((0, 0), (0.25, 1), (1.3, 1), (d, 0)), **GREY), "valley", -12)


@sound("cry", heard=2)
def blue_enemy_sprint(r):
    d = 1.0
    rush = band(noise(r, d, -2), 300, 4000) * bell(d, 0.5, 0.25, 0.25)
    return mix(1.2, (0, 0, beast(r, d, ((0, 1.5), (0.2, 3.4), (d, 2.6)), ((0, AE), (d, A)), ((0, 0), (0.04, 1), (0.7, 0.9), (d, 0)), **GREY)), (0.1, 3, rush))


@sound("cry", heard=1)
def brown_enemy_spawn(r):
    d = 2.2
    return room(beast(r, d, ((0, 0.7), (0.6, 1.8), (d, 0.6)), ((0, U), (0.7, A), (d, O)), ((0, 0), (0.4, 1), (1.4, 0.9), (d, 0)), **BROWN), "room", -10)


@sound("cry", heard=-3)
def brown_enemy_near(r):
    return near(r, **BROWN)


@sound("cry")
def brown_enemy_attack(r):
    return attack(r, 3, **BROWN)


@sound("cry")
def brown_enemy_death(r):
    return death(r, 3, **BROWN)


@sound("cry", heard=-3)
def brown_enemy_squeeze(r):
    """Too big for the doorway: the frame groans, then it is through."""
    frame = creak(r, 1.1, curve(1.1, (0, 35), (0.8, 85), (1.1, 60)), LEAF, 0.9) * bell(1.1, 0.7, 0.4, 0.2)
    grunt = beast(r, 0.9, ((0, 0.8), (0.6, 1.3), (0.9, 0.8)), ((0, U), (0.9, OE)), ((0, 0), (0.3, 0.8), (0.7, 1), (0.9, 0)), **BROWN)
    return mix(1.6, (0, 0, frame / np.abs(frame).max()), (0.2, -4, grunt), (1.15, 0, modes(0.4, LEAF, 0.004)))


# ---------------------------------------------------------------- guards speak like officials: a whistle and a bark

def whistle(r, dur):
    """A pea whistle: two close tones, chopped 40 times a second."""
    t = times(dur)
    chop = 0.6 + 0.4 * np.sin(2 * np.pi * 41 * t + 2 * np.sin(2 * np.pi * 3 * t))
    return ends((np.sin(2 * np.pi * 2850 * t) + 0.7 * np.sin(2 * np.pi * 3060 * t) + 0.25 * band(noise(r, dur), 2000, 8000)) * chop, 0.01, 0.04)


@sound("cry", heard=2)
def security_spawn(r):
    return room(mix(1.3, (0, 0, whistle(r, 0.28)), (0.4, 0, whistle(r, 0.75))), "street", -12)


# ---------------------------------------------------------------- cats

def meow(r, dur, low, top, end, open_=1.0, rough=0.0, tract=1.0):
    """The mouth opens and shuts: first formant up and down again, pitch in an arch; lips shut at first (m)."""
    f = glide(dur, (0, low), (dur * 0.3, top), (dur * 0.6, top * 0.95), (dur, end))
    first = glide(dur, (0, 420), (dur * 0.22, 900), (dur * 0.5, 1350 * open_), (dur, 620))
    second = glide(dur, (0, 2300), (dur * 0.25, 2900), (dur * 0.55, 2300), (dur, 1350))
    shape = [(first, 160, 0), (second, 250, 0), (4300, 420, -4), (6300, 700, -9), (9000, 1000, -16)]
    x = throat(r, f, shape, breath=0.02, rough=rough, tense=0.6, jitter=0.012, tract=tract)
    return ends(x * curve(dur, (0, 0), (0.05, 0.25), (dur * 0.3, 1), (dur * 0.7, 0.8), (dur, 0)), 0.01, 0.06)


@sound("animal")
def cat_meow(r):
    return meow(r, 0.75, 420, 690, 430)


@sound("animal", heard=4)
def cat_hit_meow(r):
    d = 0.6
    return mix(0.75, (0, 0, meow(r, d, 650, 1150, 760, 1.3, 0.7)), (0.35, -8, band(noise(r, 0.35), 2500, 9000) * bell(0.35, 0.12, 0.06, 0.1)))


@sound("animal")
def duzide_meow(r):
    """Duzide is a larger, older cat with a drawl."""
    return meow(r, 1.05, 300, 480, 270, 0.9, 0.15, 1.15)
