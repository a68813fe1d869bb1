"""Cries without words: people in pain, enemies, cats. All from one throat with different measures."""
import numpy as np

from catalogue import sound
from kit import band, bell, curve, drive, ends, glide, mix, modes, noise, peak, room, throat, times
from weapons import PLASTIC, clack
from world import LEAF, creak, thump

# Vowels of a grown man, first three formants in Hz
A, E, I, O, U, AE, OE = (
    (730, 1150, 2440),
    (530, 1840, 2480),
    (270, 2290, 3010),
    (570, 840, 2410),
    (300, 870, 2240),
    (660, 1720, 2410),
    (490, 1350, 2300),
)


def way(dur, *stops):
    """Formants that move from vowel to vowel: (seconds, vowel)."""
    return [
        (glide(dur, *[(t, v[i]) for t, v in stops]), bw, db)
        for i, (bw, db) in enumerate(((90, 0), (120, -2), (180, -4)))
    ] + [(3500, 250, -6), (4600, 350, -12)]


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
    x = cry(
        r,
        dur,
        [(t, usual * p) for t, p in pitch],
        vowels,
        ((0, 0), (0.03, 1), (dur * 0.55, 0.8), (dur, 0)),
        tract=tract,
        rough=rough,
        tense=0.8,
        breath=0.06,
        jitter=0.02,
    )
    return room(mix(dur + 0.05, (0, 0, x / np.abs(x).max()), (0, -16, clack(r, PLASTIC))), "corridor", -20)


@sound("cry", variants=3)
def gegner_mann_schmerz(r, i):
    return pain(r, i, 128, 1.0, 0.45)


@sound("cry", variants=3)
def gegner_frau_schmerz(r, i):
    return pain(r, i, 235, 0.86, 0.25)


# ---------------------------------------------------------------- the street's enemies

# Each kind is known by its voice alone, with eyes shut: the grey ones bark, the yellow ones yelp and chatter, the blue
# ones howl, the brown ones are so big that one hears the chest. `growl`: beats a second that chop the voice, and how much.
GREY = dict(usual=104, tract=1.08, rough=0.8, growl=(29, 0.5), breath=0.16)
YELLOW = dict(usual=250, tract=0.8, rough=0.35, growl=(0, 0), breath=0.06)
BLUE = dict(usual=150, tract=1.0, rough=0.05, growl=(5.5, 0.15), breath=0.04)
BROWN = dict(usual=52, tract=1.5, rough=0.9, growl=(17, 0.7), breath=0.2)


def beast(r, dur, pitch, vowels, loud, usual, tract, rough, growl, breath):
    """The same throat twice, a little apart: nobody we know."""
    two = [
        cry(
            r,
            dur,
            [(t, usual * p * d) for t, p in pitch],
            vowels,
            loud,
            tract=tract * d,
            rough=rough,
            tense=0.65,
            breath=breath,
            jitter=0.03,
        )
        for d in (1, 0.94)
    ]
    rate, depth = growl
    t = times(dur)
    chopped = 1 - depth * (0.5 + 0.5 * np.sin(2 * np.pi * rate * t + 1.5 * np.sin(2 * np.pi * 3.7 * t)))
    return drive((two[0] + 0.7 * two[1]) / (np.abs(two[0]).max() + 1e-9) * chopped, 2.5)


def snort(r, dur, hz):
    """Breath through a wide nose."""
    return peak(band(noise(r, dur, -2), hz * 0.4, hz * 6), hz, 2, 9) * bell(dur, dur * 0.35, dur * 0.18, dur * 0.25)


def falls(r, dur, body, heavy=1.0):
    """A cry, then what is left of it on the ground."""
    return mix(
        dur + 0.4,
        (0, 0, body),
        (dur * 0.75, -3, thump(r, 0.3, 62 / heavy, 0.006)),
        (dur * 0.75 + 0.12, -9, thump(r, 0.3, 80 / heavy, 0.006)),
    )


# Grey: barks


@sound("cry", variants=3)
def enemy_attack(r, i):
    d, top = ((0.42, 2.0), (0.34, 1.7), (0.6, 2.3))[i - 1]
    bark = beast(
        r,
        d,
        ((0, 1.1), (0.06, top), (d, 0.8)),
        ((0, OE), (0.06, A), (d, O)),
        ((0, 0), (0.015, 1), (d * 0.5, 0.7), (d, 0)),
        **GREY
    )
    return bark if i < 3 else mix(0.85, (0, -3, bark[: int(0.2 * len(bark))]), (0.2, 0, bark))


@sound("cry", heard=4, variants=3)
def enemy_death(r, i):
    d = (1.1, 0.8, 1.4)[i - 1]
    last = (U, OE, O)[i - 1]
    return falls(
        r,
        d,
        beast(
            r,
            d,
            ((0, 1.9), (0.12, 1.6), (d, 0.5)),
            ((0, A), (d * 0.5, OE), (d, last)),
            ((0, 0), (0.03, 1), (d * 0.4, 0.7), (d, 0)),
            **GREY
        ),
    )


@sound("cry", heard=2)
def enemy_near(r):
    """A snarl through the teeth, in and out: the only warning of one who comes from behind."""
    d = 1.3
    snarl = beast(
        r,
        d,
        ((0, 0.6), (0.5, 0.85), (d, 0.55)),
        ((0, OE), (0.6, E), (d, OE)),
        ((0, 0), (0.25, 0.9), (0.55, 0.2), (0.75, 1), (d, 0)),
        **GREY
    )
    return mix(d, (0, 0, snarl), (0.35, -4, snort(r, 0.45, 900)))


# Yellow: yelps, chatter


def yelps(r, tops, each, gap, vowels, **who):
    """Short cries one after the other; `tops`: the highest pitch of each."""
    parts = []
    for k, top in enumerate(tops):
        one = beast(
            r,
            each,
            ((0, top * 0.6), (each * 0.35, top), (each, top * 0.7)),
            vowels,
            ((0, 0), (each * 0.1, 1), (each * 0.6, 0.8), (each, 0)),
            **who
        )
        parts.append((k * gap, -1.5 * (len(tops) - 1 - k), one))
    return mix(gap * (len(tops) - 1) + each, *parts)


@sound("cry", variants=3)
def yellow_enemy_attack(r, i):
    return yelps(
        r,
        ((1.9, 2.6), (1.6, 2.0, 2.7), (2.8,))[i - 1],
        (0.17, 0.12, 0.36)[i - 1],
        (0.2, 0.15, 0.3)[i - 1],
        ((0, E), (0.08, I), (0.3, AE)),
        **YELLOW
    )


@sound("cry", variants=3)
def yellow_enemy_death(r, i):
    d = (0.9, 0.7, 1.1)[i - 1]
    squeal = beast(
        r,
        d,
        ((0, 2.8), (0.1, 3.0), (d * 0.5, 1.9), (d, 0.8)),
        ((0, I), (d * 0.5, E), (d, OE)),
        ((0, 0), (0.03, 1), (d * 0.5, 0.6), (d, 0)),
        **YELLOW
    )
    return falls(r, d, squeal * (1 - 0.6 * (np.sin(2 * np.pi * (9 + i) * times(d)) > 0.3) * (times(d) > d * 0.4)), 0.7)


@sound("cry", heard=2)
def yellow_enemy_near(r):
    """Teeth chatter, and a giggle under them."""
    teeth = [
        (
            0.085 * k + 0.012 * r.normal(),
            -6 + 5 * np.sin(k),
            modes(0.06, [(2300 + 200 * r.normal(), 0.02, 1), (3900, 0.014, 0.8), (6200, 0.01, 0.5)], 0.0002),
        )
        for k in range(1, 13)
    ]
    return mix(1.3, (0.1, -3, yelps(r, (1.1, 1.3, 1.2, 1.4, 1.1), 0.1, 0.2, ((0, E), (0.1, I)), **YELLOW)), *teeth)


@sound("cry", heard=1)
def yellow_enemy_spawn(r):
    d = 0.6
    rise = beast(
        r,
        d,
        ((0, 0.8), (0.4, 2.6), (d, 3.1)),
        ((0, AE), (0.3, E), (d, I)),
        ((0, 0), (0.1, 1), (0.5, 1), (d, 0)),
        **YELLOW
    )
    return room(
        mix(1.1, (0, 0, rise), (0.6, -2, yelps(r, (2.4, 2.8, 2.2), 0.11, 0.15, ((0, I), (0.1, E)), **YELLOW))),
        "street",
        -12,
    )


# Blue: howls, long and clear


@sound("cry", heard=2)
def blue_enemy_spawn(r):  # heard over 150 m
    d = 2.1
    return room(
        beast(
            r,
            d,
            ((0, 1.2), (0.45, 3.0), (1.5, 2.9), (d, 1.7)),
            ((0, U), (0.5, O), (1.5, U), (d, U)),
            ((0, 0), (0.25, 1), (1.5, 0.9), (d, 0)),
            **BLUE
        ),
        "valley",
        -12,
    )


@sound("cry", heard=2)
def blue_enemy_sprint(r):
    d = 1.0
    rush = band(noise(r, d, -2), 300, 4000) * bell(d, 0.5, 0.25, 0.25)
    howl = beast(
        r,
        d,
        ((0, 1.6), (0.35, 3.6), (d, 4.2)),
        ((0, U), (0.4, O), (d, A)),
        ((0, 0), (0.04, 1), (0.7, 0.9), (d, 0)),
        **BLUE
    )
    return mix(1.2, (0, 0, howl), (0.1, 3, rush))


# Brown: a chest like a barrel


def bellow(r, dur, pitch, vowels, loud):
    roar = beast(r, dur, pitch, vowels, loud, **BROWN)
    chest = band(roar, 40, 180) * 2.5
    return roar + chest


@sound("cry", heard=1)
def brown_enemy_spawn(r):
    d = 2.2
    return room(
        bellow(
            r, d, ((0, 0.8), (0.6, 1.9), (d, 0.6)), ((0, U), (0.7, O), (d, U)), ((0, 0), (0.4, 1), (1.4, 0.9), (d, 0))
        ),
        "room",
        -10,
    )


@sound("cry", heard=-3)
def brown_enemy_near(r):
    """Two heavy steps between two breaths."""
    snore = bellow(r, 0.8, ((0, 0.6), (0.4, 0.8), (0.8, 0.6)), ((0, U), (0.8, U)), ((0, 0), (0.3, 0.7), (0.8, 0)))
    return mix(
        1.9,
        (0, 2, snort(r, 0.6, 420)),
        (0.35, 3, thump(r, 0.4, 48, 0.007)),
        (0.5, -2, snore),
        (1.15, 3, thump(r, 0.4, 44, 0.007)),
        (1.2, 1, snort(r, 0.6, 380)),
    )


@sound("cry")
def brown_enemy_attack(r):
    d = 1.0
    roar = bellow(
        r, d, ((0, 1.0), (0.2, 2.6), (d, 0.9)), ((0, O), (0.2, A), (d, U)), ((0, 0), (0.08, 1), (d * 0.6, 0.9), (d, 0))
    )
    return mix(1.15, (0, 0, snort(r, 0.25, 500)), (0.12, 0, roar))


@sound("cry")
def brown_enemy_death(r):
    d = 1.9
    return falls(
        r,
        d,
        bellow(
            r,
            d,
            ((0, 2.0), (0.3, 1.6), (d, 0.5)),
            ((0, A), (d * 0.4, O), (d, U)),
            ((0, 0), (0.06, 1), (d * 0.5, 0.7), (d, 0)),
        ),
        1.4,
    )


@sound("cry", heard=-3)
def brown_enemy_squeeze(r):
    """Too big for the doorway: the frame groans, then it is through."""
    frame = creak(r, 1.1, curve(1.1, (0, 35), (0.8, 85), (1.1, 60)), LEAF, 0.9) * bell(1.1, 0.7, 0.4, 0.2)
    grunt = bellow(
        r, 0.9, ((0, 0.8), (0.6, 1.3), (0.9, 0.8)), ((0, U), (0.9, OE)), ((0, 0), (0.3, 0.8), (0.7, 1), (0.9, 0))
    )
    return mix(
        1.6,
        (0, 0, frame / np.abs(frame).max()),
        (0.2, -4, grunt / np.abs(grunt).max()),
        (1.15, 0, modes(0.4, LEAF, 0.004)),
    )


# ---------------------------------------------------------------- guards: a whistle; what they shout is in speech.py


def whistle(r, dur):
    """A pea whistle: two close tones, chopped 40 times a second."""
    t = times(dur)
    chop = 0.6 + 0.4 * np.sin(2 * np.pi * 41 * t + 2 * np.sin(2 * np.pi * 3 * t))
    return ends(
        (np.sin(2 * np.pi * 2850 * t) + 0.7 * np.sin(2 * np.pi * 3060 * t) + 0.25 * band(noise(r, dur), 2000, 8000))
        * chop,
        0.01,
        0.04,
    )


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
    return mix(
        0.75,
        (0, 0, meow(r, d, 650, 1150, 760, 1.3, 0.7)),
        (0.35, -8, band(noise(r, 0.35), 2500, 9000) * bell(0.35, 0.12, 0.06, 0.1)),
    )


@sound("animal")
def duzide_meow(r):
    """Duzide is a larger, older cat with a drawl."""
    return meow(r, 1.05, 300, 480, 270, 0.9, 0.15, 1.15)
